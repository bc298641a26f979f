/*
 * Plays rounds of one second on an invented clock and checks when the measured wait grows,
 * restarts or stands still.
 */
#include "messages/owed_blocks.h"

#include <gtest/gtest.h>

TEST(OwedBlocks, MeasuresHowLongNoneHasCome)
{
    constexpr int64_t kSecond = 1'000'000;
    COwedBlocks owed;
    int64_t nNow = 1'000'000 * kSecond;
    const auto WaitAfter = [&](int nSeconds) {
        for (; nSeconds > 0; --nSeconds)
            owed.MeasureWait(nNow += kSecond);
        return owed.MeasureWait(nNow) / kSecond;
    };
    EXPECT_EQ(WaitAfter(100), 0);

    owed.Add(uint256(1));
    EXPECT_EQ(WaitAfter(20), 20);
    owed.Add(uint256(2)); // who names more gains no time
    EXPECT_EQ(WaitAfter(20), 40);
    owed.Erase(uint256(3)); // nor who sends what nobody wanted
    EXPECT_EQ(WaitAfter(1), 41);
    owed.Erase(uint256(1));
    EXPECT_EQ(WaitAfter(5), 5);

    nNow += 3600 * kSecond; // a rescan
    // This round lasts 3601 seconds but counts for 10 at most.
    EXPECT_EQ(WaitAfter(1), 5 + 10);
    // A time before the last one makes a round of zero and does not turn the clock back.
    EXPECT_EQ(owed.MeasureWait(nNow - 100 * kSecond) / kSecond, 5 + 10);
    EXPECT_EQ(WaitAfter(1), 5 + 11);
    owed.Erase(uint256(2));
    EXPECT_EQ(WaitAfter(100), 0);
}
