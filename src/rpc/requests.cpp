/*
 * Takes a body through parsing, the warm-up check and the running of its requests, and makes
 * replies of what goes wrong. For each request the form is checked first, then the command gets
 * its place and runs, and ExecuteRequest turns its result or its error into text. A single request
 * decides the HTTP status; a batch has 200 and carries the errors of its elements inside.
 */
#include "rpc/requests.h"

#include "foundation/log.h"
#include "foundation/shutdown.h"
#include "foundation/text.h"
#include "rpc/command_table.h"
#include "rpc/json_rpc.h"
#include "rpc/places.h"
#include "rpc/warmup.h"

#include <optional>

namespace {

UniValue InvalidRequest(const std::string& message)
{
    return BuildRpcErrorObject(RPCErrorCode::InvalidRequest, message);
}

// The result refers into the request, which must outlive it.
const std::string& MethodOf(const UniValue& request)
{
    const UniValue& method = request["method"];
    if (method.isNull())
        throw InvalidRequest("Missing method");
    if (!method.isStr())
        throw InvalidRequest("Method must be a string");
    return method.get_str();
}

const UniValue& ParamsOf(const UniValue& request)
{
    // Commands get an empty array when the parameters are null or absent. It is static because a
    // reference to it is returned.
    static const UniValue none(UniValue::VARR);
    const UniValue& params = request["params"];
    if (!params.isArray() && !params.isNull())
        throw InvalidRequest("Params must be an array");
    return params.isNull() ? none : params;
}

UniValue RunCommand(const UniValue& request)
{
    if (!request.isObject())
        throw InvalidRequest("Invalid Request object");
    const std::string& strMethod = MethodOf(request);
    if (strMethod != "getblocktemplate") // miners ask without end
        LogFormatCategory("rpc", "ThreadRPCServer method=%s\n", SanitizeText(strMethod));
    const UniValue& params = ParamsOf(request);
    const CRPCCommandEntry* entry = rpcCommandTable.Find(strMethod);
    // Making a place may wait, so it is made just for known commands that are not marked `atOnce`.
    // It is held until Execute has returned or thrown.
    std::optional<CRPCPlace> place;
    if (entry && !entry->atOnce)
        place.emplace();
    return rpcCommandTable.Execute(strMethod, params);
}

// The error must have a number as its "code", or get_int throws out of the handler that called
// this.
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

CRpcReply ExecuteRequest(const UniValue& request)
{
    const UniValue& id = request["id"]; // null for what is no object
    // boost::thread_interrupted is neither of the two types caught here, so an interruption ends
    // the request without a reply.
    try {
        return {200, BuildRpcReplyText(RunCommand(request), NullUniValue, id)};
    } catch (const UniValue& error) {
        return ReplyToError(error, id);
    } catch (const std::exception& e) {
        // This is also where the refusals of UniValue's getters arrive, when a command reads a
        // parameter with them.
        return ReplyToError(RPCErrorCode::ParseError, e.what(), id);
    }
}

// Each element has its own reply, and its own locks; the batch as a whole succeeds. What a stop finds undone stays so.
std::string ExecuteRpcBatch(const UniValue& requests)
{
    // An empty batch gives "[]".
    std::string text = "[";
    for (const UniValue& request : requests.getValues()) {
        // More than the opening bracket means that an element stands before this one.
        if (text.size() > 1)
            text += ',';
        // Asked anew before each element, so a stop during a long batch leaves the rest undone,
        // yet each of them still gets a reply with its id.
        text += IsShutdownRequested() ? ReplyToError(RPCErrorCode::NotConnected, "Shutting down", request["id"]).text
                                      : ExecuteRequest(request).text;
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
    // Assigning a new string gives the memory back before the commands run; clear() would usually
    // keep it.
    body = std::string(); // may be large
    // After the parsing, so a text that is no JSON gets its parse error even during warm-up.
    if (std::string doing; GetRpcWarmupState(&doing))
        return ReplyToError(RPCErrorCode::InWarmup, doing);
    if (value.isObject())
        return ExecuteRequest(value);
    if (value.isArray())
        return {200, ExecuteRpcBatch(value)};
    // Valid JSON that is no request, such as a bare 5.
    return ReplyToError(RPCErrorCode::ParseError, "Top-level object parse error");
}
