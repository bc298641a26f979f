#pragma once

#include "chaindata/script.h"
#include "masternode/chain_view.h"

class CChainState;

// The chain of the node, which outlives it. Make it when the network is selected.
class CNodeMasternodeChain : public CMasternodeChain
{
public:
    explicit CNodeMasternodeChain(CChainState& chainIn);

    const CBlockIndex* GetTip() const override;
    bool IsImporting() const override;
    std::optional<int> FindBlockHeight(const uint256& hash) const override;
    std::optional<CChainOutput> FindUnspentOutput(const COutPoint& out) const override;
    bool IsSpendable(const COutPoint& collateral) const override;

private:
    CChainState& chain;
    const CScript scriptOfTrial; // whom the transaction pays that tries whether an output can be spent
};
