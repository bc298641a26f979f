#pragma once

#include "foundation/byte_order.h"

#include <algorithm>
#include <cstddef>
#include <cstring>

// Cuts a message into blocks and gives them to `compress(blocks, nBlocks)` as soon as they are whole: straight from
// `data` where it can, through `buffer` where a block is spread over several calls. `nFill`, always below
// `nBlockSize`, counts the bytes that wait in `buffer`.
template<typename Compress>
void FeedRunsOfBlocks(unsigned char* buffer, size_t& nFill, size_t nBlockSize, const unsigned char* data, size_t length,
                      Compress compress)
{
    if (length == 0)
        return;
    if (nFill > 0) {
        const size_t nTaken = std::min(length, nBlockSize - nFill);
        std::memcpy(buffer + nFill, data, nTaken);
        nFill += nTaken;
        data += nTaken;
        length -= nTaken;
        if (nFill < nBlockSize)
            return;
        compress(buffer, 1);
    }
    if (const size_t nBlocks = length / nBlockSize; nBlocks > 0)
        compress(data, nBlocks);
    nFill = length % nBlockSize;
    std::memcpy(buffer, data + length - nFill, nFill);
}

// The same, one block at a time.
template<typename Compress>
void FeedBlocks(unsigned char* buffer, size_t& nFill, size_t nBlockSize, const unsigned char* data, size_t length,
                Compress compress)
{
    FeedRunsOfBlocks(buffer, nFill, nBlockSize, data, length, [&](const unsigned char* blocks, size_t nBlocks) {
        for (; nBlocks > 0; --nBlocks, blocks += nBlockSize)
            compress(blocks);
    });
}

// The first byte of the padding: up to seven last bits of the message, from the top of `lastByte`, then a 1.
constexpr unsigned char FirstPaddingByte(unsigned char lastByte, unsigned bitCount)
{
    const unsigned end = 0x80U >> bitCount;
    return static_cast<unsigned char>((lastByte & -end) | end);
}
