/*
 * Plays the proxy's side of a SOCKS5 handshake from prepared bytes, and checks what the client
 * sends, whether it ends up connected and what it leaves unread. ConnectWith writes all answers
 * into one end of a socket pair before the client runs on the other, so that no second thread is
 * needed; only the interruption test leaves the client waiting. The answers need the s suffix,
 * since a plain literal would end at its first zero byte.
 */
#include "sockets/socket_pair_for_tests.h"
#include "sockets/socks5.h"

#include <boost/thread/thread.hpp>

namespace {

using namespace std::string_literals;

const CProxyCredentials kCredentials{"user", "pass"};

const std::string kNoAuthentication = "\5\0"s;
// Version 5, reply 0 for success, a reserved zero, then address type 1 with its four bytes and a
// port of two.
const std::string kConnected = "\5\0\0\1\1\2\3\4\0\1"s;

struct Outcome
{
    bool fConnected;
    std::string strSent;
    std::string strLeft; // of what the proxy said
};

// Connects through a proxy that says this, and ends the connection then.
Outcome ConnectWith(const std::string& strAnswers, const CProxyCredentials* pCredentials = nullptr,
                    const std::string& strHost = "host")
{
    CSocketPair pair;
    SendText(pair.far, strAnswers);
    // Closes only the sending half: a client that wants more than was prepared meets the end of
    // the stream at once instead of waiting, and what it sent can still be read below.
    shutdown(pair.far.Descriptor(), SHUT_WR);
    Outcome outcome;
    // 258 is 0x0102, so the port must go out as the bytes 1 and 2, and a swapped order would show.
    outcome.fConnected = Socks5Connect(strHost, 258, pCredentials, pair.near);
    EXPECT_EQ(pair.near.IsOpen(), outcome.fConnected);
    outcome.strSent = ReceiveText(pair.far);
    if (outcome.fConnected)
        outcome.strLeft = ReceiveText(pair.near);
    return outcome;
}

TEST(Socks5, AsksForTheHostByName)
{
    const Outcome outcome = ConnectWith(kNoAuthentication + kConnected + "hello");
    EXPECT_TRUE(outcome.fConnected);
    EXPECT_EQ(outcome.strSent, "\5\1\0"s + "\5\1\0\3\4host\1\2"s);
    EXPECT_EQ(outcome.strLeft, "hello") << "what follows is the host's";
}

TEST(Socks5, ShowsItsCredentialsOnlyWhenAsked)
{
    const std::string strRequest = "\5\1\0\3\4host\1\2"s;
    EXPECT_EQ(ConnectWith(kNoAuthentication + kConnected, &kCredentials).strSent, "\5\2\0\2"s + strRequest);
    // The proxy picks method 2, the password, and 1 0 then accepts it. A last byte other than 0
    // refuses, as further below.
    const Outcome outcome = ConnectWith("\5\2\1\0"s + kConnected, &kCredentials);
    EXPECT_TRUE(outcome.fConnected);
    EXPECT_EQ(outcome.strSent, "\5\2\0\2"s + "\1\4user\4pass"s + strRequest);
    EXPECT_FALSE(ConnectWith("\5\2\1\1"s + kConnected, &kCredentials).fConnected);
    EXPECT_FALSE(ConnectWith("\5\2\1\0"s + kConnected).fConnected) << "there are none";
}

TEST(Socks5, SkipsAddressesOfAnyKind)
{
    // Type 3 carries its length in one byte. 200 and 255 are negative when read as a signed char,
    // and 0 leaves only the port to skip.
    for (const std::string& address : {"\1"s + std::string(4, 'x'), "\4"s + std::string(16, 'x'), "\3\0"s,
                                       "\3\xc8"s + std::string(200, 'x'), "\3\xff"s + std::string(255, 'x')}) {
        const Outcome outcome = ConnectWith(kNoAuthentication + "\5\0\0"s + address + "\0\1hello"s);
        EXPECT_TRUE(outcome.fConnected) << address.size();
        EXPECT_EQ(outcome.strLeft, "hello") << address.size();
    }
}

TEST(Socks5, GivesUpOnAnythingElse)
{
    const std::string strWhole = kNoAuthentication + kConnected;
    // The whole is 12 bytes long, so it is cut after 0 to 11 of them.
    for (size_t n = 0; n < strWhole.size(); ++n)
        EXPECT_FALSE(ConnectWith(strWhole.substr(0, n)).fConnected) << "cut off after " << n;
    // In turn: a wrong version in the choice of method, no acceptable method, a wrong version in
    // the reply, a reserved byte that is not zero, and an unknown address type.
    for (const std::string& answers :
         {"\4\0"s + kConnected, "\5\xff"s + kConnected, kNoAuthentication + "\4\0\0\1"s,
          kNoAuthentication + "\5\0\1\1\1\2\3\4\0\1"s, kNoAuthentication + "\5\0\0\2xxxxxx"s})
        EXPECT_FALSE(ConnectWith(answers).fConnected);
    for (int nReply = 1; nReply < 256; ++nReply)
        EXPECT_FALSE(
            ConnectWith(kNoAuthentication + "\5"s + static_cast<char>(nReply) + "\0\1\1\2\3\4\0\1"s).fConnected);
}

TEST(Socks5, SendsNothingForANameThatIsTooLong)
{
    // The request has one byte for the length of the name, so 255 is the longest that fits.
    EXPECT_TRUE(ConnectWith(kNoAuthentication + kConnected, nullptr, std::string(255, 'x')).fConnected);
    EXPECT_EQ(ConnectWith(kNoAuthentication + kConnected, nullptr, std::string(256, 'x')).strSent, "");
}

TEST(Socks5, StopsWaitingWhenTheThreadIsAskedToStop)
{
    CSocketPair pair;
    boost::thread waiting([&] { Socks5Connect("host", 1, nullptr, pair.near); });
    // Boost keeps the request until the thread reaches an interruption point, so it does not
    // matter whether the client is waiting already.
    waiting.interrupt();
    waiting.join();
}

} // namespace
