/*
 * Turns IPv4, IPv6 and onion addresses into one 16-byte form and answers questions about them.
 * Writers such as SetRawBytes and SetOnionName put a known prefix in front of shorter addresses,
 * and the range tests recognise the kind again from that prefix, so no separate kind is stored.
 * IsValid and IsPubliclyRoutable build on the range tests; the network type, the group key and the
 * reachability score in turn ask IsPubliclyRoutable first. FormatIP reverses the storage and gives
 * the text of the native form.
 */
#include "sockets/network_address.h"

#include "foundation/assertion.h"
#include "foundation/encodings.h"
#include "hashing/double_sha256.h"
#include "sockets/host_names.h"

#include <arpa/inet.h>

#include <algorithm>
#include <initializer_list>

namespace {

using Prefix = std::initializer_list<unsigned char>;

constexpr Prefix kIPv4Mapped = {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0xff, 0xff};
constexpr Prefix kOnion = {0xfd, 0x87, 0xd8, 0x7e, 0xeb, 0x43};

constexpr std::string_view kOnionSuffix = ".onion";

// Compares as many bytes as the prefix has and does not check the length, so `bytes` must be at
// least as long as `prefix`.
bool HasPrefix(std::span<const unsigned char> bytes, Prefix prefix)
{
    return std::equal(prefix.begin(), prefix.end(), bytes.begin());
}

} // namespace

NetworkKind ParseNetworkName(const std::string& text)
{
    std::string name = text;
    // Lowers ASCII letters by hand, so the result does not depend on the locale.
    for (char& c : name)
        if (c >= 'A' && c <= 'Z')
            c = static_cast<char>(c - 'A' + 'a');
    if (name == "ipv4")
        return NET_IPV4;
    if (name == "ipv6")
        return NET_IPV6;
    return name == "tor" || name == "onion" ? NET_ONION : NET_NONE;
}

std::string NetworkTypeName(NetworkKind network)
{
    switch (network) {
    case NET_IPV4:
        return "ipv4";
    case NET_IPV6:
        return "ipv6";
    case NET_ONION:
        return "onion";
    default:
        return "";
    }
}

CNetworkAddress::CNetworkAddress(const in_addr& ipv4)
{
    SetRawBytes(NET_IPV4, {reinterpret_cast<const unsigned char*>(&ipv4), sizeof ipv4});
}

CNetworkAddress::CNetworkAddress(const std::string& text, bool fAllowLookup)
{
    std::vector<CNetworkAddress> found;
    // On failure the object keeps the zeros of its member initializer, which IsValid refuses.
    if (ResolveHostAddresses(text, found, 1, fAllowLookup))
        *this = found.front();
}

void CNetworkAddress::SetRawBytes(NetworkKind network, std::span<const unsigned char> rawBytes)
{
    // The copy below is placed by the length of the input, so a wrong length would leave old bytes
    // standing or write outside the array.
    ASSERT((network == NET_IPV4 && rawBytes.size() == 4) || (network == NET_IPV6 && rawBytes.size() == 16));
    // Four bytes fill only the tail; the prefix must be written too, or the first twelve bytes
    // would keep their former value. Sixteen bytes replace everything, and may themselves begin
    // with the mapped or the onion prefix: the address then counts as that kind.
    if (network == NET_IPV4)
        std::copy(kIPv4Mapped.begin(), kIPv4Mapped.end(), bytes.begin());
    std::copy(rawBytes.begin(), rawBytes.end(), bytes.end() - rawBytes.size());
}

bool CNetworkAddress::SetOnionName(const std::string& name)
{
    if (!name.ends_with(kOnionSuffix))
        return false;
    bool fInvalid = false;
    const std::string strService = name.substr(0, name.size() - kOnionSuffix.size());
    const std::vector<unsigned char> service = DecodeBase32Text(strService.c_str(), &fInvalid);
    // The service must fill what the prefix leaves: 16 - 6 = 10 bytes, which is 80 bits or 16
    // characters of 5 bits. Both checks come before the first write, so a refused name leaves the
    // address as it was.
    if (fInvalid || service.size() != bytes.size() - kOnion.size())
        return false;
    std::copy(kOnion.begin(), kOnion.end(), bytes.begin());
    std::copy(service.begin(), service.end(), bytes.begin() + kOnion.size());
    return true;
}

bool CNetworkAddress::GetIPv4(in_addr& ipv4) const
{
    if (!IsIPv4Mapped())
        return false;
    // The bytes are already in network order, as in_addr wants them, so nothing is swapped.
    std::memcpy(&ipv4, &bytes[12], sizeof ipv4);
    return true;
}

in6_addr CNetworkAddress::GetIPv6() const
{
    // Copies all 16 bytes whatever the kind is: IPv4 comes out in mapped form and an onion service
    // with its prefix.
    in6_addr ipv6;
    std::memcpy(&ipv6, bytes.data(), sizeof ipv6);
    return ipv6;
}

bool CNetworkAddress::IsIPv4Mapped() const
{
    return HasPrefix(bytes, kIPv4Mapped);
}

bool CNetworkAddress::IsOnion() const
{
    return HasPrefix(bytes, kOnion);
}

bool CNetworkAddress::IsPrivateRange() const
{
    return IsIPv4Mapped() &&
           (bytes[12] == 10 || (bytes[12] == 192 && bytes[13] == 168) || (bytes[12] == 172 && bytes[13] >> 4 == 1));
}

bool CNetworkAddress::IsBenchmarkRange() const
{
    return IsIPv4Mapped() && bytes[12] == 198 && (bytes[13] == 18 || bytes[13] == 19);
}

bool CNetworkAddress::IsIPv4LinkLocal() const
{
    return IsIPv4Mapped() && bytes[12] == 169 && bytes[13] == 254;
}

bool CNetworkAddress::IsSharedAddressSpace() const
{
    // A /10 fixes the top two bits of the second octet: 64 >> 6 and 127 >> 6 are 1, while 128 >> 6
    // is 2.
    return IsIPv4Mapped() && bytes[12] == 100 && bytes[13] >> 6 == 1;
}

bool CNetworkAddress::IsIPv4Documentation() const
{
    const std::span octets = std::span(bytes).subspan(12);
    return IsIPv4Mapped() &&
           (HasPrefix(octets, {192, 0, 2}) || HasPrefix(octets, {198, 51, 100}) || HasPrefix(octets, {203, 0, 113}));
}

bool CNetworkAddress::IsIPv6Documentation() const
{
    return HasPrefix(bytes, {0x20, 0x01, 0x0d, 0xb8});
}

bool CNetworkAddress::Is6to4() const
{
    return HasPrefix(bytes, {0x20, 0x02});
}

bool CNetworkAddress::IsNat64Prefix() const
{
    return HasPrefix(bytes, {0x00, 0x64, 0xff, 0x9b, 0, 0, 0, 0, 0, 0, 0, 0});
}

bool CNetworkAddress::IsTeredo() const
{
    return HasPrefix(bytes, {0x20, 0x01, 0, 0});
}

bool CNetworkAddress::IsIPv6LinkLocal() const
{
    return HasPrefix(bytes, {0xfe, 0x80, 0, 0, 0, 0, 0, 0});
}

bool CNetworkAddress::IsUniqueLocal() const
{
    // The mask drops the lowest bit, so both 0xfc and 0xfd match. The onion prefix begins with
    // 0xfd and matches as well, which IsPubliclyRoutable has to allow for.
    return (bytes[0] & 0xfe) == 0xfc;
}

bool CNetworkAddress::IsIPv4Translated() const
{
    return HasPrefix(bytes, {0, 0, 0, 0, 0, 0, 0, 0, 0xff, 0xff, 0, 0});
}

bool CNetworkAddress::IsOrchid() const
{
    // The range is 28 bits long: three whole bytes and the upper half of the fourth. 2001:1f::1
    // has 0x1f there and matches; 2001:20:: does not.
    return HasPrefix(bytes, {0x20, 0x01, 0x00}) && bytes[3] >> 4 == 1;
}

bool CNetworkAddress::IsLocalHost() const
{
    return (IsIPv4Mapped() && (bytes[12] == 127 || bytes[12] == 0)) ||
           HasPrefix(bytes, {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1});
}

bool CNetworkAddress::IsMulticast() const
{
    return (IsIPv4Mapped() && bytes[12] >> 4 == 0xe) || bytes[0] == 0xff;
}

bool CNetworkAddress::IsValid() const
{
    // Old lists of addresses were once read three bytes off, and their entries still wander from peer to peer.
    if (HasPrefix(bytes, {0, 0, 0, 0, 0, 0, 0, 0xff, 0xff}))
        return false;
    if (bytes == decltype(bytes){} || IsIPv6Documentation())
        return false;
    const uint32_t nAllSet = 0xffffffff;
    const uint32_t nNoneSet = 0;
    return !IsIPv4Mapped() || (std::memcmp(&bytes[12], &nAllSet, 4) != 0 && std::memcmp(&bytes[12], &nNoneSet, 4) != 0);
}

bool CNetworkAddress::IsPubliclyRoutable() const
{
    return IsValid() && !IsPrivateRange() && !IsBenchmarkRange() && !IsIPv4LinkLocal() && !IsIPv6LinkLocal() &&
           !IsSharedAddressSpace() && !IsIPv4Documentation() && (!IsUniqueLocal() || IsOnion()) && !IsOrchid() &&
           !IsLocalHost();
}

NetworkKind CNetworkAddress::GetNetworkType() const
{
    if (!IsPubliclyRoutable())
        return NET_NONE;
    if (IsIPv4Mapped())
        return NET_IPV4;
    return IsOnion() ? NET_ONION : NET_IPV6;
}

std::vector<unsigned char> CNetworkAddress::GetGroupKey() const
{
    // Teredo keeps the client's IPv4 address with its bits inverted: 0xfe and 0xfd stand for 1 and
    // 2.
    const auto flipped = [this](size_t i) { return static_cast<unsigned char>(bytes[i] ^ 0xff); };
    // Keeps the upper four bits and sets the lower ones, so that 16 neighbouring values fall into
    // one group: 0x21 becomes 0x2f.
    const auto firstHalf = [this](size_t i) { return static_cast<unsigned char>(bytes[i] | 0x0f); };

    if (!IsPubliclyRoutable())
        return {NET_NONE};
    if (IsIPv4Mapped() || IsIPv4Translated() || IsNat64Prefix())
        return {NET_IPV4, bytes[12], bytes[13]};
    if (Is6to4())
        return {NET_IPV4, bytes[2], bytes[3]};
    if (IsTeredo())
        return {NET_IPV4, flipped(12), flipped(13)};
    if (IsOnion())
        return {NET_ONION, firstHalf(6)};
    std::vector<unsigned char> group = {NET_IPV6, bytes[0], bytes[1], bytes[2], bytes[3]};
    // A provider of tunnels, which hands out large ranges to everybody.
    if (HasPrefix(bytes, {0x20, 0x01, 0x04, 0x70}))
        group.push_back(firstHalf(4));
    return group;
}

ReachabilityLevel CNetworkAddress::GetReachabilityScore(const CNetworkAddress* pPartner) const
{
    // Towards whom (rows) from which of our addresses (columns).
    enum Kind
    {
        // The first four have the numbers of NetworkKind, because kindOf casts one to the other.
        // TEREDO takes the next number, so a new network needs a row, a column and a place here.
        NONE,
        IPV4,
        IPV6,
        ONION,
        TEREDO,
        KINDS
    };
    constexpr auto _ = REACH_DEFAULT;
    static constexpr ReachabilityLevel scores[KINDS][KINDS] = {
        // NONE, IPV4, IPV6, ONION, TEREDO
        {_, REACH_IPV4, REACH_IPV6_WEAK, REACH_PRIVATE, REACH_TEREDO}, // or unknown
        {_, REACH_IPV4, _, _, _},
        {_, REACH_IPV4, REACH_IPV6_STRONG, _, REACH_TEREDO},
        {_, REACH_IPV4, _, REACH_PRIVATE, _},
        {_, REACH_IPV4, REACH_IPV6_WEAK, _, REACH_TEREDO},
    };
    const auto kindOf = [](const CNetworkAddress& address) {
        // Teredo must be asked first, since GetNetworkType counts it as NET_IPV6.
        return address.IsTeredo() ? TEREDO : static_cast<Kind>(address.GetNetworkType());
    };

    // After this the column is never NONE. A partner that is not routable still falls into row
    // NONE, like a null one.
    if (!IsPubliclyRoutable())
        return REACH_UNREACHABLE;
    const ReachabilityLevel score = scores[pPartner ? kindOf(*pPartner) : NONE][kindOf(*this)];
    // 6to4, NAT64 and translated addresses have the kind IPV6, so the table can rate them as
    // strong. Towards an IPv6 peer 2002:102:304:: would get 5 and is lowered here to 3; other
    // scores stay.
    const bool fTunnelled = Is6to4() || IsNat64Prefix() || IsIPv4Translated();
    return score == REACH_IPV6_STRONG && fTunnelled ? REACH_IPV6_WEAK : score;
}

uint64_t CNetworkAddress::GetHash64() const
{
    return DoubleSha256(bytes).Low64();
}

std::string CNetworkAddress::FormatIP() const
{
    if (IsOnion())
        return EncodeBase32Text(std::span(bytes).subspan(kOnion.size())).append(kOnionSuffix);
    std::array<char, INET6_ADDRSTRLEN> text{};
    if (IsIPv4Mapped())
        inet_ntop(AF_INET, &bytes[12], text.data(), text.size());
    else
        inet_ntop(AF_INET6, bytes.data(), text.data(), text.size());
    return text.data();
}
