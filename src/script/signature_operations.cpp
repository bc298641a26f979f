#include "script/script_code.h"
#include "script/script_run.h"
#include "script/signature_checker.h"
#include "script/signature_format.h"

namespace {

using Bytes = std::vector<unsigned char>;

// A signature cannot sign itself: it is taken out of the script wherever it is pushed.
void RemoveSignature(CScript& scriptCode, const Bytes& signature)
{
    if (signature.size() >= scriptCode.size())
        return;
    CScript push;
    push << signature;
    RemoveInstruction(scriptCode, push);
}

CScript ScriptCode(const CScriptRun& run)
{
    return CScript(std::span(run.script).subspan(run.nCodeStart));
}

// Fails the run when one of them is malformed.
bool CheckSignature(CScriptRun& run, const Bytes& signature, const Bytes& pubkey, const CScript& scriptCode)
{
    return CheckSignatureFormat(signature, run.nFlags, &run.error) &&
           CheckPubKeyFormat(pubkey, run.nFlags, &run.error) &&
           run.checker.CheckScriptSignature(signature, pubkey, scriptCode);
}

void CheckSig(CScriptRun& run)
{
    const Bytes& signature = run.At(2);
    CScript scriptCode = ScriptCode(run);
    RemoveSignature(scriptCode, signature);
    const bool fSuccess = CheckSignature(run, signature, run.At(1), scriptCode);
    if (run.error != SE_OK)
        return;
    run.Pop(2);
    run.Push(fSuccess);
}

// Each signature must fit one of the keys that are left; both are used up from the top.
bool CheckSignatures(CScriptRun& run, size_t nSignature, int nSignatures, size_t nKey, int nKeys)
{
    CScript scriptCode = ScriptCode(run);
    for (int i = 0; i < nSignatures; ++i)
        RemoveSignature(scriptCode, run.At(nSignature + i));
    for (; nSignatures > 0 && nSignatures <= nKeys; ++nKey, --nKeys) {
        if (CheckSignature(run, run.At(nSignature), run.At(nKey), scriptCode)) {
            ++nSignature;
            --nSignatures;
        }
        if (run.error != SE_OK)
            return false;
    }
    return nSignatures == 0;
}

// From the top: the number of keys, the keys, the number of signatures, the signatures, and one element more that
// serves nothing but has always been taken.
void CheckMultiSig(CScriptRun& run)
{
    const int nKeys = run.NumberAt(1).ToInt();
    if (nKeys < 0 || nKeys > MAX_MULTISIG_KEYS)
        return run.Fail(SE_PUBKEY_COUNT);
    run.CountOperations(nKeys);
    if (run.error != SE_OK)
        return;
    const size_t nCountPlace = nKeys + 2;
    if (run.stack.size() < nCountPlace)
        return run.Fail(SE_INVALID_STACK_OPERATION);
    const int nSignatures = run.NumberAt(nCountPlace).ToInt();
    if (nSignatures < 0 || nSignatures > nKeys)
        return run.Fail(SE_SIG_COUNT);
    const size_t nDummyPlace = nCountPlace + nSignatures + 1;
    if (run.stack.size() < nDummyPlace)
        return run.Fail(SE_INVALID_STACK_OPERATION);

    const bool fSuccess = CheckSignatures(run, nCountPlace + 1, nSignatures, 2, nKeys);
    if (run.error != SE_OK)
        return;
    run.Pop(nDummyPlace - 1);
    if (run.nFlags & CHECK_EMPTY_DUMMY && !run.At(1).empty())
        return run.Fail(SE_SIG_NULLDUMMY);
    run.Pop();
    run.Push(fSuccess);
}

constexpr ScriptOperation kOperations[] = {
    {OP_CODESEPARATOR, 0, [](CScriptRun& run) { run.nCodeStart = run.nPosition; }},
    {OP_CHECKSIG, 2, CheckSig},
    {OP_CHECKSIGVERIFY, 2, AndVerify<CheckSig, SE_CHECKSIGVERIFY>},
    {OP_CHECKMULTISIG, 1, CheckMultiSig},
    {OP_CHECKMULTISIGVERIFY, 1, AndVerify<CheckMultiSig, SE_CHECKMULTISIGVERIFY>},
};

} // namespace

std::span<const ScriptOperation> SignatureOperations()
{
    return kOperations;
}
