/*
 * Works the console window with keys and clicks and reads what a user would see. The fixture adds
 * small commands to the table, starts the RPC thread and ends the warm-up, and then opens the
 * window on the models of its base class. Answers come some time after the key, so the tests wait
 * for a text instead of expecting it at once. At the end the threads stop before the window lets
 * go of its model.
 */
#include "qt/kit/look.h"
#include "qt/models/client_model.h"
#include "qt/models/models_for_tests.h"
#include "qt/models/peer_table_model.h"
#include "qt/tools/console_output.h"
#include "qt/tools/rpc_console.h"
#include "qt/tools/traffic_graph_widget.h"
#include "rpc/command_table.h"
#include "rpc/json_rpc.h"
#include "rpc/server.h"
#include "rpc/warmup.h"
#include "support/modal_windows.h"
#include "support/wait_until.h"
#include "support/window_faults.h"

#include <QCompleter>
#include <QElapsedTimer>
#include <QImage>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QSignalSpy>
#include <QSlider>
#include <QTableView>
#include <QTest>
#include <QTranslator>
#include <gtest/gtest.h>

#include <memory>

namespace {

// Gives back its arguments as a list, which shows how the console split the line, or null if there
// were none.
UniValue echo(const UniValue& params, bool)
{
    return params.empty() ? UniValue() : params;
}

// A line has 47 characters, so the loop ends after 21,277 of them, at 1,000,019. The word at the
// end tells whether the whole reply has arrived.
UniValue letters(const UniValue&, bool)
{
    std::string text;
    while (text.size() < 1'000'000)
        text += "A line of <b>letters</b>, as long as many are.\n";
    return text + "end";
}

// As commands with long lists do it.
UniValue written(const UniValue&, bool)
{
    return WrittenJson(R"({"list":[1,2]})");
}

constexpr unsigned kFree = RPC_OK_SAFE_MODE | RPC_THREAD_SAFE;
// Two of these have names that the console treats with care, but they merely echo, so a test can
// see whether they ran and with what.
constexpr CRPCCommandEntry kCommands[] = {
    {"test", "dumpprivkey", echo, kFree}, {"test", "echo", echo, kFree},       {"test", "importprivkey", echo, kFree},
    {"test", "letters", letters, kFree},  {"test", "written", written, kFree},
};

struct Console : testing::Test, CTestModels
{
    Console()
    {
        LoadLook();
        rpcCommandTable.Add(kCommands);
        StartRpcTimerThread();
        // The warm-up belongs to the process, and an earlier test may have ended it already.
        if (GetRpcWarmupState())
            EndRpcWarmup();
        client = std::make_unique<ClientModel>(*node, options.get());
        window = std::make_unique<RPCConsole>(nullptr);
        window->setClientModel(client.get());
        window->showConsole();
        // Keys go where the focus is, so the window must be active before the first one.
        EXPECT_TRUE(QTest::qWaitForWindowActive(window.get()));
    }
    ~Console() override
    {
        StopRPCThreads();
        window->setClientModel(nullptr);
    }

    // Without a name, the first child of that type is taken. The child must exist, since the
    // pointer is not checked.
    template<typename Widget>
    Widget& Find(const QString& name = {}) const
    {
        return *window->findChild<Widget*>(name);
    }
    QLineEdit& Line() const { return Find<QLineEdit>("lineEdit"); }
    ConsoleOutput& Output() const { return Find<ConsoleOutput>(); }
    // By the focus, as people do.
    void Press(int nKey, Qt::KeyboardModifiers modifiers = {}) const
    {
        // The key enters through the window, and Qt hands it to the widget with the focus. So it
        // passes the event filter as a real one would.
        QTest::keyClick(window->windowHandle(), Qt::Key(nKey), modifiers);
        // The filter may have posted the key to another widget, where it arrives only now.
        QCoreApplication::processEvents();
    }
    void Enter(const QString& command) const
    {
        // Text that is set, not typed, opens no completions, so Return reaches the line itself.
        Line().setText(command);
        Press(Qt::Key_Return);
    }
    bool WaitForText(const QString& text) const
    {
        return WaitUntil([&] { return Output().toPlainText().contains(text); });
    }

    // The window is declared after the model it uses, and is therefore destroyed before it.
    std::unique_ptr<ClientModel> client;
    std::unique_ptr<RPCConsole> window;
};

} // namespace

TEST_F(Console, AnswersAsClientsAreAnswered)
{
    // The command returns compact JSON, but the console shows it indented.
    Enter("written");
    EXPECT_TRUE(WaitForText("{\n  \"list\": [\n    1,\n    2\n  ]\n}"));
    // The quotes make one argument of two words, and the tags are shown, not obeyed.
    Enter("echo \"<b>two words</b>\"");
    EXPECT_TRUE(WaitForText("[\n  \"<b>two words</b>\"\n]"));
    // The last word appears only if nothing of the long line was cut off.
    Enter("echo " + QString(200'000, 'a') + " whole");
    EXPECT_TRUE(WaitForText("\"whole\"")) << "a large transaction, say";
    Enter("nothing");
    EXPECT_TRUE(WaitForText("Method not found (code -32601)"));
    Enter("getblockhash x");
    EXPECT_TRUE(WaitForText("Error: Error parsing JSON:x"));
    // The quote is not closed, so the line cannot be split and no command runs.
    Enter("echo 'x");
    EXPECT_TRUE(WaitForText("Parse error: unbalanced ' or \""));

    // This reply has no text of its own to wait for, so the growth of the output is counted.
    const int nBlocks = Output().document()->blockCount();
    Enter("echo");
    EXPECT_TRUE(WaitUntil([&] { return Output().document()->blockCount() > nBlocks + 5; })) << "null answers, too";
    Press(Qt::Key_L, Qt::ControlModifier);
    EXPECT_TRUE(WaitUntil([&] { return !Output().toPlainText().contains("echo"); }));
    // Clearing brings back the greeting, with its tags turned into format.
    EXPECT_TRUE(Output().toPlainText().contains("Type help for"));
}

TEST_F(Console, KeepsSecretsToItself)
{
    // The first time there is a warning instead of an answer; the same line again runs the
    // command.
    Enter("dumpprivkey ADDRESS");
    EXPECT_TRUE(WaitForText("Hackers/Scammers"));
    EXPECT_FALSE(Output().toPlainText().contains("\"ADDRESS\""));
    Enter("dumpprivkey ADDRESS");
    EXPECT_TRUE(WaitForText("\"ADDRESS\""));

    Enter("encryptwallet SECRET");
    EXPECT_TRUE(WaitForText("you will need\na new backup")) << "the program ends before its answer can be read";
    EXPECT_FALSE(Output().toPlainText().contains("SECRET"));

    Enter("importprivkey SECRET");
    EXPECT_TRUE(WaitForText("importprivkey (...)"));
    EXPECT_TRUE(WaitForText("\"SECRET\"")) << "it ran";
    // The parser's complaint would quote the text it could not read, so this message has to be
    // checked for secrets, too.
    Enter("signrawtransaction 00 [] [\"HIDDEN\"]"); // without the outer quotes, this is no JSON
    EXPECT_TRUE(WaitForText("Error: Error parsing JSON"));
    EXPECT_FALSE(Output().toPlainText().contains("HIDDEN"));
    // Of all these lines, just the one without a secret was kept, and once, though it was entered
    // twice.
    Press(Qt::Key_Up);
    EXPECT_EQ(Line().text(), "dumpprivkey ADDRESS");
    Press(Qt::Key_Down);
    // Undo must not bring back a line that was entered before.
    Press(Qt::Key_Z, Qt::ControlModifier);
    EXPECT_EQ(Line().text(), "");
}

TEST_F(Console, KnowsTheLastCommands)
{
    // These are 51 commands, and the history holds 50, so "echo 0" is gone.
    for (int i = 0; i <= 50; ++i)
        Enter(QString("echo %1").arg(i));
    // It is in the list already and moves to the end, so nothing else is pushed out and "echo 50"
    // comes right before it.
    Enter("echo 7");
    Press(Qt::Key_Up);
    EXPECT_EQ(Line().text(), "echo 7");
    Press(Qt::Key_Up);
    EXPECT_EQ(Line().text(), "echo 50");
    // More presses than there are commands: the cursor has to stop at the oldest.
    for (int i = 0; i < 60; ++i)
        Press(Qt::Key_Up);
    EXPECT_EQ(Line().text(), "echo 1") << "the 51st command pushed out the first";
    for (int i = 0; i < 60; ++i)
        Press(Qt::Key_Down);
    EXPECT_EQ(Line().text(), "");
}

TEST_F(Console, TakesWhatIsTypedElsewhere)
{
    Output().setFocus();
    // Copying is meant for the output and must not move the focus.
    Press(Qt::Key_C, Qt::ControlModifier);
    EXPECT_TRUE(Output().hasFocus());
    // The first letter moves the focus and is passed on, the others reach the line directly. None
    // may get lost or change places.
    for (const int nKey : {Qt::Key_E, Qt::Key_C, Qt::Key_H})
        Press(nKey);
    EXPECT_TRUE(Line().hasFocus());
    EXPECT_EQ(Line().text(), "ech");

    // The names of commands are offered.
    QWidget* const popup = Line().completer()->popup();
    ASSERT_TRUE(popup->isVisible());
    // In the open list Down chooses a name instead of browsing the history.
    QTest::keyClick(popup, Qt::Key_Down);
    EXPECT_EQ(Line().text(), "echo");
    QTest::keyClick(popup, Qt::Key_Return);
    QCoreApplication::processEvents();
    EXPECT_FALSE(popup->isVisible());
    // An empty line shows that the same Return also ran the command; the history confirms it
    // below.
    EXPECT_EQ(Line().text(), "");
    Press(Qt::Key_Up);
    EXPECT_EQ(Line().text(), "echo");
    Press(Qt::Key_Escape);
    EXPECT_FALSE(window->isVisible());
}

TEST_F(Console, GoesOnWhileALongReplyComes)
{
    Enter("letters");
    EXPECT_TRUE(WaitForText("A line of <b>letters</b>"));
    // The reply is added in portions: its start can be read while its end is still to come.
    EXPECT_FALSE(Output().toPlainText().contains("\nend"));
    Enter("echo next");
    EXPECT_TRUE(WaitForText("\"next\""));
    const QString text = Output().toPlainText();
    // A command that is entered meanwhile waits its turn and does not appear in the middle of the
    // reply.
    EXPECT_LT(text.indexOf("\nend"), text.indexOf("echo next"));
    // 1,000,000 / 47 is 21,276, and one more line passes the limit. Any other number means lines
    // lost or doubled.
    EXPECT_EQ(text.count("as long as many are.\n"), 1'000'000 / 47 + 1);
}

TEST_F(Console, FollowsAPeerUntilItGoes)
{
    window->showPeers();
    const CNodeHandle first = network.AddPeer(CSocket(), {.strConnectName = "<i>.example", .fIncoming = true});
    network.AddPeer(CSocket(), {.strConnectName = "b.example"});
    // Called by hand, so that the rows are there without waiting for the timer.
    client->getPeerTableModel()->refresh();
    auto& table = Find<QTableView>("peerWidget");
    const auto& heading = Find<QLabel>("peerHeading");
    const auto detail = [this](const char* name) { return Find<QLabel>(name).text().toStdString(); };
    // The heading while no peer is chosen, to be compared once the peer has gone.
    const QString nobody = heading.text();
    table.selectRow(client->getPeerTableModel()->getRowByNodeId(first->nPeerId));
    EXPECT_EQ(heading.text(), "&lt;i&gt;.example");
    EXPECT_EQ(detail("peerDirection"), "Inbound");
    EXPECT_EQ(detail("peerLastSend"), "never");
    EXPECT_EQ(detail("peerBanScore"), "Fetching...");

    // With two peers, one of the two orders must move the chosen row, and the details have to
    // follow it.
    table.sortByColumn(PeerTableModel::AddressColumn, Qt::AscendingOrder);
    table.sortByColumn(PeerTableModel::AddressColumn, Qt::DescendingOrder);
    // 45,600 microseconds are 45.6 ms, shown without the fraction.
    first->nPingRoundTripMicros = 45'600;
    EXPECT_TRUE(WaitUntil([&] { return detail("peerPingTime") == "45 ms"; })) << "the table looks again";
    EXPECT_EQ(table.selectionModel()->selectedRows().size(), 1);
    network.Stop(); // ends all connections
    EXPECT_TRUE(WaitUntil([&] { return heading.text() == nobody; }));
    EXPECT_FALSE(table.selectionModel()->hasSelection());
}

TEST_F(Console, DrawsTheTraffic)
{
    window->showNetwork();
    auto& graph = Find<TrafficGraphWidget>();
    EXPECT_EQ(Find<QLabel>("lblGraphRange").text(), "30 m");
    // One step of the slider is 5 minutes; it started at 6, hence "30 m" above.
    Find<QSlider>("sldGraphRange").setValue(1);
    EXPECT_EQ(graph.getGraphRangeMins(), 5);
    network.RecordBytesReceived(3'000'000);
    network.RecordBytesSent(1'000'000);
    // The first call takes in the bytes from above, the second finds nothing new and adds a zero
    // after it.
    graph.updateRates();
    graph.updateRates();
    // Looks at a point near the right edge, where the latest value is drawn, at the given height
    // above the lower margin.
    const auto colorAt = [&graph](int nFromBottom) {
        const QImage picture = graph.grab().toImage();
        return picture.pixelColor(picture.width() - 11, picture.height() - 10 - nFromBottom);
    };
    EXPECT_EQ(colorAt(50), QColor(Qt::black)) << "nothing came after the first";
    Find<QPushButton>("btnClearTrafficGraph").click();
    EXPECT_EQ(colorAt(0), QColor(Qt::black));
    // The graph must forget the model before it is destroyed, and a later update has to cope with
    // having none.
    window->setClientModel(nullptr);
    client.reset();
    graph.updateRates(); // the timer may still run
}

TEST_F(Console, StartsTheProgramAnewToMendTheWallet)
{
    window->showRepair();
    const QSignalSpy restarts(window.get(), &RPCConsole::handleRestart);
    // This repair does not ask, so the signal comes with the click.
    Find<QPushButton>("btn_zapwallettxes2").click();
    const auto resync = [this] { Find<QPushButton>("btn_resync").click(); };
    EXPECT_EQ(AnswerBoxes(QMessageBox::Cancel, resync).size(), 1);
    // Cancel has added nothing: the one signal is still that of the first button.
    EXPECT_EQ(restarts.size(), 1);
    AnswerBoxes(QMessageBox::Yes, resync);
    ASSERT_EQ(restarts.size(), 2);
    EXPECT_EQ(restarts.at(0).at(0), "-zapwallettxes=2");
    EXPECT_EQ(restarts.at(1).at(0), "-resync");
}

TEST_F(Console, CanBeReadInAllLanguages)
{
    for (const QString& language : QDir(":/translations").entryList()) {
        QTranslator translator;
        EXPECT_TRUE(translator.load(language, ":/translations"));
        // Before the window is made, since its texts are translated while it is built.
        QCoreApplication::installTranslator(&translator);
        RPCConsole console(nullptr);
        console.setClientModel(client.get());
        for (void (RPCConsole::*show)() : {&RPCConsole::showInfo, &RPCConsole::showConsole, &RPCConsole::showNetwork,
                                           &RPCConsole::showPeers, &RPCConsole::showRepair}) {
            (console.*show)();
            // The layout has to settle before sizes and cut texts can be judged.
            QCoreApplication::processEvents();
            EXPECT_EQ(FindFaults(console).join('\n').toStdString(), "") << language.toStdString();
        }
        // The model is shared by all rounds and outlives this window.
        console.setClientModel(nullptr);
    }
}

// The pairs stand on both sides of each border. The last one goes beyond 32 bits, hence the ULL,
// and shows that no unit follows GB.
TEST(TrafficBytes, AreRoundedDown)
{
    const struct
    {
        quint64 nBytes;
        const char* text;
    } cases[] = {
        {1'023, "1023 B"},   {1'024, "1 KB"},         {1'048'575, "1023 KB"},
        {1'048'576, "1 MB"}, {1'073'741'824, "1 GB"}, {10'000 * 1'073'741'824ULL, "10000 GB"},
    };
    for (const auto& [nBytes, text] : cases)
        EXPECT_EQ(formatTrafficBytes(nBytes), text);
}
