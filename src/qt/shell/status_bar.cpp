/*
 * Turns the state of the client model and of the wallet into the texts, the bar and the icons at
 * the foot of the window. Signals of the model bring new connections and blocks, while a timer
 * asks for the staking state every ten seconds. For the blocks, SyncProgress works out label, bar
 * and tool tip from one set of values, so that they agree. The handlers for blocks and staking use
 * the model unchecked, so they may run only while one is set.
 */
#include "qt/shell/status_bar.h"

#include "qt/models/client_model.h"
#include "qt/shell/sync_progress.h"
#include "qt/shell/unit_display_control.h"

#include <QDateTime>
#include <QHBoxLayout>
#include <QIcon>
#include <QLabel>
#include <QProgressBar>
#include <QToolButton>

#include <algorithm>
#include <chrono>
#include <initializer_list>
#include <utility>

namespace {

constexpr int kSpinners = 35;

QPixmap Picture(const QString& name)
{
    return QIcon(name).pixmap(16, 16);
}

QLabel* NewLabel(const char* name)
{
    auto* label = new QLabel;
    label->setObjectName(name);
    return label;
}

// The menu does the same with keys.
QToolButton* NewButton(const char* name)
{
    auto* button = new QToolButton;
    button->setObjectName(name);
    button->setAutoRaise(true);
    button->setFocusPolicy(Qt::NoFocus);
    button->setIconSize({16, 16});
    return button;
}

} // namespace

// The labels, buttons and the bar are made without a parent. They get one when they are added
// below, and are deleted with it.
StatusBar::StatusBar(bool fWallet, QWidget* parent)
    : QStatusBar(parent),
      progressBarLabel(NewLabel("progressBarLabel")),
      progressBar(new QProgressBar),
      unitDisplayControl(new UnitDisplayStatusBarControl(this)),
      labelEncryptionIcon(NewButton("labelEncryptionIcon")),
      labelStakingIcon(NewLabel("labelStakingIcon")),
      labelConnectionsIcon(NewButton("labelConnectionsIcon")),
      labelBlocksIcon(NewLabel("labelBlocksIcon"))
{
    progressBar->setAlignment(Qt::AlignCenter);
    addWidget(progressBarLabel);
    addWidget(progressBar, 1);

    auto* indicators = new QWidget;
    auto* layout = new QHBoxLayout(indicators);
    layout->setContentsMargins(3, 0, 3, 0);
    layout->setSpacing(6);
    for (QWidget* indicator : std::initializer_list<QWidget*>{unitDisplayControl, labelEncryptionIcon, labelStakingIcon,
                                                              labelConnectionsIcon, labelBlocksIcon})
        layout->addWidget(indicator);
    // A temporary message hides the widgets added with addWidget, but not the permanent ones, so
    // the icons stay in sight.
    addPermanentWidget(indicators);
    unitDisplayControl->setVisible(fWallet);
    labelStakingIcon->setVisible(fWallet);
    // It stays hidden until setEncryptionStatus reports a wallet that is encrypted.
    labelEncryptionIcon->hide();
    connect(labelEncryptionIcon, &QToolButton::clicked, this, &StatusBar::toggleLockWallet);
    connect(labelConnectionsIcon, &QToolButton::clicked, this, &StatusBar::peersWanted);

    // The timer is connected once but starts only with a model, as its handler needs one.
    connect(&stakingTimer, &QTimer::timeout, this, &StatusBar::setStakingStatus);
}

void StatusBar::setClientModel(ClientModel* model)
{
    clientModel = model;
    // A timer left running would call setStakingStatus, which would then use a null model.
    if (!clientModel)
        return stakingTimer.stop();
    unitDisplayControl->setOptionsModel(clientModel->getOptionsModel());
    connect(clientModel, &ClientModel::numConnectionsChanged, this, &StatusBar::setNumConnections);
    connect(clientModel, &ClientModel::numBlocksChanged, this, &StatusBar::setNumBlocks);
    connect(clientModel, &ClientModel::numConnectionsChanged, this, // which may be the first, or have been the last
            [this] { setNumBlocks(clientModel->getNumBlocks()); });
    // The signals tell changes only, so the present values are fetched once here.
    setNumConnections(clientModel->getNumConnections());
    setNumBlocks(clientModel->getNumBlocks());
    setStakingStatus();
    stakingTimer.start(std::chrono::seconds(10));
}

bool StatusBar::IsShowingProgress() const
{
    // Qt counts the parents too: this is also false while the window itself is hidden.
    return progressBar->isVisible();
}

void StatusBar::setNumConnections(int count)
{
    // The division rounds up, one step for three connections: 0 gives 0, 1 to 3 give 1, 4 to 6
    // give 2, 7 to 9 give 3, and 10 or more stay at 4.
    labelConnectionsIcon->setIcon(QIcon(QString(":/icons/connect_%1").arg(std::min((count + 2) / 3, 4))));
    labelConnectionsIcon->setToolTip(tr("%n active connection(s) to Varnex network", "", count));
}

void StatusBar::setNumBlocks(int count)
{
    // A temporary message would cover the label and the bar that are set below.
    clearMessage();
    // The time behind is the age of the last block by the local clock. It is negative when the
    // block's date lies ahead of that clock.
    const SyncProgress progress({
        .blockSource = clientModel->getBlockSource(),
        .nBlocks = count,
        .nSecondsBehind = clientModel->getLastBlockDate().secsTo(QDateTime::currentDateTime()),
        .dVerified = clientModel->getVerificationProgress(),
        .fChainSynced = clientModel->isChainSynced(),
        .nSyncAsset = clientModel->getSyncAsset(),
        .nSyncAttempt = clientModel->getSyncAttempt(),
    });
    progressBarLabel->setText(progress.label);
    // The maximum comes before the value, because QProgressBar ignores a value outside its range:
    // with an old maximum of 100, a value of 500 would be lost.
    progressBar->setMaximum(progress.nBarMaximum);
    progressBar->setValue(progress.nBarValue);
    progressBar->setFormat(progress.barFormat);
    for (QWidget* widget : std::initializer_list<QWidget*>{progressBarLabel, progressBar, labelBlocksIcon})
        widget->setToolTip(progress.toolTip);
    progressBarLabel->setVisible(!progress.fFinished);
    // With a maximum of 0 Qt would show a bar that moves without end, so it is hidden then.
    progressBar->setVisible(!progress.fFinished && progress.nBarMaximum > 0);

    // A change of connections leads here too, with the same count, and must not look like a new
    // block. Once the chain is synced but the rest is not finished, the spinner turns at every
    // call, whether or not a block came.
    const bool fBlockCame = std::exchange(lastBlockCount, count) != count;
    if (progress.fFinished)
        labelBlocksIcon->setPixmap(Picture(":/icons/synced"));
    else if (fBlockCame || clientModel->isChainSynced())
        ShowNextSpinner();
}

void StatusBar::ShowNextSpinner()
{
    // The number is padded to three digits, so 7 gives "spinner-007". After 34 it starts again at
    // 0.
    labelBlocksIcon->setPixmap(Picture(QString(":/movies/spinner-%1").arg(spinnerIndex, 3, 10, QChar('0'))));
    spinnerIndex = (spinnerIndex + 1) % kSpinners;
}

void StatusBar::setStakingStatus()
{
    const bool fActive = clientModel->isStakingActive();
    const QString multiSend = clientModel->isMultiSendActive() ? tr("Active") : tr("Not Active");
    labelStakingIcon->setPixmap(Picture(fActive ? ":/icons/staking_active" : ":/icons/staking_inactive"));
    labelStakingIcon->setToolTip(
        (fActive ? tr("Staking is active\n MultiSend: %1") : tr("Staking is not active\n MultiSend: %1"))
            .arg(multiSend));
}

void StatusBar::setEncryptionStatus(WalletModel::EncryptionStatus status)
{
    using enum WalletEncryption;
    const bool fLocked = status == Locked;
    // An unencrypted wallet also gets the open lock and the last of the texts below, but nobody
    // sees them, as the button is hidden.
    labelEncryptionIcon->setVisible(status != Unencrypted);
    labelEncryptionIcon->setIcon(QIcon(fLocked ? ":/icons/lock_closed" : ":/icons/lock_open"));
    labelEncryptionIcon->setToolTip(
        fLocked              ? tr("Wallet is <b>encrypted</b> and currently <b>locked</b>")
        : status == Unlocked ? tr("Wallet is <b>encrypted</b> and currently <b>unlocked</b>")
                             : tr("Wallet is <b>encrypted</b> and currently <b>unlocked</b> for staking only"));
}
