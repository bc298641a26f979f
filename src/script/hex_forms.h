#pragma once

#include "foundation/uint256.h"

#include <string>
#include <string_view>
#include <vector>

class CBlock;
class CTransaction;

// Hashes, bytes, transactions and blocks as hex, and back.

// `name` says in the message what the text should have been. Throws std::runtime_error unless it is hex. A hash may
// have any number of digits.
std::vector<unsigned char> ParseHexText(const std::string& text, const std::string& name);
uint256 ParseHashText(const std::string& text, const std::string& name);

// In the form that peers exchange. False, with the record unchanged, when the text does not hold all of it; more may
// follow.
bool TxFromHex(CTransaction& tx, std::string_view hex);
bool BlockFromHex(CBlock& block, std::string_view hex);

std::string TxToHex(const CTransaction& tx);
