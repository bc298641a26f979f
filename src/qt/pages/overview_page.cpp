/*
 * Shows the wallet's balances, its newest transactions and the client's warnings. The models come
 * after construction, through the two setters, which connect their signals and then fill the page
 * once by hand. ShowBalances reads balances and options afresh each time, so the signals for
 * balance, watched coins and options can lead to it without passing anything on.
 */
#include "qt/pages/overview_page.h"

#include "qt/kit/units.h"
#include "qt/models/client_model.h"
#include "qt/models/options_model.h"
#include "qt/models/transaction_table_model.h"
#include "qt/models/wallet_model.h"
#include "qt/pages/transaction_filter_proxy.h"
#include "ui_overview_page.h"

OverviewPage::OverviewPage(QWidget* parent) : QWidget(parent), ui(std::make_unique<Ui::OverviewPage>())
{
    ui->setupUi(this);
    // Hides the label for warnings until a client model has some to tell.
    updateAlerts({});
}

OverviewPage::~OverviewPage() = default;

void OverviewPage::setClientModel(const ClientModel* clientModel)
{
    // Null is accepted and leaves the page as it is.
    if (!clientModel)
        return;
    connect(clientModel, &ClientModel::alertsChanged, this, &OverviewPage::updateAlerts);
    // The signal tells only of later changes, so what is already known is fetched here.
    updateAlerts(clientModel->getStatusBarWarnings());
}

void OverviewPage::setWalletModel(WalletModel* pModel)
{
    walletModel = pModel;
    if (!walletModel)
        return;
    // As a child of the page, the proxy is deleted with it.
    auto* const newest = new TransactionFilterProxy(this);
    newest->setSourceModel(walletModel->getTransactionTableModel());
    // The limit works together with the order below: by descending date, the first MAX_ROWS rows
    // are the newest ones.
    newest->setRowLimit(RecentTransactionsView::MAX_ROWS);
    newest->setShowConflicted(false);
    newest->sort(TransactionTableModel::Date, Qt::DescendingOrder);
    ui->listTransactions->setModel(newest);
    ui->listTransactions->setModelColumn(TransactionTableModel::ToAddress);
    // The list's index belongs to the proxy, while listeners are promised one of the wallet's own
    // model.
    connect(ui->listTransactions, &QListView::clicked, this,
            [this, newest](const QModelIndex& index) { Q_EMIT transactionClicked(newest->mapToSource(index)); });

    const OptionsModel* const options = walletModel->getOptionsModel();
    connect(walletModel, &WalletModel::balanceChanged, this, &OverviewPage::ShowBalances);
    connect(walletModel, &WalletModel::notifyWatchonlyChanged, this, &OverviewPage::ShowBalances);
    connect(options, &OptionsModel::hideZeroBalancesChanged, this, &OverviewPage::ShowBalances);
    connect(options, &OptionsModel::displayUnitChanged, this, &OverviewPage::updateDisplayUnit);
    // Fills balances and list for the first time; it must come after setModel and walletModel are
    // set.
    updateDisplayUnit();
}

void OverviewPage::ShowBalances()
{
    const OptionsModel& options = *walletModel->getOptionsModel();
    const CBalance& own = walletModel->getBalances().own;
    const CBalance& watchOnly = walletModel->getBalances().watchOnly;
    const bool fWatchOnly = walletModel->haveWatchOnly();
    // Texts are set in hidden labels as well. A watched amount needs both its row and the
    // watch-only column to be visible.
    const auto showRow = [&](QLabel* caption, QLabel* ownLabel, CAmount nOwn, QLabel* watchOnlyLabel,
                             CAmount nWatchOnly, bool fShow) {
        const auto format = [&options](CAmount amount) {
            return MertuneUnits::floorHtmlWithUnit(options.getDisplayUnit(), amount, false,
                                                   MertuneUnits::separatorNever);
        };
        ownLabel->setText(format(nOwn));
        watchOnlyLabel->setText(format(nWatchOnly));
        caption->setVisible(fShow);
        ownLabel->setVisible(fShow);
        watchOnlyLabel->setVisible(fShow && fWatchOnly);
    };
    const bool fAll = !options.getHideZeroBalances();
    // The pointer to member picks the same field from both balances. One amount other than zero is
    // enough, so a watched coin also brings up the caption and the zero of one's own.
    const auto isUsed = [&](CAmount CBalance::* row) { return fAll || own.*row != 0 || watchOnly.*row != 0; };
    // When all can be spent, the total tells it.
    const bool fPartly = own.available != own.GetTotal() || watchOnly.available != watchOnly.GetTotal();
    showRow(ui->labelAvailableText, ui->labelAvailable, own.available, ui->labelWatchAvailable, watchOnly.available,
            fAll || fPartly);
    showRow(ui->labelPendingText, ui->labelPending, own.pending, ui->labelWatchPending, watchOnly.pending,
            isUsed(&CBalance::pending));
    showRow(ui->labelImmatureText, ui->labelImmature, own.immature, ui->labelWatchImmature, watchOnly.immature,
            isUsed(&CBalance::immature));
    showRow(ui->labelLockedText, ui->labelLocked, own.locked, ui->labelWatchLocked, watchOnly.locked,
            isUsed(&CBalance::locked));
    // The total is shown even when it is zero, so the page never stands without an amount.
    showRow(ui->labelTotalText, ui->labelTotal, own.GetTotal(), ui->labelWatchTotal, watchOnly.GetTotal(), true);
    ui->labelSpendable->setVisible(fWatchOnly);
    ui->labelWatchonly->setVisible(fWatchOnly);
}

void OverviewPage::updateDisplayUnit()
{
    // The balances read the unit from the options by themselves, but the list has to be given it.
    ShowBalances();
    ui->listTransactions->setDisplayUnit(walletModel->getOptionsModel()->getDisplayUnit());
}

void OverviewPage::updateAlerts(const QString& warnings)
{
    ui->labelAlerts->setText(warnings);
    // An empty text hides the label, so it takes no room in the layout.
    ui->labelAlerts->setVisible(!warnings.isEmpty());
}

void OverviewPage::setOutOfSyncWarningVisible(bool fVisible)
{
    // Both marks, for the balances and for the transactions, go on and off together.
    ui->labelWalletStatus->setVisible(fVisible);
    ui->labelTransactionsStatus->setVisible(fVisible);
}
