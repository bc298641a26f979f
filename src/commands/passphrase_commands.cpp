#include "commands/groups.h"
#include "commands/help.h"
#include "commands/node_wallet.h"
#include "commands/wallet_params.h"
#include "foundation/format.h"
#include "foundation/shutdown.h"
#include "rpc/json_rpc.h"
#include "rpc/parameters.h"
#include "wallet/key_pool.h"
#include "wallet/wallet.h"

#include <univalue.h>

#include <stdexcept>

// The commands that protect the keys of the wallet. Deriving a key from a passphrase takes a while, so they run without
// the locks of the node, and take them when they need them.

namespace {

// Up to the first zero byte, as it always was: such a passphrase opens old wallets too.
SecureString PassphraseFromJsonValue(const UniValue& value)
{
    return SecureString(value.get_str().c_str());
}

void RequireEncryption(bool fEncrypted, const std::string& strMethod)
{
    if (NodeWallet().wallet.IsEncrypted() != fEncrypted)
        throw BuildRpcErrorObject(RPCErrorCode::WrongEncryptionState,
                                  FormatString("Error: running with an %s wallet, but %s was called.",
                                               fEncrypted ? "unencrypted" : "encrypted", strMethod));
}

[[noreturn]] void ThrowWrongPassphrase()
{
    throw BuildRpcErrorObject(RPCErrorCode::WrongPassphrase, "Error: The wallet passphrase entered was incorrect.");
}

// Whether these parameters ask for the help. A command that the wallet cannot run now says so, whatever they are.
bool WantsHelp(bool fHelp, const UniValue& params, size_t nMin, size_t nMax, bool fCanRun)
{
    return fHelp || (fCanRun && (params.size() < nMin || params.size() > nMax));
}

UniValue walletpassphrase(const UniValue& params, bool fHelp)
{
    if (WantsHelp(fHelp, params, 2, 3, NodeWallet().wallet.IsEncrypted()))
        ThrowHelp(
            "walletpassphrase \"passphrase\" timeout ( stakingonly )\n"
            "\nStores the wallet decryption key in memory for 'timeout' seconds.\n"
            "This is needed prior to performing transactions related to private keys such as sending VRXs\n"
            "\nArguments:\n"
            "1. \"passphrase\"     (string, required) The wallet passphrase\n"
            "2. timeout            (numeric, required) The time to keep the decryption key in seconds. 0 keeps it "
            "until walletlock is called.\n"
            "3. stakingonly        (boolean, optional, default=false) If is true sending functions are disabled.\n"
            "\nNote:\n"
            "Issuing the walletpassphrase command while the wallet is already unlocked will set a new unlock\n"
            "time that overrides the old one. A timeout of \"0\" unlocks until the wallet is closed.\n" +
                SecretsHelpNote() + "\nExamples:\n",
            "\"my pass phrase\" 60", "\"my pass phrase\", 60");
    RequireEncryption(true, "walletpassphrase");
    // All of them first: after a wrong one the wallet stays as it was.
    const SecureString strPassphrase = PassphraseFromJsonValue(params[0]);
    const int64_t nSeconds = params[1].get_int64();
    const bool fStakingOnly = FlagParam(params, 2, false);

    switch (NodeWallet().Unlock(strPassphrase, fStakingOnly, nSeconds)) {
    case CNodeWallet::UnlockResult::Ok:
        break;
    case CNodeWallet::UnlockResult::WrongPassphrase:
        ThrowWrongPassphrase();
    case CNodeWallet::UnlockResult::AlreadyUnlocked:
        throw BuildRpcErrorObject(RPCErrorCode::AlreadyUnlocked, "Error: Wallet is already unlocked.");
    }
    CWallet& wallet = NodeWallet().wallet;
    LOCK(wallet.cs_wallet);
    wallet.keyPool.TopUpKeyPool();
    return {};
}

UniValue walletpassphrasechange(const UniValue& params, bool fHelp)
{
    if (WantsHelp(fHelp, params, 2, 2, NodeWallet().wallet.IsEncrypted()))
        ThrowHelp("walletpassphrasechange \"oldpassphrase\" \"newpassphrase\"\n"
                  "\nChanges the wallet passphrase from 'oldpassphrase' to 'newpassphrase'.\n"
                  "Backups from before still open with the old one, and only with that.\n"
                  "\nArguments:\n"
                  "1. \"oldpassphrase\"      (string) The current passphrase\n"
                  "2. \"newpassphrase\"      (string) The new passphrase\n" +
                      SecretsHelpNote() + "\nExamples:\n",
                  "\"old one\" \"new one\"", "\"old one\", \"new one\"");
    RequireEncryption(true, "walletpassphrasechange");
    const SecureString strOld = PassphraseFromJsonValue(params[0]);
    const SecureString strNew = PassphraseFromJsonValue(params[1]);
    if (strOld.empty() || strNew.empty())
        throw std::runtime_error("walletpassphrasechange <oldpassphrase> <newpassphrase>\n"
                                 "Changes the wallet passphrase from <oldpassphrase> to <newpassphrase>.");
    if (!NodeWallet().ChangePassphrase(strOld, strNew))
        ThrowWrongPassphrase();
    return {};
}

UniValue walletlock(const UniValue& params, bool fHelp)
{
    if (WantsHelp(fHelp, params, 0, 0, NodeWallet().wallet.IsEncrypted()))
        ThrowHelp("walletlock\n"
                  "\nRemoves the wallet encryption key from memory, locking the wallet.\n"
                  "After calling this method, you will need to call walletpassphrase again\n"
                  "before being able to call any methods which require the wallet to be unlocked.\n"
                  "\nExamples:\n"
                  "\nSet the passphrase for 2 minutes to perform a transaction\n" +
                  FormatCliHelpExample("walletpassphrase", "\"my pass phrase\" 120") +
                  "\nClear the passphrase since we are done before 2 minutes is up\n");
    RequireEncryption(true, "walletlock");
    NodeWallet().Lock();
    return {};
}

UniValue encryptwallet(const UniValue& params, bool fHelp)
{
    if (WantsHelp(fHelp, params, 1, 1, !NodeWallet().wallet.IsEncrypted()))
        ThrowHelp("encryptwallet \"passphrase\"\n"
                  "\nEncrypts the wallet with 'passphrase'. This is for first time encryption.\n"
                  "After this, any calls that interact with private keys such as sending or signing\n"
                  "will require the passphrase to be set prior the making these calls.\n"
                  "Use the walletpassphrase call for this, and then walletlock call.\n"
                  "If the wallet is already encrypted, use the walletpassphrasechange call.\n"
                  "Note that this will shutdown the server.\n"
                  "Backups from before still hold the keys in the clear, also those in the folder \"backups\".\n"
                  "\nArguments:\n"
                  "1. \"passphrase\"    (string) The pass phrase to encrypt the wallet with. It must be at least 1 "
                  "character, but should be long.\n" +
                      SecretsHelpNote() + "\nExamples:\n",
                  "\"my pass phrase\"");
    RequireEncryption(false, "encryptwallet");
    const SecureString strPassphrase = PassphraseFromJsonValue(params[0]);
    if (strPassphrase.empty())
        throw std::runtime_error("encryptwallet <passphrase>\nEncrypts the wallet with <passphrase>.");
    if (!NodeWallet().wallet.EncryptWallet(strPassphrase))
        throw BuildRpcErrorObject(RPCErrorCode::EncryptionFailed, "Error: Failed to encrypt the wallet.");
    RequestShutdown();
    return "wallet encrypted; varnex server stopping, restart to run with encrypted wallet. The keypool has been "
           "flushed, you need to make a new backup.";
}

constexpr unsigned kFlags = RPC_OK_SAFE_MODE | RPC_THREAD_SAFE | RPC_REQ_WALLET;

constexpr CRPCCommandEntry kPassphraseCommands[] = {
    {"wallet", "encryptwallet", encryptwallet, kFlags},
    // At once, whatever else the wallet is doing.
    {"wallet", "walletlock", walletlock, kFlags},
    {"wallet", "walletpassphrase", walletpassphrase, kFlags},
    {"wallet", "walletpassphrasechange", walletpassphrasechange, kFlags},
};

} // namespace

std::span<const CRPCCommandEntry> PassphraseCommands()
{
    return kPassphraseCommands;
}
