#include "foundation/data_stream.h"
#include "hashing/double_sha256.h"
#include "hashing/hashing_stream.h"
#include "hashing/sha256_forms.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <random>
#include <vector>

TEST(DoubleSha256, HashesTheEmptyMessage)
{
    EXPECT_EQ(DoubleSha256({}).ToHexInMemoryOrder(),
              "5df6e0e2761359d30a8275058e299fcc0381534545f55cf43e41983f5d4c9456");
}

namespace {

std::vector<unsigned char> RandomLevel(size_t nPairs)
{
    std::mt19937 random(1);
    std::vector<unsigned char> level(64 * nPairs);
    std::generate(level.begin(), level.end(), std::ref(random));
    return level;
}

// The next level of a merkle tree in place of the first half of `level`, one pair after the other.
std::vector<unsigned char> HashedOneByOne(std::vector<unsigned char> level)
{
    for (size_t i = 0; i < level.size() / 64; ++i) {
        const uint256 hash = DoubleSha256({&level[64 * i], 64});
        std::copy(hash.begin(), hash.end(), &level[32 * i]);
    }
    return level;
}

} // namespace

// Several pairs are hashed at once and the rest one by one.
TEST(DoubleSha256Pairs, HashesAnyNumberOfPairsInPlace)
{
    for (size_t nPairs = 0; nPairs <= 50; ++nPairs) {
        auto level = RandomLevel(nPairs);
        const auto expected = HashedOneByOne(level);
        DoubleSha256Pairs(level.data(), level.data(), nPairs);
        EXPECT_EQ(level, expected) << nPairs;
    }
}

#ifdef __x86_64__
// The form for other processors than this one must be right as well.
TEST(DoubleSha256Pairs, HashesEightPairsAtOnce)
{
    if (!__builtin_cpu_supports("avx2"))
        GTEST_SKIP();
    auto level = RandomLevel(8);
    const auto expected = HashedOneByOne(level);
    sha256_forms::Hash8Pairs(level.data(), level.data());
    EXPECT_EQ(level, expected);
}
#endif

TEST(HashingStream, HashesWhatAStreamWouldHold)
{
    const std::vector<unsigned char> script(300, 7);
    CDataStream bytes(STREAM_HASH, 0);
    bytes << uint32_t{0x04030201} << script;
    CHashingStream stream(STREAM_HASH, 0);
    stream << uint32_t{0x04030201} << script;
    EXPECT_EQ(stream.GetHash(), DoubleSha256(bytes.begin(), bytes.end()));
    EXPECT_EQ(SerializedHash(bytes, STREAM_HASH, 0), DoubleSha256(bytes.begin(), bytes.end()));
}
