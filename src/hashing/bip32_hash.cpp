/*
 * Computes HMAC-SHA512, keyed with the chain code, over 37 bytes: header, key data and the child
 * number in big-endian order.
 */
#include "hashing/bip32_hash.h"

#include "hashing/hmac.h"

void Bip32ChildHash(const uint256& chainCode, uint32_t nChild, unsigned char header, const unsigned char* keyData,
                    unsigned char* out)
{
    unsigned char index[4];
    WriteBigEndian(index, nChild);
    CHmacSha512Hasher(chainCode.data(), chainCode.size())
        .Write(&header, 1)
        .Write(keyData, 32)
        .Write(index, sizeof index)
        .Finish(out);
}
