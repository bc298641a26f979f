#pragma once

#include <sys/syscall.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <ctime>

// The system's clock as somebody has set it: for the program that includes this, it is so many seconds ahead.
inline std::atomic<int> nClockMovedSeconds = 0;
// So long has the computer slept, for this program.
inline std::atomic<int> nSleptSeconds = 0;

extern "C" [[gnu::used]] inline int clock_gettime(clockid_t clock, timespec* time) noexcept
{
    const auto nResult = static_cast<int>(syscall(SYS_clock_gettime, clock, time));
    if (clock == CLOCK_REALTIME)
        time->tv_sec += nClockMovedSeconds;
    if (clock == CLOCK_REALTIME || clock == CLOCK_BOOTTIME)
        time->tv_sec += nSleptSeconds;
    return nResult;
}

// False when the system's library asks the clock in another way.
inline bool CanMoveClock()
{
    const int nBefore = nClockMovedSeconds.exchange(1'000'000);
    timespec real;
    syscall(SYS_clock_gettime, CLOCK_REALTIME, &real);
    const bool fMoved =
        std::chrono::system_clock::now().time_since_epoch() > std::chrono::seconds(real.tv_sec + 500'000);
    nClockMovedSeconds = nBefore;
    return fMoved;
}
