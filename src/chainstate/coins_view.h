#pragma once

#include "foundation/uint256.h"

class CCoinsEntryMap;
class CUnspentOutputs;
struct CUtxoSetStats;

// Who owns what, as of some block: the records of unspent outputs by transaction id. Views lie on each other, the
// database at the bottom. Reading fills caches, so a stack of views belongs to one thread at a time. A plain CCoinsView
// is empty.
class CCoinsView
{
public:
    virtual ~CCoinsView() = default;

    // False when nothing is known of the transaction. A record without outputs is possible.
    virtual bool ReadCoins(const uint256& /*txid*/, CUnspentOutputs& /*coins*/) const { return false; }
    virtual bool ContainsCoins(const uint256& /*txid*/) const { return false; }

    // The block up to which the view is current; zero when it does not know.
    virtual uint256 GetBestBlock() const { return {}; }

    // Takes over what a cache above has changed, and its best block unless that is zero, and empties `mapEntries`.
    // When it fails, by false or by an exception, neither side has changed.
    virtual bool CommitEntries(CCoinsEntryMap& /*mapEntries*/, const uint256& /*hashBlock*/) { return false; }

    // Walks the whole database; what caches above it hold does not count.
    virtual bool GetStats(CUtxoSetStats& /*stats*/) const { return false; }
};

// Passes everything on to another view, which outlives it.
class CCoinsViewBacked : public CCoinsView
{
public:
    explicit CCoinsViewBacked(CCoinsView* pBackingViewIn) : pBackingView(pBackingViewIn) {}
    void SetBase(CCoinsView* pView) { pBackingView = pView; }

    bool ReadCoins(const uint256& txid, CUnspentOutputs& coins) const override
    {
        return pBackingView->ReadCoins(txid, coins);
    }
    bool ContainsCoins(const uint256& txid) const override { return pBackingView->ContainsCoins(txid); }
    uint256 GetBestBlock() const override { return pBackingView->GetBestBlock(); }
    bool CommitEntries(CCoinsEntryMap& mapEntries, const uint256& hashBlock) override
    {
        return pBackingView->CommitEntries(mapEntries, hashBlock);
    }
    bool GetStats(CUtxoSetStats& stats) const override { return pBackingView->GetStats(stats); }

protected:
    CCoinsView* pBackingView;
};
