/*
 * Compresses a BMW block of 64-bit words with AVX-512, sixteen words at a time in two registers.
 * The first 16 words and the terms for the later ones are computed side by side, and words 16 and
 * 17 are each a sum across such a set. From there Grow and Fold go on with single words, since
 * each new word needs the one just before it. The tables of shifts and signs are built at compile
 * time from those in bmw_steps. HasAvx512 must have returned true before CompressWithAvx512 is
 * called.
 */
#ifdef __x86_64__

#include "hashing/bmw_forms.h"
#include "hashing/bmw_steps.h"

// g++ 12 reports the undefined registers that its own header makes on purpose.
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wuninitialized"
#pragma GCC diagnostic ignored "-Wmaybe-uninitialized"
#include <immintrin.h>
#pragma GCC diagnostic pop

// The attribute allows these instructions in single functions, whatever the rest of the program is
// built for. A caller needs the same targets, or the inlining fails.
#define WITH_AVX512 __attribute__((target("avx512f,bmi2"), always_inline)) inline

namespace {

using namespace bmw_steps;

struct Words
{
    __m512i low, high;
};

// How far each word is shifted right, shifted left, and rotated twice, when 16 words are mixed at once.
struct alignas(64) Amounts
{
    uint64_t by[4][16];
};

constexpr Amounts AmountsOf(size_t (*mixOf)(size_t))
{
    Amounts amounts{};
    // Kind 4 gets the amounts 1, 0, 0, 0. Mix then yields x >> 1 ^ x ^ x ^ x, and as two of the
    // three x cancel out, x ^ x >> 1 remains.
    for (size_t i = 0; i < 16; ++i)
        for (size_t j = 0; j < 4; ++j)
            amounts.by[j][i] = mixOf(i) < 4 ? Parameters<uint64_t>::MIXES[mixOf(i)][j] : j == 0; // only x ^ x >> 1
    return amounts;
}
constexpr Amounts kFirstMixes = AmountsOf([](size_t i) { return i % 5; });
constexpr Amounts kMixesForWord16 = AmountsOf([](size_t i) { return (i + 1) % 4; });
// Word 17 sums the words 1 to 16, so each word's kind of mix is one place further along than for
// word 16.
constexpr Amounts kMixesForWord17 = AmountsOf([](size_t i) { return i % 4; });

struct Constants
{
    // An exclusive or with all ones gives ~x, which is one less than -x. Word 0 has the signs
    // "+-+++", so its flipCounts entry is 1 and makes up for that.
    uint64_t flips[5][16], flipCounts[16]; // to subtract: -x is ~x + 1
    uint64_t rotations[16], expansion[16];
};
alignas(64) constexpr Constants kConstants = [] {
    Constants constants{};
    for (size_t i = 0; i < 16; ++i) {
        for (size_t j = 0; j < 5; ++j) {
            constants.flips[j][i] = kSigns[i][j] == '+' ? 0 : ~uint64_t{0};
            constants.flipCounts[i] += kSigns[i][j] == '-';
        }
        constants.rotations[i] = i + 1;
        constants.expansion[i] = (16 + i) * Parameters<uint64_t>::EXPANSION;
    }
    return constants;
}();

WITH_AVX512 Words Load(const uint64_t (&words)[16])
{
    return {_mm512_loadu_si512(words), _mm512_loadu_si512(words + 8)};
}

WITH_AVX512 void Store(uint64_t* words, Words x)
{
    _mm512_store_si512(words, x.low);
    _mm512_store_si512(words + 8, x.high);
}

WITH_AVX512 Words operator+(Words a, Words b)
{
    return {_mm512_add_epi64(a.low, b.low), _mm512_add_epi64(a.high, b.high)};
}

WITH_AVX512 Words operator-(Words a, Words b)
{
    return {_mm512_sub_epi64(a.low, b.low), _mm512_sub_epi64(a.high, b.high)};
}

WITH_AVX512 Words operator^(Words a, Words b)
{
    return {_mm512_xor_si512(a.low, b.low), _mm512_xor_si512(a.high, b.high)};
}

// Word i of the result is word i + DISTANCE of `x`, in a circle.
template<size_t DISTANCE>
WITH_AVX512 Words From(Words x)
{
    // Each half is cut from the two registers laid end to end: distance 3 gives words 3 to 10 and
    // then 11 to 15, 0, 1, 2. From 8 on the halves change places first, so 10 becomes a swap and
    // 2.
    if constexpr (DISTANCE < 8)
        return {_mm512_alignr_epi64(x.high, x.low, DISTANCE), _mm512_alignr_epi64(x.low, x.high, DISTANCE)};
    else
        return From<DISTANCE - 8>(Words{x.high, x.low});
}

template<size_t I>
WITH_AVX512 Words Term(Words x)
{
    return From<kDistances[I]>(x) ^ Load(kConstants.flips[I]);
}

WITH_AVX512 __m512i Mix(__m512i x, const Amounts& amounts, size_t nHalf)
{
    // Each row of 16 amounts fills two registers, so the rows start at 0, 2, 4 and 6, and nHalf
    // picks the half. Reading through this pointer relies on the alignment of Amounts.
    const auto* by = reinterpret_cast<const __m512i*>(&amounts) + nHalf;
    // 0x96 is the truth table of a three-way exclusive or.
    return _mm512_ternarylogic_epi64(_mm512_srlv_epi64(x, by[0]), _mm512_sllv_epi64(x, by[2]),
                                     _mm512_rolv_epi64(x, by[4]), 0x96) ^
           _mm512_rolv_epi64(x, by[6]);
}

WITH_AVX512 Words Mix(Words x, const Amounts& amounts)
{
    return {Mix(x.low, amounts, 0), Mix(x.high, amounts, 1)};
}

WITH_AVX512 uint64_t Sum(Words x)
{
    const __m512i eight = _mm512_add_epi64(x.low, x.high);
    const __m256i four = _mm256_add_epi64(_mm512_castsi512_si256(eight), _mm512_extracti64x4_epi64(eight, 1));
    const __m128i two = _mm_add_epi64(_mm256_castsi256_si128(four), _mm256_extracti128_si256(four, 1));
    return static_cast<uint64_t>(_mm_cvtsi128_si64(two)) + static_cast<uint64_t>(_mm_extract_epi64(two, 1));
}

} // namespace

bool bmw_forms::HasAvx512()
{
    return __builtin_cpu_supports("avx512f") && __builtin_cpu_supports("bmi2");
}

__attribute__((target("avx512f,bmi2"))) void bmw_forms::CompressWithAvx512(const uint64_t (&m)[16],
                                                                           const uint64_t (&h)[16], uint64_t (&out)[16])
{
    const Words block = Load(m), chain = Load(h), x = block ^ chain;
    const Words sums =
        (Term<0>(x) + Term<1>(x)) + (Term<2>(x) + Term<3>(x)) + (Term<4>(x) + Load(kConstants.flipCounts));
    const Words first = Mix(sums, kFirstMixes) + From<1>(chain);

    const Words rotations = Load(kConstants.rotations);
    // Turning before the words are moved keeps each amount with its word: place 0 of
    // From<3>(turned) is m[3] turned by 4.
    const Words turned = {_mm512_rolv_epi64(block.low, rotations.low), _mm512_rolv_epi64(block.high, rotations.high)};
    // Store uses aligned writes, which fault at an address that is not a multiple of 64.
    alignas(64) uint64_t q[32], terms[16];
    Store(q, first);
    Store(terms, (turned + From<3>(turned) - From<10>(turned) + Load(kConstants.expansion)) ^ From<7>(chain));

    q[16] = terms[0] + Sum(Mix(first, kMixesForWord16));
    // Word 16 takes the place of word 0.
    Words last = Mix(first, kMixesForWord17);
    // The mask 0xfe clears only place 0, so the sum covers words 1 to 15; word 16 is mixed and
    // added singly, as it has just been made.
    last.low = _mm512_maskz_mov_epi64(0xfe, last.low);
    q[17] = terms[1] + Sum(last) + bmw_steps::Mix<0>(q[16]);

    Grow(q, terms);
    Fold(m, q, out);
}

#endif
