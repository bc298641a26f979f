#pragma once

class CChainState;

// Takes so many of the newest blocks off the chain, none when it has not as many, and judges them anew, with those that
// wait. The caller holds no lock.
void ReprocessBlocks(CChainState& chain, int nCount);
