#pragma once

#include "qt/models/wallet_model.h"

#include <QStackedWidget>
#include <QString>

class QLabel;

// The pages of one wallet.
class WalletView : public QStackedWidget
{
    Q_OBJECT

public:
    // The model outlives it.
    explicit WalletView(WalletModel& model);

    void showOutOfSyncWarning(bool fShow);

    void gotoHistoryPage() { setCurrentWidget(transactionsPage); }
    void backupWallet(); // asks for the file
    void lockWallet() { walletModel.lockWallet(); }
    void updateEncryptionStatus() { Q_EMIT encryptionStatusChanged(walletModel.getEncryptionStatus()); }

Q_SIGNALS:
    void message(QString title, QString text, unsigned int nStyle);
    void encryptionStatusChanged(WalletModel::EncryptionStatus status);
    void showProgress(QString title, int nProgress);

private:
    QWidget* NewTransactionsPage();
    // Gives its notice, also for payments out.
    void processNewTransaction(int row);

    WalletModel& walletModel;
    QLabel* const outOfSyncLabel;
    QWidget* const transactionsPage;
};
