#pragma once

#include "chainstate/block_index.h"

// A block index that grows as a test wants it. The headers and their hashes are real.
struct CTestBlockTree
{
    BlockHashMap map;

    // `entry` with its place in the tree and a nonce of its own. Null is the parent of a first block.
    CBlockIndex* Add(CBlockIndex* pprev, CBlockIndex entry = {})
    {
        entry.pprev = pprev;
        entry.nHeight = pprev == nullptr ? 0 : pprev->nHeight + 1;
        entry.nNonce = static_cast<uint32_t>(map.size());
        entry.BuildSkipLink();
        return map.Insert(entry.GetBlockHead().GetHash(), entry).first;
    }

    CBlockIndex* AddChain(CBlockIndex* pprev, int nBlocks)
    {
        for (; nBlocks > 0; --nBlocks)
            pprev = Add(pprev);
        return pprev;
    }
};
