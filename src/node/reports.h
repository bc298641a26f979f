#pragma once

#include <string>

// How start-up speaks to the user. An error ends the start: `return ReportInitError(TranslateText("..."));`
bool ReportInitError(const std::string& strMessage);   // always false
bool ReportInitWarning(const std::string& strMessage); // always true
void ReportInitProgress(const char* text);             // is translated here
