/*
 * Hashes messages with BMW. Update passes whole blocks through CompressBytes to Compress, which
 * replaces the chaining value; CloseBits pads what is left in the buffer, compresses it, runs
 * CompressFinal and cuts the digest from the end of the chaining value. Blocks of 32-bit words
 * take the plain form, those of 64-bit words the AVX-512 form where the processor has it. Init
 * must come before the first Update, and CloseBits calls it again at its end.
 */
#include "hashing/bmw.h"

#include "hashing/bmw_forms.h"
#include "hashing/bmw_steps.h"
#include "hashing/message_blocks.h"

namespace {

using namespace bmw_steps;

// Adds five words of the circle with their signs: Sum<0> is x[5] - x[7] + x[10] + x[13] + x[14],
// modulo the word size.
template<size_t I, typename Word>
[[gnu::always_inline]] inline Word Sum(const Word (&x)[16])
{
    Word sum = 0;
    Unrolled<5>([&](auto i) __attribute__((always_inline)) {
        const Word term = x[(I + kDistances[i]) % 16];
        sum += kSigns[I][i] == '+' ? term : -term;
    });
    return sum;
}

template<typename Word>
[[gnu::always_inline]] inline void CompressPlainly(const Word (&m)[16], const Word (&h)[16], Word (&out)[16])
{
    Word x[16], q[32], terms[16];
    Unrolled<16>([&](auto i) __attribute__((always_inline)) { x[i] = m[i] ^ h[i]; });
    Unrolled<16>([&](auto i) __attribute__((always_inline)) {
        const Word sum = Sum<i>(x);
        // Words 4, 9 and 14 have a mix of their own; MIXES has only the rows 0 to 3, so Mix<4>
        // would not compile.
        if constexpr (i % 5 == 4)
            q[i] = (sum ^ sum >> 1) + h[(i + 1) % 16];
        else
            q[i] = Mix<i % 5>(sum) + h[(i + 1) % 16];
    });
    Unrolled<16>([&](auto i) __attribute__((always_inline)) {
        // The rotation belongs to the message word, not to i: for i = 14, m[14] turns by 15, m[1]
        // by 2 and m[8] by 9.
        constexpr int a = i, b = (i + 3) % 16, c = (i + 10) % 16;
        terms[i] = (std::rotl(m[a], a + 1) + std::rotl(m[b], b + 1) - std::rotl(m[c], c + 1) +
                    static_cast<Word>((16 + i) * Parameters<Word>::EXPANSION)) ^
                   h[(i + 7) % 16];
    });
    // Word 17 is made from the words 1 to 16, so word 16 must be complete before it.
    Unrolled<2>([&](auto i) __attribute__((always_inline)) {
        q[16 + i] = terms[i];
        Unrolled<16>([&](auto j) __attribute__((always_inline)) { q[16 + i] += Mix<(j + 1) % 4>(q[i + j]); });
    });
    Grow(q, terms);
    // `h` has been used up by now, which is why `out` may overwrite it.
    Fold(m, q, out);
}

// `out` may be `h` or `m`.
void Compress(const uint32_t (&m)[16], const uint32_t (&h)[16], uint32_t (&out)[16])
{
    CompressPlainly(m, h, out);
}

void Compress(const uint64_t (&m)[16], const uint64_t (&h)[16], uint64_t (&out)[16])
{
#ifdef __x86_64__
    // The processor is asked once, at the first call.
    static const bool fFast = bmw_forms::HasAvx512();
    if (fFast)
        return bmw_forms::CompressWithAvx512(m, h, out);
#endif
    bmw_forms::CompressPortably(m, h, out);
}

template<typename Word>
void CompressBytes(BmwContext<Word>& ctx, const unsigned char* block)
{
    Word m[16];
    std::memcpy(m, block, sizeof(m));
    Compress(m, ctx.chainValue, ctx.chainValue);
}

// A struct around the array, because a lambda cannot return a bare array.
template<typename Word>
struct alignas(64) ChainValue
{
    Word words[16];
};

// Word by word, the bytes count upwards from 0, 40, 0 or 80 (hex).
template<unsigned BITS, typename Word = std::conditional_t<(BITS > 256), uint64_t, uint32_t>>
constexpr ChainValue<Word> kInitialValue = [] {
    ChainValue<Word> value{};
    unsigned nByte = BITS == 256 ? 0x40 : BITS == 512 ? 0x80 : 0;
    // For 256 bits the first word becomes 0x40414243 and the second 0x44454647.
    for (Word& word : value.words)
        for (size_t i = 0; i < sizeof(Word); ++i)
            word = word << 8 | nByte++;
    return value;
}();

template<typename Word>
constexpr ChainValue<Word> kFinalValue = [] {
    ChainValue<Word> value{};
    for (size_t i = 0; i < 16; ++i)
        value.words[i] = Parameters<Word>::FINAL + static_cast<Word>(i);
    return value;
}();

// The last step: the chaining value is the message, a constant takes its place.
template<typename Word>
void CompressFinal(Word (&h)[16])
{
    Compress(h, kFinalValue<Word>.words, h);
}

} // namespace

void bmw_forms::CompressPortably(const uint64_t (&m)[16], const uint64_t (&h)[16], uint64_t (&out)[16])
{
    CompressPlainly(m, h, out);
}

template<unsigned BITS>
void Bmw<BITS>::Init(Context& ctx)
{
    std::ranges::copy(kInitialValue<BITS>.words, ctx.chainValue);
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
    // Taken before the padding goes in, which must not count: 130 bytes and 3 bits in blocks of
    // 128 bytes give 1024 + 16 + 3 = 1043.
    const uint64_t messageBits = ctx.hashedBits + 8 * ctx.bufferFill + bitCount;
    unsigned char* const end = ctx.buffer + sizeof(ctx.buffer);
    unsigned char* padding = ctx.buffer + ctx.bufferFill;
    *padding++ = FirstPaddingByte(lastByte, bitCount);
    // The length needs the last 8 bytes. In a 64-byte block, 55 waiting bytes just leave them
    // free; with 56 the length moves to a block of its own.
    if (end - padding < 8) {
        std::fill(padding, end, 0);
        CompressBytes(ctx, ctx.buffer);
        padding = ctx.buffer;
    }
    std::fill(padding, end, 0);
    WriteLittleEndian(end - 8, messageBits);
    CompressBytes(ctx, ctx.buffer);
    CompressFinal(ctx.chainValue);
    // The digest is the tail of the chaining value: 384 bits are 6 words of 8 bytes, so the copy
    // starts at word 10.
    std::memcpy(destination, ctx.chainValue + 16 - BITS / 8 / sizeof(ctx.chainValue[0]), BITS / 8);
    Init(ctx);
}

template struct Bmw<224>;
template struct Bmw<256>;
template struct Bmw<384>;
template struct Bmw<512>;

void Bmw512Hash64(const unsigned char* in, unsigned char* out)
{
    alignas(64) uint64_t m[16] = {}, h[16];
    std::memcpy(m, in, 64);
    // The padding is fixed for this length: the mark 0x80 follows the 64 bytes as the low byte of
    // word 8, and the last word holds the length in bits.
    m[8] = 0x80;
    m[15] = 512;
    Compress(m, kInitialValue<512>.words, h);
    CompressFinal(h);
    std::memcpy(out, h + 8, 64);
}
