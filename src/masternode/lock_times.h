#pragma once

#include <algorithm>
#include <cstdint>

// When instant locks and blocks decide about a payment, in seconds since it came. All nodes hear within ten seconds
// that a coin is spent, also those that refuse the payment. The distances between these times keep the two apart: what
// one node takes for decided, no other node still decides. Nobody may change one of them alone.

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
// chain. A vote that comes so late completes a lock that holds nothing: it only decides which payment new blocks take.
// Else, whoever votes at a chosen moment could take off an honest block with each block that one stake signs.
inline constexpr int64_t LOCK_UNDO_SECONDS = 30;
// A payment is called final when its lock has taken no longer, and when no block that it has taken off had been
// followed by two others for longer. For other nodes, the lock may have taken ten seconds more: they have to hold the
// coins for long as well. Or those blocks may be ten seconds older, and the lock as much later.
inline constexpr int64_t LOCK_FINAL_SECONDS = LOCK_UNDO_SECONDS - 2 * 10;

// How long a lock holds its coins that has taken so long, when its hour does not end before. What was nearly too late
// here was too late for others, and when a block has a rival, the two must not be apart for long. But what is final
// somewhere has to hold everywhere, at least until its payment is in a block. A payer can see to it that the same lock
// takes some seconds longer for one half of the network.
constexpr int64_t LockHoldSeconds(int64_t nTook)
{
    constexpr int64_t kShortest = 60, kSecondsOfDoubt = 5;
    const int64_t nEarlier = std::clamp<int64_t>(LOCK_UNDO_SECONDS - kSecondsOfDoubt - nTook, 0, 6);
    return kShortest << nEarlier;
}
