#pragma once

#include "chainstate/block_file_info.h"
#include "foundation/files.h"
#include "foundation/uint256.h"

#include <cstddef>
#include <cstdint>
#include <map>
#include <memory>

class CBlock;
class CBufferedFile;
class CChainState;

// Reads files of raw blocks into the chain: the node's own block files, to index them anew, or those of others. Such a
// file may hold garbage, cut records, repetitions, and blocks in any order.
class CBlockImport
{
public:
    explicit CBlockImport(CChainState& chainIn) : chain(chainIn) {}

    // With `nOwnFile`, the blocks stay where they are: in that file of the node. True when at least one block was
    // accepted. An interruption point; also ends early when the shut-down is requested.
    bool LoadExternalBlockFile(FileHandle file, int nOwnFile = -1);

private:
    enum class Result
    {
        Accepted,
        Refused,
        NodeFailed,
    };
    std::shared_ptr<const CBlock> ReadBlock(CBufferedFile& file, uint32_t nSize) const;
    void LookAhead(const CBlock& block, CBufferedFile& file, uint64_t& nLookedAt) const;
    Result Process(const std::shared_ptr<const CBlock>& pblock, const CBlockFilePos* pPos);
    // Those that lay before this block in the files.
    Result ProcessChildren(const uint256& hash, size_t& nLoaded);

    CChainState& chain;
    std::multimap<uint256, CBlockFilePos> pendingChildBlocks; // of own files, by the parent that has not come yet
};
