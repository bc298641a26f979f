#pragma once

#include "foundation/amount.h"
#include "script/destination.h"

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>

class CKeyStore;
class CNodeWallet;
class CStakingWallet;
class UniValue;

// What `getinfo` tells of a wallet.
struct CWalletSummary
{
    int nVersion;
    CAmount nBalance;
    int64_t nOldestPoolKeyTime; // seconds since 1970
    size_t nPoolKeys;
    std::optional<int64_t> nUnlockedUntil; // of an encrypted one; 0 while it is locked
};

// What a wallet adds to the node's own commands. These defaults are a node without one. Commands call with cs_main and
// cs_wallet held, except where said.
class CWalletHost
{
public:
    virtual ~CWalletHost() = default;

    // For the commands of the wallet itself. Null without a wallet.
    virtual CNodeWallet* GetNodeWallet() { return nullptr; }
    // Runs a command under cs_wallet. The caller holds cs_main.
    virtual UniValue RunLocked(const std::function<UniValue()>& command) const;

    // Its keys and scripts, which have a lock of their own. Null without a wallet.
    virtual const CKeyStore* GetKeyStore() const { return nullptr; }
    // For mining, without locks. Null without a wallet.
    virtual CStakingWallet* GetStakingWallet() const { return nullptr; }
    // What must not be staked. Without locks; remembered also without a wallet.
    virtual CAmount GetReserveBalance() const { return nReserveBalance; }
    virtual void SetReserveBalance(CAmount nAmount) { nReserveBalance = nAmount; }

    // Throws the error object that asks for the passphrase while the wallet cannot sign.
    virtual void RequireUnlocked() const {}
    // For help texts: that an encrypted wallet has to be unlocked first. "" for others.
    virtual std::string GetPassphraseHelpNote() const { return ""; }

    virtual std::optional<CWalletSummary> GetSummary() const { return std::nullopt; }
    // What the user pays for 1000 bytes, 0 when the node decides.
    virtual CAmount GetPayFeePerKB() const { return 0; }
    // What the user calls the address. None when it is not in the address book.
    virtual std::optional<std::string> GetLabel(const CTxDestination& /*destination*/) const { return std::nullopt; }

private:
    std::atomic<CAmount> nReserveBalance = 0;
};
