#pragma once

#include "chainstate/leveldb_log.h"
#include "foundation/data_stream.h"
#include "foundation/locks.h"
#include "foundation/version.h"

#include <boost/filesystem/path.hpp>
#include <leveldb/db.h>
#include <leveldb/write_batch.h>

#include <memory>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>

// How every failure of a database ends, except where a function says otherwise.
class leveldb_error : public std::runtime_error
{
public:
    explicit leveldb_error(const std::string& strText, bool fDamagedIn = false)
        : std::runtime_error(strText), fDamaged(fDamagedIn)
    {}

    const bool fDamaged; // what is stored is wrong: only building the database anew helps
};

// Whether LevelDB gives its files such names. Others may keep theirs in the same folder.
bool IsLevelDBFileName(std::string_view strName);

// Returns when the status is OK, else logs it and throws leveldb_error.
void HandleLevelDBStatus(const leveldb::Status& status);

// Keys and values are records in their disk form. A key begins with a character for its kind: std::pair('c', txid).
namespace leveldb_detail {

inline leveldb::Slice Slice(const CDataStream& bytes)
{
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

inline CByteReader Reader(const leveldb::Slice& slice)
{
    return {{reinterpret_cast<const unsigned char*>(slice.data()), slice.size()}, STREAM_DISK, ClientVersionNumber};
}

} // namespace leveldb_detail

// Changes that are written all together or not at all. Later ones win.
class CLevelDBBatch
{
public:
    template<typename Key, typename Value>
    void Write(const Key& key, const Value& value)
    {
        valueBytes.clear();
        valueBytes << value;
        batch.Put(Encode(key), leveldb_detail::Slice(valueBytes));
    }

    template<typename Key>
    void Erase(const Key& key)
    {
        batch.Delete(Encode(key));
    }

private:
    friend class CLevelDBStore;

    template<typename Key>
    leveldb::Slice Encode(const Key& key)
    {
        keyBytes.clear();
        keyBytes << key;
        return leveldb_detail::Slice(keyBytes);
    }

    leveldb::WriteBatch batch;
    CDataStream keyBytes{STREAM_DISK, ClientVersionNumber};
    CDataStream valueBytes{STREAM_DISK, ClientVersionNumber};
};

// Walks the records in the order of their keys' bytes, as they were when it was made. Ends before its store does.
class CLevelDBIterator
{
public:
    explicit CLevelDBIterator(std::unique_ptr<leveldb::Iterator> pIteratorIn) : pIterator(std::move(pIteratorIn)) {}

    // These end the process when they find no memory, as the store does.
    void SeekToFirst() noexcept { pIterator->SeekToFirst(); }
    // To the first key that is not before this one.
    template<typename Key>
    void Seek(const Key& key) noexcept
    {
        CDataStream bytes(STREAM_DISK, ClientVersionNumber);
        bytes << key;
        pIterator->Seek(leveldb_detail::Slice(bytes));
    }
    void Next() noexcept { pIterator->Next(); }

    // False behind the last record. Throws leveldb_error when what follows cannot be read.
    bool Valid() const
    {
        if (!pIterator->Valid())
            HandleLevelDBStatus(pIterator->status());
        return pIterator->Valid();
    }

    // The bytes of the record, until the iterator moves.
    CByteReader GetKey() const { return leveldb_detail::Reader(pIterator->key()); }
    CByteReader GetValue() const { return leveldb_detail::Reader(pIterator->value()); }

private:
    std::unique_ptr<leveldb::Iterator> pIterator;
};

// A database of keys and values, in a directory that no other program has open meanwhile. Any thread may use it. When
// it finds no memory, it ends the process.
class CLevelDBStore
{
public:
    // `nCacheBytes` is what it may take for blocks that were read and for writes that are not sorted yet. In memory,
    // the path means nothing and all that was stored ends with the store.
    CLevelDBStore(const boost::filesystem::path& path, size_t nCacheBytes, bool fInMemory = false,
                  bool fWipeFirst = false);
    ~CLevelDBStore();

    // Whether data is left there of a database whose wiping did not end. It does not open, but can be wiped.
    static bool IsHalfWiped(const boost::filesystem::path& path);

    // False when the key is absent, and also when its value does not decode.
    template<typename Key, typename Value>
    bool Read(const Key& key, Value& value) const
    {
        const std::string* pBytes = Find(key);
        return pBytes && Decode(*pBytes, value);
    }

    // As Read, but a value that does not decode is corruption.
    template<typename Key, typename Value>
    bool ReadIntact(const Key& key, Value& value) const
    {
        const std::string* pBytes = Find(key);
        if (pBytes && !Decode(*pBytes, value))
            FailRead(leveldb::Status::Corruption("undecodable value"));
        return pBytes != nullptr;
    }

    template<typename Key>
    bool Exists(const Key& key) const
    {
        return Find(key) != nullptr;
    }

    // Single records are few and tell much, such as that a re-index has begun: they outlive a power cut.
    template<typename Key, typename Value>
    void Write(const Key& key, const Value& value)
    {
        CLevelDBBatch batch;
        batch.Write(key, value);
        CommitBatch(batch, true);
    }
    template<typename Key>
    void Erase(const Key& key)
    {
        CLevelDBBatch batch;
        batch.Erase(key);
        CommitBatch(batch, true);
    }

    // What was committed outlives the process. With `fSyncWrite` it also outlives a power cut, together with all that
    // was committed before; without, a power cut may take the latest commits, but none from between others. After a
    // failure the same batch may be tried again; should that fail too, only opening the store anew makes it writable.
    void CommitBatch(CLevelDBBatch& batch, bool fSyncWrite);

    CLevelDBIterator NewIterator() const;

private:
    // The stored bytes, null when the key is absent. They last until the thread's next look-up.
    template<typename Key>
    const std::string* Find(const Key& key) const
    {
        CDataStream& bytes = KeyBuffer();
        bytes.clear();
        bytes << key;
        return FindBytes(leveldb_detail::Slice(bytes));
    }
    const std::string* FindBytes(const leveldb::Slice& key) const;

    template<typename Value>
    static bool Decode(const std::string& bytes, Value& value)
    {
        try {
            leveldb_detail::Reader(bytes) >> value;
            return true;
        } catch (const std::ios_base::failure&) {
            return false;
        }
    }

    // Every thread has one of its own.
    static CDataStream& KeyBuffer();

    [[noreturn]] static void FailRead(const leveldb::Status& status);

    // The database goes first: it uses the others.
    std::unique_ptr<leveldb::Env> pMemEnv;
    std::unique_ptr<CSafeLogEnv> pEnv;
    std::unique_ptr<leveldb::Cache> pBlockCache;
    std::unique_ptr<const leveldb::FilterPolicy> pFilterPolicy;
    std::unique_ptr<leveldb::DB> pDatabase;

    CRecursiveMutex cs_Commit;
    bool fTornLog GUARDED_BY(cs_Commit) = false; // the last write failed, perhaps half-way
};
