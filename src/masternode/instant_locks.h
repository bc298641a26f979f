#pragma once

#include "chaindata/transaction.h"
#include "foundation/clock.h"
#include "foundation/locks.h"
#include "foundation/uint256.h"
#include "masternode/lock_vote.h"

#include <array>
#include <atomic>
#include <cstddef>
#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <span>
#include <utility>
#include <vector>

// How a transaction came whose inputs are to be locked.
enum class LockRequest
{
    None,     // as a payment like others: only votes tell that it is to be locked
    Accepted, // as a request
    Refused,  // as a request that the memory pool refused. When the lock completes, the pool was wrong
};

// What this node knows of instant locks, which end after an hour, or when there are too many. Each coin has voters of
// its own: the ten masternodes that rank best at its lock height. All payments that want a coin thus ask the same ten,
// and each of them votes for one. Once seven of them have voted for a payment, for each of its coins, no other payment
// may spend these. Before that, nothing is locked: anybody can ask for anything.
//
// Nodes can differ about who may vote: a masternode has just come or gone, or its owner has told some of them something
// else. Each masternode makes a difference of one vote at most. So a payment is final only with a vote to spare, and
// with another one for each masternode that comes at that time: everybody knows the second before.
//
// Any thread may call. The lock within comes after cs_main and the memory pool's. The caller has checked what it adds.
class CInstantLocks
{
public:
    static constexpr size_t VOTERS = CLockVoters::COUNTED; // of a coin
    static constexpr size_t VOTES_TO_LOCK = 7;
    static constexpr size_t VOTES_OF_FEW = 6; // the same where there are fewer than ten masternodes
    // With fewer for one of its coins, a payment gets no lock any more: whoever keeps votes back has three at most.
    static constexpr size_t VOTES_TO_CONTEND = 4;
    // Those whose votes are kept: nodes do not hear at the same moment that a masternode has come or gone.
    static constexpr size_t MAX_VOTERS = 20;

    static constexpr size_t MAX_LOCKS = 10'000;
    static constexpr size_t MAX_REQUESTS = 10'000; // without a lock
    static constexpr size_t MAX_EARLY_VOTES = 1'000;
    static constexpr size_t MAX_EARLY_VOTES_OF_ONE = 100; // so that no masternode has those of the others forgotten

    // Who can vote at a lock height, at most MAX_VOTERS. May be asked with the lock within: takes no lock that comes
    // before it.
    using FindVoters = std::function<CLockVoters(int nLockHeight)>;
    explicit CInstantLocks(FindVoters findVotersIn) : findVoters(std::move(findVotersIn)) {}

    // The transaction that a complete lock holds this output for. Zero when none does.
    uint256 InstantLockOn(const COutPoint& out) const;
    // Whether it holds its inputs. Not yet for good: only a final one does that.
    bool IsComplete(const uint256& txid) const;
    // The same with a vote to spare, once NoteFollowed was called.
    bool IsFinal(const uint256& txid) const;
    // For the coin that has the fewest. -1 when there is no lock.
    int CountMatchingVotes(const uint256& txid) const;
    // Until it was complete. 0 before that.
    int64_t SecondsTaken(const uint256& txid) const;
    // Whether it has waited for votes too long.
    bool IsTimedOut(const uint256& txid) const;
    // Since when it has so many votes that late ones could complete its lock. None before that.
    std::optional<int64_t> ContendsSince(const uint256& txid) const;
    // Whether another payment does that wants one of these coins.
    bool HasContender(const CTransaction& tx) const;

    // The lock height that this masternode has to name when it votes: the first at which it is one of the ten. None
    // when it has no vote.
    std::optional<int> FindVoteHeight(const uint256& txid, const COutPoint& voter) const;

    // What peers ask for.
    bool HasTransaction(const uint256& txid) const;
    bool IsRequestKnown(const uint256& txid) const;
    // An accepted one, or one that contends, whatever the pool says.
    std::optional<CTransaction> FindRequest(const uint256& txid) const;
    // Whether it would be kept, or may be so later. The caller need not check the others.
    bool NeedsVote(const CConsensusVote& vote) const;
    // Only votes for known transactions have a name: with an invented one it could be that of somebody else's vote.
    std::optional<CConsensusVote> FindVote(const uint256& hash) const;

    // Begins a lock, or notes the request for one. The heights are those of its coins. `nBegun` is when the network has
    // begun with it, as far as this node knows. Returns the votes that have come before: they are to be added now.
    std::vector<CConsensusVote> AddTransaction(const CTransaction& tx, const std::vector<int>& lockHeights,
                                               LockRequest request, int64_t nBegun = GetTime());

    struct CVoteResult
    {
        uint256 txid;
        bool fKept = false;
        bool fContends = false;                     // from this vote on
        bool fConflict = false;                     // with another complete lock: both have ended
        std::optional<CTransaction> completed = {}; // by this vote
        std::optional<CTransaction> final = {};     // the same
    };
    // A vote for an unknown transaction is kept until that comes, and that of somebody who may not vote until he may:
    // others may have heard before that he has come.
    CVoteResult AddVote(const CConsensusVote& vote);
    // Those that are to be added now. Call it after CountAnew.
    std::vector<CConsensusVote> TakeVotesOfNewVoters();
    // Counts the votes of those who rank among the ten by now. Call it once a minute.
    std::vector<CVoteResult> CountAnew();

    // The memory pool has taken a transaction that it had refused.
    void NoteAccepted(const uint256& txid);
    // The chain follows the lock, which has just been completed. True when the payment is final now. Another vote can
    // make it so in the first seconds: later, some nodes may follow a block with a rival, and would not give that up.
    bool NoteFollowed(const uint256& txid);
    // Gives the inputs free. They get no other lock for the rest of the hour.
    void EndLock(const uint256& txid);
    // These two are to be called every few seconds. True when inputs are free again.
    bool RemoveExpiredQuickTXLocks();
    // Locks give way to a branch that is ahead, by its blocks and those that it is ahead. New blocks still prefer their
    // payments.
    bool YieldLocks(int nBlocks);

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
        std::vector<int> lockHeights; // of its coins, each once
        LockRequest request = LockRequest::None;
        int64_t nBegun = 0;
        uint64_t nNumber = 0;               // as they came
        size_t nStage = 0;                  // how far it has come
        std::map<COutPoint, uint256> votes; // the names of the votes, by voter
        std::optional<int64_t> nContendsSince;
        LockState state = LockState::Voting;
        int64_t nTook = 0;      // seconds until it was complete
        bool fFollowed = false; // by the chain
        bool fFinal = false;
    };
    struct CEarlyVote
    {
        CConsensusVote vote;
        int64_t nExpiration;
    };

    const CTransactionLock* FindLock(const uint256& txid) const REQUIRES(cs);
    const CLockVoters& GetVoters(int nLockHeight) const REQUIRES(cs);
    std::span<const COutPoint> GetTopVoters(int nLockHeight) const REQUIRES(cs); // the ten
    bool CanVoteFor(const CTransactionLock& lock, const COutPoint& voter) const REQUIRES(cs);
    size_t CountVotes(const CTransactionLock& lock, int nLockHeight) const REQUIRES(cs);
    size_t CountFewestVotes(const CTransactionLock& lock) const REQUIRES(cs);
    bool HasEnoughVotes(const CTransactionLock& lock, bool fToSpare = false) const REQUIRES(cs);
    bool BecomesFinal(CTransactionLock& lock) const REQUIRES(cs);
    std::set<int> ListContestedHeights() const; // whose votes could still complete a lock
    void Count(CTransactionLock& lock, CVoteResult& result) REQUIRES(cs);
    void UpdateStage(CTransactionLock& lock) REQUIRES(cs);
    void MakeRoom() REQUIRES(cs);
    void Forget(const uint256& txid) REQUIRES(cs);
    void KeepEarlyVote(const CConsensusVote& vote) REQUIRES(cs);
    // False when another complete lock holds one of the inputs: then both end. Nor can a third one hold them until
    // these two are forgotten: it would take back what was final a moment ago.
    bool ClaimInputs(CTransactionLock& lock) REQUIRES(cs);
    std::set<uint256> ListRivals(const CTransaction& tx) const REQUIRES(cs); // that contend, or did so
    void End(CTransactionLock& lock) REQUIRES(cs);
    void FreeInputs(const CTransactionLock& lock) REQUIRES(cs);

    const FindVoters findVoters;
    mutable CRecursiveMutex cs;
    std::map<uint256, CTransactionLock> quickTxLocks GUARDED_BY(cs); // by txid
    // The same, by their numbers: with no vote, one, two, three, contending, and complete or ended.
    static constexpr size_t DECIDED = VOTES_TO_CONTEND + 1;
    std::array<std::map<uint64_t, uint256>, DECIDED + 1> stages GUARDED_BY(cs);
    uint64_t nNextNumber GUARDED_BY(cs) = 0;
    // The inputs of those that contend, or did so, each with the transaction. Requests without votes can be free and
    // have thousands of inputs in common.
    std::set<std::pair<COutPoint, uint256>> contended GUARDED_BY(cs);
    std::map<uint256, CConsensusVote> quickTxLockVotes GUARDED_BY(cs);
    std::deque<CEarlyVote> earlyVotes GUARDED_BY(cs);
    // By lock height, and when they were asked for.
    mutable std::map<int, std::pair<CLockVoters, int64_t>> voters GUARDED_BY(cs);
    std::map<COutPoint, uint256> quickTxLockedInputs GUARDED_BY(cs); // of complete locks
    std::atomic<size_t> nLockedInputs = 0; // the same, for the many questions while there are none
    bool fFreed GUARDED_BY(cs) = false;    // some of them, and nobody has been told
};
