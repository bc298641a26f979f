#pragma once

#include <QObject>
#include <QTableWidgetItem>

#include <cstdint>

class QAbstractItemView;
class QTableView;
class QWidget;

namespace GUIUtil {

// Puts a cell of the first selected row on the clipboard. Nothing happens without one.
void copyEntryData(const QAbstractItemView* view, int nColumn, int nRole);

// Wide enough for any date with its time, and for any amount in brackets.
int DateColumnWidth(const QWidget* view);
int AmountColumnWidth(const QWidget* view);

// Keeps the columns of a table as wide as the table: the last one takes what the others leave, down to a minimum. The
// user resizes the others. Belongs to the view, which must have its columns and call stretchColumnWidth when it is
// resized.
class TableViewLastColumnResizingFixer : public QObject
{
    Q_OBJECT

public:
    TableViewLastColumnResizingFixer(QTableView* view, int nLastColumnMinimumWidth, int nAllColumnsMinimumWidth);

    // Makes this column as wide as the others leave it room.
    void stretchColumnWidth(int nColumn);

private:
    void on_sectionResized(int nColumn, int nNewWidth);
    void on_geometriesChanged();
    int WidthOfAll() const;
    // What the other columns leave.
    int AvailableWidth(int nColumn) const;
    QTableView* const tableView;
    const int lastColumnMinimumWidth;
    const int columnCount;
    bool fResizing = false;
};

// A cell that shows a duration as "2d 03h:04m:05s", and is sorted by its seconds.
class DHMSTableWidgetItem : public QTableWidgetItem
{
public:
    explicit DHMSTableWidgetItem(int64_t nSeconds);
    bool operator<(const QTableWidgetItem& other) const override;

private:
    const int64_t value;
};

} // namespace GUIUtil
