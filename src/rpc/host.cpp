/*
 * Holds the one host that RpcHost hands out: a default object until SetRpcHost plugs in another.
 * The pointer does not own it, so a host must outlive its use here.
 */
#include "rpc/host.h"

#include <univalue.h>

#include <limits>

static const CRPCHost harmlessHost;
static const CRPCHost* pCurrentHost = &harmlessHost;

UniValue CRPCHost::RunLocked(const std::function<UniValue()>& command) const
{
    return command();
}

CAmount CRPCHost::GetMaxMoney() const
{
    return std::numeric_limits<CAmount>::max();
}

const CRPCHost& RpcHost()
{
    return *pCurrentHost;
}

void SetRpcHost(const CRPCHost* pHost)
{
    pCurrentHost = pHost ? pHost : &harmlessHost;
}
