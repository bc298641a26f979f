#include "qt/shell/main_window.h"

#include "foundation/shutdown.h"
#include "foundation/ui_signals.h"
#include "qt/kit/network_style.h"
#include "qt/models/transaction_table_model.h"
#include "qt/models/wallet_model.h"
#include "qt/shell/message_box.h"

#include <QMenuBar>
#include <QMessageBox>
#include <QStatusBar>
#include <QTableView>

#include <memory>

const QString MertuneGUI::DEFAULT_WALLET = "~Default";

MertuneGUI::MertuneGUI(const NetworkStyle& style) : transactions(new QTableView(this))
{
    setWindowTitle(tr("Varnex Core") + " - " + tr("Wallet") + " " + style.titleSuffix);
    setWindowIcon(style.windowIcon);
    resize(850, 550);
    menuBar()->addMenu(tr("&File"))->addAction(tr("E&xit"), RequestShutdown);
    transactions->setObjectName("transactions");
    setCentralWidget(transactions);
}

void MertuneGUI::setClientModel(ClientModel* clientModel)
{
    client = clientModel;
}

bool MertuneGUI::addWallet(const QString&, WalletModel* walletModel)
{
    if (!client)
        return false;
    transactions->setModel(walletModel->getTransactionTableModel());
    return true;
}

bool MertuneGUI::setCurrentWallet(const QString& name)
{
    return name == DEFAULT_WALLET;
}

void MertuneGUI::removeAllWallets()
{
    transactions->setModel(nullptr);
}

void MertuneGUI::message(const QString& title, const QString& text, unsigned int nStyle)
{
    if (nStyle & MSG_MODAL)
        std::unique_ptr<QMessageBox>(NewMessageBox(title, text, nStyle, this))->exec();
    else
        statusBar()->showMessage(BoxTitle(title, nStyle) + ": " + text);
}

void MertuneGUI::closeEvent(QCloseEvent*)
{
    RequestShutdown();
}
