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

using Lock = boost::unique_lock<boost::mutex>;
using std::chrono::milliseconds;

// Due when either clock says so: the system's goes on while the computer sleeps, but somebody may set it back.
struct Timer
{
    std::chrono::system_clock::time_point due;
    std::chrono::steady_clock::time_point dueEvenly;
    std::function<void()> function;

    milliseconds TimeLeft() const
    {
        return std::min(std::chrono::ceil<milliseconds>(due - std::chrono::system_clock::now()),
                        std::chrono::ceil<milliseconds>(dueEvenly - std::chrono::steady_clock::now()));
    }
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
    constexpr milliseconds longestWait(1'000); // which does not end earlier when the computer has slept
    Lock lock(mutexTimers);
    while (fTimersRun) {
        const auto next =
            std::ranges::min_element(rpcTimers, {}, [](const auto& entry) { return entry.second.TimeLeft(); });
        if (next == rpcTimers.end()) {
            timersChanged.wait(lock);
            continue;
        }
        const milliseconds wait = std::min(next->second.TimeLeft(), longestWait);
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
    const std::chrono::seconds wait(std::clamp<int64_t>(nSeconds, 0, nMaxSeconds));
    const Lock lock(mutexTimers);
    if (!fTimersRun)
        return;
    rpcTimers[name] = {std::chrono::system_clock::now() + wait, std::chrono::steady_clock::now() + wait,
                       std::move(function)};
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
