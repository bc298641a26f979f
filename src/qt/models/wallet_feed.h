#pragma once

#include "foundation/uint256.h"
#include "qt/models/progress_notes.h"
#include "qt/models/transaction_record.h"
#include "wallet/balances.h"

#include <boost/signals2/connection.hpp>

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

class CBlockIndex;
class CWallet;

enum class WalletEncryption : int
{
    Unencrypted,
    Locked,
    Unlocked,
    UnlockedForStakingOnly,
};
WalletEncryption GetEncryption(const CWallet& wallet); // takes cs_wallet

struct CWalletState
{
    int nHeight = -1; // of the chain
    CWalletBalances balances;
    WalletEncryption encryption = WalletEncryption::Unencrypted;
    bool fHaveWatchOnly = false;
    bool fHaveMultiSig = false;
    uint64_t nStakeSplitThreshold = 0; // whole coins
};

// What the user calls an address.
struct AddressBookRow
{
    enum Kind
    {
        Sending,
        Receiving,
        Hidden,
    };
    std::string address;
    std::string label;
    Kind kind = Hidden;

    // A stored purpose may be missing; then it counts whether the address is ours.
    static Kind KindFromPurpose(const std::string& strPurpose, bool fMine);
};

// What has become of a wallet since the last time.
struct CWalletUpdate
{
    struct CTransactionRows
    {
        uint256 hash;
        std::vector<TransactionRecord> rows; // all that it has now
        bool fArrived = false;               // the wallet has just heard of it, and the user should
    };
    std::vector<CTransactionRows> transactions; // the newest first
    std::vector<AddressBookRow> addresses;      // new and changed ones
    std::vector<std::string> removedAddresses;
    bool fMore = false; // there are more transactions: ask again

    CWalletState state;
};

// Gathers what the windows show of a wallet. They ask without waiting whether there is something new; their worker then
// takes the locks once for all of it. The first updates tell everything. The wallet outlives all calls.
class CWalletFeed
{
public:
    static constexpr size_t MAX_TRANSACTIONS = 1'000; // in one update

    explicit CWalletFeed(CWallet& walletIn);
    ~CWalletFeed();

    // For the windows.
    bool HasNews() const;
    // Of long work, such as a rescan, since the last call.
    std::vector<CWorkProgress> TakeProgress();

    // For the worker alone. Takes cs_main and cs_wallet.
    CWalletUpdate Gather();

private:
    // What the wallet's signals leave behind. A handler may still run when the feed has gone, so they share it.
    struct CNotes;

    void Take(CWalletUpdate& update);
    void Queue(const uint256& txid, bool fArrived);
    CWalletUpdate::CTransactionRows Describe(const uint256& txid, bool fArrived);

    CWallet& wallet;
    const std::shared_ptr<CNotes> notes;
    std::vector<boost::signals2::scoped_connection> connections;
    std::atomic<const CBlockIndex*> pindexSeen = nullptr;

    // Of the worker.
    bool fStarted = false;
    bool fContinues = false;                             // there was more than fits into the last update
    std::optional<CWalletBalances> balances;             // when nothing was left to tell
    std::map<std::pair<int64_t, uint256>, bool> waiting; // by place in the history; whether they have just arrived
    std::set<uint256> unsettled;                         // may look different after the next block
};
