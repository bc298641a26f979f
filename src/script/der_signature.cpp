/*
 * Turns a loosely encoded DER signature into the library's form. The header is skipped, r and s
 * are read as spans into the input without their leading zeros, and both are then laid out as 64
 * fixed bytes for the library to parse. What is accepted here decides which signatures count as
 * valid, so the function must not become stricter or looser.
 */
#include "script/der_signature.h"

#include <algorithm>

namespace {

using Bytes = std::span<const unsigned char>;

// Empty when all bytes are zero, so the number 0 has no digits.
Bytes WithoutLeadingZeros(Bytes bytes)
{
    return {std::find_if(bytes.begin(), bytes.end(), [](unsigned char byte) { return byte != 0; }), bytes.end()};
}

// In both functions `rest` moves behind what was read. A length byte with bit 7 set counts the bytes that
// hold the length.

bool SkipSequenceHeader(Bytes& rest)
{
    if (rest.size() < 2 || rest[0] != 0x30)
        return false;
    // The length itself is not looked at, just stepped over: 0x30 0x45 has no further length
    // bytes, 0x30 0x81 0x45 has one.
    const size_t nLengthBytes = rest[1] & 0x80 ? rest[1] & 0x7f : 0;
    rest = rest.subspan(2);
    if (nLengthBytes > rest.size())
        return false;
    rest = rest.subspan(nLengthBytes);
    return true;
}

bool ReadInteger(Bytes& rest, Bytes& number)
{
    if (rest.size() < 2 || rest[0] != 0x02)
        return false;
    size_t nLength = rest[1];
    rest = rest.subspan(2);
    if (nLength & 0x80) {
        const size_t nLengthBytes = nLength & 0x7f;
        if (nLengthBytes > rest.size())
            return false;
        // Zeros in front do not count towards the limit of three bytes, which keeps nLength below
        // 2^24. For example, 0x82 0x00 0x21 means 33.
        const Bytes lengthBytes = WithoutLeadingZeros(rest.first(nLengthBytes));
        if (lengthBytes.size() > 3)
            return false;
        rest = rest.subspan(nLengthBytes);
        nLength = 0;
        for (const unsigned char byte : lengthBytes)
            nLength = nLength << 8 | byte;
    }
    if (nLength > rest.size())
        return false;
    // Drops the zero that DER puts before a number whose top bit is set, so 33 bytes become 32.
    number = WithoutLeadingZeros(rest.first(nLength));
    rest = rest.subspan(nLength);
    return true;
}

} // namespace

bool ParseDerSignatureLax(std::span<const unsigned char> der, secp256k1_ecdsa_signature& signature)
{
    static constexpr unsigned char kZeros[64] = {};
    // Set first, so that the caller gets a defined signature even when this returns false.
    secp256k1_ecdsa_signature_parse_compact(secp256k1_context_static, &signature, kZeros);

    Bytes r, s;
    if (!SkipSequenceHeader(der) || !ReadInteger(der, r) || !ReadInteger(der, s))
        return false;
    // More than 32 digits without leading zeros cannot fit. The numbers were there, so the answer
    // is true, with the zeros from above.
    if (r.size() > 32 || s.size() > 32)
        return true;
    unsigned char compact[64] = {};
    // Big-endian and aligned to the right: r ends at byte 32, s at byte 64. An r of 31 bytes
    // starts at 1.
    std::copy(r.begin(), r.end(), compact + 32 - r.size());
    std::copy(s.begin(), s.end(), compact + 64 - s.size());
    // Fails when r or s is not below the order of the curve.
    if (!secp256k1_ecdsa_signature_parse_compact(secp256k1_context_static, &signature, compact))
        secp256k1_ecdsa_signature_parse_compact(secp256k1_context_static, &signature, kZeros);
    return true;
}
