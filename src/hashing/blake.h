#pragma once

#include "hashing/family_names.h"

#include <cstddef>
#include <cstdint>
#include <type_traits>

// BLAKE as it left the SHA-3 competition: 14 rounds on 32-bit words, 16 rounds on 64-bit words, no salt.
//
// A context belongs to the caller. Init it, Update it any number of times, then Close it: that writes the
// digest and leaves the context ready for the next message. CloseBits first adds the top `bitCount` (0 to 7)
// bits of `lastByte` to the message.

template<typename Word>
struct BlakeContext
{
    unsigned char buffer[16 * sizeof(Word)];
    size_t bufferFill;
    Word chainValue[8];
    uint64_t hashedBits; // of the message, in the blocks compressed so far
};
using BlakeSmallContext = BlakeContext<uint32_t>;
using BlakeBigContext = BlakeContext<uint64_t>;

template<unsigned BITS>
struct Blake
{
    using Context = std::conditional_t<(BITS > 256), BlakeBigContext, BlakeSmallContext>;

    static void Init(Context& ctx);
    static void Update(Context& ctx, const unsigned char* data, size_t length);
    static void Close(Context& ctx, unsigned char* destination) { CloseBits(ctx, 0, 0, destination); }
    static void CloseBits(Context& ctx, unsigned char lastByte, unsigned bitCount, unsigned char* destination);
};

HASH_FAMILY_NAMES(Blake)

// BLAKE-512 of exactly 64 or 80 bytes, in one step. `in` and `out` may be the same buffer.
void Blake512Hash64(const unsigned char* in, unsigned char* out);
void Blake512Hash80(const unsigned char* in, unsigned char* out);
