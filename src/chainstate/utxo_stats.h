#pragma once

#include "foundation/amount.h"
#include "foundation/uint256.h"

#include <cstdint>

// What CCoinsView::GetStats finds out about the whole set of unspent outputs.
struct CUtxoSetStats
{
    int32_t nHeight = 0; // of hashBestBlock; for the caller to fill in, who knows the blocks
    uint256 hashBestBlock;
    uint64_t nTxCount = 0;
    uint64_t nTxOutCount = 0;
    uint64_t nBytesSerialized = 0;
    uint256 hashSerializedSet;
    CAmount nTotalValue = 0;
};
