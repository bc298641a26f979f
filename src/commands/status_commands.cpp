#include "chaindata/chain_params.h"
#include "commands/groups.h"
#include "foundation/clock.h"
#include "rpc/parameters.h"

#include <stdexcept>

// The commands that tell or steer the state of the node.

static UniValue setmocktime(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() != 1)
        throw std::runtime_error("setmocktime timestamp\n"
                                 "\nSet the local time to given timestamp (-regtest only)\n"
                                 "\nArguments:\n"
                                 "1. timestamp  (integer, required) Unix seconds-since-epoch timestamp\n"
                                 "   Pass 0 to go back to using the system time.");
    if (!Params().MinesBlocksOnDemand())
        throw std::runtime_error("setmocktime for regression testing (-regtest mode) only");
    CheckRpcParamTypes(params, {UniValue::VNUM});
    SetMockTime(params[0].get_int64());
    return {};
}

constexpr CRPCCommandEntry kStatusCommands[] = {
    {"hidden", "setmocktime", setmocktime, RPC_OK_SAFE_MODE},
};

std::span<const CRPCCommandEntry> StatusCommands()
{
    return kStatusCommands;
}
