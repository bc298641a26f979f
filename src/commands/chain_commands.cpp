#include "commands/groups.h"
#include "commands/node_chain.h"
#include "rpc/parameters.h"
#include "validation/chain_state.h"

#include <stdexcept>

// The commands that read the active chain.

static UniValue getblockcount(const UniValue& params, bool fHelp)
{
    if (fHelp || !params.empty())
        throw std::runtime_error("getblockcount\n"
                                 "\nReturns the number of blocks in the longest block chain.\n"
                                 "\nResult:\n"
                                 "n    (numeric) The current block count\n"
                                 "\nExamples:\n" +
                                 FormatCliHelpExample("getblockcount", "") + FormatRpcHelpExample("getblockcount", ""));
    return NodeChain().chainActive.Height();
}

constexpr CRPCCommandEntry kChainCommands[] = {
    {"blockchain", "getblockcount", getblockcount, RPC_OK_SAFE_MODE},
};

std::span<const CRPCCommandEntry> ChainCommands()
{
    return kChainCommands;
}
