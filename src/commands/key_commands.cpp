#include "commands/groups.h"
#include "commands/help.h"
#include "commands/key_import.h"
#include "commands/node_wallet.h"
#include "commands/wallet_params.h"
#include "foundation/encodings.h"
#include "rpc/json_rpc.h"
#include "rpc/parameters.h"
#include "script/address.h"
#include "script/standard.h"
#include "validation/chain_state.h"
#include "wallet/address_book.h"
#include "wallet/bip38.h"
#include "wallet/wallet.h"
#include "wallet/wallet_ledger.h"

#include <univalue.h>

// The commands that move single keys into and out of the wallet.

namespace {

CKey FindKeyOf(const UniValue& value)
{
    const std::string& strAddress = value.get_str();
    CEncodedAddress address;
    if (!address.SetBase58Text(strAddress))
        throw BuildRpcErrorObject(RPCErrorCode::BadAddressOrKey, "Invalid VRX address");
    CKeyID id;
    if (!address.ToKeyID(id))
        throw BuildRpcErrorObject(RPCErrorCode::WrongType, "Address does not refer to a key");
    CKey key;
    if (!NodeWallet().wallet.FindKey(id, key))
        throw BuildRpcErrorObject(RPCErrorCode::WalletFailure,
                                  "Private key for address " + strAddress + " is not known");
    return key;
}

UniValue dumpprivkey(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() != 1)
        ThrowHelp("dumpprivkey \"vrxaddress\"\n"
                  "\nReveals the private key corresponding to 'vrxaddress'.\n"
                  "Then the importprivkey can be used with this output\n" +
                      NodeWallet().GetPassphraseHelpNote() +
                      "\nArguments:\n"
                      "1. \"vrxaddress\"   (string, required) The vrx address for the private key\n"
                      "\nResult:\n"
                      "\"key\"             (string) The private key\n"
                      "\nExamples:\n",
                  "\"2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf\"");
    NodeWallet().RequireUnlocked();
    CEncodedSecret secret;
    secret.SetFromKey(FindKeyOf(params[0]));
    return secret.ToBase58();
}

// Puts the address among those at which the user receives, under the label, if one was given, or the one that it has.
void LabelImported(CWallet& wallet, const CTxDestination& destination, const UniValue& params)
    REQUIRES(wallet.cs_wallet)
{
    SetLabel(wallet, destination, params.size() > 1 ? params[1].get_str() : wallet.addressBook.GetName(destination));
}

UniValue importprivkey(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() < 1 || params.size() > 3)
        ThrowHelp("importprivkey \"vrxprivkey\" ( \"label\" rescan )\n"
                  "\nAdds a private key (as returned by dumpprivkey) to your wallet.\n" +
                      NodeWallet().GetPassphraseHelpNote() +
                      "\nArguments:\n"
                      "1. \"vrxprivkey\"   (string, required) The private key (see dumpprivkey)\n"
                      "2. \"label\"        (string, optional, default=\"\") An optional label\n"
                      "3. rescan         (boolean, optional, default=true) Rescan the wallet for transactions\n"
                      "\nNote: This call can take minutes to complete if rescan is true.\n" +
                      SecretsHelpNote() + "\nExamples:\n",
                  "\"mykey\" \"testing\" false", "\"mykey\", \"testing\", false");
    NodeWallet().RequireUnlocked();
    if (params.size() > 1)
        params[1].get_str(); // nothing is done when a parameter is wrong
    const bool fRescan = FlagParam(params, 2, true);
    CEncodedSecret secret;
    if (!secret.SetBase58Text(params[0].get_str()))
        throw BuildRpcErrorObject(RPCErrorCode::BadAddressOrKey, "Invalid private key encoding");
    const CKey key = secret.ToKey();
    if (!key.IsValid())
        throw BuildRpcErrorObject(RPCErrorCode::BadAddressOrKey, "Private key outside allowed range");

    cs_main.AssertHeld();
    CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    const CKeyID id = key.DerivePubKey().GetID();
    const bool fHeld = wallet.ContainsKey(id);
    if (!fHeld && fRescan)
        ExpectRescan(wallet);
    if (!fHeld) {
        ImportKey(wallet, key);
        wallet.ledger.InvalidateAllTxCaches();
    }
    LabelImported(wallet, id, params);
    if (!fHeld && fRescan)
        Rescan(wallet, wallet.chain.chainActive.Genesis());
    return {};
}

UniValue importaddress(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() < 1 || params.size() > 3)
        ThrowHelp("importaddress \"address\" ( \"label\" rescan )\n"
                  "\nAdds an address or script (in hex) that can be watched as if it were in your wallet but cannot be "
                  "used to spend.\n"
                  "\nArguments:\n"
                  "1. \"address\"          (string, required) The address, or the script in hex\n"
                  "2. \"label\"            (string, optional, default=\"\") An optional label\n"
                  "3. rescan             (boolean, optional, default=true) Rescan the wallet for transactions\n"
                  "\nNote: This call can take minutes to complete if rescan is true.\n"
                  "\nExamples:\n",
                  "\"2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf\" \"testing\" false",
                  "\"2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf\", \"testing\", false");
    cs_main.AssertHeld();
    const std::string& text = params[0].get_str();
    if (params.size() > 1)
        params[1].get_str();
    const bool fRescan = FlagParam(params, 2, true);
    const CEncodedAddress address(text);
    CScript script;
    if (address.IsValid()) {
        script = BuildScriptForDestination(address.GetDestination());
    } else if (IsHexString(text)) {
        script = CScript(ParseHexBytes(text));
    } else {
        throw BuildRpcErrorObject(RPCErrorCode::BadAddressOrKey, "Invalid VRX address or script");
    }

    CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    if (IsMine(wallet, script) == OWN_SPENDABLE)
        throw BuildRpcErrorObject(RPCErrorCode::WalletFailure,
                                  "The wallet already contains the private key for this address or script");
    const bool fWatched = wallet.IsWatchOnlyScript(script);
    if (!fWatched && fRescan)
        ExpectRescan(wallet);
    if (!fWatched && !wallet.AddWatchScript(script))
        throw BuildRpcErrorObject(RPCErrorCode::WalletFailure, "Error adding address to wallet");
    if (address.IsValid())
        LabelImported(wallet, address.GetDestination(), params);
    if (!fWatched && fRescan) {
        Rescan(wallet, wallet.chain.chainActive.Genesis());
        wallet.ResubmitUnconfirmedToMempool();
    }
    return {};
}

UniValue bip38encrypt(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() != 2)
        ThrowHelp("bip38encrypt \"vrxaddress\" \"passphrase\"\n"
                  "\nEncrypts a private key corresponding to 'vrxaddress', which the wallet must hold.\n" +
                      NodeWallet().GetPassphraseHelpNote() +
                      "\nArguments:\n"
                      "1. \"vrxaddress\"   (string, required) The vrx address for the private key (you must hold the "
                      "key already)\n"
                      "2. \"passphrase\"   (string, required) The passphrase you want the private key to be encrypted "
                      "with - Valid special chars: !#$%&'()*+,-./:;<=>?`{|}~\n"
                      "\nResult:\n"
                      "{\n"
                      "  \"Addess\" : \"address\",     (string) The address, as it was given\n"
                      "  \"Encrypted Key\" : \"key\"   (string) The encrypted private key\n"
                      "}\n" +
                      SecretsHelpNote() + "\nExamples:\n",
                  "\"2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf\" \"mypassphrase\"",
                  "\"2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf\", \"mypassphrase\"");
    NodeWallet().RequireUnlocked();
    const SecureString strPassphrase(params[1].get_str());
    const std::string strEncrypted = Bip38EncryptKey(FindKeyOf(params[0]), strPassphrase);
    UniValue object(UniValue::VOBJ);
    object.pushKV("Addess", params[0]);
    object.pushKV("Encrypted Key", strEncrypted);
    return object;
}

UniValue bip38decrypt(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() != 2)
        ThrowHelp(
            "bip38decrypt \"encryptedkey\" \"passphrase\"\n"
            "\nDecrypts and then imports password protected private key.\n" +
                NodeWallet().GetPassphraseHelpNote() +
                "\nArguments:\n"
                "1. \"encryptedkey\"   (string, required) The encrypted private key\n"
                "2. \"passphrase\"     (string, required) The passphrase you want the private key to be decrypted "
                "with\n"
                "\nResult:\n"
                "{\n"
                "  \"privatekey\" : \"hex\",     (string) The decrypted private key\n"
                "  \"Address\" : \"address\"     (string) Its address\n"
                "}\n"
                "\nNote: This call can take minutes to complete: it looks for transactions in the whole chain.\n" +
                SecretsHelpNote() + "\nExamples:\n",
            "\"encryptedkey\" \"mypassphrase\"", "\"encryptedkey\", \"mypassphrase\"");
    NodeWallet().RequireUnlocked();
    const std::string& strEncrypted = params[0].get_str();
    const SecureString strPassphrase(params[1].get_str());
    CKey key;
    if (!Bip38DecryptKey(strEncrypted, strPassphrase, key))
        throw BuildRpcErrorObject(RPCErrorCode::WalletFailure, "Failed To Decrypt");
    if (!key.IsValid())
        throw BuildRpcErrorObject(RPCErrorCode::WalletFailure, "Private Key Not Valid");

    // That took its time, without locks: the wallet may have been locked since.
    CWallet& wallet = NodeWallet().wallet;
    LOCK(cs_main);
    LOCK(wallet.cs_wallet);
    NodeWallet().RequireUnlocked();
    if (!ImportKeyWithCoins(wallet, key))
        throw BuildRpcErrorObject(RPCErrorCode::WalletFailure, "Key already held by wallet");

    UniValue object(UniValue::VOBJ);
    object.pushKV("privatekey", HexEncode(key));
    object.pushKV("Address", CEncodedAddress(key.DerivePubKey().GetID()).ToBase58());
    return object;
}

constexpr CRPCCommandEntry kKeyCommands[] = {
    {"wallet", "bip38decrypt", bip38decrypt, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE | RPC_REQ_WALLET},
    {"wallet", "bip38encrypt", bip38encrypt, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE | RPC_REQ_WALLET},
    {"wallet", "dumpprivkey", dumpprivkey, RPC_OK_SAFE_MODE | RPC_REQ_WALLET},
    {"wallet", "importaddress", importaddress, RPC_OK_SAFE_MODE | RPC_REQ_WALLET},
    {"wallet", "importprivkey", importprivkey, RPC_OK_SAFE_MODE | RPC_REQ_WALLET},
};

} // namespace

std::span<const CRPCCommandEntry> KeyCommands()
{
    return kKeyCommands;
}
