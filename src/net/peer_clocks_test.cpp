/*
 * Checks how the samples of many peers become one correction of the network's time, and what
 * undoes it. The fixture owns a CPeerClocks and counts the warnings it shows; the tests feed it
 * offsets and read the result from GetPeerTimeOffset. That offset, the mock time and the warning
 * text outlive a fixture, so its destructor resets them for the next test.
 */
#include "foundation/clock.h"
#include "foundation/settings.h"
#include "foundation/ui_signals.h"
#include "net/peer_clocks.h"
#include "support/moved_clock.h"

#include <gtest/gtest.h>

#include <limits>

namespace {

class PeerClocks : public testing::Test
{
protected:
    PeerClocks()
    {
        connection =
            nodeUISignals.ShowMessageBox.connect([this](const std::string&, const std::string&, uint32_t nStyle) {
                EXPECT_EQ(nStyle & MSG_MODAL, 0U);
                ++nWarnings;
                return true;
            });
    }
    ~PeerClocks()
    {
        SetMockTime(0);
        SetPeerTimeOffset(0);
        SetWarningText("");
    }

    // The offset of the network's time after these samples.
    int64_t After(std::initializer_list<int64_t> offsets)
    {
        // A new address for each sample, also across calls, since a repeated one would be ignored.
        for (const int64_t nOffset : offsets)
            clocks.AddPeerTimeSample(CNetworkAddress("1.0.0." + std::to_string(++nPeers)), nOffset);
        return GetPeerTimeOffset();
    }

    CPeerClocks clocks;
    int nPeers = 0;
    int nWarnings = 0;
    // Declared last and so destroyed first: the slot is gone before the counter that it raises.
    boost::signals2::scoped_connection connection;
};

TEST_F(PeerClocks, CorrectTheTimeByTheirMedian)
{
    // With our own 0 these make four samples, and below five nothing is corrected.
    EXPECT_EQ(After({100, 100, 100}), 0);
    EXPECT_EQ(After({90}), 100); // 0 90 100 100 100
    EXPECT_EQ(After({10}), 100) << "only with an odd number";
    // Now 0 10 10 90 100 100 100, with 90 in the middle.
    EXPECT_EQ(After({10}), 90);
    for (int i = 0; i < 10; ++i)
        clocks.AddPeerTimeSample(CNetworkAddress("1.0.0.1"), 4000);
    EXPECT_EQ(GetPeerTimeOffset(), 90) << "each address counts once";
}

TEST_F(PeerClocks, AreNotBelievedWhenFarAway)
{
    EXPECT_EQ(After({4199, 4199, 4199, 4199}), 4199);
    // Thirteen samples now: -299, 0, four of 4199 and seven of 4200. The seventh, 4200, is the
    // median and just reaches the limit of 70 * 60.
    EXPECT_EQ(After({-299, 4200, 4200, 4200, 4200, 4200, 4200, 4200}), 0);
    EXPECT_EQ(nWarnings, 0) << "one clock agrees with ours";
}

TEST_F(PeerClocks, WarnTheUserOnce)
{
    constexpr int64_t nMost = std::numeric_limits<int64_t>::max();
    // Both extremes are cut to 2^40 either way, as the absolute value of the least int64_t would
    // overflow. Our own 0 does not count as a clock that agrees.
    EXPECT_EQ(After({nMost, nMost, nMost, std::numeric_limits<int64_t>::min()}), 0);
    EXPECT_EQ(nWarnings, 1);
    EXPECT_NE(GetWarningText(), "");
    After({5000, 5000, 5000, 5000});
    EXPECT_EQ(nWarnings, 1);
}

// Many a clock is an hour wrong when the computer starts, and right a minute later. What was right for the wrong one
// would keep the node an hour behind the network until its next start.
TEST_F(PeerClocks, SayWhatTheySaidUntilTheClockIsSet)
{
    if (!CanMoveClock())
        GTEST_SKIP();
    struct
    {
        const char* pszWhat;
        int64_t nOffset;
        int nSlept, nMoved;
        int64_t nOffsetAfter;
    } const cases[] = {
        {"a nap", 600, 61, 0, 600},
        {"a night", 600, 40'000, 0, 600},
        {"a small step", 30, 0, 30, 30},
        {"a fast clock that was set right", -3600, 0, -3600, 0},
        {"the same in its sleep", -3600, 600, -3600, 0},
        {"a virtual machine that stood still, and was set right", 0, 0, 600, 0},
    };
    for (const auto& [pszWhat, nOffset, nSlept, nMoved, nOffsetAfter] : cases) {
        SCOPED_TRACE(pszWhat);
        CPeerClocks heard;
        const auto Hear = [&](int nFirst, int nCount, int64_t nSaid) {
            for (int i = nFirst; i < nFirst + nCount; ++i)
                heard.AddPeerTimeSample(CNetworkAddress("1.0.0." + std::to_string(i)), nSaid);
            return GetPeerTimeOffset();
        };
        EXPECT_EQ(Hear(0, 8, nOffset), nOffset);
        // Added, not assigned: `heard` took the clock as the case before left it, and only the
        // difference from there counts.
        nSleptSeconds += nSlept;
        nClockMovedSeconds += nMoved;
        heard.FollowOurClock();
        EXPECT_EQ(GetPeerTimeOffset(), nOffsetAfter);
        EXPECT_EQ(Hear(0, 8, 1000), nOffsetAfter) << "the same ones";
        // Four of -3900 against nine older samples: the seventh of thirteen is still an old one.
        // Had the old ones been dropped when the clock was set, the strangers would shift the time
        // by 65 minutes.
        EXPECT_EQ(Hear(8, 4, -3900), nOffsetAfter) << "strangers with wrong clocks";
    }
    nSleptSeconds = nClockMovedSeconds = 0;
}

TEST_F(PeerClocks, EndTheirWarningWhenTheClockIsSet)
{
    After({5000, 5000, 5000, 5000});
    EXPECT_NE(GetWarningText(), "");
    SetMockTime(GetTime() + 5000);
    clocks.FollowOurClock();
    EXPECT_EQ(GetWarningText(), "") << "he has followed it";
}

TEST_F(PeerClocks, StopTeachingAfter200Samples)
{
    // With our own 0 these fill all 200 places, so the three that follow are not taken.
    for (int i = 0; i < 199; ++i)
        After({50});
    EXPECT_EQ(After({1000, 1000, 1000}), 50);
    // If they counted, these 400 would outvote the first 200.
    for (int i = 0; i < 400; ++i)
        clocks.AddPeerTimeSample(CNetworkAddress("2.0." + std::to_string(i / 250) + "." + std::to_string(i % 250)),
                                 1000);
    EXPECT_EQ(GetPeerTimeOffset(), 50);
}

} // namespace
