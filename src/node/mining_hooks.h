#pragma once

#include "mining/mining_hooks.h"

// Making blocks as one node among others.
class CNodeMiningHooks : public CMiningHooks
{
public:
    int GetPeerCount() const override;
    void AnnounceBlock(const uint256& hash) override;
};
