#pragma once

#include <map>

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

// The blocks that were not allowed, also when the chain has taken them since. Kept in memory alone: the next start asks
// anew. The caller holds the lock of the chain state.
class CWaitingBlocks
{
public:
    enum class Wait
    {
        None,
        Lasts,
        IsOver, // the branch may come, whatever is said of its blocks
    };

    void Add(const CBlockIndex* pindex) { mapRefused[pindex] = false; }
    void Remove(const CBlockIndex* pindex) { mapRefused.erase(pindex); }
    // All are asked about once more. What each of them has waited already still counts: else, where that is done every
    // few minutes, an old branch would wait for ever, for one of its blocks after the other.
    void AskAgain();

    // Whether the chain must not go to this block yet, because of the first one on the way there that was not allowed.
    // The wait is over when the branch is far ahead of the tip, or when it has more work and that block is an hour old.
    // Until it has more work, it takes nobody's place, though it came first: payments may be final that the chain has.
    // With less patience, whoever stakes many coins could take the budget. With more, or without one of the two, a
    // network that disagrees could stay split.
    Wait GetWaitOf(const CBlockIndex* pindex, const CBlockIndexChain& chain) const;
    // Whether there is such a block, however long ago that was.
    bool WasRefused(const CBlockIndex* pindex, const CBlockIndexChain& chain) const
    {
        return FindFirstRefused(pindex, chain) != mapRefused.end();
    }

private:
    using Refused = std::map<const CBlockIndex*, bool>; // whether to ask again
    Refused::const_iterator FindFirstRefused(const CBlockIndex* pindex, const CBlockIndexChain& chain) const;

    Refused mapRefused;
};
