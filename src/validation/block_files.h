#pragma once

#include "chaindata/block.h"
#include "chainstate/block_file_info.h"
#include "foundation/files.h"
#include "foundation/locks.h"

#include <boost/filesystem/path.hpp>

#include <cstdint>
#include <map>
#include <set>
#include <string_view>
#include <utility>
#include <vector>

class CBlockIndex;
class CBlockIndexDB;
class CBlockTreeBatch;
class CDataStream;
class CValidationState;
struct CBlockUndo;

inline constexpr uint32_t BLOCK_FILE_SIZE_LIMIT = 0x8000000; // a record that would reach it goes into the next file
inline constexpr uint32_t BLOCK_FILE_CHUNK_SIZE = 0x1000000; // files grow by whole chunks
inline constexpr uint32_t UNDO_FILE_CHUNK_SIZE = 0x100000;

// What a record of the block files and of the undo files takes beside the block and the undo data.
inline constexpr uint32_t BLOCK_RECORD_OVERHEAD = 8;
inline constexpr uint32_t UNDO_RECORD_OVERHEAD = 40;

// The numbered files "blk00000.dat" with all blocks and "rev00000.dat" with what undoes them, in the folder "blocks".
// Records are appended and never changed, so reading needs no lock. Writing and the books about the files have their
// own.
class CBlockFiles
{
public:
    // Of the network's data directory.
    explicit CBlockFiles(const boost::filesystem::path& directoryIn);

    // Whether these files have such names. Others may keep theirs in the same folder.
    static bool IsFileName(std::string_view strName);

    // A free place for a record of `nRecordSize` bytes. False, with an error in `state`, when the disk is full: the
    // node halts then.
    bool FindBlockPos(CValidationState& state, CBlockFilePos& pos, uint32_t nRecordSize, uint32_t nHeight,
                      uint64_t nTime);
    // Counts a block that is in the files already, at `pos`.
    void NoteBlockAt(const CBlockFilePos& pos, uint32_t nBlockSize, uint32_t nHeight, uint64_t nTime);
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

    // Everything written so far outlives a power cut. False when the disk fails; it stays so, as nobody knows what was
    // lost.
    bool Sync();
    // The statistics that changed since the last CommitDone. Nobody asks for places between the two.
    void StoreChanges(CBlockTreeBatch& batch) const;
    void CommitDone();

    // Takes over what the database knows of the files.
    void Load(const CBlockIndexDB& db);
    // For a chain that is built anew from its blocks: the undo files go.
    void RemoveUndoFiles();

private:
    struct CKind; // blocks, or undo data
    static const CKind kBlocks;
    static const CKind kUndo;

    boost::filesystem::path PathOf(const CKind& kind, int nFile) const;
    FileHandle OpenForReading(const CKind& kind, const CBlockFilePos& pos) const;
    FILE* OpenForWriting(const CKind& kind, int nFile) REQUIRES(cs_LastBlockFile);
    bool WriteRecord(const CKind& kind, CBlockFilePos& pos, const CDataStream& record);

    // The books.
    CBlockFileInfo& InfoOf(int nFile) REQUIRES(cs_LastBlockFile);
    CBlockFileInfo InfoFromDisk(int nFile) const REQUIRES(cs_LastBlockFile);
    bool MakeRoom(CValidationState& state, const CKind& kind, const CBlockFilePos& pos, uint32_t nRecordSize)
        REQUIRES(cs_LastBlockFile);
    void LeaveFile(int nFile) REQUIRES(cs_LastBlockFile);

    const boost::filesystem::path directory; // "blocks"

    mutable CRecursiveMutex cs_LastBlockFile;
    int lastBlockFile GUARDED_BY(cs_LastBlockFile) = 0;
    std::vector<CBlockFileInfo> blockFileInfos GUARDED_BY(cs_LastBlockFile);
    std::set<int> changedFileInfos GUARDED_BY(cs_LastBlockFile);

    // Since the last Sync. The files stay open until then: in a sync one record follows the other.
    std::map<std::pair<const CKind*, int>, FileHandle> writtenFiles GUARDED_BY(cs_LastBlockFile);
    bool fNewFiles GUARDED_BY(cs_LastBlockFile) = false;
    bool fSyncFailed GUARDED_BY(cs_LastBlockFile) = false;
};
