/*
 * Keeps the newest blocks in memory, within a number and a sum of bytes, and finds them by hash.
 */
#include "validation/recent_blocks.h"

#include <algorithm>

void CRecentBlocks::Add(std::shared_ptr<const CBlock> pblock, size_t nBytes)
{
    vItems.push_front({std::move(pblock), nBytes});
    nTotalBytes += nBytes;
    // The oldest go first, but a block above kMaxBytes drives out all others and then itself.
    while (vItems.size() > kMaxBlocks || nTotalBytes > kMaxBytes) {
        nTotalBytes -= vItems.back().nBytes;
        vItems.pop_back();
    }
}

std::shared_ptr<const CBlock> CRecentBlocks::Find(const uint256& hash) const
{
    const auto found =
        std::ranges::find_if(vItems, [&hash](const Item& item) { return item.pblock->GetHash() == hash; });
    return found == vItems.end() ? nullptr : found->pblock;
}
