#include "foundation/locks.h"

#include <gtest/gtest.h>

#include <thread>

static bool IsFreeForOthers(CRecursiveMutex& cs)
{
    bool fFree = false;
    std::thread([&] {
        TRY_LOCK(cs, lock);
        fFree = lock.Owns();
    }).join();
    return fFree;
}

TEST(Locks, AreFreeOnlyAfterTheOutermostGuard)
{
    CRecursiveMutex cs;
    {
        LOCK(cs);
        {
            LOCK(cs);
            TRY_LOCK(cs, again);
            EXPECT_TRUE(again) << "the owner may always take it again";
        }
        EXPECT_FALSE(IsFreeForOthers(cs));
    }
    EXPECT_TRUE(IsFreeForOthers(cs));
}
