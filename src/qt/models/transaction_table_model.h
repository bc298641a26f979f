#pragma once

#include "foundation/amount.h"
#include "foundation/uint256.h"
#include "qt/models/transaction_record.h"
#include "qt/models/wallet_feed.h"

#include <QAbstractTableModel>
#include <QColor>
#include <QHash>
#include <QIcon>
#include <QSet>
#include <QSortFilterProxyModel>
#include <QString>

#include <array>
#include <cstddef>
#include <unordered_map>
#include <vector>

class AddressTableModel;
class OptionsModel;

// The list of transactions, as the wallet has told it last. New rows stand at the end, whatever their date: views put a
// TransactionOrder before it.
class TransactionTableModel : public QAbstractTableModel
{
    Q_OBJECT

public:
    enum ColumnIndex
    {
        Status,
        Watchonly,
        Date,
        Type,
        ToAddress,
        Amount,
        ColumnCount
    };
    enum RoleIndex
    {
        TypeRole = Qt::UserRole,
        DateRole,
        WatchonlyRole,
        WatchonlyDecorationRole,
        AddressRole,
        LabelRole,
        AmountRole,
        TxIDRole,
        TxHashRole,
        ConfirmedRole,
        FormattedAmountRole,
        StatusRole,
    };

    // What filters and sorting read of a row. They look at all of them at each letter of a search, which takes a second
    // through data().
    struct CRow
    {
        TransactionRecord record;
        QString address;
        QString label; // in the address book
    };
    const CRow& GetRow(int row) const { return rows[static_cast<size_t>(row)]; }
    // "Received with"
    const QString& GetTypeText(TransactionRecord::Type type) const { return typeTexts[static_cast<size_t>(type)]; }
    // Whether one row comes before the other, sorted by a column.
    bool IsBefore(int column, int left, int right) const;

    TransactionTableModel(const AddressTableModel& addressesIn, const OptionsModel& optionsIn, QObject* parent);

    int rowCount(const QModelIndex& parent = {}) const override;
    int columnCount(const QModelIndex& parent = {}) const override;
    QVariant data(const QModelIndex& index, int role = Qt::DisplayRole) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;

    // What the wallet tells. Only rows that look different now are announced.
    void Update(const CWalletUpdate& update);
    // The address book has other labels for these.
    void UpdateLabels(const QSet<QString>& addresses);

Q_SIGNALS:
    // For notices: the first row of a transaction that the wallet has just heard of. Of many at once, the newest ten.
    // None while the node catches up.
    void transactionArrived(int row);

private:
    struct CPlace
    {
        int first;
        int count;
    };
    struct CTxidHash
    {
        size_t operator()(const uint256& txid) const { return txid.Low64(); }
    };

    bool Replace(const CPlace& place, const std::vector<TransactionRecord>& records, std::vector<int>& changed);
    void Remove(std::vector<CPlace> places);
    void Append(const std::vector<const CWalletUpdate::CTransactionRows*>& added);
    void AnnounceRows(const std::vector<int>& changed, int firstColumn, int lastColumn);

    int PayeeRank(int row) const;

    void updateDisplayUnit();
    QVariant DisplayText(const CRow& row, int column) const;
    QVariant EditValue(const CRow& row, int column) const;
    QVariant Decoration(const CRow& row, int column) const;
    QVariant StatusDecoration(const TransactionStatus& status) const;
    QIcon Icon(const QString& name) const;
    QString StatusText(const TransactionStatus& status) const;
    QString AddressText(const CRow& row, bool fDetails) const;
    QString AmountText(const CRow& row) const;
    QString ToolTip(const CRow& row) const;
    QColor Foreground(const CRow& row, int column) const;

    const AddressTableModel& addresses;
    const OptionsModel& options;
    const std::array<QString, TransactionRecord::PaymentToSelf + 1> typeTexts;
    const std::vector<int> typeRanks;
    mutable QHash<QString, QIcon> icons;
    std::vector<CRow> rows; // those of one transaction next to each other
    std::unordered_map<uint256, CPlace, CTxidHash> places;
    mutable std::vector<int> payeeRanks; // of the rows, by label and address; empty until somebody asks
    int nHeight = -1;
};

// Sorts the list for a view. Filters derive from it.
class TransactionOrder : public QSortFilterProxyModel
{
    Q_OBJECT

public:
    using QSortFilterProxyModel::QSortFilterProxyModel;

protected:
    const TransactionTableModel& Table() const { return static_cast<const TransactionTableModel&>(*sourceModel()); }
    bool lessThan(const QModelIndex& left, const QModelIndex& right) const override;
};
