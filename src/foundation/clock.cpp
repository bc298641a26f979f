#include "foundation/clock.h"

#include "foundation/format.h"

#include <boost/thread/thread.hpp>

#include <array>
#include <atomic>
#include <chrono>
#include <clocale>
#include <ctime>

namespace {

std::atomic<int64_t> nMockSeconds = 0;
std::atomic<int64_t> nPeerOffsetSeconds = 0;

template<typename Unit>
int64_t SystemTimeIn()
{
    return std::chrono::duration_cast<Unit>(std::chrono::system_clock::now().time_since_epoch()).count();
}

} // namespace

int64_t GetTime()
{
    const int64_t nMocked = nMockSeconds;
    return nMocked != 0 ? nMocked : SystemTimeIn<std::chrono::seconds>();
}

void SetMockTime(int64_t nSeconds)
{
    nMockSeconds = nSeconds;
}

int64_t GetNetworkAdjustedTime()
{
    return GetTime() + nPeerOffsetSeconds;
}

int64_t GetPeerTimeOffset()
{
    return nPeerOffsetSeconds;
}

void SetPeerTimeOffset(int64_t nSeconds)
{
    nPeerOffsetSeconds = nSeconds;
}

int64_t GetTimeMs()
{
    return GetTimeUs() / 1000;
}

int64_t GetTimeUs()
{
    const auto steady = [] {
        return std::chrono::duration_cast<std::chrono::microseconds>(
                   std::chrono::steady_clock::now().time_since_epoch())
            .count();
    };
    static const int64_t nOffset = SystemTimeIn<std::chrono::microseconds>() - steady();
    return steady() + nOffset;
}

void SleepMillis(int64_t nMilliseconds)
{
    // Measured on the steady clock: setting the system's clock back must not make threads oversleep.
    if (nMilliseconds > 0)
        boost::this_thread::sleep_for(boost::chrono::milliseconds(nMilliseconds));
}

std::string FormatDurationDHMS(int64_t nSeconds)
{
    const int64_t nDays = nSeconds / 86400;
    const int64_t nHours = nSeconds / 3600 % 24;
    const int64_t nMinutes = nSeconds / 60 % 60;
    nSeconds %= 60;
    if (nDays != 0)
        return FormatString("%dd %02dh:%02dm:%02ds", nDays, nHours, nMinutes, nSeconds);
    if (nHours != 0)
        return FormatString("%02dh:%02dm:%02ds", nHours, nMinutes, nSeconds);
    return FormatString("%02dm:%02ds", nMinutes, nSeconds);
}

std::string FormatDateTime(const char* format, int64_t nSeconds)
{
    static const locale_t classicLocale = newlocale(LC_ALL_MASK, "C", locale_t{});
    const time_t time = nSeconds;
    tm calendar;
    if (!gmtime_r(&time, &calendar))
        return {};
    std::array<char, 256> text;
    return std::string(text.data(), strftime_l(text.data(), text.size(), format, &calendar, classicLocale));
}
