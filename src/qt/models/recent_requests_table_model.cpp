/*
 * Shows the wallet's payment requests as a Qt table and carries the user's additions and removals
 * into the wallet. The constructor asks the worker for the stored requests; Load turns their bytes
 * into rows and finds the highest id in use. A new request waits behind that in the worker's
 * queue, then gets the next id, is written, and appears as a row only after the write. Removal
 * waits for the wallet and takes out just the rows whose requests were erased.
 */
#include "qt/models/recent_requests_table_model.h"

#include "foundation/clock.h"
#include "foundation/data_stream.h"
#include "foundation/log.h"
#include "foundation/version.h"
#include "qt/kit/texts.h"
#include "qt/kit/units.h"
#include "qt/models/options_model.h"
#include "qt/models/wallet_model.h"
#include "qt/models/worker.h"

#include <algorithm>
#include <functional>
#include <ios>
#include <set>
#include <span>

namespace {

std::string BytesOf(const RecentRequestEntry& entry)
{
    // ReadEntry opens its stream with the same type and version, so that both sides agree on the
    // format.
    CDataStream stream(STREAM_DISK, ClientVersionNumber);
    stream << entry;
    return {stream.begin(), stream.end()};
}

bool ReadEntry(const std::string& bytes, RecentRequestEntry& entry)
{
    // Caught here so that one bad record does not end the loading of the others.
    try {
        CDataStream stream(std::span(reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size()), STREAM_DISK,
                           ClientVersionNumber);
        stream >> entry;
        return true;
    } catch (const std::ios_base::failure& error) {
        return ReportError("A stored payment request cannot be read: %s", error.what());
    }
}

bool IsBefore(const RecentRequestEntry& a, const RecentRequestEntry& b, int column)
{
    switch (column) {
    case RecentRequestsTableModel::Date:
        return a.nTime < b.nTime;
    case RecentRequestsTableModel::Label:
        return a.recipient.label < b.recipient.label;
    case RecentRequestsTableModel::Address:
        return a.recipient.address < b.recipient.address;
    case RecentRequestsTableModel::Message:
        return a.recipient.message < b.recipient.message;
    case RecentRequestsTableModel::Amount:
        return a.recipient.amount < b.recipient.amount;
    // Any other column falls back to the id, which follows the order in which the requests were
    // made.
    default:
        return a.id < b.id;
    }
}

} // namespace

RecentRequestsTableModel::RecentRequestsTableModel(WalletModel& walletModelIn)
    : QAbstractTableModel(&walletModelIn), walletModel(walletModelIn)
{
    connect(walletModel.getOptionsModel(), &OptionsModel::displayUnitChanged, this,
            &RecentRequestsTableModel::updateDisplayUnit);
    Ask(
        this, [&wallet = walletModel.Wallet()] { return ListReceiveRequests(wallet); },
        [this](const std::vector<CStoredRequest>& stored) { Load(stored); });
}

// One that is damaged is left out, stays in the wallet, and keeps its id.
void RecentRequestsTableModel::Load(const std::vector<CStoredRequest>& stored)
{
    beginResetModel();
    for (const CStoredRequest& request : stored) {
        RecentRequestEntry read;
        // An id of 0 marks a record that was never given one, as StoreRequest counts from 1.
        if (ReadEntry(request.bytes, read) && read.id != 0)
            entries.push_back(read);
        // Both the key's id and the record's count, even for a record that is left out. With a
        // damaged one under "rr7", the next request gets at least 8 and cannot overwrite it.
        nReceiveRequestsMaxId = std::max({nReceiveRequestsMaxId, request.id, read.id});
    }
    // Ids grow with each request, so the highest first means the newest first.
    std::ranges::sort(entries, std::greater(), &RecentRequestEntry::id);
    endResetModel();
}

int RecentRequestsTableModel::rowCount(const QModelIndex& parent) const
{
    return parent.isValid() ? 0 : static_cast<int>(entries.size());
}

int RecentRequestsTableModel::columnCount(const QModelIndex& parent) const
{
    return parent.isValid() ? 0 : int{ColumnCount};
}

QVariant RecentRequestsTableModel::data(const QModelIndex& index, int role) const
{
    if (!index.isValid() || index.row() >= rowCount())
        return {};
    if (role == Qt::TextAlignmentRole && index.column() == Amount)
        return int{Qt::AlignRight | Qt::AlignVCenter};
    if (role != Qt::DisplayRole && role != Qt::EditRole)
        return {};
    const RecentRequestEntry& request = entry(index.row());
    // The placeholders are for display alone; the edit role gets the empty text as it is.
    const auto textOr = [role](const QString& text, const QString& none) {
        return text.isEmpty() && role == Qt::DisplayRole ? none : text;
    };
    switch (index.column()) {
    case Date:
        return GUIUtil::dateTimeStr(qint64{request.nTime});
    case Label:
        return textOr(request.recipient.label, tr("(no label)"));
    case Address:
        return request.recipient.address;
    case Message:
        return textOr(request.recipient.message, tr("(no message)"));
    case Amount: {
        const int unit = walletModel.getOptionsModel()->getDisplayUnit();
        // The text for editing has no separators, and an amount of 0 comes as a number rather than
        // as "(no amount)".
        if (role == Qt::EditRole)
            return MertuneUnits::format(unit, request.recipient.amount, false, MertuneUnits::separatorNever);
        return request.recipient.amount == 0 ? tr("(no amount)") : MertuneUnits::format(unit, request.recipient.amount);
    }
    default:
        return {};
    }
}

QVariant RecentRequestsTableModel::headerData(int section, Qt::Orientation orientation, int role) const
{
    if (orientation != Qt::Horizontal || role != Qt::DisplayRole)
        return {};
    switch (section) {
    case Date:
        return tr("Date");
    case Label:
        return tr("Label");
    case Address:
        return tr("Address");
    case Message:
        return tr("Message");
    case Amount:
        return MertuneUnits::getAmountColumnTitle(walletModel.getOptionsModel()->getDisplayUnit());
    default:
        return {};
    }
}

void RecentRequestsTableModel::sort(int column, Qt::SortOrder order)
{
    Q_EMIT layoutAboutToBeChanged();
    // Persistent indexes know only row numbers, so the ids are noted before the sort and looked up
    // again after it.
    const QModelIndexList before = persistentIndexList();
    std::vector<int64_t> ids; // of the selected requests
    for (const QModelIndex& index : before)
        ids.push_back(entry(index.row()).id);
    // Stable, so sorting by one column keeps the order of the last sort among equal rows.
    std::ranges::stable_sort(entries, [column, order](const RecentRequestEntry& a, const RecentRequestEntry& b) {
        return order == Qt::AscendingOrder ? IsBefore(a, b, column) : IsBefore(b, a, column);
    });
    QModelIndexList after;
    for (int i = 0; i < before.size(); ++i) {
        // Always found, since sorting neither adds nor removes entries.
        const auto place = std::ranges::find(entries, ids[static_cast<size_t>(i)], &RecentRequestEntry::id);
        after.append(index(static_cast<int>(place - entries.begin()), before[i].column()));
    }
    changePersistentIndexList(before, after);
    Q_EMIT layoutChanged();
}

void RecentRequestsTableModel::addNewRequest(const SendCoinsRecipient& recipient)
{
    // The worker answers in order: after this, the stored requests have been read, and the next id is known.
    Ask(this, [] {}, [this, recipient] { StoreRequest(recipient); });
}

void RecentRequestsTableModel::StoreRequest(const SendCoinsRecipient& recipient)
{
    // The id is used up even if the write fails, so two requests under way never share one.
    const RecentRequestEntry added{
        .id = ++nReceiveRequestsMaxId, .nTime = static_cast<uint32_t>(GetTime()), .recipient = recipient};
    // The bytes are made here and captured by value, so the write needs nothing from the model.
    walletModel.WriteSoon([strAddress = recipient.address.toStdString(), id = added.id, bytes = BytesOf(added)](
                              CWallet& wallet) { return StoreReceiveRequest(wallet, strAddress, id, bytes); },
                          [this, added] { InsertAtTop(added); });
}

void RecentRequestsTableModel::InsertAtTop(const RecentRequestEntry& added)
{
    // Goes to the top whatever the last sort was.
    beginInsertRows({}, 0, 0);
    entries.insert(entries.begin(), added);
    endInsertRows();
}

bool RecentRequestsTableModel::removeRows(int row, int count, const QModelIndex&)
{
    if (count <= 0 || row < 0 || row + count > rowCount())
        return false;
    const std::vector<RecentRequestEntry> removed(entries.begin() + row, entries.begin() + row + count);
    std::set<int64_t> erased; // new requests may come meanwhile, and shift the rows
    const bool fAll = walletModel.WriteNow([&](CWallet& wallet) {
        // Stops at the first request that cannot be erased. With three rows and a failure at the
        // second, only the first id lands in erased, and the lambda returns false.
        return std::ranges::all_of(removed, [&](const RecentRequestEntry& request) {
            return EraseReceiveRequest(wallet, request.recipient.address.toStdString(), request.id) &&
                   erased.insert(request.id).second;
        });
    });
    // From the bottom up, so that removing a row shifts only rows already looked at.
    for (int i = rowCount() - 1; i >= 0; --i)
        if (erased.contains(entry(i).id)) {
            // One row at a time, because the erased rows need no longer be neighbours.
            beginRemoveRows({}, i, i);
            entries.erase(entries.begin() + i);
            endRemoveRows();
        }
    return fAll;
}

void RecentRequestsTableModel::updateDisplayUnit()
{
    Q_EMIT headerDataChanged(Qt::Horizontal, Amount, Amount);
    if (!entries.empty())
        Q_EMIT dataChanged(index(0, Amount), index(rowCount() - 1, Amount));
}
