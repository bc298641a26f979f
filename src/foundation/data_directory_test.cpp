#include "foundation/base_params.h"
#include "support/data_directory.h"

#include <gtest/gtest.h>

namespace fs = boost::filesystem;

namespace {

TEST(DataDirectory, DefaultIsMadeInTheHomeForItsOwnerAlone)
{
    SelectBaseParams(NET_TESTNET);
    ClearDataDirectoryCache();
    const fs::path expected = fs::path(std::getenv("HOME")) / ".varnex";
    EXPECT_EQ(GetDataDirectory(true), expected / "testnet4");
    EXPECT_EQ(GetDataDirectory(false), expected);
    for (const auto& directory : {expected, expected / "testnet4"})
        EXPECT_EQ(fs::status(directory).permissions(), fs::owner_all) << directory;
}

TEST(DataDirectory, MissingDatadirIsNotMade)
{
    const CTestDataDirectory directory;
    const fs::path missing = directory / "missing";
    SetArg("-datadir", missing.string());
    ClearDataDirectoryCache();
    EXPECT_EQ(GetDataDirectory(false), fs::path());
    EXPECT_FALSE(fs::exists(missing));

    fs::create_directory(missing);
    EXPECT_EQ(GetDataDirectory(false), missing);
}

TEST(DataDirectory, DoesNotNeedTheOneWhereTheProgramWasStarted)
{
    const CTestDataDirectory directory;
    const fs::path start = fs::current_path();
    fs::create_directory(directory / "deleted");
    fs::current_path(directory / "deleted");
    fs::remove(directory / "deleted");
    EXPECT_EQ(GetDataDirectory(false), directory.path());
    fs::current_path(start);
}

TEST(DataDirectory, FollowsTheSelectedNetwork)
{
    const CTestDataDirectory directory;
    SelectBaseParams(NET_MAIN);
    EXPECT_EQ(GetDataDirectory(), directory.path());
    SelectBaseParams(NET_REGTEST);
    EXPECT_EQ(GetDataDirectory(), directory / "regtest");
    EXPECT_TRUE(fs::is_directory(directory / "regtest"));
    EXPECT_EQ(GetDataDirectory(false), directory.path());
}

TEST(DataDirectory, ConfigurationFilesLieWithinUnlessAbsolute)
{
    const CTestDataDirectory directory;
    SelectBaseParams(NET_REGTEST);
    EXPECT_EQ(GetConfigFilePath(), directory / "varnex.conf");
    EXPECT_EQ(GetMasternodeConfigFilePath(), directory / "regtest" / "masternode.conf");
    SetArg("-conf", "other.conf");
    SetArg("-mnconf", "/etc/masternodes");
    EXPECT_EQ(GetConfigFilePath(), directory / "other.conf");
    EXPECT_EQ(GetMasternodeConfigFilePath(), "/etc/masternodes");
    argMap.clear();
}

} // namespace
