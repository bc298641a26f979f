/*
 * Pins down how amounts are printed and read, with the limits of the 64-bit type and of the
 * accepted digits.
 */
#include "foundation/amount.h"

#include <gtest/gtest.h>

TEST(Amount, PrintsEveryUnitAndAtLeastTwoDecimals)
{
    const struct
    {
        CAmount n;
        const char* text;
    } cases[] = {
        {0, "0.00"},
        {1, "0.00000001"},
        {-1, "-0.00000001"},
        {100'000'000, "1.00"},
        {-150'000'000, "-1.50"},
        {123'456'789, "1.23456789"},
        {1'234'500'000, "12.345"},
        {10'000'000'000, "100.00"},
        {INT64_MAX, "92233720368.54775807"},
        {INT64_MIN, "-92233720368.54775808"},
    };
    for (const auto& [n, text] : cases)
        EXPECT_EQ(FormatAmount(n), text);
    // The three results run together: "+0.00000001", then "0.00" without a sign, as zero is not
    // positive, then "-0.00000001".
    EXPECT_EQ(FormatAmount(1, true) + FormatAmount(0, true) + FormatAmount(-1, true), "+0.000000010.00-0.00000001");
}

TEST(Amount, ReadsExactlyWhatWasMeant)
{
    const struct
    {
        const char* text;
        CAmount n;
    } cases[] = {
        {"1", 100'000'000},
        {" 1.5 ", 150'000'000},
        {".5", 50'000'000},
        {"1.", 100'000'000},
        {"0.00000001", 1},
        {"9999999999.99999999", 999'999'999'999'999'999},
        {"", 0},
        {" . ", 0},
    };
    for (const auto& [text, nExpected] : cases) {
        // Starts at 42 so that the cases which expect 0 prove that a value was written.
        CAmount n = 42;
        EXPECT_TRUE(ParseAmount(text, n)) << text;
        EXPECT_EQ(n, nExpected) << text;
    }
}

TEST(Amount, RefusesOtherTexts)
{
    // Among these, "0.000000001" has a ninth decimal, "12345678901" an eleventh digit of coins,
    // and "1 .5" and "1. 5" have white space inside the number.
    for (const char* text :
         {"-1", "+1", "1e8", "1,5", "1.2.3", "1 2", "1 .5", "0.000000001", "12345678901", "1.5x", "1. 5"}) {
        CAmount n = 42;
        EXPECT_FALSE(ParseAmount(text, n)) << text;
        EXPECT_EQ(n, 42) << text;
    }
}
