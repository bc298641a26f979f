#include "messages/stake_uses.h"

#include "chaindata/block.h"
#include "staking/proof_of_stake.h"

bool CStakeUses::IsUsedUp(const CNetworkEndpoint& sender, const CBlock& block) const
{
    return block.IsStakeBlock() && setUses.Contains(UseOf(sender, block, MAX_BLOCKS_OF_STAKE - 1));
}

void CStakeUses::Add(const CNetworkEndpoint& sender, const CBlock& block)
{
    for (int nBlock = 0; block.IsStakeBlock() && nBlock < MAX_BLOCKS_OF_STAKE; ++nBlock)
        if (setUses.Insert(UseOf(sender, block, nBlock)))
            return;
}

// Whoever connects anew is still the same. Only behind an address of this machine, as of a proxy, there may be many.
CStakeUses::CUse CStakeUses::UseOf(CNetworkEndpoint sender, const CBlock& block, int nBlock)
{
    if (!sender.IsLocalHost())
        sender.ClearPort();
    return {sender, block.vtx[1].vin[0].prevout, block.nTime, nBlock};
}
