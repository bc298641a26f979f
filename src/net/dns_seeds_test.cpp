/*
 * Loads from seeds whose hosts are literal addresses, so that no name server's answer matters: of
 * a public address, an empty name and a private address, only the first may reach the book.
 */
#include "net/dns_seeds.h"

#include <gtest/gtest.h>

TEST(DnsSeeds, FillTheAddressBookWithAddressesOfSomeDaysAge)
{
    SelectNetworkParams(NET_REGTEST);
    CAddressManager manager;
    const std::vector<CDnsSeedEntry> seeds = {{"8.8.4.4", "8.8.8.8"}, {"8.8.4.4", ""}, {"8.8.4.4", "10.0.0.1"}};
    LoadAddressesFromDnsSeeds(manager, seeds, [](const std::string& name) { ADD_FAILURE() << name; });
    ASSERT_EQ(manager.size(), 1U);
    const CPeerAddress address = manager.SelectForConnection();
    EXPECT_EQ(address, CNetworkEndpoint("8.8.8.8", static_cast<uint16_t>(Params().GetDefaultListenPort())));
    const int64_t nAge = GetTime() - address.nTime;
    EXPECT_GE(nAge, 3 * 86400);
    // The clock runs on between loading and this check, hence a minute more.
    EXPECT_LE(nAge, 7 * 86400 + 60);
}
