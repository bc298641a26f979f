#pragma once

#include "sockets/network_endpoint.h"
#include "sockets/proxies.h"
#include "sockets/socket.h"

#include <atomic>
#include <cstdint>
#include <string>

// Connections to others, directly or through a proxy. These calls wait, up to `nTimeoutMs` for a connection and 20
// seconds for each answer of a proxy, at interruption points. Failures are logged and give no socket.

inline constexpr int DEFAULT_CONNECT_TIMEOUT_MS = 5000;
extern std::atomic<int> connectTimeoutMs;   // what callers pass: "-timeout"
extern std::atomic<bool> nameLookupAllowed; // "-dns"

// Through the proxy of the endpoint's network when it has one. `pProxyFailed`, when given, tells whether the proxy was
// out of reach, for which the endpoint is not to blame.
bool ConnectToEndpoint(const CNetworkEndpoint& endpoint, CSocket& socket, int nTimeoutMs, bool* pProxyFailed = nullptr);

// The same for "host" or "host:port". `endpoint` becomes the host's; with a proxy for names it is 0.0.0.0:0.
bool ConnectToHostName(CNetworkEndpoint& endpoint, CSocket& socket, const std::string& name, uint16_t nDefaultPort,
                       int nTimeoutMs, bool* pProxyFailed = nullptr);

bool ConnectSocketDirectly(const CNetworkEndpoint& endpoint, CSocket& socket, int nTimeoutMs);
bool ConnectViaProxy(const CProxySetting& setting, const std::string& strDestination, uint16_t nPort, CSocket& socket,
                     int nTimeoutMs, bool* pProxyFailed = nullptr);
