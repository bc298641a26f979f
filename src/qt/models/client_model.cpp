/*
 * Presents the node to the windows and tells them by Qt signals when something has changed.
 * Signals from the node are handed to the windows' thread through CallInWindows, while a timer
 * checks the chain, traffic and warnings every second. What only the worker may ask for is
 * collected by GatherStatus and comes back to TakeStatus, which stores it in status for the
 * getters. Those getters can therefore lag behind the node a little, but they return at once.
 */
#include "qt/models/client_model.h"

#include "chaindata/chain_params.h"
#include "commands/context.h"
#include "commands/node_wallet.h"
#include "foundation/clock.h"
#include "foundation/version.h"
#include "masternode/masternode_list.h"
#include "masternode/synchronisation.h"
#include "mining/miner.h"
#include "net/peer_network.h"
#include "qt/models/peer_table_model.h"
#include "qt/models/worker.h"
#include "validation/alerts.h"
#include "validation/chain_state.h"
#include "validation/checkpoints.h"
#include "wallet/wallet.h"

#include <algorithm>
#include <utility>

namespace {

// Taken when static objects are initialised, so it does not depend on when a model is created.
const int64_t clientStartupTime = GetTime();

} // namespace

ClientModel::ClientModel(CCommandContext& nodeIn, OptionsModel* optionsModelIn, QObject* parent)
    : QObject(parent), node(nodeIn), optionsModel(optionsModelIn), peerTableModel(new PeerTableModel(nodeIn, this))
{
    SubscribeToNode();
    connect(&pollTimer, &QTimer::timeout, this, &ClientModel::updateTimer);
    pollTimer.start(1'000);
    // The first round runs right away, so that the warnings are filled in and the first status is
    // requested without waiting a second.
    updateTimer();
}

ClientModel::~ClientModel() = default;

void ClientModel::SubscribeToNode()
{
    // A call may still be queued for the windows when the model is destroyed. The QPointer is null
    // from then on, which lets such a call be recognised.
    const QPointer<QObject> self(this);
    // The handler owns a share of the notes, so they outlive the model if a report is being
    // handled while it goes. The connections are scoped and declared last in the class, so they
    // are cut before the other members are destroyed.
    connections.emplace_back(nodeUISignals.ProgressChanged.connect(
        [self, this, notes = progressNotes](const std::string& strTitle, int nPercent) {
            if (notes->Add(strTitle, nPercent))
                CallInWindows(self, [this] { TellProgress(); });
        }));
    connections.emplace_back(nodeUISignals.ConnectionCountChanged.connect(
        [self, this](int nCount) { CallInWindows(self, [this, nCount] { Q_EMIT numConnectionsChanged(nCount); }); }));
    connections.emplace_back(nodeUISignals.AlertChanged.connect([self, this](const uint256& hash, ChangeType change) {
        CallInWindows(self, [this, hash, change] { updateAlert(hash, change); });
    }));
}

void ClientModel::TellProgress()
{
    for (const CWorkProgress& progress : progressNotes->Take())
        Q_EMIT showProgress(QString::fromStdString(progress.strTitle), progress.nPercent);
}

int ClientModel::getNumConnections(ConnectionDirection direction) const
{
    const CPeerList peers = node.network.Peers();
    return static_cast<int>(std::count_if(peers.begin(), peers.end(), [direction](const CNodeHandle& peer) {
        // The directions are bits: AnyDirection is 3 and matches both 1 and 2, whereas Outbound,
        // 2, gives 0 against an incoming peer's 1.
        return direction & (peer->fIncoming ? Inbound : Outbound);
    }));
}

int ClientModel::getNumBlocks() const
{
    return node.chain.GetChainHeight();
}

ClientModel::BlockSourceKind ClientModel::getBlockSource() const
{
    // The order decides when several apply: reindexing wins over importing, and peers count only
    // if neither is going on.
    if (node.chain.reindexing)
        return BlockSourceKind::Reindexing;
    if (node.chain.fImporting)
        return BlockSourceKind::DiskImport;
    return getNumConnections() > 0 ? BlockSourceKind::Network : BlockSourceKind::None;
}

double ClientModel::getVerificationProgress() const
{
    return EstimateVerificationProgress(node.chain.GetTip(), true, GetTime());
}

QDateTime ClientModel::getLastBlockDate() const
{
    const CBlockIndex* pindex = node.chain.GetTip();
    return QDateTime::fromSecsSinceEpoch(pindex ? pindex->nTime : Params().GenesisBlock().nTime);
}

quint64 ClientModel::getTotalBytesRecv() const
{
    return node.network.ReadTotalBytesReceived();
}

quint64 ClientModel::getTotalBytesSent() const
{
    return node.network.ReadTotalBytesSent();
}

bool ClientModel::isStakingActive() const
{
    return node.miner.IsStakingActive();
}

QString ClientModel::getMasternodeCountString() const
{
    // The total and the counts by network come from separate calls in GatherStatus. Should the
    // list grow from 5 to 6 in between, the difference would be -1, so it is held at 0.
    const int nUnknown = std::max(0, status.nMasternodes - status.nIPv4 - status.nIPv6 - status.nOnion);
    return tr("Total: %1 (IPv4: %2 / IPv6: %3 / Tor: %4 / Unknown: %5)")
        .arg(QString::number(status.nMasternodes), QString::number(status.nIPv4), QString::number(status.nIPv6),
             QString::number(status.nOnion), QString::number(nUnknown));
}

QString ClientModel::formatFullVersion()
{
    return QString::fromStdString(FormatClientVersion());
}

QString ClientModel::formatBuildDate()
{
    return QString::fromStdString(ClientBuildDate);
}

QString ClientModel::clientName()
{
    return QString::fromStdString(ClientName);
}

QString ClientModel::formatClientStartupTime()
{
    return QDateTime::fromSecsSinceEpoch(clientStartupTime).toString();
}

void ClientModel::updateTimer()
{
    // The tip is compared and not just the height, because a reorganisation can lead to another
    // block at the same height.
    const CChainSight sight{node.chain.GetTip(), node.chain.reindexing, node.chain.fImporting};
    if (std::exchange(chainSeen, sight) != sight)
        Q_EMIT numBlocksChanged(getNumBlocks());
    Q_EMIT bytesChanged(getTotalBytesRecv(), getTotalBytesSent());
    UpdateWarnings();
    // Only one request is under way at a time. If the worker is busy for ten seconds, the ticks in
    // between add nothing to its queue. The work captures the node and not this, so the worker
    // does not touch the model; only the answer does.
    if (!std::exchange(fAsked, true))
        Ask(
            this, [&asked = node] { return GatherStatus(asked); },
            [this](const CNodeStatus& fresh) {
                fAsked = false;
                TakeStatus(fresh);
            });
}

ClientModel::CNodeStatus ClientModel::GatherStatus(CCommandContext& node)
{
    CNodeStatus status;
    status.fInitialSync = node.chain.IsInitialSync();
    if (const CNodeWallet* pWallet = node.wallet.GetNodeWallet())
        status.fMultiSend = pWallet->wallet.multiSend.GetSettings().IsOn();
    // Without masternodes there is nothing further to fetch, so the chain counts as synced as soon
    // as the initial sync is over.
    if (!node.masternodes) {
        status.fChainSynced = !status.fInitialSync;
        status.nSyncAsset = MASTERNODE_SYNC_FINISHED;
        return status;
    }
    status.fChainSynced = node.masternodes->sync.IsBlockchainSynced();
    // In this case nSyncAttempt keeps its default of -1.
    if (node.masternodes->sync.HasFinishedOnce())
        status.nSyncAsset = MASTERNODE_SYNC_FINISHED; // without masternodes it starts over again and again
    else {
        const CMasternodeSyncStatus sync = node.masternodes->sync.GetStatus();
        status.nSyncAsset = sync.RequestedMasternodeAssets;
        status.nSyncAttempt = sync.RequestedMasternodeAttempt;
    }
    status.nMasternodes = static_cast<int>(node.masternodes->list.size());
    const CMasternodeNetworkCounts networks = node.masternodes->list.CountNetworks();
    status.nIPv4 = networks.ipv4;
    status.nIPv6 = networks.ipv6;
    status.nOnion = networks.onion;
    return status;
}

void ClientModel::TakeStatus(const CNodeStatus& fresh)
{
    // The text is built from status, so the old one must be taken before the exchange. The new
    // status is in place before any signal goes out, so slots that call the getters see fresh
    // values.
    const QString strMasternodes = getMasternodeCountString();
    const bool fChanged = std::exchange(status, fresh) != fresh;
    if (getMasternodeCountString() != strMasternodes)
        Q_EMIT strMasternodesChanged(getMasternodeCountString());
    if (fChanged)
        Q_EMIT numBlocksChanged(getNumBlocks());
}

void ClientModel::updateAlert(const uint256& hash, ChangeType change)
{
    // Any other kind of change leaves the alert empty and shows no message, but the warnings are
    // still refreshed below.
    const CAlert alert = change == CT_NEW ? networkAlerts.FindByHash(hash) : CAlert();
    if (!alert.IsEmpty())
        Q_EMIT message(tr("Network Alert"), QString::fromStdString(alert.strStatusBar), MSG_ICON_ERROR);
    UpdateWarnings();
}

// Some warnings come without a signal.
void ClientModel::UpdateWarnings()
{
    const QString strNow = QString::fromStdString(node.chain.GetWarnings("statusbar"));
    if (std::exchange(strWarnings, strNow) != strNow)
        Q_EMIT alertsChanged(strNow);
}
