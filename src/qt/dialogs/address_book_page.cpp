#include "qt/dialogs/address_book_page.h"

#include "qt/dialogs/edit_address_dialog.h"
#include "qt/kit/csv_writer.h"
#include "qt/kit/file_dialogs.h"
#include "qt/kit/tables.h"
#include "qt/models/address_table_model.h"
#include "ui_address_book_page.h"

#include <QCursor>
#include <QHeaderView>
#include <QItemSelectionModel>
#include <QMenu>
#include <QMessageBox>
#include <QSortFilterProxyModel>

AddressBookPage::AddressBookPage(Mode mode, Tab tabIn, QWidget* parent)
    : QDialog(parent, Qt::WindowSystemMenuHint | Qt::WindowTitleHint | Qt::WindowCloseButtonHint),
      ui(std::make_unique<Ui::AddressBookPage>()),
      tab(tabIn),
      contextMenu(new QMenu(this)),
      proxyModel(new QSortFilterProxyModel(this))
{
    ui->setupUi(this);
    SetUpMode(mode);
    FillMenu();
    ui->labelExplanation->setText(
        tab == Sending ? tr("These are your VRX addresses for sending payments. Always check the amount and the "
                            "receiving address before sending coins.")
                       : tr("These are your VRX addresses for receiving payments. It is recommended to use a new "
                            "receiving address for each transaction."));
    ui->deleteAddress->setVisible(tab == Sending);

    connect(ui->newAddress, &QPushButton::clicked, this, &AddressBookPage::NewAddress);
    connect(ui->copyAddress, &QPushButton::clicked, this, [this] { CopySelected(AddressTableModel::AddressColumn); });
    connect(ui->deleteAddress, &QPushButton::clicked, this, &AddressBookPage::DeleteSelected);
    connect(ui->exportButton, &QPushButton::clicked, this, &AddressBookPage::Export);
    connect(ui->closeButton, &QPushButton::clicked, this, &AddressBookPage::accept);
}

AddressBookPage::~AddressBookPage() = default;

void AddressBookPage::SetUpMode(Mode mode)
{
    if (mode == Manage) {
        setWindowTitle(tab == Sending ? tr("Sending addresses") : tr("Receiving addresses"));
        return;
    }
    setWindowTitle(tab == Sending ? tr("Choose the address to send coins to")
                                  : tr("Choose the address to receive coins with"));
    connect(ui->tableView, &QTableView::doubleClicked, this, &AddressBookPage::accept);
    ui->tableView->setEditTriggers(QTableView::NoEditTriggers);
    ui->tableView->setFocus();
    ui->closeButton->setText(tr("C&hoose"));
    ui->closeButton->setDefault(true); // Enter in the table chooses
    ui->exportButton->hide();
}

void AddressBookPage::FillMenu()
{
    contextMenu->addAction(tr("&Copy Address"), this, [this] { CopySelected(AddressTableModel::AddressColumn); });
    contextMenu->addAction(tr("Copy &Label"), this, [this] { CopySelected(AddressTableModel::LabelColumn); });
    contextMenu->addAction(tr("&Edit"), this, &AddressBookPage::EditSelected);
    if (tab == Sending)
        contextMenu->addAction(ui->deleteAddress->text(), this, &AddressBookPage::DeleteSelected);
    connect(ui->tableView, &QTableView::customContextMenuRequested, this, [this](const QPoint& point) {
        if (ui->tableView->indexAt(point).isValid())
            contextMenu->popup(QCursor::pos());
    });
}

void AddressBookPage::setModel(AddressTableModel* pModel)
{
    model = pModel;
    if (!model)
        return;
    proxyModel->setSourceModel(model);
    proxyModel->setSortCaseSensitivity(Qt::CaseInsensitive);
    proxyModel->setFilterRole(AddressTableModel::KindRole);
    proxyModel->setFilterFixedString(tab == Sending ? AddressTableModel::SendTag : AddressTableModel::ReceiveTag);

    ui->tableView->setModel(proxyModel);
    ui->tableView->sortByColumn(AddressTableModel::LabelColumn, Qt::AscendingOrder);
    QHeaderView& header = *ui->tableView->horizontalHeader();
    header.setSectionResizeMode(AddressTableModel::LabelColumn, QHeaderView::Stretch);
    header.setSectionResizeMode(AddressTableModel::AddressColumn, QHeaderView::ResizeToContents);

    connect(ui->tableView->selectionModel(), &QItemSelectionModel::selectionChanged, this,
            &AddressBookPage::selectionChanged);
    connect(proxyModel, &QSortFilterProxyModel::rowsInserted, this, &AddressBookPage::selectNewAddress);
    selectionChanged();
}

void AddressBookPage::selectionChanged()
{
    const bool fSelected = ui->tableView->selectionModel()->hasSelection();
    ui->copyAddress->setEnabled(fSelected);
    ui->deleteAddress->setEnabled(fSelected);
}

void AddressBookPage::done(int retval)
{
    const QItemSelectionModel* const selection = ui->tableView->selectionModel();
    const QModelIndexList rows =
        selection ? selection->selectedRows(AddressTableModel::AddressColumn) : QModelIndexList();
    if (!rows.isEmpty())
        returnValue = rows.first().data().toString();
    QDialog::done(returnValue.isEmpty() ? int{Rejected} : retval);
}

// ---- What the user does

void AddressBookPage::CopySelected(int column)
{
    GUIUtil::copyEntryData(ui->tableView, column, Qt::EditRole);
}

void AddressBookPage::EditSelected()
{
    const QModelIndexList rows = ui->tableView->selectionModel()->selectedRows();
    if (rows.isEmpty())
        return;
    EditAddressDialog editor(tab == Sending ? EditAddressDialog::EditSending : EditAddressDialog::EditReceiving, this);
    editor.setModel(model);
    editor.loadRow(proxyModel->mapToSource(rows.first()).row());
    editor.exec();
}

void AddressBookPage::NewAddress()
{
    if (!model)
        return;
    EditAddressDialog editor(tab == Sending ? EditAddressDialog::NewSending : EditAddressDialog::NewReceiving, this);
    editor.setModel(model);
    if (editor.exec() != Accepted)
        return;
    newAddressToSelect = editor.getAddress();
    selectNewAddress(); // it may have come while the wallet stored it
}

void AddressBookPage::selectNewAddress()
{
    const int row = newAddressToSelect.isEmpty() ? -1 : model->lookupAddress(newAddressToSelect);
    const QModelIndex shown = proxyModel->mapFromSource(model->index(row, AddressTableModel::AddressColumn));
    if (!shown.isValid())
        return;
    ui->tableView->setFocus();
    ui->tableView->selectRow(shown.row());
    newAddressToSelect.clear();
}

void AddressBookPage::DeleteSelected()
{
    const QModelIndexList rows = ui->tableView->selectionModel()->selectedRows();
    if (!rows.isEmpty())
        proxyModel->removeRow(rows.first().row());
}

void AddressBookPage::Export()
{
    const QString file =
        GUIUtil::getSaveFileName(this, tr("Export Address List"), "", tr("Comma separated file (*.csv)"));
    if (file.isEmpty())
        return;
    CSVModelWriter writer(file);
    writer.setModel(proxyModel);
    writer.addColumn("Label", AddressTableModel::LabelColumn, Qt::EditRole);
    writer.addColumn("Address", AddressTableModel::AddressColumn, Qt::EditRole);
    if (!writer.write())
        QMessageBox::critical(
            this, tr("Exporting Failed"),
            tr("There was an error trying to save the address list to %1. Please try again.").arg(file));
}
