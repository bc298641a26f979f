#pragma once

#include "foundation/format.h"

#include <string>

// The debug log: "debug.log" in the network's data directory, or standard output with "-printtoconsole".
// Lines end in "\n" by themselves. Until a network is selected, lines for the file are dropped.

// Writes the text as it is. The number of bytes written, 0 when none were.
size_t LogWriteString(const std::string& text);

// Whether lines of the category are written ("-debug=CATEGORY", or all of them with a bare "-debug"). Lines
// without a category always are.
bool LogCategoryEnabled(const char* category);

// Without arguments the text is written as it stands, percent signs and all.
template<typename... Args>
size_t LogFormat(textformat::Text<sizeof...(Args)> format, const Args&... args)
{
    if constexpr (sizeof...(args) == 0)
        return LogWriteString(format.psz);
    else
        return LogWriteString(FormatString(format, args...));
}

// A macro, so that the arguments of a line that nobody wants are not even computed.
#define LogFormatCategory(category, ...) (LogCategoryEnabled(category) ? LogFormat(__VA_ARGS__) : size_t{0})

// Logs "ERROR: ", the text and a line end, and returns false: `return ReportError("...")`.
template<typename... Args>
bool ReportError(textformat::Text<sizeof...(Args)> format, const Args&... args)
{
    if constexpr (sizeof...(args) == 0)
        LogWriteString("ERROR: " + std::string(format.psz) + "\n");
    else
        LogWriteString("ERROR: " + FormatString(format, args...) + "\n");
    return false;
}

// Cuts a debug.log of more than 10 MB to its last 200 kB. Once, at start-up.
void TrimDebugLogFile();
