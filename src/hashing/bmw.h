#pragma once

#include "hashing/family_names.h"

#include <cstddef>
#include <cstdint>
#include <type_traits>

// Blue Midnight Wish in its second-round form, whose last step hashes the chaining value once more.
//
// A context belongs to the caller. Init it, Update it any number of times, then Close it: that writes the
// digest and leaves the context ready for the next message. CloseBits first adds the top `bitCount` (0 to 7)
// bits of `lastByte` to the message.

template<typename Word>
struct BmwContext
{
    unsigned char buffer[16 * sizeof(Word)];
    size_t bufferFill;
    Word chainValue[16];
    uint64_t hashedBits; // of the message, in the blocks compressed so far
};
using BmwSmallContext = BmwContext<uint32_t>;
using BmwBigContext = BmwContext<uint64_t>;

template<unsigned BITS>
struct Bmw
{
    using Context = std::conditional_t<(BITS > 256), BmwBigContext, BmwSmallContext>;

    static void Init(Context& ctx);
    static void Update(Context& ctx, const unsigned char* data, size_t length);
    static void Close(Context& ctx, unsigned char* destination) { CloseBits(ctx, 0, 0, destination); }
    static void CloseBits(Context& ctx, unsigned char lastByte, unsigned bitCount, unsigned char* destination);
};

HASH_FAMILY_NAMES(Bmw)

// BMW-512 of exactly 64 bytes, in one step. `in` and `out` may be the same buffer.
void Bmw512Hash64(const unsigned char* in, unsigned char* out);
