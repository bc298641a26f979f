/*
 * Answers the masternode code's questions from the node's chain state: the block index, the
 * unspent outputs, and a trial transaction that is checked but not added to the pool. The two
 * lookups and the trial hold cs_main while they read.
 */
#include "masternode/node_chain_view.h"

#include "chaindata/chain_params.h"
#include "script/address.h"
#include "script/standard.h"
#include "validation/chain_state.h"
#include "wallet/collateral.h"

CNodeMasternodeChain::CNodeMasternodeChain(CChainState& chainIn)
    : chain(chainIn),
      scriptOfTrial(BuildScriptForDestination(CEncodedAddress(Params().GetCollateralCheckAddress()).GetDestination()))
{}

const CBlockIndex* CNodeMasternodeChain::GetTip() const
{
    return chain.GetTip();
}

bool CNodeMasternodeChain::IsImporting() const
{
    return chain.fImporting || chain.reindexing;
}

std::optional<int> CNodeMasternodeChain::FindBlockHeight(const uint256& hash) const
{
    LOCK(cs_main);
    const CBlockIndex* pindex = chain.mapBlockIndex.Find(hash);
    return pindex ? std::optional(pindex->nHeight) : std::nullopt;
}

std::optional<CChainOutput> CNodeMasternodeChain::FindUnspentOutput(const COutPoint& out) const
{
    LOCK(cs_main);
    const CUnspentOutputs* pCoins = chain.coinsTip->LookupCoins(out.hash);
    // Must come before the indexing below: a transaction may be known while this output is spent
    // or was never there.
    if (pCoins == nullptr || !pCoins->IsAvailable(out.n))
        return std::nullopt;
    return CChainOutput{pCoins->vout[out.n], pCoins->nHeight};
}

bool CNodeMasternodeChain::IsSpendable(const COutPoint& collateral) const
{
    CMutableTransaction trial;
    trial.vin.emplace_back(collateral);
    // An input of exactly the collateral leaves a hundredth of a coin as the fee.
    trial.vout.emplace_back(MASTERNODE_COLLATERAL - UNITS_PER_COIN / 100, scriptOfTrial);
    const CTransaction tx(std::move(trial));

    LOCK(cs_main);
    CValidationState state;
    return chain.AcceptableInputs(state, tx, {.fLimitFree = false, .fIgnoreFees = true});
}
