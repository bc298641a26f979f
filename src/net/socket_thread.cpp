/*
 * Runs the one loop that accepts connections, reads from peers, sends what is queued for them and
 * drops those that leave or fall silent. Each round first clears away departed peers, then polls
 * every socket and serves whatever is ready. A peer goes in two steps: it leaves the network's
 * list and its socket is closed, but its end is announced only when no other thread holds a handle
 * any more. The poll entries tie the steps of a round together, because sockets are found again by
 * their position in them.
 */
#include "net/socket_thread.h"

#include "foundation/clock.h"
#include "foundation/log.h"
#include "foundation/ui_signals.h"
#include "net/peer_network.h"

#include <boost/thread/thread.hpp>

#include <algorithm>
#include <cerrno>

namespace {

// How long the thread sleeps when nothing happens: so late it may notice that a peer has become silent.
constexpr int kIdleWaitMs = 500;
// The same while somebody still uses a peer that is gone, or when the system has no descriptor to wake us.
constexpr int kShortWaitMs = 50;
constexpr int kAcceptPauseMs = 300;

// So many of the allowed connections are kept from incoming peers.
constexpr int kOutboundReserve = 16;

constexpr int64_t kFirstMessageSeconds = 60;
constexpr int64_t kInactivitySeconds = 20 * 60;
constexpr int64_t kInactivitySecondsWithoutPings = 90 * 60;
constexpr int kFirstVersionWithPings = 60001;

// The process or the system has run out of descriptors or memory. Trying again at once would fail
// the same way.
bool IsOutOfDescriptors(int nError)
{
    return nError == EMFILE || nError == ENFILE || nError == ENOBUFS || nError == ENOMEM;
}

} // namespace

void CSocketThread::Run()
{
    for (;;) {
        RemovePeers();
        EndRemovedPeers();
        ReportConnectionCount();

        // One list serves both the polling and the serving, since results are matched by position.
        // A peer accepted in between is polled from the next round on. The list must end with the
        // round: its handles count as uses, and RemovePeers would otherwise never see a peer as
        // unused.
        const CPeerList peers = network.Peers();
        WaitForSockets(peers);
        boost::this_thread::interruption_point();
        AcceptConnections();
        ServePeers(peers);
        network.peerClocks.FollowOurClock();
    }
}

void CSocketThread::RemovePeers()
{
    // The list alone holds the peer, which nobody wanted for its own sake, and nothing is under way.
    const auto IsUnused = [](const CNodeHandle& peer) {
        // Only outgoing connections outside the regular outbound ones can end this way. Anything
        // still waiting to be handled or sent keeps them.
        return !peer->fIncoming && !peer->fOutboundNetworkPeer && peer.use_count() == 1 &&
               peer->receivedMessages.IsEmpty() && peer->nSendSize == 0;
    };
    const auto IsLeaving = [&](const CNodeHandle& peer) { return peer->fDisconnectRequested || IsUnused(peer); };

    for (CNodeHandle& peer : network.connectedPeers.TakeOut(IsLeaving)) {
        // The slot becomes free now, not when the last handle goes, so a new connection need not
        // wait for a slow user of this one.
        peer->outboundSlotGrant.Release();
        peer->CloseSocketAndDisconnect();
        // Moved, not copied: another handle would spoil the count that EndRemovedPeers relies on.
        disconnectedPeers.push_back(std::move(peer));
    }
}

void CSocketThread::EndRemovedPeers()
{
    // Nobody can get a new handle but from an old one. So who holds the only one holds it alone for good.
    const auto inUse = std::partition(disconnectedPeers.begin(), disconnectedPeers.end(),
                                      [](const CNodeHandle& peer) { return peer.use_count() == 1; });
    // The ids are saved first, because erasing destroys the peers, and FinalizeNode is to be
    // called only after that.
    std::vector<int> ids;
    for (auto peer = disconnectedPeers.begin(); peer != inUse; ++peer)
        ids.push_back((*peer)->nPeerId);
    disconnectedPeers.erase(disconnectedPeers.begin(), inUse);
    for (const int nPeerId : ids)
        network.signals.FinalizeNode(nPeerId);
}

void CSocketThread::ReportConnectionCount()
{
    const size_t nConnections = network.Peers().size();
    if (nConnections != nPreviousConnections)
        nodeUISignals.ConnectionCountChanged(static_cast<int>(nConnections));
    nPreviousConnections = nConnections;
}

void CSocketThread::WaitForSockets(const CPeerList& peers)
{
    const int nWaker = network.socketThreadWaker.Descriptor();
    const bool fAccepting = GetTimeMs() >= nAcceptAgainMs;

    // The order is fixed: the waker, then one entry for each listener, then the peers.
    // AcceptConnections and ServePeers compute their indexes from it.
    pollEntries.clear();
    pollEntries.push_back({nWaker, POLLIN, 0});
    // poll ignores a negative descriptor. During a pause the listener thus keeps its place but
    // cannot wake the thread.
    for (const auto& listener : network.listenSockets)
        pollEntries.push_back({fAccepting ? listener.socket.Descriptor() : -1, POLLIN, 0});
    for (const CNodeHandle& peer : peers) {
        const size_t nUnsent = peer->nSendSize; // looked at once: what empties meanwhile is writable, and wakes us
        // While the queue is full, the bytes stay with the system, and TCP slows the sender down.
        // POLLRDHUP below still tells when the peer leaves.
        const int nReading = peer->IsReceiveQueueFull(nUnsent) ? 0 : POLLIN;
        const int nWriting = nUnsent > 0 ? POLLOUT : 0;
        pollEntries.push_back({peer->socket.Descriptor(), static_cast<short>(nReading | nWriting | POLLRDHUP), 0});
    }

    // Nothing wakes the thread when another one drops its handle to a removed peer, so it looks
    // again soon.
    const bool fWaitLong = disconnectedPeers.empty() && nWaker >= 0;
    if (PollSockets(pollEntries, fWaitLong ? kIdleWaitMs : kShortWaitMs) < 0) {
        LogFormat("socket select error %s\n", NetworkErrorText(errno));
        // A poll that fails returns at once, and without the pause the loop would spin.
        SleepMillis(kShortWaitMs);
    }
    // Reset before the work of the round, so that a wake during that work ends the next wait.
    network.socketThreadWaker.Reset();
}

void CSocketThread::AcceptConnections()
{
    // At most one connection is accepted per listener and round. If more wait, the next poll
    // reports the listener again.
    for (size_t i = 0; i < network.listenSockets.size(); ++i) {
        if (pollEntries[1 + i].revents == 0)
            continue;
        const auto& listener = network.listenSockets[i];
        CPeerOrigin origin;
        CSocket socket = AcceptConnection(listener.socket, origin.address);
        if (!socket.IsOpen()) {
            // Saved before logging, which may change errno.
            const int nError = errno;
            if (!IsTemporaryError(nError))
                LogFormat("socket error accept failed: %s\n", NetworkErrorText(nError));
            if (IsOutOfDescriptors(nError))
                nAcceptAgainMs = GetTimeMs() + kAcceptPauseMs; // the connection waits, and would wake us at once
            continue;
        }

        origin.fIncoming = true;
        origin.fWhitelistedPeer = listener.fWhitelisted || network.IsWhitelistedRange(origin.address);
        const CPeerList peers = network.Peers();
        // Counted anew for each connection, so one accepted just before is included. With
        // maxConnections at 125, 109 incoming peers fit and the next is dropped. Being whitelisted
        // helps against a ban, not against this limit.
        const auto nIncoming =
            std::count_if(peers.begin(), peers.end(), [](const CNodeHandle& peer) { return peer->fIncoming; });
        if (nIncoming >= network.options.maxConnections - kOutboundReserve)
            LogFormatCategory("net", "connection from %s dropped (full)\n", origin.address.ToString());
        else if (!origin.fWhitelistedPeer && network.banList.IsAddressBanned(origin.address))
            LogLimited("connection from %s dropped (banned)\n", origin.address.ToString());
        else
            network.AddPeer(std::move(socket), std::move(origin));
    }
}

void CSocketThread::ServePeers(const CPeerList& peers)
{
    // The peers come last. With a waker, two listeners and five peers there are 8 entries, and the
    // first peer is at 3.
    const size_t nFirstPeer = pollEntries.size() - peers.size();
    const int64_t nNow = GetTime();
    for (size_t i = 0; i < peers.size(); ++i) {
        boost::this_thread::interruption_point();
        CNode& peer = *peers[i];
        const short nReady = pollEntries[nFirstPeer + i].revents;
        // Errors and hangups are reported without being asked for. They go to Receive as well,
        // where reading yields the last bytes or the reason for the end.
        if (nReady & (POLLIN | POLLERR | POLLHUP))
            Receive(peer);
        else if (nReady & POLLRDHUP)
            peer.CloseSocketAndDisconnect(); // it has left, and there is no room for its last words
        if (nReady & POLLOUT) {
            LOCK(peer.cs_vSend);
            peer.SendQueuedMessages();
        }
        DisconnectIfSilent(peer, nNow);
    }
}

void CSocketThread::Receive(CNode& peer)
{
    // A positive result is a number of bytes, zero means that the peer has closed its side, and a
    // negative one leaves the reason in errno. After a temporary error nothing is done, and a
    // later poll tells when to try again.
    const ssize_t nResult = ReceiveFromSocket(peer.socket, receiveBuffer);
    if (nResult > 0) {
        if (!peer.ReceiveBytes(std::span(receiveBuffer).first(static_cast<size_t>(nResult))))
            peer.CloseSocketAndDisconnect();
    } else if (nResult == 0) {
        // An end that we asked for ourselves is not worth a log line.
        if (!peer.fDisconnectRequested)
            LogFormatCategory("net", "socket closed\n");
        peer.CloseSocketAndDisconnect();
    } else if (!IsTemporaryError(errno)) {
        if (!peer.fDisconnectRequested)
            LogLimited("socket recv error %s\n", NetworkErrorText(errno));
        peer.CloseSocketAndDisconnect();
    }
}

void CSocketThread::DisconnectIfSilent(CNode& peer, int64_t nNow)
{
    // For its first minute a peer may be silent. After that, something must have gone both ways,
    // and the limits below apply.
    if (nNow - peer.nConnectedTime <= kFirstMessageSeconds)
        return;
    const int64_t nSilentIn = nNow - peer.nLastRecvTime;
    const int64_t nSilentOut = nNow - peer.nLastSendTime;
    // Peers below version 60001 may be silent for 90 minutes instead of 20. For our own sending
    // the limit is 20 minutes with all of them.
    const int64_t nMaxSilentIn =
        peer.nPeerVersion >= kFirstVersionWithPings ? kInactivitySeconds : kInactivitySecondsWithoutPings;
    // Zero when no ping is pending, so the ping timeout cannot strike then. Unlike the other times
    // here it is in microseconds.
    const int64_t nPingMicros = peer.nPendingPingNonce == 0 ? 0 : GetTimeUs() - peer.nPingStartMicros;

    if (peer.nLastRecvTime == 0 || peer.nLastSendTime == 0)
        LogFormatCategory("net", "socket no message in first 60 seconds, %d %d from %d\n", peer.nLastRecvTime != 0,
                          peer.nLastSendTime != 0, peer.nPeerId);
    else if (nSilentOut > kInactivitySeconds)
        LogFormat("socket sending timeout: %is\n", nSilentOut);
    else if (nSilentIn > nMaxSilentIn)
        LogFormat("socket receive timeout: %is\n", nSilentIn);
    else if (nPingMicros > kInactivitySeconds * 1'000'000)
        LogFormat("ping timeout: %fs\n", 0.000001 * static_cast<double>(nPingMicros));
    else
        return;
    peer.CloseSocketAndDisconnect();
}

// Ends every peer without waiting for other users of it, unlike EndRemovedPeers. It must not run
// beside Run, since both change disconnectedPeers without a lock.
void CSocketThread::EndAllConnections()
{
    for (CNodeHandle& peer : network.connectedPeers.TakeOut([](const CNodeHandle&) { return true; })) {
        peer->outboundSlotGrant.Release();
        peer->CloseSocketAndDisconnect();
        disconnectedPeers.push_back(std::move(peer));
    }
    // Whoever still holds a handle drops the last one; the chain hears of the end now.
    for (CNodeHandle& peer : std::exchange(disconnectedPeers, {})) {
        // Read before the reset, which may destroy the peer.
        const int nPeerId = peer->nPeerId;
        peer.reset();
        network.signals.FinalizeNode(nPeerId);
    }
    // Should the loop run again, its first connections count as a change and are reported.
    nPreviousConnections = 0;
}
