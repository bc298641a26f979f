#pragma once

#include <QDialog>

// Shows all about one transaction, as it was when somebody asked.
class TransactionDescDialog : public QDialog
{
    Q_OBJECT

public:
    // What TransactionDesc::toHTML tells.
    TransactionDescDialog(const QString& description, QWidget* parent);
};
