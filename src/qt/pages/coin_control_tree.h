#pragma once

#include "chaindata/transaction.h"
#include "qt/models/wallet_coins.h"

#include <QIcon>
#include <QString>
#include <QTreeWidget>

#include <map>
#include <set>
#include <vector>

class AddressTableModel;

// The coins of a wallet with boxes to tick them, as one list or under the addresses that brought them. Who is locked
// cannot be ticked. Texts are made when they are painted: a wallet may have many thousand coins.
class CoinControlTreeWidget : public QTreeWidget
{
    Q_OBJECT

public:
    enum Column
    {
        COL_CHECK,
        COL_AMOUNT,
        COL_LABEL,
        COL_ADDRESS,
        COL_KIND,
        COL_DATE,
        COL_CONFIRMS,
        COL_PRIORITY,
    };

    struct CCoins
    {
        std::map<QString, std::vector<CWalletCoin>> byAddress;
        std::set<COutPoint> locked;
        bool fPaidTogether = false; // shared coins can be ticked, too
        double dPriorityEstimate = 0;
        int unit = 0;
    };

    explicit CoinControlTreeWidget(QWidget* parent);

    // Ticks what was chosen and still can be.
    void Show(CCoins shown, const std::set<COutPoint>& wanted, const AddressTableModel& addresses, bool fByAddress);
    void SetLocked(std::set<COutPoint> locked);
    void SortBy(int column, Qt::SortOrder order);
    void ChooseAll(bool fChoose);

    const CCoins& GetCoins() const { return coins; }
    std::vector<CWalletCoin> ListChosen() const;
    // Null for the row of an address.
    static const CWalletCoin* CoinOf(const QTreeWidgetItem& item);

Q_SIGNALS:
    void chosenChanged();

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    class CRow;

    bool IsFree(const CWalletCoin& coin) const;
    void Choose(const CWalletCoin& coin, bool fChoose);
    // After what changes many rows.
    void Refresh();

    const QIcon lockIcon;
    CCoins coins;
    std::set<COutPoint> chosen;
    int sortedColumn = COL_AMOUNT;
    Qt::SortOrder sortedOrder = Qt::DescendingOrder;
};
