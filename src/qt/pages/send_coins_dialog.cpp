/*
 * Turns the recipient entries on a page into one wallet payment. A click runs Send, which copies
 * the recipients and the coin choice, has the wallet unlocked and calls ConfirmAndSend to prepare
 * the transaction, ask the user about its real sums and commit it. The layout of entries is itself
 * the list of who is paid, in that order. While a payment runs, newRecipientAllowed is false,
 * which keeps out a second click and pasted recipients. DisplayUnit reads the model unchecked, so
 * setModel must come before whatever formats an amount with it.
 */
#include "qt/pages/send_coins_dialog.h"

#include "foundation/ui_signals.h"
#include "qt/kit/texts.h"
#include "qt/kit/units.h"
#include "qt/models/options_model.h"
#include "qt/models/payments.h"
#include "qt/models/wallet_model.h"
#include "qt/models/wallet_model_transaction.h"
#include "qt/pages/send_coins_entry.h"
#include "ui_send_coins_dialog.h"
#include "validation/transaction_checks.h"

#include <QMessageBox>
#include <QScopeGuard>
#include <QStringList>

// Recipients, and the way of a payment.

namespace {

constexpr int kMostShownRecipients = 10;

// Names may come from strangers, and must not push out of sight what stands beside them.
QString DescribeName(const QString& name)
{
    // Shortened first and escaped after, or the cut could fall inside an entity such as &amp;. The
    // mark is added last, because escaping would turn it into visible text.
    return GUIUtil::HtmlEscape(GUIUtil::ShortText(name, 100)) + "&lrm;"; // an address is read from the left
}

// "1.5 VRX to Joe (address)"
QString DescribeRecipient(const SendCoinsRecipient& recipient, int unit)
{
    QString amount = "<b>" + MertuneUnits::formatHtmlWithUnit(unit, recipient.amount) + "</b>";
    if (recipient.useQuickTX)
        amount += ' ' + SendCoinsDialog::tr("using QuickTX");
    const QString address =
        "<span style='font-family: monospace;'>" + GUIUtil::HtmlEscape(recipient.address, true) + "</span>";
    // An authenticated merchant stands by name alone. A payment request without one shows the bare
    // address, even if it has a label. Only an ordinary recipient gets both, as "Joe (address)".
    if (!recipient.authenticatedMerchant.isEmpty())
        return SendCoinsDialog::tr("%1 to %2").arg(amount, DescribeName(recipient.authenticatedMerchant));
    if (!recipient.paymentRequest.empty() || recipient.label.isEmpty())
        return SendCoinsDialog::tr("%1 to %2").arg(amount, address);
    // Both values go in with one call to arg, which does not look for markers in what it has
    // inserted. With two calls in a row, a label such as "%1" would be replaced itself.
    return SendCoinsDialog::tr("%1 to %2").arg(amount, DescribeName(recipient.label)) + " (" + address + ')';
}

QString DescribeFee(const WalletModelTransaction& transaction, int unit)
{
    const QString size = QString::number(static_cast<double>(transaction.getTransactionSize()) / 1000.0);
    return "<span style='color:#aa0000;'>" + MertuneUnits::formatHtmlWithUnit(unit, transaction.getTransactionFee()) +
           "</span> " + SendCoinsDialog::tr("are added as transaction fee") + " (" + size + " kB)";
}

QString DescribeTotal(CAmount total, int unit)
{
    QStringList others;
    // The current unit already stands in bold on the first line. The first "= " is part of the
    // translated text, the further ones come from the separator of join.
    for (const int other : MertuneUnits::availableUnits())
        if (other != unit)
            others << MertuneUnits::formatHtmlWithUnit(other, total);
    return SendCoinsDialog::tr("Total Amount = <b>%1</b><br />= %2")
        .arg(MertuneUnits::formatHtmlWithUnit(unit, total), others.join("<br />= "));
}

// What the user says yes to. Amounts and fee are those of the signed transaction.
QString DescribePayment(const WalletModelTransaction& transaction, const CCoinSelectionControl* pControl, int unit)
{
    QStringList lines;
    // With twelve recipients this takes the first ten, and the last part of the question then says
    // "10 of 12". A shorter list is taken whole.
    for (const SendCoinsRecipient& recipient : transaction.getRecipients().mid(0, kMostShownRecipients)) {
        lines << DescribeRecipient(recipient, unit);
        // Without coin control pControl is null, and no split is mentioned whatever the boxes on
        // the page say.
        if (pControl && pControl->fSplitOutputs)
            lines.last() +=
                SendCoinsDialog::tr(" split into %1 outputs using the UTXO splitter.").arg(pControl->nSplitCount);
    }
    const QString shown = SendCoinsDialog::tr("<b>(%1 of %2 entries displayed)</b>")
                              .arg(lines.size())
                              .arg(transaction.getRecipients().size());
    QStringList parts{SendCoinsDialog::tr("Are you sure you want to send?") + "<br /><br />" + lines.join("<br />")};
    if (transaction.getTransactionFee() > 0)
        parts << DescribeFee(transaction, unit);
    // The sum is asked of the transaction and not added up from the lines above, which stop at
    // ten.
    parts << DescribeTotal(transaction.getTotalTransactionAmount() + transaction.getTransactionFee(), unit) << shown;
    return parts.join("<hr />");
}

} // namespace

SendCoinsDialog::SendCoinsDialog(QWidget* parent)
    : QDialog(parent, Qt::WindowSystemMenuHint | Qt::WindowTitleHint | Qt::WindowCloseButtonHint),
      ui(std::make_unique<Ui::SendCoinsDialog>())
{
    ui->setupUi(this);
    connect(ui->sendButton, &QPushButton::clicked, this, &SendCoinsDialog::Send);
    connect(ui->clearButton, &QPushButton::clicked, this, &SendCoinsDialog::clear);
    connect(ui->addButton, &QPushButton::clicked, this, &SendCoinsDialog::addEntry);
    RestoreFees();
    ConnectFees();
    ConnectCoinControl();
    // The page starts with one blank entry. It has no model yet, and gets it in setModel.
    addEntry();
}

// The widgets still exist in this body, as ui is destroyed after it, so the fee choices can be
// read from them.
SendCoinsDialog::~SendCoinsDialog()
{
    StoreFees();
}

void SendCoinsDialog::setModel(WalletModel* pModel)
{
    model = pModel;
    if (!model)
        return;
    for (SendCoinsEntry* entry : Entries())
        entry->setModel(model);
    // The page is the receiver of these connections, so they end with it even when the model lives
    // on.
    connect(model, &WalletModel::balanceChanged, this, &SendCoinsDialog::UpdateBalance);
    connect(model, &WalletModel::updated, this, &SendCoinsDialog::RefreshChosenCoins);
    connect(model->getOptionsModel(), &OptionsModel::displayUnitChanged, this, &SendCoinsDialog::updateDisplayUnit);
    connect(model->getOptionsModel(), &OptionsModel::coinControlFeaturesChanged, this,
            &SendCoinsDialog::coinControlFeatureChanged);
    // No signal has come for the options as they stand now, so the slots are called once by hand.
    coinControlFeatureChanged();
    updateDisplayUnit();
    AskForWalletSettings();
}

int SendCoinsDialog::DisplayUnit() const
{
    return model->getOptionsModel()->getDisplayUnit();
}

void SendCoinsDialog::updateDisplayUnit()
{
    ui->customFee->setDisplayUnit(DisplayUnit());
    UpdateBalance();
    UpdateFees();
}

void SendCoinsDialog::UpdateBalance()
{
    ui->labelBalance->setText(MertuneUnits::formatWithUnit(DisplayUnit(), model->getBalances().own.available));
}

// ---- Recipients

QList<SendCoinsEntry*> SendCoinsDialog::Entries() const
{
    // The cast is unchecked: nothing but SendCoinsEntry may be put into this layout, and a spacer
    // would give a null pointer. The list is a copy, so callers may remove entries while they walk
    // through it.
    QList<SendCoinsEntry*> entries;
    for (int i = 0; i < ui->entries->count(); ++i)
        entries << static_cast<SendCoinsEntry*>(ui->entries->itemAt(i)->widget());
    return entries;
}

// Appends a blank entry, owned by the contents of the scroll area, and returns it to be filled. It
// must be in the layout before UpdateTabOrder, which finds the entries there. The queued scrolling
// has the entry as its context, so Qt drops the call if the entry is deleted first.
SendCoinsEntry* SendCoinsDialog::addEntry()
{
    auto* const entry = new SendCoinsEntry(ui->scrollAreaWidgetContents);
    entry->setModel(model);
    ui->entries->addWidget(entry);
    entry->show();
    connect(entry, &SendCoinsEntry::removeEntry, this, &SendCoinsDialog::removeEntry);
    connect(entry, &SendCoinsEntry::payAmountChanged, this, &SendCoinsDialog::coinControlUpdateLabels);
    UpdateTabOrder();
    coinControlUpdateLabels();
    entry->setFocus();
    // It has its place once Qt has laid it out.
    QMetaObject::invokeMethod(
        entry, [this, entry] { ui->scrollArea->ensureWidgetVisible(entry); }, Qt::QueuedConnection);
    return entry;
}

void SendCoinsDialog::removeEntry(SendCoinsEntry* entry)
{
    ui->entries->removeWidget(entry); // at once, or it would still be paid
    entry->hide();
    // The entry may be the sender of the signal that led here, with its own code still on the
    // stack, so it is deleted later.
    entry->deleteLater();
    // At least one entry stays on the page. FirstFreeEntry and TakeRecipients count on that.
    if (ui->entries->isEmpty())
        addEntry();
    coinControlUpdateLabels();
}

void SendCoinsDialog::clear()
{
    // The loop runs over a copy. Of three entries, removing the third empties the layout and
    // brings in a fresh one, which the loop does not see and so leaves in place.
    for (SendCoinsEntry* entry : Entries())
        removeEntry(entry);
}

SendCoinsEntry* SendCoinsDialog::FirstFreeEntry()
{
    const QList<SendCoinsEntry*> entries = Entries();
    // A blank entry is reused only when it is alone. With two or more on the page, a new one is
    // appended even if one of them is blank.
    return entries.size() == 1 && entries[0]->isClear() ? entries[0] : addEntry();
}

void SendCoinsDialog::pasteEntry(const SendCoinsRecipient& recipient)
{
    // An entry added while the user is asked would not be part of that payment, yet clear() would
    // wipe it afterwards.
    if (newRecipientAllowed)
        FirstFreeEntry()->setValue(recipient);
}

void SendCoinsDialog::setAddress(const QString& address)
{
    FirstFreeEntry()->setAddress(address);
}

// From the coins down the recipients to the fee.
void SendCoinsDialog::UpdateTabOrder()
{
    QWidget* last = ui->splitBlockLineEdit;
    for (SendCoinsEntry* entry : Entries())
        last = entry->setupTabChain(last);
}

// ---- Paying

QList<SendCoinsRecipient> SendCoinsDialog::TakeRecipients() const
{
    QList<SendCoinsRecipient> recipients;
    bool fValid = true;
    for (SendCoinsEntry* entry : Entries()) {
        fValid &= entry->validate(); // all of them, so that each shows what is wrong
        recipients << entry->getValue();
        // There is one QuickTX box for the whole payment, so each recipient gets the same flag.
        recipients.last().useQuickTX = ui->checkQuickTX->isChecked();
    }
    // As the page has at least one entry, an empty list can only mean that something is wrong.
    return fValid ? recipients : QList<SendCoinsRecipient>();
}

void SendCoinsDialog::Send()
{
    // The question runs an event loop of its own, so a click can arrive here while a payment is
    // still under way.
    if (!model || !newRecipientAllowed)
        return;
    newRecipientAllowed = false;
    const auto allowAgain = qScopeGuard([this] { newRecipientAllowed = true; });

    // Others may change the page while the user is asked. He pays what he has seen.
    const QList<SendCoinsRecipient> recipients = TakeRecipients();
    const CCoinSelectionControl control = CoinChoice();
    // Points to the local copy, which lives until the payment is done. Null keeps settings in
    // hidden boxes out of the payment.
    const CCoinSelectionControl* const pControl = HasCoinControl() ? &control : nullptr;
    // The passphrase comes last, so nobody types it for a payment that these checks refuse.
    if (recipients.empty() || (pControl && control.fSplitOutputs && !CheckSplit(recipients)) ||
        !model->requestUnlock(PassphraseContext::SendCoins))
        return;
    WalletModelTransaction transaction(recipients);
    if (!ConfirmAndSend(transaction, pControl))
        return;
    clear();
    // Must come before the last update of the labels: those that clear() set off still counted the
    // old coins.
    chosenCoins.clear();
    coinControlUpdateLabels();
}

bool SendCoinsDialog::ConfirmAndSend(WalletModelTransaction& transaction, const CCoinSelectionControl* pControl)
{
    using StatusCode = WalletModel::StatusCode;
    UpdateFees(); // a command may have changed those of the wallet
    const WalletModel::SendCoinsReturn prepared = model->prepareTransaction(transaction, pControl);
    if (prepared.status != StatusCode::OK) {
        TellOfFailure(prepared, transaction.getTransactionFee());
        return false;
    }
    const QString question = DescribePayment(transaction, pControl, DisplayUnit());
    // Cancel is the default button, so a careless Enter does not pay.
    if (QMessageBox::question(this, tr("Confirm send coins"), question, QMessageBox::Yes | QMessageBox::Cancel,
                              QMessageBox::Cancel) != QMessageBox::Yes)
        return false;

    WalletModel::SendCoinsReturn sent = model->sendCoins(transaction);
    if (sent.status == StatusCode::StakingOnlyUnlocked) { // since the question
        if (!model->requestUnlock(PassphraseContext::UnlockFull)) {
            Warn(tr("Error: The wallet was unlocked only to staking coins. Unlock canceled."));
            return false;
        }
        // Tries once more with the same transaction, so the sums the user agreed to still hold and
        // he is not asked again. A second failure is told below.
        sent = model->sendCoins(transaction);
    }
    if (sent.status != StatusCode::OK)
        TellOfFailure(sent, transaction.getTransactionFee());
    return sent.status == StatusCode::OK;
}

void SendCoinsDialog::Warn(const QString& text)
{
    Q_EMIT message(tr("Send Coins"), text, MSG_WARNING);
}

void SendCoinsDialog::TellOfFailure(const WalletModel::SendCoinsReturn& result, CAmount fee)
{
    const auto format = [this](CAmount amount) { return MertuneUnits::formatWithUnit(DisplayUnit(), amount); };
    // For these failures the wallet's own reason follows after a blank line, and the message is an
    // error rather than a warning.
    const auto tellReason = [&](const QString& text) {
        Q_EMIT message(tr("Send Coins"), text + "\n\n" + result.reason, MSG_ERROR);
    };
    switch (result.status) {
    case PaymentStatus::OK:
    case PaymentStatus::PaymentRequestExpired: // the model has told it
        return;
    case PaymentStatus::InvalidAmount:
        return Warn(tr("The amount to pay must be larger than 0."));
    case PaymentStatus::InvalidAddress:
        return Warn(tr("The recipient address is not valid, please recheck."));
    case PaymentStatus::AmountExceedsBalance:
        return Warn(tr("The amount exceeds your balance."));
    case PaymentStatus::AmountWithFeeExceedsBalance:
        return Warn(tr("The total exceeds your balance when the %1 transaction fee is included.").arg(format(fee)));
    case PaymentStatus::DuplicateAddress:
        return Warn(tr("Duplicate address found, can only send to each address once per send operation."));
    case PaymentStatus::StakingOnlyUnlocked:
        return Warn(tr("Error: The wallet was unlocked only to staking coins."));
    case PaymentStatus::InsaneFee:
        return Warn(tr("A fee %1 times higher than %2 per kB is considered an insanely high fee.")
                        .arg(INSANE_FEE_FACTOR)
                        .arg(format(model->getRelayPolicy().minRelayFeeRate.FeeFor(1000))));
    case PaymentStatus::TransactionCreationFailed:
        return tellReason(tr("Transaction creation failed!"));
    case PaymentStatus::TransactionCommitFailed:
        return tellReason(tr("The transaction was rejected!"));
    }
}
