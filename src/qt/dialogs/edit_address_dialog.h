#pragma once

#include <QDialog>
#include <QString>

#include <memory>

class AddressTableModel;

namespace Ui {
class EditAddressDialog;
}

// Makes an entry of the address book, or changes one. It closes once the book takes what the user has typed.
class EditAddressDialog : public QDialog
{
    Q_OBJECT

public:
    enum Mode
    {
        NewReceiving, // the wallet has an address for it
        NewSending,
        EditReceiving, // the label alone
        EditSending,
    };

    EditAddressDialog(Mode modeIn, QWidget* parent);
    ~EditAddressDialog() override;

    // Not owned.
    void setModel(AddressTableModel* pModel) { model = pModel; }
    // The entry to change, by its row in the model.
    void loadRow(int row);
    // For a new entry: the user need not type it.
    void setAddress(const QString& text);
    // Of the entry, once the user has accepted.
    QString getAddress() const { return address; }

public Q_SLOTS:
    void accept() override;

private:
    // Whether the book has it now.
    bool saveCurrentRow();

    const std::unique_ptr<Ui::EditAddressDialog> ui;
    const Mode mode;
    AddressTableModel* model = nullptr;
    QString address;
};
