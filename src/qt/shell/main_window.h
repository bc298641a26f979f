#pragma once

#include "qt/models/wallet_model.h"

#include <QMainWindow>
#include <QPointer>
#include <QString>

class BlockExplorer;
class ClientModel;
class Notificator;
class QActionGroup;
class QProgressDialog;
class QSystemTrayIcon;
class RPCConsole;
class StatusBar;
class WalletFrame;
class WalletView;
struct NetworkStyle;

// The application object makes it hidden, before the node starts, shows it when the node runs, and takes the models
// away before it stops.
class MertuneGUI : public QMainWindow
{
    Q_OBJECT

public:
    static const QString DEFAULT_WALLET; // the name of the one wallet

    explicit MertuneGUI(const NetworkStyle& style);
    ~MertuneGUI() override; // stores its place

    // Null at the end: the model goes then.
    void setClientModel(ClientModel* model);
    // False when there is one of this name, or no client model.
    bool addWallet(const QString& name, WalletModel* walletModel);
    bool setCurrentWallet(const QString& name);
    // Their models go then.
    void removeAllWallets();

public Q_SLOTS:
    // Shows it on the page that pays, if there is a wallet.
    void handlePaymentRequest(const SendCoinsRecipient& recipient);
    // For messages of the models and the wallet's pages, and for notices of the node. `nStyle` is a MessageBoxStyle.
    // Returns at once.
    void message(const QString& title, const QString& text, unsigned int nStyle);
    // Of long work: a dialog from 0 on, until 100. The windows are blocked meanwhile.
    void showProgress(const QString& title, int nProgress);
    // Brings the window before the user. One that he sees already can be hidden instead.
    void showNormalIfMinimized(bool fToggleHidden = false);

Q_SIGNALS:
    // The program is to start anew with this option, which mends something.
    void requestedRestart(QString repairSwitch);
    // The user has a payment link, or the URL of a file with a payment request.
    void receivedURI(QString uri);

protected:
    bool event(QEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void closeEvent(QCloseEvent* event) override;
    void changeEvent(QEvent* event) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dropEvent(QDropEvent* event) override;

private:
    template<typename Slot>
    QAction* NewAction(const QIcon& icon, const QString& text, const QString& tip, Slot slot);
    // What the wallet does that the user sees.
    QAction* NewOrder(const QIcon& icon, const QString& text, const QString& tip, void (WalletView::*order)());
    QAction* NewTab(const QString& icon, const QString& text, const QString& tip, int nKey, void (WalletView::*page)());
    // A tab of the tools.
    QAction* NewTool(const QIcon& icon, const QString& text, const QString& tip, void (RPCConsole::*show)());
    void createActions(const NetworkStyle& style);
    void createMenuBar();
    void AddTools(QMenu& menu);
    QWidget* NewCentre();
    void createTrayIcon(const NetworkStyle& style);
    void createTrayIconMenu();
    void setWalletActionsEnabled(bool fEnabled);

    void setEncryptionStatus(WalletModel::EncryptionStatus status);
    void optionsClicked();
    void openClicked();
    void ShowExplorer();

    const bool walletEnabled;
    ClientModel* clientModel = nullptr;
    WalletFrame* const walletFrame;
    RPCConsole* const rpcConsole; // the window itself shows it when there is no wallet
    StatusBar* const indicators;
    QSystemTrayIcon* const trayIcon;
    Notificator* notificator = nullptr;
    QPointer<QProgressDialog> progressDialog;
    bool fPlaced = false;
    BlockExplorer* explorerWindow = nullptr; // once somebody has opened it

    QActionGroup* const tabs;
    QAction* overviewAction = nullptr;
    QAction* sendCoinsAction = nullptr;
    QAction* receiveCoinsAction = nullptr;
    QAction* historyAction = nullptr;
    QAction* masternodeAction = nullptr; // hidden from those who want no masternodes

    QActionGroup* const walletActions; // only while there is a wallet
    QAction* openURIAction = nullptr;
    QAction* backupWalletAction = nullptr;
    QAction* signMessageAction = nullptr;
    QAction* verifyMessageAction = nullptr;
    QAction* usedSendingAddressesAction = nullptr;
    QAction* usedReceivingAddressesAction = nullptr;
    QAction* multisigCreateAction = nullptr;
    QAction* multisigSpendAction = nullptr;
    QAction* multisigSignAction = nullptr;
    QAction* encryptWalletAction = nullptr;
    QAction* changePassphraseAction = nullptr;
    QAction* unlockWalletAction = nullptr;
    QAction* lockWalletAction = nullptr;
    QAction* multiSendAction = nullptr;
    QAction* bip38ToolAction = nullptr;
    QAction* optionsAction = nullptr;
    QAction* showInfoAction = nullptr;
    QAction* showConsoleAction = nullptr;
    QAction* showNetworkAction = nullptr;
    QAction* showPeersAction = nullptr;
    QAction* showRepairAction = nullptr;
    QAction* showConfEditorAction = nullptr;
    QAction* showMNConfEditorAction = nullptr;
    QAction* showBackupsAction = nullptr;
    QAction* blockExplorerAction = nullptr;
    QAction* showHelpMessageAction = nullptr;
    QAction* aboutAction = nullptr;
    QAction* aboutQtAction = nullptr;
    QAction* toggleHiddenAction = nullptr;
    QAction* quitAction = nullptr;
};
