/*
 * Runs a ClientModel on a test node and checks which signals and rows come out of it. The progress
 * tests fire the node's signals themselves. What these queue for the windows is delivered only
 * when the event loop turns, so each QTest::qWait(0) marks a point of delivery, and reports sent
 * between two of them arrive together.
 */
#include "qt/models/client_model.h"
#include "qt/models/models_for_tests.h"
#include "qt/models/peer_table_model.h"
#include "support/wait_until.h"

#include <QAbstractItemModelTester>
#include <QTest>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::ElementsAre;

struct ClientModels : testing::Test, CTestModels
{
    // The base classes are built first, so the node and the options exist here. On the way out the
    // client, being a member, is destroyed before them, as the model must go before its node.
    ClientModels() : client(std::make_unique<ClientModel>(*node, options.get())) {}

    CNodeHandle Connect(const std::string& strName, int64_t nPingMicros)
    {
        const CNodeHandle peer = network.AddPeer(CSocket(), {.strConnectName = strName, .fIncoming = true});
        peer->nPingRoundTripMicros = nPingMicros;
        return peer;
    }
    std::vector<QString> Peers() const
    {
        const PeerTableModel& table = *client->getPeerTableModel();
        std::vector<QString> names;
        for (int row = 0; row < table.rowCount(); ++row)
            names.push_back(table.index(row, PeerTableModel::AddressColumn).data().toString());
        return names;
    }

    std::unique_ptr<ClientModel> client;
};

} // namespace

TEST_F(ClientModels, FollowTheChainWhileOthersHoldTheLocks)
{
    std::vector<int> heights;
    QObject::connect(client.get(), &ClientModel::numBlocksChanged, [&](int nHeight) { heights.push_back(nHeight); });
    Grow(1);
    {
        // Height, date and progress have to be available while these locks are held, so the checks
        // stay inside this block.
        const CHeldLocks rescan(*wallet);
        EXPECT_TRUE(WaitUntil([&] { return !heights.empty() && heights.back() == 41; }));
        EXPECT_EQ(client->getNumBlocks(), 41);
        EXPECT_EQ(client->getLastBlockDate().toSecsSinceEpoch(), chain->GetTip()->nTime);
        EXPECT_GT(client->getVerificationProgress(), 0);
        EXPECT_EQ(client->getBlockSource(), ClientModel::BlockSourceKind::None);
    }
    heights.clear();
    Reorganise(1);
    // Only the arrival of a signal is checked, since a reorganisation need not change the height.
    EXPECT_TRUE(WaitUntil([&] { return !heights.empty(); }));
}

TEST_F(ClientModels, KeepASelectedPeerWhenOthersComeAndGo)
{
    PeerTableModel& table = *client->getPeerTableModel();
    const QAbstractItemModelTester tester(&table, QAbstractItemModelTester::FailureReportingMode::Warning);
    const CNodeHandle first = Connect("a.example", 45'600), second = Connect("b.example", 5'000);
    Connect("c.example", 0);
    table.refresh();
    EXPECT_THAT(Peers(), ElementsAre("a.example", "b.example", "c.example"));
    // A persistent index follows its row when the table is sorted, which is how a selection
    // survives.
    const QPersistentModelIndex selected = table.index(1, PeerTableModel::PingTimeColumn);
    EXPECT_EQ(selected.data(), "5 ms");

    table.sort(PeerTableModel::PingTimeColumn, Qt::DescendingOrder);
    EXPECT_THAT(Peers(), ElementsAre("a.example", "b.example", "c.example"));
    table.sort(PeerTableModel::PingTimeColumn, Qt::AscendingOrder);
    EXPECT_THAT(Peers(), ElementsAre("c.example", "b.example", "a.example"));
    // Row 2 is a.example after the ascending sort. Its peer disconnects next, but the table is not
    // refreshed, so the row and the index to it remain. The peer b.example has the middle ping of
    // 5,000 microseconds and is in row 1 in either order.
    const QPersistentModelIndex leaving = table.index(2, 0);
    first->CloseSocketAndDisconnect();
    EXPECT_EQ(table.getRowByNodeId(second->nPeerId), 1);
    EXPECT_EQ(selected.row(), 1);
    EXPECT_TRUE(leaving.isValid());
    EXPECT_EQ(table.getNodeStats(3), nullptr);
}

TEST_F(ClientModels, LeaveOutShortWork)
{
    std::vector<int> percents;
    QObject::connect(client.get(), &ClientModel::showProgress, [&](const QString&, int n) { percents.push_back(n); });
    // Each of the three runs goes from 0 to 100 before the event loop turns, so the work is over
    // by the time anything could be shown.
    for (int i = 0; i < 3; ++i)
        for (const int nPercent : {0, 50, 99, 100})
            nodeUISignals.ProgressChanged("Verifying blocks...", nPercent);
    QTest::qWait(0);
    EXPECT_THAT(percents, ElementsAre()) << "each would open and close a dialog";
    for (const int nPercent : {0, 50, 60})
        nodeUISignals.ProgressChanged("Verifying blocks...", nPercent);
    QTest::qWait(0);
    // The start and the latest value arrive; 50 was overtaken by 60 before delivery.
    EXPECT_THAT(percents, ElementsAre(0, 60));
    // This work has already been shown, so its end must be delivered too, or a dialog would stay
    // open.
    nodeUISignals.ProgressChanged("", 100);
    QTest::qWait(0);
    EXPECT_THAT(percents, ElementsAre(0, 60, 100));
}

TEST_F(ClientModels, TellNobodyWhenTheyHaveGone)
{
    std::vector<int> percents;
    QObject::connect(client.get(), &ClientModel::showProgress, [&](const QString&, int n) { percents.push_back(n); });
    nodeUISignals.ProgressChanged("Verifying blocks...", 50);
    QTest::qWait(0);
    EXPECT_THAT(percents, ElementsAre(50));
    // This report is queued but not delivered before the model goes, and the next one, 70, is sent
    // after that. Neither may arrive, so the 50 remains the only entry.
    nodeUISignals.ProgressChanged("Verifying blocks...", 60);
    client.reset();
    nodeUISignals.ProgressChanged("Verifying blocks...", 70);
    QTest::qWait(0);
    EXPECT_EQ(percents.size(), 1U);
}
