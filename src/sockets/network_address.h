#pragma once

#include "foundation/serialize.h"

#include <netinet/in.h>

#include <array>
#include <compare>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

// The network that an address belongs to. The numbers are shown and stored.
enum NetworkKind : int
{
    NET_NONE, // nothing that a stranger could reach
    NET_IPV4,
    NET_IPV6,
    NET_ONION,
    NET_MAX, // the number of networks
};

// "ipv4", "ipv6" and "tor" or "onion", in any case; NET_NONE for other texts.
NetworkKind ParseNetworkName(const std::string& text);
// "ipv4", "ipv6" or "onion"; "" for anything else.
std::string NetworkTypeName(NetworkKind network);

// How well a peer can reach one of our addresses; more is better.
enum ReachabilityLevel : int
{
    REACH_UNREACHABLE,
    REACH_DEFAULT,
    REACH_TEREDO,
    REACH_IPV6_WEAK, // through a tunnel
    REACH_IPV4,
    REACH_IPV6_STRONG,
    REACH_PRIVATE, // from onion to onion
};

// The address of a host: IPv4, IPv6 or an onion service. All are kept as the 16 bytes of an IPv6 address, IPv4 in its
// mapped form and onion services under a prefix of their own. Without a value it is all zeros, which is not valid.
class CNetworkAddress
{
public:
    CNetworkAddress() = default;
    explicit CNetworkAddress(const in_addr& ipv4);
    explicit CNetworkAddress(const in6_addr& ipv6) { SetRawBytes(NET_IPV6, ipv6.s6_addr); }
    // The first address of the host that the text names; none when it names none. Looking a name up takes time.
    explicit CNetworkAddress(const std::string& text, bool fAllowLookup = false);

    // 4 bytes for NET_IPV4, 16 for NET_IPV6, in the order of the wire. Nothing else is allowed.
    void SetRawBytes(NetworkKind network, std::span<const unsigned char> bytes);
    // Takes "<16 characters of Base32>.onion". False for any other text, which changes nothing.
    bool SetOnionName(const std::string& name);
    void Clear() { bytes = {}; }

    // Counted from the end: 0 is the last byte, 3 the first of an IPv4 address.
    unsigned char ByteFromEnd(size_t n) const { return bytes.at(15 - n); }
    // False, with nothing written, for other addresses.
    bool GetIPv4(in_addr& ipv4) const;
    in6_addr GetIPv6() const;

    bool IsIPv4Mapped() const;
    bool IsOnion() const;
    bool IsPlainIPv6() const { return !IsIPv4Mapped() && !IsOnion(); }

    // Ranges with a meaning of their own.
    bool IsPrivateRange() const;       // RFC 1918
    bool IsBenchmarkRange() const;     // RFC 2544
    bool IsIPv4LinkLocal() const;      // RFC 3927
    bool IsSharedAddressSpace() const; // RFC 6598
    bool IsIPv4Documentation() const;  // RFC 5737
    bool IsIPv6Documentation() const;  // RFC 3849
    bool Is6to4() const;               // RFC 3964
    bool IsNat64Prefix() const;        // RFC 6052
    bool IsTeredo() const;             // RFC 4380
    bool IsIPv6LinkLocal() const;      // RFC 4862
    bool IsUniqueLocal() const;        // RFC 4193; onion services lie in it
    bool IsIPv4Translated() const;     // RFC 6145
    bool IsOrchid() const;             // RFC 4843
    bool IsLocalHost() const;
    bool IsMulticast() const;

    // Whether it is an address at all.
    bool IsValid() const;
    bool IsPubliclyRoutable() const;
    NetworkKind GetNetworkType() const;

    // Addresses that one owner can easily have many of share a group: a class and the bytes that they have in common.
    std::vector<unsigned char> GetGroupKey() const;
    // How well a peer at `pPartner` reaches this address of ours. Null: an unknown peer.
    ReachabilityLevel GetReachabilityScore(const CNetworkAddress* pPartner = nullptr) const;
    uint64_t GetHash64() const;

    std::string FormatIP() const;
    std::string ToString() const { return FormatIP(); }

    friend bool operator==(const CNetworkAddress&, const CNetworkAddress&) = default;
    friend std::strong_ordering operator<=>(const CNetworkAddress&, const CNetworkAddress&) = default;

    SERIALIZE_FIELDS(bytes)

private:
    std::array<unsigned char, 16> bytes{};
};
