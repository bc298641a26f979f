#include "hashing/skein.h"

#include "hashing/message_blocks.h"
#include "hashing/unrolled.h"

#include <iterator>

namespace {

using Words = std::array<uint64_t, 8>;

constexpr int kRotations[8][4] = {{46, 36, 19, 37}, {33, 27, 14, 42}, {17, 49, 36, 39}, {44, 9, 54, 56},
                                  {39, 30, 34, 24}, {13, 50, 10, 17}, {25, 29, 39, 43}, {8, 35, 56, 22}};

// The words never move; instead each round of a group of four pairs them differently.
constexpr size_t kPairs[4][4][2] = {{{0, 1}, {2, 3}, {4, 5}, {6, 7}},
                                    {{2, 1}, {4, 7}, {6, 5}, {0, 3}},
                                    {{4, 1}, {6, 3}, {0, 5}, {2, 7}},
                                    {{6, 1}, {0, 7}, {2, 5}, {4, 3}}};

// What a block is for: the high word of its tweak. The low word is the position in the message.
enum Tweak : uint64_t
{
    CONFIGURATION = uint64_t{4} << 56,
    MESSAGE = uint64_t{48} << 56,
    OUTPUT = uint64_t{63} << 56,
    BIT_PADDED = uint64_t{1} << 55,
    FIRST = uint64_t{1} << 62,
    FINAL = uint64_t{1} << 63,
};

template<size_t ROUND, size_t PAIR>
[[gnu::always_inline]] constexpr void Mix(uint64_t (&v)[8])
{
    uint64_t& a = v[kPairs[ROUND % 4][PAIR][0]];
    uint64_t& b = v[kPairs[ROUND % 4][PAIR][1]];
    a += b;
    b = std::rotl(b, kRotations[ROUND % 8][PAIR]) ^ a;
}

template<size_t N>
[[gnu::always_inline]] constexpr void AddSubkey(uint64_t (&v)[8], const uint64_t (&key)[9], const uint64_t (&tweak)[3])
{
    Unrolled<8>([&](auto i) __attribute__((always_inline)) { v[i] += key[(N + i) % 9]; });
    v[5] += tweak[N % 3];
    v[6] += tweak[(N + 1) % 3];
    v[7] += N;
}

// Encrypts `block` under the chaining value and adds the plain block: the next chaining value.
constexpr Words Compress(const Words& h, const Words& block, uint64_t position, uint64_t purpose)
{
    // Plain arrays, and none of them returned: so the compiler keeps the words in registers.
    uint64_t v[8] = {}, key[9] = {};
    key[8] = 0x1bd11bdaa9fc1a22;
    for (size_t i = 0; i < 8; ++i) {
        v[i] = block[i];
        key[i] = h[i];
        key[8] ^= h[i];
    }
    const uint64_t tweak[3] = {position, purpose, position ^ purpose};

    Unrolled<72>([&](auto round) __attribute__((always_inline)) {
        if constexpr (round % 4 == 0)
            AddSubkey<round / 4>(v, key, tweak);
        Unrolled<4>([&](auto pair) __attribute__((always_inline)) { Mix<round, pair>(v); });
    });
    AddSubkey<18>(v, key, tweak);

    Words next{};
    for (size_t i = 0; i < 8; ++i)
        next[i] = v[i] ^ block[i];
    return next;
}

// Of the configuration: the letters "SHA3", version 1, and the length of the digest.
template<unsigned BITS>
constexpr Words kInitialValue = Compress({}, {0x0000000133414853, BITS}, 32, CONFIGURATION | FIRST | FINAL);

constexpr Words Output(const Words& h)
{
    return Compress(h, {}, 8, OUTPUT | FIRST | FINAL);
}

void CompressBytes(Skein512UbiContext& ctx, const unsigned char* bytes, size_t length, uint64_t purpose)
{
    Words block;
    std::memcpy(&block, bytes, sizeof(block));
    const uint64_t first = ctx.hashedBytes == 0 ? uint64_t{FIRST} : 0;
    ctx.hashedBytes += length;
    ctx.chainValue = Compress(ctx.chainValue, block, ctx.hashedBytes, MESSAGE | first | purpose);
}

} // namespace

template<unsigned BITS>
void Skein<BITS>::Init(Skein512UbiContext& ctx)
{
    ctx.chainValue = kInitialValue<BITS>;
    ctx.bufferFill = 0;
    ctx.hashedBytes = 0;
}

template<unsigned BITS>
void Skein<BITS>::Update(Skein512UbiContext& ctx, const unsigned char* data, size_t length)
{
    if (length == 0)
        return;
    if (ctx.bufferFill == 64) {
        CompressBytes(ctx, ctx.buffer, 64, 0);
        ctx.bufferFill = 0;
    }
    // The last byte follows by itself, so that the block that it ends is kept waiting.
    FeedBlocks(ctx.buffer, ctx.bufferFill, 64, data, length - 1,
               [&ctx](const unsigned char* block) { CompressBytes(ctx, block, 64, 0); });
    ctx.buffer[ctx.bufferFill++] = data[length - 1];
}

template<unsigned BITS>
void Skein<BITS>::CloseBits(Skein512UbiContext& ctx, unsigned char lastByte, unsigned bitCount,
                            unsigned char* destination)
{
    uint64_t purpose = FINAL;
    if (bitCount > 0) {
        const unsigned char paddedByte = FirstPaddingByte(lastByte, bitCount);
        Update(ctx, &paddedByte, 1);
        purpose |= BIT_PADDED;
    }
    std::fill(ctx.buffer + ctx.bufferFill, std::end(ctx.buffer), 0);
    CompressBytes(ctx, ctx.buffer, ctx.bufferFill, purpose);
    const Words h = Output(ctx.chainValue);
    std::memcpy(destination, &h, BITS / 8);
    Init(ctx);
}

template struct Skein<224>;
template struct Skein<256>;
template struct Skein<384>;
template struct Skein<512>;

void Skein512Hash64(const unsigned char* in, unsigned char* out)
{
    Words block;
    std::memcpy(&block, in, sizeof(block));
    const Words h = Output(Compress(kInitialValue<512>, block, 64, MESSAGE | FIRST | FINAL));
    std::memcpy(out, &h, sizeof(h));
}
