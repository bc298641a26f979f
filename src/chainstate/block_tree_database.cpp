/*
 * Maps the data of the block tree to LevelDB keys that begin with a letter for the kind of record,
 * followed by a hash, number or name where there are several. Places of transactions take a
 * detour: StoreTxPositions gathers them in memory, WriteTxPositions moves them to the database,
 * and LoadTxPosition looks in both. What is gathered needs a last WriteTxPositions before the
 * database is closed.
 */
#include "chainstate/block_tree_database.h"

#include "foundation/files.h"

#include <algorithm>
#include <cstring>

static boost::filesystem::path IndexDirectory(const boost::filesystem::path& folder)
{
    return folder / "blocks" / "index";
}

static boost::filesystem::path MakeIndexDirectory(const boost::filesystem::path& folder)
{
    const boost::filesystem::path index = IndexDirectory(folder);
    CreateDirectoryIfMissing(index.parent_path());
    return index;
}

// A record that was read has no pprev, so the previous hash is put into the head here. ReadShare
// compares the result with the record's key.
uint256 CStoredBlockIndex::GetHash() const
{
    CBlockHead head = entry.GetBlockHead();
    head.hashPrevBlock = hashPrevBlock;
    return head.GetHash();
}

// The entry must know its hash, as one in the map does. The hash follows the letter directly, so
// ReadShare can seek by its first byte.
void CBlockTreeBatch::StoreBlockRecord(const CBlockIndex& entry)
{
    Write(std::pair('b', entry.GetBlockHash()), CStoredBlockIndex(entry));
}

void CBlockTreeBatch::StoreFileStats(int nBlockFile, const CBlockFileInfo& info)
{
    Write(std::pair('f', nBlockFile), info);
}

void CBlockTreeBatch::StoreLastFileNumber(int nBlockFile)
{
    Write('l', nBlockFile);
}

CBlockIndexDB::CBlockIndexDB(const boost::filesystem::path& folder, size_t nCacheBytes, bool fInMemory, bool fWipeFirst)
    : CLevelDBStore(fInMemory ? boost::filesystem::path() : MakeIndexDirectory(folder), nCacheBytes, fInMemory,
                    fWipeFirst || IsHalfWiped(IndexDirectory(folder)))
{}

bool CBlockIndexDB::LoadFileStats(int nBlockFile, CBlockFileInfo& info) const
{
    return Read(std::pair('f', nBlockFile), info);
}

bool CBlockIndexDB::LoadLastFileNumber(int& nBlockFile) const
{
    return Read('l', nBlockFile);
}

// The presence of the key is the state; LoadReindexState does not look at the value.
void CBlockIndexDB::StoreReindexState(bool fReindexing)
{
    if (fReindexing)
        Write('R', '1');
    else
        Erase('R');
}

bool CBlockIndexDB::LoadReindexState() const
{
    return Exists('R');
}

void CBlockIndexDB::StoreTxPositions(const std::vector<std::pair<uint256, CTxFilePos>>& vPositions)
{
    constexpr size_t kWrittenTogether = 10'000;
    LOCK(cs_TxPositions);
    vNewTxPositions.insert(vNewTxPositions.end(), vPositions.begin(), vPositions.end());
    // With 9,990 places waiting, 30 more make one batch of 10,020. WriteTxPositions takes the lock
    // again, so the mutex has to be recursive.
    if (vNewTxPositions.size() >= kWrittenTogether)
        WriteTxPositions();
}

void CBlockIndexDB::WriteTxPositions()
{
    LOCK(cs_TxPositions);
    if (vNewTxPositions.empty())
        return;
    // Neighbours in the database go in after each other, which is fast. Of several places for one id the last stays.
    std::ranges::stable_sort(
        vNewTxPositions,
        [](const uint256& a, const uint256& b) { return std::memcmp(a.data(), b.data(), a.size()) < 0; },
        &std::pair<uint256, CTxFilePos>::first);
    CLevelDBBatch batch;
    for (const auto& [txid, pos] : vNewTxPositions)
        batch.Write(std::pair('t', txid), pos);
    // Whatever chain state needs them is synced later, and then so are they.
    CommitBatch(batch, false);
    // Only after the commit: if that throws, the places are still here to be found and to be
    // written next time.
    vNewTxPositions.clear();
}

bool CBlockIndexDB::LoadTxPosition(const uint256& txid, CTxFilePos& pos) const
{
    {
        LOCK(cs_TxPositions);
        // Backwards, so that the latest place of an id wins, as it does once they are written.
        const auto found = std::find_if(vNewTxPositions.rbegin(), vNewTxPositions.rend(),
                                        [&txid](const auto& position) { return position.first == txid; });
        if (found != vNewTxPositions.rend()) {
            pos = found->second;
            return true;
        }
    }
    return Read(std::pair('t', txid), pos);
}

// The capital letter keeps flags apart from the file statistics under 'f'.
void CBlockIndexDB::StoreFlag(const std::string& strName, bool fValue)
{
    Write(std::pair('F', strName), fValue ? '1' : '0');
}

bool CBlockIndexDB::LoadFlag(const std::string& strName, bool& fValue) const
{
    char chValue;
    if (!Read(std::pair('F', strName), chValue))
        return false;
    fValue = chValue == '1';
    return true;
}

void CBlockIndexDB::StoreNamedInt(const std::string& strName, int nValue)
{
    Write(std::pair('I', strName), nValue);
}

bool CBlockIndexDB::LoadNamedInt(const std::string& strName, int& nValue) const
{
    return Read(std::pair('I', strName), nValue);
}
