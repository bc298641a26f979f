/*
 * Tries start-up, salvage, backups and locking with real files in temporary directories. The
 * fixture fills a wallet through CWalletDB, and a test then changes bytes or moves files behind
 * the database's back and calls PrepareWalletFile, as the next start would. To replace the object
 * in `environment` stands for the end of one run and the beginning of another. Where the file
 * alone matters, Flush(true) comes first, as the newest records may otherwise be in the log only.
 * The keys that were written are remembered, so that a test can count how many of them a file
 * still has.
 */
#include "foundation/clock.h"
#include "foundation/files.h"
#include "foundation/format.h"
#include "foundation/options.h"
#include "support/full_disk.h"
#include "support/temporary_directory.h"
#include "wallet/database_environment.h"
#include "wallet/wallet_database.h"
#include "wallet/wallet_file.h"

#include <boost/filesystem.hpp>
#include <gtest/gtest.h>
#include <sys/stat.h>

#include <array>
#include <cstring>
#include <fstream>
#include <functional>
#include <future>
#include <set>

namespace fs = boost::filesystem;

namespace {

const std::string kFile = "wallet.dat";

// The helpers reach the file through `environment`. A test that moves it to another directory thus
// has CountKeys and NameOf look there, whereas Damage and Start go back to `directory`.
class WalletFile : public testing::Test
{
protected:
    // Keys and names, over several pages.
    void Fill(int nKeys)
    {
        CWalletDB db(*environment, kFile, DatabaseMode::Create);
        for (int i = 0; i < nKeys; ++i) {
            CKey key;
            key.GenerateRandom(true);
            keys.push_back(key);
            // A failed ASSERT leaves only Fill, not the test that called it. The key is in `keys`
            // by then, so that a later count of the keys shows the gap.
            ASSERT_TRUE(db.WriteKey(key.DerivePubKey(), key.ExportDer(), CKeyCreationInfo(i)));
            ASSERT_TRUE(db.WriteName("address " + std::to_string(i), "old"));
        }
        // A second pass, so that the pages can hold remains of the old values, which a salvage
        // must not take for the present ones. The numbers start at 0 in every call: a second Fill
        // adds keys, but overwrites names.
        for (int i = 0; i < nKeys; ++i)
            ASSERT_TRUE(db.WriteName("address " + std::to_string(i), "newest"));
    }

    // Changes the file while no database looks at it: the flush brings everything into it, and the
    // new environment at the end knows nothing of pages read before. The change may also make the
    // file longer or shorter.
    void Damage(const std::function<void(std::string&)>& change)
    {
        environment->Flush(true);
        std::string bytes;
        ASSERT_TRUE(ReadWholeFile(directory / kFile, bytes));
        change(bytes);
        ASSERT_TRUE(WriteWholeFile(directory / kFile, bytes));
        // The old environment is destroyed before the new one is made, so that the two never
        // compete for the same file.
        environment.emplace(directory.path());
    }
    // Every so many bytes one is another.
    void Damage(size_t nFirst, size_t nStep)
    {
        Damage([=](std::string& bytes) {
            // Inverting makes every byte it meets a different one, whatever it was. A step beyond
            // the end of the file changes only the byte at nFirst, and (0, 1) changes them all.
            for (size_t i = nFirst; i < bytes.size(); i += nStep)
                bytes[i] = static_cast<char>(~bytes[i]);
        });
    }

    bool Backup(const fs::path& destination) { return BackupWalletFile(*environment, kFile, destination, strError); }

    // A start that loads the wallet.
    void Start()
    {
        // PrepareWalletFile sets the warning only when it has one, so that an old one would
        // otherwise seem to come from this start.
        strWarning.clear();
        environment.emplace(directory.path());
        ASSERT_TRUE(PrepareWalletFile(*environment, kFile, strWarning, strError)) << strError;
        KeepBackup(*environment, kFile);
        environment->Flush(true);
    }

    size_t CountKeys()
    {
        // Asks for the record of each remembered key. A key that was never written does not raise
        // the count; RecoverKeys is there to find such ones.
        CWalletDB db(*environment, kFile);
        return static_cast<size_t>(std::count_if(keys.begin(), keys.end(), [&db](const CKey& key) {
            return db.Exists(std::pair(std::string("key"), key.DerivePubKey()));
        }));
    }

    std::string NameOf(int i)
    {
        CWalletDB db(*environment, kFile);
        std::string strName;
        // A dash stands for a name that is missing as well as for one that cannot be read, and
        // differs from both values that Fill writes.
        return db.Read(std::pair(std::string("name"), "address " + std::to_string(i)), strName) ? strName : "-";
    }

    static CKey MakeKey(unsigned char nFile, unsigned char i)
    {
        CKey key;
        // The secret begins with these two bytes and the rest is zero, so that each run writes the
        // same keys. As nFile is never zero in the tests, i may be: a secret of zeros only would
        // be no valid key.
        key.AssignSecret(std::array<unsigned char, CKey::SECRET_SIZE>{nFile, i}, true);
        return key;
    }

    // All that the records of the recovered file tell of.
    std::set<CPubKey> RecoverKeys(const std::string& strFile)
    {
        environment->Flush(true);
        // A fresh environment, because RecoverWalletFile wants a file that nobody has opened yet.
        environment.emplace(directory.path());
        fs::path damaged;
        EXPECT_TRUE(environment->Open(strFile) && RecoverWalletFile(*environment, strFile, true, damaged));
        std::set<CPubKey> pubkeys;
        CWalletDB db(*environment, strFile);
        CDBCursor cursor = db.OpenCursor();
        CRecordStream key, value;
        while (cursor.Next(key, value) == CursorResult::Record) {
            std::string strType;
            key >> strType;
            // What follows the type in these records is a number or an address. In all others a
            // public key is expected there, so that a false record of whatever other type adds a
            // key to the set, and the comparison in the test fails.
            if (std::set<std::string>{"mkey", "pool", "name", "purpose"}.contains(strType))
                continue;
            CPubKey pubkey;
            key >> pubkey;
            pubkeys.insert(pubkey);
        }
        return pubkeys;
    }

    // Declared before the environment and therefore destroyed after it: the database is closed
    // before its directory goes away.
    CTemporaryDirectory directory;
    std::optional<CWalletDBEnvironment> environment{directory.path()};
    std::vector<CKey> keys;
    std::string strWarning, strError;
};

TEST_F(WalletFile, SalvagesTheNewestValues)
{
    Fill(300);
    // With pages of 4096 bytes this is byte 12308, which is byte 20 of page 3, counted from 0. The
    // step of 1 MiB leads past the end of so small a file.
    Damage(3 * 4096 + 20, 1 << 20); // the head of one page
    ASSERT_TRUE(PrepareWalletFile(*environment, kFile, strWarning, strError)) << strError;
    EXPECT_NE(strWarning, "");
    // The records of the damaged page may be lost, hence the room for 30 keys and 100 names. But a
    // name that is found must have its newest value.
    EXPECT_GE(CountKeys(), 270U);
    int nNamed = 0;
    for (int i = 0; i < 300; ++i) {
        const std::string strName = NameOf(i);
        EXPECT_NE(strName, "old");
        nNamed += strName == "newest";
    }
    EXPECT_GE(nNamed, 200);
    // The salvaged file has to pass the next check without a word.
    strWarning.clear();
    environment->Flush(true);
    EXPECT_TRUE(PrepareWalletFile(*environment, kFile, strWarning, strError));
    EXPECT_EQ(strWarning, "");
}

// The library also hands out pieces of old records. In the files of the next two tests, one of them looks like the
// record of another key.
TEST_F(WalletFile, TellsOfNoKeyThatNeverWas)
{
    for (const unsigned char nFile : {3, 8, 15}) {
        const std::string strFile = FormatString("%d.dat", nFile);
        std::set<CPubKey> pubkeys;
        for (unsigned char i = 1; i <= 30; ++i) {
            const CKey key = MakeKey(nFile, i);
            CWalletDB db(*environment, strFile, DatabaseMode::Create);
            ASSERT_TRUE(db.WriteKey(key.DerivePubKey(), key.ExportDer(), CKeyCreationInfo(i)));
            pubkeys.insert(key.DerivePubKey());
        }
        // Equal sets say two things: no key was lost, and none was made up.
        EXPECT_EQ(RecoverKeys(strFile), pubkeys);
    }
}

TEST_F(WalletFile, HasNoEncryptedKeyThatNeverWas)
{
    for (const unsigned char nFile : {6, 16, 28}) {
        const std::string strFile = FormatString("%d.dat", nFile);
        std::set<CPubKey> pubkeys;
        CWalletDB db(*environment, strFile, DatabaseMode::Create);
        ASSERT_TRUE(db.WriteMasterKey(1, CMasterKey()));
        // Between 40 and 49 rounds, depending on the file: 45 for 6 and for 16, as 5 % 10 and 15 %
        // 10 are both 5, and 47 for 28.
        for (unsigned char i = 0; i < 40 + (nFile - 1) % 10; ++i) {
            const CPubKey pubkey = MakeKey(nFile, i).DerivePubKey();
            // The secret repeats the public key, filled up with zeros to 48 bytes: 33 bytes of a
            // compressed key and 15 zeros. A piece of such a record therefore has bytes that can
            // pass for a key.
            std::vector<unsigned char> vchCryptedSecret(pubkey.begin(), pubkey.end());
            vchCryptedSecret.resize(48);
            ASSERT_TRUE(db.WriteCryptedKey(pubkey, vchCryptedSecret, CKeyCreationInfo(i)));
            ASSERT_TRUE(db.WritePool(i, CPoolKeyRecord(pubkey)));
            // Erased pool records and a label in every fourth round leave gaps and records of
            // different lengths between the keys.
            if (i % 3 == 0)
                db.ErasePool(i);
            if (i % 4 == 0)
                db.WriteName("address " + std::to_string(i), "old");
            pubkeys.insert(pubkey);
        }
        // RecoverKeys replaces the environment, which no handle may still be using then.
        db.Close();
        EXPECT_EQ(RecoverKeys(strFile), pubkeys);
    }
}

// Else older backups would have none of the keys that come next.
TEST_F(WalletFile, KeepsTheKeyPoolAndTheLabelsWhenItIsSalvaged)
{
    Fill(300);
    const auto keyOf = [](const char* pszType, int i) {
        return std::pair(std::string(pszType), "address " + std::to_string(i));
    };
    {
        CWalletDB db(*environment, kFile);
        for (int i = 0; i < 300; ++i) {
            ASSERT_TRUE(db.WritePool(i, CPoolKeyRecord(keys[static_cast<size_t>(i)].DerivePubKey())));
            ASSERT_TRUE(db.WritePurpose("address " + std::to_string(i), "receive"));
        }
        // Even numbers lose their pool record and their name, but keep their purpose.
        for (int i = 0; i < 300; i += 2)
            ASSERT_TRUE(db.ErasePool(i) && db.EraseName("address " + std::to_string(i)));
        // Text is stored with its length before it. A value that is the single byte 100 promises
        // 100 characters and has none, so that the record is there but cannot be read as text.
        constexpr unsigned char nLongerThanItIs = 100;
        ASSERT_TRUE(db.Write(keyOf("name", 1), nLongerThanItIs) && db.Write(keyOf("purpose", 1), nLongerThanItIs));
    }
    environment->Flush(true);
    environment.emplace(directory.path());
    // The file is sound, so that only this option leads to the salvage. The options belong to the
    // whole process: the next call is checked with EXPECT, as a failed ASSERT would leave the test
    // with the option still set.
    argMap["-salvagewallet"] = "1";
    EXPECT_TRUE(PrepareWalletFile(*environment, kFile, strWarning, strError)) << strError;
    argMap.erase("-salvagewallet");
    EXPECT_EQ(CountKeys(), 300U);
    CWalletDB db(*environment, kFile);
    for (int i = 0; i < 300; ++i) {
        CPoolKeyRecord record;
        // For 0 there is no pool record and no name, but the purpose. For 1 the pool record is
        // there, while the unreadable name and purpose were left out. For 2 it is as for 0, and 3
        // has all of them.
        const bool fThere = i % 2 == 1, fReadable = i != 1;
        EXPECT_EQ(db.ReadPool(i, record), fThere) << i;
        EXPECT_EQ(NameOf(i), fThere && fReadable ? "newest" : "-") << i;
        EXPECT_EQ(db.Exists(keyOf("purpose", i)), fReadable) << i;
    }
}

// The library's check of such a page writes behind its own memory, which ended the program at some later moment.
TEST_F(WalletFile, SurvivesTheCheckOfAnItemThatReachesBeyondItsPage)
{
    Fill(300);
    Damage([](std::string& bytes) {
        char* const page = &bytes[3 * 4096]; // the root of the tree
        // An item of 24 bytes that begins at 4096 - 20 = 4076 ends at 4100, four bytes behind the
        // page.
        constexpr uint16_t nPlace = 4096 - 20;
        std::memcpy(page + 26, &nPlace, sizeof nPlace); // of the first item
        page[nPlace + 2] = 3;                           // a kind that takes 24 bytes
    });
    ASSERT_TRUE(PrepareWalletFile(*environment, kFile, strWarning, strError)) << strError;
    EXPECT_NE(strWarning, "");
    // The records lie on other pages than the root, so that none of them may be lost.
    EXPECT_EQ(CountKeys(), 300U);
}

TEST_F(WalletFile, StaysAsItIsWhenNothingCanBeSalvaged)
{
    Fill(2);
    Damage(0, 1);
    std::string strBefore, strAfter;
    ReadWholeFile(directory / kFile, strBefore);
    EXPECT_FALSE(PrepareWalletFile(*environment, kFile, strWarning, strError));
    // The whole text is compared: no sentence about a backup follows, since this directory has
    // none.
    EXPECT_EQ(strError, "wallet.dat corrupt, salvage failed.");
    ReadWholeFile(directory / kFile, strAfter);
    EXPECT_EQ(strBefore, strAfter);
}

TEST_F(WalletFile, OpensWithoutTheLogOfACrashedRun)
{
    Fill(50);
    // What lies there while the node runs, and after a crash.
    const CTemporaryDirectory copy;
    // Copied without a flush and without the log, while the environment still has the file open.
    fs::copy_file(directory / kFile, copy / kFile);
    environment.emplace(copy.path());
    ASSERT_TRUE(PrepareWalletFile(*environment, kFile, strWarning, strError)) << strError;
    EXPECT_EQ(strWarning, "");
    EXPECT_EQ(CountKeys(), 50U);

    // The log of another wallet, which crashed too, is worse than none.
    const CTemporaryDirectory other;
    // Leaves a database of the same name with a log of its own. That environment ends before the
    // file under it is exchanged, so that only the log on the disk still speaks of the other
    // wallet.
    CDB(environment.emplace(other.path()), kFile, DatabaseMode::Create).Write(1, 1);
    environment.reset();
    fs::remove(other / kFile);
    fs::copy_file(directory / kFile, other / kFile);
    environment.emplace(other.path());
    ASSERT_TRUE(PrepareWalletFile(*environment, kFile, strWarning, strError)) << strError;
    EXPECT_EQ(CountKeys(), 50U);
}

// The newest keys stand in the log alone, as the file could not grow.
TEST_F(WalletFile, KeepsItsLogUntilTheDiskHasRoomForIt)
{
    Fill(400); // so that the log, which has the same limit, stays smaller
    environment->Flush(true);
    environment.emplace(directory.path());
    {
        // The limit is the present size of the file, which therefore cannot grow by a single byte,
        // while the shorter log still takes the 50 new keys.
        const CFullDisk disk(fs::file_size(directory / kFile));
        Fill(50);
        // Several starts in a row, as each has to leave the log where it is. Had one of them set
        // it aside, the next would open the file without the newest keys.
        for (int i = 0; i < 3; ++i) {
            environment.emplace(directory.path());
            EXPECT_FALSE(PrepareWalletFile(*environment, kFile, strWarning, strError));
            EXPECT_EQ(strError, "The wallet " + (directory / kFile).string() + " cannot be opened: File too large");
        }
    }
    environment.emplace(directory.path());
    ASSERT_TRUE(PrepareWalletFile(*environment, kFile, strWarning, strError)) << strError;
    EXPECT_EQ(strWarning, "");
    // The limit ended with the block above, and the log brings the 50 keys into the file: 400 +
    // 50.
    EXPECT_EQ(CountKeys(), 450U);
}

// Some disks need room to change what is there, too.
TEST_F(WalletFile, TakesNoKeyThatItsLogCouldNotBringBack)
{
    Fill(400);
    environment->Flush(true);
    environment.emplace(directory.path());
    Fill(50);
    ASSERT_TRUE(CWalletDB(*environment, kFile).Sync());
    size_t nTaken = 0;
    {
        // With half the size of the file as the limit, the disk refuses even a change in the upper
        // half, not only growth.
        const CFullDisk disk(fs::file_size(directory / kFile) / 2);
        EXPECT_FALSE(environment->DetachFile(kFile));
        CWalletDB db(*environment, kFile);
        for (int i = 0; i < 20; ++i) {
            CKey key;
            key.GenerateRandom(true);
            keys.push_back(key);
            // Counts only the keys that were reported as written, while `keys` gets all 20 of
            // them.
            nTaken += db.WriteKey(key.DerivePubKey(), key.ExportDer(), CKeyCreationInfo(i));
        }
        db.Close();
        // Still under the limit, so that closing the environment cannot bring to the disk what it
        // has just refused.
        environment.emplace(directory.path());
    }
    ASSERT_TRUE(PrepareWalletFile(*environment, kFile, strWarning, strError)) << strError;
    // The number must match exactly: with fewer, a key reported as written would be lost, and with
    // more, a refused one would be there.
    EXPECT_EQ(CountKeys(), 450U + nTaken);
}

TEST_F(WalletFile, IsCopiedWhole)
{
    Fill(50);
    // The wallet's own file under three names: its path, its folder, to which the file's name is
    // added, and a hard link, which a comparison of paths would not recognise.
    EXPECT_FALSE(Backup(directory / kFile));
    EXPECT_FALSE(Backup(directory.path()));
    fs::create_hard_link(directory / kFile, directory / "link");
    EXPECT_FALSE(Backup(directory / "link"));
    EXPECT_EQ(CountKeys(), 50U);

    const CTemporaryDirectory target;
    WriteWholeFile(target / kFile, std::string("older"));
    {
        // Less than the file needs, so that the copy breaks off on its way. The older copy must
        // then still be whole.
        CFullDisk disk(5000);
        EXPECT_FALSE(Backup(target.path()));
    }
    std::string bytes;
    ReadWholeFile(target / kFile, bytes);
    EXPECT_EQ(bytes, "older");
    ASSERT_TRUE(Backup(target.path()));
    // The copy has the private keys in it, so nobody but the owner may read it.
    EXPECT_EQ(fs::status(target / kFile).permissions(), fs::owner_read | fs::owner_write);
    // Opens the copy in a directory that has no log of the wallet: all keys must be in the file
    // itself.
    environment.emplace(target.path());
    EXPECT_EQ(CountKeys(), 50U);
}

// A link leads to where the backup is to lie, and a pipe to whoever reads it. Neither is replaced by a file.
TEST_F(WalletFile, IsCopiedToWhereTheUserWantsIt)
{
    Fill(5);
    const CTemporaryDirectory folder;
    ASSERT_TRUE(WriteWholeFile(folder / "far", "old"));
    fs::create_symlink(folder / "far", folder / "link");
    // The bytes go into the file behind the link, whose size is compared below, and the link stays
    // a link.
    ASSERT_TRUE(Backup(folder / "link"));
    EXPECT_TRUE(fs::is_symlink(folder / "link"));
    EXPECT_EQ(fs::file_size(folder / "far"), fs::file_size(directory / kFile));

    ASSERT_EQ(mkfifo((folder / "pipe").c_str(), 0600), 0);
    // To open a pipe blocks until the other side opens it too, so that the reader needs a thread
    // of its own. Its loop ends when the backup closes the pipe.
    auto reader = std::async(std::launch::async, [&folder] {
        std::ifstream pipe((folder / "pipe").string());
        return std::string(std::istreambuf_iterator<char>(pipe), {});
    });
    ASSERT_TRUE(Backup(folder / "pipe"));
    EXPECT_EQ(reader.get().size(), fs::file_size(directory / kFile));
}

TEST_F(WalletFile, KeepsTenBackupsAndOthersFiles)
{
    Fill(1);
    const fs::path folder = directory / "backups";
    fs::create_directory(folder);
    for (int i = 0; i < 12; ++i) {
        const fs::path path = folder / FormatString("wallet.dat.2019-02-%02d-19-51", i + 1);
        WriteWholeFile(path, std::string("x"));
        // The times rise with the dates in the names, from 1000 to 1011, so that the first one is
        // also the oldest.
        fs::last_write_time(path, 1000 + i);
    }
    WriteWholeFile(folder / "wallet.dat.mine", std::string("x"));
    environment->Flush(true);
    ASSERT_TRUE(PrepareWalletFile(*environment, kFile, strWarning, strError));
    EXPECT_TRUE(fs::exists(folder / "wallet.dat.2019-02-01-19-51")) << "who knows whether the new one can be loaded?";
    KeepBackup(*environment, kFile);
    // Twelve old backups and the new one make 13. The three oldest go, from 02-01 to 02-03, and
    // ten stay, together with the user's own file, whose name has no date and which is not
    // counted.
    EXPECT_EQ(std::distance(fs::directory_iterator(folder), fs::directory_iterator()), 11);
    EXPECT_TRUE(fs::exists(folder / "wallet.dat.mine"));
    EXPECT_FALSE(fs::exists(folder / "wallet.dat.2019-02-03-19-51"));
    EXPECT_TRUE(fs::exists(folder / "wallet.dat.2019-02-04-19-51"));
}

TEST_F(WalletFile, KeepsNewBackupsAlsoWhenTheClockWasAhead)
{
    Fill(1);
    environment->Flush(true);
    const fs::path folder = directory / "backups";
    fs::create_directory(folder);
    const auto write = [&folder](const char* name, int64_t nTime) {
        WriteWholeFile(folder / name, std::string("x"));
        fs::last_write_time(folder / name, nTime);
    };
    write("wallet.dat.2019-02-01-19-51", 1000);
    write("wallet.dat.2040-02-01-19-51", GetTime() + 1'000'000);
    write("wallet.dat.2040-02-02-19-51", GetTime() + 2'000'000);
    write("wallet.dat.2040-02-03-19-51", GetTime() + 3'000'000);
    ASSERT_TRUE(PrepareWalletFile(*environment, kFile, strWarning, strError));
    // The copy has this name until KeepBackup makes it a backup. It must count as the new one even
    // when its time is somewhat ahead.
    fs::last_write_time(folder / "wallet.dat.new", GetTime() + 100); // the clock of a network disk
    argMap["-createwalletbackups"] = "3";
    KeepBackup(*environment, kFile);
    argMap.erase("-createwalletbackups");
    // Five lie there and three may stay. The two that go are the nearer ones of those ahead of the
    // clock. By time alone, the backup of 2019 would have been the first to go.
    EXPECT_EQ(std::distance(fs::directory_iterator(folder), fs::directory_iterator()), 3) << "and the new one";
    EXPECT_TRUE(fs::exists(folder / "wallet.dat.2019-02-01-19-51"));
    EXPECT_TRUE(fs::exists(folder / "wallet.dat.2040-02-03-19-51"));
}

// What follows is another wallet: its backups push out those of the lost one, until none is left.
TEST_F(WalletFile, NeverDeletesTheBackupsOfALostWallet)
{
    Fill(300);
    environment->Flush(true);
    const fs::path folder = directory / "backups", backup = folder / "wallet.dat.2019-02-01-19-51";
    const fs::path kept = backup.string() + ".old";
    std::string strLost;
    ASSERT_TRUE(ReadWholeFile(directory / kFile, strLost));
    // The wallet is lost in two ways: its file is gone, or it is damaged and what follows has only
    // what could be salvaged.
    for (const bool fSalvaged : {false, true}) {
        fs::remove_all(folder);
        fs::create_directory(folder);
        WriteWholeFile(backup, "old");
        fs::last_write_time(backup, 1000);
        fs::remove(directory / kFile);
        if (fSalvaged) {
            // Turns over one byte in the head of page 3. This happens in the second round only, as
            // doing it twice would restore the byte.
            strLost[3 * 4096 + 20] ^= 0xff;
            WriteWholeFile(directory / kFile, strLost);
        }
        Start();
        EXPECT_NE(strWarning.find(kept.string()), std::string::npos) << strWarning;
        // A start without a file only prepares for a new wallet, so that a database with one
        // record has to play its part. After a salvage there is a file already.
        if (!fSalvaged)
            CDB(environment.emplace(directory.path()), kFile, DatabaseMode::Create).Write(1, 1);
        environment->Flush(true);
        // With room for one backup only, the copy of the next start would push out the old one if
        // that still counted.
        argMap["-createwalletbackups"] = "1";
        Start();
        EXPECT_EQ(strWarning, "");
        argMap.erase("-createwalletbackups");
        EXPECT_TRUE(fs::exists(kept));
        EXPECT_FALSE(fs::exists(backup));
    }
}

// Its disk may not be mounted: an empty wallet in the place of the link would hide it.
TEST_F(WalletFile, StaysBehindItsLink)
{
    Fill(3);
    environment->Flush(true);
    const CTemporaryDirectory disk;
    const fs::path target = disk / "money";
    fs::rename(directory / kFile, target);
    fs::create_symlink(target, directory / kFile);
    Start();
    // Rewrite puts a new file in the place of the old one. That has to happen at the target, or
    // the link would be replaced and the file behind it would go stale.
    EXPECT_TRUE(CDB::Rewrite(environment.emplace(directory.path()), kFile));
    EXPECT_TRUE(fs::is_symlink(directory / kFile));
    EXPECT_EQ(CountKeys(), 3U);
    environment->Flush(true);

    // Now the link leads nowhere, as when the disk is not mounted.
    fs::rename(target, disk / "elsewhere");
    environment.emplace(directory.path());
    EXPECT_FALSE(PrepareWalletFile(*environment, kFile, strWarning, strError));
    EXPECT_NE(strError.find(target.string()), std::string::npos) << strError;
    EXPECT_FALSE(fs::exists(directory / "database")) << "what a crash has left there belongs to the missing file";
}

TEST_F(WalletFile, BelongsToOneProgramAlsoThroughALink)
{
    Fill(3);
    const CTemporaryDirectory other;
    fs::create_symlink(directory / kFile, other / kFile);
    CWalletDBEnvironment second(other.path());
    // Twice, because the Rewrite at the end of the first round puts a new file under the old name,
    // and the lock has to hold for this one, too.
    for (int i = 0; i < 2; ++i) {
        EXPECT_FALSE(PrepareWalletFile(second, kFile, strWarning, strError));
        EXPECT_NE(strError.find("in use"), std::string::npos) << strError;
        EXPECT_THROW(CDB(second, kFile), std::runtime_error);
        EXPECT_TRUE(CDB::Rewrite(*environment, kFile)); // a new file, under the old name
    }
    // Lets go of the file, so that the other environment may have it now.
    environment->Flush(true);
    EXPECT_TRUE(PrepareWalletFile(second, kFile, strWarning, strError)) << strError;
}

TEST_F(WalletFile, ThatCannotBeOpenedIsNotCalledDamaged)
{
    // A directory is there, but cannot be opened for writing. The system's reason must reach the
    // user before any salvage is tried.
    fs::create_directory(directory / kFile);
    EXPECT_FALSE(PrepareWalletFile(*environment, kFile, strWarning, strError));
    EXPECT_EQ(strError, "The wallet " + (directory / kFile).string() + " cannot be opened: Is a directory");
}

// The library believes what a page says of itself, and writes behind its memory.
TEST_F(WalletFile, SurvivesAPageOfAForeignKind)
{
    Fill(300);
    // The same byte of a page that the next test calls kKindAt, here on page 2.
    Damage([](std::string& bytes) { bytes[2 * 4096 + 25] = 15; });
    ASSERT_TRUE(PrepareWalletFile(*environment, kFile, strWarning, strError)) << strError;
    EXPECT_NE(strWarning, "");
    EXPECT_EQ(CountKeys(), 300U);
}

// What it says of the whole file: one wrong byte ended the program, or hid all keys.
TEST_F(WalletFile, IsSalvagedWhenItsDescriptionIsDamaged)
{
    Fill(5);
    // The page size is a number of four bytes from byte 20 on, the lowest first. 4096 is 0x1000,
    // so byte 21 is 16: a 0 there makes the size 0, and 32 makes it 8192.
    constexpr size_t kPageSizeAt = 21, kMagicAt = 12, kKindAt = 25, kChecksumFlagAt = 26, kTreeFlagsAt = 49;
    int64_t nTime = GetTime();
    // Two pages, six changes and two ways to end the run make 24 cases. Each one damages the file
    // that the salvage before it has made.
    for (const size_t nPage : {0, 2})
        for (const auto& [nPlace, nValue] :
             {std::pair(kPageSizeAt, 0), std::pair(kPageSizeAt, 32), std::pair(kMagicAt, 0), std::pair(kKindAt, 5),
              std::pair(kChecksumFlagAt, 1), std::pair(kTreeFlagsAt, 1)})
            for (const bool fAfterCrash : {false, true}) {
                SCOPED_TRACE(FormatString("%u of page %u, %d", nPlace, nPage, fAfterCrash));
                // Gives the log something to hold, so that a run that ends without the flush
                // differs from one that ends with it.
                CWalletDB(*environment, kFile).WriteName("address 1", "new");
                SetMockTime(++nTime); // names what is put aside
                if (!fAfterCrash)
                    environment->Flush(true);
                environment.reset();
                std::string strDamaged;
                ASSERT_TRUE(ReadWholeFile(directory / kFile, strDamaged));
                strDamaged[nPage * 4096 + nPlace] = static_cast<char>(nValue);
                ASSERT_TRUE(WriteWholeFile(directory / kFile, strDamaged));

                environment.emplace(directory.path());
                strWarning.clear();
                ASSERT_TRUE(PrepareWalletFile(*environment, kFile, strWarning, strError)) << strError;
                EXPECT_NE(strWarning, "");
                EXPECT_EQ(CountKeys(), 5U);
                // Looks for the damaged file by its bytes and not by its name: wherever in the
                // directory it was put, it must be there unchanged.
                const auto isOriginal = [&strDamaged](const fs::path& path) {
                    std::string bytes;
                    return ReadWholeFile(path, bytes) && bytes == strDamaged;
                };
                EXPECT_TRUE(
                    std::any_of(fs::directory_iterator(directory.path()), fs::directory_iterator(), isOriginal));
            }
    // Back to the real clock, as the tests after this one run in the same process.
    SetMockTime(0);
}

TEST_F(WalletFile, IsSalvagedWhenThereIsMoreThanItsPages)
{
    Fill(300);
    // Neither 1 nor 512 is a whole page of 4096 bytes. The pages themselves are sound, so that
    // every key must come back, also in the second round, which works on the file salvaged in the
    // first.
    for (const size_t nMore : {1, 512}) {
        Damage([nMore](std::string& bytes) { bytes.append(nMore, '\0'); });
        strWarning.clear();
        ASSERT_TRUE(PrepareWalletFile(*environment, kFile, strWarning, strError)) << strError;
        EXPECT_NE(strWarning, "");
        EXPECT_EQ(CountKeys(), 300U);
    }
}

} // namespace
