/*
 * Searches a file for block records and feeds each block to the chain, going on after garbage and
 * refused blocks. For each record, FindRecord sets the stream to the content, ReadBlock yields the
 * block, LookAhead hands in the raw bytes of its followers, and Process submits it. A block of an
 * own file whose parent is unknown is noted in `pendingChildBlocks`; ProcessChildren reads it
 * again from disk once the parent has come. These notes outlive a call, so one object should serve
 * all own files: a parent may lie in a later file than its child.
 */
#include "validation/block_import.h"

#include "chaindata/block.h"
#include "chaindata/chain_params.h"
#include "foundation/buffered_file.h"
#include "foundation/clock.h"
#include "foundation/log.h"
#include "foundation/shutdown.h"
#include "validation/chain_state.h"

#include <boost/thread/thread.hpp>

#include <algorithm>
#include <deque>
#include <vector>

namespace {

constexpr uint32_t kMinRecord = 80; // a header alone
// How far behind the current block a record may begin and still be handed in early.
constexpr uint32_t kMaxLookAhead = 2 * MAX_BLOCK_SIZE;

// Moves to the next record's content and limits reading to it. Returns its size, 0 at the end of the file.
uint32_t FindRecord(CBufferedFile& file, uint64_t& nNextScan)
{
    // `nNextScan` is where the next search begins. It is kept apart from the stream's position,
    // which moves on with each attempt.
    const CChainParams::MessageStart& start = Params().GetMessageStart();
    for (;;) {
        // Lifts the limit of the record before, which would stop the search at that record's end.
        file.LimitTo();
        file.MoveTo(nNextScan);
        try {
            file.SkipToByte(start[0]);
            // Set before anything else is read, so a false start costs one byte only. If the first
            // byte of the message start stands at 100 and at 101 and only the second begins a
            // record, the search goes on at 101 and finds it.
            nNextScan = file.Position() + 1;
            CChainParams::MessageStart found;
            uint32_t nSize;
            file.read(found.data(), found.size());
            if (found != start)
                continue;
            file >> nSize;
            if (nSize < kMinRecord || nSize > MAX_BLOCK_SIZE)
                continue;
            // A damaged block then fails at the end of its record instead of reading into the next
            // one.
            file.LimitTo(file.Position() + nSize);
            return nSize;
        } catch (const std::ios_base::failure&) {
            // Cannot be mistaken for a record, whose size is at least kMinRecord.
            return 0;
        }
    }
}

} // namespace

// Hands in the blocks that follow this one. Leaves the file where it is.
void CBlockImport::LookAhead(const CBlock& block, CBufferedFile& file, uint64_t& nLookedAt) const
{
    const uint64_t nPosition = file.Position();
    // Either goes on where the last look ended or begins anew behind this block. With the block's
    // end at 1000 and nLookedAt at 5000, that is 5000 or 1000. The maximum keeps it from going
    // back to what has been read.
    nLookedAt = chain.BeginTurnOf(block) ? std::max(nLookedAt, nPosition) : nPosition;
    try {
        while (nLookedAt < nPosition + kMaxLookAhead && chain.HasRoomToLookAhead()) {
            file.LimitTo();
            file.MoveTo(nLookedAt);
            CChainParams::MessageStart start;
            uint32_t nSize;
            file >> start >> nSize;
            if (start != Params().GetMessageStart() || nSize < kMinRecord || nSize > MAX_BLOCK_SIZE)
                break; // whoever comes here will search
            std::vector<unsigned char> bytes(nSize);
            file.read(bytes.data(), bytes.size());
            // Moves on only when the record was read whole; one that is cut off is not counted as
            // seen.
            nLookedAt = file.Position();
            chain.LookAhead(std::move(bytes));
        }
    } catch (const std::ios_base::failure&) {
        // the end of the file
    }
    file.MoveTo(nPosition);
}

// From the beginning of a record of so many bytes, which may hold more than the block. Throws std::ios_base::failure.
std::shared_ptr<const CBlock> CBlockImport::ReadBlock(CBufferedFile& file, uint32_t nSize) const
{
    const uint64_t nPosition = file.Position();
    try {
        std::vector<unsigned char> bytes(nSize);
        file.read(bytes.data(), bytes.size());
        // The raw bytes are what a block handed in by LookAhead is found by. If it is there, it
        // need not be deserialized again, and the stream stands at the record's end.
        if (std::shared_ptr<const CBlock> pblock = chain.FindBlockReadAhead(bytes))
            return pblock;
    } catch (const std::ios_base::failure&) {
        // The file ends before the record, but maybe after the block.
    }
    file.MoveTo(nPosition);
    const auto pblock = std::make_shared<CBlock>();
    file >> *pblock;
    return pblock;
}

bool CBlockImport::LoadExternalBlockFile(FileHandle file, int nOwnFile)
{
    const int64_t nStart = GetTimeMs();
    size_t nLoaded = 0;
    // The stream must be able to return to the block's end after LookAhead. With M for
    // MAX_BLOCK_SIZE, the last record begins before 2M, its head takes 8 and its content at most
    // M: 3M + 8 bytes to keep.
    constexpr size_t kKeepBack = kMaxLookAhead + MAX_BLOCK_SIZE + 8;
    CBufferedFile stream(file.release(), kKeepBack + MAX_BLOCK_SIZE, kKeepBack, STREAM_DISK, ClientVersionNumber);
    uint64_t nLookedAt = 0;
    Result result = Result::Accepted;
    for (uint64_t nNextScan = 0; result != Result::NodeFailed;) {
        const uint32_t nSize = FindRecord(stream, nNextScan);
        if (nSize == 0)
            break;
        boost::this_thread::interruption_point();
        if (IsShutdownRequested())
            break;
        // Taken before ReadBlock moves the stream. It names the content, not the head, as
        // ReadBlockFromDisk expects.
        const CBlockFilePos pos{nOwnFile, static_cast<uint32_t>(stream.Position())};
        std::shared_ptr<const CBlock> pblock;
        try {
            pblock = ReadBlock(stream, nSize);
        } catch (const std::ios_base::failure& error) {
            LogFormat("%s : Deserialize or I/O error - %s\n", "LoadExternalBlockFile", error.what());
            continue; // from one byte behind this record's beginning
        }
        // Behind the block the search need not start inside it. If the record held more than the
        // block just deserialized, the rest is searched too.
        nNextScan = stream.Position();

        const uint256 hash = pblock->GetHash();
        const CBlockIndex* pindex;
        {
            // Held for the look-ups in the index only, not while the block is processed.
            LOCK(cs_main);
            if (hash != Params().HashGenesisBlock() && !chain.mapBlockIndex.Find(pblock->hashPrevBlock)) {
                LogFormatCategory("reindex", "%s: Out of order block %s, parent %s not known\n",
                                  "LoadExternalBlockFile", hash.ToText(), pblock->hashPrevBlock.ToText());
                // Only an own file can be read again by position; from another file the block is
                // dropped.
                if (nOwnFile >= 0)
                    pendingChildBlocks.emplace(pblock->hashPrevBlock, pos);
                continue;
            }
            pindex = chain.mapBlockIndex.Find(hash);
            // Only its header is known, so the block is still wanted.
            if (pindex && !(pindex->nStatus & BLOCK_HAVE_DATA))
                pindex = nullptr;
        }
        if (pindex == nullptr) {
            LookAhead(*pblock, stream, nLookedAt);
            result = Process(pblock, nOwnFile >= 0 ? &pos : nullptr);
            nLoaded += result == Result::Accepted;
        } else if (pindex->nHeight > 0 && pindex->nHeight % 1000 == 0) {
            LogFormat("Block Import: already had block %s at height %d\n", hash.ToText(), pindex->nHeight);
        }
        // Also after a block that was refused or already there, since children may be waiting for
        // it. A refusal ends here: only a failure of the node stops the import.
        if (result != Result::NodeFailed)
            result = ProcessChildren(hash, nLoaded);
    }
    if (nLoaded > 0)
        LogFormat("Loaded %i blocks from external file in %dms\n", nLoaded, GetTimeMs() - nStart);
    return nLoaded > 0;
}

CBlockImport::Result CBlockImport::Process(const std::shared_ptr<const CBlock>& pblock, const CBlockFilePos* pPos)
{
    // New for each block, so that one refusal does not mark the next block.
    CValidationState state;
    if (chain.ProcessNewBlock(state, CChainState::NO_PEER, pblock, pPos))
        return Result::Accepted;
    return state.IsError() ? Result::NodeFailed : Result::Refused;
}

CBlockImport::Result CBlockImport::ProcessChildren(const uint256& hash, size_t& nLoaded)
{
    // A queue instead of recursion, so a long chain of waiting blocks does not deepen the stack.
    // If B waits for A and C for B, then A brings in B, B joins the queue, and its turn brings in
    // C.
    for (std::deque<uint256> parents{hash}; !parents.empty(); parents.pop_front()) {
        const uint256 hashParent = parents.front();
        for (auto it = pendingChildBlocks.find(hashParent); it != pendingChildBlocks.end();
             it = pendingChildBlocks.find(hashParent)) {
            const CBlockFilePos pos = it->second;
            // Erased before the block is tried, so an unreadable or refused one is not met again
            // and the loop ends. The position was copied first, as erasing makes `it` invalid.
            pendingChildBlocks.erase(it);
            const auto pblock = std::make_shared<CBlock>();
            if (!chain.blockFiles.ReadBlockFromDisk(*pblock, pos))
                continue;
            LogFormat("%s: Processing out of order child %s of %s\n", "LoadExternalBlockFile",
                      pblock->GetHash().ToText(), hashParent.ToText());
            switch (Process(pblock, &pos)) {
            case Result::Accepted:
                ++nLoaded;
                // Only an accepted block becomes a parent; what waits for a refused one stays in
                // the map.
                parents.push_back(pblock->GetHash());
                break;
            case Result::Refused:
                break;
            case Result::NodeFailed:
                return Result::NodeFailed;
            }
        }
    }
    return Result::Accepted;
}
