/*
 * Runs the dialog with one tab for signing a message with the key of an address and one for
 * verifying such a signature. Both start with ReadAddress, which turns the typed address into a
 * key ID or tells the user why it cannot. Signing then needs the model, an unlocked wallet and the
 * private key, while verifying works from the three texts alone. Each tab has a status label for
 * the last answer, which is cleared when a text it was about changes or the user turns to a field.
 */
#include "qt/tools/sign_verify_message_dialog.h"

#include "qt/kit/desktop.h"
#include "qt/kit/fields.h"
#include "qt/models/wallet_model.h"
#include "qt/tools/status_label.h"
#include "script/address.h"
#include "script/signed_message.h"
#include "ui_sign_verify_message_dialog.h"
#include "wallet/wallet.h"

#include <QApplication>
#include <QClipboard>

#include <initializer_list>
#include <string>

namespace {

// Qt shows text with such tags as rich text, and nobr keeps the label from wrapping it.
QString InOneLine(const QString& text)
{
    return "<nobr>" + text + "</nobr>";
}

} // namespace

SignVerifyMessageDialog::SignVerifyMessageDialog(QWidget* parent)
    : QDialog(parent, Qt::WindowSystemMenuHint | Qt::WindowTitleHint | Qt::WindowCloseButtonHint),
      ui(std::make_unique<Ui::SignVerifyMessageDialog>())
{
    ui->setupUi(this);
    GUIUtil::setupAddressWidget(ui->addressIn_SM, this);
    GUIUtil::setupAddressWidget(ui->addressIn_VM, this);
    ui->signatureOut_SM->setFont(GUIUtil::fixedPitchFont());
    ui->signatureIn_VM->setFont(GUIUtil::fixedPitchFont());
    // All six fields report to eventFilter. One left out would keep an old answer on display when
    // the user turns to it, and the signature would not be selected on a click.
    for (QWidget* field : std::initializer_list<QWidget*>{ui->addressIn_SM, ui->messageIn_SM, ui->signatureOut_SM,
                                                          ui->addressIn_VM, ui->messageIn_VM, ui->signatureIn_VM})
        field->installEventFilter(this);

    // What was said of a text does not hold for the next one.
    connect(ui->addressIn_SM, &QLineEdit::textChanged, ui->statusLabel_SM, &QLabel::clear);
    connect(ui->messageIn_SM, &QPlainTextEdit::textChanged, ui->statusLabel_SM, &QLabel::clear);
    connect(ui->addressIn_VM, &QLineEdit::textChanged, ui->statusLabel_VM, &QLabel::clear);
    connect(ui->messageIn_VM, &QPlainTextEdit::textChanged, ui->statusLabel_VM, &QLabel::clear);
    connect(ui->signatureIn_VM, &QLineEdit::textChanged, ui->statusLabel_VM, &QLabel::clear);

    // Signing needs one of the user's own addresses, so the book opens at those for receiving. For
    // verifying it opens at the addresses of others.
    connect(ui->addressBookButton_SM, &QToolButton::clicked, this,
            [this] { ChooseAddress(AddressBookPage::Receiving, &SignVerifyMessageDialog::setAddress_SM); });
    connect(ui->addressBookButton_VM, &QToolButton::clicked, this,
            [this] { ChooseAddress(AddressBookPage::Sending, &SignVerifyMessageDialog::setAddress_VM); });
    connect(ui->pasteButton_SM, &QToolButton::clicked, this,
            [this] { setAddress_SM(QApplication::clipboard()->text()); });
    connect(ui->copySignatureButton_SM, &QToolButton::clicked, this,
            [this] { GUIUtil::setClipboard(ui->signatureOut_SM->text()); });
    connect(ui->signMessageButton_SM, &QPushButton::clicked, this, &SignVerifyMessageDialog::SignMessage);
    connect(ui->verifyMessageButton_VM, &QPushButton::clicked, this, &SignVerifyMessageDialog::VerifyMessage);
    connect(ui->clearButton_SM, &QPushButton::clicked, this, &SignVerifyMessageDialog::Clear_SM);
    connect(ui->clearButton_VM, &QPushButton::clicked, this, &SignVerifyMessageDialog::Clear_VM);
}

// Defined here because the unique_ptr can destroy the form only where its full type is known, and
// the header merely declares it.
SignVerifyMessageDialog::~SignVerifyMessageDialog() = default;

void SignVerifyMessageDialog::showTab_SM()
{
    // The tab is chosen before the focus is set, as a field on a hidden page cannot take the
    // keyboard.
    ui->tabWidget->setCurrentWidget(ui->tabSignMessage);
    show();
    ui->addressIn_SM->setFocus();
}

void SignVerifyMessageDialog::showTab_VM()
{
    ui->tabWidget->setCurrentWidget(ui->tabVerifyMessage);
    show();
    ui->addressIn_VM->setFocus();
}

void SignVerifyMessageDialog::setAddress_SM(const QString& address)
{
    // Setting the text also clears the status label, through the textChanged connection. The focus
    // goes on to the message, which is what the user types next.
    ui->addressIn_SM->setText(address);
    ui->messageIn_SM->setFocus();
}

void SignVerifyMessageDialog::setAddress_VM(const QString& address)
{
    ui->addressIn_VM->setText(address);
    ui->messageIn_VM->setFocus();
}

// Opens the address book as a modal dialog and hands the choice to the given setter, so both tabs
// share this code. If the user cancels, or there is no model, the field keeps its text.
void SignVerifyMessageDialog::ChooseAddress(AddressBookPage::Tab tab,
                                            void (SignVerifyMessageDialog::*set)(const QString&))
{
    if (!model)
        return;
    AddressBookPage book(AddressBookPage::Choose, tab, this);
    book.setModel(model->getAddressTableModel());
    if (book.exec() == Accepted)
        (this->*set)(book.getReturnValue());
}

void SignVerifyMessageDialog::Clear_SM()
{
    ui->addressIn_SM->clear();
    ui->messageIn_SM->clear();
    ui->signatureOut_SM->clear();
    ui->statusLabel_SM->clear();
    ui->addressIn_SM->setFocus();
}

void SignVerifyMessageDialog::Clear_VM()
{
    ui->addressIn_VM->clear();
    ui->messageIn_VM->clear();
    ui->signatureIn_VM->clear();
    ui->statusLabel_VM->clear();
    ui->addressIn_VM->setFocus();
}

// What was told of the last click goes when the user turns to a field. A click on the signature selects it.
bool SignVerifyMessageDialog::eventFilter(QObject* object, QEvent* event)
{
    if (GUIUtil::IsTurningToField(*event)) {
        // The filter serves both tabs, so the visible one decides which label is cleared.
        const bool fSigning = ui->tabWidget->currentWidget() == ui->tabSignMessage;
        (fSigning ? ui->statusLabel_SM : ui->statusLabel_VM)->clear();
        if (object == ui->signatureOut_SM) {
            ui->signatureOut_SM->selectAll();
            // The event ends here. If the field handled the click itself, it would place the
            // cursor and undo the selection.
            return true;
        }
    }
    return QDialog::eventFilter(object, event);
}

// ---- Signatures

bool SignVerifyMessageDialog::ReadAddress(QValidatedLineEdit& field, QLabel& status, CKeyID& id)
{
    // There are three outcomes: the text is no address, it is an address without a key, such as
    // that of a script, or it yields a key ID. In the second case the address as such is valid, so
    // the field has to be marked here.
    const CEncodedAddress address(field.text().toStdString());
    const bool fValid = address.IsValid();
    if (fValid && address.ToKeyID(id))
        return true;
    if (fValid)
        field.setValid(false);
    const QString reason =
        fValid ? tr("The entered address does not refer to a key.") : tr("The entered address is invalid.");
    ShowStatus(status, "error", reason + " " + tr("Please check the address and try again."));
    return false;
}

void SignVerifyMessageDialog::SignMessage()
{
    if (!model)
        return;
    // The old signature goes before anything can fail, so none of the early returns below leaves
    // one beside a new address or message.
    ui->signatureOut_SM->clear();
    QLabel& status = *ui->statusLabel_SM;
    CKeyID id;
    if (!ReadAddress(*ui->addressIn_SM, status, id))
        return;
    // Comes before the wallet is asked, since signing needs the private key in the clear.
    if (!model->requestUnlock(PassphraseContext::SignMessage))
        return ShowStatus(status, "error", tr("Wallet unlock was cancelled."));

    std::string strSignature;
    // The message is read from the field when the lambda is made, before the wallet is asked. The
    // key ID and the signature are held by reference, which works because AskWallet gives back the
    // result and so has run the lambda by then.
    const SignedMessageResult result =
        model->AskWallet([&, strMessage = ui->messageIn_SM->toPlainText().toStdString()](const CWallet& wallet) {
            return SignMessageText(wallet, id, strMessage, strSignature);
        });
    if (result == SignedMessageResult::NoPrivateKey)
        return ShowStatus(status, "error", tr("Private key for the entered address is not available."));
    if (result != SignedMessageResult::Good)
        return ShowStatus(status, "error", InOneLine(tr("Message signing failed.")));
    ShowStatus(status, "ok", InOneLine(tr("Message signed.")));
    ui->signatureOut_SM->setText(QString::fromStdString(strSignature));
    // A long signature is then shown from its beginning, not its end.
    ui->signatureOut_SM->setCursorPosition(0);
}

void SignVerifyMessageDialog::VerifyMessage()
{
    QLabel& status = *ui->statusLabel_VM;
    CKeyID id;
    if (!ReadAddress(*ui->addressIn_VM, status, id))
        return;
    const SignedMessageResult result =
        VerifyMessageText(id, ui->signatureIn_VM->text().toStdString(), ui->messageIn_VM->toPlainText().toStdString());
    // The first two results concern the signature itself, so its field is marked. If a signer was
    // found but is not the owner of the address, the address or the message may be just as wrong,
    // and only the label tells of it.
    if (result == SignedMessageResult::Malformed)
        RefuseSignature(tr("The signature could not be decoded."));
    else if (result == SignedMessageResult::NoSigner)
        RefuseSignature(tr("The signature did not match the message digest."));
    else if (result == SignedMessageResult::Good)
        ShowStatus(status, "ok", InOneLine(tr("Message verified.")));
    else
        ShowStatus(status, "error", InOneLine(tr("Message verification failed.")));
}

// Marks the field and sets the label together, so both ways of refusing a signature look alike to
// the user.
void SignVerifyMessageDialog::RefuseSignature(const QString& reason)
{
    ui->signatureIn_VM->setValid(false);
    ShowStatus(*ui->statusLabel_VM, "error", reason + " " + tr("Please check the signature and try again."));
}
