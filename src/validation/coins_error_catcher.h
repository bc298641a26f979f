#pragma once

#include "chainstate/coins_view.h"

// Stands over the coins database. A coin that cannot be read must never look like a coin that is not there: the user is
// told, and the process ends at once.
class CCoinsViewErrorCatcher : public CCoinsViewBacked
{
public:
    using CCoinsViewBacked::CCoinsViewBacked;

    bool ReadCoins(const uint256& txid, CUnspentOutputs& coins) const override;
    bool ContainsCoins(const uint256& txid) const override;
    uint256 GetBestBlock() const override;
};
