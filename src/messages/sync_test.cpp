/*
 * Runs two or three nodes in one process, gives them blocks or payments from a shared maker,
 * connects them and waits until the data has spread. What a node was not given itself has to come
 * over its connections. Tips are compared where one branch is longer; where both are equally long,
 * the block index is searched instead, and payments are counted in the memory pools.
 */
#include "messages/node_for_tests.h"

#include <algorithm>
#include <array>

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
    // Only this node is given the blocks, so the other has to ask for all of them.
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
    // The first and the last node have no direct connection, so the blocks must pass through the
    // middle one.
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

    // This node is the only link between the others, so both branches can now grow without hearing
    // of each other.
    b.DisconnectAll();
    a.Add(vShort);
    c.Add(vLong);
    EXPECT_EQ(b.Tip(), vCommon.back()->GetHash());

    // The shorter branch comes first, so the middle node later has to leave 20 blocks for 30, and
    // the first can learn of those only from it.
    b.Connect(a);
    WaitUntil([&] { return b.Tip() == a.Tip(); });
    b.Connect(c);
    WaitUntil([&] { return a.Tip() == vLong.back()->GetHash() && b.Tip() == a.Tip(); });
}

// Neither node knows of the budget that the block pays. One follows whoever goes on with it, and tells the other.
TEST_F(Sync, BlocksThatHaveToWaitCostNobodyPoints)
{
    const auto vCommon = maker->MakeChain(Genesis(), 287);
    const uint256 hashFork = vCommon.back()->GetHash();
    const auto pPaying = maker->MakeWithBudget(hashFork, 1);
    const auto vTheirs = maker->MakeChain(pPaying->GetHash(), 13);
    ++maker->nSeed;
    const auto vOurs = maker->MakeChain(hashFork, 1);
    SetTimeOf(*vTheirs.back());
    CTestNode a, b;
    a.Start();
    b.Start();
    for (CTestNode* node : {&a, &b}) {
        node->Add(vCommon);
        // Both already have a rival of the paying block: one block, against the fourteen that one
        // node gets later.
        node->Add(vOurs);
    }
    b.Connect(a);
    a.Add(pPaying);
    a.Add(vTheirs);
    EXPECT_EQ(a.Tip(), vTheirs.back()->GetHash());
    WaitUntil([&] { return b.Tip() == a.Tip(); });
    // The lines below take the first peer, so there has to be one.
    ASSERT_EQ(b.network.Peers().size(), 1U);
    CPeerSyncStats stats;
    EXPECT_TRUE(b.messages.GetPeerSyncStats(b.network.Peers()[0]->nPeerId, stats));
    EXPECT_EQ(stats.nMisbehavior, 0);
}

TEST_F(Sync, NodesWithMuchForEachOtherBothGetIt)
{
    // More than waits in both nodes and on its way. If each served the other before it took what came from there,
    // nothing would ever move again.
    constexpr size_t kBlocks = 16, kBlockBytes = 500'000;
    const auto MakeLargeBranch = [this](uint32_t nSeed) {
        maker->nSeed = nSeed;
        std::vector<std::shared_ptr<const CBlock>> vBlocks;
        // Each block builds on the one before. 16 of 500,000 bytes make 8 MB for a branch, against
        // buffers of 100,000 bytes.
        for (uint256 hash = Genesis(); vBlocks.size() < kBlocks; hash = vBlocks.back()->GetHash())
            vBlocks.push_back(maker->MakeChanged(hash, [](CBlock& block) {
                CMutableTransaction coinbase(block.vtx[0]);
                coinbase.vout.push_back({0, CScript(std::vector<unsigned char>(kBlockBytes))});
                block.vtx[0] = CTransaction(coinbase);
            }));
        return vBlocks;
    };
    const auto vOne = MakeLargeBranch(1), vOther = MakeLargeBranch(2);
    SetTimeOf(*vOther.back());
    CTestNode a, b;
    for (CTestNode* node : {&a, &b})
        node->network.options.nMaxReceiveBufferBytes = node->network.options.nMaxSendBufferBytes = 100'000;
    a.Add(vOne);
    b.Add(vOther);
    a.Start();
    b.Start();
    b.Connect(a);
    // Both branches have 16 blocks, so a node need not leave its own, and comparing tips would not
    // do.
    const auto HasAll = [](const CTestNode& node, const auto& vBlocks) {
        LOCK(cs_main);
        return node.chain.mapBlockIndex.Find(vBlocks.back()->GetHash()) != nullptr;
    };
    WaitUntil([&] { return HasAll(a, vOther) && HasAll(b, vOne); });
}

TEST_F(Sync, NodesWithManyPaymentsForEachOtherBothGetThem)
{
    constexpr size_t kPayments = 90, kOutputs = 2200; // 97 KB each: more than waits in both nodes and on its way
    const auto vBlocks = maker->MakeChain(Genesis(), 200);
    SetTimeOf(*vBlocks.back());
    CTestNode a, b;
    for (CTestNode* node : {&a, &b}) {
        node->Add(vBlocks);
        node->Start();
    }
    b.Connect(a);
    // Both must have finished the handshake, or a payment might have nobody to go to.
    WaitUntil([&] {
        return std::ranges::all_of(std::array{&a, &b}, [](const CTestNode* node) {
            const CPeerList peers = node->network.Peers();
            return peers.size() == 1 && peers[0]->fHandshakeDone;
        });
    });
    std::vector<CTransaction> vPayments;
    while (vPayments.size() < 2 * kPayments) {
        const auto [prevout, coin] = maker->MatureCoin(vBlocks.back()->GetHash(), vPayments.size());
        vPayments.push_back(maker->Pay(prevout, coin.txout, 1'000'000, kOutputs));
    }
    {
        LOCK(cs_main); // so that both hear of all before they ask for the first
        for (size_t i = 0; i < vPayments.size(); ++i) {
            // Even ones start at one node and odd ones at the other, 90 each.
            CTestNode& node = i % 2 == 0 ? a : b;
            CValidationState state;
            EXPECT_TRUE(node.chain.AcceptToMemoryPool(state, vPayments[i], {})) << state.GetRejectReason();
            node.network.RelayTransactionToPeers(vPayments[i]);
        }
    }
    // There are 180 payments and a pool holds each once at most, so a sum of 360 means that both
    // have all.
    WaitUntil([&] { return a.chain.mempool.Count() + b.chain.mempool.Count() == 4 * kPayments; });
}
