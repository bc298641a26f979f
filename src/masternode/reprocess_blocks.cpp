/*
 * Disconnects blocks under cs_main, then releases it before ActivateBestChain rebuilds; a failed
 * disconnection ends the work early.
 */
#include "masternode/reprocess_blocks.h"

#include "validation/chain_state.h"

void ReprocessBlocks(CChainState& chain, int nCount)
{
    CValidationState state;
    {
        LOCK(cs_main);
        chain.RetryWaitingBlocks();
        if (nCount <= chain.chainActive.Height() && !chain.DisconnectBlocks(state, nCount))
            return;
    }
    chain.ActivateBestChain(state);
}
