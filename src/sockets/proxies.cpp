#include "sockets/proxies.h"

#include "foundation/assertion.h"
#include "foundation/locks.h"

#include <algorithm>
#include <array>

namespace {

CRecursiveMutex cs_proxyInfos;
std::array<CProxySetting, NET_MAX> networkProxies; // guarded by cs_proxyInfos
CProxySetting nameProxy;                           // guarded by cs_proxyInfos

bool SetIfUsable(CProxySetting& target, const CProxySetting& setting)
{
    if (!setting.IsUsable())
        return false;
    LOCK(cs_proxyInfos);
    target = setting;
    return true;
}

bool GetIfUsable(const CProxySetting& source, CProxySetting& setting)
{
    LOCK(cs_proxyInfos);
    if (!source.IsUsable())
        return false;
    setting = source;
    return true;
}

CProxySetting& ProxyOf(NetworkKind net)
{
    ASSERT(net >= 0 && net < NET_MAX);
    return networkProxies[net];
}

} // namespace

bool SetNetworkProxy(NetworkKind net, const CProxySetting& setting)
{
    return SetIfUsable(ProxyOf(net), setting);
}

bool GetNetworkProxy(NetworkKind net, CProxySetting& setting)
{
    return GetIfUsable(ProxyOf(net), setting);
}

bool SetNameResolutionProxy(const CProxySetting& setting)
{
    return SetIfUsable(nameProxy, setting);
}

bool GetNameResolutionProxy(CProxySetting& setting)
{
    return GetIfUsable(nameProxy, setting);
}

bool HasNameResolutionProxy()
{
    CProxySetting unused;
    return GetNameResolutionProxy(unused);
}

bool IsProxyAddress(const CNetworkAddress& address)
{
    LOCK(cs_proxyInfos);
    return std::any_of(networkProxies.begin(), networkProxies.end(),
                       [&](const CProxySetting& setting) { return setting.proxy == address; });
}
