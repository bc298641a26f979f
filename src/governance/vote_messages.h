#pragma once

#include "foundation/locks.h"
#include "foundation/uint256.h"
#include "governance/voted_objects.h"

#include <cstddef>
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

// Answers such a request, or tells what a peer has missed.
void SendOffers(CNode& peer, const CVotedKind& kind, const std::vector<CInv>& offers);
// Tells all peers.
void OfferToAll(const CGovernanceWorld& world, const CVotedKind& kind, const std::vector<CInv>& offers);

// Tells peers that have connected since the last call of all objects and votes, once: earlier news were told to those
// who were there. Any thread may call.
template<typename Object>
class CNewcomerOffers
{
public:
    // After a start everybody is new. There can be a hundred thousand votes, so the others have to wait for the next
    // call.
    static constexpr size_t MAX_AT_ONCE = 10;

    CNewcomerOffers(const CVotedObjects<Object>& objectsIn, const CGovernanceWorld& worldIn)
        : objects(objectsIn), world(worldIn)
    {}

    void Send();

private:
    const CVotedObjects<Object>& objects;
    const CGovernanceWorld world;

    CRecursiveMutex cs;                        // a leaf
    std::set<int> setToldPeers GUARDED_BY(cs); // by their ids, of those that are connected
};
