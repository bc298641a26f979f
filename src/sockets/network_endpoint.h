#pragma once

#include "sockets/network_address.h"

#include <sys/socket.h>

#include <compare>
#include <cstdint>
#include <string>
#include <vector>

// An address with a TCP port: a peer, a proxy, a listening socket.
class CNetworkEndpoint : public CNetworkAddress
{
public:
    CNetworkEndpoint() = default;
    CNetworkEndpoint(const CNetworkAddress& address, uint16_t nPortIn) : CNetworkAddress(address), nPort(nPortIn) {}
    // "host", "host:port" or "[IPv6]:port". All zeros when the text names no host. Looking a name up takes time.
    explicit CNetworkEndpoint(const std::string& text, uint16_t nDefaultPort = 0, bool fAllowLookup = false);

    // IPv4 and IPv6. False for any other family, which changes nothing.
    bool SetFromSockAddr(const sockaddr_storage& address);
    // The number of bytes that were filled; 0 for onion services, which the system does not know.
    socklen_t ToSockAddr(sockaddr_storage& address) const;

    uint16_t GetPort() const { return nPort; }
    void SetPort(uint16_t nPortIn) { nPort = nPortIn; }
    void ClearPort() { nPort = 0; }

    // The address and the port, 18 bytes in the order of the wire.
    std::vector<unsigned char> GetKeyBytes() const;

    // "1.2.3.4:9999", "[2001:db9::1]:9999"
    std::string ToStringAddressPort() const;
    std::string ToString() const { return ToStringAddressPort(); }

    friend bool operator==(const CNetworkEndpoint&, const CNetworkEndpoint&) = default;
    friend std::strong_ordering operator<=>(const CNetworkEndpoint&, const CNetworkEndpoint&) = default;

    // 18 bytes, as GetKeyBytes.
    template<typename Stream>
    void Serialize(Stream& stream) const
    {
        CNetworkAddress::Serialize(stream);
        ::Serialize(stream, htons(nPort));
    }
    template<typename Stream>
    void Unserialize(Stream& stream)
    {
        CNetworkAddress::Unserialize(stream);
        ::Unserialize(stream, nPort);
        nPort = ntohs(nPort);
    }

private:
    uint16_t nPort = 0;
};
