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
    for (size_t i = static_cast<size_t>(std::max(0, nHeight + 1 - nFirstHeight)); i < vBlocks.size(); ++i) {
        const auto spend = std::ranges::lower_bound(vBlocks[i], prevout, {}, &Spend::prevout);
        if (spend != vBlocks[i].end() && spend->prevout == prevout)
            return spend->nOriginHeight <= nHeight ? &*spend : nullptr;
    }
    return nullptr;
}
