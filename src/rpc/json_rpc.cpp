#include "rpc/json_rpc.h"

UniValue BuildRpcErrorObject(RPCErrorCode code, const std::string& message)
{
    UniValue error(UniValue::VOBJ);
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
    // A result may be large: its text is written once, and the rest put around it.
    std::string text = error.isNull() ? result.write() : "null";
    text.insert(0, R"({"result":)");
    text += R"(,"error":)" + error.write() + R"(,"id":)" + id.write() + "}\n";
    return text;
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
