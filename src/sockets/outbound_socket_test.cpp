/*
 * Tries outgoing connections against listeners on the loopback, directly and through a thread that
 * plays a SOCKS5 proxy, and then the limits of AnswerInTime. The proxy table and the shutdown flag
 * belong to the whole process, so what a test changes there is seen by the tests after it.
 */
#include "foundation/shutdown.h"
#include "sockets/outbound_socket.h"
#include "sockets/socket_pair_for_tests.h"
#include "sockets/timed_answer.h"

#include <boost/thread/barrier.hpp>
#include <boost/thread/thread.hpp>

namespace {

// Bounds a hang; the waits of a passing run end long before.
constexpr int kPatienceMs = 60'000;

TEST(OutboundSocket, ConnectsOrSaysThatItFailed)
{
    CSocket listener = ListenOnLoopback();
    const CNetworkEndpoint endpoint = LocalEndpoint(listener);
    CSocket socket;
    EXPECT_TRUE(ConnectToEndpoint(endpoint, socket, kPatienceMs));
    EXPECT_TRUE(socket.IsOpen());

    CNetworkEndpoint found;
    EXPECT_TRUE(ConnectToHostName(found, socket, "127.0.0.1", endpoint.GetPort(), kPatienceMs));
    EXPECT_EQ(found, endpoint);

    CloseSocketHandle(listener);
    // The socket is still open from the call before, so this also shows that a failure takes the
    // old connection away.
    EXPECT_FALSE(ConnectToEndpoint(endpoint, socket, kPatienceMs));
    EXPECT_FALSE(socket.IsOpen());
    EXPECT_FALSE(ConnectToEndpoint(CNetworkEndpoint("eercgjbfeytsqkjk.onion:1"), socket, kPatienceMs));
}

// The table of proxies has no way back, so all of it is one test, which uses a network that no other test does.
TEST(OutboundSocket, TakesTheProxyOfItsNetwork)
{
    CSocket listener = ListenOnLoopback();
    const CProxySetting setting{LocalEndpoint(listener), true};
    EXPECT_FALSE(SetNetworkProxy(NET_ONION, CProxySetting()));
    EXPECT_FALSE(IsProxyAddress(setting.proxy));
    ASSERT_TRUE(SetNetworkProxy(NET_ONION, setting));
    EXPECT_TRUE(IsProxyAddress(setting.proxy));
    CProxySetting found;
    EXPECT_FALSE(GetNetworkProxy(NET_IPV6, found));
    EXPECT_FALSE(HasNameResolutionProxy());

    CSocket connection;
    boost::thread proxy([&] {
        CNetworkEndpoint peer;
        WaitForSocket(listener, POLLIN, kPatienceMs);
        connection = AcceptConnection(listener, peer);
        // Both answers go out at once, before any question is read. That works because the client
        // reads exactly 2, 4, 4 and 2 bytes, 12 in all. The length is given because the text
        // contains zero bytes.
        SendText(connection, std::string("\5\0\5\0\0\1\1\2\3\4\0\1", 12));
    });
    CSocket socket;
    // Starts as true to show that the call clears it.
    bool fProxyFailed = true;
    const CNetworkEndpoint onion("eercgjbfeytsqkjk.onion:1");
    EXPECT_TRUE(ConnectToEndpoint(onion, socket, kPatienceMs, &fProxyFailed));
    EXPECT_FALSE(fProxyFailed);
    proxy.join();

    CloseSocketHandle(listener);
    EXPECT_FALSE(ConnectToEndpoint(onion, socket, kPatienceMs, &fProxyFailed));
    EXPECT_TRUE(fProxyFailed);
}

TEST(TimedAnswer, WaitsNoLongerThanAllowed)
{
    struct Questions
    {
        // Opens at the fourth arrival: three slow questions and the test's own wait at the end.
        // Until then no slow question can answer.
        boost::barrier end{4};
    };
    const auto questions = std::make_shared<Questions>(); // outlives the threads that ask
    const std::function<int()> quick = [] { return 7; };
    const std::function<int()> slow = [questions] {
        questions->end.wait();
        return 7;
    };
    EXPECT_EQ(AnswerInTime(quick, kPatienceMs), 7);
    EXPECT_EQ(AnswerInTime(slow, 1), 0);

    boost::thread waiting([&] { AnswerInTime(slow, 10 * kPatienceMs); });
    waiting.interrupt();
    // Returns early only if the interruption ended the wait, which could otherwise last ten
    // minutes.
    waiting.join();

    fShutdownRequested = true;
    EXPECT_EQ(AnswerInTime(slow, 10 * kPatienceMs), 0);
    // Reset for the tests that follow.
    fShutdownRequested = false;
    questions->end.wait();
}

} // namespace
