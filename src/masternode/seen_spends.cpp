/*
 * Keeps a record for each coin known to be spent, all under one lock: when it was first heard of,
 * when it was last proven, which payments the pool had and which one got the vote. The noting
 * methods create records on first mention, and the questions go through all coins of a payment,
 * where a single one can decide. Proofs are kept apart in two generations, and the older is
 * dropped as a whole.
 */
#include "masternode/seen_spends.h"

#include "foundation/clock.h"
#include "foundation/version.h"
#include "masternode/lock_times.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace {

// A payment can wait in the pools of others for longer than locks last.
constexpr int64_t kRememberedSeconds = 24 * 60 * 60;
constexpr size_t kMaxProofBytes = 20'000'000;
constexpr int64_t kProofSeconds = 10 * 60;

} // namespace

CSeenSpends::CSpend& CSeenSpends::Note(const COutPoint& coin)
{
    // An existing record stays as it is, so nKnownSince remains the first time. With nProven at 0,
    // a coin that was only pooled still needs a proof.
    return spends.try_emplace(coin, CSpend{GetTime(), 0, {}, {}}).first->second;
}

const CSeenSpends::CSpend* CSeenSpends::Find(const COutPoint& coin) const
{
    const auto it = spends.find(coin);
    return it == spends.end() ? nullptr : &it->second;
}

void CSeenSpends::NotePooled(const CTransaction& tx)
{
    LOCK(cs);
    for (const CTxIn& txin : tx.vin)
        Note(txin.prevout).pooled.try_emplace(tx.GetHash(), GetTime());
}

void CSeenSpends::NoteRefused(const COutPoint& coin)
{
    LOCK(cs);
    Note(coin).nProven = GetTime();
}

void CSeenSpends::NoteReturned(const CTransaction& tx)
{
    LOCK(cs);
    returned.push_back(tx.GetHash());
}

std::vector<uint256> CSeenSpends::TakeReturned()
{
    LOCK(cs);
    return std::exchange(returned, {});
}

bool CSeenSpends::NeedsProof(const COutPoint& coin) const
{
    LOCK(cs);
    const CSpend* pSpend = Find(coin);
    return pSpend == nullptr || GetTime() - pSpend->nProven >= kRememberedSeconds / 2;
}

void CSeenSpends::KeepProof(const CTransaction& proof)
{
    const size_t nBytes = SerialSizeOf(proof, STREAM_NETWORK, PROTOCOL_VERSION);
    LOCK(cs);
    // Makes room by starting a new generation, so up to two of 20,000,000 bytes are held. Proofs
    // of 99,000 bytes come to about 200 in each.
    if (nProofBytes + nBytes > kMaxProofBytes)
        ForgetOlderProofs();
    if (proofs.emplace(proof.GetHash(), std::make_shared<const CTransaction>(proof)).second)
        nProofBytes += nBytes;
}

void CSeenSpends::ForgetOlderProofs()
{
    olderProofs = std::exchange(proofs, {});
    nProofBytes = 0;
    nProofsSince = GetTime();
}

std::shared_ptr<const CTransaction> CSeenSpends::FindProof(const uint256& hash) const
{
    LOCK(cs);
    for (const Proofs* pProofs : {&proofs, &olderProofs})
        if (const auto it = pProofs->find(hash); it != pProofs->end())
            return it->second;
    return nullptr;
}

void CSeenSpends::NoteVote(const CTransaction& tx)
{
    LOCK(cs);
    for (const CTxIn& txin : tx.vin)
        Note(txin.prevout).txidVotedFor = tx.GetHash();
}

bool CSeenSpends::MayVoteFor(const CTransaction& tx) const
{
    const int64_t nNow = GetTime();
    LOCK(cs);
    // Coins without a record are no objection. An earlier vote for this same payment is none
    // either, but the time limit still applies.
    for (const CTxIn& txin : tx.vin)
        if (const CSpend* pSpend = Find(txin.prevout))
            if (nNow - pSpend->nKnownSince >= LOCK_VOTE_SECONDS ||
                (!pSpend->txidVotedFor.IsNull() && pSpend->txidVotedFor != tx.GetHash()))
                return false;
    return true;
}

// Its own age counts as well: a rival may have come into a block meanwhile.
bool CSeenSpends::IsTooLateToLock(const CTransaction& tx) const
{
    const int64_t nNow = GetTime();
    LOCK(cs);
    // A rival pooled at second 0 rules out a lock from second 10 on, the payment itself from
    // second 20. Coins that were only refused have no pooled entries and rule out nothing.
    for (const CTxIn& txin : tx.vin)
        if (const CSpend* pSpend = Find(txin.prevout))
            for (const auto& [txid, nSince] : pSpend->pooled)
                if (nNow - nSince >= (txid == tx.GetHash() ? LOCK_MINING_SECONDS : LOCK_REQUEST_SECONDS))
                    return true;
    return false;
}

int64_t CSeenSpends::SpentInPoolSince(const CTransaction& tx) const
{
    int64_t nFirst = GetTime();
    LOCK(cs);
    for (const CTxIn& txin : tx.vin)
        if (const CSpend* pSpend = Find(txin.prevout))
            for (const auto& [txid, nSince] : pSpend->pooled)
                nFirst = std::min(nFirst, nSince);
    return nFirst;
}

std::optional<int64_t> CSeenSpends::PooledSince(const CTransaction& tx) const
{
    LOCK(cs);
    // The first coin will do, as NotePooled enters the payment under each of its coins.
    const CSpend* pSpend = tx.vin.empty() ? nullptr : Find(tx.vin[0].prevout);
    if (pSpend == nullptr)
        return std::nullopt;
    const auto payment = pSpend->pooled.find(tx.GetHash());
    return payment == pSpend->pooled.end() ? std::nullopt : std::optional(payment->second);
}

void CSeenSpends::Forget(const CTransaction& tx)
{
    LOCK(cs);
    for (const CTxIn& txin : tx.vin)
        spends.erase(txin.prevout);
}

void CSeenSpends::ForgetOld(const std::function<bool(const COutPoint&)>& IsInUse)
{
    const int64_t nOldest = GetTime() - kRememberedSeconds;
    LOCK(cs);
    if (GetTime() - nProofsSince >= kProofSeconds)
        ForgetOlderProofs();
    // Resumes by key and not by iterator, so the last coin may have been erased meanwhile. 2,500
    // records take three calls, then the walk starts over.
    auto it = spends.upper_bound(lastLookedAt);
    for (int nLeft = 1'000; nLeft > 0 && it != spends.end(); --nLeft) {
        const auto& [coin, spend] = *it;
        lastLookedAt = coin;
        const bool fOld = std::max(spend.nKnownSince, spend.nProven) < nOldest;
        // IsInUse runs with cs held. If it needs the locks of the chain or the pool, the caller
        // must hold them already, as they come first.
        it = fOld && !IsInUse(coin) ? spends.erase(it) : std::next(it);
    }
    if (it == spends.end())
        lastLookedAt = COutPoint();
}
