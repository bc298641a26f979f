#pragma once

#include <array>
#include <bit>
#include <compare>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>

static_assert(std::endian::native == std::endian::little, "Numbers are stored and hashed as they lie in memory.");

// Thrown by construction from a byte range of the wrong size, and by division by zero.
class uint_error : public std::runtime_error
{
public:
    using std::runtime_error::runtime_error;
};

template<typename T>
concept FactorThatWouldBeCut = std::floating_point<T> || (std::integral<T> && sizeof(T) > sizeof(uint32_t));

// An unsigned number of BITS bits, a plain value that starts at zero.
//
// Its bytes in memory run from the least significant to the most significant; a hash is stored just as
// the hash function wrote it. Texts run the other way, as numbers are read.
template<unsigned BITS>
class base_uint
{
public:
    static constexpr size_t SIZE = BITS / 8;
    static constexpr size_t WORDS = BITS / 32;

    constexpr base_uint() = default;
    constexpr base_uint(uint64_t n) : words{static_cast<uint32_t>(n), static_cast<uint32_t>(n >> 32)} {}

    // The bytes in memory order. Throws uint_error unless there are exactly SIZE of them.
    explicit base_uint(std::span<const unsigned char> bytes);
    // As FromHexText.
    template<std::convertible_to<std::string_view> Text>
    explicit base_uint(const Text& hex)
    {
        FromHexText(hex);
    }

    // Sets the number from hex digits, after optional white space and "0x". Never fails: the first other
    // character ends the text, digits beyond the width are dropped at the left, and no digits give zero.
    base_uint& FromHexText(std::string_view hex);

    // All digits, lower case, most significant first.
    std::string ToHex() const;
    std::string ToText() const { return ToHex(); }
    // The bytes as they lie in memory, least significant first.
    std::string ToHexInMemoryOrder() const;

    unsigned char* begin() { return reinterpret_cast<unsigned char*>(words.data()); }
    unsigned char* end() { return begin() + SIZE; }
    unsigned char* data() { return begin(); }
    const unsigned char* begin() const { return reinterpret_cast<const unsigned char*>(words.data()); }
    const unsigned char* end() const { return begin() + SIZE; }
    const unsigned char* data() const { return begin(); }
    static constexpr size_t size() { return SIZE; }

    bool IsNull() const { return *this == base_uint(); }
    void SetNull() { words.fill(0); }

    // -1, 0 or 1, by value.
    int Compare(const base_uint& other) const
    {
        for (size_t i = WORDS; i-- > 0;)
            if (words[i] != other.words[i])
                return words[i] < other.words[i] ? -1 : 1;
        return 0;
    }

    friend bool operator==(const base_uint& a, const base_uint& b) { return std::memcmp(&a, &b, SIZE) == 0; }
    friend std::strong_ordering operator<=>(const base_uint& a, const base_uint& b) { return a.Compare(b) <=> 0; }

    // The least significant 64 bits.
    uint64_t Low64() const { return words[0] | uint64_t{words[1]} << 32; }
    bool EqualsLow64(uint64_t n) const { return *this == base_uint(n); }
    // The position of the highest set bit plus one; 0 for zero.
    unsigned BitCount() const;
    double ToDouble() const;

    // Arithmetic wraps at the width. Division by zero throws uint_error. A factor of 64 bits is written uint256(n).
    base_uint& operator+=(const base_uint& b);
    base_uint& operator-=(const base_uint& b) { return *this += -b; }
    base_uint& operator*=(uint32_t b);
    template<FactorThatWouldBeCut T>
    base_uint& operator*=(T b) = delete;
    base_uint& operator*=(const base_uint& b);
    base_uint& operator/=(const base_uint& b);
    base_uint& operator<<=(unsigned shift);
    base_uint& operator>>=(unsigned shift);
    base_uint& operator&=(const base_uint& b);
    base_uint& operator|=(const base_uint& b);
    base_uint& operator^=(const base_uint& b);
    base_uint& operator++() { return *this += base_uint(1); }
    base_uint operator~() const;
    base_uint operator-() const { return ~*this += base_uint(1); }

    friend base_uint operator+(base_uint a, const base_uint& b) { return a += b; }
    friend base_uint operator-(base_uint a, const base_uint& b) { return a -= b; }
    friend base_uint operator*(base_uint a, uint32_t b) { return a *= b; }
    template<FactorThatWouldBeCut T>
    friend base_uint operator*(base_uint a, T b) = delete;
    friend base_uint operator*(base_uint a, const base_uint& b) { return a *= b; }
    friend base_uint operator/(base_uint a, const base_uint& b) { return a /= b; }
    friend base_uint operator<<(base_uint a, unsigned shift) { return a <<= shift; }
    friend base_uint operator>>(base_uint a, unsigned shift) { return a >>= shift; }
    friend base_uint operator&(base_uint a, const base_uint& b) { return a &= b; }
    friend base_uint operator|(base_uint a, const base_uint& b) { return a |= b; }
    friend base_uint operator^(base_uint a, const base_uint& b) { return a ^= b; }

    // Sets the number from the compact form of a target ("nBits"): one byte of length, three of mantissa with
    // a sign bit. The number holds the magnitude whatever the flags say; either flag may be null.
    base_uint& FromCompact(uint32_t nCompact, bool* pNegativeOut = nullptr, bool* pOverflowOut = nullptr)
        requires(BITS == 256);
    uint32_t ToCompact(bool fAsNegative = false) const
        requires(BITS == 256);

    // A hash for tables whose keys strangers choose: they cannot aim at one bucket without the salt.
    uint64_t SaltedHash(const base_uint& salt) const
        requires(BITS == 256);

private:
    std::array<uint32_t, WORDS> words{}; // the least significant word first
};

using num160 = base_uint<160>;
using uint256 = base_uint<256>;
using num512 = base_uint<512>;

extern template class base_uint<160>;
extern template class base_uint<256>;
extern template class base_uint<512>;

static_assert(sizeof(uint256) == 32 && alignof(uint256) == 4, "A block header is 80 bytes without padding.");
