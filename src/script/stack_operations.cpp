/*
 * Carries out the script operations that move, copy, compare, measure and hash stack elements.
 * Each row of the table joins an opcode, the number of elements it needs and a function that works
 * on the stacks of the run. The functions read that many elements without checking, so whoever
 * calls them has to compare the number with the height of the stack first. Places count from the
 * top, which is 1.
 */
#include "hashing/double_sha256.h"
#include "hashing/ripemd160.h"
#include "hashing/sha1.h"
#include "script/hash160.h"
#include "script/script_run.h"

namespace {

using Run = CScriptRun;

void ToAltStack(Run& run)
{
    // The move leaves an emptied element on top, which the pop then removes.
    run.altStack.push_back(std::move(run.At(1)));
    run.Pop();
}

void FromAltStack(Run& run)
{
    // The number in the table speaks of the main stack only, so the other one is checked here.
    if (run.altStack.empty())
        return run.Fail(SE_INVALID_ALTSTACK_OPERATION);
    run.stack.push_back(std::move(run.altStack.back()));
    run.altStack.pop_back();
}

// OP_PICK and OP_ROLL: the top says how far below it the element lies.
template<void (Run::*TO_TOP)(size_t nPlace, size_t nTimes)>
void Fetch(Run& run)
{
    const int n = run.NumberAt(1).ToInt();
    run.Pop();
    // The count itself is popped by now. With three elements left, 0 means the top, 2 becomes
    // place 3, the lowest, and 3 is refused.
    if (n < 0 || static_cast<size_t>(n) >= run.stack.size())
        return run.Fail(SE_INVALID_STACK_OPERATION);
    (run.*TO_TOP)(static_cast<size_t>(n) + 1, 1);
}

void Equal(Run& run)
{
    // Compared before the pop, which takes both elements away.
    const bool fEqual = run.At(1) == run.At(2);
    run.Pop(2);
    run.Push(fEqual);
}

template<typename Hasher>
std::array<unsigned char, Hasher::OUTPUT_SIZE> HashWith(std::span<const unsigned char> data)
{
    std::array<unsigned char, Hasher::OUTPUT_SIZE> digest;
    Hasher().Write(data).Finish(digest.data());
    return digest;
}

template<auto HASH>
void Hash(Run& run)
{
    // The digest is complete in an array of its own before the element it was made from is
    // overwritten.
    const auto digest = HASH(run.At(1));
    run.At(1).assign(digest.begin(), digest.end());
}

uint256 Hash256(std::span<const unsigned char> data)
{
    return DoubleSha256(data);
}

// The arguments are the deepest place and how many elements to take from there upwards:
// CopyToTop(4, 2) turns a b c d into a b c d a b, and MoveToTop(4, 2) turns it into c d a b.
constexpr ScriptOperation kOperations[] = {
    {OP_TOALTSTACK, 1, ToAltStack},
    {OP_FROMALTSTACK, 0, FromAltStack},

    {OP_2DROP, 2, [](Run& run) { run.Pop(2); }},
    {OP_2DUP, 2, [](Run& run) { run.CopyToTop(2, 2); }},
    {OP_3DUP, 3, [](Run& run) { run.CopyToTop(3, 3); }},
    {OP_2OVER, 4, [](Run& run) { run.CopyToTop(4, 2); }},
    {OP_2ROT, 6, [](Run& run) { run.MoveToTop(6, 2); }},
    {OP_2SWAP, 4, [](Run& run) { run.MoveToTop(4, 2); }},

    {OP_DROP, 1, [](Run& run) { run.Pop(); }},
    {OP_DUP, 1, [](Run& run) { run.CopyToTop(1); }},
    {OP_IFDUP, 1, [](Run& run) { run.CopyToTop(1, IsTrue(run.At(1)) ? 1 : 0); }},
    {OP_NIP, 2, [](Run& run) { run.stack.erase(run.stack.end() - 2); }},
    {OP_OVER, 2, [](Run& run) { run.CopyToTop(2); }},
    {OP_PICK, 2, Fetch<&Run::CopyToTop>},
    {OP_ROLL, 2, Fetch<&Run::MoveToTop>},
    {OP_ROT, 3, [](Run& run) { run.MoveToTop(3); }},
    {OP_SWAP, 2, [](Run& run) { run.MoveToTop(2); }},
    {OP_TUCK, 2, [](Run& run) { run.stack.insert(run.stack.end() - 2, run.At(1)); }},

    {OP_DEPTH, 0, [](Run& run) { run.Push(CScriptNumber(run.stack.size())); }},
    {OP_SIZE, 1, [](Run& run) { run.Push(CScriptNumber(run.At(1).size())); }},

    {OP_EQUAL, 2, Equal},
    {OP_EQUALVERIFY, 2, AndVerify<Equal, SE_EQUALVERIFY>},

    {OP_RIPEMD160, 1, Hash<HashWith<CRipemd160Hasher>>},
    {OP_SHA1, 1, Hash<HashWith<CSha1Hasher>>},
    {OP_SHA256, 1, Hash<HashWith<CSha256Hasher>>},
    {OP_HASH160, 1, Hash<Hash160>},
    {OP_HASH256, 1, Hash<Hash256>},
};

} // namespace

std::span<const ScriptOperation> StackOperations()
{
    return kOperations;
}
