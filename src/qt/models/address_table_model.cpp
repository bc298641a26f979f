/*
 * Shows the wallet's address book as a table of labels and addresses and turns edits into wallet
 * writes. The rows are sorted by address, which the binary search in Find depends on, and they
 * change only in Update, when the wallet reports. Edits and removals are checked against the rows
 * and queued with WriteSoon. addRow uses WriteNow and AskWallet instead, because it has to return
 * the address or a reason. Both editRow and addRow leave their outcome in editResult.
 */
#include "qt/models/address_table_model.h"

#include "qt/kit/fields.h"
#include "qt/models/wallet_model.h"
#include "qt/models/worker.h"
#include "script/address.h"
#include "wallet/address_book.h"
#include "wallet/key_pool.h"

#include <algorithm>
#include <optional>

namespace {

CTxDestination DestinationOf(const std::string& strAddress)
{
    return CEncodedAddress(strAddress).GetDestination();
}

// The new entry comes before the old one goes, so that no failure loses both.
bool WriteEntry(CWallet& wallet, const AddressBookRow& old, const std::string& strLabel, const std::string& strAddress)
{
    const char* pszPurpose = old.kind == AddressBookRow::Sending     ? "send"
                             : old.kind == AddressBookRow::Receiving ? "receive"
                                                                     : ""; // as it is
    // When only the label changes, the first call overwrites the entry and the address comparison
    // skips the deletion, which would otherwise remove what was just written. If the first call
    // fails, the old entry is left alone.
    return wallet.SetAddressBookEntry(DestinationOf(strAddress), strLabel, pszPurpose) &&
           (strAddress == old.address || wallet.DeleteAddressBookEntry(DestinationOf(old.address)));
}

} // namespace

AddressTableModel::AddressTableModel(WalletModel& walletModelIn)
    : QAbstractTableModel(&walletModelIn), walletModel(walletModelIn)
{}

int AddressTableModel::rowCount(const QModelIndex& parent) const
{
    // Only the invisible root has rows. A table must answer 0 for a valid parent, or views would
    // take its cells for branches of a tree.
    return parent.isValid() ? 0 : static_cast<int>(rows.size());
}

int AddressTableModel::columnCount(const QModelIndex& parent) const
{
    return parent.isValid() ? 0 : int{ColumnCount};
}

QVariant AddressTableModel::data(const QModelIndex& index, int role) const
{
    if (!index.isValid() || index.row() >= rowCount())
        return {};
    const AddressBookRow& row = rows[static_cast<size_t>(index.row())];
    switch (role) {
    case Qt::DisplayRole:
        // The placeholder is for display only. EditRole returns the empty label itself, so an
        // editor does not start with "(no label)" as its text.
        if (index.column() == LabelColumn && row.label.empty())
            return tr("(no label)");
        [[fallthrough]];
    case Qt::EditRole:
        return QString::fromStdString(index.column() == LabelColumn ? row.label : row.address);
    case Qt::FontRole:
        return index.column() == AddressColumn ? QVariant(GUIUtil::fixedPitchFont()) : QVariant();
    case KindRole:
        if (row.kind != AddressBookRow::Hidden)
            return row.kind == AddressBookRow::Sending ? SendTag : ReceiveTag;
        return {};
    default:
        return {};
    }
}

QVariant AddressTableModel::headerData(int section, Qt::Orientation orientation, int role) const
{
    if (orientation != Qt::Horizontal || role != Qt::DisplayRole || section < 0 || section >= ColumnCount)
        return {};
    return section == LabelColumn ? tr("Label") : tr("Address");
}

Qt::ItemFlags AddressTableModel::flags(const QModelIndex& index) const
{
    if (!index.isValid() || index.row() >= rowCount())
        return Qt::NoItemFlags;
    const AddressBookRow::Kind kind = rows[static_cast<size_t>(index.row())].kind;
    // Both columns of a sending row can be edited, but only the label of a receiving one. editRow
    // enforces the same for callers that do not ask for the flags.
    const bool fEditable =
        kind == AddressBookRow::Sending || (kind == AddressBookRow::Receiving && index.column() == LabelColumn);
    return Qt::ItemIsSelectable | Qt::ItemIsEnabled | (fEditable ? Qt::ItemIsEditable : Qt::NoItemFlags);
}

bool AddressTableModel::setData(const QModelIndex& index, const QVariant& value, int role)
{
    if (!index.isValid() || index.row() >= rowCount() || role != Qt::EditRole)
        return false;
    const AddressBookRow& row = rows[static_cast<size_t>(index.row())];
    // The column that was not edited is passed on from the row, as editRow expects the full pair
    // and works out itself what has changed.
    return index.column() == LabelColumn ? editRow(index.row(), value.toString(), QString::fromStdString(row.address))
                                         : editRow(index.row(), QString::fromStdString(row.label), value.toString());
}

bool AddressTableModel::editRow(int row, const QString& label, const QString& address)
{
    editResult = EditOk;
    const AddressBookRow& old = rows.at(static_cast<size_t>(row));
    const std::string strLabel = label.toStdString(), strAddress = address.toStdString();
    const bool fMoved = strAddress != old.address;
    if (fMoved && !WalletModel::validateAddress(address))
        return Refuse(EditInvalidAddress);
    // A new address is accepted only for a sending row, even if the label stays the same. With the
    // old address, the label has to differ. So changing ("Bob", A) to ("Bob", B) goes on for a
    // payee, while saving ("Bob", A) again ends here.
    if (fMoved ? old.kind != AddressBookRow::Sending : strLabel == old.label)
        return Refuse(EditNoChange);
    if (fMoved && FindRow(strAddress) != -1)
        return Refuse(EditDuplicateAddress);
    // The lambda holds copies, including one of the row behind the reference old, because Update
    // may move or replace rows before the wallet gets to it. Returning true means that the change
    // was accepted for writing, not that it is stored.
    walletModel.WriteSoon(
        [old, strLabel, strAddress](CWallet& wallet) { return WriteEntry(wallet, old, strLabel, strAddress); });
    return true;
}

bool AddressTableModel::Refuse(EditResult result)
{
    editResult = result;
    return false;
}

bool AddressTableModel::removeRows(int row, int count, const QModelIndex&)
{
    if (count != 1 || row < 0 || row >= rowCount())
        return false;
    const AddressBookRow& removed = rows[static_cast<size_t>(row)];
    if (removed.kind == AddressBookRow::Receiving)
        return false;
    // There is no beginRemoveRows here: the row stays until the wallet reports the deletion and
    // Update takes it out. The address is copied because removed refers into rows, which may have
    // changed by then.
    walletModel.WriteSoon([strAddress = removed.address](CWallet& wallet) {
        return wallet.DeleteAddressBookEntry(DestinationOf(strAddress));
    });
    return true;
}

QString AddressTableModel::addRow(const QString& type, const QString& label, const QString& address)
{
    // Both input and output: AddReceivingRow replaces it with the address of a fresh key, so the
    // address passed in plays no part for ReceiveTag.
    std::string strAddress = address.toStdString();
    editResult = EditOk;
    if (type != SendTag && type != ReceiveTag)
        return {};
    editResult = type == SendTag ? AddSendingRow(label.toStdString(), strAddress)
                                 : AddReceivingRow(label.toStdString(), strAddress);
    return editResult == EditOk ? QString::fromStdString(strAddress) : QString();
}

AddressTableModel::EditResult AddressTableModel::AddSendingRow(const std::string& strLabel,
                                                               const std::string& strAddress)
{
    if (!CEncodedAddress(strAddress).IsValid())
        return EditInvalidAddress;
    // The rows may not know it yet, and the user's own address would become a payee's.
    bool fTwice = false;
    // The lookup and the write happen under one lock, so no other thread can add the address
    // between them. A duplicate returns true, so that it does not pass for a failed write.
    const bool fWritten = walletModel.WriteNow([&](CWallet& wallet) {
        LOCK(wallet.cs_wallet);
        const CTxDestination destination = DestinationOf(strAddress);
        fTwice = wallet.addressBook.GetEntries().contains(destination);
        return fTwice || wallet.SetAddressBookEntry(destination, strLabel, "send");
    });
    // The duplicate has to be tested first, since fWritten is true in that case as well.
    return fTwice ? EditDuplicateAddress : fWritten ? EditOk : EditWriteFailed;
}

// A locked wallet has no new keys once its pool is empty.
AddressTableModel::EditResult AddressTableModel::AddReceivingRow(const std::string& strLabel, std::string& strAddress)
{
    CPubKey pubkey;
    const auto draw = [&pubkey](CWallet& wallet) {
        LOCK(wallet.cs_wallet);
        return wallet.keyPool.DrawKeyFromPool(pubkey);
    };
    // The first attempt needs no passphrase as long as the pool has a key. Only when it fails is
    // the user asked to unlock, and then the draw is tried once more.
    if (!walletModel.AskWallet(draw)) {
        if (!walletModel.requestUnlock(PassphraseContext::UnlockFull))
            return EditUnlockFailed;
        if (!walletModel.AskWallet(draw))
            return EditKeyGenerationFailed;
    }
    // This is set before the entry is written, but addRow returns it only if the result is EditOk.
    strAddress = CEncodedAddress(pubkey.GetID()).ToBase58();
    return walletModel.WriteNow(
               [&](CWallet& wallet) { return wallet.SetAddressBookEntry(pubkey.GetID(), strLabel, "receive"); })
               ? EditOk
               : EditWriteFailed;
}

std::vector<AddressBookRow>::const_iterator AddressTableModel::Find(const std::string& strAddress) const
{
    // Gives the first row whose address is not smaller, which need not be a match. With rows A and
    // C, looking for B gives C: FindRow compares and answers -1, while Update inserts B at that
    // place, which keeps the order.
    return std::ranges::lower_bound(rows, strAddress, {}, &AddressBookRow::address);
}

int AddressTableModel::FindRow(const std::string& strAddress) const
{
    const auto found = Find(strAddress);
    return found != rows.end() && found->address == strAddress ? static_cast<int>(found - rows.begin()) : -1;
}

int AddressTableModel::lookupAddress(const QString& address) const
{
    return FindRow(address.toStdString());
}

QString AddressTableModel::labelForAddress(const QString& address) const
{
    const int row = lookupAddress(address);
    return row == -1 ? QString() : QString::fromStdString(rows[static_cast<size_t>(row)].label);
}

void AddressTableModel::Update(const std::vector<AddressBookRow>& changed, const std::vector<std::string>& removed)
{
    // The whole batch is announced as one insertion, rows 0 to 2 for three entries. Sorting has to
    // be done before endInsertRows, because views may read the rows as soon as it is called.
    if (rows.empty() && !changed.empty()) { // the first time, with the whole book
        beginInsertRows({}, 0, static_cast<int>(changed.size()) - 1);
        rows = changed;
        std::ranges::sort(rows, {}, &AddressBookRow::address);
        endInsertRows();
        return;
    }
    for (const AddressBookRow& row : changed) {
        const auto place = Find(row.address);
        const auto n = static_cast<int>(place - rows.begin());
        if (place != rows.end() && place->address == row.address) {
            // The address is the sort key and is equal here, so the row can be replaced where it
            // stands.
            rows[static_cast<size_t>(n)] = row;
            Q_EMIT dataChanged(index(n, 0), index(n, ColumnCount - 1));
            continue;
        }
        beginInsertRows({}, n, n);
        rows.insert(place, row);
        endInsertRows();
    }
    for (const std::string& strAddress : removed)
        if (const int n = FindRow(strAddress); n != -1) {
            // The position is looked up anew for each address, since every erase shifts the rows
            // behind it. Addresses without a row are passed over.
            beginRemoveRows({}, n, n);
            rows.erase(rows.begin() + n);
            endRemoveRows();
        }
}
