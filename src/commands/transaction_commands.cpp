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

#include <stdexcept>

// The commands that find, show and send whole transactions.

namespace {

CTransaction DecodeTx(const std::string& hex)
{
    CTransaction tx;
    if (!TxFromHex(tx, hex))
        throw BuildRpcErrorObject(RPCErrorCode::DecodeFailed, "TX decode failed");
    return tx;
}

UniValue getrawtransaction(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() < 1 || params.size() > 2)
        throw std::runtime_error(
            "getrawtransaction \"txid\" ( verbose )\n"
            "\nNOTE: By default this function only works sometimes. This is when the tx is in the mempool\n"
            "or there is an unspent output in the utxo for this transaction. To make it always work,\n"
            "you need to maintain a transaction index, using the -txindex command line option.\n"
            "\nReturn the raw transaction data.\n"
            "\nIf verbose=0, returns a string that is serialized, hex-encoded data for 'txid'.\n"
            "If verbose is non-zero, returns an Object with information about 'txid'.\n"
            "\nArguments:\n"
            "1. \"txid\"      (string, required) The transaction id\n"
            "2. verbose       (numeric, optional, default=0) If 0, return a string, other return a json object\n"
            "\nResult (if verbose is not set or set to 0):\n"
            "\"data\"      (string) The serialized, hex-encoded data for 'txid'\n"
            "\nResult (if verbose > 0):\n"
            "{\n"
            "  \"hex\" : \"data\",       (string) The serialized, hex-encoded data for 'txid'\n"
            "  \"txid\" : \"id\",        (string) The transaction id (same as provided)\n"
            "  \"version\" : n,          (numeric) The version\n"
            "  \"locktime\" : ttt,       (numeric) The lock time\n"
            "  \"vin\" : [               (array of json objects)\n"
            "     {\n"
            "       \"txid\": \"id\",    (string) The transaction id\n"
            "       \"vout\": n,         (numeric)\n"
            "       \"scriptSig\": {     (json object) The script\n"
            "         \"asm\": \"asm\",  (string) asm\n"
            "         \"hex\": \"hex\"   (string) hex\n"
            "       },\n"
            "       \"sequence\": n      (numeric) The script sequence number\n"
            "     }\n"
            "     ,...\n"
            "  ],\n"
            "  \"vout\" : [              (array of json objects)\n"
            "     {\n"
            "       \"value\" : x.xxx,            (numeric) The value in vrx\n"
            "       \"n\" : n,                    (numeric) index\n"
            "       \"scriptPubKey\" : {          (json object)\n"
            "         \"asm\" : \"asm\",          (string) the asm\n"
            "         \"hex\" : \"hex\",          (string) the hex\n"
            "         \"reqSigs\" : n,            (numeric) The required sigs\n"
            "         \"type\" : \"pubkeyhash\",  (string) The type, eg 'pubkeyhash'\n"
            "         \"addresses\" : [           (json array of string)\n"
            "           \"vrxaddress\"        (string) vrx address\n"
            "           ,...\n"
            "         ]\n"
            "       }\n"
            "     }\n"
            "     ,...\n"
            "  ],\n"
            "  \"blockhash\" : \"hash\",   (string) the block hash\n"
            "  \"confirmations\" : n,      (numeric) The confirmations\n"
            "  \"time\" : ttt,             (numeric) The transaction time in seconds since epoch (Jan 1 1970 GMT)\n"
            "  \"blocktime\" : ttt         (numeric) The block time in seconds since epoch (Jan 1 1970 GMT)\n"
            "}\n"
            "\nExamples:\n" +
            FormatCliHelpExample("getrawtransaction", "\"mytxid\"") +
            FormatCliHelpExample("getrawtransaction", "\"mytxid\" 1") +
            FormatRpcHelpExample("getrawtransaction", "\"mytxid\", 1"));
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

UniValue decoderawtransaction(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() != 1)
        ThrowHelp("decoderawtransaction \"hexstring\"\n"
                  "\nReturn a JSON object representing the serialized, hex-encoded transaction.\n"
                  "\nArguments:\n"
                  "1. \"hexstring\"      (string, required) The transaction hex string\n"
                  "\nResult:\n"
                  "{\n"
                  "  \"txid\" : \"id\",        (string) The transaction id\n"
                  "  \"version\" : n,          (numeric) The version\n"
                  "  \"locktime\" : ttt,       (numeric) The lock time\n"
                  "  \"vin\" : [               (array of json objects)\n"
                  "     {\n"
                  "       \"txid\": \"id\",    (string) The transaction id\n"
                  "       \"vout\": n,         (numeric) The output number\n"
                  "       \"scriptSig\": {     (json object) The script\n"
                  "         \"asm\": \"asm\",  (string) asm\n"
                  "         \"hex\": \"hex\"   (string) hex\n"
                  "       },\n"
                  "       \"sequence\": n      (numeric) The script sequence number\n"
                  "     }\n"
                  "     ,...\n"
                  "  ],\n"
                  "  \"vout\" : [              (array of json objects)\n"
                  "     {\n"
                  "       \"value\" : x.xxx,            (numeric) The value in vrx\n"
                  "       \"n\" : n,                    (numeric) index\n"
                  "       \"scriptPubKey\" : {          (json object)\n"
                  "         \"asm\" : \"asm\",          (string) the asm\n"
                  "         \"hex\" : \"hex\",          (string) the hex\n"
                  "         \"reqSigs\" : n,            (numeric) The required sigs\n"
                  "         \"type\" : \"pubkeyhash\",  (string) The type, eg 'pubkeyhash'\n"
                  "         \"addresses\" : [           (json array of string)\n"
                  "           \"vrxaddress\"            (string) vrx address\n"
                  "           ,...\n"
                  "         ]\n"
                  "       }\n"
                  "     }\n"
                  "     ,...\n"
                  "  ]\n"
                  "}\n"
                  "\nExamples:\n",
                  "\"hexstring\"");
    CheckRpcParamTypes(params, {UniValue::VSTR});
    UniValue object(UniValue::VOBJ);
    TransactionToJson(Node().chain, DecodeTx(params[0].get_str()), {}, object);
    return object;
}

UniValue decodescript(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() != 1)
        ThrowHelp("decodescript \"hex\"\n"
                  "\nDecode a hex-encoded script.\n"
                  "\nArguments:\n"
                  "1. \"hex\"     (string) the hex encoded script\n"
                  "\nResult:\n"
                  "{\n"
                  "  \"asm\":\"asm\",   (string) Script public key\n"
                  "  \"hex\":\"hex\",   (string) hex encoded public key\n"
                  "  \"type\":\"type\", (string) The output type\n"
                  "  \"reqSigs\": n,    (numeric) The required signatures\n"
                  "  \"addresses\": [   (json array of string)\n"
                  "     \"address\"     (string) vrx address\n"
                  "     ,...\n"
                  "  ],\n"
                  "  \"p2sh\":\"address\" (string) script address\n"
                  "}\n"
                  "\nExamples:\n",
                  "\"hexstring\"");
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

UniValue sendrawtransaction(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() < 1 || params.size() > 3)
        throw std::runtime_error(
            "sendrawtransaction \"hexstring\" ( allowhighfees )\n"
            "\nSubmits raw transaction (serialized, hex-encoded) to local node and network.\n"
            "\nAlso see createrawtransaction and signrawtransaction calls.\n"
            "\nArguments:\n"
            "1. \"hexstring\"    (string, required) The hex string of the raw transaction)\n"
            "2. allowhighfees    (boolean, optional, default=false) Allow high fees\n"
            "3. quicktx          (boolean, optional, default=false) Use QuickTX to send this transaction\n"
            "\nResult:\n"
            "\"hex\"             (string) The transaction hash in hex\n"
            "\nExamples:\n"
            "\nCreate a transaction\n" +
            FormatCliHelpExample("createrawtransaction",
                                 R"("[{\"txid\" : \"mytxid\",\"vout\":0}]" "{\"myaddress\":0.01}")") +
            "Sign the transaction, and get back the hex\n" + FormatCliHelpExample("signrawtransaction", "\"myhex\"") +
            "\nSend the transaction (signed hex)\n" + FormatCliHelpExample("sendrawtransaction", "\"signedhex\"") +
            "\nAs a json rpc call\n" + FormatRpcHelpExample("sendrawtransaction", "\"signedhex\""));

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
