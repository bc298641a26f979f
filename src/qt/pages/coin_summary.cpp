/*
 * Estimates size, priority, fee and change of a payment from the coins chosen for it. CChosenCoins
 * adds up the coins once; Summarize then works from these sums, the planned amounts and the
 * network's figures. Its steps build on each other: the size gives the fee, the fee gives the
 * change, and change too small to send goes back into the fee.
 */
#include "qt/pages/coin_summary.h"

#include "chaindata/script.h"
#include "chaindata/transaction.h"
#include "mempool/mempool_entry.h"
#include "wallet/coin_control.h"

#include <QtGlobal>

#include <algorithm>
#include <array>
#include <numeric>
#include <utility>

namespace {

// In bytes.
constexpr size_t kInput = 148;
constexpr size_t kInputWithLongKey = 180;
constexpr size_t kOutput = 34;
// One input and two outputs make 148 + 2 * 34 + 10 = 226 bytes.
constexpr size_t kFixed = 10;
constexpr size_t kLongKeyAllowance = 29; // of the rule for priorities
constexpr size_t kMostBytesWithoutFee = 1'000;

// Change from this amount on is kept without asking the policy.
constexpr CAmount kNeverDust = 1'000'000;

bool IsDust(const CRelayPolicy& policy, CAmount amount)
{
    constexpr std::array<unsigned char, 24> kUsualScript{};
    return policy.IsDust(CTxOut(amount, CScript(kUsualScript)));
}

double NeededPriority(double dEstimate)
{
    return dEstimate > 0 ? dEstimate : FREE_PRIORITY;
}

} // namespace

CChosenCoins::CChosenCoins(const std::vector<CWalletCoin>& coins) : nQuantity(coins.size())
{
    for (const CWalletCoin& coin : coins) {
        nAmount += coin.nAmount;
        // Multiplied as double, so that a large old coin cannot overflow an integer.
        dAge += static_cast<double>(coin.nAmount) * (coin.nDepth + 1);
        nBytes += coin.fLongKey ? kInputWithLongKey : kInput;
        nLongKeys += coin.fLongKey;
    }
}

double CChosenCoins::GetPriority(size_t nOtherBytes) const
{
    // Inputs do not count, apart from the allowance for long keys: an age of 1e9 over the default
    // 78 bytes gives about 12.8 million, with one long key 1e9 / 107, about 9.3 million.
    return dAge / static_cast<double>(nOtherBytes + kLongKeyAllowance * nLongKeys);
}

const char* PriorityWord(double dPriority, double dEstimate)
{
    struct CWord
    {
        double dTimes, dOver;
        const char* pszWord;
    };
    constexpr CWord kWords[] = {
        {1, 1'000'000, QT_TRANSLATE_NOOP("CoinControlDialog", "highest")},
        {1, 100'000, QT_TRANSLATE_NOOP("CoinControlDialog", "higher")},
        {1, 10'000, QT_TRANSLATE_NOOP("CoinControlDialog", "high")},
        {1, 1'000, QT_TRANSLATE_NOOP("CoinControlDialog", "medium-high")},
        {1, 1, QT_TRANSLATE_NOOP("CoinControlDialog", "medium")},
        {10, 1, QT_TRANSLATE_NOOP("CoinControlDialog", "low-medium")},
        {100, 1, QT_TRANSLATE_NOOP("CoinControlDialog", "low")},
        {1'000, 1, QT_TRANSLATE_NOOP("CoinControlDialog", "lower")},
    };
    // Goes from the highest word down, so the first match wins. At 0.05 times the needed priority,
    // 0.05 * 10 is not above 1 but 0.05 * 100 is: "low". A value right on a bound gets the word
    // below it.
    for (const CWord& word : kWords)
        if (dPriority * word.dTimes / word.dOver > NeededPriority(dEstimate))
            return word.pszWord;
    return QT_TRANSLATE_NOOP("CoinControlDialog", "lowest");
}

CCoinSummary Summarize(const CChosenCoins& coins, const CPlannedPayment& payment, const CNetworkFees& network)
{
    const CAmount nPaid = std::accumulate(payment.amounts.begin(), payment.amounts.end(), CAmount{0});
    CCoinSummary summary{.nQuantity = coins.nQuantity,
                         .nAmount = coins.nAmount,
                         .pszPriority = QT_TRANSLATE_NOOP("CoinControlDialog", "none"),
                         .nPaid = nPaid,
                         .fDust = std::ranges::any_of(payment.amounts, [&network](CAmount amount) {
                             return amount > 0 && IsDust(network.policy, amount);
                         })};
    if (coins.nQuantity == 0)
        return summary;

    const CWalletSettings& settings = payment.settings;
    // Without recipients, one and its change are assumed. Two recipients and three parts make 2 +
    // 3 = 5 outputs.
    const size_t nOutputs =
        payment.amounts.empty() ? 2 : payment.amounts.size() + static_cast<size_t>(std::max(1, payment.nParts));
    const size_t nOthers = nOutputs * kOutput + kFixed; // than inputs
    summary.nBytes = coins.nBytes + nOthers;
    summary.dPriority = coins.GetPriority(nOthers);
    summary.pszPriority = PriorityWord(summary.dPriority, network.dPriorityEstimate);
    summary.fHighPriority = summary.dPriority >= NeededPriority(network.dPriorityEstimate);

    summary.nFee = settings.GetRequiredFee(summary.nBytes, network.feeEstimate, network.policy.minRelayFeeRate);
    if (payment.fQuickTX)
        summary.nFee = std::max(summary.nFee, MIN_QUICKTX_FEE);
    // Comes after the minimum for fQuickTX and so overrides it, too.
    if (settings.fSendFreeTransactions && summary.fHighPriority && summary.nBytes <= kMostBytesWithoutFee)
        summary.nFee = 0;

    if (nPaid > 0) {
        summary.nChange = summary.nAmount - summary.nFee - nPaid;
        // 100'000'000 - 2'260 - 99'997'739 leaves 1, which is dust: the fee becomes 2'261 and the
        // size 226 - 34 = 192. The fee is not worked out again for the smaller size. A negative
        // change stays, to tell what is missing.
        if (summary.nChange > 0 && summary.nChange < kNeverDust && IsDust(network.policy, summary.nChange))
            summary.nFee += std::exchange(summary.nChange, 0);
        if (summary.nChange == 0)
            summary.nBytes -= kOutput;
    }
    summary.nAfterFee = std::max<CAmount>(0, summary.nAmount - summary.nFee);
    // Below 1000 bytes such a setting charges the full rate, so a size that is slightly off
    // changes nothing: 226 bytes at 50'000 pay 50'000, not 11'300.
    summary.fExactFee = summary.nFee == 0 ||
                        (settings.payTxFeeRate.FeeFor(1000) > 0 && settings.fPayAtLeastRate && summary.nBytes < 1000);
    return summary;
}
