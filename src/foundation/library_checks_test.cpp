/*
 * Expects both library checks to succeed where the tests run.
 */
#include "foundation/library_checks.h"

#include <gtest/gtest.h>

TEST(LibraryChecks, LetAWorkingMachineStart)
{
    EXPECT_TRUE(CLibrarySanityTest());
    EXPECT_TRUE(CxxLibrarySanityTest());
}
