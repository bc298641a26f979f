/*
 * Runs wallet files through CDB handles in a temporary folder and checks what is still there after
 * the disk was full or lost something, after the process was killed, and after the power failed.
 * The simpler tests share one fixture, whose environment can be replaced by a new one on the same
 * folder, as when the program starts again. The tests with a killed process fork a child that
 * writes numbered records without end and reports through a pipe each one that was promised. The
 * parent kills it, reads the pipe to its end and looks for each reported record with an
 * environment of its own.
 */
#include "foundation/files.h"
#include "foundation/format.h"
#include "foundation/random.h"
#include "support/failing_disk.h"
#include "support/full_disk.h"
#include "support/power_cut.h"
#include "support/temporary_directory.h"
#include "wallet/database.h"
#include "wallet/database_environment.h"

#include <boost/filesystem.hpp>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

const std::string kFile = "wallet.dat";

class WalletDatabase : public testing::Test
{
protected:
    // The old environment is destroyed before the new one is made. It is not flushed here, so the
    // log stays for the new one to recover from, unless the test has called Flush(true). No handle
    // may be open.
    void Restart() { environment.emplace(directory.path()); }

    // Uses a handle of its own for one read, so it also opens a file again that was closed
    // meanwhile. "-" stands for a missing record.
    std::string Get(const std::string& key)
    {
        std::string value;
        return CDB(*environment, kFile, DatabaseMode::ReadOnly).Read(key, value) ? value : "-";
    }

    // Declared before the environment, so that it is destroyed after it: the files are closed
    // before their folder goes.
    CTemporaryDirectory directory;
    std::optional<CWalletDBEnvironment> environment{directory.path()};
};

TEST_F(WalletDatabase, WritesOneVersionRecordIntoANewFile)
{
    EXPECT_THROW(CDB(*environment, kFile), std::runtime_error) << "it was not asked to create it";
    // The first round creates the file. The second finds it there, and must not add another
    // version record although it asks for creation too.
    for (int i = 0; i < 2; ++i) {
        CDB db(*environment, kFile, DatabaseMode::Create);
        CDBCursor cursor = db.OpenCursor();
        CRecordStream key, value;
        ASSERT_EQ(cursor.Next(key, value), CursorResult::Record);
        // A string in a key has its length before it: 7, then the seven letters of "version".
        EXPECT_EQ(key.str(), "\x07version");
        int nVersion;
        value >> nVersion;
        EXPECT_EQ(nVersion, ClientVersionNumber);
        EXPECT_EQ(cursor.Next(key, value), CursorResult::End);
    }
}

TEST_F(WalletDatabase, KeepsWhatItPromised)
{
    CDB db(*environment, kFile, DatabaseMode::Create);
    const std::string a = "a", b = "b";
    EXPECT_TRUE(db.Write(a, a));
    // With false as the last argument a record that exists is not replaced.
    EXPECT_FALSE(db.Write(a, b, false));
    EXPECT_EQ(Get(a), "a");
    EXPECT_TRUE(db.Erase(a));
    // Erasing what is not there is a success, too.
    EXPECT_TRUE(db.Erase(a));
    EXPECT_EQ(Get(a), "-");

    EXPECT_TRUE(db.BeginTxn());
    // One handle has one transaction at a time. The refused call leaves the first one open, so the
    // write below belongs to that.
    EXPECT_FALSE(db.BeginTxn());
    EXPECT_TRUE(db.Write(a, b));
    db.AbortTxn();
    // The abort has ended the transaction, so there is nothing to commit, and the record is as
    // absent as before.
    EXPECT_FALSE(db.CommitTxn());
    EXPECT_EQ(Get(a), "-");

    CDB reader(*environment, kFile, DatabaseMode::ReadOnly);
    EXPECT_FALSE(reader.Write(a, a));
    EXPECT_FALSE(reader.Erase(a));
    EXPECT_TRUE(db.Close());
    EXPECT_FALSE(db.Write(a, a));
}

TEST_F(WalletDatabase, SurvivesAFullDisk)
{
    CDB(*environment, kFile, DatabaseMode::Create).Write(std::string("a"), std::string("old"));
    {
        CFullDisk disk(1000);
        // Declared after the disk, so that it is also closed while there is no room.
        CDB db(*environment, kFile);
        EXPECT_FALSE(db.Write(std::string("a"), std::string(100'000, 'n')));
        EXPECT_EQ(Get("a"), "old");
        // Even a short value is refused now, and the failed attempt must not have harmed the old
        // one.
        EXPECT_FALSE(db.Write(std::string("a"), std::string("new")));
        EXPECT_EQ(Get("a"), "old");
    }
    // Once there is room again, the same environment writes as before. A write that was refused is
    // no lost write, which would stop it for good.
    CDB db(*environment, kFile);
    EXPECT_TRUE(db.Write(std::string("a"), std::string("new")));
    EXPECT_EQ(Get("a"), "new");
}

// The log has room for what it promises, and the file has not, until long after the end of the program.
TEST_F(WalletDatabase, KeepsItsLogWhileItsFileCannotGrow)
{
    const auto write = [this](int nFrom, int nTo) {
        CDB db(*environment, kFile, DatabaseMode::Create);
        for (int i = nFrom; i < nTo; ++i)
            EXPECT_TRUE(db.Write(i, std::string(1000, 'x')));
        EXPECT_TRUE(db.Close());
    };
    // Flush then brings all 500 records into the file and removes the log, so the size measured
    // below is that of a whole file.
    write(0, 500);
    environment->Flush(true);
    {
        const CFullDisk disk(boost::filesystem::file_size(environment->PathOf(kFile)));
        // 100 records of 1000 bytes are 100'000 bytes more than the file may take. They must
        // succeed all the same, as the log has them.
        write(500, 600);
        environment->Flush(false); // as the node ends: first once, then for good
        environment->Flush(true);
        // Ends while the disk is still full, so that nothing can slip into the file at the last
        // moment.
        environment.reset();
    }
    Restart();
    // Open recovers the records from the log. It leaves no handle behind, which VerifyFile needs.
    EXPECT_TRUE(environment->Open(kFile) && environment->VerifyFile(kFile));
    // The last record of the second batch, which only the log had.
    EXPECT_TRUE(CDB(*environment, kFile).Exists(599));
}

// The system forgets what it could not write, and syncs well the next time.
TEST_F(WalletDatabase, TakesNothingMoreOnceTheDiskHasLostSomething)
{
    CDB(*environment, kFile, DatabaseMode::Create).Write(std::string("a"), std::string("old"));
    {
        const CFailingDisk disk(1);
        CDB db(*environment, kFile);
        // The loss shows only when the data has to reach the disk: the write succeeds, and Close
        // is the first to tell.
        EXPECT_TRUE(db.Write(std::string("b"), std::string("lost")));
        EXPECT_FALSE(db.Close());
    }
    {
        // The failing disk is out of scope, but the environment remembers the loss, and a new
        // handle does not change that.
        CDB db(*environment, kFile);
        EXPECT_FALSE(db.Write(std::string("b"), std::string("new")));
        EXPECT_FALSE(db.Erase(std::string("a")));
    }
    environment->Flush(true);
    EXPECT_TRUE(boost::filesystem::exists(environment->LogDirectory())) << "it may be all that is left";
    Restart();
    // A new environment starts from what the disk really has, and writes again. Nothing is asked
    // about "b" before it is written anew, since its Close had failed.
    EXPECT_EQ(Get("a"), "old");
    CDB db(*environment, kFile);
    EXPECT_TRUE(db.Write(std::string("b"), std::string("new")));
    EXPECT_TRUE(db.Close());
}

TEST_F(WalletDatabase, StaysAsItIsWhenItCannotBeRewritten)
{
    {
        CDB db(*environment, kFile, DatabaseMode::Create);
        // These values alone take 100 * 300 = 30'000 bytes, more than the 20'000 that the first
        // attempt gets, so it fails while it copies.
        for (int i = 0; i < 100; ++i)
            db.Write(i, std::string(300, 'x'));
        db.Write(std::string("a"), std::string("1"));
    }
    {
        const CFullDisk disk(20'000);
        EXPECT_FALSE(CDB::Rewrite(*environment, kFile));
        // The failed attempt had closed the file. It must be the old one that opens again, even
        // with the disk still full.
        EXPECT_EQ(Get("a"), "1");
    }
    EXPECT_TRUE(CDB::Rewrite(*environment, kFile));
    EXPECT_EQ(Get("a"), "1");
    EXPECT_TRUE(CDB(*environment, kFile).Exists(99));
}

// The library would wait for ever for somebody to finish the file that it could only begin. The wallet is a link to
// another disk.
TEST_F(WalletDatabase, IsRewrittenAfterAnAttemptWithoutAnyRoom)
{
    CDB(*environment, kFile, DatabaseMode::Create).Write(std::string("a"), std::string("1"));
    // Makes the file whole without the log, as it is about to move away from it.
    environment->Flush(true);
    const CTemporaryDirectory otherDisk;
    boost::filesystem::rename(directory / kFile, otherDisk / kFile);
    boost::filesystem::create_symlink(otherDisk / kFile, directory / kFile);
    // Expected beside the target and not beside the link, because the new file is made where the
    // wallet really is.
    const boost::filesystem::path unfinished = otherDisk / "__db.wallet.dat.rewrite";
    ASSERT_EQ(Get("a"), "1");
    {
        const CFullDisk disk(0);
        EXPECT_FALSE(CDB::Rewrite(*environment, kFile));
    }
    ASSERT_FALSE(boost::filesystem::exists(unfinished));
    // Left by a crash.
    WriteWholeFile(unfinished, std::string());
    Restart();
    ASSERT_TRUE(environment->Open(kFile));
    // Opening the wallet has to clear this away. An ASSERT, since the rewrite below would hang and
    // not just fail if the file were still there.
    ASSERT_FALSE(boost::filesystem::exists(unfinished));
    EXPECT_TRUE(CDB::Rewrite(*environment, kFile));
    EXPECT_EQ(Get("a"), "1");
}

TEST_F(WalletDatabase, IsFlushedOnlyWhileNobodyUsesIt)
{
    // No handle has used the file yet, so there is nothing to flush.
    EXPECT_FALSE(environment->FlushIfIdle(kFile));
    CDB db(*environment, kFile, DatabaseMode::Create);
    db.Write(std::string("a"), std::string("1"));
    EXPECT_FALSE(environment->FlushIfIdle(kFile));
    environment->Flush(true);
    // The open handle keeps the log alive, even though the environment was told to end.
    EXPECT_TRUE(boost::filesystem::exists(environment->LogDirectory()));
    db.Close();
    EXPECT_TRUE(environment->FlushIfIdle(kFile));
    EXPECT_FALSE(environment->FlushIfIdle(kFile)) << "nothing to do";
    environment->Flush(true);
    EXPECT_FALSE(boost::filesystem::exists(environment->LogDirectory()));
    // The log is gone, so this comes from the file alone.
    EXPECT_EQ(Get("a"), "1");
}

// The file in the folder, log included, where the text stands.
std::string FindInFolder(const boost::filesystem::path& directory, const std::string& text)
{
    // Looks at raw bytes, so it also finds what no handle would show any more. The path is
    // returned to be seen when a test fails, and is empty when no file has the text.
    for (const auto& entry : boost::filesystem::recursive_directory_iterator(directory)) {
        std::string bytes;
        if (boost::filesystem::is_regular_file(entry) && ReadWholeFile(entry, bytes) &&
            bytes.find(text) != std::string::npos)
            return entry.path().string();
    }
    return {};
}

TEST_F(WalletDatabase, RewritesWithoutTracesOfWhatWasDeleted)
{
    {
        CDB db(*environment, kFile, DatabaseMode::Create);
        for (int i = 0; i < 100; ++i)
            db.Write(i, std::string(300, '.') + "the plain key");
        db.Write(std::string("pool"), std::string("1"));
        db.Write(std::string("pool2"), std::string("2"));
        db.Write(std::string("kept"), std::string("3"));
        for (int i = 0; i < 100; ++i)
            db.Erase(i);
    }
    // Erasing alone leaves the text on the disk. Without this check the one after the rewrite
    // would prove nothing.
    EXPECT_NE(FindInFolder(directory.path(), "the plain key"), "");
    // Left by a crash, it must not win.
    WriteWholeFile(directory / "wallet.dat.rewrite", std::string("old"));
    // The length byte makes the prefix exact: "pool" is stored as 4 and its letters and is
    // skipped, while "pool2" begins with 5 and stays.
    ASSERT_TRUE(CDB::Rewrite(*environment, kFile, "\x04pool"));
    EXPECT_EQ(FindInFolder(directory.path(), "the plain key"), "");
    EXPECT_EQ(Get("pool"), "-");
    EXPECT_EQ(Get("pool2"), "2");
    EXPECT_EQ(Get("kept"), "3");
    EXPECT_FALSE(boost::filesystem::exists(directory / "wallet.dat.rewrite"));
}

TEST_F(WalletDatabase, TakesTheNewFileWhenTheOldOneIsGone)
{
    CDB(*environment, kFile, DatabaseMode::Create).Write(std::string("a"), std::string("old"));
    // Key and value are serialized as a handle does it, else Get would not find the record.
    const auto fill = [](const CWalletDBEnvironment::AddRecord& add) {
        CRecordStream key, value;
        key << std::string("a");
        value << std::string("new");
        return add(key, value);
    };
    ASSERT_TRUE(environment->MakeReplacement(kFile, fill));
    // Closes everything before the old file is removed behind the library's back.
    environment->Flush(true);
    boost::filesystem::remove(directory / kFile);
    // The first round has to put the new file in place, the second to find it there like any
    // other.
    for (int i = 0; i < 2; ++i) {
        Restart();
        EXPECT_EQ(Get("a"), "new");
    }
}

// The process ends at a random moment, again and again. Whatever a write promised is there afterwards.
TEST_F(WalletDatabase, KeepsItsPromisesWhenItIsKilled)
{
    // Closed before the fork, so that the child does not inherit it.
    environment.reset();
    int nPromised = 0;
    for (int nRun = 0; nRun < 10; ++nRun) {
        int fds[2];
        ASSERT_EQ(pipe(fds), 0);
        const pid_t pid = fork();
        if (pid == 0) {
            CWalletDBEnvironment mine(directory.path());
            for (int n = nPromised;;) {
                {
                    // The handle is closed after five writes, because Rewrite waits until nobody
                    // uses the file.
                    CDB db(mine, kFile, DatabaseMode::Create);
                    for (int i = 0; i < 5; ++i) {
                        ++n;
                        // Reported only after the write has succeeded, so the parent never expects
                        // more than was promised.
                        if (!db.Write(n, std::string(500, 'x')) || write(fds[1], &n, sizeof n) != sizeof n)
                            _exit(1);
                    }
                }
                // From 0, n is 5, 10, 15 and so on here, so every third handle is followed by a
                // rewrite, and the kill can strike in one as well.
                if (n % 3 == 0 && !CDB::Rewrite(mine, kFile))
                    _exit(2);
            }
        }
        // While the parent had this end open, its reads would never see the end of the pipe.
        close(fds[1]);
        int n;
        // Waits for 1 number in the first run and for 28 in the tenth, so that the kill comes at
        // different stages.
        for (int i = 0; i < 1 + 3 * nRun && read(fds[0], &n, sizeof n) == sizeof n; ++i)
            nPromised = n;
        usleep(static_cast<useconds_t>(nRun * 700));
        kill(pid, SIGKILL);
        // What the child reported before it died is still in the pipe, and counts.
        while (read(fds[0], &n, sizeof n) == sizeof n)
            nPromised = n;
        close(fds[0]);
        int nStatus;
        waitpid(pid, &nStatus, 0);
        ASSERT_TRUE(WIFSIGNALED(nStatus)) << "it failed by itself: " << WEXITSTATUS(nStatus);

        // Even a copy of the file alone has what was there when the last handle was closed.
        CWalletDBEnvironment again(directory.path());
        CDB db(again, kFile, DatabaseMode::ReadOnly);
        // Starts at 1 in each run: the file is the same, so the records of earlier runs must have
        // survived, too.
        for (n = 1; n <= nPromised; ++n)
            ASSERT_TRUE(db.Exists(n)) << n << " of " << nPromised << " in run " << nRun;
    }
}

// What was written before a handle was closed, also into a new file, and while a new log begins.
TEST_F(WalletDatabase, KeepsItsPromisesWhenThePowerFails)
{
    environment.reset();
    for (int nRun = 0; nRun < 6; ++nRun) {
        const CPowerCut powerCut(directory.path().string());
        // A new name in each run, so that the file itself is also young when the power fails.
        const std::string strNewFile = FormatString("new%d.dat", nRun);
        int fds[2];
        ASSERT_EQ(pipe(fds), 0);
        const pid_t pid = fork();
        if (pid == 0) {
            CWalletDBEnvironment mine(directory.path());
            for (int n = 0;; ++n) {
                CDB db(mine, strNewFile, DatabaseMode::Create);
                // Reported only after Close. A write alone outlives the process, but not yet a
                // power cut.
                if (!db.Write(n, std::string(100'000, 'x')) || !db.Close() || write(fds[1], &n, sizeof n) != sizeof n)
                    _exit(1);
            }
        }
        close(fds[1]);
        int nPromised = 0;
        // Takes at least one number, so that record 0 is promised in any case. The last one read
        // stays in nPromised.
        for (uint64_t n = 1 + RandomBelow(30); n > 0 && read(fds[0], &nPromised, sizeof nPromised) > 0; --n) {
        }
        kill(pid, SIGKILL);
        while (read(fds[0], &nPromised, sizeof nPromised) > 0) {
        }
        close(fds[0]);
        int nStatus;
        waitpid(pid, &nStatus, 0);
        ASSERT_TRUE(WIFSIGNALED(nStatus)) << "it failed by itself: " << WEXITSTATUS(nStatus);
        // Only when the child is gone and its reports are read, so that nothing is written or
        // promised afterwards.
        powerCut.Strike();

        CWalletDBEnvironment again(directory.path());
        CDB db(again, strNewFile, DatabaseMode::ReadOnly);
        for (int n = 0; n <= nPromised; ++n)
            ASSERT_TRUE(db.Exists(n)) << n << " of " << nPromised << " in run " << nRun;
    }
}

} // namespace
