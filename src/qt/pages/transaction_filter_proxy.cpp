/*
 * Decides which transactions a view gets to see. Each setter stores one condition and calls
 * invalidateFilter, which has the rows tested again, and Accepts weighs a row against the stored
 * conditions together. The row limit works apart from them, in rowCount.
 */
#include "qt/pages/transaction_filter_proxy.h"

#include <algorithm>
#include <cstdlib>

void TransactionFilterProxy::setDateRange(int64_t nFrom, int64_t nTo)
{
    dateFrom = nFrom;
    dateTo = nTo;
    invalidateFilter();
}

void TransactionFilterProxy::setAddressPrefix(const QString& text)
{
    addressPrefix = text;
    invalidateFilter();
}

void TransactionFilterProxy::setTypeFilter(quint32 nMask)
{
    typeMask = nMask;
    invalidateFilter();
}

void TransactionFilterProxy::setMinAmount(CAmount nMinimum)
{
    minAmount = nMinimum;
    invalidateFilter();
}

void TransactionFilterProxy::setWatchOnlyFilter(WatchOnlyFilter filter)
{
    watchOnlyMode = filter;
    invalidateFilter();
}

void TransactionFilterProxy::setShowConflicted(bool fShow)
{
    showConflicted = fShow;
    invalidateFilter();
}

int TransactionFilterProxy::rowCount(const QModelIndex& parent) const
{
    // The limit cuts the end off the sorted list: of 8 accepted rows, a limit of 5 shows the first
    // 5.
    const int nAccepted = TransactionOrder::rowCount(parent);
    return rowLimit == -1 ? nAccepted : std::min(nAccepted, rowLimit);
}

bool TransactionFilterProxy::Accepts(const TransactionTableModel::CRow& row) const
{
    const TransactionRecord& record = row.record;
    if (!showConflicted && record.status.status == TransactionStatus::Conflicted)
        return false;
    if (!(typeMask & TypeBit(record.type)))
        return false;
    // Compares with the choice that would refuse this row: No for a watch-only one, Yes for
    // another. All equals neither, so it refuses nothing.
    if (watchOnlyMode == (record.involvesWatchOnly ? WatchOnlyFilter_No : WatchOnlyFilter_Yes))
        return false;
    if (record.time < dateFrom || record.time > dateTo)
        return false;
    // The sign is dropped, so a payment of -150 passes a minimum of 100.
    if (std::abs(record.GetAmount()) < minAmount)
        return false;
    return row.address.contains(addressPrefix, Qt::CaseInsensitive) ||
           row.label.contains(addressPrefix, Qt::CaseInsensitive);
}
