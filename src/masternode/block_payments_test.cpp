/*
 * Checks that the payments a node adds to its own blocks are those it accepts in others. The
 * fixture joins real votes, sporks and a masternode list with a budget that each test sets by
 * hand. Pay runs the maker on a bare reward and returns the output values, while BlockWith wraps a
 * transaction so that the checker finds it. Votes and sporks pile up within a test, so the order
 * of its lines matters.
 */
#include "chaindata/block.h"
#include "masternode/block_payments.h"
#include "masternode/budget_questions.h"
#include "masternode/masternodes_for_tests.h"
#include "masternode/payments.h"
#include "masternode/spork_key_for_tests.h"
#include "validation/reward.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>
#include <vector>

namespace {

// The same number gives the same script, which links a vote to the output expected for it.
CScript ScriptOf(uint32_t nMasternode)
{
    return CTestMasternode(nMasternode).Collateral().scriptPubKey;
}

// Answers the same for every height. The default holds no payments; nullopt stands for a node that
// has not heard of all votes.
struct CTestBudgets : CMasternodeBudgets
{
    std::optional<CBlockBudget> ListBlockPayments(int, const CBlockIndex&) const override { return budget; }
    std::optional<CBlockBudget> budget = CBlockBudget();
};

// Blocks with the rewards of the main network, as one node makes and checks them.
class BlockPayments : public testing::Test
{
protected:
    // The members are built before this body runs, so their constructors do not see the network
    // chosen here. The spork key is what lets SwitchOn sign.
    BlockPayments()
    {
        SelectNetworkParams(NET_REGTEST);
        SetMockTime(1'800'000'000);
        chain.AddBlocks(10);
        EXPECT_TRUE(sporks.SetPrivKey(SecretText(TestSporkKey())));
    }
    // The mocked clock is global and would otherwise leak into the next test.
    ~BlockPayments() { SetMockTime(0); }

    // The value is the time from which the spork holds, so 0 means at once. A time in the future
    // switches it off again.
    void SwitchOn(SporkId spork) { ASSERT_TRUE(sporks.SignAndRelaySpork(spork, 0)); }
    // Each vote needs a voter of its own. The payee's number is part of the voter's input, so
    // votes for different payees at one height do not collide: two votes for payee 1 come from (2,
    // 1) and (1, 1).
    void VoteFor(uint32_t nPayee, int nHeight, uint32_t nVotes)
    {
        CMasternodePaymentWinner vote;
        vote.nBlockHeight = nHeight;
        vote.payee = ScriptOf(nPayee);
        for (; nVotes > 0; --nVotes) {
            vote.vin = CTxIn(uint256(nVotes), nPayee);
            EXPECT_TRUE(payments.votes.Add(vote));
        }
    }

    static CBlockIndex ParentOf(int nHeight, CAmount nMoneyTotal = 0)
    {
        CBlockIndex index;
        index.nHeight = nHeight - 1;
        index.nMoneyTotal = nMoneyTotal;
        return index;
    }
    // The transaction with the reward, before anybody else is paid.
    static CMutableTransaction Reward(const CBlockIndex& indexPrev, const std::vector<CAmount>& vStaked)
    {
        CMutableTransaction tx;
        // The parent lies below the last proof-of-work height, so the block itself is at most at
        // that height and has a coinbase. `vStaked` is not used then.
        if (indexPrev.nHeight < Params().GetLastPowHeight()) {
            tx.vin.resize(1);
            tx.vout = {CTxOut(GetBlockRewardAt(indexPrev.nHeight, indexPrev.nMoneyTotal), ScriptOf(77))};
            return tx;
        }
        // A coinstake spends a real output and starts with an empty one, which shows up as the
        // leading 0 in the values from Pay.
        tx.vin.emplace_back(uint256(1), 1);
        tx.vout = {CTxOut(0, {})};
        for (const CAmount nStaked : vStaked)
            tx.vout.emplace_back(nStaked, ScriptOf(77));
        return tx;
    }
    static CBlock BlockWith(const CMutableTransaction& tx)
    {
        CBlock block;
        // A coinstake needs a coinbase in front, because the checker looks for it at index 1. The
        // null input tells the two kinds apart.
        if (!tx.vin[0].prevout.IsNull())
            block.vtx.emplace_back();
        block.vtx.emplace_back(tx);
        return block;
    }
    std::vector<CAmount> Pay(const CBlockIndex& indexPrev, const std::vector<CAmount>& vStaked) const
    {
        CMutableTransaction tx = Reward(indexPrev, vStaked);
        blocks.AddBlockPayeeOutputs(tx, indexPrev);
        std::vector<CAmount> values;
        for (const CTxOut& out : tx.vout)
            values.push_back(out.nValue);
        return values;
    }

    // The order matters: later members are constructed from earlier ones.
    CTestMasternodeChain chain{0};
    CPeerNetwork network;
    CSporkManager sporks{network};
    CMasternodeMan list{chain, sporks, network};
    CTestBudgets budgets;
    CMasternodePayments payments{chain, list, budgets, sporks, network};
    CBlockPayments blocks{payments, list, sporks};
};

constexpr CAmount kCoin = UNITS_PER_COIN;

} // namespace

// Where the reward rises, the last block before it has to pay its masternode a share of more than it gets.
TEST_F(BlockPayments, MakesNoBlockThatItWouldRefuse)
{
    // The second pass adds no votes, as those of the first still stand.
    for (const bool fEnforced : {false, true}) {
        if (fEnforced)
            SwitchOn(SPORK_8_MASTERNODE_PAYMENT_ENFORCEMENT);
        // Five heights around each change: 200 gives 198 to 202. In the block just before it, the
        // reward goes by the parent's height but the required share by the block's own.
        for (const int nRise : {200, 5001, 25'001, 100'001, 1'050'001, 2'100'001, 3'150'001})
            for (int nHeight = nRise - 2; nHeight <= nRise + 2; ++nHeight) {
                if (!fEnforced)
                    VoteFor(1, nHeight, 6);
                const CBlockIndex indexPrev = ParentOf(nHeight);
                CMutableTransaction tx = Reward(indexPrev, {1000 * kCoin});
                const CAmount nBefore = CTransaction(tx).GetValueOut();
                blocks.AddBlockPayeeOutputs(tx, indexPrev);
                // The masternode's share is moved out of the reward, so the total must not change.
                EXPECT_EQ(CTransaction(tx).GetValueOut(), nBefore) << nHeight;
                EXPECT_EQ(tx.vout.back().scriptPubKey, ScriptOf(1)) << nHeight;
                EXPECT_TRUE(blocks.IsBlockPayeeValid(BlockWith(tx), indexPrev)) << nHeight;
            }
    }
}

TEST_F(BlockPayments, TakeTheShareOfTheMasternodeFromTheReward)
{
    const CBlockIndex early = ParentOf(5001), late = ParentOf(30'000);
    EXPECT_EQ(Pay(late, {100 * kCoin}), (std::vector<CAmount>{0, 100 * kCoin})) << "nobody is known";
    // One vote is enough for the maker, which follows the leading payee. Only the checker asks for
    // six.
    VoteFor(1, 199, 1);
    VoteFor(1, 200, 1);
    VoteFor(1, 5001, 1);
    VoteFor(1, 30'000, 1);
    // 5.95 coins, multiplied before dividing so that the integers lose nothing.
    const CAmount nShare = kCoin * 595 / 100;
    struct Case
    {
        const char* name;
        std::vector<CAmount> staked, paid;
    };
    // Only the last output pays if it is large enough. Otherwise it is merged into the one before:
    // 5 and 4 become 9, which leaves 3.05. If even the sum is one unit short, the outputs stay
    // merged and nobody is paid. The empty first output is never merged.
    const std::vector<Case> cases{
        {"one output", {100 * kCoin}, {0, 100 * kCoin - nShare, nShare}},
        {"two", {100 * kCoin, 90 * kCoin}, {0, 100 * kCoin, 90 * kCoin - nShare, nShare}},
        {"two small ones", {5 * kCoin, 4 * kCoin}, {0, 9 * kCoin - nShare, nShare}},
        {"just enough", {nShare}, {0, 0, nShare}},
        {"too little", {2 * kCoin, nShare - 2 * kCoin - 1}, {0, nShare - 1}},
    };
    for (const auto& [name, staked, paid] : cases)
        EXPECT_EQ(Pay(late, staked), paid) << name;

    // A share of zero still adds an output.
    EXPECT_EQ(Pay(ParentOf(199), {}), (std::vector<CAmount>{25'000 * kCoin, 0})) << "a share of nothing";
    EXPECT_EQ(Pay(early, {100 * kCoin}).back(), kCoin * 85 / 100);
    // Enforcement makes the maker take the larger of two shares, by the parent's height and by the
    // block's own. At 5001 these are 0.85 and 5.1 coins.
    SwitchOn(SPORK_8_MASTERNODE_PAYMENT_ENFORCEMENT);
    EXPECT_EQ(Pay(early, {100 * kCoin}).back(), kCoin * 51 / 10);
    EXPECT_EQ(Pay(ParentOf(200), {}), (std::vector<CAmount>{25'000 * kCoin - kCoin * 85 / 100, kCoin * 85 / 100}));

    // The last money there is.
    const CBlockIndex last = ParentOf(30'000, Params().GetMaxMoney() - 2 * kCoin);
    // With 2 coins left to create, the share is 1.7, the same 85% as 5.95 of 7.
    EXPECT_EQ(Pay(last, {100 * kCoin}).back(), kCoin * 17 / 10);
}

TEST_F(BlockPayments, HaveToGoToWhomSixMasternodesHaveChosen)
{
    constexpr int kHeight = 30'000;
    const CBlockIndex indexPrev = ParentOf(kHeight);
    const CAmount nShare = kCoin * 595 / 100;
    // The payment is added without lowering the reward, as this check looks only at scripts and
    // values.
    const auto IsValid = [&](uint32_t nPayee, CAmount nValue) {
        CMutableTransaction tx = Reward(indexPrev, {100 * kCoin});
        tx.vout.emplace_back(nValue, ScriptOf(nPayee));
        return blocks.IsBlockPayeeValid(BlockWith(tx), indexPrev);
    };
    CBlock lonely;
    lonely.vtx.emplace_back();
    EXPECT_FALSE(blocks.IsBlockPayeeValid(lonely, indexPrev)) << "it has no coinstake";
    lonely.vtx.clear();
    // At a proof-of-work height the reward is expected at index 0, which an empty block does not
    // have.
    EXPECT_FALSE(blocks.IsBlockPayeeValid(lonely, ParentOf(1)));

    SwitchOn(SPORK_8_MASTERNODE_PAYMENT_ENFORCEMENT);
    // Payees with fewer than six votes are dropped. None is left here, so any payee will do, even
    // with a value of 0.
    VoteFor(1, kHeight, 5);
    EXPECT_TRUE(IsValid(9, 0)) << "five are too few";
    // Each payee with six votes or more is acceptable, not just the leader. Payee 1 still has
    // five, so paying it fails from now on.
    VoteFor(2, kHeight, 6);
    VoteFor(3, kHeight, 7);
    EXPECT_TRUE(IsValid(2, nShare));
    EXPECT_TRUE(IsValid(3, nShare + 1));
    EXPECT_FALSE(IsValid(3, nShare - 1));
    EXPECT_FALSE(IsValid(1, nShare));
    EXPECT_FALSE(IsValid(9, nShare));
    // Starts a second from now, so enforcement is off and a wrong payee is only logged.
    ASSERT_TRUE(sporks.SignAndRelaySpork(SPORK_8_MASTERNODE_PAYMENT_ENFORCEMENT, GetTime() + 1));
    EXPECT_TRUE(IsValid(9, nShare));
}

TEST_F(BlockPayments, GoToTheCommunityWhenItHasItsTurn)
{
    const CBlockIndex indexPrev = ParentOf(30'000);
    VoteFor(1, 30'000, 6);
    SwitchOn(SPORK_8_MASTERNODE_PAYMENT_ENFORCEMENT);
    const CTxOut best(50 * kCoin, ScriptOf(10)), other(70 * kCoin, ScriptOf(11));
    budgets.budget = {{{uint256(1), best}, {uint256(2), other}}, CBlockBudget::REQUIRED};
    const auto BlockThatMakes = [&](const CTxOut& payment) {
        CMutableTransaction tx = Reward(indexPrev, {100 * kCoin});
        tx.vout.push_back(payment);
        return BlockWith(tx);
    };
    const auto IsValid = [&](const CTxOut& payment) {
        return blocks.IsBlockPayeeValid(BlockThatMakes(payment), indexPrev);
    };
    // `nMore` is what the block creates beyond the 7 coins that it may.
    const auto MayCreate = [&](CAmount nMore, const CTxOut& payment) {
        return blocks.IsBlockValueValid(BlockThatMakes(payment), indexPrev, 7 * kCoin, 7 * kCoin + nMore);
    };
    const CTxOut toMasternode(6 * kCoin, ScriptOf(1));
    EXPECT_FALSE(IsValid(best)) << "switched off";
    EXPECT_FALSE(MayCreate(1, best));

    SwitchOn(SPORK_13_ENABLE_SUPERBLOCKS);
    // The staked 100 coins stay whole, whereas a masternode's share would have been taken from
    // them.
    EXPECT_EQ(Pay(indexPrev, {100 * kCoin}), (std::vector<CAmount>{0, 100 * kCoin, 50 * kCoin})) << "on top";
    EXPECT_TRUE(IsValid(best));
    EXPECT_TRUE(IsValid(other));
    // A budget payment has to match exactly, so one unit less makes it a different output.
    EXPECT_FALSE(IsValid({best.nValue - 1, best.scriptPubKey}));
    // A required budget payment may still be replaced by the masternode's, 6 coins against the
    // 5.95 needed, until spork 9 is on.
    EXPECT_TRUE(IsValid(toMasternode));
    // The limit is the payment that the block really makes: 70 for `other`, 50 for `best`.
    EXPECT_TRUE(MayCreate(70 * kCoin, other));
    EXPECT_FALSE(MayCreate(70 * kCoin + 1, other));
    EXPECT_TRUE(MayCreate(50 * kCoin, best));
    EXPECT_FALSE(MayCreate(50 * kCoin + 1, best)) << "the rest would be the staker's";
    EXPECT_TRUE(MayCreate(0, toMasternode));
    EXPECT_FALSE(MayCreate(1, toMasternode));
    // Without a reward transaction no payment can account for the extra unit.
    EXPECT_FALSE(blocks.IsBlockValueValid(CBlock(), indexPrev, 0, 1));
    SwitchOn(SPORK_9_MASTERNODE_BUDGET_ENFORCEMENT);
    EXPECT_FALSE(IsValid(toMasternode));

    // Some have not heard of all votes.
    const CTxOut toAnother(6 * kCoin, ScriptOf(2));
    // The two differ only for the maker, which pays the budget when it is wanted and the
    // masternode when it is merely allowed. The checker takes either payment, even with spork 9
    // on, but payee 2 has no votes.
    for (const auto demand : {CBlockBudget::WANTED, CBlockBudget::ALLOWED}) {
        budgets.budget->demand = demand;
        EXPECT_EQ(Pay(indexPrev, {100 * kCoin}).back(),
                  demand == CBlockBudget::WANTED ? 50 * kCoin : kCoin * 595 / 100);
        EXPECT_TRUE(IsValid(best));
        EXPECT_TRUE(MayCreate(70 * kCoin, other));
        EXPECT_TRUE(IsValid(toMasternode));
        EXPECT_FALSE(IsValid(toAnother));
    }

    // The checker now lets any payee and any amount pass, while the maker falls back to the
    // masternode.
    budgets.budget = std::nullopt; // this node has not heard of all
    EXPECT_TRUE(IsValid({1, ScriptOf(99)}));
    EXPECT_TRUE(MayCreate(1000 * kCoin, toMasternode));
    EXPECT_EQ(Pay(indexPrev, {100 * kCoin}).back(), kCoin * 595 / 100);
}
