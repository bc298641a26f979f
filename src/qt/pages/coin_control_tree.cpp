/*
 * Shows a wallet's coins as rows with boxes and keeps the set of ticked outputs. The rows store no
 * tick of their own: they point into the coins of the tree and work out what to paint from its
 * chosen and locked sets. A click or the space key reaches a row's setData, which hands the coins
 * concerned to Choose and then calls Refresh once to repaint and signal. So Show has to drop the
 * old rows before it replaces the coins, and to replace them before it builds new rows.
 */
#include "qt/pages/coin_control_tree.h"

#include "qt/kit/texts.h"
#include "qt/kit/units.h"
#include "qt/models/address_table_model.h"
#include "qt/pages/coin_summary.h"

#include <QCoreApplication>
#include <QHeaderView>
#include <QKeyEvent>
#include <QList>
#include <QSignalBlocker>
#include <QTreeWidgetItemIterator>

#include <algorithm>
#include <iterator>
#include <utility>

namespace {

// The context is a fixed name, not that of this class; PriorityWord marks its words for the same
// one, so they are found here too.
QString Text(const char* text)
{
    return QCoreApplication::translate("CoinControlDialog", text);
}

QString LabelOf(const QString& address, const AddressTableModel& addresses)
{
    const QString label = addresses.labelForAddress(address);
    return label.isEmpty() ? Text(QT_TRANSLATE_NOOP("CoinControlDialog", "(no label)")) : label;
}

} // namespace

// A coin, or an address with its coins.
class CoinControlTreeWidget::CRow : public QTreeWidgetItem
{
public:
    // UpdateFlags asks the tree whether the coin is free, so the tree's coins must be in place
    // before a row is made.
    CRow(CoinControlTreeWidget& treeIn, const CWalletCoin* pCoinIn, const CChosenCoins& together)
        : tree(treeIn), pCoin(pCoinIn), nAmount(together.nAmount), dPriority(together.GetPriority())
    {
        UpdateFlags();
    }

    void UpdateFlags()
    {
        const bool fFree = !pCoin || tree.IsFree(*pCoin);
        setFlags(Qt::ItemIsSelectable | Qt::ItemIsUserCheckable | (fFree ? Qt::ItemIsEnabled : Qt::NoItemFlags));
    }

    QVariant data(int column, int role) const override
    {
        switch (role) {
        case Qt::DisplayRole:
            return TextOf(column);
        case Qt::ToolTipRole:
            return column == COL_LABEL && !labelTip.isEmpty() ? labelTip : TextOf(column);
        case Qt::CheckStateRole:
            return column == COL_CHECK ? GetCheckState() : QVariant();
        case Qt::DecorationRole:
            return column == COL_CHECK && pCoin && !tree.IsFree(*pCoin) ? tree.lockIcon : QVariant();
        default:
            return {};
        }
    }
    // Only boxes can be changed.
    void setData(int column, int role, const QVariant& value) override
    {
        if (column != COL_CHECK || role != Qt::CheckStateRole)
            return;
        // An address passes the tick on to its coins; a coin has no children, so the loop is then
        // empty. The base class is not called: the set in the tree stays the only record of ticks.
        const bool fChoose = value.toInt() == Qt::Checked;
        if (pCoin)
            tree.Choose(*pCoin, fChoose);
        for (int i = 0; i < childCount(); ++i)
            tree.Choose(*CoinOf(*child(i)), fChoose);
        tree.Refresh();
    }
    bool operator<(const QTreeWidgetItem& item) const override
    {
        const auto& other = static_cast<const CRow&>(item);
        // Amounts, dates, depths and priorities are compared as numbers; as text, 10 would come
        // before 9. Address rows have no date or depth, so by these they count as equal.
        switch (const int column = tree.sortedColumn) {
        case COL_AMOUNT:
            return nAmount < other.nAmount;
        case COL_DATE:
            return pCoin && other.pCoin && pCoin->nTime < other.pCoin->nTime;
        case COL_CONFIRMS:
            return pCoin && other.pCoin && pCoin->nDepth < other.pCoin->nDepth;
        case COL_PRIORITY:
            return dPriority < other.dPriority;
        default:
            return TextOf(column).compare(other.TextOf(column), Qt::CaseInsensitive) < 0;
        }
    }

    const CWalletCoin* Coin() const { return pCoin; }
    QString label, labelTip, address;

private:
    QString TextOf(int column) const
    {
        switch (column) {
        case COL_CHECK:
            return pCoin ? QString() : QString("(%1)").arg(childCount());
        case COL_AMOUNT:
            return MertuneUnits::format(tree.coins.unit, nAmount);
        case COL_LABEL:
            return label;
        case COL_ADDRESS:
            return address;
        case COL_PRIORITY:
            return Text(PriorityWord(dPriority, tree.coins.dPriorityEstimate));
        default:
            break;
        }
        if (!pCoin)
            return {};
        switch (column) {
        case COL_KIND:
            return pCoin->fShared ? "MultiSig" : "Personal";
        case COL_DATE:
            return GUIUtil::dateTimeStr(pCoin->nTime);
        default:
            return QString::number(pCoin->nDepth);
        }
    }
    // An address has that of its coins, but for those that nobody can tick.
    Qt::CheckState GetCheckState() const
    {
        if (pCoin)
            return tree.chosen.contains(pCoin->out) ? Qt::Checked : Qt::Unchecked;
        // With three coins, one of them locked, two ticks give 2 == 2 and a full tick; one tick
        // gives a partial one. Zero is asked first: an address with nothing but locked coins has 0
        // == 0 and would look ticked.
        int nFree = 0, nChosen = 0;
        for (int i = 0; i < childCount(); ++i) {
            const CWalletCoin& coin = *CoinOf(*child(i));
            nFree += tree.IsFree(coin);
            nChosen += tree.chosen.contains(coin.out);
        }
        if (nChosen == 0)
            return Qt::Unchecked;
        return nChosen == nFree ? Qt::Checked : Qt::PartiallyChecked;
    }

    CoinControlTreeWidget& tree;
    // Points into the coins of the tree, so it holds only until Show replaces them; null for an
    // address.
    const CWalletCoin* const pCoin;
    const CAmount nAmount;
    const double dPriority;
};

CoinControlTreeWidget::CoinControlTreeWidget(QWidget* parent) : QTreeWidget(parent), lockIcon(":/icons/lock_closed")
{
    header()->setSectionsClickable(true);
    header()->setSortIndicatorShown(true);
    connect(header(), &QHeaderView::sectionClicked, this, [this](int column) {
        // By now the header has moved its arrow to the clicked column, so for the boxes it is put
        // back to the order that still holds.
        if (column == COL_CHECK) // has no order
            header()->setSortIndicator(sortedColumn, sortedOrder);
        else
            SortBy(column, header()->sortIndicatorOrder());
    });
}

// The cast is unchecked and relies on Show filling the tree with nothing but CRow items.
const CWalletCoin* CoinControlTreeWidget::CoinOf(const QTreeWidgetItem& item)
{
    return static_cast<const CRow&>(item).Coin();
}

void CoinControlTreeWidget::SortBy(int column, Qt::SortOrder order)
{
    // Stored first, because the rows read sortedColumn while sortItems compares them.
    sortedColumn = column;
    sortedOrder = order;
    sortItems(column, order);
}

void CoinControlTreeWidget::Show(CCoins shown, const std::set<COutPoint>& wanted, const AddressTableModel& addresses,
                                 bool fByAddress)
{
    clear(); // the rows look into the coins
    coins = std::move(shown);
    chosen.clear();
    QList<QTreeWidgetItem*> rows;
    for (const auto& [address, list] : coins.byAddress) {
        const QString label = LabelOf(address, addresses);
        CRow* const group = fByAddress ? new CRow(*this, nullptr, CChosenCoins(list)) : nullptr;
        if (group) {
            group->label = label;
            group->address = address;
            rows << group;
        }
        for (const CWalletCoin& coin : list) {
            auto* const row = new CRow(*this, &coin, CChosenCoins({coin}));
            // A coin listed under an address other than its own is change. Within a group, a coin
            // at the group's address gets no label or address, as its parent row shows both.
            if (const QString own = QString::fromStdString(coin.strAddress); own != address) {
                row->label = Text(QT_TRANSLATE_NOOP("CoinControlDialog", "(change)"));
                row->labelTip = Text(QT_TRANSLATE_NOOP("CoinControlDialog", "change from %1 (%2)")).arg(label, address);
                row->address = own;
            } else if (!group) {
                row->label = label;
                row->address = address;
            }
            // Leaves out a wanted coin that is not free, for example one that is locked now.
            Choose(coin, wanted.contains(coin.out));
            if (group)
                group->addChild(row);
            else
                rows << row;
        }
    }
    addTopLevelItems(rows);
    // Has to follow addTopLevelItems, as the view keeps what is expanded. A partly ticked address
    // opens to show which coins are meant; the others stay closed.
    for (QTreeWidgetItem* row : std::as_const(rows))
        row->setExpanded(row->checkState(COL_CHECK) == Qt::PartiallyChecked);
    setAlternatingRowColors(!fByAddress);
    setRootIsDecorated(fByAddress);
    SortBy(sortedColumn, sortedOrder);
    Refresh();
}

bool CoinControlTreeWidget::IsFree(const CWalletCoin& coin) const
{
    return (coins.fPaidTogether || !coin.fShared) && !coins.locked.contains(coin.out);
}

// Keeps the rule that chosen holds free coins only: ticking one that is not free removes it
// instead. It signals nothing, so callers can loop over many coins and call Refresh once.
void CoinControlTreeWidget::Choose(const CWalletCoin& coin, bool fChoose)
{
    if (fChoose && IsFree(coin))
        chosen.insert(coin.out);
    else
        chosen.erase(coin.out);
}

void CoinControlTreeWidget::ChooseAll(bool fChoose)
{
    for (const auto& [address, list] : coins.byAddress)
        for (const CWalletCoin& coin : list)
            Choose(coin, fChoose);
    Refresh();
}

void CoinControlTreeWidget::SetLocked(std::set<COutPoint> locked)
{
    coins.locked = std::move(locked);
    std::erase_if(chosen, [this](const COutPoint& out) { return coins.locked.contains(out); });
    // Silences the model alone: chosenChanged comes from the tree and still goes out in Refresh,
    // whose repaint also shows the new flags.
    const QSignalBlocker quiet(model()); // one row after the other would take a second
    for (QTreeWidgetItemIterator row(this); *row; ++row)
        static_cast<CRow*>(*row)->UpdateFlags();
    Refresh();
}

std::vector<CWalletCoin> CoinControlTreeWidget::ListChosen() const
{
    std::vector<CWalletCoin> list;
    // The result follows the order of byAddress, not that of ticking or of the sorted rows.
    for (const auto& [address, all] : coins.byAddress)
        std::ranges::copy_if(all, std::back_inserter(list),
                             [this](const CWalletCoin& coin) { return chosen.contains(coin.out); });
    return list;
}

void CoinControlTreeWidget::Refresh()
{
    viewport()->update();
    Q_EMIT chosenChanged();
}

void CoinControlTreeWidget::keyPressEvent(QKeyEvent* event)
{
    if (event->key() != Qt::Key_Space)
        return QTreeWidget::keyPressEvent(event);
    // Ends in setData, so an address takes its coins along and a partly ticked one becomes fully
    // ticked. On a locked coin Choose refuses the tick.
    if (QTreeWidgetItem* const row = currentItem()) // whichever column is the current one
        row->setCheckState(COL_CHECK, row->checkState(COL_CHECK) == Qt::Checked ? Qt::Unchecked : Qt::Checked);
}
