#pragma once

#include <algorithm>
#include <bit>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <cstring>

// What the block-wise hash functions have in common: words as bytes, and a message as blocks.

template<std::unsigned_integral Word>
constexpr Word SwapBytes(Word word)
{
    if constexpr (sizeof(Word) == 8)
        return __builtin_bswap64(word);
    else
        return __builtin_bswap32(word);
}

template<std::unsigned_integral Word>
Word ReadLittleEndian(const unsigned char* bytes)
{
    static_assert(std::endian::native == std::endian::little);
    Word word;
    std::memcpy(&word, bytes, sizeof(word));
    return word;
}

template<std::unsigned_integral Word>
Word ReadBigEndian(const unsigned char* bytes)
{
    return SwapBytes(ReadLittleEndian<Word>(bytes));
}

template<std::unsigned_integral Word>
void WriteLittleEndian(unsigned char* bytes, Word word)
{
    std::memcpy(bytes, &word, sizeof(word));
}

template<std::unsigned_integral Word>
void WriteBigEndian(unsigned char* bytes, Word word)
{
    WriteLittleEndian(bytes, SwapBytes(word));
}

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
