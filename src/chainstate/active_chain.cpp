#include "chainstate/active_chain.h"

#include <algorithm>

// Where a locator begins to leave out blocks.
static constexpr size_t kDenseHashes = 10;

const CBlockIndex* CBlockIndexChain::FindForkPoint(const CBlockIndex* pindex) const
{
    if (pindex->nHeight > Height())
        pindex = pindex->AncestorAt(Height());
    // What lies below a common block is common too. So a skip link that ends outside the chain leaves out no fork
    // point.
    while (pindex != nullptr && !Holds(pindex))
        pindex = pindex->pskip != nullptr && !Holds(pindex->pskip) ? pindex->pskip : pindex->pprev;
    return pindex;
}

CBlockLocator CBlockIndexChain::BuildLocator(const CBlockIndex* pindex) const
{
    CBlockLocator locator;
    locator.vHashes.reserve(32);
    if (pindex == nullptr)
        pindex = Tip();
    for (int nStep = 1; pindex != nullptr;) {
        locator.vHashes.push_back(pindex->GetBlockHash());
        if (pindex->nHeight == 0)
            break;
        const int nHeight = std::max(pindex->nHeight - nStep, 0);
        pindex = Holds(pindex) ? (*this)[nHeight] : pindex->AncestorAt(nHeight);
        if (locator.vHashes.size() > kDenseHashes)
            nStep *= 2;
    }
    return locator;
}

void CBlockIndexChain::SetTip(CBlockIndex* pindex)
{
    vChain.resize(pindex == nullptr ? 0 : static_cast<size_t>(pindex->nHeight) + 1);
    for (; pindex != nullptr && !Holds(pindex); pindex = pindex->pprev)
        vChain[static_cast<size_t>(pindex->nHeight)] = pindex;
}
