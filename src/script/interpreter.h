#pragma once

#include "chaindata/script.h"
#include "script/script_error.h"

#include <cstdint>
#include <vector>

class BaseSignatureChecker;

// Elements of bytes, the top one last.
using ScriptStack = std::vector<std::vector<unsigned char>>;

// Rules that hold only where the caller asks for them.
enum ScriptCheckFlag : uint32_t
{
    CHECK_P2SH = 1 << 0,             // a payment to a script's hash runs the script itself
    CHECK_STRICT_ENCODING = 1 << 1,  // keys, signatures and their hash types are well-formed
    CHECK_DER_SIGNATURE = 1 << 2,    // signatures are strict DER
    CHECK_LOW_S = 1 << 3,            // and have a low S, which leaves no second form of them
    CHECK_EMPTY_DUMMY = 1 << 4,      // the element that OP_CHECKMULTISIG takes without need is empty
    CHECK_SIGNATURE_PUSHES = 1 << 5, // the signature script only pushes
    CHECK_MINIMAL_PUSHES = 1 << 6,   // pushes and numbers have their shortest form
    CHECK_NO_SPARE_NOPS = 1 << 7,    // OP_NOP1 to OP_NOP10 are left to later rules
};

// What the node asks of every transaction that it signs, and of every stake.
inline constexpr uint32_t STANDARD_SCRIPT_CHECKS = CHECK_P2SH | CHECK_STRICT_ENCODING | CHECK_DER_SIGNATURE |
                                                   CHECK_EMPTY_DUMMY | CHECK_MINIMAL_PUSHES | CHECK_NO_SPARE_NOPS;

// What it asks for a place in its memory pool. Without a low S, a stranger could give somebody's payment another form
// and id, and have it compete with itself.
inline constexpr uint32_t POOL_SCRIPT_CHECKS = STANDARD_SCRIPT_CHECKS | CHECK_LOW_S;

// Both functions are consensus: every node must accept the same scripts. They answer with false and the reason, if
// `pError` is given, and throw only when memory runs out. Any number of threads may run them at once.

// Runs one script on the caller's stack. After a failure the stack is left as it stood at that moment.
bool EvaluateScript(ScriptStack& stack, const CScript& script, uint32_t nFlags, const BaseSignatureChecker& checker,
                    ScriptErrorCode* pError = nullptr);

// Whether an input with `scriptSig` may spend an output with `scriptPubKey`.
bool VerifyInputScript(const CScript& scriptSig, const CScript& scriptPubKey, uint32_t nFlags,
                       const BaseSignatureChecker& checker, ScriptErrorCode* pError = nullptr);
