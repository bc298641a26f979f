#pragma once

#include "chaindata/block.h"
#include "foundation/serialize.h"
#include "net/bloom_filter.h"

#include <cstdint>
#include <utility>
#include <vector>

// As much of a block's merkle tree as proves that some of its transactions stand in it (BIP37).
class CPartialMerkleProof
{
public:
    CPartialMerkleProof() = default;
    // Of the block with these transactions, for those whose flag is set.
    CPartialMerkleProof(const std::vector<uint256>& vTxids, const std::vector<bool>& vMatches);

    // The merkle root that the proof leads to, and the transactions that it proves. Zero when it makes no sense.
    uint256 ExtractMatches(std::vector<uint256>& vMatchedTxids) const;

    template<typename Stream>
    void Serialize(Stream& stream) const
    {
        std::vector<unsigned char> vBytes((vBits.size() + 7) / 8);
        for (size_t i = 0; i < vBits.size(); ++i)
            vBytes[i / 8] |= vBits[i] << i % 8;
        SerializeMany(stream, nTransactions, vHash, vBytes);
    }
    template<typename Stream>
    void Unserialize(Stream& stream)
    {
        std::vector<unsigned char> vBytes;
        UnserializeMany(stream, nTransactions, vHash, vBytes);
        vBits.resize(vBytes.size() * 8);
        for (size_t i = 0; i < vBits.size(); ++i)
            vBits[i] = vBytes[i / 8] >> i % 8 & 1;
    }

private:
    struct Builder;
    struct Reader;

    // The tree is walked from the root, the left branch first. Each node on the way has a bit, which tells whether
    // matches lie under it. One that has none, or is a transaction itself, has its hash here.
    uint32_t nTransactions = 0;
    std::vector<uint256> vHash;
    std::vector<bool> vBits;
};

// What a light client gets of a block: its header, and the proof for the transactions that match its filter.
struct CFilteredBlock
{
    CBlockHead header;
    CPartialMerkleProof proof;
    std::vector<std::pair<uint32_t, uint256>> vMatchedTxn; // their places in the block, and ids; not sent

    // The filter learns the outputs that match, as in CPeerBloomFilter::MatchesTransaction.
    CFilteredBlock(const CBlock& block, CPeerBloomFilter& filter);

    template<typename Stream>
    void Serialize(Stream& stream) const
    {
        SerializeMany(stream, header, proof);
    }
};
