#include "hashing/double_sha256.h"

#include "hashing/sha256.h"

uint256 DoubleSha256(std::span<const unsigned char> data)
{
    uint256 hash;
    CSha256Hasher hasher;
    hasher.Write(data).Finish(hash.data());
    hasher.Reset().Write(hash.data(), hash.size()).Finish(hash.data());
    return hash;
}

uint256 DoubleSha256(const unsigned char* begin, const unsigned char* end)
{
    return DoubleSha256({begin, end});
}

void DoubleSha256Pairs(unsigned char* out, const unsigned char* in, size_t nPairs)
{
    for (; nPairs > 0; --nPairs, in += 64, out += 32) {
        const uint256 hash = DoubleSha256({in, 64});
        std::memcpy(out, hash.data(), hash.size());
    }
}
