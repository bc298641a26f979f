/*
 * Turns one snapshot of the node's state into the words and numbers of a progress display. The
 * constructor does all the work and takes one of two ways. While the chain lags, the label names
 * the block source and the bar shows the verified share of the chain. Once the chain is there,
 * both follow the stage of the masternode data. The helpers before it pick translated phrases and
 * keep no state.
 */
#include "qt/shell/sync_progress.h"

#include "masternode/synchronisation.h"

#include <QStringList>

#include <algorithm>

namespace {

constexpr qint64 kHour = 3'600;
constexpr qint64 kDay = 24 * kHour;
constexpr qint64 kWeek = 7 * kDay;
constexpr qint64 kYear = 31'556'952; // on average

// A QProgressBar counts in int. A billion steps still fit into 32 bits and are fine enough for
// slow progress to show.
constexpr int kWholeChain = 1'000'000'000;
constexpr int kStepsOfAssets = 8; // two for each; who asks more often is waiting

// Whole units are counted and the rest is dropped: 172,799 seconds are 47 hours, 172,800 are 2
// days. A small negative value such as -60 divides to 0 and reads as 0 hours.
QString DescribeTime(qint64 nSeconds)
{
    const auto weeks = [](qint64 n) { return SyncProgress::tr("%n week(s)", "", static_cast<int>(n / kWeek)); };
    if (nSeconds < 2 * kDay)
        return SyncProgress::tr("%n hour(s)", "", static_cast<int>(nSeconds / kHour));
    if (nSeconds < 2 * kWeek)
        return SyncProgress::tr("%n day(s)", "", static_cast<int>(nSeconds / kDay));
    if (nSeconds < kYear)
        return weeks(nSeconds);
    // The weeks come from what the whole years leave: 63,718,704 seconds are 2 years and 604,800
    // seconds, thus 1 week.
    return SyncProgress::tr("%1 and %2")
        .arg(SyncProgress::tr("%n year(s)", "", static_cast<int>(nSeconds / kYear)), weeks(nSeconds % kYear));
}

QString DescribeBlockSource(ClientModel::BlockSourceKind source)
{
    switch (source) {
    case ClientModel::BlockSourceKind::Network:
        return SyncProgress::tr("Synchronizing with network...");
    case ClientModel::BlockSourceKind::DiskImport:
        return SyncProgress::tr("Importing blocks from disk...");
    case ClientModel::BlockSourceKind::Reindexing:
        return SyncProgress::tr("Reindexing blocks on disk...");
    case ClientModel::BlockSourceKind::None:
        break;
    }
    return SyncProgress::tr("No block source available...");
}

QString DescribeAsset(int nAsset)
{
    switch (nAsset) {
    case MASTERNODE_SYNC_INITIAL:
        return SyncProgress::tr("Synchronization pending...");
    case MASTERNODE_SYNC_SPORKS:
        return SyncProgress::tr("Synchronizing sporks...");
    case MASTERNODE_SYNC_LIST:
        return SyncProgress::tr("Synchronizing masternodes...");
    case MASTERNODE_SYNC_WINNERS:
        return SyncProgress::tr("Synchronizing masternode winners...");
    case MASTERNODE_SYNC_BUDGET:
        return SyncProgress::tr("Synchronizing budgets...");
    case MASTERNODE_SYNC_COMMUNITY:
        return SyncProgress::tr("Synchronizing community proposals...");
    case MASTERNODE_SYNC_FAILED:
        return SyncProgress::tr("Synchronization failed");
    case MASTERNODE_SYNC_FINISHED:
        return SyncProgress::tr("Synchronization finished");
    default:
        return {};
    }
}

} // namespace

// Both conditions are needed: a finished asset counts for nothing while the chain itself still
// lags.
SyncProgress::SyncProgress(const Node& node)
    : fFinished(node.fChainSynced && node.nSyncAsset == MASTERNODE_SYNC_FINISHED)
{
    const QString processed = tr("Processed %n blocks of transaction history.", "", node.nBlocks);
    QStringList lines;
    if (node.fChainSynced) {
        // With no block source the masternode data cannot advance, so the label tells of that
        // instead of the stage. The maximum of 0 then also holds the value at 0.
        const bool fAlone = !fFinished && node.blockSource == ClientModel::BlockSourceKind::None;
        label = fAlone ? DescribeBlockSource(node.blockSource) : DescribeAsset(node.nSyncAsset);
        barFormat = tr("Synchronizing additional data: %p%");
        nBarMaximum = fAlone ? 0 : kStepsOfAssets;
        // The first attempt at an asset is worth one step, later ones two. Asset 1 gives 1 at
        // attempt 0 and 2 at attempt 7. Asset 0 would give -1 at attempt 0, which the clamp lifts
        // to 0; high assets stop at the maximum.
        nBarValue = std::clamp(std::min(node.nSyncAttempt + 1, 2) + (node.nSyncAsset - 1) * 2, 0, nBarMaximum);
        lines << label << tr("Up to date") + "." << processed;
    } else {
        const QString behind = DescribeTime(node.nSecondsBehind);
        label = DescribeBlockSource(node.blockSource);
        barFormat = tr("%1 behind. Scanning block %2").arg(behind, QString::number(node.nBlocks));
        nBarMaximum = kWholeChain;
        // Adding 0.5 rounds to the nearest step, as the cast cuts off. There is no clamp here, so
        // dVerified must stay within 0 and 1.
        nBarValue = static_cast<int>(node.dVerified * kWholeChain + 0.5);
        lines << tr("Catching up...") << processed << tr("Last received block was generated %1 ago.").arg(behind)
              << tr("Transactions after this will not yet be visible.");
    }
    toolTip = "<nobr>" + lines.join("<br>") + "</nobr>";
}
