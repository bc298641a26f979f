/*
 * Keeps the last block of each full list and hands out the newest as the next question, while no
 * more than five lists are open.
 */
#include "messages/open_lists.h"

#include <algorithm>
#include <utility>

void COpenLists::Add(const uint256& hashLast)
{
    if (lastBlocks.size() > MAX_AHEAD)
        return; // nobody has asked for so many
    lastBlocks.push_back(hashLast);
    hashNewest = hashLast;
}

void COpenLists::Received(const uint256& hash)
{
    if (const auto found = std::ranges::find(lastBlocks, hash); found != lastBlocks.end())
        lastBlocks.erase(lastBlocks.begin(), found + 1);
}

std::optional<uint256> COpenLists::TakeNextQuestion()
{
    // With six open, the question stays stored until Received shortens the queue.
    return lastBlocks.size() > MAX_AHEAD ? std::nullopt : std::exchange(hashNewest, std::nullopt);
}
