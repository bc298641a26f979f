/*
 * Writes copies of the wallet file and looks after those that starts have made. CopyForBackup
 * makes the copy before the wallet is loaded; KeepBackup, called after it, gives that copy its
 * dated name and only then deletes surplus ones. ListBackups finds copies by the form of their
 * names, so renaming one is enough to take it out of the count. Every copy goes through
 * WriteSecretsTo, which also serves callers with bytes of their own.
 */
#include "foundation/clock.h"
#include "foundation/files.h"
#include "foundation/log.h"
#include "foundation/options.h"
#include "foundation/platform.h"
#include "foundation/secure_memory.h"
#include "foundation/text.h"
#include "foundation/translate.h"
#include "wallet/database_environment.h"
#include "wallet/wallet.h"
#include "wallet/wallet_file.h"

#include <boost/date_time/posix_time/posix_time.hpp>
#include <boost/filesystem.hpp>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <ctime>
#include <tuple>

// Copies of the wallet: those that the user asks for, and those that each start keeps in the folder "backups":
// "wallet.dat.new" until the wallet has loaded, then with the time in its name. Those of a lost wallet end with ".old".

namespace fs = boost::filesystem;

namespace {

// Gives both the length to cut a time to and the pattern that ListBackups compares names with.
constexpr char kBackupTime[] = "0000-00-00-00-00"; // local, to the minute
constexpr char kNewBackup[] = ".new";
constexpr char kOldBackup[] = ".old";

std::string BackupTimeNow()
{
    using namespace boost::posix_time;
    // YYYY-MM-DDTHH:MM:SS is cut to 16 characters, which drops the seconds; then the T and the
    // colon become dashes. Two starts within one minute get the same name.
    std::string strTime = to_iso_extended_string(second_clock::local_time()).substr(0, std::strlen(kBackupTime));
    std::replace_if(strTime.begin(), strTime.end(), [](char c) { return !IsDigit(c); }, '-');
    return strTime;
}

size_t BackupsToKeep()
{
    // 25 counts as 10 and -3 as 0, which turns the copies of starts off.
    return static_cast<size_t>(std::clamp<int64_t>(GetArgInt64("-createwalletbackups", 10), 0, 10));
}

fs::path BackupFolder(const CWalletDBEnvironment& environment)
{
    return environment.directory / "backups";
}

// What starts have kept of this wallet, the newest first. Others' copies in the folder are theirs. A copy whose time is
// still to come was made while the clock was ahead, nobody knows when: it counts as older than the others.
std::vector<fs::path> ListBackups(const CWalletDBEnvironment& environment, const std::string& strFile,
                                  std::string_view ending = "")
{
    std::vector<std::tuple<bool, std::time_t, fs::path>> found;
    boost::system::error_code ignored;
    // A missing folder gives an empty list, not an exception.
    for (const auto& entry : fs::directory_iterator(BackupFolder(environment), ignored)) {
        std::string strName = entry.path().filename().string();
        if (!strName.starts_with(strFile + ".") || !strName.ends_with(ending) || !fs::is_regular_file(entry, ignored))
            continue;
        std::string strTime = strName.substr(strFile.size() + 1);
        // The name "wallet.dat.old" passes the tests above with the ending ".old", yet leaves only
        // "old" here, shorter than the ending. Without the minimum the size would wrap around.
        strTime.resize(strTime.size() - std::min(strTime.size(), ending.size()));
        std::replace_if(strTime.begin(), strTime.end(), IsDigit, '0');
        // With every digit made 0, a dated name equals the pattern. "new" does not, nor does a
        // name that goes on after the time: without an ending asked for, copies marked ".old" are
        // passed over.
        if (strTime != kBackupTime)
            continue;
        const std::time_t nTime = fs::last_write_time(entry, ignored);
        found.emplace_back(nTime <= GetTime(), nTime, entry.path());
    }
    // Sorted backwards: copies from the past first, among them the latest. At a clock of 1000,
    // files of 900, 950 and 1200 come out as 950, 900, 1200.
    std::sort(found.rbegin(), found.rend());
    std::vector<fs::path> paths;
    for (auto& [fPast, nTime, path] : found)
        paths.push_back(std::move(path));
    return paths;
}

// The copy of a start that never got to load it. It may be the last one of a wallet, or damaged.
void SetUntriedCopyAside(const CWalletDBEnvironment& environment, const std::string& strFile)
{
    const fs::path folder = BackupFolder(environment);
    // This name does not fit the pattern of ListBackups, so KeepBackup will not delete it.
    ReplaceFileByRename(folder / (strFile + kNewBackup), folder / FormatString("%s.%d.bak", strFile, GetTime()));
}

// Piece by piece, and none of them stays in memory.
bool CopySecrets(const fs::path& source, const fs::path& target)
{
    constexpr size_t kPieceSize = 1 << 20;
    // The allocator wipes the piece when it is freed, as it has held keys.
    std::vector<char, CleansingAllocator<char>> piece(kPieceSize);
    const FileHandle from(OpenFile(source, "rb"));
    return from && WriteSecretsTo(target, [&](FILE* to) {
               // Without this, stdio would keep parts of the wallet in buffers of its own, which
               // nobody wipes.
               for (FILE* const file : {from.get(), to})
                   std::setvbuf(file, nullptr, _IONBF, 0);
               while (const size_t nRead = std::fread(piece.data(), 1, piece.size(), from.get()))
                   if (std::fwrite(piece.data(), 1, nRead, to) != nRead)
                       return false;
               // fread returns 0 at the end and on an error alike; only this tells a full copy
               // from one cut short.
               return std::ferror(from.get()) == 0;
           });
}

} // namespace

bool WriteSecretsTo(const fs::path& path, std::string_view bytes)
{
    return WriteSecretsTo(
        path, [bytes](FILE* file) { return std::fwrite(bytes.data(), 1, bytes.size(), file) == bytes.size(); });
}

bool WriteSecretsTo(const fs::path& path, const std::function<bool(FILE*)>& write)
{
    boost::system::error_code ignored;
    // A link is followed first, so that the file it points to is written and the link stays.
    const fs::path target = fs::exists(path, ignored) ? fs::canonical(path, ignored) : path;
    if (!fs::exists(target, ignored) || fs::is_regular_file(target, ignored))
        return WriteWholeFile(target, write);
    // Something other than a plain file, such as a device or a pipe, cannot be replaced as a whole
    // and is written in place. The flush brings out a write error that the buffer would still
    // hide.
    const FileHandle file(OpenFile(target, "w"));
    return file && write(file.get()) && std::fflush(file.get()) == 0;
}

bool BackupWalletFile(const CWallet& wallet, const std::string& strDestination, std::string& strReason)
{
    // Holds for a wallet in memory only; with a file, the call below puts its own reason here when
    // it fails. After true the text means nothing.
    strReason = "the wallet has no file";
    return wallet.IsFileBacked() &&
           BackupWalletFile(*wallet.pEnvironment, wallet.strWalletFile, strDestination, strReason);
}

bool BackupWalletFile(CWalletDBEnvironment& environment, const std::string& strFile, const fs::path& destination,
                      std::string& strReason)
{
    const fs::path source = environment.PathOf(strFile);
    boost::system::error_code ignored;
    const fs::path target = fs::is_directory(destination, ignored) ? destination / strFile : destination;
    const auto failed = [&](const std::string& strWhy) {
        strReason = target.string() + ": " + strWhy;
        LogFormat("error copying wallet.dat to %s - %s\n", target.string(), strWhy);
        return false;
    };
    // Also true through a link or another spelling of the path. Writing there would overwrite the
    // very file being read. A target that does not exist yet counts as different.
    if (fs::equivalent(source, target, ignored))
        return failed("it is the wallet itself");

    LOCK(environment.cs_db);
    // The order matters: first nobody may use the file, then the log is brought into it, and only
    // then is it copied, or recent changes would be lacking. The lock is held until the copy is
    // done.
    environment.WaitUntilUnused(strFile);
    if (!environment.Open(strFile) || !environment.DetachFile(strFile))
        return failed("the wallet's log cannot be written into it");
    if (!CopySecrets(source, target))
        return failed(std::strerror(errno));
    LogFormat("copied wallet.dat to %s\n", target.string());
    return true;
}

void CopyForBackup(CWalletDBEnvironment& environment, const std::string& strFile)
{
    if (BackupsToKeep() == 0)
        return;
    const fs::path folder = BackupFolder(environment);
    boost::system::error_code error;
    // An error here needs no message of its own, as the copy then fails and reports it.
    fs::create_directories(folder, error);
    std::string strReason;
    // After a failure, ".new" may be left from an earlier start. KeepBackup would take it for the
    // copy of this one, so it is moved away.
    if (!BackupWalletFile(environment, strFile, folder / (strFile + kNewBackup), strReason))
        SetUntriedCopyAside(environment, strFile);
}

void KeepBackup(const CWalletDBEnvironment& environment, const std::string& strFile)
{
    const fs::path folder = BackupFolder(environment), kept = folder / (strFile + "." + BackupTimeNow());
    // Without a new copy nothing is deleted, so failing starts cannot use up the old ones.
    if (BackupsToKeep() == 0 || !ReplaceFileByRename(folder / (strFile + kNewBackup), kept))
        return;
    std::vector<fs::path> backups = ListBackups(environment, strFile);
    std::erase(backups, kept); // a network disk may have a clock of its own, which is ahead
    // The new copy counts as one, so one fewer of the others stays. With 10 to keep and 12 others,
    // indexes 9 to 11 go, the oldest. The subtraction cannot wrap, since 0 has returned above.
    for (size_t i = BackupsToKeep() - 1; i < backups.size(); ++i) {
        boost::system::error_code error;
        if (fs::remove(backups[i], error))
            LogFormat("Old backup deleted: %s\n", backups[i].string());
        else
            LogFormat("Failed to delete backup %s\n", error.message());
    }
}

void SetBackupsAside(const CWalletDBEnvironment& environment, const std::string& strFile)
{
    SetUntriedCopyAside(environment, strFile);
    for (const fs::path& backup : ListBackups(environment, strFile)) {
        // With this ending they drop out of the plain list, so the backups of a new wallet under
        // the same name do not push them out.
        const std::string strKept = backup.string() + kOldBackup;
        // An older copy that already has the name is not overwritten; this one then keeps its own,
        // and the loop goes on.
        if (!platform::RenameWithoutReplacing(backup.string(), strKept))
            LogFormat("Cannot rename %s to %s: %s\n", backup.string(), strKept, std::strerror(errno));
    }
    platform::SyncDirectory(BackupFolder(environment).string());
}

// Each sentence starts with a space, to be appended to a message. Empty when there are no copies.
std::string TellNewestBackup(const CWalletDBEnvironment& environment, const std::string& strFile)
{
    std::string strText;
    if (const auto backups = ListBackups(environment, strFile); !backups.empty())
        strText += " " + FormatString(RuntimeFormat(TranslateText("The newest backup is %s.")), backups[0].string());
    if (const auto backups = ListBackups(environment, strFile, kOldBackup); !backups.empty())
        strText +=
            " " + FormatString(RuntimeFormat(TranslateText("The newest backup of the wallet that was lost is %s.")),
                               backups[0].string());
    return strText;
}
