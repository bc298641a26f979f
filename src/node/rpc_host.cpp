/*
 * Answers the dispatcher from the node's present state, asking the node at each call because the
 * wallet layer replaces walletHost.
 */
#include "node/rpc_host.h"

#include "chaindata/chain_params.h"
#include "node/node_context.h"

#include <univalue.h>

bool CNodeRpcHost::IsWalletLoaded() const
{
    return node.walletHost->GetNodeWallet() != nullptr;
}

std::string CNodeRpcHost::GetRpcWarning() const
{
    return node.chain->GetWarnings("rpc");
}

UniValue CNodeRpcHost::RunLocked(const std::function<UniValue()>& command) const
{
    // Taken before the wallet host's part and held until the command has returned.
    LOCK(cs_main);
    return node.walletHost->RunLocked(command);
}

CAmount CNodeRpcHost::GetMaxMoney() const
{
    return Params().GetMaxMoney();
}
