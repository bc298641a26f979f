/*
 * Lets owners make or import a shared address, build a payment from it, and sign and publish that
 * payment. Fields are read on the window's thread, the wallet works inside lambdas given to
 * WalletModel::AskWallet, and a std::runtime_error ends as text in the status field of the tab. A
 * new payment is put as hex into transactionHex and read back from there for signing, so one made
 * here and one pasted from another owner take the same path. The window remembers the coins chosen
 * last and the payment shown last; a change of the hex drops that payment and disables the commit
 * button.
 */
#include "qt/tools/multisig_dialog.h"

#include "qt/dialogs/address_book_page.h"
#include "qt/kit/fields.h"
#include "qt/kit/secret_fields.h"
#include "qt/models/options_model.h"
#include "qt/models/wallet_model.h"
#include "qt/pages/amount_field.h"
#include "qt/pages/coin_control_dialog.h"
#include "qt/tools/shared_addresses.h"
#include "qt/tools/status_label.h"
#include "script/address.h"
#include "script/hex_forms.h"
#include "script/standard.h"
#include "ui_multisig_dialog.h"
#include "validation/transaction_checks.h"

#include <QApplication>
#include <QClipboard>
#include <QFrame>
#include <QSpinBox>
#include <QToolButton>

#include <set>
#include <stdexcept>
#include <string>
#include <utility>

namespace {

// Bounds the rows for addresses as well as those for private keys. The messages spell the number
// out, so they have to change with it.
constexpr int kMaxKeys = 15;

// Runs in the initializer list: ui is declared before the frame lists, whose constructors already
// take references to the widgets made here.
std::unique_ptr<Ui::MultisigDialog> FillWindow(QDialog& window)
{
    auto ui = std::make_unique<Ui::MultisigDialog>();
    ui->setupUi(&window);
    return ui;
}

// Searches inside one frame, which is why every row can use the same object names. Name and type
// must be those given to NewField, since findChild returns null for a mismatch and the result is
// dereferenced.
template<typename Field = QLineEdit>
Field& FieldOf(const QFrame& frame, const char* szName)
{
    return *frame.findChild<Field*>(szName);
}

// The field starts without a parent; FieldOf can find it once FrameList::Add has put it into a
// frame.
template<typename Field>
Field* NewField(const char* szName)
{
    auto* const field = new Field(nullptr);
    field->setObjectName(szName);
    return field;
}

QToolButton* NewTool(const char* szName, const char* szIcon, const QString& tip)
{
    auto* const button = NewField<QToolButton>(szName);
    button->setIcon(QIcon(szIcon));
    button->setToolTip(tip);
    return button;
}

// What goes wrong with shared addresses and payments comes as a text for the user.
template<typename Order>
void TellFailure(QTextEdit& status, Order order)
{
    // A throw ends the order where it happens, so steps that come later in it, such as the message
    // of success, are skipped. Exceptions of other types pass through.
    try {
        order();
    } catch (const std::runtime_error& error) {
        // The text of the exception serves as the key for the translation, and is shown as it is
        // when there is none.
        ShowStatus(status, "error", MultisigDialog::tr(error.what()));
    }
}

QString TellOfSignatures(const CSharedPayment& payment)
{
    const QString hex = QString::fromStdString(TxToHex(payment.tx));
    if (!payment.fComplete)
        return MultisigDialog::tr(
                   "Complete: false.\n"
                   "You may now send the hex below to another owner to sign.\n"
                   "Keep in mind the transaction must be passed from one owner to the next for signing.\n"
                   "Ensure all owners have imported the redeem before trying to sign. (besides creator)\n"
                   "Tx Hex: %1")
            .arg(hex);
    return MultisigDialog::tr(
               "Complete: true!\n"
               "The commit button has now been enabled for you to finalize the transaction.\n"
               "Once the commit button is clicked, the transaction will be published and coins transferred to their "
               "destinations.\n"
               "WARNING: THE ACTIONS OF THE COMMIT BUTTON ARE FINAL AND CANNOT BE REVERSED.\n"
               "Tx Id:\n%1\nTx Hex:\n%2")
        .arg(QString::fromStdString(payment.tx.GetHash().ToHex()), hex);
}

} // namespace

MultisigDialog::MultisigDialog(WalletModel& modelIn, QWidget* parent)
    : QDialog(parent, Qt::WindowSystemMenuHint | Qt::WindowTitleHint | Qt::WindowCloseButtonHint),
      ui(FillWindow(*this)),
      model(modelIn),
      addresses({"addressFrame", "addressLabel", "addressDeleteButton", tr("Address / Key %1:")}, *ui->addressList,
                *ui->addAddressScrollArea, *ui->addAddressButton),
      inputs({"txInputFrame", "txInputIdLabel", "inputDeleteButton", tr("%1. Tx Hash: "), true}, *ui->inputsList,
             *ui->txInputsScrollArea, *ui->addInputButton),
      destinations({"destinationFrame", "destinationAddressLabel", "destinationDeleteButton", tr("%1. Address: ")},
                   *ui->destinationsList, *ui->destionationsScrollArea, *ui->addDestinationButton),
      keys({"keyFrame", "keyLabel", "keyDeleteButton", tr("Key %1: "), true}, *ui->keyList, *ui->keyScrollArea,
           *ui->addPrivKeyButton)
{
    // Return presses the button of the tab that is seen.
    connect(ui->multisigTabWidget, &QTabWidget::currentChanged, this, [this] {
        const bool fPaying = ui->multisigTabWidget->currentWidget() == ui->createTransactionTab;
        (fPaying ? ui->createButton : ui->signButton)->setDefault(true);
    });
    // setText from code sends this signal too, so a payment that arrives from the create button
    // also drops the one signed before.
    connect(ui->transactionHex, &QLineEdit::textChanged, this, &MultisigDialog::ForgetPayment);
    on_addAddressButton_clicked();
    on_addAddressButton_clicked();
    on_addDestinationButton_clicked();
}

// Defined here because the header only declares Ui::MultisigDialog, and unique_ptr needs the whole
// type to delete it.
MultisigDialog::~MultisigDialog() = default;

void MultisigDialog::showTab(int index)
{
    ui->multisigTabWidget->setCurrentIndex(index);
    show();
}

// ---- Addresses

void MultisigDialog::on_addAddressButton_clicked()
{
    // Rows count whether filled or not. With 15 of them the click is refused; after one is
    // deleted, 14 are left and the next click adds again.
    if (addresses.GetFrames().size() >= kMaxKeys)
        return ShowStatus(*ui->addMultisigStatus, "error", tr("Maximum possible addresses reached. (15)"));
    auto* const address = NewField<QValidatedLineEdit>("address");
    auto* const bookButton = NewTool("addressBookButton", ":/icons/address-book", tr("Choose one of your addresses"));
    auto* const pasteButton = NewTool("addressPasteButton", ":/icons/editpaste", tr("Paste from the clipboard"));
    // The field is the context of the connection, so the lambda, which holds a pointer to it,
    // cannot run after the field is gone.
    connect(bookButton, &QToolButton::clicked, address, [this, address] { ChooseAddress(*address); });
    connect(pasteButton, &QToolButton::clicked, address,
            [address] { address->setText(QApplication::clipboard()->text()); });
    addresses.Add({address, bookButton, pasteButton});
}

// Waits until the book is closed; the field keeps its text unless a choice was accepted.
void MultisigDialog::ChooseAddress(QLineEdit& field)
{
    AddressBookPage book(AddressBookPage::Choose, AddressBookPage::Receiving, this);
    book.setModel(model.getAddressTableModel());
    if (book.exec() == Accepted)
        field.setText(book.getReturnValue());
}

void MultisigDialog::on_addMultisigButton_clicked()
{
    std::vector<std::string> texts;
    // Blank rows are left out, so two filled rows out of five give two keys.
    for (const QFrame* frame : addresses.GetFrames())
        if (const QString text = FieldOf(*frame, "address").text().trimmed(); !text.isEmpty())
            texts.push_back(text.toStdString());
    // The spin box is read now, in the capture, because the body runs on the worker, where widgets
    // must not be touched.
    AddAddress([&, nRequired = ui->enterMSpinbox->value()](CWallet& wallet, const std::string& strLabel) {
        return AddSharedAddress(wallet, nRequired, texts, strLabel);
    });
}

void MultisigDialog::on_importAddressButton_clicked()
{
    AddAddress([strRedeem = ui->importRedeem->text().toStdString()](CWallet& wallet, const std::string& strLabel) {
        return ImportSharedAddress(wallet, strRedeem, strLabel);
    });
}

// The common end of making and importing: `add` supplies the script, and the same call to the
// wallet finds out whether the others could pay without this owner.
void MultisigDialog::AddAddress(const std::function<CScript(CWallet&, const std::string&)>& add)
{
    TellFailure(*ui->addMultisigStatus, [&] {
        const std::string strLabel = ui->multisigAddressLabel->text().toStdString();
        CScript script;
        // The script comes out by reference, since the return value is taken by the answer about
        // the others. It is read only after AskWallet has returned.
        const bool fOthersSuffice = model.AskWallet([&](CWallet& wallet) {
            script = add(wallet, strLabel);
            return CanOthersPay(wallet, script);
        });
        model.Poll(); // else the progress of the search stays in front a little longer, and takes the next click
        // The address is derived from the hash of the script alone, so owners who import the same
        // redeem get the same address. The redeem is the third line of the text, or the fourth
        // when the note about the other owners is put in.
        ShowStatus(*ui->addMultisigStatus, "",
                   tr("Multisignature address %1 has been added to the wallet.%2\n"
                      "Send the redeem below for other owners to import:\n%3")
                       .arg(QString::fromStdString(CEncodedAddress(CScriptID(script)).ToBase58()),
                            fOthersSuffice ? "\n" + tr("The other owners can spend its money without you.") : "",
                            QString::fromStdString(script.ToText())));
    });
}

// ---- Payments

void MultisigDialog::on_pushButtonCoinControl_clicked()
{
    CoinControlDialog dialog(this, true);
    dialog.setModel(&model, {}, chosenCoins);
    dialog.exec();
    // What the dialog has chosen is taken over however it was closed, as the result of exec is not
    // looked at.
    updateCoinControl(dialog.getChosen());
}

// Both labels are set wherever the choice is replaced, so they agree with chosenCoins. The sum is
// made from the member because the parameter has been moved from.
void MultisigDialog::updateCoinControl(std::vector<CWalletCoin> coins)
{
    chosenCoins = std::move(coins);
    const CChosenCoins sum(chosenCoins);
    ui->labelQuantity_int->setText(QString::number(sum.nQuantity));
    ui->labelAmount_int->setText(QString::fromStdString(FormatAmount(sum.nAmount)));
}

void MultisigDialog::on_addInputButton_clicked()
{
    auto* const voutLabel = NewField<QLabel>("txInputVoutLabel");
    voutLabel->setText(tr("Vout Position: "));
    inputs.Add({NewField<QLineEdit>("txInputId"), voutLabel, NewField<QSpinBox>("txInputVout")});
}

void MultisigDialog::on_addDestinationButton_clicked()
{
    auto* const address = NewField<QValidatedLineEdit>("destinationAddress");
    auto* const amountLabel = NewField<QLabel>("destinationAmountLabel");
    amountLabel->setText(tr("Amount: "));
    auto* const amount = NewField<MertuneAmountField>("destinationAmount");
    amount->setDisplayUnit(model.getOptionsModel()->getDisplayUnit());
    // Add has to come first: the frame that it returns is handed on along with the address field.
    GUIUtil::setupAddressWidget(address, &destinations.Add({address, amountLabel, amount}));
}

// Marks the fields as it reads them, despite being const. Without any rows it returns an empty
// list, not nullopt, and the caller goes on to the wallet with it.
std::optional<std::vector<CTxOut>> MultisigDialog::ReadDestinations() const
{
    std::vector<CTxOut> outputs;
    bool fValid = true;
    for (const QFrame* frame : destinations.GetFrames()) {
        auto& address = FieldOf<QValidatedLineEdit>(*frame, "destinationAddress");
        auto& amount = FieldOf<MertuneAmountField>(*frame, "destinationAmount");
        const bool fAddress = WalletModel::validateAddress(address.text());
        address.setValid(fAddress);
        // validate() stands left of the && on purpose: the other way round, a wrong address would
        // keep a wrong amount from being marked.
        fValid &= amount.validate() && fAddress; // all of them, so that each shows what is wrong
        // An output is made for a wrong address too; fValid is false by then, and the whole list
        // is dropped below.
        outputs.emplace_back(amount.value(),
                             BuildScriptForDestination(CEncodedAddress(address.text().toStdString()).GetDestination()));
    }
    return fValid ? std::optional(std::move(outputs)) : std::nullopt;
}

void MultisigDialog::on_createButton_clicked()
{
    ui->createButtonStatus->clear(); // it tells of the last payment
    const std::set<COutPoint> chosen = OutPointsOf(chosenCoins);
    std::vector<COutPoint> coins(chosen.begin(), chosen.end());
    // Typed inputs count only when no coins are chosen; the two are not mixed.
    if (coins.empty())
        for (const QFrame* frame : inputs.GetFrames()) {
            const std::string strTxid = FieldOf(*frame, "txInputId").text().toStdString();
            if (strTxid.empty())
                return ShowStatus(*ui->createButtonStatus, "error", tr("Invalid Tx Hash."));
            coins.emplace_back(uint256(strTxid), FieldOf<QSpinBox>(*frame, "txInputVout").value());
        }
    const std::optional<std::vector<CTxOut>> outputs = ReadDestinations();
    // No message is needed, as ReadDestinations has marked the fields that are wrong.
    if (!outputs)
        return;
    TellFailure(*ui->createButtonStatus, [&] {
        const CSharedPayment payment = model.AskWallet([&](const CWallet& wallet) {
            return BuildSharedPayment(wallet, coins, *outputs, model.getRelayPolicy().minRelayFeeRate);
        });
        ShowStatus(*ui->createButtonStatus, "",
                   tr("Transaction has successfully created with a fee of %1.\n"
                      "The transaction has been automatically imported to the sign tab.\n"
                      "Please continue on to sign the tx from this wallet, to access the hex to send to other owners.")
                       .arg(QString::fromStdString(FormatAmount(payment.GetFee()))));
        // This sets off ForgetPayment, which clears the status of the sign tab but not the message
        // just shown on this one.
        ui->transactionHex->setText(QString::fromStdString(TxToHex(payment.tx)));
    });
}

// ---- Signatures

void MultisigDialog::on_addPrivKeyButton_clicked()
{
    if (keys.GetFrames().size() >= kMaxKeys)
        return ShowStatus(*ui->signButtonStatus, "error", tr("Maximum (15)"));
    auto* const key = NewField<QLineEdit>("key");
    key->setEchoMode(QLineEdit::Password);
    keys.Add({key});
}

// Runs when the hex changes, before each signing and after publishing. It clears the status as
// well, so a message has to be shown after it.
void MultisigDialog::ForgetPayment()
{
    workingTx = {};
    ui->commitButton->setEnabled(false);
    ui->signButtonStatus->clear();
}

void MultisigDialog::ShowPayment(CSharedPayment payment, const QString& text)
{
    workingTx = std::move(payment);
    // The one place that enables the commit button, and always for the payment stored just above.
    ui->commitButton->setEnabled(workingTx.fComplete);
    ShowStatus(*ui->signButtonStatus, "",
               workingTx.Describe(model.getOptionsModel()->getDisplayUnit()) + "\n\n" + text);
}

void MultisigDialog::on_signButton_clicked()
{
    // Comes before anything that can throw: if reading or signing fails, the button stays disabled
    // and no older payment can be sent.
    ForgetPayment();
    TellFailure(*ui->signButtonStatus, [this] {
        CSharedPayment payment =
            model.AskWallet([strHex = ui->transactionHex->text().toStdString()](const CWallet& wallet) {
                return ReadSharedPayment(wallet, strHex);
            });
        // A payment that arrives complete needs neither keys nor the passphrase.
        if (payment.fComplete)
            return ShowPayment(std::move(payment),
                               tr("This transaction is ready to commit. \nThe commit button in now enabled."));

        std::vector<SecureString> privateKeys;
        for (const QFrame* frame : keys.GetFrames())
            privateKeys.push_back(GUIUtil::ReadSecret(FieldOf(*frame, "key")));
        // Without key rows the wallet signs with its own keys, so it may have to be unlocked. A
        // blank row counts as a key: it suppresses this request and then fails as an invalid key.
        if (privateKeys.empty())
            model.requestUnlock(PassphraseContext::Multisignature);
        model.AskWallet([&](const CWallet& wallet) { SignSharedPayment(wallet, privateKeys, payment); });

        // Must be made before the payment is moved away in the next line.
        const QString text = TellOfSignatures(payment);
        ShowPayment(std::move(payment), text);
    });
}

void MultisigDialog::on_commitButton_clicked()
{
    TellFailure(*ui->signButtonStatus, [this] {
        // If this throws, workingTx and the enabled button stay as they are, and the user can
        // press again.
        model.AskWallet([this](CWallet& wallet) { CommitSharedPayment(wallet, workingTx); });
        const QString txid = QString::fromStdString(workingTx.tx.GetHash().ToHex());
        // The id is taken before this call, which empties workingTx, and the message follows it,
        // since the status is cleared too.
        ForgetPayment();
        ShowStatus(*ui->signButtonStatus, "",
                   tr("Transaction has been successfully published with transaction ID:\n %1").arg(txid));
        const std::set<COutPoint> chosen = OutPointsOf(chosenCoins);
        updateCoinControl(model.getOutputs({chosen.begin(), chosen.end()})); // some are spent now
    });
}
