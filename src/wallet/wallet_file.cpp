/*
 * Decides at start-up whether the wallet's file can be used, and makes it ready to be loaded.
 * PrepareWalletFile goes from obstacles outside the database to the opening of the environment,
 * then to the verification, and last to the salvage; a step that fails ends it with a text for the
 * user. Old backups are renamed before another or a smaller wallet takes over, while a sound file
 * is copied. Once the wallet is in use, WalletFlushThread watches the environment's count of
 * updates and flushes the file when writing has paused.
 */
#include "wallet/wallet_file.h"

#include "foundation/clock.h"
#include "foundation/files.h"
#include "foundation/log.h"
#include "foundation/options.h"
#include "foundation/threads.h"
#include "foundation/translate.h"
#include "foundation/ui_signals.h"
#include "wallet/database_environment.h"

#include <boost/filesystem.hpp>
#include <db_cxx.h>

#include <cerrno>
#include <cstring>

namespace fs = boost::filesystem;

namespace {

// A log that cannot be used is set aside. The wallet then has what was in its file at the last checkpoint. But one
// whose changes the disk does not take may be sound, and have the newest keys alone: it waits until there is room.
bool OpenWithOrWithoutLog(CWalletDBEnvironment& environment, const std::string& strFile)
{
    if (environment.Open(strFile))
        return true;
    if (environment.GetLastWriteError() != 0)
        return false;
    const fs::path log = environment.LogDirectory();
    // The time is part of the name, so that logs set aside at different times lie side by side.
    const fs::path aside = log.string() + FormatString(".%d.bak", GetTime());
    boost::system::error_code error;
    fs::rename(log, aside, error);
    if (!error)
        LogFormat("Moved old %s to %s. Retrying.\n", log.string(), aside.string());
    // Tried also when the rename failed; the result of this second attempt alone counts.
    return environment.Open(strFile);
}

std::string TellCannotOpen(const fs::path& path, int nError)
{
    return FormatString(RuntimeFormat(TranslateText("The wallet %s cannot be opened: %s")), path.string(),
                        std::strerror(nError));
}

// Why the file cannot be used as it lies there, for the user. Empty when it can.
std::string FindObstacle(CWalletDBEnvironment& environment, const std::string& strFile)
{
    const fs::path path = environment.PathOf(strFile);
    boost::system::error_code ignored;
    // A missing file is no obstacle in itself, as a new wallet may begin there. Only a link
    // without its target is one: exists() asked for the target, is_symlink() asks for the link in
    // the directory.
    if (!fs::exists(path, ignored))
        return fs::is_symlink(environment.directory / strFile, ignored)
                   ? FormatString(
                         RuntimeFormat(TranslateText("The wallet %s is a link to %s, which is missing. Perhaps "
                                                     "its disk is not mounted.")),
                         strFile, path.string())
                   : std::string();
    // The mode "rb+" needs an existing file and creates none, so that a directory or a lack of
    // permission shows here, with its errno, before the database comes to it.
    if (!FileHandle(OpenFile(path, "rb+")))
        return TellCannotOpen(path, errno);
    if (!environment.LockFile(strFile))
        return FormatString(RuntimeFormat(TranslateText("The wallet %s is in use by another program.")), path.string());
    return {};
}

} // namespace

bool PrepareWalletFile(CWalletDBEnvironment& environment, const std::string& strFile, std::string& strWarning,
                       std::string& strError)
{
    const std::string strDirectory = environment.directory.string();
    LogFormat("Using BerkeleyDB version %s\n", DbEnv::version(nullptr, nullptr, nullptr));
    LogFormat("Using wallet %s\n", strFile);
    nodeUISignals.ShowInitMessage(TranslateText("Verifying wallet..."));
    // A refused lock is no error yet. FindObstacle asks for it again when the file exists, and has
    // the text for the user, so LockFile has to bear two calls for one file.
    if (environment.LockFile(strFile))
        environment.SettleReplacement(strFile);
    strError = FindObstacle(environment, strFile);
    if (!strError.empty())
        return false;
    if (!OpenWithOrWithoutLog(environment, strFile)) {
        // Not zero when the disk refused a write: then the log is still in its place, and the user
        // learns the system's reason.
        const int nError = environment.GetLastWriteError();
        strError =
            nError != 0
                ? TellCannotOpen(environment.PathOf(strFile), nError)
                : FormatString(RuntimeFormat(TranslateText("Error initializing wallet database environment %s!")),
                               strDirectory);
        return false;
    }
    const std::string strPath = environment.PathOf(strFile).string();
    if (!fs::exists(strPath)) {
        // Before the new wallet makes a copy of its own. Without any backup strWarning stays as it
        // was, since a first start is nothing to warn of.
        SetBackupsAside(environment, strFile);
        if (const std::string strNewestBackup = TellNewestBackup(environment, strFile); !strNewestBackup.empty())
            strWarning = FormatString(RuntimeFormat(TranslateText("Warning: %s is missing, so a new wallet begins. It "
                                                                  "has none of your old coins.")),
                                      strPath) +
                         strNewestBackup;
        return true;
    }

    const bool fDamaged = !environment.VerifyFile(strFile);
    // With this flag a sound file is rebuilt, too, but without the warning below, which is for
    // damage alone.
    const bool fOnlyKeys = GetArgFlag("-salvagewallet", false);
    if (!fDamaged && !fOnlyKeys) {
        CopyForBackup(environment, strFile);
        return true;
    }
    // Before the file changes: a crash may come, and the next start would find nothing wrong.
    SetBackupsAside(environment, strFile);
    fs::path damaged;
    if (!RecoverWalletFile(environment, strFile, fOnlyKeys, damaged)) {
        strError = TranslateText("wallet.dat corrupt, salvage failed.") + TellNewestBackup(environment, strFile);
        return false;
    }
    if (fDamaged)
        strWarning = FormatString(RuntimeFormat(TranslateText(
                                      "Warning: wallet.dat corrupt, data salvaged! Original wallet.dat saved as %s; if "
                                      "your balance or transactions are incorrect you should restore from a backup.")),
                                  damaged.string()) +
                     TellNewestBackup(environment, strFile);
    return true;
}

// Looks at the count of updates every half second. If it last changed in the round at 10.0 s, the
// flush comes in the first round from 12.0 s on. When FlushIfIdle refuses, nFlushed keeps its
// value and the next round tries again.
void WalletFlushThread(CWalletDBEnvironment& environment, const std::string& strFile)
{
    NameCurrentThread("varnex-wallet");
    if (!GetArgFlag("-flushwallet", true))
        return;
    constexpr int64_t kQuietUs = 2'000'000;
    // Both start from the present count, so that earlier updates alone cause no flush.
    uint64_t nSeen = environment.nUpdates, nFlushed = nSeen;
    int64_t nLastChange = GetTimeUs();
    for (;;) {
        SleepMillis(500);
        // Read once, before the flush: an update that comes during the flush makes the next count
        // differ from nFlushed, and gets a flush of its own.
        const uint64_t nUpdates = environment.nUpdates;
        const int64_t nNow = GetTimeUs();
        if (nUpdates != nSeen) {
            nSeen = nUpdates;
            nLastChange = nNow;
        }
        if (nSeen == nFlushed || nNow - nLastChange < kQuietUs || !environment.FlushIfIdle(strFile))
            continue;
        nFlushed = nUpdates;
        LogFormatCategory("db", "Flushed wallet.dat %dms\n", (GetTimeUs() - nNow) / 1000);
    }
}
