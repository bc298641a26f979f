#pragma once

#include <bit>
#include <concepts>
#include <cstdint>
#include <cstring>

// Words as they stand in a message or a digest, at any address.

template<std::unsigned_integral Word>
constexpr Word SwapBytes(Word word)
{
    static_assert(sizeof(Word) == 4 || sizeof(Word) == 8);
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
