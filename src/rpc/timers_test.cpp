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
    ScheduleRpcTimer("lock", [&] { ran.set_value(3); }, -1);
    EXPECT_EQ(ran.get_future().get(), 3);
}

TEST_F(RpcTimers, MayScheduleEachOtherAndFail)
{
    std::promise<void> ran;
    ScheduleRpcTimer(
        "first",
        [&] {
            ScheduleRpcTimer("second", [&] { ran.set_value(); }, 0);
            throw std::runtime_error("nobody's business");
        },
        0);
    ran.get_future().get();
}

// One of them locks the wallet.
TEST_F(RpcTimers, AreNotLateWhenTheComputerHasSleptOrItsClockWasSetBack)
{
    if (!CanMoveClock())
        GTEST_SKIP();
    for (const auto& [nSeconds, nMoved] : {std::pair(1'000, 86'400), std::pair(2, -86'400)}) {
        std::promise<void> ran;
        ScheduleRpcTimer("lock", [&] { ran.set_value(); }, nSeconds);
        boost::this_thread::sleep_for(boost::chrono::milliseconds(100)); // it most likely waits by now
        nClockMovedSeconds = nMoved;
        EXPECT_EQ(ran.get_future().wait_for(std::chrono::seconds(60)), std::future_status::ready);
        StopRpcTimers(); // or it might still run
        StartRpcTimers();
        nClockMovedSeconds = 0;
    }
}

TEST(RpcTimersAfterTheStop, NeverRun)
{
    const auto run = std::make_shared<bool>(false);
    StartRpcTimers();
    ScheduleRpcTimer("lock", [run] { *run = true; }, 1000);
    StopRpcTimers();
    ScheduleRpcTimer("lock", [run] { *run = true; }, 0);
    EXPECT_EQ(run.use_count(), 1) << "kept for later";
    EXPECT_FALSE(*run);
}

} // namespace
