/*
 * Start-up's progress text and its one-way "still starting" flag sit behind one mutex, so a reader
 * gets the text and the flag from the same moment.
 */
#include "rpc/warmup.h"

#include "foundation/assertion.h"
#include "foundation/locks.h"

static CRecursiveMutex cs_rpcWarmup;
static bool fRPCInWarmup GUARDED_BY(cs_rpcWarmup) = true;
static std::string rpcWarmupText GUARDED_BY(cs_rpcWarmup) = "RPC server started";

void SetRpcWarmupText(const std::string& text)
{
    LOCK(cs_rpcWarmup);
    rpcWarmupText = text;
}

void EndRpcWarmup()
{
    LOCK(cs_rpcWarmup);
    // A second call would fail here, since the flag never goes back to true.
    ASSERT(fRPCInWarmup);
    fRPCInWarmup = false;
}

bool GetRpcWarmupState(std::string* pText)
{
    LOCK(cs_rpcWarmup);
    if (pText)
        *pText = rpcWarmupText;
    return fRPCInWarmup;
}
