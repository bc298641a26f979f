/*
 * Keeps the operation count of a script run and moves elements about on its stack, with places
 * counted from the top.
 */
#include "script/script_run.h"

#include <algorithm>

static constexpr unsigned kMaxOperations = 201;

void CScriptRun::CountOperations(unsigned n)
{
    nOperations += n;
    // The 201st operation still passes; the 202nd fails.
    if (nOperations > kMaxOperations)
        Fail(SE_OP_COUNT);
}

void CScriptRun::CopyToTop(size_t nPlace, size_t nTimes)
{
    // Each push moves the next element into the same place: from a b, CopyToTop(2, 2) makes a b a
    // b.
    for (; nTimes > 0; --nTimes)
        stack.push_back(At(nPlace));
}

void CScriptRun::MoveToTop(size_t nPlace, size_t nTimes)
{
    // From a b c, MoveToTop(3) makes b c a.
    std::rotate(stack.end() - nPlace, stack.end() - nPlace + nTimes, stack.end());
}

void CScriptRun::TakeTrue(ScriptErrorCode failure)
{
    if (IsTrue(At(1)))
        Pop();
    else
        Fail(failure);
}

// Zero has two forms: its last byte may carry a sign.
bool IsTrue(std::span<const unsigned char> element)
{
    const auto firstSet = std::find_if(element.begin(), element.end(), [](unsigned char byte) { return byte != 0; });
    return firstSet != element.end() && !(firstSet == element.end() - 1 && *firstSet == 0x80);
}
