#pragma once

#include "rpc/connections.h"

#include <memory>
#include <string>

namespace boost::asio::ssl {
class context;
}

// How the server deals with its clients. Set before the first one comes.
struct CRPCServing
{
    std::string strUserColonPass;                    // what JSON-RPC requests must bring along
    std::shared_ptr<boost::asio::ssl::context> pTls; // null: plain connections
    bool fKeepAlive = true;                          // several requests may use one connection
    bool fRest = false;                              // REST requests are answered, which need no password
};

// Serves the requests of a connection until it ends. Throws nothing.
void ServeRpcConnection(CRPCConnection& connection, const CRPCServing& serving);

// Whether the value of an "Authorization" header holds the right user and password. Takes the same time however much of
// them is right.
bool IsHttpAuthorized(const std::string& strAuthorization, const std::string& strUserColonPass);
