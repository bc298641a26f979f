#pragma once

#include "foundation/amount.h"
#include "foundation/ui_signals.h"
#include "validation/main_lock.h"
#include "validation/validation_interface.h"
#include "wallet/coin_control.h"
#include "wallet/multisend.h"
#include "wallet/wallet_keys.h"
#include "wallet/wallet_notifier.h"
#include "wallet/wallet_settings.h"

#include <atomic>
#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

class CAddressBook;
class CBlockIndex;
class CChainState;
class CKeyPool;
class CPoolKeyReservation;
class CWalletHistory;
class CWalletHooks;
class CWalletLedger;
class CWalletTx;

enum class WalletLoadResult
{
    Ok,
    Corrupt,
    NoncriticalError, // some records are lost, no keys
    TooNew,
    Fail,
    NeedRewrite, // done; the program must start again
};

// The keys and the money of a user: what is ours in the chain, payments, and the file that remembers all of it.
//
// Its parts take no lock: whoever asks them holds cs_wallet, and cs_main before it where the chain has a say. The
// functions here take both where they need them. Whatever a function promised with true is on the disk. A database
// handle is opened under cs_wallet only.
class CWallet : public CWalletKeys, public CValidationInterface
{
public:
    // The chain, the hooks and the environment outlive the wallet. Without an environment it lives in memory only.
    CWallet(CChainState& chainIn, CWalletHooks& hooksIn, CWalletDBEnvironment* pEnvironmentIn = nullptr,
            std::string strWalletFileIn = "");
    ~CWallet() override; // writes what blocks have brought, if that still waits

    CChainState& chain;
    CWalletHooks& hooks;
    CWalletSettings settings GUARDED_BY(cs_wallet);

private:
    struct CParts;
    const std::unique_ptr<CParts> parts;

public:
    CKeyPool& keyPool GUARDED_BY(cs_wallet);
    CAddressBook& addressBook GUARDED_BY(cs_wallet);
    CWalletLedger& ledger GUARDED_BY(cs_wallet);
    CWalletHistory& history GUARDED_BY(cs_wallet);

    WalletLoadResult LoadWallet(bool& fFirstRun);
    WalletLoadResult ZapTransactions(std::vector<CWalletTx>& vRemoved);
    // When each key was made, or first used as far as the chain tells.
    std::map<CKeyID, int64_t> GetKeyCreationTimes() const;

    // ---- What the chain tells

    // What a block has brought is not on the disk yet.
    bool AddToWallet(CWalletTx wtx);
    // Stores it if it concerns the wallet: also when a block has it and it spends what a transaction of the wallet was
    // to spend.
    bool AddToWalletIfMine(const CTransaction& tx, const CBlock* pblock, bool fUpdate) REQUIRES(cs_main, cs_wallet);
    bool EraseWalletTx(const uint256& txid);
    // Gives transactions that the chain has brought back what the user had written to them, and their place. As long as
    // many blocks come, a later one writes it down.
    bool RestoreNotes(const std::vector<CWalletTx>& vRemoved, bool fManyCome = false);

    // Before keys or scripts are added that the chain may know already: when the program ends before RescanFromBlock
    // has found what belongs to them, the next start does. False when that cannot be written down.
    bool ExpectRescan();
    // Reads the chain from this block on for transactions of the wallet. False when some may be missing: blocks that
    // cannot be read, or records that cannot be written. The next start then does it again.
    bool RescanFromBlock(const CBlockIndex* pindexStart, bool fUpdate);
    // Offers payments that are in no block to the pool, and tells peers of those that it takes anew.
    void ResubmitUnconfirmedToMempool();

    void BlocksImported() override { ResubmitUnconfirmedToMempool(); }
    void TransactionSynced(const CTransaction& tx, const CBlock* pblock) override;
    void BlockConnected(const CBlock& block) override;
    void TransactionLocked(const CTransaction& tx) override;
    void TransactionUpdated(const uint256& txid) override;
    void BestChainSet(const CBlockLocator& locator) override;
    void InventorySeen(const uint256& hash) override;
    void ResendWalletTransactions() override;
    // The next peer shall hear of all open payments at once, as the first one does: nobody else is there who has. From
    // any thread, without a lock.
    void ExpectNewPeers() { fPeersAreNew = true; }
    // Offers payments again; MultiSend and AutoCombineDust, where they are on. All this takes its time, so that it
    // comes after TipUpdated: peers have heard of the block.
    void BlockAccepted(int nHeight) override;

    // ---- Paying

    CAmount GetBalance() const;
    CAmount GetUnconfirmedBalance() const;

    using Recipients = std::vector<std::pair<CScript, CAmount>>;
    // Makes and signs a payment. False with the reason for the user. The change key stays reserved when change goes to
    // it: CommitTransaction keeps it.
    bool CreateTransaction(const Recipients& recipients, CWalletTx& wtxNew, CPoolKeyReservation& changeKey,
                           CAmount& nFee, std::string& strFailReason, const CPaymentOptions& options = {});
    // Sends it. False, with the reason for the user, when the memory pool refuses it or it cannot be written down: then
    // nobody has heard of it, and the wallet is as before. So it is when it throws.
    bool CommitTransaction(CWalletTx& wtxNew, CPoolKeyReservation& changeKey, std::string& strFailReason,
                           bool fInstantLock = false);

    // Outputs that must not be spent, until the program ends.
    void LockCoin(const COutPoint& out);
    // False, and it stays locked, while a masternode runs on it.
    bool UnlockCoin(const COutPoint& out);
    void UnlockAllCoins(); // but those

    // ---- By itself after each block

    // It is open, and the node has caught up with the chain.
    bool CanSendByItself() const REQUIRES(cs_main);
    CMultiSend multiSend{*this};
    void AutoCombineDust();
    // Holds at once. With false the file lacks it: after the next start it is as before.
    bool SetAutoCombine(bool fEnable, int64_t nThreshold);
    bool fAutoCombine GUARDED_BY(cs_wallet) = false;
    int64_t nCombineThreshold GUARDED_BY(cs_wallet) = 0; // whole coins

    // ---- Staking, for CWalletStaker

    // As SetAutoCombine.
    bool SetStakeSplitThreshold(uint64_t nThreshold);
    uint64_t nStakeSplitThreshold GUARDED_BY(cs_wallet) = 2000; // whole coins
    uint32_t nStakeHashDrift GUARDED_BY(cs_wallet) = 45;        // seconds
    uint32_t nStakeHashInterval GUARDED_BY(cs_wallet) = 22;
    int nStakeCandidateRefreshSeconds GUARDED_BY(cs_wallet) = 300;

    // ---- For user interfaces, without cs_wallet where it is not said

    bool SetAddressBookEntry(const CTxDestination& destination, const std::string& strName,
                             const std::string& strPurpose);
    bool DeleteAddressBookEntry(const CTxDestination& destination);

    Signal<void(CWallet*, const uint256& txid, ChangeType)> NotifyTransactionChanged; // with cs_wallet
    Signal<void(CWallet*, const CTxDestination&, const std::string& strLabel, bool fMine, const std::string& strPurpose,
                ChangeType)>
        NotifyAddressBookChanged;
    Signal<void(const std::string& strTitle, int nPercent)> ShowProgress;

private:
    friend class CWalletLoader; // from the file

    void CountMoneyAnew(const CScript* pOnlyPaidTo) override REQUIRES(cs_wallet);
    bool RenewKeyPool() override REQUIRES(cs_wallet);
    void DropLostPoolKeys() override REQUIRES(cs_wallet);
    void ForgetTransaction(const uint256& txid) REQUIRES(cs_wallet);

    int64_t nNextResendTime GUARDED_BY(cs_wallet) = 0;
    int64_t nLastResendTime GUARDED_BY(cs_wallet) = 0;
    std::atomic<bool> fPeersAreNew{true};
    CWalletNotifier notifier;
};
