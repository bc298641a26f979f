/*
 * Converts between a bare 32-byte secret and the DER form of a private key. Writing joins two
 * constant blocks with the secret and the public key, so no length is ever computed. Reading is
 * looser: it walks over the outer header and the version, takes the secret and ignores the rest.
 * Each length is compared with the bytes that remain before anything is read by it.
 */
#include "script/der_private_key.h"

#include "foundation/assertion.h"

#include <algorithm>

namespace {

// clang-format off
constexpr unsigned char kBeforeSecret[] = {
    0x30, 0x81, 0xd3, // sequence of 211 bytes
    0x02, 0x01, 0x01, // version 1
    0x04, 0x20,       // 32 bytes: the secret
};

// The lengths are fixed and fit a compressed key alone. At the end, 0x24 = 36 covers the two
// header bytes 0x03 0x22 and 0x22 = 34 bytes of content: a zero for the unused bits and the 33 of
// the key.
constexpr unsigned char kBeforePubKey[] = {
    0xa0, 0x81, 0x85, 0x30, 0x81, 0x82, // the curve, in 130 bytes
    0x02, 0x01, 0x01,                   // version 1
    0x30, 0x2c,                         // its field: integers modulo a prime
    0x06, 0x07, 0x2a, 0x86, 0x48, 0xce, 0x3d, 0x01, 0x01,
    0x02, 0x21, 0x00,
    0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff,
    0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xfe, 0xff, 0xff, 0xfc, 0x2f,
    0x30, 0x06, 0x04, 0x01, 0x00, 0x04, 0x01, 0x07, // a = 0, b = 7
    0x04, 0x21,                                     // the generator
    0x02,
    0x79, 0xbe, 0x66, 0x7e, 0xf9, 0xdc, 0xbb, 0xac, 0x55, 0xa0, 0x62, 0x95, 0xce, 0x87, 0x0b, 0x07,
    0x02, 0x9b, 0xfc, 0xdb, 0x2d, 0xce, 0x28, 0xd9, 0x59, 0xf2, 0x81, 0x5b, 0x16, 0xf8, 0x17, 0x98,
    0x02, 0x21, 0x00,                               // its order
    0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xff, 0xfe,
    0xba, 0xae, 0xdc, 0xe6, 0xaf, 0x48, 0xa0, 0x3b, 0xbf, 0xd2, 0x5e, 0x8c, 0xd0, 0x36, 0x41, 0x41,
    0x02, 0x01, 0x01,                               // cofactor 1
    0xa1, 0x24, 0x03, 0x22, 0x00,                   // 33 bytes: the public key
};
// clang-format on

} // namespace

SecureBytes WriteDerPrivateKey(std::span<const unsigned char> secret, const CPubKey& pubkey)
{
    // Other sizes would contradict the lengths written in the constant blocks.
    ASSERT(secret.size() == 32 && pubkey.IsCompressed());
    SecureBytes der;
    // Room for all 8 + 32 + 141 + 33 = 214 bytes, which is the 3 bytes of the outer header and the
    // 211 it announces. With that reserved, the vector never moves while it holds the secret.
    der.reserve(sizeof kBeforeSecret + secret.size() + sizeof kBeforePubKey + pubkey.size());
    der.insert(der.end(), std::begin(kBeforeSecret), std::end(kBeforeSecret));
    der.insert(der.end(), secret.begin(), secret.end());
    der.insert(der.end(), std::begin(kBeforePubKey), std::end(kBeforePubKey));
    der.insert(der.end(), pubkey.begin(), pubkey.end());
    return der;
}

SecureBytes ReadDerPrivateKey(std::span<const unsigned char> der)
{
    // A sequence whose length stands in one or two bytes.
    if (der.size() < 2 || der[0] != 0x30 || (der[1] != 0x81 && der[1] != 0x82))
        return {};
    // The low bits count the length bytes: 0x81 gives 1, 0x82 gives 2.
    const size_t nLengthBytes = der[1] & 0x7f;
    der = der.subspan(2);
    if (der.size() < nLengthBytes)
        return {};
    // Big-endian: 0x81 0xd3 means 211, and 0x82 0x01 0x13 means 1 * 256 + 19 = 275.
    const size_t nLength = nLengthBytes == 2 ? der[0] << 8 | der[1] : der[0];
    der = der.subspan(nLengthBytes);
    if (der.size() < nLength)
        return {};

    // Version 1, then up to 32 bytes.
    static constexpr unsigned char kVersion[] = {0x02, 0x01, 0x01};
    // Five bytes are needed: three for the version, then the tag 0x04 of a byte string and its
    // length.
    if (der.size() < 5 || !std::equal(std::begin(kVersion), std::end(kVersion), der.begin()) || der[3] != 0x04)
        return {};
    const size_t nSecret = der[4];
    der = der.subspan(5);
    // The limit of 32 also keeps the copy below inside the result, and rules out length bytes of
    // 0x80 and above.
    if (nSecret > 32 || der.size() < nSecret)
        return {};
    SecureBytes secret(32);
    // Aligned to the right, as the secret is a big-endian number: one of 31 bytes fills places 1
    // to 31 behind a zero. A length of 0 yields 32 zeros, not an empty result.
    std::copy_n(der.begin(), nSecret, secret.end() - nSecret);
    return secret;
}
