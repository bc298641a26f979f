/*
 * Feeds the 32 bytes of the SHA-256, not their hex digits, into RIPEMD-160, which leaves 20.
 */
#include "script/hash160.h"

#include "hashing/ripemd160.h"
#include "hashing/sha256.h"

num160 Hash160(std::span<const unsigned char> data)
{
    uint256 sha256;
    CSha256Hasher().Write(data.data(), data.size()).Finish(sha256.data());
    num160 hash;
    CRipemd160Hasher().Write(sha256.data(), sha256.size()).Finish(hash.data());
    return hash;
}
