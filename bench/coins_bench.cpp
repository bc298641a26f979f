/*
 * Measures the coins cache and the database below it: hits, edits, misses, merges and flushes,
 * with plain LevelDB as a yardstick. Each record and its key are computed from a number, so a
 * benchmark can ask for any record again without keeping a list of what it stored. Fill writes a
 * range of such records into a cache, and Flush hands them to the view below, which is another
 * cache, a database or an empty view.
 */
#include "chainstate/coins_cache.h"
#include "chainstate/coins_database.h"
#include "foundation/base_params.h"
#include "hashing/double_sha256.h"
#include "support/data_directory.h"

#include <benchmark/benchmark.h>
#include <malloc.h>

#include <algorithm>
#include <fstream>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace {

constexpr size_t kDatabaseCacheBytes = 45'875'200; // the coins database's share of the default "-dbcache"

uint256 Txid(uint64_t n)
{
    // Hashing the eight bytes of the number spreads neighbouring numbers over the whole key range,
    // as real transaction ids are, and gives the same key in each run.
    return DoubleSha256({reinterpret_cast<const unsigned char*>(&n), sizeof n});
}

// What most transactions leave: two outputs that pay to key hashes.
CUnspentOutputs UsualRecord(uint64_t n)
{
    CUnspentOutputs coins;
    coins.nHeight = 1'000'000 + n % 1'000'000;
    coins.nVersion = 1;
    // The complement keeps the key hash apart from the record's own id: the numbers used here are
    // small, so ~n is never one of them.
    const uint256 hash = Txid(~n);
    for (int i = 0; i < 2; ++i)
        coins.vout.emplace_back(n * 12'345, CScript() << OP_DUP << OP_HASH160 << std::span(hash.begin(), 20)
                                                      << OP_EQUALVERIFY << OP_CHECKSIG);
    return coins;
}

// Takes in nFrom but not nTo, so that ranges can follow each other without overlap. The best block
// is just a hash that differs with nTo.
void Fill(CCoinsViewCache& cache, uint64_t nFrom, uint64_t nTo)
{
    for (uint64_t n = nFrom; n < nTo; ++n)
        *cache.EditCoins(Txid(n)) = UsualRecord(n);
    cache.SetBestBlockHash(Txid(nTo));
}

std::vector<uint256> Txids(uint64_t nCount)
{
    std::vector<uint256> txids;
    // Gives each id once, in another order than Fill stored them: for 150,000 the numbers begin
    // with 0, 7919, 15,838, and after 142,542 comes 461. This works as long as nCount is not a
    // multiple of the prime 7919.
    for (uint64_t n = 0; n < nCount; ++n)
        txids.push_back(Txid(n * 7919 % nCount));
    return txids;
}

size_t ResidentBytes()
{
    // Hands freed heap memory back to the system first, so that leftovers of earlier work do not
    // count as resident. The second number in statm is the resident size in pages, taken here as
    // 4,096 bytes each.
    malloc_trim(0);
    size_t nTotalPages = 0, nResidentPages = 0;
    std::ifstream("/proc/self/statm") >> nTotalPages >> nResidentPages;
    return nResidentPages * 4096;
}

// A database on disk, of its own.
class CDatabase
{
public:
    CDatabase()
    {
        SelectBaseParams(NET_MAIN);
        pView = std::make_unique<CCoinsViewDB>(directory.path(), kDatabaseCacheBytes);
    }
    CCoinsView* View() { return pView.get(); }

private:
    // Declared before the view, so that the view closes its files before the directory goes away.
    CTestDataDirectory directory;
    std::unique_ptr<CCoinsViewDB> pView;
};

} // namespace

static void CoinsCacheHit(benchmark::State& state)
{
    const auto nRecords = static_cast<uint64_t>(state.range(0));
    CCoinsView nothing;
    // Taken before the cache exists, so that the difference after filling covers the cache's own
    // structures as well as the records.
    const size_t nBytesBefore = ResidentBytes();
    CCoinsViewCache cache(&nothing);
    Fill(cache, 0, nRecords);
    state.counters["bytes/record"] = static_cast<double>(ResidentBytes() - nBytesBefore) / nRecords;

    const std::vector<uint256> txids = Txids(nRecords);
    size_t n = 0;
    for (auto _ : state) {
        benchmark::DoNotOptimize(cache.LookupCoins(txids[n]));
        if (++n == txids.size())
            n = 0;
    }
}
BENCHMARK(CoinsCacheHit)->Name("coins: cache hit")->Arg(150'000)->Arg(1'000'000);

// Spends both outputs of a record, and adds a new one.
static void EditCoins(benchmark::State& state)
{
    // Round 0 spends record 0 and adds record 150,000, which round 150,000 spends in turn. So each
    // round finds an unspent record, however long the benchmark runs.
    constexpr uint64_t kRecords = 150'000;
    CCoinsView nothing;
    CCoinsViewCache cache(&nothing);
    Fill(cache, 0, kRecords);
    // Made once outside the loop, so that building a record is not measured; only its copy is.
    const CUnspentOutputs coins = UsualRecord(0);
    uint64_t n = 0;
    for (auto _ : state) {
        const uint256 txid = Txid(n);
        cache.EditCoins(txid)->SpendIndex(0);
        cache.EditCoins(txid)->SpendIndex(1);
        *cache.EditCoins(Txid(n + kRecords)) = coins;
        ++n;
    }
}
BENCHMARK(EditCoins)->Name("coins: edit");

static void CoinsCacheMiss(benchmark::State& state)
{
    constexpr uint64_t kRecords = 1'000'000;
    CDatabase database;
    {
        // This cache lives only for the filling. The look-ups below start with another one that
        // holds nothing.
        CCoinsViewCache cache(database.View());
        Fill(cache, 0, kRecords);
        cache.Flush();
    }
    const std::vector<uint256> txids = Txids(kRecords);
    auto pCache = std::make_unique<CCoinsViewCache>(database.View());
    size_t n = 0;
    for (auto _ : state) {
        benchmark::DoNotOptimize(pCache->LookupCoins(txids[n]));
        if (++n == txids.size()) {
            n = 0;
            // After a full pass the cache holds all the records, and a second pass would measure
            // hits. A new one makes each look-up go to the database again; the exchange is timed,
            // but spread over a million look-ups.
            pCache = std::make_unique<CCoinsViewCache>(database.View());
        }
    }
}
BENCHMARK(CoinsCacheMiss)->Name("coins: cache miss")->Unit(benchmark::kMicrosecond);

// As a node has it after a first sync: flushed little by little, so that its records lie in tables of many ages. Other
// threads may look up records for a block, too.
static void LookUpInDatabase(benchmark::State& state)
{
    constexpr uint64_t kRecords = 4'000'000, kRecordsInFlush = 160'000;
    // Filled once, in 25 flushes, and shared by all runs and threads. The language lets one thread
    // initialise a static while the others wait, so no further lock is needed here.
    static CDatabase& database = []() -> CDatabase& {
        static CDatabase filled;
        for (uint64_t n = 0; n < kRecords; n += kRecordsInFlush) {
            CCoinsViewCache cache(filled.View());
            Fill(cache, n, n + kRecordsInFlush);
            cache.Flush();
        }
        return filled;
    }();
    CUnspentOutputs coins;
    // Threads start at neighbouring numbers and so read different records at first.
    uint64_t n = state.thread_index();
    for (auto _ : state) {
        // The step shares no factor with 4,000,000, so a thread meets every record once before it
        // repeats one, and the look-ups jump about among the keys.
        n = (n + 1'234'567) % kRecords;
        // Each number below kRecords was stored, so a miss means that the database was not filled
        // as intended.
        if (!database.View()->ReadCoins(Txid(n), coins))
            state.SkipWithError("A record is missing");
    }
    state.SetItemsProcessed(state.iterations());
}
BENCHMARK(LookUpInDatabase)
    ->Name("coins: look-up in a database of 4,000,000")
    ->Unit(benchmark::kMicrosecond)
    ->MinWarmUpTime(5)
    ->MinTime(3)
    ->UseRealTime()
    ->Threads(1)
    ->Threads(4);

// Half of them change records that the cache below holds, half are new to it.
static void Merge100000Coins(benchmark::State& state)
{
    constexpr uint64_t kRecords = 100'000;
    CCoinsView nothing;
    for (auto _ : state) {
        state.PauseTiming();
        auto pBelow = std::make_unique<CCoinsViewCache>(&nothing);
        // Keeps a pointer to the cache below, which must therefore outlive it; that is why pAbove
        // is reset first.
        auto pAbove = std::make_unique<CCoinsViewCache>(pBelow.get());
        Fill(*pBelow, 0, kRecords);
        // Below are records 0 to 99,999, above 50,000 to 149,999: 50,000 are in both and 50,000
        // are new.
        Fill(*pAbove, kRecords / 2, kRecords + kRecords / 2);
        state.ResumeTiming();
        pAbove->Flush();
        state.PauseTiming();
        pAbove.reset();
        pBelow.reset();
        // The clock has to run again when the round ends, because the next one begins by stopping
        // it.
        state.ResumeTiming();
    }
}
// The count is fixed because the library would otherwise choose it by the timed part alone, while
// the filling takes time as well.
BENCHMARK(Merge100000Coins)->Name("coins: merge 100,000")->Unit(benchmark::kMillisecond)->Iterations(10);

constexpr uint64_t kFlushedRecords = 1'000'000;

// The first run pays for memory that the system has to find; the later ones use it again.
static void AfterWarmUp(benchmark::internal::Benchmark* pBenchmark)
{
    pBenchmark->Unit(benchmark::kMillisecond)->MinWarmUpTime(0.1)->MinTime(1);
}

static void FlushMillionCoins(benchmark::State& state)
{
    for (auto _ : state) {
        state.PauseTiming();
        {
            // The inner block has the database and the cache built and destroyed while the clock
            // stands still. Only the flush is timed.
            CDatabase database;
            CCoinsViewCache cache(database.View());
            Fill(cache, 0, kFlushedRecords);
            state.ResumeTiming();
            cache.Flush();
            state.PauseTiming();
        }
        state.ResumeTiming();
    }
}
BENCHMARK(FlushMillionCoins)->Name("coins: flush 1,000,000")->Apply(AfterWarmUp);

// What LevelDB alone needs for the same bytes, the measure for the flush. Sorted beforehand, it is the least that it
// can take.
static void LevelDBWriteOfTheSameBytes(benchmark::State& state, bool fSorted)
{
    std::vector<std::pair<std::string, std::string>> records;
    for (uint64_t n = 0; n < kFlushedRecords; ++n) {
        CDataStream key(STREAM_DISK, ClientVersionNumber), value(STREAM_DISK, ClientVersionNumber);
        // Each key is the letter and the 32 bytes of the id, 33 bytes in all. All the records are
        // serialized before the loop, so this work is not in the time.
        key << std::pair('c', Txid(n));
        value << UsualRecord(n);
        records.emplace_back(key.str(), value.str());
    }
    if (fSorted)
        std::sort(records.begin(), records.end());

    leveldb::Options options;
    options.create_if_missing = true;
    options.compression = leveldb::kNoCompression;
    options.write_buffer_size = kDatabaseCacheBytes / 4;
    for (auto _ : state) {
        state.PauseTiming();
        {
            const CTemporaryDirectory directory;
            // Open hands over a raw pointer that the caller owns. The unique_ptr below takes it
            // and, being declared after the directory, closes the database before the files are
            // removed.
            leveldb::DB* pOpened = nullptr;
            HandleLevelDBStatus(leveldb::DB::Open(options, (directory / "db").string(), &pOpened));
            const std::unique_ptr<leveldb::DB> pDatabase(pOpened);
            state.ResumeTiming();
            // Building the batch belongs to the time, and all records go into one write. The
            // default write options do not wait for the disk.
            leveldb::WriteBatch batch;
            for (const auto& [key, value] : records)
                batch.Put(key, value);
            HandleLevelDBStatus(pDatabase->Write({}, &batch));
            state.PauseTiming();
        }
        state.ResumeTiming();
    }
}
BENCHMARK_CAPTURE(LevelDBWriteOfTheSameBytes, sorted, true)
    ->Name("coins: LevelDB's own write of the same bytes, sorted")
    ->Apply(AfterWarmUp);
BENCHMARK_CAPTURE(LevelDBWriteOfTheSameBytes, unsorted, false)
    ->Name("coins: LevelDB's own write of the same bytes, in the cache's order")
    ->Apply(AfterWarmUp);
