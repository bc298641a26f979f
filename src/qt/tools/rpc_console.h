#pragma once

#include <QDialog>
#include <QStringList>

#include <memory>

class ClientModel;
class QCompleter;
class RPCExecutor;
struct PeerTableEntry;

namespace Ui {
class RPCConsole;
}

// For those who look closer: what the node is and does, a console for its commands, its traffic and its peers, and
// what mends a wallet. A window of its own, or the middle of the main window where there is no wallet.
class RPCConsole : public QDialog
{
    Q_OBJECT

public:
    explicit RPCConsole(QWidget* parent);
    ~RPCConsole() override; // stores its place

    // Null at the end: the model goes then. The console works without it.
    void setClientModel(ClientModel* model);

    // Open the window at one of its tabs.
    void showInfo();
    void showConsole();
    void showNetwork();
    void showPeers();
    void showRepair();

Q_SIGNALS:
    // The program is to start anew with this option, which mends something.
    void handleRestart(QString repairSwitch);

protected:
    bool eventFilter(QObject* object, QEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;
    void reject() override;

private:
    void ShowTab(QWidget* tab);

    // Information
    void ShowProgram();
    void setNumConnections(int count);
    void setNumBlocks(int count);

    // Console
    void SetUpConsole();
    void clear();
    void RunCommand();
    void browseHistory(int offset);
    bool IsForCommandLine(const QObject* object, const QKeyEvent& key) const;

    // Network traffic
    void applyTrafficGraphRange(int minutes);
    void updateTrafficStats(quint64 totalBytesIn, quint64 totalBytesOut);

    // Peers, in rpc_console_peers.cpp
    void SetUpPeers();
    void peerSelected();
    void peerLayoutChanged();
    void showPeerDetail(const PeerTableEntry& entry);

    // Wallet repair
    void SetUpRepair();
    void walletResync();

    const std::unique_ptr<Ui::RPCConsole> ui;
    ClientModel* clientModel = nullptr;
    RPCExecutor* const executor;
    QCompleter* commandCompleter = nullptr; // once there is a node
    QStringList commandHistory;             // the oldest first
    int historyCursor = 0;                  // up to the number of commands, which stands for a new one
    int detailNodeId = -1;                  // the peer that is shown, or -1
};

// "1023 B", "1 KB"
QString formatTrafficBytes(quint64 nBytes);
