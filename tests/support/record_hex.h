#pragma once

#include "foundation/data_stream.h"
#include "foundation/encodings.h"
#include "foundation/version.h"

#include <string>

// Records as the hex of the bytes that peers exchange.

template<typename Record>
std::string HexOf(const Record& record)
{
    CDataStream stream(STREAM_NETWORK, PROTOCOL_VERSION);
    stream << record;
    return HexEncode(stream.begin(), stream.end());
}

// Throws unless the text is the whole record and nothing else.
template<typename Record>
Record FromHex(const std::string& hex)
{
    CDataStream stream(ParseHexBytes(hex), STREAM_NETWORK, PROTOCOL_VERSION);
    Record record;
    stream >> record;
    if (!stream.empty())
        throw std::invalid_argument("bytes left after the record");
    return record;
}
