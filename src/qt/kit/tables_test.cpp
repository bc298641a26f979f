#include "qt/kit/tables.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QHeaderView>
#include <QTableWidget>
#include <gtest/gtest.h>

namespace {

constexpr int kMinimum = 50;

struct Table : testing::Test
{
    Table()
    {
        view.verticalHeader()->hide();
        view.setFrameStyle(QFrame::NoFrame);
        view.resize(600, 100);
        view.show();
        fixer.stretchColumnWidth(2);
    }
    QTableWidget view{2, 3};
    GUIUtil::TableViewLastColumnResizingFixer fixer{&view, kMinimum, 20};
};

} // namespace

TEST_F(Table, IsFilledByItsColumns)
{
    const auto ResizeTo = [this](int nColumn, int nWidth) {
        view.horizontalHeader()->resizeSection(nColumn, nWidth);
        EXPECT_EQ(view.horizontalHeader()->length(), 600);
        return view.columnWidth(nColumn);
    };
    EXPECT_EQ(ResizeTo(0, 200), 200);
    EXPECT_EQ(ResizeTo(1, 100), 100);
    EXPECT_EQ(ResizeTo(2, 400), 300);
    EXPECT_EQ(ResizeTo(0, 580), 500);
    EXPECT_EQ(view.columnWidth(1), kMinimum);
    view.resize(700, 100);
    fixer.stretchColumnWidth(0);
    EXPECT_EQ(view.horizontalHeader()->length(), 700);
}

TEST_F(Table, CopiesFromTheSelectedRow)
{
    QGuiApplication::clipboard()->setText("before");
    GUIUtil::copyEntryData(&view, 1, Qt::DisplayRole);
    EXPECT_EQ(QGuiApplication::clipboard()->text(), "before");
    view.setItem(1, 1, new QTableWidgetItem("address"));
    view.selectRow(1);
    GUIUtil::copyEntryData(&view, 1, Qt::DisplayRole);
    EXPECT_EQ(QGuiApplication::clipboard()->text(), "address");
}

TEST(DurationCells, AreSortedBySeconds)
{
    const GUIUtil::DHMSTableWidgetItem minutes(3599), hour(3600), days(183'845);
    EXPECT_EQ(days.text(), "2d 03h:04m:05s");
    EXPECT_TRUE(minutes < hour && hour < days);
    EXPECT_FALSE(hour < minutes);
}
