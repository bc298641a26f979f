#pragma once

#include "qt/models/wallet_model.h"

#include <QFrame>
#include <QString>

#include <map>

class QStackedWidget;
class WalletView;

// The middle of the main window: the views of all wallets, of which one is seen. What users order goes to that one.
class WalletFrame : public QFrame
{
    Q_OBJECT

public:
    explicit WalletFrame(QWidget* parent);

    // False when there is one of this name. The model must outlive its view.
    bool addWallet(const QString& name, WalletModel& walletModel);
    bool setCurrentWallet(const QString& name);
    void removeAllWallets();
    // While the node catches up, and payments may be missing.
    void showOutOfSyncWarning(bool fShow);

public Q_SLOTS:
    void gotoHistoryPage();
    void backupWallet();
    void lockWallet();

Q_SIGNALS:
    // Of the views.
    void message(QString title, QString text, unsigned int nStyle);
    void encryptionStatusChanged(WalletModel::EncryptionStatus status);
    void showProgress(QString title, int nProgress);

private:
    // Null while there is no wallet.
    WalletView* currentWalletView() const;

    QStackedWidget* const walletStack;
    std::map<QString, WalletView*> walletViews;
    bool outOfSync = false;
};
