#include "chaindata/chain_params.h"
#include "validation/reward.h"

#include <gtest/gtest.h>

#include <map>

TEST(Reward, MoneyGrowsToItsLimit)
{
    SelectNetworkParams(NET_MAIN);
    const std::map<int, CAmount> expectedCoins{
        {200, 5'000'000}, {201, 5'000'001}, {5'001, 5'004'801}, {5'002, 5'004'807}, {4'132'181, 19'402'526}};
    CAmount nMoneyTotal = 0;
    int nLastToCreate = 0;
    for (int nHeight = 1; nHeight < 4'200'000; ++nHeight) {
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
