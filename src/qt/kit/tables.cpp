#include "qt/kit/tables.h"

#include "foundation/clock.h"
#include "qt/kit/desktop.h"
#include "qt/kit/texts.h"
#include "qt/kit/units.h"

#include <QAbstractItemView>
#include <QHeaderView>
#include <QItemSelectionModel>
#include <QStyle>
#include <QTableView>

#include <algorithm>

namespace {

int WidthOf(const QString& text, const QWidget* view)
{
    return view->fontMetrics().horizontalAdvance(text) + 4 * view->style()->pixelMetric(QStyle::PM_FocusFrameHMargin);
}

} // namespace

namespace GUIUtil {

void copyEntryData(const QAbstractItemView* view, int nColumn, int nRole)
{
    const QItemSelectionModel* const selection = view ? view->selectionModel() : nullptr;
    const QModelIndexList rows = selection ? selection->selectedRows(nColumn) : QModelIndexList();
    if (!rows.isEmpty())
        setClipboard(rows.first().data(nRole).toString());
}

int DateColumnWidth(const QWidget* view)
{
    const QDateTime wide(QDate(2028, 9, 28), QTime(20, 28));
    return WidthOf(dateTimeStr(wide), view);
}

int AmountColumnWidth(const QWidget* view)
{
    return WidthOf('[' + MertuneUnits::format(MertuneUnits::VRX, -MertuneUnits::maxMoney()) + ']', view);
}

TableViewLastColumnResizingFixer::TableViewLastColumnResizingFixer(QTableView* view, int nLastColumnMinimumWidth,
                                                                   int nAllColumnsMinimumWidth)
    : QObject(view),
      tableView(view),
      lastColumnMinimumWidth(nLastColumnMinimumWidth),
      columnCount(view->horizontalHeader()->count())
{
    QHeaderView* const header = tableView->horizontalHeader();
    header->setMinimumSectionSize(nAllColumnsMinimumWidth);
    header->setSectionResizeMode(columnCount - 2, QHeaderView::Interactive);
    header->setSectionResizeMode(columnCount - 1, QHeaderView::Interactive);
    connect(header, &QHeaderView::sectionResized, this,
            [this](int nColumn, int, int nNewWidth) { on_sectionResized(nColumn, nNewWidth); });
    connect(header, &QHeaderView::geometriesChanged, this, [this] { on_geometriesChanged(); });
}

void TableViewLastColumnResizingFixer::stretchColumnWidth(int nColumn)
{
    fResizing = true;
    tableView->setColumnWidth(nColumn, AvailableWidth(nColumn));
    fResizing = false;
}

void TableViewLastColumnResizingFixer::on_sectionResized(int nColumn, int nNewWidth)
{
    if (fResizing)
        return;
    stretchColumnWidth(columnCount - 1);
    if (WidthOfAll() > tableView->horizontalHeader()->width())
        stretchColumnWidth(columnCount - 2);
    if (nNewWidth > AvailableWidth(nColumn))
        stretchColumnWidth(nColumn);
}

void TableViewLastColumnResizingFixer::on_geometriesChanged()
{
    if (!fResizing && WidthOfAll() != tableView->horizontalHeader()->width())
        stretchColumnWidth(columnCount - 2);
}

int TableViewLastColumnResizingFixer::WidthOfAll() const
{
    return tableView->horizontalHeader()->length();
}

int TableViewLastColumnResizingFixer::AvailableWidth(int nColumn) const
{
    const int nOthers = WidthOfAll() - tableView->columnWidth(nColumn);
    return std::max(lastColumnMinimumWidth, tableView->horizontalHeader()->width() - nOthers);
}

DHMSTableWidgetItem::DHMSTableWidgetItem(int64_t nSeconds) : value(nSeconds)
{
    setText(QString::fromStdString(FormatDurationDHMS(value)));
}

bool DHMSTableWidgetItem::operator<(const QTableWidgetItem& other) const
{
    const auto* const duration = dynamic_cast<const DHMSTableWidgetItem*>(&other);
    return duration ? value < duration->value : QTableWidgetItem::operator<(other);
}

} // namespace GUIUtil
