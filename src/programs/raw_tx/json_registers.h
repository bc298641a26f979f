#pragma once

#include <univalue.h>

#include <map>
#include <string>

// What commands need beside the transaction, such as private keys: JSON values that one command stores under a name
// and a later one reads. All operations throw std::runtime_error when they fail.
class CJsonRegisters
{
public:
    // Either replaces what had the name.
    void Set(const std::string& name, const std::string& json);
    void Load(const std::string& name, const std::string& fileName);

    const UniValue& Get(const std::string& name) const;

private:
    std::map<std::string, UniValue> mapJsonRegisters;
};
