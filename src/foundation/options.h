#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

// The options of the program, from its command line and its configuration file. Names carry their "-", in
// lower case; "-nofoo" has become "-foo" with the inverse value before anyone reads it.

// The value that counts for each option, and every value given for it, in order. Only for use before threads
// start; the functions below lock.
extern std::map<std::string, std::string>& argMap;
extern std::map<std::string, std::vector<std::string>>& argMultiMap;

// Fills both maps anew. Where an option is given twice, the last value counts. The scan ends at the first argument that
// is no option.
void ParseCommandLine(int argc, const char* const argv[]);

// Turns "-nofoo" into "-foo" and its value into the opposite.
void ApplyNegatedOption(std::string& name, std::string& value);

bool HasArg(const std::string& name);
std::string GetArgString(const std::string& name, const std::string& strDefault);
int64_t GetArgInt64(const std::string& name, int64_t nDefault);
// Throws std::runtime_error, with a text for the user, when the option is no port.
uint16_t GetArgPort(const std::string& name, int nDefault);
// Given without a value, an option is true.
bool GetArgFlag(const std::string& name, bool fDefault);
// Every value given for the option, in order; none when it is absent.
std::vector<std::string> GetArgList(const std::string& name);

// Setting changes the value that counts, not the list.
void SetArg(const std::string& name, const std::string& value);
// True when the option was absent and now has the value.
bool SetArgIfUnset(const std::string& name, const std::string& value);
bool SetFlagIfUnset(const std::string& name, bool fValue);

// The layout of help texts.
std::string FormatHelpGroup(const std::string& title);
std::string FormatHelpOption(const std::string& option, const std::string& message);
