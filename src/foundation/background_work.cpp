#include "foundation/background_work.h"

#include "foundation/format.h"
#include "foundation/threads.h"

#include <utility>

CBackgroundWork::~CBackgroundWork()
{
    Finish();
    {
        const std::lock_guard lock(cs);
        fStopRequested = true;
    }
    changed.notify_all();
    const boost::this_thread::disable_interruption untilJoined;
    if (thread.joinable())
        thread.join();
}

void CBackgroundWork::Add(Task task)
{
    std::unique_lock lock(cs);
    DoUntilLeft(lock, kMaxWaiting - 1);
    tasks.push_back(std::move(task));
    if (tasks.size() != kWorthWaking)
        return;
    if (!thread.joinable())
        thread = boost::thread([this] { Serve(); });
    lock.unlock();
    changed.notify_all();
}

void CBackgroundWork::Finish()
{
    std::unique_lock lock(cs);
    DoUntilLeft(lock, 0);
    changed.wait(lock, [this] { return !fBusy; });
}

// Holds the lock except while a task runs.
void CBackgroundWork::DoUntilLeft(std::unique_lock<std::mutex>& lock, size_t nLeft)
{
    while (tasks.size() > nLeft) {
        if (fBusy) {
            changed.wait(lock);
            continue;
        }
        fBusy = true;
        Task task = std::move(tasks.front());
        tasks.pop_front();
        lock.unlock();
        [&task]() noexcept { task(); }();
        task = nullptr; // it may hold much
        lock.lock();
        fBusy = false;
        changed.notify_all();
    }
}

void CBackgroundWork::Serve()
{
    NameCurrentThread(FormatString("varnex-%s", pszThread).c_str());
    std::unique_lock lock(cs);
    while (!fStopRequested) {
        DoUntilLeft(lock, 0);
        changed.wait(lock, [this] { return fStopRequested || tasks.size() >= kWorthWaking; });
    }
}
