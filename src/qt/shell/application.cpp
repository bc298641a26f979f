/*
 * Starts and ends the graphical program around two event loops. Run asks the core to initialize
 * and enters the first loop, in which initializeResult sets up the models and shows the window.
 * When Watch, driven by a timer, sees a shutdown request, it leaves that loop; requestShutdown
 * then takes the models down and tells the core to stop, and Watch leaves the second loop once
 * that is done. The create functions build on one another: the payment server needs the options
 * model, and the window is connected to the payment server.
 */
#include "qt/shell/application.h"

#include "foundation/environment.h"
#include "foundation/options.h"
#include "foundation/platform.h"
#include "foundation/shutdown.h"
#include "qt/models/client_model.h"
#include "qt/models/options_model.h"
#include "qt/models/wallet_model.h"
#include "qt/models/worker.h"
#include "qt/requests/root_certificates.h"
#include "qt/shell/main_window.h"
#include "qt/shell/message_box.h"
#include "qt/shell/shutdown_window.h"
#include "qt/shell/splash_screen.h"
#include "qt/tools/payment_server.h"

#include <QSessionManager>

#include <atomic>
#include <chrono>
#include <clocale>
#include <csignal>
#include <cstdlib>
#include <utility>

namespace {

// Somebody outside ends the program, and does not wait until errors have been read.
std::atomic<bool> fToldToEnd{false};

void EndNow()
{
    // Set first, so that Watch does not wait for a reader of errors once it sees the request.
    fToldToEnd = true;
    RequestShutdown();
}

} // namespace

MertuneApplication::MertuneApplication(int& argc, char** argv) : QApplication(argc, argv)
{
    std::setlocale(LC_NUMERIC, "C"); // Qt has taken the user's, in which "1.5" may read as 1
    setQuitOnLastWindowClosed(false);

    HandleControlSignals();
    for (const int nSignal : {SIGTERM, SIGINT})
        platform::HandleSignal(nSignal, [](int) { EndNow(); });
    setFallbackSessionManagementEnabled(false); // it would close the windows, and so ask the user something
    connect(this, &QGuiApplication::commitDataRequest, this, EndNow, Qt::DirectConnection);

    // RequestShutdown may be called from a signal handler, where Qt must not be used. So the
    // request is polled in the event loop, five times a second.
    connect(&watch, &QTimer::timeout, this, &MertuneApplication::Watch);
    watch.start(std::chrono::milliseconds(200));
}

// Here, not in the header, because the unique_ptr members need complete types to delete.
MertuneApplication::~MertuneApplication() = default;

void MertuneApplication::createCore(CMasternodeConfigList masternodes)
{
    // Counted before the list is moved away.
    optionsModel = std::make_unique<OptionsModel>(masternodes.CountNamedEntries() > 0);
    core = std::make_unique<MertuneCore>(std::move(masternodes));
    connect(core.get(), &MertuneCore::initializeResult, this, &MertuneApplication::initializeResult);
    connect(core.get(), &MertuneCore::shutdownResult, this, [this] {
        fStopped = true;
        shutdownWindow->hide();
    });
}

void MertuneApplication::createPaymentServer(const QStringList& links)
{
    paymentServer = std::make_unique<PaymentServer>(*optionsModel, this);
    if (!paymentServer->startLocalServer())
        ShowStartError(PaymentServer::tr("Cannot start varnex: click-to-pay handler"));
    for (const QString& link : links)
        paymentServer->handleURIOrFile(link);
}

void MertuneApplication::createSplashScreen(const NetworkStyle& style)
{
    // `splash` is a QPointer and turns null when the splash screen is deleted, hence the tests
    // before its use.
    splash = new SplashScreen(style);
    splash->show();
}

void MertuneApplication::createWindow(const NetworkStyle& style)
{
    window = std::make_unique<MertuneGUI>(style);
    connect(&messages, &NodeMessages::notice, window.get(), &MertuneGUI::message);
    connect(window.get(), &MertuneGUI::receivedURI, paymentServer.get(), &PaymentServer::handleURIOrFile);
    connect(paymentServer.get(), &PaymentServer::receivedPaymentRequest, window.get(),
            &MertuneGUI::handlePaymentRequest);
    connect(paymentServer.get(), &PaymentServer::message, window.get(), &MertuneGUI::message);
    connect(window.get(), &MertuneGUI::requestedRestart, this, &MertuneApplication::requestRestart);
}

int MertuneApplication::Run()
{
    core->initialize();
    exec(); // quit() ends all loops, also those of open dialogs
    requestShutdown();
    exec();
    return fStarted && !fNodeFailed ? EXIT_SUCCESS : EXIT_FAILURE;
}

void MertuneApplication::Close()
{
    window.reset(); // stores its place
    optionsModel.reset();
    core.reset();
}

void MertuneApplication::initializeResult(bool fRuns)
{
    qDebug("initializeResult : Initialization result: %d", fRuns);
    // Set before the test for a shutdown, so a start that the user breaks off can still count as a
    // success.
    fStarted = fRuns;
    if (!fRuns || IsShutdownRequested()) // it may stop already
        return RequestShutdown();
    ShowNode();
    if (GetArgFlag("-min", false))
        window->showMinimized();
    else
        window->show();
    if (splash)
        splash->slotFinish(window.get());
    // Who has signed a payment request is known once the certificates are read, which takes a moment.
    Ask(paymentServer.get(), [] { LoadRootCAs(); }, [this] { paymentServer->uiReady(); });
}

void MertuneApplication::ShowNode()
{
    CCommandContext& node = *core->GetNode().commandContext;
    clientModel = std::make_unique<ClientModel>(node, optionsModel.get());
    window->setClientModel(clientModel.get());
    if (node.wallet.GetNodeWallet()) {
        walletModel = std::make_unique<WalletModel>(node, optionsModel.get());
        window->addWallet(MertuneGUI::DEFAULT_WALLET, walletModel.get());
        window->setCurrentWallet(MertuneGUI::DEFAULT_WALLET);
        // The payment server is the context: the connection ends with it, and it goes before
        // walletModel does.
        connect(walletModel.get(), &WalletModel::coinsSent, paymentServer.get(),
                [this](const SendCoinsRecipient& recipient, const QByteArray& transaction) {
                    paymentServer->fetchPaymentACK(*walletModel, recipient, transaction);
                });
    }
}

void MertuneApplication::requestShutdown()
{
    qDebug("requestShutdown : Requesting shutdown");
    if (splash)
        splash->slotFinish(nullptr);
    paymentServer.reset(); // who opens a link from now on is told that the program still runs
    shutdownWindow.reset(ShutdownWindow::showShutdownWindow(window.get()));
    window->hide();
    // The views let go of the models before these are deleted, and the node stops last, as the
    // models refer to it.
    window->setClientModel(nullptr);
    window->removeAllWallets();
    walletModel.reset();
    clientModel.reset();
    core->shutdown();
}

void MertuneApplication::requestRestart(const QString& repairSwitch)
{
    // An end that is already under way does not turn into a restart.
    if (IsShutdownRequested())
        return;
    strRepairSwitch = repairSwitch;
    RequestShutdown();
}

// One timer serves both loops. Before requestShutdown has made the shutdown window, a request ends
// the first loop, unless a CWorker is still waited for. After that the request no longer counts,
// or the second loop would end at its first tick; now the core must have stopped and its errors
// must have been read.
void MertuneApplication::Watch()
{
    const bool fErrorsRead = fToldToEnd || !messages.HasUnreadErrors();
    const bool fStopping = shutdownWindow != nullptr;
    if (fStopping ? fStopped && fErrorsRead : IsShutdownRequested() && !CWorker::IsWaitedFor())
        quit();
}
