#pragma once

#include "foundation/data_stream.h"
#include "script/key.h"

#include <string>
#include <utility>
#include <vector>

// The next field of a record.
template<typename T>
T Take(CDataStream& stream)
{
    T value{};
    stream >> value;
    return value;
}

[[noreturn]] void ThrowDamaged(const std::string& strWhat);

// The records whose loss is the loss of money: "key", "wkey", "ckey" and "mkey".
bool IsKeyRecordType(const std::string& strType);

// What follows the type in the key, and the value, of such records. They throw an std::exception with the reason when
// the record is damaged.
std::pair<CPubKey, CKey> ReadPlainKey(const std::string& strType, CDataStream& key, CDataStream& value);
std::pair<CPubKey, std::vector<unsigned char>> ReadCryptedKey(CDataStream& key, CDataStream& value);
