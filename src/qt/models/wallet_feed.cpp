/*
 * Turns the wallet's signals into updates for the windows. Handlers only write ids and flags into
 * shared notes; the worker later empties these under the wallet's locks, queues the transactions
 * by their place in the history, and describes a limited number per update from the wallet as it
 * stands then. What has not settled is queued again when the tip changes. The notes have a mutex
 * of their own, held just long enough to add, look or swap.
 */
#include "qt/models/wallet_feed.h"

#include "script/address.h"
#include "validation/chain_state.h"
#include "wallet/address_book.h"
#include "wallet/wallet.h"
#include "wallet/wallet_history.h"
#include "wallet/wallet_ledger.h"

#include <algorithm>
#include <iterator>
#include <mutex>

// Gather calls this with cs_wallet already held, so the lock must be one that a thread can take
// twice.
WalletEncryption GetEncryption(const CWallet& wallet)
{
    LOCK(wallet.cs_wallet);
    if (!wallet.IsEncrypted())
        return WalletEncryption::Unencrypted;
    if (wallet.IsLocked())
        return WalletEncryption::Locked;
    return wallet.fWalletUnlockStakingOnly ? WalletEncryption::UnlockedForStakingOnly : WalletEncryption::Unlocked;
}

AddressBookRow::Kind AddressBookRow::KindFromPurpose(const std::string& strPurpose, bool fMine)
{
    if (strPurpose == "send")
        return Sending;
    if (strPurpose == "receive")
        return Receiving;
    if (strPurpose.empty() || strPurpose == "unknown")
        return fMine ? Receiving : Sending;
    return Hidden;
}

struct CWalletFeed::CNotes
{
    // Guards all but progress, which is filled and taken without it.
    std::mutex mutex;
    std::map<uint256, bool> transactions; // and whether they have just arrived
    std::set<CTxDestination> addresses;
    bool fState = true; // something else
    CProgressNotes progress;

    void NoteState()
    {
        const std::lock_guard lock(mutex);
        fState = true;
    }
};

CWalletFeed::CWalletFeed(CWallet& walletIn) : wallet(walletIn), notes(std::make_shared<CNotes>())
{
    const auto listen = [this](auto& signal, auto handler) { connections.emplace_back(signal.connect(handler)); };
    listen(wallet.NotifyTransactionChanged, [shared = notes](CWallet*, const uint256& txid, ChangeType change) {
        const std::lock_guard lock(shared->mutex);
        // Once new, it stays new: a further change before the next Gather must not cost the user
        // the notice.
        shared->transactions[txid] |= change == CT_NEW;
    });
    listen(wallet.NotifyAddressBookChanged, [shared = notes](CWallet*, const CTxDestination& destination,
                                                             const std::string&, bool, const std::string&, ChangeType) {
        const std::lock_guard lock(shared->mutex);
        shared->addresses.insert(destination);
    });
    listen(wallet.ShowProgress,
           [shared = notes](const std::string& strTitle, int nPercent) { shared->progress.Add(strTitle, nPercent); });
    listen(wallet.KeyStoreStatusChanged, [shared = notes](CCryptoKeyStore*) { shared->NoteState(); });
    listen(wallet.WatchOnlyChanged, [shared = notes](bool) { shared->NoteState(); });
    listen(wallet.MultiSigChanged, [shared = notes](bool) { shared->NoteState(); });
}

CWalletFeed::~CWalletFeed() = default;

// Does not look at the queue: what the last update left there is told by its fMore.
bool CWalletFeed::HasNews() const
{
    // Another tip at the same height is news, too.
    if (wallet.chain.GetTip() != pindexSeen)
        return true;
    const std::lock_guard lock(notes->mutex);
    return notes->fState || !notes->transactions.empty() || !notes->addresses.empty();
}

std::vector<CWorkProgress> CWalletFeed::TakeProgress()
{
    return notes->progress.Take();
}

CWalletUpdate CWalletFeed::Gather()
{
    CWalletUpdate update;
    LOCK(cs_main);
    LOCK(wallet.cs_wallet);
    Take(update);
    // Nobody wants to hear of each payment of the last years: while the node catches up, or after a long rescan.
    const bool fQuiet = wallet.chain.IsInitialSync() || fContinues;
    // With 2500 waiting, three updates bring 1000, 1000 and 500, the highest positions first.
    // fQuiet has read the fContinues of the previous update, so the first of such a run may still
    // give notices, and those after it do not.
    while (!waiting.empty() && update.transactions.size() < MAX_TRANSACTIONS) {
        const auto newest = std::prev(waiting.end());
        update.transactions.push_back(Describe(newest->first.second, newest->second && !fQuiet));
        waiting.erase(newest);
    }
    update.fMore = fContinues = !waiting.empty();

    CWalletState& state = update.state;
    state.nHeight = wallet.chain.GetChainHeight();
    state.fHaveWatchOnly = wallet.HasWatchOnly();
    state.fHaveMultiSig = wallet.HasMultiSig();
    // Added up on the first call and whenever the queue has run empty; updates in between repeat
    // the last sum.
    if (!balances || !update.fMore) // to add them up takes as long as a whole update
        balances = wallet.ledger.GetBalances();
    state.balances = *balances;
    state.encryption = GetEncryption(wallet);
    state.nStakeSplitThreshold = wallet.nStakeSplitThreshold;
    return update;
}

// What is noted from now on changes the wallet after this update.
void CWalletFeed::Take(CWalletUpdate& update)
{
    wallet.cs_wallet.AssertHeld();
    std::map<uint256, bool> transactions;
    std::set<CTxDestination> addresses;
    {
        const std::lock_guard lock(notes->mutex);
        transactions.swap(notes->transactions);
        addresses.swap(notes->addresses);
        notes->fState = false;
    }
    // The first call queues the whole history, not marked as arrived, and all addresses in the
    // book, so that later calls need only tell changes.
    if (!std::exchange(fStarted, true)) {
        for (const auto& [nPosition, item] : wallet.history.GetItems())
            if (item.first)
                waiting.emplace_hint(waiting.end(), std::pair(nPosition, item.first->GetHash()), false);
        for (const auto& [destination, entry] : wallet.addressBook.GetEntries())
            addresses.insert(destination);
    }
    for (const auto& [txid, fArrived] : transactions)
        Queue(txid, fArrived);
    const CBlockIndex* pindexTip = wallet.chain.GetTip();
    // Depths change with the tip, so rows that have not settled must be described again. Queue
    // writes to waiting alone, which keeps this loop valid; Describe is what changes unsettled.
    if (pindexSeen.exchange(pindexTip) != pindexTip)
        for (const uint256& txid : unsettled)
            Queue(txid, false);

    for (const CTxDestination& destination : addresses) {
        const std::string strAddress = CEncodedAddress(destination).ToBase58();
        // The book decides, not the signal: an address added and deleted since the last call is
        // told as removed.
        const auto entry = wallet.addressBook.GetEntries().find(destination);
        if (entry == wallet.addressBook.GetEntries().end())
            update.removedAddresses.push_back(strAddress);
        else
            update.addresses.push_back(
                {strAddress, entry->second.name,
                 AddressBookRow::KindFromPurpose(entry->second.purpose, IsMine(wallet, destination) != OWN_NONE)});
    }
}

void CWalletFeed::Queue(const uint256& txid, bool fArrived)
{
    wallet.cs_wallet.AssertHeld();
    const CWalletTx* pWtx = wallet.ledger.GetWalletTx(txid);
    // A transaction that the wallet does not have gets -1, and so comes after those with a place
    // of 0 or more. A key already in line keeps its arrival mark.
    waiting[{pWtx ? pWtx->nOrderPosition : -1, txid}] |= fArrived;
}

CWalletUpdate::CTransactionRows CWalletFeed::Describe(const uint256& txid, bool fArrived)
{
    wallet.cs_wallet.AssertHeld();
    CWalletUpdate::CTransactionRows described{txid, {}, fArrived};
    if (const CWalletTx* pWtx = wallet.ledger.GetWalletTx(txid))
        described.rows = TransactionRecord::ListRows(*pWtx);
    // A transaction that has gone is told with no rows, which takes it out of the table. all_of is
    // true for no rows, so it leaves unsettled as well.
    if (std::ranges::all_of(described.rows, [](const TransactionRecord& row) { return row.status.fSettled; }))
        unsettled.erase(txid);
    else
        unsettled.insert(txid);
    return described;
}
