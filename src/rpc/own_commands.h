#pragma once

#include <univalue.h>

#include <functional>
#include <string>

// Commands that this program gives to itself: what people type into its windows, which are no clients.

// `error` is null when the command succeeded.
using TellRpcReply = std::function<void(const UniValue& result, const UniValue& error)>;

// Returns at once. The command runs like those of clients, but on a thread that all of these share, one after the
// other; `tell` gets its reply there. When the server stops it is interrupted and waited for, and nobody is told any
// more. Throws the error object while the node starts, and once it stops.
void RunOwnRpcCommand(const std::string& strMethod, const UniValue& params, TellRpcReply tell);

// For the server, which takes no more commands by then.
void StopOwnRpcCommands();
