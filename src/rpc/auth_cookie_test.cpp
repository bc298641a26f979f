/*
 * Checks the cookie file in a temporary data directory on regtest: its form, its permissions, its
 * place and its removal, and what a failed write leaves behind.
 */
#include "foundation/base_params.h"
#include "rpc/auth_cookie.h"
#include "support/data_directory.h"

#include <boost/filesystem/operations.hpp>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <fstream>

namespace fs = boost::filesystem;

namespace {

struct AuthCookie : testing::Test
{
    AuthCookie() { SelectBaseParams(NET_REGTEST); }
    // The options are global and would reach the next test.
    ~AuthCookie() override { argMap.erase("-rpccookiefile"); }

    CTestDataDirectory directory;
};

TEST_F(AuthCookie, IsNewEachTimeAndItsOwnersAlone)
{
    const fs::path path = directory.path() / "regtest" / ".cookie";
    fs::create_directories(path.parent_path());
    // A file with wider permissions is already there, so the check below shows that the new one
    // does not inherit them.
    std::ofstream(path.string()) << "left by an earlier run, readable by all";

    std::string first, second, read;
    ASSERT_TRUE(WriteAuthCookie(first));
    ASSERT_TRUE(WriteAuthCookie(second));
    EXPECT_NE(first, second);
    // 32 bytes make 43 characters and one "=" of padding.
    EXPECT_THAT(second, testing::MatchesRegex("__cookie__:[A-Za-z0-9+/]{43}="));
    // 11 for "__cookie__:" and 44 for the password, so no line feed follows.
    EXPECT_EQ(fs::file_size(path), 55);
    EXPECT_EQ(fs::status(path).permissions(), fs::owner_read | fs::owner_write);
    EXPECT_TRUE(ReadAuthCookie(read));
    EXPECT_EQ(read, second);

    DeleteAuthCookie();
    EXPECT_FALSE(fs::exists(path));
    EXPECT_FALSE(ReadAuthCookie(read));
}

TEST_F(AuthCookie, LiesWhereTheUserWants)
{
    SetArg("-rpccookiefile", "key");
    EXPECT_EQ(GetAuthCookiePath(), directory.path() / "regtest" / "key");
    // A full path is taken as it is. Its directory does not exist, which makes the write below
    // fail.
    SetArg("-rpccookiefile", (directory / "missing" / "key").string());
    EXPECT_EQ(GetAuthCookiePath(), directory / "missing" / "key");

    std::string cookie = "unchanged";
    EXPECT_FALSE(WriteAuthCookie(cookie));
    EXPECT_EQ(cookie, "unchanged");
}

} // namespace
