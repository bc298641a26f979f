#pragma once

#include "foundation/uint256.h"

#include <cstddef>
#include <deque>
#include <optional>

// The full lists of blocks that a peer has named and not sent yet. A peer names so many blocks at once, and the next
// ones when it is asked again: to do that before the last ones have come spares the wait for an answer.
class COpenLists
{
public:
    static constexpr size_t FULL_LIST = 500;
    static constexpr size_t MAX_AHEAD = 5; // of the list whose blocks are coming

    // A full list has come, which ends with this block.
    void Add(const uint256& hashLast);
    // The peer has sent the block.
    void Received(const uint256& hash);
    // The block after which the next list begins, once for each, and when it is time to ask for that.
    std::optional<uint256> TakeNextQuestion();

private:
    std::deque<uint256> lastBlocks; // of each open list, the oldest first
    std::optional<uint256> hashNewest;
};
