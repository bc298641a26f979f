#pragma once

#include "qt/models/wallet_model.h"

#include <QStatusBar>
#include <QTimer>

class ClientModel;
class QLabel;
class QProgressBar;
class QToolButton;
class UnitDisplayStatusBarControl;

// Tells at the bottom of the main window what node and wallet are doing.
class StatusBar : public QStatusBar
{
    Q_OBJECT

public:
    // Without a wallet it tells of the node alone.
    StatusBar(bool fWallet, QWidget* parent);

    // Null at the end: the model goes then.
    void setClientModel(ClientModel* model);
    // The tips of menus would cover it.
    bool IsShowingProgress() const;

public Q_SLOTS:
    void setNumConnections(int count);
    void setNumBlocks(int count);
    void setStakingStatus();
    void setEncryptionStatus(WalletModel::EncryptionStatus status);

Q_SIGNALS:
    // The user clicks on the lock.
    void toggleLockWallet();
    // He clicks on the connections.
    void peersWanted();

private:
    void ShowNextSpinner();

    ClientModel* clientModel = nullptr;
    QLabel* const progressBarLabel;
    QProgressBar* const progressBar;
    UnitDisplayStatusBarControl* const unitDisplayControl;
    QToolButton* const labelEncryptionIcon;
    QLabel* const labelStakingIcon;
    QToolButton* const labelConnectionsIcon;
    QLabel* const labelBlocksIcon;

    QTimer stakingTimer;
    int lastBlockCount = -1;
    int spinnerIndex = 0;
};
