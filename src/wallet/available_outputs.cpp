#include "foundation/amount.h"
#include "foundation/format.h"
#include "script/standard.h"
#include "validation/chain_state.h"
#include "wallet/coin_selection.h"
#include "wallet/collateral.h"
#include "wallet/wallet.h"

#include <algorithm>
#include <functional>

// What the wallet can spend, and what it pays with.

namespace {

constexpr int kQuickTXDepth = 6; // confirmations that an input of an instant payment must have

} // namespace

std::string COutput::ToText() const
{
    return FormatString("COutput(%s, %d, %d) [%s]", tx->GetHash().ToText(), i, nDepth, FormatAmount(GetValue()));
}

std::vector<COutput> CWallet::ListAvailableOutputs(const COutputFilter& filter) const
{
    LOCK(cs_main);
    LOCK(cs_wallet);
    const bool fCollateralOnly = filter.type == OUTPUTS_COLLATERAL_ONLY;
    const CCoinSelectionControl* const pControl = filter.pControl;
    std::vector<COutput> outputs;
    ForEachUnsettled([&](const CWalletTx& wtx) {
        cs_main.AssertHeld();
        if (!chain.IsTxFinalForNextBlock(wtx) || (filter.fOnlyConfirmed && !wtx.IsTrusted()) ||
            wtx.GetBlocksUntilMature() > 0)
            return;
        const int nDepth = wtx.GetChainDepth(false);
        if (nDepth < (filter.fQuickTX ? kQuickTXDepth : 0))
            return;
        for (uint32_t n = 0; n < wtx.vout.size(); ++n) {
            const CTxOut& txout = wtx.vout[n];
            const COutPoint out(wtx.GetHash(), n);
            if (fCollateralOnly ? txout.nValue != MASTERNODE_COLLATERAL : IsLockedCoin(out))
                continue;
            if (txout.nValue <= 0 && !filter.fIncludeZeroValue)
                continue;
            if (pControl && pControl->HasSelected() && !pControl->fAllowUnselected &&
                !pControl->setChosenOutputs.contains(out))
                continue;
            const OwnershipType own = IsMine(*this, txout.scriptPubKey);
            if (own == OWN_NONE || (filter.watchOnly == WatchOnly::Exclude && own == OWN_WATCH_ONLY) ||
                (filter.watchOnly == WatchOnly::Only && own != OWN_WATCH_ONLY) || IsSpent(out.hash, n))
                continue;
            const bool fSpendable = own != OWN_WATCH_ONLY && !NeedsDamagedKey(txout.scriptPubKey);
            outputs.push_back({&wtx, static_cast<int>(n), nDepth, fSpendable});
        }
    });
    return outputs;
}

std::map<CTxDestination, std::vector<COutput>> CWallet::ListAvailableOutputsByAddress(bool fOnlyConfirmed,
                                                                                      CAmount nMaxValue) const
{
    LOCK(cs_main);
    LOCK(cs_wallet);
    const std::set<COutPoint> held = ListHeldCoins();
    std::map<CTxDestination, std::vector<COutput>> outputs;
    for (const COutput& output : ListAvailableOutputs({.fOnlyConfirmed = fOnlyConfirmed})) {
        CTxDestination destination;
        if (output.fSpendable && !held.contains(output.GetOutPoint()) &&
            (nMaxValue <= 0 || output.GetValue() <= nMaxValue) &&
            ExtractScriptDestination(output.tx->vout[static_cast<size_t>(output.i)].scriptPubKey, destination))
            outputs[destination].push_back(output);
    }
    return outputs;
}

// Whether no block can take it any more: one has spent what it spends, or it was made by a block that the chain has
// left. Before the first sync ends, a block may only not have come yet.
bool CWallet::IsContradicted(const CWalletTx& wtx) const
{
    cs_main.AssertHeld();
    if (wtx.IsCoinbaseTx() || wtx.IsStakeTx())
        return chain.mapBlockIndex.Find(wtx.hashContainingBlock) || !chain.IsInitialSync();
    return std::ranges::any_of(wtx.vin, [this](const CTxIn& txin) {
        const auto [begin, end] = mapOutputSpenders.equal_range(txin.prevout);
        return std::any_of(begin, end,
                           [this](const auto& spender) { return mapWallet.at(spender.second).GetBlockDepth() > 0; });
    });
}

// The chain tells the wallet of each transaction that leaves it, and AddToWallet then brings it back here.
const std::map<uint256, const CWalletTx*>& CWallet::GetOpenTransactions() const
{
    std::erase_if(mapOpen, [](const auto& item) { return item.second->GetBlockDepth() > 0; });
    return mapOpen;
}

std::set<COutPoint> CWallet::ListHeldCoins() const
{
    std::vector<const CWalletTx*> open, falling;
    for (const auto& [txid, pWtx] : GetOpenTransactions())
        (IsContradicted(*pWtx) ? falling : open).push_back(pWtx);

    // What builds upon them falls with them.
    std::set<const CWalletTx*> fallen;
    while (!falling.empty()) {
        const CWalletTx& wtx = *falling.back();
        falling.pop_back();
        if (!fallen.insert(&wtx).second)
            continue;
        for (uint32_t n = 0; n < wtx.vout.size(); ++n) {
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
    if (const auto staked = coinBeingStaked.lock())
        held.insert(*staked);
    return held;
}

// Of these outputs. Empty when there is not enough; more than fit into a payment when fewer are not enough. In the
// order of transaction ids.
std::vector<COutput> CWallet::ChooseCoins(std::vector<COutput> all, CAmount nTarget,
                                          const CCoinSelectionControl* pControl) const
{
    const auto sumOf = [](const std::vector<COutput>& outputs) {
        CAmount nSum = 0;
        for (const COutput& output : outputs)
            nSum += output.GetValue();
        return nSum;
    };
    std::vector<COutput> wanted; // by the user
    if (pControl && pControl->HasSelected()) {
        const auto others = std::partition(all.begin(), all.end(), [pControl](const COutput& output) {
            return pControl->setChosenOutputs.contains(output.GetOutPoint());
        });
        std::copy_if(all.begin(), others, std::back_inserter(wanted), std::mem_fn(&COutput::fSpendable));
        nTarget -= sumOf(wanted);
        if (nTarget <= 0 || !pControl->fAllowUnselected)
            return nTarget <= 0 ? wanted : std::vector<COutput>();
        all.erase(all.begin(), others);
    }

    // The safest coins first: how deep those from ourselves and those from others must lie.
    struct CDepths
    {
        int nMine, nTheirs;
    };
    std::vector<COutput> candidates;
    for (const CDepths& depths : {CDepths{1, 6}, CDepths{1, 1}, CDepths{0, 1}}) {
        if (depths.nMine == 0 && !settings.fSpendZeroConfChange)
            break;
        candidates.clear();
        std::vector<CAmount> values;
        for (const COutput& output : all) {
            // Automatic choice leaves alone what others own as well.
            const CScript& script = output.tx->vout[static_cast<size_t>(output.i)].scriptPubKey;
            if (!output.fSpendable || IsMine(*this, script) != OWN_SPENDABLE ||
                output.nDepth < (output.tx->GetDebit(OWN_ALL) > 0 ? depths.nMine : depths.nTheirs))
                continue;
            candidates.push_back(output);
            values.push_back(output.GetValue());
        }
        std::vector<size_t> places = SelectCoins(values, nTarget);
        std::ranges::sort(places);
        if (places.empty())
            continue;
        for (const size_t i : places)
            wanted.push_back(candidates[i]);
        return wanted;
    }
    return sumOf(candidates) < nTarget ? std::vector<COutput>() : candidates;
}
