/*
 * Gives the printable name of an opcode. The codes from OP_PUSHDATA1 to OP_NOP10 have no gaps, so
 * a table indexed by the distance from the first one serves them, and the few others are told
 * apart by hand. The order of the table must follow the enum: the assertion below it checks only
 * the count.
 */
#include "chaindata/opcodes.h"

#include <iterator>

// The names from OP_PUSHDATA1 to OP_NOP10.
// clang-format off
static constexpr const char* kNames[] = {
    "OP_PUSHDATA1", "OP_PUSHDATA2", "OP_PUSHDATA4", "-1", "OP_RESERVED",
    "1", "2", "3", "4", "5", "6", "7", "8", "9", "10", "11", "12", "13", "14", "15", "16",
    "OP_NOP", "OP_VER", "OP_IF", "OP_NOTIF", "OP_VERIF", "OP_VERNOTIF", "OP_ELSE", "OP_ENDIF", "OP_VERIFY",
    "OP_RETURN",
    "OP_TOALTSTACK", "OP_FROMALTSTACK", "OP_2DROP", "OP_2DUP", "OP_3DUP", "OP_2OVER", "OP_2ROT", "OP_2SWAP",
    "OP_IFDUP", "OP_DEPTH",
    "OP_DROP", "OP_DUP", "OP_NIP", "OP_OVER", "OP_PICK", "OP_ROLL", "OP_ROT", "OP_SWAP", "OP_TUCK",
    "OP_CAT", "OP_SUBSTR", "OP_LEFT", "OP_RIGHT", "OP_SIZE",
    "OP_INVERT", "OP_AND", "OP_OR", "OP_XOR", "OP_EQUAL", "OP_EQUALVERIFY", "OP_RESERVED1", "OP_RESERVED2",
    "OP_1ADD", "OP_1SUB", "OP_2MUL", "OP_2DIV", "OP_NEGATE", "OP_ABS", "OP_NOT", "OP_0NOTEQUAL",
    "OP_ADD", "OP_SUB", "OP_MUL", "OP_DIV", "OP_MOD", "OP_LSHIFT", "OP_RSHIFT",
    "OP_BOOLAND", "OP_BOOLOR", "OP_NUMEQUAL", "OP_NUMEQUALVERIFY", "OP_NUMNOTEQUAL",
    "OP_LESSTHAN", "OP_GREATERTHAN", "OP_LESSTHANOREQUAL", "OP_GREATERTHANOREQUAL", "OP_MIN", "OP_MAX", "OP_WITHIN",
    "OP_RIPEMD160", "OP_SHA1", "OP_SHA256", "OP_HASH160", "OP_HASH256", "OP_CODESEPARATOR",
    "OP_CHECKSIG", "OP_CHECKSIGVERIFY", "OP_CHECKMULTISIG", "OP_CHECKMULTISIGVERIFY",
    "OP_NOP1", "OP_NOP2", "OP_NOP3", "OP_NOP4", "OP_NOP5", "OP_NOP6", "OP_NOP7", "OP_NOP8", "OP_NOP9", "OP_NOP10",
};
// clang-format on
static_assert(std::size(kNames) == OP_NOP10 - OP_PUSHDATA1 + 1);

const char* OpcodeName(ScriptOpcode opcode)
{
    // Both bounds are needed before the table is read. OP_DUP, 0x76, is entry 0x76 - 0x4c = 42.
    if (opcode >= OP_PUSHDATA1 && opcode <= OP_NOP10)
        return kNames[opcode - OP_PUSHDATA1];
    // OP_0 lies below the table, apart from the other numbers.
    if (opcode == OP_0)
        return "0";
    // What remains are the direct pushes 1 to 75 and the codes 0xba to 0xfe, which have no name.
    return opcode == OP_INVALIDOPCODE ? "OP_INVALIDOPCODE" : "OP_UNKNOWN";
}
