#pragma once

#include "governance/proposals.h"
#include "governance/vote_messages.h"
#include "governance/voted_objects.h"
#include "masternode/cache_file.h"

#include <string>

class CLayerMessages;

// Anybody who burns a fee can ask the community for its opinion, and masternodes answer. Nothing follows from that:
// the questions stay, whatever comes of them.
//
// Any thread may call, with no lock that comes after cs_main.
class CCommunityVoteManager : public CCachedState
{
public:
    explicit CCommunityVoteManager(const CGovernanceWorld& worldIn) : proposals(worldIn), world(worldIn) {}

    CVotedObjects<CCommunityProposal> proposals;

    // After each block, without locks: tells the peers what is new, and finds out what is still valid.
    void NewBlock();

    void AddMessages(CLayerMessages& messages);

    // The form of "communityvote.dat". CVotedObjects::CheckAndRemove comes next.
    void WriteTo(CDataStream& stream) const override;
    void ReadFrom(CDataStream& stream) override;
    std::string ToString() const override;

private:
    const CGovernanceWorld world;
    CNewcomerOffers<CCommunityProposal> offers{proposals, world};
};
