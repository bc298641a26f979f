/*
 * Holds the transaction rows as a Qt table, keeps them in step with the wallet and tells views
 * what to draw and how to sort. Update replaces rows in place, removes them or appends new ones at
 * the end; UpdateLabels renews the names from the address book. The rows of one transaction lie
 * next to each other in rows, and places keeps where such a run begins and how long it is.
 * payeeRanks is a cache numbered like rows, emptied when rows come or go and when an address or
 * label changes. TransactionOrder sorts through IsBefore.
 */
#include "qt/models/transaction_table_model.h"

#include "qt/kit/text_ranks.h"
#include "qt/kit/texts.h"
#include "qt/kit/units.h"
#include "qt/models/address_table_model.h"
#include "qt/models/options_model.h"

#include <QDateTime>

#include <algorithm>
#include <iterator>
#include <tuple>
#include <utility>

namespace {

// Limits the transactionArrived signals of one update, so that a large one does not flood the
// listeners.
constexpr size_t kMaxNotices = 10;
constexpr QChar kEndOfLabel{1}; // before all that a label may go on with

const QColor kTextColor(51, 51, 51);
const QColor kPaleColor(140, 140, 140); // an address without a label
const QColor kOfflineColor(192, 192, 192);
const QColor kLostRewardColor(211, 211, 211);
const QColor kRewardColor(15, 127, 18);
const QColor kWaitingColor(255, 170, 15);
const QColor kNegativeColor(255, 0, 0);

// These types carry an address that can have a label. SentToOther and ReceivedFromOther carry a
// note of the wallet instead.
bool HasWalletAddress(TransactionRecord::Type type)
{
    return type == TransactionRecord::Mined || type == TransactionRecord::Minted ||
           type == TransactionRecord::SentToAddress || type == TransactionRecord::ReceivedWithAddress ||
           type == TransactionRecord::MasternodeReward;
}

bool IsLost(TransactionStatus::Status status)
{
    return status == TransactionStatus::Conflicted || status == TransactionStatus::NotAccepted;
}

} // namespace

// typeTexts follows the order of TransactionRecord::Type, because the type is the index into
// typeRanks; a new type needs its text at the same place. typeRanks is computed from typeTexts, so
// typeTexts has to be declared before it in the class.
TransactionTableModel::TransactionTableModel(const AddressTableModel& addressesIn, const OptionsModel& optionsIn,
                                             QObject* parent)
    : QAbstractTableModel(parent),
      addresses(addressesIn),
      options(optionsIn),
      typeTexts{"",
                tr("Mined"),
                tr("Minted"),
                tr("Sent to"),
                tr("Sent to"),
                tr("Received with"),
                tr("Masternode Reward"),
                tr("Received from"),
                tr("Payment to yourself")},
      typeRanks(GUIUtil::RankTexts({typeTexts.begin(), typeTexts.end()}))
{
    connect(&options, &OptionsModel::displayUnitChanged, this, &TransactionTableModel::updateDisplayUnit);
}

int TransactionTableModel::rowCount(const QModelIndex& parent) const
{
    return parent.isValid() ? 0 : static_cast<int>(rows.size());
}

int TransactionTableModel::columnCount(const QModelIndex& parent) const
{
    return parent.isValid() ? 0 : int{ColumnCount};
}

// ---- What the wallet tells

void TransactionTableModel::Update(const CWalletUpdate& update)
{
    // StatusText reads this height to count the confirmations of settled rows on, even if the
    // update has no row for them.
    nHeight = update.state.nHeight;
    std::vector<int> changed;
    std::vector<CPlace> removed;
    std::vector<const CWalletUpdate::CTransactionRows*> added;
    for (const CWalletUpdate::CTransactionRows& transaction : update.transactions) {
        const auto place = places.find(transaction.hash);
        if (place != places.end()) {
            // In place if the number of rows is the same. Otherwise the old rows go and the new
            // ones are appended: from one row to two it moves to the end, from one to none it just
            // goes.
            if (Replace(place->second, transaction.rows, changed))
                continue;
            removed.push_back(place->second);
            places.erase(place);
        }
        if (!transaction.rows.empty())
            added.push_back(&transaction);
    }
    // The order matters: changed and removed hold row numbers from before the removal, so changed
    // rows are announced first, and Append counts from the number of rows that Remove leaves.
    AnnounceRows(changed, 0, ColumnCount - 1);
    Remove(std::move(removed));
    Append(added);
}

// False when the transaction has more or fewer rows now.
bool TransactionTableModel::Replace(const CPlace& place, const std::vector<TransactionRecord>& records,
                                    std::vector<int>& changed)
{
    if (static_cast<size_t>(place.count) != records.size())
        return false;
    for (int i = 0; i < place.count; ++i) {
        CRow& row = rows[static_cast<size_t>(place.first + i)];
        const TransactionRecord& record = records[static_cast<size_t>(i)];
        if (row.record == record)
            continue;
        if (row.record.address != record.address)
            payeeRanks.clear();
        row.record = record;
        row.address = QString::fromStdString(record.address);
        row.label = addresses.labelForAddress(row.address);
        changed.push_back(place.first + i);
    }
    return true;
}

void TransactionTableModel::Remove(std::vector<CPlace> removed)
{
    if (removed.empty())
        return;
    // From the highest row down, so that erasing a run does not shift those still to go.
    std::ranges::sort(removed, std::greater(), &CPlace::first);
    for (size_t i = 0; i < removed.size();) {
        // Neighbours go together.
        const int last = removed[i].first + removed[i].count - 1;
        // Example: places of 1 row at 3, 2 rows at 4 and 1 row at 8 go as 8 to 8 and then as 3 to
        // 5, because 3 + 1 meets 4.
        int first = removed[i].first;
        while (++i < removed.size() && removed[i].first + removed[i].count == first)
            first = removed[i].first;
        beginRemoveRows({}, first, last);
        rows.erase(rows.begin() + first, rows.begin() + last + 1);
        // Has to happen before endRemoveRows, whose signal can make a sorting view ask for ranks
        // by the new row numbers.
        payeeRanks.clear();
        endRemoveRows();
    }
    // Rows before the lowest removed one keep their place. From there on each run gets its new
    // beginning, and its count leads to the next run.
    for (int row = removed.back().first; row < rowCount();) {
        CPlace& place = places.at(GetRow(row).record.hash);
        place.first = row;
        row += place.count;
    }
}

void TransactionTableModel::Append(const std::vector<const CWalletUpdate::CTransactionRows*>& added)
{
    if (added.empty())
        return;
    std::vector<int> arrived;
    std::vector<CRow> fresh;
    const int first = rowCount();
    for (const CWalletUpdate::CTransactionRows* transaction : added) {
        // The number the row will have once it is in: with 10 rows there, transactions of 2 and 1
        // rows get 10 and 12.
        const CPlace place{first + static_cast<int>(fresh.size()), static_cast<int>(transaction->rows.size())};
        places[transaction->hash] = place;
        if (transaction->fArrived && arrived.size() < kMaxNotices)
            arrived.push_back(place.first);
        for (const TransactionRecord& record : transaction->rows) {
            const QString address = QString::fromStdString(record.address);
            fresh.push_back({record, address, addresses.labelForAddress(address)});
        }
    }
    beginInsertRows({}, first, first + static_cast<int>(fresh.size()) - 1);
    std::ranges::move(fresh, std::back_inserter(rows));
    payeeRanks.clear();
    endInsertRows();
    // Sent after endInsertRows, so a listener can read the row. The last one noted is told first.
    std::for_each(arrived.rbegin(), arrived.rend(), [this](int row) { Q_EMIT transactionArrived(row); });
}

void TransactionTableModel::UpdateLabels(const QSet<QString>& changedAddresses)
{
    std::vector<int> changed;
    for (int i = 0; i < rowCount(); ++i) {
        CRow& row = rows[static_cast<size_t>(i)];
        if (!changedAddresses.contains(row.address))
            continue;
        const QString label = addresses.labelForAddress(row.address);
        // exchange stores the new label and returns the old one, so a row whose label stayed the
        // same is not announced.
        if (std::exchange(row.label, label) != label)
            changed.push_back(i);
    }
    payeeRanks.clear();
    AnnounceRows(changed, ToAddress, ToAddress);
}

void TransactionTableModel::AnnounceRows(const std::vector<int>& changed, int firstColumn, int lastColumn)
{
    // Replace notes rows in the order of the update, so they are sorted to find runs: 4, 2, 3 and
    // 7 become one signal for 2 to 4 and one for 7.
    std::vector<int> sorted = changed;
    std::ranges::sort(sorted);
    for (size_t i = 0; i < sorted.size();) {
        const int first = sorted[i];
        int last = first;
        while (++i < sorted.size() && sorted[i] == last + 1)
            ++last;
        Q_EMIT dataChanged(index(first, firstColumn), index(last, lastColumn));
    }
}

void TransactionTableModel::updateDisplayUnit()
{
    Q_EMIT headerDataChanged(Qt::Horizontal, Amount, Amount);
    // No index exists in an empty table. The roles are named, as a new unit changes only how the
    // amount is written.
    if (!rows.empty())
        Q_EMIT dataChanged(index(0, Amount), index(rowCount() - 1, Amount), {Qt::DisplayRole, FormattedAmountRole});
}

// ---- Sorting

bool TransactionTableModel::IsBefore(int column, int left, int right) const
{
    const CRow &a = GetRow(left), &b = GetRow(right);
    const auto &statusA = a.record.status, &statusB = b.record.status;
    int nOrder = 0;
    switch (column) {
    case Watchonly:
        nOrder = a.record.involvesWatchOnly - b.record.involvesWatchOnly;
        break;
    case Date:
        return std::tie(a.record.time, statusA.sortKey) < std::tie(b.record.time, statusB.sortKey);
    case Type:
        nOrder = typeRanks[a.record.type] - typeRanks[b.record.type];
        break;
    case ToAddress:
        nOrder = PayeeRank(left) - PayeeRank(right);
        break;
    case Amount:
        return a.record.GetAmount() < b.record.GetAmount();
    // The status column comes here with nOrder 0 and is sorted by sortKey alone, as are ties in
    // the columns above that set nOrder.
    default:
        break;
    }
    return nOrder == 0 ? statusA.sortKey < statusB.sortKey : nOrder < 0;
}

int TransactionTableModel::PayeeRank(int row) const
{
    // Made on the first question after a change and then used for the whole sort, which saves
    // joining and comparing texts for each pair. With the label in front, rows of one label stay
    // together and are ordered by address.
    if (payeeRanks.empty()) {
        std::vector<QString> texts;
        for (const CRow& each : rows)
            texts.push_back(each.label + kEndOfLabel + each.address);
        payeeRanks = GUIUtil::RankTexts(std::move(texts));
    }
    return payeeRanks[static_cast<size_t>(row)];
}

bool TransactionOrder::lessThan(const QModelIndex& left, const QModelIndex& right) const
{
    return Table().IsBefore(left.column(), left.row(), right.row());
}

// ---- What views show

QVariant TransactionTableModel::headerData(int section, Qt::Orientation orientation, int role) const
{
    if (orientation != Qt::Horizontal || section < 0 || section >= ColumnCount)
        return {};
    switch (role) {
    case Qt::DisplayRole: {
        const std::array<QString, ColumnCount> titles{"",
                                                      "",
                                                      tr("Date"),
                                                      tr("Type"),
                                                      tr("Address"),
                                                      MertuneUnits::getAmountColumnTitle(options.getDisplayUnit())};
        return titles[static_cast<size_t>(section)];
    }
    case Qt::TextAlignmentRole:
        return static_cast<int>((section == Amount ? Qt::AlignRight : Qt::AlignLeft) | Qt::AlignVCenter);
    case Qt::ToolTipRole: {
        const std::array<QString, ColumnCount> toolTips{
            tr("Transaction status. Hover over this field to show number of confirmations."),
            tr("Whether or not a watch-only address is involved in this transaction."),
            tr("Date and time that the transaction was received."),
            tr("Type of transaction."),
            tr("Destination address of transaction."),
            tr("Amount removed from or added to balance.")};
        return toolTips[static_cast<size_t>(section)];
    }
    default:
        return {};
    }
}

QVariant TransactionTableModel::data(const QModelIndex& index, int role) const
{
    if (!index.isValid() || index.row() >= rowCount())
        return {};
    const CRow& row = GetRow(index.row());
    const TransactionRecord& record = row.record;
    switch (role) {
    case Qt::DisplayRole:
        return DisplayText(row, index.column());
    case Qt::EditRole:
        return EditValue(row, index.column());
    case Qt::DecorationRole:
        return Decoration(row, index.column());
    case Qt::ToolTipRole:
        return ToolTip(row);
    case Qt::TextAlignmentRole:
        return headerData(index.column(), Qt::Horizontal, role);
    case Qt::ForegroundRole:
        return Foreground(row, index.column());
    case TypeRole:
        return int{record.type};
    case DateRole:
        return QDateTime::fromSecsSinceEpoch(record.time);
    case WatchonlyRole:
        return record.involvesWatchOnly;
    case WatchonlyDecorationRole:
        return Decoration(row, Watchonly);
    case AddressRole:
        return row.address;
    case LabelRole:
        return row.label;
    case AmountRole:
        // QVariant's constructors do not take every 64-bit integer type without ambiguity; qint64
        // is one that fits.
        return qint64{record.GetAmount()};
    case TxIDRole:
    case TxHashRole:
        return QString::fromStdString(record.getTxID());
    case ConfirmedRole:
        // Whether the amount counts for the balance, which is not the same as the status
        // Confirmed.
        return record.status.countsForBalance;
    case FormattedAmountRole:
        return AmountText(row);
    case StatusRole:
        return int{record.status.status};
    default:
        return {};
    }
}

QVariant TransactionTableModel::DisplayText(const CRow& row, int column) const
{
    switch (column) {
    case Date:
        return row.record.time == 0 ? QString() : GUIUtil::dateTimeStr(row.record.time);
    case Type:
        return GetTypeText(row.record.type);
    case ToAddress:
        return AddressText(row, false);
    case Amount:
        return row.record.status.countsForBalance ? AmountText(row) : "[" + AmountText(row) + "]";
    default:
        return {};
    }
}

QVariant TransactionTableModel::EditValue(const CRow& row, int column) const
{
    switch (column) {
    case Status:
        // The key as text, so whoever sorts by this role gets the order of IsBefore.
        return QString::fromStdString(row.record.status.sortKey.ToText());
    case Watchonly:
        return int{row.record.involvesWatchOnly};
    case Date:
        return qint64{row.record.time};
    case Type:
        return GetTypeText(row.record.type);
    case ToAddress:
        return AddressText(row, true);
    case Amount:
        return qint64{row.record.GetAmount()};
    default:
        return {};
    }
}

QVariant TransactionTableModel::Decoration(const CRow& row, int column) const
{
    if (column == Status)
        return StatusDecoration(row.record.status);
    if (column == Watchonly)
        return row.record.involvesWatchOnly ? QVariant(Icon("eye")) : QVariant();
    if (column != ToAddress)
        return {};
    switch (row.record.type) {
    case TransactionRecord::ReceivedWithAddress:
    case TransactionRecord::ReceivedFromOther:
        return Icon("tx_input");
    case TransactionRecord::SentToAddress:
    case TransactionRecord::SentToOther:
        return Icon("tx_output");
    default:
        return Icon(row.record.IsReward() ? "tx_mined" : "tx_inout");
    }
}

QVariant TransactionTableModel::StatusDecoration(const TransactionStatus& status) const
{
    constexpr int64_t kLastClock = 5; // transaction_1 to transaction_5 fill up
    switch (status.status) {
    case TransactionStatus::Confirmed:
        return Icon("transaction_confirmed");
    case TransactionStatus::Conflicted:
        return Icon("transaction_conflicted");
    case TransactionStatus::Confirming:
        // Confirming ends below 6 confirmations, so the icons 1 to 5 fit; min keeps to the last
        // one.
        return Icon(QString("transaction_%1").arg(std::min(status.depth, kLastClock)));
    case TransactionStatus::Immature:
        // Spreads the way to maturity over icons 1 to 4: with 11 blocks needed, depth 1 gives 4 /
        // 11 + 1 = 1, depth 6 gives 24 / 11 + 1 = 3 and depth 10 gives 40 / 11 + 1 = 4. maturesIn
        // is above 0 for this status, so the divisor is not 0.
        return Icon(QString("transaction_%1").arg(status.depth * 4 / (status.depth + status.maturesIn) + 1));
    case TransactionStatus::Unconfirmed:
    case TransactionStatus::ImmatureUnrelayed:
    case TransactionStatus::NotAccepted:
        return Icon("transaction_0");
    case TransactionStatus::Offline:
        return kOfflineColor;
    default:
        return kTextColor;
    }
}

// Reading a drawing takes long, and a view asks for each row.
QIcon TransactionTableModel::Icon(const QString& name) const
{
    // operator[] adds a null icon for a new name, which is then read once; later calls find it in
    // the cache.
    QIcon& icon = icons[name];
    if (icon.isNull())
        icon = QIcon(":/icons/" + name);
    return icon;
}

QString TransactionTableModel::StatusText(const TransactionStatus& status) const
{
    switch (status.status) {
    case TransactionStatus::OpenUntilBlock:
        return tr("Open for %n more block(s)", "", static_cast<int>(status.openFor));
    case TransactionStatus::OpenUntilDate:
        return tr("Open until %1").arg(GUIUtil::dateTimeStr(status.openFor));
    case TransactionStatus::Offline:
        return tr("Offline");
    case TransactionStatus::Unconfirmed:
        return tr("Unconfirmed");
    case TransactionStatus::Confirming:
        return tr("Confirming (%1 of %2 recommended confirmations)")
            .arg(status.depth)
            .arg(TransactionRecord::RecommendedNumConfirmations);
    case TransactionStatus::Confirmed:
        // A settled row with depth 6 from height 100 shows 6 + 150 - 100 = 56 once the tip is at
        // 150.
        return tr("Confirmed (%1 confirmations)").arg(status.GetDepthAt(nHeight));
    case TransactionStatus::Conflicted:
        return tr("Conflicted");
    case TransactionStatus::Immature:
        return tr("Immature (%1 confirmations, will be available after %2)")
            .arg(status.depth)
            .arg(status.depth + status.maturesIn);
    case TransactionStatus::ImmatureUnrelayed:
        return tr("This block was not received by any other nodes and will probably not be accepted!");
    case TransactionStatus::NotAccepted:
        return tr("Orphan Block - Generated but not accepted. This does not impact your holdings.");
    }
    // Reached only by a value outside the enum, as each status has its text above.
    return {};
}

QString TransactionTableModel::AddressText(const CRow& row, bool fDetails) const
{
    // The label alone is shown only when there is one and no details are wanted; else the address
    // follows in parentheses.
    if (HasWalletAddress(row.record.type))
        return row.label.isEmpty() || fDetails ? row.label + " (" + row.address + ")" : row.label;
    const bool fNamed =
        row.record.type == TransactionRecord::SentToOther || row.record.type == TransactionRecord::ReceivedFromOther;
    return (fNamed ? row.address : tr("(n/a)")) +
           (fDetails && row.record.involvesWatchOnly ? " (" + tr("watch-only") + ")" : "");
}

QString TransactionTableModel::AmountText(const CRow& row) const
{
    // The unit is read at each call, so updateDisplayUnit only has to announce the amounts.
    return MertuneUnits::format(options.getDisplayUnit(), row.record.GetAmount(), false, MertuneUnits::separatorNever);
}

QString TransactionTableModel::ToolTip(const CRow& row) const
{
    const TransactionRecord::Type type = row.record.type;
    const QString text = StatusText(row.record.status) + "\n" + GetTypeText(type);
    // Relies on the order of TransactionRecord::Type: this range takes in MasternodeReward, and
    // leaves out Mined, Minted and PaymentToSelf.
    const bool fFromOrTo = type >= TransactionRecord::SentToAddress && type <= TransactionRecord::ReceivedFromOther;
    return fFromOrTo ? text + " " + AddressText(row, true) : text;
}

QColor TransactionTableModel::Foreground(const CRow& row, int column) const
{
    const TransactionStatus::Status status = row.record.status.status;
    // Rewards are dealt with first, so the colours for waiting or for loss below do not reach
    // them.
    if (row.record.IsReward())
        return IsLost(status) ? kLostRewardColor : kRewardColor;
    if (status == TransactionStatus::Unconfirmed || status == TransactionStatus::Immature)
        return kWaitingColor;
    // A lost transaction is coloured in all columns, a negative amount only in its own.
    if (IsLost(status) || (column == Amount && row.record.GetAmount() < 0))
        return kNegativeColor;
    return column == ToAddress && HasWalletAddress(row.record.type) && row.label.isEmpty() ? kPaleColor : kTextColor;
}
