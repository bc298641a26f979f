#pragma once

#include "foundation/uint256.h"

#include <cstdint>

class CBlockIndex;

// Targets, in their compact form: a block's hash, or the kernel hash of its stake, must not be above it. All of this is
// consensus, of the selected network.

// Of the block that follows, mined or staked. Null stands before the first block.
uint32_t GetNextTargetBits(const CBlockIndex* pindexLast);

// Whether the hash meets its target, and that target the limit of the network. The log says why not.
bool CheckProofOfWork(const uint256& hash, uint32_t nBits);

// How many hashes it takes on average to meet the target. The branch with the largest sum wins. 0 for a target that
// makes no sense.
uint256 GetBlockProofFromBits(uint32_t nBits);

// How much harder than the target 1d00ffff. Extended precision, as the early targets are compared with it.
long double GetDifficultyFromBits(uint32_t nBits);
