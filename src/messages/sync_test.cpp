#include "messages/node_for_tests.h"

// Nodes that talk to each other end up with the same chain.

namespace {

class Sync : public MessagesTest
{};

} // namespace

TEST_F(Sync, ANewNodeGetsTheWholeChain)
{
    // More than two answers to "getblocks" hold.
    const auto vBlocks = maker->MakeChain(Genesis(), 1100);
    CTestNode a, b;
    a.Add(vBlocks);
    a.Start();
    b.Start();
    b.Connect(a);
    WaitUntil([&] { return b.Tip() == a.Tip(); });
}

TEST_F(Sync, NewBlocksTravelAlongALine)
{
    const auto vBlocks = maker->MakeChain(Genesis(), 230);
    SetTimeOf(*vBlocks.back());
    CTestNode a, b, c;
    a.Start();
    b.Start();
    c.Start();
    a.Connect(b);
    b.Connect(c);
    a.Add(vBlocks);
    WaitUntil([&] { return c.Tip() == a.Tip(); });
}

TEST_F(Sync, SplitNodesAgreeOnTheLongerBranch)
{
    const auto vCommon = maker->MakeChain(Genesis(), 210);
    const auto vShort = maker->MakeChain(vCommon.back()->GetHash(), 20);
    const auto vLong = maker->MakeChain(vCommon.back()->GetHash(), 30, 70);
    SetTimeOf(*vLong.back());
    CTestNode a, b, c;
    a.Start();
    b.Start();
    c.Start();
    a.Connect(b);
    b.Connect(c);
    a.Add(vCommon);
    WaitUntil([&] { return c.Tip() == a.Tip(); });

    b.DisconnectAll();
    a.Add(vShort);
    c.Add(vLong);
    EXPECT_EQ(b.Tip(), vCommon.back()->GetHash());

    b.Connect(a);
    WaitUntil([&] { return b.Tip() == a.Tip(); });
    b.Connect(c);
    WaitUntil([&] { return a.Tip() == vLong.back()->GetHash() && b.Tip() == a.Tip(); });
}
