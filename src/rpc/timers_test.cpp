/*
 * Runs the real timer thread and checks replacement by name, scheduling from within a timer,
 * independence from the wall clock, and the stop. Results come back through promises, so the tests
 * wait for the event itself rather than for a guessed time. The clock case shifts the time that
 * the process sees through the variables of the moved clock.
 */
#include "rpc/timers.h"
#include "support/moved_clock.h"

#include <boost/thread/thread.hpp>
#include <gtest/gtest.h>

#include <future>
#include <utility>

namespace {

struct RpcTimers : testing::Test
{
    RpcTimers() { StartRpcTimers(); }
    ~RpcTimers() override { StopRpcTimers(); }
};

TEST_F(RpcTimers, ALaterOneReplacesThatOfTheSameName)
{
    std::promise<int> ran;
    ScheduleRpcTimer("lock", [&] { ran.set_value(1); }, 4'294'967'296); // 32 bits of it are 0
    ScheduleRpcTimer("other", [&] { ran.set_value(2); }, 1000);
    // Due at once, while the two before it are far off; had either run first, the promise would
    // hold its number.
    ScheduleRpcTimer("lock", [&] { ran.set_value(3); }, -1);
    EXPECT_EQ(ran.get_future().get(), 3);
}

TEST_F(RpcTimers, MayScheduleEachOtherAndFail)
{
    std::promise<void> ran;
    ScheduleRpcTimer(
        "first",
        [&] {
            // Would deadlock if the mutex were held while a function runs. "second" gets its turn
            // only after the exception, which shows that the thread survived it.
            ScheduleRpcTimer("second", [&] { ran.set_value(); }, 0);
            throw std::runtime_error("nobody's business");
        },
        0);
    ran.get_future().get();
}

// One of them locks the wallet.
TEST_F(RpcTimers, AreInTimeWhenTheComputerHasSleptOrItsClockWasSet)
{
    if (!CanMoveClock())
        GTEST_SKIP();
    constexpr auto kPatience = std::chrono::seconds(60);
    std::promise<void> late, early, noted;
    ScheduleRpcTimer("late", [&] { late.set_value(); }, 1'000);
    ScheduleRpcTimer("early", [&] { early.set_value(); }, 2);
    boost::this_thread::sleep_for(boost::chrono::milliseconds(100)); // it most likely waits by now
    nClockMovedSeconds = -86'400;
    EXPECT_EQ(early.get_future().wait_for(kPatience), std::future_status::ready);

    const std::future<void> run = late.get_future();
    nClockMovedSeconds = 86'400;
    // Makes the thread look at its timers after the clock was moved. If it went by that clock,
    // "late" would be due before "noted" and have run already, so the check below need not wait.
    ScheduleRpcTimer("noted", [&] { noted.set_value(); }, 0);
    EXPECT_EQ(noted.get_future().wait_for(kPatience), std::future_status::ready) << "the thread has seen the clock";
    EXPECT_EQ(run.wait_for(std::chrono::seconds(0)), std::future_status::timeout);

    // Sleep does count: "late" is now due, and the thread notices when its wait of at most one
    // second ends.
    nSleptSeconds = 1'000;
    EXPECT_EQ(run.wait_for(kPatience), std::future_status::ready);
    StopRpcTimers(); // or it might still run
    nClockMovedSeconds = nSleptSeconds = 0;
}

TEST(RpcTimersAfterTheStop, NeverRun)
{
    const auto run = std::make_shared<bool>(false);
    StartRpcTimers();
    ScheduleRpcTimer("lock", [run] { *run = true; }, 1000);
    StopRpcTimers();
    ScheduleRpcTimer("lock", [run] { *run = true; }, 0);
    // The test's own pointer is the only one left: the stop destroyed the first function, and the
    // second was never stored.
    EXPECT_EQ(run.use_count(), 1) << "kept for later";
    EXPECT_FALSE(*run);
}

} // namespace
