#include "foundation/scheduler.h"
#include "support/moved_clock.h"

#include <boost/thread/thread.hpp>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <atomic>
#include <stdexcept>

using namespace std::chrono_literals;
using testing::ElementsAre;

namespace {

CScheduler::Time Now()
{
    return CScheduler::Clock::now();
}

size_t WaitingTasks(const CScheduler& scheduler)
{
    CScheduler::Time first, last;
    return scheduler.InspectQueue(first, last);
}

} // namespace

TEST(Scheduler, RunsTasksInTheOrderOfTheirTimes)
{
    CScheduler scheduler;
    std::vector<int> order;
    const auto Note = [&](int n) { return [&order, n] { order.push_back(n); }; };
    const CScheduler::Time now = Now();
    scheduler.Enqueue(Note(4), now + 20ms);
    scheduler.Enqueue(Note(2), now);
    scheduler.Enqueue(Note(3), now);
    scheduler.EnqueueAfter(Note(1), -5);

    CScheduler::Time first, last;
    EXPECT_EQ(scheduler.InspectQueue(first, last), 4U);
    EXPECT_LT(first, now);
    EXPECT_EQ(last, now + 20ms);

    scheduler.RequestStop(true); // also what is due later is waited for
    scheduler.RunQueue();
    EXPECT_THAT(order, ElementsAre(1, 2, 3, 4));
    EXPECT_GE(Now(), now + 20ms);

    EXPECT_EQ(scheduler.InspectQueue(first, last), 0U);
    EXPECT_EQ(last, now + 20ms) << "an empty queue changes nothing";
}

TEST(Scheduler, StopsBeforeTheNextTask)
{
    CScheduler scheduler;
    scheduler.EnqueueAfter([&] { scheduler.RequestStop(false); }, 0);
    scheduler.EnqueueAfter([] { FAIL() << "ran after the stop"; }, 0);
    scheduler.RunQueue();
    EXPECT_EQ(WaitingTasks(scheduler), 1U);
}

TEST(Scheduler, AnEarlierTaskWakesTheThread)
{
    CScheduler scheduler;
    scheduler.EnqueueAfter([] {}, 3600);
    boost::thread server([&] { scheduler.RunQueue(); });
    boost::this_thread::sleep_for(boost::chrono::milliseconds(20)); // it most likely waits for the hour to end now
    scheduler.EnqueueAfter([&] { scheduler.RequestStop(false); }, 0);
    EXPECT_TRUE(server.try_join_for(boost::chrono::seconds(60)));
}

TEST(Scheduler, GoesOnWhenSomebodySetsTheClockBack)
{
    if (!CanMoveClock())
        GTEST_SKIP();
    CScheduler scheduler;
    scheduler.EnqueueAfter([&] { scheduler.RequestStop(false); }, 1);
    nClockMovedSeconds = -3'600;
    boost::thread server([&] { scheduler.RunQueue(); });
    EXPECT_TRUE(server.try_join_for(boost::chrono::seconds(60)));
    nClockMovedSeconds = 0;
    scheduler.RequestStop(false);
    server.interrupt();
    server.join();
}

TEST(Scheduler, AnInterruptionEndsServing)
{
    for (const int nSeconds : {-1, 0, 3600}) { // without a task, with one always due, with one that is far away
        CScheduler scheduler;
        if (nSeconds >= 0)
            scheduler.EnqueueEvery([] {}, nSeconds);
        bool fInterrupted = false;
        boost::thread server([&] {
            try {
                scheduler.RunQueue();
            } catch (const boost::thread_interrupted&) {
                fInterrupted = true;
            }
        });
        server.interrupt();
        server.join();
        EXPECT_TRUE(fInterrupted);
    }
}

TEST(Scheduler, RepeatsATaskUntilItThrows)
{
    CScheduler scheduler;
    int nRuns = 0;
    scheduler.EnqueueEvery(
        [&] {
            if (++nRuns == 3)
                throw std::runtime_error("enough");
        },
        0);
    EXPECT_THROW(scheduler.RunQueue(), std::runtime_error);
    EXPECT_EQ(nRuns, 3);
    EXPECT_EQ(WaitingTasks(scheduler), 0U);
}

TEST(Scheduler, ManyThreadsRunEachTaskOnce)
{
    CScheduler scheduler;
    std::atomic<int> nRuns = 0;
    boost::thread_group servers;
    for (int i = 0; i < 4; ++i)
        servers.create_thread([&] { scheduler.RunQueue(); });
    for (int i = 0; i < 500; ++i)
        scheduler.Enqueue([&] { scheduler.EnqueueAfter([&] { ++nRuns; }, 0); }, Now() + i * 20us);
    while (nRuns < 500)
        boost::this_thread::sleep_for(boost::chrono::milliseconds(1));
    scheduler.RequestStop(true);
    servers.join_all();
    EXPECT_EQ(nRuns, 500);
}

TEST(Scheduler, IsNotDestroyedUnderAServingThread)
{
    EXPECT_DEATH(
        {
            CScheduler scheduler;
            scheduler.EnqueueAfter([&] { scheduler.~CScheduler(); }, 0);
            scheduler.RunQueue();
        },
        "nThreadsServicingQueue == 0");
}
