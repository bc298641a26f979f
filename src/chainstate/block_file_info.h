#pragma once

#include "foundation/serialize.h"

#include <cstdint>
#include <string>

// Where a record lies in the numbered block files, or in the undo files beside them.
struct CBlockFilePos
{
    int32_t nFile = -1; // -1 is nowhere
    uint32_t nPos = 0;  // bytes from the file's start

    bool IsNull() const { return nFile == -1; }
    bool operator==(const CBlockFilePos&) const = default;
};

// Where a transaction lies: the place of its block, and its own place behind the block's header.
struct CTxFilePos : CBlockFilePos
{
    uint32_t nTxOffset = 0; // bytes from the header's end

    bool operator==(const CTxFilePos&) const = default;
    SERIALIZE_FIELDS(VarInt(nFile), VarInt(nPos), VarInt(nTxOffset))
};

// What is in a block file and the undo file of the same number.
struct CBlockFileInfo
{
    uint32_t nBlocks = 0;
    uint32_t nSize = 0;     // bytes used of the block file, where the next record goes
    uint32_t nUndoSize = 0; // bytes used of the undo file
    uint32_t nHeightFirst = 0;
    uint32_t nHeightLast = 0;
    uint64_t nTimeFirst = 0; // of the blocks, in seconds since 1970
    uint64_t nTimeLast = 0;

    // Counts one more block. The sizes are the caller's.
    void AddBlock(uint32_t nHeight, uint64_t nTime);

    std::string ToString() const;

    bool operator==(const CBlockFileInfo&) const = default;
    SERIALIZE_FIELDS(VarInt(nBlocks), VarInt(nSize), VarInt(nUndoSize), VarInt(nHeightFirst), VarInt(nHeightLast),
                     VarInt(nTimeFirst), VarInt(nTimeLast))
};
