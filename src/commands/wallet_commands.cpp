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

UniValue keypoolrefill(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() > 1)
        ThrowHelp("keypoolrefill ( newsize )\n"
                  "\nFills the keypool.\n" +
                  NodeWallet().GetPassphraseHelpNote() +
                  "\nArguments\n"
                  "1. newsize     (numeric, optional) The new keypool size. Default is that of -keypool.\n"
                  "\nExamples:\n");
    const int nSize = IntParam(params, 0, 0);
    if (nSize < 0)
        throw BuildRpcErrorObject(RPCErrorCode::BadParameter, "Invalid parameter, expected valid size.");
    NodeWallet().RequireUnlocked();
    CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    // In steps, after each of which the program can end: somebody may ask for millions.
    int nReached = 0;
    do {
        nReached += std::min(nSize - nReached, 1'000);
        wallet.keyPool.TopUpKeyPool(static_cast<uint32_t>(nReached));
    } while (nReached < nSize && !IsShutdownRequested());
    if (wallet.keyPool.GetKeyPoolSize() < static_cast<size_t>(nSize))
        throw BuildRpcErrorObject(RPCErrorCode::WalletFailure, "Error refreshing keypool.");
    return {};
}

UniValue getwalletinfo(const UniValue& params, bool fHelp)
{
    if (fHelp || !params.empty())
        ThrowHelp("getwalletinfo\n"
                  "\nReturns an object containing various wallet state info.\n"
                  "\nResult:\n"
                  "{\n"
                  "  \"walletversion\": xxxxx,     (numeric) the wallet version\n"
                  "  \"balance\": xxxxxxx,         (numeric) the total vrx balance of the wallet\n"
                  "  \"txcount\": xxxxxxx,         (numeric) the total number of transactions in the wallet\n"
                  "  \"keypoololdest\": xxxxxx,    (numeric) the timestamp (seconds since GMT epoch) of the oldest "
                  "pre-generated key in the key pool\n"
                  "  \"keypoolsize\": xxxx,        (numeric) how many new keys are pre-generated\n"
                  "  \"unlocked_until\": ttt,      (numeric) the timestamp in seconds since epoch (midnight Jan 1 1970 "
                  "GMT) that the wallet is unlocked for transfers, or 0 if the wallet is locked\n"
                  "}\n"
                  "\nExamples:\n");
    const CWallet& wallet = NodeWallet().wallet;
    wallet.cs_wallet.AssertHeld();
    const std::optional<CWalletSummary> summary = NodeWallet().GetSummary();
    UniValue object(UniValue::VOBJ);
    object.pushKV("walletversion", summary->nVersion);
    object.pushKV("balance", AmountToJsonValue(summary->nBalance));
    object.pushKV("txcount", uint64_t{wallet.ledger.GetTransactions().size()});
    object.pushKV("keypoololdest", summary->nOldestPoolKeyTime);
    object.pushKV("keypoolsize", uint64_t{summary->nPoolKeys});
    if (summary->nUnlockedUntil)
        object.pushKV("unlocked_until", *summary->nUnlockedUntil);
    return object;
}

UniValue backupwallet(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() != 1)
        ThrowHelp("backupwallet \"destination\"\n"
                  "\nSafely copies wallet.dat to destination, which can be a directory or a path with filename.\n"
                  "\nArguments:\n"
                  "1. \"destination\"   (string) The destination directory or file\n"
                  "\nExamples:\n",
                  "\"backup.dat\"");
    std::string strReason;
    if (!BackupWalletFile(NodeWallet().wallet, params[0].get_str(), strReason))
        throw BuildRpcErrorObject(RPCErrorCode::WalletFailure, "Error: Wallet backup failed! " + strReason);
    return {};
}

UniValue signmessage(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() != 2)
        ThrowHelp("signmessage \"vrxaddress\" \"message\"\n"
                  "\nSign a message with the private key of an address\n" +
                      NodeWallet().GetPassphraseHelpNote() +
                      "\nArguments:\n"
                      "1. \"vrxaddress\"  (string, required) The vrx address to use for the private key.\n"
                      "2. \"message\"         (string, required) The message to create a signature of.\n"
                      "\nResult:\n"
                      "\"signature\"          (string) The signature of the message encoded in base 64\n"
                      "\nExamples:\n",
                  "\"2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf\" \"my message\"",
                  "\"2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf\", \"my message\"");
    NodeWallet().RequireUnlocked();
    const CEncodedAddress address(params[0].get_str());
    const std::string& strMessage = params[1].get_str();
    if (!address.IsValid())
        throw BuildRpcErrorObject(RPCErrorCode::WrongType, "Invalid address");
    CKeyID id;
    if (!address.ToKeyID(id))
        throw BuildRpcErrorObject(RPCErrorCode::WrongType, "Address does not refer to key");
    std::string strSignature;
    const SignedMessageResult result = SignMessageText(NodeWallet().wallet, id, strMessage, strSignature);
    if (result == SignedMessageResult::NoPrivateKey)
        throw BuildRpcErrorObject(RPCErrorCode::WalletFailure, "Private key not available");
    if (result != SignedMessageResult::Good)
        throw BuildRpcErrorObject(RPCErrorCode::BadAddressOrKey, "Sign failed");
    return strSignature;
}

constexpr CRPCCommandEntry kWalletCommands[] = {
    {"wallet", "backupwallet", backupwallet, RPC_OK_SAFE_MODE | RPC_REQ_WALLET},
    {"wallet", "getwalletinfo", getwalletinfo, RPC_REQ_WALLET},
    {"wallet", "keypoolrefill", keypoolrefill, RPC_OK_SAFE_MODE | RPC_REQ_WALLET},
    {"wallet", "signmessage", signmessage, RPC_OK_SAFE_MODE | RPC_REQ_WALLET},
};

} // namespace

std::span<const CRPCCommandEntry> WalletCommands()
{
    return kWalletCommands;
}
