#pragma once

#include "sockets/network_endpoint.h"

#include <poll.h>

#include <cstdint>
#include <span>
#include <string>
#include <utility>
#include <vector>

// The system's sockets. Every socket made here is a TCP one that never blocks and that programs which we start do not
// inherit. Writing to a closed connection is an error, not a signal. Failures are results, with errno set.

// A descriptor that closes itself.
class CSocket
{
public:
    CSocket() = default;
    explicit CSocket(int nDescriptorIn) : nDescriptor(nDescriptorIn) {}
    CSocket(CSocket&& other) noexcept : nDescriptor(std::exchange(other.nDescriptor, -1)) {}
    CSocket& operator=(CSocket&& other) noexcept
    {
        std::swap(nDescriptor, other.nDescriptor);
        return *this;
    }
    ~CSocket();

    bool IsOpen() const { return nDescriptor >= 0; }
    int Descriptor() const { return nDescriptor; } // -1: none

private:
    friend bool CloseSocketHandle(CSocket& socket);

    int nDescriptor = -1;
};

// False when there was nothing to close, or when the system reports an error. It is closed in any case.
bool CloseSocketHandle(CSocket& socket);

CSocket OpenSocket(const CNetworkEndpoint& endpoint); // of the family of the endpoint's address

// The address may still be in use by connections of an earlier run. An IPv6 address serves IPv6 alone. Port 0: any free
// one.
bool BindSocket(const CSocket& socket, const CNetworkEndpoint& endpoint);
bool ListenOnSocket(const CSocket& socket);
CSocket AcceptConnection(const CSocket& listener, CNetworkEndpoint& peer);

// Usually fails with EINPROGRESS: the socket becomes writable when the attempt is over, and TakeSocketError tells how
// it ended.
bool BeginConnecting(const CSocket& socket, const CNetworkEndpoint& endpoint);
// What went wrong since the last call; 0 for nothing.
int TakeSocketError(const CSocket& socket);

// The number of bytes, which may be fewer than asked for. Receiving 0: the other side has ended the connection. -1 on
// failure; IsTemporaryError tells whether one may wait until the socket is ready and try again.
ssize_t ReceiveFromSocket(const CSocket& socket, std::span<unsigned char> buffer);
ssize_t SendToSocket(const CSocket& socket, std::span<const unsigned char> bytes);
bool IsTemporaryError(int nError);

// Ends the connection, in both directions or with SHUT_RD or SHUT_WR in one, but keeps the descriptor. Allowed while
// other threads use the socket, which closing it is not.
bool ShutDownSocket(const CSocket& socket, int nDirections = SHUT_RDWR);

// Where the socket is bound to: tells the port that the system chose.
CNetworkEndpoint LocalEndpoint(const CSocket& socket);

// Waits until something is ready. The number of entries with results, 0 when the time is over or a signal arrived, -1
// on failure. Entries with a negative descriptor are skipped. No interruption point: keep the time short, or let a
// CPollWaker stand in the list.
int PollSockets(std::span<pollfd> entries, int nTimeoutMs);
// The same for one socket. Passes an interruption point at least every second.
int WaitForSocket(const CSocket& socket, short nEvents, int64_t nTimeoutMs);

// A descriptor that is readable from the first Wake to the next Reset. When the system had none left it is -1, and
// wakes nobody.
class CPollWaker
{
public:
    CPollWaker();

    int Descriptor() const { return event.Descriptor(); }
    void Wake(); // from any thread
    void Reset();

private:
    CSocket event;
};

// "Connection refused (111)"
std::string NetworkErrorText(int nError);

// What the system knows of a host. Without `fNumericOnly` this may take minutes: ResolveHostAddresses sets it a limit.
std::vector<CNetworkAddress> LookUpHost(const std::string& name, bool fNumericOnly);

// The addresses of this computer's interfaces that are up, without those of the loopback.
std::vector<CNetworkAddress> InterfaceAddresses();
