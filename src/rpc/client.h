#pragma once

#include <univalue.h>

#include <stdexcept>
#include <string>

inline constexpr char DEFAULT_RPC_CONNECT[] = "127.0.0.1";

// No server listens there, or it has not told its cookie yet, or it is not ours. Asking again later may help.
class CConnectionFailed : public std::runtime_error
{
public:
    using std::runtime_error::runtime_error;
};

// Asks the server that the options "-rpc..." name to run a command, and waits for its reply: an object with "result"
// and "error". The password is that of the options, or else the cookie as it is now. Throws CConnectionFailed, and
// std::runtime_error for every other reason why there is no reply.
UniValue CallRpcServer(const std::string& strMethod, const UniValue& params);
