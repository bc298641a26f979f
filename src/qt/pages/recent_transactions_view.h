#pragma once

#include "foundation/amount.h"

#include <QAbstractItemDelegate>
#include <QListView>

// Draws a transaction in two lines: when and how much, and whom it was with.
class TxViewDelegate : public QAbstractItemDelegate
{
    Q_OBJECT

public:
    using QAbstractItemDelegate::QAbstractItemDelegate;

    void setDisplayUnit(int nUnit) { unit = nUnit; }
    // For the date beside the amount.
    int GetMinimumWidth(const QFontMetrics& metrics) const;

    void paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const override;
    QSize sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const override;

private:
    QString AmountText(CAmount amount, bool fCounts) const;

    int unit = 0;
};

// The newest transactions, as many as there is room for: none is cut off.
class RecentTransactionsView : public QListView
{
    Q_OBJECT

public:
    static constexpr int MAX_ROWS = 9;

    explicit RecentTransactionsView(QWidget* parent);

    void setDisplayUnit(int unit);

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    int RowHeight() const;

    TxViewDelegate* const delegate;
};
