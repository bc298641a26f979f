#include "foundation/clock.h"
#include "foundation/log.h"
#include "validation/chain_state.h"
#include "wallet/wallet.h"
#include "wallet/wallet_database.h"

#include <algorithm>
#include <cstring>
#include <utility>

// Which transactions the wallet keeps, and in what order.

void CWallet::LoadTransaction(CWalletTx wtx)
{
    CWalletTx& stored = mapWallet.Store(std::move(wtx));
    stored.BindWallet(this);
    AddToSpends(stored);
    UnsettleInputs(stored);
    unsettled.Add(stored);
    mapOpen[stored.GetHash()] = &stored;
}

CWalletTx& CWallet::InsertTransaction(CWalletTx wtx)
{
    CWalletTx& stored = mapWallet.Store(std::move(wtx));
    stored.BindWallet(this);
    stored.nReceivedTime = static_cast<uint32_t>(GetNetworkAdjustedTime());
    stored.nOrderPosition = nOrderPosNext++;
    mapOrderedItems.emplace_hint(mapOrderedItems.end(), stored.nOrderPosition, std::pair(&stored, nullptr));
    stored.nSmartTime = ComputeSmartTime(stored);
    AddToSpends(stored);
    return stored;
}

bool CWallet::MergeTransaction(CWalletTx& stored, const CWalletTx& wtx)
{
    bool fChanged = false;
    if (!wtx.hashContainingBlock.IsNull() && wtx.hashContainingBlock != stored.hashContainingBlock) {
        stored.hashContainingBlock = wtx.hashContainingBlock;
        fChanged = true;
    }
    if (wtx.nPosInBlock != -1 && (wtx.nPosInBlock != stored.nPosInBlock || wtx.vecMerklePath != stored.vecMerklePath)) {
        stored.TakePlaceOf(wtx);
        fChanged = true;
    }
    if (wtx.fSentByWallet && !stored.fSentByWallet)
        stored.fSentByWallet = fChanged = true;
    return fChanged;
}

bool CWallet::AddToWallet(CWalletTx wtx)
{
    LOCK(cs_main);
    LOCK(cs_wallet);
    const uint256 txid = wtx.GetHash();
    const bool fFromBlock = !wtx.hashContainingBlock.IsNull();
    const auto found = mapWallet.find(txid);
    const bool fNew = found == mapWallet.end();
    const bool fChanged = !fNew && MergeTransaction(found->second, wtx);
    CWalletTx& stored = fNew ? InsertTransaction(std::move(wtx)) : found->second;
    if (fNew) {
        TakeNotesOfOtherVersion(stored);
        DropPaidPoolKeys(stored);
    }
    stored.ClearCaches();
    unsettled.Add(stored);
    if (!fFromBlock) // which is in the active chain
        mapOpen[txid] = &stored;
    UnsettleInputs(stored);
    LogFormat("AddToWallet %s  %s%s\n", txid.ToText(), fNew ? "new" : "", fChanged ? "update" : "");

    if (fNew || fChanged) {
        if (fFromBlock) {
            gathered.Add(stored);
        } else if (!writer.WriteTogether([&](CWalletDB& db) {
                       return (!fNew || db.WriteOrderPosNext(nOrderPosNext)) && db.WriteTx(txid, stored);
                   })) {
            FreezeBestBlock(); // a rescan will find it again
            return false;
        }
    } else if (!fFromBlock && !WriteGathered()) {
        FreezeBestBlock(); // it has left its block, where a rescan would have found it
    }
    NotifyTransactionChanged(this, txid, fNew ? CT_NEW : CT_UPDATED);
    notifier.Notify(txid);
    return true;
}

bool CWallet::WriteGathered()
{
    constexpr std::ptrdiff_t kTogether = 1'000;
    auto waiting = gathered.Read();
    if (waiting.empty())
        return true;
    // The oldest first: what the next start has to find again then still comes last in the history.
    std::ranges::sort(waiting, {}, [](const auto& entry) { return entry.second->nOrderPosition; });
    CWalletWriter::CSharedHandle handle(writer);
    bool fWritten = writer.WriteRecord([this](CWalletDB& db) { return db.WriteOrderPosNext(nOrderPosNext); });
    for (auto next = waiting.begin(); fWritten && next != waiting.end();) {
        const auto begin = std::exchange(next, next + std::min(kTogether, waiting.end() - next));
        // As their records lie in the file, so that few of its pages are open at a time.
        std::sort(begin, next,
                  [](const auto& a, const auto& b) { return std::memcmp(&a.first, &b.first, sizeof a.first) < 0; });
        fWritten = writer.WriteTogether([&](CWalletDB& db) {
            return std::all_of(begin, next,
                               [&db](const auto& entry) { return db.WriteTx(entry.first, *entry.second); });
        });
    }
    if (!handle.Close() || !fWritten)
        return false;
    gathered.Clear();
    return true;
}

void CWallet::ForgetTransaction(const uint256& txid)
{
    const auto found = mapWallet.find(txid);
    UnsettleInputs(found->second);
    for (const CTxIn& txin : found->second.vin) {
        const auto [begin, end] = mapOutputSpenders.equal_range(txin.prevout);
        const auto spend = std::find_if(begin, end, [&](const auto& item) { return item.second == txid; });
        if (spend != end)
            mapOutputSpenders.erase(spend);
    }
    std::erase_if(mapOrderedItems, [&](const auto& item) { return item.second.first == &found->second; });
    gathered.Remove(txid);
    unsettled.Remove(txid);
    mapOpen.erase(txid);
    mapRelayRequests.erase(txid);
    mapWallet.erase(found);
    NotifyTransactionChanged(this, txid, CT_DELETED);
}

bool CWallet::RestoreNotes(const std::vector<CWalletTx>& vRemoved)
{
    LOCK(cs_wallet);
    CWalletWriter::CSharedHandle handle(writer);
    const bool fWritten = std::ranges::all_of(vRemoved, [this](const CWalletTx& removed) {
        cs_wallet.AssertHeld();
        const auto found = mapWallet.find(removed.GetHash());
        if (found == mapWallet.end())
            return true;
        CWalletTx& wtx = found->second;
        const auto [begin, end] = mapOrderedItems.equal_range(wtx.nOrderPosition);
        const auto place = std::find_if(begin, end, [&wtx](const auto& item) { return item.second.first == &wtx; });
        if (place != end)
            mapOrderedItems.erase(place);
        wtx.mapAttributes = removed.mapAttributes;
        wtx.vecOrderNotes = removed.vecOrderNotes;
        wtx.nReceivedTime = removed.nReceivedTime;
        wtx.nSmartTime = removed.nSmartTime;
        wtx.fSentByWallet = removed.fSentByWallet;
        wtx.strFromAccount = removed.strFromAccount;
        wtx.nOrderPosition = removed.nOrderPosition;
        mapOrderedItems.emplace(wtx.nOrderPosition, std::pair(&wtx, nullptr));
        NotifyTransactionChanged(this, wtx.GetHash(), CT_UPDATED);
        return writer.WriteRecord([&](CWalletDB& db) { return db.WriteTx(wtx.GetHash(), wtx); });
    });
    return handle.Close() && fWritten;
}

bool CWallet::EraseWalletTx(const uint256& txid)
{
    LOCK(cs_wallet);
    if (!mapWallet.contains(txid) || !writer.WriteRecord([&](CWalletDB& db) { return db.EraseTx(txid); }))
        return false;
    ForgetTransaction(txid);
    return true;
}

void CWallet::AddToSpends(const CWalletTx& wtx)
{
    if (wtx.IsCoinbaseTx())
        return;
    for (const CTxIn& txin : wtx.vin) {
        mapOutputSpenders.emplace(txin.prevout, wtx.GetHash());
        spentTxids.Add(txin.prevout.hash.Low64());
    }
}

void CWallet::UnsettleInputs(const CWalletTx& wtx)
{
    keptBalances = {};
    for (const CTxIn& txin : wtx.vin)
        if (const auto spent = mapWallet.find(txin.prevout.hash); spent != mapWallet.end()) {
            spent->second.ClearCaches();
            unsettled.Add(spent->second);
        }
}

// Transactions that spend the same output are versions of one payment: the notes on the first hold for one that comes
// later. A stake is no payment.
void CWallet::TakeNotesOfOtherVersion(CWalletTx& wtx) const
{
    if (wtx.IsStakeTx())
        return;
    const CWalletTx* pFirst = &wtx;
    for (const CTxIn& txin : wtx.vin) {
        const auto [begin, end] = mapOutputSpenders.equal_range(txin.prevout);
        for (auto it = begin; it != end; ++it)
            if (const CWalletTx& other = mapWallet.at(it->second);
                !other.IsStakeTx() && other.nOrderPosition < pFirst->nOrderPosition)
                pFirst = &other;
    }
    if (pFirst == &wtx)
        return;
    wtx.mapAttributes = pFirst->mapAttributes;
    wtx.vecOrderNotes = pFirst->vecOrderNotes;
    wtx.nSmartTime = pFirst->nSmartTime;
    wtx.fSentByWallet = pFirst->fSentByWallet;
    wtx.strFromAccount = pFirst->strFromAccount;
}

// When a transaction seems to have happened: at the time of its block, but not before what the wallet saw earlier.
uint32_t CWallet::ComputeSmartTime(const CWalletTx& wtx) const
{
    constexpr int64_t kTolerance = 300;
    if (wtx.hashContainingBlock.IsNull())
        return wtx.nReceivedTime;
    LOCK(cs_main);
    const CBlockIndex* pindex = chain.mapBlockIndex.Find(wtx.hashContainingBlock);
    if (pindex == nullptr) {
        LogFormat("AddToWallet() : found %s in block %s not in index\n", wtx.GetHash().ToText(),
                  wtx.hashContainingBlock.ToText());
        return wtx.nReceivedTime;
    }
    int64_t nLatestNow = wtx.nReceivedTime, nLatestEntry = 0;
    for (auto it = mapOrderedItems.rbegin(); it != mapOrderedItems.rend(); ++it) {
        const auto [pTx, pEntry] = it->second;
        if (pTx == &wtx)
            continue;
        const int64_t nTime = pTx ? pTx->GetTxTime() : pEntry->nTime;
        if (nTime <= wtx.nReceivedTime + kTolerance) {
            nLatestEntry = nTime;
            nLatestNow = std::max(nLatestNow, nTime);
            break;
        }
    }
    return static_cast<uint32_t>(std::max(nLatestEntry, std::min<int64_t>(pindex->nTime, nLatestNow)));
}

bool CWallet::AddToWalletIfMine(const CTransaction& tx, const CBlock* pblock, bool fUpdate)
{
    cs_main.AssertHeld();
    cs_wallet.AssertHeld();
    const bool fKnown = mapWallet.contains(tx.GetHash());
    if (fKnown ? !fUpdate : !IsRelevant(tx) && !(pblock && IsRivalOfOurs(tx)))
        return false;
    CWalletTx wtx(this, tx);
    if (pblock)
        wtx.SetMerkleBranch(*pblock);
    return AddToWallet(std::move(wtx));
}

bool CWallet::IsRelevant(const CTransaction& tx) const
{
    LOCK(cs_KeyStore); // once, as it is cheap to take again
    return std::ranges::any_of(tx.vout,
                               [this](const CTxOut& txout) { return IsMine(*this, txout.scriptPubKey) != OWN_NONE; }) ||
           std::ranges::any_of(tx.vin, [this](const CTxIn& txin) {
               const CTxOut* pSpent = FindSpentOutput(txin);
               return pSpent && IsMine(*this, pSpent->scriptPubKey) != OWN_NONE;
           });
}

bool CWallet::IsRivalOfOurs(const CTransaction& tx) const
{
    return std::ranges::any_of(tx.vin, [this](const CTxIn& txin) {
        return spentTxids.MayHave(txin.prevout.hash.Low64()) && mapOutputSpenders.contains(txin.prevout);
    });
}

void CWallet::TransactionSynced(const CTransaction& tx, const CBlock* pblock)
{
    LOCK(cs_main);
    LOCK(cs_wallet);
    const CFailureWatch watch(*this);
    AddToWalletIfMine(tx, pblock, true);
}

void CWallet::BlockConnected(const CBlock& block)
{
    constexpr int64_t kMinPause = 5'000'000; // in microseconds
    constexpr int64_t kPausePerWrite = 20;   // times as long as it took
    LOCK(cs_main);
    LOCK(cs_wallet);
    const CFailureWatch watch(*this);
    CValidationInterface::BlockConnected(block);
    // Everybody waits for the disk here. As long as many blocks come, they share the time that it takes.
    const int64_t nBegin = GetTimeUs();
    if (chain.IsInitialSync() && nBegin < nNextGatheredWrite)
        return;
    if (!WriteGathered())
        FreezeBestBlock();
    const int64_t nEnd = GetTimeUs();
    nNextGatheredWrite = nEnd + std::max(kMinPause, kPausePerWrite * (nEnd - nBegin));
}

void CWallet::TransactionLocked(const CTransaction& tx)
{
    LOCK(cs_wallet);
    keptBalances = {};
    TransactionUpdated(tx.GetHash());
}

void CWallet::TransactionUpdated(const uint256& txid)
{
    LOCK(cs_wallet);
    if (mapWallet.contains(txid))
        NotifyTransactionChanged(this, txid, CT_UPDATED);
}

void CWallet::InventorySeen(const uint256& hash)
{
    LOCK(cs_wallet);
    if (const auto found = mapRelayRequests.find(hash); found != mapRelayRequests.end())
        ++found->second;
}

int CWallet::GetRelayRequestCount(const uint256& hash) const
{
    const auto found = mapRelayRequests.find(hash);
    return found == mapRelayRequests.end() ? -1 : found->second;
}

void CWallet::CountRelayRequests(const uint256& hash)
{
    LOCK(cs_wallet);
    mapRelayRequests[hash] = 0;
}

const CWalletTx* CWallet::GetWalletTx(const uint256& txid) const
{
    LOCK(cs_wallet);
    const auto found = mapWallet.find(txid);
    return found == mapWallet.end() ? nullptr : &found->second;
}

bool CWallet::IsSpent(const uint256& txid, uint32_t n) const
{
    const auto [begin, end] = mapOutputSpenders.equal_range({txid, n});
    return std::any_of(begin, end, [this](const auto& spender) {
        const auto found = mapWallet.find(spender.second);
        return found != mapWallet.end() && found->second.GetChainDepth() >= 0;
    });
}

std::set<uint256> CWallet::GetConflictingTxids(const uint256& txid) const
{
    LOCK(cs_wallet);
    std::set<uint256> txids;
    if (const auto found = mapWallet.find(txid); found != mapWallet.end())
        for (const CTxIn& txin : found->second.vin) {
            const auto [begin, end] = mapOutputSpenders.equal_range(txin.prevout);
            if (begin != end && std::next(begin) != end)
                std::for_each(begin, end, [&](const auto& spender) { txids.insert(spender.second); });
        }
    return txids;
}

bool CWallet::RecordMove(CAccountingRecord debit, CAccountingRecord credit)
{
    LOCK(cs_wallet);
    if (!writer.WriteTogether([&](CWalletDB& db) {
            debit.nOrderPosition = NextOrderPosition(&db);
            credit.nOrderPosition = NextOrderPosition(&db);
            return db.AppendAccountingRecord(debit) && db.AppendAccountingRecord(credit);
        }))
        return false;
    for (CAccountingRecord* pRecord : {&debit, &credit}) {
        listAccountingRecords.push_back(std::move(*pRecord));
        CAccountingRecord& stored = listAccountingRecords.back();
        mapOrderedItems.emplace(stored.nOrderPosition, std::pair(nullptr, &stored));
    }
    return true;
}

int64_t CWallet::NextOrderPosition(CWalletDB* pdb)
{
    LOCK(cs_wallet);
    const int64_t nPosition = nOrderPosNext++;
    if (pdb)
        pdb->WriteOrderPosNext(nOrderPosNext);
    else
        writer.WriteRecord([this](CWalletDB& db) { return db.WriteOrderPosNext(nOrderPosNext); });
    return nPosition;
}

void CWallet::InvalidateAllTxCaches()
{
    LOCK(cs_wallet);
    keptBalances = {};
    for (auto& [txid, wtx] : mapWallet) {
        wtx.ClearCaches();
        unsettled.Add(wtx);
    }
}
