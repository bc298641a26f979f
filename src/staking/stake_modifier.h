#pragma once

#include <cstdint>

class CBlockIndex;

// Every block but the first has a stake modifier: 64 bits that follow from the chain before it. They go into the kernel
// hash of the coins that stake later, so that nobody who confirms a coin can know when it will stake. A new one is made
// at most once a minute, by the blocks' own times; the blocks between inherit it. All of this is consensus.

// The blocks of so many seconds choose a new modifier among them.
inline constexpr int64_t STAKE_MODIFIER_SELECTION_INTERVAL = 2087;

// Sets the stake modifier, its checksum and the flags of a new entry of the block index. The entry has its parent, its
// hash and, for a staked block, its flag and its proof of stake.
void SetStakeFields(CBlockIndex& index);
