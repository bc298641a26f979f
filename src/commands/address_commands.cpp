#include "commands/context.h"
#include "commands/groups.h"
#include "commands/help.h"
#include "commands/multisig.h"
#include "foundation/encodings.h"
#include "rpc/json_rpc.h"
#include "rpc/parameters.h"
#include "script/address.h"
#include "script/keystore.h"
#include "script/signed_message.h"
#include "script/standard.h"
#include "wallet/ownership.h"

#include <univalue.h>

#include <stdexcept>

// The commands about addresses and about what their owners sign.

namespace {

// What the key store has on an address that is its own.
void DescribeKey(const CKeyID& id, const CKeyStore& keystore, UniValue& object)
{
    CPubKey pubkey;
    keystore.FindPubKey(id, pubkey);
    object.pushKV("pubkey", HexEncode(pubkey));
    object.pushKV("iscompressed", pubkey.IsCompressed());
}

void DescribeRedeemScript(const CScriptID& id, const CKeyStore& keystore, UniValue& object)
{
    CScript script;
    keystore.GetRedeemScript(id, script);
    OutputScriptKind kind;
    std::vector<CTxDestination> destinations;
    int nRequired = 0;
    ExtractScriptDestinations(script, kind, destinations, nRequired);

    UniValue addresses(UniValue::VARR);
    for (const CTxDestination& destination : destinations)
        addresses.push_back(CEncodedAddress(destination).ToBase58());
    object.pushKV("script", TxOutTypeName(kind));
    object.pushKV("hex", HexEncode(script));
    object.pushKV("addresses", addresses);
    if (kind == OUTPUT_MULTISIG)
        object.pushKV("sigsrequired", nRequired);
}

UniValue validateaddress(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() != 1)
        ThrowHelp("validateaddress \"vrxaddress\"\n"
                  "\nReturn information about the given vrx address.\n"
                  "\nArguments:\n"
                  "1. \"vrxaddress\"     (string, required) The vrx address to validate\n"
                  "\nResult:\n"
                  "{\n"
                  "  \"isvalid\" : true|false,         (boolean) If the address is valid or not. If not, this is the "
                  "only property returned.\n"
                  "  \"address\" : \"vrxaddress\",     (string) The vrx address validated\n"
                  "  \"ismine\" : true|false,          (boolean) If the address is yours or not\n"
                  "  \"iswatchonly\" : true|false,     (boolean) If the wallet only watches the address\n"
                  "  \"isscript\" : true|false,        (boolean) If the key is a script\n"
                  "  \"pubkey\" : \"publickeyhex\",    (string) The hex value of the raw public key\n"
                  "  \"iscompressed\" : true|false,    (boolean) If the address is compressed\n"
                  "  \"script\" : \"type\",            (string) The type of the redeem script\n"
                  "  \"hex\" : \"hex\",                (string) The redeem script\n"
                  "  \"addresses\" : [\"address\",...],  (array of string) The addresses of its keys\n"
                  "  \"sigsrequired\" : n,             (numeric) How many of them must sign\n"
                  "  \"account\" : \"account\"         (string) The account associated with the address, \"\" is the "
                  "default account\n"
                  "}\n"
                  "\nExamples:\n",
                  "\"ENH8N6hpMvQuMypaN9MtcaogwVwkfbuw22\"");
    const CEncodedAddress address(params[0].get_str());
    const bool fValid = address.IsValid();
    UniValue object(UniValue::VOBJ);
    object.pushKV("isvalid", fValid);
    if (!fValid)
        return object;

    const CWalletHost& wallet = Node().wallet;
    const CKeyStore* pKeystore = wallet.GetKeyStore();
    const CTxDestination destination = address.GetDestination();
    const OwnershipType mine = pKeystore ? IsMine(*pKeystore, destination) : OWN_NONE;
    object.pushKV("address", address.ToBase58());
    object.pushKV("ismine", (mine & OWN_SPENDABLE) != 0);
    if (mine != OWN_NONE) {
        const auto* pScriptId = std::get_if<CScriptID>(&destination);
        object.pushKV("iswatchonly", (mine & OWN_WATCH_ONLY) != 0);
        object.pushKV("isscript", pScriptId != nullptr);
        if (pScriptId)
            DescribeRedeemScript(*pScriptId, *pKeystore, object);
        else if (mine == OWN_SPENDABLE)
            DescribeKey(std::get<CKeyID>(destination), *pKeystore, object);
    }
    if (const std::optional<std::string> label = wallet.GetLabel(destination))
        object.pushKV("account", *label);
    return object;
}

UniValue createmultisig(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() != 2)
        throw std::runtime_error(
            "createmultisig nrequired [\"key\",...]\n"
            "\nCreates a multi-signature address with n signature of m keys required.\n"
            "It returns a json object with the address and redeemScript.\n"
            "\nArguments:\n"
            "1. nrequired      (numeric, required) The number of required signatures out of the n keys or addresses.\n"
            "2. \"keys\"       (string, required) A json array of keys which are vrx addresses or hex-encoded public "
            "keys\n"
            "     [\n"
            "       \"key\"    (string) vrx address or hex-encoded public key\n"
            "       ,...\n"
            "     ]\n"
            "\nResult:\n"
            "{\n"
            "  \"address\":\"multisigaddress\",  (string) The value of the new multisig address.\n"
            "  \"redeemScript\":\"script\"       (string) The string value of the hex-encoded redemption script.\n"
            "}\n"
            "\nExamples:\n"
            "\nCreate a multisig address from 2 addresses\n" +
            FormatCliHelpExample("createmultisig", R"(2 "[\"address1\",\"address2\"]")") + "\nAs a json rpc call\n" +
            FormatRpcHelpExample("createmultisig", R"(2, ["address1","address2"])"));
    const CScript redeemScript =
        BuildMultisigRedeemScript(params[0].get_int(), params[1].get_array(), Node().wallet.GetKeyStore());
    UniValue object(UniValue::VOBJ);
    object.pushKV("address", CEncodedAddress(CScriptID(redeemScript)).ToBase58());
    object.pushKV("redeemScript", HexEncode(redeemScript));
    return object;
}

UniValue verifymessage(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() != 3)
        throw std::runtime_error(
            "verifymessage \"vrxaddress\" \"signature\" \"message\"\n"
            "\nVerify a signed message\n"
            "\nArguments:\n"
            "1. \"vrxaddress\"  (string, required) The vrx address to use for the signature.\n"
            "2. \"signature\"   (string, required) The signature provided by the signer in base 64 encoding (see "
            "signmessage).\n"
            "3. \"message\"     (string, required) The message that was signed.\n"
            "\nResult:\n"
            "true|false   (boolean) If the signature is verified or not.\n"
            "\nExamples:\n"
            "\nUnlock the wallet for 30 seconds\n" +
            FormatCliHelpExample("walletpassphrase", "\"mypassphrase\" 30") + "\nCreate the signature\n" +
            FormatCliHelpExample("signmessage", "\"myaddress\" \"my message\"") + "\nVerify the signature\n" +
            FormatCliHelpExample("verifymessage", "\"myaddress\" \"signature\" \"my message\"") + "\nAs json rpc\n" +
            FormatRpcHelpExample("verifymessage", "\"myaddress\", \"signature\", \"my message\""));
    const CEncodedAddress address(params[0].get_str());
    const std::string& strSignature = params[1].get_str();
    const std::string& strMessage = params[2].get_str();
    if (!address.IsValid())
        throw BuildRpcErrorObject(RPCErrorCode::WrongType, "Invalid address");
    CKeyID id;
    if (!address.ToKeyID(id))
        throw BuildRpcErrorObject(RPCErrorCode::WrongType, "Address does not refer to key");
    const SignedMessageResult result = VerifyMessageText(id, strSignature, strMessage);
    if (result == SignedMessageResult::Malformed)
        throw BuildRpcErrorObject(RPCErrorCode::BadAddressOrKey, "Malformed base64 encoding");
    return result == SignedMessageResult::Good;
}

constexpr CRPCCommandEntry kAddressCommands[] = {
    {"util", "validateaddress", validateaddress, RPC_OK_SAFE_MODE},
    {"util", "createmultisig", createmultisig, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"util", "verifymessage", verifymessage, RPC_OK_SAFE_MODE},
};

} // namespace

std::span<const CRPCCommandEntry> AddressCommands()
{
    return kAddressCommands;
}
