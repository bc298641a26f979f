#pragma once

#include "commands/context.h"
#include "commands/groups.h"
#include "foundation/format.h"
#include "messages/peer_messages.h"
#include "mining/miner.h"
#include "mining/mining_hooks.h"
#include "net/peer_network.h"
#include "rpc/host.h"
#include "rpc/json_rpc.h"
#include "support/temporary_directory.h"
#include "validation/chain_state.h"

#include <univalue.h>

#include <string>

// Runs commands under cs_main, as a node does.
struct CLockingTestHost : CRPCHost
{
    CLockingTestHost() { SetRpcHost(this); }
    ~CLockingTestHost() override { SetRpcHost(nullptr); }
    UniValue RunLocked(const std::function<UniValue()>& command) const override
    {
        LOCK(cs_main);
        return command();
    }
};

// What a client gets for the parameters, which are a JSON array: the result in JSON, or "error -8: Negative count".
inline std::string RunCommand(const CRPCCommandTable& commands, const std::string& strMethod,
                              const std::string& strParams)
{
    UniValue params;
    params.read(strParams);
    try {
        return commands.Execute(strMethod, params).write();
    } catch (const UniValue& error) {
        return FormatString("error %d: %s", error["code"].get_int(), error["message"].get_str());
    }
}

// A node in this process that never leaves it, for the commands. There is one at a time. Its chain is empty until
// somebody loads it.
struct CCommandTestNode
{
    explicit CCommandTestNode(CWalletHost& walletIn = noWallet, CChainHooks& hooksIn = noHooks)
        : chain({.directory = folder.path(), .fInMemory = true}, signals, hooksIn),
          context{chain, network, messages, miner, walletIn}
    {
        AddNodeCommands(commands);
        SetCommandContext(&context);
    }
    ~CCommandTestNode() { SetCommandContext(nullptr); }

    // With the network's first block.
    void Load()
    {
        chain.LoadBlockIndexDB();
        chain.LoadBlockIndex();
    }

    std::string Run(const std::string& strMethod, const std::string& strParams = "[]") const
    {
        return RunCommand(commands, strMethod, strParams);
    }

    static inline CWalletHost noWallet;
    static inline CChainHooks noHooks;

    CTemporaryDirectory folder;
    CValidationSignals signals;
    CChainState chain;
    CPeerNetwork network;
    CPeerMessages messages{chain, network};
    CMiningHooks miningHooks;
    CMiner miner{chain, miningHooks};
    CCommandContext context;
    CRPCCommandTable commands;
};
