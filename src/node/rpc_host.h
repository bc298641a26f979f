#pragma once

#include "rpc/host.h"

struct CNodeContext;

// The node as the dispatcher of commands sees it.
class CNodeRpcHost : public CRPCHost
{
public:
    explicit CNodeRpcHost(const CNodeContext& nodeIn) : node(nodeIn) {}

    bool IsWalletLoaded() const override;
    std::string GetRpcWarning() const override;
    UniValue RunLocked(const std::function<UniValue()>& command) const override;
    CAmount GetMaxMoney() const override;

private:
    const CNodeContext& node;
};
