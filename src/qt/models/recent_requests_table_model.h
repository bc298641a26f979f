#pragma once

#include "foundation/serialize.h"
#include "qt/kit/recipient.h"
#include "qt/models/receive_requests.h"

#include <QAbstractTableModel>

#include <cstdint>
#include <vector>

class WalletModel;

// A payment that the user has asked for. The wallet's file keeps it with the address.
struct RecentRequestEntry
{
    int32_t nVersion = 1;
    int64_t id = 0;     // never 0 once it is stored
    uint32_t nTime = 0; // when it was made, in seconds since 1970
    SendCoinsRecipient recipient;

    SERIALIZE_FIELDS(nVersion, id, nTime, recipient)
};

// What the user has asked for, the newest first until somebody sorts it.
class RecentRequestsTableModel : public QAbstractTableModel
{
    Q_OBJECT

public:
    enum ColumnIndex
    {
        Date,
        Label,
        Address,
        Message,
        Amount,
        ColumnCount
    };

    // The stored requests follow soon.
    explicit RecentRequestsTableModel(WalletModel& walletModelIn);

    int rowCount(const QModelIndex& parent = {}) const override;
    int columnCount(const QModelIndex& parent = {}) const override;
    QVariant data(const QModelIndex& index, int role = Qt::DisplayRole) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;
    void sort(int column, Qt::SortOrder order = Qt::AscendingOrder) override;
    const RecentRequestEntry& entry(int row) const { return entries.at(static_cast<size_t>(row)); }

    // Returns at once; the row comes when the wallet has stored it. The user is told when it cannot.
    void addNewRequest(const SendCoinsRecipient& recipient);
    // For buttons: waits for the wallet. All of them, or with false those that it could erase.
    bool removeRows(int row, int count, const QModelIndex& parent = {}) override;

private:
    void Load(const std::vector<CStoredRequest>& stored);
    void StoreRequest(const SendCoinsRecipient& recipient);
    void InsertAtTop(const RecentRequestEntry& added);
    void updateDisplayUnit();

    WalletModel& walletModel;
    std::vector<RecentRequestEntry> entries;
    int64_t nReceiveRequestsMaxId = 0;
};
