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

// For LogLimited and ReportError: whether the next line may be written. If not, it is counted.
bool MayLogLimited();
bool MayReportError();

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

// Lines that strangers can cause at will, which must not fill the disk: 1,000 a minute are written, and of those that
// one peer causes 100. One line then tells how many are missing.
template<typename... Args>
size_t LogLimited(textformat::Text<sizeof...(Args)> format, const Args&... args)
{
    return MayLogLimited() ? LogFormat(format, args...) : 0;
}

// While one exists, its thread handles what this peer has sent: the peer causes the limited lines, and the errors too.
class CLogCause
{
public:
    explicit CLogCause(int nPeerId);
    ~CLogCause();
    CLogCause(const CLogCause&) = delete;
    CLogCause& operator=(const CLogCause&) = delete;
};

// Logs "ERROR: ", the text and a line end, and returns false: `return ReportError("...")`. Errors that a peer causes
// are limited lines.
template<typename... Args>
bool ReportError(textformat::Text<sizeof...(Args)> format, const Args&... args)
{
    if (!MayReportError())
        return false;
    if constexpr (sizeof...(args) == 0)
        LogWriteString("ERROR: " + std::string(format.psz) + "\n");
    else
        LogWriteString("ERROR: " + FormatString(format, args...) + "\n");
    return false;
}

// Cuts a debug.log of more than 10 MB to its last 200 kB. Once, at start-up.
void TrimDebugLogFile();
