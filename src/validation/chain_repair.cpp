#include "foundation/log.h"
#include "validation/chain_state.h"
#include "validation/halt.h"

#include <algorithm>
#include <set>

// What people and higher layers ask of the chain: to refuse a block, to give it another chance, to take blocks off.

bool CChainState::MarkBlockInvalid(CValidationState& state, CBlockIndex* pindex)
{
    pindex->nStatus |= BLOCK_FAILED_SELF;
    changedBlockIndexes.insert(pindex);
    setBlockIndexCandidates.erase(pindex);
    while (chainActive.Holds(pindex)) {
        CBlockIndex* pindexTip = chainActive.Tip();
        pindexTip->nStatus |= BLOCK_FAILED_ANCESTOR;
        changedBlockIndexes.insert(pindexTip);
        setBlockIndexCandidates.erase(pindexTip);
        if (!DisconnectTip(state))
            return false;
    }

    // Branches that were behind may be the best ones now.
    const CBlockIndexWorkOrder less;
    for (CBlockIndex* pindexOther : mapBlockIndex)
        if (!(pindexOther->nStatus & BLOCK_FAILED_MASK) && pindexOther->nChainTx != 0 &&
            !less(pindexOther, chainActive.Tip()))
            setBlockIndexCandidates.insert(pindexOther);
    InvalidChainFound(pindex);
    return true;
}

void CChainState::ClearBlockFailureFlags(CBlockIndex* pindex)
{
    const auto clear = [this](CBlockIndex* pindexFailed) {
        if (!(pindexFailed->nStatus & BLOCK_FAILED_MASK))
            return;
        pindexFailed->nStatus &= ~BLOCK_FAILED_MASK;
        changedBlockIndexes.insert(pindexFailed);
        if (pindexFailed == bestInvalidIndex)
            bestInvalidIndex = nullptr;
        if (pindexFailed->nTx > 0)
            RaiseValidity(pindexFailed, BLOCK_VALID_TRANSACTIONS);
        if (pindexFailed->nChainTx != 0 && !CBlockIndexWorkOrder()(pindexFailed, chainActive.Tip()))
            setBlockIndexCandidates.insert(pindexFailed);
    };
    for (CBlockIndex* pindexLater : mapBlockIndex)
        if (pindexLater->AncestorAt(pindex->nHeight) == pindex)
            clear(pindexLater);
    for (; pindex; pindex = pindex->pprev)
        clear(pindex);
}

bool CChainState::DisconnectBlocks(CValidationState& state, int nCount)
{
    LogFormat("DisconnectBlocksAndReprocess: Got command to replay %d blocks\n", nCount);
    for (; nCount > 0 && chainActive.Height() > 0; --nCount)
        if (!DisconnectTip(state))
            return false;
    return true;
}

bool CChainState::DisconnectBlockAndInputs(CValidationState& state, const CTransaction& lockedTx)
{
    constexpr int kMaxBlocks = 5;

    mempool.RemoveConflicting(lockedTx);
    std::set<COutPoint> locked;
    for (const CTxIn& txin : lockedTx.vin)
        locked.insert(txin.prevout);
    const auto spendsLocked = [&](const CTransaction& tx) {
        return tx.GetHash() != lockedTx.GetHash() &&
               std::ranges::any_of(tx.vin, [&](const CTxIn& txin) { return locked.contains(txin.prevout); });
    };

    const CBlockIndex* pindex = chainActive.Tip();
    for (int nBlocks = 1; nBlocks <= kMaxBlocks && pindex->nHeight > 0; ++nBlocks, pindex = pindex->pprev) {
        const std::shared_ptr<const CBlock> pblock = ReadBlock(*pindex);
        if (!pblock)
            return HaltNode(state, "Failed to read block");
        if (std::ranges::none_of(pblock->vtx, spendsLocked))
            continue;
        LogFormat("REORGANIZE: Disconnect Conflicting Blocks %lli blocks; %s..\n", nBlocks,
                  pindex->pprev->GetBlockHash().ToText());
        for (; nBlocks > 0; --nBlocks) {
            LogFormat(" -- disconnect %s\n", chainActive.Tip()->GetBlockHash().ToText());
            if (!DisconnectTip(state))
                return false;
        }
        return true;
    }
    LogFormat("DisconnectBlockAndInputs: Can't find a conflicting transaction to inputs\n");
    return false;
}
