/*
 * Checks the rounding, the clamping and the text of fee rates, with cases at the edges where
 * integer division reaches zero or the result leaves 64 bits.
 */
#include "chaindata/fee_rate.h"

#include <gtest/gtest.h>

#include <limits>

TEST(FeeRate, ComesFromWhatWasPaid)
{
    // 1 * 1000 / 1001 rounds down to 0, while 1 * 1000 / 999 gives 1; -3000 / 2000 is cut towards
    // zero, to -1.
    EXPECT_EQ(CFeePerKilobyte(1, 1001), CFeePerKilobyte(0));
    EXPECT_EQ(CFeePerKilobyte(1, 999), CFeePerKilobyte(1));
    EXPECT_EQ(CFeePerKilobyte(-3, 2000), CFeePerKilobyte(-1));
    EXPECT_EQ(CFeePerKilobyte(5, 0), CFeePerKilobyte(0));
}

TEST(FeeRate, NeverMakesAPositiveFeeVanishOrWrap)
{
    const CAmount nMax = std::numeric_limits<CAmount>::max();
    const struct
    {
        CAmount nRate;
        size_t nSize;
        CAmount nFee;
    } cases[] = {{1000, 250, 250},
                 {1000, 0, 1000},
                 {1000, 1, 1},
                 {999, 1, 999},
                 {0, 5000, 0},
                 {-1000, 2500, -2500},
                 {1'000'000'000'000'000'000, 100'000, nMax}};
    // The last case comes to 10^20, more than 64 bits hold, so the largest amount is expected.
    for (const auto& [nRate, nSize, nFee] : cases)
        EXPECT_EQ(CFeePerKilobyte(nRate).FeeFor(nSize), nFee) << nRate << " " << nSize;
}

TEST(FeeRate, ReadsAsText)
{
    EXPECT_EQ(CFeePerKilobyte(1000).ToText(), "0.00001000 VRX/kB");
    EXPECT_EQ(CFeePerKilobyte(150'000'000).ToText(), "1.50000000 VRX/kB");
}
