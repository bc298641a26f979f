/*
 * Lets governance code look up transactions and payments through the CBudgetChain interface,
 * without knowing the chain state behind it.
 */
#pragma once

#include "governance/budget_chain.h"

class CChainState;

// The chain of the node, which outlives it.
class CNodeBudgetChain : public CBudgetChain
{
public:
    explicit CNodeBudgetChain(CChainState& chainIn) : chain(chainIn) {}

    std::optional<CFoundTransaction> FindTransaction(const uint256& txid) const override;
    bool HasTransactionIndex() const override;
    std::optional<std::vector<CTxOut>> ReadPayments(const CBlockIndex& index) const override;
    void RetryWaitingBlocks() const override;

private:
    CChainState& chain;
};
