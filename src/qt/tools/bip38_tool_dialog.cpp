/*
 * Lets the user encrypt a key of the wallet with a passphrase, and turn such an encrypted key back
 * and import it. The two tabs work apart, each with its own fields and status label. Decrypting
 * keeps the key in lastDecryptedKey, and the import uses that one after comparing it with the
 * address shown, so decrypting has to come first. Wallet work goes through the model, and fields
 * with secrets are wiped when cleared or when the dialog goes.
 */
#include "qt/tools/bip38_tool_dialog.h"

#include "commands/key_import.h"
#include "foundation/locks.h"
#include "foundation/secure_memory.h"
#include "qt/dialogs/address_book_page.h"
#include "qt/kit/desktop.h"
#include "qt/kit/fields.h"
#include "qt/kit/secret_fields.h"
#include "qt/models/wallet_model.h"
#include "qt/models/worker.h"
#include "qt/tools/status_label.h"
#include "script/address.h"
#include "ui_bip38_tool_dialog.h"
#include "validation/chain_state.h"
#include "wallet/bip38.h"
#include "wallet/wallet.h"

#include <QApplication>
#include <QClipboard>
#include <QLabel>
#include <univalue.h>

#include <algorithm>
#include <initializer_list>
#include <string>

namespace {

// Other programs may read other characters in another way, and so make another key of the passphrase.
const QLatin1String kSpecialChars(R"("@!#$%&'()*+,-./:;<=>?`{|}~^_[]\)");

// Compares with ASCII ranges, as isLetter() would also let through letters such as "é". A space is
// not in the list either and is refused.
bool IsPassphraseChar(QChar c)
{
    return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || kSpecialChars.contains(c);
}

void Refuse(QLabel& status, const QString& reason)
{
    ShowStatus(status, "error", reason);
}

// The last two both come from an exception. They differ in whether the wallet holds the key
// afterwards, which decides what the user is told.
enum class ImportResult
{
    Done,
    AlreadyHeld,
    NotStored,
    CoinsMissing,
};

// Takes cs_main before the wallet's lock. Code that needs both must keep to one order, or two
// threads can block each other. Both stay held during the check after an exception, so no other
// thread changes the keys in between.
ImportResult Import(CWallet& wallet, const CKey& key)
{
    LOCK(cs_main);
    LOCK(wallet.cs_wallet);
    try {
        return ImportKeyWithCoins(wallet, key) ? ImportResult::Done : ImportResult::AlreadyHeld;
    } catch (const UniValue&) {
        // The exception alone does not tell how far the import came, so the wallet is asked. If it
        // holds the key, the trouble came with the coins.
        return wallet.ContainsKey(key.DerivePubKey().GetID()) ? ImportResult::CoinsMissing : ImportResult::NotStored;
    }
}

} // namespace

Bip38ToolDialog::Bip38ToolDialog(WalletModel& modelIn, QWidget* parent)
    : QDialog(parent, Qt::WindowSystemMenuHint | Qt::WindowTitleHint | Qt::WindowCloseButtonHint),
      ui(std::make_unique<Ui::Bip38ToolDialog>()),
      model(modelIn)
{
    ui->setupUi(this);
    ui->decryptedKeyOut_DEC->setPlaceholderText(tr("Click \"Decrypt Key\" to compute key"));
    GUIUtil::setupAddressWidget(ui->addressIn_ENC, this);
    for (QLineEdit* field :
         std::initializer_list<QLineEdit*>{ui->addressIn_ENC, ui->passphraseIn_ENC, ui->encryptedKeyOut_ENC,
                                           ui->encryptedKeyIn_DEC, ui->passphraseIn_DEC, ui->decryptedKeyOut_DEC})
        field->installEventFilter(this);
}

// Runs while the fields still exist, as the child widgets are destroyed after this body. It covers
// both passphrases and the decrypted key; the encrypted key and the addresses are not wiped.
Bip38ToolDialog::~Bip38ToolDialog()
{
    for (QLineEdit* field :
         std::initializer_list<QLineEdit*>{ui->passphraseIn_ENC, ui->passphraseIn_DEC, ui->decryptedKeyOut_DEC})
        GUIUtil::WipeSecret(*field);
}

// Turning to a field clears the old status of the tab in front, since the message belongs to the
// attempt before.
bool Bip38ToolDialog::eventFilter(QObject* object, QEvent* event)
{
    if (GUIUtil::IsTurningToField(*event)) {
        const bool fEncrypt = ui->tabWidget->currentWidget() == ui->tabBip38Encrypt;
        (fEncrypt ? ui->statusLabel_ENC : ui->statusLabel_DEC)->clear();
        if (object == ui->encryptedKeyOut_ENC) {
            ui->encryptedKeyOut_ENC->selectAll();
            // Ends the event here. Handled further, it could reach the field and undo the
            // selection just made for copying.
            return true;
        }
    }
    return QDialog::eventFilter(object, event);
}

// ---- Encrypt

void Bip38ToolDialog::setAddress_ENC(const QString& address)
{
    ui->addressIn_ENC->setText(address);
    // The passphrase is what the user has to enter next, whether the address was pasted or chosen.
    ui->passphraseIn_ENC->setFocus();
}

void Bip38ToolDialog::on_addressBookButton_ENC_clicked()
{
    AddressBookPage book(AddressBookPage::Choose, AddressBookPage::Receiving, this);
    book.setModel(model.getAddressTableModel());
    if (book.exec() == QDialog::Accepted)
        setAddress_ENC(book.getReturnValue());
}

void Bip38ToolDialog::on_pasteButton_ENC_clicked()
{
    setAddress_ENC(QApplication::clipboard()->text());
}

// Checks the passphrase, then the address, then whether it names a key, and asks for the unlock
// last. Thus nobody has to unlock the wallet for input that would be refused anyway.
void Bip38ToolDialog::on_encryptKeyButton_ENC_clicked()
{
    QLabel& status = *ui->statusLabel_ENC;
    status.clear();
    ui->encryptedKeyOut_ENC->clear(); // it would be taken for the key of this address
    {
        // The braces end the life of this QString with the check. The encryption below reads the
        // field anew into a SecureString.
        const QString passphrase = ui->passphraseIn_ENC->text();
        // Finds the first character that is not allowed, so that the message can name it: "ab é"
        // stops at the space.
        const auto wrong = std::find_if_not(passphrase.cbegin(), passphrase.cend(), IsPassphraseChar);
        if (wrong != passphrase.cend())
            return Refuse(status, tr("The entered passphrase is invalid. ") + tr("%1 is not valid").arg(*wrong) + ' ' +
                                      tr("Allowed: 0-9,a-z,A-Z,") + kSpecialChars);
    }
    const CEncodedAddress address(ui->addressIn_ENC->text().toStdString());
    if (!address.IsValid())
        return Refuse(status,
                      tr("The entered address is invalid.") + ' ' + tr("Please check the address and try again."));
    CKeyID id;
    // An address can be valid and still stand for something other than a single key, such as a
    // script. There is no private key to look up then.
    if (!address.ToKeyID(id)) {
        ui->addressIn_ENC->setValid(false);
        return Refuse(status, tr("The entered address does not refer to a key.") + ' ' +
                                  tr("Please check the address and try again."));
    }
    if (!model.requestUnlock(PassphraseContext::Bip38Tool))
        return Refuse(status, tr("Wallet unlock was cancelled."));

    const SecureString strPassphrase = GUIUtil::ReadSecret(*ui->passphraseIn_ENC);
    // The private key stays inside this function, and only the encrypted text comes out. An empty
    // text stands for a key that the wallet does not have, which the test below turns into a
    // message.
    const std::string strEncrypted = model.AskWallet([&](const CWallet& wallet) {
        CKey key;
        return wallet.FindKey(id, key) ? Bip38EncryptKey(key, strPassphrase) : "";
    });
    if (strEncrypted.empty())
        return Refuse(status, tr("Private key for the entered address is not available."));
    ui->encryptedKeyOut_ENC->setText(QString::fromStdString(strEncrypted));
}

void Bip38ToolDialog::on_copyKeyButton_ENC_clicked()
{
    GUIUtil::setClipboard(ui->encryptedKeyOut_ENC->text());
}

void Bip38ToolDialog::on_clearButton_ENC_clicked()
{
    ui->addressIn_ENC->clear();
    GUIUtil::WipeSecret(*ui->passphraseIn_ENC);
    ui->encryptedKeyOut_ENC->clear();
    ui->statusLabel_ENC->clear();
    ui->addressIn_ENC->setFocus();
}

// ---- Decrypt

void Bip38ToolDialog::on_pasteButton_DEC_clicked()
{
    ui->encryptedKeyIn_DEC->setText(QApplication::clipboard()->text());
}

void Bip38ToolDialog::on_decryptKeyButton_DEC_clicked()
{
    ui->statusLabel_DEC->clear();
    const std::string strEncrypted = ui->encryptedKeyIn_DEC->text().toStdString();
    const SecureString strPassphrase = GUIUtil::ReadSecret(*ui->passphraseIn_DEC);
    CKey key;
    // The function fills key by reference, and the result is needed before the next line, so this
    // has to wait for the answer. A decryption that reports success must also have given a valid
    // key.
    if (!AskAndWait([&] { return Bip38DecryptKey(strEncrypted, strPassphrase, key) && key.IsValid(); }))
        return Refuse(*ui->statusLabel_DEC,
                      tr("Failed to decrypt.") + ' ' + tr("Please check the key and passphrase and try again."));
    // Kept for the import, which takes the key from here and does not read the text in the field
    // again.
    lastDecryptedKey = key;

    CEncodedSecret secret;
    secret.SetFromKey(key);
    // Wiped before the new text is set, since setText() alone would let go of the old secret
    // without overwriting it.
    GUIUtil::WipeSecret(*ui->decryptedKeyOut_DEC);
    ui->decryptedKeyOut_DEC->setText(secret.ToSecureBase58().c_str());
    // The address is derived from the key just decrypted. The user can compare it, and the import
    // uses it for its own check.
    ui->addressOut_DEC->setText(QString::fromStdString(CEncodedAddress(key.DerivePubKey().GetID()).ToBase58()));
}

void Bip38ToolDialog::on_importAddressButton_DEC_clicked()
{
    QLabel& status = *ui->statusLabel_DEC;
    if (!model.requestUnlock(PassphraseContext::Bip38Tool))
        return Refuse(status, tr("Wallet unlock was cancelled."));
    CKeyID id;
    // The order matters: the key is tested for validity before its public key is derived. The
    // comparison then makes sure that the key to be imported is the one whose address is shown.
    if (!CEncodedAddress(ui->addressOut_DEC->text().toStdString()).ToKeyID(id) || !lastDecryptedKey.IsValid() ||
        id != lastDecryptedKey.DerivePubKey().GetID())
        return Refuse(status, tr("Data Not Valid.") + ' ' + tr("Please try again."));

    // Each result below replaces this text, so it stays only while the import runs.
    ShowStatus(status, "error", tr("Please wait while key is imported"));
    const ImportResult result = model.AskWallet([this](CWallet& wallet) { return Import(wallet, lastDecryptedKey); });
    model.Poll(); // else the progress of the search stays in front a little longer, and takes the next click
    switch (result) {
    case ImportResult::Done:
        return ShowStatus(status, "ok", tr("Successfully Added Private Key To Wallet"));
    case ImportResult::AlreadyHeld:
        return Refuse(status, tr("Key Already Held By Wallet"));
    case ImportResult::NotStored:
        return Refuse(status, tr("Error Adding Key To Wallet"));
    case ImportResult::CoinsMissing:
        return Refuse(status,
                      tr("The key is in the wallet, but some of its transactions may be missing. The next start "
                         "looks for them again."));
    }
}

// Secrets go through WipeSecret(), the other fields are simply cleared.
void Bip38ToolDialog::on_clearButton_DEC_clicked()
{
    ui->encryptedKeyIn_DEC->clear();
    GUIUtil::WipeSecret(*ui->decryptedKeyOut_DEC);
    // Takes back a mark of invalid input that the field may still carry.
    ui->decryptedKeyOut_DEC->markValid();
    GUIUtil::WipeSecret(*ui->passphraseIn_DEC);
    ui->addressOut_DEC->clear();
    ui->statusLabel_DEC->clear();
    ui->encryptedKeyIn_DEC->setFocus();
}
