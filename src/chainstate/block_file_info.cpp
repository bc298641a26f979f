#include "chainstate/block_file_info.h"

#include "foundation/clock.h"
#include "foundation/format.h"

#include <algorithm>

void CBlockFileInfo::AddBlock(uint32_t nHeight, uint64_t nTime)
{
    // The first block has no others to compare with: zero is below every height and time.
    nHeightFirst = nBlocks == 0 ? nHeight : std::min(nHeightFirst, nHeight);
    nTimeFirst = nBlocks == 0 ? nTime : std::min(nTimeFirst, nTime);
    nHeightLast = std::max(nHeightLast, nHeight);
    nTimeLast = std::max(nTimeLast, nTime);
    ++nBlocks;
}

std::string CBlockFileInfo::ToString() const
{
    const auto date = [](uint64_t nTime) { return FormatDateTime("%Y-%m-%d", static_cast<int64_t>(nTime)); };
    return FormatString("CBlockFileInfo(blocks=%u, size=%u, heights=%u...%u, time=%s...%s)", nBlocks, nSize,
                        nHeightFirst, nHeightLast, date(nTimeFirst), date(nTimeLast));
}
