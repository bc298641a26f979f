/*
 * Keeps a scored table of the addresses under which this node can be reached, and picks from it
 * what to tell each peer. Discover and AddLocalOnListenPort both go through AddLocal, whose checks
 * decide what is stored. Repeated sightings raise a score, which FindBestLocalAddress uses to
 * choose between addresses that a peer reaches equally well. AdvertizeLocal starts from that
 * choice, may swap in the address the peer reported, and queues the result. One lock guards both
 * the table and the network limits.
 */
#include "net/local_addresses.h"

#include "foundation/clock.h"
#include "foundation/log.h"
#include "foundation/random.h"
#include "net/peer.h"
#include "net/settings.h"
#include "sockets/socket.h"

#include <utility>

bool CLocalAddresses::AddLocal(const CNetworkEndpoint& endpoint, int nScore)
{
    if (!endpoint.IsPubliclyRoutable() || (!fDiscover && nScore < LOCAL_MANUAL) || !IsAddressReachable(endpoint))
        return false;
    LogFormat("AddLocal(%s,%i)\n", endpoint.ToString(), nScore);
    LOCK(cs_mapLocalHost);
    // The map is keyed by address without port, so the same host on another port meets its old
    // entry here.
    const auto [position, fNew] = mapLocalHost.try_emplace(endpoint, Service{nScore, endpoint.GetPort()});
    // A source at least as good as the stored score takes over the port and adds one: 2 offered to
    // a stored 2 gives 3. Offering 1 instead changes nothing, and the call still returns true.
    if (!fNew && nScore >= position->second.nScore)
        position->second = {nScore + 1, endpoint.GetPort()};
    return true;
}

bool CLocalAddresses::AddLocalOnListenPort(const CNetworkAddress& address, int nScore)
{
    return AddLocal(CNetworkEndpoint(address, GetConfiguredListenPort()), nScore);
}

void CLocalAddresses::RemoveLocal(const CNetworkAddress& address)
{
    LogFormat("RemoveLocal(%s)\n", address.ToString());
    LOCK(cs_mapLocalHost);
    mapLocalHost.erase(address);
}

void CLocalAddresses::Discover()
{
    if (!fDiscover)
        return;
    for (const CNetworkAddress& address : InterfaceAddresses())
        if (AddLocalOnListenPort(address, LOCAL_INTERFACE))
            LogFormat("Discover: %s\n", address.ToString());
}

bool CLocalAddresses::NoteLocalAddressSeen(const CNetworkAddress& address)
{
    LOCK(cs_mapLocalHost);
    const auto found = mapLocalHost.find(address);
    if (found == mapLocalHost.end())
        return false;
    ++found->second.nScore;
    return true;
}

int CLocalAddresses::GetLocalAddressScore(const CNetworkAddress& address) const
{
    LOCK(cs_mapLocalHost);
    const auto found = mapLocalHost.find(address);
    return found == mapLocalHost.end() ? 0 : found->second.nScore;
}

bool CLocalAddresses::IsLocal(const CNetworkAddress& address) const
{
    LOCK(cs_mapLocalHost);
    return mapLocalHost.contains(address);
}

std::map<CNetworkAddress, CLocalAddresses::Service> CLocalAddresses::List() const
{
    LOCK(cs_mapLocalHost);
    return mapLocalHost;
}

void CLocalAddresses::SetNetworkLimited(NetworkKind network, bool fLimited)
{
    // Addresses that belong to no network must not become limited, so IsNetworkReachable keeps
    // answering true for them.
    if (network == NET_NONE)
        return;
    LOCK(cs_mapLocalHost);
    vfLimited.at(network) = fLimited;
}

bool CLocalAddresses::IsNetworkReachable(NetworkKind network) const
{
    LOCK(cs_mapLocalHost);
    return !vfLimited.at(network);
}

std::optional<CNetworkEndpoint> CLocalAddresses::FindBestLocalAddress(const CNetworkAddress& peer) const
{
    if (!fListen)
        return {};
    std::optional<CNetworkEndpoint> best;
    std::pair<int, int> bestRank = {-1, -1};
    LOCK(cs_mapLocalHost);
    for (const auto& [address, service] : mapLocalHost) {
        const std::pair<int, int> rank = {address.GetReachabilityScore(&peer), service.nScore};
        // Pairs compare left to right, so better reachability beats a higher score. On a full tie
        // the address that comes first in the map stays.
        if (rank > bestRank) {
            bestRank = rank;
            best = CNetworkEndpoint(address, service.nPort);
        }
    }
    return best;
}

CPeerAddress CLocalAddresses::GetLocalAddressForPeer(const CNetworkAddress& peer) const
{
    // The port counts even without a known address: AdvertizeLocal may replace the address alone
    // and keep this port.
    const CNetworkEndpoint nowhere("0.0.0.0", GetConfiguredListenPort());
    CPeerAddress address(FindBestLocalAddress(peer).value_or(nowhere), nLocalServices);
    address.nTime = static_cast<uint32_t>(GetNetworkAdjustedTime());
    return address;
}

bool CLocalAddresses::IsPeerLocalAddressUsable(const CNode& peer) const
{
    const CNetworkAddress seen = peer.GetAddressSeenByPeer();
    return fDiscover && peer.peerAddress.IsPubliclyRoutable() && seen.IsPubliclyRoutable() && IsAddressReachable(seen);
}

void CLocalAddresses::AdvertizeLocal(CNode& peer) const
{
    if (!fListen || !peer.fHandshakeDone)
        return;
    CPeerAddress address = GetLocalAddressForPeer(peer.peerAddress);
    // The better we know our address, the less we trust the peer's word.
    const int nOneIn = GetLocalAddressScore(address) > LOCAL_MANUAL ? 8 : 2;
    // An unroutable address of ours gives way to a usable one from the peer without a draw.
    // Otherwise a score of 4 yields one time in 2, and a score of 5 one time in 8.
    if (IsPeerLocalAddressUsable(peer) && (!address.IsPubliclyRoutable() || RandomIntBelow(nOneIn) == 0))
        static_cast<CNetworkAddress&>(address) = peer.GetAddressSeenByPeer();
    if (address.IsPubliclyRoutable()) {
        LogFormat("AdvertizeLocal: advertizing address %s\n", address.ToString());
        peer.QueueAddress(address);
    }
}
