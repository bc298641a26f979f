/*
 * Does the arithmetic, the conversions to text, double and compact form, and the salted hash of
 * the fixed-width numbers. The work runs over 32-bit words from the least significant up, with
 * carries kept in 64 bits; what passes the highest word is dropped, which makes results wrap.
 * Division regroups the words into 64-bit digits through ShiftedDigits. Multiplication, division
 * and the shifts build their result in place, so they copy their input before they clear the
 * number. The compact form rests on BitCount and the shifts.
 */
#include "foundation/uint256.h"

#include "foundation/assertion.h"
#include "foundation/encodings.h"

#include <algorithm>

namespace {

__extension__ using uint128 = unsigned __int128;

// The number as digits of 64 bits, the least significant first, shifted left by less than 64 bits, with one digit more.
template<size_t WORDS>
std::array<uint64_t, (WORDS + 1) / 2 + 1> ShiftedDigits(const std::array<uint32_t, WORDS>& words, unsigned nShift)
{
    // For 256 bits these are five digits, for 160 bits four, of which the third is half filled.
    // The extra digit takes the bits that the shift pushes out at the top.
    std::array<uint64_t, (WORDS + 1) / 2 + 1> digits{};
    uint64_t nBelow = 0;
    for (size_t i = 0; i < digits.size(); ++i) {
        uint64_t nDigit = 2 * i < WORDS ? words[2 * i] : 0;
        if (2 * i + 1 < WORDS)
            nDigit |= uint64_t{words[2 * i + 1]} << 32;
        // The shift to the right by 64 - nShift is done in two steps, because a single shift by 64
        // is undefined when nShift is 0. In two steps it then gives 0, as it should.
        digits[i] = nDigit << nShift | nBelow >> 1 >> (63 - nShift);
        nBelow = nDigit;
    }
    return digits;
}

} // namespace

template<unsigned BITS>
base_uint<BITS>::base_uint(std::span<const unsigned char> bytes)
{
    if (bytes.size() != SIZE)
        throw uint_error("Converting vector of wrong size to base_uint");
    std::copy(bytes.begin(), bytes.end(), begin());
}

template<unsigned BITS>
base_uint<BITS>& base_uint<BITS>::FromHexText(std::string_view hex)
{
    SetNull();
    // For empty or blank text the search returns npos; the minimum turns that into the length, so
    // that the whole view is removed.
    hex.remove_prefix(std::min(hex.find_first_not_of(" \t\n\v\f\r"), hex.size()));
    if (hex.starts_with("0x") || hex.starts_with("0X"))
        hex.remove_prefix(2);
    const auto isHexDigit = [](char c) { return HexDigitValue(c) >= 0; };
    hex = hex.substr(0, std::find_if_not(hex.begin(), hex.end(), isHexDigit) - hex.begin());

    // Digits are taken from the right end, two to a byte, the even ones into the low half. In
    // "abc", c and b fill byte 0 as 0xbc and a gives byte 1 the value 0x0a. The OR relies on
    // SetNull above.
    const size_t nDigits = std::min(hex.size(), 2 * SIZE);
    for (size_t i = 0; i < nDigits; ++i)
        data()[i / 2] |= HexDigitValue(hex[hex.size() - 1 - i]) << (i % 2 * 4);
    return *this;
}

template<unsigned BITS>
std::string base_uint<BITS>::ToHex() const
{
    std::array<unsigned char, SIZE> reversed;
    std::reverse_copy(begin(), end(), reversed.begin());
    return HexEncode(reversed);
}

template<unsigned BITS>
std::string base_uint<BITS>::ToHexInMemoryOrder() const
{
    return HexEncode(*this);
}

template<unsigned BITS>
unsigned base_uint<BITS>::BitCount() const
{
    // The index is tested before it is decremented, so word 0 is still visited and the unsigned
    // index does not wrap inside the loop. For 2^32, word 1 holds 1, which gives 32 + 1 = 33.
    for (size_t i = WORDS; i-- > 0;)
        if (words[i] != 0)
            return static_cast<unsigned>(32 * i) + std::bit_width(words[i]);
    return 0;
}

template<unsigned BITS>
double base_uint<BITS>::ToDouble() const
{
    long double sum = 0;
    long double weight = 1;
    for (const uint32_t word : words) {
        sum += weight * word;
        weight *= 4294967296.0L;
    }
    return static_cast<double>(sum);
}

template<unsigned BITS>
base_uint<BITS>& base_uint<BITS>::operator+=(const base_uint& b)
{
    uint64_t carry = 0;
    for (size_t i = 0; i < WORDS; ++i) {
        // Each word of `b` is read before the same word here is written, so a number can be added
        // to itself. The carry between words is 0 or 1.
        carry += uint64_t{words[i]} + b.words[i];
        words[i] = static_cast<uint32_t>(carry);
        carry >>= 32;
    }
    return *this;
}

template<unsigned BITS>
base_uint<BITS>& base_uint<BITS>::operator*=(uint32_t b)
{
    uint64_t carry = 0;
    for (uint32_t& word : words) {
        carry += uint64_t{word} * b;
        word = static_cast<uint32_t>(carry);
        carry >>= 32;
    }
    return *this;
}

template<unsigned BITS>
base_uint<BITS>& base_uint<BITS>::operator*=(const base_uint& b)
{
    const base_uint a = *this;
    const base_uint factor = b; // `b` may be this number
    SetNull();
    // Row j adds the factor times word j, moved up by j words. The bound i + j < WORDS leaves out
    // products beyond the width.
    for (size_t j = 0; j < WORDS; ++j) {
        uint64_t carry = 0;
        for (size_t i = 0; i + j < WORDS; ++i) {
            // This cannot overflow: with all three terms at their largest, (2^32 - 1)^2 + 2 *
            // (2^32 - 1) is exactly 2^64 - 1.
            carry += words[i + j] + uint64_t{a.words[j]} * factor.words[i];
            words[i + j] = static_cast<uint32_t>(carry);
            carry >>= 32;
        }
    }
    return *this;
}

// Long division, one digit of 64 bits after the other.
template<unsigned BITS>
base_uint<BITS>& base_uint<BITS>::operator/=(const base_uint& b)
{
    // A zero divisor throws before anything is changed, so the number keeps its value.
    const unsigned nDivisorBits = b.BitCount();
    if (nDivisorBits == 0)
        throw uint_error("Division by zero");

    // With the highest bit of its first digit set, that digit alone guesses each digit of the quotient: never too
    // small, and at most two too large.
    const size_t n = (nDivisorBits + 63) / 64;
    // From 0 to 63. Dividend and divisor are shifted alike, which leaves the quotient as it is.
    // For 7 / 2 the shift is 62: the divisor becomes 2^63 and the dividend the digits
    // 0xc000000000000000 and 1, and the last guess is 7 * 2^62 / 2^63, cut to 3.
    const unsigned nShift = static_cast<unsigned>(64 * n) - nDivisorBits;
    const auto divisor = ShiftedDigits(b.words, nShift);
    auto remainder = ShiftedDigits(words, nShift);
    const uint64_t nFirstDigit = divisor[n - 1];

    // Both operands have been copied into digits by now, so `b` may be this number.
    SetNull();
    for (size_t nAt = remainder.size() - n; nAt-- > 0;) {
        uint64_t* const part = remainder.data() + nAt; // n + 1 digits, less than 2^64 times the divisor
        // When the first digits are equal, the division below would give 2^64 or more, so the
        // largest digit serves as the guess.
        uint64_t nGuess = UINT64_MAX;
        if (part[n] < nFirstDigit)
            nGuess = static_cast<uint64_t>((uint128{part[n]} << 64 | part[n - 1]) / nFirstDigit);

        // Subtracts guess times divisor from the part. The carry takes the high half of each
        // product plus the borrow, which must be determined before the digit is overwritten.
        uint128 carry = 0;
        for (size_t i = 0; i < n; ++i) {
            carry += uint128{nGuess} * divisor[i];
            const bool fBorrow = part[i] < static_cast<uint64_t>(carry);
            part[i] -= static_cast<uint64_t>(carry);
            carry = (carry >> 64) + fBorrow;
        }
        // Negative when the guess was too large. Each round of the loop then adds the divisor back
        // once and lowers the guess by one. The top digit is not stored, as the next step begins
        // one digit lower and does not read it.
        auto nTop = static_cast<int64_t>(part[n] - static_cast<uint64_t>(carry));
        for (; nTop < 0; --nGuess) {
            carry = 0;
            for (size_t i = 0; i < n; ++i) {
                carry += uint128{part[i]} + divisor[i];
                part[i] = static_cast<uint64_t>(carry);
                carry >>= 64;
            }
            nTop += static_cast<int64_t>(carry);
        }
        words[2 * nAt] = static_cast<uint32_t>(nGuess);
        // With five words, the highest digit of the quotient has room for its low half alone; the
        // high half is zero there, since a quotient is no larger than its dividend.
        if (2 * nAt + 1 < WORDS)
            words[2 * nAt + 1] = static_cast<uint32_t>(nGuess >> 32);
    }
    return *this;
}

template<unsigned BITS>
base_uint<BITS>& base_uint<BITS>::operator<<=(unsigned shift)
{
    const base_uint a = *this;
    SetNull();
    // Whole words move by k, the rest by less than 32 bits. A shift by 33 makes word 2 from
    // a.words[1] << 1 and a.words[0] >> 31. From the full width on, the loop does not run and zero
    // remains.
    const size_t k = shift / 32;
    shift %= 32;
    for (size_t i = k; i < WORDS; ++i) {
        words[i] = a.words[i - k] << shift;
        // Without a rest there is nothing to fetch from the neighbour, and a shift of a 32-bit
        // word by 32 would be undefined.
        if (shift != 0 && i > k)
            words[i] |= a.words[i - k - 1] >> (32 - shift);
    }
    return *this;
}

template<unsigned BITS>
base_uint<BITS>& base_uint<BITS>::operator>>=(unsigned shift)
{
    const base_uint a = *this;
    SetNull();
    const size_t k = shift / 32;
    shift %= 32;
    for (size_t i = 0; i + k < WORDS; ++i) {
        words[i] = a.words[i + k] >> shift;
        if (shift != 0 && i + k + 1 < WORDS)
            words[i] |= a.words[i + k + 1] << (32 - shift);
    }
    return *this;
}

template<unsigned BITS>
base_uint<BITS>& base_uint<BITS>::operator&=(const base_uint& b)
{
    std::transform(words.begin(), words.end(), b.words.begin(), words.begin(), std::bit_and<>());
    return *this;
}

template<unsigned BITS>
base_uint<BITS>& base_uint<BITS>::operator|=(const base_uint& b)
{
    std::transform(words.begin(), words.end(), b.words.begin(), words.begin(), std::bit_or<>());
    return *this;
}

template<unsigned BITS>
base_uint<BITS>& base_uint<BITS>::operator^=(const base_uint& b)
{
    std::transform(words.begin(), words.end(), b.words.begin(), words.begin(), std::bit_xor<>());
    return *this;
}

template<unsigned BITS>
base_uint<BITS> base_uint<BITS>::operator~() const
{
    base_uint result;
    std::transform(words.begin(), words.end(), result.words.begin(), std::bit_not<>());
    return result;
}

template<unsigned BITS>
base_uint<BITS>& base_uint<BITS>::FromCompact(uint32_t nCompact, bool* pNegativeOut, bool* pOverflowOut)
    requires(BITS == 256)
{
    const unsigned nSize = nCompact >> 24;
    uint32_t nWord = nCompact & 0x007fffff;
    // Up to three bytes, the mantissa loses its low end: 0x01123456 gives 0x12. Above that it
    // moves up by whole bytes: 0x04123456 gives 0x12345600.
    if (nSize <= 3) {
        nWord >>= 8 * (3 - nSize);
        *this = nWord;
    } else {
        *this = nWord;
        *this <<= 8 * (nSize - 3);
    }
    // The sign counts for a mantissa that is still nonzero after the shift above, so 0x01803456 is
    // plain zero.
    if (pNegativeOut)
        *pNegativeOut = nWord != 0 && (nCompact & 0x00800000) != 0;
    // A mantissa of one byte still fits at length 34, one of two bytes at 33 and one of three at
    // 32.
    if (pOverflowOut)
        *pOverflowOut = nWord != 0 && (nSize > 34 || (nWord > 0xff && nSize > 33) || (nWord > 0xffff && nSize > 32));
    return *this;
}

template<unsigned BITS>
uint32_t base_uint<BITS>::ToCompact(bool fAsNegative) const
    requires(BITS == 256)
{
    unsigned nSize = (BitCount() + 7) / 8;
    // Keeps the three highest bytes and drops those below, so large numbers are rounded down.
    uint32_t nCompact = nSize <= 3 ? words[0] << 8 * (3 - nSize) : (*this >> 8 * (nSize - 3)).words[0];
    // For 0x80 the mantissa would be 0x800000. Moved down a byte with the length raised to 2, it
    // is written as 0x02008000.
    if (nCompact & 0x00800000) { // would read as the sign
        nCompact >>= 8;
        ++nSize;
    }
    ASSERT((nCompact & ~0x007fffffU) == 0);
    ASSERT(nSize < 256);
    nCompact |= nSize << 24;
    if (fAsNegative && (nCompact & 0x007fffff) != 0)
        nCompact |= 0x00800000;
    return nCompact;
}

// The hash function lookup3: a, b and c take in three words at a time, and are stirred in between.
template<unsigned BITS>
uint64_t base_uint<BITS>::SaltedHash(const base_uint& salt) const
    requires(BITS == 256)
{
    using std::rotl;
    const auto word = [&](size_t i) { return words[i] ^ salt.words[i]; };
    // The 32 is the length of the input in bytes.
    uint32_t a = 0xdeadbeef + 32, b = a, c = a;
    const auto mix = [&] {
        a -= c, a ^= rotl(c, 4), c += b;
        b -= a, b ^= rotl(a, 6), a += c;
        c -= b, c ^= rotl(b, 8), b += a;
        a -= c, a ^= rotl(c, 16), c += b;
        b -= a, b ^= rotl(a, 19), a += c;
        c -= b, c ^= rotl(b, 4), b += a;
    };
    a += word(0), b += word(1), c += word(2);
    mix();
    a += word(3), b += word(4), c += word(5);
    mix();
    // Eight words leave two for the last round, so c takes none, and the final stirring follows in
    // place of another mix.
    a += word(6), b += word(7);
    c ^= b, c -= rotl(b, 14);
    a ^= c, a -= rotl(c, 11);
    b ^= a, b -= rotl(a, 25);
    c ^= b, c -= rotl(b, 16);
    a ^= c, a -= rotl(c, 4);
    b ^= a, b -= rotl(a, 14);
    c ^= b, c -= rotl(b, 24);
    return uint64_t{b} << 32 | c;
}

// The bodies above are visible in this source alone, so another width needs its line here. Members
// that require 256 bits are left out of the other two.
template class base_uint<160>;
template class base_uint<256>;
template class base_uint<512>;
