/*
 * Keeps the questions to the community current from block to block, and stores them. NewBlock does
 * nothing until synchronisation is past this stage, then checks what is known, and offers it to
 * peers only once all is synchronised.
 */
#include "governance/community_vote_manager.h"

#include "foundation/format.h"
#include "foundation/random.h"
#include "masternode/synchronisation.h"

#include <map>

namespace {

constexpr int kBlocksUntilAllIsOffered = 1440; // about

} // namespace

void CCommunityVoteManager::NewBlock()
{
    if (world.sync.GetStatus().RequestedMasternodeAssets <= MASTERNODE_SYNC_COMMUNITY)
        return;
    proposals.CheckWaiting();
    proposals.CheckAndRemove();
    proposals.ForgetSpentVoters();
    if (!world.sync.IsSyncFinished())
        return;
    offers.Send();
    // One block in 1440, by chance, asks for everything instead of just the news, so no count has
    // to be kept.
    OfferToAll(world, CCommunityProposal::kKind, proposals.TakeNews(RandomIntBelow(kBlocksUntilAllIsOffered) == 0));
}

void CCommunityVoteManager::AddMessages(CLayerMessages& messages)
{
    AddVotedObjectMessages(messages, proposals, world);
    AddSyncRequest(messages, CCommunityProposal::kKind, world, [this](CNode& peer, const uint256& hash) {
        SendOffers(peer, CCommunityProposal::kKind, proposals.ListOffers(hash));
    });
}

void CCommunityVoteManager::WriteTo(CDataStream& stream) const
{
    const CVotedFile<CCommunityProposal> file = proposals.Export();
    constexpr int kMapsOfSeenObjects = 2;
    // ReadFrom expects four maps. A size of zero stands for an empty one; without these two, the
    // early votes would be read as seen proposals.
    for (int i = 0; i < kMapsOfSeenObjects; ++i)
        PutCompactSize(stream, 0); // what there is stands below
    stream << file.mapEarlyVotes << file.mapObjects;
}

void CCommunityVoteManager::ReadFrom(CDataStream& stream)
{
    std::map<uint256, CCommunityProposal> seenProposals;
    std::map<uint256, CCommunityVote> seenVotes;
    CVotedFile<CCommunityProposal> file;
    stream >> seenProposals >> seenVotes >> file.mapEarlyVotes >> file.mapObjects;
    // Comes last, so a stream that breaks off changes nothing.
    proposals.Import(file);
}

std::string CCommunityVoteManager::ToString() const
{
    return FormatString("Proposals: %d, Community Votes: %d", proposals.size(), proposals.CountVotes());
}
