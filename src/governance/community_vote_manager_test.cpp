/*
 * Runs the community vote manager against a test chain. One test follows a paid proposal block by
 * block: refused while its fee is young, ignored until the node has synchronised, then kept, and
 * at last marked invalid when the fee leaves the chain. The other compares its cache file with
 * fixed values.
 */
#include "governance/community_vote_manager.h"
#include "governance/governance_for_tests.h"
#include "masternode/cache_file_for_tests.h"

#include <gtest/gtest.h>

namespace {

class CommunityVote : public testing::Test, protected CTestGovernance
{
protected:
    CommunityVote() : CTestGovernance(20) {}

    static std::vector<unsigned char> Bytes(const std::string& str) { return {str.begin(), str.end()}; }

    CCommunityVoteManager manager{world};
};

TEST_F(CommunityVote, LooksAfterEachBlock)
{
    const CCommunityProposal paid = Paid(CCommunityProposal{.strProposalName = "tea?"});
    const uint256 hash = paid.GetHash();
    std::string strError;
    // Paid() puts the fee in a new block, so two more make three. The refusal does not lose the
    // proposal: a later NewBlock() takes it up without a second Add().
    EXPECT_FALSE(manager.proposals.Add(paid, strError)) << "the fee needs three blocks";
    chain.AddBlocks(2);
    manager.NewBlock();
    EXPECT_FALSE(manager.proposals.Find(hash)) << "nobody has synchronised yet";

    FinishSync();
    const CNodeHandle peer = Connect();
    manager.NewBlock();
    ASSERT_TRUE(manager.proposals.Find(hash));
    EXPECT_FALSE(peer->TakeUnsentBytes().empty()) << "peers are told how much there is";

    chain.Replace(10); // and with it the fee
    // The test's transactions live apart from its chain, so the fee has to be taken out here too.
    transactions.transactions.clear();
    manager.NewBlock();
    ASSERT_TRUE(manager.proposals.Find(hash));
    EXPECT_FALSE(manager.proposals.Find(hash)->fValid);
}

TEST_F(CommunityVote, KeepsItsFileAsAllNodesDo)
{
    const CTxIn first(uint256(1), 1), second(uint256(2), 1);
    const CCommunityProposal proposal{.strProposalName = "tea",
                                      .strDescription = "or coffee?",
                                      .nTime = 1'799'999'000,
                                      .nBlockEnd = 900,
                                      .nFeeTXHash = uint256(5)};
    const uint256 hash = proposal.GetHash();
    // Name, description and end make this hash. The time and the fee above leave it as it is.
    EXPECT_EQ(hash.ToText(), "c5b75b7242a9c44ba02e2d504c8b720f6ee7a4bab3106c853bb5c3be422d65c3");
    const CCommunityVote vote{first, hash, VOTE_YES, 1'799'999'600, Bytes("signed")};
    // A vote on a proposal that is not known here waits among the early votes under its own hash,
    // while the other is kept by the masternode's output.
    const CCommunityVote early{second, uint256(99), VOTE_NO, 1'799'999'700, Bytes("early")};
    manager.proposals.Import({.mapEarlyVotes = {{early.GetHash(), early}},
                              .mapObjects = {{hash, {proposal, {{first.prevout.HashKey(), vote}}}}}});
    CCommunityVoteManager read(world);
    ExpectFileOfModel("communityvote.dat", "MasternodeCommunityVote", manager, read, 403,
                      "8d86eb01497b2218ee81c89147fb2cb77da6e1ac06b76a2241b88fcbe41fa4fb");
}

} // namespace
