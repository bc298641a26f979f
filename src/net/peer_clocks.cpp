#include "net/peer_clocks.h"

#include "foundation/clock.h"
#include "foundation/log.h"
#include "foundation/platform.h"
#include "foundation/settings.h"
#include "foundation/translate.h"
#include "foundation/ui_signals.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace {

constexpr size_t kMinSamples = 5;
constexpr size_t kMaxSamples = 200;
constexpr int64_t kMaxCorrection = 70 * 60;
constexpr int64_t kSameTime = 5 * 60;
// More than any calendar holds, and far from the limits of the type.
constexpr int64_t kMaxSample = int64_t{1} << 40;

// How far our clock is ahead of one that nobody sets: a nap of the computer does not change this.
int64_t ClockSetting()
{
    return GetTime() - platform::MillisSinceBoot() / 1000;
}

std::string WarningOfWrongClock()
{
    return TranslateText("Warning: Please check that your computer's date and time are correct! If your clock is wrong "
                         "Varnex Core will not work properly.");
}

void WarnOfWrongClock()
{
    const std::string text = WarningOfWrongClock();
    SetWarningText(text);
    LogFormat("*** %s\n", text);
    // Not modal: strangers caused it, and whoever serves them may not wait for the user.
    nodeUISignals.ShowMessageBox(text, TranslateText("Warning"), MSG_WARNING & ~MSG_MODAL);
}

} // namespace

CPeerClocks::CPeerClocks() : nClockSetting(ClockSetting()) {}

void CPeerClocks::AddPeerTimeSample(const CNetworkAddress& address, int64_t nOffset)
{
    nOffset = std::clamp(nOffset, -kMaxSample, kMaxSample);
    bool fWarn = false;
    FollowOurClock();
    {
        LOCK(cs_nTimeOffset);
        if (vSamples.size() >= kMaxSamples || !setKnown.insert(address).second)
            return;
        vSamples.insert(std::upper_bound(vSamples.begin(), vSamples.end(), nOffset), nOffset);
        LogFormat("Added time data, samples %d, offset %+d (%+d minutes)\n", vSamples.size(), nOffset, nOffset / 60);
        if (vSamples.size() >= kMinSamples && vSamples.size() % 2 == 1)
            fWarn = UpdateOffset();
    }
    if (fWarn)
        WarnOfWrongClock();
}

void CPeerClocks::FollowOurClock()
{
    constexpr int64_t kSmallStep = 60; // the others stay right enough
    LOCK(cs_nTimeOffset);
    const int64_t nSetting = ClockSetting();
    if (std::abs(nSetting - nClockSetting) <= kSmallStep)
        return;
    nClockSetting = nSetting;
    if (vSamples.front() == 0 && vSamples.back() == 0)
        return; // they agree already
    LogFormat("Our clock was set: what peers said of it is forgotten\n");
    std::ranges::fill(vSamples, 0);
    SetPeerTimeOffset(0);
    if (std::exchange(fWarned, false) && GetWarningText() == WarningOfWrongClock())
        SetWarningText("");
}

bool CPeerClocks::UpdateOffset()
{
    bool fWarn = false;
    int64_t nMedian = vSamples[vSamples.size() / 2];
    if (std::abs(nMedian) >= kMaxCorrection) {
        nMedian = 0;
        // As long as somebody's clock agrees with ours, the others may be wrong.
        const bool fAgreed =
            std::any_of(vSamples.begin(), vSamples.end(), [](int64_t n) { return n != 0 && std::abs(n) < kSameTime; });
        fWarn = !fWarned && !fAgreed;
        fWarned |= fWarn;
    }
    SetPeerTimeOffset(nMedian);
    if (fDebugEnabled) {
        for (const int64_t n : vSamples)
            LogFormat("%+d  ", n);
        LogFormat("|  ");
    }
    LogFormat("nTimeOffset = %+d  (%+d minutes)\n", nMedian, nMedian / 60);
    return fWarn;
}
