#pragma once

#include "qt/models/wallet_feed.h"

#include <QAbstractTableModel>
#include <QString>

#include <string>
#include <vector>

class WalletModel;

// The address book, by address. Edits go to the wallet, which then tells of them: until then the rows stay.
class AddressTableModel : public QAbstractTableModel
{
    Q_OBJECT

public:
    enum ColumnIndex
    {
        LabelColumn,
        AddressColumn,
        ColumnCount
    };
    // SendTag or ReceiveTag; nothing for rows that no view shows.
    static constexpr int KindRole = Qt::UserRole;
    static constexpr const char* SendTag = "S";
    static constexpr const char* ReceiveTag = "R";

    enum EditResult
    {
        EditOk,
        EditNoChange,
        EditInvalidAddress,
        EditDuplicateAddress,
        EditUnlockFailed,
        EditKeyGenerationFailed,
        EditWriteFailed, // the user has been told
    };
    // Of the last addRow, editRow or setData.
    EditResult getEditStatus() const { return editResult; }

    explicit AddressTableModel(WalletModel& walletModelIn);

    int rowCount(const QModelIndex& parent = {}) const override;
    int columnCount(const QModelIndex& parent = {}) const override;
    QVariant data(const QModelIndex& index, int role = Qt::DisplayRole) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;
    Qt::ItemFlags flags(const QModelIndex& index) const override;

    // These check against the rows and return at once. When the wallet cannot store the change, the user is told.
    bool setData(const QModelIndex& index, const QVariant& value, int role = Qt::EditRole) override;
    bool editRow(int row, const QString& label, const QString& address);          // the address only of a sending one
    bool removeRows(int row, int count, const QModelIndex& parent = {}) override; // one; never a receiving one

    // For buttons: waits for the wallet. With ReceiveTag the address is a new one of ours. Returns the address, or
    // nothing when the editing status tells why not.
    QString addRow(const QString& type, const QString& label, const QString& address);

    int lookupAddress(const QString& address) const; // -1 when it is not there
    QString labelForAddress(const QString& address) const;

    // What the wallet tells.
    void Update(const std::vector<AddressBookRow>& changed, const std::vector<std::string>& removed);

private:
    std::vector<AddressBookRow>::const_iterator Find(const std::string& strAddress) const;
    int FindRow(const std::string& strAddress) const;
    EditResult AddSendingRow(const std::string& strLabel, const std::string& strAddress);
    EditResult AddReceivingRow(const std::string& strLabel, std::string& strAddress);
    bool Refuse(EditResult result);

    WalletModel& walletModel;
    std::vector<AddressBookRow> rows;
    EditResult editResult = EditOk;
};
