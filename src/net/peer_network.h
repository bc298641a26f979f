#pragma once

#include "chaindata/transaction.h"
#include "foundation/locks.h"
#include "net/address_manager.h"
#include "net/ban_list.h"
#include "net/connected_peers.h"
#include "net/local_addresses.h"
#include "net/outbound_connections.h"
#include "net/peer.h"
#include "net/peer_clocks.h"
#include "net/peer_signals.h"
#include "net/port_mapping.h"
#include "net/relay.h"
#include "net/socket_thread.h"
#include "net/work_flag.h"
#include "sockets/network_subnet.h"
#include "sockets/socket.h"

#include <boost/thread/thread.hpp>

#include <atomic>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

// What a network is to be like.
struct CNetworkOptions
{
    int maxConnections = 125;                  // 16 of them are kept for connections that we make
    size_t nMaxReceiveBufferBytes = 5'000'000; // for each peer
    size_t nMaxSendBufferBytes = 1'000'000;
    std::vector<std::string> vConnect;    // when there are any, we connect to these alone
    std::vector<std::string> vAddedNodes; // always kept connected
    bool fDnsSeed = true;                 // ask host names for addresses when we know few peers
    bool fForceDnsSeed = false;           // or always
    bool fMapPort = false;                // ask the gateway to pass connections on to us
    std::optional<int> nDropMessagesTest; // one message in so many is lost on its way out
    std::optional<int> nFuzzMessagesTest; // and damaged
};
// From the options of the program, but for `maxConnections`: how many there can be depends on the free descriptors.
CNetworkOptions NetworkOptionsFromArgs();

// All connections of a node, with the threads that serve them. A process has one for its node (NodeNetwork); tests run
// several beside each other.
//
// "net" moves bytes between sockets and the queues of the peers, and alone removes peers. "msghand" has the chain
// handle messages. Others make connections.
class CPeerNetwork
{
public:
    CPeerNetwork() = default;
    ~CPeerNetwork() { Stop(); }
    CPeerNetwork(const CPeerNetwork&) = delete;
    CPeerNetwork& operator=(const CPeerNetwork&) = delete;

    // What the node knows of the world and of itself. Each has a lock of its own.
    CAddressManager addressManager;
    CBanList banList;
    CLocalAddresses localAddresses;
    CPeerClocks peerClocks;
    CPortMapping portMapping{localAddresses};

    // Set before Start.
    CNetworkOptions options;
    CPeerEventSignals signals;
    // Opens a socket for peers that connect to us. False, with a text for the user, when that fails.
    bool BindListenPort(const CNetworkEndpoint& endpoint, std::string& strError, bool fWhitelisted);
    // Where peers can connect: with port 0 the system chose one.
    std::vector<CNetworkEndpoint> ListenEndpoints() const;
    // Peers that connect from there are trusted.
    void AddWhitelistRange(const CNetworkSubnet& subnet);
    bool IsWhitelistedRange(const CNetworkAddress& address) const;

    void Start();
    // Asks all threads to stop, and returns at once.
    void Interrupt();
    // Waits for the threads, then ends every connection and closes the listening sockets. It may start again after
    // that.
    void Stop();

    // Who is connected, in the order of their coming. Their handshake may not be over.
    CPeerList Peers() const { return connectedPeers.List(); }
    // The first peer that matches, or null.
    CNodeHandle FindPeerById(int nPeerId) const;
    CNodeHandle FindPeerByAddress(const CNetworkAddress& address) const; // on any port
    CNodeHandle FindPeerBySubnet(const CNetworkSubnet& subnet) const;
    CNodeHandle FindPeerByName(const std::string& strName) const;
    CNodeHandle FindPeerByEndpoint(const CNetworkEndpoint& endpoint) const;
    // Whether the nonce stood in a "version" of ours, so that we talk to ourselves.
    bool IsOwnVersionNonce(uint64_t nNonce) const;

    // Takes a connection into the list. To a peer that we connected to it sends our "version".
    CNodeHandle AddPeer(CSocket socket, CPeerOrigin origin);

    // Connections that we make.
    COutboundConnections outbound{*this};

    // Relay. Everything is queued, and leaves when the chain next sends to the peer.
    CRelayCache relayCache;
    CRequestTimes requestTimes;
    std::atomic<size_t> nScheduledRequests{0}; // that wait for their time, of all peers
    void RelayInventoryToPeers(const CInv& inv);
    void RelayTransactionToPeers(const CTransaction& tx);
    // Sends the transaction at once, as a request to lock its inputs: to all that we have greeted, or to those of them
    // that take transactions.
    void RelayLockRequestToPeers(const CTransaction& tx, bool fRelayToAll);

    // Of all connections since the program started.
    uint64_t ReadTotalBytesReceived() const { return nTotalBytesReceived; }
    uint64_t ReadTotalBytesSent() const { return nTotalBytesSent; }

    // For the peers.
    void RecordBytesReceived(size_t n) { nTotalBytesReceived += n; }
    void RecordBytesSent(size_t n) { nTotalBytesSent += n; }
    void WakeSocketThread() { socketThreadWaker.Wake(); }
    void WakeMessageHandler() { messageHandlerWakeup.Raise(); }

private:
    friend class CSocketThread;

    struct CListenSocket
    {
        CSocket socket;
        bool fWhitelisted;
    };

    void RunMessageHandlerThread();
    // True when the peer has more to do at once.
    bool HandleMessages(CNode& peer);

    std::vector<CListenSocket> listenSockets; // not changed while threads run
    std::vector<boost::thread> threads;
    CConnectedPeers connectedPeers;
    CSocketThread socketThread{*this};
    CPollWaker socketThreadWaker;
    CWorkFlag messageHandlerWakeup;

    mutable CRecursiveMutex cs_vWhitelistedRange;
    std::vector<CNetworkSubnet> vWhitelistedRange GUARDED_BY(cs_vWhitelistedRange);

    std::atomic<uint64_t> nTotalBytesReceived{0};
    std::atomic<uint64_t> nTotalBytesSent{0};
};
