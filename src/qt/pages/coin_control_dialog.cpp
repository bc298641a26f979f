/*
 * Shows the wallet's coins, lets the user tick and lock them, and keeps the figures of the payment
 * up to date. setModel() has to come before the dialog is used, since the other steps need the
 * model. It connects the signals and calls rebuildTree(), which gathers coins and locks and hands
 * them to the tree. From then on the tree holds the ticks and locks, and the dialog reads them
 * from there. A changed tick leads to UpdateSummary(); a changed lock goes to the model first and
 * then to the tree. Mode and sorting are kept in the settings between dialogs.
 */
#include "qt/pages/coin_control_dialog.h"

#include "mempool/mempool.h"
#include "qt/kit/desktop.h"
#include "qt/kit/texts.h"
#include "qt/models/options_model.h"
#include "qt/models/wallet_model.h"
#include "qt/pages/summary_labels.h"
#include "ui_coin_control_dialog.h"

#include <QHeaderView>
#include <QMenu>
#include <QMessageBox>
#include <QSettings>

#include <algorithm>
#include <utility>

using Tree = CoinControlTreeWidget;

namespace {

void SetUpColumns(Tree& tree)
{
    const QFontMetrics metrics = tree.fontMetrics();
    const QString date = GUIUtil::dateTimeStr(972'766'080); // a wide one
    // Each column comes with a sample of its widest usual text. The first pair is spelled out to
    // give the whole list its type.
    for (const auto& [column, text] : {std::pair<Tree::Column, QString>(Tree::COL_CHECK, "(0000)"),
                                       {Tree::COL_AMOUNT, "0 000 000.00000000"},
                                       {Tree::COL_KIND, "MultiSig"},
                                       {Tree::COL_DATE, date},
                                       {Tree::COL_CONFIRMS, {}},
                                       {Tree::COL_PRIORITY, "medium-high"}}) {
        const QString title = tree.headerItem()->text(column) + "  "; // and the arrow
        // The wider of sample and title counts. The confirmations have an empty sample, so their
        // title decides.
        tree.setColumnWidth(column, std::max(metrics.horizontalAdvance(text), metrics.horizontalAdvance(title)) + 14);
    }
    for (const Tree::Column column : {Tree::COL_LABEL, Tree::COL_ADDRESS})
        tree.header()->setSectionResizeMode(column, QHeaderView::Stretch);
    for (const Tree::Column column : // who clicks on a header wants the largest or the newest first
         {Tree::COL_AMOUNT, Tree::COL_KIND, Tree::COL_DATE, Tree::COL_CONFIRMS, Tree::COL_PRIORITY})
        tree.model()->setHeaderData(column, Qt::Horizontal, Qt::DescendingOrder, Qt::InitialSortOrderRole);
}

} // namespace

CoinControlDialog::CoinControlDialog(QWidget* parent, bool multisigModeIn)
    : QDialog(parent, Qt::WindowSystemMenuHint | Qt::WindowTitleHint | Qt::WindowCloseButtonHint),
      ui(std::make_unique<Ui::CoinControlDialog>()),
      multisigMode(multisigModeIn)
{
    ui->setupUi(this);
    AddCopyActions(*this);

    SetUpColumns(*ui->treeWidget);

    const QSettings settings;
    // The setting is true for the list, hence the negation. This comes before setModel() connects
    // the button, so it does not rebuild a tree that has no model yet.
    ui->radioTreeMode->setChecked(!settings.value("nCoinControlMode", true).toBool());
    const int nColumn = settings.value("nCoinControlSortColumn", Tree::COL_AMOUNT).toInt();
    // The settings may hold any number. A column outside the range, or the one with the ticks,
    // gives way to the amount, and whatever is not ascending counts as descending.
    ui->treeWidget->SortBy(nColumn > Tree::COL_CHECK && nColumn <= Tree::COL_PRIORITY ? nColumn : Tree::COL_AMOUNT,
                           settings.value("nCoinControlSortOrder", Qt::DescendingOrder).toInt() == Qt::AscendingOrder
                               ? Qt::AscendingOrder
                               : Qt::DescendingOrder);
}

CoinControlDialog::~CoinControlDialog()
{
    QSettings settings;
    settings.setValue("nCoinControlMode", ui->radioListMode->isChecked());
    settings.setValue("nCoinControlSortColumn", ui->treeWidget->header()->sortIndicatorSection());
    // Kept as a plain number, which the constructor reads back with toInt().
    settings.setValue("nCoinControlSortOrder", int{ui->treeWidget->header()->sortIndicatorOrder()});
}

void CoinControlDialog::setModel(WalletModel* pModel, const CPlannedPayment& planned,
                                 const std::vector<CWalletCoin>& chosen)
{
    model = pModel;
    payment = planned;
    // The connections stand before the first rebuildTree() below, so that its signal already
    // reaches UpdateSummary(), which nothing here calls directly.
    connect(ui->treeWidget, &Tree::chosenChanged, this, &CoinControlDialog::UpdateSummary);
    connect(ui->treeWidget, &Tree::customContextMenuRequested, this, &CoinControlDialog::showMenu);
    // One of the two radio buttons is enough, as it toggles in both directions. The ticks are read
    // from the old tree and carried into the new one.
    connect(ui->radioTreeMode, &QRadioButton::toggled, this, [this] { rebuildTree(getChosen()); });
    // One button for both: it ticks all coins if none is ticked, and otherwise clears the ticks.
    // With some ticked, it takes two clicks to tick them all.
    connect(ui->pushButtonSelectAll, &QPushButton::clicked, this,
            [this] { ui->treeWidget->ChooseAll(getChosen().empty()); });
    connect(ui->pushButtonToggleLock, &QPushButton::clicked, this, &CoinControlDialog::buttonToggleLockClicked);
    rebuildTree(chosen);
}

std::vector<CWalletCoin> CoinControlDialog::getChosen() const
{
    return ui->treeWidget->ListChosen();
}

void CoinControlDialog::rebuildTree(const std::vector<CWalletCoin>& chosen)
{
    const std::vector<COutPoint> locked = model->listLockedOutpoints();
    Tree::CCoins coins{.byAddress = model->listCoins(),
                       .locked = {locked.begin(), locked.end()},
                       .fPaidTogether = multisigMode,
                       .dPriorityEstimate =
                           model->getMemPool().EstimatePriorityFor(payment.settings.nConfirmTargetBlocks),
                       .unit = model->getOptionsModel()->getDisplayUnit()};
    // Otherwise shared coins stay in the list, where the tree shows them but does not let them be
    // ticked.
    if (multisigMode) {
        for (auto& [address, list] : coins.byAddress)
            std::erase_if(list, [](const CWalletCoin& coin) { return !coin.fShared; });
        // A second pass, because the loop above must not erase from the map it walks through.
        // Without it, addresses would remain that have no coins to show.
        std::erase_if(coins.byAddress, [](const auto& item) { return item.second.empty(); });
    }
    ui->treeWidget->Show(std::move(coins), OutPointsOf(chosen), *model->getAddressTableModel(),
                         ui->radioTreeMode->isChecked());
    // After Show(), since it counts the locks that the tree now holds.
    updateLabelLocked();
}

void CoinControlDialog::UpdateSummary()
{
    ShowSummary(*this, *model, CChosenCoins(getChosen()), payment);
}

// ---- Locks

void CoinControlDialog::updateLabelLocked()
{
    // The locks are not filtered as the coins are, so with multisigMode the number can include
    // coins that are not listed.
    const size_t nLocked = ui->treeWidget->GetCoins().locked.size();
    ui->labelLocked->setText(nLocked > 0 ? tr("(%1 locked)").arg(nLocked) : "");
}

void CoinControlDialog::ChangeLocks(const std::vector<COutPoint>& lock, const std::vector<COutPoint>& unlock)
{
    // The tree gets the locks that the model returns, not those that were asked for, so both agree
    // afterwards.
    ui->treeWidget->SetLocked(model->ChangeLocks(lock, unlock));
    updateLabelLocked();
}

void CoinControlDialog::buttonToggleLockClicked()
{
    if (ui->radioTreeMode->isChecked()) {
        QMessageBox::information(this, windowTitle(), tr("Please switch to \"List mode\" to use this function."));
        return;
    }
    const Tree::CCoins& coins = ui->treeWidget->GetCoins();
    std::vector<COutPoint> lock, unlock;
    // Each coin changes sides: with A locked and B free, A becomes free and B locked. Shared coins
    // are left alone, so with multisigMode nothing changes. Both lists are complete before
    // ChangeLocks() runs, as that changes the very set which is asked here.
    for (const auto& [address, list] : coins.byAddress)
        for (const CWalletCoin& coin : list)
            if (!coin.fShared)
                (coins.locked.contains(coin.out) ? unlock : lock).push_back(coin.out);
    ChangeLocks(lock, unlock);
}

void CoinControlDialog::showMenu(const QPoint& point)
{
    // Below the last row there is nothing to copy or to lock, so no menu appears.
    const QTreeWidgetItem* const row = ui->treeWidget->itemAt(point);
    if (!row)
        return;
    // Under an address, what is the same as there is left out.
    const auto textOf = [row](int column) {
        const QString text = row->text(column);
        return text.isEmpty() && row->parent() ? row->parent()->text(column) : text;
    };
    QMenu menu(this);
    const auto addCopy = [&menu](const QString& title, const QString& text) {
        return menu.addAction(title, [text] { GUIUtil::setClipboard(text); });
    };
    addCopy(tr("Copy address"), textOf(Tree::COL_ADDRESS));
    addCopy(tr("Copy label"), textOf(Tree::COL_LABEL));
    // The thin spaces only help the eye. Without them, the number can be pasted elsewhere.
    addCopy(tr("Copy amount"), row->text(Tree::COL_AMOUNT).remove(QChar(0x2009)));
    // Null for the row of an address. Its menu still copies address, label and amount, while the
    // entries that need a coin are disabled.
    const CWalletCoin* const pCoin = Tree::CoinOf(*row);
    const COutPoint out = pCoin ? pCoin->out : COutPoint();
    const bool fLocked = ui->treeWidget->GetCoins().locked.contains(out);
    addCopy(tr("Copy transaction ID"), QString::fromStdString(out.hash.ToHex()))->setEnabled(pCoin);
    menu.addSeparator();
    // These actions refer to locals, which is fine because exec() below returns only when the menu
    // is done.
    menu.addAction(tr("Lock unspent"), [&] { ChangeLocks({out}, {}); })->setEnabled(pCoin && !fLocked);
    menu.addAction(tr("Unlock unspent"), [&] { ChangeLocks({}, {out}); })->setEnabled(pCoin && fLocked);
    menu.exec(ui->treeWidget->viewport()->mapToGlobal(point));
}
