#include "foundation/clock.h"
#include "foundation/log.h"
#include "foundation/options.h"
#include "foundation/random.h"
#include "foundation/shutdown.h"
#include "foundation/translate.h"
#include "validation/chain_state.h"
#include "validation/checkpoints.h"
#include "wallet/progress.h"
#include "wallet/wallet_database.h"
#include "wallet/wallet_history.h"
#include "wallet/wallet_hooks.h"
#include "wallet/wallet_ledger.h"

#include <algorithm>

// How the wallet keeps up with the chain, and its payments with the pool.

void CWallet::BestChainSet(const CBlockLocator& locator)
{
    LOCK(cs_wallet);
    if (!history.fBestBlockFrozen && !history.WriteBestBlock(locator))
        history.FreezeBestBlock();
}

bool CWallet::ExpectRescan()
{
    LOCK(cs_wallet);
    return writer.WriteRecord([](CWalletDB& db) { return db.WriteBestBlock(CBlockLocator()); });
}

bool CWallet::RescanFromBlock(const CBlockIndex* pindexStart, bool fUpdate)
{
    constexpr int64_t kSecondsBetweenLines = 60;

    const CWalletProgress progress(*this, TranslateText("Rescanning..."));
    bool fComplete;
    {
        LOCK(cs_main);
        LOCK(cs_wallet);
        const CWalletHistory::CFailureWatch watch(history);
        CWalletWriter::CSharedHandle handle(writer);
        const CBlockIndex* pindex = pindexStart;
        // Who asks for all blocks may have made the wallet while the clock was ahead.
        while (!GetArgFlag("-rescan", false) && pindex && nEarliestKeyTime &&
               pindex->nTime < nEarliestKeyTime - KEY_TIME_MARGIN)
            pindex = chain.chainActive.Next(pindex);
        // One that is kept back stays: it is older.
        const bool fWasFrozen = std::exchange(history.fBestBlockFrozen, false);
        if (pindex && !fWasFrozen &&
            !history.WriteBestBlock(chain.chainActive.BuildLocator(const_cast<CBlockIndex*>(pindex))))
            history.FreezeBestBlock();

        const int64_t nNow = GetTime();
        const auto progressOf = [nNow](const CBlockIndex* p) { return EstimateVerificationProgress(p, false, nNow); };
        const double dStart = progressOf(pindex), dTip = progressOf(chain.chainActive.Tip());
        int64_t nLastLine = nNow;
        for (; pindex; pindex = chain.chainActive.Next(pindex)) {
            if (IsShutdownRequested()) {
                history.FreezeBestBlock();
                break;
            }
            if (pindex->nHeight % 100 == 0 && dTip > dStart)
                progress.Show((progressOf(pindex) - dStart) / (dTip - dStart));
            const std::shared_ptr<const CBlock> pblock = chain.ReadBlock(*pindex);
            if (!pblock) {
                history.FreezeBestBlock();
                continue;
            }
            for (const CTransaction& tx : pblock->vtx)
                AddToWalletIfMine(tx, pblock.get(), fUpdate);
            if (GetTime() >= nLastLine + kSecondsBetweenLines) {
                nLastLine = GetTime();
                LogFormat("Still rescanning. At block %d. Progress=%f\n", pindex->nHeight,
                          EstimateVerificationProgress(pindex, true, nLastLine));
            }
        }
        if (!history.WriteGathered() || !handle.Close())
            history.FreezeBestBlock();
        fComplete = !history.fBestBlockFrozen;
        history.fBestBlockFrozen |= fWasFrozen;
        if (!history.fBestBlockFrozen && chain.chainActive.Tip())
            BestChainSet(chain.chainActive.BuildLocator());
    }
    return fComplete;
}

void CWallet::ResubmitUnconfirmedToMempool()
{
    LOCK(cs_main);
    LOCK(cs_wallet);
    if (chain.fImporting || chain.reindexing)
        return; // nearly all of them are payments whose blocks come next
    // In the order in which they came, so that none lacks what it spends.
    std::vector<const CWalletTx*> vWaiting;
    for (const auto& [txid, pWtx] : ledger.GetOpenTransactions())
        if (!pWtx->IsCoinbaseTx() && !pWtx->IsStakeTx() && pWtx->GetChainDepth() < 0 && !ledger.IsContradicted(*pWtx))
            vWaiting.push_back(pWtx);
    std::ranges::sort(vWaiting, {}, &CWalletTx::nOrderPosition);
    for (const CWalletTx* pWtx : vWaiting) {
        CValidationState state;
        if (chain.AcceptToMemoryPool(state, *pWtx, {.fLimitFree = false, .fRejectAbsurdFee = true}))
            hooks.RelayTransaction(*pWtx);
        else
            LogFormat("%s : %s\n", "AcceptToMemoryPool", state.GetRejectReason());
    }
}

void CWallet::ResendWalletTransactions()
{
    constexpr uint64_t kMaxWait = 1'800;
    constexpr int64_t kTimeToSpread = 300; // others may have done it

    LOCK(cs_main);
    LOCK(cs_wallet);
    const int64_t nNow = GetTime();
    const bool fAtOnce = fPeersAreNew.exchange(false);
    if (!fAtOnce && nNow < nNextResendTime)
        return;
    nNextResendTime = nNow + static_cast<int64_t>(RandomBelow(kMaxWait));
    const int64_t nTipTime = chain.GetBestReceivedTime();
    if (!fAtOnce && nTipTime < nLastResendTime)
        return;
    nLastResendTime = nNow;
    LogLimited("ResendWalletTransactions()\n"); // a peer who comes again and again causes it
    std::vector<const CWalletTx*> vResend;
    for (const auto& [txid, pWtx] : ledger.GetOpenTransactions())
        if ((fAtOnce || nTipTime - pWtx->nReceivedTime > kTimeToSpread) && !pWtx->IsCoinbaseTx() &&
            pWtx->GetChainDepth() == 0)
            vResend.push_back(pWtx);
    std::ranges::stable_sort(vResend, {}, &CWalletTx::nReceivedTime);
    for (const CWalletTx* pWtx : vResend) {
        LogLimited("Relaying wtx %s\n", pWtx->GetHash().ToText());
        hooks.RelayTransaction(*pWtx);
    }
}
