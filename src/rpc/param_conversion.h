#pragma once

#include <univalue.h>

#include <string>
#include <vector>

// For clients: the parameters of a command as a person types them, as the JSON array that the command takes. A table
// says which ones are numbers, flags, arrays or objects; the others are strings as they stand. Throws
// std::runtime_error when one of those is no JSON.
UniValue ConvertRpcParamValues(const std::string& strMethod, const std::vector<std::string>& texts);
