/*
 * Checks the layout of a window with Qt's own measurements and returns the faults as lines of
 * text; an empty list means that none was found. The second function begins with the faults that
 * the first finds along the focus chain, then goes through the child widgets and compares their
 * sizes with what their texts need. During that pass it also collects the letters for Alt, so a
 * clash shows up between different kinds of widgets.
 */
#pragma once

#include <QAbstractButton>
#include <QAction>
#include <QCoreApplication>
#include <QEvent>
#include <QKeySequence>
#include <QLabel>
#include <QMap>
#include <QMenuBar>
#include <QPushButton>
#include <QStringList>
#include <QTabBar>

// The Tab key goes down the window, and to the right.
inline QStringList FindFaultsOfTabOrder(const QWidget& window)
{
    QStringList faults;
    const auto placeOf = [&window](const QWidget& widget) {
        return QRect(widget.mapTo(&window, QPoint()), widget.size());
    };
    const QWidget* last = nullptr;
    // The focus chain is a ring, so the walk ends when it comes back to the window, which is not
    // judged itself.
    for (const QWidget* widget = window.nextInFocusChain(); widget != &window; widget = widget->nextInFocusChain()) {
        // What Tab does not stop at must not count as a place. Widgets with a proxy hand the focus
        // on, and dialogs that are children of this window have coordinates of their own.
        if (!(widget->focusPolicy() & Qt::TabFocus) || !widget->isVisibleTo(&window) || widget->focusProxy() ||
            widget->window() != &window)
            continue;
        if (last) {
            const QRect before = placeOf(*last), after = placeOf(*widget);
            // Two widgets share a row as soon as their heights overlap: one from 10 to 29 and one
            // from 25 to 44 do, as 25 <= 29 and 10 <= 44.
            const bool fSameRow = after.top() <= before.bottom() && before.top() <= after.bottom();
            if (fSameRow ? after.right() < before.left() : after.bottom() < before.top())
                faults << QString("Tab goes back from %1 to %2").arg(last->objectName(), widget->objectName());
        }
        last = widget;
    }
    return faults;
}

// What people cannot read or reach in a window that is shown, one line for each fault: texts that are cut off, letters
// for Alt that two fields share (neither acts then), leaps of the Tab key, and windows that fit no small screen.
inline QStringList FindFaults(const QWidget& window)
{
    QCoreApplication::sendPostedEvents(nullptr, QEvent::LayoutRequest); // a text that has just changed gets its room
    QStringList faults = FindFaultsOfTabOrder(window);
    if (window.width() > 1024 || window.height() > 768)
        faults << QString("The window is %1 x %2 large").arg(window.width()).arg(window.height());

    QMap<QString, QString> letters;
    const auto takeLetter = [&](const QString& text) {
        // "&Save" gives "Alt+S", and a text without a mnemonic gives an empty string.
        const QString letter = QKeySequence::mnemonic(text).toString();
        if (letter.isEmpty())
            return;
        if (letters.contains(letter))
            faults << letter + " is for \"" + letters[letter] + "\" and for \"" + text + '"';
        // The latest text replaces the one before, so a third field with the same letter is
        // reported against the second.
        letters[letter] = text;
    };
    const auto checkRoom = [&faults](const QWidget& widget, const QString& text, const QSize& needed) {
        if (widget.width() < needed.width() || widget.height() < needed.height())
            faults << QString("%1 is %2 x %3 large, and needs %4 x %5 for \"%6\"")
                          .arg(widget.objectName())
                          .arg(widget.width())
                          .arg(widget.height())
                          .arg(needed.width())
                          .arg(needed.height())
                          .arg(text);
    };

    for (const QWidget* widget : window.findChildren<QWidget*>()) {
        if (!widget->isVisible() || widget->window() != &window)
            continue;
        if (const auto* label = qobject_cast<const QLabel*>(widget); label && !label->text().isEmpty()) {
            // A label that wraps may have any width, hence the 0, but needs the height that its
            // text takes at the present width.
            checkRoom(*label, label->text(),
                      label->wordWrap() ? QSize(0, label->heightForWidth(label->width())) : label->sizeHint());
            // Without a buddy, the letter of a label moves the focus nowhere and cannot clash.
            if (label->buddy())
                takeLetter(label->text());
        } else if (const auto* button = qobject_cast<const QAbstractButton*>(widget)) {
            const bool fPush = qobject_cast<const QPushButton*>(button); // wants to be wider than it must be
            if (!button->text().isEmpty())
                checkRoom(*button, button->text(),
                          fPush ? button->fontMetrics().size(Qt::TextShowMnemonic, button->text())
                                : button->minimumSizeHint());
            takeLetter(button->text());
        } else if (const auto* tabs = qobject_cast<const QTabBar*>(widget)) {
            // The hint covers the whole row of tabs; the first text only tells which bar is meant.
            checkRoom(*tabs, tabs->tabText(0), tabs->sizeHint());
            for (int i = 0; i < tabs->count(); ++i)
                takeLetter(tabs->tabText(i));
        } else if (const auto* menus = qobject_cast<const QMenuBar*>(widget)) {
            for (const QAction* action : menus->actions())
                takeLetter(action->text());
        }
    }
    return faults;
}
