#pragma once

#include "chaindata/transaction.h"
#include "chainstate/coins_entry_map.h"
#include "chainstate/coins_view.h"

class CCoinsViewCache;

// Changes one record of a cache. There is one at a time; the change counts when it ends.
class CCoinsCacheEditor
{
public:
    ~CCoinsCacheEditor();
    CCoinsCacheEditor(const CCoinsCacheEditor&) = delete;
    CCoinsCacheEditor& operator=(const CCoinsCacheEditor&) = delete;

    CUnspentOutputs& operator*() const { return entry.coins; }
    CUnspentOutputs* operator->() const { return &entry.coins; }

private:
    friend class CCoinsViewCache;
    CCoinsCacheEditor(CCoinsViewCache& cacheIn, CCoinsCacheEntry& entryIn);

    CCoinsViewCache& cache;
    CCoinsCacheEntry& entry;
};

// Keeps what was read from the view below, and what has changed since, until Flush hands the changes down.
class CCoinsViewCache : public CCoinsViewBacked
{
public:
    using CCoinsViewBacked::CCoinsViewBacked;
    ~CCoinsViewCache() override;

    bool ReadCoins(const uint256& txid, CUnspentOutputs& coins) const override;
    bool ContainsCoins(const uint256& txid) const override;
    uint256 GetBestBlock() const override;
    bool CommitEntries(CCoinsEntryMap& mapEntriesAbove, const uint256& hashBlock) override;

    void SetBestBlockHash(const uint256& hashBlock) { hashTipBlock = hashBlock; }

    // The record as it lies in the cache, null when there is none. It lasts until it is edited, and at most until the
    // next Flush or CommitEntries.
    const CUnspentOutputs* LookupCoins(const uint256& txid) const;

    // Starts with an empty record when there is none.
    CCoinsCacheEditor EditCoins(const uint256& txid);
    // Always starts with an empty record, and spares the views below the search for an old one.
    CCoinsCacheEditor ReplaceCoins(const uint256& txid);

    // To read ahead: other threads may read from the database below what a block will need and this cache does not
    // hold. AddUnchanged takes such a record in; it must still be what the view below shows. An empty one notes that
    // there is none.
    bool HoldsCoins(const uint256& txid) const { return mapEntries.Find(txid) != nullptr; }
    void AddUnchanged(const uint256& txid, CUnspentOutputs coins);

    // Hands all changes and the best block to the view below, and forgets all entries. When that fails, by false or by
    // an exception, everything stays as it was and can be tried again.
    bool Flush();

    size_t CacheEntryCount() const { return mapEntries.size(); }
    // The memory that the entries take, with all outputs and scripts.
    size_t CacheBytes() const;

    // The output that an input spends. It must be there: see InputsAvailable.
    const CTxOut& SpentOutputOf(const CTxIn& input) const;

    // A coinbase spends nothing: it has the value and the priority 0, and all that it needs.
    bool InputsAvailable(const CTransaction& tx) const;
    CAmount SumInputValues(const CTransaction& tx) const;
    // Grows with the value of the inputs and with their age at `nHeight`. Every input's transaction must be known.
    double InputPriority(const CTransaction& tx, int32_t nHeight) const;

private:
    friend class CCoinsCacheEditor;

    CCoinsCacheEntry* FetchEntry(const uint256& txid) const;
    CCoinsCacheEntry& InsertUnchanged(const uint256& txid, CUnspentOutputs&& coins) const;
    void MergeEntry(CCoinsCacheEntry& entryAbove);

    bool hasModifier = false; // an editor is open
    // Filled by reading, too.
    mutable uint256 hashTipBlock;
    mutable CCoinsEntryMap mapEntries;
};
