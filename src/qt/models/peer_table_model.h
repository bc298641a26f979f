#pragma once

#include "messages/peer_sync_states.h"
#include "net/peer.h"

#include <QAbstractTableModel>
#include <QTimer>

#include <map>
#include <optional>
#include <vector>

struct CCommandContext;

struct PeerTableEntry
{
    CPeerStats stats;
    std::optional<CPeerSyncStats> syncStats; // as the chain told it last, once it has
};

// Who is connected. Selections follow a peer when the rows change their places.
class PeerTableModel : public QAbstractTableModel
{
    Q_OBJECT

public:
    enum PeerColumn
    {
        AddressColumn,
        VersionColumn,
        PingTimeColumn,
        ColumnCount
    };

    PeerTableModel(CCommandContext& nodeIn, QObject* parent);

    // Once a second, while somebody looks.
    void startAutoRefresh() { refreshTimer.start(); }
    void stopAutoRefresh() { refreshTimer.stop(); }
    void refresh();

    int rowCount(const QModelIndex& parent = {}) const override;
    int columnCount(const QModelIndex& parent = {}) const override;
    QVariant data(const QModelIndex& index, int role = Qt::DisplayRole) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;
    // Any other column leaves them in the order in which they came.
    void sort(int column, Qt::SortOrder order) override;

    // Null without such a row. Good until the next refresh.
    const PeerTableEntry* getNodeStats(int row) const;
    // -1 when it has gone.
    int getRowByNodeId(int nPeerId) const;

private:
    void AskForSyncStats();

    CCommandContext& node;
    QTimer refreshTimer;
    std::vector<PeerTableEntry> entries;
    std::map<int, CPeerSyncStats> mapSyncStats; // by the peer's id
    bool fAsked = false;
    int sortColumn = -1;
    Qt::SortOrder sortOrder = Qt::AscendingOrder;
};
