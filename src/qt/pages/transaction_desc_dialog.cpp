/*
 * Puts one ready HTML text into a dialog; the form object may go when the constructor ends, as the
 * widgets it made belong to the dialog.
 */
#include "qt/pages/transaction_desc_dialog.h"

#include "ui_transaction_desc_dialog.h"

TransactionDescDialog::TransactionDescDialog(const QString& description, QWidget* parent)
    : QDialog(parent, Qt::WindowSystemMenuHint | Qt::WindowTitleHint | Qt::WindowCloseButtonHint)
{
    Ui::TransactionDescDialog ui;
    ui.setupUi(this);
    ui.detailText->setHtml(description);
}
