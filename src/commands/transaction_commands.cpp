#include "commands/context.h"
#include "commands/groups.h"
#include "commands/help.h"
#include "commands/help_members.h"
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
    return {{"txid", "string"},
            {"version", "numeric"},
            {"locktime", "numeric", "it waits for a block above this height, or from 500000000 up, for this Unix time"},
            {"vin",
             "array",
             "what it spends",
             {{.kind = "object",
               .members = JoinHelp(
                   {{{"coinbase", "string, optional",
                      "the reward of a miner has this in place of the next three: what he wrote, in hex"}},
                    OutputHelp(", optional"),
                    {{"scriptSig",
                      "object, optional",
                      "the signature",
                      {{"asm", "string", "the script in words"}, {"hex", "string", "the script in hex"}}},
                     {"sequence", "numeric", "with 4294967295 in each input, it does not wait for locktime"}}})}}},
            {"vout",
             "array",
             "whom it pays",
             {{.kind = "object",
               .members = {{"value", "numeric", "in vrx"},
                           {"n", "numeric", "number of the output, from 0"},
                           {"scriptPubKey", "object", "what it takes to spend it", ScriptHelp(true)}}}}}};
}

const CCommandHelp kRawTransactionHelp{
    .usage = "getrawtransaction \"txid\" ( verbose )",
    .purpose =
        "Finds any transaction, not only yours. A node that runs with -txindex=0 finds those that wait for a block, "
        "and those with an output that nobody has spent yet.",
    .arguments = {{"txid", "string, required"},
                  {"verbose", "numeric, optional, default=0", "0 for hex, 1 for an object"}},
    .result = {{"data", "string", "with verbose 0: the transaction in hex"},
               {.kind = "object",
                .text = "with verbose 1",
                .members =
                    JoinHelp({{{"hex", "string", "the transaction in hex"}},
                              TransactionHelp(),
                              {{"blockhash", "string, optional",
                                "the block that holds it; missing, like all that follows, while it waits for one"},
                               {"confirmations", "numeric, optional", "1 in the newest block, 0 off the main chain"},
                               {"time", "numeric, optional", "Unix time of the block, if that is on the main chain"},
                               {"blocktime", "numeric, optional", "the same"}}})}},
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
    .purpose = "Shows what a transaction in hex spends and whom it pays: look at it before you sign or send it. What "
               "it spends and pays to nobody is the fee.",
    .arguments = {{"hexstring", "string, required", "the transaction, signed or not"}},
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
    .purpose = "Shows what a script in hex says, and the address that stands for it.",
    .arguments = {{"hex", "string, required", "the script, which may be empty"}},
    .result = {{.kind = "object",
                .members = JoinHelp({ScriptHelp(false),
                                     {{"p2sh", "string",
                                       "address of this script: whoever fulfils it can spend what is paid there"}}})}},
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
    .purpose = "Sends a signed transaction to the network. Nobody can take it back, and what it pays to nobody is the "
               "fee: look at it with decoderawtransaction first.",
    .arguments =
        {{"hexstring", "string, required", "the signed transaction"},
         {"allowhighfees", "boolean, optional, default=false",
          "true to send it even if its fee is more than 10,000 times what nodes ask for: that is mostly forgotten "
          "change"},
         {"quicktx", "boolean, optional, default=false",
          "Use QuickTX to send this transaction"
          "\nMasternodes then lock it within seconds, if its fee is at least 0.01 VRX, and its coins are up to "
          "1000 VRX together, change included, with six blocks on them. Else it goes like any other."}},
    .result = {{"txid", "string"}},
    .examples =
        {{R"([{"txid":"936e5a1c88ba5bf0eba05f2f439ed3b21060610fbb0b359b53d9365d9bd22715","vout":0}], {"2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf":0.01})",
          "Create a transaction", "createrawtransaction"},
         {R"("01000000000000000000")", "Sign it", "signrawtransaction"},
         {R"("01000000000000000000")", "Send the signed one"}},
    .requestCaption = "The same as a request",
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
