/*
 * Checks the proof-of-work hash in two ways. Fixed values pin an empty message and 80 zero bytes.
 * A second test builds the same chain from the streaming Init, Update and Close of the six
 * families, and so holds the one-call functions that QuarkPowHash uses to them.
 */
#include "hashing/blake.h"
#include "hashing/bmw.h"
#include "hashing/groestl.h"
#include "hashing/jh.h"
#include "hashing/keccak.h"
#include "hashing/quark.h"
#include "hashing/skein.h"

#include <gtest/gtest.h>

#include <set>
#include <vector>

namespace {

using Digest = std::vector<unsigned char>;

template<typename Family>
Digest Hash(const Digest& message)
{
    typename Family::Context ctx;
    Family::Init(ctx);
    Family::Update(ctx, message.data(), message.size());
    Digest digest(64);
    Family::Close(ctx, digest.data());
    return digest;
}

} // namespace

TEST(HeaderHash, MatchesTheKnownValues)
{
    const unsigned char zeros[80] = {};
    EXPECT_EQ(QuarkPowHash(zeros, zeros).ToText(), "9c7d513ab01c44694f7bc7c6a7e269a3eced7b2be24d8663835bf35a3bf10008");
    EXPECT_EQ(QuarkPowHash(zeros, zeros + 80).ToText(),
              "02067fe51503a2f5ebb46b8a06f185fb8763a5d3d758eee11a3a0ea055823d63");
}

TEST(HeaderHash, TakesTheRightFunctionsOnEveryPath)
{
    std::set<std::string> paths;
    for (unsigned char i = 0; i < 40; ++i) {
        // Odd i gives 80 bytes and even i gives i bytes, from none to 38, so both ways through
        // HashInput are taken.
        const Digest message(i % 2 ? 80 : i, i);
        std::string path;
        // Notes the choice as well as making it: three calls leave a path such as 101.
        const auto fSet = [&path](const Digest& digest) {
            path += digest[0] & 8 ? '1' : '0';
            return path.back() == '1';
        };
        Digest digest = Hash<Bmw<512>>(Hash<Blake<512>>(message));
        digest = fSet(digest) ? Hash<Groestl<512>>(digest) : Hash<Skein<512>>(digest);
        digest = Hash<Jh<512>>(Hash<Groestl<512>>(digest));
        digest = fSet(digest) ? Hash<Blake<512>>(digest) : Hash<Bmw<512>>(digest);
        digest = Hash<Skein<512>>(Hash<Keccak<512>>(digest));
        digest = fSet(digest) ? Hash<Keccak<512>>(digest) : Hash<Jh<512>>(digest);
        paths.insert(path);

        digest.resize(32);
        EXPECT_EQ(QuarkPowHash(message.data(), message.data() + message.size()), uint256(digest)) << path;
    }
    // Three choices of two make eight paths; fewer would mean that some combination went untested.
    EXPECT_EQ(paths.size(), 8U);
}
