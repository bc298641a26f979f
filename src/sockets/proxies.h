#pragma once

#include "sockets/network_endpoint.h"

// Which proxy leads to which network. Start-up fills the table; any thread may read it.

struct CProxySetting
{
    CNetworkEndpoint proxy;
    bool fRandomizeCredentials = false; // each connection gets its own, so that Tor keeps them apart

    bool IsUsable() const { return proxy.IsValid(); }
};

// `net` must be a network. Setting returns false, and getting too, when the proxy is unusable; nothing changes then.
bool SetNetworkProxy(NetworkKind net, const CProxySetting& setting);
bool GetNetworkProxy(NetworkKind net, CProxySetting& setting);

// The proxy for host names, which are then not looked up here.
bool SetNameResolutionProxy(const CProxySetting& setting);
bool GetNameResolutionProxy(CProxySetting& setting);
bool HasNameResolutionProxy();

// Whether a network's proxy has this address, on any port.
bool IsProxyAddress(const CNetworkAddress& address);
