#include "chainstate/coins_database.h"

#include "chainstate/coins_entry_map.h"
#include "chainstate/utxo_stats.h"
#include "foundation/byte_order.h"
#include "foundation/log.h"
#include "hashing/hashing_stream.h"

#include <boost/thread/thread.hpp>

#include <deque>
#include <utility>

namespace {

constexpr char kCoinsKey = 'c'; // and the id of the transaction
constexpr char kBestBlockKey = 'B';

std::pair<char, uint256> CoinsKey(const uint256& txid)
{
    return {kCoinsKey, txid};
}

// Writes the modified entries to `batch` in the order of their ids, and returns how many they are. To visit them in
// that order would take longer than all else: they are encoded as they lie in memory. Then their bytes are sorted, in
// parts that fit into the processor's cache.
size_t WriteChanges(CCoinsEntryMap& mapEntries, CLevelDBBatch& batch)
{
    constexpr int nPartBits = 10;
    std::deque<CLevelDBBatch> parts(1 << nPartBits); // by the first bits of the ids
    size_t nChanges = 0;
    mapEntries.ForEach([&](const CCoinsCacheEntry& entry) {
        if (!(entry.flags & CCoinsCacheEntry::MODIFIED))
            return;
        CLevelDBBatch& part = parts[ReadBigEndian<uint32_t>(entry.txid.data()) >> (32 - nPartBits)];
        if (entry.coins.IsPruned())
            part.Erase(CoinsKey(entry.txid));
        else
            part.Write(CoinsKey(entry.txid), entry.coins);
        ++nChanges;
    });
    for (; !parts.empty(); parts.pop_front())
        batch.AppendSorted(parts.front());
    return nChanges;
}

// Adds one record to the statistics.
void CountRecord(const uint256& txid, const CUnspentOutputs& coins, CUtxoSetStats& stats, CHashingStream& hasher)
{
    hasher << txid;
    PutVarInt(hasher, coins.nVersion);
    hasher << (coins.fFromCoinBase ? 'c' : 'n');
    PutVarInt(hasher, coins.nHeight);
    ++stats.nTxCount;
    for (uint32_t i = 0; i < coins.vout.size(); ++i) {
        if (coins.vout[i].IsNull())
            continue;
        ++stats.nTxOutCount;
        PutVarInt(hasher, i + 1);
        hasher << coins.vout[i];
        stats.nTotalValue += coins.vout[i].nValue;
    }
    PutVarInt(hasher, uint32_t{0});
}

} // namespace

CCoinsViewDB::CCoinsViewDB(const boost::filesystem::path& folder, size_t nCacheBytes, bool fInMemory, bool fWipeFirst)
    : db(folder / "chainstate", nCacheBytes, fInMemory, fWipeFirst)
{}

bool CCoinsViewDB::ReadCoins(const uint256& txid, CUnspentOutputs& coins) const
{
    return db.ReadIntact(CoinsKey(txid), coins);
}

bool CCoinsViewDB::ContainsCoins(const uint256& txid) const
{
    return db.Exists(CoinsKey(txid));
}

uint256 CCoinsViewDB::GetBestBlock() const
{
    uint256 hashBestBlock;
    db.ReadIntact(kBestBlockKey, hashBestBlock);
    return hashBestBlock;
}

bool CCoinsViewDB::CommitEntries(CCoinsEntryMap& mapEntries, const uint256& hashBlock)
{
    // One batch for all, however large: the coins must never be of another block than the one that they name.
    CLevelDBBatch batch;
    const size_t nChanges = WriteChanges(mapEntries, batch);
    if (!hashBlock.IsNull())
        batch.Write(kBestBlockKey, hashBlock);

    LogFormatCategory("coindb", "Committing %u changed transactions (out of %u) to coin database...\n", nChanges,
                      mapEntries.size());
    try {
        db.CommitBatch(batch, true);
    } catch (const leveldb_error&) {
        return false;
    }
    mapEntries.Clear();
    return true;
}

bool CCoinsViewDB::GetStats(CUtxoSetStats& stats) const
{
    CHashingStream hasher(STREAM_HASH, PROTOCOL_VERSION);
    stats = CUtxoSetStats();
    try {
        CUnspentOutputs coins;
        CLevelDBIterator iterator = db.NewIterator(); // shows one moment, however long the walk takes
        iterator.Seek(kBestBlockKey);
        if (iterator.Valid() && iterator.GetKey().size() == 1)
            iterator.GetValue() >> stats.hashBestBlock;
        hasher << stats.hashBestBlock;
        for (iterator.Seek(kCoinsKey); iterator.Valid(); iterator.Next()) {
            boost::this_thread::interruption_point();
            CByteReader key = iterator.GetKey();
            char chKind;
            key >> chKind;
            if (chKind != kCoinsKey)
                break;
            uint256 txid;
            key >> txid;
            iterator.GetValue() >> coins;
            CountRecord(txid, coins, stats, hasher);
            stats.nBytesSerialized += uint256::SIZE + iterator.GetValue().size();
        }
    } catch (const std::exception& e) {
        return ReportError("%s : Deserialize or I/O error - %s", "GetStats", e.what());
    }
    stats.hashSerializedSet = hasher.GetHash();
    return true;
}
