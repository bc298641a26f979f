#pragma once

#include <QString>
#include <QTimer>
#include <QWidget>

#include <memory>

class ClientModel;
class WalletModel;
struct CMasternodeConfEntry;

namespace Ui {
class MasternodeList;
}

// The user's masternodes, which he can start here, and those of the whole network.
class MasternodeList : public QWidget
{
    Q_OBJECT

public:
    // The models outlive it.
    MasternodeList(const ClientModel& clientModelIn, WalletModel& walletModelIn);
    ~MasternodeList() override;

private:
    void Tick(); // each second
    void updateMyNodeList();
    void updateNodeList();
    void showContextMenu(const QPoint& point);
    void FilterChanged();

    void StartSelected();
    void StartAllEntries();
    void StartMissingEntries();
    // Also opens the wallet. False when the user changes his mind.
    bool ConfirmStart(const QString& title, const QString& question);
    void startAlias(const QString& alias);
    void startAll(bool fMissing);
    // Then the table is read again. The details open at a click, and scroll.
    void Report(const QString& text, Qt::TextFormat format, const QString& details = {});

    const std::unique_ptr<Ui::MasternodeList> ui;
    const ClientModel& clientModel;
    WalletModel& walletModel;
    QTimer timer;
    int nSecondsToMine = 0; // until the tables are read again, when somebody sees them
    int nSecondsToAll;
    bool fFilterChanged = true;
    bool fAsked = false; // for all masternodes
};
