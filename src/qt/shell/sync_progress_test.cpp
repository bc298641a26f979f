/*
 * Checks the progress display for the three situations it tells apart: a chain that lags,
 * masternode data that is still coming in, and a node without a block source. Each test builds a
 * node state, constructs a SyncProgress from it and compares the public fields. The expected texts
 * are the untranslated ones, "(s)" included, so they hold only while no translator is installed.
 */
#include "masternode/synchronisation.h"
#include "qt/shell/sync_progress.h"

#include <gtest/gtest.h>

#include <array>
#include <initializer_list>
#include <utility>

namespace {

// Names a block source on purpose. With the default None an unfinished node would be told as
// waiting for one, and the bar would have no steps.
SyncProgress AfterChain(int nAsset, int nAttempt)
{
    return SyncProgress({.blockSource = ClientModel::BlockSourceKind::Network,
                         .nBlocks = 200,
                         .fChainSynced = true,
                         .nSyncAsset = nAsset,
                         .nSyncAttempt = nAttempt});
}

} // namespace

TEST(SyncProgress, TellsHowFarTheChainIsBehind)
{
    // The unit changes before people have to count.
    for (const auto& [nSeconds, behind] : std::initializer_list<std::pair<qint64, const char*>>{
             {-60, "0 hour(s)"},
             {172'799, "47 hour(s)"},
             {172'800, "2 day(s)"},
             {1'209'599, "13 day(s)"},
             {1'209'600, "2 week(s)"},
             {31'556'951, "52 week(s)"},
             {31'556'952, "1 year(s) and 0 week(s)"},
             {63'718'704, "2 year(s) and 1 week(s)"},
         }) {
        // fChainSynced stays false here, which sends the constructor down the branch for a lagging
        // chain.
        const SyncProgress progress({.blockSource = ClientModel::BlockSourceKind::Network,
                                     .nBlocks = 1'234,
                                     .nSecondsBehind = nSeconds,
                                     .dVerified = 0.5});
        EXPECT_EQ(progress.barFormat, QString(behind) + " behind. Scanning block 1234");
        EXPECT_EQ(progress.label, "Synchronizing with network...");
        // Half of the chain is 500,000,000 steps. Doubled it is 1,000,000,000, which an int still
        // holds.
        EXPECT_EQ(progress.nBarValue * 2, progress.nBarMaximum);
        EXPECT_TRUE(progress.toolTip.contains("Last received block was generated " + QString(behind) + " ago."));
    }
}

TEST(SyncProgress, TellsOfMasternodesOnceTheChainIsUpToDate)
{
    // The rows cover both ends of the clamp and the cap on attempts: attempt 7 at the sporks gives
    // 2 and not 8, and the last two rows would pass 8 without the upper limit.
    for (const auto& [nAsset, nAttempt, nValue] : std::initializer_list<std::array<int, 3>>{
             {MASTERNODE_SYNC_INITIAL, 0, 0},
             {MASTERNODE_SYNC_SPORKS, 0, 1},
             {MASTERNODE_SYNC_SPORKS, 7, 2},
             {MASTERNODE_SYNC_BUDGET, 5, 8},
             {MASTERNODE_SYNC_COMMUNITY, 5, 8},
             {MASTERNODE_SYNC_FAILED, 0, 8},
         }) {
        const SyncProgress progress = AfterChain(nAsset, nAttempt);
        EXPECT_FALSE(progress.fFinished);
        EXPECT_EQ(progress.nBarMaximum, 8);
        EXPECT_EQ(progress.nBarValue, nValue) << nAsset;
        EXPECT_TRUE(progress.toolTip.contains("Up to date.<br>Processed 200 blocks")) << qPrintable(progress.toolTip);
    }
    EXPECT_TRUE(AfterChain(MASTERNODE_SYNC_FINISHED, 0).fFinished);
}

TEST(SyncProgress, WaitsForAPeerWithoutABar)
{
    // The block source is left at None, and that alone makes the difference to the sporks rows of
    // the test before.
    const SyncProgress progress({.fChainSynced = true, .nSyncAsset = MASTERNODE_SYNC_SPORKS});
    EXPECT_FALSE(progress.fFinished);
    EXPECT_EQ(progress.label, "No block source available...");
    EXPECT_EQ(progress.nBarMaximum, 0);
}
