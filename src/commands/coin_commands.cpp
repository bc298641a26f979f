#include "commands/groups.h"
#include "commands/help.h"
#include "commands/help_members.h"
#include "commands/node_wallet.h"
#include "commands/wallet_params.h"
#include "foundation/encodings.h"
#include "rpc/json_rpc.h"
#include "rpc/parameters.h"
#include "script/address.h"
#include "script/standard.h"
#include "wallet/address_book.h"
#include "wallet/wallet.h"
#include "wallet/wallet_ledger.h"

#include <univalue.h>

#include <set>

// The commands that show the coins of the wallet one by one, and keep some of them from being spent.

namespace {

std::set<CTxDestination> DestinationsFromJsonValue(const UniValue& addresses)
{
    std::set<CTxDestination> destinations;
    for (const UniValue& value : addresses.get_array().getValues()) {
        const std::string& text = value.get_str();
        const CEncodedAddress address(text);
        if (!address.IsValid())
            throw BuildRpcErrorObject(RPCErrorCode::BadAddressOrKey, "Invalid VRX address: " + text);
        if (!destinations.insert(address.GetDestination()).second)
            throw BuildRpcErrorObject(RPCErrorCode::BadParameter, "Invalid parameter, duplicated address: " + text);
    }
    return destinations;
}

UniValue CoinToJson(const CWallet& wallet, const COutput& output, const CTxDestination& destination)
    REQUIRES(wallet.cs_wallet)
{
    const CScript& script = output.tx->vout[static_cast<size_t>(output.i)].scriptPubKey;
    UniValue object(UniValue::VOBJ);
    object.pushKV("txid", output.tx->GetHash().ToText());
    object.pushKV("vout", output.i);
    if (!std::holds_alternative<CNoDestination>(destination)) {
        object.pushKV("address", CEncodedAddress(destination).ToBase58());
        if (const auto entry = wallet.addressBook.GetEntries().find(destination);
            entry != wallet.addressBook.GetEntries().end())
            object.pushKV("account", entry->second.name);
    }
    object.pushKV("scriptPubKey", HexEncode(script));
    CScript redeemScript;
    if (const auto* pScriptId = std::get_if<CScriptID>(&destination);
        pScriptId && wallet.GetRedeemScript(*pScriptId, redeemScript))
        object.pushKV("redeemScript", HexEncode(redeemScript));
    object.pushKV("amount", AmountToJsonValue(output.GetValue()));
    object.pushKV("confirmations", output.nDepth);
    object.pushKV("spendable", output.fSpendable);
    return object;
}

const CCommandHelp kListCoinsHelp{
    .usage = "listunspent ( minconf maxconf  [\"address\",...] )",
    .purpose = "Lists the coins of your wallet: the outputs that it can spend, one by one, with all that "
               "createrawtransaction and signrawtransaction ask for. Missing are those that lockunspent keeps, and "
               "rewards that are not ripe yet.",
    .arguments = {{"minconf", "numeric, optional, default=1",
                   "only those with at least so many confirmations, without what an instant lock adds; 0 for payments "
                   "that wait for a block, too"},
                  {"maxconf", "numeric, optional, default=9999999", "only those with up to so many"},
                  {"addresses", "array, optional", "only those paid to one of these", {{"address", "string"}}},
                  {"watchonlyconfig", "numeric, optional, default=1",
                   "which ones\n1: what your wallet can spend\n2: what it only watches (importaddress)\n3: both"}},
    .result =
        {{.kind = "array",
          .members = {{.kind = "object",
                       .members = JoinHelp(
                           {OutputHelp(),
                            {{"address", "string, optional", "which it was paid to, if the script has one"},
                             {"account", "string, optional", "label of the address, if it is in your address book"},
                             {"scriptPubKey", "string", "what it takes to spend it, in hex"},
                             {"redeemScript", "string, optional", "the script behind the address, if there is one"},
                             {"amount", "numeric", "VRX"},
                             {"confirmations", "numeric", "0 while the payment waits for a block"},
                             {"spendable", "boolean", "false if your wallet only watches it"}}})}}}},
    .examples = {{}, {R"(6, 9999999, ["2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf","5wjUBGPgLZVhbYwChjMX4jPFbvUhBBim5u"])"}},
};

UniValue listunspent(const UniValue& params, bool fHelp)
{
    kListCoinsHelp.Check(params, fHelp);
    cs_main.AssertHeld();
    CheckRpcParamTypes(params, {UniValue::VNUM, UniValue::VNUM, UniValue::VARR, UniValue::VNUM});
    const int nMinDepth = IntParam(params, 0, 1);
    const int nMaxDepth = IntParam(params, 1, 9'999'999);
    const std::set<CTxDestination> wanted =
        params.size() > 2 ? DestinationsFromJsonValue(params[2]) : std::set<CTxDestination>();
    const int nWatchOnly = IntParam(params, 3, 1);
    const auto watchOnly = nWatchOnly == 2   ? WatchOnly::Only
                           : nWatchOnly == 3 ? WatchOnly::Include
                                             : WatchOnly::Exclude;

    const CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    UniValue coins(UniValue::VARR);
    for (const COutput& output :
         wallet.ledger.ListAvailableOutputs({.fOnlyConfirmed = false, .watchOnly = watchOnly})) {
        if (output.nDepth < nMinDepth || output.nDepth > nMaxDepth)
            continue;
        CTxDestination destination;
        ExtractScriptDestination(output.tx->vout[static_cast<size_t>(output.i)].scriptPubKey, destination);
        if (wanted.empty() || wanted.contains(destination))
            coins.push_back(CoinToJson(wallet, output, destination));
    }
    return coins;
}

COutPoint OutPointFromJsonValue(const UniValue& value)
{
    if (!value.isObject())
        throw BuildRpcErrorObject(RPCErrorCode::BadParameter, "Invalid parameter, expected object");
    CheckRpcObjectTypes(value, {{"txid", UniValue::VSTR}, {"vout", UniValue::VNUM}});
    const std::string& strTxid = value["txid"].get_str();
    if (!IsHexString(strTxid))
        throw BuildRpcErrorObject(RPCErrorCode::BadParameter, "Invalid parameter, expected hex txid");
    const int nOutput = value["vout"].get_int();
    if (nOutput < 0)
        throw BuildRpcErrorObject(RPCErrorCode::BadParameter, "Invalid parameter, vout must be positive");
    return {uint256(strTxid), static_cast<uint32_t>(nOutput)};
}

const CCommandHelp kLockCoinsHelp{
    .usage = "lockunspent unlock [{\"txid\":\"txid\",\"vout\":n},...]",
    .purpose = "Keeps coins from being spent: your wallet neither pays nor stakes with them. That lasts until the node "
               "stops. Coins of masternodes in masternode.conf are kept again at each start.",
    .arguments = {{"unlock", "boolean, required", "false to keep them, true to let them go"},
                  {"transactions",
                   "array, optional",
                   "the coins, as listunspent shows them; true alone lets all go",
                   {{.kind = "object", .members = OutputHelp(", required")}}}},
    .result = {{"true", "boolean"}},
    .examples = {{R"(false, [{"txid":"936e5a1c88ba5bf0eba05f2f439ed3b21060610fbb0b359b53d9365d9bd22715","vout":1}])"}},
};

UniValue lockunspent(const UniValue& params, bool fHelp)
{
    kLockCoinsHelp.Check(params, fHelp);
    CheckRpcParamTypes(params, {UniValue::VBOOL, UniValue::VARR});
    CWallet& wallet = NodeWallet().wallet;
    const bool fUnlock = params[0].get_bool();
    if (params.size() == 1) {
        if (fUnlock)
            wallet.UnlockAllCoins();
        return true;
    }
    for (const UniValue& value : params[1].getValues()) {
        const COutPoint out = OutPointFromJsonValue(value);
        if (!fUnlock)
            wallet.LockCoin(out);
        else if (!wallet.UnlockCoin(out))
            throw BuildRpcErrorObject(RPCErrorCode::WalletFailure,
                                      "A masternode runs on this output. It stays locked until the masternode has "
                                      "stopped for two hours, or with -mnconflock=0.");
    }
    return true;
}

const CCommandHelp kLockedCoinsHelp{
    .usage = "listlockunspent",
    .purpose = "Lists the coins that lockunspent keeps from being spent, and those of your masternodes.",
    .result = {{.kind = "array", .members = {{.kind = "object", .members = OutputHelp()}}}},
};

UniValue listlockunspent(const UniValue& params, bool fHelp)
{
    kLockedCoinsHelp.Check(params, fHelp);
    const CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    UniValue outputs(UniValue::VARR);
    for (const COutPoint& out : wallet.ledger.ListLockedCoins()) {
        UniValue object(UniValue::VOBJ);
        object.pushKV("txid", out.hash.ToText());
        object.pushKV("vout", uint64_t{out.n});
        outputs.push_back(object);
    }
    return outputs;
}

constexpr CRPCCommandEntry kCoinCommands[] = {
    {"wallet", "listlockunspent", listlockunspent, RPC_REQ_WALLET},
    {"wallet", "listunspent", listunspent, RPC_REQ_WALLET},
    {"wallet", "lockunspent", lockunspent, RPC_OK_SAFE_MODE | RPC_REQ_WALLET},
};

} // namespace

std::span<const CRPCCommandEntry> CoinCommands()
{
    return kCoinCommands;
}
