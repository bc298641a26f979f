/*
 * Settles a transaction's fee by its size: the user's rate comes first, then the pool's estimate,
 * then the fallback rate, each asked when the one before gives 0.
 */
#include "wallet/wallet_settings.h"

#include <algorithm>

CAmount CWalletSettings::GetRequiredFee(size_t nBytes, const CTxMemPool& mempool,
                                        const CFeePerKilobyte& minRelayFeeRate) const
{
    return GetRequiredFee(nBytes, mempool.EstimateFeeRate(nConfirmTargetBlocks), minRelayFeeRate);
}

CAmount CWalletSettings::GetRequiredFee(size_t nBytes, const CFeePerKilobyte& estimate,
                                        const CFeePerKilobyte& minRelayFeeRate) const
{
    CAmount nFee = payTxFeeRate.FeeFor(nBytes);
    if (fPayAtLeastRate && nFee > 0)
        nFee = std::max(nFee, payTxFeeRate.FeeFor(1000));
    if (nFee == 0)
        nFee = estimate.FeeFor(nBytes);
    if (nFee == 0)
        nFee = minTxFeeRate.FeeFor(nBytes);
    // The cap is applied last, so it wins even over the relay minimum.
    return std::min(std::max(nFee, minRelayFeeRate.FeeFor(nBytes)), maxTxFeeAmount);
}
