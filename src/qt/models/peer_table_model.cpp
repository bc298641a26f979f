/*
 * Shows the connected peers as a flat Qt table, one row per peer. Each refresh copies the peers'
 * statistics from the network, adds the sync states that the last answer left in mapSyncStats,
 * sorts the rows and puts them in place of the old ones. It then asks the worker for new sync
 * states, since reading them takes cs_main. That answer only fills the map, so the rows carry it
 * from the next refresh on. The timer drives this, and so do the constructor and every sort.
 */
#include "qt/models/peer_table_model.h"

#include "commands/context.h"
#include "messages/peer_messages.h"
#include "net/peer_network.h"
#include "qt/kit/texts.h"
#include "qt/models/worker.h"

#include <algorithm>
#include <utility>

namespace {

// Ids are listed once: a peer that has gone since is not told of.
std::map<int, CPeerSyncStats> GatherSyncStats(CCommandContext& node, const std::vector<int>& ids)
{
    std::map<int, CPeerSyncStats> stats;
    LOCK(cs_main);
    for (const int nPeerId : ids)
        if (CPeerSyncStats found; node.messages.GetPeerSyncStats(nPeerId, found))
            stats.emplace(nPeerId, std::move(found));
    return stats;
}

bool IsLess(const CPeerStats& a, const CPeerStats& b, int column)
{
    switch (column) {
    case PeerTableModel::AddressColumn:
        return a.strConnectName < b.strConnectName;
    case PeerTableModel::VersionColumn:
        return a.strSubVersion < b.strSubVersion;
    case PeerTableModel::PingTimeColumn:
        return a.dPingSeconds < b.dPingSeconds;
    // A column without an order makes all rows equal, and the stable sort then leaves them as the
    // network listed them.
    default:
        return false;
    }
}

} // namespace

PeerTableModel::PeerTableModel(CCommandContext& nodeIn, QObject* parent) : QAbstractTableModel(parent), node(nodeIn)
{
    refreshTimer.setInterval(1'000);
    connect(&refreshTimer, &QTimer::timeout, this, &PeerTableModel::refresh);
    refresh();
}

void PeerTableModel::refresh()
{
    // Built aside, as the old entries are still needed below to tell which peer each persistent
    // index meant.
    std::vector<PeerTableEntry> fresh;
    for (const CNodeHandle& peer : node.network.Peers()) {
        PeerTableEntry& entry = fresh.emplace_back();
        peer->CopyStatsTo(entry.stats);
        if (const auto found = mapSyncStats.find(entry.stats.nPeerId); found != mapSyncStats.end())
            entry.syncStats = found->second;
    }
    // Descending swaps the arguments rather than negating the result: equal rows then still
    // compare as not less both ways, as the sort requires.
    std::ranges::stable_sort(fresh, [this](const PeerTableEntry& a, const PeerTableEntry& b) {
        return sortOrder == Qt::AscendingOrder ? IsLess(a.stats, b.stats, sortColumn)
                                               : IsLess(b.stats, a.stats, sortColumn);
    });

    Q_EMIT layoutAboutToBeChanged();
    const QModelIndexList before = persistentIndexList();
    std::vector<int> ids; // of the selected peers
    for (const QModelIndex& index : before)
        ids.push_back(entries[static_cast<size_t>(index.row())].stats.nPeerId);
    entries = std::move(fresh);
    QModelIndexList after;
    // A peer that has gone gives row -1, for which index() returns an invalid index, so its
    // selection ends.
    for (int i = 0; i < before.size(); ++i)
        after.append(index(getRowByNodeId(ids[static_cast<size_t>(i)]), before[i].column()));
    changePersistentIndexList(before, after);
    Q_EMIT layoutChanged();
    AskForSyncStats();
}

void PeerTableModel::AskForSyncStats()
{
    // The test for no rows must come first: fAsked would otherwise be set without a question, and
    // no answer would ever clear it.
    if (entries.empty() || std::exchange(fAsked, true))
        return;
    std::vector<int> ids;
    for (const PeerTableEntry& entry : entries)
        ids.push_back(entry.stats.nPeerId);
    // The question owns its list of ids, so a refresh may replace the entries while the worker
    // still reads.
    Ask(
        this, [&asked = node, ids = std::move(ids)] { return GatherSyncStats(asked, ids); },
        [this](std::map<int, CPeerSyncStats> stats) {
            fAsked = false;
            // Replaces the whole map, which also drops the peers that have gone.
            mapSyncStats = std::move(stats);
        });
}

int PeerTableModel::rowCount(const QModelIndex& parent) const
{
    // The table is flat: a valid parent is a cell, and cells have no children.
    return parent.isValid() ? 0 : static_cast<int>(entries.size());
}

int PeerTableModel::columnCount(const QModelIndex& parent) const
{
    return parent.isValid() ? 0 : int{ColumnCount};
}

QVariant PeerTableModel::data(const QModelIndex& index, int role) const
{
    const PeerTableEntry* pEntry = getNodeStats(index.row());
    if (!pEntry)
        return {};
    if (role == Qt::TextAlignmentRole && index.column() == PingTimeColumn)
        return int{Qt::AlignRight | Qt::AlignVCenter};
    if (role != Qt::DisplayRole)
        return {};
    switch (index.column()) {
    case AddressColumn:
        return QString::fromStdString(pEntry->stats.strConnectName);
    case VersionColumn:
        return QString::fromStdString(pEntry->stats.strSubVersion);
    case PingTimeColumn:
        return GUIUtil::formatPingTime(pEntry->stats.dPingSeconds);
    default:
        return {};
    }
}

QVariant PeerTableModel::headerData(int section, Qt::Orientation orientation, int role) const
{
    if (orientation != Qt::Horizontal || role != Qt::DisplayRole)
        return {};
    switch (section) {
    case AddressColumn:
        return tr("Address/Hostname");
    case VersionColumn:
        return tr("Version");
    case PingTimeColumn:
        return tr("Ping Time");
    default:
        return {};
    }
}

void PeerTableModel::sort(int column, Qt::SortOrder order)
{
    sortColumn = column;
    sortOrder = order;
    refresh();
}

const PeerTableEntry* PeerTableModel::getNodeStats(int row) const
{
    return row < 0 || row >= rowCount() ? nullptr : &entries[static_cast<size_t>(row)];
}

int PeerTableModel::getRowByNodeId(int nPeerId) const
{
    const auto found = std::ranges::find(entries, nPeerId, [](const PeerTableEntry& e) { return e.stats.nPeerId; });
    return found == entries.end() ? -1 : static_cast<int>(found - entries.begin());
}
