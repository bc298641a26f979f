#include "script/signature_format.h"

#include "script/interpreter.h"
#include "script/pubkey.h"
#include "script/signature_checker.h"

using Bytes = std::span<const unsigned char>;

static bool Fail(ScriptErrorCode* pError, ScriptErrorCode error)
{
    if (pError)
        *pError = error;
    return false;
}

// Positive, and without a zero in front unless it keeps the number positive.
static bool IsStrictNumber(Bytes number)
{
    if (number.empty() || number[0] & 0x80)
        return false;
    return number.size() == 1 || number[0] != 0 || number[1] & 0x80;
}

bool IsStrictDerSignature(Bytes signature)
{
    // 0x30 LENGTH 0x02 LENGTH R 0x02 LENGTH S
    const size_t nSize = signature.size();
    if (nSize < 8 || nSize > 72 || signature[0] != 0x30 || signature[1] != nSize - 2)
        return false;
    const size_t nSizeR = signature[3];
    if (5 + nSizeR >= nSize)
        return false;
    const size_t nSizeS = signature[5 + nSizeR];
    if (6 + nSizeR + nSizeS != nSize)
        return false;
    return signature[2] == 0x02 && IsStrictNumber(signature.subspan(4, nSizeR)) && signature[4 + nSizeR] == 0x02 &&
           IsStrictNumber(signature.subspan(6 + nSizeR, nSizeS));
}

bool CheckSignatureFormat(Bytes signature, uint32_t nFlags, ScriptErrorCode* pError)
{
    // An empty signature is the short way to fail a check on purpose.
    if (signature.empty())
        return true;
    const Bytes der = signature.first(signature.size() - 1);
    if (nFlags & (CHECK_STRICT_ENCODING | CHECK_DER_SIGNATURE | CHECK_LOW_S) && !IsStrictDerSignature(der))
        return Fail(pError, SE_SIG_DER);
    if (nFlags & CHECK_LOW_S && !CPubKey::HasLowS(der))
        return Fail(pError, SE_SIG_HIGH_S);
    const uint32_t nOutputs = signature.back() & ~SIGHASH_ANYONECANPAY;
    if (nFlags & CHECK_STRICT_ENCODING && (nOutputs < SIGHASH_ALL || nOutputs > SIGHASH_SINGLE))
        return Fail(pError, SE_SIG_HASHTYPE);
    return true;
}

bool CheckPubKeyFormat(Bytes pubkey, uint32_t nFlags, ScriptErrorCode* pError)
{
    if (!(nFlags & CHECK_STRICT_ENCODING))
        return true;
    // The chain also knows a hybrid form, which is refused here.
    const CPubKey key(pubkey);
    return (key.IsValid() && pubkey[0] <= 4) || Fail(pError, SE_PUBKEYTYPE);
}
