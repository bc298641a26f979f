#pragma once

#include "foundation/locks.h"
#include "net/connected_peers.h"
#include "net/peer_address.h"
#include "net/slots.h"

#include <cstddef>
#include <cstdint>
#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <vector>

class CPeerNetwork;

// The connections that we make. At most 16 of them hold a slot at a time. Everything that connects or looks up a name
// waits, at interruption points.
class COutboundConnections
{
public:
    explicit COutboundConnections(CPeerNetwork& networkIn) : network(networkIn) {}

    // The peer at this address, whether connected before or now; null when that fails. A connection made so ends with
    // its last user.
    CNodeHandle ConnectToPeer(const CPeerAddress& address);

    // One peer more, by address or by name ("host" or "host:port"). False when it is connected already, when we do not
    // want it, or when that fails. The slot, if any, goes to the peer.
    bool OpenOutboundConnection(const CPeerAddress& address, CSlotGrant slot = {});
    bool OpenOutboundConnection(const std::string& strName, CSlotGrant slot = {}, bool fOneShot = false);

    // How many peers that we call there is room for. Those that somebody named in a command take none.
    size_t CountSlots() const;

    // Has the node connected to once, to ask it for addresses.
    void QueueOneShotAddress(const std::string& strName);

    // Nodes that are kept connected, as texts. Adding is false for one that is there, removing for one that is not.
    bool AddNode(const std::string& strNode);
    bool RemoveNode(const std::string& strNode);
    std::vector<std::string> AddedNodes() const;

    // The threads.
    void Prepare(); // before they start
    void RunOutboundConnectionThread();
    void RunAddedNodeThread();
    void RunDnsSeedThread();

private:
    // Null when that fails. Fills in the address of a name.
    CNodeHandle Connect(CPeerOrigin origin);
    void ProcessOneShot();
    void ConnectToGivenPeersForEver();
    void AddFixedSeeds();
    std::optional<CPeerAddress> ChooseAddress() const;
    void ConnectToAddedNodes(uint32_t nPass);

    CPeerNetwork& network;
    std::unique_ptr<CCountingSemaphore> outboundSlots;
    bool fFixedSeedsAdded = false;

    CRecursiveMutex cs_vOneShots;
    std::deque<std::string> oneShotTargets GUARDED_BY(cs_vOneShots);

    mutable CRecursiveMutex cs_vAddedNodes;
    std::vector<std::string> addedNodeTexts GUARDED_BY(cs_vAddedNodes);
};
