/*
 * Exercises CRpcStream without TLS over a local socket pair, with the stream under test on
 * `socket` and the test playing the peer on `other`. The cases cover how lines and bytes share one
 * buffer, the limit on a line, both kinds of time limit and a transfer larger than the sockets
 * hold. Where time is not the subject the patience is FOREVER_MS, so a slow machine cannot fail
 * them.
 */
#include "rpc/stream.h"

#include <gtest/gtest.h>
#include <sys/socket.h>

#include <thread>

namespace {

struct Stream : testing::Test
{
    Stream()
    {
        // Non-blocking, because CRpcStream does the waiting itself.
        int pair[2];
        EXPECT_EQ(socketpair(AF_UNIX, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0, pair), 0);
        socket = CSocket(pair[0]);
        other = CSocket(pair[1]);
    }
    void Send(std::string_view bytes) { CRpcStream(other, CRpcStream::FOREVER_MS).Write(bytes); }

    CSocket socket;
    CSocket other;
    std::string text;
};

TEST_F(Stream, GivesLinesAndBytesHoweverTheyCame)
{
    CRpcStream stream(socket, CRpcStream::FOREVER_MS);
    Send("one\r\n\nthree and");
    EXPECT_TRUE(stream.ReadLine(text));
    EXPECT_EQ(text, "one\r");
    EXPECT_TRUE(stream.ReadLine(text));
    EXPECT_EQ(text, "");
    // ReadBytes appends, which works here because the empty line has just cleared `text`. The
    // remaining " and" stays buffered and joins what is sent next.
    EXPECT_TRUE(stream.ReadBytes(text, 5));
    EXPECT_EQ(text, "three");
    Send(" more\n");
    EXPECT_TRUE(stream.ReadLine(text));
    EXPECT_EQ(text, " and more");
    Send("half");
    other = CSocket();
    EXPECT_FALSE(stream.ReadLine(text));
}

TEST_F(Stream, BoundsALine)
{
    CRpcStream stream(socket, CRpcStream::FOREVER_MS);
    const std::string longest(CRpcStream::MAX_LINE_SIZE, 'x');
    // The second line has 8,193 bytes, one too many.
    Send(longest + "\n" + longest + "x\n");
    EXPECT_TRUE(stream.ReadLine(text));
    EXPECT_EQ(text, longest);
    EXPECT_FALSE(stream.ReadLine(text));
}

TEST_F(Stream, GivesUpOnASilentPeer)
{
    CRpcStream impatient(socket, 10);
    Send("half a line");
    EXPECT_FALSE(impatient.ReadLine(text));
    // Takes the 11 bytes still buffered from the failed ReadLine, then waits in vain for the other
    // 89.
    EXPECT_FALSE(impatient.ReadBytes(text, 100));
    EXPECT_FALSE(impatient.Write(std::string(10'000'000, 'x'))) << "nobody reads it";
}

TEST_F(Stream, GivesUpOnAPeerThatDripsBeyondTheDeadline)
{
    CRpcStream stream(socket, CRpcStream::FOREVER_MS);
    stream.SetDeadline(50);
    // Each byte renews the patience, so only the deadline can end the read; at about one byte per
    // millisecond the line limit is far off.
    std::thread dripping([this] {
        while (SendToSocket(other, {reinterpret_cast<const unsigned char*>("x"), 1}) == 1)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
    });
    EXPECT_FALSE(stream.ReadLine(text));
    // Makes the next send fail, without which the thread would not end and the join would hang.
    ShutDownSocket(socket);
    dripping.join();
}

TEST_F(Stream, CarriesALargeReply)
{
    const std::string reply(5'000'000, 'x');
    // Needs its own thread: the sender blocks until somebody reads.
    std::thread sending([&] { Send(reply); });
    CRpcStream stream(socket, CRpcStream::FOREVER_MS);
    EXPECT_TRUE(stream.ReadBytes(text, reply.size()));
    EXPECT_EQ(text, reply);
    sending.join();
}

} // namespace
