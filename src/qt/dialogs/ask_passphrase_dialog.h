#pragma once

#include "foundation/secure_memory.h"
#include "qt/models/passphrase_context.h"

#include <QDialog>

#include <memory>

class QLineEdit;
class WalletModel;

namespace Ui {
class AskPassphraseDialog;
}

// Asks for the wallet's passphrase and does with it what the mode says. It closes once that is done.
class AskPassphraseDialog : public QDialog
{
    Q_OBJECT

public:
    enum Mode
    {
        Encrypt,          // the program ends then
        UnlockForStaking, // the user may choose it, or all
        Unlock,
        ChangePassphrase,
    };

    // The context says whether staking is what the user probably wants.
    AskPassphraseDialog(Mode modeIn, QWidget* parent, WalletModel& modelIn, PassphraseContext context);
    ~AskPassphraseDialog() override; // wipes the fields

public Q_SLOTS:
    void accept() override;

protected:
    bool event(QEvent* event) override;
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    void SetUpMode();
    void textChanged();
    void ShowCapsLock(bool fOn);

    // These return false while the user has something to mend.
    bool EncryptWallet();
    bool UnlockWallet();
    bool ChangeThePassphrase();
    bool Refuse(const QString& title, const QString& text);
    bool RefuseDifferent();

    const std::unique_ptr<Ui::AskPassphraseDialog> ui;
    const Mode mode;
    WalletModel& model;
    bool fCapsLock = false;
};
