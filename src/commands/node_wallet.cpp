/*
 * Lets commands reach the wallet of the node and does for them what they need of it: payments,
 * summaries, labels, and opening it for a limited time. Unlock, ChangePassphrase, Lock and the
 * timer callback share cs_nWalletUnlockTime, so that the recorded end of the open period changes
 * together with the state of the wallet. That mutex is taken first, then cs_main, then cs_wallet.
 */
#include "commands/node_wallet.h"

#include "commands/context.h"
#include "foundation/assertion.h"
#include "foundation/clock.h"
#include "rpc/json_rpc.h"
#include "rpc/timers.h"
#include "validation/main_lock.h"
#include "wallet/address_book.h"
#include "wallet/key_pool.h"
#include "wallet/wallet.h"
#include "wallet/wallet_tx.h"

#include <univalue.h>

#include <algorithm>

CNodeWallet& NodeWallet()
{
    CNodeWallet* pWallet = Node().wallet.GetNodeWallet();
    ASSERT(pWallet != nullptr);
    return *pWallet;
}

CNodeWallet& RequireWallet()
{
    CNodeWallet* pWallet = Node().wallet.GetNodeWallet();
    if (pWallet == nullptr)
        throw BuildRpcErrorObject(RPCErrorCode::MethodNotFound, "Method not found (disabled)");
    return *pWallet;
}

std::string CommitPayment(CWallet& wallet, CWalletTx& wtx, CPoolKeyReservation& changeKey, bool fQuickTX)
{
    std::string strReason;
    if (!wallet.CommitTransaction(wtx, changeKey, strReason, fQuickTX))
        throw BuildRpcErrorObject(RPCErrorCode::WalletFailure,
                                  "Error: The transaction was rejected! " + strReason + ".");
    return wtx.GetHash().ToText();
}

UniValue CWalletHost::RunLocked(const std::function<UniValue()>& command) const
{
    return command();
}

UniValue CNodeWallet::RunLocked(const std::function<UniValue()>& command) const
{
    LOCK(wallet.cs_wallet);
    return command();
}

const CKeyStore* CNodeWallet::GetKeyStore() const
{
    return &wallet;
}

void CNodeWallet::SetReserveBalance(CAmount nAmount)
{
    LOCK(wallet.cs_wallet);
    wallet.settings.nReserveBalance = nAmount;
}

void CNodeWallet::RequireUnlocked() const
{
    LOCK(wallet.cs_wallet);
    // Open for staking only counts as locked here, since the callers want to do more than stake.
    if (wallet.IsLocked() || wallet.fWalletUnlockStakingOnly)
        throw BuildRpcErrorObject(RPCErrorCode::WalletLocked,
                                  "Error: Please enter the wallet passphrase with walletpassphrase first.");
}

std::string CNodeWallet::GetPassphraseHelpNote() const
{
    return wallet.IsEncrypted() ? "\nRequires wallet passphrase to be set with walletpassphrase call." : "";
}

std::optional<CWalletSummary> CNodeWallet::GetSummary() const
{
    LOCK(cs_main);
    LOCK(wallet.cs_wallet);
    CWalletSummary summary{wallet.GetVersion(), wallet.GetBalance(), wallet.keyPool.GetOldestPoolKeyTime(),
                           wallet.keyPool.GetKeyPoolSize(), std::nullopt};
    // Stays empty for a wallet without encryption, so that 0 can stand for an encrypted one that
    // is locked.
    if (wallet.IsEncrypted())
        summary.nUnlockedUntil = GetUnlockedUntil();
    return summary;
}

CAmount CNodeWallet::GetPayFeePerKB() const
{
    LOCK(wallet.cs_wallet);
    return wallet.settings.payTxFeeRate.FeeFor(1000);
}

std::optional<std::string> CNodeWallet::GetLabel(const CTxDestination& destination) const
{
    LOCK(wallet.cs_wallet);
    const auto entry = wallet.addressBook.GetEntries().find(destination);
    // An entry with an empty name gives an empty label, which is not the same as no entry.
    if (entry == wallet.addressBook.GetEntries().end())
        return std::nullopt;
    return entry->second.name;
}

CNodeWallet::UnlockResult CNodeWallet::Unlock(const SecureString& strPassphrase, bool fStakingOnly, int64_t nSeconds)
{
    LOCK(cs_nWalletUnlockTime);
    if (fStakingOnly && wallet.IsOpenForStakingOnly())
        return UnlockResult::AlreadyUnlocked;
    if (!wallet.UnlockWithPassphrase(strPassphrase, fStakingOnly))
        return UnlockResult::WrongPassphrase;
    // Both ends are cut so that the sum cannot overflow: 200,000,000 becomes 100,000,000, and the
    // lowest int64_t becomes -100,000,000. With 0 the recorded time is the present one, and no new
    // timer starts.
    nSeconds = std::min(nSeconds, MAX_UNLOCK_SECONDS);
    nWalletUnlockTime = GetTime() + std::max(nSeconds, -MAX_UNLOCK_SECONDS);
    // Each timer carries its own number. Opening for 60 seconds draws 1, then opening for 600
    // draws 2: if timer 1 still fires, it no longer equals nLastTimer and leaves the wallet open.
    // A call with 0 draws no number, so an earlier timer still counts.
    if (nSeconds > 0)
        ScheduleRpcTimer("lockwallet", [this, nTimer = ++nLastTimer] { RelockWallet(nTimer); }, nSeconds);
    return UnlockResult::Ok;
}

bool CNodeWallet::ChangePassphrase(const SecureString& strOld, const SecureString& strNew)
{
    // It opens the wallet again when it was open: the timer must not fire in between.
    LOCK(cs_nWalletUnlockTime);
    const bool fChanged = wallet.ChangePassphrase(strOld, strNew);
    if (wallet.IsLocked()) // a wrong old one has locked it
        nWalletUnlockTime = 0;
    return fChanged;
}

void CNodeWallet::Lock()
{
    LOCK(cs_nWalletUnlockTime);
    wallet.LockWallet();
    nWalletUnlockTime = 0;
}

// A timer that was about to fire when somebody unlocked the wallet anew does nothing.
void CNodeWallet::RelockWallet(uint64_t nTimer)
{
    // Held across the comparison and Lock, so that no new unlocking slips in between. Lock takes
    // it again, which a recursive mutex allows.
    LOCK(cs_nWalletUnlockTime);
    if (nTimer == nLastTimer)
        Lock();
}
