#include "node/rpc_host.h"

#include "chaindata/chain_params.h"
#include "node/node_context.h"

#include <univalue.h>

std::string CNodeRpcHost::GetRpcWarning() const
{
    return node.chain->GetWarnings("rpc");
}

UniValue CNodeRpcHost::RunLocked(const std::function<UniValue()>& command) const
{
    LOCK(cs_main);
    return command();
}

CAmount CNodeRpcHost::GetMaxMoney() const
{
    return Params().GetMaxMoney();
}
