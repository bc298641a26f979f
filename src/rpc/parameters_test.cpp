/*
 * Fixes what the parameter helpers return and the exact words with which they refuse. Json builds
 * a value from text as a request would bring it, and ErrorOf turns what an action throws into one
 * string, so that tables can hold good and bad cases side by side. Two tests change state that the
 * whole process shares: the RPC host and the "-rpcport" option are put back at the end of each.
 */
#include "foundation/base_params.h"
#include "foundation/options.h"
#include "rpc/host.h"
#include "rpc/parameters.h"

#include <gtest/gtest.h>

#include <stdexcept>

namespace {

constexpr auto STR = UniValue::VSTR;
constexpr auto NUM = UniValue::VNUM;

// The brackets make a whole JSON document of any value, even of a bare number such as 1.5. A text
// that cannot be read is reported, but does not end the test.
UniValue Json(const std::string& text)
{
    UniValue array;
    EXPECT_TRUE(array.read("[" + text + "]")) << text;
    return array[0];
}

// "code message" of the error that the action throws; "" when it throws none.
template<typename Action>
std::string ErrorOf(Action action)
{
    try {
        action();
    } catch (const UniValue& error) {
        return error["code"].getValStr() + " " + error["message"].getValStr();
    } catch (const std::runtime_error& e) {
        // Without a code in front, which tells a refusal by UniValue's own getters from an error
        // object.
        return e.what();
    }
    return "";
}

// Near the upper bound neighbouring doubles are about 0.0000000037 apart, less than one unit of
// 0.00000001. So 19402525.99999999 comes back exactly, and 21000000.00000001 is still seen to be
// too much.
TEST(RpcAmounts, AreReadExactlyAndWithinBounds)
{
    const struct
    {
        const char* text;
        CAmount amount; // 0: refused
    } cases[] = {
        {"1.5", 150'000'000},
        {"0.00000001", 1},
        {"0.000000005", 1}, // halves go up
        {"0.000000004", 0},
        {"0.1", 10'000'000},
        {"19402525.99999999", 1'940'252'599'999'999},
        {"21000000", 2'100'000'000'000'000},
        {"21000000.00000001", 0},
        {"1e300", 0},
        {"0", 0},
        {"-1", 0},
    };
    for (const auto& [text, amount] : cases) {
        // Stays 0 when the call throws, which is what the table holds for refused texts.
        CAmount read = 0;
        // `text` is captured by an initializer because it is a structured binding, which a lambda
        // could not capture directly before C++20.
        const std::string error = ErrorOf([&, &text = text] { read = AmountFromJsonValue(Json(text)); });
        EXPECT_EQ(read, amount) << text;
        EXPECT_EQ(error, amount ? "" : "-3 Invalid amount") << text;
    }
    // A string is no number, even when it reads like one: get_real refuses it before any bound is
    // looked at.
    EXPECT_EQ(ErrorOf([] { AmountFromJsonValue("1.0"); }), "JSON value is not a number as expected");
}

TEST(RpcAmounts, ObeyTheLimitOfTheChain)
{
    struct : CRPCHost
    {
        CAmount GetMaxMoney() const override { return 1000 * UNITS_PER_COIN; }
    } host;
    SetRpcHost(&host);
    // The limit itself is still allowed. The next amount is 100,000,000,001 units, one more than
    // the host permits.
    EXPECT_EQ(AmountFromJsonValue(1000), 1000 * UNITS_PER_COIN);
    EXPECT_EQ(ErrorOf([] { AmountFromJsonValue(1000.00000001); }), "-3 Invalid amount");
    // The host ends with this test, so it must not stay registered.
    SetRpcHost(nullptr);
}

TEST(RpcAmounts, AreWrittenWithEightDecimals)
{
    // The hard ones are amounts between -1 and 0, whose whole part cannot carry the sign, and
    // INT64_MIN, which has no positive counterpart in 64 bits.
    const std::pair<CAmount, const char*> cases[] = {
        {UNITS_PER_COIN, "1.00000000"},
        {-UNITS_PER_COIN / 2, "-0.50000000"},
        {0, "0.00000000"},
        {-1, "-0.00000001"},
        {INT64_MIN, "-92233720368.54775808"},
    };
    // Compared as text, so that trailing zeros count.
    for (const auto& [amount, text] : cases)
        EXPECT_EQ(AmountToJsonValue(amount).write(), text);
}

// A string and then a number are expected. One parameter passes because the check ends with the
// parameters, and a third passes because it ends with the types.
TEST(RpcParameters, TypesAreChecked)
{
    const struct
    {
        const char* params;
        bool fAllowNull;
        const char* error;
    } cases[] = {
        {R"(["x"])", false, ""},
        {R"(["x",1,true])", false, ""},
        {"[5]", false, "-3 Expected type string, got number"},
        {R"(["x",null])", false, "-3 Expected type number, got null"},
        {"[null,5]", true, ""},
        {R"([null,"5"])", true, "-3 Expected type number, got string"},
    };
    for (const auto& [params, fAllowNull, error] : cases)
        EXPECT_EQ(ErrorOf([&, fAllowNull = fAllowNull, params = params] {
                      CheckRpcParamTypes(Json(params), {STR, NUM}, fAllowNull);
                  }),
                  error)
            << params;
}

// In the last case both members are wrong, and txid is named because it sorts before vout. The
// member "more" passes, as nobody asks for it.
TEST(RpcParameters, TypesOfMembersAreChecked)
{
    const struct
    {
        const char* object;
        bool fAllowNull;
        const char* error;
    } cases[] = {
        {R"({"vout":1,"txid":"a","more":true})", false, ""},
        {R"({"vout":1})", false, "-3 Missing txid"},
        {R"({"vout":1})", true, ""},
        {R"({"vout":"1","txid":1})", false, "-3 Expected type string for txid, got number"},
    };
    for (const auto& [object, fAllowNull, error] : cases)
        EXPECT_EQ(ErrorOf([&, fAllowNull = fAllowNull, object = object] {
                      CheckRpcObjectTypes(Json(object), {{"vout", NUM}, {"txid", STR}}, fAllowNull);
                  }),
                  error)
            << object;
}

TEST(RpcParameters, HexIsRequired)
{
    EXPECT_EQ(ParseHashParam("00ff", "hash"), uint256(255));
    EXPECT_EQ(ParseHexParam("00FF", "data"), (std::vector<unsigned char>{0, 255}));
    const UniValue object = Json(R"({"good":"0a","number":5})");
    EXPECT_EQ(ParseHashParamByKey(object, "good"), uint256(10));
    // Three hex digits are refused for their odd number, as two make a byte.
    EXPECT_EQ(ErrorOf([] { ParseHashParam("abc", "hash"); }), "-8 hash must be hexadecimal string (not 'abc')");
    // The number 5 and a missing member give the same message: neither is a string, so there is no
    // text to quote.
    for (const char* key : {"number", "absent"})
        EXPECT_EQ(ErrorOf([&] { ParseHexParamByKey(object, key); }),
                  std::string("-8 ") + key + " must be hexadecimal string (not '')");
}

TEST(RpcParameters, MembersAreReadByType)
{
    const UniValue object = Json(R"({"n":7,"text":"7","large":5000000000,"flag":true})");
    EXPECT_EQ(CheckIntParam(object, "n"), 7);
    EXPECT_TRUE(CheckBoolParam(object, "flag"));
    EXPECT_EQ(ErrorOf([&] { CheckIntParam(object, "text"); }), "-8 Invalid parameter, textis not an int");
    EXPECT_EQ(ErrorOf([&] { CheckBoolParam(object, "n"); }), "-8 Invalid parameter, nis not a bool");
    // 5000000000 is above the 2147483647 that an int can hold. The words are UniValue's, so the
    // test asks just for some error.
    EXPECT_NE(ErrorOf([&] { CheckIntParam(object, "large"); }), "");
}

TEST(RpcHelp, ExamplesReachThisNode)
{
    // The network decides the port that is used without "-rpcport": 5332 for this one.
    SelectBaseParams(NET_MAIN);
    // The command line separates arguments by spaces; the JSON array below needs commas.
    EXPECT_EQ(FormatCliHelpExample("getblock", "\"00\" false"), "> varnex-cli getblock \"00\" false\n");
    const std::string text = R"(> curl --user myusername --data-binary '{"jsonrpc": "1.0", "id":"curltest", )"
                             R"("method": "getblock", "params": ["00", false] }' -H 'content-type: text/plain;' )"
                             "http://127.0.0.1:";
    EXPECT_EQ(FormatRpcHelpExample("getblock", "\"00\", false"), text + "5332/\n");
    // Takes effect with the next call, as the port is looked up each time.
    SetArg("-rpcport", "7000");
    EXPECT_EQ(FormatRpcHelpExample("getblock", "\"00\", false"), text + "7000/\n");
    // Otherwise later tests in this process would see port 7000.
    argMap.erase("-rpcport");
}

} // namespace
