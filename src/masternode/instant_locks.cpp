#include "masternode/instant_locks.h"

#include "foundation/clock.h"
#include "foundation/log.h"

#include <algorithm>
#include <set>

namespace {

// Seconds.
constexpr int64_t kExpiresAfter = 60 * 60;
constexpr int64_t kTimesOutAfter = 5 * 60;

// Apart from the signature, of which there can be several.
bool IsSameVote(const CConsensusVote& a, const CConsensusVote& b)
{
    return a.txHash == b.txHash && a.vinVoter == b.vinVoter && a.nBlockHeight == b.nBlockHeight;
}

} // namespace

uint256 CInstantLocks::InstantLockOn(const COutPoint& out) const
{
    if (nLockedInputs == 0)
        return {};
    LOCK(cs);
    const auto it = quickTxLockedInputs.find(out);
    return it == quickTxLockedInputs.end() ? uint256() : it->second;
}

const CInstantLocks::CTransactionLock* CInstantLocks::FindLock(const uint256& txid) const
{
    const auto it = quickTxLocks.find(txid);
    return it == quickTxLocks.end() ? nullptr : &it->second;
}

int CInstantLocks::CountMatchingVotes(const uint256& txid) const
{
    LOCK(cs);
    const CTransactionLock* pLock = FindLock(txid);
    return pLock && pLock->state != LockState::Ended ? static_cast<int>(pLock->votes.size()) : -1;
}

bool CInstantLocks::IsTimedOut(const uint256& txid) const
{
    LOCK(cs);
    const CTransactionLock* pLock = FindLock(txid);
    return pLock && GetTime() > pLock->nTimeout;
}

bool CInstantLocks::HasTransaction(const uint256& txid) const
{
    LOCK(cs);
    return quickTxLocks.contains(txid);
}

bool CInstantLocks::IsRequestKnown(const uint256& txid) const
{
    LOCK(cs);
    const CTransactionLock* pLock = FindLock(txid);
    return pLock && pLock->request != LockRequest::None;
}

std::optional<CTransaction> CInstantLocks::FindAcceptedRequest(const uint256& txid) const
{
    LOCK(cs);
    const CTransactionLock* pLock = FindLock(txid);
    return pLock && pLock->request == LockRequest::Accepted ? std::optional(pLock->tx) : std::nullopt;
}

bool CInstantLocks::NeedsVote(const CConsensusVote& vote) const
{
    LOCK(cs);
    if (const CTransactionLock* pLock = FindLock(vote.txHash))
        return pLock->state != LockState::Ended && pLock->nBlockHeight == vote.nBlockHeight &&
               !quickTxLockVotes.contains(vote.GetHash());
    return std::ranges::none_of(earlyVotes, [&](const CEarlyVote& early) { return IsSameVote(early.vote, vote); });
}

std::optional<CConsensusVote> CInstantLocks::FindVote(const uint256& hash) const
{
    LOCK(cs);
    const auto it = quickTxLockVotes.find(hash);
    return it == quickTxLockVotes.end() ? std::nullopt : std::optional(it->second);
}

std::vector<CConsensusVote> CInstantLocks::AddTransaction(const CTransaction& tx, int nLockHeight, LockRequest request)
{
    const uint256& txid = tx.GetHash();
    LOCK(cs);
    if (!quickTxLocks.contains(txid) && quickTxLocks.size() >= MAX_LOCKS)
        return {};
    const auto [it, fNew] = quickTxLocks.try_emplace(txid);
    CTransactionLock& lock = it->second;
    if (fNew) {
        lock.tx = tx;
        lock.nBlockHeight = nLockHeight;
        lock.nExpiration = GetTime() + kExpiresAfter;
        lock.nTimeout = GetTime() + kTimesOutAfter;
    }
    SetRequest(lock, request);

    std::vector<CConsensusVote> votes;
    std::erase_if(earlyVotes, [&](CEarlyVote& early) {
        const bool fFound = early.vote.txHash == txid;
        if (fFound)
            votes.push_back(std::move(early.vote));
        return fFound;
    });
    return votes;
}

void CInstantLocks::SetRequest(CTransactionLock& lock, LockRequest request)
{
    if (request == LockRequest::None || request == lock.request)
        return;
    const uint256& txid = lock.tx.GetHash();
    if (lock.request == LockRequest::Refused)
        std::erase(refused, txid);
    lock.request = request;
    if (request != LockRequest::Refused)
        return;
    refused.push_back(txid);
    if (refused.size() > MAX_REFUSED)
        Forget(uint256(refused.front()));
}

void CInstantLocks::Forget(const uint256& txid)
{
    const auto it = quickTxLocks.find(txid);
    CTransactionLock& lock = it->second;
    End(lock);
    for (const uint256& hash : lock.votes)
        quickTxLockVotes.erase(hash);
    if (lock.request == LockRequest::Refused)
        std::erase(refused, txid);
    quickTxLocks.erase(it);
}

CInstantLocks::CVoteResult CInstantLocks::AddVote(const CConsensusVote& vote)
{
    const uint256 hash = vote.GetHash();
    CVoteResult result;
    LOCK(cs);
    const auto it = quickTxLocks.find(vote.txHash);
    if (it == quickTxLocks.end()) {
        KeepEarlyVote(vote);
        return result;
    }
    CTransactionLock& lock = it->second;
    if (lock.state == LockState::Ended || vote.nBlockHeight != lock.nBlockHeight ||
        !quickTxLockVotes.emplace(hash, vote).second)
        return result;
    lock.votes.push_back(hash);
    result.fCounted = true;
    if (lock.state == LockState::Voting && lock.votes.size() >= VOTES_TO_LOCK) {
        result.fConflict = !ClaimInputs(lock);
        if (!result.fConflict)
            result.completed = lock.tx;
    }
    return result;
}

void CInstantLocks::KeepEarlyVote(const CConsensusVote& vote)
{
    const auto IsOfVoter = [&](const CEarlyVote& early) { return early.vote.vinVoter == vote.vinVoter; };
    if (std::ranges::count_if(earlyVotes, IsOfVoter) >= ptrdiff_t{MAX_EARLY_VOTES_OF_ONE})
        earlyVotes.erase(std::ranges::find_if(earlyVotes, IsOfVoter));
    else if (earlyVotes.size() >= MAX_EARLY_VOTES)
        earlyVotes.pop_front();
    earlyVotes.push_back({vote, GetTime() + kExpiresAfter});
}

bool CInstantLocks::ClaimInputs(CTransactionLock& lock)
{
    const uint256& txid = lock.tx.GetHash();
    std::set<uint256> rivals;
    for (const CTxIn& txin : lock.tx.vin)
        if (const auto it = quickTxLockedInputs.find(txin.prevout); it != quickTxLockedInputs.end())
            rivals.insert(it->second);
    for (const uint256& rival : rivals) {
        LogFormat("QuickTX::CheckForConflictingLocks - found two complete conflicting locks - removing both. %s %s\n",
                  txid.ToText(), rival.ToText());
        End(quickTxLocks.at(rival));
    }
    if (!rivals.empty() || HasLockEndedOn(lock.tx)) {
        End(lock);
        return false;
    }
    for (const CTxIn& txin : lock.tx.vin)
        quickTxLockedInputs.emplace(txin.prevout, txid);
    nLockedInputs = quickTxLockedInputs.size();
    lock.state = LockState::Complete;
    return true;
}

bool CInstantLocks::HasLockEndedOn(const CTransaction& tx) const
{
    std::set<COutPoint> spent;
    for (const CTxIn& txin : tx.vin)
        spent.insert(txin.prevout);
    return std::ranges::any_of(quickTxLocks, [&](const auto& item) {
        const CTransactionLock& lock = item.second;
        return lock.state == LockState::Ended &&
               std::ranges::any_of(lock.tx.vin, [&](const CTxIn& txin) { return spent.contains(txin.prevout); });
    });
}

void CInstantLocks::End(CTransactionLock& lock)
{
    if (lock.state == LockState::Complete)
        for (const CTxIn& txin : lock.tx.vin)
            quickTxLockedInputs.erase(txin.prevout);
    nLockedInputs = quickTxLockedInputs.size();
    lock.state = LockState::Ended;
}

void CInstantLocks::NoteAccepted(const uint256& txid)
{
    LOCK(cs);
    if (const auto it = quickTxLocks.find(txid); it != quickTxLocks.end())
        SetRequest(it->second, LockRequest::Accepted);
}

void CInstantLocks::EndLock(const uint256& txid)
{
    LOCK(cs);
    if (const auto it = quickTxLocks.find(txid); it != quickTxLocks.end())
        End(it->second);
}

bool CInstantLocks::RemoveExpiredQuickTXLocks()
{
    const int64_t nNow = GetTime();
    LOCK(cs);
    const size_t nLockedBefore = nLockedInputs;
    std::vector<uint256> expired;
    for (const auto& [txid, lock] : quickTxLocks)
        if (lock.nExpiration < nNow)
            expired.push_back(txid);
    for (const uint256& txid : expired) {
        LogFormatCategory("quicktx", "Removing old transaction lock %s\n", txid.ToText());
        Forget(txid);
    }
    std::erase_if(earlyVotes, [&](const CEarlyVote& early) { return early.nExpiration < nNow; });
    return nLockedInputs < nLockedBefore;
}
