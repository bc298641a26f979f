/*
 * Draws a short list of transactions, with an icon beside two lines of text: date and amount
 * above, address below. The delegate measures as well as paints, and both use the same constants,
 * so the minimum width of the view matches what paint() needs. The view takes its row height from
 * the delegate and derives its size hints from it. A change of unit alters the width of the
 * amounts and so has to reach both layout and drawing.
 */
#include "qt/pages/recent_transactions_view.h"

#include "foundation/amount.h"
#include "qt/kit/texts.h"
#include "qt/kit/units.h"
#include "qt/models/transaction_table_model.h"

#include <QBrush>
#include <QDateTime>
#include <QIcon>
#include <QPainter>

#include <algorithm>

namespace {

constexpr int kIcon = 48;
constexpr int kLeft = 16;
// The text begins at 16 + 48 + 8 = 72.
constexpr int kText = kLeft + kIcon + 8;
constexpr int kMargin = 6; // above and below the lines
constexpr int kGap = 8;    // between date and amount
constexpr int kWatchOnlyGap = 5;
constexpr int kWatchOnlyIcon = 16;

constexpr CAmount kReward = 25'000 * UNITS_PER_COIN; // of the first blocks

const QColor kColour(51, 51, 51);
const QColor kPaidColour(255, 0, 0);

} // namespace

void TxViewDelegate::paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const
{
    const QRect row = option.rect;
    // Both lines share what the margins leave: a row 48 high gives (48 - 12) / 2 = 18 for each.
    const int nLine = (row.height() - 2 * kMargin) / 2;
    const int nWidth = row.right() - kText - kMargin;
    const QRect upper(kText, row.top() + kMargin, nWidth, nLine);
    const QRect lower = upper.translated(0, nLine);
    const bool fWatchOnly = index.data(TransactionTableModel::WatchonlyRole).toBool();

    painter->save();
    index.data(Qt::DecorationRole).value<QIcon>().paint(painter, {kLeft, row.top(), kIcon, row.height()});

    const QVariant foreground = index.data(Qt::ForegroundRole);
    // The model's colour is used if it gives one as a brush.
    const QColor colour = foreground.canConvert<QBrush>() ? foreground.value<QBrush>().color() : kColour;
    painter->setPen(colour);
    // Shortened first by the 21 pixels that gap and icon take, so that the icon still fits behind
    // the longest text.
    const QString address = painter->fontMetrics().elidedText(
        index.data().toString().trimmed(), Qt::ElideRight, nWidth - (fWatchOnly ? kWatchOnlyGap + kWatchOnlyIcon : 0));
    QRect written;
    // drawText() reports in written where the text really ended, and the icon follows there.
    painter->drawText(lower, Qt::AlignLeft | Qt::AlignVCenter, address, &written);
    if (fWatchOnly)
        index.data(TransactionTableModel::WatchonlyDecorationRole)
            .value<QIcon>()
            .paint(painter, {written.right() + kWatchOnlyGap, lower.top(), kWatchOnlyIcon, nLine});

    const CAmount amount = index.data(TransactionTableModel::AmountRole).toLongLong();
    const bool fCounts = index.data(TransactionTableModel::ConfirmedRole).toBool();
    painter->setPen(amount < 0 ? kPaidColour : colour);
    // The amount is drawn before the date, since the date may use only the room that is left up to
    // kGap pixels before it.
    painter->drawText(upper, Qt::AlignRight | Qt::AlignVCenter, AmountText(amount, fCounts), &written);

    painter->setPen(kColour);
    const QString date = GUIUtil::dateTimeStr(index.data(TransactionTableModel::DateRole).toDateTime());
    painter->drawText(upper, Qt::AlignLeft | Qt::AlignVCenter,
                      painter->fontMetrics().elidedText(date, Qt::ElideRight, written.left() - upper.left() - kGap));
    painter->restore();
}

QString TxViewDelegate::AmountText(CAmount amount, bool fCounts) const
{
    const QString text = MertuneUnits::formatWithUnit(unit, amount, true, MertuneUnits::separatorNever);
    return fCounts ? text : '[' + text + ']';
}

int TxViewDelegate::GetMinimumWidth(const QFontMetrics& metrics) const
{
    const QString date = GUIUtil::dateTimeStr(972'766'080); // a wide one
    // Measured with the brackets of an amount that does not count yet, the wider form.
    return kText + metrics.horizontalAdvance(date) + kGap + metrics.horizontalAdvance(AmountText(kReward, false)) +
           kMargin;
}

QSize TxViewDelegate::sizeHint(const QStyleOptionViewItem& option, const QModelIndex&) const
{
    // A font 16 high needs 44, so the icon decides with 48; one 20 high needs 52.
    return {kIcon, std::max(kIcon, 2 * option.fontMetrics.height() + 2 * kMargin)};
}

RecentTransactionsView::RecentTransactionsView(QWidget* parent) : QListView(parent), delegate(new TxViewDelegate(this))
{
    // The view does not take ownership of its delegate; it is deleted as a child.
    setItemDelegate(delegate);
    setFrameShape(QFrame::NoFrame);
    setStyleSheet("QListView { background: transparent; }");
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setSelectionMode(NoSelection);
    setFocusPolicy(Qt::NoFocus);
}

void RecentTransactionsView::setDisplayUnit(int unit)
{
    delegate->setDisplayUnit(unit);
    // The minimum width depends on the unit, so the layout has to ask for the size hints again.
    // The repaint below shows the new amounts.
    updateGeometry();
    viewport()->update();
}

int RecentTransactionsView::RowHeight() const
{
    return delegate->sizeHint(viewOptions(), {}).height();
}

QSize RecentTransactionsView::sizeHint() const
{
    return {delegate->GetMinimumWidth(fontMetrics()), MAX_ROWS * RowHeight()};
}

QSize RecentTransactionsView::minimumSizeHint() const
{
    return {delegate->GetMinimumWidth(fontMetrics()), 3 * RowHeight()};
}

void RecentTransactionsView::resizeEvent(QResizeEvent* event)
{
    // The remainder becomes an empty margin at the bottom, so that only whole rows show: at a
    // height of 500 and rows of 52, 32 pixels stay empty and 9 rows fit. The row height is at
    // least kIcon, so the division is sound.
    setViewportMargins(0, 0, 0, height() % RowHeight());
    QListView::resizeEvent(event);
}
