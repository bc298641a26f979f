/*
 * Tests the four families Blake, Bmw, Keccak and Skein through the same three operations: init,
 * update and close. The sweeps run every digest size over many messages and compare a short string
 * with a constant, once for messages of whole bytes and once with up to 7 bits added. A typed test
 * cuts messages in two at each place and expects the digest of the uncut one. On x86-64, two more
 * tests run the fast and the portable forms of BMW and Keccak against each other, where the
 * processor allows it.
 */
#include "hashing/blake.h"
#include "hashing/bmw.h"
#include "hashing/bmw_forms.h"
#include "hashing/keccak.h"
#include "hashing/keccak_forms.h"
#include "hashing/skein.h"
#include "hashing/sweep_for_tests.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <functional>
#include <numeric>
#include <random>

namespace {

// The functions of one family and digest size. With no CloseArguments, `close` takes the shape of
// Close; with unsigned char and unsigned, that of CloseBits. The pack stands before the last
// parameter, where it could not be deduced, so it is spelled out.
template<typename Context, typename... CloseArguments>
struct Operations
{
    void (&init)(Context&);
    void (&update)(Context&, const unsigned char*, size_t);
    void (&close)(Context&, CloseArguments..., unsigned char*);
};

// Callers must name Context, as it cannot be deduced from a list in braces.
template<typename Context>
std::string Sweep(size_t nDigestSize, const Operations<Context>& family)
{
    Context ctx;
    family.init(ctx);
    // Each message finds the context as the one before it left it.
    return SweepDigest(nDigestSize, [&](const unsigned char* data, size_t length, unsigned char* destination) {
        family.update(ctx, data, length);
        family.close(ctx, destination);
    });
}

// In place of each digest stand eight, of the message with 0 to 7 bits more, joined by exclusive or.
template<typename Context>
std::string SweepOfBits(size_t nDigestSize, const Operations<Context, unsigned char, unsigned>& family)
{
    Context ctx;
    // The only Init: each later message, also those that differ just in nBits, relies on the close
    // before it.
    family.init(ctx);
    return SweepDigest(nDigestSize, [&](const unsigned char* data, size_t length, unsigned char* destination) {
        for (unsigned nBits = 0; nBits < 8; ++nBits) {
            // Room for the longest digest, 512 bits. Shorter ones leave the rest unset, so the
            // loop below stops at nDigestSize.
            unsigned char digest[64];
            family.update(ctx, data, length);
            // 0x5a is 01011010 in binary, and the bits are taken from the top: nBits = 3 adds 010,
            // and 0 adds nothing.
            family.close(ctx, 0x5a, nBits, digest);
            // The joining starts from what `destination` already holds, so it has to come in
            // zeroed.
            for (size_t i = 0; i < nDigestSize; ++i)
                destination[i] ^= digest[i];
        }
    });
}

} // namespace

TEST(ChainHashes, MatchThePublishedFunctionsAtEveryLength)
{
    // The first argument is the digest size in bytes, 28 for 224 bits. Blake and Bmw change to the
    // context with 64-bit words above 256 bits; Keccak and Skein use one context type for all four
    // sizes.
    EXPECT_EQ(Sweep<BlakeSmallContext>(28, {Blake224Init, Blake224Update, Blake224Close}), "511c9d6ad6354940");
    EXPECT_EQ(Sweep<BlakeSmallContext>(32, {Blake256Init, Blake256Update, Blake256Close}), "b0e98bf2d26a07bf");
    EXPECT_EQ(Sweep<BlakeBigContext>(48, {Blake384Init, Blake384Update, Blake384Close}), "2647af51b43fec3c");
    EXPECT_EQ(Sweep<BlakeBigContext>(64, {Blake512Init, Blake512Update, Blake512Close}), "b44d75e9ed4d8501");
    EXPECT_EQ(Sweep<BmwSmallContext>(28, {Bmw224Init, Bmw224Update, Bmw224Close}), "34c09e4ea9e8581e");
    EXPECT_EQ(Sweep<BmwSmallContext>(32, {Bmw256Init, Bmw256Update, Bmw256Close}), "28cbcb57495b77b0");
    EXPECT_EQ(Sweep<BmwBigContext>(48, {Bmw384Init, Bmw384Update, Bmw384Close}), "d0e25132ff2b24d3");
    EXPECT_EQ(Sweep<BmwBigContext>(64, {Bmw512Init, Bmw512Update, Bmw512Close}), "21f5cbbc37276bc7");
    EXPECT_EQ(Sweep<KeccakSpongeContext>(28, {Keccak224Init, Keccak224Update, Keccak224Close}), "cb5571083d0e15d2");
    EXPECT_EQ(Sweep<KeccakSpongeContext>(32, {Keccak256Init, Keccak256Update, Keccak256Close}), "af374f131abd6051");
    EXPECT_EQ(Sweep<KeccakSpongeContext>(48, {Keccak384Init, Keccak384Update, Keccak384Close}), "a135995a477fcc05");
    EXPECT_EQ(Sweep<KeccakSpongeContext>(64, {Keccak512Init, Keccak512Update, Keccak512Close}), "1b63c80fca142574");
    EXPECT_EQ(Sweep<Skein512UbiContext>(28, {Skein224Init, Skein224Update, Skein224Close}), "50f6645a7991b905");
    EXPECT_EQ(Sweep<Skein512UbiContext>(32, {Skein256Init, Skein256Update, Skein256Close}), "205c30d0d5b7ef70");
    EXPECT_EQ(Sweep<Skein512UbiContext>(48, {Skein384Init, Skein384Update, Skein384Close}), "9e30dd1c21acec5c");
    EXPECT_EQ(Sweep<Skein512UbiContext>(64, {Skein512Init, Skein512Update, Skein512Close}), "3a7af713f903939b");
}

// The expected values come from a separate program that pads messages as strings of single bits.
TEST(ChainHashes, PadAfterTheLastBitOfTheMessage)
{
    EXPECT_EQ(SweepOfBits<BlakeSmallContext>(28, {Blake224Init, Blake224Update, Blake224CloseBits}),
              "a4f59121bb9f3552");
    EXPECT_EQ(SweepOfBits<BlakeSmallContext>(32, {Blake256Init, Blake256Update, Blake256CloseBits}),
              "9d1ae514f9288b45");
    EXPECT_EQ(SweepOfBits<BlakeBigContext>(48, {Blake384Init, Blake384Update, Blake384CloseBits}), "0037f2e8da07fede");
    EXPECT_EQ(SweepOfBits<BlakeBigContext>(64, {Blake512Init, Blake512Update, Blake512CloseBits}), "b358cae8a611df5b");
    EXPECT_EQ(SweepOfBits<BmwSmallContext>(28, {Bmw224Init, Bmw224Update, Bmw224CloseBits}), "f083841f3208e995");
    EXPECT_EQ(SweepOfBits<BmwSmallContext>(32, {Bmw256Init, Bmw256Update, Bmw256CloseBits}), "7c3d573301a68978");
    EXPECT_EQ(SweepOfBits<BmwBigContext>(48, {Bmw384Init, Bmw384Update, Bmw384CloseBits}), "97b977302fc378e6");
    EXPECT_EQ(SweepOfBits<BmwBigContext>(64, {Bmw512Init, Bmw512Update, Bmw512CloseBits}), "267336b7a41652a2");
    EXPECT_EQ(SweepOfBits<KeccakSpongeContext>(28, {Keccak224Init, Keccak224Update, Keccak224CloseBits}),
              "2faf489c09a0479e");
    EXPECT_EQ(SweepOfBits<KeccakSpongeContext>(32, {Keccak256Init, Keccak256Update, Keccak256CloseBits}),
              "a199bbc99d64f664");
    EXPECT_EQ(SweepOfBits<KeccakSpongeContext>(48, {Keccak384Init, Keccak384Update, Keccak384CloseBits}),
              "fdd87c62af594b0b");
    EXPECT_EQ(SweepOfBits<KeccakSpongeContext>(64, {Keccak512Init, Keccak512Update, Keccak512CloseBits}),
              "c49fbe68ecc01488");
    EXPECT_EQ(SweepOfBits<Skein512UbiContext>(28, {Skein224Init, Skein224Update, Skein224CloseBits}),
              "0dacb099b5ba2b95");
    EXPECT_EQ(SweepOfBits<Skein512UbiContext>(32, {Skein256Init, Skein256Update, Skein256CloseBits}),
              "2b2eeb9309a29a91");
    EXPECT_EQ(SweepOfBits<Skein512UbiContext>(48, {Skein384Init, Skein384Update, Skein384CloseBits}),
              "e0f69ab0e5834198");
    EXPECT_EQ(SweepOfBits<Skein512UbiContext>(64, {Skein512Init, Skein512Update, Skein512CloseBits}),
              "0d3d620bd85bfdae");
}

// Empty, because typed tests need a class template to hang on; the family under test arrives as
// TypeParam.
template<typename Family>
class ChainHashFamily : public testing::Test
{};
using Families = testing::Types<Blake<512>, Bmw<512>, Keccak<512>, Skein<512>>;
TYPED_TEST_SUITE(ChainHashFamily, Families);

TYPED_TEST(ChainHashFamily, DoesNotCareHowAMessageIsCut)
{
    std::vector<unsigned char> message(600);
    // The values wrap at 256, so byte 256 is 0 again.
    std::iota(message.begin(), message.end(), 0);
    typename TypeParam::Context ctx;
    TypeParam::Init(ctx);
    // Chosen around the block sizes: 64 bytes for Skein-512, 72 for Keccak-512, 128 for BLAKE-512
    // and BMW-512. 129 goes one byte past the largest, and 600 spans several blocks of each.
    for (const size_t length : {1, 64, 72, 128, 129, 600}) {
        std::array<unsigned char, 64> whole, digest;
        TypeParam::Update(ctx, message.data(), length);
        TypeParam::Close(ctx, whole.data());
        // Both ends are included, so one of the two pieces may be empty. There is no Init between
        // the rounds: a Close that left anything behind would spoil the next digest.
        for (size_t nCut = 0; nCut <= length; ++nCut) {
            TypeParam::Update(ctx, message.data(), nCut);
            TypeParam::Update(ctx, message.data() + nCut, length - nCut);
            TypeParam::Close(ctx, digest.data());
            ASSERT_EQ(digest, whole) << length << " bytes cut after " << nCut;
        }
    }
}

#ifdef __x86_64__

TEST(Bmw, FormsAgree)
{
    // Without this check the call below would stop the program with an illegal instruction on an
    // older processor.
    if (!bmw_forms::HasAvx512())
        GTEST_SKIP() << "no AVX-512";
    std::mt19937_64 random(42);
    uint64_t m[16], h[16], fast[16];
    for (int i = 0; i < 1000; ++i) {
        // std::ref matters here: a copy of the generator would leave the original where it was, so
        // `h` would get the same words as `m`, in every round.
        std::ranges::generate(m, std::ref(random));
        std::ranges::generate(h, std::ref(random));
        bmw_forms::CompressWithAvx512(m, h, fast);
        // Writes over `h`, which also tests that `out` may be `h`. It therefore has to come after
        // the fast form, which needs the old value.
        bmw_forms::CompressPortably(m, h, h);
        ASSERT_THAT(fast, testing::ElementsAreArray(h));
    }
}

TEST(Keccak, FormsAgree)
{
    if (!keccak_forms::HasBmi())
        GTEST_SKIP() << "no BMI";
    // Both states start at zero and are not reset, so each round permutes the result of the one
    // before, and 1000 different inputs need no random numbers.
    uint64_t state[25] = {}, fast[25] = {};
    for (int i = 0; i < 1000; ++i) {
        keccak_forms::PermuteWithBmi(fast);
        keccak_forms::PermutePortably(state);
        // Stops at the first difference, since the states would stay apart from there on.
        ASSERT_THAT(fast, testing::ElementsAreArray(state));
    }
}

#endif
