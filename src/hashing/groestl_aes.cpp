#ifdef __x86_64__

#include "hashing/groestl_forms.h"

#include <immintrin.h>

#define WITH_AES __attribute__((target("aes,avx2")))

namespace {

constexpr size_t kRounds = kGroestlRounds<16>;

// The 16 bytes of one row; of P alone, or of P and Q side by side.
using Row = __m128i;
using TwinRow = __m256i;

struct Tables
{
    // Rows move before the instruction that substitutes their bytes, which moves them, too: this order undoes that.
    alignas(32) unsigned char shift[8][2][16];
    alignas(32) unsigned char constants[kRounds][8][2][16];
};

constexpr Tables kTables = [] {
    Tables tables{};
    for (size_t nRow = 0; nRow < 8; ++nRow) {
        for (size_t nColumn = 0; nColumn < 16; ++nColumn) {
            const size_t nMoved = (nColumn + 4 * (nColumn % 4)) % 16;
            tables.shift[nRow][0][nMoved] = (nColumn + kGroestlShiftsP<16>[nRow]) % 16;
            tables.shift[nRow][1][nMoved] = (nColumn + kGroestlShiftsQ<16>[nRow]) % 16;
            for (size_t nRound = 0; nRound < kRounds; ++nRound) {
                const auto constant = static_cast<unsigned char>(nColumn << 4 ^ nRound);
                tables.constants[nRound][nRow][0][nColumn] = nRow == 0 ? constant : 0;
                tables.constants[nRound][nRow][1][nColumn] = nRow == 7 ? 0xff ^ constant : 0xff;
            }
        }
    }
    return tables;
}();

WITH_AES inline Row Substitute(Row row, const unsigned char (&shift)[2][16])
{
    row = _mm_shuffle_epi8(row, _mm_load_si128(reinterpret_cast<const Row*>(shift)));
    return _mm_aesenclast_si128(row, _mm_setzero_si128());
}

WITH_AES inline TwinRow Substitute(TwinRow row, const unsigned char (&shift)[2][16])
{
    row = _mm256_shuffle_epi8(row, _mm256_load_si256(reinterpret_cast<const TwinRow*>(shift)));
    return _mm256_set_m128i(_mm_aesenclast_si128(_mm256_extracti128_si256(row, 1), _mm_setzero_si128()),
                            _mm_aesenclast_si128(_mm256_castsi256_si128(row), _mm_setzero_si128()));
}

// Multiplication by x in the field of the AES.
WITH_AES inline Row Double(Row row)
{
    const Row carries = _mm_cmpgt_epi8(_mm_setzero_si128(), row);
    return _mm_add_epi8(row, row) ^ (carries & _mm_set1_epi8(0x1b));
}

WITH_AES inline TwinRow Double(TwinRow row)
{
    const TwinRow carries = _mm256_cmpgt_epi8(_mm256_setzero_si256(), row);
    return _mm256_add_epi8(row, row) ^ (carries & _mm256_set1_epi8(0x1b));
}

template<typename AnyRow>
WITH_AES inline void Permute(AnyRow (&rows)[8])
{
    for (size_t nRound = 0; nRound < kRounds; ++nRound) {
        AnyRow in[8], pairs[8], once[8], fourTimes[8];
#pragma GCC unroll 8
        for (size_t i = 0; i < 8; ++i) {
            // Only the first row of P has constants.
            const auto& constants = kTables.constants[nRound][i];
            const bool fConstant = i == 0 || sizeof(AnyRow) == sizeof(TwinRow);
            in[i] = fConstant ? rows[i] ^ *reinterpret_cast<const AnyRow*>(constants) : rows[i];
            in[i] = Substitute(in[i], kTables.shift[i]);
        }
        // MixBytes makes each row the sum of itself and the seven below it, times 2, 2, 3, 4, 5, 3, 5 and 7. In binary,
        // that is once the rows 2, 4, 5, 6 and 7, twice the same as seen from three rows further down, and four times
        // the rows 3, 4, 6 and 7.
#pragma GCC unroll 8
        for (size_t i = 0; i < 8; ++i)
            pairs[i] = in[i] ^ in[(i + 1) % 8];
#pragma GCC unroll 8
        for (size_t i = 0; i < 8; ++i) {
            once[i] = in[(i + 2) % 8] ^ pairs[(i + 4) % 8] ^ pairs[(i + 6) % 8];
            fourTimes[i] = pairs[(i + 3) % 8] ^ pairs[(i + 6) % 8];
        }
#pragma GCC unroll 8
        for (size_t i = 0; i < 8; ++i)
            rows[i] = Double(Double(fourTimes[i]) ^ once[(i + 3) % 8]) ^ once[i];
    }
}

// Three times the same shuffle exchange the number of a register with that of the 16 bits in it.
WITH_AES inline void Transpose(Row (&a)[8])
{
#pragma GCC unroll 3
    for (int nStep = 0; nStep < 3; ++nStep) {
        const Row b[8] = {a[0], a[1], a[2], a[3], a[4], a[5], a[6], a[7]};
#pragma GCC unroll 4
        for (size_t i = 0; i < 4; ++i) {
            a[2 * i] = _mm_unpacklo_epi16(b[i], b[i + 4]);
            a[2 * i + 1] = _mm_unpackhi_epi16(b[i], b[i + 4]);
        }
    }
}

// Two columns, one after the other, become 8 pairs of bytes.
WITH_AES inline void ColumnsToRows(Row (&a)[8])
{
    const Row pairs = _mm_set_epi8(15, 7, 14, 6, 13, 5, 12, 4, 11, 3, 10, 2, 9, 1, 8, 0);
#pragma GCC unroll 8
    for (auto& columns : a)
        columns = _mm_shuffle_epi8(columns, pairs);
    Transpose(a);
}

WITH_AES inline void RowsToColumns(Row (&a)[8])
{
    const Row columns = _mm_set_epi8(15, 13, 11, 9, 7, 5, 3, 1, 14, 12, 10, 8, 6, 4, 2, 0);
    Transpose(a);
#pragma GCC unroll 8
    for (auto& pairs : a)
        pairs = _mm_shuffle_epi8(pairs, columns);
}

WITH_AES inline Row Load(const void* p, size_t i)
{
    return _mm_loadu_si128(static_cast<const Row*>(p) + i);
}

// h ^= the columns of `rows`.
WITH_AES inline void AddRows(uint64_t (&h)[16], Row (&rows)[8])
{
    RowsToColumns(rows);
#pragma GCC unroll 8
    for (size_t i = 0; i < 8; ++i)
        _mm_storeu_si128(reinterpret_cast<Row*>(h) + i, Load(h, i) ^ rows[i]);
}

} // namespace

bool groestl_forms::HasAes()
{
    return __builtin_cpu_supports("aes") && __builtin_cpu_supports("avx2");
}

WITH_AES void groestl_forms::CompressWithAes(uint64_t (&h)[16], const unsigned char* block)
{
    Row p[8], q[8];
#pragma GCC unroll 8
    for (size_t i = 0; i < 8; ++i) {
        q[i] = Load(block, i);
        p[i] = Load(h, i) ^ q[i];
    }
    ColumnsToRows(p);
    ColumnsToRows(q);
    TwinRow both[8];
#pragma GCC unroll 8
    for (size_t i = 0; i < 8; ++i)
        both[i] = _mm256_set_m128i(q[i], p[i]);
    Permute(both);
#pragma GCC unroll 8
    for (size_t i = 0; i < 8; ++i)
        p[i] = _mm256_castsi256_si128(both[i]) ^ _mm256_extracti128_si256(both[i], 1);
    AddRows(h, p);
}

WITH_AES void groestl_forms::FinishWithAes(uint64_t (&h)[16])
{
    Row p[8];
#pragma GCC unroll 8
    for (size_t i = 0; i < 8; ++i)
        p[i] = Load(h, i);
    ColumnsToRows(p);
    Permute(p);
    AddRows(h, p);
}

#endif
