#pragma once

#include "foundation/locks.h"
#include "net/bloom_filter.h"
#include "net/bounded_set.h"
#include "net/message.h"
#include "net/peer_address.h"
#include "net/peer_talk.h"
#include "net/received_messages.h"
#include "net/slots.h"
#include "sockets/socket.h"

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <deque>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

class CPeerNetwork;

// What status displays show of a peer. Times are in seconds since 1970.
struct CPeerStats
{
    int nPeerId = 0;
    uint64_t nServices = 0;
    int64_t nLastSendTime = 0;
    int64_t nLastRecvTime = 0;
    int64_t nConnectedTime = 0;
    int64_t nClockOffset = 0;
    std::string strConnectName;
    int nPeerVersion = 0;
    std::string strSubVersion;
    bool fIncoming = false;
    int nAnnouncedHeight = 0;
    uint64_t nBytesSent = 0;
    uint64_t nBytesReceived = 0;
    bool fWhitelistedPeer = false;
    double dPingSeconds = 0;
    double dPingWaitSeconds = 0; // of a ping that has no answer yet
    std::string strLocalAddress;
};

// How a connection came about.
struct CPeerOrigin
{
    CPeerAddress address = {};
    std::string strConnectName = {}; // the name that was asked for; the address when it is empty
    bool fIncoming = false;
    bool fWhitelistedPeer = false;     // trusted: not punished, and served first
    bool fOutboundNetworkPeer = false; // we wanted one peer more. Without it the connection ends with its last user.
    bool fOneShotConnection = false;   // only to ask for addresses
    CSlotGrant outboundSlotGrant = {};
};

// A connected peer. CPeerNetwork makes it and gives out handles, which keep it alive; after the connection has ended
// they do no harm. Any thread may call what stands here, but for the last part. Under a peer's locks no lock is taken
// but another one of the same peer.
class CNode
{
public:
    // In which both sides speak until they have heard each other's version.
    static constexpr int INITIAL_STREAM_VERSION = 209;

    // See CPeerNetwork::AddPeer. Tests may go without a socket.
    CNode(CPeerNetwork& network, CSocket socket, CPeerOrigin origin);
    CNode(const CNode&) = delete;
    ~CNode();
    CNode& operator=(const CNode&) = delete;

    CPeerNetwork& network;
    const int nPeerId; // no other peer of this process ever has it
    const CPeerAddress peerAddress;
    const std::string strConnectName;
    const bool fIncoming;
    const bool fWhitelistedPeer;
    const bool fOutboundNetworkPeer;
    const bool fOneShotConnection;
    const bool fTakesOutboundSlot; // one of the places for peers that we call
    const int64_t nConnectedTime;
    const uint64_t nVersionNonce; // of our "version": a node that receives its own talks to itself

    // What the peer told of itself.
    std::atomic<int> nPeerVersion{0}; // 0 before its "version"
    std::atomic<uint64_t> nServices{0};
    std::atomic<int> nAnnouncedHeight{-1};
    std::atomic<int64_t> nClockOffset{0}; // how many seconds its clock is ahead of ours
    std::atomic<bool> fLightClient{false};
    std::atomic<bool> fAcceptsTxRelay{false};
    std::atomic<bool> fHandshakeDone{false};
    std::atomic<bool> fSendsChain{false}; // we load the chain from it now, so more of its messages may wait here
    void SetSubVersion(const std::string& strRaw);
    std::string GetSubVersion() const; // safe to show
    // Where it sees us.
    void SetAddressSeenByPeer(const CNetworkEndpoint& address);
    CNetworkEndpoint GetAddressSeenByPeer() const;

    std::atomic<bool> fPingRequested{false};
    std::atomic<uint64_t> nPendingPingNonce{0}; // 0 when no answer is due
    std::atomic<int64_t> nPingStartMicros{0};
    std::atomic<int64_t> nPingRoundTripMicros{0};

    void CopyStatsTo(CPeerStats& stats) const;

    // Ends the connection in both directions, and has the peer removed from the network's list soon.
    void CloseSocketAndDisconnect();
    bool IsDisconnectRequested() const { return fDisconnectRequested; }
    // True after it disconnected a peer that speaks a version below `nRequired`, and told it why.
    bool DisconnectOldProtocol(int nRequired, const std::string& strLastCommand);

    // Sends a message of the values, one after the other; what the connection does not take at once waits. When a
    // value fails to serialise, nothing is sent and the exception passes on.
    template<typename... Values>
    void PushMessage(std::string_view command, const Values&... values)
    {
        CMessageWriter message(command, nSendStreamVersion);
        message.reserve((SerialSizeOf(values, STREAM_NETWORK, message.GetVersion()) + ... + 0));
        (::Serialize(message, values), ...);
        FinishOutgoingMessage(command, std::move(message));
    }
    void SendVersionMessage();
    void SetSendVersion(int nVersion) { nSendStreamVersion = nVersion; }
    size_t GetSendSize() const { return nSendSize; } // of all messages that wait
    // The peer does not read its answers, so it gets no more of them.
    bool IsSendQueueFull() const;
    // The blocks and payments that we have asked it for are taken all the same, since it may itself wait for us to read
    // them first. But each may make us say something, so this ends too.
    bool MayTakeAnswers() const;

    // What the connection delivers; the network calls it. False when the peer is to be disconnected.
    bool ReceiveBytes(std::span<const unsigned char> bytes);
    // For ProcessMessages: the oldest complete message, or the next one that brings a block or a payment, read in the
    // version that holds now.
    std::optional<CReceivedMessage> TakeMessage(bool fAnswersOnly = false);
    bool HasMessage(bool fAnswersOnly = false) const { return receivedMessages.HasMessage(fAnswersOnly); }
    std::vector<unsigned char> CopyBlockAfter(uint64_t& nNumber) const
    {
        return receivedMessages.CopyBlockAfter(nNumber);
    }
    int64_t TakenUntilMicros() const { return receivedMessages.TakenUntilMicros(); }
    bool HasBlockOrPart() const { return receivedMessages.HasBlockOrPart(); }
    void SetReceiveVersion(int nVersion) { nReceiveStreamVersion = nVersion; }

    // Everything that still waits to be sent: how tests see what a peer without a socket gets.
    std::vector<unsigned char> TakeUnsentBytes();

    // Inventory that the peer knows, and what it shall hear of.
    mutable CRecursiveMutex cs_inventory;
    CBoundedSet<CInv> setKnownInventory GUARDED_BY(cs_inventory);
    std::vector<CInv> vInventoryQueue GUARDED_BY(cs_inventory);
    size_t nInventoryWaiting GUARDED_BY(cs_inventory) = 0; // in front, for the next call with `fTrickle`
    void MarkInventoryKnown(const CInv& inv);
    bool KnowsInventory(const CInv& inv) const;
    void QueueInventory(const CInv& inv); // unless it knows it

    // Which transactions a light client hears of: all until it says otherwise.
    mutable CRecursiveMutex cs_filter;
    CPeerBloomFilter peerFilter GUARDED_BY(cs_filter);

    // Names of requests that are made once on a connection, by either side.
    void FulfilledRequest(const std::string& strName);
    bool HasFulfilledRequest(const std::string& strName) const;
    void ClearFulfilledRequest(const std::string& strName);

    // For the thread that handles messages alone.

    std::unique_ptr<CPeerTalk> talk; // whoever handles its messages begins it (CPeerEventSignals::InitializeNode)
    // Whether there is something to do for it, as long as it reads its answers.
    bool HasWork() const { return (talk && talk->ListsLeft() > 0) || HasMessage(); }
    // Call it after each turn of ProcessMessages. Until then, the message that was taken counts with those that wait,
    // and after that only the lists that are left.
    void EndTurn();

    // What to ask the peer for. An object waits there once: whoever announces it again and again gains no time.
    void ScheduleInventoryRequest(const CInv& inv);                  // once whoever was asked before has had his time
    void ScheduleRepeatedRequest(const CInv& inv, int64_t nSeconds); // from now, for what came too early
    std::optional<CInv> TakeDueRequest(int64_t nNowMicros);
    bool CancelRequest(const CInv& inv); // false when there is none

    std::vector<CPeerAddress> vAddressesToAnnounce; // at most 1000
    CBoundedSet<CNetworkEndpoint> setKnownAddresses{5000};
    void QueueAddress(const CPeerAddress& address); // unless it is invalid, or the peer knows it

private:
    friend class CSocketThread;

    void FinishOutgoingMessage(std::string_view command, CMessageWriter message);
    // Sends until the connection takes no more.
    void SendQueuedMessages() REQUIRES(cs_vSend);
    // So much waits here that the peer is not read from, while so much waits for it to read.
    bool IsReceiveQueueFull(size_t nUnsent) const;

    bool MayScheduleRequest(const CInv& inv) const;
    void ScheduleRequest(const CInv& inv, int64_t nMicros);

    using RequestSchedule = std::multimap<int64_t, CInv>; // by time in microseconds
    RequestSchedule mapRequestSchedule;
    std::map<CInv, RequestSchedule::iterator> mapScheduledRequests; // the same

    const CSocket socket; // closed with the peer itself, since the system gives its number to the next connection
    CSlotGrant outboundSlotGrant; // for the socket thread
    std::atomic<bool> fDisconnectRequested{false};

    mutable CRecursiveMutex cs_vSend;
    std::deque<std::vector<unsigned char>> vSendQueue GUARDED_BY(cs_vSend);
    size_t nSendOffset GUARDED_BY(cs_vSend) = 0; // sent of the first message
    std::atomic<size_t> nSendSize{0};
    std::atomic<int> nSendStreamVersion{INITIAL_STREAM_VERSION};

    CReceivedMessages receivedMessages;
    std::atomic<int> nReceiveStreamVersion{INITIAL_STREAM_VERSION};

    std::atomic<uint64_t> nBytesSent{0};
    std::atomic<uint64_t> nBytesReceived{0};
    std::atomic<int64_t> nLastSendTime{0};
    std::atomic<int64_t> nLastRecvTime{0};

    mutable CRecursiveMutex cs_details;
    std::string strSubVersion GUARDED_BY(cs_details);
    CNetworkEndpoint addrSeenByPeer GUARDED_BY(cs_details);
    std::set<std::string> setFulfilledRequests GUARDED_BY(cs_details);
};

using CNodeHandle = std::shared_ptr<CNode>;
