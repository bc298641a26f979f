#pragma once

#include "chaindata/transaction.h"
#include "qt/pages/coin_summary.h"

#include <QDialog>

#include <memory>
#include <vector>

class QPoint;
class WalletModel;

namespace Ui {
class CoinControlDialog;
}

// Where the user ticks the coins to pay with, and locks those that shall stay. However he closes it, what he has ticked
// counts.
class CoinControlDialog : public QDialog
{
    Q_OBJECT

public:
    // With `multisigMode`, it is about the coins that several people share, and otherwise about all others.
    CoinControlDialog(QWidget* parent, bool multisigMode);
    ~CoinControlDialog() override;

    // Once. Shows the coins, with those ticked that are chosen, and what the payment with them will come to.
    void setModel(WalletModel* pModel, const CPlannedPayment& planned, const std::vector<CWalletCoin>& chosen);

    std::vector<CWalletCoin> getChosen() const;

private:
    void rebuildTree(const std::vector<CWalletCoin>& chosen);
    void UpdateSummary();
    void updateLabelLocked();
    void buttonToggleLockClicked();
    void showMenu(const QPoint& point);
    void ChangeLocks(const std::vector<COutPoint>& lock, const std::vector<COutPoint>& unlock);

    const std::unique_ptr<Ui::CoinControlDialog> ui;
    const bool multisigMode;
    WalletModel* model = nullptr;
    CPlannedPayment payment;
};
