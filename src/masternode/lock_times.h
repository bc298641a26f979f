#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>

// When instant locks and blocks decide about a payment, in seconds since it came. All nodes have to hear within six
// seconds that a coin is spent, also those that refuse the payment. The distances between these times keep the two
// apart: what one node takes for decided, no other node still decides. Nobody may change one of them alone.

// Masternodes vote only as long. Later, others may hold a rival that they will not give up.
inline constexpr int64_t LOCK_VOTE_SECONDS = 3;
// After that, a node lets no new request compete with a payment in its pool. No honest masternode votes for one: all of
// them have known the payment for longer than they vote.
inline constexpr int64_t LOCK_REQUEST_SECONDS = 10;
// Before that, new blocks leave a payment out unless it is locked: votes for a rival may still be on their way.
inline constexpr int64_t LOCK_MINING_SECONDS = 20;
// A lock that completes takes off the newest two blocks, whatever their age, and another one for so long after the
// second one above it has come. So whoever publishes one with a rival gains nothing, be it at that moment or before,
// beside a branch that some nodes keep: for that he would need three stakes in a row. And nobody undoes more of the
// chain.
inline constexpr int64_t LOCK_UNDO_SECONDS = 30;
// A payment is called final when its lock has taken no longer, and when no block that it has taken off had been
// followed by two others for longer. For other nodes, the lock may have taken ten seconds more: they have to hold the
// coins for long as well. Or those blocks may be ten seconds older, and the lock as much later.
inline constexpr int64_t LOCK_FINAL_SECONDS = LOCK_UNDO_SECONDS - 2 * 10;

// A lock that has taken longer is late: nobody calls its payment final, not even where it took ten seconds less.
inline constexpr int64_t LOCK_LATE_SECONDS = LOCK_FINAL_SECONDS + 10;

// A late lock gives way to a branch that is so many blocks ahead, and takes off fewer than that. Whoever casts the last
// vote at a chosen moment can see to it that the lock takes up to seven seconds longer for one half of the network, or
// that a block with a rival has become too old there. If only one half held the coins, the two would stay apart. So the
// lock fades, with each second that it took and each minute that it has held its coins, and more slowly at the end: the
// two halves then differ by one block. After three quarters of a minute all blocks are safe from it, be they the
// payer's own.
constexpr int64_t BlocksToYieldTo(int64_t nTook, int64_t nHeldFor)
{
    constexpr int64_t kGone = 37, kFewBlocks = 3, kSecondsForEach = 7;
    if (nTook <= LOCK_LATE_SECONDS)
        return std::numeric_limits<int64_t>::max();
    const int64_t nLater = std::max<int64_t>(nTook - (kGone - kFewBlocks), 0);
    const int64_t nBlocks = std::max(kGone - nTook, kFewBlocks - nLater / kSecondsForEach);
    return std::max<int64_t>(nBlocks - nHeldFor / 60, 1);
}
