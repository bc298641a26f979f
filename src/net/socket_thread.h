#pragma once

#include "net/connected_peers.h"
#include "sockets/socket.h"

#include <poll.h>

#include <cstddef>
#include <cstdint>
#include <vector>

class CPeerNetwork;

// The thread "net": the only one that reads from peers, removes them and ends them.
//
// It reads from a peer as long as there is room for its messages. There is most for the one that sends us the chain, as
// long as it reads our answers. There is never none: two nodes that both wait for the other to read first would wait
// for ever. Nothing except its blocks and payments is handled until it has read enough, so whoever only asks fills the
// room, and reading stops too.
class CSocketThread
{
public:
    explicit CSocketThread(CPeerNetwork& networkIn) : network(networkIn) {}

    // Returns by the interruption of its thread.
    void Run();
    // Ends every connection. Not while Run runs.
    void EndAllConnections();

private:
    void RemovePeers();
    void EndRemovedPeers();
    void ReportConnectionCount();
    void WaitForSockets(const CPeerList& peers);
    void AcceptConnections();
    void ServePeers(const CPeerList& peers);
    void Receive(CNode& peer);
    void DisconnectIfSilent(CNode& peer, int64_t nNow);

    CPeerNetwork& network;
    CPeerList::Peers disconnectedPeers; // removed, but somebody may still use them
    std::vector<pollfd> pollEntries;    // the waker, the listening sockets, the peers
    std::vector<unsigned char> receiveBuffer = std::vector<unsigned char>(0x10000);
    int64_t nAcceptAgainMs = 0; // after a time without free descriptors
    size_t nPreviousConnections = 0;
};
