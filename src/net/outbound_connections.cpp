/*
 * Opens the connections that this node starts itself: to peers given by the user, to nodes that
 * are kept connected, to one-shot targets and to addresses drawn from the address manager. These
 * paths check for peers that are there already and then meet in Connect, which opens the socket
 * and hands it to the network. Prepare must run before the threads, since it creates the semaphore
 * on which they wait. A slot moves from the waiting thread into the peer's origin and is given
 * back when the attempt fails.
 */
#include "net/outbound_connections.h"

#include "chaindata/chain_params.h"
#include "foundation/clock.h"
#include "foundation/log.h"
#include "net/dns_seeds.h"
#include "net/peer_network.h"
#include "sockets/host_names.h"
#include "sockets/outbound_socket.h"
#include "sockets/proxies.h"

#include <boost/thread/thread.hpp>

#include <algorithm>
#include <set>

namespace {

constexpr int kMaxOutboundSlots = 16;
constexpr int64_t kPauseMs = 500; // between two attempts
constexpr int64_t kAddedNodesPauseMs = 2 * 60 * 1000;
constexpr int64_t kWaitForDnsSeconds = 60;
constexpr int64_t kWaitForPeersMs = 11'000;

// How picky we are among the addresses that the address manager offers. Later we take what there is.
constexpr int kMaxChoices = 100;
constexpr int kChoicesWithoutRecentlyTried = 30;
constexpr int kChoicesWithDefaultPort = 50;
constexpr int64_t kRecentlyTriedSeconds = 600;

uint16_t DefaultPort()
{
    return static_cast<uint16_t>(Params().GetDefaultListenPort());
}

} // namespace

CNodeHandle COutboundConnections::ConnectToPeer(const CPeerAddress& address)
{
    if (network.localAddresses.IsLocal(address))
        return nullptr;
    if (CNodeHandle peer = network.FindPeerByEndpoint(address))
        return peer;
    // Neither the outbound flag nor a slot is set here, which is why such a peer lasts only as
    // long as its handles.
    return Connect({.address = address});
}

bool COutboundConnections::OpenOutboundConnection(const CPeerAddress& address, CSlotGrant slot)
{
    boost::this_thread::interruption_point();
    // Returning here destroys `slot`, which frees its place for the next attempt. The last test
    // compares texts: a peer that was connected by address carries the text of that address as its
    // name.
    if (network.localAddresses.IsLocal(address) || network.FindPeerByAddress(address) ||
        network.banList.IsAddressBanned(address) || network.FindPeerByName(address.ToString()))
        return false;
    return Connect({.address = address, .fOutboundNetworkPeer = true, .outboundSlotGrant = std::move(slot)}) != nullptr;
}

bool COutboundConnections::OpenOutboundConnection(const std::string& strName, CSlotGrant slot, bool fOneShot)
{
    boost::this_thread::interruption_point();
    // Only the text can be compared, since the address behind the name is not known before the
    // attempt.
    if (network.FindPeerByName(strName))
        return false;
    return Connect({.strConnectName = strName,
                    .fOutboundNetworkPeer = true,
                    .fOneShotConnection = fOneShot,
                    .outboundSlotGrant = std::move(slot)}) != nullptr;
}

CNodeHandle COutboundConnections::Connect(CPeerOrigin origin)
{
    // A reference, so that an address found for a name ends up in `origin` and goes with it to the
    // new peer.
    CPeerAddress& address = origin.address;
    const std::string& strName = origin.strConnectName;
    // An address last seen 5400 seconds ago gives 1.5 hours. A name has no such time, so it shows
    // 0.
    const double dHoursUnseen =
        strName.empty() ? static_cast<double>(GetNetworkAdjustedTime() - address.nTime) / 3600.0 : 0.0;
    LogFormatCategory("net", "trying connection %s lastseen=%.1fhrs\n", strName.empty() ? address.ToString() : strName,
                      dHoursUnseen);

    CSocket socket;
    bool fProxyFailed = false;
    const bool fConnected =
        strName.empty() ? ConnectToEndpoint(address, socket, connectTimeoutMs, &fProxyFailed)
                        : ConnectToHostName(address, socket, strName, DefaultPort(), connectTimeoutMs, &fProxyFailed);
    // When the proxy failed, nothing was learned about the target, so this does not count as an
    // attempt on it.
    if (fConnected || !fProxyFailed)
        network.addressManager.MarkAttempt(address);
    // Connecting may have taken long. If the thread was told to end meanwhile, this throws before
    // a peer is added, and unwinding releases the socket and the slot.
    boost::this_thread::interruption_point();
    return fConnected ? network.AddPeer(std::move(socket), std::move(origin)) : nullptr;
}

void COutboundConnections::QueueOneShotAddress(const std::string& strName)
{
    LOCK(cs_vOneShots);
    oneShotTargets.push_back(strName);
}

void COutboundConnections::ProcessOneShot()
{
    std::string strTarget;
    {
        // The lock covers the queue only, not the attempt, which may last until its timeout.
        // Others can queue names meanwhile.
        LOCK(cs_vOneShots);
        if (oneShotTargets.empty())
            return;
        strTarget = std::move(oneShotTargets.front());
        oneShotTargets.pop_front();
    }
    // Try instead of Wait, so that the loops that call this are not held up while all slots are
    // taken.
    CSlotGrant slot = CSlotGrant::Try(*outboundSlots);
    // A target that failed goes to the back, so the others get their turn before it is tried
    // again.
    if (slot && !OpenOutboundConnection(strTarget, std::move(slot), true))
        QueueOneShotAddress(strTarget);
}

bool COutboundConnections::AddNode(const std::string& strNode)
{
    // Search and insertion share one lock, so two callers cannot both add the same text.
    LOCK(cs_vAddedNodes);
    if (std::find(addedNodeTexts.begin(), addedNodeTexts.end(), strNode) != addedNodeTexts.end())
        return false;
    addedNodeTexts.push_back(strNode);
    return true;
}

bool COutboundConnections::RemoveNode(const std::string& strNode)
{
    LOCK(cs_vAddedNodes);
    const auto found = std::find(addedNodeTexts.begin(), addedNodeTexts.end(), strNode);
    if (found == addedNodeTexts.end())
        return false;
    addedNodeTexts.erase(found);
    return true;
}

std::vector<std::string> COutboundConnections::AddedNodes() const
{
    // The caller gets a copy and can wait for connections while it walks through it, without
    // holding the lock.
    LOCK(cs_vAddedNodes);
    return addedNodeTexts;
}

size_t COutboundConnections::CountSlots() const
{
    // With 125 connections allowed this gives 16, with 8 it gives 8.
    return static_cast<size_t>(std::min(network.options.maxConnections, kMaxOutboundSlots));
}

void COutboundConnections::Prepare()
{
    outboundSlots = std::make_unique<CCountingSemaphore>(static_cast<int>(CountSlots()));
    LOCK(cs_vAddedNodes);
    // This replaces the whole list: what AddNode added before this call stays only if the options
    // name it too.
    addedNodeTexts = network.options.vAddedNodes;
}

void COutboundConnections::RunOutboundConnectionThread()
{
    // This call does not return; only an interruption leaves it. With given peers, no address is
    // drawn from the address manager and no fixed seed is added.
    if (!network.options.vConnect.empty())
        ConnectToGivenPeersForEver();

    const int64_t nStart = GetTime();
    for (;;) {
        ProcessOneShot();
        SleepMillis(kPauseMs);
        // Blocks while all slots are taken, so an address is chosen only when there is room for
        // it, and by what is known then.
        CSlotGrant slot = CSlotGrant::Wait(*outboundSlots);
        // With a start at second 1000, the fixed seeds may come from second 1061 on, and only
        // while the address book is still empty.
        if (network.addressManager.size() == 0 && GetTime() - nStart > kWaitForDnsSeconds && !fFixedSeedsAdded)
            AddFixedSeeds();
        // Without an address, `slot` goes back at the end of this pass, and the next pass begins
        // with a pause.
        if (const std::optional<CPeerAddress> address = ChooseAddress())
            OpenOutboundConnection(*address, std::move(slot));
    }
}

void COutboundConnections::ConnectToGivenPeersForEver()
{
    // The first round is quick; after a while each attempt is followed by 5 seconds.
    for (int64_t nRound = 0;; ++nRound) {
        ProcessOneShot();
        for (const std::string& strPeer : network.options.vConnect) {
            // No slot is passed, so the given peers are not limited by the number of slots.
            OpenOutboundConnection(strPeer);
            // Round 0 pauses 0 ms, round 3 pauses 1500 ms, and from round 10 on it is 5000 ms.
            SleepMillis(kPauseMs * std::min<int64_t>(nRound, 10));
        }
        // Keeps round 0, whose inner pauses are zero, from running straight into the next one.
        SleepMillis(kPauseMs);
    }
}

void COutboundConnections::AddFixedSeeds()
{
    LogFormat("Adding fixed seed nodes as DNS doesn't seem to be available.\n");
    std::vector<CPeerAddress> seeds;
    for (const std::string& strSeed : Params().GetFixedSeeds())
        seeds.emplace_back(CNetworkEndpoint(strSeed, DefaultPort()));
    // The second argument names who told us of these addresses. No peer did, so it is our own
    // loopback address.
    network.addressManager.AddAddresses(seeds, CNetworkAddress("127.0.0.1"));
    // Never reset, so the seeds are added once at most, even if the address book is empty again
    // later.
    fFixedSeedsAdded = true;
}

std::optional<CPeerAddress> COutboundConnections::ChooseAddress() const
{
    // Peers of one owner could together decide what we see of the world: at most one of each group.
    std::set<std::vector<unsigned char>> groups;
    // Incoming peers do not count. They chose us, and could otherwise keep us from calling a group
    // just by connecting from it.
    for (const CNodeHandle& peer : network.Peers()) {
        if (!peer->fIncoming)
            groups.insert(peer->peerAddress.GetGroupKey());
    }

    const int64_t nNow = GetNetworkAdjustedTime();
    for (int nChoice = 1; nChoice <= kMaxChoices; ++nChoice) {
        const CPeerAddress address = network.addressManager.SelectForConnection();
        // This ends the whole search and not just this draw. The caller pauses and starts again
        // with a fresh set of groups.
        if (!address.IsValid() || groups.count(address.GetGroupKey()) > 0 || network.localAddresses.IsLocal(address))
            return {};
        if (!network.localAddresses.IsAddressReachable(address))
            continue;
        // An address tried 300 seconds ago is passed over in draws 1 to 29 and accepted from draw
        // 30 on.
        if (nNow - address.nLastTry < kRecentlyTriedSeconds && nChoice < kChoicesWithoutRecentlyTried)
            continue;
        // Other ports are accepted from draw 50 on, so a node that knows only such addresses still
        // finds a peer.
        if (address.GetPort() != DefaultPort() && nChoice < kChoicesWithDefaultPort)
            continue;
        return address;
    }
    return {};
}

void COutboundConnections::RunAddedNodeThread()
{
    for (uint32_t nPass = 0;; ++nPass) {
        ConnectToAddedNodes(nPass);
        SleepMillis(kAddedNodesPauseMs);
    }
}

void COutboundConnections::ConnectToAddedNodes(uint32_t nPass)
{
    const auto IsConnected = [this](const CNetworkEndpoint& endpoint) {
        return network.FindPeerByEndpoint(endpoint) != nullptr;
    };

    // If the proxy resolves names, the name goes to it as text and no lookup is made here. Then
    // only FindPeerByName can tell that the node is connected already.
    const bool fProxyLooksUpNames = HasNameResolutionProxy();
    for (const std::string& strNode : AddedNodes()) {
        std::vector<CNetworkEndpoint> endpoints;
        if (network.FindPeerByName(strNode))
            continue;
        // A node is left for the next pass when its lookup fails or when a peer is connected at
        // one of its endpoints, whichever of them this pass would have picked.
        if (!fProxyLooksUpNames && (!ResolveEndpoints(strNode, endpoints, DefaultPort(), nameLookupAllowed, 0) ||
                                    std::any_of(endpoints.begin(), endpoints.end(), IsConnected)))
            continue;

        CSlotGrant slot = CSlotGrant::Wait(*outboundSlots);
        // With three endpoints, pass 4 takes index 4 % 3 = 1, so one dead address does not block a
        // node for good.
        if (fProxyLooksUpNames)
            OpenOutboundConnection(strNode, std::move(slot));
        else // another of its addresses in each pass
            OpenOutboundConnection(CPeerAddress(endpoints[nPass % endpoints.size()]), std::move(slot));
        SleepMillis(kPauseMs);
    }
}

void COutboundConnections::RunDnsSeedThread()
{
    // With an empty address book there is nothing to wait for, and the seeds are asked at once.
    if (network.addressManager.size() > 0 && !network.options.fForceDnsSeed) {
        SleepMillis(kWaitForPeersMs);
        if (network.Peers().size() >= 2) {
            LogFormat("P2P peers available. Skipped DNS seeding.\n");
            return;
        }
    }

    // Names that come back through the callback become one-shot targets, which the outbound thread
    // connects to through ProcessOneShot.
    LoadAddressesFromDnsSeeds(network.addressManager, Params().GetDnsSeeds(),
                              [this](const std::string& strName) { QueueOneShotAddress(strName); });
}
