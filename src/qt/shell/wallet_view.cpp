/*
 * Holds the pages of one wallet in a stack and links them with its model. Signals of the pages and
 * the model are passed on, and the view adds its own notices about new transactions and backups.
 * Tools and dialogs are opened on demand with the view as parent. Those that ask for the
 * passphrase run modally, so the code after them sees the result.
 */
#include "qt/shell/wallet_view.h"

#include "foundation/options.h"
#include "foundation/ui_signals.h"
#include "qt/kit/file_dialogs.h"
#include "qt/kit/units.h"
#include "qt/models/options_model.h"
#include "qt/models/transaction_table_model.h"
#include "qt/pages/masternode_page.h"
#include "qt/pages/overview_page.h"
#include "qt/pages/receive_coins_dialog.h"
#include "qt/pages/send_coins_dialog.h"
#include "qt/pages/transactions_page.h"
#include "qt/tools/bip38_tool_dialog.h"
#include "qt/tools/multi_send_dialog.h"
#include "qt/tools/multisig_dialog.h"
#include "wallet/wallet.h"

#include <initializer_list>

// The pages are made without a parent; addWidget() below hands them to the stack, which then
// destroys them. The first one added, the overview, is the one in front at the start.
WalletView::WalletView(const ClientModel& clientModel, WalletModel& model)
    : walletModel(model),
      overviewPage(new OverviewPage),
      sendCoinsPage(new SendCoinsDialog),
      receiveCoinsPage(new ReceiveCoinsDialog),
      transactionsPage(new TransactionsPage(model)),
      masternodeListPage(new MasternodeList(clientModel, model))
{
    for (QWidget* page : std::initializer_list<QWidget*>{overviewPage, sendCoinsPage, receiveCoinsPage,
                                                         transactionsPage, masternodeListPage})
        addWidget(page);
    overviewPage->setClientModel(&clientModel);
    sendCoinsPage->setClientModel(&clientModel);
    overviewPage->setWalletModel(&model);
    sendCoinsPage->setModel(&model);
    receiveCoinsPage->setModel(&model);

    // The signal goes out first, so that a listener can bring the history to the front before the
    // transaction is focused. The view does not change the page here itself.
    connect(overviewPage, &OverviewPage::transactionClicked, this, [this](const QModelIndex& index) {
        Q_EMIT historyWanted();
        transactionsPage->focusTransaction(index);
    });
    connect(transactionsPage, &TransactionsPage::message, this, &WalletView::message);
    connect(sendCoinsPage, &SendCoinsDialog::message, this, &WalletView::message);
    connect(&model, &WalletModel::message, this, &WalletView::message);
    connect(&model, &WalletModel::encryptionStatusChanged, this, &WalletView::encryptionStatusChanged);
    connect(&model, &WalletModel::showProgress, this, &WalletView::showProgress);
    // The dialog that answers this runs in exec(). With a direct call in the same thread, the
    // model goes on only after the user has closed it.
    connect(&model, &WalletModel::requireUnlock, this, &WalletView::AnswerUnlock);
    connect(model.getTransactionTableModel(), &TransactionTableModel::transactionArrived, this,
            &WalletView::processNewTransaction);
}

void WalletView::showOutOfSyncWarning(bool fShow)
{
    overviewPage->setOutOfSyncWarningVisible(fShow);
}

void WalletView::gotoOverviewPage()
{
    setCurrentWidget(overviewPage);
}

void WalletView::gotoSendCoinsPage()
{
    setCurrentWidget(sendCoinsPage);
}

void WalletView::gotoReceiveCoinsPage()
{
    setCurrentWidget(receiveCoinsPage);
}

void WalletView::gotoHistoryPage()
{
    setCurrentWidget(transactionsPage);
}

void WalletView::gotoMasternodePage()
{
    setCurrentWidget(masternodeListPage);
}

// Does not change the page; bringing the send page to the front is left to the caller.
void WalletView::handlePaymentRequest(const SendCoinsRecipient& recipient)
{
    sendCoinsPage->pasteEntry(recipient);
}

// Builds the text from the table's row: date, type and address as the table displays them, the
// amount from the record itself. That raw amount also decides between incoming and sent.
void WalletView::processNewTransaction(int row)
{
    if (GetArgFlag("-disablesystemnotifications", false))
        return;
    const TransactionTableModel& table = *walletModel.getTransactionTableModel();
    const auto textOf = [&](int column) { return table.index(row, column).data().toString(); };
    // The number is needed for its sign and to be formatted in the unit chosen now, with the plus
    // sign asked for by the last argument below.
    const CAmount amount = table.GetRow(row).record.GetAmount();
    const QString text =
        tr("Date: %1\nAmount: %2\nType: %3\nAddress: %4\n")
            .arg(textOf(TransactionTableModel::Date),
                 MertuneUnits::formatWithUnit(walletModel.getOptionsModel()->getDisplayUnit(), amount, true),
                 textOf(TransactionTableModel::Type), textOf(TransactionTableModel::ToAddress).trimmed());
    // Zero counts as incoming, so only a negative amount goes on to the question about MultiSend.
    if (amount >= 0) {
        Q_EMIT message(tr("Incoming transaction"), text, MSG_INFORMATION);
        return;
    }
    // The second function receives what the first one got from the wallet, and the title depends
    // on it. The text is captured by copy, so the notice does not need the locals of this method
    // any more.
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
    // An empty name means that the user closed the file dialog. That is no failure, and nothing is
    // reported.
    if (file.isEmpty())
        return;
    if (walletModel.backupWallet(file))
        Q_EMIT message(tr("Backup Successful"), tr("The wallet data was successfully saved to %1.").arg(file),
                       MSG_INFORMATION);
    else
        Q_EMIT message(tr("Backup Failed"), tr("There was an error trying to save the wallet data to %1.").arg(file),
                       MSG_ERROR);
}

// The window is not modal and outlives this call, so it is made on the heap and deletes itself
// when closed. Should the view go first, it takes the window along as its child.
void WalletView::ShowAddressBook(AddressBookPage::Tab tab)
{
    auto* const book = new AddressBookPage(AddressBookPage::Manage, tab, this);
    book->setAttribute(Qt::WA_DeleteOnClose);
    book->setModel(walletModel.getAddressTableModel());
    book->show();
}

// There is no show() here: the member passed in has to bring up the window as well as choose the
// tab.
void WalletView::ShowSignatures(void (SignVerifyMessageDialog::*showTab)())
{
    auto* const dialog = new SignVerifyMessageDialog(this);
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    dialog->setModel(&walletModel);
    (dialog->*showTab)();
}

void WalletView::gotoMultiSendDialog()
{
    auto* const dialog = new MultiSendDialog(walletModel, this);
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    dialog->show();
}

// The index is that of the tab; the callers in the header pass 0 to create, 1 to spend and 2 to
// sign.
void WalletView::gotoMultisigDialog(int index)
{
    auto* const dialog = new MultisigDialog(walletModel, this);
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    dialog->showTab(index);
}

void WalletView::ShowBip38Tool()
{
    auto* const tool = new Bip38ToolDialog(walletModel, this);
    tool->setAttribute(Qt::WA_DeleteOnClose);
    tool->show();
}

// ---- The passphrase

void WalletView::AskPassphrase(AskPassphraseDialog::Mode mode, PassphraseContext context)
{
    // The dialog lives for this one statement, and exec() returns when it is closed. Callers may
    // therefore read the new encryption status right after it, but get no word here on whether the
    // user cancelled.
    AskPassphraseDialog(mode, this, walletModel, context).exec();
}

// Asks when the wallet is locked or open for staking alone. In other states it returns without a
// dialog, so a request for an unlock costs the user nothing then.
void WalletView::AnswerUnlock(PassphraseContext context)
{
    if (walletModel.getEncryptionStatus() == WalletEncryption::Locked || walletModel.isStakingOnlyUnlocked())
        AskPassphrase(AskPassphraseDialog::UnlockForStaking, context);
}

// The status is sent whether the user went through with it or cancelled, so that what is shown
// returns to the real state.
void WalletView::encryptWallet()
{
    AskPassphrase(AskPassphraseDialog::Encrypt, PassphraseContext::Encrypt);
    updateEncryptionStatus(); // the menu has ticked it already
}

void WalletView::changePassphrase()
{
    AskPassphrase(AskPassphraseDialog::ChangePassphrase, PassphraseContext::ChangePassphrase);
}

// Locked leads to the dialog, any other status to lockWallet(). The mode here is Unlock, unlike
// the one in AnswerUnlock().
void WalletView::toggleLockWallet()
{
    if (walletModel.getEncryptionStatus() == WalletEncryption::Locked)
        AskPassphrase(AskPassphraseDialog::Unlock, PassphraseContext::ToggleLock);
    else
        walletModel.lockWallet();
}
