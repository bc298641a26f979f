#pragma once

#include "staking/stake_kernel.h"

class CBlock;

// Whether the first input of the block's second transaction was signed by the owner of `staked`, the output that it
// spends, and whether that may stake this block. The log says why not. `indexPrev` is the block's parent.
bool CheckProofOfStake(const CBlock& block, const CStakedOutput& staked, const CBlockIndex& indexPrev,
                       uint256& hashProofOfStake);
