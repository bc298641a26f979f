/*
 * Answers questions about transactions and payments from the chain state of the running node.
 */
#include "governance/node_budget_chain.h"

#include "validation/chain_state.h"

std::optional<CFoundTransaction> CNodeBudgetChain::FindTransaction(const uint256& txid) const
{
    constexpr bool kAllowSlow = true;
    CFoundTransaction found;
    uint256 hashBlock;
    if (!chain.GetTransaction(txid, found.tx, hashBlock, kAllowSlow))
        return std::nullopt;
    found.nLockConfirmations = chain.hooks.GetQuickTXConfirmations(txid);
    // Needed for the block index alone, so the possibly slow search above runs without this
    // function holding the lock.
    LOCK(cs_main);
    found.pindex = chain.mapBlockIndex.Find(hashBlock);
    return found;
}

bool CNodeBudgetChain::HasTransactionIndex() const
{
    return chain.txIndexEnabled;
}

std::optional<std::vector<CTxOut>> CNodeBudgetChain::ReadPayments(const CBlockIndex& index) const
{
    const std::shared_ptr<const CBlock> pblock = chain.ReadBlock(index);
    if (!pblock || pblock->vtx.empty())
        return std::nullopt;
    // The payments of a staked block are in its second transaction, the stake, otherwise in the
    // first.
    return pblock->vtx[pblock->IsStakeBlock() ? 1 : 0].vout;
}

void CNodeBudgetChain::RetryWaitingBlocks() const
{
    LOCK(cs_main);
    chain.RetryWaitingBlocks();
}
