/*
 * Checks that peers who connect late are told of all proposals and votes, each peer once. A peer
 * is served after its handshake, and one call of Send() serves no more than ten. The tests read
 * the raw bytes for each peer and look for the hashes in them.
 */
#include "governance/governance_for_tests.h"
#include "governance/vote_messages.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <iterator>
#include <vector>

namespace {

class NewcomerOffers : public testing::Test, protected CTestGovernance
{
protected:
    NewcomerOffers() : CTestGovernance(2) {}

    uint256 Cast(size_t nMasternode)
    {
        const CCommunityVote vote =
            Signed(CCommunityVote{.nProposalHash = hashQuestion, .nVote = VOTE_YES}, vMasternodes[nMasternode]);
        std::string strError;
        EXPECT_EQ(questions.AddVote(vote, strError), VoteVerdict::Counted);
        return vote.GetHash();
    }
    // Which of them the peer has been told of since the last call.
    static std::vector<uint256> Heard(CNode& peer, const std::vector<uint256>& hashes)
    {
        // Taking the bytes empties the buffer, so the next call sees just what is new. The result
        // follows the order of the hashes asked for, so comparing it says nothing about the order
        // of sending.
        const std::vector<unsigned char> sent = peer.TakeUnsentBytes();
        std::vector<uint256> heard;
        std::ranges::copy_if(hashes, std::back_inserter(heard), [&](const uint256& hash) {
            return std::search(sent.begin(), sent.end(), hash.begin(), hash.end()) != sent.end();
        });
        return heard;
    }

    CVotedObjects<CCommunityProposal> questions{world};
    CNewcomerOffers<CCommunityProposal> offers{questions, world};
    // Has to come after the questions, which it is added to while the fixture is constructed.
    const uint256 hashQuestion = Add(questions, CCommunityProposal{.strProposalName = "tea?"});
};

// Whoever was not there when a vote came would never hear of it, and judge blocks without it.
TEST_F(NewcomerOffers, TellEverythingOnce)
{
    const std::vector<uint256> all{hashQuestion, Cast(0), Cast(1)};
    const CNodeHandle early = Connect();
    offers.Send();
    EXPECT_EQ(Heard(*early, all), all);

    const CNodeHandle late = Connect();
    const CNodeHandle greeting = Connect();
    greeting->fHandshakeDone = false;
    offers.Send();
    EXPECT_EQ(Heard(*early, all), std::vector<uint256>());
    EXPECT_EQ(Heard(*late, all), all);
    // A peer in the midst of its handshake is passed over but not ticked off, so it gets
    // everything once it is done.
    EXPECT_EQ(Heard(*greeting, all), std::vector<uint256>());

    greeting->fHandshakeDone = true;
    offers.Send();
    EXPECT_EQ(Heard(*late, all), std::vector<uint256>());
    EXPECT_EQ(Heard(*greeting, all), all);
}

TEST_F(NewcomerOffers, GoToAFewAtATime)
{
    std::vector<CNodeHandle> peers;
    for (int i = 0; i < 12; ++i)
        peers.push_back(Connect());
    const auto CountHeard = [&] {
        offers.Send();
        return std::ranges::count_if(peers, [](const CNodeHandle& peer) { return !peer->TakeUnsentBytes().empty(); });
    };
    // Twelve peers are served as ten and two, and then none is left.
    EXPECT_EQ(CountHeard(), 10);
    EXPECT_EQ(CountHeard(), 2);
    EXPECT_EQ(CountHeard(), 0);
}

} // namespace
