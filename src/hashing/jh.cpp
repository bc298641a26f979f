/*
 * Computes JH by bit slicing: each vector holds one bit of 128 items, so logic on whole vectors
 * replaces table lookups. Update passes full blocks to Compress, which picks the AVX-512 or the
 * portable form, and counts them; CloseBits pads, adds the length, copies out the digest and calls
 * Init again. The starting values come from Compress itself and are kept after first use.
 */
#include "hashing/jh.h"

#include "hashing/jh_forms.h"
#include "hashing/message_blocks.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace {

using namespace jh_forms;

// One bit of the 128 items at even or at odd places.
using Word = uint64_t __attribute__((vector_size(16)));
using State = std::array<Word, 8>;

// Swaps neighbouring groups of DISTANCE bits.
template<size_t DISTANCE>
inline Word SwapGroups(Word word)
{
    // A shift by 64 is undefined for 64-bit lanes, so this distance swaps the two lanes instead.
    if constexpr (DISTANCE == 64) {
        return Word{word[1], word[0]};
    } else {
        // Selects the lower group of each pair: for distance 1 it is ~0 / 3 = 0x5555..., for
        // distance 8 ~0 / 257 = 0x00ff00ff...
        constexpr uint64_t mask = ~uint64_t{0} / ((uint64_t{1} << DISTANCE) + 1);
        return (word & mask) << DISTANCE | (word >> DISTANCE & mask);
    }
}

// Both S-boxes in one: `second` has a 1 for each item that takes the second.
inline void Substitute(Word& a, Word& b, Word& c, Word& d, Word second)
{
    // `a` is the highest bit of the item and `d` the lowest. An item of 0 becomes 1001, or 9, with
    // the first S-box and 0011, or 3, with the second. The steps reuse changed values, so their
    // order matters.
    d = ~d;
    a ^= second & ~c;
    const Word t = second ^ (a & b);
    a ^= c & d;
    d ^= ~b & c;
    b ^= a & c;
    c ^= a & ~d;
    a ^= b | d;
    d ^= b & c;
    b ^= t & a;
    c ^= t;
}

template<size_t DISTANCE>
inline void Round(State& x, const std::array<uint64_t, 4>& constant)
{
    // The vectors with even index hold the even items from highest to lowest bit, those with odd
    // index the odd items.
    Substitute(x[0], x[2], x[4], x[6], Word{constant[0], constant[1]});
    Substitute(x[1], x[3], x[5], x[7], Word{constant[2], constant[3]});

    // Adds the doubled even item to the odd one, then the doubled new odd item to the even one.
    // The second half must read the updated odd vectors.
    x[1] ^= x[2];
    x[3] ^= x[4];
    x[5] ^= x[6] ^ x[0];
    x[7] ^= x[0];
    x[0] ^= x[3];
    x[2] ^= x[5];
    x[4] ^= x[7] ^ x[1];
    x[6] ^= x[1];

    x[1] = SwapGroups<DISTANCE>(x[1]);
    x[3] = SwapGroups<DISTANCE>(x[3]);
    x[5] = SwapGroups<DISTANCE>(x[5]);
    x[7] = SwapGroups<DISTANCE>(x[7]);
}

void Compress(unsigned char (&h)[128], const unsigned char* blocks, size_t nBlocks)
{
#ifdef __x86_64__
    // The processor is asked once, at the first call.
    static const bool fFast = jh_forms::HasAvx512();
    if (fFast)
        return jh_forms::CompressWithAvx512(h, blocks, nBlocks);
#endif
    jh_forms::CompressPortably(h, blocks, nBlocks);
}

// The chaining value before the first block: a block of zeros, taken into the length of the digest.
template<unsigned BITS>
const auto& InitialValue()
{
    struct Value
    {
        // The first two bytes hold the digest length in bits, high byte first: 512 gives 2, 0 and
        // 224 gives 0, 224.
        unsigned char h[128] = {BITS >> 8, BITS & 0xff};
        Value() { Compress(h, std::array<unsigned char, 64>{}.data(), 1); }
    };
    static const Value value;
    return value.h;
}

} // namespace

void jh_forms::CompressPortably(unsigned char (&h)[128], const unsigned char* blocks, size_t nBlocks)
{
    State x;
    std::memcpy(x.data(), h, sizeof(x));
    for (; nBlocks > 0; --nBlocks, blocks += 64) {
        std::array<Word, 4> m;
        // The block is kept in `m` because it is used twice: on the first half of the state before
        // the rounds and on the second half after them.
        std::memcpy(m.data(), blocks, sizeof(m));
        for (size_t i = 0; i < 4; ++i)
            x[i] ^= m[i];
        // The swap distances repeat after seven rounds, and 42 is a multiple of 7, so the steps
        // end exactly at the last constant.
        for (size_t nRound = 0; nRound < kRounds; nRound += 7) {
            Round<SwapDistance(0)>(x, kRoundConstants[nRound]);
            Round<SwapDistance(1)>(x, kRoundConstants[nRound + 1]);
            Round<SwapDistance(2)>(x, kRoundConstants[nRound + 2]);
            Round<SwapDistance(3)>(x, kRoundConstants[nRound + 3]);
            Round<SwapDistance(4)>(x, kRoundConstants[nRound + 4]);
            Round<SwapDistance(5)>(x, kRoundConstants[nRound + 5]);
            Round<SwapDistance(6)>(x, kRoundConstants[nRound + 6]);
        }
        for (size_t i = 0; i < 4; ++i)
            x[i + 4] ^= m[i];
    }
    std::memcpy(h, x.data(), sizeof(x));
}

template<unsigned BITS>
void Jh<BITS>::Init(Context& ctx)
{
    std::memcpy(ctx.chainValue, InitialValue<BITS>(), sizeof(ctx.chainValue));
    ctx.bufferFill = 0;
    ctx.blockCount = 0;
}

template<unsigned BITS>
void Jh<BITS>::Update(Context& ctx, const unsigned char* data, size_t length)
{
    FeedBlocks(ctx.buffer, ctx.bufferFill, sizeof(ctx.buffer), data, length, [&ctx](const unsigned char* block) {
        Compress(ctx.chainValue, block, 1);
        ++ctx.blockCount;
    });
}

template<unsigned BITS>
void Jh<BITS>::CloseBits(Context& ctx, unsigned char lastByte, unsigned bitCount, unsigned char* destination)
{
    // The bits that blockCount does not cover, at most 8 * 63 + 7 = 511.
    const uint64_t waitingBits = 8 * ctx.bufferFill + bitCount;
    unsigned char* const end = std::end(ctx.buffer);
    unsigned char* padding = ctx.buffer + ctx.bufferFill;
    *padding++ = FirstPaddingByte(lastByte, bitCount);
    // The length never shares a block with the message, even where it would fit.
    if (waitingBits > 0) {
        std::fill(padding, end, 0);
        Compress(ctx.chainValue, ctx.buffer, 1);
        padding = ctx.buffer;
    }
    std::fill(padding, end - 16, 0);
    // The length is a 128-bit number, blockCount * 512 + waitingBits. The upper half takes the
    // bits that the shift by 9 pushes out of the lower; adding at most 511 to nine zero bits
    // cannot carry.
    WriteBigEndian(end - 16, ctx.blockCount >> 55);
    WriteBigEndian(end - 8, (ctx.blockCount << 9) + waitingBits);
    Compress(ctx.chainValue, ctx.buffer, 1);

    // The digest is the end of the chaining value: for 224 bits, its last 28 bytes.
    std::memcpy(destination, std::end(ctx.chainValue) - BITS / 8, BITS / 8);
    Init(ctx);
}

// The members are defined in this file, so the sizes that other files use must be instantiated
// here.
template struct Jh<224>;
template struct Jh<256>;
template struct Jh<384>;
template struct Jh<512>;

void Jh512Hash64(const unsigned char* in, unsigned char* out)
{
    // The message fills one block; the padding and its length in bits, 512, fill another.
    unsigned char blocks[128] = {};
    std::memcpy(blocks, in, 64);
    blocks[64] = 0x80;
    // The big-endian length ends at byte 127, so 512 is a 2 here and a 0 after it.
    blocks[126] = 512 >> 8;
    unsigned char h[128];
    std::memcpy(h, InitialValue<512>(), sizeof(h));

    Compress(h, blocks, 2);
    std::memcpy(out, h + 64, 64);
}
