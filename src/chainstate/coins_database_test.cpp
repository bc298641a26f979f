/*
 * Tests the coins database for whole states, damaged records and statistics. ChangeAll gives every
 * record and the best block the same height, so HeightOfWholeState can tell a mixture of two
 * blocks from a whole state. One test lets child processes be killed while they flush and examines
 * what they leave behind; another lets the disk fill up during a flush and then tries again. The
 * rest write damaged values directly into the store, or compare the statistics with a hand-made
 * stream.
 */
#include "chainstate/coins_cache.h"
#include "chainstate/coins_database.h"
#include "chainstate/utxo_stats.h"
#include "foundation/base_params.h"
#include "foundation/random.h"
#include "hashing/hashing_stream.h"
#include "support/data_directory.h"
#include "support/full_disk.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <cstdlib>
#include <thread>

using testing::ThrowsMessage;

namespace {

constexpr size_t kCacheBytes = 1 << 20;
constexpr uint32_t kRecords = 5'000;

class CoinsDatabase : public testing::Test
{
protected:
    void SetUp() override { SelectBaseParams(NET_MAIN); }
};

// The state as of a block whose hash is its height: every record changes with every block.
void ChangeAll(CCoinsViewCache& cache, int32_t nHeight)
{
    for (uint32_t n = 0; n < kRecords; ++n) {
        // The editor ends with each round; the next EditCoins asserts that none is open.
        CCoinsCacheEditor editor = cache.EditCoins(uint256(n));
        editor->nHeight = nHeight;
        editor->vout = {CTxOut(nHeight, CScript(std::vector<unsigned char>(25)))};
    }
    cache.SetBestBlockHash(uint256(nHeight));
}

// The height of all records. Fails when they are not all of the best block.
int32_t HeightOfWholeState(const CCoinsViewDB& database)
{
    // An empty database has a null hash, hence height 0. Then no record may be found, and `coins`
    // must keep its initial height 0.
    const auto nHeight = static_cast<int32_t>(database.GetBestBlock().Low64());
    for (uint32_t n = 0; n < kRecords; ++n) {
        CUnspentOutputs coins;
        EXPECT_EQ(database.ReadCoins(uint256(n), coins), nHeight > 0);
        EXPECT_EQ(coins.nHeight, nHeight);
        // One mismatch is enough; otherwise thousands of records could each report the same.
        if (testing::Test::HasFailure())
            break;
    }
    return nHeight;
}

} // namespace

// Not a test: what the next one runs as a process of its own. It is killed at some moment of its second flush.
TEST_F(CoinsDatabase, DISABLED_DiesWhileItFlushes)
{
    using Clock = std::chrono::steady_clock;
    SetArg("-datadir", std::getenv("VARNEX_TEST_DATADIR"));
    CCoinsViewDB database(GetDataDirectory(), kCacheBytes);
    CCoinsViewCache cache(&database);
    // Also checks, inside the child, what the previous kill left behind.
    const int32_t nHeight = HeightOfWholeState(database);

    ChangeAll(cache, nHeight + 1);
    const auto start = Clock::now();
    // This flush must succeed. It makes every round advance by at least one height, and its
    // duration tells how long the next one may take.
    ASSERT_TRUE(cache.Flush());
    const auto duration = Clock::now() - start;

    ChangeAll(cache, nHeight + 2);
    // Somewhere between 0 and the time of the first flush, so that the kill tends to strike during
    // the second.
    const Clock::duration delay(RandomBelow(duration.count()));
    std::thread([delay] {
        std::this_thread::sleep_for(delay);
        // SIGKILL cannot be caught and ends the whole process, not just this thread: no destructor
        // runs and nothing is closed in order.
        std::raise(SIGKILL);
    }).detach();
    cache.Flush();
    // If the flush finishes first, wait here for the kill. A normal exit would fail the parent's
    // WIFSIGNALED check.
    pause();
}

TEST_F(CoinsDatabase, ShowsOneWholeStateAfterAKillDuringAFlush)
{
    const CTestDataDirectory directory;
    // Set before the fork, so that the child inherits it.
    setenv("VARNEX_TEST_DATADIR", directory.path().c_str(), 1);
    int32_t nHeight = 0;
    for (int nRound = 0; nRound < 6 && !HasFailure(); ++nRound) {
        const pid_t child = fork();
        if (child == 0) {
            // Starts this same test program afresh, with only the disabled test selected. The
            // child thus shares no open database or thread with the parent.
            execl("/proc/self/exe", "test", "--gtest_brief=1", "--gtest_also_run_disabled_tests",
                  "--gtest_filter=CoinsDatabase.DISABLED_DiesWhileItFlushes", nullptr);
            // Reached only if execl fails; the parent then sees an exit instead of a signal.
            _exit(1);
        }
        int nStatus;
        ASSERT_EQ(waitpid(child, &nStatus, 0), child);
        ASSERT_TRUE(WIFSIGNALED(nStatus)) << "it was not killed";
        const int32_t nHeightBefore = nHeight;
        // From height 0 the child commits 1 and dies around the commit of 2, so 1 or 2 may be
        // found here, but no mixture. The temporary database closes at the end of this statement,
        // before the next child needs the folder.
        nHeight = HeightOfWholeState(CCoinsViewDB(directory.path(), kCacheBytes));
        EXPECT_GT(nHeight, nHeightBefore);
    }
}

TEST_F(CoinsDatabase, AFailedFlushLosesNothing)
{
    const CTestDataDirectory directory;
    {
        CCoinsViewDB database(directory.path(), 64 << 20); // large enough that the database only writes its log
        CCoinsViewCache cache(&database);
        ChangeAll(cache, 1);
        ASSERT_TRUE(cache.Flush());
        ChangeAll(cache, 2);
        {
            // Lasts only for the inner block; the later flush has to succeed again.
            const CFullDisk fullDisk(500'000); // in the middle of the second flush
            EXPECT_THROW(cache.Flush(), leveldb_error);
        }
        // Asks the database itself, as the cache would answer with its own changes of height 2.
        EXPECT_EQ(HeightOfWholeState(database), 1);
        EXPECT_EQ(cache.CacheEntryCount(), kRecords);
        EXPECT_EQ(cache.GetBestBlock(), uint256(2));
        EXPECT_TRUE(cache.Flush());
    }
    // Opened anew after the block above has closed the first one, so the state must come from
    // disk.
    EXPECT_EQ(HeightOfWholeState(CCoinsViewDB(directory.path(), kCacheBytes)), 2);
}

// Taken for absent, a damaged record would make valid blocks look invalid.
TEST_F(CoinsDatabase, DoesNotTakeDamagedRecordsForAbsentOnes)
{
    const CTestDataDirectory directory;
    {
        // The same folder name and keys that CCoinsViewDB uses. A single byte is too short for a
        // block hash, and ends a record right after its version.
        CLevelDBStore store(directory / "chainstate", kCacheBytes);
        store.Write(std::pair('c', uint256(1)), uint8_t{1});
        store.Write('B', uint8_t{1});
    }
    const CCoinsViewDB database(directory.path(), kCacheBytes);
    const auto DatabaseCorrupted = ThrowsMessage<leveldb_error>("Database corrupted");
    CUnspentOutputs coins;
    EXPECT_THAT([&] { database.ReadCoins(uint256(1), coins); }, DatabaseCorrupted);
    EXPECT_THAT([&] { database.GetBestBlock(); }, DatabaseCorrupted);
    // A record that is truly absent gives false and does not throw.
    EXPECT_FALSE(database.ReadCoins(uint256(2), coins));
}

TEST_F(CoinsDatabase, StatisticsCoverEveryUnspentOutput)
{
    CCoinsViewDB database("nowhere", kCacheBytes, true);
    CCoinsViewCache cache(&database);
    cache.SetBestBlockHash(uint256(7));
    {
        // The inner block ends the editor before Flush, which asserts that none is open.
        CCoinsCacheEditor editor = cache.EditCoins(uint256(1));
        editor->fFromCoinBase = true;
        editor->nHeight = 5;
        editor->nVersion = 1;
        editor->vout = {CTxOut(), CTxOut(50, CScript{OP_1}), CTxOut(3, CScript())};
    }
    ASSERT_TRUE(cache.Flush());

    CHashingStream hasher(STREAM_HASH, PROTOCOL_VERSION);
    // Repeats what GetStats and CountRecord feed the hasher. Numbers this small take one byte as a
    // variable-length integer, so uint8_t gives the same bytes. Outputs are numbered from 1 and
    // the null one is skipped, hence 2 and 3, with a 0 to end the record.
    hasher << uint256(7) << uint256(1) << uint8_t{1} << 'c' << uint8_t{5};
    hasher << uint8_t{2} << CTxOut(50, CScript{OP_1}) << uint8_t{3} << CTxOut(3, CScript()) << uint8_t{0};

    CUtxoSetStats stats;
    ASSERT_TRUE(cache.GetStats(stats));
    EXPECT_EQ(stats.hashBestBlock, uint256(7));
    EXPECT_EQ(stats.nTxCount, 1U);
    EXPECT_EQ(stats.nTxOutCount, 2U);
    EXPECT_EQ(stats.nTotalValue, 53);
    // 32 bytes for the id and 9 for the stored value; the leading 'c' of the key is not counted.
    EXPECT_EQ(stats.nBytesSerialized, 32U + 9);
    EXPECT_EQ(stats.hashSerializedSet, hasher.GetHash());
}
