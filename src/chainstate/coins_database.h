#pragma once

#include "chainstate/coins_view.h"
#include "chainstate/leveldb_store.h"

// The coins view at the bottom: the database "chainstate" in the folder of the chain state. It always shows the whole
// state as of one block, whatever becomes of the process. What cannot be read, decoded or written throws leveldb_error.
class CCoinsViewDB : public CCoinsView
{
public:
    CCoinsViewDB(const boost::filesystem::path& folder, size_t nCacheBytes, bool fInMemory = false,
                 bool fWipeFirst = false);

    bool ReadCoins(const uint256& txid, CUnspentOutputs& coins) const override;
    bool ContainsCoins(const uint256& txid) const override;
    uint256 GetBestBlock() const override;

    bool CommitEntries(CCoinsEntryMap& mapEntries, const uint256& hashBlock) override;

    // False when a record does not decode. Leaves the height to the caller. Takes minutes and can be interrupted.
    bool GetStats(CUtxoSetStats& stats) const override;

private:
    CLevelDBStore db;
};
