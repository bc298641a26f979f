#pragma once

#include "chaindata/script_number.h"
#include "script/interpreter.h"

#include <cstddef>
#include <span>

// The open branches of a script, of which each is taken or skipped. What lies in a skipped one is skipped too,
// so only the outermost skipped branch needs to be known.
class CScriptBranches
{
public:
    bool IsOpen() const { return nOpen > 0; }
    bool IsSkipping() const { return nSkipped > 0; }

    void Open(bool fTaken)
    {
        ++nOpen;
        if (!fTaken && !IsSkipping())
            nSkipped = nOpen;
    }
    void Invert()
    {
        if (!IsSkipping())
            nSkipped = nOpen;
        else if (nSkipped == nOpen)
            nSkipped = 0;
    }
    void Close()
    {
        if (nSkipped == nOpen)
            nSkipped = 0;
        --nOpen;
    }

private:
    size_t nOpen = 0;
    size_t nSkipped = 0; // the outermost skipped branch, counted from 1
};

// One run of a script, as the operations behind the opcodes see it.
struct CScriptRun
{
    ScriptStack& stack;
    const CScript& script;
    const uint32_t nFlags;
    const BaseSignatureChecker& checker;

    ScriptStack altStack{};
    CScriptBranches branches{};
    size_t nPosition = 0;  // behind the current instruction
    size_t nCodeStart = 0; // signatures sign the script from here
    unsigned nOperations = 0;
    ScriptErrorCode error = SE_OK;

    // The first failure ends the run as soon as the operation returns.
    void Fail(ScriptErrorCode code) { error = code; }
    void CountOperations(unsigned n);

    // Places are counted from the top, which is 1.
    std::vector<unsigned char>& At(size_t nPlace) { return stack[stack.size() - nPlace]; }
    // Throws scriptnum_error when the element is no number.
    CScriptNumber NumberAt(size_t nPlace) { return CScriptNumber(At(nPlace), nFlags & CHECK_MINIMAL_PUSHES); }

    void Push(const CScriptNumber& number) { stack.push_back(number.ToBytes()); }
    void Push(bool f) { Push(CScriptNumber(f)); }
    void Pop(size_t n = 1) { stack.resize(stack.size() - n); }
    void CopyToTop(size_t nPlace, size_t nTimes = 1);
    void MoveToTop(size_t nPlace, size_t nTimes = 1);

    // Takes a true element from the top, or fails.
    void TakeTrue(ScriptErrorCode failure);
};

bool IsTrue(std::span<const unsigned char> element);

struct ScriptOperation
{
    ScriptOpcode opcode;
    size_t nNeeds; // elements on the stack
    void (*Run)(CScriptRun&);
};

std::span<const ScriptOperation> StackOperations();
std::span<const ScriptOperation> NumberOperations();
std::span<const ScriptOperation> SignatureOperations();

// The operation with a demand behind it: OP_EQUAL and OP_VERIFY make OP_EQUALVERIFY.
template<void (*OPERATION)(CScriptRun&), ScriptErrorCode FAILURE>
void AndVerify(CScriptRun& run)
{
    OPERATION(run);
    if (run.error == SE_OK)
        run.TakeTrue(FAILURE);
}
