#ifdef __x86_64__

#include "hashing/jh_forms.h"

#include <cstring>

// g++ 12 reports the undefined registers that its own header makes on purpose.
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wuninitialized"
#pragma GCC diagnostic ignored "-Wmaybe-uninitialized"
#include <immintrin.h>
#pragma GCC diagnostic pop

#define WITH_AVX512 __attribute__((target("avx512f,avx512bw,avx512vbmi")))

namespace {

using namespace jh_forms;

// 64 items, one in the low half of each byte. Above it, one bit tells which S-box comes next.
using Items = __m512i;
constexpr unsigned char kSecondSBox = 16;

// Even items, then odd ones.
struct State
{
    Items items[4];
};

struct Tables
{
    // S-box and linear layer in one: what an even and an odd item keep of themselves, and what each gives the other.
    alignas(64) unsigned char keptByEven[64], keptByOdd[64], given[64];
    // The choice of S-boxes for each round, and zeros after the last.
    alignas(64) unsigned char choices[kRounds + 1][4][64];
};

constexpr Tables kTables = [] {
    Tables tables{};
    for (size_t i = 0; i < 64; ++i) {
        const unsigned char image = kSBoxes[i / kSecondSBox % 2][i % 16];
        tables.keptByEven[i] = image ^ Double(Double(image));
        tables.keptByOdd[i] = image;
        tables.given[i] = Double(image);
    }
    for (size_t nRound = 0; nRound < kRounds; ++nRound) {
        for (size_t i = 0; i < 256; ++i) {
            // The choice joins an odd item before the swap that ends the last round.
            const size_t nPlace = i < 128 || nRound == 0 ? i : i ^ SwapDistance(nRound - 1);
            const bool fSecond = kRoundConstants[nRound][nPlace / 64] >> nPlace % 64 & 1;
            tables.choices[nRound][i / 64][i % 64] = fSecond ? kSecondSBox : 0;
        }
    }
    return tables;
}();

WITH_AVX512 inline State operator^(const State& a, const State& b)
{
    return {a.items[0] ^ b.items[0], a.items[1] ^ b.items[1], a.items[2] ^ b.items[2], a.items[3] ^ b.items[3]};
}

WITH_AVX512 inline Items Load(const void* p)
{
    return _mm512_load_si512(p);
}

// Swaps neighbouring groups of DISTANCE items.
template<size_t DISTANCE>
WITH_AVX512 inline Items SwapGroups(Items x)
{
    if constexpr (DISTANCE == 1)
        return _mm512_shuffle_epi8(x, _mm512_set4_epi32(0x0e0f0c0d, 0x0a0b0809, 0x06070405, 0x02030001));
    else if constexpr (DISTANCE == 2)
        return _mm512_shuffle_epi8(x, _mm512_set4_epi32(0x0d0c0f0e, 0x09080b0a, 0x05040706, 0x01000302));
    else if constexpr (DISTANCE == 4)
        return _mm512_shuffle_epi32(x, _MM_PERM_CDAB);
    else if constexpr (DISTANCE == 8)
        return _mm512_shuffle_epi32(x, _MM_PERM_BADC);
    else if constexpr (DISTANCE == 16)
        return _mm512_permutex_epi64(x, 0x4e);
    else
        return _mm512_shuffle_i64x2(x, x, 0x4e);
}

template<size_t DISTANCE>
WITH_AVX512 inline void Round(State& s, const unsigned char (&nextChoices)[4][64])
{
    const Items keptByEven = Load(kTables.keptByEven), keptByOdd = Load(kTables.keptByOdd), given = Load(kTables.given);
#pragma GCC unroll 2
    for (size_t i = 0; i < 2; ++i) {
        const Items even = s.items[i], odd = s.items[i + 2];
        s.items[i + 2] =
            _mm512_permutexvar_epi8(odd, keptByOdd) ^ _mm512_permutexvar_epi8(even, given) ^ Load(nextChoices[i + 2]);
        s.items[i] =
            _mm512_permutexvar_epi8(even, keptByEven) ^ _mm512_permutexvar_epi8(odd, given) ^ Load(nextChoices[i]);
    }
    if constexpr (DISTANCE == 64)
        s = {s.items[0], s.items[1], s.items[3], s.items[2]};
    else
        s = {s.items[0], s.items[1], SwapGroups<DISTANCE>(s.items[2]), SwapGroups<DISTANCE>(s.items[3])};
}

WITH_AVX512 inline void RunRounds(State& s)
{
#pragma GCC unroll 4
    for (size_t i = 0; i < 4; ++i)
        s.items[i] ^= Load(kTables.choices[0][i]);
    for (size_t nRound = 0; nRound < kRounds; nRound += 7) {
        const auto* nextChoices = &kTables.choices[nRound + 1];
        Round<SwapDistance(0)>(s, nextChoices[0]);
        Round<SwapDistance(1)>(s, nextChoices[1]);
        Round<SwapDistance(2)>(s, nextChoices[2]);
        Round<SwapDistance(3)>(s, nextChoices[3]);
        Round<SwapDistance(4)>(s, nextChoices[4]);
        Round<SwapDistance(5)>(s, nextChoices[5]);
        Round<SwapDistance(6)>(s, nextChoices[6]);
    }
}

// 64 bytes hold two bits of every item: first all the higher ones, then the lower ones.
WITH_AVX512 inline State Spread(const unsigned char* bytes, char higher, char lower)
{
    __mmask64 bits[8];
    std::memcpy(bits, bytes, sizeof(bits));
    State s;
#pragma GCC unroll 4
    for (size_t i = 0; i < 4; ++i)
        s.items[i] = _mm512_maskz_set1_epi8(bits[i], higher) | _mm512_maskz_set1_epi8(bits[i + 4], lower);
    return s;
}

WITH_AVX512 inline void Gather(unsigned char* bytes, const State& s, char higher, char lower)
{
    __mmask64 bits[8];
#pragma GCC unroll 4
    for (size_t i = 0; i < 4; ++i) {
        bits[i] = _mm512_test_epi8_mask(s.items[i], _mm512_set1_epi8(higher));
        bits[i + 4] = _mm512_test_epi8_mask(s.items[i], _mm512_set1_epi8(lower));
    }
    std::memcpy(bytes, bits, sizeof(bits));
}

} // namespace

bool jh_forms::HasAvx512()
{
    return __builtin_cpu_supports("avx512bw") && __builtin_cpu_supports("avx512vbmi");
}

WITH_AVX512 void jh_forms::CompressWithAvx512(unsigned char (&h)[128], const unsigned char* blocks, size_t nBlocks)
{
    State s = Spread(h, 8, 4) ^ Spread(h + 64, 2, 1);
    for (; nBlocks > 0; --nBlocks, blocks += 64) {
        s = s ^ Spread(blocks, 8, 4);
        RunRounds(s);
        s = s ^ Spread(blocks, 2, 1);
    }
    Gather(h, s, 8, 4);
    Gather(h + 64, s, 2, 1);
}

#endif
