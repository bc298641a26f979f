#pragma once

#include "qt/dialogs/address_book_page.h"
#include "script/pubkey.h"

#include <QDialog>
#include <QString>

#include <memory>

class QLabel;
class QValidatedLineEdit;
class WalletModel;

namespace Ui {
class SignVerifyMessageDialog;
}

// Proves that an address is the user's, and lets him check what others prove.
class SignVerifyMessageDialog : public QDialog
{
    Q_OBJECT

public:
    explicit SignVerifyMessageDialog(QWidget* parent);
    ~SignVerifyMessageDialog() override;

    // Not owned. Without one, the user can only verify.
    void setModel(WalletModel* pModel) { model = pModel; }
    void showTab_SM();
    void showTab_VM();

protected:
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    void setAddress_SM(const QString& address);
    void setAddress_VM(const QString& address);
    void ChooseAddress(AddressBookPage::Tab tab, void (SignVerifyMessageDialog::*set)(const QString&));
    void SignMessage();
    void VerifyMessage();
    void Clear_SM();
    void Clear_VM();
    // False when the field has no address of a key, which the label then tells.
    bool ReadAddress(QValidatedLineEdit& field, QLabel& status, CKeyID& id);
    void RefuseSignature(const QString& reason);

    const std::unique_ptr<Ui::SignVerifyMessageDialog> ui;
    WalletModel* model = nullptr;
};
