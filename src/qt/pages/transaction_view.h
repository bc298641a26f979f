#pragma once

#include "qt/models/transaction_table_model.h"
#include "qt/pages/transaction_filter_proxy.h"

#include <QModelIndex>
#include <QTimer>
#include <QWidget>

class QBoxLayout;
class QComboBox;
class QDateTimeEdit;
class QFrame;
class QLineEdit;
class QMenu;
class QTableView;
class WalletModel;

// The page with all payments, and what people search them by.
class TransactionView : public QWidget
{
    Q_OBJECT

public:
    explicit TransactionView(QWidget* parent = nullptr);

    // Once. Not owned.
    void setModel(WalletModel* pModel);

    // Of the first selected row.
    void showDetails();
    void editLabel();
    // Selects the row, and shows where it is. The index is one of the TransactionTableModel.
    void focusTransaction(const QModelIndex& index);
    // What the page shows now, into a file that the user chooses.
    void exportClicked();

Q_SIGNALS:
    void doubleClicked(const QModelIndex& index);
    void message(QString title, QString message, unsigned int style);
    // The sum of the selected rows, as rich text.
    void trxAmount(QString amount);

protected:
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    void AddFilters(QBoxLayout& row);
    void createRangeFrame();
    void FillMenu();
    void AddExplorers();
    void SetUpTable();

    void chooseDate(int idx);
    void dateRangeChanged();
    void chooseType(int idx);
    void changedAmount();
    void updateWatchOnlyColumn(bool fHaveWatchOnly);
    void computeSum();

    const TransactionTableModel::CRow& RowAt(const QModelIndex& shown) const;
    // Null when none is selected.
    const TransactionTableModel::CRow* SelectedRow() const;
    void openThirdPartyTxUrl(QString url) const;

    WalletModel* walletModel = nullptr;
    TransactionFilterProxy* const proxyModel;
    QTableView* const transactionTable;
    QComboBox* const watchOnlyFilterBox;
    QComboBox* const dateFilterBox;
    QComboBox* const typeFilterBox;
    QLineEdit* const searchEdit;
    QLineEdit* const minAmountEdit;
    QFrame* const rangeFrame;
    QDateTimeEdit* const rangeFromEdit;
    QDateTimeEdit* const rangeToEdit;
    QMenu* const contextMenu;
    QTimer sumTimer; // so that a change of many rows is one
};
