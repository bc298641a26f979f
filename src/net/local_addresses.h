#pragma once

#include "foundation/locks.h"
#include "net/peer_address.h"

#include <array>
#include <cstdint>
#include <map>
#include <optional>

class CNode;

// Where we know an address of ours from. Peers that see us there raise the score further.
enum LocalAddressScore : int
{
    LOCAL_INTERFACE = 1,
    LOCAL_BOUND = 2,
    LOCAL_PORT_MAPPED = 3,
    LOCAL_MANUAL = 4, // the user says so
};

// Under which addresses others can reach this node, and which networks it uses. Any thread may ask; its lock is a leaf.
class CLocalAddresses
{
public:
    struct Service
    {
        int nScore;
        uint16_t nPort;
    };

    // False when strangers cannot reach the address, its network is not used, or the user wants no discovered ones.
    bool AddLocal(const CNetworkEndpoint& endpoint, int nScore);
    bool AddLocalOnListenPort(const CNetworkAddress& address, int nScore);
    void RemoveLocal(const CNetworkAddress& address);
    // The addresses of this computer's interfaces.
    void Discover();

    // A peer sees us there. False when the address is unknown.
    bool NoteLocalAddressSeen(const CNetworkAddress& address);
    int GetLocalAddressScore(const CNetworkAddress& address) const; // 0 for an unknown one
    bool IsLocal(const CNetworkAddress& address) const;
    std::map<CNetworkAddress, Service> List() const;

    // Limited networks are neither announced nor connected to. What is not routable belongs to none.
    void SetNetworkLimited(NetworkKind network, bool fLimited = true);
    bool IsNetworkReachable(NetworkKind network) const;
    bool IsAddressReachable(const CNetworkAddress& address) const
    {
        return IsNetworkReachable(address.GetNetworkType());
    }

    // The address that a peer reaches best. None when nobody may connect to us.
    std::optional<CNetworkEndpoint> FindBestLocalAddress(const CNetworkAddress& peer) const;
    // What we tell a peer of ourselves. Not routable when we know no address.
    CPeerAddress GetLocalAddressForPeer(const CNetworkAddress& peer) const;
    // Whether the peer sees us under an address that others may reach too.
    bool IsPeerLocalAddressUsable(const CNode& peer) const;
    // Queues our address for the peer to spread: now and then the one under which it sees us.
    void AdvertizeLocal(CNode& peer) const;

private:
    mutable CRecursiveMutex cs_mapLocalHost;
    std::map<CNetworkAddress, Service> mapLocalHost GUARDED_BY(cs_mapLocalHost);
    std::array<bool, NET_MAX> vfLimited GUARDED_BY(cs_mapLocalHost){};
};
