#pragma once

#include "chaindata/transaction.h"
#include "foundation/locks.h"
#include "foundation/uint256.h"

#include <cstddef>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <vector>

// Since when this node knows that somebody spends a coin, and for which payment its own masternode has voted. From that
// follows whether a lock may still begin. Times are those of GetTime.
//
// Any thread may call. The lock within comes after those of the chain and the memory pool.
class CSeenSpends
{
public:
    // The memory pool has taken the payment.
    void NotePooled(const CTransaction& tx);
    // It has not, but this coin's owner has signed it: the pools of others may hold it. Whoever notes that has to pass
    // on the proof: peers may learn of the coin from nobody else.
    void NoteRefused(const COutPoint& coin);
    // The pool gets it back from a block, and never had it before: what it takes is to be proven, too.
    void NoteReturned(const CTransaction& tx);
    std::vector<uint256> TakeReturned(); // the ids, each once
    // Whether that is still to be done, for whatever payment. Again after half a day: nodes do not forget a coin at the
    // same moment.
    bool NeedsProof(const COutPoint& coin) const;

    // For peers that ask for it in the next moments.
    void KeepProof(const CTransaction& proof);
    std::shared_ptr<const CTransaction> FindProof(const uint256& hash) const; // null when it is not there

    void NoteVote(const CTransaction& tx);

    // Whether a masternode that has just got the payment may vote for it: it has known for less than three seconds that
    // somebody spends one of the coins, and has voted for nobody else who does.
    bool MayVoteFor(const CTransaction& tx) const;
    // Whether a lock comes too late that nobody has heard of yet: since old votes are as valid as new ones, somebody
    // could end at any time what has been settled.
    bool IsTooLateToLock(const CTransaction& tx) const;
    // Since when the pool has had a payment of these coins. Now, when it never had one.
    int64_t SpentInPoolSince(const CTransaction& tx) const;
    // Since when the pool has had the payment, be it there or not by now. None when it never had it.
    std::optional<int64_t> PooledSince(const CTransaction& tx) const;

    // The payment is so deep in the chain that nothing brings it back.
    void Forget(const CTransaction& tx);
    // Forgets what is a day old, but for coins that are still in use, and proofs after some minutes. Looks at the next
    // thousand coins only, as others may wait for it: call it every few seconds.
    void ForgetOld(const std::function<bool(const COutPoint&)>& IsInUse);

private:
    struct CSpend
    {
        int64_t nKnownSince;
        int64_t nProven;                   // when the last proof was passed on
        std::map<uint256, int64_t> pooled; // the payments that the pool has had, and since when
        uint256 txidVotedFor;
    };
    void ForgetOlderProofs() REQUIRES(cs);
    CSpend& Note(const COutPoint& coin) REQUIRES(cs);
    const CSpend* Find(const COutPoint& coin) const REQUIRES(cs);

    mutable CRecursiveMutex cs;
    std::map<COutPoint, CSpend> spends GUARDED_BY(cs);
    COutPoint lastLookedAt GUARDED_BY(cs); // by ForgetOld
    std::vector<uint256> returned GUARDED_BY(cs);
    using Proofs = std::map<uint256, std::shared_ptr<const CTransaction>>;
    Proofs proofs GUARDED_BY(cs), olderProofs GUARDED_BY(cs);
    size_t nProofBytes GUARDED_BY(cs) = 0; // without the older ones
    int64_t nProofsSince GUARDED_BY(cs) = 0;
};
