/*
 * Works through 64-byte blocks with two lines of 80 steps, which start from the same state and
 * differ in word order, rotations, constants and the order of the functions. The tables and the
 * step number are template arguments, so a step's indices and rotation are fixed at compile time.
 * Only at the end of a block do the lines meet, when both are added into the state.
 */
#include "hashing/ripemd160.h"

#include "hashing/unrolled.h"

#include <bit>

namespace {

// One of the two lines of 80 steps that run side by side: the word of the block and the rotation of each
// step, and the constant of each round of 16.
struct Line
{
    unsigned char word[80];
    unsigned char rotation[80];
    uint32_t constant[5];
};

// Step 16 of the left line, the first of its second round, takes word 7, rotates by 7 and adds
// 0x5a827999.
constexpr Line kLeft = {
    {0,  1, 2,  3,  4, 5,  6,  7,  8, 9, 10, 11, 12, 13, 14, 15, 7, 4,  13, 1, 10, 6, 15, 3,  12, 0, 9,
     5,  2, 14, 11, 8, 3,  10, 14, 4, 9, 15, 8,  1,  2,  7,  0,  6, 13, 11, 5, 12, 1, 9,  11, 10, 0, 8,
     12, 4, 13, 3,  7, 15, 14, 5,  6, 2, 4,  0,  5,  9,  7,  12, 2, 10, 14, 1, 3,  8, 11, 6,  15, 13},
    {11, 14, 15, 12, 5,  8,  7,  9, 11, 13, 14, 15, 6,  7,  9, 8,  7,  6,  8,  13, 11, 9,  7,  15, 7,  12, 15,
     9,  11, 7,  13, 12, 11, 13, 6, 7,  14, 9,  13, 15, 14, 8, 13, 6,  5,  12, 7,  5,  11, 12, 14, 15, 14, 15,
     9,  8,  9,  14, 5,  6,  8,  6, 5,  12, 9,  15, 5,  11, 6, 8,  13, 12, 5,  12, 13, 14, 11, 8,  5,  6},
    {0, 0x5a827999, 0x6ed9eba1, 0x8f1bbcdc, 0xa953fd4e},
};

constexpr Line kRight = {
    {5,  14, 7, 0,  9, 2,  11, 4, 13, 6,  15, 8,  1,  10, 3, 12, 6, 11, 3, 7, 0,  13, 5, 10, 14, 15, 8,
     12, 4,  9, 1,  2, 15, 5,  1, 3,  7,  14, 6,  9,  11, 8, 12, 2, 10, 0, 4, 13, 8,  6, 4,  1,  3,  11,
     15, 0,  5, 12, 2, 13, 9,  7, 10, 14, 12, 15, 10, 4,  1, 5,  8, 7,  6, 2, 13, 14, 0, 3,  9,  11},
    {8, 9,  9,  11, 13, 15, 15, 5,  7,  7, 8, 11, 14, 14, 12, 6, 9,  13, 15, 7,  12, 8,  9,  11, 7,  7,  12,
     7, 6,  15, 13, 11, 9,  7,  15, 11, 8, 6, 6,  14, 12, 13, 5, 14, 13, 13, 7,  5,  15, 5,  8,  11, 14, 14,
     6, 14, 6,  9,  12, 9,  12, 5,  15, 8, 8, 5,  12, 9,  12, 5, 14, 6,  8,  13, 6,  5,  15, 13, 11, 11},
    {0x50a28be6, 0x5c4dd124, 0x6d703ef3, 0x7a6d76e9, 0},
};

template<size_t FUNCTION>
uint32_t Mix(uint32_t b, uint32_t c, uint32_t d)
{
    switch (FUNCTION) {
    case 0:
        return b ^ c ^ d;
    // Picks bit by bit: c where b is set, d elsewhere. In case 3, d picks between b and c.
    case 1:
        return d ^ (b & (c ^ d));
    case 2:
        return (b | ~c) ^ d;
    case 3:
        return c ^ (d & (b ^ c));
    default:
        return b ^ (c | ~d);
    }
}

template<const Line& LINE, size_t STEP, size_t FUNCTION>
[[gnu::always_inline]] inline void RunStep(Ripemd160::State& s, const uint32_t (&w)[16])
{
    // The five words stay where they are; their roles move on by one with every step.
    uint32_t& a = s[(80 - STEP) % 5];
    // In step 0 the roles a to e are s[0] to s[4]; in step 1, a is s[4] and b is s[0], the word
    // just written. Counting down from 80 keeps the unsigned index from wrapping.
    const uint32_t b = s[(81 - STEP) % 5];
    uint32_t& c = s[(82 - STEP) % 5];
    const uint32_t d = s[(83 - STEP) % 5];
    const uint32_t e = s[(84 - STEP) % 5];
    a = std::rotl(a + Mix<FUNCTION>(b, c, d) + w[LINE.word[STEP]] + LINE.constant[STEP / 16], LINE.rotation[STEP]) + e;
    c = std::rotl(c, 10);
}

} // namespace

void Ripemd160::Compress(State& state, const unsigned char* blocks, size_t nBlocks)
{
    for (; nBlocks > 0; --nBlocks, blocks += BLOCK_SIZE) {
        uint32_t w[16];
        for (size_t i = 0; i < 16; ++i)
            w[i] = ReadLittleEndian<uint32_t>(blocks + 4 * i);
        State left = state;
        State right = state;
        Unrolled<80>([&](auto i) __attribute__((always_inline)) {
            RunStep<kLeft, i, i / 16>(left, w);
            RunStep<kRight, i, 4 - i / 16>(right, w); // the same functions, from the last to the first
        });
        // The sums are crossed: word 0 gets the old word 1, the left c and the right d. The whole
        // new state is built before it is assigned, so the old words are still there to be read.
        state = {state[1] + left[2] + right[3], state[2] + left[3] + right[4], state[3] + left[4] + right[0],
                 state[4] + left[0] + right[1], state[0] + left[1] + right[2]};
    }
}
