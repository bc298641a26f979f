#include "foundation/encodings.h"

#include <array>

namespace {

constexpr std::array<signed char, 256> MakeHexTable()
{
    std::array<signed char, 256> table{};
    table.fill(-1);
    for (int i = 0; i < 10; ++i)
        table['0' + i] = i;
    for (int i = 0; i < 6; ++i)
        table['a' + i] = table['A' + i] = 10 + i;
    return table;
}

constexpr auto kHexDigitValues = MakeHexTable();

} // namespace

signed char HexDigitValue(char c)
{
    return kHexDigitValues[static_cast<unsigned char>(c)];
}

std::string HexEncode(std::span<const unsigned char> bytes, bool fSpaces)
{
    static constexpr char kDigits[] = "0123456789abcdef";
    std::string text(bytes.size() * (fSpaces ? 3 : 2), ' ');
    char* out = text.data();
    for (const unsigned char byte : bytes) {
        *out++ = kDigits[byte >> 4];
        *out++ = kDigits[byte & 15];
        out += fSpaces;
    }
    if (fSpaces && !text.empty())
        text.pop_back();
    return text;
}

std::string HexEncode(const unsigned char* begin, const unsigned char* end, bool fSpaces)
{
    return HexEncode(std::span(begin, end), fSpaces);
}
