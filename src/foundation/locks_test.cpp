/*
 * Checks from a second thread whether a recursive lock is really free, since its owner could take
 * it again at any time. The tests hold the lock twice and then give it up in three ways: by
 * leaving the guards, by an unlocked scope and by waiting on a condition.
 */
#include "foundation/locks.h"

#include <boost/thread/condition_variable.hpp>
#include <boost/thread/thread.hpp>
#include <gtest/gtest.h>

#ifdef __clang__
#pragma clang diagnostic ignored "-Wthread-safety-analysis" // These tests take a lock twice in one function.
#endif

static bool IsFreeForOthers(CRecursiveMutex& cs)
{
    bool fFree = false;
    std::thread([&] {
        EXPECT_FALSE(cs.IsHeld()) << "by this thread";
        TRY_LOCK(cs, lock);
        fFree = lock.Owns();
        // The attempt must change what IsHeld says for this thread exactly when it succeeds.
        EXPECT_EQ(cs.IsHeld(), fFree);
    }).join();
    return fFree;
}

TEST(Locks, AreFreeOnlyAfterTheOutermostGuard)
{
    CRecursiveMutex cs;
    EXPECT_FALSE(cs.IsHeld());
    {
        LOCK(cs);
        {
            LOCK(cs);
            TRY_LOCK(cs, again);
            EXPECT_TRUE(again) << "the owner may always take it again";
        }
        EXPECT_TRUE(cs.IsHeld());
        EXPECT_FALSE(IsFreeForOthers(cs));
    }
    EXPECT_FALSE(cs.IsHeld());
    EXPECT_TRUE(IsFreeForOthers(cs));
}

TEST(Locks, AreFreeWithinAnUnlockedScopeHoweverDeepTheyAreHeld)
{
    CRecursiveMutex cs;
    {
        LOCK(cs);
        {
            LOCK(cs);
            {
                WITHOUT_LOCK(cs);
                EXPECT_FALSE(cs.IsHeld());
                EXPECT_TRUE(IsFreeForOthers(cs));
            }
            EXPECT_TRUE(cs.IsHeld());
        }
        // The inner guard has released one hold by now. Had the unlocked scope restored one
        // instead of two, the lock would be free here.
        EXPECT_FALSE(IsFreeForOthers(cs)) << "both holds came back";
    }
    EXPECT_TRUE(IsFreeForOthers(cs));
}

TEST(Locks, AreFreeWhileAConditionIsAwaited)
{
    CRecursiveMutex cs;
    boost::condition_variable_any condition;
    int nStep = 0; // guarded by cs
    bool fHeldAfterInterruption = false;

    boost::thread waiter([&] {
        LOCK(cs);
        // With a second hold, the wait must release both, or the main thread could never set nStep
        // to 2.
        LOCK(cs);
        CAllHolds holds(cs);
        nStep = 1;
        while (nStep != 2)
            condition.wait(holds);
        nStep = 3;
        try {
            for (;;)
                condition.wait(holds);
        } catch (const boost::thread_interrupted&) {
            // The wait takes the lock back before the interruption leaves it, so the two guards
            // still have something to release.
            fHeldAfterInterruption = cs.IsHeld();
        }
    });
    const auto WaitFor = [&](int nWanted) {
        for (;;) {
            LOCK(cs);
            if (nStep == nWanted)
                return;
            // Destroyed before the guard above, it takes the lock back in time for that guard to
            // release it. Meanwhile the waiter can get in.
            WITHOUT_LOCK(cs);
            std::this_thread::yield();
        }
    };
    WaitFor(1);
    {
        LOCK(cs);
        nStep = 2;
    }
    condition.notify_all();
    WaitFor(3);
    waiter.interrupt();
    waiter.join();
    EXPECT_TRUE(fHeldAfterInterruption);
    EXPECT_TRUE(IsFreeForOthers(cs));
}
