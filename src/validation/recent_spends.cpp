/*
 * Keeps the outputs spent by a run of consecutive blocks, one sorted list for each block. The list
 * at index i belongs to height nFirstHeight + i, so whatever adds or drops a block at the lower
 * end must move nFirstHeight with it. Pointers from the lookups lead into these lists and die with
 * their block.
 */
#include "validation/recent_spends.h"

#include "chaindata/block.h"
#include "chainstate/coins_cache.h"
#include "foundation/assertion.h"

#include <algorithm>

std::vector<CRecentSpends::Spend> CRecentSpends::Of(const CBlock& block, const CCoinsViewCache& coins)
{
    std::vector<Spend> spends;
    for (const CTransaction& tx : block.vtx) {
        if (tx.IsCoinbaseTx())
            continue;
        for (const CTxIn& txin : tx.vin) {
            const CUnspentOutputs* pCoins = coins.LookupCoins(txin.prevout.hash);
            if (pCoins && pCoins->IsAvailable(txin.prevout.n))
                spends.push_back({txin.prevout, pCoins->vout[txin.prevout.n], pCoins->nHeight});
        }
    }
    // FindIn searches by halves and needs this order.
    std::ranges::sort(spends, {}, &Spend::prevout);
    return spends;
}

void CRecentSpends::Connected(int nHeight, std::vector<Spend> spends)
{
    ASSERT(nHeight == nFirstHeight + static_cast<int>(vBlocks.size()));
    vBlocks.push_back(std::move(spends));
}

void CRecentSpends::Disconnected()
{
    // The block that leaves was never known, so only the start moves down, and the next
    // Connected() fits again.
    if (vBlocks.empty())
        --nFirstHeight;
    else
        vBlocks.pop_back();
}

void CRecentSpends::AddBelow(std::vector<Spend> spends)
{
    vBlocks.push_front(std::move(spends));
    --nFirstHeight;
}

void CRecentSpends::Limit(size_t nBlocks)
{
    for (; vBlocks.size() > nBlocks; ++nFirstHeight)
        vBlocks.pop_front();
}

const CRecentSpends::Spend* CRecentSpends::FindAsOf(const COutPoint& prevout, int nHeight) const
{
    // Starts with the block above nHeight: with nFirstHeight 101 and nHeight 103, at index 3,
    // which is height 104. An output made after nHeight was not there yet, hence the look at its
    // origin.
    for (size_t i = static_cast<size_t>(std::max(0, nHeight + 1 - nFirstHeight)); i < vBlocks.size(); ++i)
        if (const Spend* pSpend = FindIn(vBlocks[i], prevout))
            return pSpend->nOriginHeight <= nHeight ? pSpend : nullptr;
    return nullptr;
}

const CRecentSpends::Spend* CRecentSpends::Find(const COutPoint& prevout) const
{
    for (const std::vector<Spend>& spends : vBlocks)
        if (const Spend* pSpend = FindIn(spends, prevout))
            return pSpend;
    return nullptr;
}

const CRecentSpends::Spend* CRecentSpends::FindIn(const std::vector<Spend>& spends, const COutPoint& prevout)
{
    const auto spend = std::ranges::lower_bound(spends, prevout, {}, &Spend::prevout);
    return spend != spends.end() && spend->prevout == prevout ? &*spend : nullptr;
}
