#pragma once

#include "staking/stake_modifier.h"
#include "support/block_tree.h"

// A tree of blocks that have the stake fields which the node would give them.
struct CTestStakeTree : CTestBlockTree
{
    CBlockIndex* AddAfter(CBlockIndex* pprev, int nSeconds, bool fStaked = true)
    {
        CBlockIndex entry;
        entry.nTime = pprev == nullptr ? 1'600'000'000 : pprev->nTime + nSeconds;
        if (fStaked && pprev != nullptr)
            entry.nStakeFlags = STAKE_FLAG_PROOF_OF_STAKE;
        CBlockIndex* pindex = Add(pprev, entry);
        if (pprev != nullptr)
            SetStakeFields(*pindex);
        return pindex;
    }

    CBlockIndex* AddChainAfter(CBlockIndex* pprev, int nBlocks, int nSeconds)
    {
        for (; nBlocks > 0; --nBlocks)
            pprev = AddAfter(pprev, nSeconds);
        return pprev;
    }
};
