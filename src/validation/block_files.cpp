/*
 * Keeps blocks and their undo data as records in numbered files, together with the books on how
 * full each file is. A record's place is first reserved by FindBlockPos or FindUndoPos, which give
 * the position of its head; writing then moves that position on to the content, and this is the
 * form that the reading methods expect. Files opened for writing stay open in a map until Sync has
 * flushed them. Changed statistics gather in a set, which StoreChanges copies into a database
 * batch and CommitDone empties. One recursive lock guards the books and the writing.
 */
#include "validation/block_files.h"

#include "chaindata/chain_params.h"
#include "chainstate/block_index.h"
#include "chainstate/block_tree_database.h"
#include "chainstate/validation_state.h"
#include "foundation/data_stream.h"
#include "foundation/log.h"
#include "foundation/platform.h"
#include "foundation/text.h"
#include "foundation/version.h"
#include "hashing/double_sha256.h"
#include "validation/halt.h"
#include "validation/proof_of_work.h"
#include "validation/undo_data.h"

#include <boost/filesystem/operations.hpp>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <utility>

namespace fs = boost::filesystem;

// A record: the network's message start, the size of the content in 4 bytes, the content; in the undo files also a
// checksum.

struct CBlockFiles::CKind
{
    const char* prefix;
    uint32_t nChunkSize;
    const char* openError;
};
// The addresses of these two objects are part of the key in writtenFiles, so kinds are passed by
// reference. A copy would count as another kind and open the same file twice.
const CBlockFiles::CKind CBlockFiles::kBlocks{"blk", BLOCK_FILE_CHUNK_SIZE, "WriteBlockToDisk : OpenBlockFile failed"};
const CBlockFiles::CKind CBlockFiles::kUndo{"rev", UNDO_FILE_CHUNK_SIZE,
                                            "CBlockUndo::WriteToDisk : OpenUndoFile failed"};

namespace {

// 4 bytes of message start and 4 of size. BLOCK_RECORD_OVERHEAD has to equal this, and
// UNDO_RECORD_OVERHEAD this and the 32 bytes of the checksum, or the reserved places would not fit
// the records.
constexpr uint32_t kRecordHead = 8;

// A stream that begins with the record's head, and has room for the rest.
template<typename T>
CDataStream BeginRecord(const T& content, size_t nBehind = 0)
{
    // The size of the content alone: what comes behind it, such as the undo checksum, is not
    // counted.
    const auto nSize = static_cast<uint32_t>(SerialSizeOf(content, STREAM_DISK, ClientVersionNumber));
    CDataStream record(STREAM_DISK, ClientVersionNumber);
    record.reserve(kRecordHead + nSize + nBehind);
    record << Params().GetMessageStart() << nSize << content;
    return record;
}

// The content of the record at which the file stands, and so many bytes behind it; fewer where the file ends.
std::vector<unsigned char> ReadRecord(FILE* file, size_t nBehind = 0)
{
    struct
    {
        CChainParams::MessageStart start;
        uint32_t nSize;
    } head;
    // The head is read as raw bytes straight into the struct, so there must be no padding in it.
    static_assert(sizeof head == kRecordHead);
    if (std::fread(&head, 1, sizeof head, file) != sizeof head)
        ThrowStreamFailure("no record");
    // Tested before the allocation below, as a damaged head could ask for up to 4 GiB.
    if (head.nSize > MAX_SIZE)
        ThrowStreamFailure("record too large");
    std::vector<unsigned char> bytes(head.nSize + nBehind);
    // After a short read the vector shrinks to what came, so the missing bytes are not taken for
    // zeros.
    bytes.resize(std::fread(bytes.data(), 1, bytes.size(), file));
    return bytes;
}

// Undoes the step that WriteRecord makes: content at 108 belongs to a record at 100. The position
// must be at least 8, as it is unsigned.
CBlockFilePos RecordOf(const CBlockFilePos& content)
{
    return {content.nFile, content.nPos - kRecordHead};
}

// Binds undo data to its block, by the parent's hash.
uint256 UndoChecksum(const uint256& hashPrevBlock, std::span<const unsigned char> undo)
{
    // The parent's hash goes into the checksum but not into the record, so a reader has to supply
    // the same one, and undo data of a block with another parent does not match.
    CSha256Hasher hasher;
    hasher.Write(hashPrevBlock.data(), hashPrevBlock.size()).Write(undo);
    return FinishTwice(hasher);
}

// 0 for a file that is missing or cannot be examined. A size beyond 32 bits is capped, not
// wrapped: a file of 5 GiB must count as full, and not as 1 GiB long.
uint32_t FileSize(const fs::path& path)
{
    boost::system::error_code error;
    const uint64_t nSize = fs::file_size(path, error);
    return error ? 0 : static_cast<uint32_t>(std::min<uint64_t>(nSize, UINT32_MAX));
}

} // namespace

CBlockFiles::CBlockFiles(const fs::path& directoryIn) : directory(directoryIn / "blocks") {}

bool CBlockFiles::IsFileName(std::string_view strName)
{
    return IsNumberedName(strName, kBlocks.prefix, ".dat") || IsNumberedName(strName, kUndo.prefix, ".dat");
}

fs::path CBlockFiles::PathOf(const CKind& kind, int nFile) const
{
    return directory / FormatString("%s%05u.dat", kind.prefix, nFile);
}

// Opening, reading and writing.

FileHandle CBlockFiles::OpenForReading(const CKind& kind, const CBlockFilePos& pos) const
{
    if (pos.IsNull())
        return nullptr;
    const fs::path path = PathOf(kind, pos.nFile);
    FileHandle file(OpenFile(path, "rb"));
    if (!file) {
        LogFormat("Unable to open file %s\n", path.string());
    } else if (std::fseek(file.get(), pos.nPos, SEEK_SET) != 0) {
        LogFormat("Unable to seek to position %u of %s\n", pos.nPos, path.string());
        // Closes the file again, so callers need to test only for null.
        file.reset();
    }
    return file;
}

// Null on failure, with the reason in the log.
FILE* CBlockFiles::OpenForWriting(const CKind& kind, int nFile)
{
    // The map owns the handle. The pointer returned is good until Sync closes the file, so it must
    // not be kept beyond the lock.
    const auto written = writtenFiles.find({&kind, nFile});
    if (written != writtenFiles.end())
        return written->second.get();

    const fs::path path = PathOf(kind, nFile);
    FileHandle file(OpenFile(path, "rb+"));
    // Only a file that does not exist is created. Any other error, such as a lack of permission,
    // goes on to the log entry below.
    if (!file && errno == ENOENT) {
        boost::system::error_code ignored; // opening tells
        fs::create_directories(directory, ignored);
        file.reset(OpenFile(path, "wb+x")); // "x": never empties a file that is there
        // The name of a new file lives in its directory, which Sync then has to flush too.
        fNewFiles = true;
    }
    if (!file) {
        LogFormat("Unable to open file %s\n", path.string());
        return nullptr;
    }
    std::setvbuf(file.get(), nullptr, _IONBF, 0); // a record is written at once, and a buffer would be read first
    return (writtenFiles[{&kind, nFile}] = std::move(file)).get();
}

FileHandle CBlockFiles::OpenBlockFile(const CBlockFilePos& pos) const
{
    return OpenForReading(kBlocks, pos);
}

bool CBlockFiles::WriteRecord(const CKind& kind, CBlockFilePos& pos, const CDataStream& record)
{
    // Held from the seek to the end of the write, because all writers of a file share one handle
    // and its position.
    LOCK(cs_LastBlockFile);
    FILE* const file = OpenForWriting(kind, pos.nFile);
    if (!file)
        return ReportError("%s", kind.openError);
    if (std::fseek(file, pos.nPos, SEEK_SET) != 0 ||
        std::fwrite(record.data(), 1, record.size(), file) != record.size())
        return ReportError("Unable to write to file %s", PathOf(kind, pos.nFile).string());
    // Moved only on success; after a failure the position is still that of the record.
    pos.nPos += kRecordHead;
    return true;
}

bool CBlockFiles::WriteBlockToDisk(const CBlock& block, CBlockFilePos& pos)
{
    return WriteRecord(kBlocks, pos, BeginRecord(block));
}

bool CBlockFiles::WriteUndoToDisk(const CBlockUndo& undo, CBlockFilePos& pos, const uint256& hashPrevBlock)
{
    CDataStream record = BeginRecord(undo, sizeof(uint256));
    // Hashes the content without the 8 bytes of head. The room for the checksum was reserved
    // above.
    record << UndoChecksum(hashPrevBlock, {record.begin() + kRecordHead, record.end()});
    return WriteRecord(kUndo, pos, record);
}

bool CBlockFiles::ReadBlockFromDisk(CBlock& block, const CBlockFilePos& pos) const
{
    // Emptied first, so that a file that cannot be opened does not leave the caller with an older
    // block.
    block.Clear();
    const FileHandle file = OpenForReading(kBlocks, RecordOf(pos));
    if (!file)
        return ReportError("ReadBlockFromDisk : OpenBlockFile failed");
    try {
        CByteReader(ReadRecord(file.get()), STREAM_DISK, ClientVersionNumber) >> block;
    } catch (const std::ios_base::failure& e) {
        return ReportError("%s : Deserialize or I/O error - %s", "ReadBlockFromDisk", e.what());
    }
    // For a mined block this also shows a damaged header, whose hash would hardly meet its target.
    // A staked block has no such work; for it, the overload that takes an index entry compares the
    // hash.
    if (!block.IsStakeBlock() && !CheckProofOfWork(block.GetHash(), block.nBits))
        return ReportError("ReadBlockFromDisk : Errors in block header");
    return true;
}

bool CBlockFiles::ReadBlockFromDisk(CBlock& block, const CBlockIndex& entry) const
{
    if (!ReadBlockFromDisk(block, entry.GetBlockPos()))
        return false;
    if (block.GetHash() == entry.GetBlockHash())
        return true;
    LogFormat("%s : block=%s index=%s\n", "ReadBlockFromDisk", block.GetHash().ToText(), entry.GetBlockHash().ToText());
    return ReportError("ReadBlockFromDisk(CBlock&, CBlockIndex*) : GetHash() doesn't match index");
}

bool CBlockFiles::ReadUndoFromDisk(CBlockUndo& undo, const CBlockFilePos& pos, const uint256& hashPrevBlock) const
{
    const FileHandle file = OpenForReading(kUndo, RecordOf(pos));
    if (!file)
        return ReportError("CBlockUndo::ReadFromDisk : OpenBlockFile failed");
    try {
        const std::vector<unsigned char> bytes = ReadRecord(file.get(), sizeof(uint256));
        CByteReader reader(bytes, STREAM_DISK, ClientVersionNumber);
        uint256 checksum;
        reader >> undo;
        // What the reader has consumed. With 100 bytes of undo data, 132 were read and 32 are left
        // here, so the first 100 are hashed. The undo data is parsed before it is verified, so the
        // caller must not use it when the result is false.
        const size_t nUndoSize = bytes.size() - reader.size();
        reader >> checksum;
        if (checksum != UndoChecksum(hashPrevBlock, std::span(bytes).first(nUndoSize)))
            return ReportError("CBlockUndo::ReadFromDisk : Checksum mismatch");
    } catch (const std::ios_base::failure& e) {
        return ReportError("%s : Deserialize or I/O error - %s", "ReadFromDisk", e.what());
    }
    return true;
}

// The places for new records.

// A file that the books do not know, as in a re-index or when they are damaged, is taken to be full to its end: nothing
// in it may be written over.
CBlockFileInfo& CBlockFiles::InfoOf(int nFile)
{
    // Adding entries can move the vector, so a reference from an earlier call must not be used
    // after a call for a higher number.
    while (static_cast<int>(blockFileInfos.size()) <= nFile)
        blockFileInfos.push_back(InfoFromDisk(static_cast<int>(blockFileInfos.size())));
    return blockFileInfos[static_cast<size_t>(nFile)];
}

CBlockFileInfo CBlockFiles::InfoFromDisk(int nFile) const
{
    // Only the sizes can be learned this way; the block counts, heights and times keep their
    // defaults.
    CBlockFileInfo info;
    info.nSize = FileSize(PathOf(kBlocks, nFile));
    info.nUndoSize = FileSize(PathOf(kUndo, nFile));
    return info;
}

// Reserves the disk for the whole chunks that a record reaches into.
bool CBlockFiles::MakeRoom(CValidationState& state, const CKind& kind, const CBlockFilePos& pos, uint32_t nRecordSize)
{
    // With chunks of 16777216 bytes, a record of 1000000 at position 16000000 ends at 17000000,
    // which rounds up to 33554432. The position itself rounds to 16777216, so room is made up to
    // 33554432. A record that ends within the chunk already begun needs nothing.
    const auto roundUp = [&kind](uint64_t n) { return (n + kind.nChunkSize - 1) / kind.nChunkSize * kind.nChunkSize; };
    const uint64_t nEnd = roundUp(uint64_t{pos.nPos} + nRecordSize);
    if (nEnd == roundUp(pos.nPos))
        return true;
    // Asks about the parent directory, as "blocks" may not exist before the first file is opened.
    if (!HasEnoughDiskSpace(directory.parent_path(), nEnd - pos.nPos))
        return state.Error("out of disk space");
    // A file that does not open is no error yet: WriteRecord tries again and reports it.
    if (FILE* const file = OpenForWriting(kind, pos.nFile)) {
        LogFormat("Pre-allocating up to position 0x%x in %s%05u.dat\n", nEnd, kind.prefix, pos.nFile);
        PreallocateFileRange(file, pos.nPos, nEnd - pos.nPos); // should it fail, so will writing, which tells
    }
    return true;
}

// Gives back what was reserved and not used.
void CBlockFiles::LeaveFile(int nFile)
{
    const CBlockFileInfo& info = InfoOf(nFile);
    LogFormat("Leaving block file %i: %s\n", nFile, info.ToString());
    boost::system::error_code ignored;
    fs::resize_file(PathOf(kBlocks, nFile), info.nSize, ignored);
    // Undo data may still be added to this file later. Writing at its end then makes it grow
    // again.
    fs::resize_file(PathOf(kUndo, nFile), info.nUndoSize, ignored);
}

bool CBlockFiles::FindBlockPos(CValidationState& state, CBlockFilePos& pos, uint32_t nRecordSize, uint32_t nHeight,
                               uint64_t nTime)
{
    LOCK(cs_LastBlockFile);
    // A loop, as files found on disk may be full too. The sum is in 64 bits because nSize can be
    // as high as UINT32_MAX. A file with 134000000 bytes takes a record of 217727 but not one of
    // 217728, which would reach the limit. The record itself must be smaller than the limit, or no
    // file would ever do.
    while (uint64_t{InfoOf(lastBlockFile).nSize} + nRecordSize >= BLOCK_FILE_SIZE_LIMIT)
        LeaveFile(lastBlockFile++);

    CBlockFileInfo& info = InfoOf(lastBlockFile);
    pos = {lastBlockFile, info.nSize};
    // Comes before the books are changed, so a full disk leaves no record counted that was never
    // written.
    if (!MakeRoom(state, kBlocks, pos, nRecordSize))
        return false;
    info.AddBlock(nHeight, nTime);
    info.nSize += nRecordSize;
    changedFileInfos.insert(pos.nFile);
    return true;
}

void CBlockFiles::NoteBlockAt(const CBlockFilePos& pos, uint32_t nBlockSize, uint32_t nHeight, uint64_t nTime)
{
    LOCK(cs_LastBlockFile);
    CBlockFileInfo& info = InfoOf(pos.nFile);
    info.AddBlock(nHeight, nTime);
    // Here the position is that of the content, so this is the record's end. The larger value wins
    // because blocks may be noted in any order, and the size may have come from the disk.
    info.nSize = std::max(info.nSize, pos.nPos + nBlockSize);
    lastBlockFile = std::max(lastBlockFile, pos.nFile);
    changedFileInfos.insert(pos.nFile);
}

bool CBlockFiles::FindUndoPos(CValidationState& state, int nFile, CBlockFilePos& pos, uint32_t nRecordSize)
{
    LOCK(cs_LastBlockFile);
    // The caller names the file, and no size limit sends the record on to another.
    CBlockFileInfo& info = InfoOf(nFile);
    pos = {nFile, info.nUndoSize};
    if (!MakeRoom(state, kUndo, pos, nRecordSize))
        return false;
    info.nUndoSize += nRecordSize;
    changedFileInfos.insert(nFile);
    return true;
}

// Bringing everything to safety.

bool CBlockFiles::Sync()
{
    LOCK(cs_LastBlockFile);
    // Each file is flushed first and then closed by the erase; the next write opens it again. Once
    // a flush has failed the loop never runs again, as a later success would not prove that the
    // earlier data arrived.
    for (; !fSyncFailed && !writtenFiles.empty(); writtenFiles.erase(writtenFiles.begin()))
        fSyncFailed = !CommitFileToDisk(writtenFiles.begin()->second.get());
    if (fNewFiles && !fSyncFailed)
        fSyncFailed = !platform::SyncDirectory(directory.string());
    fNewFiles = false;
    return !fSyncFailed;
}

void CBlockFiles::StoreChanges(CBlockTreeBatch& batch) const
{
    LOCK(cs_LastBlockFile);
    // Numbers enter this set only after InfoOf has made their entry.
    for (const int nFile : changedFileInfos)
        batch.StoreFileStats(nFile, blockFileInfos[static_cast<size_t>(nFile)]);
    if (!changedFileInfos.empty())
        batch.StoreLastFileNumber(lastBlockFile);
}

void CBlockFiles::CommitDone()
{
    LOCK(cs_LastBlockFile);
    // Apart from StoreChanges, so that after a failed database write the changes are still there
    // for the next batch. A number added between the two calls would be dropped here unstored.
    changedFileInfos.clear();
}

void CBlockFiles::Load(const CBlockIndexDB& db)
{
    LOCK(cs_LastBlockFile);
    blockFileInfos.clear();
    if (!db.LoadLastFileNumber(lastBlockFile) || lastBlockFile < 0)
        lastBlockFile = 0;
    // Goes on past the last file for as long as the database has entries. With 2 as the last file
    // and entries for 0, 2 and 3, number 1 is taken from the disk and the loop ends at 4.
    for (int nFile = 0;; ++nFile) {
        CBlockFileInfo info;
        if (db.LoadFileStats(nFile, info))
            blockFileInfos.push_back(info);
        else if (nFile <= lastBlockFile)
            InfoOf(nFile);
        else
            break;
    }
    LogFormat("%s: last block file = %i\n", "LoadBlockIndexDB", lastBlockFile);
    LogFormat("%s: last block file info: %s\n", "LoadBlockIndexDB", InfoOf(lastBlockFile).ToString());
}

void CBlockFiles::RemoveUndoFiles()
{
    boost::system::error_code ignored; // what stays is in nobody's way
    // Counts along the block files and stops at the first number without one. The sizes in the
    // books are not touched.
    for (int nFile = 0; fs::exists(PathOf(kBlocks, nFile), ignored); ++nFile)
        fs::remove(PathOf(kUndo, nFile), ignored);
}
