/*
 * Fixes the exact texts made from version numbers, for users as well as for peers.
 */
#include "foundation/version.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

TEST(Version, NamesAllPartsButAZeroBuild)
{
    EXPECT_EQ(FormatClientVersion(), "2.2.1.1");
    EXPECT_EQ(FormatVersionNumber(2020100), "2.2.1");
    EXPECT_EQ(FormatVersionNumber(1000000), "1.0.0");
    // Below one million the major part is 0, and the digits pair up as 12, 34 and 56.
    EXPECT_EQ(FormatVersionNumber(123456), "0.12.34.56");
}

TEST(Version, TellsPeersWhoWeAre)
{
    EXPECT_EQ(FormatUserAgent(ClientName, ClientVersionNumber, {}), "/Varnex Core:2.2.1.1/");
    EXPECT_EQ(FormatUserAgent(ClientName, ClientVersionNumber, {"a", "b"}), "/Varnex Core:2.2.1.1(a; b)/");
}

TEST(Version, TellsUsersWhichBuildTheyRun)
{
    EXPECT_EQ(ClientBuild, "v2.2.1.1-unk");
    // __DATE__ pads a day below 10 with a space.
    EXPECT_THAT(ClientBuildDate, testing::MatchesRegex("[A-Z][a-z][a-z] [ 123][0-9] 20[0-9][0-9], [0-9:]{8}"));
}
