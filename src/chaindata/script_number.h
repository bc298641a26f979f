#pragma once

#include <compare>
#include <cstdint>
#include <span>
#include <stdexcept>
#include <vector>

class scriptnum_error : public std::runtime_error
{
public:
    using std::runtime_error::runtime_error;
};

// A number as scripts compute with it. An element of the stack holds it as its magnitude, least significant
// byte first, with the sign in the highest bit of the last byte; zero is the empty element.
class CScriptNumber
{
public:
    // Operands may not be longer, though results may.
    static constexpr size_t MAX_OPERAND_SIZE = 4;

    explicit CScriptNumber(int64_t n) : m_value(n) {}
    // Throws scriptnum_error when the element is too long or, with `fRequireMinimal`, longer than it need be.
    CScriptNumber(std::span<const unsigned char> element, bool fRequireMinimal);

    std::vector<unsigned char> ToBytes() const;
    int64_t ToInt64() const { return m_value; }
    // The nearest number of 32 bits.
    int ToInt() const;

    // The result must fit into 64 bits.
    CScriptNumber operator+(const CScriptNumber& other) const;
    CScriptNumber operator-(const CScriptNumber& other) const;
    CScriptNumber operator-() const;

    auto operator<=>(const CScriptNumber&) const = default;

private:
    int64_t m_value;
};
