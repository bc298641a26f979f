#include "commands/context.h"
#include "commands/groups.h"
#include "commands/help.h"
#include "commands/help_members.h"
#include "foundation/data_stream.h"
#include "foundation/version.h"
#include "rpc/json_rpc.h"
#include "rpc/parameters.h"
#include "script/address.h"
#include "script/hex_forms.h"
#include "script/keystore.h"
#include "script/signature_checker.h"
#include "script/signing.h"
#include "script/standard.h"
#include "validation/chain_state.h"

#include <univalue.h>

#include <algorithm>
#include <array>
#include <limits>
#include <map>
#include <set>
#include <stdexcept>

// The commands that make a transaction by hand and sign it.

namespace {

CTxIn InputFromJson(const UniValue& value)
{
    const UniValue& input = value.get_obj();
    const uint256 txid = ParseHashParamByKey(input, "txid");
    const UniValue& vout = input["vout"];
    if (!vout.isNum())
        throw BuildRpcErrorObject(RPCErrorCode::BadParameter, "Invalid parameter, missing vout key");
    const int n = vout.get_int();
    if (n < 0)
        throw BuildRpcErrorObject(RPCErrorCode::BadParameter, "Invalid parameter, vout must be positive");
    return CTxIn(txid, static_cast<uint32_t>(n));
}

const CCommandHelp kCreateTransactionHelp{
    .usage = "createrawtransaction [{\"txid\":\"id\",\"vout\":n},...] {\"address\":amount,...}",
    .purpose = "Writes a transaction by hand. Whatever you spend and pay to nobody is the fee: pay the change to an "
               "address of your own."
               "\nNothing is signed yet, and neither your wallet nor the network hears of it: signrawtransaction comes "
               "next.",
    .arguments =
        {{"transactions",
          "array, required",
          "the outputs to spend, as listunspent shows them",
          {{.kind = "object", .members = OutputHelp(", required")}}},
         {"addresses", "object, required", "whom to pay, each once", {{"address", "numeric, required", "VRX"}}}},
    .result = {{"transaction", "string", "the transaction in hex"}},
    .examples =
        {{R"([{"txid":"936e5a1c88ba5bf0eba05f2f439ed3b21060610fbb0b359b53d9365d9bd22715","vout":0}], {"2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf":0.01})"}},
};

UniValue createrawtransaction(const UniValue& params, bool fHelp)
{
    kCreateTransactionHelp.Check(params, fHelp);
    CheckRpcParamTypes(params, {UniValue::VARR, UniValue::VOBJ});
    CMutableTransaction tx;
    for (const UniValue& input : params[0].getValues())
        tx.vin.push_back(InputFromJson(input));

    // By position: an object may hold a key twice.
    const std::vector<std::string>& addresses = params[1].getKeys();
    std::set<CTxDestination> known;
    for (size_t i = 0; i < addresses.size(); ++i) {
        const CEncodedAddress address(addresses[i]);
        if (!address.IsValid())
            throw BuildRpcErrorObject(RPCErrorCode::BadAddressOrKey, "Invalid VRX address: " + addresses[i]);
        if (!known.insert(address.GetDestination()).second)
            throw BuildRpcErrorObject(RPCErrorCode::BadParameter,
                                      "Invalid parameter, duplicated address: " + addresses[i]);
        tx.vout.emplace_back(AmountFromJsonValue(params[1].getValues()[i]),
                             BuildScriptForDestination(address.GetDestination()));
    }
    return TxToHex(CTransaction(std::move(tx)));
}

// The copies of a transaction that several owners may have signed, one after the other.
std::vector<CMutableTransaction> ReadVariants(const UniValue& hex)
{
    const std::vector<unsigned char> bytes = ParseHexParam(hex, "argument 1");
    CByteReader reader(bytes, STREAM_NETWORK, PROTOCOL_VERSION);
    std::vector<CMutableTransaction> variants;
    try {
        while (!reader.empty())
            reader >> variants.emplace_back();
    } catch (const std::exception&) {
        throw BuildRpcErrorObject(RPCErrorCode::DecodeFailed, "TX decode failed");
    }
    return variants;
}

// The scripts of the outputs that inputs spend.
using SpentScripts = std::map<COutPoint, CScript>;

// What the node knows of the transactions that are spent from.
SpentScripts FindSpentScripts(const CMutableTransaction& tx) REQUIRES(cs_main)
{
    const CChainState& chain = Node().chain;
    std::set<uint256> txids;
    for (const CTxIn& txin : tx.vin)
        txids.insert(txin.prevout.hash);

    SpentScripts scripts;
    LOCK(chain.mempool.cs);
    const CCoinsViewMemPool view(chain.coinsTip.get(), chain.mempool);
    for (const uint256& txid : txids) {
        CUnspentOutputs coins;
        if (!view.ReadCoins(txid, coins))
            continue;
        for (uint32_t n = 0; n < coins.vout.size(); ++n)
            if (coins.IsAvailable(n))
                scripts.emplace(COutPoint(txid, n), coins.vout[n].scriptPubKey);
    }
    return scripts;
}

void AddGivenKeys(const UniValue& keys, CKeyStore& keystore)
{
    for (const UniValue& text : keys.getValues()) {
        CEncodedSecret secret;
        if (!secret.SetBase58Text(text.get_str()))
            throw BuildRpcErrorObject(RPCErrorCode::BadAddressOrKey, "Invalid private key");
        const CKey key = secret.ToKey();
        if (!key.IsValid())
            throw BuildRpcErrorObject(RPCErrorCode::BadAddressOrKey, "Private key outside allowed range");
        keystore.AddKey(key);
    }
}

// An output that the node may not know. Its redeem script goes to the keys that were given, if there are any.
void AddGivenOutput(const UniValue& output, SpentScripts& scripts, CKeyStore* pGivenKeys)
{
    if (!output.isObject())
        throw BuildRpcErrorObject(RPCErrorCode::DecodeFailed,
                                  "expected object with {\"txid'\",\"vout\",\"scriptPubKey\"}");
    std::map<std::string, UniValue::VType> members = {
        {"txid", UniValue::VSTR}, {"vout", UniValue::VNUM}, {"scriptPubKey", UniValue::VSTR}};
    CheckRpcObjectTypes(output, members);
    const uint256 txid = ParseHashParamByKey(output, "txid");
    const int n = output["vout"].get_int();
    if (n < 0)
        throw BuildRpcErrorObject(RPCErrorCode::DecodeFailed, "vout must be positive");
    const CScript script(ParseHexParamByKey(output, "scriptPubKey"));

    const CScript& known = scripts.emplace(COutPoint(txid, static_cast<uint32_t>(n)), script).first->second;
    if (known != script)
        throw BuildRpcErrorObject(RPCErrorCode::DecodeFailed, "Previous output scriptPubKey mismatch:\n" +
                                                                  known.ToText() + "\nvs:\n" + script.ToText());
    if (pGivenKeys && script.IsP2SH()) {
        members.emplace("redeemScript", UniValue::VSTR);
        CheckRpcObjectTypes(output, members);
        pGivenKeys->AddCScript(CScript(ParseHexParam(output["redeemScript"], "redeemScript")));
    }
}

uint32_t ParseHashType(const std::string& name)
{
    static constexpr struct
    {
        std::string_view name;
        uint32_t nHashType;
    } kHashTypes[] = {
        {"ALL", SIGHASH_ALL},
        {"NONE", SIGHASH_NONE},
        {"SINGLE", SIGHASH_SINGLE},
        {"ALL|ANYONECANPAY", SIGHASH_ALL | SIGHASH_ANYONECANPAY},
        {"NONE|ANYONECANPAY", SIGHASH_NONE | SIGHASH_ANYONECANPAY},
        {"SINGLE|ANYONECANPAY", SIGHASH_SINGLE | SIGHASH_ANYONECANPAY},
    };
    for (const auto& type : kHashTypes)
        if (type.name == name)
            return type.nHashType;
    throw BuildRpcErrorObject(RPCErrorCode::BadParameter, "Invalid sighash param");
}

// What the variants have for an input.
std::vector<CScript> SignatureScriptsOf(const std::vector<CMutableTransaction>& variants, uint32_t nIn)
{
    std::vector<CScript> scripts;
    for (const CMutableTransaction& variant : variants)
        if (nIn < variant.vin.size())
            scripts.push_back(variant.vin[nIn].scriptSig);
    return scripts;
}

const CCommandHelp kSignTransactionHelp{
    .usage = "signrawtransaction \"hexstring\" ( [{\"txid\":\"id\",\"vout\":n,\"scriptPubKey\":\"hex\","
             "\"redeemScript\":\"hex\"},...] [\"privatekey1\",...] sighashtype )",
    .purpose = "Signs a transaction with the keys of your wallet, or with those that you give. Whoever has it then can "
               "send it and move the money: look at it with decoderawtransaction first. sendrawtransaction sends it.",
    .fTakesSecrets = true,
    .fNeedsUnlocked = true,
    .arguments = {{"hexstring", "string, required",
                   "the transaction; to join what several owners have signed, the hex of all their copies as one text, "
                   "without blanks"},
                  {"prevtxs",
                   "array, optional",
                   "outputs that it spends and that this node doesn't know yet, or null",
                   {{.kind = "object",
                     .members =
                         JoinHelp({OutputHelp(", required"),
                                   {{"scriptPubKey", "string, required", "as listunspent shows it"},
                                    {"redeemScript", "string, optional",
                                     "needed with privatekeys, if the output pays the address of a script"}}})}}},
                  {"privatekeys",
                   "array, optional",
                   "the only keys to sign with, or null for those of your wallet",
                   {{"privatekey", "string", "as dumpprivkey shows it"}}},
                  {"sighashtype", "string, optional, default=ALL",
                   "what others cannot change any more"
                   "\nALL: all of it"
                   "\nNONE: what it spends, but not whom it pays: anybody can take the money"
                   "\nSINGLE: what it spends, and for each input the output with its number"
                   "\nALL|ANYONECANPAY, NONE|ANYONECANPAY, SINGLE|ANYONECANPAY: the same, but others may add inputs"}},
    .result =
        {{.kind = "object",
          .members = {{"hex", "string", "the signed transaction"},
                      {"complete", "boolean",
                       "false if another owner has to sign it, too, or if it spends an output that this node doesn't "
                       "know"}}}},
    .examples = {{R"("01000000000000000000")"}},
};

UniValue signrawtransaction(const UniValue& params, bool fHelp)
{
    kSignTransactionHelp.Check(params, fHelp);
    CheckRpcParamTypes(params, {UniValue::VSTR, UniValue::VARR, UniValue::VARR, UniValue::VSTR}, true);
    const std::vector<CMutableTransaction> variants = ReadVariants(params[0]);
    CMutableTransaction tx = variants.front();
    cs_main.AssertHeld();
    SpentScripts scripts = FindSpentScripts(tx);

    // Keys that are given are the only ones.
    const bool fKeysGiven = !params[2].isNull();
    CBasicKeyStore givenKeys;
    const CKeyStore* pWalletKeys = fKeysGiven ? nullptr : Node().wallet.GetKeyStore();
    if (fKeysGiven)
        AddGivenKeys(params[2], givenKeys);
    else
        Node().wallet.RequireUnlocked();
    for (const UniValue& output : params[1].isNull() ? std::vector<UniValue>() : params[1].getValues())
        AddGivenOutput(output, scripts, fKeysGiven ? &givenKeys : nullptr);
    const uint32_t nHashType = params[3].isNull() ? uint32_t{SIGHASH_ALL} : ParseHashType(params[3].get_str());

    bool fComplete = true;
    for (uint32_t i = 0; i < tx.vin.size(); ++i) {
        const auto spent = scripts.find(tx.vin[i].prevout);
        fComplete &=
            spent != scripts.end() && SignTxInputWithOthers(pWalletKeys ? *pWalletKeys : givenKeys, spent->second, tx,
                                                            i, nHashType, SignatureScriptsOf(variants, i));
    }
    UniValue object(UniValue::VOBJ);
    object.pushKV("hex", TxToHex(CTransaction(std::move(tx))));
    object.pushKV("complete", fComplete);
    return object;
}

constexpr CRPCCommandEntry kSigningCommands[] = {
    {"rawtransactions", "createrawtransaction", createrawtransaction, RPC_OK_SAFE_MODE},
    {"rawtransactions", "signrawtransaction", signrawtransaction, RPC_PLAIN},
};

} // namespace

std::span<const CRPCCommandEntry> SigningCommands()
{
    return kSigningCommands;
}
