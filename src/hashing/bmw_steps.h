#pragma once

#include "hashing/unrolled.h"

#include <bit>
#include <cstddef>
#include <cstdint>

// BMW compresses a block in three steps. Message and chaining value become 16 words; these grow to 32, of which
// each depends on the 16 before it; and all together are folded into the next chaining value. The forms of the
// function differ in how they come to the first 18 words.

namespace bmw_steps {

template<typename Word>
struct Parameters;

template<>
struct Parameters<uint32_t>
{
    static constexpr int MIXES[4][4] = {{1, 3, 4, 19}, {1, 2, 8, 23}, {2, 1, 12, 25}, {2, 2, 15, 29}};
    static constexpr int ROTATIONS[7] = {3, 7, 13, 16, 19, 23, 27};
    static constexpr uint32_t EXPANSION = 0x05555555;
    static constexpr uint32_t FINAL = 0xaaaaaaa0;
};

template<>
struct Parameters<uint64_t>
{
    static constexpr int MIXES[4][4] = {{1, 3, 4, 37}, {1, 2, 13, 43}, {2, 1, 19, 53}, {2, 2, 28, 59}};
    static constexpr int ROTATIONS[7] = {5, 11, 27, 32, 37, 43, 53};
    static constexpr uint64_t EXPANSION = 0x0555555555555555;
    static constexpr uint64_t FINAL = 0xaaaaaaaaaaaaaaa0;
};

// Word i of the first 16 starts as the sum of the words i + 5, i + 7 and so on, in a circle, with these signs.
inline constexpr size_t kDistances[5] = {5, 7, 10, 13, 14};
inline constexpr char kSigns[16][6] = {"+-+++", "+-++-", "++-++", "+-++-", "+--++", "+-+-+", "-+--+", "--+--",
                                       "+-+--", "++-+-", "+---+", "---++", "++--+", "+++++", "+-+--", "---++"};

template<size_t MIX, typename Word>
[[gnu::always_inline]] inline Word Mix(Word x)
{
    constexpr auto& by = Parameters<Word>::MIXES[MIX];
    return (x >> by[0]) ^ (x << by[1]) ^ std::rotl(x, by[2]) ^ std::rotl(x, by[3]);
}

// From 18 words to 32. `terms` is what message and chaining value add to the words 16 to 31.
template<typename Word>
[[gnu::always_inline]] inline void Grow(Word (&q)[32], const Word (&terms)[16])
{
    // Every second word goes in as it is: their sum moves on with each step.
    Word sums[2] = {q[0] + q[2] + q[4] + q[6] + q[8] + q[10] + q[12], q[1] + q[3] + q[5] + q[7] + q[9] + q[11] + q[13]};
    Unrolled<14>([&](auto i) __attribute__((always_inline)) {
        Word* const last = q + 2 + i;
        Word& sum = sums[i % 2];
        sum += last[12] - last[-2];
        Word word = terms[2 + i] + sum;
        Unrolled<7>([&](auto j) __attribute__((always_inline)) {
            word += std::rotl(last[2 * j + 1], Parameters<Word>::ROTATIONS[j]);
        });
        last[16] = word + (last[14] ^ last[14] >> 1) + (last[15] ^ last[15] >> 2);
    });
}

// `out` may be `m`.
template<typename Word>
[[gnu::always_inline]] inline void Fold(const Word (&m)[16], const Word (&q)[32], Word (&out)[16])
{
    const Word low = q[16] ^ q[17] ^ q[18] ^ q[19] ^ q[20] ^ q[21] ^ q[22] ^ q[23];
    const Word high = low ^ q[24] ^ q[25] ^ q[26] ^ q[27] ^ q[28] ^ q[29] ^ q[30] ^ q[31];
    const Word first[8] = {
        (high << 5 ^ q[16] >> 5 ^ m[0]) + (low ^ q[24] ^ q[0]), (high >> 7 ^ q[17] << 8 ^ m[1]) + (low ^ q[25] ^ q[1]),
        (high >> 5 ^ q[18] << 5 ^ m[2]) + (low ^ q[26] ^ q[2]), (high >> 1 ^ q[19] << 5 ^ m[3]) + (low ^ q[27] ^ q[3]),
        (high >> 3 ^ q[20] ^ m[4]) + (low ^ q[28] ^ q[4]),      (high << 6 ^ q[21] >> 6 ^ m[5]) + (low ^ q[29] ^ q[5]),
        (high >> 4 ^ q[22] << 6 ^ m[6]) + (low ^ q[30] ^ q[6]), (high >> 11 ^ q[23] << 2 ^ m[7]) + (low ^ q[31] ^ q[7]),
    };
    const Word second[8] = {low << 8, low >> 6, low << 6, low << 4, low >> 3, low >> 4, low >> 7, low >> 2};
    Unrolled<8>([&](auto i) __attribute__((always_inline)) {
        out[8 + i] = std::rotl(first[(4 + i) % 8], 9 + i) + (high ^ q[24 + i] ^ m[8 + i]) +
                     (second[i] ^ q[16 + (7 + i) % 8] ^ q[8 + i]);
    });
    Unrolled<8>([&](auto i) __attribute__((always_inline)) { out[i] = first[i]; });
}

} // namespace bmw_steps
