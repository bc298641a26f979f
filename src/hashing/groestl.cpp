/*
 * Computes Groestl digests of 224 to 512 bits. Update compresses whole blocks and counts them;
 * CloseBits pads what is left, runs the final permutation and copies out the end of the chaining
 * value. The portable rounds look up substitution and mixing together in tables made at compile
 * time. They do all the work for 8 columns, while for 16 the processor's features decide between
 * them and two vector forms.
 */
#include "hashing/groestl.h"

#include "hashing/groestl_forms.h"
#include "hashing/message_blocks.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>

namespace {

// Multiplication by x in the field of the AES.
constexpr unsigned char Double(unsigned char a)
{
    // A bit lost at the top comes back as 0x1b: 0x40 becomes 0x80, and 0x80 becomes 0x1b.
    return static_cast<unsigned char>(a << 1 ^ (a & 0x80 ? 0x1b : 0));
}

// The S-box of the AES: the inverse in the field, then five rotations of it and a constant.
constexpr std::array<unsigned char, 256> MakeSBox()
{
    std::array<unsigned char, 256> powersOf3{1};
    // Times 3 is the value plus its double: 1, 3, 5, 15 and so on. The powers of 3 run through
    // every byte but 0 before power 255 is 1 again.
    for (size_t i = 1; i < 256; ++i)
        powersOf3[i] = powersOf3[i - 1] ^ Double(powersOf3[i - 1]);

    // 0 has no inverse and is no power of 3, so its entry is set here: the constant alone.
    std::array<unsigned char, 256> sBox{0x63};
    for (size_t i = 0; i < 255; ++i) {
        // Powers i and 255 - i multiply to power 255, which is 1. For i = 0 the inverse of 1 is 1,
        // and its entry becomes 0x1f ^ 0x63 = 0x7c.
        const unsigned char inverse = powersOf3[255 - i];
        sBox[powersOf3[i]] = inverse ^ std::rotl(inverse, 1) ^ std::rotl(inverse, 2) ^ std::rotl(inverse, 3) ^
                             std::rotl(inverse, 4) ^ 0x63;
    }
    return sBox;
}

// SubBytes and MixBytes in one: kColumnOf[row][byte] is what a byte of that row adds to its column.
constexpr auto kColumnOf = [] {
    std::array<std::array<uint64_t, 256>, 8> columnOf{};
    const auto sBox = MakeSBox();
    for (size_t i = 0; i < 256; ++i) {
        const uint64_t s1 = sBox[i], s2 = Double(sBox[i]), s4 = Double(Double(sBox[i]));
        // From the lowest byte up, this is what a byte of row 0 adds to rows 0 to 7: 2, 7, 5, 3,
        // 5, 4, 3 and 2 times its substitute.
        const uint64_t column = s2 | (s1 ^ s2 ^ s4) << 8 | (s1 ^ s4) << 16 | (s1 ^ s2) << 24 | (s1 ^ s4) << 32 |
                                s4 << 40 | (s1 ^ s2) << 48 | s2 << 56;
        // A byte one row further down adds the same products one row further down, wrapping
        // around, hence the rotation.
        for (size_t nRow = 0; nRow < 8; ++nRow)
            columnOf[nRow][i] = std::rotl(column, static_cast<int>(8 * nRow));
    }
    return columnOf;
}();

template<size_t COLUMNS>
using State = uint64_t[COLUMNS];

// P and Q differ in how many columns each row moves, in the row that takes the round constants, and in that Q
// flips every bit before each round. Here Q works on flipped columns throughout, so that it has to do it only after.
struct Permutation
{
    std::array<size_t, 8> shifts;
    size_t nConstantRow;
    uint64_t flipped;
};
template<size_t COLUMNS>
constexpr Permutation P = {kGroestlShiftsP<COLUMNS>, 0, 0};
template<size_t COLUMNS>
constexpr Permutation Q = {kGroestlShiftsQ<COLUMNS>, 7, ~uint64_t{0}};

template<const Permutation& PERMUTATION, size_t COLUMNS>
[[gnu::always_inline]] inline void Round(const State<COLUMNS>& from, State<COLUMNS>& to, size_t nRound)
{
#pragma GCC unroll 16
    for (size_t j = 0; j < COLUMNS; ++j) {
        // A flipped column already contains the flip that Q makes before the round. Starting from
        // all ones leaves the result flipped for the next one.
        uint64_t column = PERMUTATION.flipped;
#pragma GCC unroll 8
        for (size_t nRow = 0; nRow < 8; ++nRow) {
            const size_t nFrom = (j + PERMUTATION.shifts[nRow]) % COLUMNS;
            size_t byte = from[nFrom] >> 8 * nRow & 0xff;
            // Constants are added before the rows move, so they follow the column that the byte
            // comes from: column 3 in round 2 gives 0x32.
            if (nRow == PERMUTATION.nConstantRow)
                byte ^= nFrom << 4 ^ nRound;
            column ^= kColumnOf[nRow][byte];
        }
        to[j] = column;
    }
}

template<const Permutation& PERMUTATION, size_t COLUMNS>
void Permute(State<COLUMNS>& state)
{
    State<COLUMNS> next;
    // Two rounds at a time bring the state back to where it was without a copy. That takes an even
    // number of rounds, which 10 and 14 are.
    for (size_t nRound = 0; nRound < kGroestlRounds<COLUMNS>; nRound += 2) {
        Round<PERMUTATION>(state, next, nRound);
        Round<PERMUTATION>(next, state, nRound + 1);
    }
}

template<size_t COLUMNS>
void CompressPlainly(State<COLUMNS>& h, const unsigned char* block)
{
    State<COLUMNS> p, q;
    for (size_t j = 0; j < COLUMNS; ++j) {
        const auto m = ReadLittleEndian<uint64_t>(block + 8 * j);
        p[j] = h[j] ^ m;
        // Q expects flipped columns and returns them flipped, so ~ is needed here and again in the
        // sum below.
        q[j] = ~m;
    }
    Permute<P<COLUMNS>>(p);
    Permute<Q<COLUMNS>>(q);
    for (size_t j = 0; j < COLUMNS; ++j)
        h[j] ^= p[j] ^ ~q[j];
}

template<size_t COLUMNS>
void FinishPlainly(State<COLUMNS>& h)
{
    State<COLUMNS> p;
    std::copy(h, h + COLUMNS, p);
    Permute<P<COLUMNS>>(p);
    for (size_t j = 0; j < COLUMNS; ++j)
        h[j] ^= p[j];
}

void Compress(State<8>& h, const unsigned char* block)
{
    CompressPlainly(h, block);
}

void Finish(State<8>& h)
{
    FinishPlainly(h);
}

void Compress(State<16>& h, const unsigned char* block)
{
#ifdef __x86_64__
    // The processor is asked only on the first call. The AES form serves where the GFNI form
    // cannot run.
    static const bool fGfni = groestl_forms::HasGfni(), fAes = groestl_forms::HasAes();
    if (fGfni)
        return groestl_forms::CompressWithGfni(h, block);
    if (fAes)
        return groestl_forms::CompressWithAes(h, block);
#endif
    groestl_forms::CompressPortably(h, block);
}

void Finish(State<16>& h)
{
#ifdef __x86_64__
    static const bool fGfni = groestl_forms::HasGfni(), fAes = groestl_forms::HasAes();
    if (fGfni)
        return groestl_forms::FinishWithGfni(h);
    if (fAes)
        return groestl_forms::FinishWithAes(h);
#endif
    groestl_forms::FinishPortably(h);
}

} // namespace

void groestl_forms::CompressPortably(uint64_t (&h)[16], const unsigned char* block)
{
    CompressPlainly(h, block);
}

void groestl_forms::FinishPortably(uint64_t (&h)[16])
{
    FinishPlainly(h);
}

template<unsigned BITS>
void Groestl<BITS>::Init(Context& ctx)
{
    ctx = {};
    // The initial value is the digest's length in bits, big-endian at the very end: for 512, byte
    // 126 of 128 is 2 and the others are 0.
    WriteBigEndian(reinterpret_cast<unsigned char*>(std::end(ctx.chainValue) - 1), uint64_t{BITS});
}

template<unsigned BITS>
void Groestl<BITS>::Update(Context& ctx, const unsigned char* data, size_t length)
{
    // The count must keep up with the blocks compressed, because CloseBits writes it into the
    // padding.
    FeedBlocks(ctx.buffer, ctx.bufferFill, sizeof(ctx.buffer), data, length, [&ctx](const unsigned char* block) {
        Compress(ctx.chainValue, block);
        ++ctx.blockCount;
    });
}

template<unsigned BITS>
void Groestl<BITS>::CloseBits(Context& ctx, unsigned char lastByte, unsigned bitCount, unsigned char* destination)
{
    unsigned char* const end = std::end(ctx.buffer);
    unsigned char* padding = ctx.buffer + ctx.bufferFill;
    *padding++ = FirstPaddingByte(lastByte, bitCount);
    // The last 8 bytes are for the number of blocks. In a 64-byte block, 55 bytes of message still
    // leave room for it; with 56 the padding byte lies in its place, and another block follows.
    if (padding > end - 8) {
        std::fill(padding, end, 0);
        Compress(ctx.chainValue, ctx.buffer);
        ++ctx.blockCount;
        padding = ctx.buffer;
    }
    std::fill(padding, end - 8, 0);
    // The block being filled is not in the count yet.
    WriteBigEndian(end - 8, ctx.blockCount + 1);
    Compress(ctx.chainValue, ctx.buffer);

    Finish(ctx.chainValue);
    // A digest of 384 bits is bytes 80 to 127 of the 128.
    std::memcpy(destination, reinterpret_cast<const unsigned char*>(std::end(ctx.chainValue)) - BITS / 8, BITS / 8);
    Init(ctx);
}

// The members are defined in this file, so each size that others use must be instantiated here.
template struct Groestl<224>;
template struct Groestl<256>;
template struct Groestl<384>;
template struct Groestl<512>;

void Groestl512Hash64(const unsigned char* in, unsigned char* out)
{
    // One block holds the message, the padding and the number of blocks.
    unsigned char block[128] = {};
    // The input is copied before anything is written to `out`, so both may be one buffer.
    std::memcpy(block, in, 64);
    block[64] = 0x80;
    block[127] = 1;
    uint64_t h[16] = {};
    // The same start as Groestl<512>::Init, swapped because row 0 is the lowest byte of a column.
    h[15] = SwapBytes(uint64_t{512});

    Compress(h, block);
    Finish(h);
    std::memcpy(out, h + 8, 64);
}
