#include "qt/shell/wallet_view.h"

#include "foundation/options.h"
#include "foundation/ui_signals.h"
#include "qt/kit/file_dialogs.h"
#include "qt/kit/texts.h"
#include "qt/kit/units.h"
#include "qt/models/options_model.h"
#include "qt/models/transaction_table_model.h"
#include "qt/pages/send_coins_dialog.h"
#include "wallet/wallet.h"

#include <QFont>
#include <QHBoxLayout>
#include <QHeaderView>
#include <QLabel>
#include <QTableView>
#include <QVBoxLayout>

namespace {

QFont HeaderFont(int nPoints, bool fBold)
{
    QFont font;
    font.setPointSize(nPoints);
    font.setBold(fBold);
    return font;
}

constexpr qint64 kWideDate = 972'766'080; // 28 October 2000, 20:48

// The newest on top.
QTableView* NewTransactionList(TransactionTableModel& model)
{
    auto* list = new QTableView;
    auto* order = new TransactionOrder(list);
    order->setSourceModel(&model);
    list->setModel(order);
    list->setObjectName("transactions");
    list->setSelectionBehavior(QTableView::SelectRows);
    list->setAlternatingRowColors(true);
    list->setShowGrid(false);
    list->setWordWrap(false);
    list->setTabKeyNavigation(false);
    list->setSortingEnabled(true);
    list->sortByColumn(TransactionTableModel::Date, Qt::DescendingOrder);
    list->verticalHeader()->hide();

    // Widths that fit the contents would be worked out from all rows.
    const QFontMetrics text = list->fontMetrics();
    list->setColumnWidth(TransactionTableModel::Status, 26);
    list->setColumnWidth(TransactionTableModel::Watchonly, 26);
    list->setColumnWidth(TransactionTableModel::Date, text.horizontalAdvance(GUIUtil::dateTimeStr(kWideDate)) + 14);
    const QString longestType = TransactionTableModel::tr("Masternode Reward");
    list->setColumnWidth(TransactionTableModel::Type, text.horizontalAdvance(longestType) + 24);
    list->setColumnWidth(TransactionTableModel::Amount, text.horizontalAdvance("[-00000000.00000000]") + 14);
    list->horizontalHeader()->setSectionResizeMode(TransactionTableModel::ToAddress, QHeaderView::Stretch);
    return list;
}

} // namespace

WalletView::WalletView(const ClientModel& clientModel, WalletModel& model)
    : walletModel(model),
      outOfSyncLabel(new QLabel(tr("(out of sync)"))),
      transactionsPage(NewTransactionsPage()),
      sendCoinsPage(new SendCoinsDialog)
{
    addWidget(transactionsPage);
    addWidget(sendCoinsPage);
    sendCoinsPage->setClientModel(&clientModel);
    sendCoinsPage->setModel(&model);
    connect(sendCoinsPage, &SendCoinsDialog::message, this, &WalletView::message);

    connect(&model, &WalletModel::message, this, &WalletView::message);
    connect(&model, &WalletModel::encryptionStatusChanged, this, &WalletView::encryptionStatusChanged);
    connect(&model, &WalletModel::showProgress, this, &WalletView::showProgress);
    connect(&model, &WalletModel::requireUnlock, this, &WalletView::AnswerUnlock);
    connect(model.getTransactionTableModel(), &TransactionTableModel::transactionArrived, this,
            &WalletView::processNewTransaction);
}

QWidget* WalletView::NewTransactionsPage()
{
    auto* header = new QFrame;
    header->setObjectName("frame_Header"); // for the style sheet
    auto* headerLayout = new QHBoxLayout(header);
    auto* title = new QLabel(tr("HISTORY"));
    title->setFont(HeaderFont(20, true));
    outOfSyncLabel->setFont(HeaderFont(14, false));
    outOfSyncLabel->setObjectName("labelTransactionsStatus");
    outOfSyncLabel->setStyleSheet("QLabel { color: red; }");
    outOfSyncLabel->setToolTip(
        tr("The displayed information may be out of date. Your wallet automatically synchronizes with the Varnex "
           "network after a connection is established, but this process has not completed yet."));
    headerLayout->addWidget(title);
    headerLayout->addStretch();
    headerLayout->addWidget(outOfSyncLabel);

    auto* page = new QWidget;
    auto* layout = new QVBoxLayout(page);
    layout->addWidget(header);
    layout->addWidget(NewTransactionList(*walletModel.getTransactionTableModel()));
    return page;
}

void WalletView::showOutOfSyncWarning(bool fShow)
{
    outOfSyncLabel->setVisible(fShow);
}

void WalletView::processNewTransaction(int row)
{
    if (GetArgFlag("-disablesystemnotifications", false))
        return;
    const TransactionTableModel& table = *walletModel.getTransactionTableModel();
    const auto textOf = [&](int column) { return table.index(row, column).data().toString(); };
    const CAmount amount = table.GetRow(row).record.GetAmount();
    const QString text =
        tr("Date: %1\nAmount: %2\nType: %3\nAddress: %4\n")
            .arg(textOf(TransactionTableModel::Date),
                 MertuneUnits::formatWithUnit(walletModel.getOptionsModel()->getDisplayUnit(), amount, true),
                 textOf(TransactionTableModel::Type), textOf(TransactionTableModel::ToAddress).trimmed());
    if (amount >= 0) {
        Q_EMIT message(tr("Incoming transaction"), text, MSG_INFORMATION);
        return;
    }
    Ask(
        this, [&wallet = walletModel.Wallet()] { return wallet.multiSend.TakeSent(); },
        [this, text](bool fMultiSend) {
            const QString title = fMultiSend ? tr("Sent MultiSend transaction") : tr("Sent transaction");
            Q_EMIT message(title, text, MSG_INFORMATION);
        });
}

void WalletView::backupWallet()
{
    const QString file = GUIUtil::getSaveFileName(this, tr("Backup Wallet"), "", tr("Wallet Data (*.dat)"));
    if (file.isEmpty())
        return;
    if (walletModel.backupWallet(file))
        Q_EMIT message(tr("Backup Successful"), tr("The wallet data was successfully saved to %1.").arg(file),
                       MSG_INFORMATION);
    else
        Q_EMIT message(tr("Backup Failed"), tr("There was an error trying to save the wallet data to %1.").arg(file),
                       MSG_ERROR);
}

void WalletView::gotoSendCoinsPage()
{
    setCurrentWidget(sendCoinsPage);
}

void WalletView::ShowAddressBook(AddressBookPage::Tab tab)
{
    auto* const book = new AddressBookPage(AddressBookPage::Manage, tab, this);
    book->setAttribute(Qt::WA_DeleteOnClose);
    book->setModel(walletModel.getAddressTableModel());
    book->show();
}

// ---- The passphrase

void WalletView::AskPassphrase(AskPassphraseDialog::Mode mode, PassphraseContext context)
{
    AskPassphraseDialog(mode, this, walletModel, context).exec();
}

void WalletView::AnswerUnlock(PassphraseContext context)
{
    if (walletModel.getEncryptionStatus() == WalletEncryption::Locked || walletModel.isStakingOnlyUnlocked())
        AskPassphrase(AskPassphraseDialog::UnlockForStaking, context);
}

void WalletView::encryptWallet()
{
    AskPassphrase(AskPassphraseDialog::Encrypt, PassphraseContext::Encrypt);
    updateEncryptionStatus(); // the menu has ticked it already
}

void WalletView::changePassphrase()
{
    AskPassphrase(AskPassphraseDialog::ChangePassphrase, PassphraseContext::ChangePassphrase);
}

void WalletView::toggleLockWallet()
{
    if (walletModel.getEncryptionStatus() == WalletEncryption::Locked)
        AskPassphrase(AskPassphraseDialog::Unlock, PassphraseContext::ToggleLock);
    else
        walletModel.lockWallet();
}
