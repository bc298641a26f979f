#pragma once

#include "qt/models/wallet_coins.h"
#include "qt/tools/frame_list.h"
#include "qt/tools/shared_payments.h"

#include <QDialog>
#include <QString>

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

class CWallet;
class QLineEdit;
class WalletModel;

namespace Ui {
class MultisigDialog;
}

// Where people make an address whose money moves when several of them sign, pay from it, and sign what one of them
// wants to pay. It knows private keys: delete it when it is closed.
class MultisigDialog : public QDialog
{
    Q_OBJECT

public:
    // The model outlives it.
    MultisigDialog(WalletModel& modelIn, QWidget* parent);
    ~MultisigDialog() override;

    // 0 for addresses, 1 for payments, 2 for signatures.
    void showTab(int index);

private Q_SLOTS:
    void on_addAddressButton_clicked();
    void on_addMultisigButton_clicked();
    void on_importAddressButton_clicked();

    void on_pushButtonCoinControl_clicked();
    void on_addInputButton_clicked();
    void on_addDestinationButton_clicked();
    void on_createButton_clicked();

    void on_addPrivKeyButton_clicked();
    void on_signButton_clicked();
    void on_commitButton_clicked();

private:
    void ChooseAddress(QLineEdit& field);
    // Tells how it went. `add` runs on the worker, and gets the label that the address is to have.
    void AddAddress(const std::function<CScript(CWallet&, const std::string& strLabel)>& add);

    void updateCoinControl(std::vector<CWalletCoin> coins);
    // Nothing when a field has something wrong in it, which is red then.
    std::optional<std::vector<CTxOut>> ReadDestinations() const;

    // Of the last payment, nothing is left to be committed by mistake.
    void ForgetPayment();
    void ShowPayment(CSharedPayment payment, const QString& text);

    const std::unique_ptr<Ui::MultisigDialog> ui;
    WalletModel& model;
    FrameList addresses, inputs, destinations, keys;
    std::vector<CWalletCoin> chosenCoins;
    CSharedPayment workingTx; // what the commit button sends
};
