/*
 * Writes the figures of a payment into labels that it finds by name in the given window, so
 * windows that use the same names can share it. ShowSummary gathers the fee data of the network,
 * lets Summarize do the sums, and passes each figure with its tip to SetFigure. AddCopyActions
 * hangs copy actions on the same labels. These read the text at the moment of the click, so they
 * have to strip the marks that ShowSummary adds.
 */
#include "qt/pages/summary_labels.h"

#include "mempool/mempool.h"
#include "qt/kit/desktop.h"
#include "qt/kit/units.h"
#include "qt/models/options_model.h"
#include "qt/models/wallet_model.h"

#include <QAction>
#include <QCoreApplication>
#include <QLabel>
#include <QtGlobal>

#include <algorithm>

namespace {

// With a relay rate of 1000 per 1000 bytes the dust tip names 546, with 10000 it names 5460.
constexpr size_t kTypicalSize = 546; // for the least amount that somebody can get

QString Text(const char* text)
{
    // The fixed context finds the same translation whichever window shows the text.
    // QT_TRANSLATE_NOOP around the literals only marks them for extraction.
    return QCoreApplication::translate("CoinControlDialog", text);
}

// The caption tells the same.
void SetFigure(const QWidget& window, const QString& name, const QString& text, const QString& tip, bool fRed = false)
{
    // The window must have both this label and its caption, named the same plus "Text", since
    // findChild returns null for a missing one.
    auto* const figure = window.findChild<QLabel*>(name);
    figure->setText(text);
    // The empty sheet takes off the red of an earlier call.
    figure->setStyleSheet(fRed ? "color:red;" : "");
    figure->setToolTip(tip);
    window.findChild<QLabel*>(name + "Text")->setToolTip(tip);
}

} // namespace

CCoinSummary ShowSummary(const QWidget& window, const WalletModel& model, const CChosenCoins& coins,
                         const CPlannedPayment& payment)
{
    const CWalletSettings& settings = payment.settings;
    const CTxMemPool& pool = model.getMemPool();
    const CNetworkFees network{.policy = model.getRelayPolicy(),
                               .feeEstimate = pool.EstimateFeeRate(settings.nConfirmTargetBlocks),
                               .dPriorityEstimate = pool.EstimatePriorityFor(settings.nConfirmTargetBlocks)};
    const CCoinSummary summary = Summarize(coins, payment, network);

    const auto format = [unit = model.getOptionsModel()->getDisplayUnit()](CAmount amount) {
        return MertuneUnits::formatWithUnit(unit, amount);
    };
    // Figures that rest on an inexact fee get a '~' in front.
    const auto about = [&summary](const QString& text) { return summary.fExactFee ? text : '~' + text; };
    const CAmount nLeastFee = settings.minTxFeeRate.FeeFor(1000);
    // A rate of 0 means that no fee was set, as UpdateFees leaves it without a custom fee, so the
    // estimate takes its place.
    const CAmount nUsualFee =
        (settings.payTxFeeRate > CFeePerKilobyte(0) ? settings.payTxFeeRate : network.feeEstimate).FeeFor(1000);
    const QString space = "<br /><br />";
    const QString needsFee =
        Text(QT_TRANSLATE_NOOP("CoinControlDialog", "This means a fee of at least %1 per kB is required."))
            .arg(format(nLeastFee));
    const QString sizeTip =
        Text(QT_TRANSLATE_NOOP("CoinControlDialog",
                               "This label turns red, if the transaction size is greater than 1000 bytes.")) +
        space + needsFee + space + Text(QT_TRANSLATE_NOOP("CoinControlDialog", "Can vary +/- 1 byte per input."));
    const QString priorityTip =
        Text(QT_TRANSLATE_NOOP("CoinControlDialog",
                               "Transactions with higher priority are more likely to get included into a block.")) +
        space +
        Text(QT_TRANSLATE_NOOP("CoinControlDialog",
                               "This label turns red, if the priority is smaller than \"medium\".")) +
        space + needsFee;
    const QString dustTip =
        Text(QT_TRANSLATE_NOOP("CoinControlDialog",
                               "This label turns red, if any recipient receives an amount smaller than %1."))
            .arg(format(network.policy.minRelayFeeRate.FeeFor(kTypicalSize)));
    // Takes the larger fee, so that a missing estimate still leaves the least one. A fee of 10000
    // per 1000 bytes reads as 0.1; the division is in floating point to keep that fraction.
    const QString feeTip = Text(QT_TRANSLATE_NOOP("CoinControlDialog", "Can vary +/- %1 uvrx per input."))
                               .arg(static_cast<double>(std::max(nLeastFee, nUsualFee)) / 100'000.0);

    SetFigure(window, "labelCoinControlQuantity", QString::number(summary.nQuantity), {});
    SetFigure(window, "labelCoinControlAmount", format(summary.nAmount), {});
    SetFigure(window, "labelCoinControlFee", about(format(summary.nFee)), feeTip);
    SetFigure(window, "labelCoinControlAfterFee", about(format(summary.nAfterFee)), feeTip);
    // A size of 0 is exact and shown plain, while 226 becomes "~226".
    SetFigure(window, "labelCoinControlBytes", (summary.nBytes > 0 ? "~" : "") + QString::number(summary.nBytes),
              sizeTip, summary.nBytes >= 1000);
    // A priority of 0 is not painted red, although it is not high either.
    SetFigure(window, "labelCoinControlPriority", Text(summary.pszPriority), priorityTip,
              summary.dPriority > 0 && !summary.fHighPriority);
    SetFigure(window, "labelCoinControlLowOutput",
              summary.fDust ? Text(QT_TRANSLATE_NOOP("CoinControlDialog", "yes"))
                            : Text(QT_TRANSLATE_NOOP("CoinControlDialog", "no")),
              dustTip, summary.fDust);
    // Only change that is left over can be marked as approximate; zero and a shortfall are shown
    // plain.
    SetFigure(window, "labelCoinControlChange",
              summary.nChange > 0 ? about(format(summary.nChange)) : format(summary.nChange), feeTip);
    // Dust and change depend on what the recipients get, so both are grey while nothing is paid.
    for (const char* name : {"labelCoinControlLowOutput", "labelCoinControlLowOutputText", "labelCoinControlChange",
                             "labelCoinControlChangeText"})
        window.findChild<QLabel*>(name)->setEnabled(summary.nPaid > 0);
    // Unlike the labels above, this one may be absent from a window. Negative change means that
    // the coins do not cover the payment.
    if (auto* const insufficient = window.findChild<QLabel*>("labelCoinControlInsuffFunds"))
        insufficient->setVisible(summary.nChange < 0);
    return summary;
}

void AddCopyActions(const QWidget& window)
{
    struct CCopy
    {
        const char* name;
        const char* text;
        bool fAmount = false;
    };
    // The names have to match the labels that ShowSummary fills. The flag marks figures that end
    // in a unit.
    constexpr CCopy kCopies[] = {
        {"labelCoinControlQuantity", QT_TRANSLATE_NOOP("CoinControlDialog", "Copy quantity")},
        {"labelCoinControlAmount", QT_TRANSLATE_NOOP("CoinControlDialog", "Copy amount"), true},
        {"labelCoinControlFee", QT_TRANSLATE_NOOP("CoinControlDialog", "Copy fee"), true},
        {"labelCoinControlAfterFee", QT_TRANSLATE_NOOP("CoinControlDialog", "Copy after fee"), true},
        {"labelCoinControlBytes", QT_TRANSLATE_NOOP("CoinControlDialog", "Copy bytes")},
        {"labelCoinControlPriority", QT_TRANSLATE_NOOP("CoinControlDialog", "Copy priority")},
        {"labelCoinControlLowOutput", QT_TRANSLATE_NOOP("CoinControlDialog", "Copy dust")},
        {"labelCoinControlChange", QT_TRANSLATE_NOOP("CoinControlDialog", "Copy change"), true},
    };
    for (const auto& [name, text, fAmount] : kCopies) {
        auto* const label = window.findChild<QLabel*>(name);
        // The label owns the action and is the context of the connection, so both end with it.
        auto* const action = new QAction(Text(text), label);
        label->addAction(action);
        QObject::connect(action, &QAction::triggered, label, [label, fAmount = fAmount] {
            // An amount shown as "~0.50" with its unit is copied as "0.50", and a size of "~226"
            // as "226", so that the result can be pasted as a number.
            const QString figure = label->text().remove('~');
            GUIUtil::setClipboard(fAmount ? figure.section(' ', 0, 0) : figure); // without the unit
        });
    }
}
