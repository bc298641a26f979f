#include "foundation/random.h"
#include "wallet/coin_selection.h"

#include <gtest/gtest.h>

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
             Case{{kCoin, 2 * kCoin, 5 * kCoin, 3 * kCoin}, 5 * kCoin, 5 * kCoin},
             Case{{kCoin, 2 * kCoin, 3 * kCoin}, 5 * kCoin, 5 * kCoin},
             Case{{kCoin, kCoin, 10 * kCoin}, 5 * kCoin, 10 * kCoin},
             Case{{kCoin, 2 * kCoin}, 5 * kCoin, 0},
             Case{{}, 1, 0},
         })
        EXPECT_EQ(ValueOf(c.values, SelectCoins(c.values, c.nTarget)), c.nExpected);
}

TEST(CoinSelection, AlwaysFindsEnoughWhereThereIsEnough)
{
    for (int nRound = 0; nRound < 300; ++nRound) {
        std::vector<CAmount> values(1 + RandomBelow(40));
        for (CAmount& nValue : values)
            nValue = 1 + static_cast<CAmount>(RandomBelow(uint64_t{1} << (4 + RandomBelow(36))));
        const CAmount nAll = std::accumulate(values.begin(), values.end(), CAmount{0});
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
