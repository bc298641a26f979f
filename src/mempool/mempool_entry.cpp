/*
 * Measures a transaction once, when its entry is made, and works out from that its priority at
 * another height.
 */
#include "mempool/mempool_entry.h"

#include "foundation/serialize.h"
#include "foundation/version.h"

#include <utility>

// Both sizes are computed from members, so tx, nTxSize and nModifiedSize must stay declared in
// this order.
CMemPoolEntry::CMemPoolEntry(CTransaction txIn, CAmount nFeeIn, int64_t nTimeIn, double dPriorityIn, uint32_t nHeightIn)
    : tx(std::move(txIn)),
      nFee(nFeeIn),
      nTime(nTimeIn),
      dPriority(dPriorityIn),
      nHeight(nHeightIn),
      nTxSize(static_cast<uint32_t>(SerialSizeOf(tx, STREAM_NETWORK, PROTOCOL_VERSION))),
      nModifiedSize(static_cast<uint32_t>(tx.ModifiedSize(nTxSize)))
{}

double CMemPoolEntry::GetPriorityAt(uint32_t nAtHeight) const
{
    // Outputs and fee together are what the inputs were worth.
    const auto dValueIn = static_cast<double>(tx.GetValueOut() + nFee);
    return dPriority + (nAtHeight - nHeight) * dValueIn / nModifiedSize;
}
