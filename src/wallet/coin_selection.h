#pragma once

#include "foundation/amount.h"

#include <cstddef>
#include <vector>

// Which coins to pay with, as amounts alone. Results are places in the list.

// Change below this is avoided where other coins allow it.
inline constexpr CAmount MIN_CHANGE = 1'000'000;

// Of the coins that are too small to pay alone only so many are looked at, the largest. No payment has room for more.
inline constexpr size_t MAX_SMALL_COINS = 1'000;

// Coins that are worth at least the target: one of exactly that value, else a sum of small ones that comes close, else
// the smallest that is large enough. Many small ones are as few as possible, since they may not fit into a payment.
// Empty when these coins are too little. The order of the list does not matter.
std::vector<size_t> SelectCoins(const std::vector<CAmount>& values, CAmount nTarget);

// A random search for the subset whose sum is at least the target and as small as possible. All together are enough.
std::vector<size_t> SearchBestSubset(const std::vector<CAmount>& values, CAmount nTarget);
