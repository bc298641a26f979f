#pragma once

#include <string>

// The answer to a body: the HTTP status, and a text in JSON.
struct CRpcReply
{
    int nStatus; // 200, or what went wrong with a single request
    std::string text;
};

// Runs what stands in the body of a JSON-RPC message, one request or a batch of them. Exceptions that are no errors of
// the request pass through.
CRpcReply ProcessJsonRpcBody(std::string body);
