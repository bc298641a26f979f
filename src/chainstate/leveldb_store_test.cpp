/*
 * Drives the store through round trips, wipes, damaged files, failed writes and power cuts, on
 * real directories or in memory. Its own unlink and fdatasync replace the system's for the whole
 * program, so that the tests learn which files LevelDB removes and what it syncs. A typical test
 * writes with one store, lets it close, alters the files and opens another, because LevelDB
 * replays its log while opening. Two stores cannot hold one directory at once, so the scopes and
 * temporaries that end a store matter.
 */
#include "chainstate/leveldb_store.h"
#include "foundation/base_params.h"
#include "foundation/files.h"
#include "foundation/format.h"
#include "support/data_directory.h"
#include "support/full_disk.h"
#include "support/power_cut.h"
#include "support/temporary_directory.h"

#include <fcntl.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <fstream>
#include <memory>
#include <mutex>
#include <vector>

using testing::HasSubstr;
using testing::ThrowsMessage;

namespace {

// Small, so that a batch of about this size outgrows the write buffer, which gets a part of it.
constexpr size_t kCacheBytes = 1 << 20;

using Key = std::pair<char, uint32_t>;

// In the order of their removal.
std::mutex cs_removedFiles;
// Filled by unlink below, under the lock. The tests read and clear it without the lock, which
// works because no store is open then.
std::vector<std::string> removedFiles;

// As long as it lives, no file can be opened.
class CNoMoreFiles
{
public:
    // Descriptors that are already open go on working; a further open fails.
    CNoMoreFiles()
    {
        getrlimit(RLIMIT_NOFILE, &limitBefore);
        // Lowers the soft limit and keeps the hard one: a process without privileges could not
        // raise that again in the destructor.
        const rlimit limit{0, limitBefore.rlim_max};
        setrlimit(RLIMIT_NOFILE, &limit);
    }
    ~CNoMoreFiles() { setrlimit(RLIMIT_NOFILE, &limitBefore); }
    // A copy would lift the limit as soon as the first of the two died.
    CNoMoreFiles(const CNoMoreFiles&) = delete;
    CNoMoreFiles& operator=(const CNoMoreFiles&) = delete;

private:
    rlimit limitBefore;
};

} // namespace

// These stand in for the system's functions of their names, also where LevelDB calls them.
extern "C" int unlink(const char* pszPath) noexcept
{
    // LevelDB also removes files from its background thread.
    const std::lock_guard lock(cs_removedFiles);
    removedFiles.emplace_back(pszPath);
    // Does the same as the system's unlink. Calling unlink here would come back to this function.
    return unlinkat(AT_FDCWD, pszPath, 0);
}

extern "C" int fdatasync(int nDescriptor)
{
    // Notes what a sync has reached, for the tests that cut the power.
    RememberSynced(nDescriptor);
    return 0; // nobody waits for the real disk
}

TEST(LevelDBStore, WritesReadsAndWalksInKeyOrder)
{
    CLevelDBStore store("nowhere", kCacheBytes, true);
    uint32_t n = 0;
    EXPECT_FALSE(store.Read(Key('a', 1), n));

    // Numbers are stored with their lowest byte first, so 0x0200 gives the bytes 00 02 00 00 and
    // comes before 0x0001 with 01 00 00 00. Key order is not numeric order.
    store.Write(Key('b', 0x0200), uint32_t{3});
    store.Write(Key('b', 0x0001), uint32_t{2});
    store.Write(Key('a', 9), uint32_t{1});
    store.Write('c', uint32_t{4});
    store.Write(Key('a', 8), uint32_t{0});
    store.Erase(Key('a', 8));
    EXPECT_FALSE(store.Exists(Key('a', 8)));
    ASSERT_TRUE(store.Read('c', n));
    EXPECT_EQ(n, 4U);

    std::string strOrder;
    CLevelDBIterator iterator = store.NewIterator();
    // The single byte 'b' is a prefix of the keys of that kind and sorts before them all, so the
    // walk skips 'a' and begins with the first pair of kind 'b'.
    for (iterator.Seek('b'); iterator.Valid(); iterator.Next()) {
        char chKind;
        // Takes the first byte of the key and leaves the number behind it unread, if there is one:
        // the key 'c' has none.
        iterator.GetKey() >> chKind;
        iterator.GetValue() >> n;
        strOrder += FormatString("%c%d ", chKind, n);
    }
    EXPECT_EQ(strOrder, "b3 b2 c4 ");
}

TEST(LevelDBStore, TellsAnUndecodableValueFromAnAbsentOne)
{
    CLevelDBStore store("nowhere", kCacheBytes, true);
    // Two bytes are stored where the reads below want four, so decoding runs out of data.
    store.Write('s', uint16_t{1});
    uint32_t n;
    EXPECT_FALSE(store.Read('s', n));
    EXPECT_THAT([&] { store.ReadIntact('s', n); }, ThrowsMessage<leveldb_error>("Database corrupted"));
    // An absent key is no corruption: false, and nothing is thrown.
    EXPECT_FALSE(store.ReadIntact('t', n));
}

TEST(LevelDBStore, WipesOnlyWhenAsked)
{
    SelectBaseParams(NET_MAIN);
    const CTestDataDirectory directory;
    // The temporary store closes at the end of the statement, which frees the directory for the
    // next one.
    CLevelDBStore(directory / "db", kCacheBytes, false, true).Write('k', 1);
    EXPECT_TRUE(CLevelDBStore(directory / "db", kCacheBytes).Exists('k'));
    EXPECT_FALSE(CLevelDBStore(directory / "db", kCacheBytes, false, true).Exists('k'));

    std::string strLog;
    ASSERT_TRUE(ReadWholeFile(directory / "debug.log", strLog));
    const std::string strPath = (directory / "db").string();
    EXPECT_THAT(strLog, HasSubstr("Wiping LevelDB in " + strPath + "\nOpening LevelDB in " + strPath + "\n"));
}

TEST(LevelDBStore, DoesNotTakeAFailedWipeForSuccess)
{
    const CTemporaryDirectory directory;
    std::make_unique<CLevelDBStore>(directory / "db", kCacheBytes)->Write('a', 1);
    {
        // Holds LevelDB's lock on the directory while the second store tries to wipe it.
        const CLevelDBStore store(directory / "db", kCacheBytes);
        EXPECT_THROW(CLevelDBStore(directory / "db", kCacheBytes, false, true), leveldb_error) << "it is in use";
    }
    // The refused wipe must not have taken anything away either.
    EXPECT_TRUE(CLevelDBStore(directory / "db", kCacheBytes).Exists('a'));
}

TEST(LevelDBStore, NeverOpensWithWhatADeadWipeHasLeft)
{
    const CTemporaryDirectory directory;
    CLevelDBStore(directory / "db", kCacheBytes).Write('a', 1);
    // Forgets what the first store removed, so that the list begins with the wipe.
    removedFiles.clear();
    CLevelDBStore(directory / "db", kCacheBytes, false, true).Write('a', 2);
    ASSERT_FALSE(removedFiles.empty());
    // Without CURRENT, LevelDB cannot find its manifest. As it goes first, a wipe that dies at any
    // later point leaves nothing that could open with some of its tables gone.
    EXPECT_EQ(removedFiles[0], (directory / "db" / "CURRENT").string());

    // Leaves the directory as a wipe would that died right after its first removal.
    remove(directory / "db" / "CURRENT");
    EXPECT_THAT([&] { CLevelDBStore(directory / "db", kCacheBytes); },
                ThrowsMessage<leveldb_error>("Database corrupted"));
    EXPECT_FALSE(CLevelDBStore(directory / "db", kCacheBytes, false, true).Exists('a'));
}

// As when the folder is a disk of its own.
TEST(LevelDBStore, TellsItsFilesFromThoseOfOthers)
{
    for (const char* name :
         {"000005.ldb", "7.log", "000007.sst", "000008.dbtmp", "MANIFEST-000002", "CURRENT", "LOCK", "LOG", "LOG.old"})
        EXPECT_TRUE(IsLevelDBFileName(name)) << name;

    const CTemporaryDirectory directory;
    // Near misses: a LevelDB ending without a plain number before it, something behind a valid
    // name, or a manifest without its number.
    for (const char* name : {"backup.log", "2026-01-02.log", ".log", "x.ldb", "5.ldb.gz", "MANIFEST-", "MANIFEST-2.txt",
                             "MANIFEST", "LOG.older", "wallet.dat", "blk00000.dat"}) {
        EXPECT_FALSE(IsLevelDBFileName(name)) << name;
        ASSERT_TRUE(WriteWholeFile(directory / name, "mine"));
    }
    // The store lives in the folder itself, right among the foreign files.
    CLevelDBStore(directory.path(), kCacheBytes).Write('a', 1);
    EXPECT_FALSE(CLevelDBStore(directory.path(), kCacheBytes, false, true).Exists('a'));
    EXPECT_TRUE(exists(directory / "backup.log"));
}

// Whether the reader stops at the damage or the opening does: nobody may take it for the end of the data.
TEST(LevelDBStore, ReportsDamagedFiles)
{
    const CTemporaryDirectory directory;
    {
        CLevelDBStore store(directory / "db", kCacheBytes);
        CLevelDBBatch batch;
        for (uint32_t n = 0; n < 5000; ++n)
            batch.Write(Key('a', n), std::string(200, 'x')); // more than the write buffer: becomes tables
        store.CommitBatch(batch, false);
    }
    // Opening replays the log into tables, so that no record is left outside the files damaged
    // below.
    CLevelDBStore(directory / "db", kCacheBytes);
    for (const auto& file : boost::filesystem::directory_iterator(directory / "db")) {
        if (file.path().extension() != ".ldb")
            continue;
        std::fstream table(file.path().string(), std::ios::in | std::ios::out | std::ios::binary);
        // Overwrites six bytes in place; the length of the table stays the same.
        table.seekp(20'000);
        table << "damage";
    }

    const CLevelDBStore store(directory / "db", kCacheBytes);
    const auto DatabaseCorrupted = ThrowsMessage<leveldb_error>("Database corrupted");
    // Asks for every key, as it is not known which of them share a block with the damage.
    EXPECT_THAT(
        [&] {
            for (uint32_t n = 0; n < 5000; ++n)
                store.Exists(Key('a', n));
        },
        DatabaseCorrupted);
    EXPECT_THAT(
        [&] {
            // A LevelDB iterator that meets damage just becomes invalid, as it does at the end.
            // Valid() then looks at the status and throws, so this loop cannot end quietly.
            CLevelDBIterator iterator = store.NewIterator();
            for (iterator.SeekToFirst(); iterator.Valid(); iterator.Next()) {
            }
        },
        DatabaseCorrupted);
}

TEST(LevelDBStore, TakesATableThatWasCutShortForDamaged)
{
    const CTemporaryDirectory directory;
    const boost::filesystem::path table = directory / "db" / "000005.ldb";
    CLevelDBStore(directory / "db", kCacheBytes).Write('a', std::string(20'000, 'x'));
    CLevelDBStore(directory / "db", kCacheBytes).Exists('a'); // the log has become a table
    // The number in the name follows from how LevelDB counts its files; this notices when that
    // changes.
    ASSERT_TRUE(exists(table));
    // From long to short, so that each step cuts the same file further: its last byte, a large
    // part, nearly all, all.
    for (const uint64_t nLength : {file_size(table) - 1, uint64_t{10'000}, uint64_t{10}, uint64_t{0}}) {
        resize_file(table, nLength);
        try {
            // Either the opening or the look-up may throw; both lie within the try.
            CLevelDBStore(directory / "db", kCacheBytes).Exists('a');
            ADD_FAILURE() << nLength;
        } catch (const leveldb_error& error) {
            EXPECT_TRUE(error.fDamaged) << nLength;
        }
    }
}

TEST(LevelDBStore, KeepsWhatWasCommittedAfterAFailedWrite)
{
    const CTemporaryDirectory directory;
    const std::string strLong(200'000, 'x');
    {
        // With so much cache, the ten short-lived records stay in the log instead of moving to
        // tables.
        CLevelDBStore store(directory / "db", 64 << 20);
        store.Write(Key('a', 1), strLong);
        {
            // The second record would bring the log to more than 400'000 bytes, so its write
            // breaks off half-way.
            const CFullDisk fullDisk(300'000);
            EXPECT_THAT([&] { store.Write(Key('a', 2), strLong); }, ThrowsMessage<leveldb_error>("Database I/O error"));
        }
        EXPECT_FALSE(store.Exists(Key('a', 2)));
        // The same store goes on once there is room again. These records must not end up behind
        // the torn one in the same log.
        for (uint32_t n = 3; n < 10; ++n)
            store.Write(Key('a', n), strLong);
    }
    CLevelDBStore store(directory / "db", 64 << 20);
    // Replaying finds the records from before and after the failure; the failed one stays absent.
    for (uint32_t n = 1; n < 10; ++n)
        EXPECT_EQ(store.Exists(Key('a', n)), n != 2) << n;
}

// Also what lies in an older log than the commit that was synced, or in a new one.
TEST(LevelDBStore, KeepsAllUpToASyncedCommitWhenThePowerFails)
{
    for (int i = 0; i < 5; ++i) {
        const CTemporaryDirectory directory;
        const CPowerCut powerCut(directory.path().string());
        // The writer is a process of its own, so that it can end without closing its store.
        const pid_t child = fork();
        if (child == 0) {
            CLevelDBStore store(directory / "db", kCacheBytes);
            CLevelDBBatch large; // more than the write buffer: the next commit begins a new log
            large.Write('a', std::string(kCacheBytes, 'x'));
            store.CommitBatch(large, false);
            // A single record is committed with a sync, which must also secure the large batch
            // before it.
            store.Write('b', 1);
            // Skips the destructors, so the store gets no chance to tidy up, and the child does
            // not run on into the other tests.
            _exit(0);
        }
        int nStatus;
        waitpid(child, &nStatus, 0);
        ASSERT_EQ(nStatus, 0);
        powerCut.Strike();
        const CLevelDBStore store(directory / "db", kCacheBytes);
        ASSERT_TRUE(store.Exists('a'));
        ASSERT_TRUE(store.Exists('b'));
    }
}

// What a power cut leaves of commits that were not synced: the start of the log, perhaps with zeros behind it.
TEST(LevelDBStore, OpensWithAnEarlierWholeStateWhereverItsLogEnds)
{
    const CTemporaryDirectory directory;
    const boost::filesystem::path written = directory / "written", opened = directory / "opened";
    constexpr uint32_t kCommits = 4;
    std::vector<uint64_t> logSizes{0}; // after so many commits
    {
        CLevelDBStore store(written, kCacheBytes);
        for (uint32_t n = 1; n <= kCommits; ++n) {
            // The last commits lie around the end of a block of the log, which divides one of them.
            const size_t nLength = n == 1 ? 32'660 : 1;
            CLevelDBBatch batch;
            batch.Write('n', n);
            batch.Write(Key('a', n), std::string(nLength, 'x'));
            store.CommitBatch(batch, false);
            logSizes.push_back(file_size(written / "000003.log"));
        }
    }
    // A block has 32'768 bytes. The first commit leaves about 70 of them and the later ones take
    // less than 40 each, so the second still fits and the third is divided.
    ASSERT_GT(logSizes[kCommits], 32'768U);

    uint32_t nWhole = 1;
    for (uint64_t nCut = logSizes[1]; nCut <= logSizes[kCommits]; ++nCut) {
        // Counts a commit once the cut reaches its end: at logSizes[2], nWhole goes from 1 to 2.
        // The first condition keeps the index within the vector.
        nWhole += nWhole < kCommits && nCut == logSizes[nWhole + 1];
        for (const uint64_t nZeros : {0, 5000}) {
            // Begins with a fresh copy each time, because opening a store changes its files.
            remove_all(opened);
            create_directory(opened);
            for (const auto& file : boost::filesystem::directory_iterator(written))
                copy_file(file.path(), opened / file.path().filename());
            resize_file(opened / "000003.log", nCut);
            // Growing a file fills it with zeros. The cut has to come first, or the old bytes
            // would still be there.
            resize_file(opened / "000003.log", nCut + nZeros);

            const CLevelDBStore store(opened, kCacheBytes);
            uint32_t nLast = 0;
            EXPECT_TRUE(store.Read('n', nLast));
            ASSERT_EQ(nLast, nWhole) << "cut at " << nCut << ", zeros: " << nZeros;
            // Both records of a commit share its fate: 'a' must exist for exactly the commits that
            // 'n' counts.
            for (uint32_t n = 1; n <= kCommits; ++n)
                EXPECT_EQ(store.Exists(Key('a', n)), n <= nWhole);
        }
    }
}

// An older log was on the disk before the newest began: no power cut explains its damage.
TEST(LevelDBStore, RefusesADamagedLogThatIsNotTheNewest)
{
    const CTemporaryDirectory directory;
    std::make_unique<CLevelDBStore>(directory / "db", kCacheBytes)->Write('a', std::string(1000, 'x'));
    std::fstream log((directory / "db" / "000003.log").string(), std::ios::in | std::ios::out | std::ios::binary);
    // Lands inside the value of 1000 bytes, not in a header or at the end.
    log.seekp(500);
    // The stream stays open during the next opening, so the bytes must be flushed to the file now.
    log << "damage" << std::flush;
    // An empty log with a higher number makes the damaged one an older log.
    std::ofstream((directory / "db" / "000004.log").string());
    EXPECT_THROW(CLevelDBStore(directory / "db", kCacheBytes), leveldb_error);
}

#if !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__) // which have their own idea of memory
TEST(LevelDBStore, EndsTheProcessWhenAWriteFindsNoMemory)
{
    // Runs the test program anew for the child instead of going on in a mere fork, which would
    // lack the other threads.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const CTemporaryDirectory directory;
    const auto CommitWithoutMemory = [&] {
        CLevelDBStore store(directory / "db", 64 << 20);
        CLevelDBBatch batch;
        batch.Write('a', std::string(30 << 20, 'x'));
        // Less than the process already occupies, so any request for more address space fails. The
        // batch is built before, as it could not be afterwards.
        const rlimit limit{1 << 20, 1 << 20};
        setrlimit(RLIMIT_AS, &limit);
        try {
            store.CommitBatch(batch, false);
        } catch (const std::exception&) {
            // Exit code 0 is not the expected SIGABRT, so an exception that gets out fails the
            // test.
            _exit(0); // and somebody would go on with a broken database
        }
    };
    EXPECT_EXIT(CommitWithoutMemory(), testing::KilledBySignal(SIGABRT), "");
}
#endif

// Behind a half-written record, they would make the whole database unreadable.
TEST(LevelDBStore, AcceptsNoCommitsThatItCannotWriteToANewLogAfterAFailure)
{
    const CTemporaryDirectory directory;
    const std::string strLong(200'000, 'x');
    {
        CLevelDBStore store(directory / "db", 64 << 20);
        {
            // Room for half of the record: the log now ends in a torn one.
            const CFullDisk fullDisk(100'000);
            EXPECT_THROW(store.Write('a', strLong), leveldb_error);
        }
        {
            // The disk has room again, but no new log can be opened, so even a tiny commit must be
            // refused.
            const CNoMoreFiles noMoreFiles;
            EXPECT_THROW(store.Write('a', 1), leveldb_error);
        }
        store.Write('a', 2);
    }
    int n = 0;
    // The opening has to cope with the torn record and yield the last value, not the refused 1.
    EXPECT_TRUE(CLevelDBStore(directory / "db", 64 << 20).Read('a', n));
    EXPECT_EQ(n, 2);
}
