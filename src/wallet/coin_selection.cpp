/*
 * Chooses coins for a target by their amounts and returns their places in the caller's list.
 * SelectCoins takes an exact match at once; otherwise it parts the coins into small ones and the
 * least of the large ones, and lets SearchBestSubset look for a good sum of the small. That sum
 * then competes with the single large coin.
 */
#include "wallet/coin_selection.h"

#include "foundation/random.h"

#include <algorithm>
#include <numeric>
#include <optional>

namespace {

constexpr size_t kManyCoins = 500; // more may not fit into a payment

CAmount SumOf(const std::vector<CAmount>& values)
{
    return std::accumulate(values.begin(), values.end(), CAmount{0});
}

// The fewest that reach the target, of values that fall.
std::vector<size_t> TakeLargest(const std::vector<CAmount>& values, CAmount nTarget)
{
    std::vector<size_t> chosen;
    // The values together must reach the target, for nothing else ends the loop. With 5, 3, 1 and
    // a target of 7 it takes 5, then 3, and stops at 8.
    for (CAmount nTotal = 0; nTotal < nTarget; nTotal += values[chosen.back()])
        chosen.push_back(chosen.size());
    return chosen;
}

} // namespace

std::vector<size_t> SearchBestSubset(const std::vector<CAmount>& values, CAmount nTarget)
{
    constexpr int kTries = 1'000;
    SeedFastRandom(false);

    // All coins together are the first answer, so the result reaches the target even if no try
    // finds a better one.
    std::vector<char> best(values.size(), true);
    CAmount nBest = SumOf(values);
    for (int nTry = 0; nTry < kTries && nBest != nTarget; ++nTry) {
        std::vector<char> included(values.size(), false);
        CAmount nTotal = 0;
        bool fReached = false;
        // Half of the coins by lot; if they are too little, the others as well.
        for (int nPass = 0; nPass < 2 && !fReached; ++nPass)
            for (size_t i = 0; i < values.size(); ++i) {
                if (nPass == 0 ? !(FastRandom() & 1) : static_cast<bool>(included[i]))
                    continue;
                nTotal += values[i];
                included[i] = true;
                if (nTotal < nTarget)
                    continue;
                fReached = true;
                if (nTotal < nBest) {
                    nBest = nTotal;
                    best = included;
                }
                // Taken out again so that a later coin may reach the target with less. For 8 out
                // of 7, 5 and 3, a try may see 7 + 5 = 12 and then 7 + 3 = 10.
                nTotal -= values[i];
                included[i] = false;
            }
    }

    std::vector<size_t> chosen;
    for (size_t i = 0; i < best.size(); ++i)
        if (best[i])
            chosen.push_back(i);
    return chosen;
}

std::vector<size_t> SelectCoins(const std::vector<CAmount>& values, CAmount nTarget)
{
    std::vector<size_t> small; // what could be part of a sum without much change
    std::optional<size_t> lowestLarger;
    for (size_t i = 0; i < values.size(); ++i) {
        if (values[i] == nTarget)
            return {i};
        // For a target of 5,000,000 a coin of 5,500,000 is still small, as alone it would leave
        // change below MIN_CHANGE; one of 6,000,000 is large.
        if (values[i] < nTarget + MIN_CHANGE)
            small.push_back(i);
        else if (!lowestLarger || values[i] < values[*lowestLarger])
            lowestLarger = i;
    }
    const auto end = small.begin() + static_cast<ptrdiff_t>(std::min(small.size(), MAX_SMALL_COINS));
    // TakeLargest relies on this falling order.
    std::ranges::partial_sort(small, end, std::greater<>(), [&values](size_t i) { return values[i]; });
    small.erase(end, small.end());
    std::vector<CAmount> smallValues;
    for (const size_t i : small)
        smallValues.push_back(values[i]);

    const CAmount nSmallTotal = SumOf(smallValues);
    if (nSmallTotal < nTarget)
        return lowestLarger ? std::vector{*lowestLarger} : std::vector<size_t>();

    const auto valueOf = [&smallValues](const std::vector<size_t>& chosen) {
        CAmount nTotal = 0;
        for (const size_t i : chosen)
            nTotal += smallValues[i];
        return nTotal;
    };
    std::vector<size_t> best = SearchBestSubset(smallValues, nTarget);
    // Without an exact sum, aim higher so that the change is at least MIN_CHANGE, if the small
    // coins can reach that.
    if (valueOf(best) != nTarget && nSmallTotal >= nTarget + MIN_CHANGE)
        best = SearchBestSubset(smallValues, nTarget + MIN_CHANGE);
    if (best.size() > kManyCoins) {
        if (lowestLarger)
            return {*lowestLarger};
        best = TakeLargest(smallValues, nTarget);
    }
    const CAmount nBest = valueOf(best);
    // If small coins of 5,400,000 are all there is for 5,000,000, a coin of 9,000,000 is taken
    // instead. On equal sums the single coin wins too.
    if (lowestLarger && ((nBest != nTarget && nBest < nTarget + MIN_CHANGE) || values[*lowestLarger] <= nBest))
        return {*lowestLarger};
    for (size_t& i : best)
        i = small[i];
    return best;
}
