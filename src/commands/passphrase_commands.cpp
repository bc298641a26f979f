/*
 * Checks the four passphrase commands and hands them to the wallet. Each one first settles whether
 * to show its help, then whether the encryption state of the wallet fits, and only then reads its
 * parameters, if it has some. Three of them go through CNodeWallet, which keeps the time of
 * relocking in step with the wallet; encryptwallet works on the wallet itself and then asks the
 * node to stop.
 */
#include "commands/groups.h"
#include "commands/help.h"
#include "commands/node_wallet.h"
#include "commands/wallet_params.h"
#include "foundation/format.h"
#include "foundation/shutdown.h"
#include "rpc/json_rpc.h"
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
    // c_str() ends the copy at the zero byte: "ab\0cd" gives "ab". Text that begins with one gives
    // an empty passphrase, which walletpassphrasechange and encryptwallet refuse.
    return SecureString(value.get_str().c_str());
}

// fEncrypted is the state that the command needs, so the message names the opposite:
// walletpassphrase passes true, and with a plain wallet the user reads "running with an
// unencrypted wallet".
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
    // With fCanRun false a wrong count is let through. The commands rely on RequireEncryption,
    // called right after, to throw before they read params[0], so those two calls must stay
    // together and in this order.
    return fHelp || (fCanRun && (params.size() < nMin || params.size() > nMax));
}

const CCommandHelp kWalletPassphraseHelp{
    .usage = R"(walletpassphrase "passphrase" timeout ( stakingonly ))",
    .purpose = "Opens an encrypted wallet for some time. Until it locks itself again, every program that can ask this "
               "node can pay with it, unless you open it for staking only.",
    .fTakesSecrets = true,
    .arguments =
        {{"passphrase", "string, required"},
         {"timeout", "numeric, required",
          "seconds; 0 leaves it open until walletlock or the end of the node, unless an earlier timeout still runs"},
         {"stakingonly", "boolean, optional, default=false",
          "true lets your coins stake, but nobody pay, sign or see keys; what the coins earn can still be given "
          "away (multisend)"}},
    .examples = {{R"("a long passphrase", 60)", "To pay within a minute"},
                 {R"("a long passphrase", 0, true)", "To stake"}},
};

UniValue walletpassphrase(const UniValue& params, bool fHelp)
{
    if (WantsHelp(fHelp, params, 2, 3, NodeWallet().wallet.IsEncrypted()))
        kWalletPassphraseHelp.Throw();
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
    // The case above needs no break, as ThrowWrongPassphrase never returns. This one comes only
    // when staking alone was asked for and is already allowed; the time limit then stays as it
    // was.
    case CNodeWallet::UnlockResult::AlreadyUnlocked:
        throw BuildRpcErrorObject(RPCErrorCode::AlreadyUnlocked, "Error: Wallet is already unlocked.");
    }
    CWallet& wallet = NodeWallet().wallet;
    // The pool is topped up while the wallet is open. No lock of the node is held around this
    // command, so it takes cs_wallet itself, and only after Unlock, whose caller must not hold it.
    LOCK(wallet.cs_wallet);
    wallet.keyPool.TopUpKeyPool();
    return {};
}

const CCommandHelp kWalletPassphraseChangeHelp{
    .usage = R"(walletpassphrasechange "oldpassphrase" "newpassphrase")",
    .purpose =
        "Gives your wallet another passphrase. Nobody can bring back a lost one, nor the coins behind it. Earlier "
        "backups still open with the old one.",
    .fTakesSecrets = true,
    .arguments = {{"oldpassphrase", "string, required"}, {"newpassphrase", "string, required"}},
    .examples = {{R"("a long passphrase", "a longer passphrase")"}},
};

UniValue walletpassphrasechange(const UniValue& params, bool fHelp)
{
    if (WantsHelp(fHelp, params, 2, 2, NodeWallet().wallet.IsEncrypted()))
        kWalletPassphraseChangeHelp.Throw();
    RequireEncryption(true, "walletpassphrasechange");
    const SecureString strOld = PassphraseFromJsonValue(params[0]);
    const SecureString strNew = PassphraseFromJsonValue(params[1]);
    // Tested after the cut at a zero byte, so that the new passphrase cannot end up empty.
    if (strOld.empty() || strNew.empty())
        throw std::runtime_error("walletpassphrasechange <oldpassphrase> <newpassphrase>\n"
                                 "Changes the wallet passphrase from <oldpassphrase> to <newpassphrase>.");
    // A wrong old passphrase also locks a wallet that was open and sets its unlock time to 0, so
    // the user has to open it again to pay or stake.
    if (!NodeWallet().ChangePassphrase(strOld, strNew))
        ThrowWrongPassphrase();
    return {};
}

const CCommandHelp kWalletLockHelp{
    .usage = "walletlock",
    .purpose = "Locks an encrypted wallet at once. Its coins stop staking, too, until walletpassphrase opens it again.",
};

UniValue walletlock(const UniValue& params, bool fHelp)
{
    if (WantsHelp(fHelp, params, 0, 0, NodeWallet().wallet.IsEncrypted()))
        kWalletLockHelp.Throw();
    RequireEncryption(true, "walletlock");
    // Goes through CNodeWallet instead of calling LockWallet directly, so that the unlock time is
    // cleared too. It waits for an Unlock or ChangePassphrase that is still running. A wallet that
    // is already locked is not refused.
    NodeWallet().Lock();
    return {};
}

const CCommandHelp kEncryptWalletHelp{
    .usage = R"(encryptwallet "passphrase")",
    .purpose =
        "Protects your wallet with a passphrase, and stops the node. Nobody can bring back a lost passphrase, nor "
        "the coins behind it."
        "\nStart the node again, and make a new backup. Then delete the older ones, and those that the node has "
        "made in the folder \"backups\" beside the wallet: whoever has them needs no passphrase."
        "\nFrom then on, walletpassphrase opens the wallet for payments and for staking. To receive, it can stay "
        "locked.",
    .fTakesSecrets = true,
    .arguments = {{"passphrase", "string, required"}},
    .result = {{.kind = "string", .text = "what to do next"}},
    .examples = {{R"("a long passphrase")"}},
};

UniValue encryptwallet(const UniValue& params, bool fHelp)
{
    // The reverse of the other three commands: this one can run only while the wallet has no
    // encryption.
    if (WantsHelp(fHelp, params, 1, 1, !NodeWallet().wallet.IsEncrypted()))
        kEncryptWalletHelp.Throw();
    RequireEncryption(false, "encryptwallet");
    const SecureString strPassphrase = PassphraseFromJsonValue(params[0]);
    if (strPassphrase.empty())
        throw std::runtime_error("encryptwallet <passphrase>\nEncrypts the wallet with <passphrase>.");
    if (!NodeWallet().wallet.EncryptWallet(strPassphrase))
        throw BuildRpcErrorObject(RPCErrorCode::EncryptionFailed, "Error: Failed to encrypt the wallet.");
    // Reached only after success: a failed encryption has thrown above, and the node is not asked
    // to stop. The text below is still returned as the result.
    RequestShutdown();
    return "wallet encrypted; varnex server stopping, restart to run with encrypted wallet. The keypool has been "
           "flushed, you need to make a new backup.";
}

// The commands call NodeWallet(), which asserts that there is a wallet, hence RPC_REQ_WALLET.
// RPC_THREAD_SAFE is needed because Unlock, ChangePassphrase and Lock want a caller that holds
// neither cs_main nor cs_wallet.
constexpr unsigned kFlags = RPC_OK_SAFE_MODE | RPC_THREAD_SAFE | RPC_REQ_WALLET;

constexpr CRPCCommandEntry kPassphraseCommands[] = {
    {"wallet", "encryptwallet", encryptwallet, kFlags},
    // At once, whatever else the wallet is doing.
    {"wallet", "walletlock", walletlock, kFlags},
    {"wallet", "walletpassphrase", walletpassphrase, kFlags},
    {"wallet", "walletpassphrasechange", walletpassphrasechange, kFlags},
};

} // namespace

// The span points into a static array, so it stays valid for the whole run.
std::span<const CRPCCommandEntry> PassphraseCommands()
{
    return kPassphraseCommands;
}
