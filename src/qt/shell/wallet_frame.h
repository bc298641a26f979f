#pragma once

#include "qt/models/wallet_model.h"

#include <QFrame>
#include <QString>

#include <map>

class ClientModel;
class QStackedWidget;
class WalletView;

// The middle of the main window: the views of all wallets, of which one is seen.
class WalletFrame : public QFrame
{
    Q_OBJECT

public:
    explicit WalletFrame(QWidget* parent);

    // False when there is one of this name. The models must outlive its view.
    bool addWallet(const QString& name, const ClientModel& clientModel, WalletModel& walletModel);
    bool setCurrentWallet(const QString& name);
    void removeAllWallets();
    // While the node catches up, and payments may be missing.
    void showOutOfSyncWarning(bool fShow);
    // In all views.
    void ShowPage(void (WalletView::*page)());
    // False when there is no wallet to pay from.
    bool handlePaymentRequest(const SendCoinsRecipient& recipient);
    // What the user orders goes to the view that he sees.
    void Order(void (WalletView::*order)());

Q_SIGNALS:
    // Of the views.
    void historyWanted();
    void message(QString title, QString text, unsigned int nStyle);
    void encryptionStatusChanged(WalletModel::EncryptionStatus status);
    void showProgress(QString title, int nProgress);

private:
    QStackedWidget* const walletStack;
    std::map<QString, WalletView*> walletViews;
    bool outOfSync = false;
};
