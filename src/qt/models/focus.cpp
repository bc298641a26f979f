/*
 * Tracks whether the focus was lost by closing a window of ours, and whether windows get it back.
 * WaitForFocus uses both flags to decide if a short nested event loop is worth it, and sets them
 * from the outcome, so a vain wait is not repeated until NoteFocus sees new signs.
 */
#include "qt/models/focus.h"

#include <QEventLoop>
#include <QGuiApplication>
#include <QPointer>
#include <QTimer>
#include <QWindow>

#include <chrono>

namespace {

constexpr std::chrono::milliseconds kPatience{200};
constexpr const char* kHadFocus = "hadFocus"; // a property of windows

QPointer<QWindow> lastWindow;
bool fOurs = false;   // no other program has got it since
bool fReturns = true; // as far as we know, somebody gives it back

bool HasFocus()
{
    const QWindow* window = QGuiApplication::focusWindow();
    return window && window->isVisible();
}

void NoteFocus(QWindow* window)
{
    if (!window) {
        // A last window that is still visible has lost the focus to another program; a hidden or
        // destroyed one has merely closed.
        fOurs &= !lastWindow || !lastWindow->isVisible();
        return;
    }
    fReturns |= window->property(kHadFocus).toBool();
    window->setProperty(kHadFocus, true);
    lastWindow = window;
    fOurs = true;
}

} // namespace

void WatchFocus(QObject* watcher)
{
    QObject::connect(qGuiApp, &QGuiApplication::focusWindowChanged, watcher, NoteFocus);
}

void WaitForFocus()
{
    if (HasFocus() || !fOurs || !fReturns)
        return;
    QEventLoop loop;
    QObject::connect(qGuiApp, &QGuiApplication::focusWindowChanged, &loop, [&loop] {
        if (HasFocus())
            loop.quit();
    });
    QTimer::singleShot(kPatience, &loop, &QEventLoop::quit);
    loop.exec(QEventLoop::ExcludeUserInputEvents);
    fOurs = fReturns = HasFocus();
}
