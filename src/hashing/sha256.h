/*
 * Describes SHA-256 to CBlockHasher: state, block layout and the function that takes whole blocks.
 */
#pragma once

#include "hashing/block_hasher.h"

struct Sha256
{
    using State = std::array<uint32_t, 8>;
    static constexpr size_t BLOCK_SIZE = 64;
    // A message of 55 bytes still fits one block with its padding; 56 need two.
    static constexpr size_t LENGTH_SIZE = 8;
    static constexpr std::endian ORDER = std::endian::big;
    static constexpr State INITIAL_STATE{0x6a09e667, 0xbb67ae85, 0x3c6ef372, 0xa54ff53a,
                                         0x510e527f, 0x9b05688c, 0x1f83d9ab, 0x5be0cd19};

    static void Compress(State& state, const unsigned char* blocks, size_t nBlocks);
};

// 32 bytes.
using CSha256Hasher = CBlockHasher<Sha256>;
