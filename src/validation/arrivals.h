#pragma once

#include "chainstate/block_index.h"
#include "foundation/clock.h"

#include <algorithm>
#include <cstdint>
#include <deque>
#include <utility>

// When the newest blocks came, by the clock of this node: the time in a block is what its maker says.
class CArrivals
{
public:
    // Forgets those that lie deeper than ten blocks.
    void Add(const CBlockIndex* pindex, int nTipHeight)
    {
        while (!times.empty() && times.front().first->nHeight + 10 < nTipHeight)
            times.pop_front();
        times.emplace_back(pindex, GetTime());
    }
    // 0 for deeper blocks, and for those of an earlier run.
    int64_t TimeOf(const CBlockIndex* pindex) const
    {
        const auto it = std::ranges::find(times, pindex, &std::pair<const CBlockIndex*, int64_t>::first);
        return it == times.end() ? 0 : it->second;
    }

private:
    std::deque<std::pair<const CBlockIndex*, int64_t>> times; // the newest last
};
