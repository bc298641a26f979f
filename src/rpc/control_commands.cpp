/*
 * Defines the commands `help` and `stop` and the global table that starts out with them. Each
 * handler throws its usage text when fHelp is set or more than one parameter came. Otherwise
 * `help` asks the table for the text, and `stop` requests the shutdown and returns its answer
 * without waiting for it.
 */
#include "foundation/shutdown.h"
#include "rpc/command_table.h"

#include <stdexcept>

static UniValue help(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() > 1)
        throw std::runtime_error("help ( \"command\" )\n"
                                 "\nList all commands, or get help for a specified command.\n"
                                 "\nArguments:\n"
                                 "1. \"command\"     (string, optional) The command to get help on\n"
                                 "\nResult:\n"
                                 "\"text\"     (string) The help text\n");
    // No parameter is passed on as the empty name; one that is not a string makes get_str throw.
    return rpcCommandTable.HelpText(params.empty() ? "" : params[0].get_str());
}

static UniValue stop(const UniValue& params, bool fHelp)
{
    // One parameter is accepted and ignored.
    if (fHelp || params.size() > 1)
        throw std::runtime_error("stop\n\nStop Varnex server.");
    RequestShutdown(); // whose work begins on another thread, after this reply
    return "Varnex server stopping";
}

constexpr unsigned kFlags = RPC_OK_SAFE_MODE | RPC_THREAD_SAFE | RPC_AT_ONCE;

constexpr CRPCCommandEntry kControlCommands[] = {
    {"control", "help", help, kFlags},
    {"control", "stop", stop, kFlags},
};

CRPCCommandTable rpcCommandTable(kControlCommands);
