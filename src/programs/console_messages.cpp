/*
 * Shows the node's messages on the console and writes them to the log, by way of two handlers that
 * ConnectConsoleHandlers attaches to nodeUISignals.
 */
#include "programs/console_messages.h"

#include "foundation/log.h"
#include "foundation/settings.h"
#include "foundation/translate.h"
#include "foundation/ui_signals.h"

#include <cstdio>

namespace {

std::string CaptionOf(uint32_t nStyle, const std::string& strGiven)
{
    switch (nStyle) {
    case MSG_WARNING:
        return TranslateText("Warning");
    case MSG_ERROR:
        return TranslateText("Error");
    case MSG_INFORMATION:
        return TranslateText("Information");
    default:
        return strGiven;
    }
}

bool ConsoleMessageBox(const std::string& strMessage, const std::string& strCaption, uint32_t nStyle)
{
    // The secure bit is taken off first, since CaptionOf compares the whole style: an error with
    // that bit would otherwise get the given caption instead of "Error".
    const std::string line =
        FormatString("%s: %s\n", CaptionOf(nStyle & ~uint32_t{MSG_SECURE}, strCaption), strMessage);
    // A secure message goes to stderr only and must not end up in the log.
    if (!(nStyle & MSG_SECURE))
        LogWriteString(line);
    std::fputs(line.c_str(), stderr);
    return false;
}

void ConsoleInitMessage(const std::string& strMessage)
{
    LogFormat("init message: %s\n", strMessage);
    if (!fLogToConsole) // else the log is there already
        std::printf("%s\n", strMessage.c_str());
}

} // namespace

void ConnectConsoleHandlers()
{
    nodeUISignals.ShowMessageBox.connect(ConsoleMessageBox);
    nodeUISignals.ShowInitMessage.connect(ConsoleInitMessage);
}
