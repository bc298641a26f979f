#include "qt/shell/main_window.h"

#include "foundation/shutdown.h"
#include "qt/kit/network_style.h"

#include <QMenuBar>
#include <QStatusBar>

MertuneGUI::MertuneGUI(const NetworkStyle& style)
{
    setWindowTitle(tr("Varnex Core") + " - " + tr("Wallet") + " " + style.titleSuffix);
    setWindowIcon(style.windowIcon);
    resize(850, 550);
    menuBar()->addMenu(tr("&File"))->addAction(tr("E&xit"), RequestShutdown);
}

void MertuneGUI::message(const QString& title, const QString& text, unsigned int)
{
    statusBar()->showMessage(title + ": " + text);
}

void MertuneGUI::closeEvent(QCloseEvent*)
{
    RequestShutdown();
}
