#pragma once

#include <set>

class CBlock;
class CBlockIndex;
class CBlockIndexChain;
class CChainHooks;
class CValidationState;
struct CConnectedBlock;

// A block that breaks no rule may still have to wait: when the layers above the chain say "not now". They judge by
// votes, budgets and locks, which reach some nodes late, or never. So such a block is not invalid, and when the network
// goes on with it, this node follows.

// Whether the layers allow the block, which has just been applied to the coins of its parent. They are asked about the
// blocks of the last hour only: older ones are the same for all nodes, whatever each has heard. Else `state` tells why.
bool IsBlockAllowedNow(CValidationState& state, const CBlock& block, const CBlockIndex& indexPrev,
                       const CConnectedBlock& connected, const CChainHooks& hooks);

// The blocks that were not allowed. Kept in memory alone: the next start asks anew. The caller holds the lock of the
// chain state.
class CWaitingBlocks
{
public:
    void Add(const CBlockIndex* pindex) { setRefused.insert(pindex); }
    void Remove(const CBlockIndex* pindex) { setRefused.erase(pindex); }
    void Clear() { setRefused.clear(); }

    // The first one on the way from the chain to this block, which may be the block itself. Null when there is none.
    const CBlockIndex* FindFirst(const CBlockIndex* pindex, const CBlockIndexChain& chain) const;
    // Whether the chain must not go there yet, because of that one. The wait ends when the branch is far ahead of the
    // tip, or when it has more work and the block is an hour old. With less patience, whoever stakes many coins could
    // take the budget. With more, or without one of the two, a network that disagrees could stay split.
    bool MustWait(const CBlockIndex* pindex, const CBlockIndexChain& chain) const;

private:
    std::set<const CBlockIndex*> setRefused;
};
