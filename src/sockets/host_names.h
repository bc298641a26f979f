#pragma once

#include "sockets/network_endpoint.h"

#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

// From texts to addresses. Where a look-up is allowed, the system is asked for names; it gets half a minute, and the
// caller's wait is an interruption point that also ends when the node shuts down. Otherwise only numeric addresses and
// onion services are known, at once. What fails gives false and an empty list.

// Takes ":port" off the text when it is a port; else `nPort` keeps its value. Takes the brackets off an IPv6 address.
void SplitHostAndPort(const std::string& text, uint16_t& nPort, std::string& strHost);

// At most `nMaxCount` addresses; 0 for all of them. The name may stand in brackets.
bool ResolveHostAddresses(const std::string& name, std::vector<CNetworkAddress>& addresses, size_t nMaxCount,
                          bool fAllowLookup);

// The same for "host" or "host:port". All endpoints have the one port.
bool ResolveEndpoints(const std::string& text, std::vector<CNetworkEndpoint>& endpoints, uint16_t nDefaultPort,
                      bool fAllowLookup, size_t nMaxCount);
bool ResolveEndpoint(const std::string& text, CNetworkEndpoint& endpoint, uint16_t nDefaultPort, bool fAllowLookup);
bool ResolveEndpointNumeric(const std::string& text, CNetworkEndpoint& endpoint, uint16_t nDefaultPort = 0);
