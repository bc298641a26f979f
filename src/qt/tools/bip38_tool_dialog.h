#pragma once

#include "script/key.h"

#include <QDialog>
#include <QString>

#include <memory>

class WalletModel;

namespace Ui {
class Bip38ToolDialog;
}

// Turns private keys of the wallet into texts that a passphrase protects, and such texts into keys, which the wallet
// can take in. What it knows of secrets goes with it: delete it when it is closed.
class Bip38ToolDialog : public QDialog
{
    Q_OBJECT

public:
    // The model outlives it.
    Bip38ToolDialog(WalletModel& modelIn, QWidget* parent);
    ~Bip38ToolDialog() override; // wipes the fields

    void setAddress_ENC(const QString& address);

protected:
    bool eventFilter(QObject* object, QEvent* event) override;

private Q_SLOTS:
    void on_addressBookButton_ENC_clicked();
    void on_pasteButton_ENC_clicked();
    void on_encryptKeyButton_ENC_clicked();
    void on_copyKeyButton_ENC_clicked();
    void on_clearButton_ENC_clicked();

    void on_pasteButton_DEC_clicked();
    void on_decryptKeyButton_DEC_clicked();
    void on_importAddressButton_DEC_clicked();
    void on_clearButton_DEC_clicked();

private:
    const std::unique_ptr<Ui::Bip38ToolDialog> ui;
    WalletModel& model;
    CKey lastDecryptedKey; // what an import takes
};
