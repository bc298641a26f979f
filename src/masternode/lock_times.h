#pragma once

#include <algorithm>
#include <cstdint>

// When instant locks and blocks decide about a payment, in seconds since it came. All nodes have to hear within six
// seconds that a coin is spent, also those that refuse the payment. The distances between these times keep the two
// apart: what one node takes for decided, no other node still decides. Nobody may change one of them alone.
//
// Strangers who take a hundred places at every node, name a payment first and never send it, delay it to 5.5 seconds in
// a network of 170. Only who has few peers, none of which has called him, may wait longer: with one peer for some ten
// seconds, and now and then for a minute.

// Masternodes vote only as long. Later, others may hold a rival that they will not give up.
inline constexpr int64_t LOCK_VOTE_SECONDS = 3;
// After that, a node lets no new request compete with a payment in its pool. No honest masternode votes for one: all of
// them have known the payment for longer than they vote.
inline constexpr int64_t LOCK_REQUEST_SECONDS = 10;
static_assert(LOCK_REQUEST_SECONDS - 6 > LOCK_VOTE_SECONDS); // also where it came last, six seconds later
// Before that, new blocks leave a payment out unless it is locked: votes for a rival may still be on their way.
inline constexpr int64_t LOCK_MINING_SECONDS = 20;
// A lock that completes takes off the newest two blocks, whatever their age, and the next ones for so long after the
// second one above them has come. So whoever publishes one with a rival gains nothing, be it at that moment or before,
// beside a branch that some nodes keep: for that he would need three stakes in a row. Nobody undoes more than four.
inline constexpr int64_t LOCK_UNDO_SECONDS = 30;
// Nodes can differ by so much about the time that a lock has taken, and about the age of a block.
inline constexpr int64_t LOCK_SPREAD_SECONDS = 10;
// A payment is called final when its lock has taken no longer, and when no block that it has taken off had been
// followed by two others for longer. For other nodes, the lock may have taken ten seconds more: they have to hold the
// coins for long as well. Or those blocks may be ten seconds older, and the lock as much later.
inline constexpr int64_t LOCK_FINAL_SECONDS = LOCK_UNDO_SECONDS - 2 * LOCK_SPREAD_SECONDS;

// A lock that has taken longer is late: nobody calls its payment final, not even where it took ten seconds less.
inline constexpr int64_t LOCK_LATE_SECONDS = LOCK_FINAL_SECONDS + LOCK_SPREAD_SECONDS;

// A lock gives way to a branch that is ahead, once its blocks, and those that it is ahead, are so many together: for a
// lock in time, three blocks that are two ahead, or four that are one ahead. And it takes off fewer blocks than that.
//
// Nodes can differ about a lock. Whoever has a masternode can announce it in two ways, so that it may vote for one half
// of them alone. With the last vote at a chosen moment, he can see to it that the lock takes up to seven seconds longer
// for one half. If only that half kept a block with a rival out, the two would stay apart: so it gives in when others
// go on building there. The later a lock is, the sooner it does, and the two halves differ by one.
//
// Where the payment is final, others hold the lock, too, and nobody builds there but the payer.
constexpr int BlocksToYieldTo(int64_t nTook, bool fFinal)
{
    constexpr int64_t kFinal = 10, kInTime = 5, kSecondsForEach = 7;
    if (fFinal)
        return kFinal;
    const int64_t nLate = std::max<int64_t>(nTook - LOCK_LATE_SECONDS, 0);
    return static_cast<int>(std::max<int64_t>(kInTime - (nLate + kSecondsForEach - 1) / kSecondsForEach, 1));
}
