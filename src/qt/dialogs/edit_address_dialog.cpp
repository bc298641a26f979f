/*
 * Edits one entry of the address book, or adds one, through a model that the caller provides. The
 * model has to be set before loadRow, which reads the entry from it; a new entry may get its
 * address from setAddress instead. Accepting writes the fields to the model and closes the dialog
 * if that worked. Otherwise the model's edit status picks the message, and the dialog stays open
 * for another try.
 */
#include "qt/dialogs/edit_address_dialog.h"

#include "qt/kit/fields.h"
#include "qt/models/address_table_model.h"
#include "ui_edit_address_dialog.h"

#include <QMessageBox>

EditAddressDialog::EditAddressDialog(Mode modeIn, QWidget* parent)
    : QDialog(parent), ui(std::make_unique<Ui::EditAddressDialog>()), mode(modeIn)
{
    ui->setupUi(this);
    GUIUtil::setupAddressWidget(ui->addressEdit, this);
    setWindowTitle(mode == NewReceiving    ? tr("New receiving address")
                   : mode == NewSending    ? tr("New sending address")
                   : mode == EditReceiving ? tr("Edit receiving address")
                                           : tr("Edit sending address"));
    // A receiving address cannot be typed, so in those modes the label is all that can be changed.
    ui->addressEdit->setEnabled(mode == NewSending || mode == EditSending);
    ui->labelEdit->setFocus();
}

EditAddressDialog::~EditAddressDialog() = default;

void EditAddressDialog::loadRow(int row)
{
    ui->labelEdit->setText(model->index(row, AddressTableModel::LabelColumn).data(Qt::EditRole).toString());
    setAddress(model->index(row, AddressTableModel::AddressColumn).data(Qt::EditRole).toString());
}

void EditAddressDialog::setAddress(const QString& text)
{
    // Kept apart from the field, which the user may change: the old address is what finds the
    // entry again when it is saved.
    address = text;
    ui->addressEdit->setText(text);
}

bool EditAddressDialog::saveCurrentRow()
{
    using Table = AddressTableModel;
    const QString label = ui->labelEdit->text();
    QString saved = ui->addressEdit->text();
    // Rows may have moved since the dialog opened. An entry that has gone meanwhile is made anew.
    const bool fNew = mode == NewReceiving || mode == NewSending;
    // If the user turns address A into B, the row is looked up by A and then given B. The value -1
    // means that there is no such row, so one is added.
    const int row = fNew ? -1 : model->lookupAddress(address);
    if (row == -1)
        saved = model->addRow(mode == NewReceiving ? Table::ReceiveTag : Table::SendTag, label, saved);
    else
        model->editRow(row, label, saved);
    // Pressing OK with nothing altered counts as success. After a failure the old address is kept,
    // so the next try still finds the entry.
    if (model->getEditStatus() != Table::EditOk && model->getEditStatus() != Table::EditNoChange)
        return false;
    address = saved;
    return true;
}

void EditAddressDialog::accept()
{
    if (!model)
        return;
    if (saveCurrentRow())
        return QDialog::accept();
    // Taken from the field, since the member still holds the address from before the failed
    // attempt.
    const QString typed = ui->addressEdit->text();
    switch (model->getEditStatus()) {
    case AddressTableModel::EditInvalidAddress:
        QMessageBox::warning(this, windowTitle(),
                             tr("The entered address \"%1\" is not a valid VRX address.").arg(typed));
        return;
    case AddressTableModel::EditDuplicateAddress:
        QMessageBox::warning(this, windowTitle(),
                             tr("The entered address \"%1\" is already in the address book.").arg(typed));
        return;
    case AddressTableModel::EditUnlockFailed:
        QMessageBox::critical(this, windowTitle(), tr("Could not unlock wallet."));
        return;
    case AddressTableModel::EditKeyGenerationFailed:
        QMessageBox::critical(this, windowTitle(), tr("New key generation failed."));
        return;
    // The first two do not get here, because saveCurrentRow returns true for them.
    case AddressTableModel::EditOk:
    case AddressTableModel::EditNoChange:
    case AddressTableModel::EditWriteFailed:
        return;
    }
}
