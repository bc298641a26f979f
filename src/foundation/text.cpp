#include "foundation/text.h"

#include <algorithm>
#include <charconv>
#include <limits>
#include <locale>
#include <sstream>

namespace {

constexpr std::string_view SafeTextChars = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789 .,;_-/:?@()";

// Reads the number at the start of the text; one out of range gives the nearest limit.
template<typename Integer>
std::from_chars_result ReadNumber(std::string_view text, Integer& n)
{
    while (!text.empty() && IsSpace(text.front()))
        text.remove_prefix(1);
    if (text.starts_with('+') && !text.starts_with("+-"))
        text.remove_prefix(1);
    n = 0;
    const auto result = std::from_chars(text.data(), text.data() + text.size(), n);
    if (result.ec == std::errc::result_out_of_range)
        n = text.front() == '-' ? std::numeric_limits<Integer>::min() : std::numeric_limits<Integer>::max();
    return result;
}

template<typename Integer>
bool ParseStrict(const std::string& text, Integer* pOut)
{
    if (!HasNoSurroundingSpace(text))
        return false;
    Integer n;
    const auto [end, error] = ReadNumber(text, n);
    if (pOut)
        *pOut = n;
    return error == std::errc() && end == text.data() + text.size();
}

template<typename Integer>
Integer ToInteger(std::string_view text)
{
    Integer n;
    ReadNumber(text, n);
    return n;
}

} // namespace

std::string SanitizeText(const std::string& text)
{
    std::string safe;
    std::copy_if(text.begin(), text.end(), std::back_inserter(safe),
                 [](char c) { return SafeTextChars.find(c) != std::string_view::npos; });
    return safe;
}

bool HasNoSurroundingSpace(const std::string& text)
{
    return !text.empty() && !IsSpace(text.front()) && !IsSpace(text.back()) && text.find('\0') == std::string::npos;
}

bool IsNumberedName(std::string_view strName, std::string_view strBefore, std::string_view strBehind)
{
    const size_t nAround = strBefore.size() + strBehind.size();
    return strName.size() > nAround && strName.starts_with(strBefore) && strName.ends_with(strBehind) &&
           std::ranges::all_of(strName.substr(strBefore.size(), strName.size() - nAround), IsDigit);
}

bool ParseInt32Strict(const std::string& text, int32_t* pOut)
{
    return ParseStrict(text, pOut);
}

bool ParseInt64Strict(const std::string& text, int64_t* pOut)
{
    return ParseStrict(text, pOut);
}

bool ParseDoubleStrict(const std::string& text, double* pOut)
{
    if (!HasNoSurroundingSpace(text) || text.starts_with("0x"))
        return false;
    std::istringstream stream(text);
    stream.imbue(std::locale::classic());
    double d = 0;
    stream >> d;
    if (pOut)
        *pOut = d;
    return stream.eof() && !stream.fail();
}

int64_t ToInt64(const char* text)
{
    return ToInteger<int64_t>(text);
}

int64_t ToInt64(const std::string& text)
{
    return ToInteger<int64_t>(text);
}

int32_t ToInt(const std::string& text)
{
    return ToInteger<int32_t>(text);
}

std::string Int64ToString(int64_t n)
{
    return std::to_string(n);
}

std::string IntToString(int32_t n)
{
    return std::to_string(n);
}

std::string WrapParagraph(const std::string& text, size_t nWidth, size_t nIndent)
{
    std::string paragraph;
    size_t nColumn = 0;
    size_t nStart = text.find_first_not_of(' ');
    while (nStart != std::string::npos) {
        const size_t nEnd = std::min(text.find(' ', nStart), text.size());
        const size_t nLength = nEnd - nStart;
        if (nColumn > 0 && nColumn + nLength > nWidth) {
            paragraph += '\n';
            paragraph.append(nIndent, ' ');
            nColumn = 0;
        } else if (nColumn > 0) {
            paragraph += ' ';
        }
        paragraph.append(text, nStart, nLength);
        nColumn += nLength + 1;
        nStart = text.find_first_not_of(' ', nEnd);
    }
    return paragraph;
}
