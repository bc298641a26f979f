#pragma once

#include "chaindata/transaction.h"
#include "foundation/locks.h"
#include "foundation/uint256.h"
#include "masternode/lock_vote.h"

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <deque>
#include <map>
#include <optional>
#include <vector>

// How a transaction came whose inputs are to be locked.
enum class LockRequest
{
    None,     // as a payment like others: only votes tell that it is to be locked
    Accepted, // as a request
    Refused,  // as a request that the memory pool refused. When the lock completes, the pool was wrong
};

// What this node knows of instant locks, which end after an hour. Once six masternodes have voted for a transaction, no
// other one may spend its inputs. Before that, nothing is locked: anybody can ask for anything.
//
// Any thread may call. The lock within comes after cs_main and the memory pool's, and nobody else is called under it.
// The caller has checked what it adds.
class CInstantLocks
{
public:
    static constexpr int VOTES_TO_LOCK = 6;
    static constexpr size_t MAX_LOCKS = 10'000; // with the refused requests. Each of the others has cost a fee
    static constexpr size_t MAX_REFUSED = 1'000;
    static constexpr size_t MAX_EARLY_VOTES = 1'000;
    static constexpr size_t MAX_EARLY_VOTES_OF_ONE = 100; // so that no masternode has those of the others forgotten

    // The transaction that a complete lock holds this output for. Zero when none does.
    uint256 InstantLockOn(const COutPoint& out) const;
    // -1 when there is no lock.
    int CountMatchingVotes(const uint256& txid) const;
    // Whether it has waited for votes too long.
    bool IsTimedOut(const uint256& txid) const;

    // What peers ask for.
    bool HasTransaction(const uint256& txid) const;
    bool IsRequestKnown(const uint256& txid) const;
    std::optional<CTransaction> FindAcceptedRequest(const uint256& txid) const;
    // Whether it would count, or may do so later. The caller need not check the others.
    bool NeedsVote(const CConsensusVote& vote) const;
    // Only votes for known transactions have a name: with an invented one it could be that of somebody else's vote.
    std::optional<CConsensusVote> FindVote(const uint256& hash) const;

    // Begins a lock, or notes the request for one. Returns the votes that have come before: they are to be added now.
    std::vector<CConsensusVote> AddTransaction(const CTransaction& tx, int nLockHeight, LockRequest request);

    struct CVoteResult
    {
        bool fCounted = false;
        bool fConflict = false;                // with another complete lock: both have ended
        std::optional<CTransaction> completed; // by this vote
    };
    // A vote for an unknown transaction is kept until that comes.
    CVoteResult AddVote(const CConsensusVote& vote);

    // The memory pool has taken a transaction that it had refused.
    void NoteAccepted(const uint256& txid);
    // Gives the inputs free. They get no other lock for the rest of the hour.
    void EndLock(const uint256& txid);
    // Call it once a minute. True when inputs are free again.
    bool RemoveExpiredQuickTXLocks();

private:
    enum class LockState
    {
        Voting,
        Complete,
        Ended,
    };
    struct CTransactionLock
    {
        CTransaction tx;
        int nBlockHeight = 0; // at which masternodes are ranked
        LockRequest request = LockRequest::None;
        int64_t nExpiration = 0;
        int64_t nTimeout = 0;
        std::vector<uint256> votes; // by their names
        LockState state = LockState::Voting;
    };
    struct CEarlyVote
    {
        CConsensusVote vote;
        int64_t nExpiration;
    };

    const CTransactionLock* FindLock(const uint256& txid) const REQUIRES(cs);
    void SetRequest(CTransactionLock& lock, LockRequest request) REQUIRES(cs);
    void Forget(const uint256& txid) REQUIRES(cs);
    void KeepEarlyVote(const CConsensusVote& vote) REQUIRES(cs);
    // False when another complete lock holds one of the inputs: then both end. Nor can a third one hold them until
    // these two are forgotten: it would take back what was final a moment ago.
    bool ClaimInputs(CTransactionLock& lock) REQUIRES(cs);
    bool HasLockEndedOn(const CTransaction& tx) const REQUIRES(cs); // on one of its inputs
    void End(CTransactionLock& lock) REQUIRES(cs);

    mutable CRecursiveMutex cs;
    std::map<uint256, CTransactionLock> quickTxLocks GUARDED_BY(cs); // by txid
    std::deque<uint256> refused GUARDED_BY(cs);                      // of them, the oldest first
    std::map<uint256, CConsensusVote> quickTxLockVotes GUARDED_BY(cs);
    std::deque<CEarlyVote> earlyVotes GUARDED_BY(cs);
    std::map<COutPoint, uint256> quickTxLockedInputs GUARDED_BY(cs); // of complete locks
    std::atomic<size_t> nLockedInputs = 0; // the same, for the many questions while there are none
};
