/*
 * Splits a wallet transaction into the rows shown in the list and works out how each stands at the
 * current tip. ListRows drives it: showTransaction may refuse the transaction,
 * decomposeTransaction chooses a list function from what the wallet gains, loses and owns in it,
 * and updateStatus fills in the status. The rows are copies without a link to the wallet, so a
 * status holds for the tip in curNumBlocks and has to be made anew when things change. The caller
 * holds cs_main and cs_wallet.
 */
#include "qt/models/transaction_record.h"

#include "foundation/clock.h"
#include "foundation/format.h"
#include "script/address.h"
#include "script/standard.h"
#include "validation/chain_state.h"
#include "validation/transaction_checks.h"
#include "wallet/crypto_keystore.h"
#include "wallet/wallet_ledger.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int64_t kTimeToBeAskedFor = 120; // seconds
constexpr int kDeepEnough = 6;             // from here on only the number of confirmations changes

std::string TextOf(const CTxDestination& destination)
{
    return CEncodedAddress(destination).ToBase58();
}

std::string AttributeOf(const CWalletTx& wtx, const std::string& strKey)
{
    const auto found = wtx.mapAttributes.find(strKey);
    return found == wtx.mapAttributes.end() ? "" : found->second;
}

bool IsWatched(const CKeyStore& keystore, const CTxOut& txout)
{
    return IsMine(keystore, txout.scriptPubKey) & OWN_WATCH_ONLY;
}

// The destination of an output, if it is one of ours.
bool FindOwnDestination(const CKeyStore& keystore, const CTxOut& txout, CTxDestination& destination)
{
    // destination may be written even when it turns out not to be ours, so callers use it only
    // after true.
    return ExtractScriptDestination(txout.scriptPubKey, destination) && IsMine(keystore, destination) != OWN_NONE;
}

TransactionRecord NewRow(const CWalletTx& wtx)
{
    TransactionRecord row;
    row.hash = wtx.GetHash();
    row.time = wtx.GetTxTime();
    return row;
}

// A stake is one row with its gain; a masternode's share in the stake of somebody else is one, too.
std::vector<TransactionRecord> ListStakeRows(const CWalletTx& wtx)
{
    const CKeyStore& keystore = wtx.Ledger().keystore;
    TransactionRecord row = NewRow(wtx);
    CTxDestination destination;
    if (!ExtractScriptDestination(wtx.vout[1].scriptPubKey, destination))
        return {};
    if (IsMine(keystore, destination) != OWN_NONE) {
        row.type = TransactionRecord::Minted;
        row.address = TextOf(destination);
        // The gain alone: 100 coins staked and 102 paid back to us give 2.
        row.credit = wtx.GetCredit(OWN_ALL) - wtx.GetDebit(OWN_ALL);
        row.nOutput = 1;
        row.involvesWatchOnly = IsWatched(keystore, wtx.vout[1]);
        return {row};
    }
    // There is one row for all of them, so the last output of ours sets its address and amount. If
    // none is ours, the row keeps the type Other and zero amounts.
    for (size_t i = 2; i < wtx.vout.size(); ++i)
        if (FindOwnDestination(keystore, wtx.vout[i], destination)) {
            row.type = TransactionRecord::MasternodeReward;
            row.address = TextOf(destination);
            row.credit = wtx.vout[i].nValue;
            row.nOutput = static_cast<int32_t>(i);
            row.involvesWatchOnly = IsWatched(keystore, wtx.vout[i]);
        }
    return {row};
}

std::vector<TransactionRecord> ListReceivedRows(const CWalletTx& wtx)
{
    const CKeyStore& keystore = wtx.Ledger().keystore;
    std::vector<TransactionRecord> rows;
    for (size_t i = 0; i < wtx.vout.size(); ++i) {
        const CTxOut& txout = wtx.vout[i];
        if (IsMine(keystore, txout.scriptPubKey) == OWN_NONE)
            continue;
        TransactionRecord row = NewRow(wtx);
        CTxDestination destination;
        // An output can be ours by its script without a single destination of ours; the "from"
        // attribute then stands in for the address.
        if (FindOwnDestination(keystore, txout, destination)) {
            row.type = TransactionRecord::ReceivedWithAddress;
            row.address = TextOf(destination);
        } else {
            row.type = TransactionRecord::ReceivedFromOther;
            row.address = AttributeOf(wtx, "from");
        }
        if (wtx.IsCoinbaseTx())
            row.type = TransactionRecord::Mined;
        row.credit = txout.nValue;
        row.idx = static_cast<int32_t>(rows.size());
        row.nOutput = static_cast<int32_t>(i);
        row.involvesWatchOnly = IsWatched(keystore, txout);
        rows.push_back(std::move(row));
    }
    return rows;
}

std::vector<TransactionRecord> ListSentRows(const CWalletTx& wtx, bool fWatched)
{
    const CKeyStore& keystore = wtx.Ledger().keystore;
    std::vector<TransactionRecord> rows;
    CAmount nFee = std::max(CAmount{0}, wtx.GetDebit(OWN_ALL) - wtx.GetValueOut());
    for (size_t i = 0; i < wtx.vout.size(); ++i) {
        const CTxOut& txout = wtx.vout[i];
        if (IsMine(keystore, txout.scriptPubKey) != OWN_NONE)
            continue; // change
        TransactionRecord row = NewRow(wtx);
        CTxDestination destination;
        if (ExtractScriptDestination(txout.scriptPubKey, destination)) {
            row.type = TransactionRecord::SentToAddress;
            row.address = TextOf(destination);
        } else {
            row.type = TransactionRecord::SentToOther;
            row.address = AttributeOf(wtx, "to");
        }
        // The exchange hands the fee to the first row and leaves zero for the rest: payments of 2
        // and 1 with a fee of 0.001 give -2.001 and -1.
        row.debit = -(txout.nValue + std::exchange(nFee, 0));
        row.idx = static_cast<int32_t>(rows.size());
        row.nOutput = static_cast<int32_t>(i);
        row.involvesWatchOnly = fWatched;
        rows.push_back(std::move(row));
    }
    return rows;
}

} // namespace

std::string TransactionStatus::SortKey::ToText() const
{
    // Padding with zeros makes the text order that of the numbers: 950 becomes 0000000950 and
    // stays before 0000001000. Ten digits hold the largest height and time.
    return FormatString("%010d-%01d-%010u-%03d", nHeight, fCoinbase ? 1 : 0, nReceivedTime, idx);
}

std::vector<TransactionRecord> TransactionRecord::ListRows(const CWalletTx& wtx)
{
    if (!showTransaction(wtx))
        return {};
    // Rows first, as updateStatus reads their type and idx.
    std::vector<TransactionRecord> rows = decomposeTransaction(wtx);
    for (TransactionRecord& row : rows)
        row.updateStatus(wtx);
    return rows;
}

bool TransactionRecord::showTransaction(const CWalletTx& wtx)
{
    // A coinbase outside the chain gives no rows. A stake does, so it can become NotAccepted.
    return wtx.Ledger().IsRelevant(wtx) && (!wtx.IsCoinbaseTx() || wtx.GetBlockDepth() > 0);
}

std::vector<TransactionRecord> TransactionRecord::decomposeTransaction(const CWalletTx& wtx)
{
    // Asked first, since a stake that gains would pass for a payment received below.
    if (wtx.IsStakeTx())
        return ListStakeRows(wtx);
    const CAmount nCredit = wtx.GetCredit(OWN_ALL), nDebit = wtx.GetDebit(OWN_ALL);
    if (nCredit > nDebit || wtx.IsCoinbaseTx())
        return ListReceivedRows(wtx);

    const CKeyStore& keystore = wtx.Ledger().keystore;
    // Both start at the top and sink to the lowest ownership met, so one foreign input is enough
    // to make fromMe OWN_NONE.
    OwnershipType fromMe = OWN_SPENDABLE, toMe = OWN_SPENDABLE;
    bool fWatched = false;
    const auto take = [&fWatched](OwnershipType own, OwnershipType& lowest) {
        fWatched |= own & OWN_WATCH_ONLY;
        lowest = std::min(lowest, own);
    };
    for (const CTxIn& txin : wtx.vin)
        take(wtx.Ledger().GetInputOwnership(txin), fromMe);
    for (const CTxOut& txout : wtx.vout)
        take(IsMine(keystore, txout.scriptPubKey), toMe);
    if (fromMe != OWN_NONE && toMe == OWN_NONE)
        return ListSentRows(wtx, fWatched);

    TransactionRecord row = NewRow(wtx);
    row.involvesWatchOnly = fWatched;
    if (fromMe != OWN_NONE) {
        row.type = PaymentToSelf;
        // Change is taken out of both sides: 5 in, 2 to ourselves, 2.999 change and 0.001 fee give
        // debit -2.001 and credit 2, together the fee.
        row.debit = -(nDebit - wtx.GetChange());
        row.credit = nCredit - wtx.GetChange();
    } else {
        // Some input is foreign, so no single payment can be named; the row tells the net loss,
        // which is zero or less here.
        row.debit = nCredit - nDebit;
    }
    return {row};
}

void TransactionRecord::updateStatus(const CWalletTx& wtx)
{
    cs_main.AssertHeld();
    const CChainState& chain = wtx.Ledger().chain;
    const CBlockIndex* pindex = chain.mapBlockIndex.Find(wtx.hashContainingBlock);
    const int nHeight = chain.chainActive.Height();
    const int nBlockDepth = wtx.GetBlockDepth();
    const int nUntilMature = wtx.GetBlocksUntilMature();
    const auto isWaiting = [&wtx] {
        return GetNetworkAdjustedTime() - wtx.nReceivedTime > kTimeToBeAskedFor && wtx.GetRelayRequestCount() == 0;
    };

    // Starts from the defaults, so a row keeps nothing of its last status, and without a known
    // block its height sorts after all blocks.
    status = {};
    if (pindex)
        status.sortKey.nHeight = pindex->nHeight;
    status.sortKey.fCoinbase = wtx.IsCoinbaseTx();
    status.sortKey.nReceivedTime = wtx.nReceivedTime;
    status.sortKey.idx = idx;
    status.countsForBalance = nUntilMature == 0 && wtx.IsTrusted();
    status.depth = wtx.GetChainDepth();
    status.curNumBlocks = nHeight;

    if (!chain.IsTxFinalForNextBlock(wtx)) {
        const bool fDate = wtx.nLockTime >= FIRST_LOCK_TIME_IN_SECONDS;
        status.status = fDate ? TransactionStatus::OpenUntilDate : TransactionStatus::OpenUntilBlock;
        // A date is given as it is, a height as the distance: lock time 105 at height 100 gives 5.
        status.openFor = fDate ? int64_t{wtx.nLockTime} : int64_t{wtx.nLockTime} - nHeight;
    } else if (IsReward()) {
        status.maturesIn = nUntilMature;
        if (nUntilMature == 0)
            status.status = TransactionStatus::Confirmed;
        else if (nBlockDepth == 0)
            status.status = TransactionStatus::NotAccepted;
        else
            status.status = isWaiting() ? TransactionStatus::ImmatureUnrelayed : TransactionStatus::Immature;
    } else if (status.depth < 0) {
        // Comes before the question of relaying, or a transaction without a chance could show as
        // Offline.
        status.status = TransactionStatus::Conflicted;
    } else if (isWaiting()) {
        status.status = TransactionStatus::Offline;
    } else if (status.depth == 0) {
        status.status = TransactionStatus::Unconfirmed;
    } else {
        status.status =
            status.depth < RecommendedNumConfirmations ? TransactionStatus::Confirming : TransactionStatus::Confirmed;
    }
    // nBlockDepth counts blocks alone, as an instant lock can lift depth to six before six blocks
    // are there. GetDepthAt then adds the later blocks to a settled row.
    status.fSettled = (status.status == TransactionStatus::Confirmed && nBlockDepth >= kDeepEnough) ||
                      status.status == TransactionStatus::Conflicted || status.status == TransactionStatus::NotAccepted;
}
