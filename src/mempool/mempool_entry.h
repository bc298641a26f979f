#pragma once

#include "chaindata/transaction.h"
#include "foundation/amount.h"

#include <cstdint>

// A priority above it lets a transaction into a block without a fee: that of a coin after a day, with 250 bytes.
inline constexpr double FREE_PRIORITY = UNITS_PER_COIN * 1440.0 / 250;

// A transaction in the memory pool, with what was known when it came.
struct CMemPoolEntry
{
    CTransaction tx;
    CAmount nFee;
    int64_t nTime;
    double dPriority; // at nHeight
    uint32_t nHeight; // of the active chain
    uint32_t nTxSize;
    uint32_t nModifiedSize; // the one that counts for priority

    CMemPoolEntry(CTransaction txIn, CAmount nFeeIn, int64_t nTimeIn, double dPriorityIn, uint32_t nHeightIn);

    // It grows with every block on the outputs that are spent. Heights below nHeight wrap around to a very high one.
    double GetPriorityAt(uint32_t nAtHeight) const;
};
