/*
 * Builds the key in blocks of 32 bytes, each the XOR of a chain of HMACs, and continues from
 * copies of `keyed` and `salted` so that password and salt are hashed in only once.
 */
#include "hashing/pbkdf2.h"

#include "hashing/hmac.h"

#include <algorithm>

void Pbkdf2HmacSha256(std::span<const unsigned char> password, std::span<const unsigned char> salt,
                      uint64_t nIterations, std::span<unsigned char> out)
{
    const CHmacSha256Hasher keyed(password.data(), password.size());
    CHmacSha256Hasher salted = keyed;
    salted.Write(salt);

    unsigned char link[CHmacSha256Hasher::OUTPUT_SIZE];
    unsigned char sum[sizeof link];
    for (uint32_t nBlock = 1; !out.empty(); ++nBlock) {
        unsigned char number[4];
        WriteBigEndian(number, nBlock);
        CHmacSha256Hasher(salted).Write(number).Finish(link);
        std::copy(std::begin(link), std::end(link), sum);
        // Starts at 1 since the first link is already in `sum`; 0 iterations give the same as 1.
        for (uint64_t i = 1; i < nIterations; ++i) {
            CHmacSha256Hasher(keyed).Write(link).Finish(link);
            for (size_t j = 0; j < sizeof sum; ++j)
                sum[j] ^= link[j];
        }
        // The last block may be cut: 40 bytes take 32 and then 8.
        const size_t nUsed = std::min(out.size(), sizeof sum);
        std::copy_n(sum, nUsed, out.begin());
        out = out.subspan(nUsed);
    }
    CleanseMemory(link, sizeof link);
    CleanseMemory(sum, sizeof sum);
}
