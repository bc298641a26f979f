#pragma once

#include "script/script_error.h"

#include <cstdint>
#include <span>

// The forms of keys and signatures that the flags of ScriptCheckFlag demand. `signature` is the whole element: it
// ends with its hash type. False with the reason in `pError`, if given.
bool CheckSignatureFormat(std::span<const unsigned char> signature, uint32_t nFlags, ScriptErrorCode* pError);
bool CheckPubKeyFormat(std::span<const unsigned char> pubkey, uint32_t nFlags, ScriptErrorCode* pError);

// The one form that DER has for two positive numbers, without a hash type.
bool IsStrictDerSignature(std::span<const unsigned char> signature);
