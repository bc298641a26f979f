#pragma once

#include "foundation/amount.h"
#include "foundation/secure_memory.h"
#include "qt/kit/recipient.h"
#include "qt/models/passphrase_context.h"
#include "qt/models/payments.h"
#include "qt/models/wallet_coins.h"
#include "qt/models/wallet_feed.h"
#include "qt/models/worker.h"
#include "script/pubkey.h"

#include <QByteArray>
#include <QObject>
#include <QString>
#include <QStringList>
#include <QTimer>

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <type_traits>
#include <utility>
#include <vector>

class AddressTableModel;
class CTxMemPool;
class CWallet;
class OptionsModel;
class RecentRequestsTableModel;
class TransactionTableModel;
class WalletModelTransaction;
struct CCommandContext;
struct CRelayPolicy;

// The wallet as the windows see it. What it tells at once are copies, which follow the wallet within a moment; what it
// is ordered to do, its worker does. It must go before the node does.
class WalletModel : public QObject
{
    Q_OBJECT

public:
    // The node must have a wallet.
    WalletModel(CCommandContext& nodeIn, OptionsModel* optionsModelIn, QObject* parent = nullptr);
    ~WalletModel() override;

    OptionsModel* getOptionsModel() const { return optionsModel; }
    AddressTableModel* getAddressTableModel() const { return addressTableModel; }
    TransactionTableModel* getTransactionTableModel() const { return transactionTableModel; }
    RecentRequestsTableModel* getRecentRequestsTableModel() const { return recentRequestsTableModel; }

    // ---- Copies

    // Looks whether the wallet has news. By itself the model does so several times a second.
    void Poll();

    const CWalletBalances& getBalances() const { return state.balances; }
    bool haveWatchOnly() const { return state.fHaveWatchOnly; }
    bool haveMultiSig() const { return state.fHaveMultiSig; }

    using EncryptionStatus = WalletEncryption;
    EncryptionStatus getEncryptionStatus() const { return state.encryption; }
    bool isStakingOnlyUnlocked() const { return state.encryption == EncryptionStatus::UnlockedForStakingOnly; }

    static bool validateAddress(const QString& address);
    // Nodes do not pass on payments of so little.
    bool isDust(const QString& address, CAmount amount) const;
    // For estimates, which wait neither for the chain nor for the wallet.
    const CTxMemPool& getMemPool() const;
    const CRelayPolicy& getRelayPolicy() const;

    // ---- Orders, for buttons and menus: they wait for the wallet, with the windows painted

    // Nothing when it fails; else what the wallet warns of.
    std::optional<QStringList> setWalletEncrypted(const SecureString& strPassphrase);
    // Whether it runs in this thread. Then nobody else shows the notices that the node gives here.
    static bool TakesNotices();
    bool lockWallet();
    bool unlockWallet(const SecureString& strPassphrase, bool fStakingOnly);
    bool changePassphrase(const SecureString& strOld, const SecureString& strNew);
    // Asks for the passphrase where the wallet is locked, or open for staking only. False when it stays so. Whoever
    // listens to requireUnlock has the user answer before he returns. The wallet then stays open.
    bool requestUnlock(PassphraseContext context);
    bool backupWallet(const QString& filename);

    using StatusCode = PaymentStatus;
    struct SendCoinsReturn
    {
        StatusCode status = StatusCode::OK;
        QString reason = {}; // why the payment could not be made or sent
    };
    // Makes and signs the payment. Sending it comes next, once the user has said yes.
    SendCoinsReturn prepareTransaction(WalletModelTransaction& transaction,
                                       const CCoinSelectionControl* coinControl = nullptr);
    SendCoinsReturn sendCoins(WalletModelTransaction& transaction);

    CAmount getBalance(const CCoinSelectionControl& coinControl); // of the chosen coins
    std::map<QString, std::vector<CWalletCoin>> listCoins();
    std::vector<CWalletCoin> getOutputs(const std::vector<COutPoint>& outs);
    bool isSpent(const COutPoint& out);
    bool isCoinLocked(const COutPoint& out);
    void lockCoin(const COutPoint& out);
    bool unlockCoin(const COutPoint& out); // false while a masternode runs on it
    // Both for many at once. Returns all that are locked then.
    std::set<COutPoint> ChangeLocks(const std::vector<COutPoint>& lock, const std::vector<COutPoint>& unlock);
    std::vector<COutPoint> listLockedOutpoints();
    bool isMine(const QString& address);
    bool getPubKey(const CKeyID& id, CPubKey& pubkey);

    // ---- For the models and pages that have a question of their own

    // For the worker alone.
    CWallet& Wallet() const { return wallet; }

    // For buttons and menus. The worker runs the question, which gets the wallet and takes the locks that it needs.
    template<typename Question>
    std::invoke_result_t<Question&, CWallet&> AskWallet(Question question)
    {
        return AskAndWait([this, &question] { return question(wallet); });
    }

    // Changes of the wallet, which tell whether they are stored. When one is not, the user is told.
    using Write = std::function<bool(CWallet&)>;
    bool WriteNow(const Write& write); // for buttons and menus
    void WriteSoon(Write write, std::function<void()> done = [] {});

Q_SIGNALS:
    void updated(); // after the others: the wallet or the tip has changed
    void balanceChanged(const CWalletBalances& balances);
    void encryptionStatusChanged(WalletModel::EncryptionStatus status);
    void requireUnlock(PassphraseContext context);
    void message(QString title, QString message, unsigned int style);
    // For each recipient of a payment, with the transaction as peers get it.
    void coinsSent(const SendCoinsRecipient& recipient, const QByteArray& transaction);
    void showProgress(QString title, int nProgress);
    void notifyWatchonlyChanged(bool fHaveWatchonly);
    void notifyMultiSigChanged(bool fHaveMultiSig);

private:
    void AskForNews();
    void TakeNews(const CWalletUpdate& update);
    template<typename Change>
    bool ChangeEncryption(Change change);
    bool IsTooLate(const WalletModelTransaction& transaction); // which the user is told
    void ShowError(const QString& title, const QString& text);
    void TellOfFailedWrite();

    CCommandContext& node;
    CWallet& wallet;
    OptionsModel* const optionsModel;
    AddressTableModel* const addressTableModel;
    TransactionTableModel* const transactionTableModel;
    RecentRequestsTableModel* const recentRequestsTableModel;

    const std::shared_ptr<CWalletFeed> feed; // the worker's, too
    QTimer pollTimer;
    bool fAsked = false;
    CWalletState state;
};
