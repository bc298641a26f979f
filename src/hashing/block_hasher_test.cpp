/*
 * Checks CBlockHasher with SHA-1, SHA-512, RIPEMD-160 and two forms of SHA-256. Sweep boils the
 * digests of many messages down to a short string, which is compared with a constant, while Digest
 * hashes a single message, so that two hashers or two ways of cutting can be compared. RandomBytes
 * starts from a fixed seed, so a failure repeats.
 */
#include "hashing/block_hasher.h"
#include "hashing/ripemd160.h"
#include "hashing/sha1.h"
#include "hashing/sha256_forms.h"
#include "hashing/sha512.h"
#include "hashing/sweep_for_tests.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <random>
#include <vector>

namespace {

// SHA-256 as on a processor without instructions for it.
struct PortableSha256 : Sha256
{
    // Hides the Compress of Sha256, while the constants and State still come from there.
    // CBlockHasher calls Algorithm::Compress by name and so finds this one.
    static void Compress(State& state, const unsigned char* blocks, size_t nBlocks)
    {
        sha256_forms::CompressPortably(state, blocks, nBlocks);
    }
};
using CPortableSha256Hasher = CBlockHasher<PortableSha256>;

template<typename Hasher>
std::vector<unsigned char> Digest(std::span<const unsigned char> message)
{
    std::vector<unsigned char> digest(Hasher::OUTPUT_SIZE);
    Hasher().Write(message).Finish(digest.data());
    return digest;
}

template<typename Hasher>
std::string Sweep()
{
    return SweepDigest(Hasher::OUTPUT_SIZE, [](const unsigned char* data, size_t length, unsigned char* out) {
        Hasher().Write(data, length).Finish(out);
    });
}

std::vector<unsigned char> RandomBytes(size_t n)
{
    std::mt19937 random(1);
    std::vector<unsigned char> bytes(n);
    std::generate(bytes.begin(), bytes.end(), std::ref(random));
    return bytes;
}

} // namespace

TEST(BlockHashers, PadMessagesOfEveryLength)
{
    EXPECT_EQ(Sweep<CSha1Hasher>(), "ad438442dab3a1e0");
    EXPECT_EQ(Sweep<CSha256Hasher>(), "e6715709d028fcc8");
    EXPECT_EQ(Sweep<CPortableSha256Hasher>(), "e6715709d028fcc8");
    EXPECT_EQ(Sweep<CSha512Hasher>(), "bc0364962401146f");
    EXPECT_EQ(Sweep<CRipemd160Hasher>(), "51114b5bda9da45a");
}

TEST(BlockHashers, AgreeWithAndWithoutShaInstructions)
{
    // Covers both kinds of ending: 55 bytes leave just enough room in a 64-byte block for the mark
    // 0x80 and the length, 56 need a further block.
    for (size_t n = 0; n <= 300; ++n) {
        const auto message = RandomBytes(n);
        ASSERT_EQ(Digest<CSha256Hasher>(message), Digest<CPortableSha256Hasher>(message)) << n;
    }
}

template<typename Hasher>
class BlockHasher : public testing::Test
{};
using BlockHasherTypes =
    testing::Types<CSha1Hasher, CSha256Hasher, CPortableSha256Hasher, CSha512Hasher, CRipemd160Hasher>;
TYPED_TEST_SUITE(BlockHasher, BlockHasherTypes);

TYPED_TEST(BlockHasher, DoesNotCareHowAMessageIsCut)
{
    const auto message = RandomBytes(3 * TypeParam::BLOCK_SIZE + 7);
    const auto expected = Digest<TypeParam>(message);
    TypeParam hasher;
    for (size_t nFirst = 0; nFirst <= message.size(); ++nFirst) {
        for (const size_t nSecond : {size_t{0}, size_t{1}, TypeParam::BLOCK_SIZE}) {
            // Near the end the second piece is cut short: of 199 bytes, a first piece of 190 and a
            // second of 64 would reach 254, so nCut becomes 199 and the last piece is empty.
            const size_t nCut = std::min(nFirst + nSecond, message.size());
            std::vector<unsigned char> digest(TypeParam::OUTPUT_SIZE);
            // Finish leaves the old state and byte count behind; without Reset the next digest
            // would go on from them.
            hasher.Reset()
                .Write(message.data(), nFirst)
                .Write(message.data() + nFirst, nCut - nFirst)
                .Write(nullptr, 0)
                .Write(message.data() + nCut, message.size() - nCut)
                .Finish(digest.data());
            ASSERT_EQ(digest, expected) << nFirst << " " << nSecond;
        }
    }
}
