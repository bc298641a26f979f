#pragma once

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>

// Runs short tasks at times of a clock that nobody sets, on threads that somebody lends it. Tasks with the same time
// run in the order in which they were queued. Any thread may call it, tasks too.
class CScheduler
{
public:
    using Task = std::function<void()>;
    using Clock = std::chrono::steady_clock;
    using Time = Clock::time_point;

    CScheduler();
    // Tasks that still wait are dropped. No thread may be serving any more.
    ~CScheduler();

    void Enqueue(Task task, Time due);
    void EnqueueAfter(Task task, int64_t nSeconds);
    // First after that many seconds, then each time as long after the end of the run before.
    void EnqueueEvery(Task task, int64_t nSeconds);

    // The body of a serving thread. Returns after RequestStop. An interruption of the thread, and what a task throws,
    // pass through and end it.
    void RunQueue();

    // Serving threads return after the task that they run, or with `fDrain` when no task is left. For good.
    void RequestStop(bool fDrain);

    // The number of waiting tasks, and when the first and the last are due; without tasks these keep their value.
    size_t InspectQueue(Time& first, Time& last) const;

private:
    struct Queue;
    const std::unique_ptr<Queue> queue;
};
