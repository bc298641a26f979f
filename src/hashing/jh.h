#pragma once

#include "hashing/family_names.h"

#include <cstddef>
#include <cstdint>

// JH as it left the SHA-3 competition, with 42 rounds.
//
// A context belongs to the caller. Init it, Update it any number of times, then Close it: that writes the
// digest and leaves the context ready for the next message. CloseBits first adds the top `bitCount` (0 to 7)
// bits of `lastByte` to the message.

struct JhContext
{
    unsigned char buffer[64];
    size_t bufferFill;
    unsigned char chainValue[128];
    uint64_t blockCount;
};

template<unsigned BITS>
struct Jh
{
    using Context = JhContext;

    static void Init(Context& ctx);
    static void Update(Context& ctx, const unsigned char* data, size_t length);
    static void Close(Context& ctx, unsigned char* destination) { CloseBits(ctx, 0, 0, destination); }
    static void CloseBits(Context& ctx, unsigned char lastByte, unsigned bitCount, unsigned char* destination);
};

HASH_FAMILY_NAMES(Jh)

// JH-512 of exactly 64 bytes, in one step. `in` and `out` may be the same buffer.
void Jh512Hash64(const unsigned char* in, unsigned char* out);
