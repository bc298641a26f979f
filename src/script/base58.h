#pragma once

#include "foundation/secure_memory.h"

#include <concepts>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Base58: a long number as text that survives being copied by hand, without the characters that look alike.
// Each zero byte in front of the number is a "1" in front of the text.

std::string EncodeBase58Text(std::span<const unsigned char> bytes);
// With 4 bytes of checksum behind the data.
std::string EncodeBase58WithChecksum(std::span<const unsigned char> data);

// White space around the text is skipped. False, with `out` unchanged, for any other character, and for more than
// `nMaxDigits`: whoever takes text from outside sets a limit, since the work grows with the square of the length.
bool DecodeBase58Text(std::string_view text, std::vector<unsigned char>& out, size_t nMaxDigits = SIZE_MAX);
// The bytes of an encrypted key in lower-case hex; empty when the text is no Base58 or too long for a key.
std::string DecodeBase58ToHex(std::string_view text);

// What addresses and exported keys have in common: a prefix that tells the network and the kind, and the data, written
// in Base58 with a checksum. `Bytes` is SecureBytes when the data is a secret, which then never leaves locked memory.
template<typename Bytes>
class CBase58Payload
{
public:
    void SetData(std::span<const unsigned char> prefix, std::span<const unsigned char> data);

    // False, with an empty payload, when the text is mistyped or far too long.
    bool SetBase58Text(std::string_view text, size_t nPrefixBytes = 1);

    // For display; of a secret, this is an unguarded copy.
    std::string ToBase58() const;
    SecureString ToSecureBase58() const
        requires(std::same_as<Bytes, SecureBytes>);

    // -1, 0 or 1: by the prefix, then by the data.
    int Compare(const CBase58Payload& other) const;
    friend bool operator==(const CBase58Payload& a, const CBase58Payload& b) { return a.Compare(b) == 0; }
    friend auto operator<=>(const CBase58Payload& a, const CBase58Payload& b) { return a.Compare(b) <=> 0; }

protected:
    std::vector<unsigned char> vchPrefix;
    Bytes vchData;
};

extern template class CBase58Payload<std::vector<unsigned char>>;
extern template class CBase58Payload<SecureBytes>;
