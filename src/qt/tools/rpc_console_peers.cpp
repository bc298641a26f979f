/*
 * Shows the peers in a table and one of them in detail. A selection arrives in peerSelected, a
 * refreshed or sorted table in peerLayoutChanged, and both look up the entry in the model and hand
 * it to showPeerDetail. That one keeps the id of the peer in detailNodeId, because a row number
 * may mean another peer after the next change.
 */
#include "foundation/clock.h"
#include "qt/kit/texts.h"
#include "qt/models/client_model.h"
#include "qt/models/peer_table_model.h"
#include "qt/tools/rpc_console.h"
#include "ui_rpc_console.h"

void RPCConsole::SetUpPeers()
{
    PeerTableModel* const peers = clientModel->getPeerTableModel();
    // The view gets a new selection model along with its model, so the connection below has to
    // come later.
    ui->peerWidget->setModel(peers);
    ui->peerWidget->setColumnWidth(PeerTableModel::AddressColumn, 170);
    ui->peerWidget->setColumnWidth(PeerTableModel::VersionColumn, 140);
    ui->peerWidget->setColumnWidth(PeerTableModel::PingTimeColumn, 80);
    connect(ui->peerWidget->selectionModel(), &QItemSelectionModel::selectionChanged, this, &RPCConsole::peerSelected);
    connect(peers, &PeerTableModel::layoutChanged, this, &RPCConsole::peerLayoutChanged);
    // A window that is already open got its showEvent before there was a model to refresh.
    if (isVisible())
        peers->startAutoRefresh();
}

void RPCConsole::peerSelected()
{
    const QModelIndexList rows = ui->peerWidget->selectionModel()->selectedRows();
    // When nothing is selected any more, the last details stay. Without a model there is nothing
    // to look up.
    if (rows.isEmpty() || !clientModel)
        return;
    if (const PeerTableEntry* entry = clientModel->getPeerTableModel()->getNodeStats(rows.first().row()))
        showPeerDetail(*entry);
}

// The selection follows its peer by itself.
void RPCConsole::peerLayoutChanged()
{
    if (detailNodeId == -1 || !clientModel)
        return;
    const PeerTableModel& peers = *clientModel->getPeerTableModel();
    // The values are written anew even for the same peer, which keeps times and traffic current. A
    // peer that has left yields no entry.
    if (const PeerTableEntry* entry = peers.getNodeStats(peers.getRowByNodeId(detailNodeId)))
        return showPeerDetail(*entry);
    detailNodeId = -1;
    ui->peerHeading->setText(tr("Select a peer to view detailed information."));
    // This calls peerSelected with no rows, which returns at once and leaves the new heading
    // alone.
    ui->peerWidget->clearSelection();
}

void RPCConsole::showPeerDetail(const PeerTableEntry& entry)
{
    const CPeerStats& stats = entry.stats;
    const auto durationSince = [](int64_t nTime) {
        return GUIUtil::formatDurationStr(static_cast<int>(GetTime() - nTime));
    };
    // Zero means that it has not happened; counted as a time, it would read as decades since 1970.
    const auto lastTime = [&](int64_t nTime) { return nTime == 0 ? tr("never") : durationSince(nTime); };

    detailNodeId = stats.nPeerId;
    // The heading contains a line break tag and is shown as rich text, so the names must be
    // escaped or their own tags would take effect.
    QString heading = GUIUtil::HtmlEscape(stats.strConnectName);
    if (!stats.strLocalAddress.empty())
        heading += "<br />" + tr("via %1").arg(GUIUtil::HtmlEscape(stats.strLocalAddress));
    ui->peerHeading->setText(heading);
    ui->peerDirection->setText(stats.fIncoming ? tr("Inbound") : tr("Outbound"));
    ui->peerVersion->setText(QString::number(stats.nPeerVersion));
    ui->peerSubversion->setText(QString::fromStdString(stats.strSubVersion));
    ui->peerServices->setText(GUIUtil::formatServicesStr(stats.nServices));
    ui->peerHeight->setText(QString::number(stats.nAnnouncedHeight));
    ui->peerConnTime->setText(durationSince(stats.nConnectedTime));
    ui->peerLastSend->setText(lastTime(stats.nLastSendTime));
    ui->peerLastRecv->setText(lastTime(stats.nLastRecvTime));
    ui->peerBytesSent->setText(formatTrafficBytes(stats.nBytesSent));
    ui->peerBytesRecv->setText(formatTrafficBytes(stats.nBytesReceived));
    ui->peerPingTime->setText(GUIUtil::formatPingTime(stats.dPingSeconds));

    // These values may arrive later than the others, or not at all.
    const auto& sync = entry.syncStats;
    ui->peerBanScore->setText(sync ? QString::number(sync->nMisbehavior) : tr("Fetching..."));
    // Not there yet, there but negative for a height nobody knows, or a number.
    ui->peerSyncHeight->setText(!sync                   ? tr("Fetching...")
                                : sync->nSyncHeight < 0 ? tr("Unknown")
                                                        : QString::number(sync->nSyncHeight));
}
