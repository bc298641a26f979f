#include "wallet/database_environment.h"

#include "foundation/assertion.h"
#include "foundation/clock.h"
#include "foundation/encodings.h"
#include "foundation/log.h"
#include "foundation/options.h"
#include "foundation/platform.h"
#include "foundation/settings.h"
#include "wallet/database_pages.h"

#include <boost/filesystem.hpp>
#include <boost/thread/thread.hpp>
#include <db_cxx.h>

#include <algorithm>
#include <cerrno>
#include <cstdarg>
#include <cstdlib>
#include <cstring>
#include <sstream>
#include <stdexcept>

namespace fs = boost::filesystem;

namespace {

constexpr int kOwnerOnly = 0600;

// Memory for the library. It writes whole pages, used or not: what lay there before must not come into a file. And when
// it checks a damaged page, it may write up to 96 bytes behind its table of the page's items.
void* AllocateForLibrary(size_t nSize)
{
    constexpr size_t kSpareBytes = 128;
    return std::calloc(1, nSize + kSpareBytes);
}

std::atomic<uint64_t> nLostWrites{0}; // of all environments: the library does not tell for whom it asks
std::atomic<int> nLastWriteError{0};  // the same

void NoteLostWrite(int nError)
{
    nLastWriteError = nError;
    if (nLostWrites++ != 0)
        return;
    const std::string strWarning = FormatString(
        "The disk cannot store the wallet: %s. It stays as it is until the next start", std::strerror(nError));
    SetWarningText(strWarning);
    LogFormat("*** %s\n", strWarning);
}

// The system may forget what it could not write, and the next sync then succeeds. The library tries again by itself,
// and would never tell.
int SyncForLibrary(int descriptor)
{
    if (platform::SyncDescriptor(descriptor))
        return 0;
    const int nError = errno;
    NoteLostWrite(nError);
    errno = nError;
    return -1;
}

// On whatever thread writes.
void NoteFailedWrite(DbEnv*, uint32_t nEvent, void*)
{
    if (nEvent == DB_EVENT_WRITE_FAILED)
        nLastWriteError = errno;
}

// The library syncs its files, but not the folders where they get their names.
int OpenForLibrary(const char* pszPath, int nFlags, ...)
{
    va_list arguments;
    va_start(arguments, nFlags);
    const int nMode = va_arg(arguments, int);
    va_end(arguments);
    return platform::OpenDescriptor(pszPath, nFlags, nMode);
}

EnvironmentHandle NewEnvironment()
{
    db_env_set_func_malloc(AllocateForLibrary);
    db_env_set_func_fsync(SyncForLibrary);
    db_env_set_func_open(OpenForLibrary);
    return EnvironmentHandle(new DbEnv(DB_CXX_NO_EXCEPTIONS));
}

// What the library prints of a file: after a header, a line for each key and each value. A file may have several such
// sections.
std::vector<SalvagedRecord> ParseDump(std::istream& dump)
{
    std::vector<SalvagedRecord> records;
    std::string strKey, strValue;
    bool fHeader = true;
    while (std::getline(dump, strKey)) {
        if (fHeader)
            fHeader = strKey != "HEADER=END";
        else if (strKey == "DATA=END")
            fHeader = true;
        else if (std::getline(dump, strValue))
            records.emplace_back(ParseHexBytes(strKey), ParseHexBytes(strValue));
    }
    return records;
}

// Null on failure, with the library's reason in `nResult`.
DatabaseHandle OpenDatabase(DbEnv& env, const std::string& strFile, bool fCreate, int& nResult)
{
    DatabaseHandle db(new Db(&env, 0));
    nResult = db->open(nullptr, strFile.c_str(), "main", DB_BTREE, DB_THREAD | (fCreate ? DB_CREATE : 0), kOwnerOnly);
    if (nResult != 0)
        db.reset();
    return db;
}

struct CFileRemover
{
    const fs::path path;
    ~CFileRemover()
    {
        boost::system::error_code ignored;
        fs::remove(path, ignored);
    }
};

bool ResetLogPositions(DbEnv& env, const std::string& strFile)
{
    const int nResult = env.lsn_reset(strFile.c_str(), 0);
    return nResult == 0 || ReportError("Cannot detach %s from its log: %s", strFile, DbEnv::strerror(nResult));
}

} // namespace

void DatabaseCloser::operator()(Db* db) const
{
    db->close(0);
    delete db;
}

void DatabaseCloser::operator()(DbEnv* env) const
{
    const int nResult = env->close(0);
    if (nResult != 0)
        LogFormat("CDBEnv::EnvShutdown : Error %d shutting down database environment: %s\n", nResult,
                  DbEnv::strerror(nResult));
    delete env;
}

CWalletDBEnvironment::CWalletDBEnvironment(const fs::path& directoryIn)
    : directory(fs::absolute(directoryIn)), // the library ends in a panic otherwise
      nLostWritesBefore(nLostWrites)
{}

fs::path CWalletDBEnvironment::PathOf(const std::string& strFile) const
{
    constexpr int kMaxLinks = 40; // more than that are a circle
    fs::path path = directory / strFile;
    boost::system::error_code ignored;
    for (int i = 0; i < kMaxLinks && fs::is_symlink(path, ignored); ++i)
        path = fs::absolute(fs::read_symlink(path, ignored), path.parent_path());
    return path;
}

fs::path CWalletDBEnvironment::ReplacementOf(const std::string& strFile) const
{
    return PathOf(strFile) += ".rewrite";
}

bool CWalletDBEnvironment::LockFile(const std::string& strFile)
{
    LOCK(cs_db);
    const fs::path path = PathOf(strFile);
    FileHandle& lock = mapFileLocks[strFile];
    boost::system::error_code ignored;
    if (lock || !fs::exists(path, ignored))
        return true;
    lock.reset(OpenLockFile(path));
    return lock || errno != EWOULDBLOCK; // not every file system has locks
}

bool CWalletDBEnvironment::Open(const std::string& strFile)
{
    LOCK(cs_db);
    if (env)
        return true;
    nLastWriteError = 0;
    boost::this_thread::interruption_point();
    if (!LockFile(strFile))
        return ReportError("Another program uses %s", PathOf(strFile).string());

    const fs::path errorPath = directory / "db.log";
    LogFormat("CDBEnv::Open: LogDir=%s ErrorFile=%s\n", LogDirectory().string(), errorPath.string());
    FileHandle(platform::CreatePrivateFile(errorPath.string())); // unless it exists
    errorFile.reset(OpenFile(errorPath, "a"));

    SettleReplacement(strFile);
    // The library would open the file, to apply the log or to detach it.
    const fs::path path = PathOf(strFile);
    const bool fDescribed = HasOurDescription(path);
    if (!fDescribed && HasLog())
        return ReportError("%s is too damaged for its log", path.string());
    if (fDescribed && HasWholePages(path) && !HasLog())
        MakeIndependentOfLog(strFile);
    CreateDirectoryIfMissing(LogDirectory());

    auto newEnv = NewEnvironment();
    newEnv->set_lg_dir(LogDirectory().c_str());
    newEnv->set_cachesize(0, 16 << 20, 1); // a third of the time for those who write many transactions
    newEnv->set_lg_bsize(1 << 16);
    newEnv->set_lg_max(1 << 20);
    // One for each page that a transaction changes: -zapwallettxes changes nearly all of a large wallet together.
    newEnv->set_lk_max_locks(1'000'000);
    newEnv->set_lk_max_objects(1'000'000);
    newEnv->set_lk_tablesize(40'000); // as large as that it would take 80 MB
    newEnv->set_errfile(errorFile.get());
    newEnv->set_event_notify(NoteFailedWrite);
    newEnv->set_flags(DB_AUTO_COMMIT, 1);
    newEnv->set_flags(DB_TXN_WRITE_NOSYNC, 1);
    newEnv->log_set_config(DB_LOG_AUTO_REMOVE, 1);
    const int nResult = newEnv->open(directory.c_str(),
                                     DB_CREATE | DB_RECOVER | DB_THREAD | DB_INIT_LOCK | DB_INIT_LOG | DB_INIT_MPOOL |
                                         DB_INIT_TXN | (GetArgFlag("-privdb", true) ? DB_PRIVATE : 0),
                                     kOwnerOnly);
    if (nResult != 0) {
        newEnv.reset();
        return ReportError("CDBEnv::Open : Error %d opening database environment: %s", nResult,
                           DbEnv::strerror(nResult));
    }
    // The recovery may have taken back an unfinished renaming. A handle that creates files would then begin an empty
    // one, and the wallet would be taken for the left-over at the next start.
    SettleReplacement(strFile);
    env = std::move(newEnv);
    return true;
}

int CWalletDBEnvironment::GetLastWriteError() const
{
    return nLastWriteError;
}

bool CWalletDBEnvironment::HasLog() const
{
    boost::system::error_code ignored;
    return std::any_of(fs::directory_iterator(LogDirectory(), ignored), fs::directory_iterator(),
                       [](const auto& entry) { return entry.path().filename().string().starts_with("log."); });
}

void CWalletDBEnvironment::SettleReplacement(const std::string& strFile) const
{
    const fs::path file = PathOf(strFile), replacement = ReplacementOf(strFile);
    boost::system::error_code ignored;
    // The library begins a new file under this name, without records. One that a full disk or a crash has left there
    // would have it wait for ever for somebody to finish it.
    fs::remove(replacement.parent_path() / ("__db." + replacement.filename().string()), ignored);
    if (fs::exists(file, ignored))
        fs::remove(replacement, ignored);
    else
        fs::rename(replacement, file, ignored);
}

// The pages of a file name places in the log where they were last changed. Without that log, or in another one, the
// library would take them for damaged, or for empty.
bool CWalletDBEnvironment::MakeIndependentOfLog(const std::string& strFile) const
{
    boost::system::error_code ignored;
    if (!fs::exists(PathOf(strFile), ignored))
        return true;
    const EnvironmentHandle withoutLog = OpenWithoutLog();
    return withoutLog && ResetLogPositions(*withoutLog, strFile);
}

EnvironmentHandle CWalletDBEnvironment::OpenWithoutLog() const
{
    EnvironmentHandle withoutLog = NewEnvironment();
    withoutLog->set_errfile(errorFile.get());
    if (withoutLog->open(directory.c_str(), DB_CREATE | DB_INIT_MPOOL | DB_PRIVATE | DB_THREAD, kOwnerOnly) != 0)
        withoutLog.reset();
    return withoutLog;
}

bool CWalletDBEnvironment::MakeReplacement(const std::string& strFile,
                                           const std::function<bool(const AddRecord&)>& fill) const
{
    SettleReplacement(strFile);
    const EnvironmentHandle withoutLog = OpenWithoutLog();
    if (!withoutLog)
        return false;
    int nResult;
    const DatabaseHandle db = OpenDatabase(*withoutLog, ReplacementOf(strFile).string(), true, nResult);
    if (!db)
        return false;
    const auto add = [&db](std::span<const unsigned char> key, std::span<const unsigned char> value) {
        Dbt keyBytes(const_cast<unsigned char*>(key.data()), static_cast<uint32_t>(key.size()));
        Dbt valueBytes(const_cast<unsigned char*>(value.data()), static_cast<uint32_t>(value.size()));
        const int nPut = db->put(nullptr, &keyBytes, &valueBytes, DB_NOOVERWRITE);
        return nPut == 0 || nPut == DB_KEYEXIST;
    };
    return fill(add) && db->sync(0) == 0 && !HasLostWrites();
}

bool CWalletDBEnvironment::InstallReplacement(const std::string& strFile)
{
    LOCK(cs_db);
    const fs::path replacement = ReplacementOf(strFile);
    boost::system::error_code ignored;
    if (!fs::exists(replacement, ignored))
        return false;                           // locking would make an empty one
    FileHandle lock(OpenLockFile(replacement)); // before others find it under its new name
    if (!ReplaceFileByRename(replacement, PathOf(strFile)))
        return false;
    mapFileLocks[strFile] = std::move(lock);
    return true;
}

bool CWalletDBEnvironment::IsAnyInUse() const
{
    return std::any_of(mapFiles.begin(), mapFiles.end(), [](const auto& entry) { return entry.second.nUses > 0; });
}

void CWalletDBEnvironment::Flush(bool fShutdown)
{
    const int64_t nStart = GetTimeMs();
    LOCK(cs_db);
    const char* const pszShutdown = fShutdown ? "true" : "false";
    LogFormatCategory("db", "CDBEnv::Flush : Flush(%s)%s\n", pszShutdown, env ? "" : " database not started");
    if (!env)
        return;

    bool fAllDetached = true;
    for (auto entry = mapFiles.begin(); entry != mapFiles.end();) {
        const std::string strFile = entry->first;
        const int nUses = entry->second.nUses;
        ++entry; // detaching removes it
        LogFormatCategory("db", "CDBEnv::Flush : Flushing %s (refcount = %d)...\n", strFile, nUses);
        fAllDetached = nUses == 0 && DetachFile(strFile) && fAllDetached;
    }
    LogFormatCategory("db", "CDBEnv::Flush : Flush(%s) took %15dms\n", pszShutdown, GetTimeMs() - nStart);
    if (fShutdown && fAllDetached && CloseAndRemoveLog())
        mapFileLocks.clear();
}

// No file is open. One that could not be detached still needs the log: the disk was full, and what the file lacks
// stands nowhere else.
bool CWalletDBEnvironment::CloseAndRemoveLog()
{
    ASSERT(mapFiles.empty());
    if (!Checkpoint())
        return false;
    env.reset();
    boost::system::error_code error;
    if (!GetArgFlag("-privdb", true))
        DbEnv(DB_CXX_NO_EXCEPTIONS).remove(directory.c_str(), 0); // its shared memory
    // In one step: half a log would be worse than none.
    const fs::path needless = directory / "database.old";
    fs::remove_all(needless, error);
    fs::rename(LogDirectory(), needless, error);
    if (!error)
        fs::remove_all(needless, error);
    return !error || ReportError("Cannot remove the wallet's log: %s", error.message());
}

bool CWalletDBEnvironment::CloseWithoutLog()
{
    LOCK(cs_db);
    if (!env || IsAnyInUse())
        return false;
    while (!mapFiles.empty())
        if (!DetachFile(std::string(mapFiles.begin()->first)))
            return false;
    return CloseAndRemoveLog();
}

void CWalletDBEnvironment::WaitUntilUnused(const std::string& strFile)
{
    ASSERT(cs_db.IsHeld());
    CAllHolds holds(cs_db);
    const auto isUsed = [this, &strFile] {
        cs_db.AssertHeld();
        const auto file = mapFiles.find(strFile);
        return file != mapFiles.end() && file->second.nUses > 0;
    };
    while (isUsed())
        condUnused.wait(holds);
}

bool CWalletDBEnvironment::DetachFile(const std::string& strFile)
{
    LOCK(cs_db);
    const auto file = mapFiles.find(strFile);
    if (file != mapFiles.end()) {
        ASSERT(file->second.nUses == 0);
        mapFiles.erase(file);
    }
    if (!Checkpoint())
        return false;
    if (ResetLogPositions(*env, strFile))
        return true;
    // The library's memory has the new positions, and the file still the old ones: after a crash, what is logged from
    // here on could not be applied.
    if (nLastWriteError != 0)
        NoteLostWrite(nLastWriteError);
    return false;
}

bool CWalletDBEnvironment::FlushIfIdle(const std::string& strFile)
{
    TRY_LOCK(cs_db, lockDb);
    if (!lockDb || IsAnyInUse() || !mapFiles.contains(strFile))
        return false;
    // Detaching writes every page anew.
    constexpr uintmax_t nMaxToDetach = 8 << 20;
    boost::system::error_code ignored;
    return fs::file_size(PathOf(strFile), ignored) <= nMaxToDetach ? DetachFile(strFile) : Checkpoint();
}

bool CWalletDBEnvironment::VerifyFile(const std::string& strFile)
{
    LOCK(cs_db);
    ASSERT(env && !mapFiles.contains(strFile));
    // The library would find nothing wrong, but not open it either.
    const fs::path path = PathOf(strFile);
    if (!HasWholePages(path) || !HasOurDescription(path) || !HasOurPages(path))
        return false;
    // The library closes it by itself.
    Db db(env.get(), 0);
    return db.verify(strFile.c_str(), nullptr, nullptr, 0) == 0;
}

std::vector<SalvagedRecord> CWalletDBEnvironment::Salvage(const std::string& strFile, bool fAggressive)
{
    LOCK(cs_db);
    ASSERT(env && !mapFiles.contains(strFile));
    // The damaged file stays as it is.
    const fs::path copy = PathOf(strFile) += ".salvage";
    const CFileRemover remover{copy};
    boost::system::error_code error;
    fs::copy_file(PathOf(strFile), copy, fs::copy_options::overwrite_existing, error);
    if (error || !MakeSalvageable(copy)) {
        LogFormat("CDBEnv::Salvage : Cannot copy %s: %s\n", PathOf(strFile).string(), error.message());
        return {};
    }
    std::stringstream dump;
    Db db(env.get(), 0);
    const int nResult = db.verify(copy.c_str(), nullptr, &dump, DB_SALVAGE | (fAggressive ? DB_AGGRESSIVE : 0));
    // That says little of what was read: it may be everything.
    if (nResult == DB_VERIFY_BAD)
        LogFormat("CDBEnv::Salvage : Database salvage found errors, all data may not be recoverable.\n");
    else if (nResult != 0)
        LogFormat("CDBEnv::Salvage : Database salvage failed with result %d.\n", nResult);
    return ParseDump(dump);
}

Db* CWalletDBEnvironment::Use(const std::string& strFile, bool fCreate)
{
    LOCK(cs_db);
    if (!Open(strFile))
        throw std::runtime_error("CDB : Failed to open database environment.");
    auto file = mapFiles.find(strFile);
    if (file == mapFiles.end()) {
        int nResult;
        DatabaseHandle db = OpenDatabase(*env, strFile, fCreate, nResult);
        if (!db)
            throw std::runtime_error(FormatString("CDB : Error %d, can't open database %s", nResult, strFile));
        if (!LockFile(strFile))
            throw std::runtime_error(FormatString("CDB : Another program uses %s", strFile));
        file = mapFiles.emplace(strFile, OpenedFile{std::move(db)}).first;
    }
    ++file->second.nUses;
    return file->second.db.get();
}

void CWalletDBEnvironment::EndUse(const std::string& strFile)
{
    LOCK(cs_db);
    if (--mapFiles.at(strFile).nUses == 0)
        condUnused.notify_all();
}

DbTxn* CWalletDBEnvironment::BeginTxn()
{
    DbTxn* ptxn = nullptr;
    return env->txn_begin(nullptr, &ptxn, DB_TXN_WRITE_NOSYNC) == 0 ? ptxn : nullptr;
}

bool CWalletDBEnvironment::Checkpoint(uint32_t nKilobytes)
{
    if (HasLostWrites())
        return false; // the log may be all that is left: it stays as it is
    const int nResult = env->txn_checkpoint(nKilobytes, nKilobytes == 0 ? 0 : 1, 0);
    if (nResult != 0)
        return ReportError("Cannot write the wallet's log into its files: %s", DbEnv::strerror(nResult));
    return !HasLostWrites();
}

bool CWalletDBEnvironment::SecureWrites()
{
    const bool fLogged = env->log_flush(nullptr) == 0; // the files may have no room to grow
    Checkpoint();
    return fLogged && !HasLostWrites();
}

bool CWalletDBEnvironment::HasLostWrites() const
{
    return nLostWrites != nLostWritesBefore;
}
