#pragma once

#include <QModelIndex>
#include <QWidget>

#include <memory>

class ClientModel;
class TransactionFilterProxy;
class WalletModel;

namespace Ui {
class OverviewPage;
}

// What people see first: how much they have, and what has happened last.
class OverviewPage : public QWidget
{
    Q_OBJECT

public:
    explicit OverviewPage(QWidget* parent = nullptr);
    ~OverviewPage() override;

    // Once each, and not owned.
    void setClientModel(const ClientModel* clientModel);
    void setWalletModel(WalletModel* pModel);

    void setOutOfSyncWarningVisible(bool fVisible);

Q_SIGNALS:
    // A transaction was clicked, in the wallet's TransactionTableModel.
    void transactionClicked(const QModelIndex& index);

private:
    void ShowBalances();
    void updateDisplayUnit();
    void updateAlerts(const QString& warnings);

    const std::unique_ptr<Ui::OverviewPage> ui;
    WalletModel* walletModel = nullptr;
};
