/*
 * Checks CBanList under a mocked clock that stands still until a test moves it, so that the end of
 * a ban can be compared to the second. Tests ban through the public methods, then ask the
 * yes-or-no queries or look into a copy of the map, which also shows bans that are over but not
 * yet swept. Saving is judged by file sizes, the dirty flag and a second list that loads the same
 * file.
 */
#include "chaindata/chain_params.h"
#include "foundation/clock.h"
#include "foundation/options.h"
#include "net/ban_list.h"
#include "support/data_directory.h"
#include "support/full_disk.h"

#include <gtest/gtest.h>

namespace {

constexpr int64_t kNow = 1'600'000'000;

class BanList : public testing::Test
{
protected:
    BanList()
    {
        SetMockTime(kNow);
        SelectNetworkParams(NET_REGTEST);
    }
    ~BanList() { SetMockTime(0); }

    int64_t BannedUntil(const char* subnet) { return bans.CopyBanMap().at(CNetworkSubnet(subnet)).nBanUntil; }

    CTestDataDirectory directory;
    // Uses `directory`, so it has to be declared after it: members are initialized in the order of
    // their declaration.
    const CBanListFile file{directory.path() / "banlist.dat"};
    const CNetworkAddress address{"1.2.3.4"};
    CBanList bans;
};

TEST_F(BanList, EndsBansInTime)
{
    bans.BanSubnet(CNetworkSubnet("1.2.0.0/16"), BanReason::ManuallyAdded, 100);
    EXPECT_TRUE(bans.IsAddressBanned(address));
    EXPECT_FALSE(bans.IsAddressBanned(CNetworkAddress("1.3.3.4")));
    EXPECT_TRUE(bans.IsSubnetBanned(CNetworkSubnet("1.2.0.0/16")));
    EXPECT_FALSE(bans.IsSubnetBanned(CNetworkSubnet("1.2.3.4")));

    SetMockTime(kNow + 100);
    // At exactly nBanUntil the ban no longer holds, yet SweepBans still keeps it; one second later
    // it goes.
    EXPECT_FALSE(bans.IsAddressBanned(address));
    EXPECT_FALSE(bans.IsSubnetBanned(CNetworkSubnet("1.2.0.0/16")));
    bans.SweepBans();
    EXPECT_EQ(bans.CopyBanMap().size(), 1U);
    SetMockTime(kNow + 101);
    bans.SweepBans();
    EXPECT_EQ(bans.CopyBanMap().size(), 0U);
}

TEST_F(BanList, ChoosesTheLongestBan)
{
    bans.BanAddress(address, BanReason::NodeMisbehaving);
    EXPECT_EQ(BannedUntil("1.2.3.4"), kNow + 86400);
    // Would end at kNow + 100, earlier than the kNow + 86,400 already there, so nothing changes.
    bans.BanAddress(address, BanReason::ManuallyAdded, 100);
    EXPECT_EQ(BannedUntil("1.2.3.4"), kNow + 86400);
    bans.BanAddress(address, BanReason::ManuallyAdded, kNow + 100'000, true);
    EXPECT_EQ(BannedUntil("1.2.3.4"), kNow + 100'000);
    EXPECT_EQ(bans.CopyBanMap().begin()->second.banReason, BanReason::ManuallyAdded);
    // Added to the current time this does not fit into 64 bits; the end is expected to stop at the
    // largest value.
    bans.BanAddress(address, BanReason::ManuallyAdded, INT64_MAX);
    EXPECT_EQ(BannedUntil("1.2.3.4"), INT64_MAX);

    SetArg("-bantime", "60");
    // 0 means "-bantime" even with `fAbsolute`: the ban ends 60 seconds from now, not in 1970.
    bans.BanSubnet(CNetworkSubnet("5.0.0.0/8"), BanReason::ManuallyAdded, 0, true);
    argMap.erase("-bantime");
    EXPECT_EQ(BannedUntil("5.0.0.0/8"), kNow + 60);

    EXPECT_TRUE(bans.UnbanAddress(address));
    EXPECT_FALSE(bans.UnbanAddress(address));
}

TEST_F(BanList, StaysSmallWhateverNumberOfAddressesMisbehaves)
{
    const auto nthAddress = [](uint32_t n) { return CNetworkAddress(in_addr{htonl(0x05000000 + n)}); };
    bans.BanAddress(nthAddress(0), BanReason::ManuallyAdded, 10);
    // With the manual one, 50,006 bans are made, 6 too many. Number n lasts 100 + n seconds, so 1
    // to 6 have to go and 7 is the first to stay. Number 0 has the least time left of all, but is
    // the user's own.
    for (uint32_t n = 1; n <= CBanList::MAX_BANS + 5; ++n)
        bans.BanAddress(nthAddress(n), BanReason::NodeMisbehaving, 100 + n);
    EXPECT_EQ(bans.CopyBanMap().size(), CBanList::MAX_BANS);
    EXPECT_TRUE(bans.IsAddressBanned(nthAddress(0)));
    EXPECT_FALSE(bans.IsAddressBanned(nthAddress(6)));
    EXPECT_TRUE(bans.IsAddressBanned(nthAddress(7)));
}

TEST_F(BanList, SurvivesARestart)
{
    ASSERT_TRUE(bans.SaveBanList(file));
    EXPECT_EQ(boost::filesystem::file_size(directory.path() / "banlist.dat"), 37U);

    bans.BanAddress(address, BanReason::NodeMisbehaving);
    bans.BanSubnet(CNetworkSubnet("2001:db9::/32"), BanReason::ManuallyAdded, 1000);
    EXPECT_TRUE(bans.IsBanListDirty());
    ASSERT_TRUE(bans.SaveBanList(file));
    EXPECT_FALSE(bans.IsBanListDirty());
    EXPECT_EQ(boost::filesystem::file_size(directory.path() / "banlist.dat"), 37U + 2 * 54);

    CBanList later;
    later.LoadBanList(file);
    EXPECT_EQ(later.CopyBanMap(), bans.CopyBanMap());
    EXPECT_FALSE(later.IsBanListDirty());

    // The subnet's 1000 seconds have passed, the address's 86,400 have not. Dropping a ban while
    // loading makes the list differ from its file, hence dirty.
    SetMockTime(kNow + 5000);
    later.LoadBanList(file);
    EXPECT_EQ(later.CopyBanMap().size(), 1U) << "a ban was over";
    EXPECT_TRUE(later.IsBanListDirty());
}

TEST_F(BanList, CountsAsUnsavedWhenTheDiskIsFull)
{
    bans.BanAddress(address, BanReason::NodeMisbehaving);
    {
        // One ban makes a file of 37 + 54 = 91 bytes. The block ends the disk's life before the
        // second attempt, which has to succeed.
        const CFullDisk disk(50);
        EXPECT_FALSE(bans.SaveBanList(file));
    }
    EXPECT_TRUE(bans.IsBanListDirty());
    EXPECT_TRUE(bans.SaveBanList(file));
}

} // namespace
