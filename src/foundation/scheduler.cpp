#include "foundation/scheduler.h"

#include "foundation/assertion.h"

#include <boost/thread/condition_variable.hpp>
#include <boost/thread/mutex.hpp>
#include <boost/thread/reverse_lock.hpp>

#include <map>
#include <utility>

using Lock = boost::unique_lock<boost::mutex>;

struct CScheduler::Queue
{
    boost::mutex mutexQueue; // guards everything here; never held while a task runs
    boost::condition_variable condNewTask;
    std::multimap<Time, Task> mapDueTasks;
    int nThreadsServicingQueue = 0;
    bool fStopNow = false;
    bool fStopWhenDrained = false;

    bool ShouldStop() const { return fStopNow || (fStopWhenDrained && mapDueTasks.empty()); }
};

CScheduler::CScheduler() : queue(std::make_unique<Queue>()) {}

CScheduler::~CScheduler()
{
    const Lock lock(queue->mutexQueue);
    ASSERT(queue->nThreadsServicingQueue == 0);
}

void CScheduler::Enqueue(Task task, Time due)
{
    {
        const Lock lock(queue->mutexQueue);
        queue->mapDueTasks.emplace(due, std::move(task));
    }
    queue->condNewTask.notify_one();
}

void CScheduler::EnqueueAfter(Task task, int64_t nSeconds)
{
    Enqueue(std::move(task), Clock::now() + std::chrono::seconds(nSeconds));
}

void CScheduler::EnqueueEvery(Task task, int64_t nSeconds)
{
    const auto RunAndRepeat = [this, task = std::move(task), nSeconds] {
        task();
        EnqueueEvery(task, nSeconds);
    };
    EnqueueAfter(RunAndRepeat, nSeconds);
}

void CScheduler::RunQueue()
{
    struct Serving
    {
        Queue& queue;
        explicit Serving(Queue& queueIn) : queue(queueIn) { ++queue.nThreadsServicingQueue; }
        ~Serving()
        {
            --queue.nThreadsServicingQueue;
            queue.condNewTask.notify_one(); // a wake-up that this thread took with it is another's now
        }
    };

    Lock lock(queue->mutexQueue);
    const Serving serving(*queue);
    while (!queue->ShouldStop()) {
        boost::this_thread::interruption_point(); // the waits are one, but with a task always due none is reached
        if (queue->mapDueTasks.empty()) {
            queue->condNewTask.wait(lock);
            continue;
        }
        const auto first = queue->mapDueTasks.begin();
        const Time now = Clock::now();
        if (now < first->first) {
            // Until then an earlier task may come, or another thread may take this one.
            const auto wait = std::chrono::ceil<std::chrono::milliseconds>(first->first - now);
            queue->condNewTask.wait_for(lock, boost::chrono::milliseconds(wait.count()));
            continue;
        }
        Task task = std::move(first->second);
        queue->mapDueTasks.erase(first);
        const boost::reverse_lock<Lock> unlocked(lock);
        std::exchange(task, {})(); // gone before the lock is back: what it owned may call the scheduler too
    }
}

void CScheduler::RequestStop(bool fDrain)
{
    {
        const Lock lock(queue->mutexQueue);
        (fDrain ? queue->fStopWhenDrained : queue->fStopNow) = true;
    }
    queue->condNewTask.notify_all();
}

size_t CScheduler::InspectQueue(Time& first, Time& last) const
{
    const Lock lock(queue->mutexQueue);
    if (!queue->mapDueTasks.empty()) {
        first = queue->mapDueTasks.begin()->first;
        last = queue->mapDueTasks.rbegin()->first;
    }
    return queue->mapDueTasks.size();
}
