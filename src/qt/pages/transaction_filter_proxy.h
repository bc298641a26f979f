#pragma once

#include "foundation/amount.h"
#include "qt/models/transaction_record.h"
#include "qt/models/transaction_table_model.h"

#include <QString>
#include <QtGlobal>

#include <cstdint>

// The rows of the list of transactions that meet all conditions. At first those are none, and all rows are there.
class TransactionFilterProxy : public TransactionOrder
{
    Q_OBJECT

public:
    // Seconds since 1970.
    static constexpr int64_t MIN_DATE = 0;
    static constexpr int64_t MAX_DATE = 0xffffffff;

    static constexpr quint32 ALL_TYPES = 0xffffffff;
    static constexpr quint32 COMMON_TYPES = 0x3fff;
    static constexpr quint32 TypeBit(TransactionRecord::Type type) { return 1U << type; }

    enum WatchOnlyFilter
    {
        WatchOnlyFilter_All,
        WatchOnlyFilter_Yes,
        WatchOnlyFilter_No
    };

    using TransactionOrder::TransactionOrder;

    void setDateRange(int64_t nFrom, int64_t nTo); // with both
    // A part of the address or of its label.
    void setAddressPrefix(const QString& text);
    void setTypeFilter(quint32 nMask);
    void setMinAmount(CAmount nMinimum); // paid or received
    void setWatchOnlyFilter(WatchOnlyFilter filter);
    void setShowConflicted(bool fShow);
    // The first ones in the order of the list; -1 for all. Before a view has the list: nobody is told.
    void setRowLimit(int nLimit) { rowLimit = nLimit; }

    bool Accepts(const TransactionTableModel::CRow& row) const;
    int rowCount(const QModelIndex& parent = {}) const override;

protected:
    bool filterAcceptsRow(int row, const QModelIndex&) const override { return Accepts(Table().GetRow(row)); }

private:
    int64_t dateFrom = MIN_DATE;
    int64_t dateTo = MAX_DATE;
    QString addressPrefix;
    quint32 typeMask = COMMON_TYPES;
    WatchOnlyFilter watchOnlyMode = WatchOnlyFilter_All;
    CAmount minAmount = 0;
    int rowLimit = -1;
    bool showConflicted = true;
};
