#pragma once

#include "foundation/clock.h"
#include "validation/main_lock.h"

#include <algorithm>
#include <atomic>
#include <thread>

// Tells how long everybody else has waited for the lock of the chain at most.
class CLockWatch
{
public:
    CLockWatch() : thread([this] { Run(); }) {}
    double Stop()
    {
        fStop = true;
        thread.join();
        return dLongestMs;
    }

private:
    void Run()
    {
        while (!fStop) {
            const int64_t nStart = GetTimeUs();
            LOCK(cs_main);
            dLongestMs = std::max(dLongestMs, static_cast<double>(GetTimeUs() - nStart) / 1000);
        }
    }

    std::atomic<bool> fStop = false;
    double dLongestMs = 0;
    std::thread thread;
};
