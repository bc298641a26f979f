#include "rpc/timers.h"

#include "foundation/exception_report.h"
#include "foundation/threads.h"

#include <boost/thread/condition_variable.hpp>
#include <boost/thread/mutex.hpp>
#include <boost/thread/thread.hpp>

#include <algorithm>
#include <chrono>
#include <map>
#include <utility>

namespace {

// By the system's clock, so that the time while the computer sleeps counts too.
using Clock = std::chrono::system_clock;
using Lock = boost::unique_lock<boost::mutex>;

struct Timer
{
    Clock::time_point due;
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
        ReportExceptionContinue(&e, "rpctimer");
    }
}

void RunDueTimers()
{
    Lock lock(mutexTimers);
    while (fTimersRun) {
        const auto next = std::ranges::min_element(rpcTimers, {}, [](const auto& entry) { return entry.second.due; });
        if (next == rpcTimers.end()) {
            timersChanged.wait(lock);
            continue;
        }
        const auto wait = std::chrono::ceil<std::chrono::milliseconds>(next->second.due - Clock::now());
        if (wait.count() > 0) {
            timersChanged.wait_for(lock, boost::chrono::milliseconds(wait.count()));
            continue;
        }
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
    const auto due = Clock::now() + std::chrono::seconds(std::clamp<int64_t>(nSeconds, 0, nMaxSeconds));
    const Lock lock(mutexTimers);
    if (!fTimersRun)
        return;
    rpcTimers[name] = {due, std::move(function)};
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
        const Lock lock(mutexTimers);
        fTimersRun = false;
        rpcTimers.clear();
        timersChanged.notify_one();
    }
    if (timerThread.joinable())
        timerThread.join();
}
