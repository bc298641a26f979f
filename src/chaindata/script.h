#pragma once

#include "chaindata/opcodes.h"
#include "foundation/compact_bytes.h"

#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <span>
#include <string>

class CScriptNumber;

// What a script can push at once. A redeem script that is longer can never be shown, and nothing that pays to it spent.
inline constexpr size_t MAX_SCRIPT_ELEMENT_SIZE = 520;

// The most keys that a check of several signatures can have, and what it costs when their number is unknown.
inline constexpr int MAX_MULTISIG_KEYS = 20;

// The bytes of a script: the condition of an output, or the answer of the input that spends it. They may come
// from anybody and need not make sense; only reading them instruction by instruction shows it.
//
// A node holds millions of them. The usual ones, up to a payment to a public key, need no memory besides their own.
class CScript : public CCompactBytes<36>
{
public:
    using CCompactBytes::CCompactBytes;

    // Append one instruction. Data and numbers are pushed as bytes, with the shortest prefix; AppendNumber also uses
    // the opcodes that small numbers have.
    CScript& operator<<(ScriptOpcode opcode);
    CScript& operator<<(std::span<const unsigned char> data);
    CScript& operator<<(const CScriptNumber& number);

    // Reads the instruction at `position` and moves past it. `data` is what it pushes and lies within the script.
    // At the end, and when the instruction is cut off, returns false with OP_INVALIDOPCODE and stays.
    bool ReadOp(size_t& position, ScriptOpcode& opcode, std::span<const unsigned char>& data) const;

    // The signature checks that the script may cost, up to the first instruction that cannot be read. A check of
    // several signatures counts its keys when `fAccurate` and their number is known, else MAX_MULTISIG_KEYS.
    unsigned CountSigOps(bool fAccurate) const;
    // The accurate count for an output script, where `scriptSig` spends it and may bring the script to be counted.
    unsigned CountRedeemSigOps(const CScript& scriptSig) const;

    // Pays to the hash of a script.
    bool IsP2SH() const;
    // Pays to the hash of a key.
    bool IsKeyHashPayment() const;
    bool HasOnlyPushes(size_t position = 0) const;

    // "OP_DUP OP_HASH160 89abcd.. OP_EQUALVERIFY OP_CHECKSIG", with short data as numbers.
    std::string ToText() const;
};

// OP_0 to OP_16 and back.
ScriptOpcode OpcodeOfNumber(int n);
int NumberOfOpcode(ScriptOpcode opcode);

// Pushes a number in its shortest form: an opcode from -1 to 16. A coinbase begins so with the height of its block.
void AppendNumber(CScript& script, int64_t n);
