/*
 * Ties a block's signature to the public key in its coinstake. Signing and verifying both go
 * through GetBlockSignatureClaim, so they agree on the key and on the block's hash as the digest.
 * Verifying goes from cheap to dear: the form, then the lookup among known signatures, then the
 * curve.
 */
#include "script/block_signature.h"

#include "chaindata/block.h"
#include "foundation/log.h"
#include "script/keystore.h"
#include "script/signature_format.h"
#include "script/standard.h"

CPubKey GetStakeKey(const CTransaction& coinstake)
{
    OutputScriptKind kind;
    ScriptSolutions solutions;
    // Reads the second output unchecked, so the caller must pass a transaction that has one. The
    // solution is a public key only for OUTPUT_PUBKEY.
    const bool fShown = MatchScriptTemplate(coinstake.vout[1].scriptPubKey, kind, solutions) && kind == OUTPUT_PUBKEY;
    return fShown ? CPubKey(solutions[0]) : CPubKey();
}

std::optional<CSignatureClaim> GetBlockSignatureClaim(const CBlock& block)
{
    const CPubKey pubkey = block.IsStakeBlock() ? GetStakeKey(block.vtx[1]) : CPubKey();
    if (!pubkey.IsValid())
        return {};
    return CSignatureClaim{block.GetHash(), pubkey, block.vchBlockSignature};
}

bool VerifyBlockSignature(const CBlock& block)
{
    const std::vector<unsigned char>& signature = block.vchBlockSignature;
    if (!block.IsStakeBlock())
        return signature.empty();
    // This comes before the lookup, so a known claim does not excuse a loose form.
    if (!IsStrictDerSignature(signature) || !CPubKey::HasLowS(signature))
        return false;
    const std::optional<CSignatureClaim> claim = GetBlockSignatureClaim(block);
    return claim && (CCheckedSignatures::Shared().Contains(*claim) || claim->Verify());
}

bool SignWithStakeKey(CBlock& block, const CKeyStore& keystore)
{
    const std::optional<CSignatureClaim> claim = GetBlockSignatureClaim(block);
    if (!claim) {
        LogFormat("Sign failed\n");
        return false;
    }
    CKey key;
    return keystore.FindKey(claim->pubkey.GetID(), key) && key.SignDer(claim->digest, block.vchBlockSignature);
}
