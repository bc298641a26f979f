#include "wallet/wallet_file.h"

#include "foundation/clock.h"
#include "foundation/files.h"
#include "foundation/log.h"
#include "foundation/options.h"
#include "foundation/secure_memory.h"
#include "foundation/text.h"
#include "foundation/threads.h"
#include "foundation/translate.h"
#include "wallet/database_environment.h"
#include "wallet/wallet.h"

#include <boost/date_time/posix_time/posix_time.hpp>
#include <boost/filesystem.hpp>
#include <db_cxx.h>

#include <algorithm>
#include <cerrno>
#include <cstring>

namespace fs = boost::filesystem;

namespace {

constexpr char kBackupTime[] = "0000-00-00-00-00"; // local, to the minute

std::string BackupTimeNow()
{
    using namespace boost::posix_time;
    std::string strTime = to_iso_extended_string(second_clock::local_time()).substr(0, std::strlen(kBackupTime));
    std::replace_if(
        strTime.begin(), strTime.end(), [](char c) { return !IsDigit(c); }, '-');
    return strTime;
}

// Only what start-up has named. Others' copies in the folder are theirs.
bool IsOwnBackup(const std::string& strName, const std::string& strFile)
{
    if (!strName.starts_with(strFile + "."))
        return false;
    std::string strTime = strName.substr(strFile.size() + 1);
    std::replace_if(strTime.begin(), strTime.end(), IsDigit, '0');
    return strTime == kBackupTime;
}

void RemoveOldBackups(const fs::path& folder, const std::string& strFile, size_t nKeep)
{
    std::vector<std::pair<std::time_t, fs::path>> backups;
    for (const auto& entry : fs::directory_iterator(folder))
        if (fs::is_regular_file(entry) && IsOwnBackup(entry.path().filename().string(), strFile))
            backups.emplace_back(fs::last_write_time(entry), entry.path());
    std::sort(backups.rbegin(), backups.rend());
    for (size_t i = nKeep; i < backups.size(); ++i) {
        boost::system::error_code error;
        if (fs::remove(backups[i].second, error))
            LogFormat("Old backup deleted: %s\n", backups[i].second.string());
        else
            LogFormat("Failed to delete backup %s\n", error.message());
    }
}

// Of a damaged file, too; but then the old ones stay, which may be better.
void KeepBackup(CWalletDBEnvironment& environment, const std::string& strFile, bool fDamaged)
{
    const auto nKeep = static_cast<size_t>(std::clamp<int64_t>(GetArgInt64("-createwalletbackups", 10), 0, 10));
    if (nKeep == 0)
        return;
    try {
        const fs::path folder = environment.PathOf("backups");
        fs::create_directories(folder);
        if (BackupWalletFile(environment, strFile, folder / (strFile + "." + BackupTimeNow())) && !fDamaged)
            RemoveOldBackups(folder, strFile, nKeep);
    } catch (const fs::filesystem_error& e) {
        LogFormat("Cannot keep backups: %s\n", e.what());
    }
}

// A log that cannot be used is set aside. The wallet then has what was in its file at the last checkpoint.
bool OpenWithOrWithoutLog(CWalletDBEnvironment& environment, const std::string& strFile)
{
    if (environment.Open(strFile))
        return true;
    const fs::path log = environment.LogDirectory();
    const fs::path aside = log.string() + FormatString(".%d.bak", GetTime());
    boost::system::error_code error;
    fs::rename(log, aside, error);
    if (!error)
        LogFormat("Moved old %s to %s. Retrying.\n", log.string(), aside.string());
    return environment.Open(strFile);
}

} // namespace

bool WriteSecretsTo(const fs::path& path, std::string_view bytes)
{
    boost::system::error_code ignored;
    const fs::path target = fs::exists(path, ignored) ? fs::canonical(path, ignored) : path;
    if (!fs::exists(target, ignored) || fs::is_regular_file(target, ignored))
        return WriteWholeFile(target, bytes);
    const FileHandle file(OpenFile(target, "w"));
    return file && std::fwrite(bytes.data(), 1, bytes.size(), file.get()) == bytes.size() &&
           std::fflush(file.get()) == 0;
}

bool BackupWalletFile(const CWallet& wallet, const std::string& strDestination)
{
    return wallet.IsFileBacked() && BackupWalletFile(*wallet.pEnvironment, wallet.strWalletFile, strDestination);
}

bool BackupWalletFile(CWalletDBEnvironment& environment, const std::string& strFile, const fs::path& destination)
{
    const fs::path source = environment.PathOf(strFile);
    boost::system::error_code ignored;
    const fs::path target = fs::is_directory(destination, ignored) ? destination / strFile : destination;
    const auto failed = [&target](const std::string& strReason) {
        LogFormat("error copying wallet.dat to %s - %s\n", target.string(), strReason);
        return false;
    };
    if (fs::equivalent(source, target, ignored))
        return failed("it is the wallet itself");

    LOCK(environment.cs_db);
    environment.WaitUntilUnused(strFile);
    if (!environment.Open(strFile) || !environment.DetachFile(strFile))
        return failed("the wallet's log cannot be written into it");
    std::string bytes;
    bytes.reserve(fs::file_size(source, ignored) + 1); // it holds keys: no copies in memory
    const bool fCopied = ReadWholeFile(source, bytes) && WriteSecretsTo(target, bytes);
    const int nError = errno;
    CleanseMemory(bytes.data(), bytes.size());
    if (!fCopied)
        return failed(std::strerror(nError));
    LogFormat("copied wallet.dat to %s\n", target.string());
    return true;
}

bool PrepareWalletFile(CWalletDBEnvironment& environment, const std::string& strFile, std::string& strWarning,
                       std::string& strError)
{
    const std::string strDirectory = environment.directory.string();
    LogFormat("Using BerkeleyDB version %s\n", DbEnv::version(nullptr, nullptr, nullptr));
    LogFormat("Using wallet %s\n", strFile);
    nodeUISignals.ShowInitMessage(TranslateText("Verifying wallet..."));
    if (!OpenWithOrWithoutLog(environment, strFile)) {
        strError = FormatString(RuntimeFormat(TranslateText("Error initializing wallet database environment %s!")),
                                strDirectory);
        return false;
    }
    if (!fs::exists(environment.PathOf(strFile)))
        return true;

    const bool fDamaged = !environment.VerifyFile(strFile);
    KeepBackup(environment, strFile, fDamaged);
    const bool fOnlyKeys = GetArgFlag("-salvagewallet", false);
    if (!fDamaged && !fOnlyKeys)
        return true;
    if (!RecoverWalletFile(environment, strFile, fOnlyKeys)) {
        strError = TranslateText("wallet.dat corrupt, salvage failed");
        return false;
    }
    if (fDamaged)
        strWarning =
            FormatString(RuntimeFormat(TranslateText(
                             "Warning: wallet.dat corrupt, data salvaged! Original wallet.dat saved as "
                             "wallet.{timestamp}.bak in %s; if your balance or transactions are incorrect you should "
                             "restore from a backup.")),
                         strDirectory);
    return true;
}

void WalletFlushThread(CWalletDBEnvironment& environment, const std::string& strFile)
{
    NameCurrentThread("varnex-wallet");
    if (!GetArgFlag("-flushwallet", true))
        return;
    uint64_t nSeen = environment.nUpdates, nFlushed = nSeen;
    int64_t nLastChange = GetTimeMs();
    for (;;) {
        SleepMillis(500);
        const uint64_t nUpdates = environment.nUpdates;
        const int64_t nNow = GetTimeMs();
        if (nUpdates != nSeen) {
            nSeen = nUpdates;
            nLastChange = nNow;
        }
        if (nSeen == nFlushed || nNow - nLastChange < 2000 || !environment.FlushIfIdle(strFile))
            continue;
        nFlushed = nUpdates;
        LogFormatCategory("db", "Flushed wallet.dat %dms\n", GetTimeMs() - nNow);
    }
}
