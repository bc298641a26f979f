/*
 * Runs the permutations of Groestl on 16 columns held in two 64-byte registers. A round moves the
 * rows with one shuffle across both registers, takes multiples of the substituted bytes, each with
 * a single instruction, and sums them up turned within their columns. The constants of a round are
 * added at the end of the one before, so the entry points add the first set themselves. They may
 * run only where HasGfni returns true.
 */
#ifdef __x86_64__

#include "hashing/groestl_forms.h"

#include <immintrin.h>

#define WITH_GFNI __attribute__((target("gfni,avx512f,avx512bw,avx512vbmi")))

namespace {

constexpr size_t kRounds = kGroestlRounds<16>;

// Half of the 16 columns, as they lie in memory.
using Columns = __m512i;

struct State
{
    // Columns 0 to 7 and 8 to 15.
    Columns low, high;
};

constexpr unsigned char Product(unsigned a, unsigned b)
{
    unsigned product = 0;
    for (; b != 0; b >>= 1) {
        // Adds `a` for each bit set in `b`, doubling it in between; 0x11b folds the ninth bit back
        // into the byte.
        product ^= b & 1 ? a : 0;
        a = a << 1 ^ (a & 0x80 ? 0x11b : 0);
    }
    return static_cast<unsigned char>(product);
}

// The S-box of the AES is an inverse in the field, which has an instruction, then a product with a bit matrix
// and a constant. This is that matrix times `factor`, in the order of the instruction: the last row first.
constexpr uint64_t SubstitutionMatrix(unsigned factor)
{
    uint64_t matrix = 0;
    for (unsigned nColumn = 0; nColumn < 8; ++nColumn) {
        // Each input bit goes to five output bits, wrapping around at the top: for column 5, 0x1f
        // << 5 is 0x3e0, which folds to 0xe3. A product with `factor` is linear as well, so one
        // matrix can do both.
        const unsigned spread = 0x1f << nColumn;
        const unsigned char column = Product((spread | spread >> 8) & 0xff, factor);
        for (unsigned nRow = 0; nRow < 8; ++nRow)
            matrix |= uint64_t{column} >> nRow & 1 ? uint64_t{1} << (8 * (7 - nRow) + nColumn) : 0;
    }
    return matrix;
}

struct Tables
{
    alignas(64) unsigned char shiftP[128], shiftQ[128]; // where each byte comes from
    // The set after the last round stays zero, so the final round adds nothing.
    alignas(64) uint64_t constantsP[kRounds + 1][16], constantsQ[kRounds + 1][16];
};

constexpr Tables kTables = [] {
    Tables tables{};
    for (size_t nColumn = 0; nColumn < 16; ++nColumn) {
        for (size_t nRow = 0; nRow < 8; ++nRow) {
            const size_t nAt = 8 * nColumn + nRow;
            // The same row, as many columns further on: in P, byte 121 (column 15, row 1) comes
            // from 129 % 128 = 1, in column 0.
            tables.shiftP[nAt] = static_cast<unsigned char>((nAt + 8 * kGroestlShiftsP<16>[nRow]) % 128);
            tables.shiftQ[nAt] = static_cast<unsigned char>((nAt + 8 * kGroestlShiftsQ<16>[nRow]) % 128);
        }
        for (size_t nRound = 0; nRound < kRounds; ++nRound) {
            const uint64_t constant = nColumn << 4 ^ nRound;
            tables.constantsP[nRound][nColumn] = constant;
            // Q flips every bit and adds the constant to row 7, the top byte. Column 3 in round 2
            // has 0xcd there, which is ~0x32, and 0xff in the other rows.
            tables.constantsQ[nRound][nColumn] = ~(constant << 56);
        }
    }
    return tables;
}();

WITH_GFNI inline Columns Load(const void* p)
{
    return _mm512_loadu_si512(p);
}

template<unsigned FACTOR>
WITH_GFNI inline Columns SubstituteTimes(Columns x)
{
    constexpr int constant = Product(0x63, FACTOR); // without optimisation, only this counts as immediate
    // The instruction inverts, multiplies by the matrix and adds the constant, so the constant has
    // to carry the factor too.
    return _mm512_gf2p8affineinv_epi64_epi8(x, _mm512_set1_epi64(SubstitutionMatrix(FACTOR)), constant);
}

template<int ROWS>
WITH_GFNI inline Columns MoveUp(Columns x)
{
    // Rotates each column so that row ROWS becomes row 0. The lanes are unsigned to shift in
    // zeros, and ROWS must be 1 to 7, as a shift by 64 is undefined.
    const auto columns = reinterpret_cast<__v8du>(x);
    return reinterpret_cast<Columns>(columns >> 8 * ROWS | columns << (64 - 8 * ROWS));
}

WITH_GFNI inline Columns Xor(Columns a, Columns b, Columns c)
{
    // 0x96 is the truth table of a sum of three bits: set where one or all three of them are.
    return _mm512_ternarylogic_epi64(a, b, c, 0x96);
}

// SubBytes and MixBytes of columns whose rows have moved, then the constants of the next round.
WITH_GFNI inline Columns SubstituteAndMix(Columns x, Columns nextConstants)
{
    const Columns x2 = SubstituteTimes<2>(x), x3 = SubstituteTimes<3>(x), x4 = SubstituteTimes<4>(x),
                  x5 = SubstituteTimes<5>(x), x7 = SubstituteTimes<7>(x);
    // Each row becomes 2 times itself plus 2, 3, 4, 5, 3, 5 and 7 times the seven below it. Five
    // multiples are enough for the eight terms.
    return Xor(Xor(x2, MoveUp<1>(x2), MoveUp<2>(x3)), Xor(MoveUp<3>(x4), MoveUp<4>(x5), MoveUp<5>(x3)),
               Xor(MoveUp<6>(x5), MoveUp<7>(x7), nextConstants));
}

WITH_GFNI inline State Round(State s, const unsigned char* shift, const uint64_t* nextConstants)
{
    // Indices below 64 take a byte from `low`, the others from `high`.
    return {SubstituteAndMix(_mm512_permutex2var_epi8(s.low, Load(shift), s.high), Load(nextConstants)),
            SubstituteAndMix(_mm512_permutex2var_epi8(s.low, Load(shift + 64), s.high), Load(nextConstants + 8))};
}

WITH_GFNI inline State operator^(State a, State b)
{
    return {a.low ^ b.low, a.high ^ b.high};
}

WITH_GFNI inline State LoadState(const void* p)
{
    const auto bytes = static_cast<const unsigned char*>(p);
    return {Load(bytes), Load(bytes + 64)};
}

WITH_GFNI inline void Store(uint64_t (&h)[16], State s)
{
    _mm512_storeu_si512(h, s.low);
    _mm512_storeu_si512(h + 8, s.high);
}

} // namespace

bool groestl_forms::HasGfni()
{
    return __builtin_cpu_supports("gfni") && __builtin_cpu_supports("avx512bw") && __builtin_cpu_supports("avx512vbmi");
}

WITH_GFNI void groestl_forms::CompressWithGfni(uint64_t (&h)[16], const unsigned char* block)
{
    const State before = LoadState(h), m = LoadState(block);
    State p = before ^ m ^ LoadState(kTables.constantsP[0]);
    State q = m ^ LoadState(kTables.constantsQ[0]);
    for (size_t nRound = 1; nRound <= kRounds; ++nRound) {
        p = Round(p, kTables.shiftP, kTables.constantsP[nRound]);
        q = Round(q, kTables.shiftQ, kTables.constantsQ[nRound]);
    }
    // Q's last round added no flip, so `q` goes into the sum as it is.
    Store(h, before ^ p ^ q);
}

WITH_GFNI void groestl_forms::FinishWithGfni(uint64_t (&h)[16])
{
    // The rounds replace the state, but the sum at the end needs the value from before them.
    const State before = LoadState(h);
    State p = before ^ LoadState(kTables.constantsP[0]);
    for (size_t nRound = 1; nRound <= kRounds; ++nRound)
        p = Round(p, kTables.shiftP, kTables.constantsP[nRound]);
    Store(h, before ^ p);
}

#endif
