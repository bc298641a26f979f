/*
 * Keeps the fee widgets, the page's copy in feeSettings and the wallet's own settings in step.
 * RestoreFees and StoreFees carry the widgets' state from and to QSettings, while
 * AskForWalletSettings fetches what the wallet has. A change of the fee runs UpdateFees, which
 * reads the widgets into feeSettings, sends the fee choices to the wallet and calls ShowFees.
 * ShowFees writes no settings, so events that change only the view, such as a new block, go
 * straight to it.
 */
#include "mempool/mempool.h"
#include "qt/kit/units.h"
#include "qt/models/client_model.h"
#include "qt/models/wallet_model.h"
#include "qt/pages/send_coins_dialog.h"
#include "qt/pages/send_coins_entry.h"
#include "ui_send_coins_dialog.h"
#include "validation/transaction_checks.h"
#include "wallet/wallet.h"

#include <QSettings>

#include <algorithm>
#include <initializer_list>

// The fee on the page that pays.

namespace {

constexpr int kSlowestTarget = 25; // blocks
constexpr int kLeastRoom = 100;    // for the recipients, in pixels
constexpr int kMostRoom = 200;     // however much a stranger has written

} // namespace

void SendCoinsDialog::setClientModel(const ClientModel* clientModel)
{
    if (clientModel)
        connect(clientModel, &ClientModel::numBlocksChanged, this, &SendCoinsDialog::ShowFees);
}

void SendCoinsDialog::RestoreFees()
{
    const QSettings settings;
    const qlonglong nFee = settings.value("nTransactionFee", 0).toLongLong();
    // Counts only where a radio's key is missing. A stored fee of 5000 then selects the custom fee
    // and its at-least variant; a fee of 0 selects neither.
    const int nDefaultRadio = nFee > 0 ? 1 : 0; // who has set a fee pays it
    feeMinimized = settings.value("fFeeSectionMinimized", true).toBool();
    ui->radioCustomFee->setChecked(settings.value("nFeeRadio", nDefaultRadio).toInt() > 0);
    ui->radioCustomAtLeast->setChecked(settings.value("nCustomFeeRadio", nDefaultRadio).toInt() > 0);
    ui->sliderSmartFee->setValue(settings.value("nSmartFeeSliderPosition", 0).toInt());
    ui->customFee->setValue(nFee);
    ui->checkBoxMinimumFee->setChecked(settings.value("fPayOnlyMinFee", false).toBool());
    ui->checkBoxFreeTx->setChecked(settings.value("fSendFreeTransactions", false).toBool());
}

void SendCoinsDialog::StoreFees() const
{
    QSettings settings;
    settings.setValue("fFeeSectionMinimized", feeMinimized);
    settings.setValue("nFeeRadio", ui->radioCustomFee->isChecked() ? 1 : 0);
    settings.setValue("nCustomFeeRadio", ui->radioCustomAtLeast->isChecked() ? 1 : 0);
    settings.setValue("nSmartFeeSliderPosition", ui->sliderSmartFee->value());
    settings.setValue("nTransactionFee", qlonglong{ui->customFee->value()});
    settings.setValue("fPayOnlyMinFee", ui->checkBoxMinimumFee->isChecked());
    settings.setValue("fSendFreeTransactions", ui->checkBoxFreeTx->isChecked());
}

void SendCoinsDialog::ConnectFees()
{
    const auto showSection = [this](bool fShow) {
        feeMinimized = !fShow;
        ShowFees();
    };
    connect(ui->buttonChooseFee, &QPushButton::clicked, this, [showSection] { showSection(true); });
    connect(ui->buttonMinimizeFee, &QPushButton::clicked, this, [showSection] { showSection(false); });
    connect(ui->sliderSmartFee, &QSlider::valueChanged, this, &SendCoinsDialog::UpdateFees);
    connect(ui->customFee, &MertuneAmountField::valueChanged, this, &SendCoinsDialog::UpdateFees);
    for (const QAbstractButton* button : std::initializer_list<const QAbstractButton*>{
             ui->radioCustomFee, ui->radioCustomAtLeast, ui->checkBoxMinimumFee, ui->checkBoxFreeTx})
        connect(button, &QAbstractButton::toggled, this, &SendCoinsDialog::UpdateFees);
    // Slots run in the order they were connected, so UpdateFees first takes the old amount. If
    // setMinimumFee then changes it, valueChanged leads to UpdateFees again.
    connect(ui->checkBoxMinimumFee, &QCheckBox::toggled, this, &SendCoinsDialog::setMinimumFee);
}

void SendCoinsDialog::AskForWalletSettings()
{
    // Returns a copy made under the lock, so the callback can use it without holding cs_wallet.
    const auto ask = [&wallet = model->Wallet()] {
        LOCK(wallet.cs_wallet);
        return wallet.settings;
    };
    Ask(this, ask, [this](const CWalletSettings& settings) {
        // Has to come first: setMinimumFee reads the minimum rate from it, and UpdateFees lays the
        // page's choices over it and writes them back to the wallet.
        feeSettings = settings;
        ui->customFee->setSingleStep(feeSettings.minTxFeeRate.FeeFor(1000));
        setMinimumFee();
        UpdateFees();
    });
}

// When the user wants to pay only that, he pays what it is today.
void SendCoinsDialog::setMinimumFee()
{
    if (!ui->checkBoxMinimumFee->isChecked())
        return;
    ui->radioCustomPerKilobyte->setChecked(true);
    ui->customFee->setValue(feeSettings.minTxFeeRate.FeeFor(1000));
}

// QuickTX has its own price, and hides the others.
bool SendCoinsDialog::IsFeeCustom() const
{
    return ui->radioCustomFee->isChecked() && !ui->checkQuickTX->isChecked();
}

int SendCoinsDialog::ConfirmTarget() const
{
    // The slider runs against the target: position 0 asks for 25 blocks, position 20 for 5.
    return kSlowestTarget - ui->sliderSmartFee->value();
}

void SendCoinsDialog::UpdateFees()
{
    if (!model)
        return;
    const bool fCustom = IsFeeCustom();
    feeSettings.nConfirmTargetBlocks = fCustom ? kSlowestTarget : ConfirmTarget();
    // A rate of 0 leaves the price to the estimate for the target. With the slider at 20 and no
    // custom fee, the target is 5 and the rate 0; a custom fee of 10000 gives target 25 and that
    // amount per 1000 bytes.
    feeSettings.payTxFeeRate = CFeePerKilobyte(fCustom ? ui->customFee->value() : 0);
    // Without a custom fee, the earlier choice is kept.
    if (fCustom)
        feeSettings.fPayAtLeastRate = ui->radioCustomAtLeast->isChecked();
    feeSettings.fSendFreeTransactions = ui->checkBoxFreeTx->isChecked();

    // Holds its own copy of the choices and no pointer to the page, so later changes of the
    // widgets cannot alter what this call writes.
    const auto write = [&wallet = model->Wallet(), chosen = feeSettings] {
        LOCK(wallet.cs_wallet); // the other settings are not the page's
        wallet.settings.nConfirmTargetBlocks = chosen.nConfirmTargetBlocks;
        wallet.settings.payTxFeeRate = chosen.payTxFeeRate;
        wallet.settings.fPayAtLeastRate = chosen.fPayAtLeastRate;
        wallet.settings.fSendFreeTransactions = chosen.fSendFreeTransactions;
    };
    Ask(this, write, [] {});
    // Draws from feeSettings, not from the wallet, so it does not matter whether the write is done
    // yet.
    ShowFees();
    coinControlUpdateLabels();
}

// What the wallet takes for 1000 bytes. That may be more than was typed.
QString SendCoinsDialog::FeeText(const CWalletSettings& settings) const
{
    const CAmount nFee = settings.GetRequiredFee(1000, model->getMemPool(), model->getRelayPolicy().minRelayFeeRate);
    return MertuneUnits::formatWithUnit(DisplayUnit(), nFee);
}

void SendCoinsDialog::ShowFees()
{
    if (!model)
        return;
    const bool fQuickTX = ui->checkQuickTX->isChecked();
    const bool fCustom = IsFeeCustom();
    const auto format = [this](CAmount amount) { return MertuneUnits::formatWithUnit(DisplayUnit(), amount); };

    const CAmount nEstimate = model->getMemPool().EstimateFeeRate(ConfirmTarget()).FeeFor(1000);
    // The slider's price is shown even while a custom fee is in force, so it is worked out on a
    // copy without the custom rate.
    CWalletSettings recommended = feeSettings;
    recommended.payTxFeeRate = CFeePerKilobyte(0);
    recommended.nConfirmTargetBlocks = ConfirmTarget();
    ui->labelSmartFee->setText(FeeText(recommended) + "/kB");
    ui->labelSmartFee2->setVisible(!fQuickTX && nEstimate <= 0);
    if (fQuickTX)
        ui->labelFeeEstimation->setText(tr("Estimated to get 6 confirmations near instantly with <b>QuickTX</b>!"));
    else
        ui->labelFeeEstimation->setText(
            nEstimate > 0 ? tr("Estimated to begin confirmation within %n block(s).", "", ConfirmTarget()) : "");
    ui->checkBoxMinimumFee->setText(
        tr("Pay only the minimum fee of %1").arg(format(feeSettings.minTxFeeRate.FeeFor(1000)) + "/kB"));
    // An at-least amount stands as a total and is shown without "/kB".
    const bool fTotal = fCustom && ui->radioCustomAtLeast->isChecked();
    ui->labelFeeMinimized->setText(fQuickTX ? format(MIN_QUICKTX_FEE) : FeeText(feeSettings) + (fTotal ? "" : "/kB"));

    ui->sliderSmartFee->setEnabled(!fCustom && !fQuickTX);
    // Unlike the slider, these follow fCustom alone, because labelFeeEstimation carries the
    // QuickTX text and should not be grey then.
    for (QWidget* widget : {ui->labelSmartFee, ui->labelSmartFee2, ui->labelSmartFee3, ui->labelFeeEstimation,
                            ui->labelSmartFeeNormal, ui->labelSmartFeeFast})
        widget->setEnabled(!fCustom);
    ui->checkBoxMinimumFee->setEnabled(fCustom);
    ui->labelMinFeeWarning->setEnabled(fCustom);
    // While the box is ticked, the amount comes from setMinimumFee, and typing another would
    // contradict the tick.
    for (QWidget* widget :
         std::initializer_list<QWidget*>{ui->radioCustomPerKilobyte, ui->radioCustomAtLeast, ui->customFee})
        widget->setEnabled(fCustom && !ui->checkBoxMinimumFee->isChecked());

    // QuickTX hides the section but leaves feeMinimized alone, so the section comes back as the
    // user left it.
    const bool fOpen = !feeMinimized && !fQuickTX;
    ui->frameFeeSelection->setVisible(fOpen);
    ui->buttonMinimizeFee->setVisible(fOpen);
    ui->labelFeeMinimized->setVisible(!fOpen);
    ui->buttonChooseFee->setVisible(!fOpen && !fQuickTX);

    // One recipient can be read as a whole, unless small screens have no room for it.
    const bool fRoom = !fOpen || !HasCoinControl();
    // With room, a first entry that wants 150 pixels gets 150 and one that wants 500 gets 200.
    // With the fee section and coin control both open it is 100. Entries() must hold at least one
    // entry here.
    ui->scrollArea->setMinimumHeight(fRoom ? std::min(Entries()[0]->minimumSizeHint().height(), kMostRoom)
                                           : kLeastRoom);
}
