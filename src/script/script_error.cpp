/*
 * Turns the error code of a script into its text by using the code as an index into a table. The
 * table has to follow the order of the enum, and any number outside it yields the text for an
 * unknown error.
 */
#include "script/script_error.h"

#include <iterator>

// In the order of the codes.
static constexpr const char* kTexts[] = {
    "No error",
    "unknown error",
    "Script evaluated without error but finished with a false/empty top stack element",
    "OP_RETURN was encountered",
    "Script is too big",
    "Push value size limit exceeded",
    "Operation limit exceeded",
    "Stack size limit exceeded",
    "Signature count negative or greater than pubkey count",
    "Pubkey count negative or limit exceeded",
    "Script failed an OP_VERIFY operation",
    "Script failed an OP_EQUALVERIFY operation",
    "Script failed an OP_CHECKMULTISIGVERIFY operation",
    "Script failed an OP_CHECKSIGVERIFY operation",
    "Script failed an OP_NUMEQUALVERIFY operation",
    "Opcode missing or not understood",
    "Attempted to use a disabled opcode",
    "Operation not valid with the current stack size",
    "Operation not valid with the current altstack size",
    "Invalid OP_IF construction",
    "Signature hash type missing or not understood",
    "Non-canonical DER signature",
    "Data push larger than necessary",
    "Only non-push operators allowed in signatures",
    "Non-canonical signature: S value is unnecessarily high",
    "Dummy CHECKMULTISIG argument must be zero",
    "Public key is neither compressed or uncompressed",
    "NOPx reserved for soft-fork upgrades",
};
// Stops the build when a code is added at the end of the enum without a text, or the reverse. It
// compares only the count, so two swapped texts would pass. The last code must be the one named
// here.
static_assert(std::size(kTexts) == SE_DISCOURAGE_UPGRADABLE_NOPS + 1);

const char* ScriptErrorText(ScriptErrorCode error)
{
    // std::ssize is signed, so a negative code is compared as such.
    return error >= 0 && error < std::ssize(kTexts) ? kTexts[error] : kTexts[SE_UNKNOWN];
}
