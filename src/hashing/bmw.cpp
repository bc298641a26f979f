#include "hashing/bmw.h"

#include "hashing/message_blocks.h"
#include "hashing/unrolled.h"

namespace {

// How the words of message and chaining value are summed before the first mixing; ~i subtracts word i.
constexpr signed char kSums[16][5] = {
    {5, ~7, 10, 13, 14},  {6, ~8, 11, 14, ~15}, {0, 7, 9, ~12, 15},   {0, ~1, 8, ~10, 13},
    {1, 2, 9, ~11, ~14},  {3, ~2, 10, ~12, 15}, {4, ~0, ~3, ~11, 13}, {1, ~4, ~5, ~12, ~14},
    {2, ~5, ~6, 13, ~15}, {0, ~3, 6, ~7, 14},   {8, ~1, ~4, ~7, 15},  {8, ~0, ~2, ~5, 9},
    {1, 3, ~6, ~9, 10},   {2, 4, 7, 10, 11},    {3, ~5, 8, ~11, ~12}, {12, ~4, ~6, ~9, 13},
};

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

// The functions s0 to s5.
template<size_t S, typename Word>
[[gnu::always_inline]] inline Word Mix(Word x)
{
    if constexpr (S < 4) {
        constexpr auto& by = Parameters<Word>::MIXES[S];
        return (x >> by[0]) ^ (x << by[1]) ^ std::rotl(x, by[2]) ^ std::rotl(x, by[3]);
    } else {
        return (x >> (S - 3)) ^ x;
    }
}

template<size_t I, typename Word>
[[gnu::always_inline]] inline Word Sum(const Word (&x)[16])
{
    const auto term = [&x](signed char i) { return i < 0 ? Word{0} - x[~i] : x[i]; };
    constexpr auto& terms = kSums[I];
    return term(terms[0]) + term(terms[1]) + term(terms[2]) + term(terms[3]) + term(terms[4]);
}

template<size_t J, typename Word>
[[gnu::always_inline]] inline Word Expand(const Word (&m)[16], const Word (&h)[16], const Word (&q)[32])
{
    constexpr size_t a = J % 16, b = (J + 3) % 16, c = (J + 10) % 16;
    const Word message = (std::rotl(m[a], a + 1) + std::rotl(m[b], b + 1) - std::rotl(m[c], c + 1) +
                          static_cast<Word>(J * Parameters<Word>::EXPANSION)) ^
                         h[(J + 7) % 16];
    const Word* const last = q + J - 16;
    Word sum = message;
    if constexpr (J < 18) {
        Unrolled<16>([&](auto i) __attribute__((always_inline)) { sum += Mix<(i + 1) % 4>(last[i]); });
    } else {
        Unrolled<7>([&](auto i) __attribute__((always_inline)) {
            sum += last[2 * i] + std::rotl(last[2 * i + 1], Parameters<Word>::ROTATIONS[i]);
        });
        sum += Mix<4>(last[14]) + Mix<5>(last[15]);
    }
    return sum;
}

// `out` may be `h` or `m`.
template<typename Word>
[[gnu::always_inline]] inline void Compress(const Word (&m)[16], const Word (&h)[16], Word (&out)[16])
{
    Word x[16], q[32];
    for (size_t i = 0; i < 16; ++i)
        x[i] = m[i] ^ h[i];
    Unrolled<16>([&](auto i) __attribute__((always_inline)) { q[i] = Mix<i % 5>(Sum<i>(x)) + h[(i + 1) % 16]; });
    Unrolled<16>([&](auto i) __attribute__((always_inline)) { q[16 + i] = Expand<16 + i>(m, h, q); });

    const Word low = q[16] ^ q[17] ^ q[18] ^ q[19] ^ q[20] ^ q[21] ^ q[22] ^ q[23];
    const Word high = low ^ q[24] ^ q[25] ^ q[26] ^ q[27] ^ q[28] ^ q[29] ^ q[30] ^ q[31];
    const Word folded[16] = {
        ((high << 5) ^ (q[16] >> 5) ^ m[0]) + (low ^ q[24] ^ q[0]),
        ((high >> 7) ^ (q[17] << 8) ^ m[1]) + (low ^ q[25] ^ q[1]),
        ((high >> 5) ^ (q[18] << 5) ^ m[2]) + (low ^ q[26] ^ q[2]),
        ((high >> 1) ^ (q[19] << 5) ^ m[3]) + (low ^ q[27] ^ q[3]),
        ((high >> 3) ^ q[20] ^ m[4]) + (low ^ q[28] ^ q[4]),
        ((high << 6) ^ (q[21] >> 6) ^ m[5]) + (low ^ q[29] ^ q[5]),
        ((high >> 4) ^ (q[22] << 6) ^ m[6]) + (low ^ q[30] ^ q[6]),
        ((high >> 11) ^ (q[23] << 2) ^ m[7]) + (low ^ q[31] ^ q[7]),
        (high ^ q[24] ^ m[8]) + ((low << 8) ^ q[23] ^ q[8]),
        (high ^ q[25] ^ m[9]) + ((low >> 6) ^ q[16] ^ q[9]),
        (high ^ q[26] ^ m[10]) + ((low << 6) ^ q[17] ^ q[10]),
        (high ^ q[27] ^ m[11]) + ((low << 4) ^ q[18] ^ q[11]),
        (high ^ q[28] ^ m[12]) + ((low >> 3) ^ q[19] ^ q[12]),
        (high ^ q[29] ^ m[13]) + ((low >> 4) ^ q[20] ^ q[13]),
        (high ^ q[30] ^ m[14]) + ((low >> 7) ^ q[21] ^ q[14]),
        (high ^ q[31] ^ m[15]) + ((low >> 2) ^ q[22] ^ q[15]),
    };
    for (size_t i = 0; i < 8; ++i) {
        out[i] = folded[i];
        out[8 + i] = folded[8 + i] + std::rotl(folded[(4 + i) % 8], static_cast<int>(9 + i));
    }
}

template<typename Word>
void CompressBytes(BmwContext<Word>& ctx, const unsigned char* block)
{
    Word m[16];
    std::memcpy(m, block, sizeof(m));
    Compress(m, ctx.chainValue, ctx.chainValue);
}

// The last step: the chaining value is the message, a constant takes its place.
template<typename Word>
void CompressFinal(Word (&h)[16])
{
    Word constant[16];
    for (size_t i = 0; i < 16; ++i)
        constant[i] = Parameters<Word>::FINAL + static_cast<Word>(i);
    Compress(h, constant, h);
}

// Word by word, the bytes count upwards from 0, 40, 0 or 80 (hex).
template<unsigned BITS, typename Word>
void SetInitialValue(Word (&h)[16])
{
    constexpr unsigned nFirst = BITS == 256 ? 0x40 : BITS == 512 ? 0x80 : 0;
    unsigned char bytes[sizeof(h)];
    for (size_t i = 0; i < sizeof(h); ++i)
        bytes[i] = static_cast<unsigned char>(nFirst + i);
    for (size_t i = 0; i < 16; ++i)
        h[i] = ReadBigEndian<Word>(bytes + i * sizeof(Word));
}

} // namespace

template<unsigned BITS>
void Bmw<BITS>::Init(Context& ctx)
{
    SetInitialValue<BITS>(ctx.chainValue);
    ctx.bufferFill = 0;
    ctx.hashedBits = 0;
}

template<unsigned BITS>
void Bmw<BITS>::Update(Context& ctx, const unsigned char* data, size_t length)
{
    FeedBlocks(ctx.buffer, ctx.bufferFill, sizeof(ctx.buffer), data, length, [&ctx](const unsigned char* block) {
        ctx.hashedBits += 8 * sizeof(ctx.buffer);
        CompressBytes(ctx, block);
    });
}

template<unsigned BITS>
void Bmw<BITS>::CloseBits(Context& ctx, unsigned char lastByte, unsigned bitCount, unsigned char* destination)
{
    const uint64_t messageBits = ctx.hashedBits + 8 * ctx.bufferFill + bitCount;
    unsigned char* const end = ctx.buffer + sizeof(ctx.buffer);
    unsigned char* padding = ctx.buffer + ctx.bufferFill;
    *padding++ = FirstPaddingByte(lastByte, bitCount);
    if (end - padding < 8) {
        std::fill(padding, end, 0);
        CompressBytes(ctx, ctx.buffer);
        padding = ctx.buffer;
    }
    std::fill(padding, end, 0);
    WriteLittleEndian(end - 8, messageBits);
    CompressBytes(ctx, ctx.buffer);
    CompressFinal(ctx.chainValue);
    std::memcpy(destination, ctx.chainValue + 16 - BITS / 8 / sizeof(ctx.chainValue[0]), BITS / 8);
    Init(ctx);
}

template struct Bmw<224>;
template struct Bmw<256>;
template struct Bmw<384>;
template struct Bmw<512>;

void Bmw512Hash64(const unsigned char* in, unsigned char* out)
{
    uint64_t m[16] = {};
    std::memcpy(m, in, 64);
    m[8] = 0x80;
    m[15] = 512;
    uint64_t h[16];
    SetInitialValue<512>(h);
    Compress(m, h, h);
    CompressFinal(h);
    std::memcpy(out, h + 8, 64);
}
