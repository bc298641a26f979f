#include "foundation/files.h"
#include "foundation/log.h"
#include "wallet/database.h"
#include "wallet/database_environment.h"

namespace {

bool CopyRecords(CDB& source, const CWalletDBEnvironment::AddRecord& add, std::string_view skipPrefix)
{
    CDBCursor cursor = source.OpenCursor();
    CRecordStream key, value;
    for (;;) {
        const CursorResult result = cursor.Next(key, value);
        if (result != CursorResult::Record)
            return result == CursorResult::End;
        const std::string_view keyText(reinterpret_cast<const char*>(key.data()), key.size());
        if (!skipPrefix.empty() && keyText.starts_with(skipPrefix))
            continue;
        if (keyText == "\x07version") {
            value.clear();
            value << ClientVersionNumber;
        }
        if (!add(key, value))
            return false;
    }
}

} // namespace

bool CDB::Rewrite(CWalletDBEnvironment& environment, const std::string& strFile, std::string_view skipPrefix)
{
    LOCK(environment.cs_db);
    environment.WaitUntilUnused(strFile);
    LogFormat("CDB::Rewrite : Rewriting %s...\n", strFile);

    const auto copy = [&](const CWalletDBEnvironment::AddRecord& add) {
        CDB source(environment, strFile, DatabaseMode::ReadOnly);
        return CopyRecords(source, add, skipPrefix);
    };
    // The old file stays until the new one takes its place in one step, so that a crash loses neither. The library's
    // own way to rename takes several, and its recovery knows nothing of the new file.
    const bool fReplaced = environment.Open(strFile) && environment.MakeReplacement(strFile, copy) &&
                           environment.CloseWithoutLog() && environment.InstallReplacement(strFile);
    if (environment.Open(strFile) && fReplaced && CDB(environment, strFile).Erase(std::string(REWRITE_MARK)))
        return true;
    environment.SettleReplacement(strFile);
    LogFormat("CDB::Rewrite : Failed to rewrite database file %s\n", strFile);
    return false;
}
