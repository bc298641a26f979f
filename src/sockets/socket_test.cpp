/*
 * Runs the socket functions against the real system over loopback connections. The tests cover
 * what callers rely on: calls that return instead of blocking, a closed peer that shows as a
 * result and not as a signal, ports that can be bound again, and wakes that last until they are
 * reset.
 */
#include "sockets/socket.h"
#include "sockets/socket_pair_for_tests.h"

#include <boost/thread/thread.hpp>
#include <fcntl.h>

#include <cerrno>

namespace {

TEST(Socket, CarriesBytesWithoutBlocking)
{
    CSocketPair pair;
    std::array<unsigned char, 10> buffer;
    // Nothing was sent yet; a blocking socket would hang here.
    EXPECT_EQ(ReceiveFromSocket(pair.far, buffer), -1);
    EXPECT_TRUE(IsTemporaryError(errno));

    SendText(pair.near, "hello");
    EXPECT_EQ(WaitForSocket(pair.far, POLLIN, 60'000), 1);
    EXPECT_EQ(ReceiveText(pair.far), "hello");

    for (const CSocket* socket : {&pair.near, &pair.far})
        EXPECT_NE(fcntl(socket->Descriptor(), F_GETFD) & FD_CLOEXEC, 0);
}

TEST(Socket, ReportsAClosedConnectionAsAnError)
{
    CSocketPair pair;
    EXPECT_TRUE(CloseSocketHandle(pair.far));
    // The first call left -1 behind, so there is nothing more to close.
    EXPECT_FALSE(CloseSocketHandle(pair.far));
    EXPECT_EQ(WaitForSocket(pair.near, POLLIN, 60'000), 1);
    std::array<unsigned char, 10> buffer{};
    EXPECT_EQ(ReceiveFromSocket(pair.near, buffer), 0);
    SendToSocket(pair.near, buffer);
    // The first write may still succeed, because the other side's refusal takes a moment to come
    // back. The loop writes until it has arrived.
    while (SendToSocket(pair.near, buffer) > 0)
        boost::this_thread::yield();
    EXPECT_EQ(errno, EPIPE) << "and no signal ended us";
}

TEST(Socket, EndsAConnectionThatOthersUse)
{
    CSocketPair pair;
    ShutDownSocket(pair.near);
    for (const CSocket* socket : {&pair.near, &pair.far}) {
        std::array<unsigned char, 10> buffer;
        // Both ends become readable with 0 bytes: the near one because its own receiving was shut
        // down, the far one because the connection ended.
        EXPECT_EQ(WaitForSocket(*socket, POLLIN, 60'000), 1);
        EXPECT_EQ(ReceiveFromSocket(*socket, buffer), 0);
    }
}

TEST(Socket, ListensOnAPortAgainThatHasOldConnections)
{
    CSocket listener = ListenOnLoopback();
    const CNetworkEndpoint endpoint = LocalEndpoint(listener);
    const CSocket client = OpenSocket(endpoint);
    BeginConnecting(client, endpoint);
    ASSERT_EQ(WaitForSocket(listener, POLLIN, 60'000), 1);
    CNetworkEndpoint peer;
    CSocket served = AcceptConnection(listener, peer);

    const CSocket second = OpenSocket(endpoint);
    EXPECT_FALSE(BindSocket(second, endpoint));
    EXPECT_EQ(errno, EADDRINUSE) << "while somebody listens";
    CloseSocketHandle(served); // first, so that the port waits for the other side
    CloseSocketHandle(listener);
    // A failed bind leaves the socket unbound, so it can try again. Without SO_REUSEADDR the
    // remains of the served connection would still occupy the port.
    EXPECT_TRUE(BindSocket(second, endpoint));
}

TEST(Socket, WakesWhoeverPolls)
{
    CPollWaker waker;
    // poll() skips the entry with -1, so a result of 1 below can only be the waker.
    std::array<pollfd, 2> entries{{{-1, POLLIN, 0}, {waker.Descriptor(), POLLIN, 0}}};
    EXPECT_EQ(PollSockets(entries, 0), 0);
    waker.Wake();
    waker.Wake();
    EXPECT_EQ(PollSockets(entries, -1), 1);
    // Polling does not use up the wake. As the time is unlimited, a lost one would hang the test.
    EXPECT_EQ(PollSockets(entries, -1), 1);
    waker.Reset();
    EXPECT_EQ(PollSockets(entries, 0), 0);
    // Must return although no wake is pending.
    waker.Reset();
}

TEST(Socket, ExplainsErrors)
{
    EXPECT_EQ(NetworkErrorText(ECONNREFUSED), "Connection refused (111)");
    EXPECT_EQ(NetworkErrorText(99999), "Unknown error (99999)");
}

} // namespace
