#pragma once

#include "foundation/amount.h"
#include "foundation/secure_memory.h"
#include "foundation/ui_signals.h"
#include "validation/validation_interface.h"
#include "wallet/balances.h"
#include "wallet/coin_control.h"
#include "wallet/crypto_keystore.h"
#include "wallet/hash_filter.h"
#include "wallet/multisend.h"
#include "wallet/wallet_hooks.h"
#include "wallet/wallet_notifier.h"
#include "wallet/wallet_records.h"
#include "wallet/wallet_settings.h"
#include "wallet/wallet_tx.h"
#include "wallet/wallet_tx_map.h"
#include "wallet/wallet_tx_selection.h"

#include <boost/signals2/signal.hpp>

#include <atomic>
#include <cstdint>
#include <exception>
#include <functional>
#include <list>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

class CBlockIndex;
class CChainState;
class CWalletDB;
class CWalletDBEnvironment;

// An output that could be spent. It points into the wallet: for who holds cs_wallet.
struct COutput
{
    const CWalletTx* tx;
    int i;
    int nDepth; // without instant locks
    bool fSpendable;

    COutPoint GetOutPoint() const { return {tx->GetHash(), static_cast<uint32_t>(i)}; }
    CAmount GetValue() const { return tx->vout[static_cast<size_t>(i)].nValue; }
    std::string ToText() const;
};

// What the user calls a destination. Labels are the names of accounts too.
struct CAddressBookEntry
{
    std::string name;
    std::string purpose; // "receive", "send" or as the caller says
    std::map<std::string, std::string> mapData;
};

// How much older than their stated time keys may be, in seconds. Where the time zone is set wrong, clocks are hours
// ahead.
inline constexpr int64_t KEY_TIME_MARGIN = 86'400;

enum class WalletLoadResult
{
    Ok,
    Corrupt,
    NoncriticalError, // some records are lost, no keys
    TooNew,
    Fail,
    NeedRewrite, // done; the program must start again
};

// A key on loan from the key pool. It goes back unless it is kept.
class CPoolKeyReservation
{
public:
    explicit CPoolKeyReservation(CWallet& walletIn) : wallet(walletIn) {}
    ~CPoolKeyReservation() { Return(); }
    CPoolKeyReservation(const CPoolKeyReservation&) = delete;
    CPoolKeyReservation& operator=(const CPoolKeyReservation&) = delete;

    // The same key at every call. False when the pool is empty and no key can be made.
    bool Reserve(CPubKey& pubkey);
    // False when that cannot be written down: the key must not be used then.
    bool Keep();
    void Return();

private:
    CWallet& wallet;
    int64_t nIndex = -1;
    CPoolKeyRecord record;
};

// The keys and the money of a user: what is ours in the chain, payments, and the file that remembers all of it.
//
// cs_wallet guards everything that is not said to be otherwise, and comes after cs_main, which most questions need too.
// Functions take both where they need them, except where the caller is said to hold them. Whatever a function promised
// with true is on the disk. A database handle is opened under cs_wallet only.
class CWallet : public CCryptoKeyStore, public CValidationInterface
{
public:
    // The chain, the hooks and the environment outlive the wallet. Without an environment it lives in memory only.
    CWallet(CChainState& chainIn, CWalletHooks& hooksIn, CWalletDBEnvironment* pEnvironmentIn = nullptr,
            std::string strWalletFileIn = "");
    ~CWallet() override; // writes what blocks have brought, if that still waits

    CChainState& chain;
    CWalletHooks& hooks;
    CWalletDBEnvironment* const pEnvironment;
    const std::string strWalletFile;
    bool IsFileBacked() const { return pEnvironment != nullptr; }

    mutable CRecursiveMutex cs_wallet;
    CWalletSettings settings;

    // ---- The file

    WalletLoadResult LoadWallet(bool& fFirstRun);
    // Keys that the file once had, as other records tell.
    size_t GetMissingKeyCount() const { return nMissingKeys; }
    WalletLoadResult ZapTransactions(std::vector<CWalletTx>& vRemoved);
    int GetVersion() const;
    bool SetMinVersion(int nVersion, CWalletDB* pdb = nullptr, bool fExplicit = false);
    bool SetMaxVersion(int nVersion);

    // ---- Keys

    // Every handle on the file that closes takes its time. As long as this lives, all changes of the wallet share one:
    // what they promise holds once it has closed well. The caller holds cs_wallet.
    class CSharedHandle
    {
    public:
        explicit CSharedHandle(CWallet& walletIn);
        ~CSharedHandle() { Close(); }
        CSharedHandle(const CSharedHandle&) = delete;
        CSharedHandle& operator=(const CSharedHandle&) = delete;

        // False when a power cut could still undo some of the changes. One within another leaves that to the outer one.
        bool Close();

    private:
        CWallet& wallet;
        bool fOwner = false;
    };

    CPubKey GenerateNewKey(); // throws std::runtime_error when it cannot be stored
    // Before a key is added: when it was made.
    void NoteKeyTime(const CKeyID& id, const CKeyCreationInfo& info);
    bool AddKeyWithPubKey(const CKey& key, const CPubKey& pubkey) override;
    bool AddCryptedKey(const CPubKey& pubkey, const std::vector<unsigned char>& vchCryptedSecret) override;
    bool AddCScript(const CScript& script) override;
    bool AddWatchScript(const CScript& script) override;
    bool RemoveWatchScript(const CScript& script) override;
    bool AddMultiSigScript(const CScript& script) override;
    bool RemoveMultiSigScript(const CScript& script) override;
    bool SetDefaultKey(const CPubKey& pubkey);
    // When each key was made, or first used as far as the chain tells.
    std::map<CKeyID, int64_t> GetKeyCreationTimes() const;

    // The key pool: keys made in advance, so that a backup covers what will be used later.
    bool TopUpKeyPool(uint32_t nSize = 0); // 0 is "-keypool"
    bool NewKeyPool();
    bool DrawKeyFromPool(CPubKey& pubkey);
    int64_t GetOldestPoolKeyTime() const;
    size_t GetKeyPoolSize() const;
    std::set<CKeyID> GetAllReserveKeyHashes() const;

    // ---- Passphrases

    bool EncryptWallet(const SecureString& strPassphrase);
    bool UnlockWithPassphrase(const SecureString& strPassphrase, bool fStakingOnly = false);
    // Throws std::runtime_error when nobody can tell which of them will open the wallet after the next start.
    bool ChangePassphrase(const SecureString& strOld, const SecureString& strNew);
    void LockWallet();
    bool fWalletUnlockStakingOnly = false; // neither sending nor showing keys
    bool IsOpenForStakingOnly() const;

    // ---- Transactions

    CWalletTxMap mapWallet;
    // The history: transactions and moves between accounts by their position. One of the pointers is set.
    std::multimap<int64_t, std::pair<CWalletTx*, CAccountingRecord*>> mapOrderedItems;

    // What a block has brought is not on the disk yet: WriteGathered.
    bool AddToWallet(CWalletTx wtx);
    void LoadTransaction(CWalletTx wtx); // from the file; LoadWallet puts the history in order
    // Stores it if it concerns the wallet: also when a block has it and it spends what a transaction of the wallet was
    // to spend. The caller holds cs_main and cs_wallet.
    bool AddToWalletIfMine(const CTransaction& tx, const CBlock* pblock, bool fUpdate);
    bool EraseWalletTx(const uint256& txid);
    const CWalletTx* GetWalletTx(const uint256& txid) const; // null when unknown
    // Whether a transaction in the chain or the pool spends it. The caller holds cs_main and cs_wallet.
    bool IsSpent(const uint256& txid, uint32_t n) const;
    std::set<uint256> GetConflictingTxids(const uint256& txid) const;
    int64_t NextOrderPosition(CWalletDB* pdb = nullptr);
    // After keys are added that the chain may know: it tells anew what belongs to the wallet. Scripts do it themselves.
    void InvalidateAllTxCaches();
    // Gives transactions that the chain has brought back what the user had written to them, and their place.
    bool RestoreNotes(const std::vector<CWalletTx>& vRemoved);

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

    // ---- Whose money, and how much

    // Whether it gives the wallet something, or takes something from it. The wallet also keeps what has taken the coins
    // of a payment to it. The caller holds cs_wallet.
    bool IsRelevant(const CTransaction& tx) const;
    OwnershipType GetInputOwnership(const CTxIn& txin) const;
    CAmount GetDebit(const CTxIn& txin, OwnershipFilter filter) const;
    CAmount GetCredit(const CTxOut& txout, OwnershipFilter filter) const;
    CAmount GetDebit(const CTransaction& tx, OwnershipFilter filter) const;
    CAmount GetCredit(const CTransaction& tx, OwnershipFilter filter) const;
    CAmount GetChange(const CTransaction& tx) const;
    bool IsChange(const CTxOut& txout) const;

    CAmount GetBalance() const;
    CAmount GetUnconfirmedBalance() const;
    CAmount GetImmatureBalance() const;
    CWalletBalances GetBalances() const; // all at once

    // Outputs that must not be spent, until the program ends. The caller holds cs_wallet.
    void LockCoin(const COutPoint& out);
    // False, and it stays locked, while a masternode runs on it.
    bool UnlockCoin(const COutPoint& out);
    void UnlockAllCoins(); // but those
    bool IsLockedCoin(const COutPoint& out) const { return setLockedOutputs.contains(out); }
    const std::set<COutPoint>& ListLockedCoins() const { return setLockedOutputs; }

    // ---- Paying

    // The caller holds cs_main and cs_wallet as long as it uses the result.
    std::vector<COutput> ListAvailableOutputs(const COutputFilter& filter = {}) const;
    // By id, what is in no block of the active chain. The caller holds cs_main and cs_wallet.
    const std::map<uint256, const CWalletTx*>& GetOpenTransactions() const;
    // What everybody must leave alone: the coins of payments that are still open, whether the pool has them or not, and
    // the one that is being staked. The caller holds cs_main and cs_wallet.
    std::set<COutPoint> ListHeldCoins() const;
    // Those that a payment may spend now.
    std::map<CTxDestination, std::vector<COutput>> ListAvailableOutputsByAddress(bool fOnlyConfirmed,
                                                                                 CAmount nMaxValue) const;

    using Recipients = std::vector<std::pair<CScript, CAmount>>;
    // Makes and signs a payment. False with the reason for the user. The change key stays reserved when change goes to
    // it: CommitTransaction keeps it.
    bool CreateTransaction(const Recipients& recipients, CWalletTx& wtxNew, CPoolKeyReservation& changeKey,
                           CAmount& nFee, std::string& strFailReason, const CPaymentOptions& options = {});
    // Sends it. False, with the reason for the user, when the memory pool refuses it or it cannot be written down: then
    // nobody has heard of it, and the wallet is as before. So it is when it throws.
    bool CommitTransaction(CWalletTx& wtxNew, CPoolKeyReservation& changeKey, std::string& strFailReason,
                           bool fInstantLock = false);

    // ---- Accounts and addresses

    std::map<CTxDestination, CAddressBookEntry> mapAddressBook;
    std::list<CAccountingRecord> listAccountingRecords;

    bool SetAddressBookEntry(const CTxDestination& destination, const std::string& strName,
                             const std::string& strPurpose);
    bool DeleteAddressBookEntry(const CTxDestination& destination);
    bool AddDestinationValue(const CTxDestination& destination, const std::string& strKey, const std::string& strValue);
    bool EraseDestinationValue(const CTxDestination& destination, const std::string& strKey);
    bool GetDestinationValue(const CTxDestination& destination, const std::string& strKey, std::string* pValue) const;
    std::set<CTxDestination> GetAccountDestinations(const std::string& strAccount) const;
    // Where the account receives; not valid when it has no such key yet. Throws std::runtime_error when the file cannot
    // be read.
    CPubKey GetAccountKey(const std::string& strAccount) const;
    bool SetAccountKey(const std::string& strAccount, const CPubKey& pubkey);
    std::map<CTxDestination, CAmount> GetBalancesByAddress() const;
    std::set<std::set<CTxDestination>> GroupAddressesByOwnership() const;
    // Moves money between accounts: both sides, or with false none.
    bool RecordMove(CAccountingRecord debit, CAccountingRecord credit);

    // ---- By itself after each block

    void AutoCombineDust();
    CMultiSend multiSend{*this};

    // Holds at once. With false the file lacks it: after the next start it is as before.
    bool SetAutoCombine(bool fEnable, int64_t nThreshold);
    bool fAutoCombine = false;
    int64_t nCombineThreshold = 0; // whole coins

    // ---- Staking, for CWalletStaker

    // As SetAutoCombine.
    bool SetStakeSplitThreshold(uint64_t nThreshold);
    uint64_t nStakeSplitThreshold = 2000; // whole coins
    uint32_t nStakeHashDrift = 45;        // seconds
    uint32_t nStakeHashInterval = 22;
    int nStakeCandidateRefreshSeconds = 300;

    // ---- For user interfaces, without cs_wallet where it is not said

    template<typename Signature>
    using Signal = boost::signals2::signal<Signature>;
    Signal<void(CWallet*, const uint256& txid, ChangeType)> NotifyTransactionChanged; // with cs_wallet
    Signal<void(CWallet*, const CTxDestination&, const std::string& strLabel, bool fMine, const std::string& strPurpose,
                ChangeType)>
        NotifyAddressBookChanged;
    Signal<void(const std::string& strTitle, int nPercent)> ShowProgress;
    Signal<void(bool fHas)> WatchOnlyChanged;
    Signal<void(bool fHas)> MultiSigChanged;

private:
    friend class CWalletLoader; // from the file
    friend class CWalletTx;
    friend class CMultiSend;
    friend class CPoolKeyReservation;
    friend class CWalletStaker;

    // Changes the file, with whatever handle is open. True without a file.
    bool WriteRecord(const std::function<bool(CWalletDB&)>& write) const;
    // The same for several records: all of them, or with false none.
    bool WriteTogether(const std::function<bool(CWalletDB&)>& write) const;

    int64_t ReserveKeyFromKeyPool(CPoolKeyRecord& record); // -1 for none
    bool KeepPoolKey(int64_t nIndex, const CPoolKeyRecord& record);
    void DropLostPoolKeys();
    // Takes keys that the transaction pays out of the pool, with all before them.
    void DropPaidPoolKeys(const CTransaction& tx);
    void DropPoolKeys(const std::vector<int64_t>& indices);
    // Nothing that pays to it can be spent.
    bool NeedsDamagedKey(const CScript& script) const;
    void ReturnPoolKey(int64_t nIndex, const CPoolKeyRecord& record);

    bool OpenMasterKey(const SecureString& strPassphrase, uint32_t& nId, SecureBytes& masterKey) const;
    bool WriteEncrypted(uint32_t nId, const CMasterKey& record, const EncryptedKeys& keys);
    // Into a new file, which holds nothing that was erased.
    bool RewriteFile();

    // In memory alone, as if it were new, or had never been.
    CWalletTx& InsertTransaction(CWalletTx wtx);
    void ForgetTransaction(const uint256& txid);
    // Takes over what the other one knows better. False when there is nothing.
    static bool MergeTransaction(CWalletTx& stored, const CWalletTx& wtx);
    void AddToSpends(const CWalletTx& wtx);
    // What the transaction spends may be spent now, or no longer.
    void UnsettleInputs(const CWalletTx& wtx);
    void TakeNotesOfOtherVersion(CWalletTx& wtx) const;
    uint32_t ComputeSmartTime(const CWalletTx& wtx) const;
    void FreezeBestBlock();
    // Does so when an exception ends what it watches over: the node goes on with the next block.
    class CFailureWatch
    {
    public:
        explicit CFailureWatch(CWallet& walletIn) : wallet(walletIn) {}
        ~CFailureWatch();
        CFailureWatch(const CFailureWatch&) = delete;
        CFailureWatch& operator=(const CFailureWatch&) = delete;

    private:
        CWallet& wallet;
        const int nBefore = std::uncaught_exceptions();
    };
    // Writes what blocks have brought. With false all of it waits on.
    bool WriteGathered();
    // After what was gathered: whatever lies before that block is in the file then.
    bool WriteBestBlock(const CBlockLocator& locator);
    int GetRelayRequestCount(const uint256& hash) const;
    void CountRelayRequests(const uint256& hash);

    bool IsRivalOfOurs(const CTransaction& tx) const;
    bool IsContradicted(const CWalletTx& wtx) const;

    const CTxOut* FindSpentOutput(const CTxIn& txin) const; // null when it is not in the wallet
    bool IsSetAside(const COutPoint& out, const CTxOut& txout) const;
    bool IsSettled(const CWalletTx& wtx) const;
    void ForEachUnsettled(const std::function<void(const CWalletTx&)>& visit) const;
    struct CKeptBalances;
    template<typename Sum, typename Add>
    Sum SumUp(std::optional<Sum> CKeptBalances::* kept, const Add& add) const;
    void AddBalance(const CWalletTx& wtx, CWalletBalances& balances) const;

    std::vector<COutput> ChooseCoins(std::vector<COutput> all, CAmount nTarget,
                                     const CCoinSelectionControl* pControl) const;
    bool AddChange(CMutableTransaction& tx, CAmount nChange, CAmount& nFee, CPoolKeyReservation& changeKey,
                   const CCoinSelectionControl* pControl);
    bool IsFree(double dPriority, size_t nBytes) const;
    bool CanSendByItself() const;

    // Balances that somebody has asked for. The pool's count tells when it or the tip has changed; what changes the
    // wallet forgets them.
    struct CKeptBalances
    {
        std::pair<uint32_t, bool> state; // the pool's updates, and settings.fSpendZeroConfChange
        std::optional<CAmount> trusted, unconfirmed, immature;
        std::optional<CWalletBalances> all;
    };
    mutable CKeptBalances keptBalances;
    // Transactions that may still matter for balances and payments: the others are spent for good.
    mutable CWalletTxSelection unsettled;
    // Every transaction that is in no block of the active chain, and others until GetOpenTransactions drops them.
    mutable std::map<uint256, const CWalletTx*> mapOpen;
    // The wallet's transactions that spend an output.
    std::unordered_multimap<COutPoint, uint256, CSaltedTxHash> mapOutputSpenders;
    CHashFilter spentTxids;         // whose outputs these are
    CWalletTxSelection gathered;    // as blocks have brought them, which the file still lacks
    int64_t nNextGatheredWrite = 0; // when they are written, in microseconds
    std::map<uint256, int> mapRelayRequests;
    std::set<COutPoint> setLockedOutputs;
    std::weak_ptr<const COutPoint> coinBeingStaked;
    std::map<int64_t, CPoolKeyRecord> mapKeyPool;                      // those that are not on loan
    std::unordered_map<CKeyID, int64_t, CKeyIdHash> mapPoolIndexByKey; // also of those on loan
    int64_t nLastPoolIndex = 0;
    int64_t nFirstPoolIndex = 0; // what is older does not come back from a loan
    mutable std::map<CKeyID, CKeyCreationInfo> mapKeyCreationInfo;
    std::map<uint32_t, CMasterKey> mapMasterKeyRecords;
    uint32_t nLastMasterKeyId = 0;
    int64_t nEarliestKeyTime = 0; // 0 without keys, 1 when one may be older than the chain
    int64_t nOrderPosNext = 0;
    int64_t nNextResendTime = 0;
    int64_t nLastResendTime = 0;
    std::atomic<bool> fPeersAreNew{true};
    int nWalletVersion = 10500;
    int nWalletMaxVersion = 10500;
    CPubKey vchDefaultKey;
    size_t nMissingKeys = 0; // never changes after loading
    bool fBestBlockFrozen = false;
    std::unique_ptr<CWalletDB> pwalletdbShared;
    CWalletNotifier notifier;
};

// The name of the destination's account: "" for those that have none. The caller holds cs_wallet.
std::string AccountOf(const CWallet& wallet, const CTxDestination& destination);
