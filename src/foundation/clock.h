#pragma once

#include <cstdint>
#include <string>

// Seconds since 1970. Regression tests may stop this clock, and only this one.
int64_t GetTime();
// 0 sets the clock going again.
void SetMockTime(int64_t nSeconds);

// The time that the network agrees on: GetTime with the correction that the clocks of the peers suggest, in seconds. It
// is 0 until the network layer sets it.
int64_t GetNetworkAdjustedTime();
int64_t GetPeerTimeOffset();
void SetPeerTimeOffset(int64_t nSeconds);

// To measure how long something takes or to wait for, in milliseconds and microseconds: begins at the system's time,
// and then goes on evenly when somebody sets that.
int64_t GetTimeMs();
int64_t GetTimeUs();

// An interruption point: throws boost::thread_interrupted when the thread is asked to stop.
void SleepMillis(int64_t nMilliseconds);

// "1d 02h:03m:04s", without the leading parts that are zero.
std::string FormatDurationDHMS(int64_t nSeconds);

// UTC, with the letters of strftime and English names. At most 255 characters: a longer text, or a year that no
// calendar holds, gives "".
std::string FormatDateTime(const char* format, int64_t nSeconds);
