/*
 * Checks SelectCoins mostly by the sums it reaches, since different coins may serve equally well.
 * After a few fixed cases, BestSum states the rule by trying every subset through LeastSum, and
 * thousands of short random lists must agree with it. Lists too long for that are tested for
 * weaker promises: enough value, not too many coins, no coin taken twice, and nothing at all when
 * the coins are too little.
 */
#include "foundation/random.h"
#include "wallet/coin_selection.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <limits>
#include <numeric>
#include <set>

namespace {

CAmount ValueOf(const std::vector<CAmount>& values, const std::vector<size_t>& chosen)
{
    CAmount nTotal = 0;
    for (const size_t i : chosen)
        nTotal += values[i];
    return nTotal;
}

TEST(CoinSelection, PrefersWhatLeavesNoChange)
{
    constexpr CAmount kCoin = UNITS_PER_COIN;
    struct Case
    {
        std::vector<CAmount> values;
        CAmount nTarget;
        CAmount nExpected;
    };
    for (const Case& c : {
             // The sums expected are the one exact coin, then 2 + 3, then the 10 because 1 + 1
             // falls short, and 0 where the coins are too little or there are none.
             Case{{kCoin, 2 * kCoin, 5 * kCoin, 3 * kCoin}, 5 * kCoin, 5 * kCoin},
             Case{{kCoin, 2 * kCoin, 3 * kCoin}, 5 * kCoin, 5 * kCoin},
             Case{{kCoin, kCoin, 10 * kCoin}, 5 * kCoin, 10 * kCoin},
             Case{{kCoin, 2 * kCoin}, 5 * kCoin, 0},
             Case{{}, 1, 0},
         })
        EXPECT_EQ(ValueOf(c.values, SelectCoins(c.values, c.nTarget)), c.nExpected);
}

// The least sum of some of these coins that reaches the target, which all together do. Tries every choice.
CAmount LeastSum(const std::vector<CAmount>& values, CAmount nTarget)
{
    CAmount nLeast = std::numeric_limits<CAmount>::max();
    // Each bit of nChoice stands for a coin: with three coins, 5 is binary 101 and adds up the
    // first and the third. The work doubles with each coin, and the shift needs fewer than 32 of
    // them.
    for (uint32_t nChoice = 0; nChoice < 1U << values.size(); ++nChoice) {
        CAmount nSum = 0;
        for (size_t i = 0; i < values.size(); ++i)
            nSum += nChoice >> i & 1 ? values[i] : 0;
        if (nSum >= nTarget)
            nLeast = std::min(nLeast, nSum);
    }
    return nLeast;
}

// What the coins for a payment must be worth, by the rule alone.
CAmount BestSum(const std::vector<CAmount>& values, CAmount nTarget)
{
    constexpr CAmount kNone = std::numeric_limits<CAmount>::max();
    if (std::ranges::count(values, nTarget))
        return nTarget;
    std::vector<CAmount> small;
    CAmount nLarger = kNone;
    for (const CAmount nValue : values)
        if (nValue < nTarget + MIN_CHANGE)
            small.push_back(nValue);
        else
            nLarger = std::min(nLarger, nValue);
    const CAmount nSmall = std::accumulate(small.begin(), small.end(), CAmount{0});
    if (nSmall < nTarget)
        return nLarger == kNone ? 0 : nLarger;
    const CAmount nLeast = LeastSum(small, nTarget);
    if (nLeast == nTarget)
        return nTarget;
    if (nSmall < nTarget + MIN_CHANGE) // there will be next to no change, unless a larger coin pays
        return nLarger == kNone ? nLeast : nLarger;
    // The small coins reach the raised target here, so LeastSum has an answer.
    return std::min(nLarger, LeastSum(small, nTarget + MIN_CHANGE));
}

TEST(CoinSelection, FindsTheBestSum)
{
    for (int nRound = 0; nRound < 5'000; ++nRound) {
        // Five coins have 32 subsets, so the 1,000 random tries of SearchBestSubset all but surely
        // meet the best one, and equality can be asked for.
        std::vector<CAmount> values(1 + RandomBelow(5));
        // One unit to either side of a multiple of MIN_CHANGE, such as 2,999,999 or 3,000,001,
        // puts sums right at the limits of the rule.
        for (CAmount& nValue : values) // often just about the least change apart
            nValue = MIN_CHANGE * (1 + RandomIntBelow(12)) + RandomIntBelow(3) - 1;
        const CAmount nTarget = MIN_CHANGE * (1 + RandomIntBelow(25)) + RandomIntBelow(3) - 1;
        ASSERT_EQ(ValueOf(values, SelectCoins(values, nTarget)), BestSum(values, nTarget))
            << nTarget << " of " << testing::PrintToString(values);
    }
}

TEST(CoinSelection, PaysWithFewOfVeryManyCoins)
{
    std::vector<CAmount> values;
    for (CAmount n = 1; n <= 5'000; ++n)
        values.push_back(n * UNITS_PER_COIN);
    // For 2 coins this is 2 * 9,999 / 2 = 9,999, which is 5,000 + 4,999.
    const auto sumOfLargest = [](CAmount n) { return n * (10'001 - n) / 2 * UNITS_PER_COIN; };
    for (const CAmount nCoins : {2, 300, 600, 1'000}) {
        // Half a coin less than the largest nCoins together, so no smaller number of coins can
        // reach it.
        const CAmount nTarget = sumOfLargest(nCoins) - UNITS_PER_COIN / 2;
        const std::vector<size_t> chosen = SelectCoins(values, nTarget);
        EXPECT_GE(ValueOf(values, chosen), nTarget);
        EXPECT_LE(chosen.size(), std::max<size_t>(static_cast<size_t>(nCoins), 500));
    }
    // All 5,000 coins would be enough, but only the 1,000 largest are looked at, and they are one
    // unit short.
    EXPECT_TRUE(SelectCoins(values, sumOfLargest(1'000) + 1).empty()) << "so many have no room in a payment";
    values.push_back(sumOfLargest(1'000));
    EXPECT_EQ(SelectCoins(values, sumOfLargest(600)), std::vector<size_t>{5'000}) << "one in place of 600";
}

TEST(CoinSelection, AlwaysFindsEnoughWhereThereIsEnough)
{
    for (int nRound = 0; nRound < 300; ++nRound) {
        std::vector<CAmount> values(1 + RandomBelow(40));
        for (CAmount& nValue : values)
            nValue = 1 + static_cast<CAmount>(RandomBelow(uint64_t{1} << (4 + RandomBelow(36))));
        const CAmount nAll = std::accumulate(values.begin(), values.end(), CAmount{0});
        // Goes up to 1,000 units beyond all the coins, so that a target may also be out of reach.
        const CAmount nTarget = 1 + static_cast<CAmount>(RandomBelow(static_cast<uint64_t>(nAll) + 1000));
        const std::vector<size_t> chosen = SelectCoins(values, nTarget);
        EXPECT_EQ(std::set<size_t>(chosen.begin(), chosen.end()).size(), chosen.size());
        if (nTarget <= nAll)
            EXPECT_GE(ValueOf(values, chosen), nTarget);
        else
            EXPECT_TRUE(chosen.empty());
    }
}

} // namespace
