/*
 * Runs 80 steps over each 64-byte block and adds the outcome to the state; function and constant
 * change every 20 steps.
 */
#include "hashing/sha1.h"

#include "hashing/unrolled.h"

#include <bit>

namespace {

template<size_t STEP>
uint32_t Mix(uint32_t b, uint32_t c, uint32_t d)
{
    switch (STEP / 20) {
    case 0:
        return (d ^ (b & (c ^ d))) + 0x5a827999;
    case 1:
        return (b ^ c ^ d) + 0x6ed9eba1;
    case 2:
        // The majority of the three bits.
        return ((b & c) | (d & (b | c))) + 0x8f1bbcdc;
    default:
        return (b ^ c ^ d) + 0xca62c1d6;
    }
}

} // namespace

void Sha1::Compress(State& state, const unsigned char* blocks, size_t nBlocks)
{
    for (; nBlocks > 0; --nBlocks, blocks += BLOCK_SIZE) {
        // A ring of the last 16 schedule words: step 16 combines words 13, 8, 2 and 0 and writes
        // over word 0, which no later step needs.
        uint32_t w[16];
        State s = state;
        Unrolled<80>([&](auto i) __attribute__((always_inline)) {
            if constexpr (i < 16)
                w[i] = ReadBigEndian<uint32_t>(blocks + 4 * i);
            else
                w[i % 16] = std::rotl(w[(i + 13) % 16] ^ w[(i + 8) % 16] ^ w[(i + 2) % 16] ^ w[i % 16], 1);
            // The five words stay where they are; their roles move on by one with every step.
            const uint32_t a = s[(80 - i) % 5];
            uint32_t& b = s[(81 - i) % 5];
            uint32_t& e = s[(84 - i) % 5];
            e += std::rotl(a, 5) + Mix<i>(b, s[(82 - i) % 5], s[(83 - i) % 5]) + w[i % 16];
            b = std::rotl(b, 30);
        });
        // 80 is a multiple of five, so the roles are back where they began and the words add up in
        // place.
        for (size_t i = 0; i < s.size(); ++i)
            state[i] += s[i];
    }
}
