/*
 * Runs the view against a real chain and follows one coin from unspent, to taken by a payment in
 * the pool, to spent in a block.
 */
#include "masternode/node_chain_view.h"
#include "messages/node_for_tests.h"

namespace {

using NodeMasternodeChain = MessagesTest;

} // namespace

TEST_F(NodeMasternodeChain, KnowsWhetherACollateralCanStillBeSpent)
{
    CTestNode node;
    const auto vBlocks = maker->MakeChain(Genesis(), 25);
    SetTimeOf(*vBlocks.back());
    node.Add(vBlocks);
    const CNodeMasternodeChain chain(node.chain);
    EXPECT_EQ(chain.GetTip()->nHeight, 25);
    // The list starts above the genesis block, so index 6 has height 7.
    EXPECT_EQ(chain.FindBlockHeight(vBlocks[6]->GetHash()), 7);
    EXPECT_EQ(chain.FindBlockHeight(uint256(1)), std::nullopt);

    const auto [collateral, coin] = maker->MatureCoin(vBlocks.back()->GetHash());
    const std::optional<CChainOutput> output = chain.FindUnspentOutput(collateral);
    ASSERT_TRUE(output);
    EXPECT_EQ(output->txout, coin.txout);
    EXPECT_EQ(output->nHeight, coin.pindexFrom->nHeight);
    EXPECT_EQ(chain.FindUnspentOutput({collateral.hash, 9}), std::nullopt);
    EXPECT_TRUE(chain.IsSpendable(collateral));
    EXPECT_EQ(node.chain.mempool.Count(), 0U) << "the question changes nothing";

    const CTransaction payment = maker->Pay(collateral, coin.txout);
    {
        LOCK(cs_main);
        CValidationState state;
        ASSERT_TRUE(node.chain.AcceptToMemoryPool(state, payment, {}));
    }
    // The pool alone decides here, as no block has the payment yet.
    EXPECT_FALSE(chain.IsSpendable(collateral)) << "a payment takes it";
    ASSERT_TRUE(node.Add(maker->Make(vBlocks.back()->GetHash(), {payment})));
    // Now the output has left the unspent set as well, so both questions say no.
    EXPECT_FALSE(chain.FindUnspentOutput(collateral));
    EXPECT_FALSE(chain.IsSpendable(collateral));
}
