#pragma once

#include "chaindata/transaction.h"
#include "masternode/node_chain_view.h"

#include <map>
#include <optional>
#include <utility>
#include <vector>

// The chain of a node, on which collaterals are there that nobody has paid for.
class CViewWithCollaterals : public CNodeMasternodeChain
{
public:
    using CNodeMasternodeChain::CNodeMasternodeChain;

    std::optional<CChainOutput> FindUnspentOutput(const COutPoint& out) const override
    {
        const auto it = collaterals.find(out);
        return it == collaterals.end() ? CNodeMasternodeChain::FindUnspentOutput(out) : it->second;
    }
    bool IsSpendable(const COutPoint& out) const override { return collaterals.contains(out); }

    std::map<COutPoint, CChainOutput> collaterals;
};

// Spends these outputs, unsigned. With another value it has another id.
inline CTransaction MakeUnsignedPayment(const std::vector<COutPoint>& inputs, CAmount nValue = 1)
{
    CMutableTransaction tx;
    for (const COutPoint& out : inputs)
        tx.vin.emplace_back(out);
    tx.vout.emplace_back(nValue, CScript());
    return CTransaction(std::move(tx));
}
