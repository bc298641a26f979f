/*
 * Checks the stored blocks and the coins against each other by walking back from the tip and, at
 * level 4, forward again. As far as the level asks, the first loop reads and checks each block and
 * undoes it in `view`, a cache over coinsTip that is not flushed here, so the node's own coins
 * stay as they are. `pindexState` carries the result over: the second loop connects again from
 * there up to the tip.
 */
#include "foundation/log.h"
#include "foundation/shutdown.h"
#include "foundation/translate.h"
#include "foundation/ui_signals.h"
#include "validation/chain_state.h"

#include <boost/thread/thread.hpp>

#include <algorithm>

namespace {

void ShowProgress(int nPercent)
{
    nodeUISignals.ProgressChanged(TranslateText("Verifying blocks..."), std::clamp(nPercent, 1, 99));
}

} // namespace

bool CChainState::VerifyDB(int nLevel, int nDepth)
{
    LOCK(cs_main);
    const int nTop = chainActive.Height();
    // With nothing above genesis there is nothing to undo. Past this point nDepth is at least 1,
    // so the progress can be divided by it.
    if (nTop <= 0)
        return true;
    if (nDepth <= 0 || nDepth > nTop)
        nDepth = nTop;
    nLevel = std::clamp(nLevel, 0, 4);
    LogFormat("Verifying last %i blocks at level %i\n", nDepth, nLevel);

    CCoinsViewCache view(coinsTip.get());
    const CBlockIndex* pindexState = chainActive.Tip(); // the block up to which `view` holds the coins
    const CBlockIndex* pindexFailure = nullptr;
    size_t nGoodTransactions = 0;

    for (const CBlockIndex* pindex = chainActive.Tip(); pindex->pprev && pindex->nHeight >= nTop - nDepth;
         pindex = pindex->pprev) {
        boost::this_thread::interruption_point();
        // A check cut short returns true, so that a shutdown is not taken for damage.
        if (IsShutdownRequested())
            return true;
        // Level 4 keeps the second half for connecting: four blocks below the tip with nDepth 10
        // gives 20, at lower levels 40.
        ShowProgress((nTop - pindex->nHeight) * (nLevel == 4 ? 50 : 100) / nDepth);

        const int nHeight = pindex->nHeight;
        const std::string strHash = pindex->GetBlockHash().ToText();
        CBlock block;
        if (!blockFiles.ReadBlockFromDisk(block, *pindex))
            return ReportError("VerifyDB() : *** ReadBlockFromDisk failed at %d, hash=%s", nHeight, strHash);
        CValidationState state;
        if (nLevel >= 1 && !CheckBlock(block, state, {}))
            return ReportError("VerifyDB() : *** found bad block at %d, hash=%s\n", nHeight, strHash);
        CBlockUndo undo;
        if (nLevel >= 2 && !ReadUndo(undo, *pindex))
            return ReportError("VerifyDB() : *** found bad undo data at %d, hash=%s\n", nHeight, strHash);

        // In memory, as far as it is meant for coins.
        if (nLevel < 3 || pindex != pindexState ||
            view.CacheBytes() + coinsTip->CacheBytes() > settings.nCoinsCacheBytes)
            continue;
        bool fClean = true;
        // Since `fClean` is passed, coins that differ still return true; false means that block
        // and undo data do not fit together.
        if (!DisconnectBlock(block, undo, *pindex, view, &fClean))
            return ReportError("VerifyDB() : *** irrecoverable inconsistency in block data at %d, hash=%s", nHeight,
                               strHash);
        // Moves only when a block was undone. After one is skipped for memory, no lower block
        // equals pindexState, so undoing stops for good and leaves no gap.
        pindexState = pindex->pprev;
        if (fClean) {
            nGoodTransactions += block.vtx.size();
        } else {
            // Starts anew, so that the final count covers only blocks below the lowest bad one.
            nGoodTransactions = 0;
            pindexFailure = pindex;
        }
    }
    if (pindexFailure)
        return ReportError("VerifyDB() : *** coin database inconsistencies found (last %i blocks, %i good transactions "
                           "before that)\n",
                           nTop - pindexFailure->nHeight + 1, nGoodTransactions);

    for (const CBlockIndex* pindex = pindexState; nLevel == 4 && pindex != chainActive.Tip();) {
        boost::this_thread::interruption_point();
        if (IsShutdownRequested())
            return true;
        ShowProgress(100 - (nTop - pindex->nHeight) * 50 / nDepth);
        // ConnectBlock asserts that the view stands at the parent, which pindexState and this
        // order ensure.
        pindex = chainActive.Next(pindex);

        CBlock block;
        if (!blockFiles.ReadBlockFromDisk(block, *pindex))
            return ReportError("VerifyDB() : *** ReadBlockFromDisk failed at %d, hash=%s", pindex->nHeight,
                               pindex->GetBlockHash().ToText());
        CValidationState state;
        CConnectedBlock ignored;
        if (!ConnectBlock(block, state, *pindex, view, scriptCheckQueue, settings.fUseCheckpoints, ignored))
            return ReportError("VerifyDB() : *** found unconnectable block at %d, hash=%s", pindex->nHeight,
                               pindex->GetBlockHash().ToText());
    }
    LogFormat("No coin database inconsistencies in last %i blocks (%i transactions)\n", nTop - pindexState->nHeight,
              nGoodTransactions);
    return true;
}
