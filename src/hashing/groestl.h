#pragma once

#include "hashing/family_names.h"

#include <cstddef>
#include <cstdint>
#include <type_traits>

// Groestl as it left the SHA-3 competition: 10 rounds on 64-byte blocks, 14 rounds on 128-byte blocks.
//
// A context belongs to the caller. Init it, Update it any number of times, then Close it: that writes the
// digest and leaves the context ready for the next message. CloseBits first adds the top `bitCount` (0 to 7)
// bits of `lastByte` to the message.

template<size_t COLUMNS>
struct GroestlContext
{
    unsigned char buffer[8 * COLUMNS];
    size_t bufferFill;
    uint64_t chainValue[COLUMNS]; // the columns of the state, row 0 in the lowest byte
    uint64_t blockCount;
};
using GroestlSmallContext = GroestlContext<8>;
using GroestlBigContext = GroestlContext<16>;

template<unsigned BITS>
struct Groestl
{
    using Context = std::conditional_t<(BITS > 256), GroestlBigContext, GroestlSmallContext>;

    static void Init(Context& ctx);
    static void Update(Context& ctx, const unsigned char* data, size_t length);
    static void Close(Context& ctx, unsigned char* destination) { CloseBits(ctx, 0, 0, destination); }
    static void CloseBits(Context& ctx, unsigned char lastByte, unsigned bitCount, unsigned char* destination);
};

HASH_FAMILY_NAMES(Groestl)

// Groestl-512 of exactly 64 bytes, in one step. `in` and `out` may be the same buffer.
void Groestl512Hash64(const unsigned char* in, unsigned char* out);
