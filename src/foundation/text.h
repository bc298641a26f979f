#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

// Texts from outside made safe, numbers read and written, and paragraphs. White space is what the classic
// locale calls so.

constexpr bool IsSpace(char c)
{
    return c == ' ' || (c >= '\t' && c <= '\r');
}

constexpr bool IsDigit(char c)
{
    return c >= '0' && c <= '9';
}

// Drops every character but letters, digits and " .,;_-/:?@()". For texts of peers and users, before
// they are logged, stored or shown.
std::string SanitizeText(const std::string& text);

bool HasNoSurroundingSpace(const std::string& text);

// Whether nothing but digits, one at least, stands between the two, as in "blk00012.dat".
bool IsNumberedName(std::string_view strName, std::string_view strBefore, std::string_view strBehind);

// True only when the whole text is one decimal number in range. `pOut`, when given, receives what was read even
// if more text follows.
bool ParseInt32Strict(const std::string& text, int32_t* pOut = nullptr);
bool ParseInt64Strict(const std::string& text, int64_t* pOut = nullptr);
bool ParseDoubleStrict(const std::string& text, double* pOut = nullptr);

// The number at the start of the text, 0 without one. Saturates at the limits of its type.
int64_t ToInt64(const char* text);
int64_t ToInt64(const std::string& text);
int32_t ToInt(const std::string& text);

std::string Int64ToString(int64_t n);
std::string IntToString(int32_t n);

// Breaks a text at blanks into lines of at most `nWidth` characters; all but the first begin with `nIndent`
// blanks, which do not count. A longer word stands on a line of its own.
std::string WrapParagraph(const std::string& text, size_t nWidth, size_t nIndent);
