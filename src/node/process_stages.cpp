/*
 * Brings up what the process needs before any chain is opened: the self-tests, the lock on the
 * data directory, the head of the log, the scheduler thread and the RPC server. Each stage takes
 * the shared node context, leaves there what must live on, and returns false to end the start. The
 * order matters: the lock must be held before old files are removed or the log is trimmed, because
 * another instance may still be using them. RPC comes last, so that it can tell clients how the
 * later and longer stages are getting on.
 */
#include "commands/groups.h"
#include "foundation/clock.h"
#include "foundation/data_directory.h"
#include "foundation/environment.h"
#include "foundation/library_checks.h"
#include "foundation/log.h"
#include "foundation/options.h"
#include "foundation/settings.h"
#include "foundation/shutdown.h"
#include "foundation/threads.h"
#include "foundation/translate.h"
#include "foundation/ui_signals.h"
#include "foundation/version.h"
#include "net/node_network.h"
#include "node/node_context.h"
#include "node/reports.h"
#include "node/rpc_host.h"
#include "node/stages.h"
#include "rpc/auth_cookie.h"
#include "rpc/server.h"
#include "rpc/warmup.h"
#include "script/key.h"

#include <openssl/crypto.h>

#include <cerrno>
#include <cstring>

// The stages that make the process ready: its libraries, its data directory, its log, and the threads that it needs
// from the first moment on.

namespace {

bool RunInitSanityCheck()
{
    if (!EccSelfTest())
        return ReportInitError("Elliptic curve cryptography sanity check failure. Aborting.");
    return CLibrarySanityTest() && CxxLibrarySanityTest();
}

// An older instance that is still shutting down gets some time to let go.
FileHandle WaitForLock(const boost::filesystem::path& path)
{
    // Tries again every 50 ms for about ten seconds. An empty handle can come back for three
    // reasons: the patience ran out, a stop was requested, or the file could not be opened at all.
    // The caller tells them apart by the shutdown request and errno.
    constexpr int64_t kPatienceMs = 10'000;
    const int64_t nStart = GetTimeMs();
    for (bool fTold = false;; SleepMillis(50)) {
        FileHandle lock(OpenLockFile(path));
        // Just EWOULDBLOCK means that somebody else holds the lock. Another error would not go
        // away by waiting, so it ends the loop on the first try.
        if (lock || errno != EWOULDBLOCK || IsShutdownRequested() || GetTimeMs() - nStart > kPatienceMs)
            return lock;
        // The exchange lets the message through on the first failed try and holds it back on the
        // later ones.
        if (!std::exchange(fTold, true))
            ReportInitProgress("Waiting for another program to let go of the data directory...");
    }
}

} // namespace

bool CheckSanity(CNodeContext& node)
{
    // Both contexts must exist before the self-test below. Shutdown releases them again, after the
    // layers are gone.
    CreateSigningContext();
    node.verifyContextHandle = std::make_unique<CSecpVerifyHandle>();
    // After a failed curve test the user gets two messages, the particular one and this general
    // one. ReportInitError returns false, and so does the whole expression.
    return RunInitSanityCheck() ||
           ReportInitError(TranslateText("Initialization sanity check failed. Varnex Core is shutting down."));
}

bool LockDataDirectory(CNodeContext& node)
{
    const boost::filesystem::path directory = GetDataDirectory();
    node.dataDirLock = WaitForLock(GetDataDirectoryLockPath());
    if (node.dataDirLock) {
        DeleteAuthCookie(); // of a run that crashed: clients would tell it to whoever has taken our port since
        // Allowed just under the lock: without it these could be files that a running instance is
        // still writing.
        RemoveUnfinishedFiles(directory);
        RemoveUnfinishedFiles(directory / "backups");
        return true;
    }
    // The user asked for this stop, so no error is shown.
    if (IsShutdownRequested())
        return false;
    if (errno != EWOULDBLOCK)
        return ReportInitError(FormatString(RuntimeFormat(TranslateText("Cannot write to data directory %s: %s")),
                                            directory.string(), std::strerror(errno)));
    return ReportInitError(
        FormatString(RuntimeFormat(TranslateText(
                         "Cannot obtain a lock on data directory %s. Varnex Core is probably already running.")),
                     directory.string()) +
        "\n" + TranslateText("Stop it first, or name another directory with -datadir."));
}

bool BeginLog(CNodeContext&)
{
    // Without the option, the log is trimmed unless debugging is on. It happens before the first
    // line of this run is written.
    if (GetArgFlag("-shrinkdebugfile", !fDebugEnabled))
        TrimDebugLogFile();
    LogWriteString(std::string(20, '\n'));
    LogFormat("Varnex version %s (%s)\n", FormatClientVersion(), ClientBuildDate);
    LogFormat("Using OpenSSL version %s\n", OpenSSL_version(OPENSSL_VERSION));
    // With a time before each line, the log shows the moment of the start anyway.
    if (!fLogTimePrefix)
        LogFormat("Startup time: %s\n", FormatDateTime("%Y-%m-%d %H:%M:%S", GetTime()));
    LogFormat("Default data directory %s\n", GetDefaultDataDirectory());
    LogFormat("Using data directory %s\n", GetDataDirectory().string());
    LogFormat("Using config file %s\n", GetConfigFilePath());
    const int nMaxPeerConnections = NodeNetwork().options.maxConnections;
    LogFormat("Using at most %i connections (%i file descriptors available)\n", nMaxPeerConnections,
              RaiseOpenFileLimit(nMaxPeerConnections));
    return true;
}

bool StartScheduler(CNodeContext& node)
{
    // Belongs to node.threads, so StopThreads interrupts it and waits for its end. The node must
    // outlive it, as it is captured by reference.
    node.threads.create_thread([&node] { RunNamedThread("scheduler", [&node] { node.scheduler.RunQueue(); }); });
    return true;
}

bool StartRpcServer(CNodeContext& node)
{
    AddNodeCommands(rpcCommandTable);
    AddRestEndpoints(RestEndpoints());
    for (const auto& layer : node.layers)
        rpcCommandTable.Add(layer->Commands());
    node.rpcHost = std::make_unique<CNodeRpcHost>(node);
    // A bare pointer; the node keeps the ownership. Shutdown sets it back to null.
    SetRpcHost(node.rpcHost.get());

    // From here on, what ReportInitProgress says is also the text that clients get during the
    // warm-up.
    nodeUISignals.ShowInitMessage.connect(SetRpcWarmupText);
    // Even without a server the timer thread runs.
    if (!fRpcServer) {
        StartRpcTimerThread();
        return true;
    }
    // AppInit2 looks at the shutdown request before it begins another stage, so a failure in here
    // still ends the start.
    StartRpcServerThreads();
    return true; // the server has reported its failure, and requested the shut-down
}
