/*
 * Tells what is known about an address, builds addresses for shared money and checks signed
 * messages. validateaddress decodes the text first, then asks the wallet's key store who owns the
 * destination, and leaves the details to one helper for keys and one for scripts. createmultisig
 * returns its script without storing it, and verifymessage needs nothing but its three parameters.
 * The commands are registered without RPC_REQ_WALLET, so the key store may be absent.
 */
#include "commands/context.h"
#include "commands/groups.h"
#include "commands/help.h"
#include "commands/multisig.h"
#include "foundation/encodings.h"
#include "rpc/json_rpc.h"
#include "script/address.h"
#include "script/keystore.h"
#include "script/signed_message.h"
#include "script/standard.h"
#include "wallet/ownership.h"

#include <univalue.h>

// The commands about addresses and about what their owners sign.

namespace {

// What the key store has on an address that is its own.
void DescribeKey(const CKeyID& id, const CKeyStore& keystore, UniValue& object)
{
    // Relies on the caller having found the address spendable: what the lookup returns is not
    // examined here.
    CPubKey pubkey;
    keystore.FindPubKey(id, pubkey);
    object.pushKV("pubkey", HexEncode(pubkey));
    object.pushKV("iscompressed", pubkey.IsCompressed());
}

// An address of a script holds just a hash, so the script is fetched from the key store by that
// hash and then taken apart into its kind, its signers and the number of signatures it takes.
void DescribeRedeemScript(const CScriptID& id, const CKeyStore& keystore, UniValue& object)
{
    CScript script;
    keystore.GetRedeemScript(id, script);
    OutputScriptKind kind;
    std::vector<CTxDestination> destinations;
    int nRequired = 0;
    ExtractScriptDestinations(script, kind, destinations, nRequired);

    UniValue addresses(UniValue::VARR);
    // In a multisig script there is one destination for each public key, told as the address of
    // that key.
    for (const CTxDestination& destination : destinations)
        addresses.push_back(CEncodedAddress(destination).ToBase58());
    object.pushKV("script", TxOutTypeName(kind));
    object.pushKV("hex", HexEncode(script));
    object.pushKV("addresses", addresses);
    // Told for multisig only, as other kinds have no such choice. A 2-of-3 script gives three
    // addresses and sigsrequired 2.
    if (kind == OUTPUT_MULTISIG)
        object.pushKV("sigsrequired", nRequired);
}

const CCommandHelp kValidateAddressHelp{
    .usage = "validateaddress \"vrxaddress\"",
    .purpose = "Tells whether an address is free of typing errors, and all that your wallet knows of it.",
    .arguments = {{"vrxaddress", "string, required"}},
    .result = {{.kind = "object",
                .members = {{"isvalid", "boolean", "if not, nothing else is told"},
                            {"address", "string, optional"},
                            {"ismine", "boolean, optional", "true if your wallet can spend from it"},
                            {"iswatchonly", "boolean, optional", "true if it only watches it (importaddress)"},
                            {"isscript", "boolean, optional", "true for the address of a script, as for shared money"},
                            {"pubkey", "string, optional", "your public key: others need it to share money with you"},
                            {"iscompressed", "boolean, optional", "whether that is in its short form"},
                            {"script", "string, optional", "kind of its script, like \"multisig\""},
                            {"hex", "string, optional", "the script in hex"},
                            {"addresses", "array, optional", "who can sign for it", {{"address", "string"}}},
                            {"sigsrequired", "numeric, optional", "how many of them have to"},
                            {"account", "string, optional", "its label, if it is in your address book"}}}},
    .examples = {{R"("2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf")"}},
};

// Fills one object step by step: validity, then ownership, then key or script, then label. Fields
// that don't apply are left out instead of being empty.
UniValue validateaddress(const UniValue& params, bool fHelp)
{
    kValidateAddressHelp.Check(params, fHelp);
    const CEncodedAddress address(params[0].get_str());
    const bool fValid = address.IsValid();
    UniValue object(UniValue::VOBJ);
    object.pushKV("isvalid", fValid);
    // A mistyped address is an answer here and no error: the caller gets "isvalid" false and
    // nothing else. verifymessage throws in the same case.
    if (!fValid)
        return object;

    const CWalletHost& wallet = Node().wallet;
    const CKeyStore* pKeystore = wallet.GetKeyStore();
    const CTxDestination destination = address.GetDestination();
    // Without a key store nothing counts as owned. That also keeps the block below, which
    // dereferences the pointer, from being entered with null.
    const OwnershipType mine = pKeystore ? IsMine(*pKeystore, destination) : OWN_NONE;
    object.pushKV("address", address.ToBase58());
    // Ownership is a set of bits, hence the masks. An address that is only watched gives "ismine"
    // false here and "iswatchonly" true below.
    object.pushKV("ismine", (mine & OWN_SPENDABLE) != 0);
    if (mine != OWN_NONE) {
        const auto* pScriptId = std::get_if<CScriptID>(&destination);
        object.pushKV("iswatchonly", (mine & OWN_WATCH_ONLY) != 0);
        object.pushKV("isscript", pScriptId != nullptr);
        // A script is described even if it is only watched, a key only if it is purely spendable.
        // std::get throws when the variant holds something else; scripts are already taken by the
        // first branch, so an owned destination that is left is taken to be a key.
        if (pScriptId)
            DescribeRedeemScript(*pScriptId, *pKeystore, object);
        else if (mine == OWN_SPENDABLE)
            DescribeKey(std::get<CKeyID>(destination), *pKeystore, object);
    }
    // Asked outside the ownership block, so that labelled addresses of other people tell their
    // label, too. The optional keeps "no entry" apart from an entry with an empty label.
    if (const std::optional<std::string> label = wallet.GetLabel(destination))
        object.pushKV("account", *label);
    return object;
}

const CCommandHelp kCreateMultisigHelp{
    .usage = "createmultisig nrequired [\"key\",...]",
    .purpose =
        "Makes an address for money that several people share. Keep the \"redeemScript\": without it, nobody can "
        "spend what the address is paid. addmultisigaddress puts both into your wallet, this command does not.",
    .arguments =
        {{"nrequired", "numeric, required", "how many of them have to sign a payment"},
         {"keys", "array, required", "one for each person", {{"key", "string", "public key, or an address of yours"}}}},
    .result = {{.kind = "object",
                .members = {{"address", "string", "to pay to"},
                            {"redeemScript", "string", "what it takes to spend, in hex"}}}},
    .examples = {{R"(2, ["2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf","2Lt58KhcuyGtwNfsJqWMBTcbkQh7dMKzyDs"])",
                  "Two people who both have to sign"}},
    .requestCaption = "As a json rpc call",
};

// Leaves the wallet as it is: no script is added and no label set, unlike in addmultisigaddress.
// The caller has to keep the result.
UniValue createmultisig(const UniValue& params, bool fHelp)
{
    kCreateMultisigHelp.Check(params, fHelp);
    // The key store serves for keys that are given as own addresses. It may be null, as
    // validateaddress allows for.
    const CScript redeemScript =
        BuildMultisigRedeemScript(params[0].get_int(), params[1].get_array(), Node().wallet.GetKeyStore());
    UniValue object(UniValue::VOBJ);
    // The address is made from the script's hash, from which the script can't be recovered. That
    // is why both are returned.
    object.pushKV("address", CEncodedAddress(CScriptID(redeemScript)).ToBase58());
    object.pushKV("redeemScript", HexEncode(redeemScript));
    return object;
}

const CCommandHelp kVerifyMessageHelp{
    .usage = "verifymessage \"vrxaddress\" \"signature\" \"message\"",
    .purpose = "Tells whether the owner of an address has signed a message.",
    .arguments = {{"vrxaddress", "string, required", "no address of a script"},
                  {"signature", "string, required", "as signmessage tells it"},
                  {"message", "string, required", "the message to the letter"}},
    .result = {{"true|false", "boolean"}},
    .examples =
        {{R"("your passphrase", 30)", "Unlock the wallet for 30 seconds", "walletpassphrase"},
         {R"("2Lt58KhcuyGtwNfsJqWMBTcbkQh7dMKzyDs", "Hello")", "Create the signature", "signmessage"},
         {R"("2Lt58KhcuyGtwNfsJqWMBTcbkQh7dMKzyDs", )"
          R"("IKAROEDVyFrlrh73PXBpBPkAmjooriIingHm+hucO7M1FA74NcbSJH9l+FiFwocNCBdz7W3rmY4xYK+1WvU0Bt8=", "Hello")",
          "Verify the signature"}},
    .requestCaption = "As json rpc",
};

// Keeps input that can't be checked apart from a signature that doesn't match: the former throws,
// the latter returns false.
UniValue verifymessage(const UniValue& params, bool fHelp)
{
    kVerifyMessageHelp.Check(params, fHelp);
    const CEncodedAddress address(params[0].get_str());
    const std::string& strSignature = params[1].get_str();
    const std::string& strMessage = params[2].get_str();
    if (!address.IsValid())
        throw BuildRpcErrorObject(RPCErrorCode::WrongType, "Invalid address");
    CKeyID id;
    // A message is checked against a single key. The address of a script stands for no such key,
    // so it is refused even though it is valid.
    if (!address.ToKeyID(id))
        throw BuildRpcErrorObject(RPCErrorCode::WrongType, "Address does not refer to key");
    const SignedMessageResult result = VerifyMessageText(id, strSignature, strMessage);
    if (result == SignedMessageResult::Malformed)
        throw BuildRpcErrorObject(RPCErrorCode::BadAddressOrKey, "Malformed base64 encoding");
    // Whatever is neither Good nor Malformed ends as false, so a new result value would be
    // reported as a failed signature unless it is handled above.
    return result == SignedMessageResult::Good;
}

// createmultisig alone is marked RPC_THREAD_SAFE. No entry asks for a wallet, so functions added
// here must cope without one.
constexpr CRPCCommandEntry kAddressCommands[] = {
    {"util", "validateaddress", validateaddress, RPC_OK_SAFE_MODE},
    {"util", "createmultisig", createmultisig, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"util", "verifymessage", verifymessage, RPC_OK_SAFE_MODE},
};

} // namespace

// Points to the constant table above without copying it; the span stays valid throughout the
// program's run.
std::span<const CRPCCommandEntry> AddressCommands()
{
    return kAddressCommands;
}
