#include "hashing/blake.h"
#include "hashing/bmw.h"
#include "hashing/keccak.h"
#include "hashing/skein.h"
#include "hashing/sweep_for_tests.h"

#include <gtest/gtest.h>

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
