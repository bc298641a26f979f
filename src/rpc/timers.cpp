/*
 * Keeps named one-shot timers in a map and runs them one after another on a single thread.
 * Scheduling writes an entry and wakes that thread, which picks the earliest one afresh after
 * every wait and takes it out before running it. `fTimersRun` decides whether new timers are
 * accepted and whether the thread goes on, so what is scheduled before the start or after the stop
 * is dropped.
 */
#include "rpc/timers.h"

#include "foundation/exception_report.h"
#include "foundation/platform.h"
#include "foundation/threads.h"

#include <boost/thread/condition_variable.hpp>
#include <boost/thread/mutex.hpp>
#include <boost/thread/thread.hpp>

#include <algorithm>
#include <map>
#include <utility>

namespace {

using Lock = boost::unique_lock<boost::mutex>;

struct Timer
{
    int64_t nDueMs; // since the computer has started: it may sleep meanwhile, and somebody may set its time
    std::function<void()> function;
};

boost::mutex mutexTimers; // guards all below; not held while a timer's function runs
boost::condition_variable timersChanged;
std::map<std::string, Timer> rpcTimers;
bool fTimersRun = false;
boost::thread timerThread; // only for whoever starts and stops

void RunTimer(const std::function<void()>& function)
{
    try {
        function();
    } catch (const std::exception& e) {
        // A failing function must not end the thread, on which the other timers depend.
        ReportExceptionContinue(&e, "rpctimer");
    }
}

void RunDueTimers()
{
    constexpr int64_t kLongestWaitMs = 1'000; // which does not end earlier when the computer has slept
    Lock lock(mutexTimers);
    while (fTimersRun) {
        const auto next =
            std::ranges::min_element(rpcTimers, {}, [](const auto& entry) { return entry.second.nDueMs; });
        if (next == rpcTimers.end()) {
            timersChanged.wait(lock);
            continue;
        }
        // Worked out anew each round: a timer due in 2,500 ms is waited for in steps of 1,000,
        // 1,000 and 500.
        const int64_t nWaitMs = std::min(next->second.nDueMs - platform::MillisSinceBoot(), kLongestWaitMs);
        if (nWaitMs > 0) {
            timersChanged.wait_for(lock, boost::chrono::milliseconds(nWaitMs));
            continue;
        }
        // Taken out while the lock is held, since the map may change once it is released. The
        // function may then schedule its own name again without losing the new entry.
        const std::function<void()> function = std::move(next->second.function);
        rpcTimers.erase(next);
        lock.unlock();
        RunTimer(function);
        lock.lock();
    }
}

} // namespace

void ScheduleRpcTimer(const std::string& name, std::function<void()> function, int64_t nSeconds)
{
    constexpr int64_t nMaxSeconds = 100'000'000;
    // Limited before the multiplication, which therefore cannot overflow; -1 becomes 0 and is due
    // at once.
    const int64_t nWaitMs = std::clamp<int64_t>(nSeconds, 0, nMaxSeconds) * 1'000;
    const Lock lock(mutexTimers);
    if (!fTimersRun)
        return;
    rpcTimers[name] = {platform::MillisSinceBoot() + nWaitMs, std::move(function)};
    timersChanged.notify_one();
}

void StartRpcTimers()
{
    const Lock lock(mutexTimers);
    if (std::exchange(fTimersRun, true))
        return;
    timerThread = boost::thread([] { RunNamedThread("rpctimer", RunDueTimers); });
}

void StopRpcTimers()
{
    {
        // Released before the join, because the thread needs the mutex to see that it should end.
        // A timer's function must not call this: the thread would wait for itself.
        const Lock lock(mutexTimers);
        fTimersRun = false;
        rpcTimers.clear();
        timersChanged.notify_one();
    }
    if (timerThread.joinable())
        timerThread.join();
}
