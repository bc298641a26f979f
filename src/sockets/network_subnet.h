#pragma once

#include "sockets/network_address.h"

#include <array>
#include <compare>
#include <string>

// A range of addresses: those that equal `network` where the bits of `netmask` are set.
class CNetworkSubnet
{
public:
    // Not valid: contains nothing.
    CNetworkSubnet() = default;
    // One address alone.
    explicit CNetworkSubnet(const CNetworkAddress& address);
    // An address, alone or with "/24" or "/255.255.255.0". Not valid when the text is something else.
    explicit CNetworkSubnet(const std::string& text, bool fAllowLookup = false);

    bool IsValid() const { return fValid; }
    bool Contains(const CNetworkAddress& address) const;
    // Whether the other one contains all of this one.
    bool IsWithin(const CNetworkSubnet& other) const;

    // "1.2.3.0/255.255.255.0"
    std::string ToString() const;

    friend bool operator==(const CNetworkSubnet&, const CNetworkSubnet&) = default;
    friend std::strong_ordering operator<=>(const CNetworkSubnet&, const CNetworkSubnet&) = default;

    SERIALIZE_FIELDS(network, netmask, fValid)

private:
    // Reads what follows the slash.
    bool SetMask(const std::string& text);
    CNetworkAddress Masked(const CNetworkAddress& address) const;

    CNetworkAddress network;
    std::array<unsigned char, 16> netmask{};
    bool fValid = false;
};
