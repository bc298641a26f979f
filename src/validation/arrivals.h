#pragma once

#include "foundation/clock.h"

#include <algorithm>
#include <cstdint>
#include <deque>
#include <utility>

class CBlockIndex;

// When the blocks of the last minute came, by the clock of this node: the time in a block is what its maker says.
class CArrivals
{
public:
    void Add(const CBlockIndex* pindex)
    {
        constexpr int64_t kKeptSeconds = 60;
        const int64_t nNow = GetTime();
        while (!times.empty() && times.front().second + kKeptSeconds < nNow)
            times.pop_front();
        times.emplace_back(pindex, nNow);
    }
    // 0 for older blocks.
    int64_t TimeOf(const CBlockIndex* pindex) const
    {
        const auto it = std::ranges::find(times, pindex, &std::pair<const CBlockIndex*, int64_t>::first);
        return it == times.end() ? 0 : it->second;
    }

private:
    std::deque<std::pair<const CBlockIndex*, int64_t>> times; // the newest last
};
