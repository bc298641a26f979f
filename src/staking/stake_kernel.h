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

// An output may stake the block after `indexPrev`, whose target is `nBits`, at those times at which its kernel hash is
// low enough: the more it is worth, the more of them there are. It must have some blocks on it: the kernel contains the
// first stake modifier that was made STAKE_MODIFIER_SELECTION_INTERVAL after its block.
//
// Both functions read the block's own ancestors only, and say in the log when an output cannot stake yet.

// Whether it may at `nTime`. The kernel hash is the block's proof of stake.
bool CheckStakeKernelHash(const CStakedOutput& staked, const CBlockIndex& indexPrev, uint32_t nBits, uint32_t nTime,
                          uint256& hashProofOfStake);

// The latest of the `nHashDrift` seconds after `nTime` at which it may. It takes microseconds.
std::optional<uint32_t> FindStakeTime(const CStakedOutput& staked, const CBlockIndex& indexPrev, uint32_t nBits,
                                      uint32_t nTime, uint32_t nHashDrift);
