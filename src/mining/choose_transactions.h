#pragma once

#include "foundation/amount.h"
#include "validation/main_lock.h"

#include <cstdint>

class CChainState;
struct CBlockCandidate;

// How many bytes of transactions a block gets, without the options of these names: at most, before those with old coins
// end, and at least, for free ones.
inline constexpr int DEFAULT_BLOCK_MAX_SIZE = 750'000;
inline constexpr int DEFAULT_BLOCK_PRIORITY_SIZE = 50'000;
inline constexpr int DEFAULT_BLOCK_MIN_SIZE = 0;

// Fills the template with transactions of the memory pool: first those whose coins are old, then those that pay the
// most for their size. A transaction follows those that it spends from. Returns their fees.
CAmount ChooseTransactions(CChainState& chain, CBlockCandidate& candidate, int nHeight) REQUIRES(cs_main);
