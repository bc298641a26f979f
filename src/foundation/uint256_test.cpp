/*
 * Checks the wide numbers against values worked out by hand and against rules that must hold for
 * any operands. The tables cover lenient hex text and compact targets, with their odd lengths,
 * signs and overflows. Arithmetic is tried at the width's limit, and division on many generated
 * numbers, each quotient being checked by multiplying back. Static assertions settle which types
 * may be factors.
 */
#include "foundation/uint256.h"

#include <gtest/gtest.h>

#include <random>

TEST(WideNumbers, ReadHexTextLeniently)
{
    const struct
    {
        const char* text;
        uint64_t expected;
    } cases[] = {
        {"", 0}, {"  0x", 0}, {"0x1", 1}, {"12g4", 0x12}, {" 0X00ff", 255}, {"-5", 0}, {"+5", 0}, {"abc", 0xabc},
    };
    for (const auto& [text, expected] : cases)
        EXPECT_EQ(uint256(text), uint256(expected)) << text;

    // These are 66 digits, and the last 64 are kept, so the "ff" in front falls away.
    const std::string digits = "ff" + std::string(62, '0') + "12";
    EXPECT_EQ(uint256(digits), uint256(0x12)) << "digits beyond the width are dropped at the left";
}

TEST(WideNumbers, PrintMostSignificantByteFirst)
{
    EXPECT_EQ(uint256(1).ToText(), std::string(63, '0') + "1");
    EXPECT_EQ(num160(1).ToText(), std::string(39, '0') + "1");
    EXPECT_EQ(uint256(0x1234).ToHexInMemoryOrder(), "3412" + std::string(60, '0'));
}

TEST(WideNumbers, RefuseBytesOfAnotherSize)
{
    // The sizes lie around 20 and 32, the two that would be accepted, and include neither.
    for (const size_t nSize : {0, 19, 21, 31, 33}) {
        const std::vector<unsigned char> bytes(nSize);
        EXPECT_THROW(uint256{bytes}, uint_error) << nSize;
        EXPECT_THROW(num160{bytes}, uint_error) << nSize;
    }
}

TEST(WideNumbers, OrderByTheMostSignificantWord)
{
    const uint256 top = uint256(1) << 255;
    EXPECT_GT(top, top - 1);
    EXPECT_GT(uint256(1), uint256(0));
    // Here the order of the bytes in memory would mislead: the smaller number begins with 0xff,
    // the larger with 0x00.
    EXPECT_LT(uint256(0xffffffff), uint256(0x100000000));
    // The low 64 bits do equal 7; the bit above them must still make the numbers differ.
    EXPECT_FALSE((uint256(7) + (uint256(1) << 64)).EqualsLow64(7));
}

TEST(WideNumbers, ComputeModuloTheirWidth)
{
    const uint256 ones = ~uint256();
    EXPECT_EQ(ones + 1, uint256());
    // All ones stand for -1 modulo 2^256, so the square is 1 and the double is -2, which is ones -
    // 1.
    EXPECT_EQ(ones * ones, uint256(1));
    EXPECT_EQ(ones * 2U, ones - 1);
    EXPECT_EQ(uint256(7) / uint256(2), uint256(3));
    EXPECT_EQ(uint256(2) / uint256(7), uint256(0));
    // 2^256 - 1 is a multiple of 3, so nothing is lost in the division.
    EXPECT_EQ((ones / uint256(3)) * 3U, ones);
    EXPECT_THROW(ones / uint256(), uint_error);
    for (const unsigned shift : {0, 1, 31, 32, 33, 255}) {
        // Doubling by addition reaches 2^shift without the shift operators, which gives them an
        // independent reference. The shifts lie around the border of a word and at both ends of
        // the range.
        uint256 doubled = 1;
        for (unsigned i = 0; i < shift; ++i)
            doubled += doubled;
        EXPECT_EQ(uint256(1) << shift, doubled) << shift;
        EXPECT_EQ(doubled >> shift, uint256(1)) << shift;
        EXPECT_EQ(doubled.BitCount(), shift + 1);
    }
    EXPECT_EQ(ones << 256, uint256());
    EXPECT_EQ(ones >> 300, uint256());
    EXPECT_DOUBLE_EQ((uint256(1) << 200).ToDouble(), 0x1p200);
}

// A deleted operator makes the concept false instead of stopping the build, so refused factors can
// be asserted too.
template<typename A, typename B>
concept CanMultiply = requires(A a, B b) {
    a* b;
    a *= b;
};
static_assert(CanMultiply<uint256, uint32_t> && CanMultiply<uint256, int> && CanMultiply<uint256, uint256>);
static_assert(!CanMultiply<uint256, int64_t> && !CanMultiply<uint256, uint64_t> && !CanMultiply<uint256, double>,
              "the factor would be cut to 32 bits");

// Words of all zeros and all ones are where long division goes wrong.
TEST(WideNumbers, DivideWithARemainderBelowTheDivisor)
{
    // The default seed makes every run use the same numbers, so a failure can be repeated.
    std::mt19937 random;
    const auto RandomNumber = [&random] {
        constexpr uint32_t extremes[] = {0, 1, 0x7fffffff, 0x80000000, 0xfffffffe, 0xffffffff};
        uint256 number;
        // Up to eight words are shifted in, so the lengths vary from zero to the full width.
        for (unsigned i = random() % 9; i > 0; --i)
            number = number << 32 | uint256(random() % 2 ? extremes[random() % 6] : random());
        return number;
    };
    for (int i = 0; i < 100'000; ++i) {
        const uint256 a = RandomNumber(), b = RandomNumber();
        if (b.IsNull())
            continue;
        const uint256 quotient = a / b;
        const uint256 product = quotient * b;
        // A product below 2^256 allows the two bit counts a sum of 257 at most. Without that
        // bound, a quotient far too large could wrap around to a product that passes the other two
        // conditions.
        ASSERT_TRUE(quotient.BitCount() + b.BitCount() <= 257 && product <= a && a - product < b)
            << a.ToHex() << " / " << b.ToHex();
    }
    // Dividend and divisor are one object, so the divisor must be read before the result
    // overwrites it.
    uint256 same = 7;
    EXPECT_EQ(same /= same, uint256(1));
}

TEST(WideNumbers, ReadCompactTargets)
{
    const struct
    {
        uint32_t compact;
        const char* number;
        bool negative, overflow;
    } cases[] = {
        {0x01123456, "12", false, false},
        {0x01003456, "0", false, false},
        {0x02123456, "1234", false, false},
        {0x03123456, "123456", false, false},
        {0x04123456, "12345600", false, false},
        {0x04923456, "12345600", true, false},
        {0x01803456, "0", false, false},
        {0x05009234, "92340000", false, false},
        {0x20123456, "1234560000000000000000000000000000000000000000000000000000000000", false, false},
        {0x21010000, "0", false, true},
        {0xff123456, "0", false, true},
    };
    for (const auto& c : cases) {
        // Both flags start with the wrong value, so one that is never written fails the test.
        bool fNegative = !c.negative, fOverflow = !c.overflow;
        EXPECT_EQ(uint256().FromCompact(c.compact, &fNegative, &fOverflow), uint256(c.number)) << std::hex << c.compact;
        EXPECT_EQ(fNegative, c.negative) << std::hex << c.compact;
        EXPECT_EQ(fOverflow, c.overflow) << std::hex << c.compact;
    }
}

TEST(WideNumbers, WriteCompactTargets)
{
    EXPECT_EQ(uint256().ToCompact(), 0U);
    EXPECT_EQ(uint256().ToCompact(true), 0U);
    EXPECT_EQ(uint256(0x80).ToCompact(), 0x02008000U) << "the top bit of the mantissa is the sign";
    EXPECT_EQ(uint256(0x12345600).ToCompact(), 0x04123456U);
    EXPECT_EQ(uint256(0x12345600).ToCompact(true), 0x04923456U);
    // The number has 28 bytes, and its mantissa 0xffff00 would set the sign bit. It becomes
    // 0x00ffff with length 29, or 0x1d.
    EXPECT_EQ((uint256(0xffff) << 208).ToCompact(), 0x1d00ffffU);
}

TEST(WideNumbers, HashDependsOnEverySaltBit)
{
    // The hash under a zero salt is the reference; each salt with a single bit set must lead to
    // another value.
    const uint256 number = 42;
    const uint64_t nHash = number.SaltedHash(uint256());
    for (unsigned nBit = 0; nBit < 256; ++nBit)
        EXPECT_NE(number.SaltedHash(uint256(1) << nBit), nHash) << nBit;
}
