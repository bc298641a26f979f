#pragma once

#include <QDialog>
#include <QString>

#include <memory>

class AddressTableModel;
class QMenu;
class QSortFilterProxyModel;

namespace Ui {
class AddressBookPage;
}

// One half of the address book: those whom the user pays, or his own addresses.
class AddressBookPage : public QDialog
{
    Q_OBJECT

public:
    enum Mode
    {
        Choose, // one address, which getReturnValue then tells
        Manage,
    };
    enum Tab
    {
        Sending,
        Receiving,
    };

    AddressBookPage(Mode mode, Tab tabIn, QWidget* parent);
    ~AddressBookPage() override;

    // Once. Not owned.
    void setModel(AddressTableModel* pModel);
    QString getReturnValue() const { return returnValue; }

public Q_SLOTS:
    // Without a chosen address nothing is accepted.
    void done(int retval) override;

private:
    void SetUpMode(Mode mode);
    void FillMenu();
    void selectionChanged();

    void NewAddress();
    void EditSelected();
    void CopySelected(int column);
    void DeleteSelected();
    void Export();
    // An address that the user has made is selected as soon as the model has it.
    void selectNewAddress();

    const std::unique_ptr<Ui::AddressBookPage> ui;
    const Tab tab;
    QMenu* const contextMenu;
    QSortFilterProxyModel* const proxyModel;
    AddressTableModel* model = nullptr;
    QString returnValue;
    QString newAddressToSelect;
};
