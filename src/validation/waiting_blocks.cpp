/*
 * Decides whether a block that breaks no rule may join the chain now. `IsBlockAllowedNow` puts a
 * young block to the hooks; those refused are kept in `CWaitingBlocks`, where `GetWaitOf` says how
 * long a branch with such a block has to stay outside. Both use the same limit of an hour.
 */
#include "validation/waiting_blocks.h"

#include "chaindata/block.h"
#include "chainstate/active_chain.h"
#include "foundation/clock.h"
#include "foundation/settings.h"
#include "validation/connect_block.h"
#include "validation/hooks.h"
#include "validation/proof_of_work.h"
#include "validation/refusal.h"
#include "validation/spork_ids.h"

namespace {

constexpr int64_t kSecondsOfDoubt = 3'600;
constexpr uint32_t kBlocksFarAhead = 12;

bool IsOfLastHour(int64_t nBlockTime)
{
    // A block of exactly 3'600 seconds is already too old.
    return nBlockTime > GetNetworkAdjustedTime() - kSecondsOfDoubt;
}

bool CheckInstantLocks(const CBlock& block, CValidationState& state, const CChainHooks& hooks)
{
    if (!hooks.IsSporkEnabled(SPORK_3_QUICKTX_BLOCK_FILTERING)) {
        if (fDebugEnabled)
            LogFormat("CheckBlock() : skipping transaction locking checks\n");
        return true;
    }
    for (const CTransaction& tx : block.vtx) {
        if (tx.IsCoinbaseTx())
            continue;
        for (const CTxIn& txin : tx.vin) {
            const uint256 txidLocked = hooks.InstantLockOn(txin.prevout);
            // A lock held by this very transaction is no conflict.
            if (txidLocked.IsNull() || txidLocked == tx.GetHash())
                continue;
            LogLimited("CheckBlock() : found conflicting transaction with transaction lock %s %s\n",
                       txidLocked.ToText(), tx.GetHash().ToText());
            return Refuse(state, {0, REJECT_INVALID, "conflicting-tx-ix"},
                          "CheckBlock() : found conflicting transaction with transaction lock");
        }
    }
    return true;
}

} // namespace

bool IsBlockAllowedNow(CValidationState& state, const CBlock& block, const CBlockIndex& indexPrev,
                       const CConnectedBlock& connected, const CChainHooks& hooks)
{
    if (fLiteMode || !IsOfLastHour(block.nTime))
        return true;
    // The order decides which reason is given when several apply: locks, then value, then payee.
    if (!CheckInstantLocks(block, state, hooks))
        return false;
    if (!hooks.IsBlockValueValid(block, indexPrev, connected.nExpectedValue, connected.nMintedValue))
        return Refuse(state, {0, REJECT_INVALID, "bad-cb-amount"},
                      "ConnectBlock() : reward pays too much (actual=%s vs limit=%s)",
                      FormatAmount(connected.nMintedValue), FormatAmount(connected.nExpectedValue));
    return hooks.IsBlockPayeeValid(block, indexPrev) ||
           Refuse(state, {0, REJECT_INVALID, "bad-cb-payee"}, "CheckBlock() : Couldn't find masternode/budget payment");
}

void CWaitingBlocks::AskAgain()
{
    for (auto& [pindex, fAskAgain] : mapRefused)
        fAskAgain = true;
}

// The lowest one on the way from the chain to this block.
CWaitingBlocks::Refused::const_iterator CWaitingBlocks::FindFirstRefused(const CBlockIndex* pindex,
                                                                         const CBlockIndexChain& chain) const
{
    auto first = mapRefused.end();
    if (mapRefused.empty())
        return first;
    // Walks down to the fork and lets later finds replace earlier ones, so the lowest remains.
    // Some ancestor must be in the chain, or the walk would run past the first block.
    for (; !chain.Holds(pindex); pindex = pindex->pprev)
        if (const auto refused = mapRefused.find(pindex); refused != mapRefused.end())
            first = refused;
    return first;
}

CWaitingBlocks::Wait CWaitingBlocks::GetWaitOf(const CBlockIndex* pindex, const CBlockIndexChain& chain) const
{
    const auto first = FindFirstRefused(pindex, chain);
    if (first == mapRefused.end())
        return Wait::None;

    const auto& [pindexFirst, fAskAgain] = *first;
    const CBlockIndex& tip = *chain.Tip();
    // Comes before age and `fAskAgain`: with equal work, neither helps.
    if (pindex->nChainWork <= tip.nChainWork)
        return Wait::Lasts;
    // Comes before `fAskAgain`, so a retry does not make an old branch start over.
    if (!IsOfLastHour(pindexFirst->nTime))
        return Wait::IsOver;
    if (fAskAgain)
        return Wait::None;
    // Measured in blocks as hard as the tip: with a chain work of 100 and 2 for each block, the
    // branch needs 124.
    const uint256 farAhead = tip.nChainWork + GetBlockProofFromBits(tip.nBits) * kBlocksFarAhead;
    return pindex->nChainWork >= farAhead ? Wait::IsOver : Wait::Lasts;
}
