/*
 * Puts a notice over the middle of a given window and refuses to close, so that it stays until its
 * owner removes it.
 */
#include "qt/shell/shutdown_window.h"

#include <QCloseEvent>
#include <QLabel>
#include <QVBoxLayout>

ShutdownWindow::ShutdownWindow(QWidget* parent) : QWidget(parent)
{
    auto* layout = new QVBoxLayout(this);
    layout->addWidget(new QLabel(tr("Varnex Core is shutting down...") + "<br /><br />" +
                                 tr("Do not shut down the computer until this window disappears.")));
}

ShutdownWindow* ShutdownWindow::showShutdownWindow(const QWidget* window)
{
    if (!window)
        return nullptr;
    auto* shown = new ShutdownWindow;
    shown->setWindowTitle(window->windowTitle());
    // The move needs the final size: with 300 by 100, a middle at (500, 400) puts the corner at
    // (351, 351).
    shown->adjustSize();
    shown->move(window->mapToGlobal(window->rect().center()) - shown->rect().center());
    shown->show();
    return shown;
}

void ShutdownWindow::closeEvent(QCloseEvent* event)
{
    event->ignore();
}
