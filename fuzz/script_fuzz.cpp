#include "foundation/assertion.h"
#include "script/interpreter.h"
#include "script/signature_checker.h"

// Runs the bytes as the two scripts of a payment. The first byte holds the flags, the second says where they part.
extern "C" int LLVMFuzzerTestOneInput(const unsigned char* data, size_t nSize)
{
    if (nSize < 2)
        return 0;
    const std::span<const unsigned char> bytes(data + 2, nSize - 2);
    const size_t nFirst = std::min<size_t>(data[1], bytes.size());
    const CScript scriptSig(bytes.first(nFirst)), scriptPubKey(bytes.subspan(nFirst));

    static const CTransaction tx = [] {
        CMutableTransaction transaction;
        transaction.vin.resize(2);
        transaction.vout.resize(1);
        return CTransaction(transaction);
    }();
    ScriptErrorCode error;
    const bool fValid = VerifyInputScript(scriptSig, scriptPubKey, data[0], TransactionSignatureChecker(tx, 1), &error);
    ASSERT(fValid == (error == SE_OK));
    return 0;
}
