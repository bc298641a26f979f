#pragma once

#include "staking/stake_kernel.h"

class CBlock;

// Whoever may stake with a coin at some time can make any number of blocks with both, each as valid as the others.
// Honest nodes make no more than these, and store no more from a peer.
inline constexpr int MAX_BLOCKS_OF_STAKE = 3;

// Whether the first input of the block's second transaction was signed by the owner of `staked`, the output that it
// spends, and whether that may stake this block. The log says why not. `indexPrev` is the block's parent.
bool CheckProofOfStake(const CBlock& block, const CStakedOutput& staked, const CBlockIndex& indexPrev,
                       uint256& hashProofOfStake);
