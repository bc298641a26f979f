#pragma once

#include "foundation/amount.h"
#include "foundation/uint256.h"

#include <string>
#include <vector>

class CScript;
class CTransaction;
class UniValue;

// Hashes, bytes, scripts and transactions in JSON. Whoever calls these includes <univalue.h>.

// As ParseHashText and ParseHexText. A value that is no string counts as an empty one, which is no hex.
uint256 ParseHashFromValue(const UniValue& value, const std::string& name);
std::vector<unsigned char> ParseHexFromValue(const UniValue& value, const std::string& name);

// The following append members to an object, which may have some already.

// "asm", "hex" if wanted, "type", and whom the script pays if anybody.
void ScriptPubKeyToJson(const CScript& script, UniValue& object, bool fWithHex);

// What every JSON form of a transaction begins with: "txid", "version", "locktime", "vin" and "vout". They differ in
// how they write amounts and in what follows.
void TxFieldsToJson(const CTransaction& tx, UniValue& object, UniValue (*AmountToJson)(CAmount));

// The form of the offline tool: amounts as people write them, the hash of the block unless it is zero, and the
// transaction as hex.
void TxToJson(const CTransaction& tx, const uint256& hashBlock, UniValue& object);
