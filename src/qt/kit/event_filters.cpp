/*
 * Two event filters for the whole application: one rewrites long tool tips as they are set, the
 * other keeps the wheel from changing fields without the focus. Each returns false for events that
 * do not concern it, so these go on as usual.
 */
#include "qt/kit/event_filters.h"

#include "foundation/text.h"
#include "qt/kit/texts.h"

#include <QAbstractSlider>
#include <QAbstractSpinBox>
#include <QComboBox>
#include <QEvent>
#include <QScrollBar>
#include <QStringList>
#include <QTextDocument>
#include <QWidget>

namespace {

QString BreakLines(const QString& text, int nWidth)
{
    QStringList lines;
    // Each line is wrapped by itself, so the breaks that the tip already has are kept.
    for (const QString& line : text.split('\n'))
        lines << QString::fromStdString(WrapParagraph(line.toStdString(), static_cast<size_t>(nWidth), 0));
    return lines.join('\n');
}

bool ChangesByWheel(const QObject* object)
{
    // A scroll bar is a slider too, but turning the wheel over it is meant to move it.
    return qobject_cast<const QAbstractSpinBox*>(object) || qobject_cast<const QComboBox*>(object) ||
           (qobject_cast<const QAbstractSlider*>(object) && !qobject_cast<const QScrollBar*>(object));
}

} // namespace

bool GUIUtil::ToolTipToRichTextFilter::eventFilter(QObject* object, QEvent* event)
{
    auto* const widget = event->type() == QEvent::ToolTipChange ? qobject_cast<QWidget*>(object) : nullptr;
    if (!widget)
        return false;
    QString tip = widget->toolTip();
    // setToolTip() below sends this same event again. The test for the opening tag stops that
    // second round, which would otherwise go on without end.
    if (tip.size() <= sizeThreshold || tip.startsWith("<qt"))
        return false;
    // Plain text is wrapped before it is escaped, so that the width counts characters as the user
    // sees them.
    if (!Qt::mightBeRichText(tip))
        tip = HtmlEscape(BreakLines(tip, sizeThreshold), true);
    widget->setToolTip("<qt style='white-space:pre'>" + tip + "</qt>");
    return true;
}

bool GUIUtil::WheelNeedsFocusFilter::eventFilter(QObject* object, QEvent* event)
{
    if (event->type() != QEvent::Polish && event->type() != QEvent::Wheel)
        return false;
    auto* const widget = ChangesByWheel(object) ? static_cast<QWidget*>(object) : nullptr;
    if (!widget)
        return false;
    // Polish comes before a widget is first shown, early enough to change how it takes the focus.
    if (event->type() == QEvent::Polish) {
        if (widget->focusPolicy() == Qt::WheelFocus) // the wheel itself would bring the focus
            widget->setFocusPolicy(Qt::StrongFocus);
        return false;
    }
    if (widget->hasFocus())
        return false;
    event->ignore(); // so that what lies around the field gets it
    return true;
}
