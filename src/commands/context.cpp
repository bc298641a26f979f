#include "commands/context.h"

#include "rpc/json_rpc.h"

#include <univalue.h>

#include <atomic>

static std::atomic<CCommandContext*> pCurrent = nullptr;

CCommandContext& Node()
{
    CCommandContext* pContext = pCurrent;
    if (pContext == nullptr)
        throw BuildRpcErrorObject(RPCErrorCode::InWarmup, "The node is not running");
    return *pContext;
}

void SetCommandContext(CCommandContext* pContext)
{
    pCurrent = pContext;
}
