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
#include <functional>
#include <random>
#include <set>

namespace {

template<typename Context>
struct Operations
{
    void (&init)(Context&);
    void (&update)(Context&, const unsigned char*, size_t);
    void (&close)(Context&, unsigned char*);
};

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

} // namespace

TEST(ChainHashes, MatchThePublishedFunctionsAtEveryLength)
{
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

template<typename Family>
class ChainHashFamily : public testing::Test
{
protected:
    ChainHashFamily() : message(600)
    {
        std::mt19937 random(42);
        for (unsigned char& byte : message)
            byte = static_cast<unsigned char>(random());
        Family::Init(ctx);
    }

    std::string Close()
    {
        unsigned char digest[64];
        Family::Close(ctx, digest);
        return HexEncode(digest);
    }

    std::string HashWithBits(size_t length, unsigned char lastByte, unsigned nBits)
    {
        unsigned char digest[64];
        Family::Update(ctx, message.data(), length);
        Family::CloseBits(ctx, lastByte, nBits, digest);
        return HexEncode(digest);
    }

    std::vector<unsigned char> message;
    typename Family::Context ctx;
};
using Families = testing::Types<Blake<512>, Bmw<512>, Keccak<512>, Skein<512>>;
TYPED_TEST_SUITE(ChainHashFamily, Families);

TYPED_TEST(ChainHashFamily, DoesNotCareHowAMessageIsCut)
{
    for (const size_t length : {1, 64, 72, 128, 129, 600}) {
        TypeParam::Update(this->ctx, this->message.data(), length);
        const std::string whole = this->Close();
        for (size_t nCut = 0; nCut <= length; ++nCut) {
            TypeParam::Update(this->ctx, this->message.data(), nCut);
            TypeParam::Update(this->ctx, this->message.data() + nCut, length - nCut);
            ASSERT_EQ(this->Close(), whole) << length << " bytes cut after " << nCut;
        }
    }
}

TYPED_TEST(ChainHashFamily, CountsExtraBitsAndNothingBehindThem)
{
    for (const size_t length : {0, 55, 63, 64, 71, 111, 119, 127}) {
        std::set<std::string> digests;
        for (unsigned nBits = 0; nBits < 8; ++nBits) {
            const std::string digest = this->HashWithBits(length, 0, nBits);
            const auto behind = static_cast<unsigned char>(0xff >> nBits);
            EXPECT_EQ(this->HashWithBits(length, behind, nBits), digest) << length << " bytes and " << nBits << " bits";
            digests.insert(digest);
        }
        TypeParam::Update(this->ctx, this->message.data(), length);
        digests.insert(this->Close()); // the same as with no extra bits
        EXPECT_EQ(digests.size(), 8U) << length;
    }
}

TEST(Keccak, BecomesTheStandardHashWithItsTwoExtraBits)
{
    for (size_t length = 0; length < 300; ++length) {
        const std::vector<unsigned char> message(length, 0xa5);
        unsigned char expected[64], digest[64];
        EVP_Digest(message.data(), length, expected, nullptr, EVP_sha3_512(), nullptr);

        KeccakSpongeContext ctx;
        Keccak512Init(ctx);
        Keccak512Update(ctx, message.data(), length);
        Keccak512CloseBits(ctx, 0x80, 2, digest);
        ASSERT_EQ(HexEncode(digest), HexEncode(expected)) << length;
    }
}

#ifdef __x86_64__

TEST(Bmw, FormsAgree)
{
    if (!bmw_forms::HasAvx512())
        GTEST_SKIP() << "no AVX-512";
    std::mt19937_64 random(42);
    uint64_t m[16], h[16], fast[16];
    for (int i = 0; i < 1000; ++i) {
        std::ranges::generate(m, std::ref(random));
        std::ranges::generate(h, std::ref(random));
        bmw_forms::CompressWithAvx512(m, h, fast);
        bmw_forms::CompressPortably(m, h, h);
        ASSERT_THAT(fast, testing::ElementsAreArray(h));
    }
}

TEST(Keccak, FormsAgree)
{
    if (!keccak_forms::HasBmi())
        GTEST_SKIP() << "no BMI";
    uint64_t state[25] = {}, fast[25] = {};
    for (int i = 0; i < 1000; ++i) {
        keccak_forms::PermuteWithBmi(fast);
        keccak_forms::PermutePortably(state);
        ASSERT_THAT(fast, testing::ElementsAreArray(state));
    }
}

#endif
