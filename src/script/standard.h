#pragma once

#include "script/destination.h"

#include <atomic>
#include <cstdint>
#include <span>
#include <vector>

// The few forms of output scripts that wallets make, and that nodes relay and mine.

enum OutputScriptKind : uint32_t
{
    OUTPUT_NONSTANDARD,
    OUTPUT_PUBKEY,     // pays to a public key
    OUTPUT_PUBKEYHASH, // pays to the hash of one
    OUTPUT_SCRIPTHASH, // pays to the hash of a script, which the spender shows
    OUTPUT_MULTISIG,   // asks for m signatures of n keys
    OUTPUT_NULLDATA,   // carries data, and nobody can spend it
};

// "pubkeyhash"; null for a number that is no kind.
const char* TxOutTypeName(OutputScriptKind kind);

// What a script says beyond its kind: the public key, the 20 bytes of the hash, or for OUTPUT_MULTISIG a byte m, the
// keys, and a byte n. Keys have the length of a key; whether they are keys is another question.
using ScriptSolutions = std::vector<std::vector<unsigned char>>;

// False when the script has none of the forms. One that asks for signatures in numbers that make no sense is refused
// too, but its kind and solutions are told.
bool MatchScriptTemplate(const CScript& script, OutputScriptKind& kind, ScriptSolutions& solutions);

// Whether the node relays and mines transactions with such an output.
bool IsStandardScript(const CScript& script, OutputScriptKind& kind);

// The longest script that IsStandardScript lets carry data: 80 bytes and what it takes to push them. Start-up may set
// another.
inline constexpr uint32_t DEFAULT_DATA_CARRIER_BYTES = 83;
extern std::atomic<uint32_t> nDataCarrierLimit;

// How many elements the input pushes that spends such an output, a redeem script's own not counted; -1 when it cannot
// be spent.
int SigArgsExpected(OutputScriptKind kind, const ScriptSolutions& solutions);

// Whom the output pays. False, with `destination` unchanged, unless that is one key or one script.
bool ExtractScriptDestination(const CScript& script, CTxDestination& destination);

// The same with all keys of an OUTPUT_MULTISIG, of which `nRequired` must sign. False when there is nobody.
bool ExtractScriptDestinations(const CScript& script, OutputScriptKind& kind, std::vector<CTxDestination>& destinations,
                               int& nRequired);

// Empty for CNoDestination.
CScript BuildScriptForDestination(const CTxDestination& destination);

// Asks for `nRequired` signatures of the keys. Neither number may be above 16.
CScript BuildMultisigScript(int nRequired, std::span<const CPubKey> keys);
