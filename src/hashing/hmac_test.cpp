/*
 * Compares both HMAC hashers with OpenSSL over the same 100 bytes, for each key length from 0 to
 * 140.
 */
#include "hashing/hmac.h"

#include <gtest/gtest.h>
#include <openssl/hmac.h>

// Keys up to one block are used as they are, a longer one is hashed first.
TEST(Hmac, AgreesWithOpenSslForKeysOfEveryLength)
{
    // 140 exceeds the blocks of both hashes, 64 and 128 bytes, so each also meets keys that must
    // be hashed first.
    unsigned char bytes[140];
    for (size_t i = 0; i < sizeof bytes; ++i)
        bytes[i] = static_cast<unsigned char>(i * 7 + 1);
    for (size_t nKey = 0; nKey <= sizeof bytes; ++nKey) {
        unsigned char out[64], expected[64];
        CHmacSha256Hasher(bytes, nKey).Write(bytes, 50).Write(bytes + 50, 50).Finish(out);
        HMAC(EVP_sha256(), bytes, static_cast<int>(nKey), bytes, 100, expected, nullptr);
        ASSERT_TRUE(std::equal(out, out + 32, expected)) << nKey;

        CHmacSha512Hasher(bytes, nKey).Write(bytes, 100).Finish(out);
        HMAC(EVP_sha512(), bytes, static_cast<int>(nKey), bytes, 100, expected, nullptr);
        ASSERT_TRUE(std::equal(out, out + 64, expected)) << nKey;
    }
}
