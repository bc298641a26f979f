#include "messages/owed_blocks.h"

#include <algorithm>

void COwedBlocks::Add(const uint256& hash)
{
    if (hashes.size() < MAX_SIZE)
        hashes.insert(hash);
}

void COwedBlocks::Erase(const uint256& hash)
{
    if (hashes.erase(hash) != 0)
        nWaited = 0;
}

int64_t COwedBlocks::MeasureWait(int64_t nHandledUntilMicros)
{
    constexpr int64_t kLongestRound = 10'000'000; // when one takes longer, it is not the peer that keeps us waiting
    const int64_t nRound = std::max<int64_t>(0, nHandledUntilMicros - nMeasuredUntil);
    nMeasuredUntil += nRound;
    nWaited = hashes.empty() ? 0 : nWaited + std::min(nRound, kLongestRound);
    return nWaited;
}
