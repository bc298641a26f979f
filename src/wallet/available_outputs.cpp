/*
 * Lists the outputs that the wallet could spend, flat or by address, and the coins that open
 * transactions already claim. ListAvailableOutputs applies the caller's filter and marks what
 * cannot be signed for instead of hiding it. ListAvailableOutputsByAddress builds on that list,
 * drops the marked outputs and those from ListHeldCoins, and groups the rest. The listing needs
 * cs_main held.
 */
#include "foundation/amount.h"
#include "foundation/format.h"
#include "script/standard.h"
#include "validation/chain_state.h"
#include "wallet/collateral.h"
#include "wallet/crypto_keystore.h"
#include "wallet/wallet_ledger.h"

#include <algorithm>
#include <functional>

// What the wallet can spend.

namespace {

constexpr int kQuickTXDepth = 6; // confirmations of what an instant payment spends: one more than masternodes ask for

} // namespace

std::string COutput::ToText() const
{
    return FormatString("COutput(%s, %d, %d) [%s]", tx->GetHash().ToText(), i, nDepth, FormatAmount(GetValue()));
}

// Nothing that pays to it can be spent.
bool CWalletLedger::NeedsDamagedKey(const CScript& script) const
{
    // Usually no key is damaged, and then the script need not be taken apart.
    if (keystore.GetDamagedKeys().empty())
        return false;
    std::vector<CKeyID> ids;
    CollectKeys(keystore, script, ids);
    return std::ranges::any_of(ids, [this](const CKeyID& id) { return keystore.IsDamagedKey(id); });
}

std::vector<COutput> CWalletLedger::ListAvailableOutputs(const COutputFilter& filter) const
{
    const bool fCollateralOnly = filter.type == OUTPUTS_COLLATERAL_ONLY;
    const CCoinSelectionControl* const pControl = filter.pControl;
    // When unselected coins are allowed too, the selection does not narrow the list.
    const bool fOnlyChosen = pControl && pControl->HasSelected() && !pControl->fAllowUnselected;
    std::vector<COutput> outputs;
    const auto listOutputs = [&](const CWalletTx& wtx) {
        cs_main.AssertHeld();
        if (!chain.IsTxFinalForNextBlock(wtx) || (filter.fOnlyConfirmed && !wtx.IsTrusted()) ||
            wtx.GetBlocksUntilMature() > 0)
            return;
        const int nDepth = wtx.GetChainDepth(false);
        // Depth 5 is too little for an instant payment and 6 is enough; otherwise 0 will do, and
        // only negative depths are refused.
        if (nDepth < (filter.fQuickTX ? kQuickTXDepth : 0))
            return;
        for (uint32_t n = 0; n < wtx.vout.size(); ++n) {
            const CTxOut& txout = wtx.vout[n];
            const COutPoint out(wtx.GetHash(), n);
            // For collateral only the exact amount counts, so locked coins are listed as well; in
            // other modes they are left out.
            if (fCollateralOnly ? txout.nValue != MASTERNODE_COLLATERAL : IsLockedCoin(out))
                continue;
            if (txout.nValue <= 0 && !filter.fIncludeZeroValue)
                continue;
            if (fOnlyChosen && !pControl->setChosenOutputs.contains(out))
                continue;
            const OwnershipType own = IsMine(keystore, txout.scriptPubKey);
            if (own == OWN_NONE || (filter.watchOnly == WatchOnly::Exclude && own == OWN_WATCH_ONLY) ||
                (filter.watchOnly == WatchOnly::Only && own != OWN_WATCH_ONLY) || IsSpent(out.hash, n))
                continue;
            // Watch-only outputs and those with a damaged key stay in the list, so callers must
            // look at fSpendable before they spend.
            const bool fSpendable = own != OWN_WATCH_ONLY && !NeedsDamagedKey(txout.scriptPubKey);
            // Holds a pointer to the transaction, not a copy, so the result must not outlive it.
            outputs.push_back({&wtx, static_cast<int>(n), nDepth, fSpendable});
        }
    };
    if (!fOnlyChosen) {
        ForEachUnsettled(listOutputs);
        return outputs;
    }
    // To go through all others for a few takes long in a large wallet. The order is the same.
    std::set<uint256> txids;
    // listOutputs goes through all outputs of a transaction, so two chosen from the same one would
    // be listed twice without this set.
    for (const COutPoint& out : pControl->setChosenOutputs)
        txids.insert(out.hash);
    for (const uint256& txid : txids)
        if (const CWalletTx* pWtx = GetWalletTx(txid))
            listOutputs(*pWtx);
    return outputs;
}

std::map<CTxDestination, std::vector<COutput>> CWalletLedger::ListAvailableOutputsByAddress(bool fOnlyConfirmed,
                                                                                            CAmount nMaxValue) const
{
    const std::set<COutPoint> held = ListHeldCoins();
    std::map<CTxDestination, std::vector<COutput>> outputs;
    for (const COutput& output : ListAvailableOutputs({.fOnlyConfirmed = fOnlyConfirmed})) {
        CTxDestination destination;
        // A limit of 0 or less means none, and a value equal to the limit still passes.
        if (output.fSpendable && !held.contains(output.GetOutPoint()) &&
            (nMaxValue <= 0 || output.GetValue() <= nMaxValue) &&
            ExtractScriptDestination(output.tx->vout[static_cast<size_t>(output.i)].scriptPubKey, destination))
            outputs[destination].push_back(output);
    }
    return outputs;
}

std::set<COutPoint> CWalletLedger::ListHeldCoins() const
{
    std::vector<const CWalletTx*> open, falling;
    // A contradicted transaction claims nothing, so its inputs become free again unless another
    // open one spends them.
    for (const auto& [txid, pWtx] : GetOpenTransactions())
        (IsContradicted(*pWtx) ? falling : open).push_back(pWtx);

    // What builds upon them falls with them.
    std::set<const CWalletTx*> fallen;
    while (!falling.empty()) {
        const CWalletTx& wtx = *falling.back();
        falling.pop_back();
        // One that spends two outputs of a fallen transaction is queued twice; this handles it
        // once.
        if (!fallen.insert(&wtx).second)
            continue;
        for (uint32_t n = 0; n < wtx.vout.size(); ++n) {
            // An output may have several spenders, and all of them fall. If A is contradicted, B
            // spends A and C spends B, none of the three holds its inputs. Every recorded spender
            // must be in mapWallet, or at() throws.
            const auto [begin, end] = mapOutputSpenders.equal_range({wtx.GetHash(), n});
            for (auto it = begin; it != end; ++it)
                falling.push_back(&mapWallet.at(it->second));
        }
    }

    std::set<COutPoint> held;
    for (const CWalletTx* pWtx : open)
        if (!fallen.contains(pWtx))
            for (const CTxIn& txin : pWtx->vin)
                held.insert(txin.prevout);
    // The coin is held only as long as its owner keeps it alive; after that lock() gives null.
    if (const auto staked = coinBeingStaked.lock())
        held.insert(*staked);
    return held;
}
