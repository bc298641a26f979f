/*
 * Keeps the entries in a chained hash table whose links are place numbers, with 0 as the end.
 * Erased places form a chain of their own, which insertion uses up before it takes new ones. When
 * the table grows, only links change. The size of the coins is measured late, by MemoryBytes, from
 * a list that Insert and WillChange fill.
 */
#include "chainstate/coins_entry_map.h"

#include "foundation/assertion.h"
#include "foundation/random.h"

#include <algorithm>
#include <utility>

// One for the process: to draw it takes longer than a map for a single transaction lives.
static const uint256& Salt()
{
    static const uint256 salt = RandomHash256();
    return salt;
}

CCoinsEntryMap::CCoinsEntryMap() : salt(Salt()) {}

CCoinsCacheEntry* CCoinsEntryMap::Find(const uint256& txid)
{
    // Without entries there may be no chains at all, and ChainOf would index an empty vector.
    for (uint32_t nPlace = nCount > 0 ? ChainOf(txid) : 0; nPlace > 0;) {
        CCoinsCacheEntry& entry = At(nPlace);
        if (entry.txid == txid)
            return &entry;
        nPlace = entry.nNext;
    }
    return nullptr;
}

CCoinsCacheEntry& CCoinsEntryMap::Insert(const uint256& txid)
{
    // This comes first, as it may replace and relink the chains. It also makes room for the
    // push_back below.
    Reserve(1);
    uint32_t nPlace = nFirstErased;
    if (nPlace > 0) {
        nFirstErased = At(nPlace).nNext;
    } else {
        // No erased place is left, so nPlaces equals nCount, and the new place lies in a block
        // that Reserve has made.
        nPlace = ++nPlaces;
        blocks[BlockOf(nPlace)].emplace_back();
    }
    CCoinsCacheEntry& entry = At(nPlace);
    entry.fErased = false;
    entry.txid = txid;
    entry.nNext = std::exchange(ChainOf(txid), nPlace);
    ++nCount;
    vUncounted.push_back(&entry);
    return entry;
}

void CCoinsEntryMap::Erase(CCoinsCacheEntry& entry)
{
    uint32_t* pLink = &ChainOf(entry.txid);
    while (&At(*pLink) != &entry)
        pLink = &At(*pLink).nNext;
    // The link is cut before the reset below, which wipes the entry's own nNext.
    const uint32_t nPlace = std::exchange(*pLink, entry.nNext);
    if (entry.fCounted)
        nCoinsBytes -= entry.coins.HeapBytes();

    entry = CCoinsCacheEntry();
    entry.fErased = true;
    entry.nNext = std::exchange(nFirstErased, nPlace);
    --nCount;
}

void CCoinsEntryMap::Clear()
{
    chains = std::vector<uint32_t>();
    blocks = std::vector<std::vector<CCoinsCacheEntry>>();
    nCount = nPlaces = nFirstErased = 0;
    vUncounted = std::vector<CCoinsCacheEntry*>();
    nCoinsBytes = 0;
}

void CCoinsEntryMap::WillChange(CCoinsCacheEntry& entry)
{
    if (!entry.fCounted)
        return;
    vUncounted.push_back(&entry);
    nCoinsBytes -= entry.coins.HeapBytes();
    entry.fCounted = false;
}

size_t CCoinsEntryMap::MemoryBytes()
{
    for (CCoinsCacheEntry* pEntry : vUncounted) {
        // A place erased and used again since the last call can be listed twice; fCounted keeps
        // its coins from being added twice.
        if (pEntry->fErased || pEntry->fCounted)
            continue;
        nCoinsBytes += pEntry->coins.HeapBytes();
        pEntry->fCounted = true;
    }
    vUncounted.clear();
    // Erased places still take memory, hence nPlaces and not nCount.
    return nPlaces * sizeof(CCoinsCacheEntry) + chains.size() * sizeof chains[0] + nCoinsBytes;
}

void CCoinsEntryMap::Reserve(size_t nChanges)
{
    if (nChanges == 0)
        return;
    if (const size_t nUncounted = vUncounted.size() + nChanges; nUncounted > vUncounted.capacity())
        vUncounted.reserve(std::max(nUncounted, 2 * vUncounted.capacity()));
    const size_t nEntries = nCount + nChanges;
    ASSERT(nEntries <= UINT32_MAX / 2);
    while (blocks.size() <= BlockOf(nEntries)) {
        std::vector<CCoinsCacheEntry> block;
        block.reserve(SizeOfBlock(blocks.size())); // it never grows: that would move the entries
        blocks.push_back(std::move(block));
    }
    if (nEntries <= chains.size())
        return;
    chains = std::vector<uint32_t>(std::bit_ceil(std::max<size_t>(nEntries, kFirstBlockSize)));
    // Erased entries are left out because their nNext holds the chain of places to use again.
    for (uint32_t nPlace = 1; nPlace <= nPlaces; ++nPlace)
        if (CCoinsCacheEntry& entry = At(nPlace); !entry.fErased)
            entry.nNext = std::exchange(ChainOf(entry.txid), nPlace);
}
