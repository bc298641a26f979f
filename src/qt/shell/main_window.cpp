/*
 * Shows the wallet's pages under a row of tabs or, with the wallet disabled, the tools in their
 * place, with menus, status bar and tray icon around them. Its actions mostly pass orders to the
 * wallet frame, open tools or emit signals that the application connects to the payment server.
 * The window is built without models: setClientModel has to come first, then addWallet, and
 * setClientModel with null undoes the first before the model is deleted. Closing the window or
 * choosing Exit ends nothing directly but requests a shutdown, which the application carries out.
 */
#include "qt/shell/main_window.h"

#include "foundation/options.h"
#include "foundation/shutdown.h"
#include "foundation/ui_signals.h"
#include "qt/dialogs/help_message_dialog.h"
#include "qt/dialogs/options_dialog.h"
#include "qt/kit/desktop.h"
#include "qt/kit/look.h"
#include "qt/kit/network_style.h"
#include "qt/kit/notificator.h"
#include "qt/kit/texts.h"
#include "qt/kit/windows.h"
#include "qt/models/client_model.h"
#include "qt/models/options_model.h"
#include "qt/shell/message_box.h"
#include "qt/shell/status_bar.h"
#include "qt/shell/wallet_frame.h"
#include "qt/shell/wallet_view.h"
#include "qt/tools/block_explorer.h"
#include "qt/tools/open_uri_dialog.h"
#include "qt/tools/rpc_console.h"

#include <QActionGroup>
#include <QApplication>
#include <QCloseEvent>
#include <QMenu>
#include <QMenuBar>
#include <QMessageBox>
#include <QMimeData>
#include <QProgressBar>
#include <QProgressDialog>
#include <QStyle>
#include <QSystemTrayIcon>
#include <QTimer>
#include <QToolBar>
#include <QUrl>
#include <QVBoxLayout>

#include <functional>
#include <utility>

// ShowNode in application.cpp adds and selects the node's wallet under this name.
const QString MertuneGUI::DEFAULT_WALLET = "~Default";

static const QString kGeometryKey = "nWindow";
constexpr QSize kDefaultSize(850, 550);

// With a wallet, the console is a child of this window. Without one it has no parent yet and
// becomes the central widget, which the window then owns. Actions come before the menu bar and the
// centre, because both put them to use.
MertuneGUI::MertuneGUI(const NetworkStyle& style)
    : walletEnabled(!GetArgFlag("-disablewallet", false)),
      walletFrame(new WalletFrame(this)),
      rpcConsole(new RPCConsole(walletEnabled ? this : nullptr)),
      indicators(new StatusBar(walletEnabled, this)),
      trayIcon(new QSystemTrayIcon(style.windowIcon, this)),
      tabs(new QActionGroup(this)),
      walletActions(new QActionGroup(this))
{
    // The group serves to enable and disable its actions together. Were it exclusive, the tick of
    // encryptWalletAction would count as a choice among them.
    walletActions->setExclusive(false);
    setStyleSheet(GUIUtil::loadStyleSheet());
    // The destructor saves the geometry even of a window that was never shown, as after a failed
    // start. This gives it the old one to save.
    GUIUtil::restoreWindowGeometry(kGeometryKey, kDefaultSize, this);
    QString title = tr("Varnex Core") + " - " + (walletEnabled ? tr("Wallet") : tr("Node"));
    if (const std::string strAdded = GetArgString("-windowtitle", ""); !strAdded.empty())
        title += " - " + QString::fromStdString(strAdded);
    setWindowTitle(title + " " + style.titleSuffix);
    QApplication::setWindowIcon(style.windowIcon);
    setAcceptDrops(true);

    createActions(style);
    createMenuBar();
    setCentralWidget(NewCentre());
    setStatusBar(indicators);
    createTrayIcon(style);
    // The state without a wallet: nothing to lock or unlock, and no action that could send an
    // order to a WalletView.
    setEncryptionStatus(WalletModel::EncryptionStatus::Unencrypted);
    setWalletActionsEnabled(false);

    connect(walletFrame, &WalletFrame::historyWanted, historyAction, &QAction::trigger);
    connect(walletFrame, &WalletFrame::message, this, &MertuneGUI::message);
    connect(walletFrame, &WalletFrame::encryptionStatusChanged, this, &MertuneGUI::setEncryptionStatus);
    connect(walletFrame, &WalletFrame::showProgress, this, &MertuneGUI::showProgress);
    connect(indicators, &StatusBar::toggleLockWallet, this,
            [this] { walletFrame->Order(&WalletView::toggleLockWallet); });
    connect(indicators, &StatusBar::peersWanted, showPeersAction, &QAction::trigger);
    connect(rpcConsole, &RPCConsole::handleRestart, this, &MertuneGUI::requestedRestart);
}

MertuneGUI::~MertuneGUI()
{
    GUIUtil::saveWindowGeometry(kGeometryKey, this);
}

// ---- What it is made of

template<typename Slot>
QAction* MertuneGUI::NewAction(const QIcon& icon, const QString& text, const QString& tip, Slot slot)
{
    // `slot` may be a member of this window, a lambda or a free function. The window is parent and
    // context, so the action and its connection end with it.
    auto* action = new QAction(icon, text, this);
    action->setStatusTip(tip);
    connect(action, &QAction::triggered, this, slot);
    return action;
}

// For what a WalletView does. Being in walletActions, the action is grey until addWallet succeeds.
// The order goes through walletFrame at the time of the click, so no view has to exist yet.
QAction* MertuneGUI::NewOrder(const QIcon& icon, const QString& text, const QString& tip, void (WalletView::*order)())
{
    return walletActions->addAction(NewAction(icon, text, tip, [this, order] { walletFrame->Order(order); }));
}

QAction* MertuneGUI::NewTool(const QIcon& icon, const QString& text, const QString& tip, void (RPCConsole::*showTab)())
{
    return NewAction(icon, text, tip, [this, showTab] {
        if (!walletEnabled)
            showNormalIfMinimized(); // it is a part of this window
        std::invoke(showTab, *rpcConsole);
    });
}

// Pages of the wallet. The tray's menu offers them, too, while the window may be hidden.
QAction* MertuneGUI::NewTab(const QString& icon, const QString& text, const QString& tip, int nKey,
                            void (WalletView::*page)())
{
    // The plain file serves the normal state. For ":/icons/send", say, ":/icons/send_active" is
    // used when the action is selected or active, whether its page is checked or not.
    QIcon picture(icon);
    for (const QIcon::Mode mode : {QIcon::Selected, QIcon::Active})
        for (const QIcon::State state : {QIcon::On, QIcon::Off})
            picture.addFile(icon + "_active", {}, mode, state);
    QAction* action = NewAction(picture, text, tip, [this, page] {
        showNormalIfMinimized();
        walletFrame->ShowPage(page);
    });
    action->setToolTip(tip);
    action->setShortcut(int{Qt::ALT} + nKey);
    action->setCheckable(true);
    // The group is exclusive, as by default, so checking one tab unchecks the one before.
    tabs->addAction(action);
    return action;
}

// Makes the actions with or without a wallet. Which of them can be reached is decided later, by
// createMenuBar, NewCentre and createTrayIconMenu.
void MertuneGUI::createActions(const NetworkStyle& style)
{
    const QIcon question = QApplication::style()->standardIcon(QStyle::SP_MessageBoxInformation);

    overviewAction = NewTab(":/icons/overview", tr("&Overview"), tr("Show general overview of wallet"), Qt::Key_1,
                            &WalletView::gotoOverviewPage);
    sendCoinsAction = NewTab(":/icons/send", tr("&Send"), tr("Send coins to a VRX address"), Qt::Key_2,
                             &WalletView::gotoSendCoinsPage);
    receiveCoinsAction = NewTab(":/icons/receiving_addresses", tr("&Receive"),
                                tr("Request payments (generates QR codes and varnex: URIs)"), Qt::Key_3,
                                &WalletView::gotoReceiveCoinsPage);
    historyAction = NewTab(":/icons/history", tr("&Transactions"), tr("Browse transaction history"), Qt::Key_4,
                           &WalletView::gotoHistoryPage);
    masternodeAction = NewTab(":/icons/masternodes", tr("&Masternodes"), tr("Browse masternodes"), Qt::Key_6,
                              &WalletView::gotoMasternodePage);

    openURIAction = NewAction(QApplication::style()->standardIcon(QStyle::SP_FileIcon), tr("Open &URI..."),
                              tr("Open a varnex: URI or payment request"), &MertuneGUI::openClicked);
    // Not an order to a WalletView, as the address goes out by receivedURI, but of use only with a
    // wallet. So it joins the group by hand.
    walletActions->addAction(openURIAction);
    backupWalletAction = NewOrder(QIcon(":/icons/filesave"), tr("&Backup Wallet..."),
                                  tr("Backup wallet to another location"), &WalletView::backupWallet);
    signMessageAction =
        NewOrder(QIcon(":/icons/edit_black"), tr("Sign &message..."),
                 tr("Sign messages with your VRX addresses to prove you own them"), &WalletView::gotoSignMessageTab);
    verifyMessageAction = NewOrder(QIcon(":/icons/transaction_black"), tr("&Verify message..."),
                                   tr("Verify messages to ensure they were signed with specified VRX addresses"),
                                   &WalletView::gotoVerifyMessageTab);
    const QIcon addressBook(":/icons/address-book_black");
    usedSendingAddressesAction =
        NewOrder(addressBook, tr("&Sending addresses..."), tr("Show the list of used sending addresses and labels"),
                 &WalletView::usedSendingAddresses);
    usedReceivingAddressesAction =
        NewOrder(addressBook, tr("&Receiving addresses..."), tr("Show the list of used receiving addresses and labels"),
                 &WalletView::usedReceivingAddresses);
    multisigCreateAction =
        NewOrder(addressBook, tr("&Multisignature creation..."),
                 tr("Create a new multisignature address and add it to this wallet"), &WalletView::gotoMultisigCreate);
    multisigSpendAction = NewOrder(QIcon(":/icons/send_black"), tr("&Multisignature spending..."),
                                   tr("Spend from a multisignature address"), &WalletView::gotoMultisigSpend);
    multisigSignAction = NewOrder(QIcon(":/icons/editpaste_black"), tr("&Multisignature signing..."),
                                  tr("Sign with a multisignature address"), &WalletView::gotoMultisigSign);

    encryptWalletAction =
        NewOrder(QIcon(":/icons/lock_closed"), tr("&Encrypt Wallet..."),
                 tr("Encrypt the private keys that belong to your wallet"), &WalletView::encryptWallet);
    // The tick tells whether the wallet is encrypted; setEncryptionStatus sets it.
    encryptWalletAction->setCheckable(true);
    changePassphraseAction =
        NewOrder(QIcon(":/icons/key"), tr("&Change Passphrase..."),
                 tr("Change the passphrase used for wallet encryption"), &WalletView::changePassphrase);
    unlockWalletAction = NewOrder({}, tr("&Unlock Wallet..."), tr("Unlock wallet"), &WalletView::unlockWallet);
    lockWalletAction = NewOrder({}, tr("&Lock Wallet"), "", &WalletView::lockWallet);
    multiSendAction = NewOrder(QIcon(":/icons/edit_black"), tr("&MultiSend"), tr("MultiSend Settings"),
                               &WalletView::gotoMultiSendDialog);
    bip38ToolAction = NewOrder(QIcon(":/icons/key"), tr("&BIP38 tool"),
                               tr("Encrypt and decrypt private keys using a passphrase"), &WalletView::ShowBip38Tool);
    optionsAction = NewAction(QIcon(":/icons/options"), tr("&Options..."),
                              tr("Modify configuration options for Varnex"), &MertuneGUI::optionsClicked);
    optionsAction->setMenuRole(QAction::PreferencesRole);

    showInfoAction = NewTool(question, tr("&Information"), tr("Show diagnostic information"), &RPCConsole::showInfo);
    showConsoleAction = NewTool(QIcon(":/icons/debugwindow"), tr("&Debug console"), tr("Open debugging console"),
                                &RPCConsole::showConsole);
    const QIcon connections(":/icons/connect_4");
    showNetworkAction =
        NewTool(connections, tr("&Network Monitor"), tr("Show network monitor"), &RPCConsole::showNetwork);
    showPeersAction = NewTool(connections, tr("&Peers list"), tr("Show peers info"), &RPCConsole::showPeers);
    showRepairAction = NewTool(QIcon(":/icons/options"), tr("Wallet &Repair"), tr("Show wallet repair options"),
                               &RPCConsole::showRepair);
    showConfEditorAction = NewAction(QIcon(":/icons/edit_black"), tr("Open Wallet &Configuration File"),
                                     tr("Open configuration file"), GUIUtil::openConfigfile);
    showMNConfEditorAction = NewAction(QIcon(":/icons/edit_black"), tr("Open &Masternode Configuration File"),
                                       tr("Open Masternode configuration file"), GUIUtil::openMNConfigfile);
    showBackupsAction = NewAction(QIcon(":/icons/browse"), tr("Show Automatic &Backups"),
                                  tr("Show automatically created wallet backups"), GUIUtil::showBackups);
    blockExplorerAction = NewAction(QIcon(":/icons/explorer"), tr("&Blockchain explorer"), tr("Block explorer window"),
                                    &MertuneGUI::ShowExplorer);

    showHelpMessageAction = NewAction(
        question, tr("&Command-line options"),
        tr("Show the Varnex Core help message to get a list with possible Varnex command-line options"), [this] {
            // Not modal, and so still open when this function returns; it deletes itself when
            // closed. The box of aboutAction runs to its end instead and lives on the stack.
            auto* help = new HelpMessageDialog(this, false);
            help->setAttribute(Qt::WA_DeleteOnClose);
            help->show();
        });
    aboutAction = NewAction(style.windowIcon, tr("&About Varnex Core"), tr("Show information about Varnex Core"),
                            [this] { HelpMessageDialog(this, true).exec(); });
    aboutAction->setMenuRole(QAction::AboutRole);
    aboutQtAction = NewAction(QIcon(":/qt-project.org/qmessagebox/images/qtlogo-64.png"), tr("About &Qt"),
                              tr("Show information about Qt"), QApplication::aboutQt);
    aboutQtAction->setMenuRole(QAction::AboutQtRole);

    toggleHiddenAction = NewAction(style.windowIcon, tr("&Show / Hide"), tr("Show or hide the main Window"),
                                   [this] { showNormalIfMinimized(true); });
    // Not QApplication::quit: MertuneApplication::Watch sees the request and picks the moment to
    // leave the event loop.
    quitAction = NewAction(QIcon(":/icons/quit"), tr("E&xit"), tr("Quit application"), RequestShutdown);
    quitAction->setShortcut(int{Qt::CTRL} + Qt::Key_Q);
    quitAction->setMenuRole(QAction::QuitRole);
}

void MertuneGUI::createMenuBar()
{
    QMenu* file = menuBar()->addMenu(tr("&File"));
    QMenu* settings = menuBar()->addMenu(tr("&Settings"));
    // Without a wallet, the file menu has just the exit, and there is no tools menu, as the
    // console fills the window. The tray's menu still offers the tools.
    if (walletEnabled) {
        file->addActions({openURIAction, backupWalletAction, signMessageAction, verifyMessageAction});
        file->addSeparator();
        file->addActions({usedSendingAddressesAction, usedReceivingAddressesAction});
        file->addSeparator();
        file->addActions({multisigCreateAction, multisigSpendAction, multisigSignAction});
        file->addSeparator();
        settings->addActions({encryptWalletAction, changePassphraseAction, unlockWalletAction, lockWalletAction,
                              multiSendAction, bip38ToolAction});
        settings->addSeparator();
        AddTools(*menuBar()->addMenu(tr("&Tools")));
    }
    file->addAction(quitAction);
    settings->addAction(optionsAction);

    QMenu* help = menuBar()->addMenu(tr("&Help"));
    help->addAction(showHelpMessageAction);
    help->addSeparator();
    help->addActions({aboutAction, aboutQtAction});
}

void MertuneGUI::AddTools(QMenu& menu)
{
    menu.addActions({showInfoAction, showConsoleAction, showNetworkAction, showPeersAction, showRepairAction});
    menu.addSeparator();
    menu.addActions({showConfEditorAction, showMNConfEditorAction, showBackupsAction, blockExplorerAction});
}

// The wallet under the tabs of its pages, or else the tools.
QWidget* MertuneGUI::NewCentre()
{
    if (!walletEnabled) {
        // It is a child of this window without a place in a layout, so it would otherwise be shown
        // on top of the console.
        walletFrame->hide();
        return rpcConsole;
    }
    auto* toolbar = new QToolBar(tr("Tabs toolbar"));
    toolbar->setObjectName("Main-Toolbar"); // for the style sheet
    toolbar->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
    toolbar->addActions(tabs->actions());
    toolbar->setMovable(false);
    // Marks the tab without opening the page, because NewTab listens to triggered, which
    // setChecked does not emit.
    overviewAction->setChecked(true);

    auto* centre = new QWidget;
    auto* layout = new QVBoxLayout(centre);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(toolbar);
    layout->addWidget(walletFrame);
    return centre;
}

void MertuneGUI::createTrayIcon(const NetworkStyle& style)
{
    trayIcon->setToolTip(tr("Varnex Core client") + " " + style.titleSuffix);
    connect(trayIcon, &QSystemTrayIcon::activated, this, [this](QSystemTrayIcon::ActivationReason reason) {
        // Only a plain click toggles the window. The context menu and a double click come here
        // with other reasons.
        if (reason == QSystemTrayIcon::Trigger)
            showNormalIfMinimized(true);
    });
    notificator = new Notificator(QApplication::applicationName(), trayIcon, this);
}

// Uses the same actions as the window, so what setWalletActionsEnabled turns grey there is grey
// here, too.
void MertuneGUI::createTrayIconMenu()
{
    auto* menu = new QMenu(this);
    menu->addAction(toggleHiddenAction);
    menu->addSeparator();
    menu->addActions({sendCoinsAction, receiveCoinsAction});
    menu->addSeparator();
    menu->addActions({signMessageAction, verifyMessageAction, bip38ToolAction});
    menu->addSeparator();
    menu->addAction(optionsAction);
    menu->addSeparator();
    AddTools(*menu);
    menu->addSeparator();
    menu->addAction(quitAction);
    trayIcon->setContextMenu(menu);
}

// ---- The models

void MertuneGUI::setClientModel(ClientModel* model)
{
    // Null comes from requestShutdown, shortly before the models are deleted. The window, the
    // console and the status bar must have let go of the client model by then.
    clientModel = model;
    indicators->setClientModel(model);
    rpcConsole->setClientModel(model);
    if (!clientModel) {
        rpcConsole->hide();
        trayIcon->hide(); // nobody can bring the window back through it
        delete progressDialog;
        // It refers to the model, and ShowExplorer tests the pointer, so it is both deleted and
        // cleared.
        delete std::exchange(explorerWindow, nullptr);
        return;
    }
    masternodeAction->setVisible(model->getOptionsModel()->getShowMasternodesTab());
    const auto warnOfSync = [this] { walletFrame->showOutOfSyncWarning(!clientModel->isChainSynced()); };
    warnOfSync();
    connect(clientModel, &ClientModel::numBlocksChanged, this, warnOfSync);
    connect(clientModel, &ClientModel::message, this, &MertuneGUI::message);
    connect(clientModel, &ClientModel::showProgress, this, &MertuneGUI::showProgress);
    createTrayIconMenu();
    trayIcon->show();
}

bool MertuneGUI::addWallet(const QString& name, WalletModel* walletModel)
{
    // The view needs both models, so a wallet can only follow setClientModel. On failure the
    // wallet's actions stay as they are.
    if (!clientModel || !walletFrame->addWallet(name, *clientModel, *walletModel))
        return false;
    setWalletActionsEnabled(true);
    return true;
}

bool MertuneGUI::setCurrentWallet(const QString& name)
{
    return walletFrame->setCurrentWallet(name);
}

void MertuneGUI::removeAllWallets()
{
    // First the actions, so that no order finds its view gone.
    setWalletActionsEnabled(false);
    walletFrame->removeAllWallets();
}

void MertuneGUI::setWalletActionsEnabled(bool fEnabled)
{
    tabs->setEnabled(fEnabled);
    // Enabling a group passes over actions that were disabled on their own. So
    // changePassphraseAction stays grey for an unencrypted wallet, and encryptWalletAction for an
    // encrypted one.
    walletActions->setEnabled(fEnabled);
}

void MertuneGUI::setEncryptionStatus(WalletModel::EncryptionStatus status)
{
    using enum WalletEncryption;
    indicators->setEncryptionStatus(status);
    encryptWalletAction->setChecked(status != Unencrypted);
    encryptWalletAction->setEnabled(status == Unencrypted);
    changePassphraseAction->setEnabled(status != Unencrypted);
    // A locked wallet can be unlocked and an unlocked one locked. One that is unlocked for staking
    // only offers both: to unlock it fully or to lock it. An unencrypted one offers neither.
    unlockWalletAction->setVisible(status == Locked || status == UnlockedForStakingOnly);
    lockWalletAction->setVisible(status == Unlocked || status == UnlockedForStakingOnly);
}

// ---- What it tells

void MertuneGUI::message(const QString& title, const QString& text, unsigned int nStyle)
{
    // A modal message brings the window up and opens a box; the rest becomes a notification with a
    // shortened text. Without a client model the window stays as it is, so errors of the start get
    // the box alone.
    if (nStyle & MSG_MODAL) {
        showNormalIfMinimized();
        return GUIUtil::openInTurn(NewMessageBox(title, text, nStyle, this));
    }
    const auto kind = nStyle & MSG_ICON_ERROR     ? Notificator::Critical
                      : nStyle & MSG_ICON_WARNING ? Notificator::Warning
                                                  : Notificator::Information;
    notificator->notify(kind, BoxTitle(title, nStyle), GUIUtil::ShortText(text));
}

void MertuneGUI::showProgress(const QString& title, int nProgress)
{
    // A run goes from 0, which makes the dialog, to 100, which deletes it: 0, 40, 100 opens it,
    // moves the bar and closes it. A 40 without a 0 before it shows nothing, and a second 0 only
    // sets the bar back.
    if (nProgress == 100) {
        // The dialog would close itself at the maximum only if setValue were called on it, not on
        // its bar.
        delete progressDialog;
        return;
    }
    if (nProgress == 0 && !progressDialog) {
        progressDialog = new QProgressDialog(title, "", 0, 100, this);
        progressDialog->setWindowTitle(windowTitle());
        progressDialog->setBar(new QProgressBar);
        progressDialog->setCancelButton(nullptr);
        progressDialog->setWindowModality(Qt::ApplicationModal);
        progressDialog->show();
    }
    // On the dialog itself, it would serve other events in between.
    if (progressDialog)
        progressDialog->findChild<QProgressBar*>()->setValue(nProgress);
}

void MertuneGUI::optionsClicked()
{
    // Relies on a client model. The window is first shown after ShowNode has set one, and hidden
    // before it is taken away.
    OptionsDialog dialog(this, walletEnabled);
    dialog.setModel(clientModel->getOptionsModel());
    dialog.exec();
}

void MertuneGUI::openClicked()
{
    OpenURIDialog dialog(this);
    if (dialog.exec() == QDialog::Accepted)
        Q_EMIT receivedURI(dialog.getURI());
}

void MertuneGUI::ShowExplorer()
{
    // Made at first use and kept, so that opening it again shows the same window. A call of show
    // alone would leave a visible one behind others, hence raise and activateWindow.
    if (!explorerWindow)
        explorerWindow = new BlockExplorer(*clientModel, this);
    explorerWindow->show();
    explorerWindow->raise();
    explorerWindow->activateWindow();
}

// The tips of menus would take the place of the progress.
bool MertuneGUI::event(QEvent* event)
{
    // True means handled, so the tip does not reach QMainWindow, which would show it in the status
    // bar.
    return (event->type() == QEvent::StatusTip && indicators->IsShowingProgress()) || QMainWindow::event(event);
}

// ---- Payments that others ask for

void MertuneGUI::handlePaymentRequest(const SendCoinsRecipient& recipient)
{
    // False without a wallet. Otherwise the wallet frame has taken the request, and triggering the
    // tab shows the page, checks the tab and brings up the window.
    if (walletFrame->handlePaymentRequest(recipient))
        sendCoinsAction->trigger();
    else
        message("", WalletFrame::tr("No wallet has been loaded."), MSG_ERROR);
}

void MertuneGUI::dragEnterEvent(QDragEnterEvent* event)
{
    // What is not accepted here is not dropped either, so dropEvent gets data with URLs.
    if (event->mimeData()->hasUrls())
        event->acceptProposedAction();
}

void MertuneGUI::dropEvent(QDropEvent* event)
{
    // Each URL is sent by itself and keeps its escapes: a space in a file's name goes out as %20.
    for (const QUrl& url : event->mimeData()->urls())
        Q_EMIT receivedURI(url.toString(QUrl::FullyEncoded));
    event->acceptProposedAction();
}

// ---- Where it is seen

void MertuneGUI::showNormalIfMinimized(bool fToggleHidden)
{
    // Before the node runs and once its models are being taken down, the window must stay hidden.
    if (!clientModel)
        return;
    QWidget* const dialog = QApplication::activeModalWidget();
    QWidget& front = dialog ? *dialog : *this; // what is blocked would take the keys from the dialog
    // Three cases: out of sight, it is shown; covered by others, it is raised; in plain view, it
    // is hidden if the caller wants to toggle, and else left alone.
    if (isHidden() || isMinimized()) {
        // Takes away this one bit, so a window that was maximized comes back maximized.
        setWindowState(windowState() & ~Qt::WindowMinimized);
        show();
        front.activateWindow();
    } else if (GUIUtil::isObscured(this)) {
        raise();
        front.activateWindow();
    } else if (fToggleHidden)
        hide();
}

// Only now all parts are there, and tell how much room they need.
void MertuneGUI::showEvent(QShowEvent* event)
{
    QMainWindow::showEvent(event);
    // Only the first time. When the window comes back from the tray, it stays where the user has
    // left it.
    if (!std::exchange(fPlaced, true))
        GUIUtil::restoreWindowGeometry(kGeometryKey, kDefaultSize, this);
}

// Without a tray, nobody would find the window again.
void MertuneGUI::closeEvent(QCloseEvent*)
{
    // The event stays accepted, so the window is hidden in both cases. Without a client model it
    // is not kept either, as showNormalIfMinimized could not show it again.
    const bool fStays =
        clientModel && clientModel->getOptionsModel()->getMinimizeOnClose() && QSystemTrayIcon::isSystemTrayAvailable();
    if (!fStays)
        RequestShutdown();
}

void MertuneGUI::changeEvent(QEvent* event)
{
    QMainWindow::changeEvent(event);
    // Goes on only at the step from not minimized to minimized, not at other changes such as
    // maximizing.
    if (event->type() != QEvent::WindowStateChange || !clientModel || !isMinimized() ||
        static_cast<QWindowStateChangeEvent*>(event)->oldState() & Qt::WindowMinimized)
        return;
    // Hidden from the event loop, after Qt is done with the change of state that it is still
    // handling here.
    if (clientModel->getOptionsModel()->getMinimizeToTray() && QSystemTrayIcon::isSystemTrayAvailable())
        QTimer::singleShot(0, this, &QWidget::hide);
}
