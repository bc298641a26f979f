#pragma once

#include "foundation/amount.h"

#include <functional>
#include <string>

class UniValue;

// What the dispatcher must ask of the node around it. Start-up plugs its own in; without one there is no wallet, no
// warning and nothing to lock.
class CRPCHost
{
public:
    virtual ~CRPCHost() = default;

    virtual bool IsWalletLoaded() const { return false; }

    // What is wrong with the chain or the program. Anything but "" puts safe mode in force.
    virtual std::string GetRpcWarning() const { return ""; }

    // Runs a command under cs_main and, when there is a wallet, then cs_wallet.
    virtual UniValue RunLocked(const std::function<UniValue()>& command) const;

    // The largest amount that a command accepts.
    virtual CAmount GetMaxMoney() const;
};

const CRPCHost& RpcHost();

// Before the first command runs and after the last one; null brings the harmless one back.
void SetRpcHost(const CRPCHost* pHost);
