/*
 * Writes the HTML text that tells the user about one wallet transaction. toHTML takes both locks,
 * finds the transaction by the record's hash and lets a CDescription add line after line to html:
 * status, date, origin, amounts, notes and id. Which amounts are listed depends on who owns the
 * inputs and outputs, so the total credit and debit are worked out once in the constructor and
 * shared by the parts. Debug details follow when fDebugEnabled is set.
 */
#include "qt/models/transaction_desc.h"

#include "chaindata/chain_params.h"
#include "chainstate/coins_cache.h"
#include "chainstate/unspent_outputs.h"
#include "foundation/settings.h"
#include "masternode/instant_locks.h"
#include "qt/kit/texts.h"
#include "qt/kit/units.h"
#include "qt/models/transaction_record.h"
#include "script/address.h"
#include "script/standard.h"
#include "validation/chain_state.h"
#include "wallet/address_book.h"
#include "wallet/wallet.h"
#include "wallet/wallet_hooks.h"
#include "wallet/wallet_ledger.h"

#include <QCoreApplication>

#include <algorithm>

namespace {

using GUIUtil::HtmlEscape;

// How far an instant lock has come. The first value is the number of confirmations.
struct CLockTexts
{
    // For a transaction with status Offline, whatever its depth.
    const char* offline;
    const char* deep;
    const char* fresh;
};
// QT_TRANSLATE_NOOP only marks the texts for translation; StatusText looks them up with tr when it
// needs one.
constexpr CLockTexts kWithoutLock{QT_TRANSLATE_NOOP("TransactionDesc", "%1/offline"),
                                  QT_TRANSLATE_NOOP("TransactionDesc", "%1 confirmations"),
                                  QT_TRANSLATE_NOOP("TransactionDesc", "%1/unconfirmed")};
constexpr CLockTexts kLocked{QT_TRANSLATE_NOOP("TransactionDesc", "%1/offline (verified via QuickTX)"),
                             QT_TRANSLATE_NOOP("TransactionDesc", "%1 confirmations (verified via QuickTX)"),
                             QT_TRANSLATE_NOOP("TransactionDesc", "%1/confirmed (verified via QuickTX)")};
// Once the transaction is deep enough, a failed lock is not mentioned: the plain text serves for
// it too.
constexpr CLockTexts kLockFailed{QT_TRANSLATE_NOOP("TransactionDesc", "%1/offline (QuickTX verification failed)"),
                                 kWithoutLock.deep,
                                 QT_TRANSLATE_NOOP("TransactionDesc", "%1/confirmed (QuickTX verification failed)")};
// These also tell the votes, and how many there can be.
constexpr CLockTexts kLocking{
    QT_TRANSLATE_NOOP("TransactionDesc", "%1/offline (QuickTX verification in progress - %2 of %3 signatures)"),
    QT_TRANSLATE_NOOP("TransactionDesc", "%1 confirmations (QuickTX verification in progress - %2 of %3 signatures)"),
    QT_TRANSLATE_NOOP("TransactionDesc", "%1/confirmed (QuickTX verification in progress - %2 of %3 signatures )")};

// Writes the text from top to bottom. The caller holds cs_main and cs_wallet.
class CDescription
{
    // Gives tr the context "TransactionDesc", which must match the one in the marked texts above.
    Q_DECLARE_TR_FUNCTIONS(TransactionDesc)

public:
    CDescription(const CWalletTx& wtxIn, const TransactionRecord& recordIn, int unitIn)
        : ledger(wtxIn.Ledger()),
          wtx(wtxIn),
          record(recordIn),
          unit(unitIn),
          nCredit(wtx.GetCredit(OWN_ALL)),
          nDebit(wtx.GetDebit(OWN_ALL))
    {}

    QString Write(const TransactionDesc::GetMerchant& getMerchant) REQUIRES(cs_main)
    {
        html = "<html><font face='verdana, arial, helvetica, sans-serif'>";
        AddStatus();
        // A time of 0 leaves the field empty instead of showing a day in 1970.
        AddField(tr("Date"), wtx.GetTxTime() == 0 ? QString() : GUIUtil::dateTimeStr(wtx.GetTxTime()));
        AddOrigin();
        AddStoredRecipient();
        AddAmounts();
        // Credit less debit, so it is negative when the wallet has paid: 30 in and 100 out give
        // -70.
        AddField(tr("Net amount"), MertuneUnits::formatHtmlWithUnit(unit, nCredit - nDebit, true));
        AddNotes();
        AddField(tr("Transaction ID"), QString::fromStdString(record.getTxID()));
        if (record.nOutput >= 0)
            AddField(tr("Output index"), QString::number(record.nOutput));
        AddOrderNotes(getMerchant);
        // The text names one block more than the maturity setting: 100 there would read as 101
        // here.
        if (wtx.IsCoinbaseTx())
            html += "<br>" +
                    tr("Generated coins must mature %1 blocks before they can be spent. When you generated this block, "
                       "it was broadcast to the network to be added to the block chain. If it fails to get into the "
                       "chain, its state will change to \"not accepted\" and it won't be spendable. This may "
                       "occasionally happen if another node generates a block within a few seconds of yours.")
                        .arg(Params().GetCoinbaseMaturity() + 1) +
                    "<br>";
        if (fDebugEnabled)
            AddDebugInformation();
        return html + "</font></html>";
    }

private:
    // ---- Parts of lines

    void AddField(const QString& label, const QString& value) { html += "<b>" + label + ":</b> " + value + "<br>"; }
    void AddAmount(const QString& label, CAmount nAmount) { AddField(label, Amount(nAmount)); }
    void AddText(const QString& label, const std::string& strText)
    {
        // AddText escapes its text itself, while AddField takes its value as ready HTML and leaves
        // the escaping to its callers.
        if (!strText.empty())
            html += "<br><b>" + label + ":</b><br>" + HtmlEscape(strText, true) + "<br>";
    }

    QString Amount(CAmount nAmount) const { return MertuneUnits::formatHtmlWithUnit(unit, nAmount); }
    std::string Attribute(const char* pszKey) const
    {
        // Callers cannot tell an absent key from an empty value, and treat both as nothing to
        // show.
        const auto found = wtx.mapAttributes.find(pszKey);
        return found == wtx.mapAttributes.end() ? "" : found->second;
    }
    QString LabelOf(const CTxDestination& destination) const
    {
        return HtmlEscape(ledger.addressBook.GetName(destination));
    }
    // The address, after its label where it has one.
    QString NameOf(const CTxDestination& destination, const std::string& strAddress) const
    {
        const QString label = LabelOf(destination);
        return (label.isEmpty() ? label : label + ' ') + HtmlEscape(strAddress);
    }

    // ---- Lines

    QString StatusText() const
    {
        TransactionRecord plain; // the status of a reward tells other things
        plain.updateStatus(wtx);
        const TransactionStatus& status = plain.status;
        if (status.status == TransactionStatus::OpenUntilBlock)
            return tr("Open for %n more block(s)", "", static_cast<int>(status.openFor));
        if (status.status == TransactionStatus::OpenUntilDate)
            return tr("Open until %1").arg(GUIUtil::dateTimeStr(status.openFor));
        if (status.status == TransactionStatus::Conflicted)
            return tr("conflicted");

        // A negative count means that there is no lock to tell of. A final lock is tested before a
        // timed-out one, so it wins if both should hold.
        const int nVotes = ledger.hooks.GetLockSignatureCount(wtx);
        const CLockTexts& texts = nVotes < 0                         ? kWithoutLock
                                  : ledger.hooks.IsLockFinal(wtx)    ? kLocked
                                  : ledger.hooks.IsLockTimedOut(wtx) ? kLockFailed
                                                                     : kLocking;
        const bool fDeep = status.depth >= TransactionRecord::RecommendedNumConfirmations;
        const char* const pszText = status.status == TransactionStatus::Offline ? texts.offline
                                    : fDeep                                     ? texts.deep
                                                                                : texts.fresh;
        // Each arg fills the lowest marker left: %1 takes the depth, then %2 the votes and %3 the
        // number of voters. With 4 votes at depth 2, if that is short of the recommended depth, a
        // lock in progress reads "2/confirmed" and "4 of" VOTERS signatures.
        const QString text = tr(pszText).arg(status.depth);
        // The address tells which set was chosen; only kLocking has the markers %2 and %3.
        return &texts == &kLocking ? text.arg(nVotes).arg(int{CInstantLocks::VOTERS}) : text;
    }

    void AddStatus()
    {
        QString text = StatusText();
        const int nRequests = wtx.GetRelayRequestCount();
        if (nRequests == 0)
            text += tr(", has not been successfully broadcast yet");
        else if (nRequests > 0)
            text += tr(", broadcast through %n node(s)", "", nRequests);
        AddField(tr("Status"), text);
    }

    void AddOrigin()
    {
        // The first case that fits wins: a reward, then a stored sender, then money coming in.
        // When no sender is stored and the credit does not exceed the debit, nothing is written
        // here.
        const std::string strFrom = Attribute("from");
        if (wtx.IsCoinbaseTx())
            AddField(tr("Source"), tr("Generated"));
        else if (!strFrom.empty())
            AddField(tr("From"), HtmlEscape(strFrom));
        else if (nCredit > nDebit)
            AddOwnAddress();
    }

    void AddOwnAddress()
    {
        const CEncodedAddress address(record.address);
        const CTxDestination destination = address.GetDestination();
        if (!address.IsValid() || !ledger.addressBook.GetEntries().contains(destination))
            return;
        const QString label = LabelOf(destination);
        QString note = IsMine(ledger.keystore, destination) == OWN_SPENDABLE ? tr("own address") : tr("watch-only");
        if (!label.isEmpty())
            note += ", " + tr("label") + ": " + label;
        AddField(tr("From"), tr("unknown"));
        AddField(tr("To"), HtmlEscape(record.address) + " (" + note + ')');
    }

    void AddStoredRecipient()
    {
        const std::string strTo = Attribute("to");
        if (!strTo.empty())
            AddField(tr("To"), NameOf(CEncodedAddress(strTo).GetDestination(), strTo));
    }

    void AddAmounts()
    {
        // A reward with no credit yet must be caught before the comparisons below, which would
        // take it for a payment.
        if (wtx.IsCoinbaseTx() && nCredit == 0)
            return AddImmatureReward();
        if (nCredit > nDebit)
            return AddAmount(tr("Credit"), nCredit - nDebit);

        OwnershipType from = OWN_SPENDABLE, to = OWN_SPENDABLE; // the least of all
        for (const CTxIn& txin : wtx.vin)
            from = std::min(from, ledger.GetInputOwnership(txin));
        for (const CTxOut& txout : wtx.vout)
            to = std::min(to, IsMine(ledger.keystore, txout.scriptPubKey));
        // One input of somebody else is enough to bring from down to OWN_NONE, since std::min
        // keeps the least.
        if (from == OWN_NONE)
            return AddOwnParts();
        AddPayments(from);
        // Every output is the wallet's own, so money only moved within it. With debit 100, credit
        // 99 and change 59, this shows -40 and 40, and the fee below is 1.
        if (to != OWN_NONE) {
            const CAmount nMoved = nCredit - wtx.GetChange();
            AddAmount(tr("Total debit"), -nMoved);
            AddAmount(tr("Total credit"), nMoved);
        }
        // Debit less outputs is the fee only because all inputs are the wallet's own here; the
        // return above has ruled out the rest.
        if (const CAmount nFee = nDebit - wtx.GetValueOut(); nFee > 0)
            AddAmount(tr("Transaction fee"), -nFee);
    }

    void AddImmatureReward()
    {
        if (wtx.GetBlockDepth() < 1)
            return AddField(tr("Credit"), '(' + tr("not accepted") + ')');
        const QString maturity = tr("matures in %n more block(s)", "", wtx.GetBlocksUntilMature());
        // Asks the ledger directly, as nCredit is 0 whenever AddAmounts comes here.
        AddField(tr("Credit"), Amount(ledger.GetCredit(wtx, OWN_ALL)) + " (" + maturity + ')');
    }

    // Where others have paid as well, nobody can tell who paid whom.
    void AddOwnParts()
    {
        // Each own input and output gets its line, and nothing is netted: an own input of 100 and
        // own change of 60 show as -100 and 60.
        for (const CTxIn& txin : wtx.vin)
            if (ledger.GetInputOwnership(txin) != OWN_NONE)
                AddAmount(tr("Debit"), -ledger.GetDebit(txin, OWN_ALL));
        for (const CTxOut& txout : wtx.vout)
            if (IsMine(ledger.keystore, txout.scriptPubKey) != OWN_NONE)
                AddAmount(tr("Credit"), ledger.GetCredit(txout, OWN_ALL));
    }

    void AddPayments(OwnershipType from)
    {
        if (from == OWN_WATCH_ONLY)
            AddField(tr("From"), tr("watch-only"));
        for (const CTxOut& txout : wtx.vout) {
            const OwnershipType own = IsMine(ledger.keystore, txout.scriptPubKey);
            // Change is told by ownership alone: any spendable output of a spendable payment.
            // Where all outputs are such, only the totals and the fee in AddAmounts remain.
            if (own == OWN_SPENDABLE && from == OWN_SPENDABLE)
                continue; // change
            CTxDestination destination;
            // With a stored "to", AddStoredRecipient has written the line already. A script
            // without an address gives no line either, just the amount.
            if (Attribute("to").empty() && ExtractScriptDestination(txout.scriptPubKey, destination)) {
                const QString note = own == OWN_SPENDABLE    ? " (" + tr("own address") + ')'
                                     : own == OWN_WATCH_ONLY ? " (" + tr("watch-only") + ')'
                                                             : QString();
                AddField(tr("To"), NameOf(destination, CEncodedAddress(destination).ToBase58()) + note);
            }
            AddAmount(tr("Debit"), -txout.nValue);
            // Paid to an own address, the amount also comes back, so its debit and credit cancel
            // out.
            if (own != OWN_NONE)
                AddAmount(tr("Credit"), txout.nValue);
        }
    }

    void AddNotes()
    {
        AddText(tr("Message"), Attribute("message"));
        AddText(tr("Comment"), Attribute("comment"));
    }

    void AddOrderNotes(const TransactionDesc::GetMerchant& getMerchant)
    {
        // Two passes, so that all messages stand above the merchants, whatever the order in
        // vecOrderNotes.
        for (const auto& [strKey, strValue] : wtx.vecOrderNotes)
            if (strKey == "Message")
                AddText(tr("Message"), strValue);
        for (const auto& [strKey, strValue] : wtx.vecOrderNotes)
            if (strKey == "PaymentRequest" && getMerchant)
                if (const QString merchant = getMerchant(strValue); !merchant.isEmpty())
                    AddField(tr("Merchant"), HtmlEscape(merchant));
    }

    // ---- For those who look for faults

    void AddDebugInformation() REQUIRES(cs_main)
    {
        html += "<hr><br>" + tr("Debug information") + "<br><br>";
        AddOwnParts();
        AddText(tr("Transaction"), wtx.ToText());
        html += "<br><b>" + tr("Inputs") + ":</b><ul>";
        for (const CTxIn& txin : wtx.vin)
            AddSpentOutput(txin.prevout);
        html += "</ul>";
    }

    // As long as the chain has it.
    void AddSpentOutput(const COutPoint& out) REQUIRES(cs_main)
    {
        // The coins at the chain's tip hold only outputs that no block has spent. The inputs of a
        // transaction already in the chain are therefore passed over.
        const CUnspentOutputs* const coins = ledger.chain.coinsTip->LookupCoins(out.hash);
        if (!coins || !coins->IsAvailable(out.n))
            return;
        const CTxOut& txout = coins->vout[out.n];
        const OwnershipType own = IsMine(ledger.keystore, txout.scriptPubKey);
        const auto yesOrNo = [](bool fYes) { return fYes ? tr("true") : tr("false"); };
        CTxDestination destination;
        html += "<li>";
        if (ExtractScriptDestination(txout.scriptPubKey, destination))
            html += NameOf(destination, CEncodedAddress(destination).ToBase58());
        html += ' ' + tr("Amount") + '=' + Amount(txout.nValue) + " IsMine=" + yesOrNo(own & OWN_SPENDABLE) +
                " IsWatchOnly=" + yesOrNo(own & OWN_WATCH_ONLY) + "</li>";
    }

    // Borrowed, not owned: the object must not outlive the locks that toHTML holds.
    const CWalletLedger& ledger;
    const CWalletTx& wtx;
    const TransactionRecord& record;
    const int unit;
    // Must stay below wtx: members are initialised in the order of their declaration, and both of
    // these read it.
    const CAmount nCredit, nDebit;
    QString html;
};

} // namespace

QString TransactionDesc::toHTML(const CWallet& wallet, const TransactionRecord& record, int unit,
                                const GetMerchant& getMerchant)
{
    // Both locks stay until the text is complete, as CDescription refers into the wallet and reads
    // the coins.
    LOCK(cs_main);
    LOCK(wallet.cs_wallet);
    const CWalletTx* const wtx = wallet.ledger.GetWalletTx(record.hash);
    // A transaction that the wallet does not know gives an empty string.
    return wtx ? CDescription(*wtx, record, unit).Write(getMerchant) : QString();
}
