/*
 * Decides whether a transaction burns the fee for a proposal or budget, and how firmly it stands
 * in the chain. FindFee fetches the transaction, has PaysFee judge its outputs, and then adds the
 * depth from GetDepth to what an instant lock counts for.
 */
#include "governance/budget_chain.h"

#include "chaindata/chain_params.h"
#include "chainstate/block_index.h"
#include "foundation/format.h"

#include <algorithm>

namespace {

bool CarriesData(const CScript& script)
{
    return !script.empty() && script[0] == OP_RETURN;
}

} // namespace

bool PaysFee(const CTransaction& tx, const uint256& hashObject, CAmount nAmount, std::string& strError)
{
    // Rules on form come first: a single output of another kind spoils the whole payment, even if
    // the fee is there.
    if (tx.vout.empty() || tx.nLockTime != 0u) {
        strError = "The collateral has no outputs, or a lock time";
        return false;
    }
    if (!std::ranges::all_of(tx.vout, [](const CTxOut& txout) {
            return txout.scriptPubKey.IsKeyHashPayment() || CarriesData(txout.scriptPubKey);
        })) {
        strError = "Invalid Script " + tx.ToText();
        return false;
    }
    // The script must match exactly, with the hash and nothing after it.
    const CScript script = CScript() << OP_RETURN << std::span(hashObject.begin(), hashObject.size());
    if (std::ranges::any_of(
            tx.vout, [&](const CTxOut& txout) { return txout.scriptPubKey == script && txout.nValue >= nAmount; }))
        return true;
    strError = FormatString("Couldn't find opReturn %s in %s", hashObject.ToText(), tx.ToText());
    return false;
}

int GetDepth(const CBlockIndex* pindexTip, const CBlockIndex* pindex)
{
    // With the tip at 105, a block at 100 has depth 6, and the tip itself has 1.
    const bool fInChain = pindexTip && pindex && pindexTip->AncestorAt(pindex->nHeight) == pindex;
    return fInChain ? pindexTip->nHeight - pindex->nHeight + 1 : 0;
}

CFee FindFee(const CBudgetChain& chain, const CBlockIndex* pindexTip, const uint256& txid, const uint256& hashObject,
             CAmount nAmount, std::string& strError)
{
    const std::optional<CFoundTransaction> found = chain.FindTransaction(txid);
    if (!found) {
        strError = "Can't find collateral tx " + txid.ToText();
        return {};
    }
    if (!PaysFee(found->tx, hashObject, nAmount, strError))
        return {CFee::WRONG, nullptr};

    const int nDepth = GetDepth(pindexTip, found->pindex);
    // The block found may be on another branch, and then it is not passed on. A lock alone can
    // still make the fee GOOD, but without a block StandsIn stays false.
    const CBlockIndex* pindex = nDepth > 0 ? found->pindex : nullptr;
    const int64_t nConfirmations = int64_t{found->nLockConfirmations} + nDepth;
    const int64_t nRequired = Params().GetProposalFeeConfirmations();
    if (nConfirmations >= nRequired)
        return {CFee::GOOD, pindex};
    strError =
        FormatString("Collateral requires at least %d confirmations - %d confirmations", nRequired, nConfirmations);
    return {pindex ? CFee::YOUNG : CFee::UNCONFIRMED, pindex};
}
