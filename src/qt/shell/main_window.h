#pragma once

#include <QMainWindow>
#include <QStringList>

class ClientModel;
class QTableView;
class WalletModel;
struct NetworkStyle;

// The application object makes it hidden, before the node starts, shows it when the node runs, and takes the models
// away before it stops.
class MertuneGUI : public QMainWindow
{
    Q_OBJECT

public:
    static const QString DEFAULT_WALLET; // the name of the one wallet

    explicit MertuneGUI(const NetworkStyle& style);

    // Null at the end: the model goes then.
    void setClientModel(ClientModel* clientModel);
    // False when there is one of this name, or no client model.
    bool addWallet(const QString& name, WalletModel* walletModel);
    bool setCurrentWallet(const QString& name);
    // Their models go then.
    void removeAllWallets();

public Q_SLOTS:
    // For messages of the models and the wallet's pages, and for notices of the node. `nStyle` is a MessageBoxStyle.
    void message(const QString& title, const QString& text, unsigned int nStyle);

Q_SIGNALS:
    // The program is to start anew with these arguments.
    void requestedRestart(QStringList arguments);

protected:
    void closeEvent(QCloseEvent* event) override;

private:
    QTableView* const transactions;
    ClientModel* client = nullptr;
};
