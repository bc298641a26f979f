#pragma once

#include <bit>
#include <concepts>
#include <cstdint>
#include <cstring>

// Words as they stand in a message or a digest, at any address.

inline uint32_t ByteSwap(uint32_t n)
{
    return __builtin_bswap32(n);
}

inline uint64_t ByteSwap(uint64_t n)
{
    return __builtin_bswap64(n);
}

template<std::unsigned_integral Word, std::endian ORDER>
Word LoadWord(const unsigned char* p)
{
    Word n;
    std::memcpy(&n, p, sizeof n);
    return ORDER == std::endian::native ? n : ByteSwap(n);
}

template<std::endian ORDER, std::unsigned_integral Word>
void StoreWord(unsigned char* p, Word n)
{
    if (ORDER != std::endian::native)
        n = ByteSwap(n);
    std::memcpy(p, &n, sizeof n);
}
