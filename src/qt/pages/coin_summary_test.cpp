/*
 * Checks the estimates for a payment and the words for priorities. Each case of the first two
 * tests goes through CChosenCoins and Summarize, and ToText turns the result into one line, so
 * that a single comparison covers size, fee, change, priority and dust. The last test calls
 * PriorityWord directly, around the bounds of its table.
 */
#include "foundation/format.h"
#include "mempool/mempool_entry.h"
#include "qt/pages/coin_summary.h"

#include <gtest/gtest.h>

#include <string>

namespace {

constexpr CAmount kCoin = UNITS_PER_COIN;

// The default depth of 9 gives an age of ten times the amount, as CChosenCoins counts one more
// than the depth.
CWalletCoin Coin(CAmount amount, int nDepth = 9)
{
    return {.nAmount = amount, .nDepth = nDepth};
}

CWalletCoin WithLongKey(CWalletCoin coin)
{
    coin.fLongKey = true;
    return coin;
}

CWalletSettings Paying(CAmount nRate, bool fAtLeast)
{
    CWalletSettings settings;
    settings.payTxFeeRate = CFeePerKilobyte(nRate);
    settings.fPayAtLeastRate = fAtLeast;
    return settings;
}

CWalletSettings Free()
{
    CWalletSettings settings;
    settings.fSendFreeTransactions = true;
    return settings;
}

// "1: 226 bytes, fee ~2260, rest 99997740, change 0, medium"
std::string ToText(const CCoinSummary& summary)
{
    // The "~" marks a fee that may still change with the real size. The amount paid and
    // fHighPriority are not part of the text, so these cases do not compare them.
    return FormatString("%u: %u bytes, fee %s%d, rest %d, change %d, %s%s", summary.nQuantity, summary.nBytes,
                        summary.fExactFee ? "" : "~", summary.nFee, summary.nAfterFee, summary.nChange,
                        summary.pszPriority, summary.fDust ? ", dust" : "");
}

} // namespace

// The cases run with default network figures, where 1000 bytes cost 10'000: 226 bytes make 2'260.
// The amounts around 99'997'740 test the edge of dust: a change of 5'429 goes into the fee, 2'260
// + 5'429 = 7'689, while 5'430 is kept as an output. In the last two cases the priority is enough
// to send for free, but seven inputs make 7 * 148 + 78 = 1'114 bytes, above the limit of 1'000, so
// their fee stays.
TEST(CoinSummary, TellsWhatAPaymentWillComeTo)
{
    const std::vector<CWalletCoin> one{Coin(kCoin)};
    const struct
    {
        std::vector<CWalletCoin> coins;
        CPlannedPayment payment;
        const char* pszExpected;
    } cases[] = {
        {{}, {}, "0: 0 bytes, fee 0, rest 0, change 0, none"},
        {{}, {.amounts = {1'000}}, "0: 0 bytes, fee 0, rest 0, change 0, none, dust"},
        {{}, {.amounts = {5'430}}, "0: 0 bytes, fee 0, rest 0, change 0, none"},
        {one, {}, "1: 226 bytes, fee ~2260, rest 99997740, change 0, low"},
        {{WithLongKey(Coin(kCoin))}, {}, "1: 258 bytes, fee ~2580, rest 99997420, change 0, low"},
        {{Coin(kCoin), Coin(2 * kCoin)}, {}, "2: 374 bytes, fee ~3740, rest 299996260, change 0, low"},
        {one, {.amounts = {0}}, "1: 226 bytes, fee ~2260, rest 99997740, change 0, low"},
        {one, {.amounts = {1'000'000, 0}}, "1: 260 bytes, fee ~2600, rest 99997400, change 98997400, low"},
        {one, {.amounts = {0, 0}, .nParts = 3}, "1: 328 bytes, fee ~3280, rest 99996720, change 0, lower"},

        // What nobody would take as change goes to the miner; then there is one output less.
        {one, {.amounts = {99'997'739}}, "1: 192 bytes, fee ~2261, rest 99997739, change 0, low"},
        {one, {.amounts = {99'997'740 - 5'429}}, "1: 192 bytes, fee ~7689, rest 99992311, change 0, low"},
        {one, {.amounts = {99'997'740 - 5'430}}, "1: 226 bytes, fee ~2260, rest 99997740, change 5430, low"},
        {one, {.amounts = {99'997'740}}, "1: 192 bytes, fee ~2260, rest 99997740, change 0, low"},
        {one, {.amounts = {2 * kCoin}}, "1: 226 bytes, fee ~2260, rest 99997740, change -100002260, low"},
        {{Coin(1'000)}, {}, "1: 226 bytes, fee ~2260, rest 0, change 0, lowest"},

        {one, {.fQuickTX = true}, "1: 226 bytes, fee ~1000000, rest 99000000, change 0, low"},
        {one, {.settings = Paying(50'000, true)}, "1: 226 bytes, fee 50000, rest 99950000, change 0, low"},
        {one, {.settings = Paying(50'000, false)}, "1: 226 bytes, fee ~11300, rest 99988700, change 0, low"},
        {one, {.settings = Free()}, "1: 226 bytes, fee ~2260, rest 99997740, change 0, low"},
        {{Coin(kCoin, 500)},
         {.fQuickTX = true, .settings = Free()},
         "1: 226 bytes, fee 0, rest 100000000, change 0, medium"},
        {std::vector(7, Coin(kCoin, 9'999)),
         {.settings = Free()},
         "7: 1114 bytes, fee ~11140, rest 699988860, change 0, medium"},
    };
    for (const auto& test : cases)
        EXPECT_EQ(ToText(Summarize(CChosenCoins(test.coins), test.payment, {})), test.pszExpected);
}

TEST(CoinSummary, FollowsWhatThePoolHasSeen)
{
    // An age of 501 * 100'000'000 over 78 bytes gives a priority of about 642 million. That is
    // enough without an estimate, as the test above shows with the same coin, but not against 1e9
    // here. So the fee stays, at 226 * 100 = 22'600, and the word falls from "medium" to
    // "low-medium".
    const CChosenCoins coins({Coin(kCoin, 500)});
    const CNetworkFees busy{.feeEstimate = CFeePerKilobyte(100'000), .dPriorityEstimate = 1e9};
    EXPECT_EQ(ToText(Summarize(coins, {.settings = Free()}, busy)),
              "1: 226 bytes, fee ~22600, rest 99977400, change 0, low-medium");
}

TEST(CoinSummary, HasAWordForEachPriority)
{
    const struct
    {
        // A multiple of the needed priority. Most words appear twice, just above their lower bound
        // and right on their upper one, since a bound itself still belongs to the lower word.
        double dPriority;
        const char* pszWord;
    } cases[] = {
        {0, "lowest"},          {0.001, "lowest"},       {0.0011, "lower"}, {0.01, "lower"},   {0.011, "low"},
        {0.1, "low"},           {0.11, "low-medium"},    {1, "low-medium"}, {1.01, "medium"},  {1'000, "medium"},
        {1'001, "medium-high"}, {10'000, "medium-high"}, {10'001, "high"},  {100'000, "high"}, {100'001, "higher"},
        {1'000'000, "higher"},  {1'000'001, "highest"},
    };
    for (const auto& test : cases) {
        // An estimate of -1 counts as none, so FREE_PRIORITY is the measure; the next line
        // measures by an estimate of 1'000. The words must be the same, as only the ratio matters.
        EXPECT_STREQ(PriorityWord(test.dPriority * FREE_PRIORITY, -1), test.pszWord) << test.dPriority;
        EXPECT_STREQ(PriorityWord(test.dPriority * 1'000, 1'000), test.pszWord) << test.dPriority;
    }
}
