#pragma once

#include "chaindata/transaction.h"
#include "foundation/amount.h"
#include "script/destination.h"
#include "validation/main_lock.h"
#include "wallet/balances.h"
#include "wallet/coin_control.h"
#include "wallet/hash_filter.h"
#include "wallet/ownership.h"
#include "wallet/wallet_tx.h"
#include "wallet/wallet_tx_map.h"
#include "wallet/wallet_tx_selection.h"

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

class CAddressBook;
class CChainState;
class CCryptoKeyStore;
class CWalletHooks;
struct CWalletSettings;

// An output that could be spent. It points into the ledger.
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

// The part of a wallet that knows its transactions and what they mean: whose money it is, how much, and what is spent,
// open, locked, held or being staked. In memory alone. What depends on the chain needs cs_main.
class CWalletLedger
{
public:
    // All of them outlive it.
    CWalletLedger(const CChainState& chainIn, const CWalletHooks& hooksIn, const CCryptoKeyStore& keystoreIn,
                  const CAddressBook& addressBookIn, const CWalletSettings& settingsIn);

    const CChainState& chain;
    const CWalletHooks& hooks;
    const CCryptoKeyStore& keystore;
    const CAddressBook& addressBook;
    const CWalletSettings& settings;

    // ---- Transactions. None of them ever moves.

    const CWalletTxMap& GetTransactions() const { return mapWallet; }
    const CWalletTx* GetWalletTx(const uint256& txid) const; // null when unknown
    void ForgetBalances();
    // After keys are added that the chain may know: it tells anew what belongs to the wallet. Scripts do it themselves.
    void InvalidateAllTxCaches();

    // Whether it gives the wallet something, or takes something from it.
    bool IsRelevant(const CTransaction& tx) const;
    // Whether it spends what a transaction of the wallet was to spend.
    bool IsRivalOfOurs(const CTransaction& tx) const;
    std::set<uint256> GetConflictingTxids(const uint256& txid) const;
    // Of the payments that spend the same outputs, the one that came first. A stake is no payment.
    const CWalletTx& FindFirstVersion(const CWalletTx& wtx) const;
    // Whether a transaction in the chain or the pool spends it.
    bool IsSpent(const uint256& txid, uint32_t n) const;
    // Whether no block can take it any more. Only to be asked for what is in no block of the active chain.
    bool IsContradicted(const CWalletTx& wtx) const;
    // By id, what is in no block of the active chain.
    const std::map<uint256, const CWalletTx*>& GetOpenTransactions() const;

    // How many peers have asked for a transaction or a block; -1 when nobody counts.
    int GetRelayRequestCount(const uint256& hash) const;
    void CountRelayRequests(const uint256& hash) { mapRelayRequests[hash] = 0; }
    void NoteRelayRequest(const uint256& hash);

    // ---- Whose money, and how much

    const CTxOut* FindSpentOutput(const CTxIn& txin) const; // null when it is not in the wallet
    OwnershipType GetInputOwnership(const CTxIn& txin) const;
    CAmount GetDebit(const CTxIn& txin, OwnershipFilter filter) const;
    CAmount GetCredit(const CTxOut& txout, OwnershipFilter filter) const;
    CAmount GetDebit(const CTransaction& tx, OwnershipFilter filter) const;
    CAmount GetCredit(const CTransaction& tx, OwnershipFilter filter) const;
    CAmount GetChange(const CTransaction& tx) const;
    bool IsChange(const CTxOut& txout) const;

    CAmount GetBalance() const REQUIRES(cs_main);
    CAmount GetUnconfirmedBalance() const REQUIRES(cs_main);
    CAmount GetImmatureBalance() const REQUIRES(cs_main);
    CWalletBalances GetBalances() const REQUIRES(cs_main); // all at once
    std::map<CTxDestination, CAmount> GetBalancesByAddress() const REQUIRES(cs_main);
    std::set<std::set<CTxDestination>> GroupAddressesByOwnership() const;

    // ---- What can be spent

    std::vector<COutput> ListAvailableOutputs(const COutputFilter& filter = {}) const REQUIRES(cs_main);
    // Those that a payment may spend now.
    std::map<CTxDestination, std::vector<COutput>> ListAvailableOutputsByAddress(bool fOnlyConfirmed,
                                                                                 CAmount nMaxValue) const
        REQUIRES(cs_main);
    // What everybody must leave alone: the coins of payments that are still open, whether the pool has them or not, and
    // the one that is being staked.
    std::set<COutPoint> ListHeldCoins() const REQUIRES(cs_main);

    // For CWallet::LockCoin and UnlockCoin, which also tell the windows.
    void LockCoin(const COutPoint& out);
    bool UnlockCoin(const COutPoint& out);
    bool IsLockedCoin(const COutPoint& out) const { return setLockedOutputs.contains(out); }
    const std::set<COutPoint>& ListLockedCoins() const { return setLockedOutputs; }

    // As long as somebody keeps it.
    void SetCoinBeingStaked(const std::shared_ptr<const COutPoint>& coin) { coinBeingStaked = coin; }
    std::shared_ptr<const COutPoint> GetCoinBeingStaked() const { return coinBeingStaked.lock(); }

private:
    friend class CWalletLoader;  // brings them from the file
    friend class CWalletHistory; // writes them down, and points to them

    void LoadTransaction(CWalletTx wtx);
    CWalletTx& InsertTransaction(CWalletTx wtx);
    CWalletTx* FindToChange(const uint256& txid);
    void ForgetTransaction(const uint256& txid);
    // Counts it anew, and what it spends. `fOpen`: it may be in no block of the active chain.
    void Recount(const CWalletTx& wtx, bool fOpen);

    void UnsettleInputs(const CWalletTx& wtx);
    bool NeedsDamagedKey(const CScript& script) const;
    bool IsSetAside(const COutPoint& out, const CTxOut& txout) const;
    bool IsSettled(const CWalletTx& wtx) const;
    void ForEachUnsettled(const std::function<void(const CWalletTx&)>& visit) const;
    struct CKeptBalances;
    template<typename Sum, typename Add>
    Sum SumUp(std::optional<Sum> CKeptBalances::* kept, const Add& add) const;
    void AddBalance(const CWalletTx& wtx, CWalletBalances& balances) const;

    // Balances that somebody has asked for. The pool's count tells when it or the tip has changed; what changes the
    // wallet forgets them.
    struct CKeptBalances
    {
        std::pair<uint32_t, bool> state; // the pool's updates, and settings.fSpendZeroConfChange
        std::optional<CAmount> trusted, unconfirmed, immature;
        std::optional<CWalletBalances> all;
    };
    mutable CKeptBalances keptBalances;
    CWalletTxMap mapWallet;
    // Transactions that may still matter for balances and payments: the others are spent for good.
    mutable CWalletTxSelection unsettled;
    // Every transaction that is in no block of the active chain, and others until GetOpenTransactions drops them.
    mutable std::map<uint256, const CWalletTx*> mapOpen;
    // The wallet's transactions that spend an output.
    std::unordered_multimap<COutPoint, uint256, CSaltedTxHash> mapOutputSpenders;
    CHashFilter spentTxids; // whose outputs these are
    std::map<uint256, int> mapRelayRequests;
    std::set<COutPoint> setLockedOutputs;
    std::weak_ptr<const COutPoint> coinBeingStaked;
};
