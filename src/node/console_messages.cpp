#include "node/console_messages.h"

#include "foundation/clock.h"
#include "foundation/locks.h"
#include "foundation/log.h"
#include "foundation/options.h"
#include "foundation/translate.h"
#include "foundation/ui_signals.h"

#include <atomic>
#include <cstdio>
#include <utility>

namespace {

std::string CaptionOf(uint32_t nStyle, const std::string& strGiven)
{
    if (nStyle & MSG_ICON_ERROR)
        return TranslateText("Error");
    if (nStyle & MSG_ICON_WARNING)
        return TranslateText("Warning");
    return nStyle == MSG_INFORMATION || strGiven.empty() ? TranslateText("Information") : strGiven;
}

bool ConsoleMessageBox(const std::string& strMessage, const std::string& strCaption, uint32_t nStyle)
{
    const std::string strBegin = CaptionOf(nStyle & ~uint32_t{MSG_SECURE}, strCaption) + ": ";
    const std::string line = (strMessage.starts_with(strBegin) ? "" : strBegin) + strMessage + "\n";
    if (!(nStyle & MSG_SECURE))
        LogWriteString(line);
    std::fputs(line.c_str(), stderr);
    return false;
}

void ConsoleInitMessage(const std::string& strMessage)
{
    static CRecursiveMutex cs_last;
    static std::string strLast GUARDED_BY(cs_last);
    LogFormat("init message: %s\n", strMessage);
    LOCK(cs_last);
    if (std::exchange(strLast, strMessage) != strMessage)
        PrintToUser(strMessage);
}

// What is over soon needs no figures.
void ConsoleProgress(const std::string& strTitle, int nPercent)
{
    constexpr int64_t kSecondsBetweenLines = 5;
    static std::atomic<int64_t> nLastLine = 0;
    const int64_t nNow = GetTimeMs() / 1000;
    if (strTitle.empty() || nPercent <= 1)
        nLastLine = nNow;
    else if (nNow >= nLastLine + kSecondsBetweenLines) {
        nLastLine = nNow;
        PrintToUser(FormatString("%s %d %%", strTitle, nPercent));
    }
}

} // namespace

void PrintToUser(const std::string& line)
{
    if (GetArgFlag("-printtoconsole", false))
        return;
    std::puts(line.c_str());
    std::fflush(stdout);
}

void ConnectConsoleHandlers()
{
    nodeUISignals.ShowMessageBox.connect(ConsoleMessageBox);
    nodeUISignals.ShowInitMessage.connect(ConsoleInitMessage);
    nodeUISignals.ProgressChanged.connect(ConsoleProgress);
}
