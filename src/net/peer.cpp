/*
 * Keeps the state of one connection: the messages that wait to be sent, the bytes that came in,
 * what the peer knows and what it is to be asked for. Outgoing messages pass through
 * FinishOutgoingMessage, which sends at once if nothing waits and otherwise leaves them to the
 * socket thread. Incoming bytes enter through ReceiveBytes, leave as whole messages through
 * TakeMessage, and count until EndTurn. Whenever a full queue gets room again, the thread that had
 * paused because of it is woken. Scheduled requests also count towards a total of the whole
 * network.
 */
#include "net/peer.h"

#include "foundation/clock.h"
#include "foundation/log.h"
#include "foundation/random.h"
#include "foundation/settings.h"
#include "foundation/text.h"
#include "foundation/version.h"
#include "net/peer_network.h"
#include "net/settings.h"
#include "sockets/proxies.h"

#include <algorithm>
#include <cerrno>
#include <limits>

namespace {

constexpr unsigned char kRejectObsolete = 17;
constexpr size_t kMaxAddressesToAnnounce = 1000;
// Of 200 bytes each. When many peers name much that they may not have, there is less room for each. Payments have as
// much again for themselves: whoever names them first and sends none must not keep us from asking others.
constexpr size_t kMaxScheduledRequests = 50'000, kMaxWhileMany = 1000;
// Compared with the requests of all peers together, not with those of one.
constexpr size_t kMany = 100'000;
constexpr size_t kUsualReceiveLimit = 1'000'000;

// A small message takes much more than its bytes.
size_t MemoryOf(const std::vector<unsigned char>& message)
{
    // `nSendSize` grows and shrinks by this value, so it must give the same result for a message
    // when it is queued and when it is gone.
    return message.size() + 64;
}

int NextPeerId()
{
    // Atomic, so that peers made on different threads at the same time still get different
    // numbers.
    static std::atomic<int> nLastNodeId{0};
    return nLastNodeId++;
}

// Changes a message at random places, now and then: one time in `nChance`, and after a change one time in two.
void Fuzz(std::vector<unsigned char>& bytes, int nChance)
{
    for (; RandomIntBelow(nChance) == 0; nChance = 2) {
        // Needs at least one byte to choose from, which the header provides.
        const auto position = bytes.begin() + static_cast<ptrdiff_t>(RandomBelow(bytes.size()));
        const auto byte = static_cast<unsigned char>(RandomIntBelow(256));
        switch (RandomIntBelow(3)) {
        case 0:
            *position ^= byte;
            break;
        case 1:
            // The header must stay whole: its last fields are still to be filled in.
            if (bytes.size() > CMessageHeader::SIZE)
                bytes.erase(position);
            break;
        default:
            bytes.insert(position, byte);
        }
    }
}

} // namespace

// Members are initialised in the order of their declaration. `fTakesOutboundSlot` therefore still
// sees the grant that `outboundSlotGrant` moves away later; moving that member further up would
// make the flag false. The nonce starts at 2, so it is never 0 or 1. A send buffer of 1,000,000
// bytes gives room for 1000 known inventory entries.
CNode::CNode(CPeerNetwork& networkIn, CSocket socketIn, CPeerOrigin origin)
    : network(networkIn),
      nPeerId(NextPeerId()),
      peerAddress(origin.address),
      strConnectName(origin.strConnectName.empty() ? origin.address.ToString() : std::move(origin.strConnectName)),
      fIncoming(origin.fIncoming),
      fWhitelistedPeer(origin.fWhitelistedPeer),
      fOutboundNetworkPeer(origin.fOutboundNetworkPeer),
      fOneShotConnection(origin.fOneShotConnection),
      fTakesOutboundSlot(static_cast<bool>(origin.outboundSlotGrant)),
      nConnectedTime(GetTime()),
      nVersionNonce(2 + RandomBelow(std::numeric_limits<uint64_t>::max() - 2)),
      setKnownInventory(network.options.nMaxSendBufferBytes / 1000),
      socket(std::move(socketIn)),
      outboundSlotGrant(std::move(origin.outboundSlotGrant))
{
    if (fLogPeerIPs)
        LogFormatCategory("net", "Added connection to %s peer=%d\n", strConnectName, nPeerId);
    else
        LogFormatCategory("net", "Added connection peer=%d\n", nPeerId);
}

CNode::~CNode()
{
    // Requests still waiting here leave the network's total with the peer. Otherwise the total
    // would stay too high and push the other peers to the smaller limit.
    network.nScheduledRequests -= mapRequestSchedule.size();
}

void CNode::SetSubVersion(const std::string& strRaw)
{
    LOCK(cs_details);
    // Sanitised when it is stored, so all readers get the same filtered text.
    strSubVersion = SanitizeText(strRaw);
}

std::string CNode::GetSubVersion() const
{
    LOCK(cs_details);
    return strSubVersion;
}

void CNode::SetAddressSeenByPeer(const CNetworkEndpoint& address)
{
    LOCK(cs_details);
    addrSeenByPeer = address;
}

CNetworkEndpoint CNode::GetAddressSeenByPeer() const
{
    LOCK(cs_details);
    return addrSeenByPeer;
}

void CNode::CopyStatsTo(CPeerStats& stats) const
{
    stats.nPeerId = nPeerId;
    stats.nServices = nServices;
    stats.nLastSendTime = nLastSendTime;
    stats.nLastRecvTime = nLastRecvTime;
    stats.nConnectedTime = nConnectedTime;
    stats.nClockOffset = nClockOffset;
    stats.strConnectName = strConnectName;
    stats.nPeerVersion = nPeerVersion;
    stats.strSubVersion = GetSubVersion();
    stats.fIncoming = fIncoming;
    stats.nAnnouncedHeight = nAnnouncedHeight;
    stats.nBytesSent = nBytesSent;
    stats.nBytesReceived = nBytesReceived;
    stats.fWhitelistedPeer = fWhitelistedPeer;

    constexpr double dMicrosPerSecond = 1e6;
    // Read once, so that the test and the subtraction below use the same value even if another
    // thread changes it in between.
    const int64_t nPingStart = nPingStartMicros;
    const bool fPingWaits = nPendingPingNonce != 0 && nPingStart != 0;
    stats.dPingSeconds = static_cast<double>(nPingRoundTripMicros) / dMicrosPerSecond;
    stats.dPingWaitSeconds = fPingWaits ? static_cast<double>(GetTimeUs() - nPingStart) / dMicrosPerSecond : 0;

    // Until the peer has told us an address, this is not valid and the text stays empty.
    const CNetworkEndpoint seen = GetAddressSeenByPeer();
    stats.strLocalAddress = seen.IsValid() ? seen.ToString() : "";
}

void CNode::CloseSocketAndDisconnect()
{
    // Only the first caller goes on, so the socket is shut down once however many threads ask for
    // it.
    if (fDisconnectRequested.exchange(true))
        return;
    LogFormatCategory("net", "disconnecting peer=%d\n", nPeerId);
    // Shut down but not closed: another thread may still be using the descriptor.
    ShutDownSocket(socket);
    network.WakeSocketThread();
}

bool CNode::DisconnectOldProtocol(int nRequired, const std::string& strLastCommand)
{
    // Before its "version" a peer has version 0, so a call that early disconnects it for any
    // positive `nRequired`.
    if (nPeerVersion >= nRequired)
        return false;
    LogLimited("%s : peer=%d using obsolete version %i; disconnecting\n", "DisconnectOldProtocol", nPeerId,
               nPeerVersion.load());
    // Must come before the disconnect, after which FinishOutgoingMessage drops whatever it is
    // given.
    PushMessage("reject", strLastCommand, kRejectObsolete,
                FormatString("Version must be %d or greater", network.signals.GetMinPeerVersion()));
    CloseSocketAndDisconnect();
    return true;
}

void CNode::SendVersionMessage()
{
    const bool fShowItsAddress = peerAddress.IsPubliclyRoutable() && !IsProxyAddress(peerAddress);
    const CPeerAddress addrYou = fShowItsAddress ? peerAddress : CPeerAddress(CNetworkEndpoint("0.0.0.0"));
    const CPeerAddress addrMe = network.localAddresses.GetLocalAddressForPeer(peerAddress);
    const int nHeight = network.signals.GetHeight();
    const int64_t nTime = fIncoming ? GetNetworkAdjustedTime() : GetTime();

    // The values are written one after the other without names, so their order and types are the
    // format of the message.
    PushMessage("version", PROTOCOL_VERSION, nLocalServices.load(), nTime, addrYou, addrMe, nVersionNonce,
                FormatUserAgent(ClientName, ClientVersionNumber, {}), nHeight, true);

    if (fLogPeerIPs)
        LogFormatCategory("net", "send version message: version %d, blocks=%d, us=%s, them=%s, peer=%d\n",
                          PROTOCOL_VERSION, nHeight, addrMe.ToString(), addrYou.ToString(), nPeerId);
    else
        LogFormatCategory("net", "send version message: version %d, blocks=%d, us=%s, peer=%d\n", PROTOCOL_VERSION,
                          nHeight, addrMe.ToString(), nPeerId);
}

void CNode::FinishOutgoingMessage(std::string_view command, CMessageWriter message)
{
    if (fDisconnectRequested)
        return;
    const CNetworkOptions& options = network.options;
    if (options.nDropMessagesTest && RandomIntBelow(*options.nDropMessagesTest) == 0) {
        LogFormatCategory("net", "dropmessages DROPPING SEND MESSAGE\n");
        return;
    }
    // Waits for the handshake, since a damaged "version" could keep the connection from ever
    // coming about. It also comes before Finish, which completes the header for the bytes as they
    // are then.
    if (options.nFuzzMessagesTest && fHandshakeDone)
        Fuzz(message.Bytes(), *options.nFuzzMessagesTest);

    std::vector<unsigned char> bytes = std::move(message).Finish();
    LogFormatCategory("net", "sending: %s (%d bytes) peer=%d\n", command, bytes.size() - CMessageHeader::SIZE, nPeerId);

    LOCK(cs_vSend);
    const bool fNothingWaited = vSendQueue.empty();
    // Counted before the move, which takes the bytes away.
    nSendSize += MemoryOf(bytes);
    vSendQueue.push_back(std::move(bytes));
    // If something waited already, the socket thread is sending, and this message follows in its
    // turn.
    if (!fNothingWaited)
        return;
    SendQueuedMessages();
    if (!vSendQueue.empty())
        network.WakeSocketThread(); // so that it waits until the connection takes more
}

void CNode::SendQueuedMessages()
{
    // A peer without a socket just collects its messages, until TakeUnsentBytes fetches them.
    if (!socket.IsOpen())
        return;
    const bool fWasFull = IsSendQueueFull();
    while (!vSendQueue.empty()) {
        // If 400 of 1000 bytes went out last time, `nSendOffset` is 400 and this is the remaining
        // 600.
        const std::span<const unsigned char> unsent = std::span(vSendQueue.front()).subspan(nSendOffset);
        const ssize_t nResult = SendToSocket(socket, unsent);
        // A temporary error only means that the connection takes nothing now, and the message
        // stays in front. Any other error ends the connection.
        if (nResult < 0 && !IsTemporaryError(errno)) {
            if (!fDisconnectRequested)
                LogLimited("socket send error %s\n", NetworkErrorText(errno));
            CloseSocketAndDisconnect();
        }
        if (nResult <= 0)
            break;

        const auto nSent = static_cast<size_t>(nResult);
        nLastSendTime = GetTime();
        nBytesSent += nSent;
        network.RecordBytesSent(nSent);
        nSendOffset += nSent;
        // The connection took only a part, so it is full for now. The offset remembers where to go
        // on.
        if (nSent < unsent.size())
            break;
        // A message counts in full until its last byte is sent, as its memory is not freed
        // earlier.
        nSendSize -= MemoryOf(vSendQueue.front());
        nSendOffset = 0;
        vSendQueue.pop_front();
    }
    // Only the change from full to not full wakes the handler, not each message that is sent.
    if (fWasFull && !IsSendQueueFull())
        network.WakeMessageHandler();
}

std::vector<unsigned char> CNode::TakeUnsentBytes()
{
    LOCK(cs_vSend);
    std::vector<unsigned char> bytes;
    for (const auto& message : vSendQueue)
        bytes.insert(bytes.end(), message.begin(), message.end());
    // Cuts off what was already sent of the first message. With an empty queue the offset is 0 and
    // nothing is cut.
    bytes.erase(bytes.begin(), bytes.begin() + static_cast<ptrdiff_t>(nSendOffset));
    vSendQueue.clear();
    nSendOffset = 0;
    nSendSize = 0;
    return bytes;
}

bool CNode::IsSendQueueFull() const
{
    return nSendSize >= network.options.nMaxSendBufferBytes;
}

bool CNode::MayTakeAnswers() const
{
    // With a buffer of 1,000,000 bytes, the queue is full at 1,000,000, but blocks and payments
    // are still taken until 2,000,000 plus one largest payload.
    return nSendSize < 2 * network.options.nMaxSendBufferBytes + CReceivedMessages::MAX_PAYLOAD;
}

// Many peers that only send could have us keep as much for each of them as the one needs that we load the chain from.
bool CNode::IsReceiveQueueFull(size_t nUnsent) const
{
    const size_t nLimit = network.options.nMaxReceiveBufferBytes;
    // With a limit of 5,000,000 bytes, the peer that sends the chain may use all of it while
    // nothing waits to be sent to it; in any other case 1,000,000 applies.
    return receivedMessages.IsFull(fSendsChain && nUnsent == 0 ? nLimit : std::min(nLimit, kUsualReceiveLimit));
}

void CNode::EndTurn()
{
    // Must be asked before NoteStillKept, which changes what counts as kept here.
    const bool fWasFull = IsReceiveQueueFull(nSendSize);
    receivedMessages.NoteStillKept(talk ? talk->ListsLeft() : 0);
    if (fWasFull && !IsReceiveQueueFull(nSendSize))
        network.WakeSocketThread(); // which had stopped reading
}

bool CNode::ReceiveBytes(std::span<const unsigned char> bytes)
{
    // Time and bytes are recorded before the outcome is known, so an oversized message counts as
    // well.
    nLastRecvTime = GetTime();
    nBytesReceived += bytes.size();
    network.RecordBytesReceived(bytes.size());

    switch (receivedMessages.Append(bytes)) {
    case CReceivedMessages::Outcome::Oversized:
        LogFormatCategory("net", "Oversized message from peer=%i, disconnecting\n", nPeerId);
        return false;
    // The handler is woken for whole messages only, as it could do nothing with a part of one.
    case CReceivedMessages::Outcome::Completed:
        network.WakeMessageHandler();
        break;
    case CReceivedMessages::Outcome::Incomplete:
        break;
    }
    return true;
}

std::optional<CReceivedMessage> CNode::TakeMessage(bool fAnswersOnly)
{
    const bool fWasFull = IsReceiveQueueFull(nSendSize);
    // The version is read at this moment and not on arrival, so a change made while handling one
    // message holds for the next, even if that was already waiting.
    std::optional<CReceivedMessage> message = receivedMessages.Take(nReceiveStreamVersion, fAnswersOnly);
    if (fWasFull && !IsReceiveQueueFull(nSendSize))
        network.WakeSocketThread();
    return message;
}

void CNode::MarkInventoryKnown(const CInv& inv)
{
    LOCK(cs_inventory);
    setKnownInventory.Insert(inv);
}

bool CNode::KnowsInventory(const CInv& inv) const
{
    LOCK(cs_inventory);
    return setKnownInventory.Contains(inv);
}

void CNode::QueueInventory(const CInv& inv)
{
    LOCK(cs_inventory);
    // Queueing does not mark the object as known, so until someone does, a second call adds it
    // again.
    if (!setKnownInventory.Contains(inv))
        vInventoryQueue.push_back(inv);
}

void CNode::FulfilledRequest(const std::string& strName)
{
    LOCK(cs_details);
    setFulfilledRequests.insert(strName);
}

bool CNode::HasFulfilledRequest(const std::string& strName) const
{
    LOCK(cs_details);
    return setFulfilledRequests.count(strName) > 0;
}

void CNode::ClearFulfilledRequest(const std::string& strName)
{
    LOCK(cs_details);
    setFulfilledRequests.erase(strName);
}

bool CNode::MayScheduleRequest(const CInv& inv) const
{
    // While the network has fewer than 100,000 requests waiting, a peer is held to about 50,000,
    // or 100,000 for urgent ones. Beyond that it is about 1000 and 2000.
    const size_t nMax = network.nScheduledRequests < kMany ? kMaxScheduledRequests : kMaxWhileMany;
    return mapRequestSchedule.size() <= (CRequestTimes::IsUrgent(inv) ? 2 * nMax : nMax) &&
           !mapScheduledRequests.contains(inv);
}

void CNode::ScheduleRequest(const CInv& inv, int64_t nMicros)
{
    // Each map entry keeps the iterator of its twin in the schedule, which stays valid while other
    // entries come and go. The object must not be scheduled yet: the schedule would gain an entry
    // that the map does not refer to, and CancelRequest could not find it.
    mapScheduledRequests.emplace(inv, mapRequestSchedule.emplace(nMicros, inv));
    ++network.nScheduledRequests;
}

void CNode::ScheduleInventoryRequest(const CInv& inv)
{
    const int64_t nLast = network.requestTimes.LastOf(inv);
    const bool fMayWait = MayScheduleRequest(inv);
    // What is asked for at once takes no room for long. Payments are, as nobody names them twice.
    const bool fMayGoAtOnce = nLast == 0 || CRequestTimes::IsUrgent(inv);
    // `fMayWait` is also false for an object that waits already, so that case is tested again
    // before the exception for immediate requests applies.
    if (!fMayWait && (!fMayGoAtOnce || mapScheduledRequests.contains(inv)))
        return;
    LogFormatCategory("net", "askfor %s  %d (%s) peer=%d\n", inv.ToString(), nLast,
                      FormatDateTime("%H:%M:%S", nLast / 1'000'000), nPeerId);
    const int64_t nTime = network.requestTimes.Schedule(inv);
    // Time 0 lies before any current time, so the next TakeDueRequest calls find it due, ahead of
    // all later ones.
    ScheduleRequest(inv, fMayWait ? nTime : 0);
}

void CNode::ScheduleRepeatedRequest(const CInv& inv, int64_t nSeconds)
{
    // Without room, or when the object waits already, the repeat is dropped and an earlier entry
    // keeps its time.
    if (MayScheduleRequest(inv))
        ScheduleRequest(inv, GetTimeUs() + nSeconds * 1'000'000);
}

std::optional<CInv> CNode::TakeDueRequest(int64_t nNowMicros)
{
    const auto first = mapRequestSchedule.begin();
    if (first == mapRequestSchedule.end() || first->first > nNowMicros)
        return {};
    // A copy, because CancelRequest erases the entry that holds the original.
    const CInv inv = first->second;
    CancelRequest(inv);
    return inv;
}

bool CNode::CancelRequest(const CInv& inv)
{
    // Extracting takes the entry out of the map but keeps its iterator usable for the erase below.
    // Both maps and the network's total must change together.
    const auto scheduled = mapScheduledRequests.extract(inv);
    if (!scheduled)
        return false;
    mapRequestSchedule.erase(scheduled.mapped());
    --network.nScheduledRequests;
    return true;
}

void CNode::QueueAddress(const CPeerAddress& address)
{
    if (!address.IsValid() || setKnownAddresses.Contains(address))
        return;
    // From 1000 addresses on, a new one replaces one at random. The list stops growing, yet late
    // addresses still have a chance to be announced.
    if (vAddressesToAnnounce.size() < kMaxAddressesToAnnounce)
        vAddressesToAnnounce.push_back(address);
    else
        vAddressesToAnnounce[FastRandom() % vAddressesToAnnounce.size()] = address;
}
