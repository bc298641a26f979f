#pragma once

#include "hashing/family_names.h"

#include <cstddef>
#include <cstdint>

// Keccak as it won the SHA-3 competition. The later standard pads differently: its digests are others.
//
// A context belongs to the caller and to one output length. Init it, Update it any number of times, then
// Close it: that writes the digest and leaves the context ready for the next message. CloseBits first adds
// the top `bitCount` (0 to 7) bits of `lastByte` to the message.

struct KeccakSpongeContext
{
    unsigned char buffer[144]; // the largest block of the family
    size_t bufferFill;
    uint64_t state[25];
};

template<unsigned BITS>
struct Keccak
{
    using Context = KeccakSpongeContext;
    static constexpr size_t BLOCK_SIZE = 200 - 2 * BITS / 8;

    static void Init(Context& ctx);
    static void Update(Context& ctx, const unsigned char* data, size_t length);
    static void Close(Context& ctx, unsigned char* destination) { CloseBits(ctx, 0, 0, destination); }
    static void CloseBits(Context& ctx, unsigned char lastByte, unsigned bitCount, unsigned char* destination);
};

HASH_FAMILY_NAMES(Keccak)

// Keccak-512 of exactly 64 bytes, in one step. `in` and `out` may be the same buffer.
void Keccak512Hash64(const unsigned char* in, unsigned char* out);
