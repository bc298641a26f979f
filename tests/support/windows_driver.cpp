#include "foundation/ui_signals.h"
#include "qt/shell/main.h"
#include "qt/shell/main_window.h"
#include "qt/shell/message_box.h"
#include "qt/shell/shutdown_window.h"
#include "support/window_faults.h"

#include <QAbstractButton>
#include <QAbstractItemView>
#include <QAction>
#include <QApplication>
#include <QFileDialog>
#include <QHeaderView>
#include <QJsonArray>
#include <QJsonDocument>
#include <QKeySequence>
#include <QMenu>
#include <QMenuBar>
#include <QPointer>
#include <QScrollArea>
#include <QSocketNotifier>
#include <QTabBar>
#include <QTest>
#include <QTextEdit>
#include <QToolBar>
#include <QWindow>
#include <unistd.h>

#include <algorithm>
#include <functional>
#include <map>
#include <utility>
#include <vector>

// varnex-test-windows: varnex-qt with somebody who uses it as standard input says. An order is a line of JSON, such as
// ["click", "sendButton"], and so is the answer, which goes back the same way: that is a socket, as a full disk stops
// files. Widgets are named by their object's name, or buttons, menus, tabs and rows by their text. Of several with the
// same name, "key#2" is the second from the top.

namespace {

QString WithoutMnemonic(QString text)
{
    return text.remove('&');
}

// Not before the platform has given the window its size: a click on a button that moves meanwhile would be lost.
bool IsOnScreen(const QWidget& widget)
{
    const QWindow* window = widget.isVisible() ? widget.window()->windowHandle() : nullptr;
    return window && window->isExposed();
}

QWidget* FindWidget(const QString& strName)
{
    QWidget* found = nullptr;
    std::vector<QWidget*> named;
    for (QWidget* widget : QApplication::allWidgets()) {
        const auto* button = qobject_cast<QAbstractButton*>(widget);
        if (!IsOnScreen(*widget))
            continue;
        if (widget->objectName() == strName.section('#', 0, 0))
            named.push_back(widget);
        if (widget->metaObject()->className() == strName || (button && WithoutMnemonic(button->text()) == strName))
            found = widget;
    }
    if (named.empty())
        return found;
    std::ranges::sort(named, {}, [](const QWidget* widget) { return widget->mapToGlobal({}).y(); });
    const size_t nPlace = std::max(strName.section('#', 1).toUInt(), 1U);
    return nPlace <= named.size() ? named[nPlace - 1] : nullptr;
}

QAction* FindAction(const QString& strName)
{
    for (QWidget* window : QApplication::topLevelWidgets())
        for (QAction* action : window->findChildren<QAction*>())
            if (action->isVisible() && (action->objectName() == strName || WithoutMnemonic(action->text()) == strName))
                return action;
    return nullptr;
}

// On the window, as the platform does it. A click on the widget would also reach one that is blocked.
void ClickAt(QWidget& widget, const QPoint& place)
{
    for (QWidget* parent = widget.parentWidget(); parent; parent = parent->parentWidget())
        if (auto* area = qobject_cast<QScrollArea*>(parent))
            area->ensureWidgetVisible(&widget);
    QWidget& window = *widget.window();
    QTest::mouseClick(window.windowHandle(), Qt::LeftButton, {}, widget.mapTo(&window, place));
}

// Boxes to tick take clicks on their texts alone, which stand on the left.
QPoint PlaceToClick(const QWidget& widget)
{
    return {std::min(widget.width() / 2, 20), widget.height() / 2};
}

void ClickAction(QAction& action)
{
    for (QWidget* place : action.associatedWidgets()) {
        if (auto* toolbar = qobject_cast<QToolBar*>(place); toolbar && toolbar->isVisible())
            return ClickAt(*toolbar, toolbar->actionGeometry(&action).center());
        if (auto* bar = qobject_cast<QMenuBar*>(place); bar && bar->isVisible())
            return ClickAt(*bar, bar->actionGeometry(&action).center());
        if (auto* menu = qobject_cast<QMenu*>(place)) {
            if (!menu->isVisible())
                ClickAction(*menu->menuAction());
            if (menu->isVisible())
                return ClickAt(*menu, menu->actionGeometry(&action).center());
        }
    }
}

// A click may open a dialog and return only when that closes, so the answer goes first.
std::function<void()> afterAnswer;

QJsonValue Later(std::function<void()> act)
{
    afterAnswer = std::move(act);
    return true;
}

// Of a table, by what stands in its first cell, or of a row of tabs.
QJsonValue ClickPart(const QString& strText)
{
    for (QWidget* widget : QApplication::allWidgets()) {
        if (auto* tabs = qobject_cast<QTabBar*>(widget); tabs && tabs->isVisible())
            for (int i = 0; i < tabs->count(); ++i)
                if (WithoutMnemonic(tabs->tabText(i)) == strText)
                    return Later([=] { ClickAt(*tabs, tabs->tabRect(i).center()); });
        auto* view = qobject_cast<QAbstractItemView*>(widget);
        if (view && view->isVisible() && view->model() && !qobject_cast<QHeaderView*>(view)) { // that has the rows, too
            const QModelIndexList rows = view->model()->match(view->model()->index(0, 0), Qt::DisplayRole, strText);
            if (!rows.isEmpty())
                return Later([=] {
                    view->scrollTo(rows[0]);
                    ClickAt(*view->viewport(), view->visualRect(rows[0]).center());
                });
        }
    }
    return false;
}

// Also when it is not on the screen yet.
bool IsOpen(const QString& strWindow)
{
    return std::ranges::any_of(QApplication::topLevelWidgets(), [&](const QWidget* window) {
        return window->isVisible() && window->metaObject()->className() == strWindow;
    });
}

// Nothing once the window is open that it should open: another click could open a second one, or close the menu.
QJsonValue Click(const QString& strName, const QString& strWindow)
{
    if (IsOpen(strWindow))
        return true;
    if (QWidget* widget = FindWidget(strName))
        return widget->isEnabled() ? Later([=] { ClickAt(*widget, PlaceToClick(*widget)); }) : false;
    if (QAction* action = FindAction(strName))
        return action->isEnabled() ? Later([=] { ClickAction(*action); }) : false;
    return ClickPart(strName);
}

// In the place of what the field has.
QJsonValue Type(const QString& strName, const QString& text)
{
    QWidget* widget = FindWidget(strName);
    if (!widget)
        return false;
    QWindow* window = widget->window()->windowHandle();
    ClickAt(*widget, PlaceToClick(*widget));
    QTest::keyClick(window, Qt::Key_A, Qt::ControlModifier);
    for (const QChar c : text)
        QTest::keyClick(window, c.toLatin1());
    return true;
}

// Such as "Return" or "Alt+2". The window may be gone before the key is up again.
QJsonValue Press(const QString& strKey, const QString&)
{
    const QPointer<QWindow> window = QGuiApplication::focusWindow();
    const int nKey = QKeySequence(strKey)[0];
    const auto key = Qt::Key(nKey & ~Qt::KeyboardModifierMask);
    const auto modifiers = Qt::KeyboardModifiers(nKey & Qt::KeyboardModifierMask);
    return window ? Later([=] {
        QTest::keyPress(window, key, modifiers);
        if (window)
            QTest::keyRelease(window, key, modifiers);
    })
                  : false;
}

// By the button of its frame.
QJsonValue Close(const QString& strName, const QString&)
{
    QWidget* widget = FindWidget(strName);
    return widget ? Later([=] { widget->close(); }) : false;
}

QJsonValue ReadTable(const QAbstractItemModel& model)
{
    QJsonArray rows;
    for (int row = 0; row < model.rowCount(); ++row) {
        QJsonArray cells;
        for (int column = 0; column < model.columnCount(); ++column)
            cells.append(model.index(row, column).data().toString());
        rows.append(cells);
    }
    return rows;
}

// The text of a widget, or what its property holds; the rows of a table. Null when nobody can see it.
QJsonValue Read(const QString& strName, const QString& strProperty)
{
    const QWidget* widget = FindWidget(strName);
    if (!widget)
        return {};
    if (!strProperty.isEmpty())
        return QJsonValue::fromVariant(widget->property(strProperty.toLatin1()));
    if (const auto* view = qobject_cast<const QAbstractItemView*>(widget))
        return ReadTable(*view->model());
    if (const auto* edit = qobject_cast<const QTextEdit*>(widget))
        return edit->toPlainText();
    return widget->property("text").toString();
}

// Into the file, which "" leaves out. The answer is the title of each window that is open.
QJsonValue Look(const QString& strFile, const QString&)
{
    QJsonArray titles;
    for (QWidget* window : QApplication::topLevelWidgets())
        if (window->isVisible()) {
            titles.append(window->windowTitle());
            if (!strFile.isEmpty())
                window->grab().save(strFile.arg(titles.size()));
        }
    return titles;
}

// What people cannot read or reach in the windows that are open. How one chooses a file is not ours.
QJsonValue Faults(const QString&, const QString&)
{
    QStringList faults;
    for (const QWidget* window : QApplication::topLevelWidgets())
        if (window->isVisible() && !qobject_cast<const QFileDialog*>(window))
            faults << FindFaults(*window);
    return QJsonArray::fromStringList(faults);
}

// What is over before anybody can look at it, in a small node.
QJsonValue ShowBriefWindows(const QString&, const QString&)
{
    nodeUISignals.ProgressChanged("Verifying blocks...", 0);
    nodeUISignals.ProgressChanged("Verifying blocks...", 40);
    ShutdownWindow::showShutdownWindow(FindWidget("MertuneGUI"));
    return true;
}

void Obey(const QByteArray& line)
{
    static const std::map<QString, QJsonValue (*)(const QString&, const QString&)> orders{
        {"click", Click},
        {"type", Type},
        {"press", Press},
        {"read", Read},
        {"look", Look},
        {"faults", Faults},
        {"brief", ShowBriefWindows},
        {"close", Close},
    };
    const QJsonArray order = QJsonDocument::fromJson(line).array();
    const QJsonValue answer = orders.at(order.at(0).toString())(order.at(1).toString(), order.at(2).toString());
    const QByteArray text = QJsonDocument(QJsonArray{answer}).toJson(QJsonDocument::Compact) + "\n";
    if (write(STDIN_FILENO, text.constData(), static_cast<size_t>(text.size())) != text.size())
        qFatal("Nobody takes the answer.");
    if (const auto act = std::exchange(afterAnswer, {}))
        act();
}

void ObeyStandardInput()
{
    ShowBoxesToTests();
    static QByteArray waiting;
    auto* notifier = new QSocketNotifier(STDIN_FILENO, QSocketNotifier::Read, qApp);
    QObject::connect(notifier, &QSocketNotifier::activated, [notifier] {
        char bytes[4096];
        const ssize_t nRead = read(STDIN_FILENO, bytes, sizeof(bytes));
        if (nRead <= 0)
            return notifier->setEnabled(false);
        waiting.append(bytes, static_cast<int>(nRead));
        for (int nEnd; (nEnd = waiting.indexOf('\n')) >= 0;) {
            const QByteArray line = waiting.left(nEnd);
            waiting.remove(0, nEnd + 1);
            Obey(line);
        }
    });
}

} // namespace

int main(int argc, char* argv[])
{
    return RunWindows(argc, argv, ObeyStandardInput);
}
