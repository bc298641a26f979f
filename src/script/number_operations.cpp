/*
 * Holds the table of script operations on numbers. Each entry joins an opcode with the number of
 * operands and the function that reads them from the stack, pops them and pushes one result. The
 * functions do not check the depth themselves, so the count in an entry must match what its
 * function reads.
 */
#include "script/script_run.h"

#include <algorithm>

namespace {

using Run = CScriptRun;
using Number = CScriptNumber;

// The functions answer with a number, or with a truth value that becomes 1 or 0.

template<auto FUNCTION>
void Unary(Run& run)
{
    const Number a = run.NumberAt(1);
    run.Pop();
    run.Push(Number(FUNCTION(a)));
}

template<auto FUNCTION>
void Binary(Run& run)
{
    // Position 1 is the top, so `a` was pushed first: 5, then 3, then OP_SUB gives 5 - 3 = 2.
    const Number a = run.NumberAt(2), b = run.NumberAt(1);
    run.Pop(2);
    run.Push(Number(FUNCTION(a, b)));
}

// The upper bound is excluded: with min 1 and max 3, the numbers 1 and 2 are within and 3 is not.
void Within(Run& run)
{
    const Number n = run.NumberAt(3), min = run.NumberAt(2), max = run.NumberAt(1);
    run.Pop(3);
    run.Push(min <= n && n < max);
}

bool IsZero(Number n)
{
    return n == Number(0);
}

bool AreEqual(Number a, Number b)
{
    return a == b;
}

// The plus turns each lambda into a plain function pointer, which the templates take as their
// argument.
constexpr ScriptOperation kOperations[] = {
    {OP_1ADD, 1, Unary<+[](Number n) { return n + Number(1); }>},
    {OP_1SUB, 1, Unary<+[](Number n) { return n - Number(1); }>},
    {OP_NEGATE, 1, Unary<+[](Number n) { return -n; }>},
    {OP_ABS, 1, Unary<+[](Number n) { return std::max(n, -n); }>},
    {OP_NOT, 1, Unary<IsZero>},
    {OP_0NOTEQUAL, 1, Unary<+[](Number n) { return !IsZero(n); }>},

    {OP_ADD, 2, Binary<+[](Number a, Number b) { return a + b; }>},
    {OP_SUB, 2, Binary<+[](Number a, Number b) { return a - b; }>},
    {OP_BOOLAND, 2, Binary<+[](Number a, Number b) { return !IsZero(a) && !IsZero(b); }>},
    {OP_BOOLOR, 2, Binary<+[](Number a, Number b) { return !IsZero(a) || !IsZero(b); }>},
    {OP_NUMEQUAL, 2, Binary<AreEqual>},
    {OP_NUMEQUALVERIFY, 2, AndVerify<Binary<AreEqual>, SE_NUMEQUALVERIFY>},
    {OP_NUMNOTEQUAL, 2, Binary<+[](Number a, Number b) { return a != b; }>},
    {OP_LESSTHAN, 2, Binary<+[](Number a, Number b) { return a < b; }>},
    {OP_GREATERTHAN, 2, Binary<+[](Number a, Number b) { return (a > b); }>},
    {OP_LESSTHANOREQUAL, 2, Binary<+[](Number a, Number b) { return a <= b; }>},
    {OP_GREATERTHANOREQUAL, 2, Binary<+[](Number a, Number b) { return a >= b; }>},
    {OP_MIN, 2, Binary<+[](Number a, Number b) { return std::min(a, b); }>},
    {OP_MAX, 2, Binary<+[](Number a, Number b) { return std::max(a, b); }>},
    {OP_WITHIN, 3, Within},
};

} // namespace

std::span<const ScriptOperation> NumberOperations()
{
    // The table has static storage, so the span stays valid for the whole run.
    return kOperations;
}
