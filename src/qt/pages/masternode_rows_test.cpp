/*
 * Fills a sorted table, selects and scrolls, then fills it with rows that overlap the first ones
 * and checks that the same masternodes are still selected and on top.
 */
#include "qt/pages/masternode_rows.h"

#include <QItemSelectionModel>
#include <QTableWidget>
#include <gtest/gtest.h>

#include <string>

namespace {

std::vector<CMasternodeRow> MakeRows(int nFrom, int nTo)
{
    std::vector<CMasternodeRow> rows;
    for (int i = nFrom; i < nTo; ++i) {
        const QString text = QString::number(i);
        // The texts have four digits in this test, so sorting them as text gives the order of the
        // numbers.
        rows.push_back({text, {text, "70920", "ENABLED", "", "", ""}, i});
    }
    return rows;
}

std::string TextAtTop(const QTableWidget& table)
{
    return table.itemAt(0, 0)->text().toStdString();
}

} // namespace

TEST(MasternodeTable, KeepsPlaceAndSelection)
{
    QTableWidget table(0, 6);
    table.setSelectionBehavior(QAbstractItemView::SelectRows);
    table.sortByColumn(0, Qt::AscendingOrder);
    table.show();
    ShowMasternodes(table, MakeRows(1'100, 2'000));
    table.selectRow(500);
    // Row 450 holds 1550 as the rows begin at 1100, and the selected row 500 holds 1600.
    table.scrollToItem(table.item(450, 0), QAbstractItemView::PositionAtTop);
    ASSERT_EQ(TextAtTop(table), "1550");

    // Both rows now lie 100 places further down, so keeping mere row numbers would fail here.
    ShowMasternodes(table, MakeRows(1'000, 1'900));
    EXPECT_EQ(TextAtTop(table), "1550");
    ASSERT_EQ(table.selectionModel()->selectedRows().size(), 1);
    EXPECT_EQ(table.item(table.selectionModel()->selectedRows()[0].row(), 0)->text(), "1600");
    EXPECT_EQ(table.item(table.currentRow(), 0)->text(), "1600");

    // With no rows left, the keys noted before match nothing.
    ShowMasternodes(table, {});
    EXPECT_EQ(table.rowCount(), 0);
    EXPECT_FALSE(table.selectionModel()->hasSelection());
}
