/*
 * Checks Groestl and JH from several sides: against fixed sweep digests, against themselves when
 * the message comes in pieces or through the one-step functions, and with a message that ends
 * inside a byte. On x86-64 the fast forms also run beside the portable ones on the same input. A
 * family passed as a template argument supplies the context type and the Init, Update and Close
 * calls, so one helper serves both hashes. Messages come from one shared generator.
 */
#include "hashing/groestl.h"
#include "hashing/groestl_forms.h"
#include "hashing/jh.h"
#include "hashing/jh_forms.h"
#include "hashing/sweep_for_tests.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cstring>
#include <random>

namespace {

using Bytes = std::vector<unsigned char>;
using Digest512 = std::array<unsigned char, 64>;

Bytes RandomBytes(size_t length)
{
    // The generator has its default seed and lives across calls, so a run with the same tests in
    // the same order sees the same bytes and a failure can be repeated.
    static std::mt19937 random;
    Bytes bytes(length);
    std::ranges::generate(bytes, [] { return static_cast<unsigned char>(random()); });
    return bytes;
}

template<typename Family>
std::string Sweep(size_t nDigestSize)
{
    // Each message gets a fresh context here; reuse after Close is left to
    // ExpectSameDigestFromPieces.
    return SweepDigest(nDigestSize, [](const unsigned char* data, size_t length, unsigned char* destination) {
        typename Family::Context ctx;
        Family::Init(ctx);
        Family::Update(ctx, data, length);
        Family::Close(ctx, destination);
    });
}

// One context takes the same message again and again, in pieces of every size.
template<typename Family>
void ExpectSameDigestFromPieces()
{
    // 300 bytes are four blocks of 64 and 44 bytes more, so both full blocks and a remainder
    // occur.
    const Bytes message = RandomBytes(300);
    typename Family::Context ctx;
    // Init runs only once: every later round relies on Close having made the context ready again.
    Family::Init(ctx);
    Digest512 whole{}, digest{};
    Family::Update(ctx, message.data(), message.size());
    Family::Close(ctx, whole.data());
    for (size_t nPiece = 1; nPiece < message.size(); ++nPiece) {
        // The last piece is cut to what remains: with pieces of 7, the one at 294 has 6 bytes.
        for (size_t nAt = 0; nAt < message.size(); nAt += nPiece)
            Family::Update(ctx, message.data() + nAt, std::min(nPiece, message.size() - nAt));
        Family::Close(ctx, digest.data());
        ASSERT_EQ(digest, whole) << "pieces of " << nPiece;
    }
}

template<typename Family>
void ExpectSameDigestInOneStep(void (&hash64)(const unsigned char*, unsigned char*))
{
    const Bytes message = RandomBytes(64);
    typename Family::Context ctx;
    Family::Init(ctx);
    Digest512 expected, digest;
    Family::Update(ctx, message.data(), message.size());
    Family::Close(ctx, expected.data());
    // The message is placed in the output buffer, so the one-step function must also work in
    // place.
    std::ranges::copy(message, digest.begin());
    hash64(digest.data(), digest.data());
    EXPECT_EQ(digest, expected);
}

} // namespace

TEST(GroestlAndJh, MatchThePublishedFunctionsAtEveryLength)
{
    // The argument is the digest size in bytes, the bits of the family over eight: 224 / 8 = 28.
    EXPECT_EQ(Sweep<Groestl<224>>(28), "4cac8982f82bfb45");
    EXPECT_EQ(Sweep<Groestl<256>>(32), "c2f5a8c0d8890dcf");
    EXPECT_EQ(Sweep<Groestl<384>>(48), "2239309f7f4a1ec3");
    EXPECT_EQ(Sweep<Groestl<512>>(64), "be5183b059545aeb");
    EXPECT_EQ(Sweep<Jh<224>>(28), "d6fadb9531178dad");
    EXPECT_EQ(Sweep<Jh<256>>(32), "7432d44fbcb5b914");
    EXPECT_EQ(Sweep<Jh<384>>(48), "40b1b3ea586a000e");
    EXPECT_EQ(Sweep<Jh<512>>(64), "ed6b7f65f17a27cb");
}

#ifdef __x86_64__

TEST(Groestl, FormsAgree)
{
    using namespace groestl_forms;
    const struct
    {
        const char* name;
        bool fUsable;
        decltype(&CompressPortably) compress;
        decltype(&FinishPortably) finish;
    } forms[] = {
        {"GFNI", HasGfni(), CompressWithGfni, FinishWithGfni},
        {"AES", HasAes(), CompressWithAes, FinishWithAes},
    };
    for (const auto& form : forms) {
        if (!form.fUsable)
            continue;
        // Both values carry over from one pass to the next, so the forms are compared on ever new
        // chaining values and not just on zeros.
        uint64_t h[16] = {}, expected[16] = {};
        for (int i = 0; i < 1000; ++i) {
            const Bytes block = RandomBytes(128);
            form.compress(h, block.data());
            CompressPortably(expected, block.data());
            ASSERT_TRUE(std::ranges::equal(h, expected)) << form.name;
            form.finish(h);
            FinishPortably(expected);
            ASSERT_TRUE(std::ranges::equal(h, expected)) << form.name;
        }
    }
}

TEST(Jh, FormsAgree)
{
    if (!jh_forms::HasAvx512())
        GTEST_SKIP() << "no AVX-512";
    unsigned char h[128] = {}, expected[128] = {};
    for (size_t i = 0; i < 1000; ++i) {
        // The count i % 4 runs from 0 to 3, so three blocks are enough. With 0 blocks the value
        // must come back unchanged.
        const Bytes blocks = RandomBytes(64 * 3);
        jh_forms::CompressWithAvx512(h, blocks.data(), i % 4);
        jh_forms::CompressPortably(expected, blocks.data(), i % 4);
        ASSERT_TRUE(std::ranges::equal(h, expected));
    }
}

#endif

TEST(GroestlAndJh, DoNotDependOnHowTheMessageArrives)
{
    ExpectSameDigestFromPieces<Groestl<256>>();
    ExpectSameDigestFromPieces<Groestl<512>>();
    ExpectSameDigestFromPieces<Jh<512>>();
    ExpectSameDigestInOneStep<Groestl<512>>(Groestl512Hash64);
    ExpectSameDigestInOneStep<Jh<512>>(Jh512Hash64);
}

// The message is the three bits 101; the rest of `lastByte` must not count.
TEST(GroestlAndJh, PadAfterTheLastBitOfTheMessage)
{
    Digest512 digest;

    GroestlBigContext groestl;
    Groestl512Init(groestl);
    uint64_t h[16];
    std::ranges::copy(groestl.chainValue, h);
    // The top three bits of 1010'1111 are 101; the 1 that starts the padding follows, then zeros,
    // which gives 1011'0000.
    std::array<unsigned char, 128> block{0b1011'0000};
    block.back() = 1; // block in all
    groestl_forms::CompressPortably(h, block.data());
    groestl_forms::FinishPortably(h);
    Groestl512CloseBits(groestl, 0b1010'1111, 3, digest.data());
    // The digest is the last 64 of the 128 bytes, and h + 8 skips eight words of 8 bytes.
    EXPECT_EQ(std::memcmp(digest.data(), h + 8, 64), 0);

    JhContext jh;
    Jh512Init(jh);
    unsigned char value[128];
    std::ranges::copy(jh.chainValue, value);
    std::array<unsigned char, 128> blocks{0b1011'0000};
    blocks.back() = 3; // bits of the message
    // Two blocks, since JH puts the length in a block of its own once message bits are waiting.
    jh_forms::CompressPortably(value, blocks.data(), 2);
    Jh512CloseBits(jh, 0b1010'1111, 3, digest.data());
    EXPECT_EQ(std::memcmp(digest.data(), value + 64, 64), 0);
}
