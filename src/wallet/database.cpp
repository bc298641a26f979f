/*
 * Carries serialised records between streams and Berkeley DB, on a handle borrowed from the
 * environment. The constructor takes it with Use, and Close returns it with EndUse, after dropping
 * an open transaction and securing what was written. In between, record access and new cursors go
 * through ptxnActive, which is null outside a transaction. Writes and deletions that took effect
 * set fHasWritten, which decides how much Close has to do.
 */
#include "wallet/database.h"

#include "foundation/options.h"
#include "foundation/secure_memory.h"
#include "wallet/database_environment.h"

#include <db_cxx.h>

#include <cstdlib>
#include <cstring>

namespace {

constexpr char kVersionRecord[] = "version";

// Points into the stream without a copy: the stream must neither grow nor end before the library's
// call returns.
Dbt BytesOf(CDataStream& stream)
{
    return {stream.data(), static_cast<uint32_t>(stream.size())};
}

// Memory that the library allocates for a result. It may hold a secret.
class CResultBytes
{
public:
    // A database opened with DB_THREAD requires the caller to say who provides the memory for
    // results.
    CResultBytes() { dbt.set_flags(DB_DBT_MALLOC); }
    ~CResultBytes()
    {
        if (dbt.get_data() == nullptr)
            return;
        CleanseMemory(dbt.get_data(), dbt.get_size());
        std::free(dbt.get_data());
    }
    CResultBytes(const CResultBytes&) = delete;
    CResultBytes& operator=(const CResultBytes&) = delete;

    void MoveInto(CDataStream& stream) const
    {
        stream.clear();
        stream.write(dbt.get_data(), dbt.get_size());
    }

    Dbt dbt;
};

} // namespace

void CDBCursor::Closer::operator()(Dbc* cursor) const
{
    cursor->close();
}

CursorResult CDBCursor::Next(CDataStream& key, CDataStream& value)
{
    return Get(key, value, DB_NEXT);
}

CursorResult CDBCursor::Seek(CDataStream& key, CDataStream& value)
{
    return Get(key, value, DB_SET_RANGE);
}

CursorResult CDBCursor::Get(CDataStream& key, CDataStream& value, unsigned nPosition)
{
    if (!cursor)
        return CursorResult::Error;
    CResultBytes keyFound, valueFound;
    if (nPosition == DB_SET_RANGE) {
        keyFound.dbt.set_data(key.data());
        keyFound.dbt.set_size(static_cast<uint32_t>(key.size()));
    }
    const int nResult = cursor->get(&keyFound.dbt, &valueFound.dbt, nPosition);
    // After a failed seek this may still be the stream's own memory, which the destructor would
    // wipe and free.
    if (keyFound.dbt.get_data() == key.data())
        keyFound.dbt.set_data(nullptr); // not the library's
    if (nResult != 0)
        return nResult == DB_NOTFOUND ? CursorResult::End : CursorResult::Error;
    keyFound.MoveInto(key);
    valueFound.MoveInto(value);
    return CursorResult::Record;
}

// When Use throws, the destructor does not run, and no EndUse is owed: the use is counted as its
// last step.
CDB::CDB(CWalletDBEnvironment& environmentIn, const std::string& strFileIn, DatabaseMode mode)
    : environment(environmentIn),
      strFile(strFileIn),
      fReadOnlyHandle(mode == DatabaseMode::ReadOnly),
      dbHandle(environment.Use(strFile, mode == DatabaseMode::Create))
{
    if (mode == DatabaseMode::Create && !Exists(std::string(kVersionRecord)))
        Write(std::string(kVersionRecord), ClientVersionNumber);
}

bool CDB::Close()
{
    if (dbHandle == nullptr)
        return true;
    AbortTxn();
    dbHandle = nullptr;
    bool fSafe = true;
    // A handle that wrote nothing asks for a checkpoint which the library may skip: by default it
    // waits for 100 * 1024 = 102400 kilobytes of log, or for a minute to pass.
    if (fHasWritten)
        fSafe = environment.SecureWrites();
    else
        environment.Checkpoint(static_cast<uint32_t>(GetArgInt64("-dblogsize", DEFAULT_DATABASE_LOG_MB) * 1024));
    environment.EndUse(strFile);
    return fSafe;
}

bool CDB::Sync()
{
    return CanWrite() && environment.SecureWrites();
}

bool CDB::CanWrite() const
{
    return dbHandle != nullptr && !fReadOnlyHandle && !environment.HasLostWrites();
}

CDBCursor CDB::OpenCursor()
{
    Dbc* cursor = nullptr;
    if (dbHandle == nullptr || dbHandle->cursor(ptxnActive, &cursor, 0) != 0)
        cursor = nullptr;
    return CDBCursor(cursor);
}

bool CDB::BeginTxn()
{
    if (dbHandle == nullptr || ptxnActive != nullptr)
        return false;
    ptxnActive = environment.BeginTxn();
    return ptxnActive != nullptr;
}

bool CDB::CommitTxn()
{
    // The library frees the transaction even when the commit fails, so the pointer is cleared
    // first.
    return ptxnActive != nullptr && std::exchange(ptxnActive, nullptr)->commit(0) == 0;
}

void CDB::AbortTxn()
{
    if (ptxnActive != nullptr)
        std::exchange(ptxnActive, nullptr)->abort();
}

bool CDB::ReadRecord(CDataStream& key, CDataStream& value)
{
    if (dbHandle == nullptr)
        return false;
    Dbt keyBytes = BytesOf(key);
    CResultBytes found;
    // Within a transaction this finds its unfinished writes; a read outside it would wait for
    // their locks.
    if (dbHandle->get(ptxnActive, &keyBytes, &found.dbt, 0) != 0)
        return false;
    found.MoveInto(value);
    return true;
}

bool CDB::WriteRecord(CDataStream& key, CDataStream& value, bool fOverwrite)
{
    if (!CanWrite())
        return false;
    ++environment.nUpdates;
    Dbt keyBytes = BytesOf(key), valueBytes = BytesOf(value);
    const bool fWritten = dbHandle->put(ptxnActive, &keyBytes, &valueBytes, fOverwrite ? 0 : DB_NOOVERWRITE) == 0;
    fHasWritten |= fWritten;
    return fWritten;
}

bool CDB::EraseRecord(CDataStream& key)
{
    if (!CanWrite())
        return false;
    ++environment.nUpdates;
    Dbt keyBytes = BytesOf(key);
    const int nResult = dbHandle->del(ptxnActive, &keyBytes, 0);
    // Deleting a missing record succeeds, but leaves nothing for Close to secure.
    fHasWritten |= nResult == 0;
    return nResult == 0 || nResult == DB_NOTFOUND;
}

bool CDB::RecordExists(CDataStream& key)
{
    if (dbHandle == nullptr)
        return false;
    Dbt keyBytes = BytesOf(key);
    return dbHandle->exists(ptxnActive, &keyBytes, 0) == 0;
}
