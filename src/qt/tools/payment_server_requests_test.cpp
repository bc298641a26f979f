/*
 * Runs a PaymentServer against a small web server on the local host and against files, and
 * compares what it emits. The fixture calls uiReady, as links would otherwise only be saved. Each
 * test sets web.answer or writes a file, passes the link or name to Open, and checks the text that
 * Open makes of the one signal it expects. Sizes are tried exactly at the limit and one byte above
 * it.
 */
#include "chaindata/chain_params.h"
#include "foundation/files.h"
#include "qt/models/options_model.h"
#include "qt/tools/payment_server.h"
#include "support/data_directory.h"
#include "support/qt_messages.h"
#include "support/wait_until.h"

#include <QSignalSpy>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTest>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <paymentrequest.pb.h>

namespace {

using testing::HasSubstr;
using testing::MatchesRegex;

// The limit itself lies in an unnamed namespace of another source file, so a change there has to
// be repeated here.
constexpr int kMostBytes = 50'000;

// Answers whatever it is asked, and then keeps the connection open.
class CWebServer : public QTcpServer
{
public:
    CWebServer()
    {
        // No port is given, so the system picks a free one, which Link() then reads from
        // serverPort().
        listen(QHostAddress::LocalHost);
        connect(this, &QTcpServer::newConnection, [this] {
            QTcpSocket* const socket = nextPendingConnection();
            connect(socket, &QTcpSocket::readyRead, [this, socket] {
                asked += socket->readAll();
                socket->write(answer);
            });
            // More whenever the other side has room for it.
            connect(socket, &QTcpSocket::bytesWritten, [this, socket] {
                // Writing only into an empty buffer ties nSent to what the client takes, and keeps
                // this side from filling its own memory.
                if (fEndless && socket->bytesToWrite() == 0) {
                    socket->write(QByteArray(10'000, 'x'));
                    nSent += 10'000;
                }
            });
        });
    }
    // After one decoding "%252F" is "%2F", which has to stay part of the name and not become a
    // slash.
    QString Link() const { return "varnex:?r=http://127.0.0.1:" + QString::number(serverPort()) + "/a%252Fb"; }

    QByteArray asked, answer = "HTTP/1.1 200 OK\r\n";
    bool fEndless = false;
    int nSent = 0;
};

// A request that nobody has signed, of this many bytes.
QByteArray RequestOfSize(int nBytes)
{
    payments::PaymentDetails details;
    details.set_network("regtest");
    details.set_time(1);
    payments::PaymentRequest request;
    // The length fields around the memo vary in size, so it grows until the total fits, from
    // 49,900 characters for 50,000 bytes. The rest of the request has to fit into 100 bytes, or
    // the loop would start too high and not end; nBytes must be at least 100.
    for (int nMemo = nBytes - 100;; ++nMemo) {
        details.set_memo(std::string(static_cast<size_t>(nMemo), 'x'));
        request.set_serialized_payment_details(details.SerializeAsString());
        if (static_cast<int>(request.ByteSizeLong()) == nBytes)
            return QByteArray::fromStdString(request.SerializeAsString());
    }
}

struct PaymentRequests : testing::Test
{
    PaymentRequests()
    {
        // The same network that RequestOfSize writes into its requests.
        SelectNetworkParams(NET_REGTEST);
        server.uiReady();
    }
    // What the user sees: the memo of a request, or what went wrong.
    std::string Open(const QString& link)
    {
        // The spies have to exist before the call, since a file is handled, and its signal
        // emitted, within handleURIOrFile.
        const QSignalSpy payments(&server, &PaymentServer::receivedPaymentRequest);
        const QSignalSpy messages(&server, &PaymentServer::message);
        server.handleURIOrFile(link);
        EXPECT_TRUE(WaitUntil([&] { return payments.size() + messages.size() > 0; }));
        // Leaves time for a second signal, such as an error that follows an aborted download,
        // before they are counted.
        QTest::qWait(20);
        EXPECT_EQ(payments.size() + messages.size(), 1) << "one thing to read is enough";
        return messages.isEmpty() ? payments[0][0].value<SendCoinsRecipient>().message.toStdString()
                                  : (messages[0][0].toString() + ": " + messages[0][1].toString()).toStdString();
    }

    const CTestDataDirectory data;
    const CExpectedWarnings warnings;
    const OptionsModel options{false};
    // Members are built in this order and destroyed in reverse: the server keeps a reference to
    // the options, so they have to be declared first.
    PaymentServer server{options};
    CWebServer web;
};

TEST_F(PaymentRequests, AreDownloadedUpToALimit)
{
    const QByteArray request = RequestOfSize(kMostBytes);
    web.answer += "Content-Length: 50000\r\n\r\n" + request;
    // The long memo comes back shortened, ending in three dots.
    EXPECT_THAT(Open(web.Link()), MatchesRegex("x+\\.\\.\\."));
    EXPECT_THAT(web.asked.toStdString(), HasSubstr("Accept-Encoding: identity\r\n"));
    EXPECT_THAT(web.asked.toStdString(), HasSubstr("Accept: application/varnex-paymentrequest\r\n"));

    web.answer = "HTTP/1.1 200 OK\r\nContent-Length: 50001\r\n\r\n";
    EXPECT_THAT(
        Open(web.Link()),
        MatchesRegex("Payment request DoS protection: Payment request http://127.0.0.1:[0-9]+/a%2Fb is too large "
                     "\\(50001 bytes, allowed 50000 bytes\\)."))
        << "there is no need to wait for them";
    // No length is announced now, so only the bytes that arrive can stop the download, and the
    // status 500 must not hide that.
    web.fEndless = true;
    web.answer = "HTTP/1.1 500 Sorry\r\n\r\n";
    EXPECT_THAT(Open(web.Link()), HasSubstr("is too large"));
    // A client that went on reading would pass any number in time. The bound is generous, as the
    // sockets have buffers of their own.
    EXPECT_LT(web.nSent, 20'000'000);
}

TEST_F(PaymentRequests, TellWhenAServerSendsSomethingElse)
{
    web.answer += "Content-Length: 6\r\n\r\n<html>";
    EXPECT_EQ(Open(web.Link()), "Payment request error: Payment request cannot be parsed!");
    web.answer = "HTTP/1.1 404 Gone\r\nContent-Length: 0\r\n\r\n";
    EXPECT_THAT(Open(web.Link()), HasSubstr("Payment request error: Error communicating with http://127.0.0.1:"));
    // Now nobody listens, and the failed connection has to be told like a bad status.
    web.close();
    EXPECT_THAT(Open(web.Link()), HasSubstr("Payment request error: Error communicating with http://127.0.0.1:"));
}

TEST_F(PaymentRequests, AreReadFromFilesUpToTheSameLimit)
{
    // The "%3" would be replaced if the message were filled in step by step, and the line break
    // has to be logged as an escape, not as a new line.
    const std::string strFile = (data / "request%3\nfake").string();
    ASSERT_TRUE(WriteWholeFile(strFile, RequestOfSize(kMostBytes).toStdString()));
    EXPECT_THAT(Open(QString::fromStdString(strFile)), MatchesRegex("x+\\.\\.\\."));
    ASSERT_TRUE(WriteWholeFile(strFile, RequestOfSize(kMostBytes + 1).toStdString()));
    // The user reads a general message; the sizes are found in the log.
    EXPECT_THAT(Open(QString::fromStdString(strFile)), HasSubstr("Payment request file cannot be read!"));
    EXPECT_THAT(warnings.Read(), HasSubstr("request%3\\nfake is too large (50001 bytes, allowed 50000 bytes)."));
}

} // namespace
