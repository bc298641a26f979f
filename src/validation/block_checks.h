#pragma once

#include "chaindata/script.h"
#include "foundation/uint256.h"

#include <cstdint>
#include <optional>

class CBlock;
class CBlockIndex;
class CValidationState;
struct CBlockHead;

// The rules for a block that need no coins. All of them are consensus; the order decides what peers are told.

// How a block is looked at.
struct CBlockCheckContext
{
    bool fCheckPow = true; // of a mined block: a template has no work done yet
    bool fCheckMerkleRoot = true;
    // The network's time, for a block that arrives. One from our own files was in time once.
    std::optional<int64_t> nAdjustedTime{};
};

// The block by itself.
bool CheckBlock(const CBlock& block, CValidationState& state, const CBlockCheckContext& context);

// The target that the block had to reach after this parent.
bool CheckWork(const CBlock& block, const CBlockIndex& indexPrev);

// What its place in the chain asks of the header, and of the rest.
struct CHeaderContext
{
    int nActiveHeight;
    int nMaxReorgDepth;
    int nLastKnownCheckpoint; // the height of the highest one that the node has; -1 without
    bool fUseCheckpoints;
};
bool ContextualCheckBlockHeader(const CBlockHead& head, const uint256& hash, CValidationState& state,
                                const CBlockIndex* pindexPrev, const CHeaderContext& context);
bool ContextualCheckBlock(const CBlock& block, CValidationState& state, const CBlockIndex* pindexPrev);

// Whether at least `nRequired` of the newest blocks up to this one have this version or a later one.
bool HasVersionMajority(int nMinVersion, const CBlockIndex* pindexStart, int nRequired);
// Whether the coinbase of a block after this parent must begin with the block's height.
bool MustCarryHeight(const CBlock& block, const CBlockIndex* pindexPrev);
// How it begins then.
CScript ScriptOfHeight(int nHeight);
