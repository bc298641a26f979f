#pragma once

#include "hashing/block_hasher.h"

struct Sha1
{
    using State = std::array<uint32_t, 5>;
    static constexpr size_t BLOCK_SIZE = 64;
    static constexpr size_t LENGTH_SIZE = 8;
    static constexpr std::endian ORDER = std::endian::big;
    static constexpr State INITIAL_STATE{0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476, 0xc3d2e1f0};

    static void Compress(State& state, const unsigned char* blocks, size_t nBlocks);
};

// 20 bytes. Broken as a hash function; scripts may still ask for it.
using CSha1Hasher = CBlockHasher<Sha1>;
