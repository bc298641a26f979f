#pragma once

#include "hashing/family_names.h"

#include <array>
#include <cstddef>
#include <cstdint>

// Skein 1.3 with 512 bits of state: plain hashing, without key or tree.
//
// A context belongs to the caller. Init it, Update it any number of times, then Close it: that writes the
// digest and leaves the context ready for the next message. CloseBits first adds the top `bitCount` (0 to 7)
// bits of `lastByte` to the message.

struct Skein512UbiContext
{
    unsigned char buffer[64];
    size_t bufferFill; // up to 64: the last block of a message is hashed differently, so it waits
    std::array<uint64_t, 8> chainValue;
    uint64_t hashedBytes; // of the message, in the blocks hashed so far
};

template<unsigned BITS>
struct Skein
{
    using Context = Skein512UbiContext;

    static void Init(Context& ctx);
    static void Update(Context& ctx, const unsigned char* data, size_t length);
    static void Close(Context& ctx, unsigned char* destination) { CloseBits(ctx, 0, 0, destination); }
    static void CloseBits(Context& ctx, unsigned char lastByte, unsigned bitCount, unsigned char* destination);
};

HASH_FAMILY_NAMES(Skein)

// Skein-512-512 of exactly 64 bytes, in one step. `in` and `out` may be the same buffer.
void Skein512Hash64(const unsigned char* in, unsigned char* out);
