/*
 * Plays the part of the code that owns a CNamedBlocks, with a chain in which block n follows block
 * n - 1. The chain is nothing but nTip: every number up to it counts as here. Next asks as the
 * node would, and Receive reports each block as come and then either erases its name or notes its
 * parent.
 */
#include "messages/named_blocks.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

class NamedBlocks : public testing::Test
{
protected:
    // The hashes are small numbers, and each follows the one before.
    using Numbers = std::vector<uint64_t>;

    Numbers Next(size_t nMost = CNamedBlocks::MAX_SIZE, bool fWithNews = true)
    {
        Numbers numbers;
        for (const uint256& hash : named.AskForNext(nMost, fWithNews, [this](const uint256& h) { return IsHere(h); }))
            numbers.push_back(hash.Low64());
        return numbers;
    }
    void AddOlder(const Numbers& numbers)
    {
        for (const uint64_t n : numbers)
            named.AddOlder(uint256(n));
    }
    bool IsHere(const uint256& hash) const { return hash.Low64() <= nTip; }
    void Receive(const Numbers& numbers)
    {
        for (const uint64_t n : numbers) {
            named.Received(uint256(n));
            // With nTip at 1, block 3 is too early and waits for 2, while block 2 moves the tip. A
            // repeated block leaves the tip alone.
            if (n > nTip + 1) {
                named.NoteParent(uint256(n), uint256(n - 1));
            } else {
                nTip = std::max(nTip, n);
                named.Erase(uint256(n));
            }
        }
    }

    CNamedBlocks named;
    uint64_t nTip = 0;
};

} // namespace

TEST_F(NamedBlocks, AreAskedForInTheirOrder)
{
    named.AddNews(uint256(9));
    AddOlder({1, 2, 3, 4, 5});
    EXPECT_EQ(Next(2), (Numbers{1, 2}));
    EXPECT_EQ(Next(9, false), (Numbers{3, 4, 5}));
    EXPECT_EQ(Next(9, false), Numbers());
    AddOlder({6, 7, 8, 9}); // the news has a place now
    EXPECT_EQ(Next(9, false), (Numbers{6, 7, 8, 9}));
    // Two, three and four were asked for in the three rounds that gave something.
    EXPECT_EQ(named.CountOwed(), 9U);
    Receive({1, 2, 3});
    EXPECT_EQ(named.CountOwed(), 6U);
    EXPECT_EQ(Next(), Numbers());
}

TEST_F(NamedBlocks, StayUntilTheyAreHere)
{
    AddOlder({1, 2, 3, 4});
    EXPECT_EQ(Next(), (Numbers{1, 2, 3, 4}));
    Receive({1, 3}); // the second was lost
    EXPECT_EQ(Next(), (Numbers{2, 3}));
    // The queue was 4, 2, 3, so the 4 skips nobody, and 2 and 3 stay owed.
    Receive({4}); // too early, and asked for before the second was asked for again
    EXPECT_EQ(Next(), Numbers{4});
    named.ForgetQuestions(); // a new turn
    EXPECT_EQ(Next(2), (Numbers{2, 3}));
    Receive({2, 3, 4});
    EXPECT_EQ(named.size(), 0U);
    EXPECT_EQ(nTip, 4U);
}

TEST_F(NamedBlocks, LeadBackToWhatNobodyHasNamed)
{
    // Nobody asked for it, so it is entered as news with 3 as its parent. Each round then finds
    // one more parent, until 1 joins the chain and the rest can follow in one go.
    Receive({4});
    for (const uint64_t n : {3U, 2U, 1U}) {
        EXPECT_EQ(Next(), Numbers{n});
        EXPECT_EQ(Next(), Numbers());
        Receive({n});
    }
    EXPECT_EQ(Next(), (Numbers{2, 3, 4}));
}

TEST_F(NamedBlocks, DoNotLeadBackToWhatWasRefused)
{
    AddOlder({1, 2, 3});
    EXPECT_EQ(Next(), (Numbers{1, 2, 3}));
    // The name is erased before the verdict, and Refuse has to bring it back.
    named.Received(uint256(1));
    named.Erase(uint256(1));
    named.Refuse(uint256(1));
    Receive({2, 3});
    EXPECT_EQ(Next(), Numbers());
    named.ForgetQuestions();
    EXPECT_EQ(Next(), Numbers());

    // Another peer has sent a valid one.
    nTip = 1;
    named.Erase(uint256(1));
    EXPECT_EQ(Next(), (Numbers{2, 3}));
}

// The peer names each new block during a first sync of days.
TEST_F(NamedBlocks, LeaveRoomForWhatComesBeforeTheNews)
{
    constexpr uint64_t kList = 500, kOlder = 3000, kAll = 9000;
    for (uint64_t n = kOlder + 1; n <= kAll; ++n)
        named.AddNews(uint256(n));
    // Of the 6,000 news only 8,001 to 9,000 are left. Sixteen lists of 500 lead up to 8,000, and
    // the last call gets the news.
    while (nTip < kAll - CNamedBlocks::MAX_NEWS) {
        Numbers list(kList);
        std::ranges::generate(list, [n = nTip]() mutable { return ++n; });
        AddOlder(list);
        ASSERT_EQ(Next(kList, false), list);
        Receive(list);
    }
    Receive(Next());
    EXPECT_EQ(nTip, kAll);
}

TEST_F(NamedBlocks, DoNotFillTheMemory)
{
    for (uint64_t n = 1; n <= 2 * CNamedBlocks::MAX_SIZE; ++n) {
        named.AddNews(uint256(n));
        // Turns the news into an older name at once, so it is the total limit that is reached
        // here, not that of the news.
        named.AddOlder(uint256(n));
        named.Ask(uint256(n));
    }
    EXPECT_EQ(named.size(), CNamedBlocks::MAX_SIZE);
    EXPECT_EQ(named.CountOwed(), CNamedBlocks::MAX_SIZE);
}
