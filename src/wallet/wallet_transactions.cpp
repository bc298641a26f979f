/*
 * Takes transactions into the wallet, drops them and tells listeners what has changed. A synced
 * transaction passes from TransactionSynced through AddToWalletIfMine, which picks what concerns
 * us, to AddToWallet, which stores and announces it. Methods call each other with locks already
 * held, so the locks are entered repeatedly; where both are taken, cs_main comes first.
 */
#include "validation/chain_state.h"
#include "wallet/key_pool.h"
#include "wallet/wallet.h"
#include "wallet/wallet_database.h"
#include "wallet/wallet_history.h"
#include "wallet/wallet_ledger.h"

// What becomes of the wallet's transactions.

bool CWallet::AddToWallet(CWalletTx wtx)
{
    LOCK(cs_main);
    LOCK(cs_wallet);
    const uint256 txid = wtx.GetHash();
    // Asked before the history takes the transaction, as afterwards it would be found: only a
    // newcomer uses up pool keys.
    if (!ledger.GetWalletTx(txid))
        keyPool.DropPaidPoolKeys(wtx);
    const std::optional<ChangeType> change = history.AddTransaction(std::move(wtx));
    if (!change)
        return false;
    NotifyTransactionChanged(this, txid, *change);
    notifier.Notify(txid);
    return true;
}

bool CWallet::AddToWalletIfMine(const CTransaction& tx, const CBlock* pblock, bool fUpdate)
{
    const bool fKnown = ledger.GetWalletTx(tx.GetHash()) != nullptr;
    // A known transaction is passed on only with fUpdate. An unknown one must concern us, or sit
    // in a block and be a rival of ours: a rival without a block is left out.
    if (fKnown ? !fUpdate : !ledger.IsRelevant(tx) && !(pblock && ledger.IsRivalOfOurs(tx)))
        return false;
    CWalletTx wtx(tx);
    if (pblock)
        wtx.SetMerkleBranch(*pblock);
    return AddToWallet(std::move(wtx));
}

void CWallet::ForgetTransaction(const uint256& txid)
{
    history.ForgetTransaction(txid);
    NotifyTransactionChanged(this, txid, CT_DELETED);
}

bool CWallet::EraseWalletTx(const uint256& txid)
{
    LOCK(cs_wallet);
    // The record goes first: when it cannot be erased, memory still holds the transaction and
    // nobody is told.
    if (!ledger.GetWalletTx(txid) || !writer.WriteRecord([&](CWalletDB& db) { return db.EraseTx(txid); }))
        return false;
    ForgetTransaction(txid);
    return true;
}

// False only when fManyCome is not set, the write fails and vRemoved holds something. With
// fManyCome the gathered changes are not written here.
bool CWallet::RestoreNotes(const std::vector<CWalletTx>& vRemoved, bool fManyCome)
{
    LOCK(cs_wallet);
    history.RestoreNotes(vRemoved);
    for (const CWalletTx& wtx : vRemoved)
        TransactionUpdated(wtx.GetHash());
    // What blocks have brought is written along. When only that fails, no note is lost.
    return fManyCome || history.WriteGathered() || vRemoved.empty();
}

void CWallet::TransactionSynced(const CTransaction& tx, const CBlock* pblock)
{
    LOCK(cs_main);
    LOCK(cs_wallet);
    // Made after the locks, so it ends while both are still held.
    const CWalletHistory::CFailureWatch watch(history);
    // A block has left the chain, to which it may return. What another one brings meanwhile is stored with that one:
    // the next start has to look here again.
    if (!pblock && tx.IsCoinbaseTx())
        BestChainSet(chain.chainActive.BuildLocator());
    AddToWalletIfMine(tx, pblock, true);
}

void CWallet::BlockConnected(const CBlock& block)
{
    LOCK(cs_main);
    LOCK(cs_wallet);
    const CWalletHistory::CFailureWatch watch(history);
    CValidationInterface::BlockConnected(block);
    history.WriteBlock(chain.IsInitialSync());
}

void CWallet::TransactionLocked(const CTransaction& tx)
{
    LOCK(cs_wallet);
    ledger.ForgetBalances();
    TransactionUpdated(tx.GetHash());
}

void CWallet::TransactionUpdated(const uint256& txid)
{
    LOCK(cs_wallet);
    if (ledger.GetWalletTx(txid))
        NotifyTransactionChanged(this, txid, CT_UPDATED);
}

void CWallet::InventorySeen(const uint256& hash)
{
    LOCK(cs_wallet);
    ledger.NoteRelayRequest(hash);
}

CAmount CWallet::GetBalance() const
{
    LOCK(cs_main);
    LOCK(cs_wallet);
    return ledger.GetBalance();
}

CAmount CWallet::GetUnconfirmedBalance() const
{
    LOCK(cs_main);
    LOCK(cs_wallet);
    return ledger.GetUnconfirmedBalance();
}

// These tell that a transaction has changed, as what it gives us counts elsewhere then.

void CWallet::LockCoin(const COutPoint& out)
{
    LOCK(cs_wallet);
    ledger.LockCoin(out);
    NotifyTransactionChanged(this, out.hash, CT_UPDATED);
}

bool CWallet::UnlockCoin(const COutPoint& out)
{
    LOCK(cs_wallet);
    if (!ledger.UnlockCoin(out))
        return false;
    NotifyTransactionChanged(this, out.hash, CT_UPDATED);
    return true;
}

void CWallet::UnlockAllCoins()
{
    LOCK(cs_wallet);
    // Over a copy, as UnlockCoin takes coins out of the set that is listed.
    for (const COutPoint& out : std::set(ledger.ListLockedCoins()))
        UnlockCoin(out);
}
