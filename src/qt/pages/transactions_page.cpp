/*
 * Puts a TransactionView between a heading and a row with the sum of the selection and the export
 * button. The page keeps no state of its own beyond the list: it wires the list's signals to the
 * label and to its own message signal, and hands calls on to the list.
 */
#include "qt/pages/transactions_page.h"

#include "qt/pages/transaction_view.h"

#include <QFont>
#include <QFrame>
#include <QHBoxLayout>
#include <QLabel>
#include <QPushButton>
#include <QVBoxLayout>

#include <initializer_list>

// The widgets are made without a parent; the layout set on this page adopts them, so the page
// deletes them, the list included.
TransactionsPage::TransactionsPage(WalletModel& model) : list(new TransactionView)
{
    auto* header = new QFrame;
    header->setObjectName("frame_Header"); // for the style sheet
    auto* title = new QLabel(tr("HISTORY"));
    QFont large;
    large.setPointSize(20);
    large.setBold(true);
    title->setFont(large);
    auto* headerLayout = new QHBoxLayout(header);
    headerLayout->setContentsMargins(0, 0, 0, 0);
    headerLayout->addWidget(title);

    auto* sum = new QLabel;
    sum->setObjectName("transactionSum");
    sum->setMinimumWidth(200);
    sum->setTextInteractionFlags(Qt::TextSelectableByMouse);
    connect(list, &TransactionView::trxAmount, sum, &QLabel::setText);
    auto* exportButton = new QPushButton(QIcon(":/icons/export"), tr("&Export"));
    exportButton->setToolTip(tr("Export the data in the current tab to a file"));
    connect(exportButton, &QPushButton::clicked, list, &TransactionView::exportClicked);
    auto* buttons = new QHBoxLayout;
    buttons->addStretch();
    for (QWidget* widget : std::initializer_list<QWidget*>{new QLabel(tr("Selected amount:")), sum, exportButton})
        buttons->addWidget(widget);

    auto* layout = new QVBoxLayout(this);
    layout->addWidget(header);
    layout->addWidget(list);
    layout->addLayout(buttons);

    list->setModel(&model);
    // The list only reports a double click. What follows is decided here, and showDetails goes by
    // the selected row, not by the index in the signal.
    connect(list, &TransactionView::doubleClicked, list, &TransactionView::showDetails);
    connect(list, &TransactionView::message, this, &TransactionsPage::message);
}

void TransactionsPage::focusTransaction(const QModelIndex& index)
{
    list->focusTransaction(index);
}
