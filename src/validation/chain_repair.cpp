/*
 * Takes blocks off the active chain or changes which of them count as failed, while the caller
 * holds cs_main. DisconnectTip lowers the tip one block at a time, and a failure there ends the
 * work at once, with the blocks already taken off staying off. Work that runs through ends with
 * AddCandidates, since a lower tip or cleared flags let other blocks compete. No block is
 * connected here: that is left to ActivateBestChain.
 */
#include "foundation/log.h"
#include "foundation/shutdown.h"
#include "validation/chain_state.h"
#include "validation/halt.h"

#include <algorithm>
#include <set>

// What people and higher layers ask of the chain: to refuse a block, to give it another chance, to take blocks off.

bool CChainState::MarkBlockInvalid(CValidationState& state, CBlockIndex* pindex)
{
    if (pindex->pprev == nullptr)
        return state.Invalid(REJECT_INVALID, "The first block cannot be invalid");
    pindex->nStatus |= BLOCK_FAILED_SELF;
    changedBlockIndexes.insert(pindex);
    setBlockIndexCandidates.erase(pindex);
    // The lowest block is marked before the first one goes. If a shut-down breaks the loop,
    // ActivateLoadedTip can still find that mark in the stored index and take off the rest.
    while (chainActive.Holds(pindex) && !IsShutdownRequested()) {
        CBlockIndex* pindexTip = chainActive.Tip();
        pindexTip->nStatus |= BLOCK_FAILED_ANCESTOR;
        changedBlockIndexes.insert(pindexTip);
        setBlockIndexCandidates.erase(pindexTip);
        if (!DisconnectTip(state))
            return false;
    }
    AddCandidates();
    if (chainActive.Holds(pindex))
        return state.Error("The node stops. It takes off the other blocks when it starts again");
    InvalidChainFound(pindex);
    return true;
}

void CChainState::ClearBlockFailureFlags(CBlockIndex* pindex)
{
    const auto clear = [this](CBlockIndex* pindexFailed, uint32_t nFlags) {
        cs_main.AssertHeld();
        if (!(pindexFailed->nStatus & nFlags))
            return;
        pindexFailed->nStatus &= ~nFlags;
        changedBlockIndexes.insert(pindexFailed);
        // A block that failed by itself stays refused when only BLOCK_FAILED_ANCESTOR was taken
        // from it.
        if (pindexFailed->nStatus & BLOCK_FAILED_MASK)
            return;
        if (pindexFailed == bestRefusedIndex)
            bestRefusedIndex = nullptr;
        if (pindexFailed->nTx > 0)
            RaiseValidity(pindexFailed, BLOCK_VALID_TRANSACTIONS);
    };
    for (CBlockIndex* pindexBefore = pindex->pprev; pindexBefore; pindexBefore = pindexBefore->pprev)
        clear(pindexBefore, BLOCK_FAILED_MASK);
    // Parents come before children, so the parent's flags are settled when a child asks. Say an
    // ancestor at height 8 is cleared, and on a side branch block 10 failed by itself: 9 is freed,
    // 10 keeps BLOCK_FAILED_SELF, and 11 keeps its flag because of 10.
    for (CBlockIndex* pindexLater : EntriesByHeight())
        if (pindexLater->AncestorAt(pindex->nHeight) == pindex)
            clear(pindexLater, BLOCK_FAILED_MASK);
        else if (pindexLater->pprev && !(pindexLater->pprev->nStatus & BLOCK_FAILED_MASK))
            clear(pindexLater, BLOCK_FAILED_ANCESTOR); // other branches that hung on the same ancestor
    RetryWaitingBlocks();
    AddCandidates();
}

bool CChainState::DisconnectBlocks(CValidationState& state, int nCount)
{
    LogFormat("DisconnectBlocksAndReprocess: Got command to replay %d blocks\n", nCount);
    // With the tip at height 3 and nCount 10, three blocks go and the first block stays.
    for (; nCount > 0 && chainActive.Height() > 0; --nCount)
        if (!DisconnectTip(state))
            return false;
    AddCandidates();
    return true;
}

bool CChainState::DisconnectBlockAndInputs(CValidationState& state, const CTransaction& lockedTx,
                                           const MayBlockGo& mayBlockGo)
{
    // The pool loses its rivals even if no block goes in the end.
    mempool.RemoveConflicting(lockedTx);
    std::set<COutPoint> locked;
    for (const CTxIn& txin : lockedTx.vin)
        locked.insert(txin.prevout);
    const auto spendsLocked = [&](const CTransaction& tx) {
        return tx.GetHash() != lockedTx.GetHash() &&
               std::ranges::any_of(tx.vin, [&](const CTxIn& txin) { return locked.contains(txin.prevout); });
    };

    int nDeepest = 0;
    const CBlockIndex* pindex = chainActive.Tip();
    for (int nBlocks = 1; nBlocks <= MAX_RIVAL_DEPTH && pindex->nHeight > 0; ++nBlocks, pindex = pindex->pprev) {
        const std::shared_ptr<const CBlock> pblock = ReadBlock(*pindex);
        if (!pblock)
            return HaltNode(state, "Failed to read block");
        const auto rival = std::ranges::find_if(pblock->vtx, spendsLocked);
        if (rival == pblock->vtx.end())
            continue;
        // With the tip at 100, block 98 was followed by 100, but for 99 there is no 101 yet, so
        // nFollowed stays empty.
        const CBlockIndex* pindexSecond = chainActive[pindex->nHeight + 2];
        // Nothing has been disconnected yet, so one refusal leaves the chain whole.
        if (!mayBlockGo({*rival, nBlocks, arrivals.TimeOf(pindex),
                         pindexSecond ? std::optional(arrivals.TimeOf(pindexSecond)) : std::nullopt}))
            return false;
        // Rivals at depths 2 and 4 give 4: the blocks between go too.
        nDeepest = nBlocks;
    }
    if (nDeepest == 0) {
        LogFormat("DisconnectBlockAndInputs: Can't find a conflicting transaction to inputs\n");
        return false;
    }
    LogFormat("REORGANIZE: Disconnect Conflicting Blocks %lli blocks; %s..\n", nDeepest,
              chainActive[chainActive.Height() - nDeepest]->GetBlockHash().ToText());
    for (; nDeepest > 0; --nDeepest) {
        LogFormat(" -- disconnect %s\n", chainActive.Tip()->GetBlockHash().ToText());
        if (!DisconnectTip(state))
            return false;
    }
    AddCandidates();
    return true;
}
