/*
 * Computes what a block may create: its reward, the masternode's share of it and the budget of the
 * community. Rewards and budgets come from tables of height bands, and rewards are also cut to the
 * money still to come. The budget left is not stored anywhere: it is worked out from the money
 * totals of the index entries, so these must be set for the blocks of the cycle.
 */
#include "validation/reward.h"

#include "chaindata/chain_params.h"
#include "chainstate/block_index.h"

#include <algorithm>
#include <array>
#include <span>

namespace {

// After proof of work, up to and with a height.
struct CRewardBand
{
    int32_t nLastHeight;
    CAmount nReward;
};

// Must rise by height, as the first band that fits wins. The heights are those of parents: block
// 5'001 is the last to earn 1 coin, block 5'002 earns 6.
constexpr std::array<CRewardBand, 6> kRewardBands{{
    {5'000, 1 * UNITS_PER_COIN},
    {25'000, 6 * UNITS_PER_COIN},
    {100'000, 7 * UNITS_PER_COIN},
    {1'050'000, 6 * UNITS_PER_COIN},
    {2'100'000, 4 * UNITS_PER_COIN},
    {3'150'000, UNITS_PER_COIN * 5 / 2},
}};
constexpr CAmount kLastReward = UNITS_PER_COIN * 5 / 4;

// What a cycle of the budget may pay when it starts at such a height.
constexpr std::array<CRewardBand, 3> kBudgetBands{{
    {5'000, 4'536 * UNITS_PER_COIN},
    {25'000, 136'080 * UNITS_PER_COIN},
    {100'000, 6'480 * UNITS_PER_COIN},
}};
constexpr CAmount kLastBudget = 2'160 * UNITS_PER_COIN;
constexpr CAmount kBudgetOfTestnet = 7'300 * UNITS_PER_COIN;

constexpr int32_t kFeesForStakersHeight = 260'000; // on the main network; on the others always

constexpr CAmount kMinedReward = 25'000 * UNITS_PER_COIN;
constexpr CAmount kMinedRewardOfTestnet = 5'000 * UNITS_PER_COIN;

CAmount FindInBands(std::span<const CRewardBand> bands, CAmount nLater, int32_t nHeight)
{
    for (const CRewardBand& band : bands)
        if (nHeight <= band.nLastHeight)
            return band.nReward;
    return nLater;
}

} // namespace

bool IsAmountInRange(CAmount nValue)
{
    return nValue >= 0 && nValue <= Params().GetMaxMoney();
}

CAmount GetBlockRewardAt(int32_t nHeight, CAmount nMoneyTotal)
{
    const bool fMined = nHeight < Params().GetLastPowHeight();
    if (fMined && Params().GetNetworkId() == NET_TESTNET)
        return kMinedRewardOfTestnet; // whatever exists already
    // Mining on the test network can pass the limit; without the floor of 0 the reward would then
    // be negative.
    const CAmount nStillToCome = std::max<CAmount>(Params().GetMaxMoney() - nMoneyTotal, 0);
    return std::min(fMined ? kMinedReward : FindInBands(kRewardBands, kLastReward, nHeight), nStillToCome);
}

bool DoStakersEarnFees(int32_t nHeight)
{
    return Params().GetNetworkId() != NET_MAIN || nHeight >= kFeesForStakersHeight;
}

CAmount GetMasternodeShare(int32_t nHeight, CAmount nBlockValue)
{
    if (nHeight < Params().GetLastPowHeight())
        return 0;
    // In double precision, which gives whole 85 percent of every reward. With more, 0.85 lies below itself.
    const double dShare = static_cast<double>(nBlockValue) * 0.85;
    return static_cast<CAmount>(dShare);
}

int32_t GetBudgetCycleBlocks()
{
    return Params().GetNetworkId() == NET_MAIN ? 43'200 : 144;
}

CAmount GetCycleBudgetLimit(int32_t nHeight)
{
    if (Params().GetNetworkId() == NET_TESTNET)
        return kBudgetOfTestnet;
    // The height is that of the starting block itself, not of a parent, so the last mined block is
    // still included.
    return nHeight <= Params().GetLastPowHeight() ? 0 : FindInBands(kBudgetBands, kLastBudget, nHeight);
}

CAmount GetBudgetLeft(const CBlockIndex& indexPrev)
{
    const int32_t nHeight = indexPrev.nHeight + 1;
    // Rounds down to the start of the cycle: on the main network 43'250 gives 43'200, and the
    // block is at offset 50. At offset 100 the payments are over.
    const int32_t nStart = nHeight - nHeight % GetBudgetCycleBlocks();
    if (nHeight - nStart >= BUDGET_PAYMENT_BLOCKS)
        return 0;
    CAmount nLeft = GetCycleBudgetLimit(nStart);
    // At most 99 steps, as later offsets have returned already. For the first block of a cycle
    // there are none, and the whole limit is left.
    for (const CBlockIndex* pindex = &indexPrev; pindex->pprev && pindex->nHeight >= nStart; pindex = pindex->pprev) {
        const CBlockIndex& parent = *pindex->pprev;
        const CAmount nCreated = pindex->nMoneyTotal - parent.nMoneyTotal;
        // A block that took less than its reward counts as 0, so it does not refill the budget.
        nLeft -= std::max<CAmount>(0, nCreated - GetBlockRewardAt(parent.nHeight, parent.nMoneyTotal));
    }
    return std::max<CAmount>(nLeft, 0);
}
