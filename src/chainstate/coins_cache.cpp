/*
 * Caches records of unspent outputs on top of another view. Lookups go through FetchEntry, which
 * fills mapEntries from the view below on a miss; changes go through an editor, which settles its
 * entry when destroyed. Flush passes the map to CommitEntries of the view below, and if that is a
 * cache too, MergeEntry takes over the modified entries one by one. FRESH means that the view
 * below has nothing unspent under that id, so such an entry can vanish once spent. While an editor
 * is open, hasModifier bars a second one, and also flushing, merging and measuring.
 */
#include "chainstate/coins_cache.h"

#include "foundation/assertion.h"

#include <algorithm>
#include <utility>

CCoinsCacheEditor::CCoinsCacheEditor(CCoinsViewCache& cacheIn, CCoinsCacheEntry& entryIn)
    : cache(cacheIn), entry(entryIn)
{
    ASSERT(!cache.hasModifier);
    cache.hasModifier = true;
}

CCoinsCacheEditor::~CCoinsCacheEditor()
{
    ASSERT(cache.hasModifier);
    cache.hasModifier = false;
    // Outputs {null, A, null} shrink to {null, A}, and to nothing once A is spent too. So an empty
    // vout stands for a wholly spent record, here and in ContainsCoins.
    entry.coins.DropTrailingNulls();
    // IsPruned would look at all outputs, each time that one of them is spent.
    if (entry.flags & CCoinsCacheEntry::FRESH && entry.coins.vout.empty())
        cache.mapEntries.Erase(entry);
}

CCoinsViewCache::~CCoinsViewCache()
{
    ASSERT(!hasModifier);
}

CCoinsCacheEntry* CCoinsViewCache::FetchEntry(const uint256& txid) const
{
    if (CCoinsCacheEntry* pEntry = mapEntries.Find(txid))
        return pEntry;
    CUnspentOutputs coins;
    // True may also come with a wholly spent record, when the view below is a cache. If nothing is
    // found no entry is made, and the next lookup asks below again.
    return pBackingView->ReadCoins(txid, coins) ? &InsertUnchanged(txid, std::move(coins)) : nullptr;
}

CCoinsCacheEntry& CCoinsViewCache::InsertUnchanged(const uint256& txid, CUnspentOutputs&& coins) const
{
    CCoinsCacheEntry& entry = mapEntries.Insert(txid);
    entry.coins = std::move(coins);
    // Without MODIFIED a flush passes the entry over, until an editor or a merge sets that flag.
    entry.flags = entry.coins.IsPruned() ? CCoinsCacheEntry::FRESH : 0;
    return entry;
}

void CCoinsViewCache::AddUnchanged(const uint256& txid, CUnspentOutputs coins)
{
    // An entry already held may carry changes that the record read ahead lacks, so it wins.
    if (!HoldsCoins(txid))
        InsertUnchanged(txid, std::move(coins));
}

bool CCoinsViewCache::ReadCoins(const uint256& txid, CUnspentOutputs& coins) const
{
    const CUnspentOutputs* pCoins = LookupCoins(txid);
    if (pCoins)
        coins = *pCoins;
    return pCoins != nullptr;
}

bool CCoinsViewCache::ContainsCoins(const uint256& txid) const
{
    const CUnspentOutputs* pCoins = LookupCoins(txid);
    return pCoins && !pCoins->vout.empty();
}

uint256 CCoinsViewCache::GetBestBlock() const
{
    // Null means not known yet: as long as the view below has no block either, each call asks it
    // again.
    if (hashTipBlock.IsNull())
        hashTipBlock = pBackingView->GetBestBlock();
    return hashTipBlock;
}

const CUnspentOutputs* CCoinsViewCache::LookupCoins(const uint256& txid) const
{
    const CCoinsCacheEntry* pEntry = FetchEntry(txid);
    return pEntry ? &pEntry->coins : nullptr;
}

CCoinsCacheEditor CCoinsViewCache::EditCoins(const uint256& txid)
{
    ASSERT(!hasModifier);
    CCoinsCacheEntry* pEntry = FetchEntry(txid);
    if (pEntry) {
        // The map is told before the coins of an existing entry change; ReplaceCoins and
        // MergeEntry keep the same order.
        mapEntries.WillChange(*pEntry);
    } else {
        pEntry = &mapEntries.Insert(txid);
        // Neither this cache nor the view below has the record. If it is spent again before a
        // flush, the editor's destructor drops it and the view below never hears of it.
        pEntry->flags = CCoinsCacheEntry::FRESH;
    }
    pEntry->flags |= CCoinsCacheEntry::MODIFIED;
    return {*this, *pEntry};
}

CCoinsCacheEditor CCoinsViewCache::ReplaceCoins(const uint256& txid)
{
    ASSERT(!hasModifier);
    CCoinsCacheEntry* pEntry = mapEntries.Find(txid);
    if (pEntry) {
        mapEntries.WillChange(*pEntry);
        // Only the coins are reset. A FRESH flag stays, as it speaks of the view below, which has
        // not changed.
        pEntry->coins = {};
    } else {
        pEntry = &mapEntries.Insert(txid); // not fresh: should there be an old record below, it must learn of changes
    }
    pEntry->flags |= CCoinsCacheEntry::MODIFIED;
    return {*this, *pEntry};
}

size_t CCoinsViewCache::CacheBytes() const
{
    ASSERT(!hasModifier);
    return mapEntries.MemoryBytes();
}

bool CCoinsViewCache::Flush()
{
    ASSERT(!hasModifier);
    // On success the view below empties mapEntries itself. hashTipBlock stays, being the block
    // that was just handed down.
    return pBackingView->CommitEntries(mapEntries, hashTipBlock);
}

bool CCoinsViewCache::CommitEntries(CCoinsEntryMap& mapEntriesAbove, const uint256& hashBlock)
{
    ASSERT(!hasModifier);
    // All memory that the merge needs. Later it could no longer fail as a whole.
    mapEntries.Reserve(mapEntriesAbove.size());

    mapEntriesAbove.ForEach([this](CCoinsCacheEntry& entryAbove) {
        // Entries that were only read hold nothing new; merging them would mark them MODIFIED and
        // cause needless writes further down.
        if (entryAbove.flags & CCoinsCacheEntry::MODIFIED)
            MergeEntry(entryAbove);
    });
    mapEntriesAbove.Clear();
    // Null when the cache above never learned of a block; the one known here then remains.
    if (!hashBlock.IsNull())
        hashTipBlock = hashBlock;
    return true;
}

void CCoinsViewCache::MergeEntry(CCoinsCacheEntry& entryAbove)
{
    CCoinsCacheEntry* pEntry = mapEntries.Find(entryAbove.txid);
    const bool fPruned = entryAbove.coins.IsPruned();
    if (!pEntry) {
        // An entry that is not fresh was read through this cache, which has been flushed since: then the view below
        // may have something unspent, and must learn that it is spent.
        if (fPruned && entryAbove.flags & CCoinsCacheEntry::FRESH)
            return;
        pEntry = &mapEntries.Insert(entryAbove.txid);
        // With no entry here, a FRESH flag from above holds for the view below this cache as well.
        pEntry->flags = entryAbove.flags;
    } else if (fPruned && pEntry->flags & CCoinsCacheEntry::FRESH) {
        // Created and spent without the view below knowing of it, so nothing is left to pass on.
        mapEntries.Erase(*pEntry);
        return;
    } else {
        mapEntries.WillChange(*pEntry);
    }
    // Swapping avoids a copy; the old coins go when CommitEntries clears the map above. An
    // existing entry keeps its own FRESH flag, since the one from above speaks of this cache and
    // not of the view below it.
    std::swap(pEntry->coins, entryAbove.coins);
    pEntry->flags |= CCoinsCacheEntry::MODIFIED;
}

const CTxOut& CCoinsViewCache::SpentOutputOf(const CTxIn& input) const
{
    const CUnspentOutputs* coins = LookupCoins(input.prevout.hash);
    ASSERT(coins && coins->IsAvailable(input.prevout.n));
    return coins->vout[input.prevout.n];
}

bool CCoinsViewCache::InputsAvailable(const CTransaction& tx) const
{
    return tx.IsCoinbaseTx() || std::all_of(tx.vin.begin(), tx.vin.end(), [this](const CTxIn& input) {
               const CUnspentOutputs* pCoins = LookupCoins(input.prevout.hash);
               return pCoins && pCoins->IsAvailable(input.prevout.n);
           });
}

CAmount CCoinsViewCache::SumInputValues(const CTransaction& tx) const
{
    if (tx.IsCoinbaseTx())
        return 0;
    CAmount nSum = 0;
    for (const CTxIn& input : tx.vin)
        nSum += SpentOutputOf(input).nValue;
    return nSum;
}

double CCoinsViewCache::InputPriority(const CTransaction& tx, int32_t nHeight) const
{
    if (tx.IsCoinbaseTx() || tx.IsStakeTx())
        return 0;
    double dSum = 0;
    for (const CTxIn& input : tx.vin) {
        const CUnspentOutputs* coins = LookupCoins(input.prevout.hash);
        ASSERT(coins);
        // An output worth 200 from height 90 adds 200 * 10 = 2000 at height 100. Those already
        // spent, or not older than `nHeight`, add nothing.
        if (coins->IsAvailable(input.prevout.n) && coins->nHeight < nHeight)
            dSum += static_cast<double>(coins->vout[input.prevout.n].nValue) *
                    (static_cast<double>(nHeight) - coins->nHeight);
    }
    return tx.PriorityPerSize(dSum);
}
