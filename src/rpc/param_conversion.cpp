/*
 * Decides for each typed text, by method name and position, whether it is parsed as JSON or
 * becomes a string. Whatever the table does not list stays a string, also for a method it does not
 * know. So a command that takes a number or a flag needs its position entered here, or it receives
 * text instead.
 */
#include "rpc/param_conversion.h"

#include <algorithm>
#include <stdexcept>
#include <string_view>

namespace {

struct CRPCParamConversion
{
    std::string_view method;
    // Refers to an array that it does not own. The rows are constants of static storage duration,
    // so their arrays last as long as the program.
    std::initializer_list<size_t> positions; // from 0
};

// The rows may stand in any order, but a method needs all its positions in one row, because the
// search ends at the first match. {"move", {2, 3}} makes JSON of the third and the fourth
// parameter and leaves the first two as strings.
constexpr CRPCParamConversion rpcParamConversions[] = {
    {"stop", {0}},
    {"setmocktime", {0}},
    {"getaddednodeinfo", {0}},
    {"setgenerate", {0, 1}},
    {"getnetworkhashps", {0, 1}},
    {"sendtoaddress", {1}},
    {"sendtoaddressix", {1}},
    {"settxfee", {0}},
    {"getreceivedbyaddress", {1}},
    {"getreceivedbyaccount", {1}},
    {"listreceivedbyaddress", {0, 1, 2}},
    {"listreceivedbyaccount", {0, 1, 2}},
    {"getbalance", {1, 2}},
    {"getblockhash", {0}},
    {"move", {2, 3}},
    {"sendfrom", {2, 3}},
    {"listtransactions", {1, 2, 3}},
    {"listaccounts", {0, 1}},
    {"walletpassphrase", {1, 2}},
    {"getblocktemplate", {0}},
    {"listsinceblock", {1, 2}},
    {"sendmany", {1, 2}},
    {"addmultisigaddress", {0, 1}},
    {"createmultisig", {0, 1}},
    {"listunspent", {0, 1, 2, 3}},
    {"getblock", {1}},
    {"getblockheader", {1}},
    {"gettransaction", {1}},
    {"getrawtransaction", {1}},
    {"createrawtransaction", {0, 1}},
    {"signrawtransaction", {1, 2}},
    {"sendrawtransaction", {1, 2}},
    {"gettxout", {1, 2}},
    {"lockunspent", {0, 1}},
    {"importprivkey", {2}},
    {"importaddress", {2}},
    {"verifychain", {0, 1}},
    {"keypoolrefill", {0}},
    {"getrawmempool", {0}},
    {"estimatefee", {0}},
    {"estimatepriority", {0}},
    {"prioritisetransaction", {1, 2}},
    {"setban", {2, 3}},
    {"spork", {1}},
    {"mnbudget", {3, 4, 6, 8}},
    {"preparebudget", {2, 3, 5}},
    {"submitbudget", {2, 3, 5, 7}},
    {"mnvoteraw", {1, 4}},
    {"mnbudgetrawvote", {1, 4}},
    {"reservebalance", {0, 1}},
    {"setstakesplitthreshold", {0}},
    {"autocombinerewards", {0, 1}},
    {"getfeeinfo", {0}},
    {"preparecommunityproposal", {2}},
    {"submitcommunityproposal", {2}},
};

bool IsJsonParam(std::string_view method, size_t nPosition)
{
    // Names are compared exactly, capitals included.
    const auto row = std::ranges::find(rpcParamConversions, method, &CRPCParamConversion::method);
    // The row must be known to exist before its positions are read; for an unknown method `row` is
    // the end of the table.
    return row != std::end(rpcParamConversions) && std::ranges::find(row->positions, nPosition) != row->positions.end();
}

UniValue ParseRpcParamJson(const std::string& text)
{
    // In brackets, so that a number or a flag may stand alone.
    UniValue array;
    // "10" is read as [10] and gives 10. The count refuses what is valid only inside the brackets:
    // "" gives no element and "1,2" gives two. "1]" becomes "[1]]", which does not parse.
    if (!array.read("[" + text + "]") || !array.isArray() || array.size() != 1)
        throw std::runtime_error("Error parsing JSON:" + text);
    return array[0];
}

} // namespace

UniValue ConvertRpcParamValues(const std::string& strMethod, const std::vector<std::string>& texts)
{
    UniValue params(UniValue::VARR);
    // The number of parameters is not checked. Surplus ones are passed on as well, for the command
    // to judge.
    for (size_t i = 0; i < texts.size(); ++i)
        params.push_back(IsJsonParam(strMethod, i) ? ParseRpcParamJson(texts[i]) : UniValue(texts[i]));
    return params;
}
