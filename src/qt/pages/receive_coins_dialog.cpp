/*
 * Runs the page that makes payment requests and lists the earlier ones. MakeRequest() reads the
 * form into a recipient, gets an address for it, from the address book or newly added, opens a
 * dialog with the result, empties the form and hands the request to the table model. Rows of the
 * list open the same kind of dialog again through ShowRequest(). The wallet model comes only with
 * setModel(), so code that can run earlier, such as clear() or a click on a button, has to cope
 * with a null model.
 */
#include "qt/pages/receive_coins_dialog.h"

#include "qt/dialogs/address_book_page.h"
#include "qt/kit/tables.h"
#include "qt/models/address_table_model.h"
#include "qt/models/options_model.h"
#include "qt/models/recent_requests_table_model.h"
#include "qt/models/wallet_model.h"
#include "qt/pages/receive_request_dialog.h"
#include "ui_receive_coins_dialog.h"

#include <QCursor>
#include <QMenu>
#include <QMessageBox>
#include <QPersistentModelIndex>

#include <utility>

using Requests = RecentRequestsTableModel;

ReceiveCoinsDialog::ReceiveCoinsDialog(QWidget* parent)
    : QDialog(parent, Qt::WindowSystemMenuHint | Qt::WindowTitleHint | Qt::WindowCloseButtonHint),
      ui(std::make_unique<Ui::ReceiveCoinsDialog>()),
      contextMenu(new QMenu(this))
{
    ui->setupUi(this);
    const std::initializer_list<std::pair<QString, Requests::ColumnIndex>> copies{
        {tr("Copy label"), Requests::Label},
        {tr("Copy message"), Requests::Message},
        {tr("Copy amount"), Requests::Amount},
        {tr("Copy address"), Requests::Address},
    };
    // The lambda needs a copy under its own name, since before C++20 a structured binding cannot
    // be captured directly.
    for (const auto& [text, column] : copies)
        contextMenu->addAction(text, this, [this, column = column] {
            GUIUtil::copyEntryData(ui->recentRequestsView, column, Qt::EditRole);
        });
    connect(ui->recentRequestsView, &QTableView::customContextMenuRequested, this, [this] {
        // The actions copy from the selected row, so without one there is no menu.
        if (!SelectedRows().isEmpty())
            contextMenu->popup(QCursor::pos());
    });
    connect(ui->receiveButton, &QPushButton::clicked, this, &ReceiveCoinsDialog::MakeRequest);
    connect(ui->clearButton, &QPushButton::clicked, this, &ReceiveCoinsDialog::clear);
    connect(ui->showRequestButton, &QPushButton::clicked, this, &ReceiveCoinsDialog::ShowSelected);
    connect(ui->removeRequestButton, &QPushButton::clicked, this, &ReceiveCoinsDialog::RemoveSelected);
}

ReceiveCoinsDialog::~ReceiveCoinsDialog() = default;

void ReceiveCoinsDialog::setModel(WalletModel* pModel)
{
    model = pModel;
    if (!model)
        return;
    connect(model->getOptionsModel(), &OptionsModel::displayUnitChanged, this, &ReceiveCoinsDialog::updateDisplayUnit);
    updateDisplayUnit();

    QTableView& view = *ui->recentRequestsView;
    Requests& requests = *model->getRecentRequestsTableModel();
    view.setModel(&requests);
    view.sortByColumn(Requests::Date, Qt::DescendingOrder);
    view.setColumnWidth(Requests::Date, GUIUtil::DateColumnWidth(&view));
    view.setColumnWidth(Requests::Label, 120);
    view.setColumnWidth(Requests::Amount, GUIUtil::AmountColumnWidth(&view));
    columnFixer = new GUIUtil::TableViewLastColumnResizingFixer(&view, 100, 100);
    // The lambda keeps a reference to the table model, which therefore has to live as long as rows
    // can be clicked.
    connect(&view, &QTableView::doubleClicked, this,
            [this, &requests](const QModelIndex& index) { ShowRequest(requests.entry(index.row()).recipient); });
    // The view gets its selection model in setModel(), so this connection must come after that
    // call. Made earlier, it would have nothing to connect to.
    connect(view.selectionModel(), &QItemSelectionModel::selectionChanged, this, [this] {
        for (QPushButton* button : {ui->showRequestButton, ui->removeRequestButton})
            button->setEnabled(ui->recentRequestsView->selectionModel()->hasSelection());
    });
}

void ReceiveCoinsDialog::resizeEvent(QResizeEvent* event)
{
    QDialog::resizeEvent(event);
    // A resize can arrive before setModel() has made the fixer.
    if (columnFixer)
        columnFixer->stretchColumnWidth(Requests::Message);
}

void ReceiveCoinsDialog::clear()
{
    ui->reqAmount->clear();
    ui->reqLabel->clear();
    ui->reqMessage->clear();
    ui->reuseAddress->setChecked(false);
    updateDisplayUnit();
}

void ReceiveCoinsDialog::updateDisplayUnit()
{
    // clear() gets here too, and accept() or reject() may call it before there is a model.
    if (model)
        ui->reqAmount->setDisplayUnit(model->getOptionsModel()->getDisplayUnit());
}

// ---- Asking

void ReceiveCoinsDialog::MakeRequest()
{
    if (!model)
        return;
    SendCoinsRecipient request;
    request.label = ui->reqLabel->text();
    request.amount = ui->reqAmount->value();
    request.message = ui->reqMessage->text();
    // Without an address the form stays as it was typed, so that the user can try again.
    if (!(ui->reuseAddress->isChecked() ? ChooseAddress(request) : DrawAddress(request)))
        return;
    // The request holds copies of the fields, so emptying the form does not change what is stored
    // afterwards.
    ShowRequest(request);
    clear();
    model->getRecentRequestsTableModel()->addNewRequest(request);
}

bool ReceiveCoinsDialog::ChooseAddress(SendCoinsRecipient& request)
{
    AddressBookPage book(AddressBookPage::Choose, AddressBookPage::Receiving, this);
    book.setModel(model->getAddressTableModel());
    if (book.exec() != QDialog::Accepted)
        return false;
    request.address = book.getReturnValue();
    // A typed label wins over the one in the book. For an address known as "Rent", an empty label
    // becomes "Rent", while "October" stays "October" and the book keeps its own.
    if (request.label.isEmpty())
        request.label = model->getAddressTableModel()->labelForAddress(request.address);
    return true;
}

bool ReceiveCoinsDialog::DrawAddress(SendCoinsRecipient& request)
{
    AddressTableModel& addresses = *model->getAddressTableModel();
    // The label goes into the address book together with the new address. Whether it worked is
    // judged by the address given back, while the status only chooses the message.
    request.address = addresses.addRow(AddressTableModel::ReceiveTag, request.label, {});
    if (addresses.getEditStatus() == AddressTableModel::EditUnlockFailed)
        QMessageBox::critical(this, tr("New receiving address"), tr("Could not unlock wallet."));
    if (addresses.getEditStatus() == AddressTableModel::EditKeyGenerationFailed)
        QMessageBox::critical(this, tr("New receiving address"), tr("New key generation failed."));
    return !request.address.isEmpty();
}

// ---- What they have asked for

void ReceiveCoinsDialog::ShowRequest(const SendCoinsRecipient& request)
{
    // Not modal, so several can be open at once. Each deletes itself when closed, or goes with the
    // page, its parent.
    auto* const dialog = new ReceiveRequestDialog(request, *model->getOptionsModel(), this);
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    dialog->show();
}

QModelIndexList ReceiveCoinsDialog::SelectedRows() const
{
    // Until a model is set the view has no selection model to ask. selectedRows() lists only rows
    // that are selected in all their columns.
    return model ? ui->recentRequestsView->selectionModel()->selectedRows() : QModelIndexList();
}

void ReceiveCoinsDialog::ShowSelected()
{
    for (const QModelIndex& index : SelectedRows())
        ShowRequest(model->getRecentRequestsTableModel()->entry(index.row()).recipient);
}

// One by one: since they were selected, another order may have put others between them.
void ReceiveCoinsDialog::RemoveSelected()
{
    const QModelIndexList rows = SelectedRows();
    // Plain indexes would go stale with the first removal, while persistent ones follow their
    // rows: of rows 0 and 2, the second is at 1 once the first is gone. The first failure ends the
    // loop and leaves the remaining rows in place.
    for (const QPersistentModelIndex& index : QList<QPersistentModelIndex>(rows.begin(), rows.end()))
        if (!model->getRecentRequestsTableModel()->removeRows(index.row(), 1))
            return; // the user has been told
}
