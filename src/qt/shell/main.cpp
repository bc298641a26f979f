/*
 * Takes varnex-qt from the command line to its exit status. RunWindows reads the arguments, sets
 * up Qt, lets the user choose a data directory, reads the options and offers the links to a
 * program that already runs; if that takes them, this one ends. Otherwise it creates the parts of
 * MertuneApplication in their order, runs it and closes it, and then may start a new process for a
 * repair. The helpers above it provide its texts, its logging and the last resort for exceptions.
 */
#include "qt/shell/main.h"

#include "chaindata/chain_params.h"
#include "foundation/assertion.h"
#include "foundation/environment.h"
#include "foundation/exception_report.h"
#include "foundation/log.h"
#include "foundation/options.h"
#include "foundation/translate.h"
#include "foundation/ui_signals.h"
#include "foundation/version.h"
#include "masternode/masternode_config.h"
#include "node/console_messages.h"
#include "node/license.h"
#include "node/run_options.h"
#include "qt/dialogs/intro.h"
#include "qt/kit/look.h"
#include "qt/kit/network_style.h"
#include "qt/models/windows_layer.h"
#include "qt/shell/application.h"
#include "qt/shell/message_box.h"
#include "qt/shell/restart.h"
#include "qt/shell/translators.h"
#include "qt/tools/payment_server.h"

#include <QLockFile>
#include <QProcess>

#include <cstdio>
#include <cstdlib>
#include <utility>

namespace {

std::string HelpText()
{
    const std::string version = FormatString("Varnex Core version %s\n", FormatClientVersion());
    return HasArg("-version") ? version + BuildAboutLicenseText()
                              : version + "Usage:\n  varnex-qt [command-line options]\n\n" + BuildWindowsHelpText();
}

QString ErrorText(const COptionsError& error)
{
    const QString reason = QString::fromStdString(error.strReason);
    switch (error.kind) {
    case COptionsError::NoDataDirectory:
        return QObject::tr("Error: Specified data directory \"%1\" does not exist.")
            .arg(QString::fromStdString(GetArgString("-datadir", "")));
    case COptionsError::ConfigFile:
        return QObject::tr("Error: Cannot parse configuration file: %1. Only use key=value syntax.").arg(reason);
    case COptionsError::TwoNetworks:
        return QObject::tr("Error: Invalid combination of -regtest and -testnet.");
    case COptionsError::UnwritableDataDirectory:
        return QObject::tr("Error: Cannot write to data directory %1").arg(reason);
    case COptionsError::MasternodeFile:
        return QObject::tr("Error reading masternode configuration file: %1").arg(reason);
    }
    // For kinds without a text of their own.
    return reason;
}

void LogQtMessage(QtMsgType type, const QMessageLogContext&, const QString& message)
{
    // The debug message of initializeResult, say, is logged only with the category "qt", but the
    // info of LoadRootCAs about the number of certificates is logged without it, too.
    if (type != QtDebugMsg || LogCategoryEnabled("qt"))
        LogWriteString("GUI: " + message.toStdString() + "\n");
}

// The node's own texts.
std::string TranslateCoreText(const char* text)
{
    return QCoreApplication::translate("varnex-core", text).toStdString();
}

// Where settings lie. Test networks have their own.
void SetIdentity(const QString& strApplicationName)
{
    QCoreApplication::setOrganizationName("Varnex");
    QCoreApplication::setApplicationName(strApplicationName);
}

int RunToTheEnd(MertuneApplication& application)
try {
    return application.Run();
} catch (const std::exception& e) {
    // What an event leaves half done is no ground to go on from. The node still stops in order.
    ReportExceptionContinue(&e, "Runaway exception");
    ShowStartError(QObject::tr("A fatal error occurred. Varnex can no longer continue safely and will quit.") + "\n\n" +
                   e.what());
    // Does not return to RunWindows, so neither Close nor a restart follows.
    std::exit(EXIT_FAILURE);
}

} // namespace

int RunWindows(int argc, char* argv[], const std::function<void()>& whenReady)
{
    PrepareEnvironment();
    ConnectConsoleHandlers();
    ParseCommandLine(argc, argv);
    // Before Qt is set up, so that it also works where there is no display.
    if (HasArg("-?") || HasArg("-help") || HasArg("-version")) {
        std::fputs(HelpText().c_str(), stdout);
        return EXIT_FAILURE;
    }

    QStringList given; // of which Qt takes its own
    for (int i = 1; i < argc; ++i)
        given << QString::fromLocal8Bit(argv[i]);
    QCoreApplication::setAttribute(Qt::AA_UseHighDpiPixmaps);
    // Scaling only takes effect when set before the application object exists.
    QCoreApplication::setAttribute(Qt::AA_EnableHighDpiScaling);
    // For the time until the network is known; then the name from its style replaces this one.
    SetIdentity("Varnex-Qt");
    MertuneApplication application(argc, argv);
    ParseCommandLine(argc, argv); // again, as Qt has taken its options: at "fusion" of "-style fusion" it would stop
    LoadLook();
    ApplyLook(application);
    CTranslators translators;
    translators.Install();
    nodeUISignals.TranslateString.connect(TranslateCoreText);
    if (whenReady)
        whenReady();

    // Before ReadRunOptions, which reports a directory that is missing or cannot be written to.
    if (!Intro::chooseDataDirectory())
        return EXIT_SUCCESS; // the user does not want to start
    CMasternodeConfigList masternodes;
    QStringList links;
    // Handed to ReadRunOptions, to be called on its way, because a link can choose the network.
    // The first argument, the program itself, is left out.
    const auto takeLinks = [&links] {
        links = PaymentServer::ipcParseCommandLine(QCoreApplication::arguments().mid(1));
    };
    if (const auto error = ReadRunOptions(masternodes, takeLinks)) {
        ShowStartError(ErrorText(*error));
        return EXIT_FAILURE;
    }
    // Held until the payment server listens. Of two programs started at once, the second so finds
    // the first one listening and sends it its links, where otherwise both could find nobody and
    // go on.
    auto turn = PaymentServer::ipcTakeTurn();
    if (PaymentServer::ipcSendCommandLine(links))
        return EXIT_SUCCESS; // the program that runs shows them
    // A link may have chosen the network. A repair needs the same one, and no link.
    if (const NetworkId network = Params().GetNetworkId(); network != NetworkIdFromArgs())
        given << "-regtest=0" << (network == NET_TESTNET ? "-testnet=1" : "-testnet=0");
    const auto style = NetworkStyle::forNetwork(QString::fromStdString(Params().GetNetworkName()));
    ASSERT(style);
    SetIdentity(style->applicationName);
    // Again, now that the options are read and the settings are those of the network.
    translators.Install();
    qInstallMessageHandler(LogQtMessage);

    application.createCore(std::move(masternodes));
    application.createPaymentServer(links);
    turn.reset();
    if (GetArgFlag("-splash", true) && !GetArgFlag("-min", false))
        application.createSplashScreen(*style);
    application.createWindow(*style);
    const int nStatus = RunToTheEnd(application);
    application.Close();
    // Only after Close, which has saved the window's geometry and let go of the core. `given`
    // still has the options that Qt removed from the arguments.
    if (const QString& repairSwitch = application.GetRepairSwitch(); !repairSwitch.isEmpty())
        QProcess::startDetached(QCoreApplication::applicationFilePath(),
                                MakeRestartArguments(given, QCoreApplication::arguments(), repairSwitch));
    return nStatus;
}
