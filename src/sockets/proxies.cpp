/*
 * Holds one proxy for each network and one for host names, all behind a single mutex. Setters and
 * getters both go through CopyIfUsable, so an unusable proxy neither enters the table nor comes
 * out of it, and a set one can be replaced but not removed. Callers get copies, which stay valid
 * after the lock is gone.
 */
#include "sockets/proxies.h"

#include "foundation/assertion.h"
#include "foundation/locks.h"

#include <algorithm>
#include <array>

namespace {

CRecursiveMutex cs_proxyInfos;
std::array<CProxySetting, NET_MAX> networkProxies GUARDED_BY(cs_proxyInfos);
CProxySetting nameProxy GUARDED_BY(cs_proxyInfos);

bool CopyIfUsable(const CProxySetting& source, CProxySetting& target)
{
    if (!source.IsUsable())
        return false;
    target = source;
    return true;
}

// The reference is good only while the caller holds the lock.
CProxySetting& ProxyOf(NetworkKind net) REQUIRES(cs_proxyInfos)
{
    ASSERT(net >= 0 && net < NET_MAX);
    return networkProxies[net];
}

} // namespace

bool SetNetworkProxy(NetworkKind net, const CProxySetting& setting)
{
    LOCK(cs_proxyInfos);
    return CopyIfUsable(setting, ProxyOf(net));
}

bool GetNetworkProxy(NetworkKind net, CProxySetting& setting)
{
    LOCK(cs_proxyInfos);
    return CopyIfUsable(ProxyOf(net), setting);
}

bool SetNameResolutionProxy(const CProxySetting& setting)
{
    LOCK(cs_proxyInfos);
    return CopyIfUsable(setting, nameProxy);
}

bool GetNameResolutionProxy(CProxySetting& setting)
{
    LOCK(cs_proxyInfos);
    return CopyIfUsable(nameProxy, setting);
}

bool HasNameResolutionProxy()
{
    CProxySetting unused;
    return GetNameResolutionProxy(unused);
}

bool IsProxyAddress(const CNetworkAddress& address)
{
    LOCK(cs_proxyInfos);
    // Covers the networks' proxies only; nameProxy is not compared.
    return std::any_of(networkProxies.begin(), networkProxies.end(),
                       [&](const CProxySetting& setting) { return setting.proxy == address; });
}
