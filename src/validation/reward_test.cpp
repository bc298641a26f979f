/*
 * Checks rewards, shares, fees and budgets at the heights where they change, on the network that
 * each case selects. The money test adds up the rewards of a whole chain, feeding each total into
 * the next call; the last test does the same for budgets with a small tree of index entries, whose
 * money totals it sets by hand.
 */
#include "chaindata/chain_params.h"
#include "support/block_tree.h"
#include "validation/reward.h"

#include <gtest/gtest.h>

#include <map>

TEST(Reward, MoneyGrowsToItsLimit)
{
    SelectNetworkParams(NET_MAIN);
    // 200 mined blocks of 25'000 make 5'000'000 coins, then 4'801 blocks of 1 coin lead to height
    // 5'001. After height 3'150'001 there are 1'227'725 coins to come, which is 982'180 rewards of
    // 1.25, so the last falls on 4'132'181.
    const std::map<int, CAmount> expectedCoins{
        {200, 5'000'000}, {201, 5'000'001}, {5'001, 5'004'801}, {5'002, 5'004'807}, {4'132'181, 19'402'526}};
    CAmount nMoneyTotal = 0;
    int nLastToCreate = 0;
    for (int nHeight = 1; nHeight < 4'200'000; ++nHeight) {
        // The reward goes by the parent's height, hence one less.
        const CAmount nReward = GetBlockRewardAt(nHeight - 1, nMoneyTotal);
        nMoneyTotal += nReward;
        if (nReward > 0)
            nLastToCreate = nHeight;
        if (const auto it = expectedCoins.find(nHeight); it != expectedCoins.end()) {
            EXPECT_EQ(nMoneyTotal, it->second * UNITS_PER_COIN) << "at height " << nHeight;
        }
    }
    EXPECT_EQ(nLastToCreate, 4'132'181);
    EXPECT_EQ(nMoneyTotal, Params().GetMaxMoney());
}

TEST(Reward, OnlyMiningOnTheTestNetworkPassesTheLimit)
{
    struct
    {
        NetworkId network;
        int nHeight;
        // Negative when more money exists than the limit allows.
        CAmount nStillToCome;
        CAmount nExpected;
    } cases[] = {
        {NET_TESTNET, 199, -1, 5'000 * UNITS_PER_COIN},
        {NET_TESTNET, 200, -1, 0},
        {NET_MAIN, 199, 30'000 * UNITS_PER_COIN, 25'000 * UNITS_PER_COIN},
        {NET_MAIN, 199, 3, 3},
        {NET_MAIN, 199, -1, 0},
        {NET_MAIN, 6'000, 0, 0},
    };
    for (const auto& [network, nHeight, nStillToCome, nExpected] : cases) {
        SelectNetworkParams(network);
        EXPECT_EQ(GetBlockRewardAt(nHeight, Params().GetMaxMoney() - nStillToCome), nExpected) << nHeight;
    }
}

TEST(Reward, MasternodesGetWhole85Percent)
{
    SelectNetworkParams(NET_MAIN);
    EXPECT_EQ(GetMasternodeShare(199, 25'000 * UNITS_PER_COIN), 0);
    // One parent height in each reward band. No money exists yet in these calls, so the limit cuts
    // nothing.
    for (const int nHeight : {200, 5'001, 25'001, 100'001, 1'050'001, 2'100'001, 3'150'001}) {
        const CAmount nReward = GetBlockRewardAt(nHeight, 0);
        EXPECT_EQ(GetMasternodeShare(nHeight, nReward), nReward / 100 * 85) << nHeight;
    }
}

TEST(Reward, StakersOfTheMainNetworkEarnFeesFromAHeightOn)
{
    SelectNetworkParams(NET_MAIN);
    EXPECT_FALSE(DoStakersEarnFees(259'999));
    EXPECT_TRUE(DoStakersEarnFees(260'000));
    SelectNetworkParams(NET_TESTNET);
    EXPECT_TRUE(DoStakersEarnFees(200));
}

TEST(Reward, AmountsEndAtAllMoney)
{
    SelectNetworkParams(NET_MAIN);
    EXPECT_TRUE(IsAmountInRange(0));
    EXPECT_TRUE(IsAmountInRange(Params().GetMaxMoney()));
    EXPECT_FALSE(IsAmountInRange(-1));
    EXPECT_FALSE(IsAmountInRange(Params().GetMaxMoney() + 1));
}

TEST(Reward, BudgetsHaveALimitForEachCycle)
{
    // Both ends of each band. The test network pays from height 0, as its fixed budget does not
    // ask for the height.
    const struct
    {
        NetworkId network;
        int nStart;
        CAmount nCoins;
    } cases[] = {
        {NET_MAIN, 0, 0},           {NET_MAIN, 200, 0},          {NET_MAIN, 201, 4'536},    {NET_MAIN, 5'000, 4'536},
        {NET_MAIN, 5'001, 136'080}, {NET_MAIN, 25'000, 136'080}, {NET_MAIN, 25'001, 6'480}, {NET_MAIN, 100'000, 6'480},
        {NET_MAIN, 100'001, 2'160}, {NET_REGTEST, 288, 4'536},   {NET_TESTNET, 0, 7'300},
    };
    for (const auto& [network, nStart, nCoins] : cases) {
        SelectNetworkParams(network);
        EXPECT_EQ(GetCycleBudgetLimit(nStart), nCoins * UNITS_PER_COIN) << nStart;
        EXPECT_EQ(GetBudgetCycleBlocks(), network == NET_MAIN ? 43'200 : 144);
    }
}

// A cycle begins at height 288.
TEST(Reward, BudgetsPayOnceWhatTheyMay)
{
    SelectNetworkParams(NET_REGTEST);
    constexpr CAmount kLimit = 4'536 * UNITS_PER_COIN, kReward = UNITS_PER_COIN;
    CTestBlockTree tree;
    CBlockIndex* pindex = tree.AddChain(nullptr, 287); // up to height 286
    pindex->nMoneyTotal = 1'000 * UNITS_PER_COIN;
    // Adds a block that creates so much, and tells what is left for the block after it.
    const auto add = [&](CAmount nCreated) {
        pindex = tree.Add(pindex, CBlockIndex());
        pindex->nMoneyTotal = pindex->pprev->nMoneyTotal + nCreated;
        return GetBudgetLeft(*pindex);
    };
    // The next block is 287, at offset 143 of the cycle before.
    EXPECT_EQ(GetBudgetLeft(*pindex), 0);
    EXPECT_EQ(add(kReward + 9), kLimit) << "what came before the cycle does not count";
    EXPECT_EQ(add(kReward), kLimit);
    EXPECT_EQ(add(kReward + 5), kLimit - 5);
    EXPECT_EQ(add(kReward - 3), kLimit - 5) << "a reward that nobody took is lost";
    // The limit less 5 was left, and this block takes the limit less 7 beyond its reward.
    EXPECT_EQ(add(kReward + kLimit - 7), 2);
    EXPECT_EQ(add(kReward + 2), 0);
    while (pindex->nHeight < 430)
        EXPECT_EQ(add(kReward), 0) << pindex->nHeight;
    // Block 431 is followed by 432 = 3 * 144, where a new cycle brings the full limit. The last
    // block added here is 530, and 531 is at offset 99, the last that may pay.
    while (pindex->nHeight < 530)
        EXPECT_EQ(add(kReward), kLimit) << pindex->nHeight;
    EXPECT_EQ(add(kReward), 0) << "a cycle pays in its first hundred blocks";
}
