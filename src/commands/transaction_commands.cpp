#include "commands/context.h"
#include "commands/groups.h"
#include "commands/help.h"
#include "commands/json_forms.h"
#include "foundation/format.h"
#include "net/peer_network.h"
#include "rpc/json_rpc.h"
#include "rpc/parameters.h"
#include "script/address.h"
#include "script/hex_forms.h"
#include "script/json_forms.h"
#include "validation/chain_state.h"

#include <univalue.h>

// The commands that find, show and send whole transactions.

namespace {

CTransaction DecodeTx(const std::string& hex)
{
    CTransaction tx;
    if (!TxFromHex(tx, hex))
        throw BuildRpcErrorObject(RPCErrorCode::DecodeFailed, "TX decode failed");
    return tx;
}

// The members that each transaction has.
std::vector<CHelpValue> TransactionHelp()
{
    return {
        {"txid", "string", ""},
        {"version", "numeric", ""},
        {"locktime", "numeric", ""},
        {"vin",
         "array",
         "",
         {{.kind = "object",
           .members = {{"coinbase", "string, optional", ""},
                       {"txid", "string, optional", ""},
                       {"vout", "numeric, optional", ""},
                       {"scriptSig", "object, optional", "", {{"asm", "string", ""}, {"hex", "string", ""}}},
                       {"sequence", "numeric", ""}}}}},
        {"vout",
         "array",
         "",
         {{.kind = "object",
           .members = {
               {"value", "numeric", ""}, {"n", "numeric", ""}, {"scriptPubKey", "object", "", ScriptHelp(true)}}}}}};
}

const CCommandHelp kRawTransactionHelp{
    .usage = "getrawtransaction \"txid\" ( verbose )",
    .purpose = "",
    .arguments = {{"txid", "string, required", ""}, {"verbose", "numeric, optional, default=0", ""}},
    .result = {{"data", "string", ""},
               {.kind = "object",
                .text = "",
                .members = JoinHelp({{{"hex", "string", ""}},
                                     TransactionHelp(),
                                     {{"blockhash", "string, optional", ""},
                                      {"confirmations", "numeric, optional", ""},
                                      {"time", "numeric, optional", ""},
                                      {"blocktime", "numeric, optional", ""}}})}},
    .examples = {{R"("936e5a1c88ba5bf0eba05f2f439ed3b21060610fbb0b359b53d9365d9bd22715")"},
                 {R"("936e5a1c88ba5bf0eba05f2f439ed3b21060610fbb0b359b53d9365d9bd22715", 1)"}},
};

UniValue getrawtransaction(const UniValue& params, bool fHelp)
{
    kRawTransactionHelp.Check(params, fHelp);
    const uint256 txid = ParseHashParam(params[0], "parameter 1");
    const bool fVerbose = params.size() > 1 && params[1].get_int() != 0;

    CTransaction tx;
    uint256 hashBlock;
    if (!Node().chain.GetTransaction(txid, tx, hashBlock, true))
        throw BuildRpcErrorObject(RPCErrorCode::BadAddressOrKey, "No information available about transaction");
    const std::string hex = TxToHex(tx);
    if (!fVerbose)
        return hex;
    UniValue object(UniValue::VOBJ);
    object.pushKV("hex", hex);
    TransactionToJson(Node().chain, tx, hashBlock, object);
    return object;
}

const CCommandHelp kDecodeTransactionHelp{
    .usage = "decoderawtransaction \"hexstring\"",
    .purpose = "",
    .arguments = {{"hexstring", "string, required", ""}},
    .result = {{.kind = "object", .members = TransactionHelp()}},
    .examples = {{R"("01000000000000000000")"}},
};

UniValue decoderawtransaction(const UniValue& params, bool fHelp)
{
    kDecodeTransactionHelp.Check(params, fHelp);
    CheckRpcParamTypes(params, {UniValue::VSTR});
    UniValue object(UniValue::VOBJ);
    TransactionToJson(Node().chain, DecodeTx(params[0].get_str()), {}, object);
    return object;
}

const CCommandHelp kDecodeScriptHelp{
    .usage = "decodescript \"hex\"",
    .purpose = "",
    .arguments = {{"hex", "string, required", ""}},
    .result = {{.kind = "object", .members = JoinHelp({ScriptHelp(false), {{"p2sh", "string", ""}}})}},
    .examples = {{R"("76a9148cd7f10deb4b119fd36e6cb9e8b5097432c534d688ac")"}},
};

UniValue decodescript(const UniValue& params, bool fHelp)
{
    kDecodeScriptHelp.Check(params, fHelp);
    CheckRpcParamTypes(params, {UniValue::VSTR});
    const CScript script(params[0].get_str().empty() ? std::vector<unsigned char>()
                                                     : ParseHexParam(params[0], "argument"));
    UniValue object(UniValue::VOBJ);
    ScriptPubKeyToJson(script, object, false);
    object.pushKV("p2sh", CEncodedAddress(CScriptID(script)).ToBase58());
    return object;
}

// Lets the transaction into the memory pool, or throws the reason why not.
void Admit(CChainState& chain, const CTransaction& tx, bool fAllowHighFees) REQUIRES(cs_main)
{
    CValidationState state;
    const CTxAdmission admission{.fLimitFree = false, .fRejectAbsurdFee = !fAllowHighFees};
    bool fMissingInputs;
    if (chain.AcceptToMemoryPool(state, tx, admission, &fMissingInputs))
        return;
    if (state.IsInvalid())
        throw BuildRpcErrorObject(RPCErrorCode::TransactionRejected,
                                  FormatString("%i: %s", int{state.GetRejectCode()}, state.GetRejectReason()));
    if (!state.GetRejectReason().empty())
        throw BuildRpcErrorObject(RPCErrorCode::TransactionError, state.GetRejectReason());
    throw BuildRpcErrorObject(RPCErrorCode::TransactionError, fMissingInputs
                                                                  ? "it spends coins that do not exist"
                                                                  : "an unconfirmed payment spends the same coins");
}

const CCommandHelp kSendTransactionHelp{
    .usage = "sendrawtransaction \"hexstring\" ( allowhighfees )",
    .purpose = "",
    .arguments = {{"hexstring", "string, required", ""},
                  {"allowhighfees", "boolean, optional, default=false", ""},
                  {"quicktx", "boolean, optional, default=false", "Use QuickTX to send this transaction"}},
    .result = {{"txid", "string", ""}},
    .examples =
        {{R"([{"txid":"936e5a1c88ba5bf0eba05f2f439ed3b21060610fbb0b359b53d9365d9bd22715","vout":0}], {"2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf":0.01})",
          "", "createrawtransaction"},
         {R"("01000000000000000000")", "", "signrawtransaction"},
         {R"("01000000000000000000")", ""}},
    .requestCaption = "",
};

UniValue sendrawtransaction(const UniValue& params, bool fHelp)
{
    kSendTransactionHelp.Check(params, fHelp);

    CheckRpcParamTypes(params, {UniValue::VSTR, UniValue::VBOOL});
    const CTransaction tx = DecodeTx(params[0].get_str());
    const bool fAllowHighFees = params.size() > 1 && params[1].get_bool();
    const bool fInstantLock = params.size() > 2 && params[2].get_bool();

    cs_main.AssertHeld();
    CChainState& chain = Node().chain;
    if (chain.coinsTip->ContainsCoins(tx.GetHash()))
        throw BuildRpcErrorObject(RPCErrorCode::AlreadyInChain, "transaction already in block chain");
    if (!chain.mempool.Contains(tx.GetHash())) {
        Admit(chain, tx, fAllowHighFees);
        // Only now: a lock of what no node accepts would keep the coins from being spent.
        if (fInstantLock)
            chain.hooks.RequestInstantLock(tx);
    }
    Node().network.RelayTransactionToPeers(tx);
    return tx.GetHash().ToHex();
}

constexpr CRPCCommandEntry kTransactionCommands[] = {
    {"rawtransactions", "getrawtransaction", getrawtransaction, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"rawtransactions", "decoderawtransaction", decoderawtransaction, RPC_OK_SAFE_MODE},
    {"rawtransactions", "decodescript", decodescript, RPC_OK_SAFE_MODE},
    {"rawtransactions", "sendrawtransaction", sendrawtransaction, RPC_PLAIN},
};

} // namespace

std::span<const CRPCCommandEntry> TransactionCommands()
{
    return kTransactionCommands;
}
