#include "foundation/assertion.h"
#include "foundation/clock.h"
#include "foundation/log.h"
#include "foundation/settings.h"
#include "foundation/shutdown.h"
#include "foundation/translate.h"
#include "foundation/ui_signals.h"
#include "validation/alert_notify.h"
#include "validation/block_checks.h"
#include "validation/chain_state.h"
#include "validation/checkpoints.h"
#include "validation/connect_block.h"
#include "validation/halt.h"
#include "validation/input_checks.h"
#include "validation/step_times.h"

#include <boost/thread/thread.hpp>

#include <cmath>

// How the active chain moves to the best branch: DisconnectTip takes blocks off, ConnectTip puts blocks on.

namespace {

CStepTimes timesLoad("  - Load block from disk"), timesIndex("    - Index writing"), timesCallbacks("    - Callbacks"),
    timesConnect("  - Connect total"), timesFlush("  - Flush"), timesWrite("  - Writing chainstate"),
    timesAfter("  - Connect postprocess"), timesTotal("- Connect block"), timesDisconnect("- Disconnect block");

bool HasFailed(const CBlockIndex* pindex)
{
    return (pindex->nStatus & BLOCK_FAILED_MASK) != 0;
}

} // namespace

bool CChainState::ActivateBestChain(CValidationState& state, const CBlock* pblockChecked)
{
    for (;;) {
        boost::this_thread::interruption_point();
        const CBlockIndex* pindexTip;
        bool fAnnounce;
        {
            LOCK(cs_main);
            const CBlockIndex* pindexOldTip = chainActive.Tip();
            CBlockIndex* pindexMostWork = FindMostWorkChain();
            if (pindexMostWork == nullptr || pindexMostWork == pindexOldTip)
                break;
            const bool fChecked = pblockChecked && pblockChecked->GetHash() == pindexMostWork->GetBlockHash();
            if (!ActivateStep(state, pindexMostWork, fChecked ? pblockChecked : nullptr))
                return false;
            pindexTip = chainActive.Tip();
            fAnnounce = pindexTip != pindexOldTip && !IsInitialSync();
        }
        // Without the lock, so that a command or a peer waits for one block at most.
        if (fAnnounce)
            AnnounceTip(pindexTip, pblockChecked);
        if (IsShutdownRequested())
            break;
    }
    CheckBlockIndexConsistency();
    return FlushChainStateToDisk(state, FlushMode::Periodic);
}

void CChainState::AnnounceTip(const CBlockIndex* pindexTip, const CBlock* pblock)
{
    constexpr int64_t kRecentSeconds = 300;

    nodeUISignals.BlockTipChanged(pindexTip->GetBlockHash());
    signals.Notify(&CValidationInterface::TipUpdated, pindexTip);
    if (pblock == nullptr)
        return;
    const size_t nSize = SerialSizeOf(*pblock, STREAM_DISK, ClientVersionNumber);
    if (nSize > MAX_BLOCK_SIZE && pblock->nTime > GetNetworkAdjustedTime() - kRecentSeconds)
        nodeUISignals.BlockSizeReported(static_cast<int>(nSize), pindexTip->GetBlockHash());
}

CBlockIndex* CChainState::FindMostWorkChain()
{
    for (auto it = setBlockIndexCandidates.end(); it != setBlockIndexCandidates.begin();) {
        CBlockIndex* pindexNew = *--it;

        CBlockIndex* pindexBad = pindexNew;
        while (pindexBad && !chainActive.Holds(pindexBad) && !HasFailed(pindexBad) &&
               (pindexBad->nStatus & BLOCK_HAVE_DATA)) {
            ASSERT(pindexBad->nChainTx != 0 || pindexBad->nHeight == 0);
            pindexBad = pindexBad->pprev;
        }
        if (pindexBad == nullptr || chainActive.Holds(pindexBad)) {
            if (waitingBlocks.GetWaitOf(pindexNew, chainActive) == CWaitingBlocks::Wait::Lasts)
                continue;
            return pindexNew;
        }

        // The branch ends at a block that failed or whose data is missing: nothing above it is a candidate.
        if (HasFailed(pindexBad))
            NoteRefused(pindexNew);
        for (CBlockIndex* pindex = pindexNew; pindex != pindexBad; pindex = pindex->pprev) {
            if (HasFailed(pindexBad)) {
                pindex->nStatus |= BLOCK_FAILED_ANCESTOR;
                changedBlockIndexes.insert(pindex);
            } else {
                mapBlocksUnlinked.emplace(pindex->pprev, pindex);
            }
            setBlockIndexCandidates.erase(pindex);
        }
        setBlockIndexCandidates.erase(pindexBad);
        it = setBlockIndexCandidates.end();
    }
    return nullptr;
}

int CChainState::MeasureWaitingBranch() const
{
    if (setBlockIndexCandidates.empty())
        return 0;
    const CBlockIndex* pindexMostWork = *setBlockIndexCandidates.rbegin();
    const int nAhead = pindexMostWork->nHeight - chainActive.Height();
    if (nAhead <= 0 || waitingBlocks.GetWaitOf(pindexMostWork, chainActive) != CWaitingBlocks::Wait::Lasts)
        return 0;
    return pindexMostWork->nHeight - chainActive.FindForkPoint(pindexMostWork)->nHeight + nAhead;
}

// Goes towards `pindexMostWork` until the new tip has more work than the old one. A branch that has waited is taken
// whole, and nobody is asked whether it may come. False only when the node fails.
bool CChainState::ActivateStep(CValidationState& state, CBlockIndex* pindexMostWork, const CBlock* pblockChecked)
{
    CBlockIndex* pindexOldTip = chainActive.Tip();
    const bool fWaited = waitingBlocks.GetWaitOf(pindexMostWork, chainActive) == CWaitingBlocks::Wait::IsOver;
    const auto hasMoreWork = [&] {
        cs_main.AssertHeld();
        return pindexOldTip == nullptr || chainActive.Tip()->nChainWork > pindexOldTip->nChainWork;
    };
    if (!DisconnectDownTo(state, chainActive.FindForkPoint(pindexMostWork)))
        return false;
    do {
        CBlockIndex* pindexNext = pindexMostWork->AncestorAt(chainActive.Height() + 1);
        if (ConnectTip(state, pindexNext, pblockChecked && pindexNext == pindexMostWork, fWaited))
            continue;
        if (!state.IsInvalid())
            return false;
        state = CValidationState();
        if (!hasMoreWork() && !ReturnTo(state, pindexOldTip))
            return false;
        RefusedBranchFound(pindexMostWork);
        return true;
    } while (chainActive.Tip() != pindexMostWork && (fWaited || !hasMoreWork()));
    CheckForkWarningConditions();
    return true;
}

// Takes up the old chain again when another one has disappointed. Nobody is asked about its blocks: the node has not
// given them up. False only when the node fails.
bool CChainState::ReturnTo(CValidationState& state, CBlockIndex* pindexOldTip)
{
    if (!DisconnectDownTo(state, chainActive.FindForkPoint(pindexOldTip)))
        return false;
    while (chainActive.Tip() != pindexOldTip) {
        if (ConnectTip(state, pindexOldTip->AncestorAt(chainActive.Height() + 1), false, true))
            continue;
        if (!state.IsInvalid())
            return false;
        state = CValidationState(); // this program is stricter than the one that had connected the block
        return true;
    }
    return true;
}

// With `fBlockChecked` its own rules are known to hold, and with `fBlockAllowed` no layer is asked about it.
bool CChainState::ConnectTip(CValidationState& state, CBlockIndex* pindexNew, bool fBlockChecked, bool fBlockAllowed)
{
    ASSERT(pindexNew->pprev == chainActive.Tip());
    CStopwatch total, step;
    const std::shared_ptr<const CBlock> pblock = ReadBlock(*pindexNew);
    if (!pblock)
        return HaltNode(state, "Failed to read block");
    timesLoad.Add(step);

    CCoinsViewCache view(coinsTip.get());
    CConnectedBlock connected;
    const bool fValid =
        (fBlockChecked || CheckBlock(*pblock, state, {})) &&
        ConnectBlock(*pblock, state, *pindexNew, view, scriptCheckQueue, settings.fUseCheckpoints, connected);
    if (fValid && !fBlockAllowed && pindexNew->pprev &&
        !IsBlockAllowedNow(state, *pblock, *pindexNew->pprev, connected, hooks)) {
        waitingBlocks.Add(pindexNew);
        LogFormat("ConnectTip() : block %s has to wait\n", pindexNew->GetBlockHash().ToText());
        return false;
    }
    const bool fConnected = fValid && StoreConnected(state, *pblock, pindexNew, connected);
    signals.Notify(&CValidationInterface::BlockCheckDone, *pblock, state);
    if (!fConnected) {
        if (state.IsInvalid()) {
            // Our copy was whole when it was stored. If it is damaged now, trying it again would not help.
            if (state.IsCorruptionPossible())
                return HaltNode(state, "A stored block is damaged. Start once with -reindex to rebuild the chain");
            BlockRefused(pindexNew, state);
        }
        return ReportError("ConnectTip() : ConnectBlock %s failed", pindexNew->GetBlockHash().ToText());
    }
    timesConnect.Add(step);

    mapBlockSourceNode.erase(pindexNew->GetBlockHash());
    // One that came with its branch keeps its mark. If the branch loses the lead and comes back, it has waited already:
    // else two halves of a network that refuse each other's blocks would wait for a younger block each time.
    if (!fBlockAllowed)
        waitingBlocks.Remove(pindexNew);
    recentSpends.Connected(pindexNew->nHeight, CRecentSpends::Of(*pblock, *coinsTip));
    recentSpends.Limit(static_cast<size_t>(std::max(0, settings.nMaxReorgDepth)));
    ASSERT(view.Flush());
    timesFlush.Add(step);

    const std::vector<CTransaction> vConflicts = mempool.RemoveForNewBlock(pblock->vtx, pindexNew->nHeight);
    UpdateTip(pindexNew);
    PruneTipCandidates();
    CheckPoolConsistency();
    for (const CTransaction& tx : vConflicts)
        signals.Notify(&CValidationInterface::TransactionSynced, tx, nullptr);
    signals.Notify(&CValidationInterface::BlockConnected, *pblock);
    timesAfter.Add(step);

    // Last, so that a failure leaves the tip and its coins together: other threads go on until the node has stopped.
    // What lies in a finished block file is flushed with it.
    const bool fNewFile = pindexNew->pprev && pindexNew->GetBlockPos().nFile != pindexNew->pprev->GetBlockPos().nFile;
    const bool fFlushed = FlushChainStateToDisk(state, fNewFile ? FlushMode::Always : FlushMode::IfNeeded);
    timesWrite.Add(step);
    timesTotal.Add(total);
    return fFlushed;
}

// Writes down what connecting the block has found out.
bool CChainState::StoreConnected(CValidationState& state, const CBlock& block, CBlockIndex* pindex,
                                 const CConnectedBlock& connected)
{
    if (pindex->pprev == nullptr)
        return true; // the first block makes nothing that anybody can spend

    CStopwatch watch;
    pindex->nMintedValue = connected.nMintedValue;
    pindex->nMoneyTotal = connected.nMoneyTotal;
    if (!(pindex->nStatus & BLOCK_HAVE_UNDO_DATA)) {
        CBlockFilePos pos;
        const auto nSize = static_cast<uint32_t>(SerialSizeOf(connected.undo, STREAM_DISK, ClientVersionNumber)) +
                           UNDO_RECORD_OVERHEAD;
        if (!blockFiles.FindUndoPos(state, pindex->nBlockFile, pos, nSize))
            return ReportError("ConnectBlock() : FindUndoPos failed");
        if (!blockFiles.WriteUndoToDisk(connected.undo, pos, pindex->pprev->GetBlockHash()))
            return HaltForFailedWrite(state, "Failed to write undo data", settings.directory);
        pindex->nUndoDataPos = pos.nPos;
        pindex->nStatus |= BLOCK_HAVE_UNDO_DATA;
    }
    RaiseValidity(pindex, BLOCK_VALID_SIGNATURES);
    changedBlockIndexes.insert(pindex);

    if (txIndexEnabled) {
        std::vector<std::pair<uint256, CTxFilePos>> vPositions;
        vPositions.reserve(block.vtx.size());
        for (size_t i = 0; i < block.vtx.size(); ++i)
            vPositions.emplace_back(block.vtx[i].GetHash(), CTxFilePos{pindex->GetBlockPos(), connected.vTxOffsets[i]});
        try {
            blockTreeDB->StoreTxPositions(vPositions);
        } catch (const leveldb_error& error) {
            constexpr const char* pszFailure = "Failed to write transaction index";
            return error.fDamaged ? HaltNode(state, pszFailure, error)
                                  : HaltForFailedWrite(state, pszFailure, settings.directory);
        }
    }
    timesIndex.Add(watch);

    signals.Notify(&CValidationInterface::TransactionUpdated, lastTipCoinbaseHash);
    lastTipCoinbaseHash = block.vtx[0].GetHash();
    timesCallbacks.Add(watch);
    return true;
}

// The block broke a rule: it and all that follows it are out, and whoever sent it is told.
void CChainState::BlockRefused(CBlockIndex* pindex, const CValidationState& state)
{
    if (const auto source = mapBlockSourceNode.find(pindex->GetBlockHash()); source != mapBlockSourceNode.end()) {
        signals.Notify(&CValidationInterface::BlockRefused, source->second, source->first, state);
        mapBlockSourceNode.erase(source);
    }
    pindex->nStatus |= BLOCK_FAILED_SELF;
    changedBlockIndexes.insert(pindex);
    setBlockIndexCandidates.erase(pindex);
    // A block that the chain had once, when the program was less strict, has kept others from being tried.
    if ((pindex->nStatus & BLOCK_VALID_MASK) >= BLOCK_VALID_SIGNATURES)
        AddCandidates();
    InvalidChainFound(pindex);
}

bool CChainState::DisconnectTip(CValidationState& state)
{
    CBlockIndex* pindex = chainActive.Tip();
    ASSERT(pindex && pindex->pprev);
    CStopwatch watch;
    const std::shared_ptr<const CBlock> pblock = ReadBlock(*pindex);
    if (!pblock)
        return HaltNode(state, "Failed to read block");

    CCoinsViewCache view(coinsTip.get());
    if (!DisconnectInto(view, *pblock, *pindex)) {
        ReportError("DisconnectTip() : DisconnectBlock %s failed", pindex->GetBlockHash().ToText());
        return HaltNode(state, "The newest blocks cannot be undone. Start once with -reindex to rebuild the chain");
    }
    ASSERT(view.Flush());
    recentSpends.Disconnected();
    timesDisconnect.Add(watch);

    UpdateTip(pindex->pprev);
    ReturnToPool(*pblock);
    CheckPoolConsistency();
    for (const CTransaction& tx : pblock->vtx)
        signals.Notify(&CValidationInterface::TransactionSynced, tx, nullptr);
    return FlushChainStateToDisk(state, FlushMode::IfNeeded);
}

bool CChainState::DisconnectDownTo(CValidationState& state, const CBlockIndex* pindexFork)
{
    while (chainActive.Tip() != pindexFork)
        if (!DisconnectTip(state))
            return false;
    return true;
}

// False also when the coins were not what the block must have left: on a chain that goes on living, that is damage.
bool CChainState::DisconnectInto(CCoinsViewCache& view, const CBlock& block, const CBlockIndex& index,
                                 bool* pfClean) const
{
    CBlockUndo undo;
    return ReadUndo(undo, index) && DisconnectBlock(block, undo, index, view, pfClean);
}

bool CChainState::ReadUndo(CBlockUndo& undo, const CBlockIndex& index) const
{
    if (!(index.nStatus & BLOCK_HAVE_UNDO_DATA))
        return ReportError("DisconnectBlock() : no undo data available");
    const CBlockFilePos pos{index.nBlockFile, index.nUndoDataPos};
    return blockFiles.ReadUndoFromDisk(undo, pos, index.pprev->GetBlockHash()) ||
           ReportError("DisconnectBlock() : failure reading undo data");
}

// The transactions of a block that has left the chain wait for another one.
void CChainState::ReturnToPool(const CBlock& block)
{
    // What the block had spent is there again. Where nothing was left of a transaction, the pool may hold the same one
    // once more: no block can take it now, and with it none that this node makes would be valid.
    for (const CTransaction& tx : block.vtx)
        for (const CTxIn& txin : tx.vin)
            if (mempool.Contains(txin.prevout.hash) && coinsTip->ContainsCoins(txin.prevout.hash))
                mempool.RemoveTx(txin.prevout.hash);
    for (const CTransaction& tx : block.vtx) {
        const bool fPayment = !tx.IsCoinbaseTx() && !tx.IsStakeTx();
        if (fPayment)
            hooks.NoteReturned(tx); // whoever has not followed the block may never have heard of it
        CValidationState ignored;
        const CTxAdmission admission{.fLimitFree = false};
        if (!fPayment || !AcceptToMemoryPool(ignored, tx, admission))
            mempool.RemoveTx(tx.GetHash());
    }
    mempool.RemoveImmatureCoinbaseSpends(*coinsTip, chainActive.Height() + 1);
}

void CChainState::CheckPoolConsistency()
{
    const int nSpendHeight = chainActive.Height() + 1;
    mempool.CheckConsistency(*coinsTip, [nSpendHeight](const CTransaction& tx, CCoinsViewCache& coins) {
        CValidationState ignored;
        if (!CheckInputs(tx, ignored, coins, nSpendHeight))
            return false;
        ApplyTxToCoins(tx, coins, nSpendHeight);
        return true;
    });
}

void CChainState::SetTip(CBlockIndex* pindexNew)
{
    chainActive.SetTip(pindexNew);
    pindexPublishedTip = pindexNew;
    {
        const boost::lock_guard<boost::mutex> lock(bestBlockMutex);
        hashBestBlock = pindexNew->GetBlockHash();
    }
    bestBlockChanged.notify_all();
}

void CChainState::UpdateTip(CBlockIndex* pindexNew)
{
    SetTip(pindexNew);
    if (bestHeaderIndex->nChainWork < pindexNew->nChainWork)
        bestHeaderIndex = pindexNew;
    bestReceivedTime = GetTime();
    mempool.AddUpdateCount(1);
    LogFormat("UpdateTip: new best=%s  height=%d  log2_work=%.8g  tx=%lu  date=%s progress=%f  cache=%u\n",
              pindexNew->GetBlockHash().ToText(), pindexNew->nHeight, std::log2(pindexNew->nChainWork.ToDouble()),
              pindexNew->nChainTx, FormatDateTime("%Y-%m-%d %H:%M:%S", pindexNew->nTime),
              EstimateVerificationProgress(pindexNew, true, GetTime()), coinsTip->CacheEntryCount());
    if (!IsInitialSync())
        WarnOfNewVersions();
}

// Blocks of a later version tell that others follow rules which this program does not know.
void CChainState::WarnOfNewVersions()
{
    constexpr int kBlocks = 100;
    constexpr int kKnownVersion = 4;
    if (fObsoleteVersionWarned)
        return;
    int nNewer = 0;
    const CBlockIndex* pindex = chainActive.Tip();
    for (int i = 0; i < kBlocks && pindex; ++i, pindex = pindex->pprev)
        nNewer += pindex->nVersion > kKnownVersion;
    if (nNewer > 0)
        LogFormat("SetBestChain: %d of last 100 blocks above version %d\n", nNewer, kKnownVersion);
    if (nNewer > kBlocks / 2) {
        fObsoleteVersionWarned = true;
        const std::string strWarning = TranslateText("Warning: This version is obsolete, upgrade required!");
        SetWarningText(strWarning);
        RunAlertNotify(strWarning);
    }
}

// When the chain has lost blocks, branches that were behind may be the best ones.
void CChainState::AddCandidates()
{
    const CBlockIndexWorkOrder less;
    for (CBlockIndex* pindex : mapBlockIndex)
        if (!HasFailed(pindex) && pindex->nChainTx != 0 && !less(pindex, chainActive.Tip()))
            setBlockIndexCandidates.insert(pindex);
}

// Drops candidates that cannot win any more: those with less work than the tip.
void CChainState::PruneTipCandidates()
{
    const CBlockIndexWorkOrder less;
    while (!setBlockIndexCandidates.empty() && less(*setBlockIndexCandidates.begin(), chainActive.Tip()))
        setBlockIndexCandidates.erase(setBlockIndexCandidates.begin());
    ASSERT(!setBlockIndexCandidates.empty());
}
