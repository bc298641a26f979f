#include "foundation/encodings.h"

#include "foundation/text.h"

#include <algorithm>
#include <array>
#include <stdexcept>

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

// Text that holds `nBits` bits in a symbol and fills up its last group of `nGroup` symbols with "=".
struct SymbolCode
{
    const char* alphabet;
    unsigned nBits;
    size_t nGroup;
    std::array<signed char, 256> values{}; // -1 for what is no symbol

    constexpr SymbolCode(const char* alphabetIn, unsigned nBitsIn, size_t nGroupIn)
        : alphabet(alphabetIn), nBits(nBitsIn), nGroup(nGroupIn)
    {
        values.fill(-1);
        for (int i = 0; i < 1 << nBits; ++i) {
            const unsigned char c = alphabet[i];
            values[c] = i;
            if (c >= 'a' && c <= 'z' && values[c - 'a' + 'A'] < 0) // an alphabet of one case reads both
                values[c - 'a' + 'A'] = i;
        }
    }

    int ValueOf(char c) const { return values[static_cast<unsigned char>(c)]; }
};

constexpr SymbolCode kBase64("ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/", 6, 4);
constexpr SymbolCode kBase32("abcdefghijklmnopqrstuvwxyz234567", 5, 8);

// The result's type decides in what memory the text lies.
template<typename Text, typename Bytes>
Text Encode(const SymbolCode& code, const Bytes& bytes)
{
    const size_t nGroupBytes = code.nGroup * code.nBits / 8;
    Text text;
    text.resize((bytes.size() + nGroupBytes - 1) / nGroupBytes * code.nGroup);
    char* out = text.data();
    const unsigned nMask = (1U << code.nBits) - 1;
    unsigned nBuffer = 0, nHeld = 0; // bits
    for (const unsigned char byte : bytes) {
        nBuffer = nBuffer << 8 | byte;
        nHeld += 8;
        while (nHeld >= code.nBits) {
            nHeld -= code.nBits;
            *out++ = code.alphabet[nBuffer >> nHeld & nMask];
        }
    }
    if (nHeld > 0)
        *out++ = code.alphabet[nBuffer << (code.nBits - nHeld) & nMask];
    std::fill(out, text.data() + text.size(), '=');
    return text;
}

template<typename Bytes>
Bytes Decode(const SymbolCode& code, std::string_view text, bool* pInvalid)
{
    Bytes bytes;
    bytes.resize(text.size() * code.nBits / 8);
    auto* out = bytes.data();
    unsigned nBuffer = 0, nHeld = 0; // bits
    size_t nSymbols = 0;
    for (; nSymbols < text.size() && code.ValueOf(text[nSymbols]) >= 0; ++nSymbols) {
        nBuffer = nBuffer << code.nBits | code.ValueOf(text[nSymbols]);
        nHeld += code.nBits;
        if (nHeld >= 8) {
            nHeld -= 8;
            *out++ = nBuffer >> nHeld;
        }
    }
    bytes.resize(out - bytes.data());

    if (pInvalid) {
        const std::string_view rest = text.substr(nSymbols);
        const size_t nPadding = (code.nGroup - nSymbols % code.nGroup) % code.nGroup;
        const bool fBitsLost = nHeld >= code.nBits || (nBuffer & ((1U << nHeld) - 1)) != 0;
        const bool fPadded = std::min(rest.find_first_not_of('='), rest.size()) >= nPadding;
        const bool fGoesOn = rest.size() > nPadding && code.ValueOf(rest[nPadding]) >= 0;
        *pInvalid = fBitsLost || !fPadded || fGoesOn;
    }
    return bytes;
}

} // namespace

signed char HexDigitValue(char c)
{
    return kHexDigitValues[static_cast<unsigned char>(c)];
}

bool IsHexString(std::string_view text)
{
    return !text.empty() && text.size() % 2 == 0 &&
           std::all_of(text.begin(), text.end(), [](char c) { return HexDigitValue(c) >= 0; });
}

std::vector<unsigned char> ParseHexBytes(std::string_view text)
{
    std::vector<unsigned char> bytes;
    bytes.reserve(text.size() / 2);
    for (size_t i = 0; i + 1 < text.size();) {
        const int nHigh = HexDigitValue(text[i]);
        const int nLow = HexDigitValue(text[i + 1]);
        if (nHigh >= 0 && nLow >= 0) {
            bytes.push_back(static_cast<unsigned char>(nHigh << 4 | nLow));
            i += 2;
        } else if (IsSpace(text[i])) {
            ++i;
        } else {
            break;
        }
    }
    return bytes;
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

std::string EncodeBase64Text(std::span<const unsigned char> bytes)
{
    return Encode<std::string>(kBase64, bytes);
}

std::string EncodeBase64Text(std::string_view text)
{
    return Encode<std::string>(kBase64, text);
}

std::vector<unsigned char> DecodeBase64Text(const char* text, bool* pInvalid)
{
    return Decode<std::vector<unsigned char>>(kBase64, text, pInvalid);
}

std::string DecodeBase64Text(const std::string& text)
{
    return Decode<std::string>(kBase64, text, nullptr);
}

std::string EncodeBase32Text(std::span<const unsigned char> bytes)
{
    return Encode<std::string>(kBase32, bytes);
}

std::string EncodeBase32Text(std::string_view text)
{
    return Encode<std::string>(kBase32, text);
}

std::vector<unsigned char> DecodeBase32Text(const char* text, bool* pInvalid)
{
    return Decode<std::vector<unsigned char>>(kBase32, text, pInvalid);
}

std::string DecodeBase32Text(const std::string& text)
{
    return Decode<std::string>(kBase32, text, nullptr);
}

SecureString EncodeBase64SecureText(const SecureString& text)
{
    return Encode<SecureString>(kBase64, text);
}

SecureString DecodeBase64SecureText(const SecureString& text)
{
    if (text.size() % 4 != 0)
        throw std::runtime_error("Input length should be a multiple of 4");
    SecureString decoded = Decode<SecureString>(kBase64, text, nullptr);
    if (EncodeBase64SecureText(decoded) != text) // also refuses what stands behind the end
        throw std::runtime_error("Malformed Base64 text");
    return decoded;
}
