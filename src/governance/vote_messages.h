#pragma once

#include "foundation/locks.h"
#include "foundation/uint256.h"
#include "governance/voted_objects.h"

#include <functional>
#include <set>
#include <vector>

class CLayerMessages;
class CNode;

// The talk of peers about proposals, final budgets and votes.

// Takes them from peers, and serves them.
template<typename Object>
void AddVotedObjectMessages(CLayerMessages& messages, CVotedObjects<Object>& objects, const CGovernanceWorld& world);

// Has requests answered for one object, or for all, which a peer of the main network may make once in a connection.
void AddSyncRequest(CLayerMessages& messages, const CVotedKind& kind, const CGovernanceWorld& world,
                    std::function<void(CNode& peer, const uint256& hash)> Answer);

// Answers such a request.
void SendOffers(CNode& peer, const CVotedKind& kind, const std::vector<CInv>& offers);

// Tells the peers what there is, round after round: all of them the news, and whoever has connected since the last
// round everything, as news were told only to those who were there. Any thread may call.
template<typename Object>
class COfferRounds
{
public:
    COfferRounds(CVotedObjects<Object>& objectsIn, const CGovernanceWorld& worldIn) : objects(objectsIn), world(worldIn)
    {}

    // With `fAll`, all votes are news.
    void Offer(bool fAll);

private:
    CVotedObjects<Object>& objects;
    const CGovernanceWorld world;

    CRecursiveMutex cs;                        // a leaf
    std::set<int> setToldPeers GUARDED_BY(cs); // by their ids, in the last round
};
