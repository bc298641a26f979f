#pragma once

#include <QAbstractButton>
#include <QGroupBox>
#include <QLabel>
#include <QMap>
#include <QMenuBar>
#include <QStringList>
#include <QTabBar>
#include <QTextDocument>

// What people cannot read or reach in a window that is shown, one line for each fault: texts that are cut off, letters
// for Alt that two fields share (neither acts then), and windows that fit no small screen.
inline QStringList FindFaults(const QWidget& window)
{
    QStringList faults;
    if (window.width() > 1024 || window.height() > 768)
        faults << QString("The window is %1 x %2 large").arg(window.width()).arg(window.height());

    QMap<QString, QString> letters;
    const auto takeLetter = [&](const QString& text) {
        const QString letter = QKeySequence::mnemonic(text).toString();
        if (letter.isEmpty())
            return;
        if (letters.contains(letter))
            faults << letter + " is for \"" + letters[letter] + "\" and for \"" + text + '"';
        letters[letter] = text;
    };
    const auto checkRoom = [&faults](const QWidget& widget, const QString& text, const QSize& needed) {
        if (widget.width() < needed.width() || widget.height() < needed.height())
            faults << QString("Too little room in %1 for \"%2\"").arg(widget.objectName(), text);
    };

    for (const QWidget* widget : window.findChildren<QWidget*>()) {
        if (!widget->isVisible() || widget->window() != &window)
            continue;
        if (const auto* label = qobject_cast<const QLabel*>(widget); label && !label->text().isEmpty()) {
            checkRoom(*label, label->text(),
                      label->wordWrap() ? QSize(0, label->heightForWidth(label->width())) : label->sizeHint());
            if (label->buddy())
                takeLetter(label->text());
        } else if (const auto* button = qobject_cast<const QAbstractButton*>(widget)) {
            if (!button->text().isEmpty())
                checkRoom(*button, button->text(), button->minimumSizeHint());
            takeLetter(button->text());
        } else if (const auto* tabs = qobject_cast<const QTabBar*>(widget)) {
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
