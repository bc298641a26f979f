#include "messages/open_lists.h"

#include <gtest/gtest.h>

TEST(OpenLists, ReachAFewListsAhead)
{
    COpenLists lists;
    EXPECT_FALSE(lists.TakeNextQuestion());
    uint64_t nLists = 0;
    do
        lists.Add(uint256(++nLists));
    while (lists.TakeNextQuestion() == uint256(nLists));
    EXPECT_EQ(nLists, 1 + COpenLists::MAX_AHEAD);

    lists.Received(uint256(100)); // no list ends there
    EXPECT_FALSE(lists.TakeNextQuestion());
    lists.Received(uint256(1));
    EXPECT_EQ(lists.TakeNextQuestion(), uint256(nLists));
    EXPECT_FALSE(lists.TakeNextQuestion()) << "once is enough";

    // Whatever comes before a block that was sent is not waited for.
    lists.Received(uint256(nLists));
    for (size_t i = 0; i < COpenLists::MAX_AHEAD; ++i) {
        lists.Add(uint256(++nLists));
        EXPECT_EQ(lists.TakeNextQuestion(), uint256(nLists));
    }
}
