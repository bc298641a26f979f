#pragma once

#include "foundation/ui_signals.h"
#include "foundation/uint256.h"
#include "qt/models/progress_notes.h"

#include <QDateTime>
#include <QObject>
#include <QString>
#include <QTimer>
#include <boost/signals2/connection.hpp>

#include <memory>
#include <vector>

class CBlockIndex;
class OptionsModel;
class PeerTableModel;
struct CCommandContext;

// The node as the windows see it. It must go before the node does.
class ClientModel : public QObject
{
    Q_OBJECT

public:
    enum class BlockSourceKind
    {
        None,
        Reindexing,
        DiskImport,
        Network,
    };
    enum ConnectionDirection
    {
        Inbound = 1,
        Outbound = 2,
        AnyDirection = Inbound | Outbound,
    };

    ClientModel(CCommandContext& nodeIn, OptionsModel* optionsModelIn, QObject* parent = nullptr);
    ~ClientModel() override;

    OptionsModel* getOptionsModel() const { return optionsModel; }
    PeerTableModel* getPeerTableModel() const { return peerTableModel; }

    int getNumConnections(ConnectionDirection direction = AnyDirection) const;
    int getNumBlocks() const; // the height; -1 without a chain
    BlockSourceKind getBlockSource() const;
    double getVerificationProgress() const; // from 0 to 1
    QDateTime getLastBlockDate() const;     // the first block's without a chain
    bool inInitialBlockDownload() const { return status.fInitialSync; }
    bool isChainSynced() const { return status.fChainSynced; } // as far as one can tell
    // What is asked for of masternodes once it is, as a MasternodeAsset, and for which time.
    int getSyncAsset() const { return status.nSyncAsset; }
    int getSyncAttempt() const { return status.nSyncAttempt; }
    bool isStakingActive() const;
    bool isMultiSendActive() const { return status.fMultiSend; }
    QString getStatusBarWarnings() const { return strWarnings; }
    QString getMasternodeCountString() const;
    quint64 getTotalBytesRecv() const;
    quint64 getTotalBytesSent() const;

    // For the worker alone, but for what takes neither cs_main nor cs_wallet.
    CCommandContext& Node() const { return node; }

    static QString formatFullVersion();
    static QString formatBuildDate();
    static QString clientName();
    static QString formatClientStartupTime();

Q_SIGNALS:
    void numConnectionsChanged(int count);
    void numBlocksChanged(int count); // also when something else about the chain has changed
    void strMasternodesChanged(QString strMasternodes);
    void alertsChanged(QString warnings);
    void bytesChanged(quint64 totalBytesIn, quint64 totalBytesOut);
    void message(QString title, QString message, unsigned int style);
    void showProgress(QString title, int nProgress);

private:
    // What only the worker may ask for.
    struct CNodeStatus
    {
        bool fInitialSync = true;
        bool fChainSynced = false;
        bool fMultiSend = false;
        int nSyncAsset = -1;
        int nSyncAttempt = -1;
        int nMasternodes = 0;
        int nIPv4 = 0;
        int nIPv6 = 0;
        int nOnion = 0;
        friend bool operator==(const CNodeStatus&, const CNodeStatus&) = default;
    };
    static CNodeStatus GatherStatus(CCommandContext& node);

    // What tells the windows to look at the chain again.
    struct CChainSight
    {
        const CBlockIndex* pindexTip = nullptr;
        bool fReindexing = false;
        bool fImporting = false;
        friend bool operator==(const CChainSight&, const CChainSight&) = default;
    };

    void SubscribeToNode();
    void TellProgress();
    void updateTimer();
    void TakeStatus(const CNodeStatus& fresh);
    void updateAlert(const uint256& hash, ChangeType change);
    void UpdateWarnings();

    CCommandContext& node;
    OptionsModel* const optionsModel;
    PeerTableModel* const peerTableModel;
    QTimer pollTimer;
    CChainSight chainSeen;
    CNodeStatus status;
    bool fAsked = false;
    QString strWarnings;
    const std::shared_ptr<CProgressNotes> progressNotes = std::make_shared<CProgressNotes>(); // the handler has it, too
    std::vector<boost::signals2::scoped_connection> connections;
};
