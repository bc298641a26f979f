#pragma once

#include <boost/thread/thread.hpp>

#include <condition_variable>
#include <cstddef>
#include <deque>
#include <functional>
#include <mutex>

// Work that may be done a little later, one task after the other as they were handed in. As long as many come, a thread
// does them meanwhile. The last few are left to whoever waits for them: to wake a thread takes as long. Any thread may
// call. No interruption points.
class CBackgroundWork
{
public:
    // An exception ends the process.
    using Task = std::function<void()>;

    // The name of the thread, "varnex-NAME".
    explicit CBackgroundWork(const char* pszThreadIn) : pszThread(pszThreadIn) {}
    // Does what is left.
    ~CBackgroundWork();
    CBackgroundWork(const CBackgroundWork&) = delete;

    // Does the first ones itself when too many wait, since they hold memory.
    void Add(Task task);
    // Returns when everything that was added before is done.
    void Finish();

private:
    static constexpr size_t kWorthWaking = 8;
    static constexpr size_t kMaxWaiting = 32;

    void DoUntilLeft(std::unique_lock<std::mutex>& lock, size_t nLeft);
    void Serve();

    const char* const pszThread;
    std::mutex cs;
    std::condition_variable changed;
    std::deque<Task> tasks;
    bool fBusy = false; // a task runs
    bool fStopRequested = false;
    boost::thread thread; // since there was much to do for the first time
};
