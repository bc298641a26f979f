/*
 * Joins an address with a port and converts the pair to and from text, socket structures and key
 * bytes. The port is held in host order; it is swapped where it enters or leaves a socket
 * structure and split by hand for the key. Reading text is left to ResolveEndpoint.
 */
#include "sockets/network_endpoint.h"

#include "foundation/format.h"
#include "sockets/host_names.h"

#include <cstring>

CNetworkEndpoint::CNetworkEndpoint(const std::string& text, uint16_t nDefaultPort, bool fAllowLookup)
{
    ResolveEndpoint(text, *this, nDefaultPort, fAllowLookup);
}

bool CNetworkEndpoint::SetFromSockAddr(const sockaddr_storage& address)
{
    if (address.ss_family == AF_INET) {
        sockaddr_in ipv4;
        // The family alone decides how the storage is read. Copying into the right structure
        // avoids reading it through a pointer of another type.
        std::memcpy(&ipv4, &address, sizeof ipv4);
        *this = CNetworkEndpoint(CNetworkAddress(ipv4.sin_addr), ntohs(ipv4.sin_port));
        return true;
    }
    if (address.ss_family == AF_INET6) {
        sockaddr_in6 ipv6;
        std::memcpy(&ipv6, &address, sizeof ipv6);
        *this = CNetworkEndpoint(CNetworkAddress(ipv6.sin6_addr), ntohs(ipv6.sin6_port));
        return true;
    }
    return false;
}

socklen_t CNetworkEndpoint::ToSockAddr(sockaddr_storage& address) const
{
    sockaddr_in ipv4{};
    // Mapped addresses leave as a real sockaddr_in, so they need an IPv4 socket.
    if (GetIPv4(ipv4.sin_addr)) {
        ipv4.sin_family = AF_INET;
        ipv4.sin_port = htons(nPort);
        std::memcpy(&address, &ipv4, sizeof ipv4);
        return sizeof ipv4;
    }
    // Must come before the IPv6 part, which would pass the onion bytes off as an ordinary IPv6
    // address.
    if (IsOnion())
        return 0;
    sockaddr_in6 ipv6{};
    ipv6.sin6_family = AF_INET6;
    ipv6.sin6_port = htons(nPort);
    ipv6.sin6_addr = GetIPv6();
    std::memcpy(&address, &ipv6, sizeof ipv6);
    return sizeof ipv6;
}

std::vector<unsigned char> CNetworkEndpoint::GetKeyBytes() const
{
    const in6_addr address = GetIPv6();
    std::vector<unsigned char> key(std::begin(address.s6_addr), std::end(address.s6_addr));
    // High byte first: port 258 gives 1, 2.
    key.push_back(static_cast<unsigned char>(nPort >> 8));
    key.push_back(static_cast<unsigned char>(nPort));
    return key;
}

std::string CNetworkEndpoint::ToStringAddressPort() const
{
    // Without brackets the colon before the port could not be told from those of the IPv6 address.
    const std::string strHost = IsPlainIPv6() ? "[" + FormatIP() + "]" : FormatIP();
    return FormatString("%s:%u", strHost, nPort);
}
