#pragma once

#include "qt/shell/node_messages.h"
#include "qt/shell/node_thread.h"

#include <QApplication>
#include <QPointer>
#include <QString>
#include <QStringList>
#include <QTimer>

#include <memory>

class ClientModel;
class MertuneGUI;
class OptionsModel;
class PaymentServer;
class ShutdownWindow;
class SplashScreen;
class WalletModel;
struct NetworkStyle;

// Owns the windows, the models and the node, and brings them up and down in the right order.
//
// The program ends in one way: somebody calls RequestShutdown (a menu, a signal of the system, an RPC command, the node
// itself), and this object sees it. Nobody else calls quit().
class MertuneApplication : public QApplication
{
    Q_OBJECT

public:
    MertuneApplication(int& argc, char** argv);
    ~MertuneApplication() override;

    // In this order, once there is a network. The user's settings become options of the node.
    void createCore(CMasternodeConfigList masternodes);
    // The links wait until the wallet is open.
    void createPaymentServer(const QStringList& links);
    void createSplashScreen(const NetworkStyle& style);
    void createWindow(const NetworkStyle& style);

    // From the start of the node to its end. Returns the program's exit status.
    int Run();

    // Lets go of everything that a new process needs.
    void Close();
    // Why the program is to be started anew then: an option that mends something. Empty when it is not.
    const QString& GetRepairSwitch() const { return strRepairSwitch; }

public Q_SLOTS:
    void requestRestart(const QString& repairSwitch);

private:
    void initializeResult(bool fRuns);
    void ShowNode();
    void requestShutdown();
    void Watch();

    NodeMessages messages;
    std::unique_ptr<MertuneCore> core;
    std::unique_ptr<OptionsModel> optionsModel;
    std::unique_ptr<PaymentServer> paymentServer;
    std::unique_ptr<ClientModel> clientModel;
    std::unique_ptr<WalletModel> walletModel; // null without a wallet
    QPointer<SplashScreen> splash;
    std::unique_ptr<MertuneGUI> window;
    std::unique_ptr<ShutdownWindow> shutdownWindow;

    QTimer watch;
    QString strRepairSwitch;
    bool fStarted = false;
    bool fStopped = false;
};
