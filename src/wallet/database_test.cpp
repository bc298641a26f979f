#include "support/full_disk.h"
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
    void Restart() { environment.emplace(directory.path()); }

    std::string Get(const std::string& key)
    {
        std::string value;
        return CDB(*environment, kFile, DatabaseMode::ReadOnly).Read(key, value) ? value : "-";
    }

    CTemporaryDirectory directory;
    std::optional<CWalletDBEnvironment> environment{directory.path()};
};

TEST_F(WalletDatabase, WritesOneVersionRecordIntoANewFile)
{
    EXPECT_THROW(CDB(*environment, kFile), std::runtime_error) << "it was not asked to create it";
    for (int i = 0; i < 2; ++i) {
        CDB db(*environment, kFile, DatabaseMode::Create);
        CDBCursor cursor = db.OpenCursor();
        CRecordStream key, value;
        ASSERT_EQ(cursor.Next(key, value), CursorResult::Record);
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
    EXPECT_FALSE(db.Write(a, b, false));
    EXPECT_EQ(Get(a), "a");
    EXPECT_TRUE(db.Erase(a));
    EXPECT_TRUE(db.Erase(a));
    EXPECT_EQ(Get(a), "-");

    EXPECT_TRUE(db.BeginTxn());
    EXPECT_FALSE(db.BeginTxn());
    EXPECT_TRUE(db.Write(a, b));
    db.AbortTxn();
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
        CDB db(*environment, kFile);
        EXPECT_FALSE(db.Write(std::string("a"), std::string(100'000, 'n')));
        EXPECT_EQ(Get("a"), "old");
        EXPECT_FALSE(db.Write(std::string("a"), std::string("new")));
        EXPECT_EQ(Get("a"), "old");
    }
    CDB db(*environment, kFile);
    EXPECT_TRUE(db.Write(std::string("a"), std::string("new")));
    EXPECT_EQ(Get("a"), "new");
}

} // namespace
