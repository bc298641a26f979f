#pragma once

#include "foundation/amount.h"
#include "qt/kit/recipient.h"
#include "qt/models/wallet_model.h"
#include "qt/pages/coin_summary.h"
#include "wallet/coin_control.h"
#include "wallet/wallet_settings.h"

#include <QDialog>
#include <QList>

#include <memory>
#include <optional>
#include <vector>

class ClientModel;
class SendCoinsEntry;
class WalletModelTransaction;

namespace Ui {
class SendCoinsDialog;
}

// The page that pays: whom and how much, for which fee, and with which coins. What it shows when the user clicks on
// "Send" is what is paid, once he has said yes to the sums.
class SendCoinsDialog : public QDialog
{
    Q_OBJECT

public:
    explicit SendCoinsDialog(QWidget* parent = nullptr);
    ~SendCoinsDialog() override;

    // Once each, and not owned.
    void setClientModel(const ClientModel* clientModel);
    void setModel(WalletModel* pModel);

    // From a payment link or request. During a payment it is dropped.
    void pasteEntry(const SendCoinsRecipient& recipient);
    void setAddress(const QString& address);

public Q_SLOTS:
    // A dialog does this with Escape: the page is empty then.
    void reject() override { clear(); }

Q_SIGNALS:
    // `nStyle` is a MessageBoxStyle.
    void message(QString title, QString message, unsigned int nStyle);

private:
    // ---- Recipients
    QList<SendCoinsEntry*> Entries() const;
    SendCoinsEntry* addEntry();
    SendCoinsEntry* FirstFreeEntry();
    void removeEntry(SendCoinsEntry* entry);
    void clear();
    void UpdateTabOrder();

    // ---- Paying
    void Send();
    // Empty when one is wrong.
    QList<SendCoinsRecipient> TakeRecipients() const;
    bool ConfirmAndSend(WalletModelTransaction& transaction, const CCoinSelectionControl* pControl);
    void TellOfFailure(const WalletModel::SendCoinsReturn& result, CAmount fee);
    void Warn(const QString& text);

    void updateDisplayUnit();
    void UpdateBalance();
    int DisplayUnit() const;

    // ---- The fee
    void ConnectFees();
    void RestoreFees();
    void StoreFees() const;
    void AskForWalletSettings();
    // What the user wants goes to the wallet, and the page shows it.
    void UpdateFees();
    void ShowFees();
    QString FeeText(const CWalletSettings& settings) const;
    void setMinimumFee();
    bool IsFeeCustom() const;
    int ConfirmTarget() const; // in blocks

    // ---- Coins, change and parts
    void ConnectCoinControl();
    bool HasCoinControl() const;
    void updateQuickTX();
    void coinControlFeatureChanged();
    void coinControlButtonClicked();
    void RefreshChosenCoins();
    void coinControlUpdateLabels();
    CPlannedPayment PlannedPayment() const;
    void UpdateChangeLabel();
    void ShowChangeLabel(const QString& text, bool fWarning);
    // What the boxes say. Whether the address for the change is ours, the wallet sees when it pays.
    CCoinSelectionControl CoinChoice() const;
    // The number of parts; nothing when that is no number from 1 on.
    std::optional<int> SplitCount() const;
    // Whether the recipients can be paid in parts. If not, the user knows why.
    bool CheckSplit(const QList<SendCoinsRecipient>& recipients);

    const std::unique_ptr<Ui::SendCoinsDialog> ui;
    WalletModel* model = nullptr;
    bool newRecipientAllowed = true; // false while the user pays
    bool feeMinimized = true;
    CWalletSettings feeSettings;          // a copy of the wallet's, with what the user has chosen here
    std::vector<CWalletCoin> chosenCoins; // to pay with; none leaves it to the wallet
};
