/*
 * Computes BLAKE hashes of 224 to 512 bits, on 32-bit words for the two short ones and 64-bit
 * words for the others. After Init, Update compresses each full block into the chain value, and
 * CloseBits pads the rest, writes the digest and resets the context for the next message.
 * Blake512Hash64 and Blake512Hash80 need no context: they lay out their single block directly and
 * call the same Compress.
 */
#include "hashing/blake.h"

#include "hashing/message_blocks.h"
#include "hashing/unrolled.h"

#include <array>
#include <iterator>

namespace {

// The fraction bits of pi.
constexpr std::array<uint64_t, 16> kPi = {
    0x243f6a8885a308d3, 0x13198a2e03707344, 0xa4093822299f31d0, 0x082efa98ec4e6c89,
    0x452821e638d01377, 0xbe5466cf34e90c6c, 0xc0ac29b7c97c50dd, 0x3f84d5b5b5470917,
    0x9216d5d98979fb1b, 0xd1310ba698dfb5ac, 0x2ffd72dbd01adfb7, 0xb8e1afed6a267e96,
    0xba7c9045f12c7f99, 0x24a19947b3916cf7, 0x0801f2e2858efc16, 0x636920d871574e69,
};

// A row holds the order of the message words in one round, two for each of its eight Mix calls.
// Rounds from 10 on start again at row 0.
constexpr unsigned char kPermutations[10][16] = {
    {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15}, {14, 10, 4, 8, 9, 15, 13, 6, 1, 12, 0, 2, 11, 7, 5, 3},
    {11, 8, 12, 0, 5, 2, 15, 13, 10, 14, 3, 6, 7, 1, 9, 4}, {7, 9, 3, 1, 13, 12, 11, 14, 2, 6, 5, 10, 4, 0, 15, 8},
    {9, 0, 5, 7, 2, 4, 10, 15, 14, 1, 11, 12, 6, 8, 3, 13}, {2, 12, 6, 10, 0, 11, 8, 3, 4, 13, 7, 5, 15, 14, 1, 9},
    {12, 5, 1, 15, 14, 13, 4, 10, 0, 7, 6, 3, 9, 2, 8, 11}, {13, 11, 7, 14, 12, 1, 3, 9, 5, 0, 15, 4, 8, 6, 2, 10},
    {6, 15, 14, 9, 11, 3, 0, 8, 12, 2, 13, 7, 1, 4, 10, 5}, {10, 2, 8, 4, 7, 6, 1, 5, 15, 11, 9, 14, 3, 12, 13, 0},
};

// SHA-384's and SHA-512's.
constexpr uint64_t kInitialValue384[8] = {
    0xcbbb9d5dc1059ed8, 0x629a292a367cd507, 0x9159015a3070dd17, 0x152fecd8f70e5939,
    0x67332667ffc00b31, 0x8eb44a8768581511, 0xdb0c2e0d64f98fa7, 0x47b5481dbefa4fa4,
};
constexpr uint64_t kInitialValue512[8] = {
    0x6a09e667f3bcc908, 0xbb67ae8584caa73b, 0x3c6ef372fe94f82b, 0xa54ff53a5f1d36f1,
    0x510e527fade682d1, 0x9b05688c2b3e6c1f, 0x1f83d9abfb41bd6b, 0x5be0cd19137e2179,
};

template<typename Word>
struct Parameters;

template<>
struct Parameters<uint32_t>
{
    static constexpr size_t ROUNDS = 14;
    static constexpr int ROTATIONS[4] = {16, 12, 8, 7};
    // Cuts the 64-bit constants in two, high half first: 0 gives 0x243f6a88 and 1 gives
    // 0x85a308d3.
    static constexpr uint32_t Constant(size_t i) { return static_cast<uint32_t>(kPi[i / 2] >> (i % 2 ? 0 : 32)); }
};

template<>
struct Parameters<uint64_t>
{
    static constexpr size_t ROUNDS = 16;
    static constexpr int ROTATIONS[4] = {32, 25, 16, 11};
    static constexpr uint64_t Constant(size_t i) { return kPi[i]; }
};

template<size_t ROUND, size_t G, typename Word>
[[gnu::always_inline]] inline void Mix(const Word (&m)[16], Word& a, Word& b, Word& c, Word& d)
{
    using P = Parameters<Word>;
    // Each message word is combined with the constant of its partner. In round 1 the first call
    // has i = 14 and j = 10, so it adds m[14] ^ Constant(10), then m[10] ^ Constant(14).
    constexpr size_t i = kPermutations[ROUND % 10][2 * G], j = kPermutations[ROUND % 10][2 * G + 1];
    a = a + (m[i] ^ P::Constant(j)) + b;
    d = std::rotr(d ^ a, P::ROTATIONS[0]);
    c += d;
    b = std::rotr(b ^ c, P::ROTATIONS[1]);
    a = a + (m[j] ^ P::Constant(i)) + b;
    d = std::rotr(d ^ a, P::ROTATIONS[2]);
    c += d;
    b = std::rotr(b ^ c, P::ROTATIONS[3]);
}

template<size_t ROUND, typename Word>
[[gnu::always_inline]] inline void Round(const Word (&m)[16], Word (&v)[16])
{
    // Seen as a 4x4 square, the state is mixed by columns first and then by diagonals. Calls
    // within a group of four share no words, but the second group needs the results of the first.
    Mix<ROUND, 0>(m, v[0], v[4], v[8], v[12]);
    Mix<ROUND, 1>(m, v[1], v[5], v[9], v[13]);
    Mix<ROUND, 2>(m, v[2], v[6], v[10], v[14]);
    Mix<ROUND, 3>(m, v[3], v[7], v[11], v[15]);
    Mix<ROUND, 4>(m, v[0], v[5], v[10], v[15]);
    Mix<ROUND, 5>(m, v[1], v[6], v[11], v[12]);
    Mix<ROUND, 6>(m, v[2], v[7], v[8], v[13]);
    Mix<ROUND, 7>(m, v[3], v[4], v[9], v[14]);
}

// `counter` is the number of message bits up to the end of this block; 0 if it holds none.
template<typename Word>
void Compress(Word (&h)[8], const Word (&m)[16], uint64_t counter)
{
    using P = Parameters<Word>;
    Word v[16];
    for (size_t i = 0; i < 8; ++i) {
        v[i] = h[i];
        v[8 + i] = P::Constant(i);
    }
    const auto counterLow = static_cast<Word>(counter);
    // 32-bit words need two to hold the counter. A 64-bit word takes it whole, so the high part is
    // 0.
    const auto counterHigh = static_cast<Word>(sizeof(Word) == 4 ? counter >> 32 : 0);
    v[12] ^= counterLow;
    v[13] ^= counterLow;
    v[14] ^= counterHigh;
    v[15] ^= counterHigh;
    // The round number arrives as a compile-time constant, which Round needs as a template
    // argument.
    Unrolled<P::ROUNDS>([&](auto round) __attribute__((always_inline)) { Round<round>(m, v); });
    for (size_t i = 0; i < 8; ++i)
        h[i] ^= v[i] ^ v[8 + i];
}

template<typename Word>
void CompressBytes(BlakeContext<Word>& ctx, const unsigned char* block, uint64_t counter)
{
    Word m[16];
    for (size_t i = 0; i < 16; ++i)
        m[i] = ReadBigEndian<Word>(block + i * sizeof(Word));
    Compress(ctx.chainValue, m, counter);
}

} // namespace

template<unsigned BITS>
void Blake<BITS>::Init(Context& ctx)
{
    // The small initial values are halves of the big ones: the low ones for 224 bits, the high ones for 256.
    for (size_t i = 0; i < 8; ++i) {
        if constexpr (BITS == 224)
            ctx.chainValue[i] = static_cast<uint32_t>(kInitialValue384[i]);
        else if constexpr (BITS == 256)
            ctx.chainValue[i] = static_cast<uint32_t>(kInitialValue512[i] >> 32);
        else
            ctx.chainValue[i] = BITS == 384 ? kInitialValue384[i] : kInitialValue512[i];
    }
    ctx.bufferFill = 0;
    ctx.hashedBits = 0;
}

template<unsigned BITS>
void Blake<BITS>::Update(Context& ctx, const unsigned char* data, size_t length)
{
    FeedBlocks(ctx.buffer, ctx.bufferFill, sizeof(ctx.buffer), data, length, [&ctx](const unsigned char* block) {
        // Raised before compressing, because the counter includes the block at hand: 512 for the
        // first block of 64 bytes.
        ctx.hashedBits += 8 * sizeof(ctx.buffer);
        CompressBytes(ctx, block, ctx.hashedBits);
    });
}

// `bitCount` is the number of message bits in `lastByte`, at most 7, because the first padding bit
// goes into the same byte.
template<unsigned BITS>
void Blake<BITS>::CloseBits(Context& ctx, unsigned char lastByte, unsigned bitCount, unsigned char* destination)
{
    constexpr size_t nWordSize = sizeof(ctx.chainValue[0]);
    constexpr size_t nLengthAt = sizeof(ctx.buffer) - 2 * nWordSize;
    const uint64_t waitingBits = 8 * ctx.bufferFill + bitCount;
    const uint64_t messageBits = ctx.hashedBits + waitingBits;
    // A last block without message bits must be compressed with counter 0, not with the message
    // length.
    uint64_t counter = waitingBits == 0 ? 0 : messageBits;

    unsigned char* const end = ctx.buffer + sizeof(ctx.buffer);
    unsigned char* padding = ctx.buffer + ctx.bufferFill;
    *padding++ = FirstPaddingByte(lastByte, bitCount);
    // One bit before the length is spoken for, too.
    if (waitingBits > 8 * nLengthAt - 2) {
        std::fill(padding, end, 0);
        CompressBytes(ctx, ctx.buffer, counter);
        // The block just compressed took the last message bits, so the next one holds only padding
        // and the length.
        counter = 0;
        padding = ctx.buffer;
    }
    std::fill(padding, end, 0);
    // This bit sets the full-length variants apart from 224 and 384. It may share its byte with
    // the first padding bit: 55 waiting bytes give 0x81 there, hence the OR.
    if (BITS == 256 || BITS == 512)
        ctx.buffer[nLengthAt - 1] |= 1;
    // For 64-bit words the length field has 16 bytes. Its upper 8 stay 0 from the fill above.
    WriteBigEndian(end - 8, messageBits);
    CompressBytes(ctx, ctx.buffer, counter);

    // The shorter variants cut the chain value: 224 bits take 7 of the 8 words, 384 bits take 6.
    for (size_t i = 0; i < BITS / 8 / nWordSize; ++i)
        WriteBigEndian(destination + i * nWordSize, ctx.chainValue[i]);
    Init(ctx);
}

template struct Blake<224>;
template struct Blake<256>;
template struct Blake<384>;
template struct Blake<512>;

namespace {

// One block holds the message, the padding and the length.
template<size_t LENGTH>
[[gnu::always_inline]] inline void HashOneBlock(const unsigned char* in, unsigned char* out)
{
    constexpr size_t nWords = LENGTH / 8;
    // Keeps the message and its padding word below word 13, which holds the marker bit.
    static_assert(LENGTH % 8 == 0 && nWords < 13);
    uint64_t m[16] = {};
    for (size_t i = 0; i < nWords; ++i)
        m[i] = ReadBigEndian<uint64_t>(in + 8 * i);
    // The same layout as in CloseBits, but in words. For 80 bytes the message fills words 0 to 9,
    // the padding bit leads word 10, and word 15 holds 640.
    m[nWords] = uint64_t{1} << 63;
    m[13] = 1;
    m[15] = 8 * LENGTH;
    uint64_t h[8];
    // Compress overwrites the chain value, so it works on a copy.
    std::copy(std::begin(kInitialValue512), std::end(kInitialValue512), h);
    Compress(h, m, 8 * LENGTH);
    for (size_t i = 0; i < 8; ++i)
        WriteBigEndian(out + 8 * i, h[i]);
}

} // namespace

void Blake512Hash64(const unsigned char* in, unsigned char* out)
{
    HashOneBlock<64>(in, out);
}

void Blake512Hash80(const unsigned char* in, unsigned char* out)
{
    HashOneBlock<80>(in, out);
}
