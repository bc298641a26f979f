/*
 * Lets the user edit and switch the list of addresses that get a percentage of the wallet's
 * rewards. Each button has a slot that reads the fields, passes a function to the wallet through
 * the model's AskWallet, and shows the outcome in the message label. The functions that change the
 * list hold the wallet's lock from reading it to replacing it, so no other change can slip in
 * between. They report a ChangeResult, which the slots turn into words. The dialog itself
 * remembers only the last label that came from the address book.
 */
#include "qt/tools/multi_send_dialog.h"

#include "qt/dialogs/address_book_page.h"
#include "qt/kit/fields.h"
#include "qt/models/address_table_model.h"
#include "qt/models/payments.h"
#include "qt/models/wallet_model.h"
#include "qt/tools/status_label.h"
#include "script/address.h"
#include "ui_multi_send_dialog.h"
#include "wallet/address_book.h"
#include "wallet/multisend.h"
#include "wallet/wallet.h"

#include <string>
#include <utility>

namespace {

using Entries = CMultiSend::Entries;

// AddEntry gives OverTotal, BadPercent or NotSaved, and DeleteEntries gives UnknownAddress or
// NotSaved. The list has changed only after Done.
enum class ChangeResult
{
    Done,
    OverTotal,
    BadPercent,
    UnknownAddress,
    NotSaved, // nothing has changed
};

// Returns all entries in `entries` when it is done. An empty label leaves the one that the address has.
ChangeResult AddEntry(CWallet& wallet, const std::string& strAddress, int nPercent, const std::string& strLabel,
                      Entries& entries)
{
    LOCK(wallet.cs_wallet);
    entries = wallet.multiSend.GetSettings().vEntries;
    // Comes before the check for too small a number, which does no harm: 0 or less cannot push a
    // list of at most 100 over the limit. With 40 in the list, 60 still fits and 61 does not.
    if (CMultiSend::SumOfPercents(entries) + nPercent > 100)
        return ChangeResult::OverTotal;
    if (nPercent < 1)
        return ChangeResult::BadPercent;
    // An address that is already listed gets a further entry. The old one is neither replaced nor
    // raised.
    entries.emplace_back(strAddress, nPercent);
    if (!wallet.multiSend.ReplaceEntries(entries))
        return ChangeResult::NotSaved;
    const CTxDestination destination = CEncodedAddress(strAddress).GetDestination();
    // Labelled only after the list is saved, so a failed save leaves the address book as it was.
    // An address that is not in the book is entered even without a label.
    if (!strLabel.empty() || !wallet.addressBook.GetEntries().contains(destination))
        LabelPayee(wallet, destination, strLabel);
    return ChangeResult::Done;
}

ChangeResult DeleteEntries(CWallet& wallet, const std::string& strAddress)
{
    LOCK(wallet.cs_wallet);
    Entries entries = wallet.multiSend.GetSettings().vEntries;
    // Removes all entries of the address at once. The text must match exactly, since it is not
    // parsed.
    if (std::erase_if(entries, [&](const auto& entry) { return entry.first == strAddress; }) == 0)
        return ChangeResult::UnknownAddress;
    return wallet.multiSend.ReplaceEntries(std::move(entries)) ? ChangeResult::Done : ChangeResult::NotSaved;
}

CMultiSendSettings ReadSettings(const CWallet& wallet)
{
    return wallet.multiSend.GetSettings();
}

QString LineOf(const Entries::value_type& entry)
{
    return QString::fromStdString(entry.first) + " - " + QString::number(entry.second) + "%\n";
}

} // namespace

MultiSendDialog::MultiSendDialog(WalletModel& modelIn, QWidget* parent)
    : QDialog(parent, Qt::WindowSystemMenuHint | Qt::WindowTitleHint | Qt::WindowCloseButtonHint),
      ui(std::make_unique<Ui::MultiSendDialog>()),
      model(modelIn)
{
    ui->setupUi(this);
    // The dialog is the validator's parent and deletes it.
    ui->multiSendAddressEdit->setValidator(new MertuneAddressEntryValidator(this));
    // Also fires when ChooseAddress fills the field, so a chosen address brings its label along
    // without further code.
    connect(ui->multiSendAddressEdit, &QLineEdit::textChanged, this, &MultiSendDialog::updateLabel);
    connect(ui->addressBookButton, &QToolButton::clicked, this, &MultiSendDialog::ChooseAddress);
    connect(ui->viewButton, &QPushButton::clicked, this, &MultiSendDialog::View);
    connect(ui->addButton, &QPushButton::clicked, this, &MultiSendDialog::Add);
    connect(ui->deleteButton, &QPushButton::clicked, this, &MultiSendDialog::Delete);
    connect(ui->activateButton, &QPushButton::clicked, this, &MultiSendDialog::Activate);
    connect(ui->disableButton, &QPushButton::clicked, this, &MultiSendDialog::Deactivate);
    updateCheckBoxes();
}

// Stands here because the header only declares Ui::MultiSendDialog, and the unique_ptr needs the
// whole type to delete it.
MultiSendDialog::~MultiSendDialog() = default;

void MultiSendDialog::updateCheckBoxes()
{
    const CMultiSendSettings settings = model.AskWallet(ReadSettings);
    ui->multiSendStakeCheckBox->setChecked(settings.fOnStake);
    ui->multiSendMasternodeCheckBox->setChecked(settings.fOnMasternodeReward);
}

void MultiSendDialog::updateLabel(const QString& address)
{
    const QString label = model.getAddressTableModel()->labelForAddress(address);
    // A label from the book always replaces what stands there. An address without one clears the
    // field only if it still shows the last label from the book. So "Joe" goes when the address is
    // no longer Joe's, while a label typed by hand stays.
    if (!label.isEmpty() || ui->labelAddressLabelEdit->text() == labelFromBook)
        ui->labelAddressLabelEdit->setText(label);
    // Set even when the field was left alone, so that the next change is compared with the address
    // before it.
    labelFromBook = label;
}

void MultiSendDialog::ChooseAddress()
{
    AddressBookPage book(AddressBookPage::Choose, AddressBookPage::Sending, this);
    book.setModel(model.getAddressTableModel());
    if (book.exec() != Accepted)
        return;
    ui->multiSendAddressEdit->setText(book.getReturnValue());
    ui->multiSendAddressEdit->setFocus();
}

void MultiSendDialog::View()
{
    const CMultiSendSettings settings = model.AskWallet(ReadSettings);
    // Stakes and masternode rewards are switched apart from each other, which gives four headings.
    QString text = settings.fOnStake && settings.fOnMasternodeReward
                       ? tr("MultiSend Active for Stakes and Masternode Rewards")
                   : settings.fOnStake            ? tr("MultiSend Active for Stakes")
                   : settings.fOnMasternodeReward ? tr("MultiSend Active for Masternode Rewards")
                                                  : tr("MultiSend Not Active");
    text += '\n';
    const AddressTableModel& book = *model.getAddressTableModel();
    for (const Entries::value_type& entry : settings.vEntries) {
        const int row = book.lookupAddress(QString::fromStdString(entry.first));
        text += book.index(row, AddressTableModel::LabelColumn).data().toString() + " - " + LineOf(entry);
    }
    ShowStatus(*ui->message, "ok", text);
}

void MultiSendDialog::Add()
{
    const QString address = ui->multiSendAddressEdit->text();
    // AddEntry does not check the address again, so this has to come first.
    if (!WalletModel::validateAddress(address)) {
        ShowStatus(*ui->message, "error",
                   tr("The entered address: %1 is invalid.\nPlease check the address and try again.").arg(address));
        return ui->multiSendAddressEdit->setFocus();
    }
    const int nPercent = ui->multiSendPercentEdit->text().toInt(); // 0 when it is none
    Entries entries;
    // The label is read before the wallet is asked. The entries come back through the reference,
    // so the list shown is the one that was saved, without a second question.
    const ChangeResult result =
        model.AskWallet([&, strLabel = ui->labelAddressLabelEdit->text().toStdString()](CWallet& wallet) {
            return AddEntry(wallet, address.toStdString(), nPercent, strLabel, entries);
        });
    if (result == ChangeResult::Done) {
        QString text = tr("MultiSend Vector") + '\n';
        for (const Entries::value_type& entry : entries)
            text += LineOf(entry);
        return ShowStatus(*ui->message, "ok", text);
    }
    const bool fBadPercent = result == ChangeResult::BadPercent;
    // AddEntry does not return UnknownAddress, so the last text is left for NotSaved.
    ShowStatus(*ui->message, "error",
               fBadPercent ? tr("Please Enter 1 - 100 for percent.")
               : result == ChangeResult::OverTotal
                   ? tr("The total amount of your MultiSend vector is over 100% of your stake reward")
                   : tr("Failed to save the MultiSend vector to the database. Nothing has changed."));
    (fBadPercent ? ui->multiSendPercentEdit : ui->multiSendAddressEdit)->setFocus();
}

// The address is not validated, so an entry that is no valid address can still be removed.
void MultiSendDialog::Delete()
{
    const QString address = ui->multiSendAddressEdit->text();
    const ChangeResult result =
        model.AskWallet([&](CWallet& wallet) { return DeleteEntries(wallet, address.toStdString()); });
    if (result == ChangeResult::Done)
        ShowStatus(*ui->message, "ok", tr("Removed %1").arg(address));
    else
        ShowStatus(*ui->message, "error",
                   result == ChangeResult::NotSaved
                       ? tr("Failed to save the MultiSend vector to the database. Nothing has changed.")
                       : tr("Could not locate address"));
    // Brings the boxes back to what the wallet has. A tick that was not activated is lost.
    updateCheckBoxes();
}

void MultiSendDialog::Activate()
{
    const bool fOnStake = ui->multiSendStakeCheckBox->isChecked();
    const bool fOnMasternodeReward = ui->multiSendMasternodeCheckBox->isChecked();
    // Checked in this order: a list with entries, a chosen kind of reward, then the first address.
    // Switch is reached only when all three hold.
    const Entries entries = model.AskWallet(ReadSettings).vEntries;
    QString text;
    if (entries.empty())
        text = tr("Unable to activate MultiSend, check MultiSend vector");
    else if (!fOnStake && !fOnMasternodeReward)
        text = tr("Need to select to send on stake and/or masternode rewards");
    else if (!CEncodedAddress(entries.front().first).IsValid())
        text = tr("First Address Not Valid");
    else if (model.AskWallet([&](CWallet& wallet) { return wallet.multiSend.Switch(fOnStake, fOnMasternodeReward); }))
        text = tr("MultiSend activated");
    else
        text = tr("MultiSend activated but writing settings to DB failed");
    ShowStatus(*ui->message, "ok", text);
}

void MultiSendDialog::Deactivate()
{
    // The check boxes are left as they are, so the user can activate the same choice again.
    const bool fStored = model.AskWallet([](CWallet& wallet) { return wallet.multiSend.Switch(false, false); });
    ShowStatus(*ui->message, "",
               fStored ? tr("MultiSend deactivated") : tr("MultiSend deactivated but writing settings to DB failed"));
}
