#pragma once

class CChainState;

// Takes so many of the newest blocks off the chain and judges them anew. Does nothing when the chain has not as many.
// The caller holds no lock.
void ReprocessBlocks(CChainState& chain, int nCount);
