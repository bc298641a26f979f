#pragma once

#include "hashing/byte_order.h"

#include <algorithm>
#include <cstddef>
#include <cstring>

// Cuts a message into blocks and gives each to `compress` as soon as it is whole: straight from `data` where
// it can, through `buffer` where a block is spread over several calls. `nFill`, always below `nBlockSize`,
// counts the bytes that wait in `buffer`.
template<typename Compress>
void FeedBlocks(unsigned char* buffer, size_t& nFill, size_t nBlockSize, const unsigned char* data, size_t length,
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
        compress(buffer);
    }
    for (; length >= nBlockSize; data += nBlockSize, length -= nBlockSize)
        compress(data);
    std::memcpy(buffer, data, length);
    nFill = length;
}

// The first byte of the padding: up to seven last bits of the message, from the top of `lastByte`, then a 1.
constexpr unsigned char FirstPaddingByte(unsigned char lastByte, unsigned bitCount)
{
    const unsigned end = 0x80U >> bitCount;
    return static_cast<unsigned char>((lastByte & -end) | end);
}
