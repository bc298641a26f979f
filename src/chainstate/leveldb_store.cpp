#include "chainstate/leveldb_store.h"

#include "foundation/files.h"
#include "foundation/log.h"
#include "foundation/platform.h"
#include "foundation/text.h"

#include <boost/filesystem.hpp>
#include <leveldb/cache.h>
#include <leveldb/env.h>
#include <leveldb/filter_policy.h>
#include <leveldb/helpers/memenv.h>

#include <algorithm>
#include <cerrno>
#include <cstring>

namespace {

constexpr int kFilterBitsPerKey = 10;
// Look-ups are slow in files that must be opened first: these are enough for 32 GB.
constexpr int kMaxOpenFiles = 1000;
constexpr size_t kMaxFileSize = 32 << 20;

leveldb::ReadOptions ReadOptions(bool fFillCache)
{
    leveldb::ReadOptions options;
    options.verify_checksums = true;
    options.fill_cache = fFillCache;
    return options;
}

// Also when a table was cut short: LevelDB then asks for what lies behind its end, and the system for better arguments.
bool IsDamage(const leveldb::Status& status)
{
    return status.IsCorruption() ||
           (status.IsIOError() && status.ToString().ends_with(std::string(".ldb: ") + std::strerror(EINVAL)));
}

const char* TextOfFailure(const leveldb::Status& status)
{
    if (IsDamage(status))
        return "Database corrupted";
    if (status.IsIOError())
        return "Database I/O error";
    if (status.IsNotFound())
        return "Database entry missing";
    return "Unknown database error";
}

[[noreturn]] void Fail(const leveldb::Status& status)
{
    LogFormat("%s\n", status.ToString());
    throw leveldb_error(TextOfFailure(status), IsDamage(status));
}

// Every call into LevelDB that takes memory. It is not made for exceptions: should the memory run out in the midst of a
// write, all later ones would get wrong numbers, and the database would never open again. So the process ends there,
// and leaves a whole database behind.
template<typename Call>
auto CallLevelDB(const Call& call) noexcept
{
    return call();
}

// Removes all files of a database, first the one that tells which others belong to it: whatever is left when the
// process dies meanwhile does not open as a database.
void Wipe(const boost::filesystem::path& path, const leveldb::Options& options)
{
    const std::string strCurrent = (path / "CURRENT").string();
    if (options.env->FileExists(strCurrent)) {
        leveldb::FileLock* pLock = nullptr; // nobody else may be using it
        HandleLevelDBStatus(options.env->LockFile((path / "LOCK").string(), &pLock));
        const leveldb::Status status = options.env->RemoveFile(strCurrent);
        options.env->UnlockFile(pLock);
        HandleLevelDBStatus(status);
        if (!platform::SyncDirectory(path.string()))
            Fail(leveldb::Status::IOError(path.string(), "cannot be synced"));
    }
    HandleLevelDBStatus(leveldb::DestroyDB(path.string(), options));
}

} // namespace

bool IsLevelDBFileName(std::string_view strName)
{
    constexpr std::string_view kNames[] = {"CURRENT", "LOCK", "LOG", "LOG.old"};
    constexpr std::string_view kEndings[] = {".ldb", ".log", ".sst", ".dbtmp"};
    return std::ranges::find(kNames, strName) != std::end(kNames) || IsNumberedName(strName, "MANIFEST-", "") ||
           std::ranges::any_of(kEndings, [strName](auto ending) { return IsNumberedName(strName, "", ending); });
}

void HandleLevelDBStatus(const leveldb::Status& status)
{
    if (!status.ok())
        Fail(status);
}

CLevelDBStore::CLevelDBStore(const boost::filesystem::path& path, size_t nCacheBytes, bool fInMemory, bool fWipeFirst)
    : pMemEnv(fInMemory ? leveldb::NewMemEnv(leveldb::Env::Default()) : nullptr),
      pEnv(std::make_unique<CSafeLogEnv>(fInMemory ? pMemEnv.get() : leveldb::Env::Default())),
      pBlockCache(leveldb::NewLRUCache(nCacheBytes / 2)),
      pFilterPolicy(leveldb::NewBloomFilterPolicy(kFilterBitsPerKey))
{
    leveldb::Options options;
    options.env = pEnv.get();
    options.block_cache = pBlockCache.get();
    options.write_buffer_size = nCacheBytes / 4;
    options.max_open_files = kMaxOpenFiles;
    options.max_file_size = kMaxFileSize;
    options.filter_policy = pFilterPolicy.get();
    options.compression = leveldb::kNoCompression;
    options.paranoid_checks = true;
    options.create_if_missing = true;

    if (!fInMemory) {
        if (fWipeFirst) {
            LogFormat("Wiping LevelDB in %s\n", path.string());
            Wipe(path, options);
        }
        CreateDirectoryIfMissing(path);
        LogFormat("Opening LevelDB in %s\n", path.string());
        if (IsHalfWiped(path))
            Fail(leveldb::Status::Corruption(path.string(), "has no CURRENT file"));
    }

    leveldb::DB* pOpened = nullptr;
    HandleLevelDBStatus(CallLevelDB([&] { return leveldb::DB::Open(options, path.string(), &pOpened); }));
    pDatabase.reset(pOpened);
    LogFormat("Opened LevelDB successfully\n");
}

CLevelDBStore::~CLevelDBStore() = default;

// LevelDB would take it for an empty one.
bool CLevelDBStore::IsHalfWiped(const boost::filesystem::path& path)
{
    if (boost::filesystem::exists(path / "CURRENT"))
        return false;
    boost::system::error_code ignored; // what does not open says so itself
    const boost::filesystem::directory_iterator files(path, ignored);
    return std::any_of(begin(files), end(files), [](const boost::filesystem::directory_entry& file) {
        const std::string strName = file.path().filename().string();
        return IsNumberedName(strName, "", ".ldb") || IsNumberedName(strName, "", ".log");
    });
}

void CLevelDBStore::CommitBatch(CLevelDBBatch& batch, bool fSyncWrite)
{
    LOCK(cs_Commit);
    if (fTornLog) {
        // LevelDB would go on behind the torn record, where it finds nothing again when it is next opened. To compact
        // even an empty range makes it begin a new log.
        const std::string strTornLog = pEnv->GetLog();
        const leveldb::Slice nothing;
        CallLevelDB([&] { pDatabase->CompactRange(&nothing, &nothing); });
        if (pEnv->GetLog() == strTornLog)
            Fail(leveldb::Status::IOError(strTornLog, "no new log could be begun"));
    }
    leveldb::WriteOptions options;
    options.sync = fSyncWrite;
    const leveldb::Status status = CallLevelDB([&] { return pDatabase->Write(options, &batch.batch); });
    fTornLog = !status.ok();
    HandleLevelDBStatus(status);
}

CLevelDBIterator CLevelDBStore::NewIterator() const
{
    return CLevelDBIterator(
        CallLevelDB([&] { return std::unique_ptr<leveldb::Iterator>(pDatabase->NewIterator(ReadOptions(false))); }));
}

CDataStream& CLevelDBStore::KeyBuffer()
{
    static thread_local CDataStream buffer(STREAM_DISK, ClientVersionNumber);
    return buffer;
}

const std::string* CLevelDBStore::FindBytes(const leveldb::Slice& key) const
{
    static thread_local std::string value;
    const leveldb::Status status = CallLevelDB([&] { return pDatabase->Get(ReadOptions(true), key, &value); });
    if (status.IsNotFound())
        return nullptr;
    if (!status.ok())
        FailRead(status);
    return &value;
}

void CLevelDBStore::FailRead(const leveldb::Status& status)
{
    LogFormat("LevelDB read failure: %s\n", status.ToString());
    Fail(status);
}
