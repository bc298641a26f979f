/*
 * Shows one recipient on one of three pages: a form to fill in, or one of two views of a payment
 * request. setValue keeps the recipient and turns to the right view for a request; getValue lays
 * the typed fields over that copy, and validate judges the form. A changed address runs
 * updateLabel, which looks for its label in the address book. Until setModel has given a model,
 * validate fails and no label is looked up.
 */
#include "qt/pages/send_coins_entry.h"

#include "qt/dialogs/address_book_page.h"
#include "qt/kit/fields.h"
#include "qt/kit/texts.h"
#include "qt/models/address_table_model.h"
#include "qt/models/options_model.h"
#include "qt/models/wallet_model.h"
#include "ui_send_coins_entry.h"

#include <QApplication>
#include <QClipboard>
#include <QPalette>
#include <QPointer>

#include <initializer_list>

SendCoinsEntry::SendCoinsEntry(QWidget* parent) : QStackedWidget(parent), ui(std::make_unique<Ui::SendCoinsEntry>())
{
    ui->setupUi(this);
    setCurrentWidget(ui->SendCoins);
    GUIUtil::setupAddressWidget(ui->payTo, this);
    ui->payTo_is->setFont(GUIUtil::fixedPitchFont());
    ui->SendCoins_InsecurePaymentRequest->setPalette(QColor("#ffff7f"));
    ui->SendCoins_SecurePaymentRequest->setPalette(QColor("#8ce877"));
    // For a request getValue returns the stored recipient, so an amount typed here would not be
    // paid.
    for (MertuneAmountField* field : {ui->payAmount_is, ui->payAmount_s})
        field->setReadOnly(true);

    connect(ui->payTo, &QLineEdit::textChanged, this, &SendCoinsEntry::updateLabel);
    connect(ui->addressBookButton, &QToolButton::clicked, this, &SendCoinsEntry::ChooseAddress);
    connect(ui->pasteButton, &QToolButton::clicked, this,
            [this] { ui->payTo->setText(QApplication::clipboard()->text()); });
    connect(ui->payAmount, &MertuneAmountField::valueChanged, this, &SendCoinsEntry::payAmountChanged);
    // Each page has its own delete button. The entry does not delete itself; that is left to
    // whoever listens to removeEntry.
    for (const QToolButton* button : {ui->deleteButton, ui->deleteButton_is, ui->deleteButton_s})
        connect(button, &QToolButton::clicked, this, [this] { Q_EMIT removeEntry(this); });
    clear();
}

// Stands here because the unique_ptr needs the full type of Ui::SendCoinsEntry to destroy it, and
// the header only declares that type.
SendCoinsEntry::~SendCoinsEntry() = default;

void SendCoinsEntry::setModel(WalletModel* pModel)
{
    model = pModel;
    if (model)
        connect(model->getOptionsModel(), &OptionsModel::displayUnitChanged, this, &SendCoinsEntry::updateDisplayUnit);
    clear();
}

bool SendCoinsEntry::validate()
{
    if (!model)
        return false;
    if (!recipient.paymentRequest.empty())
        return true; // who reads requests has checked it
    const QString address = ui->payTo->text();
    const bool fAddress = WalletModel::validateAddress(address);
    if (!fAddress)
        ui->payTo->setValid(false);
    const CAmount amount = ui->payAmount->value();
    // Dust is only tested with a valid address. With a bad address and an amount of 5 only the
    // address is marked; with an amount of 0 both are.
    const bool fAmount = amount > 0 && !(fAddress && model->isDust(address, amount));
    ui->payAmount->setValid(fAmount);
    return fAddress && fAmount;
}

SendCoinsRecipient SendCoinsEntry::getValue() const
{
    // Starts from the whole recipient, so what the form cannot edit, such as the message, comes
    // back as setValue got it.
    SendCoinsRecipient value = recipient;
    if (!recipient.paymentRequest.empty())
        return value;
    value.address = ui->payTo->text();
    value.label = ui->addAsLabel->text();
    value.amount = ui->payAmount->value();
    return value;
}

void SendCoinsEntry::setValue(const SendCoinsRecipient& value)
{
    recipient = value;
    if (!recipient.paymentRequest.empty() && recipient.authenticatedMerchant.isEmpty()) {
        ui->payTo_is->setText(recipient.address);
        ui->memoTextLabel_is->setText(recipient.message);
        ui->payAmount_is->setValue(recipient.amount);
        setCurrentWidget(ui->SendCoins_InsecurePaymentRequest);
    } else if (!recipient.paymentRequest.empty()) {
        ui->payTo_s->setText(recipient.authenticatedMerchant);
        ui->memoTextLabel_s->setText(recipient.message);
        ui->payAmount_s->setValue(recipient.amount);
        setCurrentWidget(ui->SendCoins_SecurePaymentRequest);
    } else {
        ui->messageTextLabel->setText(GUIUtil::ShortText(recipient.message));
        ui->messageTextLabel->setVisible(!recipient.message.isEmpty());
        ui->messageLabel->setVisible(!recipient.message.isEmpty());
        ui->payTo->setText(recipient.address);
        // A changed address has already run updateLabel, so the recipient's own label must come
        // later to win. If it is empty, this line wipes what the book gave, and the lookup below
        // puts it back.
        ui->addAsLabel->setText(recipient.label);
        if (recipient.label.isEmpty())
            updateLabel(recipient.address);
        ui->payAmount->setValue(recipient.amount);
    }
}

void SendCoinsEntry::setAddress(const QString& address)
{
    ui->payTo->setText(address);
    ui->payAmount->setFocus();
}

void SendCoinsEntry::ChooseAddress()
{
    if (!model)
        return;
    // Clicks that come while the book closes may remove this entry, and the book with it.
    const QPointer<AddressBookPage> book = new AddressBookPage(AddressBookPage::Choose, AddressBookPage::Sending, this);
    book->setModel(model->getAddressTableModel());
    // exec runs its own event loop. If the book is destroyed meanwhile, it returns Rejected, so
    // setAddress is not called on an entry that is gone, and the QPointer becomes null, which
    // delete accepts.
    if (book->exec() == QDialog::Accepted)
        setAddress(book->getReturnValue());
    delete book;
}

bool SendCoinsEntry::isClear() const
{
    // A request leaves payTo empty but still counts as filled.
    return ui->payTo->text().isEmpty() && recipient.paymentRequest.empty();
}

QWidget* SendCoinsEntry::setupTabChain(QWidget* prev)
{
    const auto append = [&prev](QWidget* next) {
        setTabOrder(prev, next);
        prev = next;
    };
    for (QWidget* next : std::initializer_list<QWidget*>{ui->payTo, ui->addressBookButton, ui->pasteButton,
                                                         ui->deleteButton, ui->addAsLabel})
        append(next);
    prev = ui->payAmount->setupTabChain(prev);
    // The pages that are not shown can stay in the chain, since Qt passes over hidden widgets.
    append(ui->deleteButton_is);
    prev = ui->payAmount_is->setupTabChain(prev);
    append(ui->deleteButton_s);
    return ui->payAmount_s->setupTabChain(prev);
}

void SendCoinsEntry::clear()
{
    // Goes before the label, because a changed address runs updateLabel, which may write one.
    ui->payTo->clear();
    ui->addAsLabel->clear();
    ui->payAmount->clear();
    ui->messageTextLabel->clear();
    ui->messageTextLabel->hide();
    ui->messageLabel->hide();
    updateDisplayUnit(); // clearing an amount selects whole coins
}

// A label that the user has typed stays when the address book knows none. Its own one goes with its address, or the
// user would read the name of another.
void SendCoinsEntry::updateLabel(const QString& address)
{
    if (!model)
        return;
    const QString label = model->getAddressTableModel()->labelForAddress(address);
    // Say the book knows A as Alice, and the field shows Alice. Going on to an unknown B finds an
    // empty label, the field still equals labelFromBook, and it is emptied. Had the user typed
    // Rent instead, Rent would stay until an address that the book knows replaces it.
    if (!label.isEmpty() || ui->addAsLabel->text() == labelFromBook)
        ui->addAsLabel->setText(label);
    labelFromBook = label;
}

void SendCoinsEntry::updateDisplayUnit()
{
    if (!model)
        return;
    for (MertuneAmountField* field : {ui->payAmount, ui->payAmount_is, ui->payAmount_s})
        field->setDisplayUnit(model->getOptionsModel()->getDisplayUnit());
}
