/*
 * Wraps the system's socket, polling and address calls so that descriptors have an owner and
 * failures come back as results. Sockets from OpenSocket and AcceptConnection are non-blocking, so
 * callers start an operation, wait with PollSockets or WaitForSocket and then try again or ask
 * TakeSocketError. Calls that a signal interrupts are repeated for accepting, receiving and
 * sending, while polling reports the signal as nothing ready.
 */
#include "sockets/socket.h"

#include "foundation/format.h"

#include <boost/thread/thread.hpp>
#include <ifaddrs.h>
#include <net/if.h>
#include <netdb.h>
#include <netinet/tcp.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstring>
#include <memory>

namespace {

sockaddr* Generic(sockaddr_storage& address)
{
    return reinterpret_cast<sockaddr*>(&address);
}

// The callers here ignore the result and carry on without the option.
bool SwitchOn(const CSocket& socket, int nLevel, int nOption)
{
    const int nOn = 1;
    return setsockopt(socket.Descriptor(), nLevel, nOption, &nOn, sizeof nOn) == 0;
}

// Else the second of two small messages waits until the other side confirms the first, which it does 40 ms later.
CSocket SendingAtOnce(CSocket socket)
{
    // A failed socket passes through untouched. Setting an option on -1 would replace the errno
    // that the caller wants to read.
    if (socket.IsOpen())
        SwitchOn(socket, IPPROTO_TCP, TCP_NODELAY);
    return socket;
}

// Repeats a call that a signal interrupted.
template<typename Call>
auto Uninterrupted(Call call)
{
    auto result = call();
    while (result < 0 && errno == EINTR)
        result = call();
    return result;
}

// Other families are left out, such as the link-layer entries that getifaddrs also lists.
void AppendAddress(const sockaddr* pAddress, std::vector<CNetworkAddress>& addresses)
{
    if (pAddress->sa_family == AF_INET)
        addresses.emplace_back(reinterpret_cast<const sockaddr_in*>(pAddress)->sin_addr);
    else if (pAddress->sa_family == AF_INET6)
        addresses.emplace_back(reinterpret_cast<const sockaddr_in6*>(pAddress)->sin6_addr);
}

} // namespace

CSocket::~CSocket()
{
    CloseSocketHandle(*this);
}

bool CloseSocketHandle(CSocket& socket)
{
    // The number is given up before closing, whatever close() reports. A second close could hit a
    // descriptor that another thread has just been given under the same number.
    const int nDescriptor = std::exchange(socket.nDescriptor, -1);
    return nDescriptor >= 0 && close(nDescriptor) == 0;
}

CSocket OpenSocket(const CNetworkEndpoint& endpoint)
{
    // bind() and connect() later need an address of the family chosen here.
    const int nFamily = endpoint.IsIPv4Mapped() ? AF_INET : AF_INET6;
    // Both flags are part of the call, so no program started by another thread in between can
    // inherit the descriptor.
    return SendingAtOnce(CSocket(socket(nFamily, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, IPPROTO_TCP)));
}

bool BindSocket(const CSocket& socket, const CNetworkEndpoint& endpoint)
{
    sockaddr_storage address;
    const socklen_t nLength = endpoint.ToSockAddr(address);
    if (nLength == 0) {
        // No system call has failed at this point, but callers read errno after a false.
        errno = EAFNOSUPPORT;
        return false;
    }
    // Has to come before bind(), which is where it takes effect.
    SwitchOn(socket, SOL_SOCKET, SO_REUSEADDR);
    if (endpoint.IsPlainIPv6())
        SwitchOn(socket, IPPROTO_IPV6, IPV6_V6ONLY);
    return bind(socket.Descriptor(), Generic(address), nLength) == 0;
}

bool ListenOnSocket(const CSocket& socket)
{
    return listen(socket.Descriptor(), SOMAXCONN) == 0;
}

CSocket AcceptConnection(const CSocket& listener, CNetworkEndpoint& peer)
{
    sockaddr_storage address{};
    socklen_t nLength = sizeof address;
    // An accepted socket does not take these flags from the listener on Linux, so they are asked
    // for again.
    CSocket socket(Uninterrupted(
        [&] { return accept4(listener.Descriptor(), Generic(address), &nLength, SOCK_NONBLOCK | SOCK_CLOEXEC); }));
    if (socket.IsOpen())
        peer.SetFromSockAddr(address);
    return SendingAtOnce(std::move(socket));
}

bool BeginConnecting(const CSocket& socket, const CNetworkEndpoint& endpoint)
{
    sockaddr_storage address;
    const socklen_t nLength = endpoint.ToSockAddr(address);
    if (nLength == 0) {
        errno = EAFNOSUPPORT;
        return false;
    }
    return connect(socket.Descriptor(), Generic(address), nLength) == 0;
}

int TakeSocketError(const CSocket& socket)
{
    int nError = 0;
    socklen_t nLength = sizeof nError;
    // If the question itself fails, its errno is the answer: a closed descriptor gives EBADF, not
    // 0.
    return getsockopt(socket.Descriptor(), SOL_SOCKET, SO_ERROR, &nError, &nLength) == 0 ? nError : errno;
}

ssize_t ReceiveFromSocket(const CSocket& socket, std::span<unsigned char> buffer)
{
    return Uninterrupted([&] { return recv(socket.Descriptor(), buffer.data(), buffer.size(), 0); });
}

ssize_t SendToSocket(const CSocket& socket, std::span<const unsigned char> bytes)
{
    return Uninterrupted([&] { return send(socket.Descriptor(), bytes.data(), bytes.size(), MSG_NOSIGNAL); });
}

bool IsTemporaryError(int nError)
{
    return nError == EAGAIN || nError == EWOULDBLOCK || nError == EINPROGRESS;
}

bool ShutDownSocket(const CSocket& socket, int nDirections)
{
    return shutdown(socket.Descriptor(), nDirections) == 0;
}

CNetworkEndpoint LocalEndpoint(const CSocket& socket)
{
    CNetworkEndpoint endpoint;
    sockaddr_storage address{};
    socklen_t nLength = sizeof address;
    if (getsockname(socket.Descriptor(), Generic(address), &nLength) == 0)
        endpoint.SetFromSockAddr(address);
    return endpoint;
}

int PollSockets(std::span<pollfd> entries, int nTimeoutMs)
{
    const int nReady = poll(entries.data(), entries.size(), nTimeoutMs);
    // A signal counts as nothing ready, so that loops like the one in WaitForSocket simply work
    // out the time left and go on.
    return nReady < 0 && errno == EINTR ? 0 : nReady;
}

// Waits in slices of at most a second, with an interruption point before each. For 2500 ms with
// nothing ready it polls for 1000, 1000 and about 500 ms, then once more without waiting, and
// returns 0.
int WaitForSocket(const CSocket& socket, short nEvents, int64_t nTimeoutMs)
{
    using std::chrono::milliseconds;
    const auto end = std::chrono::steady_clock::now() + milliseconds(nTimeoutMs);
    for (;;) {
        boost::this_thread::interruption_point();
        // Rounded up: with 0.4 ms left it polls for 1 ms instead of giving up early.
        const auto left = std::chrono::ceil<milliseconds>(end - std::chrono::steady_clock::now()).count();
        pollfd entry{socket.Descriptor(), nEvents, 0};
        // Clamped before the cast, so a long wait cannot overflow an int, and a deadline that has
        // passed does not become a negative time, with which poll() waits forever.
        const int nReady = PollSockets({&entry, 1}, static_cast<int>(std::clamp<int64_t>(left, 0, 1000)));
        // `left` dates from before the poll, so even a timeout of 0 looks at the socket once.
        if (nReady != 0 || left <= 0)
            return nReady;
    }
}

CPollWaker::CPollWaker() : event(eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC)) {}

void CPollWaker::Wake()
{
    // Fails only when the counter is full, and then it is awake.
    eventfd_write(event.Descriptor(), 1);
}

void CPollWaker::Reset()
{
    eventfd_t nWakes;
    // Reading takes the whole counter and sets it to 0, so one Reset undoes several wakes. With
    // nothing to read it returns at once, as the descriptor does not block.
    eventfd_read(event.Descriptor(), &nWakes);
}

std::string NetworkErrorText(int nError)
{
    // Null for a number that the system does not know.
    const char* const text = strerrordesc_np(nError);
    return text ? FormatString("%s (%d)", text, nError) : FormatString("Unknown error (%d)", nError);
}

std::vector<CNetworkAddress> LookUpHost(const std::string& name, bool fNumericOnly)
{
    addrinfo wanted{};
    // Without a type, getaddrinfo would list each address once for every kind of socket.
    wanted.ai_socktype = SOCK_STREAM;
    wanted.ai_protocol = IPPROTO_TCP;
    wanted.ai_family = AF_UNSPEC;
    wanted.ai_flags = fNumericOnly ? AI_NUMERICHOST : 0;
    addrinfo* pFirst = nullptr;
    if (getaddrinfo(name.c_str(), nullptr, &wanted, &pFirst) != 0)
        return {};
    // Frees the list on every way out, also when the vector runs out of memory.
    const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> owner(pFirst, freeaddrinfo);

    std::vector<CNetworkAddress> addresses;
    for (const addrinfo* pEntry = pFirst; pEntry; pEntry = pEntry->ai_next)
        AppendAddress(pEntry->ai_addr, addresses);
    return addresses;
}

std::vector<CNetworkAddress> InterfaceAddresses()
{
    ifaddrs* pFirst = nullptr;
    if (getifaddrs(&pFirst) != 0)
        return {};
    const std::unique_ptr<ifaddrs, decltype(&freeifaddrs)> owner(pFirst, freeifaddrs);

    std::vector<CNetworkAddress> addresses;
    for (const ifaddrs* pEntry = pFirst; pEntry; pEntry = pEntry->ifa_next) {
        // An interface may have no address at all. The mask keeps two flags, and the result equals
        // IFF_UP only if the interface is up and is not a loopback.
        if (pEntry->ifa_addr && (pEntry->ifa_flags & (IFF_UP | IFF_LOOPBACK)) == IFF_UP)
            AppendAddress(pEntry->ifa_addr, addresses);
    }
    return addresses;
}
