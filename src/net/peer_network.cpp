/*
 * Runs the connections of a node: it opens the listening sockets, starts and joins the threads,
 * and hands out what is to be relayed. A connection enters through AddPeer, which introduces it to
 * the chain by way of `signals` and then lists it. From then on the message handler thread visits
 * it in rounds, in which the chain first processes its messages and then sends to it. The loops
 * over peers work on a copy of the list, whose handles keep a peer alive even if it is removed
 * meanwhile. Ports are bound before Start, and Stop joins the threads before it takes away what
 * they use.
 */
#include "net/peer_network.h"

#include "chaindata/chain_params.h"
#include "foundation/clock.h"
#include "foundation/log.h"
#include "foundation/options.h"
#include "foundation/random.h"
#include "foundation/text.h"
#include "foundation/threads.h"
#include "foundation/translate.h"
#include "foundation/version.h"

#include <algorithm>
#include <cerrno>

namespace {

// Both the longest wait of the message handler between rounds and the shortest time between two
// extra turns for peers that we have called.
constexpr int64_t kMessageHandlerWaitMs = 100;

// Empty when the option is not given, which leaves the test off.
std::optional<int> OneInHowMany(const char* option)
{
    if (!HasArg(option))
        return {};
    return ToInt(GetArgString(option, ""));
}

template<typename... Args>
std::string FormatTranslated(const char* format, const Args&... args)
{
    // The text is translated before the values are filled in, so a translation has to keep the
    // placeholders of the original.
    return FormatString(RuntimeFormat(TranslateText(format)), args...);
}

// One of those that we have called, by chance. Null without any.
const CNode* ChooseCalled(const CPeerList& peers)
{
    // The plain pointers borrow from the handles in `peers`, so the result is good only as long as
    // the caller keeps that list.
    std::vector<const CNode*> vCalled;
    for (const CNodeHandle& peer : peers)
        if (!peer->fIncoming)
            vCalled.push_back(peer.get());
    return vCalled.empty() ? nullptr : vCalled[RandomBelow(vCalled.size())];
}

} // namespace

CNetworkOptions NetworkOptionsFromArgs()
{
    // The options count in thousands.
    const auto Bytes = [](const char* option, int64_t nDefault) {
        // Limited before the multiplication: a negative option becomes 0, and 5000 becomes
        // 5,000,000 bytes.
        return static_cast<size_t>(std::clamp<int64_t>(GetArgInt64(option, nDefault), 0, 1'000'000'000)) * 1000;
    };
    CNetworkOptions options;
    options.nMaxReceiveBufferBytes = Bytes("-maxreceivebuffer", 5000);
    options.nMaxSendBufferBytes = Bytes("-maxsendbuffer", 1000);
    options.vConnect = GetArgList("-connect");
    options.vAddedNodes = GetArgList("-addnode");
    options.fDnsSeed = GetArgFlag("-dnsseed", true);
    options.fForceDnsSeed = GetArgFlag("-forcednsseed", false);
    options.fMapPort = GetArgFlag("-upnp", false);
    options.nDropMessagesTest = OneInHowMany("-dropmessagestest");
    options.nFuzzMessagesTest = OneInHowMany("-fuzzmessagestest");
    return options;
}

// Opens, binds and listens in turn, and keeps the socket only when all three succeed. Each failure
// goes through Fail, which puts the same text into the log and into `strError`; after success
// `strError` is empty.
bool CPeerNetwork::BindListenPort(const CNetworkEndpoint& endpoint, std::string& strError, bool fWhitelisted)
{
    const auto Fail = [&](const std::string& text) {
        strError = text;
        LogFormat("%s\n", text);
        return false;
    };

    strError.clear();
    if (endpoint.IsOnion())
        return Fail(FormatString("Error: Bind address family for %s not supported", endpoint.ToString()));
    CSocket socket = OpenSocket(endpoint);
    if (!socket.IsOpen())
        return Fail(FormatString("Error: Couldn't open socket for incoming connections (socket returned error %s)",
                                 NetworkErrorText(errno)));
    if (!BindSocket(socket, endpoint)) {
        if (errno == EADDRINUSE)
            return Fail(
                FormatTranslated("Unable to bind to %s on this computer. Varnex Core is probably already running.",
                                 endpoint.ToString()));
        return Fail(FormatTranslated("Unable to bind to %s on this computer (bind returned error %s)",
                                     endpoint.ToString(), NetworkErrorText(errno)));
    }
    LogFormat("Bound to %s\n", endpoint.ToString());
    if (!ListenOnSocket(socket))
        return Fail(FormatTranslated("Error: Listening for incoming connections failed (listen returned error %s)",
                                     NetworkErrorText(errno)));

    // No lock guards this list, which is why ports have to be bound before Start.
    listenSockets.push_back({std::move(socket), fWhitelisted});
    // A whitelisted port is not entered among our own addresses.
    if (!fWhitelisted)
        localAddresses.AddLocal(endpoint, LOCAL_BOUND);
    return true;
}

std::vector<CNetworkEndpoint> CPeerNetwork::ListenEndpoints() const
{
    std::vector<CNetworkEndpoint> endpoints;
    for (const CListenSocket& listener : listenSockets)
        endpoints.push_back(LocalEndpoint(listener.socket));
    return endpoints;
}

void CPeerNetwork::AddWhitelistRange(const CNetworkSubnet& subnet)
{
    LOCK(cs_vWhitelistedRange);
    vWhitelistedRange.push_back(subnet);
}

bool CPeerNetwork::IsWhitelistedRange(const CNetworkAddress& address) const
{
    LOCK(cs_vWhitelistedRange);
    return std::any_of(vWhitelistedRange.begin(), vWhitelistedRange.end(),
                       [&](const CNetworkSubnet& subnet) { return subnet.Contains(address); });
}

void CPeerNetwork::Start()
{
    // The thread holds `object` by reference and the rest by value. The object has to outlive it,
    // which the join in Stop ensures for this network and its members.
    const auto StartThread = [this](const char* name, auto& object, auto body) {
        threads.emplace_back([=, &object] { RunNamedThread(name, [=, &object] { (object.*body)(); }); });
    };
    // Comes before the first thread that works on `outbound`.
    outbound.Prepare();
    if (options.fDnsSeed)
        StartThread("dnsseed", outbound, &COutboundConnections::RunDnsSeedThread);
    else
        LogFormat("DNS seeding disabled\n");
    portMapping.MapPortThreadControl(options.fMapPort);
    StartThread("net", socketThread, &CSocketThread::Run);
    StartThread("addcon", outbound, &COutboundConnections::RunAddedNodeThread);
    StartThread("opencon", outbound, &COutboundConnections::RunOutboundConnectionThread);
    StartThread("msghand", *this, &CPeerNetwork::RunMessageHandlerThread);
}

void CPeerNetwork::Interrupt()
{
    for (boost::thread& thread : threads)
        thread.interrupt();
    // An interruption is noticed only at certain points, and waiting for sockets need not be one,
    // so the "net" thread is woken as well.
    WakeSocketThread();
}

void CPeerNetwork::Stop()
{
    // Without this, an interruption of the calling thread would make join throw and leave threads
    // running on an object that may be about to be destroyed.
    const boost::this_thread::disable_interruption joinsToTheEnd;
    Interrupt();
    for (boost::thread& thread : threads)
        thread.join();
    // The destructor calls Stop again after an explicit one; with the list empty no thread is
    // joined twice.
    threads.clear();
    portMapping.MapPortThreadControl(false);
    // Only now, as the "net" thread worked with these connections and with the listening sockets
    // until it was joined.
    socketThread.EndAllConnections();
    listenSockets.clear();
}

CNodeHandle CPeerNetwork::FindPeerById(int nPeerId) const
{
    return connectedPeers.Find([&](const CNode& peer) { return peer.nPeerId == nPeerId; });
}

CNodeHandle CPeerNetwork::FindPeerByAddress(const CNetworkAddress& address) const
{
    // The conversion drops the port, so only the host is compared.
    return connectedPeers.Find([&](const CNode& peer) { return CNetworkAddress(peer.peerAddress) == address; });
}

CNodeHandle CPeerNetwork::FindPeerBySubnet(const CNetworkSubnet& subnet) const
{
    return connectedPeers.Find([&](const CNode& peer) { return subnet.Contains(peer.peerAddress); });
}

CNodeHandle CPeerNetwork::FindPeerByName(const std::string& strName) const
{
    return connectedPeers.Find([&](const CNode& peer) { return peer.strConnectName == strName; });
}

CNodeHandle CPeerNetwork::FindPeerByEndpoint(const CNetworkEndpoint& endpoint) const
{
    // In regtest the port is ignored: asked for a host on port 5000, this also finds a peer from
    // that host on port 6000.
    if (Params().GetNetworkId() == NET_REGTEST)
        return FindPeerByAddress(endpoint);
    return connectedPeers.Find([&](const CNode& peer) { return CNetworkEndpoint(peer.peerAddress) == endpoint; });
}

bool CPeerNetwork::IsOwnVersionNonce(uint64_t nNonce) const
{
    // Looks at the connections of this moment, so a nonce is forgotten once the connection it was
    // made for has left the list.
    return connectedPeers.Find([&](const CNode& peer) { return peer.nVersionNonce == nNonce; }) != nullptr;
}

CNodeHandle CPeerNetwork::AddPeer(CSocket socket, CPeerOrigin origin)
{
    const auto peer = std::make_shared<CNode>(*this, std::move(socket), std::move(origin));
    // The other threads find a peer through the list. So the chain has to know it, and our
    // "version" has to be on its way, before it is added below.
    signals.InitializeNode(peer->nPeerId, *peer);
    if (!peer->fIncoming)
        peer->SendVersionMessage();
    connectedPeers.Add(peer);
    // Lets the "net" thread take up the new socket without first waiting out its current sleep.
    WakeSocketThread();
    return peer;
}

// Goes round all peers until the thread is interrupted. A round gives the full sending turn to one
// peer by chance, to each whitelisted one and, at most every 100 ms, to one that we have called.
void CPeerNetwork::RunMessageHandlerThread()
{
    int64_t nNextCalledTurn = 0;
    for (;;) {
        const CPeerList peers = Peers();
        const auto nTrickled = static_cast<size_t>(RandomBelow(peers.size()));
        // Strangers could take nearly all turns, and delay payments so. But they cannot choose whom we call. With more
        // turns than that, one whom we have called would learn more often where a payment comes from. So they go by the
        // clock: what he sends begins new rounds.
        const CNode* pCalled = nullptr;
        // A round at 1,000,000 us sets the next such turn to 1,100,000 us; rounds begun before
        // that choose nobody. The first round always may, as the time starts at 0.
        if (const int64_t nNow = GetTimeUs(); nNow >= nNextCalledTurn) {
            nNextCalledTurn = nNow + kMessageHandlerWaitMs * 1000;
            pCalled = ChooseCalled(peers);
        }
        bool fMoreToDo = false;
        for (size_t i = 0; i < peers.size(); ++i) {
            CNode& peer = *peers[i];
            if (peer.IsDisconnectRequested())
                continue;
            // `|=` calls HandleMessages for each peer, even when an earlier one has already
            // reported more work.
            fMoreToDo |= HandleMessages(peer);
            boost::this_thread::interruption_point();
            signals.SendMessages(peer, i == nTrickled || &peer == pCalled || peer.fWhitelistedPeer);
            boost::this_thread::interruption_point();
        }
        // Work left over starts the next round at once. Otherwise a wakeup or the end of the 100
        // ms does, so that queued inventory leaves even when no message comes in.
        if (!fMoreToDo)
            messageHandlerWakeup.WaitAndLower(kMessageHandlerWaitMs);
    }
}

bool CPeerNetwork::HandleMessages(CNode& peer)
{
    constexpr bool kAnswersOnly = true;
    // While the send queue is full, new requests wait, as answering them would only add to it.
    // Answers may still be processed then, if the peer may take them.
    const auto HasMore = [&peer] {
        if (peer.IsDisconnectRequested())
            return false;
        if (peer.IsSendQueueFull())
            return peer.MayTakeAnswers() && peer.HasMessage(kAnswersOnly);
        return peer.HasWork();
    };
    const CLogCause cause(peer.nPeerId);
    if (HasMore()) {
        if (!signals.ProcessMessages(peer))
            peer.CloseSocketAndDisconnect();
        peer.EndTurn();
    }
    // Asked afresh, since processing may have filled the send queue, used up the messages or ended
    // the connection.
    return HasMore();
}

void CPeerNetwork::RelayInventoryToPeers(const CInv& inv)
{
    const int nMinVersion = signals.GetMinPeerVersion();
    const bool fMasternodeLayer = inv.IsMasternodeLayerType();
    for (const CNodeHandle& peer : Peers()) {
        // Compares the whole value, not one bit: a peer with 16 alone is passed over, while one
        // with 17 (NODE_NETWORK added) still gets it.
        const bool fWantsIt = !fMasternodeLayer || peer->nServices != NODE_BLOOM_WITHOUT_MN;
        if (fWantsIt && peer->nPeerVersion >= nMinVersion)
            peer->QueueInventory(inv);
    }
}

void CPeerNetwork::RelayTransactionToPeers(const CTransaction& tx)
{
    const CInv inv(MSG_TX, tx.GetHash());
    CDataStream bytes(STREAM_NETWORK, PROTOCOL_VERSION);
    bytes << tx;
    // Stored before any peer hears of the hash, so that it is there when the first one asks for
    // it.
    relayCache.Add(inv, std::move(bytes));

    for (const CNodeHandle& peer : Peers()) {
        if (!peer->fAcceptsTxRelay)
            continue;
        // The filter has to see the whole transaction, so this cannot go through
        // RelayInventoryToPeers, which knows only the hash. The lock is held for one peer at a
        // time.
        LOCK(peer->cs_filter);
        if (peer->peerFilter.MatchesTransaction(tx))
            peer->QueueInventory(inv);
    }
}

// Sends the transaction itself instead of announcing its hash, and asks no filter. With
// `fRelayToAll` even peers that declined transactions get it, but none before its handshake is
// done.
void CPeerNetwork::RelayLockRequestToPeers(const CTransaction& tx, bool fRelayToAll)
{
    for (const CNodeHandle& peer : Peers()) {
        if (peer->fHandshakeDone && (fRelayToAll || peer->fAcceptsTxRelay))
            peer->PushMessage("ix", tx);
    }
}
