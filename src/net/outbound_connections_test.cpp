/*
 * Lets two networks in one process talk to each other: `a` makes the connections and `b` listens.
 * The tests check which connections come about, that none is made twice, and that slots return to
 * their semaphore. The last test uses the process-wide network instead, with a data directory of
 * its own, to see that addresses and bans survive a stop and a new start.
 */
#include "foundation/data_directory.h"
#include "foundation/scheduler.h"
#include "net/network_for_tests.h"
#include "net/node_network.h"
#include "net/peers_file.h"
#include "support/data_directory.h"

#include <algorithm>

namespace {

class OutboundConnections : public testing::Test
{
protected:
    OutboundConnections()
    {
        SelectNetworkParams(NET_REGTEST);
        // Without DNS seeds, the only peers are those that a test asks for.
        a.options.fDnsSeed = b.options.fDnsSeed = false;
        b.StartListening();
    }

    CTestNetwork a, b;
};

} // namespace

TEST_F(OutboundConnections, FollowWhatTheUserAsksFor)
{
    const std::string strTarget = b.Endpoint().ToString();
    const struct
    {
        const char* how;
        std::function<void()> ask;
        bool fOneShot;
    } cases[] = {
        {"-connect", [&] { a.options.vConnect = {strTarget}; }, false},
        {"-addnode", [&] { a.options.vAddedNodes = {strTarget}; }, false},
        {"-seednode", [&] { a.outbound.QueueOneShotAddress(strTarget); }, true},
    };
    for (const auto& [how, ask, fOneShot] : cases) {
        SCOPED_TRACE(how);
        // The cases share `a`, so what the one before asked for must go first.
        a.options.vConnect.clear();
        a.options.vAddedNodes.clear();
        // Asked before the start, since Prepare copies the added nodes and the outbound thread
        // looks at `vConnect` only once, when it begins.
        ask();
        a.Start();
        EXPECT_EQ(a.OnlyPeer()->fOneShotConnection, fOneShot);
        EXPECT_TRUE(a.OnlyPeer()->fOutboundNetworkPeer);
        a.Stop();
        // `b` notices the end later than `a`. Waiting keeps a connection of this case from
        // reaching into the next.
        WaitUntil([this] { return b.Peers().empty(); });
    }
}

TEST_F(OutboundConnections, AreMadeOnce)
{
    a.Start();
    const CPeerAddress address(b.Endpoint());
    // The handle must be kept: a connection made this way ends with its last user.
    const CNodeHandle peer = a.outbound.ConnectToPeer(address);
    ASSERT_TRUE(peer);
    EXPECT_EQ(a.outbound.ConnectToPeer(address), peer);
    EXPECT_FALSE(a.outbound.OpenOutboundConnection(address));
    // No name was asked for, so `strConnectName` is the text of the address and this tests the
    // overload for names.
    EXPECT_FALSE(a.outbound.OpenOutboundConnection(peer->strConnectName));
    EXPECT_EQ(a.Peers().size(), 1U);
}

TEST_F(OutboundConnections, ReturnTheirSlots)
{
    a.Start();
    CCountingSemaphore slots(1);
    ASSERT_TRUE(a.outbound.OpenOutboundConnection(CPeerAddress(b.Endpoint()), CSlotGrant::Try(slots)));
    // The peer holds the only slot now.
    EXPECT_FALSE(slots.TryWait());
    a.OnlyPeer()->CloseSocketAndDisconnect();
    // The slot does not come back within the call that disconnects, hence the wait.
    WaitUntil([&] { return slots.TryWait(); });
    // The successful TryWait above took the slot itself, so it is returned for the next part.
    slots.Post();

    // Nobody listens any more.
    const CPeerAddress address(b.Endpoint());
    b.Stop();
    EXPECT_FALSE(a.outbound.OpenOutboundConnection(address, CSlotGrant::Try(slots)));
    // The failed attempt gave its slot back before it returned.
    EXPECT_TRUE(slots.TryWait());
}

TEST_F(OutboundConnections, AvoidBannedAddresses)
{
    a.banList.BanAddress(b.Endpoint(), BanReason::NodeMisbehaving);
    a.Start();
    EXPECT_FALSE(a.outbound.OpenOutboundConnection(CPeerAddress(b.Endpoint())));
}

TEST_F(OutboundConnections, KeepAListOfNodes)
{
    COutboundConnections& outbound = a.outbound;
    EXPECT_TRUE(outbound.AddNode("one"));
    EXPECT_TRUE(outbound.AddNode("two"));
    EXPECT_FALSE(outbound.AddNode("one"));
    EXPECT_TRUE(outbound.RemoveNode("one"));
    EXPECT_FALSE(outbound.RemoveNode("one"));
    EXPECT_EQ(outbound.AddedNodes(), std::vector<std::string>{"two"});
}

TEST(NodeNetwork, KeepsWhatItKnowsBetweenTwoRuns)
{
    const CTestDataDirectory directory;
    SelectNetworkParams(NET_REGTEST);
    CPeerNetwork& network = NodeNetwork();
    network.options.fDnsSeed = false;
    CScheduler scheduler;

    StopNode(); // nothing was read, so nothing is written
    EXPECT_FALSE(boost::filesystem::exists(GetDataDirectory() / "peers.dat"));

    StartNetworkThreads(scheduler);
    const CNetworkEndpoint endpoint("8.1.2.3:999");
    network.addressManager.AddAddress(CPeerAddress(endpoint), endpoint);
    network.banList.BanAddress(endpoint, BanReason::ManuallyAdded);
    StopNode();

    CAddressManager saved;
    EXPECT_TRUE(CPeersFile().Read(saved));
    EXPECT_EQ(saved.size(), 1U);
    // Empties the list in memory, so that the ban expected below can only come from the file.
    network.banList.ClearBanList();
    StartNetworkThreads(scheduler);
    EXPECT_TRUE(network.banList.IsAddressBanned(endpoint));
    // The network outlives this test, but `scheduler` and `directory` do not, so its threads must
    // end first.
    StopNode();
}
