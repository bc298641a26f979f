#pragma once

#include "foundation/uint256.h"

#include <univalue.h>

#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>

// The read-only interface beside JSON-RPC: "/rest/tx/HASH.json". It is asked without a password, so it only tells what
// the chain tells everybody.

struct CRestReply
{
    std::string contentType;
    std::string body;
};

// What a handler throws when it refuses: the HTTP status and a line of text.
struct RestErr
{
    int status;
    std::string message;
};

// One kind of resource. The handler gets what follows the prefix in the path, as it came.
struct CRestEndpoint
{
    std::string_view prefix; // "/rest/tx/"
    CRestReply (*handler)(const std::string& resource);
};

// Before the server starts. The endpoints stay where they are. The first prefix that fits counts, so the longer of two
// comes first.
void AddRestEndpoints(std::span<const CRestEndpoint> endpoints);

// The answer for a path; none when no endpoint has it. Throws RestErr.
std::optional<CRestReply> RestDispatch(const std::string& path);

// For handlers.

enum class RestFormat
{
    Undefined,
    Binary, // "bin"
    Hex,
    Json,
};

// "HASH.FORMAT", the form of every resource.
struct CRestResource
{
    std::string strHash; // as the client wrote it, for messages
    uint256 hash;
    RestFormat format;
};

// Throws RestErr when there is no hash. A format that nobody knows is Undefined: whether the resource exists is asked
// first, and BuildRestReply refuses it then.
CRestResource ParseRestResource(const std::string& resource);

// The resource in its format: its bytes, or what `ToJson` returns. Throws RestErr when the format is Undefined.
CRestReply BuildRestReply(RestFormat format, std::span<const unsigned char> bytes,
                          const std::function<UniValue()>& ToJson);
