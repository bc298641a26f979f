/*
 * Turns masternodes into rows of text and puts such rows into a table without the reader losing
 * his place. The two listing functions make rows from the configuration and the network's list and
 * touch no widget, while ShowMasternodes writes them into the table. Both sides meet in the row's
 * key, which is stored in the first cell and by which selection, current row and scroll position
 * are found again after refilling and sorting.
 */
#include "qt/pages/masternode_rows.h"

#include "commands/context.h"
#include "foundation/clock.h"
#include "masternode/masternode_config.h"
#include "masternode/masternode_list.h"
#include "qt/kit/tables.h"
#include "script/address.h"

#include <QHeaderView>
#include <QItemSelectionModel>
#include <QSet>
#include <QTableWidget>

#include <optional>
#include <utility>

namespace {

// Counted from the end, one number fits both tables: column 3 of six cells, and column 4 of seven
// when the alias stands in front.
constexpr int kActive = 3; // the cell, from the end
// Kept in the item itself, the key moves along when the table is sorted.
constexpr int kKeyRole = Qt::UserRole;

QString TimeText(int64_t nTime)
{
    return QString::fromStdString(FormatDateTime("%Y-%m-%d %H:%M", nTime));
}

CMasternodeRow NewRow(const CMasternode& entry)
{
    // The span between the entry's own time and its latest ping, not until now, so it stands still
    // when pings stop.
    const int64_t nActive = entry.latestPing.sigTime - entry.sigTime;
    const CEncodedAddress owner(entry.pubKeyCollateralAddress.GetID());
    // The collateral's outpoint is the key in the list of all; ListOwnMasternodes replaces it with
    // the alias.
    return {QString::fromStdString(entry.vin.prevout.ToText()),
            {QString::fromStdString(entry.addr.ToString()), QString::number(entry.nProtocolVersion),
             QString::fromStdString(entry.GetStatusText()), QString::fromStdString(FormatDurationDHMS(nActive)),
             TimeText(entry.latestPing.sigTime), QString::fromStdString(owner.ToBase58())},
            nActive};
}

CMasternodeRow NewMissingRow(const CMasternodeConfEntry& entry)
{
    // It needs the same six cells as NewRow, or kActive would point at another column. The key
    // stays empty until the caller sets it.
    return {"",
            {QString::fromStdString(entry.ip), "-1", "MISSING", QString::fromStdString(FormatDurationDHMS(0)),
             TimeText(0), ""}};
}

QString KeyOf(const QTableWidget& table, int nRow)
{
    return table.item(nRow, 0)->data(kKeyRole).toString();
}

void AddRow(QTableWidget& table, int nRow, const CMasternodeRow& row)
{
    // The active cell is made from the seconds; its text in the row serves only the filter. The
    // table owns the items and deletes those they replace.
    for (int i = 0; i < row.cells.size(); ++i)
        table.setItem(nRow, i,
                      i == row.cells.size() - kActive ? new GUIUtil::DHMSTableWidgetItem(row.nActive)
                                                      : new QTableWidgetItem(row.cells[i]));
    // Only after the loop is there sure to be a new first item to hold the key.
    table.item(nRow, 0)->setData(kKeyRole, row.key);
}

} // namespace

std::vector<CMasternodeRow> ListOwnMasternodes(const CMasternodeContext& masternodes)
{
    std::vector<CMasternodeRow> rows;
    for (const CMasternodeConfEntry& entry : masternodes.config.GetEntries()) {
        const std::optional<COutPoint> collateral = entry.GetCollateral();
        if (!collateral)
            continue;
        const std::optional<CMasternode> listed = masternodes.list.FindByVin(*collateral);
        CMasternodeRow row = listed ? NewRow(*listed) : NewMissingRow(entry);
        row.key = QString::fromStdString(entry.alias);
        row.cells.prepend(row.key);
        // Keys must be unique, so of two entries with the same alias the later one stays: a, b, a
        // becomes b, a.
        std::erase_if(rows, [&row](const CMasternodeRow& other) { return other.key == row.key; });
        rows.push_back(std::move(row));
    }
    return rows;
}

std::vector<CMasternodeRow> ListAllMasternodes(const CMasternodeContext& masternodes, const QString& filter)
{
    std::vector<CMasternodeRow> rows;
    for (const CMasternode& entry : masternodes.list.ListMasternodes()) {
        CMasternodeRow row = NewRow(entry);
        // The search minds upper and lower case and can span cells: "70920 ENABLED" finds protocol
        // and status side by side. An empty filter lets each row through.
        if (row.cells.join(' ').contains(filter))
            rows.push_back(std::move(row));
    }
    return rows;
}

void ShowMasternodes(QTableWidget& table, const std::vector<CMasternodeRow>& rows)
{
    // What has to be kept is noted by key, since row numbers change with the new rows and the
    // sorting.
    QSet<QString> selected;
    for (const QModelIndex& index : table.selectionModel()->selectedRows())
        selected.insert(KeyOf(table, index.row()));
    // The row at the upper edge of the view, or -1 when there is none.
    const int nTopRow = table.rowAt(0);
    const QString top = nTopRow < 0 ? QString() : KeyOf(table, nTopRow);
    const QString current = table.currentRow() < 0 ? QString() : KeyOf(table, table.currentRow());

    // Widths are fitted only when the table was empty, so later readings leave columns as the user
    // has drawn them.
    const bool fFirst = table.rowCount() == 0;
    // With sorting on, setting a cell in the sorted column could move the row at once, and its
    // remaining cells would land in another.
    table.setSortingEnabled(false);
    table.setRowCount(static_cast<int>(rows.size()));
    for (size_t i = 0; i < rows.size(); ++i)
        AddRow(table, static_cast<int>(i), rows[i]);
    // This sorts at once, so the row numbers in the loop below are final.
    table.setSortingEnabled(true);
    if (fFirst) {
        table.horizontalHeader()->setResizeContentsPrecision(0); // by the rows that are seen
        table.resizeColumnsToContents();
    }

    QItemSelection selection;
    const QTableWidgetItem* topItem = nullptr;
    const int nLastColumn = table.columnCount() - 1;
    for (int nRow = 0; nRow < table.rowCount(); ++nRow) {
        const QString key = KeyOf(table, nRow);
        if (selected.contains(key)) {
            // Neighbours become one range: thousands of them would take a second to draw.
            const bool fGoesOn = !selection.isEmpty() && selection.last().bottom() == nRow - 1;
            // With rows 4, 5 and 6 selected, the range grows from 4-4 to 4-5 to 4-6, each taking
            // the place of the one before.
            const int nFrom = fGoesOn ? selection.takeLast().top() : nRow;
            selection.select(table.model()->index(nFrom, 0), table.model()->index(nRow, nLastColumn));
        }
        // NoUpdate moves the current cell without touching the selection, which is set in one go
        // after the loop.
        if (key == current)
            table.selectionModel()->setCurrentIndex(table.model()->index(nRow, 0), QItemSelectionModel::NoUpdate);
        if (key == top)
            topItem = table.item(nRow, 0);
    }
    // Clearing matters too: the table may still have rows selected by their old numbers, which now
    // hold other masternodes.
    table.selectionModel()->select(selection, QItemSelectionModel::ClearAndSelect);
    if (topItem) // last: the view goes to the current row by itself
        table.scrollToItem(topItem, QAbstractItemView::PositionAtTop);
}
