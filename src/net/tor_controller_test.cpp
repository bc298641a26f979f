/*
 * Checks the reading of replies on its own, and then the controller against a Tor that the tests
 * play themselves. The fixture listens on the loopback and points "-torcontrol" there; a test
 * starts the controller, accepts its connection, reads each command and writes the answer by hand.
 * The controller runs on its real thread, so effects without a command, such as log lines or local
 * addresses, are waited for by polling. The waits are limited, so a controller that hangs makes a
 * test fail instead of blocking it.
 */
#include "chaindata/chain_params.h"
#include "foundation/clock.h"
#include "foundation/encodings.h"
#include "foundation/files.h"
#include "foundation/options.h"
#include "hashing/hmac.h"
#include "net/settings.h"
#include "net/tor_controller.h"
#include "sockets/socket.h"
#include "support/data_directory.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

namespace {

// Sixteen base32 characters, as an onion address of an RSA1024 key has them. It has to parse, or
// the controller would not announce it.
const std::string kOnion = "eercgjbfeytsqkjk";

TEST(TorReplies, AreReadAsMappings)
{
    using Mapping = std::map<std::string, std::string>;
    // The octal case gives 'A' from 101, then an apostrophe (47 octal, 0x27) and a plain 7. The
    // expected literal is split there, since "\x277" would be read as one escape. The last three
    // cases lack the closing quote in different ways: none at all, a lone backslash at the end,
    // and a quote that is escaped.
    const std::pair<const char*, Mapping> cases[] = {
        {"", {}},
        {"KEY=\"a\\\"b\" X=1", {{"KEY", "a\"b"}, {"X", "1"}}},
        {"A=\"\\101\\477\\n\\\\\"",
         {{"A", "A\x27"
                "7\n\\"}}},
        {"A=x=y B=", {{"A", "x=y"}, {"B", ""}}},
        {"A=1 A=2", {{"A", "2"}}},
        {"A=1 word B=2", {{"A", "1"}}},
        {"A=1 word", {{"A", "1"}}},
        {"word", {}},
        {"A=1 B=\"open", {}},
        {"A=\"open\\", {}},
        {"A=\"open\\\"", {}},
    };
    for (const auto& [text, mapping] : cases)
        EXPECT_EQ(ParseReplyMapping(text), mapping) << text;
    EXPECT_EQ(SplitReplyLine("AUTH A=1 B"), std::pair(std::string("AUTH"), std::string("A=1 B")));
    EXPECT_EQ(SplitReplyLine("OK"), std::pair(std::string("OK"), std::string()));
    EXPECT_EQ(SplitReplyLine(" x"), std::pair(std::string(), std::string("x")));
}

// A control port of our own, on the loopback.
class TorService : public testing::Test
{
protected:
    TorService()
    {
        SelectNetworkParams(NET_REGTEST);
        // Port 0 lets the system choose a free one; LocalEndpoint then tells which it was.
        const CNetworkEndpoint endpoint("127.0.0.1", 0);
        listener = OpenSocket(endpoint);
        EXPECT_TRUE(BindSocket(listener, endpoint) && ListenOnSocket(listener));
        SetArg("-torcontrol", LocalEndpoint(listener).ToString());
    }
    ~TorService()
    {
        // The thread uses `local` and the options, so it has to end before the members go and
        // before argMap is cleared. Both calls do nothing when a test has already stopped the
        // controller.
        InterruptTorController();
        StopTorController();
        argMap.clear();
    }

    void Accept()
    {
        EXPECT_EQ(WaitForSocket(listener, POLLIN, 60'000), 1);
        CNetworkEndpoint peer;
        connection = AcceptConnection(listener, peer);
        EXPECT_TRUE(connection.IsOpen());
    }
    void Answer(const std::string& text)
    {
        SendToSocket(connection, {reinterpret_cast<const unsigned char*>(text.data()), text.size()});
    }
    // The next line that the controller sends; "" when it ends the connection.
    std::string Command()
    {
        std::string line;
        // Byte by byte, so that nothing of a following command is taken and lost.
        for (unsigned char c = 0; c != '\n';) {
            if (WaitForSocket(connection, POLLIN, 60'000) != 1 || ReceiveFromSocket(connection, {&c, 1}) != 1)
                return "";
            if (c != '\r' && c != '\n')
                line += static_cast<char>(c);
        }
        return line;
    }
    // The command after the controller has heard of these methods.
    std::string CommandAfterMethods(const std::string& methods)
    {
        StartTorController(local);
        Accept();
        EXPECT_EQ(Command(), "PROTOCOLINFO 1");
        // Three lines that go on and a last one with a blank behind the code make a single reply.
        // `methods` may also carry a COOKIEFILE behind the list, as the cookie test does.
        Answer("250-PROTOCOLINFO 1\r\n250-AUTH METHODS=" + methods + "\r\n250-VERSION Tor=\"0.4.7.16\"\r\n250 OK\r\n");
        return Command();
    }
    std::string AddOnionWith(const std::string& key)
    {
        const std::string port = std::to_string(GetConfiguredListenPort());
        return "ADD_ONION " + key + " Port=" + port + ",127.0.0.1:" + port;
    }
    void WaitForLog(const std::string& text)
    {
        // Reads the whole log again each millisecond, up to 60,000 times.
        std::string strLog;
        for (int i = 0; i < 60'000 && strLog.find(text) == strLog.npos; ++i) {
            SleepMillis(1);
            ReadWholeFile(GetDataDirectory() / "debug.log", strLog);
        }
        EXPECT_NE(strLog.find(text), strLog.npos);
    }
    void WaitUntilLocal(bool fLocal)
    {
        const CNetworkAddress address(kOnion + ".onion");
        for (int i = 0; i < 60'000 && local.IsLocal(address) != fLocal; ++i)
            SleepMillis(1);
        EXPECT_EQ(local.IsLocal(address), fLocal);
    }

    // Declared first, so it is destroyed last, after everything that may use the directory.
    CTestDataDirectory directory;
    CLocalAddresses local;
    CSocket listener;
    CSocket connection;
};

TEST_F(TorService, PublishesAServiceAndKeepsItsKey)
{
    EXPECT_EQ(CommandAfterMethods("NULL"), "AUTHENTICATE");
    Answer("250 OK\r\n");
    EXPECT_EQ(Command(), AddOnionWith("NEW:RSA1024"));
    // The 650 line comes while ADD_ONION waits for its reply. If it took that handler, the service
    // would never be announced.
    Answer("650 NOTICE nobody asked\r\n250-ServiceID=" + kOnion + "\r\n250-PrivateKey=RSA1024:secret\r\n250 OK\r\n");
    WaitUntilLocal(true);

    const auto path = GetDataDirectory() / "onion_private_key";
    std::string strKey;
    ASSERT_TRUE(ReadWholeFile(path, strKey));
    EXPECT_EQ(strKey, "RSA1024:secret");
    // The key is the identity of the service, so only the owner may read the file.
    EXPECT_EQ(boost::filesystem::status(path).permissions(),
              boost::filesystem::owner_read | boost::filesystem::owner_write);

    // Tor starts anew.
    connection = CSocket();
    // The lost connection withdraws the address. The listener is still open, so the next try,
    // about a second later, reaches Accept.
    WaitUntilLocal(false);
    Accept();
    EXPECT_EQ(Command(), "PROTOCOLINFO 1");
    Answer("250-AUTH METHODS=NULL\r\n250 OK\r\n");
    EXPECT_EQ(Command(), "AUTHENTICATE");
    Answer("250 OK\r\n");
    // The same controller asks with the key from the first reply, which keeps the onion address as
    // it was.
    EXPECT_EQ(Command(), AddOnionWith("RSA1024:secret"));
}

TEST_F(TorService, SendsNoKeyThatWouldBeACommand)
{
    // Sent as it stands, this would end ADD_ONION at the line break and add a second command. The
    // '\r' is below the blank, so IsKeyText refuses the whole text.
    ASSERT_TRUE(WriteWholeFile(GetDataDirectory() / "onion_private_key", "RSA1024:secret\r\nSIGNAL HALT"));
    EXPECT_EQ(CommandAfterMethods("NULL"), "AUTHENTICATE");
    Answer("250 OK\r\n");
    EXPECT_EQ(Command(), AddOnionWith("NEW:RSA1024"));
}

TEST_F(TorService, QuotesThePassword)
{
    SetArg("-torpassword", "a\"b\\c\r\nd");
    // The password wins although NULL is offered too. In the raw literal the line end is four
    // visible characters, so the command is still one line.
    EXPECT_EQ(CommandAfterMethods("NULL,HASHEDPASSWORD"), R"(AUTHENTICATE "a\"b\\c\r\nd")");
}

TEST_F(TorService, ProvesThatItCanReadTheCookie)
{
    const std::string strCookie(32, 'c');
    // The blank in the name would cut the path short if the quotes around COOKIEFILE were not
    // heeded.
    const auto path = directory.path() / "a cookie";
    ASSERT_TRUE(WriteWholeFile(path, strCookie));
    const std::string strCommand =
        CommandAfterMethods("COOKIE,SAFECOOKIE,HASHEDPASSWORD COOKIEFILE=\"" + path.string() + "\"");
    const std::string strPrefix = "AUTHCHALLENGE SAFECOOKIE ";
    ASSERT_TRUE(strCommand.starts_with(strPrefix));

    const std::vector<unsigned char> clientNonce = ParseHexBytes(strCommand.substr(strPrefix.size()));
    const std::vector<unsigned char> serverNonce(32, 9);
    // Computes the proofs as Tor would, with the key texts written out at the calls, so a changed
    // constant in the controller makes the test fail.
    const auto code = [&](const std::string& key) {
        std::vector<unsigned char> out(32);
        CHmacSha256Hasher(reinterpret_cast<const unsigned char*>(key.data()), key.size())
            .Write(reinterpret_cast<const unsigned char*>(strCookie.data()), strCookie.size())
            .Write(clientNonce)
            .Write(serverNonce)
            .Finish(out.data());
        return HexEncode(out);
    };
    Answer("250 AUTHCHALLENGE SERVERHASH=" + code("Tor safe cookie authentication server-to-controller hash") +
           " SERVERNONCE=" + HexEncode(serverNonce) + "\r\n");
    // This command comes only after the controller has accepted the server's hash, so it checks
    // both directions.
    EXPECT_EQ(Command(), "AUTHENTICATE " + code("Tor safe cookie authentication controller-to-server hash"));
}

TEST_F(TorService, WaitsForNobodyWhoWritesTheCookie)
{
    const auto path = directory.path() / "pipe";
    // A pipe that nobody writes to: opening it in the ordinary way would wait, while the
    // controller must read nothing and give up.
    ASSERT_EQ(mkfifo(path.c_str(), 0600), 0);
    // Not through CommandAfterMethods, which would wait for a command that does not come here.
    StartTorController(local);
    Accept();
    EXPECT_EQ(Command(), "PROTOCOLINFO 1");
    Answer("250-AUTH METHODS=SAFECOOKIE COOKIEFILE=\"" + path.string() + "\"\r\n250 OK\r\n");
    WaitForLog("is not exactly 32 bytes");
    const FileHandle writer(OpenFile(path, "r+")); // so that the test ends when it does wait
}

TEST_F(TorService, EndsAConnectionThatSendsNoLinesAndTriesAgain)
{
    StartTorController(local);
    Accept();
    EXPECT_EQ(Command(), "PROTOCOLINFO 1");
    // No line end, so the eleventh piece takes the input over the limit of 100,000 bytes.
    const std::vector<unsigned char> junk(10'000, 'x');
    ssize_t nSent = 0;
    for (int i = 0; i < 100'000 && nSent >= 0; ++i) {
        WaitForSocket(connection, POLLOUT, 1000);
        nSent = SendToSocket(connection, junk);
        // A full send buffer is no end. Only a lasting error, after the controller has closed its
        // side, leaves the loop with a negative value.
        if (nSent < 0 && IsTemporaryError(errno))
            nSent = 0;
    }
    EXPECT_LT(nSent, 0);
    // Closing for too much input must set the timer just as a connection that Tor ends.
    Accept();
    EXPECT_EQ(Command(), "PROTOCOLINFO 1");
}

TEST_F(TorService, TriesAgainWhenATryFailsAtOnce)
{
    SetArg("-torcontrol", "255.255.255.255:1"); // to everybody: the system refuses it
    StartTorController(local);
    // Only the timer writes this text, so it shows that the try in the constructor failed, set the
    // timer, and that the timer ran.
    WaitForLog("Re-initiating connection");
}

TEST_F(TorService, StopsAtOnceWhateverItDoes)
{
    // The interrupt may come before the loop runs, or even before the controller exists; each
    // round must end all the same.
    for (int i = 0; i < 20; ++i) {
        StartTorController(local);
        InterruptTorController();
        StopTorController();
    }
    SetArg("-torcontrol", "no address");
    // No socket comes of this address, so only the timer keeps the loop waiting when the
    // destructor of the fixture ends it.
    StartTorController(local);
}

} // namespace
