/*
 * Makes outgoing TCP connections and gives the caller an open socket only when everything has
 * succeeded. ConnectToHostName splits a name and turns it into an endpoint, ConnectToEndpoint
 * picks the route, and both end in ConnectSocketDirectly, either for the target or, by way of
 * ConnectViaProxy, for the proxy. In the second case the SOCKS5 handshake then runs on that same
 * socket.
 */
#include "sockets/outbound_socket.h"

#include "foundation/log.h"
#include "foundation/random.h"
#include "foundation/text.h"
#include "sockets/host_names.h"
#include "sockets/socks5.h"

#include <cerrno>

std::atomic<int> connectTimeoutMs = DEFAULT_CONNECT_TIMEOUT_MS;
std::atomic<bool> nameLookupAllowed = true;

namespace {

// Waits for the end of an attempt that has begun.
bool FinishConnecting(const CSocket& socket, const std::string& strEndpoint, int nTimeoutMs)
{
    const int nReady = WaitForSocket(socket, POLLOUT, nTimeoutMs);
    if (nReady == 0) {
        LogFormatCategory("net", "connection to %s timeout\n", strEndpoint);
        return false;
    }
    if (nReady < 0) {
        LogFormat("select() for %s failed: %s\n", strEndpoint, NetworkErrorText(errno));
        return false;
    }
    // Writable only means that the attempt is over. A refused connection gets here too, and the
    // socket's own error tells it from a success.
    if (const int nError = TakeSocketError(socket); nError != 0) {
        LogFormat("connect() to %s failed after select(): %s\n", strEndpoint, NetworkErrorText(nError));
        return false;
    }
    return true;
}

} // namespace

bool ConnectSocketDirectly(const CNetworkEndpoint& endpoint, CSocket& socket, int nTimeoutMs)
{
    // The swap puts the caller's old descriptor into a temporary that closes at once, so every
    // early return below leaves the caller without an open socket.
    socket = CSocket();
    const std::string strEndpoint = endpoint.ToString();
    if (endpoint.IsOnion()) {
        LogFormat("Cannot connect to %s: unsupported network\n", strEndpoint);
        return false;
    }
    // Kept local until it is connected: a failed or interrupted attempt closes itself on the way
    // out.
    CSocket attempt = OpenSocket(endpoint);
    if (!attempt.IsOpen())
        return false;
    if (!BeginConnecting(attempt, endpoint)) {
        // A connection still in progress shows up as a temporary error, and only then is there
        // something to wait for.
        if (!IsTemporaryError(errno)) {
            LogFormat("connect() to %s failed: %s\n", strEndpoint, NetworkErrorText(errno));
            return false;
        }
        if (!FinishConnecting(attempt, strEndpoint, nTimeoutMs))
            return false;
    }
    socket = std::move(attempt);
    return true;
}

bool ConnectViaProxy(const CProxySetting& setting, const std::string& strDestination, uint16_t nPort, CSocket& socket,
                     int nTimeoutMs, bool* pProxyFailed)
{
    // Only an unreachable proxy sets the flag. A handshake that fails later leaves it alone, since
    // the proxy did answer.
    if (!ConnectSocketDirectly(setting.proxy, socket, nTimeoutMs)) {
        if (pProxyFailed)
            *pProxyFailed = true;
        return false;
    }
    if (!setting.fRandomizeCredentials)
        return Socks5Connect(strDestination, nPort, nullptr, socket);
    const CProxyCredentials credentials{Int64ToString(FastRandom()), Int64ToString(FastRandom())};
    return Socks5Connect(strDestination, nPort, &credentials, socket);
}

bool ConnectToEndpoint(const CNetworkEndpoint& endpoint, CSocket& socket, int nTimeoutMs, bool* pProxyFailed)
{
    // Cleared here because ConnectViaProxy only ever sets it to true.
    if (pProxyFailed)
        *pProxyFailed = false;
    if (CProxySetting setting; GetNetworkProxy(endpoint.GetNetworkType(), setting))
        return ConnectViaProxy(setting, endpoint.FormatIP(), endpoint.GetPort(), socket, nTimeoutMs, pProxyFailed);
    return ConnectSocketDirectly(endpoint, socket, nTimeoutMs);
}

bool ConnectToHostName(CNetworkEndpoint& endpoint, CSocket& socket, const std::string& name, uint16_t nDefaultPort,
                       int nTimeoutMs, bool* pProxyFailed)
{
    if (pProxyFailed)
        *pProxyFailed = false;
    uint16_t nPort = nDefaultPort;
    std::string strHost;
    SplitHostAndPort(name, nPort, strHost);

    CProxySetting nameProxy;
    const bool fNameProxy = GetNameResolutionProxy(nameProxy);
    // With a proxy for names a local lookup is ruled out, since it would tell the name to others
    // than the proxy.
    endpoint = CNetworkEndpoint(CNetworkAddress(strHost, nameLookupAllowed && !fNameProxy), nPort);
    if (endpoint.IsValid())
        return ConnectToEndpoint(endpoint, socket, nTimeoutMs);

    socket = CSocket();
    endpoint = CNetworkEndpoint("0.0.0.0:0");
    // The name did not become an address, so the proxy gets it as text; without such a proxy this
    // is the failure.
    return fNameProxy && ConnectViaProxy(nameProxy, strHost, nPort, socket, nTimeoutMs, pProxyFailed);
}
