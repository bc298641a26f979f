/*
 * Keeps one atomic pointer through which commands find the node, and turns a null pointer, also
 * that of its masternode or governance part, into an InWarmup error instead of a crash.
 */
#include "commands/context.h"

#include "rpc/json_rpc.h"

#include <univalue.h>

#include <atomic>

static std::atomic<CCommandContext*> pCurrent = nullptr;

template<typename Context>
static Context& Running(Context* pContext)
{
    if (pContext == nullptr)
        throw BuildRpcErrorObject(RPCErrorCode::InWarmup, "The node is not running");
    return *pContext;
}

CCommandContext& Node()
{
    return Running(pCurrent.load());
}

CMasternodeContext& Masternodes()
{
    return Running(Node().masternodes);
}

CGovernanceContext& Governance()
{
    return Running(Node().governance);
}

void SetCommandContext(CCommandContext* pContext)
{
    pCurrent = pContext;
}
