#include "rpc/timers.h"

#include <gtest/gtest.h>

#include <future>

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
