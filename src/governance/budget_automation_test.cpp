/*
 * Checks when SubmitFinalBudget pays the fee of a final budget from the wallet, when it refuses,
 * and when the budget itself appears. The fixture builds a chain up to eight blocks before 288,
 * with one masternode, one proposal and its yes vote, which it keeps in file. StartManager makes a
 * fresh manager from that file, so a test can restart the node or change votes while chain and
 * wallet stay the same. The tests then count pooled transactions and look at finalBudgets.
 */
#include "governance/budget_manager.h"
#include "governance/node_budget_chain.h"
#include "masternode/masternodes_for_tests.h"
#include "masternode/node_chain_view.h"
#include "masternode/synchronisation.h"
#include "support/data_directory.h"
#include "support/wallet_chain.h"

#include <gtest/gtest.h>

namespace {

// A node with a wallet, eight blocks before one can pay a proposal.
class FinalBudgetFee : public testing::Test, CTestDataDirectory, protected CTestWalletChain
{
protected:
    FinalBudgetFee() : CTestWalletChain(path())
    {
        Grow(100);
        // With coins for one fee alone, a second payment would fail for want of money, and the
        // tests that expect one transaction would pass for the wrong reason.
        Give({NewAddress(), NewAddress()}, 100 * UNITS_PER_COIN); // for more than one fee
        Grow(179);
        // From here GetTime follows the chain, so the vote below is stamped with the time of the
        // tip.
        SetMockTime(chain->GetTip()->nTime);
        const CTestMasternode mn(1);
        list.UpdateMasternodeList(mn.Announcement(view));
        const CBudgetProposal proposal{.nTime = GetTime() - 1000,
                                       .nBlockStart = 288,
                                       .nBlockEnd = *ProposalBlockEnd(288, 1),
                                       .nAmount = 10 * UNITS_PER_COIN,
                                       .address = BuildScriptForDestination(CKeyID())};
        const uint256 hash = proposal.GetHash();
        // The same name, start and payment that MakeFinalBudget puts together, so expected has the
        // hash that the fee must carry.
        expected.vecBudgetPayments = {{hash, proposal.address, proposal.nAmount}};
        // One yes against a tenth of one masternode, which rounds down to 0, is enough for
        // GetBudget.
        file.mapObjects[hash] = {proposal, {{mn.vin.prevout.HashKey(), {mn.vin, hash, VOTE_YES, GetTime()}}}};
    }

    // As after a start of the node.
    std::unique_ptr<CBudgetManager> StartManager(CWallet* pWallet)
    {
        // The tests call SubmitFinalBudget themselves, so the checks of mode and synchronisation
        // in NewBlock play no part.
        auto manager =
            std::make_unique<CBudgetManager>(CGovernanceWorld{view, transactions, list, sync, sporks, peers},
                                             CBudgetAutomation{.strBudgetVoteMode = "suggest", .pWallet = pWallet});
        manager->proposals.Import(file);
        return manager;
    }

    // Members are built in this order, and later ones take earlier ones: list needs view, sporks
    // and peers, and sync needs list and budgets as well.
    const CNodeMasternodeChain view{*chain};
    const CNodeBudgetChain transactions{*chain};
    CPeerNetwork peers;
    CSporkManager sporks{peers};
    CMasternodeMan list{view, sporks, peers};
    CMasternodeBudgets budgets;
    CMasternodeSync sync{view, list, budgets, sporks, peers};
    CVotedFile<CBudgetProposal> file;
    CFinalizedBudget expected{.strBudgetName = "main", .nBlockStart = 288};
};

TEST_F(FinalBudgetFee, IsPaidOnce)
{
    StartManager(nullptr)->SubmitFinalBudget(280);
    // At 279 there are 9 blocks left, more than the finalization period. At 281 there are 7, which
    // is no more than the depth the fee must reach, so paying would be for nothing.
    StartManager(wallet.get())->SubmitFinalBudget(279);
    StartManager(wallet.get())->SubmitFinalBudget(281);
    EXPECT_EQ(Pooled().size(), 0) << "too early, too late, or from no wallet";
    // A new manager has an empty mapPaidBudgets and has not used up its turn at 280. What stops
    // the second and third payment is FindSentFee, which finds the first one in the wallet.
    for (int i = 0; i < 3; ++i)
        StartManager(wallet.get())->SubmitFinalBudget(280);
    ASSERT_EQ(Pooled().size(), 1);

    const uint256 txid = Pooled().front().GetHash();
    SetMockTime(GetTime() + 1000); // for the next blocks
    Confirm();
    Grow(5);
    // Two blocks before the cycle no fee may be paid any more, but one that was sent is still
    // looked up and goes into mapPaidBudgets.
    const auto manager = StartManager(wallet.get());
    manager->SubmitFinalBudget(286);
    EXPECT_EQ(manager->finalBudgets.size(), 0) << "others may not have heard of the last block";
    Grow(1);
    // The fee got into block 281, so it has 6 confirmations at 286 and 7 at 287. FinishBudget
    // wants one more than the chain parameters do.
    manager->SubmitFinalBudget(287);
    ASSERT_EQ(manager->finalBudgets.size(), 1);
    EXPECT_EQ(manager->finalBudgets.List().front().object.nFeeTXHash, txid);
    manager->SubmitFinalBudget(287);
    EXPECT_EQ(Pooled().size(), 0);
}

// Each vote for a proposal may change the order in which they are paid.
TEST_F(FinalBudgetFee, IsPaidOnceForAllOrders)
{
    const uint256 hashFirst = file.mapObjects.begin()->first;
    CObjectWithVotes<CBudgetProposal> second = file.mapObjects.begin()->second;
    second.object.strProposalName = "second";
    const uint256 hashSecond = second.object.GetHash();
    // The vote was copied from the first proposal and must name the new one. The new name alone
    // already gives it another hash.
    second.mapVotes.begin()->second.nProposalHash = hashSecond;
    file.mapObjects[hashSecond] = second;
    const CTestMasternode mn(2);
    list.UpdateMasternodeList(mn.Announcement(view));
    // The preferred proposal gets a surplus of 2 and the other keeps 1. Both stay in the budget,
    // and just their order changes.
    const auto Prefer = [&](const uint256& hash) {
        for (auto& [hashProposal, stored] : file.mapObjects)
            stored.mapVotes[mn.vin.prevout.HashKey()] = {mn.vin, hashProposal,
                                                         hashProposal == hash ? VOTE_YES : VOTE_ABSTAIN, GetTime()};
    };

    Prefer(hashFirst);
    const auto manager = StartManager(wallet.get());
    manager->SubmitFinalBudget(280);
    ASSERT_EQ(Pooled().size(), 1);
    const uint256 txid = Pooled().front().GetHash();
    CDataStream state(STREAM_DISK, ClientVersionNumber);
    // This saves mapPaidBudgets with the budget in its first order.
    manager->WriteTo(state);

    Prefer(hashSecond);
    const auto restarted = StartManager(wallet.get());
    restarted->ReadFrom(state);
    // ReadFrom has brought back the old votes too, so the file is imported once more to let the
    // new order win.
    restarted->proposals.Import(file);
    ASSERT_EQ(restarted->GetBudget().front().hash, hashSecond);
    // The new order has another hash, under which the wallet knows no fee. IsUnderWay has to find
    // the paid budget by its payments.
    restarted->SubmitFinalBudget(280);
    EXPECT_EQ(Pooled().size(), 1);
    SetMockTime(GetTime() + 1000); // for the next blocks
    Confirm();
    Grow(6);
    // What is finished is the budget that was paid for, in its old order, because the fee carries
    // that hash.
    restarted->SubmitFinalBudget(287);
    ASSERT_EQ(restarted->finalBudgets.size(), 1);
    const CFinalizedBudget made = restarted->finalBudgets.List().front().object;
    EXPECT_EQ(made.nFeeTXHash, txid);
    EXPECT_EQ(made.vecBudgetPayments.front().nProposalHash, hashFirst);
}

// When proposals have changed since somebody made a budget, that one and the new one may both have everybody's vote.
TEST_F(FinalBudgetFee, IsForPaymentsInThePlacesThatTheyHaveAlready)
{
    const CObjectWithVotes<CBudgetProposal> first = file.mapObjects.begin()->second;
    for (const std::string strName : {"second", "third"}) {
        CObjectWithVotes<CBudgetProposal> other = first;
        other.object.strProposalName = strName;
        other.mapVotes.begin()->second.nProposalHash = other.object.GetHash();
        file.mapObjects[other.object.GetHash()] = other;
    }
    // The three have equal votes and no fee hash, so their order is read from the manager instead
    // of being assumed.
    const auto manager = StartManager(wallet.get());
    std::vector<CBudgetPaymentItem> wanted;
    for (const auto& proposal : manager->GetBudget())
        wanted.push_back({proposal.hash, proposal.object.address, proposal.object.nAmount});
    ASSERT_EQ(wanted.size(), 3);
    const CBudgetPaymentItem gone{uint256(1), wanted[0].payee, wanted[0].nAmount};
    CFinalizedBudget known = expected;
    // It lacks wanted[0], so it does not pay the same, and IsUnderWay lets a new budget be made.
    known.vecBudgetPayments = {wanted[2], gone, wanted[1]};
    manager->finalBudgets.Import({.mapEarlyVotes = {}, .mapObjects = {{known.GetHash(), {known, {}}}}});

    manager->SubmitFinalBudget(280);
    ASSERT_EQ(Pooled().size(), 1);
    // From 0, 1, 2 the first step swaps 2 to the front, giving 2, 1, 0. The payment that is gone
    // is not found and moves nothing. The last step puts 1 in the third place, giving 2, 0, 1.
    expected.vecBudgetPayments = {wanted[2], wanted[0], wanted[1]};
    std::string strError;
    EXPECT_TRUE(PaysFee(Pooled().front(), expected.GetHash(), CFinalizedBudget::kKind.nFee, strError)) << strError;
}

// Anybody can send coins with the hash of a budget that others expect too.
TEST_F(FinalBudgetFee, IsNoSmallPaymentWithItsHash)
{
    const uint256 hash = expected.GetHash();
    // The same script that PaysFee looks for, so the amount is all that tells this payment from a
    // fee.
    const CScript script = CScript() << OP_RETURN << std::span(hash.begin(), hash.size());
    CAmount nFee;
    std::string strReason;
    ASSERT_TRUE(CTestWalletChain::Pay(*wallet, script, UNITS_PER_COIN, nFee, strReason)) << strReason;
    SetMockTime(GetTime() + 1000); // for the next block
    Confirm();
    StartManager(wallet.get())->SubmitFinalBudget(280);
    EXPECT_EQ(Pooled().size(), 1);
}

// A refusal leaves nothing in mapPaidBudgets, but it uses up the turn at this height. So every
// attempt needs a new manager.
TEST_F(FinalBudgetFee, ComesFromNoLockedWallet)
{
    ASSERT_TRUE(wallet->EncryptWallet("phrase"));
    StartManager(wallet.get())->SubmitFinalBudget(280);
    EXPECT_EQ(Pooled().size(), 0);
    ASSERT_TRUE(wallet->UnlockWithPassphrase("phrase", true));
    StartManager(wallet.get())->SubmitFinalBudget(280);
    EXPECT_EQ(Pooled().size(), 0) << "it is open for staking only";
    ASSERT_TRUE(wallet->UnlockWithPassphrase("phrase", false));
    StartManager(wallet.get())->SubmitFinalBudget(280);
    EXPECT_EQ(Pooled().size(), 1);
}

} // namespace
