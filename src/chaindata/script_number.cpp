/*
 * Converts between stack elements and 64-bit numbers and computes with them. Reading is limited to
 * 4 bytes, while sums may grow longer and can still be written with ToBytes. The sign takes the
 * top bit of the last byte, which is why both directions treat that byte apart.
 */
#include "chaindata/script_number.h"

#include "foundation/assertion.h"

#include <algorithm>
#include <limits>

static constexpr unsigned char kSignBit = 0x80;

// The last byte must be needed: for its value, or because the byte before it has no room for the sign.
static bool IsMinimal(std::span<const unsigned char> element)
{
    if (element.empty() || (element.back() & ~kSignBit) != 0)
        return true;
    // ff 00 is minimal for 255, as ff alone would read as -127; 01 00 is not, since 01 suffices.
    return element.size() > 1 && (element[element.size() - 2] & kSignBit) != 0;
}

CScriptNumber::CScriptNumber(std::span<const unsigned char> element, bool fRequireMinimal) : m_value(0)
{
    if (element.size() > MAX_OPERAND_SIZE)
        throw scriptnum_error("script number overflow");
    if (fRequireMinimal && !IsMinimal(element))
        throw scriptnum_error("non-minimally encoded script number");
    if (element.empty())
        return;
    for (size_t i = 0; i < element.size(); ++i)
        m_value |= int64_t{element[i]} << (8 * i);
    // For 01 80 the value is 0x8001 and the sign bit 0x8000, which leaves -1. A lone 80 is a
    // negative zero and gives 0.
    const int64_t signBit = int64_t{kSignBit} << (8 * (element.size() - 1));
    if (m_value & signBit)
        m_value = -(m_value & ~signBit);
}

std::vector<unsigned char> CScriptNumber::ToBytes() const
{
    std::vector<unsigned char> bytes;
    const bool fNegative = m_value < 0;
    // Negating as unsigned also works for the smallest int64_t, whose magnitude no int64_t can
    // hold.
    for (uint64_t n = fNegative ? -static_cast<uint64_t>(m_value) : m_value; n > 0; n >>= 8)
        bytes.push_back(static_cast<unsigned char>(n));
    // 128 needs the extra byte, 80 00, or its top bit would read as a sign; -128 then becomes 80
    // 80.
    if (!bytes.empty() && (bytes.back() & kSignBit))
        bytes.push_back(0);
    // A negative number has at least one byte, so back() exists.
    if (fNegative)
        bytes.back() |= kSignBit;
    return bytes;
}

int CScriptNumber::ToInt() const
{
    using Limits = std::numeric_limits<int>;
    return static_cast<int>(std::clamp<int64_t>(m_value, Limits::min(), Limits::max()));
}

CScriptNumber CScriptNumber::operator+(const CScriptNumber& other) const
{
    int64_t sum;
    // The check also does the addition, so its argument has to be evaluated in every build.
    ASSERT(!__builtin_add_overflow(m_value, other.m_value, &sum));
    return CScriptNumber(sum);
}

CScriptNumber CScriptNumber::operator-(const CScriptNumber& other) const
{
    int64_t difference;
    ASSERT(!__builtin_sub_overflow(m_value, other.m_value, &difference));
    return CScriptNumber(difference);
}

CScriptNumber CScriptNumber::operator-() const
{
    // Going through the subtraction lets its overflow check catch the smallest number too.
    return CScriptNumber(0) - *this;
}
