#pragma once

// Why a script failed. Users see the texts, so the numbers and texts stay as they are.
enum ScriptErrorCode : int
{
    SE_OK,
    SE_UNKNOWN, // also a number that is too long or not in its shortest form
    SE_EVAL_FALSE,
    SE_OP_RETURN,

    // limits
    SE_SCRIPT_SIZE,
    SE_PUSH_SIZE,
    SE_OP_COUNT,
    SE_STACK_SIZE,
    SE_SIG_COUNT,
    SE_PUBKEY_COUNT,

    // operations that demand something
    SE_VERIFY,
    SE_EQUALVERIFY,
    SE_CHECKMULTISIGVERIFY,
    SE_CHECKSIGVERIFY,
    SE_NUMEQUALVERIFY,

    // what makes no sense
    SE_BAD_OPCODE,
    SE_DISABLED_OPCODE,
    SE_INVALID_STACK_OPERATION,
    SE_INVALID_ALTSTACK_OPERATION,
    SE_UNBALANCED_CONDITIONAL,

    // what only the stricter checks refuse
    SE_SIG_HASHTYPE,
    SE_SIG_DER,
    SE_MINIMALDATA,
    SE_SIG_PUSHONLY,
    SE_SIG_HIGH_S,
    SE_SIG_NULLDUMMY,
    SE_PUBKEYTYPE,
    SE_DISCOURAGE_UPGRADABLE_NOPS,
};

const char* ScriptErrorText(ScriptErrorCode error);
