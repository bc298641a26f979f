/*
 * Drives a payment server in a temporary folder of its own and checks which links and files it
 * takes, what it tells the user and how links reach a program that already runs. The fixture names
 * the application and sets the environment before it builds the server, because the place of the
 * socket follows from them. A server accepts links from outside after startLocalServer, but passes
 * them on after uiReady; tests that await a payment or a message call it first. Handle turns the
 * outcome of one text into a string, so that tables of cases can be compared.
 */
#include "chaindata/chain_params.h"
#include "foundation/files.h"
#include "foundation/ui_signals.h"
#include "qt/models/options_model.h"
#include "qt/requests/payment_request.h"
#include "qt/tools/payment_server.h"
#include "support/data_directory.h"
#include "support/qt_messages.h"
#include "support/wait_until.h"

#include <QDataStream>
#include <QDir>
#include <QFile>
#include <QFileOpenEvent>
#include <QLocalSocket>
#include <QSettings>
#include <QSignalSpy>
#include <QTest>
#include <QUrl>
#include <QtEndian>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <cstdlib>
#include <memory>
#include <optional>
#include <string>

namespace {

using testing::HasSubstr;

const QString kMainAddress = "EQSo6TRFKLFgaYDLJCNbs3ysfV5xcfcJsQ";
const QString kTestAddress = "2LjZo3YQNSfZZoDx79wvLVbAcpj8r4JJDRf"; // of both networks for tests

QString LinkTo(const QString& address)
{
    // The amount is in coins: 1.5 comes out of the server as 150000000 of the smallest unit.
    return "varnex:" + address + "?amount=1.5&label=shop";
}

// The server of a program, and the place where others look for it.
struct PaymentLinks : testing::Test
{
    // The order matters: the server gets a reference to the options, so they must exist first, and
    // the folder is in the environment before the server is built.
    PaymentLinks()
    {
        SelectNetworkParams(NET_REGTEST);
        QCoreApplication::setOrganizationName("Varnex");
        QCoreApplication::setApplicationName("Varnex-Qt-test");
        // The XDG rules demand mode 0700 of a runtime directory.
        QFile(Folder()).setPermissions(QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
        // The environment outlives the test, so the 1 at the end lets this fixture replace the
        // folder that the one before it had set.
        setenv("XDG_RUNTIME_DIR", qPrintable(Folder()), 1);
        options.emplace(false);
        server = std::make_unique<PaymentServer>(*options);
    }

    QString Folder() const { return QString::fromStdString(runtime.path().string()); }
    // What a crash leaves behind, or a running program has there.
    QStringList Sockets() const { return QDir(Folder()).entryList(QDir::System | QDir::Files); }

    // What the user sees: a payment filled in, or the title and text of a message.
    std::string Handle(const QString& s)
    {
        // The spies live for one call, so payments and messages of earlier texts do not count.
        const QSignalSpy payments(server.get(), &PaymentServer::receivedPaymentRequest);
        const QSignalSpy messages(server.get(), &PaymentServer::message);
        server->handleURIOrFile(s);
        // One text leads to a payment or to a message, not to both, and may lead to neither; then
        // the result is empty.
        EXPECT_LE(payments.size() + messages.size(), 1);
        if (!messages.isEmpty())
            return (messages[0][0].toString() + ": " + messages[0][1].toString()).toStdString();
        if (payments.isEmpty())
            return "";
        const auto recipient = payments[0][0].value<SendCoinsRecipient>();
        // For example "ADDRESS 150000000 shop". Without a label the string ends in a blank.
        return (recipient.address + ' ' + QString::number(recipient.amount) + ' ' + recipient.label).toStdString();
    }

    // Members go in reverse order: the server before the options it refers to, and both before the
    // folders.
    const CTestDataDirectory data;
    const CTemporaryDirectory runtime;
    std::optional<OptionsModel> options;
    std::unique_ptr<PaymentServer> server;
};

} // namespace

// Parsing links may change the network of the whole process. An address that the chosen network
// accepts leaves it alone: regtest stays with kTestAddress, which it shares with testnet, while
// the same address leads from main to testnet. In the last case nothing holds a valid address, so
// testnet stays.
TEST_F(PaymentLinks, SelectTheNetworkOfTheirAddress)
{
    const struct
    {
        NetworkId chosen;
        QStringList arguments;
        NetworkId selected;
    } cases[] = {
        {NET_MAIN, {LinkTo(kTestAddress)}, NET_TESTNET},
        {NET_TESTNET, {LinkTo(kMainAddress)}, NET_MAIN},
        {NET_REGTEST, {LinkTo(kMainAddress)}, NET_MAIN},
        {NET_REGTEST, {LinkTo(kTestAddress)}, NET_REGTEST},
        {NET_REGTEST, {"VARNEX://" + kTestAddress}, NET_REGTEST},
        {NET_TESTNET, {"varnex:?r=https://shop.example", "varnex:nobody", "-min"}, NET_TESTNET},
    };
    for (const auto& [chosen, arguments, selected] : cases) {
        // The case before may have left another network behind.
        SelectNetworkParams(chosen);
        PaymentServer::ipcParseCommandLine(arguments);
        EXPECT_EQ(Params().GetNetworkId(), selected) << qPrintable(arguments.join(' '));
    }
}

TEST_F(PaymentLinks, AndFilesAreFoundAmongTheArguments)
{
    payments::PaymentDetails details; // of the main network
    // The time is a required field of the details, so it must be set before they are serialized.
    details.set_time(1);
    payments::PaymentRequest request;
    request.set_serialized_payment_details(details.SerializeAsString());
    // The blank in the name must survive both the URL and the relative path.
    ASSERT_TRUE(WriteWholeFile(runtime / "re quest", request.SerializeAsString()));
    const QString file = Folder() + "/re quest";
    const CExpectedWarnings warnings;
    // The option is dropped, the link is kept as it was typed, and the URL and the relative path
    // both become the absolute path. The file that is gone is left out with a warning.
    EXPECT_EQ(PaymentServer::ipcParseCommandLine({"-min", "VARNEX:A", QUrl::fromLocalFile(file).toString(),
                                                  QDir::current().relativeFilePath(file), Folder() + "/gone"}),
              QStringList({"VARNEX:A", file, file}))
        << "another program has another folder";
    // The fixture chose regtest, so the main network can only come from the request in the file.
    EXPECT_EQ(Params().GetNetworkId(), NET_MAIN);
    EXPECT_THAT(warnings.Read(), HasSubstr("Payment request file does not exist"));
}

TEST_F(PaymentLinks, FillInAPaymentOrTellWhatIsWrong)
{
    // Before this call payments are held back, and the spies in Handle would see nothing.
    server->uiReady();
    const std::string strInvalidUrl = "URI handling: Payment request fetch URL is invalid: ";
    const CExpectedWarnings warnings;
    const struct
    {
        QString text;
        std::string seen;
    } cases[] = {
        {LinkTo(kTestAddress), kTestAddress.toStdString() + " 150000000 shop"},
        {"VarNex://" + kTestAddress, kTestAddress.toStdString() + " 0 "},
        {LinkTo(kMainAddress), "URI handling: Invalid payment address " + kMainAddress.toStdString()},
        {"varnex:" + kTestAddress + "?amount=a lot",
         "URI handling: URI cannot be parsed! This can be caused by an invalid VRX address or malformed URI "
         "parameters."},
        {"varnex:?r=ftp%3A%2F%2Fshop.example", strInvalidUrl + "ftp://shop.example"},
        {"varnex:?r=not a URL&amount=1", strInvalidUrl + "not a URL"},
        {"varnex:?r=http:///pay", strInvalidUrl + "http:///pay"},
        {kTestAddress, ""},
        {Folder() + "/gone", ""},
        {"", ""},
    };
    for (const auto& [text, seen] : cases)
        EXPECT_EQ(Handle(text), seen) << qPrintable(text);
}

// A pipe that nobody writes to would keep whoever opens it.
TEST_F(PaymentLinks, NeverWaitForAFile)
{
    server->uiReady();
    const QString pipe = Folder() + "/pipe";
    // Opening a pipe to read blocks until somebody opens it to write. A server that tried would
    // hang this test instead of failing it.
    ASSERT_EQ(mkfifo(qPrintable(pipe), 0600), 0);
    const CExpectedWarnings warnings;
    // The pipe is named in three ways: as a path, as a file URL and as the fetch URL of a link.
    // All must end in the same message, as must a file that is not there.
    for (const QString& text :
         QStringList{pipe, "file://" + pipe, "varnex:?r=file://" + pipe, "varnex:?r=file:///gone"})
        EXPECT_THAT(Handle(text), HasSubstr("Payment request file cannot be read!")) << qPrintable(text);
}

TEST_F(PaymentLinks, GoToTheProgramThatRuns)
{
    // The second link is so long that it may arrive in several pieces, which the server has to
    // join.
    const QStringList links{LinkTo(kTestAddress), "varnex:" + kTestAddress + "?label=" + QString(100'000, 'x')};
    EXPECT_FALSE(PaymentServer::ipcSendCommandLine(links)) << "nobody is there";
    ASSERT_TRUE(server->startLocalServer());
    EXPECT_FALSE(PaymentServer::ipcSendCommandLine({})) << "without a link, it is a start like any other";

    const QSignalSpy payments(server.get(), &PaymentServer::receivedPaymentRequest);
    EXPECT_TRUE(PaymentServer::ipcSendCommandLine(links));
    // Both ends live in this thread, so the server takes the links once the event loop turns.
    QTest::qWait(50);
    EXPECT_TRUE(payments.isEmpty()) << "there is no window yet";
    server->uiReady();
    QFileOpenEvent opened{QUrl(links[0])};
    // True means that the event is dealt with and goes no further.
    EXPECT_TRUE(server->eventFilter(qApp, &opened));
    // Two links were held until uiReady and come first, in their order; the third is from the
    // event.
    ASSERT_EQ(payments.size(), 3);
    EXPECT_EQ(payments[0][0].value<SendCoinsRecipient>().label, "shop");
    EXPECT_EQ(payments[1][0].value<SendCoinsRecipient>().label.size(), 100'000);

    // The server still listens, but the sender now looks for one of testnet.
    SelectNetworkParams(NET_TESTNET);
    EXPECT_FALSE(PaymentServer::ipcSendCommandLine(links)) << "it runs on another network";
}

TEST_F(PaymentLinks, StillArriveAfterASecondStartAndAfterACrash)
{
    ASSERT_TRUE(server->startLocalServer());
    server->uiReady();
    const QStringList sockets = Sockets();
    ASSERT_EQ(sockets.size(), 1);
    {
        // The second server starts and ends inside this block. Neither may take away the socket of
        // the first, or the link sent afterwards would get lost.
        PaymentServer second(*options);
        EXPECT_TRUE(second.startLocalServer());
    }
    const QSignalSpy payments(server.get(), &PaymentServer::receivedPaymentRequest);
    EXPECT_TRUE(PaymentServer::ipcSendCommandLine({LinkTo(kTestAddress)}));
    EXPECT_TRUE(WaitUntil([&] { return payments.size() == 1; }));

    server.reset();
    EXPECT_EQ(Sockets(), QStringList());
    // An ordinary file under the name of the socket plays the leftover of a crash. The next start
    // has to replace it.
    ASSERT_TRUE(WriteWholeFile(runtime / sockets[0].toStdString(), "")); // where nobody answers
    server = std::make_unique<PaymentServer>(*options);
    EXPECT_TRUE(server->startLocalServer());
    EXPECT_TRUE(PaymentServer::ipcSendCommandLine({LinkTo(kTestAddress)}));
}

TEST_F(PaymentLinks, AreNeverHandedToOthersOfTheMachine)
{
    // One of them has taken the folder that should be ours.
    for (const char* variable : {"XDG_RUNTIME_DIR", "TMPDIR"})
        setenv(variable, "/dev/null", 1);
    const CExpectedWarnings warnings;
    // Nothing can be created below /dev/null, so the server has to find another place, and the
    // sender must find the same one.
    EXPECT_TRUE(server->startLocalServer());
    EXPECT_TRUE(PaymentServer::ipcSendCommandLine({LinkTo(kTestAddress)}));
    // The fixture sets XDG_RUNTIME_DIR anew for the next test, but not this variable, so it is
    // removed here.
    unsetenv("TMPDIR");
    const QDir directory(QString::fromStdString(GetDataDirectory().string()));
    // Qt lists sockets among the system files; the filter for plain files would miss them.
    EXPECT_EQ(directory.entryList({"VarnexQt*"}, QDir::System).size(), 1);
}

// The window is never blocked by a sender that is slow, stops in the middle or wants to fill its memory.
TEST_F(PaymentLinks, AreGivenUpWhenTheSenderIsNoGood)
{
    ASSERT_TRUE(server->startLocalServer());
    server->uiReady();
    const QSignalSpy payments(server.get(), &PaymentServer::receivedPaymentRequest);
    // Writes raw bytes to the socket, so that a message can be cut at any place, which
    // ipcSendCommandLine does not allow. The server must have started, since the socket is looked
    // up by its file.
    const auto connectWith = [this](const QByteArray& bytes) {
        auto connection = std::make_unique<QLocalSocket>();
        connection->connectToServer(Folder() + '/' + Sockets().value(0));
        connection->write(bytes);
        return connection;
    };
    const auto isGivenUp = [](const std::unique_ptr<QLocalSocket>& connection, int nMilliseconds) {
        return QTest::qWaitFor([&] { return connection->state() == QLocalSocket::UnconnectedState; }, nMilliseconds);
    };
    QByteArray link;
    QDataStream stream(&link, QIODevice::WriteOnly);
    // QDataStream writes the length in bytes as four bytes, the highest first, and then two bytes
    // for each UTF-16 unit.
    stream << LinkTo(kTestAddress);

    // 20 bytes are the length and the first 8 characters; the rest never comes.
    const auto half = connectWith(link.left(20));
    // 15 * 65,536 + 66 * 256 + 66 = 1,000,002. The length alone is reason enough to hang up,
    // before any text arrives.
    EXPECT_TRUE(isGivenUp(connectWith(QByteArray("\x00\x0f\x42\x42", 4)), 4'000)) << "it announces 1,000,002 bytes";
    // Three bytes do not even complete the length, so the server has to wait for more before it
    // can read it.
    const auto slow = connectWith(link.left(3));
    QTest::qWait(10);
    slow->write(link.mid(3));
    EXPECT_TRUE(isGivenUp(slow, 4'000)) << "it has arrived";
    EXPECT_EQ(payments.size(), 1);
    // A sender that stalls gets some time, here more than 100 ms, but not more than a minute. What
    // it left unfinished makes no payment.
    EXPECT_FALSE(isGivenUp(half, 100));
    EXPECT_TRUE(isGivenUp(half, 60'000));
    EXPECT_EQ(payments.size(), 1);
}
