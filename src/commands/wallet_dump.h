#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// How a wallet dump writes times and labels, so that each stays one word of its line.

// "1970-01-01T00:00:01Z"
std::string FormatDumpTime(int64_t nSeconds);
// 0 for any other text.
int64_t ParseDumpTime(const std::string& text);

// "a%20b": white space, control characters, "%" and whatever is not ASCII as two hex digits.
std::string EncodeDumpText(std::string_view text);
std::string DecodeDumpText(std::string_view text);
