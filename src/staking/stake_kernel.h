#pragma once

#include "chaindata/transaction.h"
#include "foundation/uint256.h"

#include <cstdint>
#include <optional>

class CBlockIndex;

// An output that is to stake a block, as the chain has it up to that block's parent.
struct CStakedOutput
{
    COutPoint prevout;
    CTxOut txout;
    const CBlockIndex* pindexFrom = nullptr; // the block that made it: the parent, or one before it
};

// The block after `indexPrev`, with the target `nBits`, can be staked by an output at those times that give it a low
// enough kernel hash; the more it is worth, the more there are. First the chain must have made a new stake modifier,
// STAKE_MODIFIER_SELECTION_INTERVAL after the output's block or later: the first such one goes into the hash.
//
// Both functions read only the new block's own ancestors.

// Whether it can at `nTime`. The kernel hash is the block's proof of stake. The log says when the output is too young.
bool CheckStakeKernelHash(const CStakedOutput& staked, const CBlockIndex& indexPrev, uint32_t nBits, uint32_t nTime,
                          uint256& hashProofOfStake);

// The latest of the `nHashDrift` seconds after `nTime` at which it can. Takes microseconds.
std::optional<uint32_t> FindStakeTime(const CStakedOutput& staked, const CBlockIndex& indexPrev, uint32_t nBits,
                                      uint32_t nTime, uint32_t nHashDrift);
