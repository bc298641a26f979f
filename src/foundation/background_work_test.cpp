#include "foundation/background_work.h"

#include <gtest/gtest.h>

#include <atomic>
#include <numeric>
#include <thread>
#include <vector>

TEST(BackgroundWork, IsDoneInItsOrder)
{
    for (const int nTasks : {0, 1, 7, 8, 1'000}) {
        std::vector<int> done, wanted(static_cast<size_t>(nTasks));
        std::iota(wanted.begin(), wanted.end(), 0);
        CBackgroundWork work("test");
        for (int i = 0; i < nTasks; ++i)
            work.Add([&done, i] { done.push_back(i); });
        work.Finish();
        EXPECT_EQ(done, wanted);
    }
}

TEST(BackgroundWork, EndsBeforeItsOwner)
{
    int nDone = 0;
    for (int nTasks = 0; nTasks < 50; ++nTasks) {
        CBackgroundWork work("test");
        for (int i = 0; i < nTasks; ++i)
            work.Add([&nDone] { ++nDone; });
    }
    EXPECT_EQ(nDone, 50 * 49 / 2);
}

TEST(BackgroundWork, ServesManyThreads)
{
    CBackgroundWork work("test");
    int nDone = 0; // needs no lock: one task runs at a time
    std::vector<std::thread> threads;
    for (int nThread = 0; nThread < 4; ++nThread)
        threads.emplace_back([&] {
            for (int nRound = 0; nRound < 100; ++nRound) {
                std::atomic<int> nOwn = 0;
                for (int i = 0; i < 20; ++i)
                    work.Add([&] { ++nDone, ++nOwn; });
                work.Finish();
                EXPECT_EQ(nOwn, 20);
            }
        });
    for (std::thread& thread : threads)
        thread.join();
    EXPECT_EQ(nDone, 8'000);
}
