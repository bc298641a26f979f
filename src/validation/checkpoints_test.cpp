/*
 * Tests the checkpoint functions against the real main network table, taking expected values from
 * the table itself so that new checkpoints do not break them.
 */
#include "chaindata/chain_params.h"
#include "chainstate/block_index.h"
#include "validation/checkpoints.h"

#include <gtest/gtest.h>

namespace {

class Checkpoints : public testing::Test
{
protected:
    // Runs before the first fixture is built, so the members below already read the main network.
    // `set` must stay ahead of `nLast`, which is initialized from it.
    static void SetUpTestSuite() { SelectNetworkParams(NET_MAIN); }
    const CCheckpointSet& set = Params().GetCheckpointSet();
    const int nLast = set.mapHashes.rbegin()->first;
};

TEST_F(Checkpoints, BindBlocksOfTheirHeights)
{
    const uint256& hash = set.mapHashes.begin()->second;
    const int nHeight = set.mapHashes.begin()->first;
    EXPECT_TRUE(IsCheckpointMatch(nHeight, hash, true));
    EXPECT_FALSE(IsCheckpointMatch(nHeight, uint256(1), true));
    EXPECT_TRUE(IsCheckpointMatch(nHeight, uint256(1), false)) << "switched off";
    // No checkpoint lies above the last, so any hash matches there, though it is not a checkpoint
    // itself.
    EXPECT_TRUE(IsCheckpointMatch(nLast + 1, uint256(1), true));
    EXPECT_TRUE(IsCheckpoint(nHeight, hash, true));
    EXPECT_FALSE(IsCheckpoint(nHeight, hash, false)) << "switched off";
    EXPECT_FALSE(IsCheckpoint(nHeight, uint256(1), true));
    EXPECT_FALSE(IsCheckpoint(nLast + 1, uint256(1), true));
    EXPECT_EQ(GetCheckpointHeightEstimate(true), nLast);
    EXPECT_EQ(GetCheckpointHeightEstimate(false), 0);
}

TEST_F(Checkpoints, AreKnownOnceTheirBlockIs)
{
    BlockHashMap map;
    EXPECT_EQ(FindLastKnownCheckpoint(map, true), nullptr);
    // Only the lowest checkpoint is known, so the search has to pass over all higher ones.
    const CBlockIndex* pindex = map.Insert(set.mapHashes.begin()->second).first;
    EXPECT_EQ(FindLastKnownCheckpoint(map, true), pindex);
    EXPECT_EQ(FindLastKnownCheckpoint(map, false), nullptr);
}

TEST_F(Checkpoints, MeasureTheWork)
{
    const int64_t nNow = set.nLastCheckpointTime + 86400;
    const double dBefore = set.nTxBeforeLastCheckpoint, dDay = set.dTxPerDayAfter;
    CBlockIndex entry;
    // Half a day before nNow and half a day after the last checkpoint.
    entry.nTime = static_cast<uint32_t>(nNow - 43200);

    EXPECT_EQ(EstimateVerificationProgress(nullptr, true, nNow), 0);
    entry.nChainTx = static_cast<uint32_t>(set.nTxBeforeLastCheckpoint);
    // At exactly the checkpoint's count, the rest runs from the checkpoint's time: one day, times
    // five.
    EXPECT_DOUBLE_EQ(EstimateVerificationProgress(&entry, true, nNow), dBefore / (dBefore + 5 * dDay));
    entry.nChainTx += 10;
    // Ten more switch to the block's own time, which leaves half a day.
    EXPECT_DOUBLE_EQ(EstimateVerificationProgress(&entry, false, nNow), (dBefore + 10) / (dBefore + 10 + dDay / 2));
    // This clock is half a day behind the block, so nothing is left.
    EXPECT_DOUBLE_EQ(EstimateVerificationProgress(&entry, true, nNow - 86400), 1) << "a clock that was set back";
}

} // namespace
