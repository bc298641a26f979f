/*
 * Checks which addresses a subnet holds, how it prints, when it lies within another and which
 * texts it refuses. Subnets are built from text without a look-up, and valid ones are compared by
 * their printed form, which also shows that bits outside the mask were cleared.
 */
#include "sockets/network_subnet.h"

#include <gtest/gtest.h>

namespace {

TEST(NetworkSubnet, ContainsWhatItsMaskLeavesOpen)
{
    const struct
    {
        const char* subnet;
        const char* text;
        const char* inside;
        const char* outside;
    } cases[] = {
        {"1.2.3.4", "1.2.3.4/255.255.255.255", "1.2.3.4", "1.2.3.5"},
        {"1.2.3.4/24", "1.2.3.0/255.255.255.0", "1.2.3.200", "1.2.4.1"},
        {"1.2.3.4/255.255.0.0", "1.2.0.0/255.255.0.0", "1.2.200.1", "1.3.3.4"},
        {"1.2.3.4/255.0.255.0", "1.0.3.0/255.0.255.0", "1.9.3.9", "1.2.4.4"},
        {"1.2.3.4/0", "0.0.0.0/0.0.0.0", "200.1.1.1", "2001:db9::1"},
        {"2001:db9::1/32", "2001:db9::/ffff:ffff:0:0:0:0:0:0", "2001:db9:1::", "2001:dba::"},
        {"::/0", "::/0:0:0:0:0:0:0:0", "1.2.3.4", "::"},
        {"eercgjbfeytsqkjk.onion", "eercgjbfeytsqkjk.onion/ffff:ffff:ffff:ffff:ffff:ffff:ffff:ffff",
         "eercgjbfeytsqkjk.onion", "fercgjbfeytsqkjk.onion"},
    };
    for (const auto& [text, printed, inside, outside] : cases) {
        const CNetworkSubnet subnet(text);
        EXPECT_TRUE(subnet.IsValid()) << text;
        EXPECT_EQ(subnet.ToString(), printed);
        EXPECT_TRUE(subnet.Contains(CNetworkAddress(inside))) << text;
        EXPECT_FALSE(subnet.Contains(CNetworkAddress(outside))) << text;
    }
}

TEST(NetworkSubnet, KnowsWhenItLiesWithinAnother)
{
    const CNetworkSubnet loopback("127.0.0.0/8");
    for (const char* text : {"127.0.0.1", "127.0.0.0/8", "127.1.2.0/24"})
        EXPECT_TRUE(CNetworkSubnet(text).IsWithin(loopback)) << text;
    for (const char* text : {"127.0.0.0/7", "1.2.3.4", "0.0.0.0/0", "::1", "127.0.0.1/255.0.0.0/1"})
        EXPECT_FALSE(CNetworkSubnet(text).IsWithin(loopback)) << text;
    // The mapped spelling gives the same 16 bytes as 127.0.0.1.
    EXPECT_TRUE(loopback.Contains(CNetworkAddress("::ffff:127.0.0.1"))) << "as sockets for both kinds tell it";
}

TEST(NetworkSubnet, RefusesWhatIsNoSubnet)
{
    // 33, -1 and 129 are numbers out of range, while "foo" is neither a number nor an address. In
    // "foo/24" the mask is good but the host is not.
    for (const char* text : {"", "/", "1.2.3.4/", "1.2.3.4/33", "1.2.3.4/-1", "::1/129", "1.2.3.4/foo", "foo/24"}) {
        EXPECT_FALSE(CNetworkSubnet(text).IsValid()) << text;
        EXPECT_FALSE(CNetworkSubnet(text).Contains(CNetworkAddress("1.2.3.4"))) << text;
    }
    EXPECT_FALSE(CNetworkSubnet(CNetworkAddress()).IsValid());
}

} // namespace
