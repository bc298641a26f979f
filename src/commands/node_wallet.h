#pragma once

#include "commands/wallet_host.h"
#include "foundation/locks.h"
#include "foundation/secure_memory.h"
#include "wallet/staking.h"

#include <atomic>
#include <cstdint>
#include <string>

class CPoolKeyReservation;
class CWallet;
class CWalletTx;

// The wallet of this node, as its commands use it: open for a while, then locked again by itself. The wallet outlives
// it, and the RPC timers have stopped before it ends.
class CNodeWallet : public CWalletHost
{
public:
    explicit CNodeWallet(CWallet& walletIn) : wallet(walletIn), staker(walletIn) {}

    CWallet& wallet;

    CNodeWallet* GetNodeWallet() override { return this; }
    UniValue RunLocked(const std::function<UniValue()>& command) const override;
    const CKeyStore* GetKeyStore() const override;
    CStakingWallet* GetStakingWallet() const override { return &staker; }
    CAmount GetReserveBalance() const override { return staker.GetReserveBalance(); }
    void SetReserveBalance(CAmount nAmount) override;
    void RequireUnlocked() const override;
    std::string GetPassphraseHelpNote() const override;
    std::optional<CWalletSummary> GetSummary() const override;
    CAmount GetPayFeePerKB() const override;
    std::optional<std::string> GetLabel(const CTxDestination& destination) const override;

    // ---- Passphrases, for an encrypted wallet. The caller holds neither cs_main nor cs_wallet.

    static constexpr int64_t MAX_UNLOCK_SECONDS = 100'000'000;

    enum class UnlockResult
    {
        Ok,
        WrongPassphrase,
        AlreadyUnlocked, // for staking only, as asked
    };
    // For so many seconds. Below 1 it stays open until an earlier call's time is up, or somebody locks it.
    UnlockResult Unlock(const SecureString& strPassphrase, bool fStakingOnly, int64_t nSeconds);
    bool ChangePassphrase(const SecureString& strOld, const SecureString& strNew);
    void Lock();

    // Seconds since 1970; 0 while it is locked.
    int64_t GetUnlockedUntil() const { return nWalletUnlockTime; }

private:
    void RelockWallet(uint64_t nTimer);

    mutable CWalletStaker staker;

    // One at a time opens or locks the wallet. Before cs_main.
    CRecursiveMutex cs_nWalletUnlockTime;
    std::atomic<int64_t> nWalletUnlockTime = 0;
    uint64_t nLastTimer GUARDED_BY(cs_nWalletUnlockTime) = 0; // the one that counts
};

// For commands that need a wallet.
CNodeWallet& NodeWallet();
// For commands that run without one too, and only sometimes need it. Throws the error object when there is none.
CNodeWallet& RequireWallet();

// Sends a payment that was made with this change key, and returns its id. Throws the error object when it cannot.
std::string CommitPayment(CWallet& wallet, CWalletTx& wtx, CPoolKeyReservation& changeKey, bool fQuickTX = false);
