/*
 * Describes RIPEMD-160 to CBlockHasher: state, block layout and the function that folds whole
 * blocks into the state.
 */
#pragma once

#include "hashing/block_hasher.h"

struct Ripemd160
{
    using State = std::array<uint32_t, 5>;
    static constexpr size_t BLOCK_SIZE = 64;
    static constexpr size_t LENGTH_SIZE = 8;
    static constexpr std::endian ORDER = std::endian::little;
    // The same five words that SHA-1 starts from.
    static constexpr State INITIAL_STATE{0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476, 0xc3d2e1f0};

    static void Compress(State& state, const unsigned char* blocks, size_t nBlocks);
};

// 20 bytes.
using CRipemd160Hasher = CBlockHasher<Ripemd160>;
