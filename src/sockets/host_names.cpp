/*
 * Turns text such as a host name, an IP address or either with a port into network addresses and
 * endpoints. ResolveEndpoints splits off the port, has the host resolved, and joins each address
 * with the port; the functions for a single endpoint go through it with a limit of one. A lookup
 * that may take long is made only if the caller allows it, and is waited for only for a limited
 * time.
 */
#include "sockets/host_names.h"

#include "foundation/text.h"
#include "sockets/socket.h"
#include "sockets/timed_answer.h"

namespace {

constexpr int64_t kLookupLimitMs = 30000;

bool ResolveHostAddressesInner(const std::string& name, std::vector<CNetworkAddress>& addresses, size_t nMaxCount,
                               bool fAllowLookup)
{
    addresses.clear();
    // What the system would cut at a zero is no name.
    if (name.empty() || name.find('\0') != std::string::npos)
        return false;
    // Onion names are answered before the system is asked, so they never reach its resolver.
    if (CNetworkAddress service; service.SetOnionName(name)) {
        addresses.push_back(service);
        return true;
    }
    addresses = LookUpHost(name, true);
    // Reached when the first attempt, which needs no permission, found nothing. The lambda has its
    // own copy of the name and so does not depend on the caller's string.
    if (addresses.empty() && fAllowLookup)
        addresses =
            AnswerInTime<std::vector<CNetworkAddress>>([name] { return LookUpHost(name, false); }, kLookupLimitMs);
    // A limit of 0 means no limit.
    if (nMaxCount != 0 && addresses.size() > nMaxCount)
        addresses.resize(nMaxCount);
    return !addresses.empty();
}

bool InBrackets(const std::string& text)
{
    return text.size() >= 2 && text.front() == '[' && text.back() == ']';
}

} // namespace

void SplitHostAndPort(const std::string& text, uint16_t& nPort, std::string& strHost)
{
    strHost = text;
    const size_t nColon = text.rfind(':');
    if (nColon != std::string::npos) {
        // Other colons belong to an IPv6 address, whose last group is no port unless brackets end before it.
        const bool fMayBePort = nColon == 0 || InBrackets(text.substr(0, nColon)) || text.find(':') == nColon;
        // "[::1]:80" gives port 80, while "::1" has another colon and no brackets and stays whole.
        // With a port of 0, above 65535 or not a number, nPort keeps the caller's value and the
        // text stays in the host.
        if (int32_t n; fMayBePort && ParseInt32Strict(text.substr(nColon + 1), &n) && n > 0 && n <= 0xffff) {
            nPort = static_cast<uint16_t>(n);
            strHost.resize(nColon);
        }
    }
    // Done after the port is gone, as only then the closing bracket is at the end: "[::1]" becomes
    // "::1".
    if (InBrackets(strHost))
        strHost = strHost.substr(1, strHost.size() - 2);
}

bool ResolveHostAddresses(const std::string& name, std::vector<CNetworkAddress>& addresses, size_t nMaxCount,
                          bool fAllowLookup)
{
    return ResolveHostAddressesInner(InBrackets(name) ? name.substr(1, name.size() - 2) : name, addresses, nMaxCount,
                                     fAllowLookup);
}

bool ResolveEndpoints(const std::string& text, std::vector<CNetworkEndpoint>& endpoints, uint16_t nDefaultPort,
                      bool fAllowLookup, size_t nMaxCount)
{
    endpoints.clear();
    uint16_t nPort = nDefaultPort;
    std::string strHost;
    SplitHostAndPort(text, nPort, strHost);
    std::vector<CNetworkAddress> addresses;
    // The result can be ignored, since a failure leaves no addresses and so no endpoints.
    ResolveHostAddressesInner(strHost, addresses, nMaxCount, fAllowLookup);
    for (const CNetworkAddress& address : addresses)
        endpoints.emplace_back(address, nPort);
    return !endpoints.empty();
}

bool ResolveEndpoint(const std::string& text, CNetworkEndpoint& endpoint, uint16_t nDefaultPort, bool fAllowLookup)
{
    std::vector<CNetworkEndpoint> endpoints;
    if (!ResolveEndpoints(text, endpoints, nDefaultPort, fAllowLookup, 1))
        return false;
    // Reached only after success, so the caller's endpoint is unchanged on failure.
    endpoint = endpoints.front();
    return true;
}

bool ResolveEndpointNumeric(const std::string& text, CNetworkEndpoint& endpoint, uint16_t nDefaultPort)
{
    // Without lookups, numeric addresses and onion names are still resolved.
    return ResolveEndpoint(text, endpoint, nDefaultPort, false);
}
