/*
 * Checks the address table from storing to advertising. The fixture gives each test a fresh table,
 * but fListen and fDiscover are shared by the whole process, so a test that turns one off relies
 * on the fixture's destructor to turn it on again. The last test runs the whole path with CNode
 * objects built on empty sockets.
 */
#include "net/local_addresses.h"
#include "net/network_for_tests.h"
#include "net/settings.h"

#include <gtest/gtest.h>

namespace {

const CNetworkEndpoint kIPv4("8.8.8.8:1000");
const CNetworkEndpoint kIPv6("[2001:db9::1]:2000");
const CNetworkAddress kPeer("9.9.9.9");

class LocalAddresses : public testing::Test
{
protected:
    LocalAddresses() { SelectNetworkParams(NET_REGTEST); }
    ~LocalAddresses() { fListen = fDiscover = true; }

    CLocalAddresses local;
};

TEST_F(LocalAddresses, ScoreByHowSureWeAre)
{
    EXPECT_FALSE(local.AddLocal(CNetworkEndpoint("10.0.0.1:1"), LOCAL_MANUAL));
    EXPECT_TRUE(local.AddLocal(kIPv4, LOCAL_BOUND));
    // A weaker source is accepted but changes nothing, so score 2 and port 1000 remain.
    EXPECT_TRUE(local.AddLocal(CNetworkEndpoint(kIPv4, 7), LOCAL_INTERFACE));
    EXPECT_EQ(local.GetLocalAddressScore(kIPv4), LOCAL_BOUND);
    EXPECT_EQ(local.List().at(kIPv4).nPort, 1000);
    EXPECT_TRUE(local.AddLocal(CNetworkEndpoint(kIPv4, 7), LOCAL_BOUND));
    EXPECT_EQ(local.GetLocalAddressScore(kIPv4), LOCAL_BOUND + 1);
    EXPECT_EQ(local.List().at(kIPv4).nPort, 7);
    EXPECT_TRUE(local.NoteLocalAddressSeen(kIPv4));
    EXPECT_EQ(local.GetLocalAddressScore(kIPv4), LOCAL_BOUND + 2);

    local.RemoveLocal(kIPv4);
    EXPECT_FALSE(local.IsLocal(kIPv4));
    EXPECT_FALSE(local.NoteLocalAddressSeen(kIPv4));
}

TEST_F(LocalAddresses, AreOnlyTheUsersOwnWithoutDiscovery)
{
    fDiscover = false;
    EXPECT_FALSE(local.AddLocal(kIPv4, LOCAL_PORT_MAPPED));
    EXPECT_TRUE(local.AddLocal(kIPv4, LOCAL_MANUAL));
}

TEST_F(LocalAddresses, StayWithinTheNetworksInUse)
{
    local.SetNetworkLimited(NET_IPV4);
    // This call must have no effect: NET_NONE is still reachable below.
    local.SetNetworkLimited(NET_NONE);
    EXPECT_FALSE(local.IsAddressReachable(kIPv4));
    EXPECT_TRUE(local.IsAddressReachable(kIPv6));
    EXPECT_TRUE(local.IsNetworkReachable(NET_NONE));
    EXPECT_FALSE(local.AddLocal(kIPv4, LOCAL_MANUAL));
}

TEST_F(LocalAddresses, ArePickedByWhatThePeerReachesBest)
{
    EXPECT_EQ(local.GetLocalAddressForPeer(kPeer).ToString(), "0.0.0.0:" + std::to_string(GetConfiguredListenPort()));
    local.AddLocal(kIPv4, LOCAL_INTERFACE);
    local.AddLocal(kIPv6, LOCAL_MANUAL);
    // Reachability is compared before the score, so kIPv4 wins for an IPv4 peer with 1 against 4.
    EXPECT_EQ(local.FindBestLocalAddress(kPeer), kIPv4);
    EXPECT_EQ(local.FindBestLocalAddress(CNetworkAddress("2001:db9::2")), kIPv6);
    // Both IPv4 addresses suit this peer equally well, so now score 2 beats 1.
    local.AddLocal(CNetworkEndpoint("7.7.7.7:3000"), LOCAL_BOUND);
    EXPECT_EQ(local.GetLocalAddressForPeer(kPeer), CNetworkEndpoint("7.7.7.7:3000"));
    fListen = false;
    EXPECT_FALSE(local.FindBestLocalAddress(kPeer));
}

TEST_F(LocalAddresses, AreAdvertizedAsWeOrThePeerSeeThem)
{
    // A new peer for each call keeps earlier announcements out of the queue that is looked at.
    const auto advertizedTo = [&](const char* peerAddress, const char* seen) {
        CTestNetwork network;
        CNode peer(network, CSocket(), {.address = CPeerAddress(CNetworkEndpoint(peerAddress, 1)), .fIncoming = true});
        peer.SetAddressSeenByPeer(CNetworkEndpoint(seen, 5555));
        local.AdvertizeLocal(peer);
        EXPECT_TRUE(peer.vAddressesToAnnounce.empty()) << "before the handshake is over";
        peer.fHandshakeDone = true;
        local.AdvertizeLocal(peer);
        return peer.vAddressesToAnnounce.empty() ? "" : peer.vAddressesToAnnounce[0].ToString();
    };
    const std::string strPort = ":" + std::to_string(GetConfiguredListenPort());
    EXPECT_EQ(advertizedTo("9.9.9.9", "10.0.0.1"), "");
    // The table is still empty, so the peer supplies the address and the fallback supplies the
    // listen port.
    EXPECT_EQ(advertizedTo("9.9.9.9", "6.6.6.6"), "6.6.6.6" + strPort);
    EXPECT_EQ(advertizedTo("10.0.0.2", "6.6.6.6"), "") << "who sits beside us sees us otherwise than strangers";

    local.AddLocal(kIPv4, LOCAL_MANUAL);
    std::set<std::string> advertized;
    // A score of exactly 4 gives either address one chance in two, so 200 rounds make it
    // practically certain that both turn up. The port is 1000 both times because only the address
    // is replaced.
    for (int i = 0; i < 200; ++i)
        advertized.insert(advertizedTo("9.9.9.9", "6.6.6.6"));
    EXPECT_EQ(advertized, (std::set<std::string>{"8.8.8.8:1000", "6.6.6.6:1000"}));
}

} // namespace
