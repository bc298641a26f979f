#include "foundation/log.h"
#include "wallet/database.h"
#include "wallet/database_environment.h"

#include <db_cxx.h>

namespace {

bool CopyRecords(CDB& source, Db& target, std::string_view skipPrefix)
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
        Dbt keyBytes(key.data(), static_cast<uint32_t>(key.size()));
        Dbt valueBytes(value.data(), static_cast<uint32_t>(value.size()));
        if (target.put(nullptr, &keyBytes, &valueBytes, DB_NOOVERWRITE) != 0)
            return false;
    }
}

} // namespace

bool CDB::Rewrite(CWalletDBEnvironment& environment, const std::string& strFile, std::string_view skipPrefix)
{
    const std::string strTarget = CWalletDBEnvironment::RewrittenName(strFile);
    LOCK(environment.cs_db);
    environment.WaitUntilUnused(strFile);
    LogFormat("CDB::Rewrite : Rewriting %s...\n", strFile);
    environment.SettleRewrite(strFile);

    const auto copy = [&] {
        CDB source(environment, strFile, DatabaseMode::ReadOnly);
        const EnvironmentHandle withoutLog = environment.OpenWithoutLog();
        if (!withoutLog)
            return false;
        int nResult;
        const DatabaseHandle target = CWalletDBEnvironment::OpenFile(*withoutLog, strTarget, true, nResult);
        return target && CopyRecords(source, *target, skipPrefix) && target->sync(0) == 0;
    };
    // From the moment when the old file goes, the new one is whole, so that a crash loses neither.
    if (copy() && environment.DetachFile(strFile) && environment.RemoveFile(strFile) &&
        environment.RenameFile(strTarget, strFile) && environment.RenewLog(strFile))
        return true;
    environment.SettleRewrite(strFile);
    LogFormat("CDB::Rewrite : Failed to rewrite database file %s\n", strTarget);
    return false;
}
