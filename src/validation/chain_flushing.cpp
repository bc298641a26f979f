#include "foundation/assertion.h"
#include "foundation/clock.h"
#include "foundation/log.h"
#include "validation/chain_state.h"
#include "validation/halt.h"

// What is in memory goes to the disk in an order that any end of the process leaves whole: first the blocks, then the
// index that points to them, last the coins, which follow from both.

bool CChainState::FlushChainStateToDisk(CValidationState& state, FlushMode mode)
{
    constexpr int64_t kMicrosBetweenFlushes = 3'600'000'000;

    LOCK(cs_main);
    const int64_t nNow = GetTimeUs();
    const size_t nCacheBytes = coinsTip->CacheBytes();
    const bool fCacheFull = nCacheBytes > settings.nCoinsCacheBytes;
    const bool fHourGone = mode == FlushMode::Periodic && nNow > lastChainStateWrite + kMicrosBetweenFlushes;
    if (mode != FlushMode::Always && !fCacheFull && !fHourGone)
        return mode != FlushMode::Periodic || StoreNewBlocks(state);
    if (fWriteFailed)
        return state.Error("An earlier write has failed");

    // The coins go into a log and then into tables, and take less there than in memory.
    if (!HasEnoughDiskSpace(settings.directory, 2 * nCacheBytes))
        return state.Error("out of disk space");
    if (!WriteBlocks(state))
        return false;
    try {
        ASSERT(coinsTip->Flush());
    } catch (const leveldb_error& error) {
        fWriteFailed = true; // coins that come after a gap would be wrong for ever
        return HaltNode(state, "Failed to write to coin database", error);
    }
    if (mode != FlushMode::IfNeeded)
        signals.Notify(&CValidationInterface::BestChainSet, chainActive.BuildLocator());
    lastChainStateWrite = GetTimeUs();
    return true;
}

// Coins can be worked out again from the blocks, but a block that nobody else has yet is lost with what it has earned.
// So new ones are safe at once. Old ones come from others, and many after each other: every few seconds is enough.
bool CChainState::StoreNewBlocks(CValidationState& state)
{
    constexpr int64_t kNewSeconds = 3'600;
    constexpr int64_t kMicrosBetweenOldBlocks = 10'000'000;
    if (changedBlockIndexes.empty())
        return true;
    const CBlockIndex* pindexTip = chainActive.Tip();
    const bool fOld = pindexTip && pindexTip->nTime < GetTime() - kNewSeconds;
    if (fOld && GetTimeUs() < lastBlocksWrite + kMicrosBetweenOldBlocks)
        return true;
    if (fWriteFailed)
        return state.Error("An earlier write has failed");
    return HasEnoughDiskSpace(settings.directory) ? WriteBlocks(state) : state.Error("out of disk space");
}

bool CChainState::WriteBlocks(CValidationState& state)
{
    if (!blockFiles.Sync()) {
        fWriteFailed = true;
        return HaltNode(state, "Failed to write block files");
    }
    try {
        blockTreeDB->WriteTxPositions();
        CBlockTreeBatch batch;
        blockFiles.StoreChanges(batch);
        for (const CBlockIndex* pindex : changedBlockIndexes)
            batch.StoreBlockRecord(*pindex);
        blockTreeDB->CommitBatch(batch, true);
    } catch (const leveldb_error& error) {
        fWriteFailed = true;
        return HaltNode(state, "Failed to write to block index", error);
    }
    changedBlockIndexes.clear();
    blockFiles.CommitDone();
    lastBlocksWrite = GetTimeUs();
    return true;
}
