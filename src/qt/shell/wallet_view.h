/*
 * Declares the stack of pages that stands for one wallet in the main window. Orders from outside
 * come in as plain methods, and what the pages and the wallet report goes out as signals. Several
 * orders are thin wrappers that fix an argument, such as a tab or a context, and leave the work to
 * a private method.
 */
#pragma once

#include "qt/dialogs/address_book_page.h"
#include "qt/dialogs/ask_passphrase_dialog.h"
#include "qt/models/wallet_model.h"
#include "qt/tools/sign_verify_message_dialog.h"

#include <QStackedWidget>
#include <QString>

// These are held as pointers or taken by reference, so their names are enough. The headers above
// are needed in full for the enums and member types in the signatures.
class ClientModel;
class MasternodeList;
class OverviewPage;
class ReceiveCoinsDialog;
class SendCoinsDialog;
class TransactionsPage;

// The pages of one wallet.
class WalletView : public QStackedWidget
{
    Q_OBJECT

public:
    // The models outlive it.
    WalletView(const ClientModel& clientModel, WalletModel& model);

    void showOutOfSyncWarning(bool fShow);

    // WalletFrame takes pointers to members without arguments or result. The pages and orders keep
    // that shape so that it can call them through ShowPage() and Order().
    void gotoOverviewPage();
    void gotoSendCoinsPage();
    void gotoReceiveCoinsPage();
    void gotoHistoryPage();
    void gotoMasternodePage();
    // Fills in the payment. During another one it is dropped.
    void handlePaymentRequest(const SendCoinsRecipient& recipient);

    void backupWallet(); // asks for the file
    void usedSendingAddresses() { ShowAddressBook(AddressBookPage::Sending); }
    void usedReceivingAddresses() { ShowAddressBook(AddressBookPage::Receiving); }
    void gotoSignMessageTab() { ShowSignatures(&SignVerifyMessageDialog::showTab_SM); }
    void gotoVerifyMessageTab() { ShowSignatures(&SignVerifyMessageDialog::showTab_VM); }
    void gotoMultiSendDialog();
    void gotoMultisigCreate() { gotoMultisigDialog(0); }
    void gotoMultisigSpend() { gotoMultisigDialog(1); }
    void gotoMultisigSign() { gotoMultisigDialog(2); }

    // These ask for the passphrase.
    void encryptWallet();
    void changePassphrase();
    // Shares the test in AnswerUnlock(), so there is no dialog if the wallet is fully open.
    void unlockWallet() { AnswerUnlock(PassphraseContext::UnlockFromMenu); }
    void lockWallet() { walletModel.lockWallet(); }
    void ShowBip38Tool();
    void toggleLockWallet();
    // Sends the status even when nothing has changed; WalletFrame calls it after it has switched
    // wallets.
    void updateEncryptionStatus() { Q_EMIT encryptionStatusChanged(walletModel.getEncryptionStatus()); }

Q_SIGNALS:
    // The user wants to see more of a transaction than the overview tells.
    void historyWanted();
    // Carries the messages of the pages and the model as well as those the view makes itself.
    void message(QString title, QString text, unsigned int nStyle);
    void encryptionStatusChanged(WalletModel::EncryptionStatus status);
    void showProgress(QString title, int nProgress);

private:
    void ShowAddressBook(AddressBookPage::Tab tab);
    void gotoMultisigDialog(int index);
    void ShowSignatures(void (SignVerifyMessageDialog::*showTab)());
    void AskPassphrase(AskPassphraseDialog::Mode mode, PassphraseContext context);
    void AnswerUnlock(PassphraseContext context);
    // Gives its notice, also for payments out.
    void processNewTransaction(int row);

    // Not owned. The pages that got the model are destroyed after the members of this class, so it
    // has to live until the whole widget is gone.
    WalletModel& walletModel;
    OverviewPage* const overviewPage;
    SendCoinsDialog* const sendCoinsPage;
    ReceiveCoinsDialog* const receiveCoinsPage;
    TransactionsPage* const transactionsPage;
    MasternodeList* const masternodeListPage;
};
