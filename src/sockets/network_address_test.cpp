/*
 * Checks the classification, grouping, scoring and printing of addresses through texts that are
 * read without a look-up. Most tests walk a table of literals, many of them just inside or just
 * outside a range, and print the text that failed. An address that cannot be read becomes all
 * zeros, so a mistyped literal shows up as an address that is not valid.
 */
#include "foundation/encodings.h"
#include "sockets/network_address.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

CNetworkAddress Address(const std::string& text)
{
    return CNetworkAddress(text);
}

// Ten bytes that count upwards.
const std::string kOnion = "eercgjbfeytsqkjk.onion";

TEST(NetworkAddress, KnowsWhatStrangersCanReach)
{
    for (const char* text : {"8.8.8.8", "172.32.0.1", "100.128.0.1", "198.20.0.1", "2001:db9::1",
                             "2002:102:304::", "2001::1", "64:ff9b::102:304", "::ffff:0:102:304", kOnion.c_str()})
        EXPECT_TRUE(Address(text).IsPubliclyRoutable()) << text;
    // Being valid and being routable are separate questions; these must pass the first and fail
    // the second.
    for (const char* text : {"127.0.0.1", "0.1.2.3", "::1", "10.1.2.3", "172.16.0.1", "172.31.0.1", "192.168.0.1",
                             "100.64.0.1", "100.127.0.1", "169.254.1.1", "198.19.0.1", "192.0.2.1", "198.51.100.7",
                             "203.0.113.7", "fe80::1", "fc00::1", "fd00::1", "2001:10::1", "2001:1f::1"}) {
        EXPECT_TRUE(Address(text).IsValid()) << text;
        EXPECT_FALSE(Address(text).IsPubliclyRoutable()) << text;
    }
    // The last two name no host, so they check the value that a failed reading leaves behind.
    for (const char* text : {"0.0.0.0", "255.255.255.255", "::", "2001:db8::1", "::ff:ff00:0:0:0", "no host", ""})
        EXPECT_FALSE(Address(text).IsValid()) << text;
}

TEST(NetworkAddress, GroupsWhatOneOwnerHasManyOf)
{
    // The expected text is the key in hex: first the NetworkKind, then the shared bytes. Five
    // spellings give 010102; in the Teredo one, fefd is 1.2 inverted. The two tunnel ranges show
    // the half byte: 0x00 becomes 0f and 0xf1 becomes ff.
    const std::pair<std::string, const char*> cases[] = {
        {"1.2.3.4", "010102"},
        {"64:ff9b::102:90a", "010102"},
        {"::ffff:0:102:f0f", "010102"},
        {"2002:102:304::", "010102"},
        {"2001:0:1:2:3:4:fefd:8765", "010102"},
        {kOnion, "032f"},
        {"2001:470:1::", "02200104700f"},
        {"2001:470:f123::", "0220010470ff"},
        {"2001:db9::", "0220010db9"},
        {"10.0.0.1", "00"},
    };
    for (const auto& [text, group] : cases)
        EXPECT_EQ(HexEncode(Address(text).GetGroupKey()), group) << text;
}

TEST(NetworkAddress, ScoresOurAddressesByWhoAsks)
{
    const CNetworkAddress ipv4 = Address("8.8.8.8");
    const CNetworkAddress ipv6 = Address("2001:db9::1");
    const CNetworkAddress tunnel = Address("2002:102:304::");
    const CNetworkAddress teredo = Address("2001::1");
    const CNetworkAddress onion = Address(kOnion);
    // The order sets the meaning of the digits below: unknown, IPv4, IPv6, onion, Teredo.
    const CNetworkAddress* const partners[] = {nullptr, &ipv4, &ipv6, &onion, &teredo};
    const auto scores = [&](const CNetworkAddress& ours) {
        std::string text;
        for (const CNetworkAddress* partner : partners)
            text += std::to_string(ours.GetReachabilityScore(partner));
        return text;
    };
    EXPECT_EQ(scores(ipv4), "44444");
    // Each digit is a ReachabilityLevel. 31513 reads: weak for an unknown peer, default from IPv4,
    // strong from IPv6, default from onion, weak from Teredo. The tunnel differs in the middle
    // digit alone, where 5 is lowered to 3.
    EXPECT_EQ(scores(ipv6), "31513");
    EXPECT_EQ(scores(tunnel), "31313");
    EXPECT_EQ(scores(teredo), "21212");
    EXPECT_EQ(scores(onion), "61161");
    EXPECT_EQ(scores(Address("10.0.0.1")), "00000");
}

TEST(NetworkAddress, PrintsWhatItReads)
{
    for (const std::string& text : {std::string("1.2.3.4"), std::string("2001:db9::1"), std::string("::1"), kOnion})
        EXPECT_EQ(Address(text).ToString(), text);
}

TEST(NetworkAddress, TakesOnlyWholeOnionNames)
{
    CNetworkAddress address("1.2.3.4");
    // In order: no service, 15 characters, a suffix in capitals, a digit outside the Base32
    // alphabet, 18 characters, and no suffix.
    for (const char* text : {".onion", "eercgjbfeytsqkj.onion", "eercgjbfeytsqkjk.ONION", "eercgjbfeytsqkj1.onion",
                             "eercgjbfeytsqkjkaa.onion", "eercgjbfeytsqkjk"})
        EXPECT_FALSE(address.SetOnionName(text)) << text;
    // Six refusals later the old address must still be there, since SetOnionName writes only after
    // its checks.
    EXPECT_EQ(address, Address("1.2.3.4"));
    EXPECT_TRUE(address.SetOnionName(kOnion));
    EXPECT_EQ(address.GetNetworkType(), NET_ONION);
}

TEST(NetworkAddress, KnowsNetworksByName)
{
    EXPECT_EQ(ParseNetworkName("IPv4"), NET_IPV4);
    EXPECT_EQ(ParseNetworkName("tor"), NET_ONION);
    EXPECT_EQ(ParseNetworkName("ipx"), NET_NONE);
    // Whatever NetworkTypeName writes must be readable again, though the parser also knows "tor".
    for (const NetworkKind kind : {NET_IPV4, NET_IPV6, NET_ONION})
        EXPECT_EQ(ParseNetworkName(NetworkTypeName(kind)), kind);
}

} // namespace
