#include "chainstate/coins_database.h"

#include "chainstate/coins_entry_map.h"
#include "chainstate/utxo_stats.h"
#include "foundation/byte_order.h"
#include "foundation/log.h"
#include "hashing/hashing_stream.h"

#include <boost/thread/thread.hpp>

#include <algorithm>
#include <utility>
#include <vector>

namespace {

constexpr char kCoinsKey = 'c'; // and the id of the transaction
constexpr char kBestBlockKey = 'B';

std::pair<char, uint256> CoinsKey(const uint256& txid)
{
    return {kCoinsKey, txid};
}

// Writes the modified entries to `batch` and returns how many they are. They go in the order of their ids: the database
// takes in neighbours several times quicker than a mixture, and also finds them quicker as long as they are in its
// memory.
size_t WriteChanges(CCoinsEntryMap& mapEntries, CLevelDBBatch& batch)
{
    struct Change
    {
        uint64_t nOrder;
        const CCoinsCacheEntry* pEntry;
    };
    std::vector<Change> changes;
    changes.reserve(mapEntries.size());
    mapEntries.ForEach([&](const CCoinsCacheEntry& entry) {
        if (entry.flags & CCoinsCacheEntry::MODIFIED)
            changes.push_back({ReadBigEndian<uint64_t>(entry.txid.data()), &entry});
    });
    std::ranges::sort(changes, {}, &Change::nOrder);

    // Neighbours lie far apart in the cache. While one is encoded, the processor fetches the next ones, and then their
    // outputs.
    constexpr size_t kAhead = 8;
    for (size_t i = 0; i < changes.size(); ++i) {
        if (i + 2 * kAhead < changes.size()) {
            __builtin_prefetch(changes[i + 2 * kAhead].pEntry);
            __builtin_prefetch(&changes[i + 2 * kAhead].pEntry->flags); // behind all else
        }
        if (i + kAhead < changes.size())
            __builtin_prefetch(changes[i + kAhead].pEntry->coins.vout.data());
        const CCoinsCacheEntry& entry = *changes[i].pEntry;
        if (entry.coins.IsPruned())
            batch.Erase(CoinsKey(entry.txid));
        else
            batch.Write(CoinsKey(entry.txid), entry.coins);
    }
    return changes.size();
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
    db.CommitBatch(batch, true);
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
