/*
 * Keeps one record per switch in a LevelDB folder, under the id of the switch, so that a newer
 * update replaces the older one. Once the database is open, its errors become a plain false.
 */
#include "masternode/spork_store.h"

#include "chainstate/leveldb_store.h"
#include "foundation/log.h"
#include "masternode/sporks.h"

namespace {

constexpr size_t kCacheBytes = 0; // the least that the database can do with

std::unique_ptr<CLevelDBStore> OpenDatabase(const boost::filesystem::path& folder)
{
    try {
        return std::make_unique<CLevelDBStore>(folder, kCacheBytes);
    } catch (const leveldb_error& error) {
        // Only damage leads to a new database. A folder that fails to open for another reason
        // stops the caller.
        if (!error.fDamaged)
            throw;
        LogFormat("The sporks are asked for anew, since their database is damaged: %s\n", error.what());
        return std::make_unique<CLevelDBStore>(folder, kCacheBytes, false, true);
    }
}

} // namespace

CSporkStore::CSporkStore(const boost::filesystem::path& folder) : db(OpenDatabase(folder)) {}

CSporkStore::~CSporkStore() = default;

bool CSporkStore::WriteSpork(const CSporkUpdate& update)
{
    try {
        db->Write(update.nSporkId, update);
        LogFormat("Wrote spork %s to database\n", SporkNameFromId(update.nSporkId));
        return true;
    } catch (const leveldb_error&) {
        return false;
    }
}

bool CSporkStore::ReadSpork(int nSporkId, CSporkUpdate& update) const
{
    try {
        // The key has the type that nSporkId has in WriteSpork, so both name the same record.
        return db->Read(int32_t{nSporkId}, update);
    } catch (const leveldb_error&) {
        return false;
    }
}
