/*
 * Tests the stake modifiers of artificial chains: their values, how often a new one is made, and
 * what the log draws. Each block's checksum includes that of its parent, so the one at the tip
 * vouches for the whole chain.
 */
#include "chaindata/chain_params.h"
#include "foundation/files.h"
#include "staking/stake_modifier.h"
#include "support/data_directory.h"
#include "support/stake_chain.h"

#include <gtest/gtest.h>

#include <random>

// The checksum sums up all modifiers. The expected one was confirmed by a second program, written from the rules alone.
TEST(StakeModifier, IsWhatEveryNodeComputes)
{
    SelectNetworkParams(NET_MAIN);
    // The standard fixes the numbers of this engine for a given seed, so the chain is the same on
    // every platform.
    std::mt19937 random(1);
    CTestStakeTree tree;
    CBlockIndex* pTip = tree.AddAfter(nullptr, 0);
    while (pTip->nHeight < 400) {
        // From -20 to 129 seconds, so some blocks are earlier than their parents and sorting by
        // time matters.
        const int nSeconds = static_cast<int>(random() % 150) - 20;
        pTip = tree.AddAfter(pTip, nSeconds, random() % 2 == 0);
    }
    EXPECT_EQ(pTip->nStakeModifierChecksum, 0x51aabf97);
}

TEST(StakeModifier, IsNewOnceAMinute)
{
    SelectNetworkParams(NET_MAIN);
    CTestStakeTree tree;
    CBlockIndex* pindex = tree.AddAfter(tree.AddAfter(nullptr, 0), 20);
    ASSERT_EQ(pindex->nTime % 60, 0u);
    std::string strGenerated;
    // The blocks come 20, 40, 60 and 80 seconds after the start, and so on. The one at 80 is the
    // first whose parent, at 60, lies in a new minute; the next is the one at 140.
    for (int i = 0; i < 8; ++i) {
        const uint64_t nBefore = pindex->nStakeModifierValue;
        pindex = tree.AddAfter(pindex, 20);
        const bool fGenerated = pindex->nStakeFlags & STAKE_FLAG_MODIFIER_GENERATED;
        EXPECT_TRUE(fGenerated || pindex->nStakeModifierValue == nBefore);
        strGenerated += fGenerated ? '1' : '0';
    }
    EXPECT_EQ(strGenerated, "00010010"); // when the parent is the first block of a minute
}

TEST(StakeModifier, LogDrawsWhichBlocksWereSelected)
{
    SelectNetworkParams(NET_MAIN);
    const CTestDataDirectory directory;
    SetArg("-printstakemodifier", "1");
    CTestStakeTree tree;
    CBlockIndex* pindex = tree.AddAfter(tree.AddAfter(nullptr, 0), 100, false);
    // The second of these makes its modifier from the blocks at heights 0 to 2. They are fewer
    // than 64, so each is selected.
    tree.AddChainAfter(pindex, 2, 100);
    // The options are global, and later tests would log as well.
    argMap.erase("-printstakemodifier");

    std::string log;
    ASSERT_TRUE(ReadWholeFile(directory / "debug.log", log));
    EXPECT_NE(log.find("ComputeNextStakeModifier: selection height [0, 2] map WWS\n"), std::string::npos) << log;
}
