/*
 * Computes the digest that a transaction signature signs, and checks signatures against it. The
 * hash type decides which inputs and outputs are written to the hashing stream. The checker takes
 * that type from the last byte of the signature, computes the digest anew and verifies the rest of
 * the signature with the key. The order and width of everything written are consensus rules: one
 * changed byte makes existing signatures fail.
 */
#include "script/signature_checker.h"

#include "hashing/hashing_stream.h"
#include "script/script_code.h"

#include <algorithm>

namespace {

// The script that asks for the signature, as it is signed in place of the input's own.
void WriteScriptCode(CHashingStream& stream, const CScript& scriptCode)
{
    static constexpr unsigned char kSeparator = OP_CODESEPARATOR;
    // A cheap test that spares most scripts the copy. The byte may also lie within pushed data,
    // which RemoveInstruction leaves alone.
    if (std::find(scriptCode.begin(), scriptCode.end(), kSeparator) == scriptCode.end()) {
        stream << scriptCode;
        return;
    }
    CScript withoutSeparators = scriptCode;
    RemoveInstruction(withoutSeparators, {&kSeparator, 1});
    stream << withoutSeparators;
}

// Of the other inputs only the sequence may change after signing, and only where others may add outputs.
void WriteInputs(CHashingStream& stream, const CTransaction& tx, uint32_t nIn, const CScript& scriptCode,
                 bool fSignSequences)
{
    PutCompactSize(stream, tx.vin.size());
    for (uint32_t i = 0; i < tx.vin.size(); ++i) {
        stream << tx.vin[i].prevout;
        // The scripts of other inputs count as empty, so inputs can be signed in any order without
        // spoiling each other's signatures.
        if (i == nIn)
            WriteScriptCode(stream, scriptCode);
        else
            stream << CScript();
        stream << (i == nIn || fSignSequences ? tx.vin[i].nSequence : uint32_t{0});
    }
}

void WriteOnlyInput(CHashingStream& stream, const CTxIn& txin, const CScript& scriptCode)
{
    PutCompactSize(stream, 1);
    stream << txin.prevout;
    WriteScriptCode(stream, scriptCode);
    stream << txin.nSequence;
}

// The outputs before the signed one are null.
void WriteOnlyOutput(CHashingStream& stream, const CTransaction& tx, uint32_t nOut)
{
    // For output 1 the count is 2: one null output, then the signed one. This ties the signature
    // to its position even when no other input is signed.
    PutCompactSize(stream, uint64_t{nOut} + 1);
    const CTxOut null;
    for (uint32_t i = 0; i < nOut; ++i)
        stream << null;
    stream << tx.vout[nOut];
}

} // namespace

uint256 ComputeSigningDigest(const CScript& scriptCode, const CTransaction& tx, uint32_t nIn, uint32_t nHashType)
{
    const uint32_t nOutputs = nHashType & 0x1f;
    // Must come before `vin[nIn]` and `vout[nIn]` are read below.
    if (nIn >= tx.vin.size() || (nOutputs == SIGHASH_SINGLE && nIn >= tx.vout.size()))
        return uint256(1);

    CHashingStream stream(STREAM_HASH, 0);
    stream << tx.nVersion;
    if (nHashType & SIGHASH_ANYONECANPAY)
        WriteOnlyInput(stream, tx.vin[nIn], scriptCode);
    else
        WriteInputs(stream, tx, nIn, scriptCode, nOutputs != SIGHASH_NONE && nOutputs != SIGHASH_SINGLE);
    if (nOutputs == SIGHASH_NONE)
        PutCompactSize(stream, 0);
    else if (nOutputs == SIGHASH_SINGLE)
        WriteOnlyOutput(stream, tx, nIn);
    else
        stream << tx.vout;
    // The type goes in as four bytes, so 0x01 and 0x04 give different digests although both sign
    // all outputs.
    stream << tx.nLockTime << nHashType;
    return stream.GetHash();
}

bool BaseSignatureChecker::CheckScriptSignature(std::span<const unsigned char>, std::span<const unsigned char>,
                                                const CScript&) const
{
    return false;
}

bool TransactionSignatureChecker::CheckScriptSignature(std::span<const unsigned char> signature,
                                                       std::span<const unsigned char> pubkey,
                                                       const CScript& scriptCode) const
{
    const CPubKey key(pubkey);
    // Without a last byte there is no hash type to read, and the size below would wrap.
    if (!key.IsValid() || signature.empty())
        return false;
    const uint256 digest = ComputeSigningDigest(scriptCode, tx, nIn, signature.back());
    return VerifyDigestSignature(signature.first(signature.size() - 1), key, digest);
}

bool TransactionSignatureChecker::VerifyDigestSignature(std::span<const unsigned char> signature, const CPubKey& pubkey,
                                                        const uint256& digest) const
{
    return pubkey.VerifySig(digest, signature);
}
