/*
 * Holds the hash to fixed values, with several seeds, for lengths that leave zero to three bytes
 * after the last whole word.
 */
#include "hashing/murmur3.h"

#include <gtest/gtest.h>

#include <string_view>

TEST(Murmur3Hash, GivesThePublishedValuesForEveryTail)
{
    using namespace std::string_view_literals;
    // The last two texts go through whole words and a tail together: 13 bytes are three words and
    // one byte, 43 are ten and three.
    const struct
    {
        uint32_t seed;
        std::string_view text;
        uint32_t expected;
    } cases[] = {
        {0, ""sv, 0},
        {1, ""sv, 0x514e28b7},
        {0xffffffff, ""sv, 0x81f16f39},
        {0, "\x21"sv, 0x72661cf4},
        {0, "\x21\x43"sv, 0xa0f7b07a},
        {0, "\x21\x43\x65"sv, 0x7e4a8634},
        {0, "\x21\x43\x65\x87"sv, 0xf55b516b},
        {0x5082edee, "\x21\x43\x65\x87"sv, 0x2362f9de},
        {0, "\xff\xff\xff\xff"sv, 0x76293b50},
        {0x9747b28c, "Hello, world!"sv, 0x24884cba},
        {0x9747b28c, "The quick brown fox jumps over the lazy dog"sv, 0x2fa826cd},
    };
    for (const auto& [seed, text, expected] : cases)
        EXPECT_EQ(Murmur3Hash(seed, {reinterpret_cast<const unsigned char*>(text.data()), text.size()}), expected)
            << text;
}
