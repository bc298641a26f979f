#include "chainstate/leveldb_store.h"

#include "foundation/files.h"
#include "foundation/log.h"
#include "hashing/byte_order.h"

#include <leveldb/cache.h>
#include <leveldb/env.h>
#include <leveldb/filter_policy.h>
#include <leveldb/helpers/memenv.h>

#include <algorithm>
#include <cstring>
#include <vector>

namespace {

constexpr int kFilterBitsPerKey = 10;
constexpr int kMaxOpenFiles = 64;

leveldb::ReadOptions ReadOptions(bool fFillCache)
{
    leveldb::ReadOptions options;
    options.verify_checksums = true;
    options.fill_cache = fFillCache;
    return options;
}

const char* TextOfFailure(const leveldb::Status& status)
{
    if (status.IsCorruption())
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
    throw leveldb_error(TextOfFailure(status));
}

// Lists the changes of a batch, whose bytes stay there.
class CChangeList : public leveldb::WriteBatch::Handler
{
public:
    struct Change
    {
        uint64_t nOrder;
        leveldb::Slice key;
        leveldb::Slice value;
        bool fErased;
    };
    std::vector<Change> changes;

    void Put(const leveldb::Slice& key, const leveldb::Slice& value) override
    {
        changes.push_back({Order(key), key, value, false});
    }
    void Delete(const leveldb::Slice& key) override { changes.push_back({Order(key), key, {}, true}); }

private:
    static uint64_t Order(const leveldb::Slice& key)
    {
        uint64_t nStart = 0;
        std::memcpy(&nStart, key.data(), std::min(key.size(), sizeof nStart));
        return SwapBytes(nStart);
    }
};

} // namespace

void HandleLevelDBStatus(const leveldb::Status& status)
{
    if (!status.ok())
        Fail(status);
}

// LevelDB writes every commit to a log, and begins a new one now and then. It would leave the old one to the system's
// write cache, so that a power cut could take an older commit and spare a newer one.
class CLevelDBStore::CLogSyncingEnv : public leveldb::EnvWrapper
{
public:
    using EnvWrapper::EnvWrapper;

    leveldb::Status NewWritableFile(const std::string& strPath, leveldb::WritableFile** ppFile) override
    {
        if (!strPath.ends_with(".log"))
            return EnvWrapper::NewWritableFile(strPath, ppFile);
        leveldb::Status status = SyncLog();
        if (status.ok())
            status = EnvWrapper::NewWritableFile(strPath, ppFile);
        if (status.ok())
            strLog = strPath;
        return status;
    }

    // The log that is being written. Only commits begin new ones, so their lock guards it.
    const std::string& GetLog() const { return strLog; }

private:
    leveldb::Status SyncLog()
    {
        if (strLog.empty())
            return {};
        leveldb::WritableFile* pOpened = nullptr;
        const leveldb::Status status = NewAppendableFile(strLog, &pOpened);
        const std::unique_ptr<leveldb::WritableFile> pFile(pOpened);
        return status.ok() ? pFile->Sync() : status;
    }

    std::string strLog;
};

void CLevelDBBatch::AppendSorted(const CLevelDBBatch& other)
{
    CChangeList list;
    HandleLevelDBStatus(other.batch.Iterate(&list));
    // Stable, so that the last change of a key stays the last.
    std::stable_sort(list.changes.begin(), list.changes.end(),
                     [](const auto& a, const auto& b) { return a.nOrder < b.nOrder; });
    for (const auto& change : list.changes) {
        if (change.fErased)
            batch.Delete(change.key);
        else
            batch.Put(change.key, change.value);
    }
}

CLevelDBStore::CLevelDBStore(const boost::filesystem::path& path, size_t nCacheBytes, bool fInMemory, bool fWipeFirst)
    : pMemEnv(fInMemory ? leveldb::NewMemEnv(leveldb::Env::Default()) : nullptr),
      pEnv(std::make_unique<CLogSyncingEnv>(fInMemory ? pMemEnv.get() : leveldb::Env::Default())),
      pBlockCache(leveldb::NewLRUCache(nCacheBytes / 2)),
      pFilterPolicy(leveldb::NewBloomFilterPolicy(kFilterBitsPerKey))
{
    leveldb::Options options;
    options.env = pEnv.get();
    options.block_cache = pBlockCache.get();
    options.write_buffer_size = nCacheBytes / 4;
    options.filter_policy = pFilterPolicy.get();
    options.compression = leveldb::kNoCompression;
    options.max_open_files = kMaxOpenFiles;
    options.paranoid_checks = true;
    options.create_if_missing = true;

    if (!fInMemory) {
        if (fWipeFirst) {
            LogFormat("Wiping LevelDB in %s\n", path.string());
            HandleLevelDBStatus(leveldb::DestroyDB(path.string(), options));
        }
        CreateDirectoryIfMissing(path);
        LogFormat("Opening LevelDB in %s\n", path.string());
    }

    leveldb::DB* pOpened = nullptr;
    HandleLevelDBStatus(leveldb::DB::Open(options, path.string(), &pOpened));
    pDatabase.reset(pOpened);
    LogFormat("Opened LevelDB successfully\n");
}

CLevelDBStore::~CLevelDBStore() = default;

void CLevelDBStore::CommitBatch(CLevelDBBatch& batch, bool fSyncWrite)
{
    LOCK(cs_Commit);
    if (fTornLog) {
        // LevelDB would go on behind the torn record, where it finds nothing again when it is next opened. To compact
        // even an empty range makes it begin a new log.
        const std::string strTornLog = pEnv->GetLog();
        const leveldb::Slice nothing;
        pDatabase->CompactRange(&nothing, &nothing);
        if (pEnv->GetLog() == strTornLog)
            Fail(leveldb::Status::IOError(strTornLog, "no new log could be begun"));
    }
    leveldb::WriteOptions options;
    options.sync = fSyncWrite;
    const leveldb::Status status = pDatabase->Write(options, &batch.batch);
    fTornLog = !status.ok();
    HandleLevelDBStatus(status);
}

CLevelDBIterator CLevelDBStore::NewIterator() const
{
    return CLevelDBIterator(std::unique_ptr<leveldb::Iterator>(pDatabase->NewIterator(ReadOptions(false))));
}

CDataStream& CLevelDBStore::KeyBuffer()
{
    static thread_local CDataStream buffer(STREAM_DISK, ClientVersionNumber);
    return buffer;
}

const std::string* CLevelDBStore::FindBytes(const leveldb::Slice& key) const
{
    static thread_local std::string value;
    const leveldb::Status status = pDatabase->Get(ReadOptions(true), key, &value);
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
