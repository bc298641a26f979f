/*
 * Turns JSON values into the C++ values that commands work with, and back into amounts and help
 * lines. The hex readers share one check that runs before any decoding, and the forms with a key
 * look the member up and pass the key on as the name for the message. What fails a check here is
 * thrown as an error object, while a UniValue getter that refuses throws std::runtime_error.
 */
#include "rpc/parameters.h"

#include "foundation/encodings.h"
#include "foundation/format.h"
#include "rpc/host.h"
#include "rpc/json_rpc.h"
#include "rpc/port.h"

#include <cmath>

namespace {

UniValue WrongType(const std::string& message)
{
    return BuildRpcErrorObject(RPCErrorCode::WrongType, message);
}

UniValue BadParameter(const std::string& message)
{
    return BuildRpcErrorObject(RPCErrorCode::BadParameter, message);
}

bool Fits(const UniValue& value, UniValue::VType expected, bool fAllowNull)
{
    return value.type() == expected || (fAllowNull && value.isNull());
}

const std::string& RequireHex(const UniValue& value, const std::string& name)
{
    static const std::string empty;
    // getValStr would give the digits of a number too, and 10 would pass for hex. So anything but
    // a string ends in the refusal below.
    const std::string& text = value.isStr() ? value.getValStr() : empty;
    if (!IsHexString(text))
        throw BadParameter(name + " must be hexadecimal string (not '" + text + "')");
    return text;
}

} // namespace

CAmount AmountFromJsonValue(const UniValue& value)
{
    constexpr int nMaxCoins = 21'000'000; // what can be multiplied safely; the chain has a limit of its own
    const double dCoins = value.get_real();
    // Negated so that NaN, for which every comparison is false, is refused as well. The bound
    // comes before the multiplication, as 1e300 would not fit into a CAmount.
    if (!(dCoins > 0 && dCoins <= nMaxCoins))
        throw WrongType("Invalid amount");
    // To the nearest unit, since most decimals are not exact as doubles: 0.1 becomes 10,000,000,
    // and 0.000000004 becomes 0.
    const CAmount amount = std::llround(static_cast<long double>(dCoins) * UNITS_PER_COIN);
    // A positive number may have been rounded to 0, and the host's limit may be lower than
    // nMaxCoins.
    if (amount == 0 || amount > RpcHost().GetMaxMoney())
        throw WrongType("Invalid amount");
    return amount;
}

UniValue AmountToJsonValue(CAmount amount)
{
    // Negated as unsigned, which is defined for INT64_MIN too. The sign is written apart because
    // -0.5 has the whole part 0, which has none.
    const uint64_t n = amount < 0 ? -static_cast<uint64_t>(amount) : amount;
    // Made from text, so no double can round it.
    return {UniValue::VNUM, FormatString("%s%d.%08d", amount < 0 ? "-" : "", n / UNITS_PER_COIN, n % UNITS_PER_COIN)};
}

void CheckRpcParamTypes(const UniValue& params, std::initializer_list<UniValue::VType> expected, bool fAllowNull)
{
    size_t i = 0;
    for (const UniValue::VType type : expected) {
        // Left-out parameters end the check here; read past the end, they would count as null and
        // be refused.
        if (i == params.size())
            break;
        const UniValue& value = params[i++];
        if (!Fits(value, type, fAllowNull))
            throw WrongType(FormatString("Expected type %s, got %s", uvTypeName(type), uvTypeName(value.type())));
    }
}

void CheckRpcObjectTypes(const UniValue& object, const std::map<std::string, UniValue::VType>& expected,
                         bool fAllowNull)
{
    // The map goes by name, so of several wrong members the first in the alphabet is reported.
    for (const auto& [name, type] : expected) {
        const UniValue& value = object[name];
        // An absent member reads as null. Asked before Fits, so that the message says it is
        // missing.
        if (!fAllowNull && value.isNull())
            throw WrongType(FormatString("Missing %s", name));
        if (!Fits(value, type, fAllowNull))
            throw WrongType(
                FormatString("Expected type %s for %s, got %s", uvTypeName(type), name, uvTypeName(value.type())));
    }
}

uint256 ParseHashParam(const UniValue& value, const std::string& name)
{
    return uint256(RequireHex(value, name));
}

std::vector<unsigned char> ParseHexParam(const UniValue& value, const std::string& name)
{
    return ParseHexBytes(RequireHex(value, name));
}

uint256 ParseHashParamByKey(const UniValue& object, const std::string& key)
{
    return ParseHashParam(object[key], key);
}

std::vector<unsigned char> ParseHexParamByKey(const UniValue& object, const std::string& key)
{
    return ParseHexParam(object[key], key);
}

int CheckIntParam(const UniValue& object, const std::string& key)
{
    const UniValue& value = object[key];
    // This tells no more than that it is a number: 5000000000 gets past, and get_int then throws.
    if (!value.isNum())
        throw BadParameter("Invalid parameter, " + key + "is not an int");
    return value.get_int();
}

bool CheckBoolParam(const UniValue& object, const std::string& key)
{
    const UniValue& value = object[key];
    if (!value.isBool())
        throw BadParameter("Invalid parameter, " + key + "is not a bool");
    return value.get_bool();
}

std::string FormatCliHelpExample(const std::string& strMethod, const std::string& args)
{
    return "> varnex-cli " + strMethod + " " + args + "\n";
}

std::string FormatRpcHelpExample(const std::string& strMethod, const std::string& args)
{
    // A bad "-rpcport" makes this throw, through GetRpcPort.
    return FormatString(
        R"(> curl --user myusername --data-binary '{"jsonrpc": "1.0", "id":"curltest", "method": "%s", "params": [%s] }')"
        " -H 'content-type: text/plain;' http://127.0.0.1:%u/\n",
        strMethod, args, GetRpcPort());
}
