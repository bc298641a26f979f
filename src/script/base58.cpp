/*
 * Converts between bytes and Base58 by long division over digit arrays, with an optional checksum
 * of four bytes at the end. Text goes through trimming, the length limit, the digit table and
 * ConvertBase, then the checksum is compared and cut off; writing runs the same way backwards. The
 * helpers are templates over the container, so that the intermediate digits of a secret live in
 * the same kind of memory as the secret itself.
 */
#include "script/base58.h"

#include "foundation/encodings.h"
#include "hashing/double_sha256.h"

#include <algorithm>
#include <array>

namespace {

constexpr std::string_view kAlphabet = "123456789ABCDEFGHJKLMNPQRSTUVWXYZabcdefghijkmnopqrstuvwxyz";
constexpr std::string_view kWhiteSpace = " \t\n\v\f\r";
constexpr size_t kChecksumSize = 4;

// No text of a key or an address comes near it.
constexpr size_t kMaxKeyDigits = 128;

// The inverse of the alphabet, built at compile time: '1' gives 0, 'z' gives 57, and characters
// outside the alphabet give -1. It has 256 entries, so any byte may be an index once it is cast to
// unsigned char.
constexpr std::array<signed char, 256> MakeDigitTable()
{
    std::array<signed char, 256> table{};
    table.fill(-1);
    for (size_t i = 0; i < kAlphabet.size(); ++i)
        table[static_cast<unsigned char>(kAlphabet[i])] = static_cast<signed char>(i);
    return table;
}

constexpr auto kDigitValues = MakeDigitTable();

// The digits of a number in another base, most significant first. Zeros in front are kept, one for one.
template<unsigned FROM, unsigned TO, typename Bytes>
Bytes ConvertBase(std::span<const unsigned char> digits)
{
    const auto first = std::find_if(digits.begin(), digits.end(), [](unsigned char digit) { return digit != 0; });
    const size_t nZeros = first - digits.begin();
    Bytes result; // the least significant digit first, while it grows
    // A byte needs log 256 / log 58, about 1.37 digits, so 7/5 and one more is enough in either
    // direction and the result does not reallocate while it grows.
    result.reserve(digits.size() * 7 / 5 + 1);
    // Each step multiplies the number so far by FROM and adds the next digit. For the bytes 01 00:
    // the first leaves {1}; the second makes 256, which is 24 with a carry of 4, so {24, 4}.
    // Reversed this is 4, 24, the text "5R".
    for (unsigned carry : digits.subspan(nZeros)) {
        for (unsigned char& place : result) {
            // The carry stays below FROM: from base 256 to 58 it is at most (255 + 256 * 57) / 58
            // = 255. The sum cannot overflow, however long the number is.
            carry += FROM * place;
            place = static_cast<unsigned char>(carry % TO);
            carry /= TO;
        }
        for (; carry > 0; carry /= TO)
            result.push_back(static_cast<unsigned char>(carry % TO));
    }
    // The zeros go to the end because the order is still reversed; the next line brings them to
    // the front. Input of nothing but zeros consists of these alone.
    result.resize(result.size() + nZeros);
    std::reverse(result.begin(), result.end());
    return result;
}

template<typename Text, typename Bytes>
Text Encode(std::span<const unsigned char> bytes)
{
    const Bytes digits = ConvertBase<256, 58, Bytes>(bytes);
    Text text;
    text.reserve(digits.size());
    for (const unsigned char digit : digits)
        text.push_back(kAlphabet[digit]);
    return text;
}

// Takes its own copy, since the checksum is appended to it. Join reserves room for those four
// bytes, so appending does not reallocate.
template<typename Text, typename Bytes>
Text EncodeWithChecksum(Bytes data)
{
    const uint256 hash = DoubleSha256(data);
    data.insert(data.end(), hash.begin(), hash.begin() + kChecksumSize);
    return Encode<Text, Bytes>(data);
}

template<typename Bytes>
bool Decode(std::string_view text, size_t nMaxDigits, Bytes& out)
{
    // In a text of white space alone the search finds nothing and gives npos: the minimum then
    // removes everything, and in the next line npos + 1 wraps to 0. What remains is the empty
    // number, which is valid.
    text.remove_prefix(std::min(text.find_first_not_of(kWhiteSpace), text.size()));
    text = text.substr(0, text.find_last_not_of(kWhiteSpace) + 1);
    // Before any conversion, and after trimming, so white space does not count towards the limit.
    if (text.size() > nMaxDigits)
        return false;
    Bytes digits;
    digits.reserve(text.size());
    for (const char c : text) {
        const int nDigit = kDigitValues[static_cast<unsigned char>(c)];
        if (nDigit < 0)
            return false;
        digits.push_back(static_cast<unsigned char>(nDigit));
    }
    out = ConvertBase<58, 256, Bytes>(digits);
    return true;
}

// Leaves the data without its checksum.
template<typename Bytes>
bool DecodeWithChecksum(std::string_view text, Bytes& out)
{
    // Unlike Decode, this may fail with `out` already overwritten, when the checksum is wrong;
    // SetBase58Text therefore passes a local buffer.
    if (!Decode(text, kMaxKeyDigits, out) || out.size() < kChecksumSize)
        return false;
    const auto checksum = out.end() - kChecksumSize;
    const uint256 hash = DoubleSha256({out.data(), out.size() - kChecksumSize});
    if (!std::equal(checksum, out.end(), hash.begin()))
        return false;
    out.erase(checksum, out.end());
    return true;
}

} // namespace

std::string EncodeBase58Text(std::span<const unsigned char> bytes)
{
    return Encode<std::string, std::vector<unsigned char>>(bytes);
}

std::string EncodeBase58WithChecksum(std::span<const unsigned char> data)
{
    return EncodeWithChecksum<std::string>(std::vector<unsigned char>(data.begin(), data.end()));
}

bool DecodeBase58Text(std::string_view text, std::vector<unsigned char>& out, size_t nMaxDigits)
{
    return Decode(text, nMaxDigits, out);
}

std::string DecodeBase58ToHex(std::string_view text)
{
    std::vector<unsigned char> bytes;
    return Decode(text, kMaxKeyDigits, bytes) ? HexEncode(bytes) : "";
}

template<typename Bytes>
void CBase58Payload<Bytes>::SetData(std::span<const unsigned char> prefix, std::span<const unsigned char> data)
{
    vchPrefix.assign(prefix.begin(), prefix.end());
    vchData.assign(data.begin(), data.end());
}

template<typename Bytes>
bool CBase58Payload<Bytes>::SetBase58Text(std::string_view text, size_t nPrefixBytes)
{
    Bytes bytes;
    if (!DecodeWithChecksum(text, bytes) || bytes.size() < nPrefixBytes) {
        // Drops what an earlier call has set, so that a failure cannot be mistaken for the old
        // payload.
        SetData({}, {});
        return false;
    }
    SetData(std::span(bytes).first(nPrefixBytes), std::span(bytes).subspan(nPrefixBytes));
    return true;
}

template<typename Bytes>
static Bytes Join(const std::vector<unsigned char>& prefix, const Bytes& data)
{
    Bytes joined;
    joined.reserve(prefix.size() + data.size() + kChecksumSize);
    joined.insert(joined.end(), prefix.begin(), prefix.end());
    joined.insert(joined.end(), data.begin(), data.end());
    return joined;
}

template<typename Bytes>
std::string CBase58Payload<Bytes>::ToBase58() const
{
    return EncodeWithChecksum<std::string>(Join(vchPrefix, vchData));
}

template<typename Bytes>
SecureString CBase58Payload<Bytes>::ToSecureBase58() const
    requires(std::same_as<Bytes, SecureBytes>)
{
    return EncodeWithChecksum<SecureString>(Join(vchPrefix, vchData));
}

template<typename Bytes>
int CBase58Payload<Bytes>::Compare(const CBase58Payload& other) const
{
    // Vectors compare byte by byte as unsigned values, and a vector that is the beginning of
    // another comes first.
    if (vchPrefix != other.vchPrefix)
        return vchPrefix < other.vchPrefix ? -1 : 1;
    if (vchData != other.vchData)
        return vchData < other.vchData ? -1 : 1;
    return 0;
}

// The bodies of the members are visible in this file only, so another type of `Bytes` needs its
// own line here and in the header.
template class CBase58Payload<std::vector<unsigned char>>;
template class CBase58Payload<SecureBytes>;
