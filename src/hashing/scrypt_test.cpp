/*
 * Holds both key derivations to known keys, compared as hex text. ScryptDeriveKey uses
 * Pbkdf2HmacSha256 for its first and last step, so when both tests fail, look at the latter first.
 * The last test asks for more memory than can be had.
 */
#include "foundation/encodings.h"
#include "hashing/pbkdf2.h"
#include "hashing/scrypt.h"

#include <gtest/gtest.h>

#include <new>
#include <string_view>
#include <vector>

namespace {

// Only a view: the text must outlive it, as the literals here do.
std::span<const unsigned char> Bytes(std::string_view text)
{
    return {reinterpret_cast<const unsigned char*>(text.data()), text.size()};
}

} // namespace

TEST(Pbkdf2HmacSha256, GivesThePublishedKeys)
{
    const struct
    {
        const char* password;
        const char* salt;
        unsigned nIterations;
        const char* key;
    } cases[] = {
        {"passwd", "salt", 1,
         "55ac046e56e3089fec1691c22544b605f94185216dde0465e68b9d57c20dacbc"
         "49ca9cccf179b645991664b39d77ef317c71b845b1e30bd509112041d3a19783"},
        {"password", "salt", 2, "ae4dd15d29b14bf4c77fd9a14866c327345ea2876893b7affdf216dca116ccdf194420c931367ec2"},
    };
    for (const auto& [password, salt, nIterations, key] : cases) {
        // Two hex digits make a byte: the first key is two whole blocks of 32 bytes, the second 40
        // bytes, which cuts its second block.
        std::vector<unsigned char> out(std::string_view(key).size() / 2);
        Pbkdf2HmacSha256(Bytes(password), Bytes(salt), nIterations, out);
        EXPECT_EQ(HexEncode(out), key) << password;
    }
}

TEST(ScryptDeriveKey, GivesThePublishedKeys)
{
    const struct
    {
        const char* password;
        const char* salt;
        uint32_t N, r, p;
        const char* key;
    } cases[] = {
        {"", "", 16, 1, 1,
         "77d6576238657b203b19ca42c18a0497f16b4844e3074ae8dfdffa3fede21442"
         "fcd0069ded0948f8326a753a0fc81f17e8d3e0fb2e0d3628cf35e20c38d18906"},
        {"password", "NaCl", 1024, 8, 16,
         "fdbabe1c9d3472007856e7190d01e9fe7c6ad7cbc8237830e77376634b373162"
         "2eaf30d92e22a3886ff109279d9830dac727afb94a83ee6d8360cbdfa2cc0640"},
    };
    for (const auto& [password, salt, N, r, p, key] : cases) {
        unsigned char out[64];
        ScryptDeriveKey(Bytes(password), Bytes(salt), out, N, r, p);
        EXPECT_EQ(HexEncode(out), key) << password;
    }
}

// A key that was never derived must not be taken for one.
TEST(ScryptDeriveKey, ThrowsWhenTheMemoryIsNotToBeHad)
{
    unsigned char out[64];
    // These arguments pass the assertions, as r * p is 2^29. The table would need 2^61 blocks of
    // 64 bytes, beyond PTRDIFF_MAX, so the throw comes before any allocation.
    EXPECT_THROW(ScryptDeriveKey(Bytes("password"), Bytes("salt"), out, 1U << 31, 1U << 29, 1), std::bad_alloc);
}
