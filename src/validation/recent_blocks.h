#pragma once

#include "chaindata/block.h"

#include <cstddef>
#include <deque>
#include <memory>

// The blocks that arrived last. Most are connected soon, and the blocks of a side branch are looked at again and again,
// which would be slow from disk.
class CRecentBlocks
{
public:
    void Add(std::shared_ptr<const CBlock> pblock, size_t nBytes);
    // Null when the block is not among them.
    std::shared_ptr<const CBlock> Find(const uint256& hash) const;

private:
    static constexpr size_t kMaxBlocks = 256;
    static constexpr size_t kMaxBytes = 8 << 20;

    struct Item
    {
        std::shared_ptr<const CBlock> pblock;
        size_t nBytes;
    };
    std::deque<Item> vItems; // the newest first
    size_t nTotalBytes = 0;
};
