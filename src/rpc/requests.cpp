#include "rpc/requests.h"

#include "foundation/log.h"
#include "foundation/text.h"
#include "rpc/command_table.h"
#include "rpc/json_rpc.h"
#include "rpc/places.h"
#include "rpc/warmup.h"

namespace {

UniValue InvalidRequest(const std::string& message)
{
    return BuildRpcErrorObject(RPCErrorCode::InvalidRequest, message);
}

struct CRpcRequest
{
    UniValue id;
    std::string strMethod;
    UniValue params{UniValue::VARR};
};

// Keeps the id of a request that is refused, for the reply.
void ParseRpcRequest(CRpcRequest& request, const UniValue& value)
{
    if (!value.isObject())
        throw InvalidRequest("Invalid Request object");
    request.id = value["id"];

    const UniValue& method = value["method"];
    if (method.isNull())
        throw InvalidRequest("Missing method");
    if (!method.isStr())
        throw InvalidRequest("Method must be a string");
    request.strMethod = method.get_str();
    if (request.strMethod != "getblocktemplate") // miners ask without end
        LogFormatCategory("rpc", "ThreadRPCServer method=%s\n", SanitizeText(request.strMethod));

    const UniValue& params = value["params"];
    if (params.isArray())
        request.params = params;
    else if (!params.isNull())
        throw InvalidRequest("Params must be an array");
}

int StatusOfError(const UniValue& error)
{
    switch (static_cast<RPCErrorCode>(error["code"].get_int())) {
    case RPCErrorCode::InvalidRequest:
        return 400;
    case RPCErrorCode::MethodNotFound:
        return 404;
    default:
        return 500;
    }
}

CRpcReply ReplyToError(const UniValue& error, const UniValue& id)
{
    return {StatusOfError(error), BuildRpcReplyText(NullUniValue, error, id)};
}

CRpcReply ReplyToError(RPCErrorCode code, const std::string& message, const UniValue& id = NullUniValue)
{
    return ReplyToError(BuildRpcErrorObject(code, message), id);
}

CRpcReply ExecuteRequest(const UniValue& value)
{
    CRpcRequest request;
    try {
        ParseRpcRequest(request, value);
        const CRPCPlace place;
        const UniValue result = rpcCommandTable.Execute(request.strMethod, request.params);
        return {200, BuildRpcReplyText(result, NullUniValue, request.id)};
    } catch (const UniValue& error) {
        return ReplyToError(error, request.id);
    } catch (const std::exception& e) {
        return ReplyToError(RPCErrorCode::ParseError, e.what(), request.id);
    }
}

// Each element has its own reply, and its own locks; the batch as a whole succeeds.
std::string ExecuteRpcBatch(const UniValue& requests)
{
    std::string text = "[";
    for (const UniValue& request : requests.getValues()) {
        if (text.size() > 1)
            text += ',';
        text += ExecuteRequest(request).text;
        text.pop_back(); // the line feed
    }
    return text + "]\n";
}

} // namespace

CRpcReply ProcessJsonRpcBody(std::string body)
{
    UniValue value;
    if (!value.read(body))
        return ReplyToError(RPCErrorCode::ParseError, "Parse error");
    body = std::string(); // may be large
    if (std::string doing; GetRpcWarmupState(&doing))
        return ReplyToError(RPCErrorCode::InWarmup, doing);
    if (value.isObject())
        return ExecuteRequest(value);
    if (value.isArray())
        return {200, ExecuteRpcBatch(value)};
    return ReplyToError(RPCErrorCode::ParseError, "Top-level object parse error");
}
