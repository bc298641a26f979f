#pragma once

#include "foundation/uint256.h"

class CBlockIndex;
struct CMutableTransaction;

// What making blocks asks of other layers. These defaults are a node by itself, on a chain without masternodes.
class CMiningHooks
{
public:
    virtual ~CMiningHooks() = default;

    // Adds whom the block after `indexPrev` has to pay to its coinbase or coinstake, which has the whole reward: a
    // masternode, or a budget. The caller holds cs_main.
    virtual void AddBlockPayeeOutputs(CMutableTransaction& /*tx*/, const CBlockIndex& /*indexPrev*/) {}
    // Whether enough is known of masternodes to make a valid block.
    virtual bool IsSyncFinished() const { return true; }
    virtual int GetPeerCount() const { return 0; }
    // Offers a new block to all peers, even while this node believes that it is still catching up.
    virtual void AnnounceBlock(const uint256& /*hash*/) {}
};
