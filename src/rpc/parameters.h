#pragma once

#include "foundation/amount.h"
#include "foundation/uint256.h"

#include <univalue.h>

#include <initializer_list>
#include <map>
#include <string>
#include <vector>

// What commands read their parameters with, and write results and help texts with. Whatever does not fit is thrown as
// an error object. UniValue's own getters (get_int, get_str...) may be used too: the dispatcher reports what they
// throw.

// An amount that somebody may pay: above zero and no more than there can be.
CAmount AmountFromJsonValue(const UniValue& value);
// A number with eight decimals.
UniValue AmountToJsonValue(CAmount amount);

// The types of the parameters, from the first on. There may be fewer parameters than types, or more.
// With `fAllowNull`, null stands for any type.
void CheckRpcParamTypes(const UniValue& params, std::initializer_list<UniValue::VType> expected,
                        bool fAllowNull = false);
// The types of the members that an object must have; with `fAllowNull`, may have.
void CheckRpcObjectTypes(const UniValue& object, const std::map<std::string, UniValue::VType>& expected,
                         bool fAllowNull = false);

// Texts of hex digits. `name` is what the message calls the value. A hash may have any number of digits.
uint256 ParseHashParam(const UniValue& value, const std::string& name);
std::vector<unsigned char> ParseHexParam(const UniValue& value, const std::string& name);

// The same of an object's member, which must be there.
uint256 ParseHashParamByKey(const UniValue& object, const std::string& key);
std::vector<unsigned char> ParseHexParamByKey(const UniValue& object, const std::string& key);
int CheckIntParam(const UniValue& object, const std::string& key);
bool CheckBoolParam(const UniValue& object, const std::string& key);

// Lines for the examples of a help text: the command on the command line, and the same sent to this node by curl.
// `args` is written as each of them takes it.
std::string FormatCliHelpExample(const std::string& strMethod, const std::string& args);
std::string FormatRpcHelpExample(const std::string& strMethod, const std::string& args);
