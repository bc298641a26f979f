/*
 * Checks how endpoints are split, read, printed, ordered and stored. Most cases go out and back
 * again: text to endpoint to text, endpoint to socket structure, endpoint to stream. One test asks
 * the system for "localhost" and so depends on the machine that runs it.
 */
#include "foundation/data_stream.h"
#include "foundation/encodings.h"
#include "sockets/host_names.h"
#include "sockets/network_endpoint.h"

#include <gtest/gtest.h>

namespace {

TEST(NetworkEndpoint, ReadsPortsOnlyWhereTheyAreMeant)
{
    // The 7 is the caller's default and must survive where no port is found. 65536 and 0 are no
    // ports, so the text stays whole, colon included. "::1" keeps its last group, because a bare
    // IPv6 address has colons of its own.
    const struct
    {
        const char* text;
        const char* host;
        int port;
    } cases[] = {
        {"1.2.3.4", "1.2.3.4", 7},
        {"1.2.3.4:65535", "1.2.3.4", 65535},
        {"1.2.3.4:65536", "1.2.3.4:65536", 7},
        {"1.2.3.4:0", "1.2.3.4:0", 7},
        {"1.2.3.4:", "1.2.3.4:", 7},
        {"::1", "::1", 7},
        {"[::1]", "::1", 7},
        {"[::1]:19", "::1", 19},
        {":19", "", 19},
        {"[", "[", 7},
        {"", "", 7},
    };
    for (const auto& [text, host, port] : cases) {
        uint16_t nPort = 7;
        std::string strHost;
        SplitHostAndPort(text, nPort, strHost);
        EXPECT_EQ(strHost, host) << text;
        EXPECT_EQ(nPort, port) << text;
    }
}

TEST(NetworkEndpoint, PrintsWhatItReads)
{
    for (const char* text : {"1.2.3.4:8333", "[2001:db9::1]:8333", "eercgjbfeytsqkjk.onion:8333"})
        EXPECT_EQ(CNetworkEndpoint(text).ToString(), text);
    EXPECT_EQ(CNetworkEndpoint("1.2.3.4:0"), CNetworkEndpoint());
    EXPECT_EQ(CNetworkEndpoint("localhost:8333"), CNetworkEndpoint()) << "a name, but no look-up is allowed";
}

TEST(NetworkEndpoint, LooksNamesUpWhenAllowed)
{
    std::vector<CNetworkAddress> addresses;
    // The count 0 asks for all addresses.
    ASSERT_TRUE(ResolveHostAddresses("localhost", addresses, 0, true));
    EXPECT_TRUE(addresses.front().IsLocalHost());
    // The length of 16 carries the null byte into the string: 7 characters, the null, then 8 more.
    // Read as a C string it would end early and pass for 1.2.3.4.
    EXPECT_FALSE(ResolveHostAddresses(std::string("1.2.3.4\0.example", 16), addresses, 0, true));
    EXPECT_TRUE(addresses.empty());
}

TEST(NetworkEndpoint, SurvivesTheSystemsForm)
{
    for (const char* text : {"1.2.3.4:8333", "[2001:db9::1]:8333"}) {
        sockaddr_storage address;
        const CNetworkEndpoint endpoint(text);
        ASSERT_NE(endpoint.ToSockAddr(address), 0U);
        CNetworkEndpoint copy;
        ASSERT_TRUE(copy.SetFromSockAddr(address));
        EXPECT_EQ(copy, endpoint);
    }
    sockaddr_storage address;
    // 0 tells the caller that there is nothing to hand to the system.
    EXPECT_EQ(CNetworkEndpoint("eercgjbfeytsqkjk.onion:1").ToSockAddr(address), 0U);
}

TEST(NetworkEndpoint, WritesItsPortInTheOrderOfTheWire)
{
    // 258 is 0x0102, so its two bytes differ and a swapped order would show as 0201 at the end.
    const CNetworkEndpoint endpoint("1.2.3.4:258");
    CDataStream stream(STREAM_NETWORK, 0);
    stream << endpoint;
    EXPECT_EQ(HexEncode(stream.begin(), stream.end()), "00000000000000000000ffff010203040102");
    EXPECT_EQ(HexEncode(endpoint.GetKeyBytes()), HexEncode(stream.begin(), stream.end()));
    CNetworkEndpoint copy;
    stream >> copy;
    EXPECT_EQ(copy, endpoint);
}

TEST(NetworkEndpoint, OrdersByAddressThenPort)
{
    EXPECT_LT(CNetworkEndpoint("1.2.3.4:9"), CNetworkEndpoint("1.2.3.5:8"));
    // Ports must compare as numbers. Held in wire order on a little-endian machine, 255 would be
    // 0xff00 and 256 would be 0x0001, and the order would turn round.
    EXPECT_LT(CNetworkEndpoint("1.2.3.4:255"), CNetworkEndpoint("1.2.3.4:256"));
}

} // namespace
