/*
 * Gathers the choices for a payment: the ticked coins are kept in chosenCoins, while the change
 * address and the number of parts are read from their fields when needed. CoinChoice() packs them
 * for the selection of coins, and PlannedPayment() for the summary of fees. Questions to the
 * wallet go through Ask() and are answered later, so each answer is compared with what the page
 * holds by then and dropped if that has changed. Changes to the coins or parts end in
 * coinControlUpdateLabels(), which does nothing while coin control is off.
 */
#include "foundation/settings.h"
#include "qt/kit/fields.h"
#include "qt/kit/units.h"
#include "qt/models/address_table_model.h"
#include "qt/models/options_model.h"
#include "qt/models/wallet_model.h"
#include "qt/pages/coin_control_dialog.h"
#include "qt/pages/send_coins_dialog.h"
#include "qt/pages/send_coins_entry.h"
#include "qt/pages/summary_labels.h"
#include "script/address.h"
#include "ui_send_coins_dialog.h"
#include "wallet/wallet.h"

#include <QMessageBox>
#include <QSettings>

#include <algorithm>
#include <initializer_list>
#include <set>
#include <utility>
#include <vector>

// What the user decides about coins, change and parts on the page that pays, and whether the payment is locked at once.

void SendCoinsDialog::ConnectCoinControl()
{
    GUIUtil::setupAddressWidget(ui->lineEditCoinControlChange, ui->frameCoinControl);
    // toggled() comes only with a change, so the first state has to be set by hand.
    ui->lineEditCoinControlChange->setEnabled(false);
    AddCopyActions(*this);
    connect(ui->pushButtonCoinControl, &QPushButton::clicked, this, &SendCoinsDialog::coinControlButtonClicked);
    connect(ui->checkBoxCoinControlChange, &QCheckBox::toggled, ui->lineEditCoinControlChange,
            &QValidatedLineEdit::setEnabled);
    connect(ui->checkBoxCoinControlChange, &QCheckBox::toggled, this, &SendCoinsDialog::UpdateChangeLabel);
    connect(ui->lineEditCoinControlChange, &QLineEdit::textChanged, this, &SendCoinsDialog::UpdateChangeLabel);
    // The type is spelled out because the pointers are of different classes, from which no common
    // one would be deduced.
    for (QWidget* widget :
         std::initializer_list<QWidget*>{ui->splitBlockLineEdit, ui->labelBlockSizeText, ui->labelBlockSize})
        connect(ui->splitBlockCheckBox, &QCheckBox::toggled, widget, &QWidget::setEnabled);
    connect(ui->splitBlockCheckBox, &QCheckBox::toggled, this, &SendCoinsDialog::coinControlUpdateLabels);
    connect(ui->splitBlockLineEdit, &QLineEdit::textChanged, this, &SendCoinsDialog::coinControlUpdateLabels);

    ui->checkQuickTX->setVisible(!fLiteMode);
    ui->checkQuickTX->setChecked(!fLiteMode && QSettings().value("bUseQuickTX", false).toBool());
    // Connected only after the saved value has been set; otherwise loading it would already run
    // updateQuickTX(), which saves it again and may move the fee slider.
    connect(ui->checkQuickTX, &QCheckBox::toggled, this, &SendCoinsDialog::updateQuickTX);
}

void SendCoinsDialog::updateQuickTX()
{
    const bool fQuickTX = ui->checkQuickTX->isChecked();
    QSettings().setValue("bUseQuickTX", fQuickTX);
    // Ticking the box pushes the fee to the top of the slider. Unticking does not bring the
    // earlier position back here.
    if (fQuickTX) {
        feeMinimized = true;
        ui->sliderSmartFee->setValue(ui->sliderSmartFee->maximum());
    }
    UpdateFees();
}

bool SendCoinsDialog::HasCoinControl() const
{
    return model && model->getOptionsModel()->getCoinControlFeatures();
}

void SendCoinsDialog::coinControlFeatureChanged()
{
    ui->frameCoinControl->setVisible(HasCoinControl());
    // Coins ticked earlier would otherwise still go into CoinChoice() while the frame that shows
    // them is hidden.
    if (!HasCoinControl())
        chosenCoins.clear();
    ShowFees();
    coinControlUpdateLabels();
}

CCoinSelectionControl SendCoinsDialog::CoinChoice() const
{
    CCoinSelectionControl control;
    control.setChosenOutputs = OutPointsOf(chosenCoins);
    // With the box unticked the typed address is ignored and the destination keeps its default.
    if (ui->checkBoxCoinControlChange->isChecked())
        control.changeDestination =
            CEncodedAddress(ui->lineEditCoinControlChange->text().toStdString()).GetDestination();
    control.fSplitOutputs = ui->splitBlockCheckBox->isChecked();
    // No valid count means one output here, whereas PlannedPayment() uses 0 for it.
    control.nSplitCount = SplitCount().value_or(1);
    return control;
}

void SendCoinsDialog::coinControlButtonClicked()
{
    if (!model)
        return;
    CoinControlDialog dialog(this, false);
    dialog.setModel(model, PlannedPayment(), chosenCoins);
    dialog.exec();
    // Taken over however the dialog was closed, since the result of exec() is not looked at.
    chosenCoins = dialog.getChosen();
    // Shows the new choice at once. RefreshChosenCoins() may correct it when the wallet has
    // answered.
    coinControlUpdateLabels();
    RefreshChosenCoins(); // some may have gone while they were ticked
}

// What has been spent or locked meanwhile is chosen no more.
void SendCoinsDialog::RefreshChosenCoins()
{
    if (chosenCoins.empty())
        return;
    const std::set<COutPoint> outs = OutPointsOf(chosenCoins);
    // Captures the wallet and a copy of the outputs but nothing of the page, whose chosenCoins may
    // change while the search runs.
    const auto find = [&wallet = model->Wallet(), outs] { return FindCoins(wallet, {outs.begin(), outs.end()}); };
    Ask(this, find, [this, outs](std::vector<CWalletCoin> found) {
        // If other coins have been ticked since, this answer would overwrite the newer choice.
        if (OutPointsOf(chosenCoins) != outs)
            return; // the user was faster
        chosenCoins = std::move(found);
        coinControlUpdateLabels();
    });
}

CPlannedPayment SendCoinsDialog::PlannedPayment() const
{
    CPlannedPayment planned{
        .nParts = SplitCount().value_or(0), .fQuickTX = ui->checkQuickTX->isChecked(), .settings = feeSettings};
    for (const SendCoinsEntry* entry : Entries())
        planned.amounts.push_back(entry->getValue().amount);
    return planned;
}

void SendCoinsDialog::coinControlUpdateLabels()
{
    if (!HasCoinControl())
        return;
    ui->labelCoinControlAutomaticallySelected->setVisible(chosenCoins.empty());
    ui->widgetCoinControl->setVisible(!chosenCoins.empty());
    const CPlannedPayment planned = PlannedPayment();
    const CCoinSummary summary = ShowSummary(*this, *model, CChosenCoins(chosenCoins), planned);
    // Until an amount is typed, all that the coins can pay.
    const CAmount nSplit = summary.nPaid > 0 ? summary.nPaid : summary.nAfterFee;
    // With 90 left after the fee, 3 parts and no amount, this shows 30; once 60 is typed it shows
    // 20. Without a split nParts is 0, and max() keeps it from being a divisor.
    ui->labelBlockSize->setText(MertuneUnits::formatWithUnit(DisplayUnit(), nSplit / std::max(1, planned.nParts)));
}

// ---- Change

void SendCoinsDialog::UpdateChangeLabel()
{
    const QString address = ui->lineEditCoinControlChange->text();
    // Emptied first, so that no verdict on an earlier address stands while the wallet is asked or
    // when the function returns early.
    ShowChangeLabel({}, false);
    if (!model || !ui->checkBoxCoinControlChange->isChecked() || address.isEmpty())
        return;
    if (!WalletModel::validateAddress(address))
        return ShowChangeLabel(tr("Warning: Invalid VRX address"), true);
    const auto isOurs = [&wallet = model->Wallet(), strAddress = address.toStdString()] {
        CKeyID id;
        // If no key id can be had from the address, it counts as unknown as well.
        return CEncodedAddress(strAddress).ToKeyID(id) && wallet.ContainsKey(id);
    };
    Ask(this, isOurs, [this, address](bool fOurs) {
        // The answer belongs to the address that was asked about. If the field or the box has
        // changed, a later call has already dealt with the label.
        if (!ui->checkBoxCoinControlChange->isChecked() || ui->lineEditCoinControlChange->text() != address)
            return; // the user was faster
        const QString label = model->getAddressTableModel()->labelForAddress(address);
        if (!fOurs)
            ShowChangeLabel(tr("Warning: Unknown change address"), true);
        else
            ShowChangeLabel(label.isEmpty() ? tr("(no label)") : label, false);
    });
}

void SendCoinsDialog::ShowChangeLabel(const QString& text, bool fWarning)
{
    ui->labelCoinControlChangeLabel->setStyleSheet(fWarning ? "QLabel{color:red;}" : "");
    ui->labelCoinControlChangeLabel->setText(text);
}

// ---- Parts

std::optional<int> SendCoinsDialog::SplitCount() const
{
    const int nParts = ui->splitBlockLineEdit->text().toInt(); // 0 for what is no number
    // An empty field, "abc", "0" and "-2" all give no count, as does an unticked box; "3" with the
    // box ticked gives 3.
    return ui->splitBlockCheckBox->isChecked() && nParts > 0 ? std::optional(nParts) : std::nullopt;
}

bool SendCoinsDialog::CheckSplit(const QList<SendCoinsRecipient>& recipients)
{
    // Two ways to refuse: refuse() leaves the box ticked, as another number may do, while giveUp()
    // also unticks it, as these recipients cannot be split at all.
    const auto refuse = [this](const QString& text) {
        QMessageBox::warning(this, tr("Send Coins"), text);
        return false;
    };
    const auto giveUp = [&](const QString& text) {
        // Through the connections of ConnectCoinControl() this also disables the count field and
        // updates the labels.
        ui->splitBlockCheckBox->setChecked(false);
        return refuse(text);
    };
    for (const SendCoinsRecipient& recipient : recipients)
        if (!model->isMine(recipient.address))
            return giveUp(tr("The split block tool does not work when sending to outside addresses. Try again."));
    if (recipients.size() > 1)
        return giveUp(tr("The split block tool does not work with multiple addresses. Try again."));

    // Call this only with the box ticked: unticked, there is no count either, and the payment
    // would be refused.
    const std::optional<int> nParts = SplitCount();
    if (!nParts)
        return refuse(tr("The number of outputs must be a whole number, and at least 1."));
    // Needs at least one recipient. The division rounds down, so 100 in 3 parts is judged as 33
    // each, and the count is at least 1 by now.
    const CAmount nPart = recipients[0].amount / *nParts;
    if (model->isDust(recipients[0].address, nPart))
        return refuse(tr("Each output would get only %1, which is too little to be sent. Please choose fewer outputs.")
                          .arg(MertuneUnits::formatWithUnit(DisplayUnit(), nPart)));
    return true;
}
