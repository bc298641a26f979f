/*
 * Tells which outputs belong to the wallet and adds up what they are worth. Debit, credit and
 * change are worked out afresh for an input, an output or a transaction, with range checks that
 * throw. The balances of the whole wallet go through SumUp instead, which walks the transactions
 * that ForEachUnsettled still has and keeps the result in keptBalances. A kept result serves until
 * the mempool's update count or the zero-confirmation setting changes, or until it is emptied, as
 * LockCoin and UnlockCoin do.
 */
#include "foundation/settings.h"
#include "script/standard.h"
#include "validation/chain_state.h"
#include "validation/reward.h"
#include "wallet/address_book.h"
#include "wallet/collateral.h"
#include "wallet/crypto_keystore.h"
#include "wallet/wallet_hooks.h"
#include "wallet/wallet_ledger.h"
#include "wallet/wallet_settings.h"

#include <functional>
#include <set>
#include <stdexcept>
#include <string>

// Whose an output is, and what the wallet has.

namespace {

CAmount InRange(CAmount nValue, const char* pszFunction)
{
    if (!IsAmountInRange(nValue))
        throw std::runtime_error(std::string(pszFunction) + " : value out of range");
    return nValue;
}

} // namespace

const CTxOut* CWalletLedger::FindSpentOutput(const CTxIn& txin) const
{
    const auto found = mapWallet.find(txin.prevout.hash);
    // The place is checked against the outputs that are there. Null stands both for a transaction
    // the wallet does not have and for a place past its end, so callers treat either as not ours.
    return found != mapWallet.end() && txin.prevout.n < found->second.vout.size() ? &found->second.vout[txin.prevout.n]
                                                                                  : nullptr;
}

OwnershipType CWalletLedger::GetInputOwnership(const CTxIn& txin) const
{
    const CTxOut* pSpent = FindSpentOutput(txin);
    return pSpent ? IsMine(keystore, pSpent->scriptPubKey) : OWN_NONE;
}

CAmount CWalletLedger::GetDebit(const CTxIn& txin, OwnershipFilter filter) const
{
    const CTxOut* pSpent = FindSpentOutput(txin);
    return pSpent && (IsMine(keystore, pSpent->scriptPubKey) & filter) ? pSpent->nValue : 0;
}

CAmount CWalletLedger::GetCredit(const CTxOut& txout, OwnershipFilter filter) const
{
    // Checked before ownership, so a value out of range throws even in an output that is not ours.
    InRange(txout.nValue, "CWallet::GetCredit()");
    return IsMine(keystore, txout.scriptPubKey) & filter ? txout.nValue : 0;
}

CAmount CWalletLedger::GetDebit(const CTransaction& tx, OwnershipFilter filter) const
{
    CAmount nDebit = 0;
    // The running sum is checked after each step, so a total that leaves the range throws at once.
    for (const CTxIn& txin : tx.vin)
        nDebit = InRange(nDebit + GetDebit(txin, filter), "CWallet::GetDebit()");
    return nDebit;
}

CAmount CWalletLedger::GetCredit(const CTransaction& tx, OwnershipFilter filter) const
{
    CAmount nCredit = 0;
    for (const CTxOut& txout : tx.vout)
        nCredit = InRange(nCredit + GetCredit(txout, filter), "CWallet::GetCredit()");
    return nCredit;
}

CAmount CWalletLedger::GetChange(const CTransaction& tx) const
{
    CAmount nChange = 0;
    for (const CTxOut& txout : tx.vout)
        if (InRange(txout.nValue, "CWallet::GetChange()"); IsChange(txout))
            nChange = InRange(nChange + txout.nValue, "CWallet::GetChange()");
    return nChange;
}

// What comes back to us at an address that nobody was ever told.
bool CWalletLedger::IsChange(const CTxOut& txout) const
{
    if (IsMine(keystore, txout.scriptPubKey) == OWN_NONE)
        return false;
    CTxDestination destination;
    return !ExtractScriptDestination(txout.scriptPubKey, destination) ||
           !addressBook.GetEntries().contains(destination);
}

void CWalletLedger::LockCoin(const COutPoint& out)
{
    setLockedOutputs.insert(out);
    // Locking moves a coin to another row of GetBalances, so sums made before are stale.
    keptBalances = {};
}

bool CWalletLedger::UnlockCoin(const COutPoint& out)
{
    // A coin that backs a masternode stays locked, and false tells the caller so. True comes back
    // even for a coin that was not locked.
    if (hooks.BacksMasternode(out))
        return false;
    setLockedOutputs.erase(out);
    keptBalances = {};
    return true;
}

bool CWalletLedger::IsSetAside(const COutPoint& out, const CTxOut& txout) const
{
    return IsLockedCoin(out) || (fMasterNode && txout.nValue == MASTERNODE_COLLATERAL);
}

// A transaction is settled when all that it gave us was spent by transactions in the chain: it adds nothing to any
// balance any more. Of a wallet that is years old, nearly all are. The chain tells the wallet when one of them leaves
// it, and Recount then unsettles what it had spent.
bool CWalletLedger::IsSettled(const CWalletTx& wtx) const
{
    if (wtx.GetBlockDepth() == 0)
        return false;
    for (uint32_t n = 0; n < wtx.vout.size(); ++n) {
        if (IsMine(keystore, wtx.vout[n].scriptPubKey) == OWN_NONE)
            continue;
        // Several transactions may claim the same output; one of them in the chain is enough. With
        // outputs 0 and 2 ours, both need such a spender. A transaction in the chain with no
        // output of ours is settled at once.
        const auto [begin, end] = mapOutputSpenders.equal_range({wtx.GetHash(), n});
        if (std::none_of(begin, end, [this](const auto& spender) {
                const auto found = mapWallet.find(spender.second);
                return found != mapWallet.end() && found->second.GetBlockDepth() > 0;
            }))
            return false;
    }
    return true;
}

void CWalletLedger::ForEachUnsettled(const std::function<void(const CWalletTx&)>& visit) const
{
    unsettled.EraseIf([this](const auto& entry) { return IsSettled(*entry.second); });
    for (const auto& [txid, pWtx] : unsettled.Read())
        visit(*pWtx);
}

// What `add` makes of all transactions, or made of them when nothing has changed since.
template<typename Sum, typename Add>
Sum CWalletLedger::SumUp(std::optional<Sum> CKeptBalances::* kept, const Add& add) const
{
    // A change of either part drops all the kept sums, not just the one asked for.
    const std::pair state(chain.mempool.GetUpdateCount(), settings.fSpendZeroConfChange);
    if (keptBalances.state != state) {
        keptBalances = {};
        keptBalances.state = state;
    }
    if (keptBalances.*kept)
        return *(keptBalances.*kept);

    Sum sum{};
    // A transaction that is not final may become so as time passes, with no change in `state`. One
    // such among a hundred keeps the sum from being stored: it is returned, and counted anew next
    // time.
    bool fClockCounts = false;
    ForEachUnsettled([&](const CWalletTx& wtx) {
        add(wtx, sum);
        fClockCounts |= !wtx.IsFinalNow();
    });
    if (!fClockCounts)
        keptBalances.*kept = sum;
    return sum;
}

CAmount CWalletLedger::GetBalance() const
{
    return SumUp(&CKeptBalances::trusted, [](const CWalletTx& wtx, CAmount& sum) {
        if (wtx.IsTrusted())
            sum += wtx.GetAvailableCredit();
    });
}

CAmount CWalletLedger::GetUnconfirmedBalance() const
{
    return SumUp(&CKeptBalances::unconfirmed, [](const CWalletTx& wtx, CAmount& sum) {
        // An untrusted transaction that is final counts only at depth 0; one that is not final
        // counts at whatever depth.
        if (!wtx.IsTrusted() && (wtx.GetChainDepth() == 0 || !wtx.IsFinalNow()))
            sum += wtx.GetAvailableCredit();
    });
}

CAmount CWalletLedger::GetImmatureBalance() const
{
    return SumUp(&CKeptBalances::immature, [](const CWalletTx& wtx, CAmount& sum) { sum += wtx.GetImmatureCredit(); });
}

CWalletBalances CWalletLedger::GetBalances() const
{
    return SumUp(&CKeptBalances::all,
                 [this](const CWalletTx& wtx, CWalletBalances& balances) { AddBalance(wtx, balances); });
}

void CWalletLedger::AddBalance(const CWalletTx& wtx, CWalletBalances& balances) const
{
    const bool fTrusted = wtx.IsTrusted();
    if (!fTrusted && wtx.GetChainDepth() < 0 && wtx.IsFinalNow())
        return; // it has lost its place in the chain or in the pool
    // One row serves the whole transaction. Trust is asked first, so an untrusted reward is
    // pending even while it is immature.
    CAmount CBalance::* const row = !fTrusted                        ? &CBalance::pending
                                    : wtx.GetBlocksUntilMature() > 0 ? &CBalance::immature
                                                                     : &CBalance::available;
    for (uint32_t n = 0; n < wtx.vout.size(); ++n) {
        const COutPoint out(wtx.GetHash(), n);
        const OwnershipType own = IsMine(keystore, wtx.vout[n].scriptPubKey);
        if ((own != OWN_SPENDABLE && own != OWN_WATCH_ONLY) || IsSpent(out.hash, n))
            continue;
        CBalance& balance = own == OWN_SPENDABLE ? balances.own : balances.watchOnly;
        // A lock outranks the row. Of an immature reward with outputs of 10 and 5, the 5 locked,
        // 10 go to immature and 5 to locked. No coin is counted twice, which GetTotal relies on.
        balance.*(IsSetAside(out, wtx.vout[n]) ? &CBalance::locked : row) += wtx.vout[n].nValue;
    }
}
