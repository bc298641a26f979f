/*
 * Collects the votes for each payment and moves it from voting to contending, complete and final,
 * or to its end. AddTransaction makes the record and hands back votes that came too early; AddVote
 * and CountAnew lead to Count, which claims the inputs once there are enough votes. Other
 * containers mirror quickTxLocks: the stages, the contended inputs, the votes by name and the
 * locked inputs. A change to a record has to reach them under the same hold of cs. Ranks of
 * masternodes are slow to get, so the periodic methods ask for them before they take cs.
 */
#include "masternode/instant_locks.h"

#include "foundation/clock.h"
#include "foundation/log.h"
#include "masternode/lock_times.h"

#include <algorithm>

namespace {

// Seconds.
constexpr int64_t kExpiresAfter = 60 * 60;
// Only IsTimedOut looks at this. Votes count for longer, until kCompletesWithin: 3600 - 300 = 3300
// seconds after the beginning.
constexpr int64_t kTimesOutAfter = 5 * 60;
// Nodes do not forget a lock at the same moment: what some complete at the end, others would not know any more.
constexpr int64_t kCompletesWithin = kExpiresAfter - 5 * 60;
// To rank masternodes takes its time, and each vote for a payment of many coins asks for many ranks.
constexpr int64_t kVotersStayFor = 5;

// Apart from the signature, of which there can be several.
bool IsSameVote(const CConsensusVote& a, const CConsensusVote& b)
{
    // Without this, one masternode could fill the early votes with many signatures of the same
    // vote.
    return a.txHash == b.txHash && a.vinVoter == b.vinVoter && a.nBlockHeight == b.nBlockHeight;
}

} // namespace

uint256 CInstantLocks::InstantLockOn(const COutPoint& out) const
{
    // Read without cs, so that the usual case of no locks costs no waiting. A lock that completes
    // at this very moment may be missed, as if the question had come just before it.
    if (nLockedInputs == 0)
        return {};
    LOCK(cs);
    const auto it = quickTxLockedInputs.find(out);
    return it == quickTxLockedInputs.end() ? uint256() : it->second;
}

// The pointer is good only while cs is held and the record is not forgotten.
const CInstantLocks::CTransactionLock* CInstantLocks::FindLock(const uint256& txid) const
{
    const auto it = quickTxLocks.find(txid);
    return it == quickTxLocks.end() ? nullptr : &it->second;
}

bool CInstantLocks::IsComplete(const uint256& txid) const
{
    LOCK(cs);
    const CTransactionLock* pLock = FindLock(txid);
    return pLock && pLock->state == LockState::Complete;
}

bool CInstantLocks::IsFinal(const uint256& txid) const
{
    LOCK(cs);
    const CTransactionLock* pLock = FindLock(txid);
    // End leaves fFinal as it is, so the state has to be asked as well.
    return pLock && pLock->state == LockState::Complete && pLock->fFinal;
}

int CInstantLocks::CountMatchingVotes(const uint256& txid) const
{
    LOCK(cs);
    const CTransactionLock* pLock = FindLock(txid);
    // With 7 votes for one coin and 5 for another this is 5. The votes are counted against the
    // present voters, so the number can also fall.
    return pLock && pLock->state != LockState::Ended ? static_cast<int>(CountFewestVotes(*pLock)) : -1;
}

int64_t CInstantLocks::SecondsTaken(const uint256& txid) const
{
    LOCK(cs);
    const CTransactionLock* pLock = FindLock(txid);
    return pLock ? pLock->nTook : 0;
}

bool CInstantLocks::IsTimedOut(const uint256& txid) const
{
    LOCK(cs);
    const CTransactionLock* pLock = FindLock(txid);
    // The state does not matter here: a lock that has completed is timed out by then, too.
    return pLock && GetTime() > pLock->nBegun + kTimesOutAfter;
}

std::optional<int64_t> CInstantLocks::ContendsSince(const uint256& txid) const
{
    LOCK(cs);
    const CTransactionLock* pLock = FindLock(txid);
    return pLock ? pLock->nContendsSince : std::nullopt;
}

bool CInstantLocks::HasContender(const CTransaction& tx) const
{
    LOCK(cs);
    return std::ranges::any_of(ListRivals(tx), [&](const uint256& txid) {
        cs.AssertHeld();
        // Cannot throw: Forget takes a payment out of `contended` before its record goes.
        const CTransactionLock& rival = quickTxLocks.at(txid);
        return rival.nContendsSince && rival.state != LockState::Ended;
    });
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

std::optional<CTransaction> CInstantLocks::FindRequest(const uint256& txid) const
{
    LOCK(cs);
    const CTransactionLock* pLock = FindLock(txid);
    return pLock && (pLock->request == LockRequest::Accepted || pLock->nContendsSince) ? std::optional(pLock->tx)
                                                                                       : std::nullopt;
}

bool CInstantLocks::NeedsVote(const CConsensusVote& vote) const
{
    LOCK(cs);
    // One vote of a masternode is enough for a payment, even if it ranks for several of its coins,
    // so a second one that names another height is not needed.
    if (const CTransactionLock* pLock = FindLock(vote.txHash))
        return pLock->state != LockState::Ended && std::ranges::count(pLock->lockHeights, vote.nBlockHeight) > 0 &&
               !pLock->votes.contains(vote.vinVoter.prevout);
    return std::ranges::none_of(earlyVotes, [&](const CEarlyVote& early) { return IsSameVote(early.vote, vote); });
}

std::optional<int> CInstantLocks::FindVoteHeight(const uint256& txid, const COutPoint& voter) const
{
    LOCK(cs);
    if (const CTransactionLock* pLock = FindLock(txid))
        for (const int nLockHeight : pLock->lockHeights)
            if (std::ranges::count(GetTopVoters(nLockHeight), voter) > 0)
                return nLockHeight;
    return std::nullopt;
}

std::optional<CConsensusVote> CInstantLocks::FindVote(const uint256& hash) const
{
    LOCK(cs);
    const auto it = quickTxLockVotes.find(hash);
    return it == quickTxLockVotes.end() ? std::nullopt : std::optional(it->second);
}

std::vector<CConsensusVote> CInstantLocks::AddTransaction(const CTransaction& tx, const std::vector<int>& lockHeights,
                                                          LockRequest request, int64_t nBegun)
{
    const uint256& txid = tx.GetHash();
    LOCK(cs);
    // Only a new payment may push out an old one: to repeat a known one costs nobody his place.
    if (!quickTxLocks.contains(txid))
        MakeRoom();
    const auto [it, fNew] = quickTxLocks.try_emplace(txid);
    CTransactionLock& lock = it->second;
    // A known payment keeps its first heights and its first beginning, so that a repeated request
    // cannot prolong its hour.
    if (fNew) {
        lock.tx = tx;
        lock.lockHeights = lockHeights;
        lock.nBegun = nBegun;
        lock.nNumber = nNextNumber++;
        UpdateStage(lock);
    }
    if (request != LockRequest::None)
        lock.request = request;

    std::vector<CConsensusVote> votes;
    // These votes leave the queue for good. AddVote has to check them again, as nobody could
    // compare their heights with those of the coins before.
    std::erase_if(earlyVotes, [&](CEarlyVote& early) {
        const bool fFound = early.vote.txHash == txid;
        if (fFound)
            votes.push_back(std::move(early.vote));
        return fFound;
    });
    return votes;
}

void CInstantLocks::UpdateStage(CTransactionLock& lock)
{
    // Has to run after each change of the votes, of nContendsSince or of the state, while nStage
    // still tells where the old entry is. Two votes give stage 2. Eight votes that leave one coin
    // with three give stage 3, as the payment does not contend. A contending one is in stage 4, a
    // complete or ended one in stage 5.
    stages[lock.nStage].erase(lock.nNumber);
    lock.nStage = lock.state != LockState::Voting ? DECIDED
                  : lock.nContendsSince           ? VOTES_TO_CONTEND
                                                  : std::min(lock.votes.size(), VOTES_TO_CONTEND - 1);
    stages[lock.nStage].emplace(lock.nNumber, lock.tx.GetHash());
}

// Requests can be free, and somebody with many coins can have thousands of each stage. So the fullest one loses its
// oldest payment: another one gets its next vote before it is that.
void CInstantLocks::MakeRoom()
{
    const auto ForgetOldestOf = [this](const std::map<uint64_t, uint256>& stage) {
        cs.AssertHeld();
        // A copy, because Forget erases the entry that holds this id and goes on using the id
        // after that.
        Forget(uint256(stage.begin()->second));
    };
    if (stages[DECIDED].size() >= MAX_LOCKS) // one at a time, as others wait: all together are 20,000 at most
        ForgetOldestOf(stages[DECIDED]);
    // Takes the fullest of the five stages before DECIDED, and the lower one when two are equal.
    // If they hold 6000, 3000, 600, 300 and 100, which makes 10,000, the oldest payment without a
    // vote has to go.
    if (quickTxLocks.size() - stages[DECIDED].size() >= MAX_REQUESTS)
        ForgetOldestOf(
            *std::ranges::max_element(stages.begin(), stages.end() - 1, {}, &std::map<uint64_t, uint256>::size));
}

// The payment must be known. End comes first, as it frees the inputs and files the record under
// DECIDED, where the last steps find it. The other containers are cleared with the help of the
// record, so that is erased at the end.
void CInstantLocks::Forget(const uint256& txid)
{
    const auto it = quickTxLocks.find(txid);
    CTransactionLock& lock = it->second;
    End(lock);
    for (const auto& [voter, hash] : lock.votes)
        quickTxLockVotes.erase(hash);
    for (const CTxIn& txin : lock.tx.vin)
        contended.erase({txin.prevout, txid});
    stages[lock.nStage].erase(lock.nNumber);
    quickTxLocks.erase(it);
}

CInstantLocks::CVoteResult CInstantLocks::AddVote(const CConsensusVote& vote)
{
    const COutPoint& voter = vote.vinVoter.prevout;
    CVoteResult result{.txid = vote.txHash};
    LOCK(cs);
    const auto it = quickTxLocks.find(vote.txHash);
    if (it == quickTxLocks.end()) {
        // Asks findVoters itself rather than GetVoters: heights that are named for unknown
        // transactions thus leave nothing in the cache.
        if (std::ranges::count(findVoters(vote.nBlockHeight).collaterals, voter) > 0)
            KeepEarlyVote(vote);
        return result;
    }
    CTransactionLock& lock = it->second;
    // Takes cs a second time, which a recursive mutex allows.
    if (!NeedsVote(vote))
        return result;
    if (!CanVoteFor(lock, voter)) {
        if (earlyVotes.size() < MAX_EARLY_VOTES / 2) // those who may vote need room
            KeepEarlyVote(vote);
        return result;
    }
    const uint256 hash = vote.GetHash();
    lock.votes.emplace(voter, hash);
    quickTxLockVotes.emplace(hash, vote);
    result.fKept = true;
    Count(lock, result);
    // After Count, which can complete the lock without filing it anew.
    UpdateStage(lock);
    return result;
}

std::set<int> CInstantLocks::ListContestedHeights() const
{
    std::set<int> heights;
    LOCK(cs);
    // With fewer than four votes in all, no coin can have four, so fresh ranks would change
    // nothing.
    for (const auto& [txid, lock] : quickTxLocks)
        if (lock.state == LockState::Voting && lock.votes.size() >= VOTES_TO_CONTEND)
            heights.insert(lock.lockHeights.begin(), lock.lockHeights.end());
    return heights;
}

std::vector<CInstantLocks::CVoteResult> CInstantLocks::CountAnew()
{
    // Blocks and payments must not wait until masternodes are ranked for thousands of coins.
    std::map<int, CLockVoters> found;
    for (const int nLockHeight : ListContestedHeights())
        found.emplace(nLockHeight, findVoters(nLockHeight));

    std::vector<CVoteResult> changes;
    LOCK(cs);
    // The cache shrinks nowhere else. Heights that were not asked for above are ranked again when
    // GetVoters needs them.
    voters.clear();
    for (auto& [nLockHeight, best] : found)
        voters.emplace(nLockHeight, std::pair(std::move(best), GetTime()));
    for (auto& [txid, lock] : quickTxLocks) {
        // Complete locks are counted as well: a new ranking can give them the vote that makes them
        // final. Count can end rivals, but erases no record, so the loop may go on.
        if (lock.votes.size() < VOTES_TO_CONTEND)
            continue;
        CVoteResult result{.txid = txid};
        Count(lock, result);
        UpdateStage(lock);
        if (result.fContends || result.fConflict || result.completed || result.final)
            changes.push_back(std::move(result));
    }
    return changes;
}

void CInstantLocks::Count(CTransactionLock& lock, CVoteResult& result)
{
    // Stands before the rest, so a lock that completes in this call becomes final in a later one
    // at the earliest.
    if (BecomesFinal(lock))
        result.final = lock.tx;
    if (lock.state != LockState::Voting)
        return;
    // Happens once for each payment, and its inputs then stay in `contended` until it is
    // forgotten. Enough votes for a lock are also enough for this, so ClaimInputs of a later rival
    // finds the complete ones there.
    if (!lock.nContendsSince && CountFewestVotes(lock) >= VOTES_TO_CONTEND) {
        lock.nContendsSince = GetTime();
        for (const CTxIn& txin : lock.tx.vin)
            contended.emplace(txin.prevout, lock.tx.GetHash());
        result.fContends = true;
    }
    // Late votes are kept, but the payment goes on as Voting until it expires.
    if (!HasEnoughVotes(lock) || GetTime() > lock.nBegun + kCompletesWithin)
        return;
    result.fConflict = !ClaimInputs(lock);
    if (!result.fConflict)
        result.completed = lock.tx;
}

// True only at the moment of the change, so that it is reported once. The time runs from the
// beginning of the lock, not from its completion.
bool CInstantLocks::BecomesFinal(CTransactionLock& lock) const
{
    if (lock.state != LockState::Complete || !lock.fFollowed || lock.fFinal ||
        GetTime() - lock.nBegun > LOCK_FINAL_SECONDS)
        return false;
    lock.fFinal = HasEnoughVotes(lock, true);
    return lock.fFinal;
}

const CLockVoters& CInstantLocks::GetVoters(int nLockHeight) const
{
    const auto [it, fNew] = voters.try_emplace(nLockHeight);
    auto& [found, nAsked] = it->second;
    // Ranks asked for at second 100 serve until 104, and are asked for again at 105. `found`
    // refers to the entry in the map, so it shows the new ones.
    if (fNew || nAsked + kVotersStayFor <= GetTime())
        it->second = {findVoters(nLockHeight), GetTime()};
    return found;
}

// Looks at all who were ranked, not just the ten. The vote of number 14 is kept without counting,
// and counts as soon as he moves up among the ten.
bool CInstantLocks::CanVoteFor(const CTransactionLock& lock, const COutPoint& voter) const
{
    return std::ranges::any_of(lock.lockHeights, [&](int nLockHeight) {
        cs.AssertHeld();
        return std::ranges::count(GetVoters(nLockHeight).collaterals, voter) > 0;
    });
}

// The span points into the cache: use it up before GetVoters is called again for this height, as
// that may replace the list.
std::span<const COutPoint> CInstantLocks::GetTopVoters(int nLockHeight) const
{
    const std::span<const COutPoint> all = GetVoters(nLockHeight).collaterals;
    return all.first(std::min(VOTERS, all.size()));
}

// Compares voters, not the heights that their votes name: one vote counts for each coin at which
// its voter is among the ten.
size_t CInstantLocks::CountVotes(const CTransactionLock& lock, int nLockHeight) const
{
    return static_cast<size_t>(std::ranges::count_if(
        GetTopVoters(nLockHeight), [&](const COutPoint& voter) { return lock.votes.contains(voter); }));
}

size_t CInstantLocks::CountFewestVotes(const CTransactionLock& lock) const
{
    size_t nFewest = VOTERS;
    for (const int nLockHeight : lock.lockHeights)
        nFewest = std::min(nFewest, CountVotes(lock, nLockHeight));
    return nFewest;
}

bool CInstantLocks::HasEnoughVotes(const CTransactionLock& lock, bool fToSpare) const
{
    return std::ranges::all_of(lock.lockHeights, [&](int nLockHeight) {
        cs.AssertHeld();
        const CLockVoters& all = GetVoters(nLockHeight);
        const bool fSpares = fToSpare && all.nInAll > VOTES_OF_FEW; // six have none to spare
        const size_t nComing = fSpares ? all.nComing : 0;
        // Of 20 masternodes, 7 votes complete a lock. With one more coming, a final one needs 7 +
        // 1 + 1 = 9. Of 8 with none coming, 6 complete it and 7 make it final. With two coming
        // these 8 count as ten, and it takes 7 + 1 + 2 = 10.
        const size_t nNeeded = all.nInAll + nComing < VOTERS ? VOTES_OF_FEW : VOTES_TO_LOCK;
        return CountVotes(lock, nLockHeight) >= nNeeded + (fSpares ? 1 + nComing : 0);
    });
}

// AddVote checks the returned votes against the cached ranks. If those were still the old ones,
// the votes would go back to the early ones: hence CountAnew has to come before.
std::vector<CConsensusVote> CInstantLocks::TakeVotesOfNewVoters()
{
    std::map<int, CLockVoters> found; // as in CountAnew, nobody waits for the ranks
    {
        LOCK(cs);
        for (const CEarlyVote& early : earlyVotes)
            if (FindLock(early.vote.txHash))
                found.try_emplace(early.vote.nBlockHeight);
    }
    for (auto& [nLockHeight, best] : found)
        best = findVoters(nLockHeight);

    std::vector<CConsensusVote> votes;
    LOCK(cs);
    std::erase_if(earlyVotes, [&](const CEarlyVote& early) {
        cs.AssertHeld();
        const auto best = found.find(early.vote.nBlockHeight);
        // Asked again, as the payment may have been forgotten while cs was free. Votes with a
        // height that was not ranked above wait for the next call.
        const bool fFound = best != found.end() && quickTxLocks.contains(early.vote.txHash) &&
                            std::ranges::count(best->second.collaterals, early.vote.vinVoter.prevout) > 0;
        if (fFound)
            votes.push_back(early.vote);
        return fFound;
    });
    return votes;
}

void CInstantLocks::KeepEarlyVote(const CConsensusVote& vote)
{
    if (std::ranges::any_of(earlyVotes, [&](const CEarlyVote& early) { return IsSameVote(early.vote, vote); }))
        return;
    const auto IsOfVoter = [&](const CEarlyVote& early) { return early.vote.vinVoter == vote.vinVoter; };
    // The queue is in the order of arrival, so the first match is the oldest. Whoever has 100
    // votes here loses one of his own with the next, and only the others push out the oldest of
    // all when there are 1000.
    if (std::ranges::count_if(earlyVotes, IsOfVoter) >= ptrdiff_t{MAX_EARLY_VOTES_OF_ONE})
        earlyVotes.erase(std::ranges::find_if(earlyVotes, IsOfVoter));
    else if (earlyVotes.size() >= MAX_EARLY_VOTES)
        earlyVotes.pop_front();
    earlyVotes.push_back({vote, GetTime() + kExpiresAfter});
}

std::set<uint256> CInstantLocks::ListRivals(const CTransaction& tx) const
{
    std::set<uint256> rivals;
    for (const CTxIn& txin : tx.vin)
        for (auto it = contended.lower_bound({txin.prevout, uint256()});
             it != contended.end() && it->first == txin.prevout; ++it)
            if (it->second != tx.GetHash())
                rivals.insert(it->second);
    return rivals;
}

bool CInstantLocks::ClaimInputs(CTransactionLock& lock)
{
    const uint256& txid = lock.tx.GetHash();
    bool fFree = true;
    // Goes on after the first conflict, so that each complete rival ends, not just one. Rivals
    // that are still voting do no harm: they meet this lock when they claim the inputs themselves.
    for (const uint256& rival : ListRivals(lock.tx)) {
        CTransactionLock& other = quickTxLocks.at(rival);
        if (other.state == LockState::Voting)
            continue;
        // A rival that has ended is in the way, too, until it is forgotten.
        fFree = false;
        if (other.state == LockState::Complete)
            LogFormat(
                "QuickTX::CheckForConflictingLocks - found two complete conflicting locks - removing both. %s %s\n",
                txid.ToText(), rival.ToText());
        End(other);
    }
    if (!fFree) {
        End(lock);
        return false;
    }
    lock.state = LockState::Complete;
    lock.nTook = GetTime() - lock.nBegun;
    for (const CTxIn& txin : lock.tx.vin)
        quickTxLockedInputs.emplace(txin.prevout, txid);
    nLockedInputs = quickTxLockedInputs.size();
    return true;
}

void CInstantLocks::End(CTransactionLock& lock)
{
    // Only a complete lock has inputs of its own in the map. For any other, this would free coins
    // that a rival holds.
    if (lock.state == LockState::Complete)
        FreeInputs(lock);
    lock.state = LockState::Ended;
    UpdateStage(lock);
}

void CInstantLocks::FreeInputs(const CTransactionLock& lock)
{
    // Only an input that was really held counts as freed, so a second call for the same lock tells
    // nobody anything new.
    for (const CTxIn& txin : lock.tx.vin)
        fFreed |= quickTxLockedInputs.erase(txin.prevout) > 0;
    nLockedInputs = quickTxLockedInputs.size();
}

void CInstantLocks::NoteAccepted(const uint256& txid)
{
    LOCK(cs);
    if (const auto it = quickTxLocks.find(txid); it != quickTxLocks.end())
        it->second.request = LockRequest::Accepted;
}

bool CInstantLocks::NoteFollowed(const uint256& txid)
{
    LOCK(cs);
    const auto it = quickTxLocks.find(txid);
    if (it == quickTxLocks.end())
        return false;
    it->second.fFollowed = true;
    // The votes may suffice already. If not, Count tries again with each further vote.
    return BecomesFinal(it->second);
}

void CInstantLocks::EndLock(const uint256& txid)
{
    LOCK(cs);
    // The record stays and goes on blocking its rivals in ClaimInputs, until it is forgotten.
    if (const auto it = quickTxLocks.find(txid); it != quickTxLocks.end())
        End(it->second);
}

bool CInstantLocks::RemoveExpiredQuickTXLocks()
{
    const int64_t nNow = GetTime();
    LOCK(cs);
    // Collected as copies first: Forget erases from the map that this loop walks through, together
    // with the key.
    std::vector<uint256> expired;
    for (const auto& [txid, lock] : quickTxLocks)
        if (nNow > lock.nBegun + kExpiresAfter)
            expired.push_back(txid);
    for (const uint256& txid : expired) {
        LogFormatCategory("quicktx", "Removing old transaction lock %s\n", txid.ToText());
        Forget(txid);
    }
    std::erase_if(earlyVotes, [&](const CEarlyVote& early) { return early.nExpiration < nNow; });
    // Also tells of inputs that were freed since the last call by a conflict, by EndLock or by
    // MakeRoom. Whichever of this and YieldLocks comes first takes the news.
    return std::exchange(fFreed, false);
}

bool CInstantLocks::YieldLocks(int nBlocks)
{
    LOCK(cs);
    for (auto& [txid, lock] : quickTxLocks)
        if (lock.state == LockState::Complete && nBlocks >= BlocksToYieldTo(lock.nTook, lock.fFinal)) {
            FreeInputs(lock);
            // The state stays Complete, so no contending rival can claim the coins, although they
            // are no longer held. To become final again, the lock needs another NoteFollowed.
            lock.fFollowed = lock.fFinal = false;
        }
    return std::exchange(fFreed, false);
}
