/*
 * Translates and passes on start-up's messages through nodeUISignals, with fixed return values
 * that let a stage report and end in one statement.
 */
#include "node/reports.h"

#include "foundation/format.h"
#include "foundation/translate.h"
#include "foundation/ui_signals.h"

bool ReportInitError(const std::string& strMessage)
{
    nodeUISignals.ShowMessageBox(strMessage, "", MSG_ERROR);
    return false;
}

bool ReportInitWarning(const std::string& strMessage)
{
    nodeUISignals.ShowMessageBox(strMessage, "", MSG_WARNING);
    return true;
}

bool ReportInvalidOption(const char* text, const std::string& strValue)
{
    // The text is translated first and filled in afterwards, so the translation has to keep its
    // one placeholder.
    return ReportInitError(FormatString(RuntimeFormat(TranslateText(text)), strValue));
}

void ReportInitProgress(const char* text)
{
    nodeUISignals.ShowInitMessage(TranslateText(text));
}
