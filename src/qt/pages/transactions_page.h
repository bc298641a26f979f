#pragma once

#include <QString>
#include <QWidget>

class QModelIndex;
class TransactionView;
class WalletModel;

// The page "Transactions": the list of all payments with what the selected ones sum up to, and a way into a file.
class TransactionsPage : public QWidget
{
    Q_OBJECT

public:
    // The model outlives it.
    explicit TransactionsPage(WalletModel& model);

    // As TransactionView does.
    void focusTransaction(const QModelIndex& index);

Q_SIGNALS:
    void message(QString title, QString text, unsigned int nStyle);

private:
    TransactionView* const list;
};
