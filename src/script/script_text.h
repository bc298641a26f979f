#pragma once

#include <string>
#include <string_view>

class CScript;

// Scripts as people write them: "DUP HASH160 0x14 0x89ab.. EQUALVERIFY CHECKSIG".

// Reads words between white space: numbers, opcodes with or without "OP_", 'text' to push, and 0x with bytes that
// stand in the script as they are. Throws std::runtime_error for any other word.
CScript ParseScriptText(std::string_view text);

// Parsed again, the text gives the same script, whatever its bytes are.
std::string FormatScriptText(const CScript& script);
