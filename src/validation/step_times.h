#pragma once

#include "foundation/clock.h"
#include "foundation/log.h"

#include <cstdint>
#include <utility>

class CStopwatch
{
public:
    // The microseconds since the last lap, or since it began to run.
    int64_t Lap()
    {
        const int64_t nNow = GetTimeUs();
        return nNow - std::exchange(nStart, nNow);
    }

private:
    int64_t nStart = GetTimeUs();
};

// How long one step of the work on blocks takes, each time and in all, for the log category "bench". Under cs_main.
class CStepTimes
{
public:
    explicit CStepTimes(const char* pszStepIn) : pszStep(pszStepIn) {}

    void Add(CStopwatch& watch)
    {
        const int64_t nMicros = watch.Lap();
        nTotalMicros += nMicros;
        LogFormatCategory("bench", "%s: %.2fms [%.2fs]\n", pszStep, nMicros * 0.001, nTotalMicros * 0.000001);
    }

private:
    const char* pszStep;
    int64_t nTotalMicros = 0;
};
