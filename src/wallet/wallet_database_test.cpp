/*
 * Checks the wallet's records by the bytes that end up in the file. The fixture reads the whole
 * file back as hex, and the tests compare that picture before and after a change: once for the
 * layout of the records, once for a key that must not be overwritten, once for a disk that fills
 * up in the middle of a change. Each test has a directory and an environment of its own. A
 * database object is closed before Records opens the file again, hence the inner blocks.
 */
#include "chaindata/script.h"
#include "chainstate/active_chain.h"
#include "foundation/encodings.h"
#include "foundation/files.h"
#include "hashing/double_sha256.h"
#include "script/destination.h"
#include "support/full_disk.h"
#include "support/temporary_directory.h"
#include "wallet/database_environment.h"
#include "wallet/wallet_database.h"

#include <gtest/gtest.h>

#include <functional>

namespace {

const std::string kFile = "wallet.dat";

class WalletRecordFile : public testing::Test
{
protected:
    // Key and value as hex, without the version record.
    std::map<std::string, std::string> Records()
    {
        // Create also makes the file, so this works before anything has been written.
        CDB db(*environment, kFile, DatabaseMode::Create);
        CDBCursor cursor = db.OpenCursor();
        std::map<std::string, std::string> records;
        CRecordStream key, value;
        // On a new cursor the first Next gives the first record.
        while (cursor.Next(key, value) == CursorResult::Record)
            records[HexEncode(key.begin(), key.end())] = HexEncode(value.begin(), value.end());
        // The length 07 and the letters of "version".
        records.erase("0776657273696f6e");
        return records;
    }

    CTemporaryDirectory directory;
    // Declared after the directory, so it is gone before the directory is. Being optional, it can
    // be replaced in the middle of a test, which plays a restart.
    std::optional<CWalletDBEnvironment> environment{directory.path()};
};

std::string Repeat(const std::string& strHex, int nTimes)
{
    std::string strResult;
    for (; nTimes > 0; --nTimes)
        strResult += strHex;
    return strResult;
}

// The file is read by other versions, too.
TEST_F(WalletRecordFile, KeepsTheLayoutOfEveryRecord)
{
    std::vector<unsigned char> keyBytes(33, 0x11);
    keyBytes[0] = 2;
    const CPubKey pubkey(keyBytes);
    // 21 is the length, 33 in hex. Then come the 02 and 32 times 11.
    const std::string strPubKey = "2102" + Repeat("11", 32);
    // Not a real key: only the layout counts here, and three bytes are easy to find in it.
    const CPrivKey privkey(3, 0x77);
    CPrivKey both(keyBytes.begin(), keyBytes.end());
    both.insert(both.end(), privkey.begin(), privkey.end());
    const uint256 hash = DoubleSha256(both);
    const std::string strHash = HexEncode(std::span(hash.data(), 32));
    // The second half is the 5 given to CKeyCreationInfo, as eight bytes, lowest first.
    const std::string strInfo = "01000000"
                                "0500000000000000";
    const CScript script{0x02, 0x11};
    const num160 id(std::vector<unsigned char>(20, 0x22));
    CMasterKey masterKey;
    masterKey.vchCryptedKey = {1, 2};
    masterKey.vchSalt = {3};
    CPoolKeyRecord poolKey(pubkey);
    poolKey.nTime = 9;
    CAccountRecord account;
    account.vchPubKey = pubkey;
    CAccountingRecord plain, full;
    plain.strAccount = full.strAccount = "a";
    plain.nEntryNo = 1;
    plain.nCreditDebit = -1;
    plain.nTime = 2;
    plain.strOtherAccount = "b";
    plain.strComment = "c";
    // Chosen for the order of the list: its bytes 00 01 sort before the 01 00 of entry 1.
    full.nEntryNo = 256;
    // Has no field of its own in the file. It is stored in the comment's text, behind a zero byte:
    // 00, a count of 01, "n" (016e), "7" (0137), then the extra byte ee. That makes the seven
    // bytes which the 07 in the expected value announces.
    full.nOrderPosition = 7;
    full.vchExtra = {0xee};
    const std::string strVersion = "05d31e00"; // 2020101

    struct Case
    {
        std::function<bool(CWalletDB&)> write;
        std::map<std::string, std::string> expected;
    };
    // Run in this order on one file, and the order matters: WriteCryptedKey has to find the plain
    // key that WriteKey left, and the listing after the loop uses both accounting records.
    const Case kCases[] = {
        {[](auto& db) { return db.WriteName("A", "me"); },
         {{"046e616d65"
           "0141",
           "026d65"}}},
        {[](auto& db) { return db.WritePurpose("A", "send"); },
         {{"07707572706f7365"
           "0141",
           "0473656e64"}}},
        {[](auto& db) { return db.WriteDestData("A", "k", "v"); },
         {{"086465737464617461"
           "0141"
           "016b",
           "0176"}}},
        {[](auto& db) { return db.WriteOrderPosNext(3); }, {{"0c6f72646572706f736e657874", "0300000000000000"}}},
        {[](auto& db) { return db.WriteBestBlock({{uint256(1)}}); },
         {{"0962657374626c6f636b", strVersion +
                                       "01"
                                       "01" +
                                       Repeat("00", 31)}}},
        {[&](auto& db) { return db.WriteKey(pubkey, privkey, CKeyCreationInfo(5)); },
         {{"036b6579" + strPubKey, "03777777" + strHash}, {"076b65796d657461" + strPubKey, strInfo}}},
        {[&](auto& db) { return db.WriteCryptedKey(pubkey, {8, 9}, CKeyCreationInfo(5)); },
         {{"04636b6579" + strPubKey, "020809"}, {"076b65796d657461" + strPubKey, strInfo}}},
        {[&](auto& db) { return db.WriteMasterKey(1, masterKey); },
         {{"046d6b6579"
           "01000000",
           "020102"
           "0103"
           "00000000"
           "a8610000"
           "00"}}},
        {[&](auto& db) { return db.WriteCScript(CScriptID(id), script); },
         {{"0763736372697074" + Repeat("22", 20), "020211"}}},
        {[&](auto& db) { return db.WriteWatchOnly(script); },
         {{"06776174636873"
           "020211",
           "31"}}},
        {[&](auto& db) { return db.WriteMultiSig(script); },
         {{"086d756c7469736967"
           "020211",
           "31"}}},
        {[&](auto& db) { return db.WriteDefaultKey(CPubKey()); }, {{"0a64656661756c746b6579", "00"}}},
        {[&](auto& db) { return db.WritePool(5, poolKey); },
         {{"04706f6f6c"
           "0500000000000000",
           strVersion + "0900000000000000" + strPubKey}}},
        {[](auto& db) { return db.WriteMinVersion(61000); }, {{"0a6d696e76657273696f6e", "48ee0000"}}},
        {[&](auto& db) { return db.WriteAccount("a", account); },
         {{"03616363"
           "0161",
           strVersion + strPubKey}}},
        {[&](auto& db) { return db.WriteAccountingRecord(plain); },
         {{"076163656e747279"
           "0161"
           "0100000000000000",
           strVersion + "ffffffffffffffff"
                        "0200000000000000"
                        "0162"
                        "0163"}}},
        {[&](auto& db) { return db.WriteAccountingRecord(full); },
         {{"076163656e747279"
           "0161"
           "0001000000000000",
           strVersion + Repeat("00", 16) +
               "00"
               "07"
               "00"
               "01"
               "016e"
               "0137"
               "ee"}}},
        {[](auto& db) { return db.WriteStakeSplitThreshold(2000); },
         {{"137374616b6553706c69745468726573686f6c64", "d007000000000000"}}},
        {[](auto& db) { return db.WriteAutoCombineSettings(true, 10); },
         {{"136175746f636f6d62696e6573657474696e6773", "01"
                                                       "0a00000000000000"}}},
        {[](auto& db) { return db.WriteMultiSendSettings(true, false, 4); },
         {{"0b6d73657474696e67737632", "01"
                                       "00"
                                       "04000000"}}},
        {[](auto& db) { return db.WriteMultiSendEntries({{"A", 40}, {"B", 60}}); },
         {{"096d756c746973656e64"
           "00000000",
           "0141"
           "28000000"},
          {"096d756c746973656e64"
           "01000000",
           "0142"
           "3c000000"}}},
        {[](auto& db) { return db.WriteMultiSendDisabled({"A"}); },
         {{"096d64697361626c6564"
           "00000000",
           "0141"}}},
    };
    // Also creates the file, which the cases below open without asking for that.
    std::map<std::string, std::string> before = Records();
    for (const Case& test : kCases) {
        // The pointer gives the lambda an object that it may change. It dies at the end of the
        // statement, so the file is closed before Records reads it.
        EXPECT_TRUE(test.write(*std::make_unique<CWalletDB>(*environment, kFile)));
        std::map<std::string, std::string> after = Records(), written;
        // Collects what is new or has changed. Records that vanished do not show up here.
        for (const auto& record : after)
            if (!before.contains(record.first) || before[record.first] != record.second)
                written.insert(record);
        for (const auto& [key, value] : test.expected)
            EXPECT_EQ(after[key], value) << key;
        // No record beyond the expected ones. There may be fewer: WriteCryptedKey writes the same
        // keymeta that WriteKey has left, so of its two records only one counts as written.
        EXPECT_LE(written.size(), test.expected.size());
        before = after;
    }
    EXPECT_FALSE(before.contains("036b6579" + strPubKey)) << "it is there encrypted";

    CWalletDB db(*environment, kFile);
    const auto records = db.ListAccountCreditDebit("a");
    ASSERT_EQ(records.size(), 2U); // by the bytes of their numbers
    EXPECT_EQ(records.front().nOrderPosition, 7);
    EXPECT_EQ(records.front().vchExtra, full.vchExtra);
    // The "n" has been taken out of the attributes and become the order position.
    EXPECT_TRUE(records.front().mapAttributes.empty());
    EXPECT_EQ(records.back().strComment, "c");
    // The -1 of the plain entry and the 0 of the full one.
    EXPECT_EQ(db.SumAccountCreditDebit("*"), -1);
    // An empty name is an account like others, not a sign for all of them.
    EXPECT_TRUE(db.ListAccountCreditDebit("").empty());
}

TEST_F(WalletRecordFile, NeverOverwritesAKey)
{
    CKey key;
    key.GenerateRandom(true);
    const CPubKey pubkey = key.DerivePubKey();
    {
        CWalletDB db(*environment, kFile, DatabaseMode::Create);
        ASSERT_TRUE(db.WriteKey(pubkey, key.ExportDer(), CKeyCreationInfo(1)));
    }
    const auto before = Records();
    // Both key and creation info differ from the stored ones, so a trace of either would show in
    // the comparison.
    EXPECT_FALSE(CWalletDB(*environment, kFile).WriteKey(pubkey, CPrivKey(3), CKeyCreationInfo(2)));
    EXPECT_EQ(Records(), before) << "nor the record beside it";
}

TEST_F(WalletRecordFile, RefusesTextsThatItCouldNotReadBack)
{
    CWalletDB db(*environment, kFile, DatabaseMode::Create);
    CAccountingRecord record;
    // Leaves three bytes below the limit. An order position of 1 adds six: 00, 01, 016e and 0131.
    // So the same comment passes alone and is refused with it.
    record.strComment = std::string(CAccountingRecord::MAX_TEXT - 3, 'c');
    EXPECT_TRUE(db.AppendAccountingRecord(record));
    record.nOrderPosition = 1; // travels with the comment
    EXPECT_FALSE(db.AppendAccountingRecord(record));
    // The length has to be given, or the text would end at its zero byte. That byte divides the
    // comment from what is stored behind it, so only the "a" comes back as comment.
    record.strComment = std::string("a\0b", 3);
    EXPECT_TRUE(db.AppendAccountingRecord(record));
    EXPECT_EQ(db.ListAccountCreditDebit("*").back().strComment, "a");
}

// The disk is full at every point of a change that takes several records: all of it is there, or nothing.
TEST_F(WalletRecordFile, ChangesAllOrNothingOnAFullDisk)
{
    CKey key;
    key.GenerateRandom(true);
    const CPubKey pubkey = key.DerivePubKey();
    {
        CWalletDB db(*environment, kFile, DatabaseMode::Create);
        ASSERT_TRUE(db.WriteKey(pubkey, key.ExportDer(), CKeyCreationInfo(1)));
    }
    const auto before = Records();
    int nFailed = 0;
    // Each round leaves 50 bytes more than the one before, until the change fits. The steps are
    // small so that the disk fills up at several points of the same change.
    for (rlim_t nRoom = 0;; nRoom += 50) {
        std::string log; // its end is empty
        // Read anew in each round, since failed attempts and restarts may have added to it.
        ASSERT_TRUE(ReadWholeFile(environment->LogDirectory() / "log.0000000001", log));
        // The place behind the last byte that is not zero. In a log of nothing but zeros the
        // search gives npos, and adding 1 makes that 0.
        const size_t nUsed = log.find_last_not_of('\0') + 1;
        bool fWritten;
        {
            // Counted from the start of the file, hence the used part is added. Made before the
            // database object and so destroyed after it: closing the database also happens on the
            // full disk.
            const CFullDisk disk(nUsed + nRoom);
            CWalletDB db(*environment, kFile);
            fWritten = db.WriteCryptedKey(pubkey, std::vector<unsigned char>(48), CKeyCreationInfo(2));
        }
        // What another start finds, after a crash.
        environment.emplace(directory.path());
        // Looked at only after the restart, so the last comparison, too, sees what a new
        // environment finds.
        if (fWritten)
            break;
        ++nFailed;
        // Everything as before: the plain key is still there, its creation info is the old one,
        // and no encrypted key has appeared.
        ASSERT_EQ(Records(), before) << nRoom;
    }
    // Guards the test itself: if the change fitted almost at once, the rounds would have proved
    // little.
    EXPECT_GT(nFailed, 3);
    EXPECT_NE(Records(), before);
}

} // namespace
