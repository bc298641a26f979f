/*
 * Checks that offer rounds tell each peer of what it has not been offered yet. A newcomer gets all
 * votes, an older peer those cast since its last round, and nobody is offered anything before the
 * handshake is done. News can reach a peer as sent bytes or wait in its queue, so the tests look
 * at both.
 */
#include "governance/governance_for_tests.h"
#include "governance/vote_messages.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <utility>

namespace {

class OfferRounds : public testing::Test, protected CTestGovernance
{
protected:
    OfferRounds() : CTestGovernance(2) {}

    uint256 Cast(size_t nMasternode)
    {
        const CCommunityVote vote =
            Signed(CCommunityVote{.nProposalHash = hashQuestion, .nVote = VOTE_YES}, vMasternodes[nMasternode]);
        std::string strError;
        EXPECT_EQ(questions.AddVote(vote, strError), VoteVerdict::Counted);
        return vote.GetHash();
    }
    // What of it the peer has been told since the last call.
    static std::vector<uint256> Heard(CNode& peer, const std::vector<uint256>& hashes)
    {
        // Both places are emptied, so each call reports just what came after the one before.
        const std::vector<unsigned char> sent = peer.TakeUnsentBytes();
        const std::vector<CInv> queued = std::exchange(peer.vInventoryQueue, {});
        std::vector<uint256> heard;
        std::ranges::copy_if(hashes, std::back_inserter(heard), [&](const uint256& hash) {
            return std::search(sent.begin(), sent.end(), hash.begin(), hash.end()) != sent.end() ||
                   std::ranges::find(queued, hash, &CInv::hash) != queued.end();
        });
        return heard;
    }

    CVotedObjects<CCommunityProposal> questions{world};
    COfferRounds<CCommunityProposal> rounds{questions, world};
    // Declared after the questions, which it is added to during construction.
    const uint256 hashQuestion = Add(questions, CCommunityProposal{.strProposalName = "tea?"});
};

// Whoever was not there when a vote came would never hear of it, and judge blocks without it.
TEST_F(OfferRounds, TellNewcomersEverythingOnce)
{
    const uint256 hashFirst = Cast(0);
    const CNodeHandle early = Connect();
    rounds.Offer(false);
    const std::vector<uint256> all{hashQuestion, hashFirst};
    EXPECT_EQ(Heard(*early, all), all);

    const uint256 hashSecond = Cast(1);
    // Throws away what the vote itself may have told the peer, so that the next check sees the
    // round alone.
    Heard(*early, {});
    const CNodeHandle late = Connect();
    const CNodeHandle greeting = Connect();
    greeting->fHandshakeDone = false;
    rounds.Offer(false);
    const std::vector<uint256> votes{hashFirst, hashSecond};
    // The round offers the new vote and does not repeat the first.
    EXPECT_EQ(Heard(*early, votes), std::vector{hashSecond});
    EXPECT_EQ(Heard(*late, votes), votes);
    EXPECT_EQ(Heard(*greeting, votes), std::vector<uint256>());

    greeting->fHandshakeDone = true;
    rounds.Offer(false);
    EXPECT_EQ(Heard(*late, votes), std::vector<uint256>());
    // Having been passed over does not count as an offer, so nothing is missing now.
    EXPECT_EQ(Heard(*greeting, votes), votes);
}

} // namespace
