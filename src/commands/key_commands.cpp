/*
 * Implements the wallet commands that show, encrypt, decrypt and import single keys, and the one
 * that watches an address without its key. Each checks its parameters first and touches the wallet
 * last, so that a wrong parameter leaves it as it was. The imports share an order: note that a
 * rescan is due, store the key or script, set the label, then rescan from the genesis block.
 * importprivkey and importaddress expect cs_main and cs_wallet to be held already, while
 * bip38decrypt takes them itself after its decryption. KeyCommands hands out the table that ties
 * the names to the functions.
 */
#include "commands/groups.h"
#include "commands/help.h"
#include "commands/key_import.h"
#include "commands/node_wallet.h"
#include "commands/wallet_params.h"
#include "foundation/encodings.h"
#include "rpc/json_rpc.h"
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

// Three checks, each with its own error: the text must decode as an address, the address must
// stand for a key and not, say, for a script, and the wallet must hold that key. dumpprivkey and
// bip38encrypt call this only after RequireUnlocked.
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

const CCommandHelp kDumpPrivKeyHelp{
    .usage = R"(dumpprivkey "vrxaddress")",
    .purpose =
        "Shows the private key of one of your addresses. Whoever sees it can spend all that the address has, now "
        "and later. importprivkey puts it into another wallet.",
    .fNeedsUnlocked = true,
    .arguments = {{"vrxaddress", "string, required"}},
    .result = {{"key", "string", "keep it secret"}},
    .examples = {{R"("2LfKk7vwyRHLiZ6bEzG84XygCZjNrWybHeq")"}},
};

UniValue dumpprivkey(const UniValue& params, bool fHelp)
{
    kDumpPrivKeyHelp.Check(params, fHelp);
    NodeWallet().RequireUnlocked();
    CEncodedSecret secret;
    secret.SetFromKey(FindKeyOf(params[0]));
    return secret.ToBase58();
}

// Of both imports.
const CHelpValue kLabelHelp{"label", "string, optional",
                            "account for its address, which else keeps the one that it has"};
const CHelpValue kRescanHelp{"rescan", "boolean, optional, default=true",
                             "true to look for its earlier payments: that takes minutes, in which the node answers "
                             "hardly anything else; after false, a start with -rescan finds them"};

// Puts the address among those at which the user receives, under the label, if one was given, or the one that it has.
void LabelImported(CWallet& wallet, const CTxDestination& destination, const UniValue& params)
    REQUIRES(wallet.cs_wallet)
{
    // Relies on both imports having their label at index 1. A label given as "" counts as given
    // and replaces the old one. Without one, the present name is written back, so that only the
    // purpose of the entry can change.
    SetLabel(wallet, destination, params.size() > 1 ? params[1].get_str() : wallet.addressBook.GetName(destination));
}

const CCommandHelp kImportPrivKeyHelp{
    .usage = R"(importprivkey "vrxprivkey" ( "label" rescan ))",
    .purpose =
        "Puts a private key into your wallet, with all that its address has. Whoever else knows the key can still "
        "spend that: pay it to a new address of yours. Then back up your wallet, as older backups lack the key.",
    .fTakesSecrets = true,
    .fNeedsUnlocked = true,
    .arguments = {{"vrxprivkey", "string, required", "as dumpprivkey shows it"}, kLabelHelp, kRescanHelp},
    .examples = {{R"("H7x1hvYChZpbc3rWMzgHkgL3y2bpaRjgQC2UM5fdagsrGPVwXT6R", "household")"}},
};

UniValue importprivkey(const UniValue& params, bool fHelp)
{
    kImportPrivKeyHelp.Check(params, fHelp);
    NodeWallet().RequireUnlocked();
    if (params.size() > 1)
        params[1].get_str(); // nothing is done when a parameter is wrong
    const bool fRescan = FlagParam(params, 2, true);
    CEncodedSecret secret;
    if (!secret.SetBase58Text(params[0].get_str()))
        throw BuildRpcErrorObject(RPCErrorCode::BadAddressOrKey, "Invalid private key encoding");
    const CKey key = secret.ToKey();
    // Text can decode well and still hold a number that is no private key, hence a second check
    // after the decoding.
    if (!key.IsValid())
        throw BuildRpcErrorObject(RPCErrorCode::BadAddressOrKey, "Private key outside allowed range");

    // The command takes no locks itself, and its table entry lacks RPC_THREAD_SAFE. fHeld rests on
    // them: no other thread may add the key between the check and the import.
    cs_main.AssertHeld();
    CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    const CKeyID id = key.DerivePubKey().GetID();
    // For a key that is held already, the command comes down to a change of label: nothing is
    // stored again, no rescan runs, and there is no error.
    const bool fHeld = wallet.ContainsKey(id);
    // Has to come before ImportKey. If the node stopped after the key was stored but before the
    // scan was through, nothing else would tell the next start to look for its payments. With
    // rescan false nothing is noted, and the scan is left to the user.
    if (!fHeld && fRescan)
        ExpectRescan(wallet);
    if (!fHeld) {
        ImportKey(wallet, key);
        // Transactions that the wallet has already may involve the new key, so what was cached for
        // them without it is out of date.
        wallet.ledger.InvalidateAllTxCaches();
    }
    LabelImported(wallet, id, params);
    // From the genesis block, as the age of the key is unknown: ImportKey got no time and so noted
    // 1.
    if (!fHeld && fRescan)
        Rescan(wallet, wallet.chain.chainActive.Genesis());
    return {};
}

const CCommandHelp kImportAddressHelp{
    .usage = R"(importaddress "address" ( "label" rescan ))",
    .purpose =
        "Lets your wallet watch an address without its key: it sees the payments, but can't spend anything. Other "
        "commands count them only when you ask for includeWatchonly.",
    .arguments = {{"address", "string, required", "an address, or a script in hex, which gets no label"},
                  kLabelHelp,
                  kRescanHelp},
    .examples = {{R"("2LfKk7vwyRHLiZ6bEzG84XygCZjNrWybHeq", "savings")"}},
};

// Takes an address or a raw script in hex, and turns either into the script to watch. It does not
// call RequireUnlocked, as no private key is read or stored.
UniValue importaddress(const UniValue& params, bool fHelp)
{
    kImportAddressHelp.Check(params, fHelp);
    cs_main.AssertHeld();
    const std::string& text = params[0].get_str();
    // This also refuses a label that is not a string when a raw script is given, whose label would
    // otherwise not be looked at.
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
    // Only a script that the wallet can spend is refused. One that is watched already passes, and
    // then gets a new label at most.
    if (IsMine(wallet, script) == OWN_SPENDABLE)
        throw BuildRpcErrorObject(RPCErrorCode::WalletFailure,
                                  "The wallet already contains the private key for this address or script");
    const bool fWatched = wallet.IsWatchOnlyScript(script);
    if (!fWatched && fRescan)
        ExpectRescan(wallet);
    if (!fWatched && !wallet.AddWatchScript(script))
        throw BuildRpcErrorObject(RPCErrorCode::WalletFailure, "Error adding address to wallet");
    // A raw script comes without an address under which a label could be kept.
    if (address.IsValid())
        LabelImported(wallet, address.GetDestination(), params);
    if (!fWatched && fRescan) {
        Rescan(wallet, wallet.chain.chainActive.Genesis());
        wallet.ResubmitUnconfirmedToMempool();
    }
    return {};
}

const CCommandHelp kBip38EncryptHelp{
    .usage = R"(bip38encrypt "vrxaddress" "passphrase")",
    .purpose =
        "Encrypts the private key of one of your addresses (BIP38), to print it or keep it elsewhere. Whoever has "
        "that and the passphrase can spend all that the address has. Without the passphrase, nobody can read it.",
    .fTakesSecrets = true,
    .fNeedsUnlocked = true,
    .arguments = {{"vrxaddress", "string, required"},
                  {"passphrase", "string, required",
                   "other programs take it, too, if it has only letters, digits and !#$%&'()*+,-./:;<=>?`{|}~"}},
    .result = {{.kind = "object",
                .members = {{"Addess", "string", "the address"}, {"Encrypted Key", "string", "for bip38decrypt"}}}},
    .examples = {{R"("2LfKk7vwyRHLiZ6bEzG84XygCZjNrWybHeq", "a long passphrase")"}},
};

UniValue bip38encrypt(const UniValue& params, bool fHelp)
{
    kBip38EncryptHelp.Check(params, fHelp);
    NodeWallet().RequireUnlocked();
    // SecureString wipes its memory when it is freed, which a plain std::string does not.
    const SecureString strPassphrase(params[1].get_str());
    const std::string strEncrypted = Bip38EncryptKey(FindKeyOf(params[0]), strPassphrase);
    UniValue object(UniValue::VOBJ);
    // The address is echoed as it was given, since FindKeyOf has accepted it by now. Callers look
    // these member names up, so they have to stay equal to those in the help.
    object.pushKV("Addess", params[0]);
    object.pushKV("Encrypted Key", strEncrypted);
    return object;
}

const CCommandHelp kBip38DecryptHelp{
    .usage = R"(bip38decrypt "encryptedkey" "passphrase")",
    .purpose =
        "Shows a private key that bip38encrypt has encrypted, and puts it into your wallet. Whoever sees it can "
        "spend all that its address has."
        "\nLooking for earlier payments takes minutes, in which the node answers hardly anything else. Then back "
        "up your wallet, as older backups lack the key.",
    .fTakesSecrets = true,
    .fNeedsUnlocked = true,
    .arguments = {{"encryptedkey", "string, required"}, {"passphrase", "string, required"}},
    .result = {{.kind = "object",
                .members = {{"privatekey", "string", "in hex, which importprivkey does not take"},
                            {"Address", "string", "its address"}}}},
    .examples = {{R"("6PYSGLYLWFY3XyUHqtxfreTJVKp3zG4U6fhU6C5CrxbtkWMKAQtnFVAUp2", "a long passphrase")"}},
};

UniValue bip38decrypt(const UniValue& params, bool fHelp)
{
    kBip38DecryptHelp.Check(params, fHelp);
    NodeWallet().RequireUnlocked();
    const std::string& strEncrypted = params[0].get_str();
    const SecureString strPassphrase(params[1].get_str());
    CKey key;
    // Runs before a lock is taken, so that the slow derivation from the passphrase does not hold
    // up threads that wait for cs_main.
    if (!Bip38DecryptKey(strEncrypted, strPassphrase, key))
        throw BuildRpcErrorObject(RPCErrorCode::WalletFailure, "Failed To Decrypt");
    if (!key.IsValid())
        throw BuildRpcErrorObject(RPCErrorCode::WalletFailure, "Private Key Not Valid");

    // That took its time, without locks: the wallet may have been locked since.
    CWallet& wallet = NodeWallet().wallet;
    // cs_main comes before cs_wallet: two threads that took them in opposite orders could wait for
    // each other forever.
    LOCK(cs_main);
    LOCK(wallet.cs_wallet);
    NodeWallet().RequireUnlocked();
    // Unlike in importprivkey, a key that is held already is an error here, and the decrypted key
    // is then not shown.
    if (!ImportKeyWithCoins(wallet, key))
        throw BuildRpcErrorObject(RPCErrorCode::WalletFailure, "Key already held by wallet");

    UniValue object(UniValue::VOBJ);
    object.pushKV("privatekey", HexEncode(key));
    object.pushKV("Address", CEncodedAddress(key.DerivePubKey().GetID()).ToBase58());
    return object;
}

// bip38decrypt has RPC_THREAD_SAFE and locks for itself. The two imports lack the flag and assert
// that the locks are held, so giving it to them would call for LOCK lines in place of the
// assertions.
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
