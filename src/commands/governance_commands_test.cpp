/*
 * Runs the governance commands through the node's command table, on a test chain with a wallet of
 * its own, and compares the text that comes back. The tests about fees also look at the pooled
 * transactions, since a refusal must not leave a payment behind. The last test imports names as
 * other nodes might send them and checks how they are shown. Mock time, fLiteMode and the command
 * context are global, so the order in which they are set matters.
 */
#include "commands/node_for_tests.h"
#include "commands/node_wallet.h"
#include "foundation/settings.h"
#include "governance/budget_manager.h"
#include "governance/community_vote_manager.h"
#include "governance/node_budget_chain.h"
#include "masternode/masternode_list.h"
#include "masternode/node_chain_view.h"
#include "masternode/sporks.h"
#include "script/address.h"
#include "support/data_directory.h"
#include "support/wallet_chain.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::HasSubstr;
using testing::StartsWith;

// A node whose wallet can pay for one proposal.
class GovernanceCommands : public testing::Test, CTestDataDirectory, protected CTestWalletChain
{
protected:
    // CTestDataDirectory stands before CTestWalletChain among the bases, so the directory exists
    // when its path is used here.
    GovernanceCommands() : CTestWalletChain(path())
    {
        // The initializer of `context` does not cover the governance part, so it is set before any
        // command can run.
        context.governance = &governance;
        AddNodeCommands(commands);
        SetCommandContext(&context);
        Grow(100);
        // One receipt of 60 coins, with ten blocks on top. It is enough for one fee, and
        // TakeNoFeeForNothing relies on the second one failing.
        Receive(60 * UNITS_PER_COIN);
        Grow(10);
    }
    // Runs before the members are destroyed, so the global pointer never outlives the context.
    ~GovernanceCommands() override { SetCommandContext(nullptr); }

    std::string Run(const std::string& strMethod, const std::string& strParams = "[]") const
    {
        return RunCommand(commands, strMethod, strParams);
    }

    // The order of the members is the order of construction, and later ones hold on to earlier
    // ones. `sync` takes `noBudgets` because the real `budgets` needs `world`, which in turn needs
    // `sync`.
    const CNodeMasternodeChain view{*chain};
    const CNodeBudgetChain transactions{*chain};
    CPeerNetwork peers;
    CSporkManager sporks{peers};
    CMasternodeMan list{view, sporks, peers};
    CMasternodeBudgets noBudgets;
    CMasternodeSync sync{view, list, noBudgets, sporks, peers};
    const CGovernanceWorld world{view, transactions, list, sync, sporks, peers};
    CBudgetManager budgets{world};
    CCommunityVoteManager community{world};
    CGovernanceContext governance{budgets, community};

    CNodeWallet nodeWallet{*wallet};
    CPeerMessages messages{*chain, peers};
    CMiningHooks miningHooks;
    CMiner miner{*chain, miningHooks};
    CCommandContext context{*chain, peers, messages, miner, nodeWallet};
    CRPCCommandTable commands;
};

// Takes away one condition for paying at a time, then restores them all and pays once.
TEST_F(GovernanceCommands, TakeNoFeeForNothing)
{
    const std::string strAddress = CEncodedAddress(NewAddress()).ToBase58();
    const std::pair<const char*, std::string> kCommands[] = {
        {"preparebudget", R"(["tea", "tea.example", 1, 288, ")" + strAddress + R"(", 10])"},
        {"preparecommunityproposal", R"(["tea", "or coffee?", 900])"},
    };
    // Both commands have to fail with the same beginning, and neither may leave a transaction in
    // the pool.
    const auto ExpectRefusal = [&](const char* pszReason) {
        for (const auto& [command, strParams] : kCommands)
            EXPECT_THAT(Run(command, strParams), StartsWith(pszReason)) << command;
        EXPECT_EQ(Pooled().size(), 0) << pszReason;
    };
    // With the clock a day ahead of the tip, the node takes itself to be still syncing. Setting it
    // to the time of the tip ends that.
    SetMockTime(chain->GetTip()->nTime + 24 * 60 * 60);
    ExpectRefusal("error -1: Must wait for client to sync");
    SetMockTime(chain->GetTip()->nTime);
    fLiteMode = true;
    ExpectRefusal("error -1: Peers do not hear");
    fLiteMode = false;
    chainHooks.txidLocked = uint256(1); // others have locked its coins
    // The code is -4 here, not the -1 that a plain runtime_error gives above.
    ExpectRefusal("error -4: ");
    chainHooks.txidLocked = uint256();

    ASSERT_TRUE(wallet->EncryptWallet("phrase"));
    ExpectRefusal("error -13: ");
    // An unlock with `true` does not open the wallet for payments. Only the one with `false` below
    // does.
    ASSERT_TRUE(wallet->UnlockWithPassphrase("phrase", true));
    ExpectRefusal("error -13: ");
    ASSERT_TRUE(wallet->UnlockWithPassphrase("phrase", false));
    const std::string strFee = Run(kCommands[0].first, kCommands[0].second);
    ASSERT_EQ(Pooled().size(), 1) << strFee;
    EXPECT_EQ(strFee, '"' + Pooled().front().GetHash().ToText() + '"');
    // The same parameters give the same proposal hash, so PayFee finds the fee in the wallet and
    // returns its id instead of paying again.
    EXPECT_EQ(Run(kCommands[0].first, kCommands[0].second), strFee) << "once is enough";
    EXPECT_EQ(Pooled().size(), 1);
    // This proposal has another hash, so no earlier fee is found, and the first payment has used
    // up what the wallet could spend.
    EXPECT_THAT(Run(kCommands[1].first, kCommands[1].second), HasSubstr("Please check your wallet balance."));
}

TEST_F(GovernanceCommands, TakeNoFeeThatComesTooLate)
{
    const std::string strAddress = CEncodedAddress(NewAddress()).ToBase58();
    const auto Prepare = [&](int nStart, int nCoins) {
        return Run("preparebudget",
                   FormatString(R"(["tea", "tea.example", 1, %d, "%s", %d])", nStart, strAddress, nCoins));
    };
    // Five minutes until it is old enough, a turn to pay for the final budget, seven blocks on that payment, and as
    // long as a turn for the votes.
    Grow(288 - 15 - static_cast<size_t>(chain->GetChainHeight()));
    SetMockTime(chain->GetTip()->nTime);
    // An amount of 1 is refused as well, so no fee is spent before the next step.
    EXPECT_THAT(Prepare(288, 1), HasSubstr("is not valid")) << "it is too small, but in time";
    Grow(1);
    // One block later, at 274, the start at 288 is too near. The next one offered is 288 + 144 =
    // 432, which is then paid for.
    EXPECT_THAT(Prepare(288, 10), HasSubstr("in time. Next valid block: 432"));
    EXPECT_EQ(Pooled().size(), 0);
    Prepare(432, 10);
    EXPECT_EQ(Pooled().size(), 1);
}

TEST_F(GovernanceCommands, TakeNoFeeForTextsThatWouldChange)
{
    const std::string strAddress = CEncodedAddress(NewAddress()).ToBase58();
    const std::pair<const char*, const char*> kTexts[] = {
        {R"("")", R"("tea.example")"},
        {R"("%%%")", R"("tea.example")"},
        {R"("\u0447\u0430\u0439 \u0438 \u043a\u043e\u0444\u0435")", R"("tea.example")"}, // in Cyrillic, with blanks
        {R"("tea")", R"("%")"},
        {R"("tea")", R"("https://tea.example/~ann/idea#plan")"},
        {R"("don't")", R"("tea.example")"},
        {R"("tea\n")", R"("tea.example")"},
        {R"("  ")", R"("tea.example")"},
    };
    SetMockTime(chain->GetTip()->nTime);
    for (const auto& [name, details] : kTexts) {
        // The array stays open, because the two commands end it with different parameters.
        const std::string strTexts = FormatString("[%s, %s, ", name, details);
        EXPECT_THAT(Run("preparebudget", strTexts + "1, 288, \"" + strAddress + "\", 10]"),
                    HasSubstr("blanks and .,;_-/:?@() alone"));
        EXPECT_THAT(Run("preparecommunityproposal", strTexts + "900]"), HasSubstr("blanks and .,;_-/:?@() alone"));
    }
    EXPECT_EQ(Pooled().size(), 0);
}

TEST_F(GovernanceCommands, ShowWhatStrangersSay)
{
    CVotedFile<CFinalizedBudget> finalBudgets;
    for (const std::string strName : {"main", "main", "a\"\n%s\xff"}) {
        // The start blocks are 288, 432 and 576, so the two budgets called "main" have different
        // hashes and both stay in the map.
        const CFinalizedBudget budget{.strBudgetName = strName,
                                      .nBlockStart = 288 + static_cast<int>(finalBudgets.mapObjects.size()) * 144};
        finalBudgets.mapObjects[budget.GetHash()].object = budget;
    }
    budgets.finalBudgets.Import(finalBudgets);
    UniValue shown;
    ASSERT_TRUE(shown.read(Run("mnfinalbudget", R"(["show"])")));
    std::vector<std::string> names = shown.getKeys();
    ASSERT_EQ(names.size(), 3U);
    // The third name keeps only "a" and "s" after cleaning. One "main" gets a hexadecimal suffix,
    // so that neither hides the other under the same key.
    EXPECT_THAT(names, testing::IsSupersetOf({"main", "as"}));
    EXPECT_THAT(names, testing::Contains(testing::MatchesRegex("main-[0-9a-f]+")));

    // The name is shown as "tea" and is also found by that, although "t%e=a" is what is stored.
    // The description is a lone line break and becomes empty.
    const CCommunityProposal question{.strProposalName = "t%e=a", .strDescription = "\n"};
    community.proposals.Import({.mapEarlyVotes = {}, .mapObjects = {{question.GetHash(), {question, {}}}}});
    EXPECT_THAT(Run("getcommunityinfo", R"(["tea"])"), StartsWith(R"([{"Name":"tea","Description":"",)"));
}

} // namespace
