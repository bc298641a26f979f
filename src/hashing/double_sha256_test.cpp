#include "foundation/data_stream.h"
#include "hashing/double_sha256.h"
#include "hashing/hashing_stream.h"

#include <gtest/gtest.h>

#include <random>
#include <vector>

TEST(DoubleSha256, HashesTheEmptyMessage)
{
    EXPECT_EQ(DoubleSha256({}).ToHexInMemoryOrder(),
              "5df6e0e2761359d30a8275058e299fcc0381534545f55cf43e41983f5d4c9456");
}

// Every number of pairs, since several are hashed at once and the rest one by one.
TEST(DoubleSha256Pairs, HashesEachPairOnItsOwn)
{
    std::mt19937 random(1);
    for (size_t nPairs = 0; nPairs <= 70; ++nPairs) {
        std::vector<unsigned char> level(64 * nPairs + 1); // the last byte is nobody's
        for (unsigned char& byte : level)
            byte = static_cast<unsigned char>(random());
        std::vector<unsigned char> expected;
        for (size_t i = 0; i < nPairs; ++i) {
            const uint256 hash = DoubleSha256({&level[64 * i], 64});
            expected.insert(expected.end(), hash.begin(), hash.end());
        }
        const unsigned char sentinel = level.back();
        std::vector<unsigned char> out(32 * nPairs + 1, 0x5a);
        DoubleSha256Pairs(out.data(), level.data(), nPairs);
        EXPECT_TRUE(std::equal(expected.begin(), expected.end(), out.begin())) << nPairs;
        EXPECT_EQ(out.back(), 0x5a) << nPairs;

        DoubleSha256Pairs(level.data(), level.data(), nPairs);
        EXPECT_TRUE(std::equal(expected.begin(), expected.end(), level.begin())) << "in place: " << nPairs;
        EXPECT_EQ(level.back(), sentinel) << nPairs;
    }
}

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
