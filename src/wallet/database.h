#pragma once

#include "foundation/data_stream.h"
#include "foundation/version.h"

#include <memory>
#include <string>
#include <string_view>

class CWalletDBEnvironment;
class Db;
class DbTxn;
class Dbc;

inline constexpr int DEFAULT_DATABASE_LOG_MB = 100; // "-dblogsize"

enum class DatabaseMode
{
    ReadOnly,
    ReadWrite,
    Create, // as ReadWrite, for a file that may be missing
};

// A key or a value of a record, as bytes.
struct CRecordStream : CDataStream
{
    CRecordStream() : CDataStream(STREAM_DISK, ClientVersionNumber) {}
    explicit CRecordStream(std::span<const unsigned char> bytes) : CDataStream(bytes, STREAM_DISK, ClientVersionNumber)
    {}
};

enum class CursorResult
{
    Record,
    End,
    Error,
};

// Walks over records in the order of their keys' bytes. It ends before its handle does, and before the transaction in
// which it began.
class CDBCursor
{
public:
    // The next record; the first one at the beginning.
    CursorResult Next(CDataStream& key, CDataStream& value);
    // The first record whose key is not before this one.
    CursorResult Seek(CDataStream& key, CDataStream& value);
    // Before the same handle writes, else it would wait for itself.
    void Close() { cursor.reset(); }

private:
    friend class CDB;
    struct Closer
    {
        void operator()(Dbc* cursor) const;
    };
    explicit CDBCursor(Dbc* cursorIn) : cursor(cursorIn) {}
    CursorResult Get(CDataStream& key, CDataStream& value, unsigned nPosition);

    std::unique_ptr<Dbc, Closer> cursor; // null fails
};

// An open handle on a file of records. Keys and values are whatever can be serialised; a key begins with the name of
// the record's type. What was written is safe from a power cut once the handle is closed, which takes a while: many
// writes share one handle. A handle belongs to one thread, which holds cs_wallet since before it was opened.
//
// Functions return false when something fails, and have then changed nothing. Once the disk has failed to store what
// was written, every write fails, until the program starts again.
class CDB
{
public:
    // Throws std::runtime_error when the file cannot be opened. The environment outlives the handle.
    CDB(CWalletDBEnvironment& environmentIn, const std::string& strFileIn, DatabaseMode mode = DatabaseMode::ReadWrite);
    ~CDB() { Close(); }
    CDB(const CDB&) = delete;
    CDB& operator=(const CDB&) = delete;

    // Takes back an unfinished transaction. Every other function fails from now on. False when a power cut could still
    // undo what was written.
    bool Close();
    // The same promise for what was written so far. The handle stays open.
    bool Sync();

    // The value is undefined after a failure.
    template<typename Key, typename Value>
    bool Read(const Key& key, Value& value)
    {
        CRecordStream keyStream, valueStream;
        keyStream << key;
        if (!ReadRecord(keyStream, valueStream))
            return false;
        try {
            valueStream >> value;
            return true;
        } catch (const std::ios_base::failure&) {
            return false;
        }
    }

    // Without `fOverwrite` it fails when the key exists.
    template<typename Key, typename Value>
    bool Write(const Key& key, const Value& value, bool fOverwrite = true)
    {
        CRecordStream keyStream, valueStream;
        keyStream << key;
        valueStream << value;
        return WriteRecord(keyStream, valueStream, fOverwrite);
    }

    // True also for a record that does not exist.
    template<typename Key>
    bool Erase(const Key& key)
    {
        CRecordStream keyStream;
        keyStream << key;
        return EraseRecord(keyStream);
    }

    template<typename Key>
    bool Exists(const Key& key)
    {
        CRecordStream keyStream;
        keyStream << key;
        return RecordExists(keyStream);
    }

    CDBCursor OpenCursor();

    // Until CommitTxn, what follows is written for this handle's eyes only, and then all at once or not at all. There
    // is one transaction at a time, and other handles wait for it.
    bool BeginTxn();
    bool CommitTxn();
    void AbortTxn();
    bool IsInTxn() const { return ptxnActive != nullptr; }

    // Copies the file without the records whose key begins so, and puts the copy in its place: what was deleted is gone
    // for good then, from the log, too. Waits until no handle is open on the file. The file stays as it was when this
    // fails.
    static bool Rewrite(CWalletDBEnvironment& environment, const std::string& strFile,
                        std::string_view skipPrefix = {});
    // Says so in the file, until it happens: a crash may come first.
    bool MarkForRewrite() { return Write(std::string(REWRITE_MARK), true); }
    bool IsMarkedForRewrite() { return Exists(std::string(REWRITE_MARK)); }

    bool ReadRecord(CDataStream& key, CDataStream& value);
    bool WriteRecord(CDataStream& key, CDataStream& value, bool fOverwrite);
    bool EraseRecord(CDataStream& key);
    bool RecordExists(CDataStream& key);

protected:
    CWalletDBEnvironment& environment;

private:
    static constexpr char REWRITE_MARK[] = "torewrite";

    bool CanWrite() const;

    const std::string strFile;
    const bool fReadOnlyHandle;
    bool fHasWritten = false;
    Db* dbHandle = nullptr; // the environment's
    DbTxn* ptxnActive = nullptr;
};
