/*
 * Keeps parsed JSON values under names; Load reads a whole file and hands its text to Set, so both
 * parse and replace in the same way.
 */
#include "programs/raw_tx/json_registers.h"

#include "foundation/files.h"

#include <stdexcept>

void CJsonRegisters::Set(const std::string& name, const std::string& json)
{
    UniValue value;
    if (!value.read(json))
        throw std::runtime_error("Cannot parse JSON for key " + name);
    // Reached only after the text was parsed, so a bad one leaves the earlier value in place.
    mapJsonRegisters[name] = value;
}

void CJsonRegisters::Load(const std::string& name, const std::string& fileName)
{
    const FileHandle file(OpenFile(fileName, "r"));
    if (!file)
        throw std::runtime_error("Cannot open file " + fileName);
    std::string json;
    if (!ReadToEnd(file.get(), json))
        throw std::runtime_error("Error reading file " + fileName);
    Set(name, json);
}

const UniValue& CJsonRegisters::Get(const std::string& name) const
{
    const auto it = mapJsonRegisters.find(name);
    if (it == mapJsonRegisters.end())
        throw std::runtime_error(name + " register variable must be set.");
    // Refers to the stored value itself, which a later Set of the same name overwrites.
    return it->second;
}
