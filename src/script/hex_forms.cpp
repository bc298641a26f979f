/*
 * Checks that a text is hex before anything is decoded, then parses it. The functions for hashes
 * and plain bytes throw a message that names the field, while those for records return false.
 * Records pass through a CDataStream with the network type and protocol version, the same in both
 * directions, so that a transaction written here can be read back.
 */
#include "script/hex_forms.h"

#include "chaindata/block.h"
#include "foundation/data_stream.h"
#include "foundation/encodings.h"
#include "foundation/version.h"

#include <stdexcept>

static void RequireHex(const std::string& text, const std::string& name)
{
    if (!IsHexString(text))
        throw std::runtime_error(name + " must be hexadecimal string (not '" + text + "')");
}

std::vector<unsigned char> ParseHexText(const std::string& text, const std::string& name)
{
    RequireHex(text, name);
    return ParseHexBytes(text);
}

uint256 ParseHashText(const std::string& text, const std::string& name)
{
    RequireHex(text, name);
    return uint256(text);
}

template<typename Record>
static bool RecordFromHex(Record& record, std::string_view hex)
{
    if (!IsHexString(hex))
        return false;
    CDataStream stream(ParseHexBytes(hex), STREAM_NETWORK, PROTOCOL_VERSION);
    try {
        // Read into a fresh record and moved over at the end, so that a failure halfway leaves the
        // caller's record as it was. Bytes that remain in the stream are ignored.
        Record read;
        stream >> read;
        record = std::move(read);
        return true;
    } catch (const std::exception&) {
        // The stream throws when the bytes run out before the record is complete.
        return false;
    }
}

bool TxFromHex(CTransaction& tx, std::string_view hex)
{
    return RecordFromHex(tx, hex);
}

bool BlockFromHex(CBlock& block, std::string_view hex)
{
    return RecordFromHex(block, hex);
}

std::string TxToHex(const CTransaction& tx)
{
    CDataStream stream(STREAM_NETWORK, PROTOCOL_VERSION);
    stream << tx;
    return HexEncode(stream.begin(), stream.end());
}
