#pragma once

#include "chaindata/block.h"
#include "chainstate/block_file_info.h"
#include "foundation/files.h"
#include "foundation/locks.h"

#include <boost/filesystem/path.hpp>

#include <cstddef>
#include <cstdint>
#include <set>
#include <vector>

class CBlockIndex;
class CBlockIndexDB;
class CBlockTreeBatch;
class CValidationState;
struct CBlockUndo;

inline constexpr uint32_t BLOCK_FILE_SIZE_LIMIT = 0x8000000; // a record that would reach it goes into the next file
inline constexpr uint32_t BLOCK_FILE_CHUNK_SIZE = 0x1000000; // files grow by whole chunks
inline constexpr uint32_t UNDO_FILE_CHUNK_SIZE = 0x100000;

// The numbered files "blk00000.dat" with all blocks and "rev00000.dat" with what undoes them, in the folder "blocks".
// Records are appended and never changed. A place is given out once, so writing and reading need no lock; the books
// about the files have their own.
class CBlockFiles
{
public:
    // Of the network's data directory.
    explicit CBlockFiles(const boost::filesystem::path& directory);

    // A free place for a record of `nRecordSize` bytes. False, with an error in `state`, when the disk is full.
    bool FindBlockPos(CValidationState& state, CBlockFilePos& pos, uint32_t nRecordSize, uint32_t nHeight,
                      uint64_t nTime);
    // Counts a record that is in the files already.
    void NoteBlockAt(const CBlockFilePos& pos, uint32_t nRecordSize, uint32_t nHeight, uint64_t nTime);
    // A free place in the undo file of that number.
    bool FindUndoPos(CValidationState& state, int nFile, CBlockFilePos& pos, uint32_t nRecordSize);

    // Write one record where a place was found, and set `pos` to where its content begins. False when the disk fails.
    bool WriteBlockToDisk(const CBlock& block, CBlockFilePos& pos);
    bool WriteUndoToDisk(const CBlockUndo& undo, CBlockFilePos& pos, const uint256& hashPrevBlock);

    // False, with the reason in the log, when the record cannot be read or is not what it should be.
    bool ReadBlockFromDisk(CBlock& block, const CBlockFilePos& pos) const;
    bool ReadBlockFromDisk(CBlock& block, const CBlockIndex& entry) const;
    bool ReadUndoFromDisk(CBlockUndo& undo, const CBlockFilePos& pos, const uint256& hashPrevBlock) const;

    // Null on failure. For reading, at the position.
    FileHandle OpenBlockFile(const CBlockFilePos& pos) const;

    // Everything written so far outlives a power cut. False when the disk fails.
    bool Sync();
    // The statistics that changed since the last CommitDone.
    void StoreChanges(CBlockTreeBatch& batch);
    void CommitDone();

    // Takes over what the database knows of the files.
    void Load(const CBlockIndexDB& db);

private:
    mutable CRecursiveMutex cs_LastBlockFile;
    boost::filesystem::path directory;
    int lastBlockFile = 0;
    std::vector<CBlockFileInfo> blockFileInfos;
    std::set<int> changedFileInfos;
};
