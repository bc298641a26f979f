/*
 * Runs scripts one instruction at a time on a CScriptRun, which carries the position, both stacks,
 * the branches and the error. RunScript loops over RunInstruction, which decodes, applies the
 * limits and hands a push to RunPush and anything else to RunOpcode with its table. An operation
 * fails by setting run.error, and the loop stops there. VerifyInput chains two such runs over one
 * stack, and a third for a script paid by its hash.
 */
#include "script/interpreter.h"

#include "foundation/assertion.h"
#include "script/script_run.h"

#include <array>
#include <new>

namespace {

constexpr size_t kMaxScriptSize = 10'000;
constexpr size_t kMaxStackSize = 1000; // both stacks together

// Refused even where they are skipped.
bool IsDisabled(ScriptOpcode opcode)
{
    // The ranges lean on the numeric order of the opcodes: OP_CAT to OP_RIGHT also takes in
    // OP_SUBSTR and OP_LEFT.
    return (opcode >= OP_CAT && opcode <= OP_RIGHT) || (opcode >= OP_INVERT && opcode <= OP_XOR) || opcode == OP_2MUL ||
           opcode == OP_2DIV || (opcode >= OP_MUL && opcode <= OP_RSHIFT);
}

// Whether `opcode` is the shortest way to push `data`.
bool IsMinimalPush(ScriptOpcode opcode, std::span<const unsigned char> data)
{
    if (data.size() == 1 && ((data[0] >= 1 && data[0] <= 16) || data[0] == 0x81))
        return false; // the numbers -1 and 1 to 16 have opcodes of their own
    // Below OP_PUSHDATA1 (76) the opcode is itself the length: 75 bytes want opcode 75, and empty
    // data wants opcode 0.
    if (data.size() < OP_PUSHDATA1)
        return opcode == data.size();
    // OP_PUSHDATA4 is never the shortest, since RunInstruction has already refused data too long
    // for a two-byte length.
    return opcode == (data.size() <= 0xff ? OP_PUSHDATA1 : OP_PUSHDATA2);
}

template<bool TAKEN_WHEN>
void If(CScriptRun& run)
{
    // A skipped OP_IF still opens a level, without touching the stack, so that its OP_ENDIF does
    // not close the outer one.
    if (run.branches.IsSkipping())
        return run.branches.Open(false);
    if (run.stack.empty())
        return run.Fail(SE_UNBALANCED_CONDITIONAL);
    // For OP_NOTIF, TAKEN_WHEN is false: a 0 on top gives false == false, and the branch is taken.
    run.branches.Open(IsTrue(run.At(1)) == TAKEN_WHEN);
    run.Pop();
}

template<void (CScriptBranches::*CHANGE)()>
void ChangeBranch(CScriptRun& run)
{
    if (!run.branches.IsOpen())
        return run.Fail(SE_UNBALANCED_CONDITIONAL);
    (run.branches.*CHANGE)();
}

// The number is the stack depth that RunOpcode demands. OP_IF and OP_NOTIF give 0 because If has
// its own error for a missing condition.
constexpr ScriptOperation kControlOperations[] = {
    {OP_NOP, 0, [](CScriptRun&) {}},
    {OP_IF, 0, If<true>},
    {OP_NOTIF, 0, If<false>},
    {OP_ELSE, 0, ChangeBranch<&CScriptBranches::Invert>},
    {OP_ENDIF, 0, ChangeBranch<&CScriptBranches::Close>},
    {OP_VERIFY, 1, [](CScriptRun& run) { run.TakeTrue(SE_VERIFY); }},
    {OP_RETURN, 0, [](CScriptRun& run) { run.Fail(SE_OP_RETURN); }},
};

using OperationTable = std::array<ScriptOperation, 256>;

OperationTable MakeOperationTable()
{
    OperationTable table;
    // Opcodes that no group claims keep this entry, so they fail when run, not when skipped.
    table.fill({OP_INVALIDOPCODE, 0, [](CScriptRun& run) { run.Fail(SE_BAD_OPCODE); }});
    const std::span<const ScriptOperation> groups[] = {kControlOperations, StackOperations(), NumberOperations(),
                                                       SignatureOperations()};
    for (const auto& group : groups)
        for (const ScriptOperation& operation : group)
            table[operation.opcode] = operation;
    return table;
}

void RunOpcode(CScriptRun& run, ScriptOpcode opcode)
{
    // Built on the first call. C++ guards the initialization of a local static, so threads may
    // arrive here together.
    static const OperationTable kOperations = MakeOperationTable();

    // OP_1NEGATE is 79 and OP_1 is 81, so 79 - 81 + 1 gives -1. OP_RESERVED, 80, lies between them
    // and is left to the table.
    if (opcode == OP_1NEGATE || (opcode >= OP_1 && opcode <= OP_16))
        return run.Push(CScriptNumber(int64_t{opcode} - OP_1 + 1));
    if (opcode >= OP_NOP1 && opcode <= OP_NOP10)
        return run.nFlags & CHECK_NO_SPARE_NOPS ? run.Fail(SE_DISCOURAGE_UPGRADABLE_NOPS) : void();
    const ScriptOperation& operation = kOperations[opcode];
    if (run.stack.size() < operation.nNeeds)
        return run.Fail(SE_INVALID_STACK_OPERATION);
    operation.Run(run);
}

void RunPush(CScriptRun& run, ScriptOpcode opcode, std::span<const unsigned char> data)
{
    if (run.nFlags & CHECK_MINIMAL_PUSHES && !IsMinimalPush(opcode, data))
        return run.Fail(SE_MINIMALDATA);
    run.stack.emplace_back(data.begin(), data.end());
}

// Sizes, counts and disabled opcodes matter in skipped branches too.
void RunInstruction(CScriptRun& run)
{
    ScriptOpcode opcode;
    std::span<const unsigned char> data;
    if (!run.script.ReadOp(run.nPosition, opcode, data))
        return run.Fail(SE_BAD_OPCODE);
    if (data.size() > MAX_SCRIPT_ELEMENT_SIZE)
        return run.Fail(SE_PUSH_SIZE);
    // Opcodes up to OP_16 are free. CountOperations reports through run.error, which is why that
    // is read before the next test can replace it.
    if (opcode > OP_16)
        run.CountOperations(1);
    if (run.error != SE_OK)
        return;
    if (IsDisabled(opcode))
        return run.Fail(SE_DISABLED_OPCODE);

    // The range includes OP_VERIF and OP_VERNOTIF, which therefore reach the table and fail even
    // in a skipped branch.
    const bool fBranching = opcode >= OP_IF && opcode <= OP_ENDIF;
    if (run.branches.IsSkipping() && !fBranching)
        return;
    if (opcode <= OP_PUSHDATA4)
        RunPush(run, opcode, data);
    else
        RunOpcode(run, opcode);
}

ScriptErrorCode RunScript(CScriptRun& run)
{
    if (run.script.size() > kMaxScriptSize)
        return SE_SCRIPT_SIZE;
    while (run.nPosition < run.script.size()) {
        RunInstruction(run);
        if (run.error != SE_OK)
            return run.error;
        // Tested after the instruction, so the stacks may briefly exceed the limit: OP_3DUP on
        // 1000 elements makes 1003 before the script fails.
        if (run.stack.size() + run.altStack.size() > kMaxStackSize)
            return SE_STACK_SIZE;
    }
    return run.branches.IsOpen() ? SE_UNBALANCED_CONDITIONAL : SE_OK;
}

ScriptErrorCode Evaluate(ScriptStack& stack, const CScript& script, uint32_t nFlags,
                         const BaseSignatureChecker& checker)
{
    try {
        // A new run for each script keeps the second stack and open branches from passing into the
        // next one.
        CScriptRun run{stack, script, nFlags, checker};
        return RunScript(run);
    } catch (const std::bad_alloc&) {
        throw; // it says nothing about the script: a valid block must not be refused for it
    } catch (...) {
        return SE_UNKNOWN;
    }
}

ScriptErrorCode EvaluateToTrue(ScriptStack& stack, const CScript& script, uint32_t nFlags,
                               const BaseSignatureChecker& checker)
{
    const ScriptErrorCode error = Evaluate(stack, script, nFlags, checker);
    if (error != SE_OK)
        return error;
    // An empty stack counts as false, and elements below the top do not matter.
    return !stack.empty() && IsTrue(stack.back()) ? SE_OK : SE_EVAL_FALSE;
}

ScriptErrorCode VerifyInput(const CScript& scriptSig, const CScript& scriptPubKey, uint32_t nFlags,
                            const BaseSignatureChecker& checker)
{
    if (nFlags & CHECK_SIGNATURE_PUSHES && !scriptSig.HasOnlyPushes())
        return SE_SIG_PUSHONLY;
    ScriptStack stack;
    if (const ScriptErrorCode error = Evaluate(stack, scriptSig, nFlags, checker); error != SE_OK)
        return error;
    const bool fRedeem = nFlags & CHECK_P2SH && scriptPubKey.IsP2SH();
    // Copied before scriptPubKey runs, because that consumes the serialized script on top.
    ScriptStack redeemStack = fRedeem ? stack : ScriptStack();
    if (const ScriptErrorCode error = EvaluateToTrue(stack, scriptPubKey, nFlags, checker); error != SE_OK || !fRedeem)
        return error;

    // Paying to a hash demands this even without CHECK_SIGNATURE_PUSHES.
    if (!scriptSig.HasOnlyPushes())
        return SE_SIG_PUSHONLY;
    ASSERT(!redeemStack.empty()); // its top had the right hash
    const CScript redeemScript(redeemStack.back());
    redeemStack.pop_back();
    // The redeem script finds only its arguments, since its own bytes were popped.
    return EvaluateToTrue(redeemStack, redeemScript, nFlags, checker);
}

bool Answer(ScriptErrorCode error, ScriptErrorCode* pError)
{
    if (pError)
        *pError = error;
    return error == SE_OK;
}

} // namespace

bool EvaluateScript(ScriptStack& stack, const CScript& script, uint32_t nFlags, const BaseSignatureChecker& checker,
                    ScriptErrorCode* pError)
{
    return Answer(Evaluate(stack, script, nFlags, checker), pError);
}

bool VerifyInputScript(const CScript& scriptSig, const CScript& scriptPubKey, uint32_t nFlags,
                       const BaseSignatureChecker& checker, ScriptErrorCode* pError)
{
    return Answer(VerifyInput(scriptSig, scriptPubKey, nFlags, checker), pError);
}
