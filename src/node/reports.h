#pragma once

#include <string>

// How start-up speaks to the user. An error ends the start: `return ReportInitError(TranslateText("..."));`
bool ReportInitError(const std::string& strMessage);   // always false
bool ReportInitWarning(const std::string& strMessage); // always true
// The text has one "%s", for the value that the user gave. Always false.
bool ReportInvalidOption(const char* text, const std::string& strValue);
void ReportInitProgress(const char* text); // is translated here
