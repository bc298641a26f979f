#pragma once

#include "chainstate/block_file_info.h"
#include "chainstate/block_index.h"
#include "chainstate/leveldb_store.h"

#include <cstdint>
#include <functional>
#include <string>
#include <utility>
#include <vector>

// The stored form of an entry of the block index. The hash of the previous block stands for the pointer to it.
struct CStoredBlockIndex
{
    CBlockIndex entry; // without its pointers, and without what is in memory only
    uint256 hashPrevBlock;

    CStoredBlockIndex() = default;
    explicit CStoredBlockIndex(const CBlockIndex& entryIn)
        : entry(entryIn), hashPrevBlock(entryIn.GetBlockHead().hashPrevBlock)
    {}

    // The hash of the header that the record holds.
    uint256 GetHash() const;

    template<typename Stream>
    void Serialize(Stream& stream) const
    {
        VisitFields(*this, [&stream](const auto&... fields) { SerializeMany(stream, fields...); });
    }
    template<typename Stream>
    void Unserialize(Stream& stream)
    {
        *this = {}; // the bytes leave out what is null
        VisitFields(*this, [&stream](auto&&... fields) { UnserializeMany(stream, fields...); });
    }

private:
    // Calls `visit` with the fields in the order of their bytes. The first ones decide which others there are.
    template<typename Record, typename Visitor>
    static void VisitFields(Record& record, const Visitor& visit)
    {
        auto& entry = record.entry;
        int32_t nClientVersion = ClientVersionNumber; // of the writer
        visit(VarInt(nClientVersion), VarInt(entry.nHeight), VarInt(entry.nStatus), VarInt(entry.nTx));
        if (entry.nStatus & (BLOCK_HAVE_DATA | BLOCK_HAVE_UNDO_DATA))
            visit(VarInt(entry.nBlockFile));
        if (entry.nStatus & BLOCK_HAVE_DATA)
            visit(VarInt(entry.nBlockDataPos));
        if (entry.nStatus & BLOCK_HAVE_UNDO_DATA)
            visit(VarInt(entry.nUndoDataPos));
        visit(entry.nMintedValue, entry.nMoneyTotal, entry.nStakeFlags, entry.nStakeModifierValue);
        if (entry.nStakeFlags & STAKE_FLAG_PROOF_OF_STAKE)
            visit(entry.stakePrevout, entry.nStakeTxTime);
        uint256 hashNextBlock; // no longer used: written as zero
        visit(entry.nVersion, record.hashPrevBlock, hashNextBlock, entry.hashMerkleRoot, entry.nTime, entry.nBits,
              entry.nNonce);
    }
};

// Changes of the block tree that belong together: CBlockIndexDB::CommitBatch writes them all, or none of them.
class CBlockTreeBatch : public CLevelDBBatch
{
public:
    void StoreBlockRecord(const CBlockIndex& entry);
    void StoreFileStats(int nBlockFile, const CBlockFileInfo& info);
    void StoreLastFileNumber(int nBlockFile);
};

// What the loading of the block index asks of its caller, always on the caller's own thread.
struct CBlockIndexLoadSteps
{
    // The entry for this hash, and whether it is new. BlockHashMap::Insert on an empty map does it.
    std::function<std::pair<CBlockIndex*, bool>(const uint256& hash)> entryFor;
    std::function<bool(const uint256& hash, uint32_t nBits)> checkProofOfWork;
};

// The database of the block tree: the index entries, the statistics of the block files, the places of transactions, and
// some flags. It lies in "blocks/index" of the chain state's folder.
//
// A Load function returns false, and leaves its output alone, when nothing is stored. Failures throw leveldb_error.
class CBlockIndexDB : public CLevelDBStore
{
public:
    // When something has cut off an earlier wiping, that is brought to its end.
    CBlockIndexDB(const boost::filesystem::path& folder, size_t nCacheBytes, bool fInMemory = false,
                  bool fWipeFirst = false);

    // Whether there is any.
    bool HoldsBlocks() const;

    // Makes the entries of all stored blocks and links each to its parent. What follows from the parents (chain work,
    // transaction counts, skip links) is left to the caller. False, with the reason in the log, when a record is
    // damaged, lacks its parent or its proof of work; the caller then drops the entries that were made.
    //
    // Hashes every header again, on all processors. An interruption point.
    bool LoadBlockIndexGuts(const CBlockIndexLoadSteps& steps) const;

    bool LoadFileStats(int nBlockFile, CBlockFileInfo& info) const;
    bool LoadLastFileNumber(int& nBlockFile) const;

    // Whether the index is being built anew from the block files.
    void StoreReindexState(bool fReindexing);
    bool LoadReindexState() const;

    // The places of transactions by their ids. They are found at once, and written together with those of later blocks,
    // at last by WriteTxPositions: one by one takes three times as long.
    void StoreTxPositions(const std::vector<std::pair<uint256, CTxFilePos>>& vPositions);
    void WriteTxPositions();
    bool LoadTxPosition(const uint256& txid, CTxFilePos& pos) const;

    void StoreFlag(const std::string& strName, bool fValue);
    bool LoadFlag(const std::string& strName, bool& fValue) const;
    void StoreNamedInt(const std::string& strName, int nValue);
    bool LoadNamedInt(const std::string& strName, int& nValue) const;

private:
    mutable CRecursiveMutex cs_TxPositions;
    std::vector<std::pair<uint256, CTxFilePos>> vNewTxPositions GUARDED_BY(cs_TxPositions); // in the order they came
};
