/*
 * Runs a chain up to a superblock, has a final budget approved by all masternodes, and checks that
 * blocks paying anything else are refused. The fixture is both the node and its budgets: questions
 * about a block's value, payee and payments arrive at its overrides, which pass them on to the
 * real rules in blocks and manager. A test calls Propose, then Approve, then GrowTo, because a
 * vote needs a known budget and the budget needs a confirmed fee.
 */
#include "governance/budget_manager.h"
#include "governance/node_budget_chain.h"
#include "masternode/node_for_tests.h"
#include "masternode/payments.h"
#include "masternode/synchronisation.h"

#include <gtest/gtest.h>

#include <functional>

namespace {

constexpr int kFirst = 288; // superblock that can pay anything
// With seven votes of seven, DemandOf gives REQUIRED: more than 7 / 5 = 1, and at least 5.
constexpr uint32_t kMasternodes = 7;

// A node of the regression-test network that follows a real chain, in which the community pays.
class Superblocks : public testing::Test, protected CTestMasternodeNode, protected CMasternodeBudgets
{
protected:
    // Stops at 268, which leaves room before the superblock: Propose adds four blocks, and the
    // test grows the rest.
    Superblocks()
    {
        for (const SporkId spork : {SPORK_8_MASTERNODE_PAYMENT_ENFORCEMENT, SPORK_9_MASTERNODE_BUDGET_ENFORCEMENT,
                                    SPORK_13_ENABLE_SUPERBLOCKS})
            EXPECT_TRUE(sporks.SignAndRelaySpork(spork, 1));
        while (chain.GetChainHeight() < kFirst - 20)
            EXPECT_TRUE(Add(Make()));
        for (uint32_t n = 1; n <= kMasternodes; ++n)
            list.UpdateMasternodeList(CTestMasternode(n).Announcement(view));
    }

    bool IsBlockValueValid(const CBlock& block, const CBlockIndex& indexPrev, CAmount nExpected,
                           CAmount nMinted) const override
    {
        return blocks.IsBlockValueValid(block, indexPrev, nExpected, nMinted);
    }
    bool IsBlockPayeeValid(const CBlock& block, const CBlockIndex& indexPrev) const override
    {
        return blocks.IsBlockPayeeValid(block, indexPrev);
    }
    std::optional<CBlockBudget> ListBlockPayments(int nHeight, const CBlockIndex& indexBelow) const override
    {
        return manager.ListBlockPayments(nHeight, indexBelow);
    }

    using Change = std::function<void(CMutableTransaction&)>;
    // Builds on the rules in blocks, so an unchanged block already makes the payments that are
    // due.
    std::shared_ptr<const CBlock> Make(const Change& change = {}, const std::vector<CTransaction>& vtx = {})
    {
        return CTestMasternodeNode::Make(blocks, change, vtx);
    }
    void GrowTo(int nHeight)
    {
        while (chain.GetChainHeight() < nHeight)
            ASSERT_TRUE(Add(Make()));
    }

    // Burns the fees in one block, and waits for their confirmations.
    template<typename Object>
    void Propose(CVotedObjects<Object>& objects, std::vector<Object> vObjects)
    {
        std::vector<CTransaction> fees;
        const uint256 hashTip = chain.GetTip()->GetBlockHash();
        for (Object& object : vObjects) {
            // The fee has to contain this hash before its own id is known, so the hash cannot
            // cover nFeeTXHash. That is why Approve can use the caller's copy, which has no fee.
            const uint256 hash = object.GetHash();
            // The index grows with the fees, 50, 51 and so on, so that no two of them spend the
            // same coin.
            const auto [prevout, coin] = maker.MatureCoin(hashTip, 50 + fees.size()); // the first ones stake
            CMutableTransaction tx;
            tx.vin.emplace_back(prevout);
            tx.vout.emplace_back(Object::kKind.nFee, CScript() << OP_RETURN << std::span(hash.begin(), hash.size()));
            object.nFeeTXHash = fees.emplace_back(maker.Sign(tx, coin.txout)).GetHash();
        }
        ASSERT_TRUE(Add(Make({}, fees)));
        GrowTo(chain.GetChainHeight() + 3);
        for (const Object& object : vObjects) {
            std::string strError;
            EXPECT_TRUE(objects.Add(object, strError)) << strError;
        }
    }
    static CScript Payee(uint64_t n) { return BuildScriptForDestination(CKeyID(num160(n))); }
    // The position in the list decides the block: {1, 2} pays Payee(1) at 288 and Payee(2) at 289.
    static CFinalizedBudget Budget(const std::vector<uint64_t>& vPayees)
    {
        CFinalizedBudget budget{.strBudgetName = "main", .nBlockStart = kFirst};
        for (const uint64_t n : vPayees)
            budget.vecBudgetPayments.push_back({uint256(n), Payee(n), 100 * UNITS_PER_COIN});
        return budget;
    }
    void Approve(const CFinalizedBudget& budget)
    {
        std::string strError;
        for (uint32_t n = 1; n <= kMasternodes; ++n) {
            const CTestMasternode mn(n);
            CFinalizedBudgetVote vote{mn.vin, budget.GetHash(), GetTime()};
            EXPECT_TRUE(SignVote(vote, mn.keyMasternode));
            EXPECT_EQ(manager.finalBudgets.AddVote(vote, strError), VoteVerdict::Counted) << strError;
        }
    }

    // Members are built in this order, and later ones are given earlier ones: manager takes
    // transactions and sync, blocks takes payments.
    const CNodeBudgetChain transactions{chain};
    CMasternodeSync sync{view, list, *this, sporks, network};
    CBudgetManager manager{{view, transactions, list, sync, sporks, network}};
    CMasternodePayments payments{view, list, *this, sporks, network};
    const CBlockPayments blocks{payments, list, sporks};
};

TEST_F(Superblocks, PayExactlyWhatWasDecided)
{
    const CFinalizedBudget budget = Budget({1, 2});
    Propose(manager.finalBudgets, {budget});
    Approve(budget);
    GrowTo(kFirst - 1);
    // The budget's payment is the last output. It is returned by reference, so that a change
    // reaches the transaction itself.
    const auto BudgetOutput = [](CMutableTransaction& tx) -> CTxOut& { return tx.vout.back(); };
    const std::vector<std::pair<const char*, Change>> refused{
        {"a unit too much", [&](CMutableTransaction& tx) { ++BudgetOutput(tx).nValue; }},
        {"another payee", [&](CMutableTransaction& tx) { BudgetOutput(tx).scriptPubKey = Payee(3); }},
        {"the next one", [&](CMutableTransaction& tx) { BudgetOutput(tx).scriptPubKey = Payee(2); }},
        {"nobody", [&](CMutableTransaction& tx) { tx.vout.pop_back(); }},
        {"the maker, too", [&](CMutableTransaction& tx) { ++tx.vout[1].nValue; }},
    };
    // All of these compete for height 288. A refused block leaves the tip at 287, so the next one
    // is tried at the same place.
    for (const auto& [name, change] : refused)
        EXPECT_FALSE(Add(Make(change))) << name;

    const auto first = Make();
    ASSERT_TRUE(Add(first));
    EXPECT_EQ(first->vtx[1].vout.back(), CTxOut(100 * UNITS_PER_COIN, Payee(1)));
    // At 289 it is the turn of Payee(2), though the amount would be the same.
    EXPECT_FALSE(Add(Make([&](CMutableTransaction& tx) { BudgetOutput(tx).scriptPubKey = Payee(1); }))) << "paid twice";
    ASSERT_TRUE(Add(Make()));

    // Judged anew, they are as good as before.
    CValidationState state;
    {
        LOCK(cs_main);
        // Back to 287. ListPaid counts only blocks below the one being judged, so what 288 and 289
        // paid the first time must not make them look paid already.
        ASSERT_TRUE(chain.DisconnectBlocks(state, 2));
    }
    ASSERT_TRUE(chain.ActivateBestChain(state));
    EXPECT_EQ(chain.GetChainHeight(), kFirst + 1);
    // The budget covers 288 and 289 only. At 290 it has no payment, and the demand falls to WANTED
    // at most.
    EXPECT_TRUE(Add(Make())) << "after the budget it is a masternode's turn";
}

} // namespace
