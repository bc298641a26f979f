/*
 * Describes SHA-512 to CBlockHasher, with 64-bit words and blocks twice the size of SHA-256's.
 */
#pragma once

#include "hashing/block_hasher.h"

struct Sha512
{
    using State = std::array<uint64_t, 8>;
    static constexpr size_t BLOCK_SIZE = 128;
    static constexpr size_t LENGTH_SIZE = 16;
    static constexpr std::endian ORDER = std::endian::big;
    // The upper half of each word is the word that SHA-256 starts from: 0x6a09e667f3bcc908 begins
    // with 0x6a09e667.
    static constexpr State INITIAL_STATE{0x6a09e667f3bcc908, 0xbb67ae8584caa73b, 0x3c6ef372fe94f82b,
                                         0xa54ff53a5f1d36f1, 0x510e527fade682d1, 0x9b05688c2b3e6c1f,
                                         0x1f83d9abfb41bd6b, 0x5be0cd19137e2179};

    static void Compress(State& state, const unsigned char* blocks, size_t nBlocks);
};

// 64 bytes.
using CSha512Hasher = CBlockHasher<Sha512>;
