/*
 * Gives the RPC commands that concern the wallet as a whole: refilling its keys, telling its
 * state, copying its file and signing a message. Each handler first hands its parameters to its
 * own CCommandHelp, then reaches the wallet through NodeWallet(); failures are thrown as RPC error
 * objects. The handlers take no locks themselves, and two of them assert that cs_wallet is already
 * held. WalletCommands() hands out the table that ties names to handlers and flags.
 */
#include "commands/context.h"
#include "commands/groups.h"
#include "commands/help.h"
#include "commands/node_wallet.h"
#include "commands/wallet_params.h"
#include "foundation/shutdown.h"
#include "rpc/json_rpc.h"
#include "rpc/parameters.h"
#include "script/address.h"
#include "script/signed_message.h"
#include "wallet/key_pool.h"
#include "wallet/wallet.h"
#include "wallet/wallet_file.h"
#include "wallet/wallet_ledger.h"

#include <univalue.h>

#include <algorithm>

// The commands that look after the wallet as a whole, and sign for its owner.

namespace {

const CCommandHelp kKeypoolRefillHelp{
    .usage = "keypoolrefill ( newsize )",
    .purpose = "Makes keys ahead for new addresses and for change. A locked wallet can't make any, and a backup stays "
               "good for as many as were ready.",
    .fNeedsUnlocked = true,
    .arguments = {{"newsize", "numeric, optional, default=-keypool", "how many to have ready"}},
};

UniValue keypoolrefill(const UniValue& params, bool fHelp)
{
    kKeypoolRefillHelp.Check(params, fHelp);
    // Left out, the size is 0. The loop below still runs once and passes that 0 to TopUpKeyPool,
    // and the last check can't fail then, as no pool has fewer than 0 keys.
    const int nSize = IntParam(params, 0, 0);
    if (nSize < 0)
        throw BuildRpcErrorObject(RPCErrorCode::BadParameter, "Invalid parameter, expected valid size.");
    // Comes after the check of the number, so a negative size is reported whether or not the
    // wallet is locked.
    NodeWallet().RequireUnlocked();
    CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    // In steps, after each of which the program can end: somebody may ask for millions.
    int nReached = 0;
    // Each step asks for a total, not for so many more: 2500 gives calls with 1000, 2000 and 2500.
    // The condition stands at the end, so one step is done even when a shutdown was requested
    // before.
    do {
        nReached += std::min(nSize - nReached, 1'000);
        wallet.keyPool.TopUpKeyPool(static_cast<uint32_t>(nReached));
    } while (nReached < nSize && !IsShutdownRequested());
    // A shortfall shows here, whatever its cause. A loop that a shutdown cut off ends here too:
    // asked for 20000 and stopped after the step to 1000, the command answers with this error, not
    // with success.
    if (wallet.keyPool.GetKeyPoolSize() < static_cast<size_t>(nSize))
        throw BuildRpcErrorObject(RPCErrorCode::WalletFailure, "Error refreshing keypool.");
    return {};
}

const CCommandHelp kGetWalletInfoHelp{
    .usage = "getwalletinfo",
    .purpose = "Tells how your wallet is doing.",
    .result = {{.kind = "object",
                .members = {{"walletversion", "numeric", "of its file"},
                            {"balance", "numeric", "VRX: see getbalance"},
                            {"txcount", "numeric", "transactions"},
                            {"keypoololdest", "numeric", "Unix time of the oldest key that is ready"},
                            {"keypoolsize", "numeric", "keys that are ready: see keypoolrefill"},
                            {"unlocked_until", "numeric, optional",
                             "Unix time at which it locks itself; 0 when it is locked, long past when it stays open; "
                             "missing without a passphrase"}}}},
};

UniValue getwalletinfo(const UniValue& params, bool fHelp)
{
    kGetWalletInfoHelp.Check(params, fHelp);
    const CWallet& wallet = NodeWallet().wallet;
    // The transaction count further down is read straight from the ledger, so whoever runs the
    // command has to hold the lock until it returns.
    wallet.cs_wallet.AssertHeld();
    const std::optional<CWalletSummary> summary = NodeWallet().GetSummary();
    UniValue object(UniValue::VOBJ);
    object.pushKV("walletversion", summary->nVersion);
    object.pushKV("balance", AmountToJsonValue(summary->nBalance));
    object.pushKV("txcount", uint64_t{wallet.ledger.GetTransactions().size()});
    object.pushKV("keypoololdest", summary->nOldestPoolKeyTime);
    object.pushKV("keypoolsize", uint64_t{summary->nPoolKeys});
    // Asks whether there is a time, not whether it is nonzero: the 0 of a locked wallet has to
    // reach the caller.
    if (summary->nUnlockedUntil)
        object.pushKV("unlocked_until", *summary->nUnlockedUntil);
    return object;
}

const CCommandHelp kBackupWalletHelp{
    .usage = R"(backupwallet "destination")",
    .purpose =
        "Copies your wallet while the node runs. Without a passphrase, whoever has the copy can spend all that you "
        "have. With one, it opens with that of today, also when you change it later."
        "\nMake a new one in time: it holds the next 1000 keys (-keypool), and each new address or payment takes "
        "one. Unlock an encrypted wallet first, and take a new address: locked, it makes no keys, and the backup holds "
        "only those that are left.",
    .arguments = {{"destination", "string, required",
                   "a file or a folder, with its whole path; a file that is there is replaced"}},
    .examples = {{R"("/safe/place/wallet-backup.dat")"}},
};

UniValue backupwallet(const UniValue& params, bool fHelp)
{
    kBackupWalletHelp.Check(params, fHelp);
    std::string strReason;
    // Nothing here asks for the passphrase, so a locked wallet can be copied as well. The cause of
    // a failure comes back in strReason and goes into the message.
    if (!BackupWalletFile(NodeWallet().wallet, params[0].get_str(), strReason))
        throw BuildRpcErrorObject(RPCErrorCode::WalletFailure, "Error: Wallet backup failed! " + strReason);
    return {};
}

const CCommandHelp kSignMessageHelp{
    .usage = R"(signmessage "vrxaddress" "message")",
    .purpose =
        "Proves with a signature that an address is yours. Sign only what you would say yourself: whoever has the "
        "signature can show it to others.",
    .fNeedsUnlocked = true,
    .arguments = {{"vrxaddress", "string, required", "no address of a script"}, {"message", "string, required"}},
    .result = {{"signature", "string", "for verifymessage"}},
    .examples = {{R"("2LfKk7vwyRHLiZ6bEzG84XygCZjNrWybHeq", "This address is mine.")"}},
};

// Goes from text to address, from address to key ID and from there to a signature. Each step has a
// message of its own, so that a caller can tell a mistyped address from one of a script or from a
// key that the wallet lacks.
UniValue signmessage(const UniValue& params, bool fHelp)
{
    kSignMessageHelp.Check(params, fHelp);
    // Asked before the address is looked at: with a locked wallet, even a malformed address is
    // answered with the request to unlock.
    NodeWallet().RequireUnlocked();
    const CEncodedAddress address(params[0].get_str());
    const std::string& strMessage = params[1].get_str();
    if (!address.IsValid())
        throw BuildRpcErrorObject(RPCErrorCode::WrongType, "Invalid address");
    CKeyID id;
    // An address can be valid and still stand for a script, which is no single key to sign with.
    if (!address.ToKeyID(id))
        throw BuildRpcErrorObject(RPCErrorCode::WrongType, "Address does not refer to key");
    std::string strSignature;
    const SignedMessageResult result = SignMessageText(NodeWallet().wallet, id, strMessage, strSignature);
    // A well-formed address of somebody else ends here. It has its own code because the input was
    // fine and the wallet is what lacks something.
    if (result == SignedMessageResult::NoPrivateKey)
        throw BuildRpcErrorObject(RPCErrorCode::WalletFailure, "Private key not available");
    if (result != SignedMessageResult::Good)
        throw BuildRpcErrorObject(RPCErrorCode::BadAddressOrKey, "Sign failed");
    return strSignature;
}

// All four need RPC_REQ_WALLET, since they use NodeWallet() without asking whether there is a
// wallet. Only getwalletinfo goes without RPC_OK_SAFE_MODE.
constexpr CRPCCommandEntry kWalletCommands[] = {
    {"wallet", "backupwallet", backupwallet, RPC_OK_SAFE_MODE | RPC_REQ_WALLET},
    {"wallet", "getwalletinfo", getwalletinfo, RPC_REQ_WALLET},
    {"wallet", "keypoolrefill", keypoolrefill, RPC_OK_SAFE_MODE | RPC_REQ_WALLET},
    {"wallet", "signmessage", signmessage, RPC_OK_SAFE_MODE | RPC_REQ_WALLET},
};

} // namespace

std::span<const CRPCCommandEntry> WalletCommands()
{
    // The span merely points at the array, which is static and so outlives whoever keeps the span.
    return kWalletCommands;
}
