/*
 * Fills two tables of masternodes and starts the user's own. A timer counts down once a second for
 * each table; at zero a visible one is read through Ask, whose last function puts the rows into
 * the table. A start goes through ConfirmStart, which also has the wallet unlocked, then
 * AskAndWait, then Report, which has the user's table read again. The filter field, the timer and
 * the request for the long list work together through nSecondsToAll, fFilterChanged and fAsked.
 */
#include "qt/pages/masternode_page.h"

#include "commands/context.h"
#include "masternode/announcement_builder.h"
#include "masternode/masternode_config.h"
#include "masternode/masternode_list.h"
#include "masternode/synchronisation.h"
#include "qt/models/client_model.h"
#include "qt/models/wallet_model.h"
#include "qt/models/worker.h"
#include "qt/pages/masternode_rows.h"
#include "ui_masternode_list.h"

#include <QCoreApplication>
#include <QCursor>
#include <QMenu>
#include <QMessageBox>

#include <algorithm>
#include <optional>
#include <string>
#include <vector>

namespace {

constexpr int kSecondsBetweenMine = 60;
constexpr int kSecondsBetweenAll = 15;
constexpr int kSecondsAfterFilter = 3; // so that a long list is not drawn for each letter

struct CStartResult
{
    int nStarted = 0;
    int nFailed = 0;
    QString failures; // a line for each
};

// The entries without a readable collateral are left out; with `fMissing`, so are those that the network knows.
CStartResult StartEntries(const CMasternodeContext& masternodes, bool fMissing)
{
    CStartResult result;
    for (const CMasternodeConfEntry& entry : masternodes.config.GetEntries()) {
        const std::optional<COutPoint> collateral = entry.GetCollateral();
        // The first test guards the dereference in the second. Entries skipped here count neither
        // as started nor as failed, so the total in the report can be smaller than the number of
        // entries in the configuration.
        if (!collateral || (fMissing && masternodes.list.FindByVin(*collateral)))
            continue;
        if (std::string strError; masternodes.starter.Start(entry, strError))
            ++result.nStarted;
        else {
            ++result.nFailed;
            // The line break comes first, so that the failures can be put straight behind the
            // summary; startAll trims it off where they stand alone.
            result.failures += '\n' + QCoreApplication::translate("MasternodeList", "Failed to start %1. Error: %2")
                                          .arg(QString::fromStdString(entry.alias), QString::fromStdString(strError));
        }
    }
    return result;
}

} // namespace

// The user's table is due at the first tick, since nSecondsToMine begins at 0; the long list waits
// three ticks.
MasternodeList::MasternodeList(const ClientModel& clientModelIn, WalletModel& walletModelIn)
    : ui(std::make_unique<Ui::MasternodeList>()),
      clientModel(clientModelIn),
      walletModel(walletModelIn),
      nSecondsToAll(kSecondsAfterFilter)
{
    ui->setupUi(this);
    for (QTableWidget* table : {ui->tableWidgetMyMasternodes, ui->tableWidgetMasternodes}) {
        // The header keeps this column and order, and ShowMasternodes sorts by them when it turns
        // sorting on again.
        table->sortByColumn(0, Qt::AscendingOrder);
        table->resizeColumnsToContents();
    }
    connect(ui->tableWidgetMyMasternodes, &QTableWidget::customContextMenuRequested, this,
            &MasternodeList::showContextMenu);
    connect(ui->tableWidgetMyMasternodes, &QTableWidget::itemSelectionChanged, this, [this] {
        // This only ever enables the button. The selection may be empty again when it is clicked,
        // which is why StartSelected looks for itself.
        if (ui->tableWidgetMyMasternodes->selectionModel()->hasSelection())
            ui->startButton->setEnabled(true);
    });
    connect(ui->filterLineEdit, &QLineEdit::textChanged, this, &MasternodeList::FilterChanged);
    connect(ui->startButton, &QPushButton::clicked, this, &MasternodeList::StartSelected);
    connect(ui->startAllButton, &QPushButton::clicked, this, &MasternodeList::StartAllEntries);
    connect(ui->startMissingButton, &QPushButton::clicked, this, &MasternodeList::StartMissingEntries);
    connect(ui->UpdateButton, &QPushButton::clicked, this, &MasternodeList::updateMyNodeList);
    connect(&timer, &QTimer::timeout, this, &MasternodeList::Tick);
    timer.start(1'000);
}

// It stands here because the unique_ptr can destroy Ui::MasternodeList only where that type is
// complete.
MasternodeList::~MasternodeList() = default;

// ---- What is seen

void MasternodeList::Tick()
{
    // The counters stop at 0, so a table that is hidden when its time comes stays due and is read
    // at the first tick after it is shown.
    nSecondsToMine = std::max(0, nSecondsToMine - 1);
    nSecondsToAll = std::max(0, nSecondsToAll - 1);
    ui->secondsLabel->setNum(nSecondsToMine);
    if (fFilterChanged)
        ui->countLabel->setText(tr("Please wait... %1").arg(nSecondsToAll));
    if (nSecondsToMine == 0 && ui->tableWidgetMyMasternodes->isVisible())
        updateMyNodeList();
    // fAsked prevents a second request while one is under way. If the answer takes longer than the
    // countdown, the next tick after it asks again.
    if (nSecondsToAll == 0 && ui->tableWidgetMasternodes->isVisible() && !fAsked)
        updateNodeList();
}

void MasternodeList::updateMyNodeList()
{
    // Set before asking, or the next tick would still find 0 and ask once more.
    nSecondsToMine = kSecondsBetweenMine;
    Ask(
        this, [&node = clientModel.Node()] { return ListOwnMasternodes(*node.masternodes); },
        [this](const std::vector<CMasternodeRow>& rows) { ShowMasternodes(*ui->tableWidgetMyMasternodes, rows); });
}

void MasternodeList::updateNodeList()
{
    nSecondsToAll = kSecondsBetweenAll;
    // Cleared before the reading begins: a letter typed meanwhile sets it again, and the answer
    // can then tell that its filter is out of date.
    fFilterChanged = false;
    fAsked = true;
    ui->countLabel->setText(tr("Updating..."));
    // The filter's text is copied into the closure here, so the function that makes the list does
    // not touch the widget.
    Ask(
        this,
        [&node = clientModel.Node(), filter = ui->filterLineEdit->text()] {
            return ListAllMasternodes(*node.masternodes, filter);
        },
        [this](const std::vector<CMasternodeRow>& rows) {
            fAsked = false;
            ShowMasternodes(*ui->tableWidgetMasternodes, rows);
            // The rows are shown even when the filter has changed since, but the label then
            // belongs to the countdown for the next reading.
            if (!fFilterChanged)
                ui->countLabel->setNum(static_cast<int>(rows.size()));
        });
}

void MasternodeList::FilterChanged()
{
    // Each change begins the wait anew: with letters typed at 0 and 2 seconds, the list is read at
    // about 5, not at 3.
    nSecondsToAll = kSecondsAfterFilter;
    fFilterChanged = true;
    ui->countLabel->setText(tr("Please wait... %1").arg(nSecondsToAll));
}

void MasternodeList::showContextMenu(const QPoint& point)
{
    // A click below the last row hits no item and opens no menu.
    if (!ui->tableWidgetMyMasternodes->itemAt(point))
        return;
    auto* const menu = new QMenu(this);
    // popup() returns at once, so the menu has to outlive this method; it deletes itself when it
    // closes.
    menu->setAttribute(Qt::WA_DeleteOnClose);
    menu->addAction(tr("Start alias"), this, &MasternodeList::StartSelected);
    menu->popup(QCursor::pos());
}

// ---- Starting

void MasternodeList::StartSelected()
{
    const QModelIndexList rows = ui->tableWidgetMyMasternodes->selectionModel()->selectedRows();
    if (rows.isEmpty())
        return;
    // selectedRows() gives the cells of column 0, where ListOwnMasternodes puts the alias.
    const QString alias = rows[0].data().toString();
    if (ConfirmStart(tr("Confirm masternode start"), tr("Are you sure you want to start masternode %1?").arg(alias)))
        startAlias(alias);
}

void MasternodeList::StartAllEntries()
{
    if (ConfirmStart(tr("Confirm all masternodes start"), tr("Are you sure you want to start ALL masternodes?")))
        startAll(false);
}

void MasternodeList::StartMissingEntries()
{
    // "Missing" means not found in the masternode list, so with a list still incomplete,
    // masternodes that are already running could be started again.
    if (clientModel.getSyncAsset() <= MASTERNODE_SYNC_LIST)
        QMessageBox::critical(this, tr("Command is not available right now"),
                              tr("You can't use this command until masternode list is synced"));
    else if (ConfirmStart(tr("Confirm missing masternodes start"),
                          tr("Are you sure you want to start MISSING masternodes?")))
        startAll(true);
}

bool MasternodeList::ConfirmStart(const QString& title, const QString& question)
{
    // The passphrase is asked for only after a Yes. Cancel is the default button, so pressing
    // Enter by reflex starts nothing.
    return QMessageBox::question(this, title, question, QMessageBox::Yes | QMessageBox::Cancel, QMessageBox::Cancel) ==
               QMessageBox::Yes &&
           walletModel.requestUnlock(PassphraseContext::UnlockFull);
}

void MasternodeList::startAlias(const QString& alias)
{
    const CMasternodeContext& masternodes = *clientModel.Node().masternodes;
    const auto& entries = masternodes.config.GetEntries();
    // As the table shows it: in a file that is not in UTF-8, the alias itself is another text.
    const auto entry = std::ranges::find(
        entries, alias, [](const CMasternodeConfEntry& listed) { return QString::fromStdString(listed.alias); });
    std::string strError;
    const bool fStarted = AskAndWait([&] { return masternodes.starter.Start(*entry, strError); });
    // The box reads this as rich text, so the error and the alias are escaped; a "<" in them would
    // otherwise be taken for a tag.
    const QString result =
        fStarted ? tr("Successfully started masternode.")
                 : tr("Failed to start masternode.<br>Error: %1").arg(QString::fromStdString(strError).toHtmlEscaped());
    Report("<center>" + tr("Alias: %1").arg(alias.toHtmlEscaped()) + "<br>" + result + "</center>", Qt::RichText);
}

void MasternodeList::startAll(bool fMissing)
{
    // The whole loop is one job, and its counts and failures come back together.
    const CStartResult result = AskAndWait([&] { return StartEntries(*clientModel.Node().masternodes, fMissing); });
    // ConfirmStart had the wallet unlocked for this. It is locked before the report opens, which
    // may stay on the screen for long, and also when some starts have failed.
    walletModel.lockWallet();
    const QString summary = tr("Successfully started %1 masternodes, failed to start %2, total %3")
                                .arg(result.nStarted)
                                .arg(result.nFailed)
                                .arg(result.nStarted + result.nFailed);
    constexpr int nMostInBox = 5; // more would push its button off the screen
    // Five failures still stand below the summary; with six, they go into the details and the box
    // shows the summary alone.
    if (result.nFailed > nMostInBox)
        Report(summary, Qt::PlainText, result.failures.trimmed());
    else
        Report(summary + result.failures, Qt::PlainText);
}

void MasternodeList::Report(const QString& text, Qt::TextFormat format, const QString& details)
{
    QMessageBox box(QMessageBox::NoIcon, window()->windowTitle(), text, QMessageBox::Ok, this);
    box.setTextFormat(format);
    box.setDetailedText(details);
    box.exec();
    // exec() returns when the box is closed, so this reading comes after the start and restarts
    // the minute's countdown.
    updateMyNodeList();
}
