#include "foundation/clock.h"
#include "support/moved_clock.h"

#include <boost/thread/thread.hpp>
#include <gtest/gtest.h>

TEST(Clock, StopsOnlyGetTimeWhenMocked)
{
    SetMockTime(1'500'000'000);
    EXPECT_EQ(GetTime(), 1'500'000'000);
    EXPECT_GT(GetTimeMs(), 1'600'000'000'000);
    EXPECT_GT(GetTimeUs(), 1'600'000'000'000'000);
    SetMockTime(0);
    EXPECT_NEAR(static_cast<double>(GetTime()), static_cast<double>(GetTimeMs() / 1000), 2);
}

// Else whoever waits for a time to come would wait for hours.
TEST(Clock, MeasuresOnWhenSomebodySetsIt)
{
    if (!CanMoveClock())
        GTEST_SKIP();
    const int64_t nStartMs = GetTimeMs(), nStartUs = GetTimeUs();
    nClockMovedSeconds = -3'600;
    const int64_t nMs = GetTimeMs(), nUs = GetTimeUs();
    nClockMovedSeconds = 0;
    EXPECT_GE(nMs, nStartMs);
    EXPECT_GE(nUs, nStartUs);
}

TEST(Clock, CorrectsTheTimeOfTheNetworkAlone)
{
    SetMockTime(1'500'000'000);
    EXPECT_EQ(GetNetworkAdjustedTime(), 1'500'000'000);
    SetPeerTimeOffset(-70);
    EXPECT_EQ(GetNetworkAdjustedTime(), 1'499'999'930);
    EXPECT_EQ(GetTime(), 1'500'000'000);
    SetPeerTimeOffset(0);
    SetMockTime(0);
}

TEST(Clock, SleepEndsWhenTheThreadIsAskedToStop)
{
    SleepMillis(0);
    SleepMillis(-5);
    const int64_t nStart = GetTimeMs();
    SleepMillis(20);
    EXPECT_GE(GetTimeMs() - nStart, 19);

    bool fInterrupted = false;
    boost::thread sleeper([&] {
        try {
            SleepMillis(600'000);
        } catch (const boost::thread_interrupted&) {
            fInterrupted = true;
        }
    });
    sleeper.interrupt();
    sleeper.join();
    EXPECT_TRUE(fInterrupted);
}

TEST(Clock, PrintsDurationsWithoutLeadingZeroParts)
{
    EXPECT_EQ(FormatDurationDHMS(0), "00m:00s");
    EXPECT_EQ(FormatDurationDHMS(59), "00m:59s");
    EXPECT_EQ(FormatDurationDHMS(3600), "01h:00m:00s");
    EXPECT_EQ(FormatDurationDHMS(90061), "1d 01h:01m:01s");
}

TEST(Clock, PrintsTimesInUtcAndEnglish)
{
    EXPECT_EQ(FormatDateTime("%Y-%m-%d %H:%M:%S", 0), "1970-01-01 00:00:00");
    EXPECT_EQ(FormatDateTime("%a, %d %b %Y %H:%M:%S +0000", 86400), "Fri, 02 Jan 1970 00:00:00 +0000");
    EXPECT_EQ(FormatDateTime("%Y-%m-%dT%H:%M:%SZ", 4'294'967'295), "2106-02-07T06:28:15Z");
    EXPECT_EQ(FormatDateTime("%Y", INT64_MAX), "");
}
