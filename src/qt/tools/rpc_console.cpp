/*
 * Connects the widgets of the window to the node's model and to the executor of commands. The
 * constructor sets up what needs no node; setClientModel adds the rest, and with null it takes the
 * model away again. A typed line goes through RunCommand to the executor, whose reply signal later
 * puts the answer into the output. In between, eventFilter sends keys to where they are meant: the
 * command line, the output or the list of completions. The repair buttons change nothing here,
 * they emit handleRestart and leave the rest to whoever listens.
 */
#include "qt/tools/rpc_console.h"

#include "chaindata/chain_params.h"
#include "foundation/data_directory.h"
#include "foundation/options.h"
#include "qt/kit/desktop.h"
#include "qt/kit/texts.h"
#include "qt/kit/windows.h"
#include "qt/models/client_model.h"
#include "qt/models/peer_table_model.h"
#include "qt/tools/console_words.h"
#include "qt/tools/rpc_executor.h"
#include "rpc/command_table.h"
#include "ui_rpc_console.h"

#include <QCompleter>
#include <QKeyEvent>
#include <QMessageBox>
#include <QScrollBar>
#include <db_cxx.h>
#include <openssl/crypto.h>

#include <algorithm>

// Saving and restoring must use the same key, and with another one the places stored so far would
// be forgotten.
static const QString kGeometryKey = "nRPCConsoleWindow";

RPCConsole::RPCConsole(QWidget* parent)
    : QDialog(parent, Qt::WindowSystemMenuHint | Qt::WindowTitleHint | Qt::WindowCloseButtonHint),
      ui(std::make_unique<Ui::RPCConsole>()),
      executor(new RPCExecutor(this))
{
    ui->setupUi(this);
    // size() is the default only after setupUi has given the window its size.
    GUIUtil::restoreWindowGeometry(kGeometryKey, size(), this);
    ui->openSSLVersion->setText(OpenSSL_version(OPENSSL_VERSION));
    ui->berkeleyDBVersion->setText(DbEnv::version(nullptr, nullptr, nullptr));
    ui->openDebugLogfileButton->setIcon(QIcon(":/icons/export"));
    connect(ui->openDebugLogfileButton, &QPushButton::clicked, this, GUIUtil::openDebugLogfile);

    // One step of the slider is 5 minutes, so 6 stands for half an hour.
    connect(ui->sldGraphRange, &QSlider::valueChanged, this, [this](int value) { applyTrafficGraphRange(5 * value); });
    connect(ui->btnClearTrafficGraph, &QPushButton::clicked, ui->trafficGraph, &TrafficGraphWidget::clear);
    // The slider signals changes only, so its first value is applied by hand.
    applyTrafficGraphRange(5 * ui->sldGraphRange->value());

    SetUpConsole();
    SetUpRepair();
}

RPCConsole::~RPCConsole()
{
    // As the middle of another window, the widget has no place of its own that would be worth
    // storing.
    if (isWindow())
        GUIUtil::saveWindowGeometry(kGeometryKey, this);
}

void RPCConsole::setClientModel(ClientModel* model)
{
    // This comes first: setNumConnections, setNumBlocks and SetUpPeers read the member.
    clientModel = model;
    ui->trafficGraph->setClientModel(model);
    if (!model)
        return;
    ShowProgram();
    // The signals tell of changes from now on, so the calls after them fill in the present values.
    connect(model, &ClientModel::numConnectionsChanged, this, &RPCConsole::setNumConnections);
    connect(model, &ClientModel::numBlocksChanged, this, &RPCConsole::setNumBlocks);
    connect(model, &ClientModel::strMasternodesChanged, ui->masternodeCount, &QLabel::setText);
    connect(model, &ClientModel::bytesChanged, this, &RPCConsole::updateTrafficStats);
    setNumConnections(model->getNumConnections());
    setNumBlocks(model->getNumBlocks());
    ui->masternodeCount->setText(model->getMasternodeCountString());
    updateTrafficStats(model->getTotalBytesRecv(), model->getTotalBytesSent());
    SetUpPeers();

    QStringList names;
    for (const std::string& strName : rpcCommandTable.ListCommandNames())
        names << QString::fromStdString(strName);
    // The names are copied now; a command that is added to the table later is not offered.
    commandCompleter = new QCompleter(names, this);
    ui->lineEdit->setCompleter(commandCompleter);
    // While the list is open it gets the keys instead of the line, so Return has to be caught
    // there.
    commandCompleter->popup()->installEventFilter(this);
}

// ---- The window

void RPCConsole::ShowTab(QWidget* tab)
{
    // The tab is chosen before the window shows, so that no other one flashes up.
    ui->tabWidget->setCurrentWidget(tab);
    show();
    if (isWindow()) {
        raise(); // it may be open already, behind others
        activateWindow();
    }
}

void RPCConsole::showInfo()
{
    ShowTab(ui->tab_info);
}

void RPCConsole::showConsole()
{
    ShowTab(ui->tab_console);
}

void RPCConsole::showNetwork()
{
    ShowTab(ui->tab_nettraffic);
}

void RPCConsole::showPeers()
{
    ShowTab(ui->tab_peers);
}

void RPCConsole::showRepair()
{
    ShowTab(ui->tab_repair);
}

void RPCConsole::showEvent(QShowEvent* event)
{
    QDialog::showEvent(event);
    // The table of peers is refreshed only while somebody can look at it. SetUpPeers covers the
    // window that is open before it gets a model.
    if (clientModel)
        clientModel->getPeerTableModel()->startAutoRefresh();
}

void RPCConsole::hideEvent(QHideEvent* event)
{
    QDialog::hideEvent(event);
    if (clientModel)
        clientModel->getPeerTableModel()->stopAutoRefresh();
}

// Escape closes a window, but not the middle of another.
void RPCConsole::reject()
{
    if (isWindow())
        QDialog::reject();
}

// ---- Information

void RPCConsole::ShowProgram()
{
    ui->clientName->setText(ClientModel::clientName());
    ui->clientVersion->setText(ClientModel::formatFullVersion());
    ui->buildDate->setText(ClientModel::formatBuildDate());
    ui->startupTime->setText(ClientModel::formatClientStartupTime());
    ui->networkName->setText(QString::fromStdString(Params().GetNetworkName()));
}

// The total comes with the signal, the two parts are asked of the model, which must be set: "8
// (In: 3 / Out: 5)".
void RPCConsole::setNumConnections(int count)
{
    ui->numberOfConnections->setText(QString("%1 (%2 %3 / %4 %5)")
                                         .arg(count)
                                         .arg(tr("In:"))
                                         .arg(clientModel->getNumConnections(ClientModel::Inbound))
                                         .arg(tr("Out:"))
                                         .arg(clientModel->getNumConnections(ClientModel::Outbound)));
}

void RPCConsole::setNumBlocks(int count)
{
    ui->numberOfBlocks->setText(QString::number(count));
    ui->lastBlockTime->setText(clientModel->getLastBlockDate().toString());
}

// ---- Console

void RPCConsole::SetUpConsole()
{
    ui->clearButton->setIcon(QIcon(":/icons/remove"));
    // The line needs the filter for its history and for paging, the output for letters that are
    // typed there.
    ui->lineEdit->installEventFilter(this);
    ui->messagesWidget->installEventFilter(this);
    connect(ui->lineEdit, &QLineEdit::returnPressed, this, &RPCConsole::RunCommand);
    connect(ui->clearButton, &QPushButton::clicked, this, &RPCConsole::clear);
    connect(ui->tabWidget, &QTabWidget::currentChanged, this, [this] {
        if (ui->tabWidget->currentWidget() == ui->tab_console)
            ui->lineEdit->setFocus();
    });
    // With the output as context, the lambda runs in the thread of that widget and the connection
    // ends with it.
    connect(executor, &RPCExecutor::reply, ui->messagesWidget,
            [this](ConsoleOutput::Category category, const QString& text) {
                ui->messagesWidget->AddMessage(category, text);
            });
    // At the end, since it also writes the greeting.
    clear();
}

void RPCConsole::clear()
{
    ui->messagesWidget->Clear();
    commandHistory.clear();
    // The cursor must fit the list, and with no commands 0 is the place of the new one.
    historyCursor = 0;
    ui->lineEdit->setText("");
    ui->lineEdit->setFocus();
    // The last argument lets the tags take effect. Commands and replies go without it and appear
    // as they are, tags included.
    ui->messagesWidget->AddMessage(
        ConsoleOutput::Reply,
        tr("Welcome to the Varnex RPC console.") + "<br>" +
            tr("Use up and down arrows to navigate history, and <b>Ctrl-L</b> to clear screen.") + "<br>" +
            tr("Type <b>help</b> for an overview of available commands."),
        true);
}

void RPCConsole::RunCommand()
{
    const QString command = ui->lineEdit->text();
    ui->lineEdit->setText(""); // not clear(), which Ctrl+Z takes back
    if (command.isEmpty())
        return;
    // What may hold a secret is shortened, as in "importprivkey (...)".
    const QString shown = QString::fromStdString(HideConsoleSecrets(command.toStdString()));
    ui->messagesWidget->AddMessage(ConsoleOutput::Request, shown);
    // A difference means that something was hidden. Such a command runs, but stays out of the
    // history, where the Up key would bring the secret back.
    if (shown == command) {
        constexpr int nMaxCommands = 50;
        // A repeated command moves to the end instead of standing there twice, so one removal is
        // enough.
        commandHistory.removeOne(command);
        commandHistory.append(command);
        if (commandHistory.size() > nMaxCommands)
            commandHistory.removeFirst();
    }
    // One past the last command, also if this one was not kept: the next Up shows the newest.
    historyCursor = commandHistory.size();
    // The executor gets the line as it was typed, not the shortened one.
    executor->request(command);
    QScrollBar& bar = *ui->messagesWidget->verticalScrollBar();
    // Who had scrolled up to read is taken back to the end, where the answer will appear.
    bar.setValue(bar.maximum());
}

void RPCConsole::browseHistory(int offset)
{
    // With three commands the cursor starts at 3. Up leads to 2, the newest, and further down to
    // 0, where it stays. Down from 2 leads back to 3, for which value() gives an empty text.
    historyCursor = std::clamp(historyCursor + offset, 0, commandHistory.size());
    ui->lineEdit->setText(commandHistory.value(historyCursor));
}

// Who types while he reads means the command line.
bool RPCConsole::IsForCommandLine(const QObject* object, const QKeyEvent& key) const
{
    if (object != ui->messagesWidget)
        return false;
    // A key with a modifier stays with the output, so that Ctrl+C copies there; pasting is the
    // exception. Tab has a text too, but must go on moving the focus.
    const bool fLetter = key.modifiers() == Qt::NoModifier && !key.text().isEmpty() && key.key() != Qt::Key_Tab;
    return fLetter || key.matches(QKeySequence::Paste);
}

bool RPCConsole::eventFilter(QObject* object, QEvent* event)
{
    if (event->type() != QEvent::KeyPress)
        return QDialog::eventFilter(object, event);
    const auto& key = static_cast<const QKeyEvent&>(*event);
    // The event belongs to its sender, while postEvent takes ownership, hence the copy. True stops
    // the original, or the key would act twice.
    const auto passTo = [&key](QWidget* widget) {
        QCoreApplication::postEvent(widget, new QKeyEvent(key));
        return true;
    };
    if (IsForCommandLine(object, key)) {
        // The keys that follow go to the line directly.
        ui->lineEdit->setFocus();
        return passTo(ui->lineEdit);
    }
    const bool fCommandLine = object == ui->lineEdit;
    switch (key.key()) {
    case Qt::Key_Up:
    case Qt::Key_Down:
        // In the list of completions the arrows choose a name, and in the output they scroll.
        if (!fCommandLine)
            break;
        browseHistory(key.key() == Qt::Key_Up ? -1 : 1);
        return true;
    case Qt::Key_PageUp:
    case Qt::Key_PageDown:
        if (!fCommandLine)
            break;
        // The copy passes this filter again, now for the output. It has no text and does not come
        // from the line, so it gets through and scrolls.
        return passTo(ui->messagesWidget);
    case Qt::Key_Return:
    case Qt::Key_Enter:
        // There is no completer before there is a node. The Return that is passed on makes the
        // line emit returnPressed, so one key takes the name and runs it.
        if (!commandCompleter || object != commandCompleter->popup())
            break;
        commandCompleter->popup()->hide(); // the line has the chosen name already
        return passTo(ui->lineEdit);
    default:
        break;
    }
    return QDialog::eventFilter(object, event);
}

// ---- Network traffic

void RPCConsole::applyTrafficGraphRange(int minutes)
{
    ui->trafficGraph->setGraphRangeMins(minutes);
    // The text is made from seconds: 30 minutes are 1800 and read "30 m".
    ui->lblGraphRange->setText(GUIUtil::formatDurationStr(60 * minutes));
}

void RPCConsole::updateTrafficStats(quint64 totalBytesIn, quint64 totalBytesOut)
{
    ui->lblBytesIn->setText(formatTrafficBytes(totalBytesIn));
    ui->lblBytesOut->setText(formatTrafficBytes(totalBytesOut));
}

// Whole numbers, rounded down: 1,048,575 bytes are "1023 KB", and one byte more makes "1 MB". GB
// is the largest unit, so its number may grow beyond 1023.
QString formatTrafficBytes(quint64 nBytes)
{
    constexpr quint64 nKilo = 1024;
    if (nBytes < nKilo)
        return RPCConsole::tr("%1 B").arg(nBytes);
    if (nBytes < nKilo * nKilo)
        return RPCConsole::tr("%1 KB").arg(nBytes / nKilo);
    if (nBytes < nKilo * nKilo * nKilo)
        return RPCConsole::tr("%1 MB").arg(nBytes / nKilo / nKilo);
    return RPCConsole::tr("%1 GB").arg(nBytes / nKilo / nKilo / nKilo);
}

// ---- Wallet repair

void RPCConsole::SetUpRepair()
{
    for (QWidget* widget : {ui->repairArea->viewport(), ui->repairContents})
        widget->setAutoFillBackground(false); // it looks like the other tabs
    ui->wallet_path->setText(GUIUtil::pathToQString(GetDataDirectory() / GetArgString("-wallet", "wallet.dat")));
    // The inner lambda copies the switch, because the reference it came from is gone by the time
    // of the click.
    const auto offer = [this](const QPushButton* button, const QString& repairSwitch) {
        connect(button, &QPushButton::clicked, this, [this, repairSwitch] { Q_EMIT handleRestart(repairSwitch); });
    };
    offer(ui->btn_salvagewallet, "-salvagewallet");
    offer(ui->btn_rescan, "-rescan");
    offer(ui->btn_zapwallettxes1, "-zapwallettxes=1");
    offer(ui->btn_zapwallettxes2, "-zapwallettxes=2");
    offer(ui->btn_upgradewallet, "-upgradewallet");
    offer(ui->btn_reindex, "-reindex");
    // Unlike the others, this one asks first, since it deletes the chain.
    connect(ui->btn_resync, &QPushButton::clicked, this, &RPCConsole::walletResync);
}

void RPCConsole::walletResync()
{
    // Cancel is the default, so neither a hasty Enter nor Escape starts it.
    const auto answer = QMessageBox::question(
        this, tr("Confirm resync Blockchain"),
        tr("This will delete your local blockchain folders and the wallet will synchronize the complete Blockchain "
           "from scratch.<br /><br />") +
            tr("This needs quite some time and downloads a lot of data.<br /><br />") +
            tr("Your transactions and funds will be visible again after the download has completed.<br /><br />") +
            tr("Do you want to continue?.<br />"),
        QMessageBox::Yes | QMessageBox::Cancel, QMessageBox::Cancel);
    if (answer == QMessageBox::Yes)
        Q_EMIT handleRestart("-resync");
}
