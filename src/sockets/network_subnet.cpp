/*
 * Reads, compares and prints ranges of addresses as a network and a mask, both over the full 16
 * bytes. The constructor from text finds the address, lets SetMask narrow a mask that starts with
 * all bits set, and then clears the network's bits outside the mask. Contains relies on this: it
 * masks the candidate and compares for equality.
 */
#include "sockets/network_subnet.h"

#include "foundation/format.h"
#include "foundation/text.h"
#include "sockets/host_names.h"

CNetworkSubnet::CNetworkSubnet(const CNetworkAddress& address) : network(address), fValid(address.IsValid())
{
    netmask.fill(0xff);
}

CNetworkSubnet::CNetworkSubnet(const std::string& text, bool fAllowLookup)
{
    netmask.fill(0xff);
    const size_t nSlash = text.rfind('/');
    std::vector<CNetworkAddress> found;
    // Without a slash `nSlash` is npos, and substr then gives the whole text.
    if (!ResolveHostAddresses(text.substr(0, nSlash), found, 1, fAllowLookup))
        return;
    network = found.front();
    // SetMask looks at `network` to tell IPv4 from IPv6, so the address must be stored first.
    fValid = nSlash == std::string::npos || SetMask(text.substr(nSlash + 1));
    network = Masked(network);
}

bool CNetworkSubnet::SetMask(const std::string& text)
{
    const size_t nFirst = network.IsIPv4Mapped() ? 12 : 0;
    if (int32_t nBits; ParseInt32Strict(text, &nBits)) {
        if (nBits < 0 || nBits > static_cast<int>(8 * (16 - nFirst)))
            return false;
        // Clears the bits behind the prefix: for IPv4 and /24 it starts at 96 + 24 = 120 and
        // empties the last byte.
        for (size_t i = 8 * nFirst + nBits; i < 128; ++i)
            netmask[i / 8] &= ~(0x80 >> i % 8);
        return true;
    }
    std::vector<CNetworkAddress> found;
    if (!ResolveHostAddresses(text, found, 1, false))
        return false;
    // The mask is copied as it stands, so it may have gaps, as in 255.0.255.0.
    for (size_t i = nFirst; i < 16; ++i)
        netmask[i] = found.front().ByteFromEnd(15 - i);
    return true;
}

CNetworkAddress CNetworkSubnet::Masked(const CNetworkAddress& address) const
{
    in6_addr bytes = address.GetIPv6();
    for (size_t i = 0; i < 16; ++i)
        bytes.s6_addr[i] &= netmask[i];
    return CNetworkAddress(bytes);
}

bool CNetworkSubnet::Contains(const CNetworkAddress& address) const
{
    return fValid && address.IsValid() && Masked(address) == network;
}

bool CNetworkSubnet::IsWithin(const CNetworkSubnet& other) const
{
    // A bit that the other one fixes and this one leaves open means that this range reaches
    // further: against a /8, a /7 has such a bit.
    for (size_t i = 0; i < netmask.size(); ++i)
        if (other.netmask[i] & ~netmask[i])
            return false;
    return fValid && other.Contains(network);
}

std::string CNetworkSubnet::ToString() const
{
    std::string strMask;
    if (network.IsIPv4Mapped()) {
        strMask = FormatString("%u.%u.%u.%u", netmask[12], netmask[13], netmask[14], netmask[15]);
    } else {
        for (size_t i = 0; i < 16; i += 2)
            strMask += FormatString("%x:", netmask[i] << 8 | netmask[i + 1]);
        // Takes off the colon after the last group.
        strMask.pop_back();
    }
    return network.FormatIP() + "/" + strMask;
}
