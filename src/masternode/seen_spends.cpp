#include "masternode/seen_spends.h"

#include "foundation/clock.h"
#include "masternode/lock_times.h"

namespace {

// A payment can wait in the pools of others for longer than locks last.
constexpr int64_t kRememberedSeconds = 24 * 60 * 60;

} // namespace

CSeenSpends::CSpend& CSeenSpends::Note(const COutPoint& coin)
{
    return spends.try_emplace(coin, CSpend{GetTime(), {}, {}}).first->second;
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
    Note(coin);
}

bool CSeenSpends::IsKnown(const COutPoint& coin) const
{
    LOCK(cs);
    return spends.contains(coin);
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
    for (const CTxIn& txin : tx.vin)
        if (const CSpend* pSpend = Find(txin.prevout))
            for (const auto& [txid, nSince] : pSpend->pooled)
                if (nNow - nSince >= (txid == tx.GetHash() ? LOCK_MINING_SECONDS : LOCK_REQUEST_SECONDS))
                    return true;
    return false;
}

bool CSeenSpends::WasPooledBefore(const CTransaction& tx, int64_t nTime) const
{
    LOCK(cs);
    const CSpend* pSpend = tx.vin.empty() ? nullptr : Find(tx.vin[0].prevout);
    if (pSpend == nullptr)
        return false;
    const auto payment = pSpend->pooled.find(tx.GetHash());
    return payment != pSpend->pooled.end() && payment->second <= nTime;
}

void CSeenSpends::ForgetOld(const std::function<bool(const COutPoint&)>& IsSpentInPool)
{
    const int64_t nOldest = GetTime() - kRememberedSeconds;
    LOCK(cs);
    std::erase_if(spends,
                  [&](const auto& item) { return item.second.nKnownSince < nOldest && !IsSpentInPool(item.first); });
}
