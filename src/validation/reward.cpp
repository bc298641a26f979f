#include "validation/reward.h"

#include "chaindata/chain_params.h"

#include <algorithm>
#include <array>

namespace {

// After proof of work, up to and with a height.
struct CRewardBand
{
    int32_t nLastHeight;
    CAmount nReward;
};

constexpr std::array<CRewardBand, 6> kRewardBands{{
    {5'000, 1 * UNITS_PER_COIN},
    {25'000, 6 * UNITS_PER_COIN},
    {100'000, 7 * UNITS_PER_COIN},
    {1'050'000, 6 * UNITS_PER_COIN},
    {2'100'000, 4 * UNITS_PER_COIN},
    {3'150'000, UNITS_PER_COIN * 5 / 2},
}};
constexpr CAmount kLastReward = UNITS_PER_COIN * 5 / 4;

constexpr int32_t kFeesForStakersHeight = 260'000; // on the main network; on the others always

constexpr CAmount kMinedReward = 25'000 * UNITS_PER_COIN;
constexpr CAmount kMinedRewardOfTestnet = 5'000 * UNITS_PER_COIN;

CAmount StakedReward(int32_t nHeight)
{
    for (const CRewardBand& band : kRewardBands)
        if (nHeight <= band.nLastHeight)
            return band.nReward;
    return kLastReward;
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
    const CAmount nStillToCome = std::max<CAmount>(Params().GetMaxMoney() - nMoneyTotal, 0);
    return std::min(fMined ? kMinedReward : StakedReward(nHeight), nStillToCome);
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
