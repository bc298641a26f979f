/*
 * Keeps transactions and account moves in their order and decides when they go to the wallet's
 * file. What comes from a block is gathered in memory, whereas a new or changed transaction
 * without one is written at once. WriteBestBlock writes the gathered ones before the block's
 * position, so that the position does not run ahead of them. If a transaction cannot be written,
 * the best block is frozen, and the next start scans the chain again. mapOrderedItems points into
 * the ledger and the list of account records, so an entry must go before what it points to.
 */
#include "wallet/wallet_history.h"

#include "foundation/clock.h"
#include "foundation/log.h"
#include "validation/chain_state.h"
#include "wallet/wallet_database.h"
#include "wallet/wallet_ledger.h"
#include "wallet/wallet_writer.h"

#include <algorithm>
#include <cstddef>
#include <cstring>

namespace {

// Takes over what the other one knows better. False when there is nothing.
bool MergeTransaction(CWalletTx& stored, const CWalletTx& wtx)
{
    bool fChanged = false;
    // A null hash or a position of -1 means that the other one does not know. Neither replaces
    // what is stored, and fSentByWallet likewise only ever changes to true.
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

// Transactions that spend the same output are versions of one payment: the notes on the first hold for one that comes
// later.
void TakeNotesOfFirstVersion(CWalletTx& wtx, const CWalletTx& first)
{
    // The first version may be the transaction itself.
    if (&wtx == &first)
        return;
    wtx.mapAttributes = first.mapAttributes;
    wtx.vecOrderNotes = first.vecOrderNotes;
    wtx.nSmartTime = first.nSmartTime;
    wtx.fSentByWallet = first.fSentByWallet;
    wtx.strFromAccount = first.strFromAccount;
}

} // namespace

int64_t CWalletHistory::NextOrderPosition(CWalletDB* pdb)
{
    // The counter is already one ahead when it is written: with 7 in it, the caller gets 7 and the
    // file 8. With a handle, the number becomes part of what the caller writes together.
    const int64_t nPosition = nOrderPosNext++;
    if (pdb)
        pdb->WriteOrderPosNext(nOrderPosNext);
    else
        writer.WriteRecord([this](CWalletDB& db) { return db.WriteOrderPosNext(nOrderPosNext); });
    return nPosition;
}

bool CWalletHistory::RecordMove(CAccountingRecord debit, CAccountingRecord credit)
{
    // Both records and the counter are written together, and memory follows only after success. A
    // failure leaves just a gap in the numbers.
    if (!writer.WriteTogether([&](CWalletDB& db) {
            debit.nOrderPosition = NextOrderPosition(&db);
            credit.nOrderPosition = NextOrderPosition(&db);
            return db.AppendAccountingRecord(debit) && db.AppendAccountingRecord(credit);
        }))
        return false;
    for (CAccountingRecord* pRecord : {&debit, &credit}) {
        // The map keeps the address of the stored record, so the list must not move its elements
        // when it grows.
        const CAccountingRecord& stored = listAccountingRecords.emplace_back(std::move(*pRecord));
        mapOrderedItems.emplace(stored.nOrderPosition, std::pair(nullptr, &stored));
    }
    return true;
}

CWalletTx& CWalletHistory::InsertTransaction(CWalletTx wtx)
{
    CWalletTx& stored = ledger.InsertTransaction(std::move(wtx));
    stored.nReceivedTime = static_cast<uint32_t>(GetNetworkAdjustedTime());
    stored.nOrderPosition = nOrderPosNext++;
    // The counter only grows, so the new entry belongs at the end. The time of receipt has to be
    // set before ComputeSmartTime, which starts from it.
    mapOrderedItems.emplace_hint(mapOrderedItems.end(), stored.nOrderPosition, std::pair(&stored, nullptr));
    stored.nSmartTime = ComputeSmartTime(stored);
    return stored;
}

void CWalletHistory::ForgetTransaction(const uint256& txid)
{
    // The entries go first, while the transaction that they point to still exists.
    std::erase_if(mapOrderedItems,
                  [pWtx = ledger.GetWalletTx(txid)](const auto& item) { return item.second.first == pWtx; });
    gathered.Remove(txid);
    ledger.ForgetTransaction(txid);
}

std::optional<ChangeType> CWalletHistory::AddTransaction(CWalletTx wtx)
{
    // Taken before `wtx` is moved away below.
    const uint256 txid = wtx.GetHash();
    const bool fFromBlock = !wtx.hashContainingBlock.IsNull(); // which is in the active chain
    CWalletTx* const pKnown = ledger.FindToChange(txid);
    const bool fNew = pKnown == nullptr;
    const bool fChanged = !fNew && MergeTransaction(*pKnown, wtx);
    CWalletTx& stored = fNew ? InsertTransaction(std::move(wtx)) : *pKnown;
    if (fNew)
        TakeNotesOfFirstVersion(stored, ledger.FindFirstVersion(stored));
    ledger.Recount(stored, !fFromBlock);
    LogFormat("AddToWallet %s  %s%s\n", txid.ToText(), fNew ? "new" : "", fChanged ? "update" : "");

    if (fNew || fChanged) {
        if (fFromBlock) {
            // May wait, because a scan of the block would find it again. A transaction without a
            // block has no such second source.
            gathered.Add(stored);
        } else if (!WriteTransaction(stored, fNew)) {
            FreezeBestBlock(); // a rescan will find it again
            return std::nullopt;
        }
    } else if (!fFromBlock && !WriteGathered()) {
        FreezeBestBlock(); // it has left its block, where a rescan would have found it
    }
    return fNew ? CT_NEW : CT_UPDATED;
}

bool CWalletHistory::WriteTransaction(const CWalletTx& stored, bool fNew)
{
    return writer.WriteTogether([&](CWalletDB& db) {
        return (!fNew || db.WriteOrderPosNext(nOrderPosNext)) && db.WriteTx(stored.GetHash(), stored);
    });
}

void CWalletHistory::RestoreNotes(const std::vector<CWalletTx>& vRemoved)
{
    for (const CWalletTx& removed : vRemoved) {
        CWalletTx* const pWtx = ledger.FindToChange(removed.GetHash());
        if (!pWtx)
            continue;
        // The map is sorted by position, so the entry has to leave it before the number changes. A
        // transaction that came back with position 50 and had 12 before is found under 50,
        // removed, and entered again under 12.
        const auto [begin, end] = mapOrderedItems.equal_range(pWtx->nOrderPosition);
        const auto place = std::find_if(begin, end, [pWtx](const auto& item) { return item.second.first == pWtx; });
        if (place != end)
            mapOrderedItems.erase(place);
        pWtx->mapAttributes = removed.mapAttributes;
        pWtx->vecOrderNotes = removed.vecOrderNotes;
        pWtx->nReceivedTime = removed.nReceivedTime;
        pWtx->nSmartTime = removed.nSmartTime;
        pWtx->fSentByWallet = removed.fSentByWallet;
        pWtx->strFromAccount = removed.strFromAccount;
        pWtx->nOrderPosition = removed.nOrderPosition;
        mapOrderedItems.emplace(pWtx->nOrderPosition, std::pair(pWtx, nullptr));
        gathered.Add(*pWtx);
    }
}

bool CWalletHistory::WriteGathered()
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
        // Takes up to 1'000 entries at a time and the rest at the end: 2'500 become 1'000, 1'000
        // and 500. A batch that fails ends the loop.
        const auto begin = std::exchange(next, next + std::min(kTogether, waiting.end() - next));
        // As their records lie in the file, so that few of its pages are open at a time.
        std::sort(begin, next,
                  [](const auto& a, const auto& b) { return std::memcmp(&a.first, &b.first, sizeof a.first) < 0; });
        fWritten = writer.WriteTogether([&](CWalletDB& db) {
            return std::all_of(begin, next,
                               [&db](const auto& entry) { return db.WriteTx(entry.first, *entry.second); });
        });
    }
    // Close comes first in the condition, so that it runs after a failed batch, too. The gathered
    // entries are forgotten only when everything succeeded; otherwise the next call writes all of
    // them again.
    if (!handle.Close() || !fWritten)
        return false;
    gathered.Clear();
    return true;
}

// Everybody waits for the disk here. As long as many blocks come, they share the time that it takes.
void CWalletHistory::WriteBlock(bool fManyCome)
{
    constexpr int64_t kMinPause = 5'000'000; // in microseconds
    constexpr int64_t kPausePerWrite = 20;   // times as long as it took
    const int64_t nBegin = GetTimeUs();
    // A single block is written at once, whatever the pause says.
    if (fManyCome && nBegin < nNextGatheredWrite)
        return;
    if (!WriteGathered())
        FreezeBestBlock();
    const int64_t nEnd = GetTimeUs();
    // A write of 0.1 s asks for 2 s, so the minimum of 5 s holds. One of 1 s is followed by a
    // pause of 20 s.
    nNextGatheredWrite = nEnd + std::max(kMinPause, kPausePerWrite * (nEnd - nBegin));
}

bool CWalletHistory::WriteBestBlock(const CBlockLocator& locator)
{
    return WriteGathered() && writer.WriteRecord([&](CWalletDB& db) { return db.WriteBestBlock(locator); });
}

void CWalletHistory::FreezeBestBlock()
{
    // The exchange makes sure that only the first failure is logged.
    if (!std::exchange(fBestBlockFrozen, true))
        LogFormat("The wallet may lack transactions: the next start will scan the chain for them\n");
}

CWalletHistory::CFailureWatch::~CFailureWatch()
{
    // More exceptions under way than before mean that one is leaving the watched scope. A
    // comparison with zero would also answer to one that was under way already.
    if (std::uncaught_exceptions() == nBefore)
        return;
    // An exception that left a destructor during unwinding would end the program.
    try {
        history.FreezeBestBlock();
    } catch (...) { // by the log; it is frozen
    }
}

// When a transaction seems to have happened: at the time of its block, but not before what the wallet saw earlier.
uint32_t CWalletHistory::ComputeSmartTime(const CWalletTx& wtx) const
{
    constexpr int64_t kTolerance = 300;
    if (wtx.hashContainingBlock.IsNull())
        return wtx.nReceivedTime;
    cs_main.AssertHeld();
    const CBlockIndex* pindex = ledger.chain.mapBlockIndex.Find(wtx.hashContainingBlock);
    if (pindex == nullptr) {
        LogFormat("AddToWallet() : found %s in block %s not in index\n", wtx.GetHash().ToText(),
                  wtx.hashContainingBlock.ToText());
        return wtx.nReceivedTime;
    }
    int64_t nLatestNow = wtx.nReceivedTime, nLatestEntry = 0;
    // Goes back from the newest item to the first whose time is at most 300 seconds after the
    // receipt. The transaction itself is in the map already and is skipped.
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
    // Received at 1000, with an earlier item at 900: a block time of 950 stays 950, 800 is raised
    // to 900, and 5000 is lowered to 1000.
    return static_cast<uint32_t>(std::max(nLatestEntry, std::min<int64_t>(pindex->nTime, nLatestNow)));
}
