#pragma once

#include "foundation/encodings.h"

#include <openssl/evp.h>

#include <string>
#include <vector>

// The digests of all messages of 0 to 260 bytes that count upwards (0 to 250, then again from 0), joined and
// hashed with SHA-256: one short value that fails when any padding or block edge is wrong.
// `hash(data, length, destination)` writes one digest of `nDigestSize` bytes. Returns the first 8 bytes in hex.
template<typename Hash>
std::string SweepDigest(size_t nDigestSize, Hash hash)
{
    constexpr size_t nLongest = 260;
    std::vector<unsigned char> message(nLongest);
    for (size_t i = 0; i < nLongest; ++i)
        message[i] = static_cast<unsigned char>(i % 251);

    std::vector<unsigned char> digests((nLongest + 1) * nDigestSize);
    for (size_t length = 0; length <= nLongest; ++length)
        hash(message.data(), length, digests.data() + length * nDigestSize);

    unsigned char sha256[32];
    EVP_Digest(digests.data(), digests.size(), sha256, nullptr, EVP_sha256(), nullptr);
    return HexEncode({sha256, 8});
}
