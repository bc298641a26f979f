#include "qt/dialogs/ask_passphrase_dialog.h"

#include "foundation/secure_memory.h"
#include "foundation/shutdown.h"
#include "qt/kit/secret_fields.h"
#include "qt/models/wallet_model.h"
#include "ui_ask_passphrase_dialog.h"

#include <QKeyEvent>
#include <QLineEdit>
#include <QMessageBox>
#include <QPushButton>

#include <initializer_list>
#include <optional>

using GUIUtil::ReadSecret;

AskPassphraseDialog::AskPassphraseDialog(Mode modeIn, QWidget* parent, WalletModel& modelIn, PassphraseContext context)
    : QDialog(parent, Qt::WindowSystemMenuHint | Qt::WindowTitleHint | Qt::WindowCloseButtonHint),
      ui(std::make_unique<Ui::AskPassphraseDialog>()),
      mode(modeIn),
      model(modelIn)
{
    ui->setupUi(this);
    SetUpMode();
    ui->stakingCheckBox->setVisible(mode == UnlockForStaking && context != PassphraseContext::SendCoins);
    ui->stakingCheckBox->setChecked(context == PassphraseContext::UnlockFromMenu);
    for (QLineEdit* field : {ui->passEdit1, ui->passEdit2, ui->passEdit3}) {
        field->installEventFilter(this);
        connect(field, &QLineEdit::textChanged, this, &AskPassphraseDialog::textChanged);
    }
    textChanged();
}

AskPassphraseDialog::~AskPassphraseDialog()
{
    for (QLineEdit* field : {ui->passEdit1, ui->passEdit2, ui->passEdit3})
        GUIUtil::WipeSecret(*field);
}

void AskPassphraseDialog::SetUpMode()
{
    const bool fOld = mode != Encrypt, fNew = mode == Encrypt || mode == ChangePassphrase;
    for (QWidget* widget : {static_cast<QWidget*>(ui->passLabel1), static_cast<QWidget*>(ui->passEdit1)})
        widget->setVisible(fOld);
    for (QWidget* widget :
         std::initializer_list<QWidget*>{ui->passLabel2, ui->passEdit2, ui->passLabel3, ui->passEdit3})
        widget->setVisible(fNew);
    switch (mode) {
    case Encrypt:
        setWindowTitle(tr("Encrypt wallet"));
        ui->warningLabel->setText(
            tr("Enter the new passphrase to the wallet.<br/>Please use a passphrase of <b>ten or more random "
               "characters</b>, or <b>eight or more words</b>."));
        return;
    case UnlockForStaking:
    case Unlock:
        setWindowTitle(tr("Unlock wallet"));
        ui->warningLabel->setText(tr("This operation needs your wallet passphrase to unlock the wallet."));
        return;
    case ChangePassphrase:
        setWindowTitle(tr("Change passphrase"));
        ui->warningLabel->setText(tr("Enter the old and new passphrase to the wallet."));
        return;
    }
}

void AskPassphraseDialog::textChanged()
{
    const auto isFilled = [](const QLineEdit* field) { return field->isHidden() || !field->text().isEmpty(); };
    ui->buttonBox->button(QDialogButtonBox::Ok)
        ->setEnabled(isFilled(ui->passEdit1) && isFilled(ui->passEdit2) && isFilled(ui->passEdit3));
}

// ---- What it does with the passphrase

void AskPassphraseDialog::accept()
{
    const bool fDone = mode == Encrypt            ? EncryptWallet()
                       : mode == ChangePassphrase ? ChangeThePassphrase()
                                                  : UnlockWallet();
    if (fDone)
        QDialog::accept();
}

bool AskPassphraseDialog::Refuse(const QString& title, const QString& text)
{
    QMessageBox::critical(this, title, text);
    return false;
}

bool AskPassphraseDialog::RefuseDifferent()
{
    return Refuse(tr("Wallet encryption failed"), tr("The supplied passphrases do not match."));
}

bool AskPassphraseDialog::EncryptWallet()
{
    const QString question =
        tr("Warning: If you encrypt your wallet and lose your passphrase, you will <b>LOSE ALL OF YOUR VRX</b>!") +
        "<br><br>" + tr("Are you sure you wish to encrypt your wallet?");
    if (QMessageBox::question(this, tr("Confirm wallet encryption"), question, QMessageBox::Yes | QMessageBox::Cancel,
                              QMessageBox::Cancel) != QMessageBox::Yes) {
        reject();
        return false;
    }
    const SecureString strPassphrase = ReadSecret(*ui->passEdit2);
    if (!(strPassphrase == ReadSecret(*ui->passEdit3)))
        return RefuseDifferent();

    const std::optional<QStringList> warnings = model.setWalletEncrypted(strPassphrase);
    if (!warnings) {
        Refuse(tr("Wallet encryption failed"),
               tr("Wallet encryption failed due to an internal error. Your wallet was not encrypted."));
        return true;
    }
    QString text =
        tr("Varnex will close now to finish the encryption process. Remember that encrypting your wallet cannot fully "
           "protect your VRXs from being stolen by malware infecting your computer.");
    for (const QString& warning : *warnings)
        text += "<br><br><b>" + warning.toHtmlEscaped() + "</b>";
    QMessageBox::warning(this, tr("Wallet encrypted"), "<qt>" + text + "</qt>");
    RequestShutdown();
    return true;
}

bool AskPassphraseDialog::UnlockWallet()
{
    return model.unlockWallet(ReadSecret(*ui->passEdit1), ui->stakingCheckBox->isChecked()) ||
           Refuse(tr("Wallet unlock failed"), tr("The passphrase entered for the wallet decryption was incorrect."));
}

bool AskPassphraseDialog::ChangeThePassphrase()
{
    const SecureString strNew = ReadSecret(*ui->passEdit2);
    if (!(strNew == ReadSecret(*ui->passEdit3)))
        return RefuseDifferent();
    if (!model.changePassphrase(ReadSecret(*ui->passEdit1), strNew))
        return Refuse(tr("Wallet encryption failed"),
                      tr("The passphrase entered for the wallet decryption was incorrect."));
    QMessageBox::information(this, tr("Wallet encrypted"), tr("Wallet passphrase was successfully changed."));
    return true;
}

// ---- Caps Lock: nobody sees what he types

void AskPassphraseDialog::ShowCapsLock(bool fOn)
{
    fCapsLock = fOn;
    ui->capsLabel->setText(fOn ? tr("Warning: The Caps Lock key is on!") : QString());
}

bool AskPassphraseDialog::event(QEvent* event)
{
    if (event->type() == QEvent::KeyPress && static_cast<QKeyEvent*>(event)->key() == Qt::Key_CapsLock)
        ShowCapsLock(!fCapsLock);
    return QDialog::event(event);
}

bool AskPassphraseDialog::eventFilter(QObject* object, QEvent* event)
{
    const auto* const key = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent*>(event) : nullptr;
    if (key && !key->text().isEmpty()) {
        const QChar c = key->text()[0];
        const bool fShift = key->modifiers() & Qt::ShiftModifier;
        if (fShift ? c >= 'a' && c <= 'z' : c >= 'A' && c <= 'Z')
            ShowCapsLock(true);
        else if (c.isLetter())
            ShowCapsLock(false);
    }
    return QDialog::eventFilter(object, event);
}
