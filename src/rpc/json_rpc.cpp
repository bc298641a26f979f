/*
 * Builds the JSON objects of requests, replies and errors, and their text. Replies are put
 * together by hand, so that a large result written beforehand by WrittenJson goes into the text
 * without passing through another UniValue.
 */
#include "rpc/json_rpc.h"

UniValue BuildRpcErrorObject(RPCErrorCode code, const std::string& message)
{
    UniValue error(UniValue::VOBJ);
    // __pushKV appends without searching for the key, which is enough where each key is a
    // different constant.
    error.__pushKV("code", static_cast<int>(code));
    error.__pushKV("message", message);
    return error;
}

UniValue WrittenJson(const std::string& strJson)
{
    return {UniValue::VNUM, strJson}; // the text of a number is written as it stands
}

std::string BuildRpcReplyText(const UniValue& result, const UniValue& error, const UniValue& id)
{
    const std::string strEnd = R"(,"error":)" + error.write() + R"(,"id":)" + id.write() + "}\n";
    std::string text = R"({"result":)";
    if (error.isNull() && result.isNum()) { // or WrittenJson, which may be large
        // Reserves the whole length at once, so that a large result is not moved while the text
        // grows.
        text.reserve(text.size() + result.getValStr().size() + strEnd.size());
        text += result.getValStr();
    } else {
        // An error wins: whatever `result` holds is dropped for null.
        text += error.isNull() ? result.write() : "null";
    }
    return text += strEnd;
}

std::string BuildJsonRpcRequestText(const std::string& strMethod, const UniValue& params, const UniValue& id)
{
    UniValue request(UniValue::VOBJ);
    request.__pushKV("method", strMethod);
    request.__pushKV("params", params);
    request.__pushKV("id", id);
    return request.write() + "\n";
}

std::string FormatRpcResult(const UniValue& result)
{
    if (result.isNull())
        return "";
    return result.isStr() ? result.get_str() : result.write(2);
}
