#include "script/block_signature.h"

#include "chaindata/block.h"
#include "foundation/log.h"
#include "script/keystore.h"
#include "script/signature_format.h"
#include "script/standard.h"

// False when the block has none.
static bool FindStakeKey(const CBlock& block, CPubKey& pubkey)
{
    OutputScriptKind kind;
    ScriptSolutions solutions;
    if (!block.IsStakeBlock() || !MatchScriptTemplate(block.vtx[1].vout[1].scriptPubKey, kind, solutions) ||
        kind != OUTPUT_PUBKEY)
        return false;
    pubkey = CPubKey(solutions[0]);
    return pubkey.IsValid();
}

bool VerifyBlockSignature(const CBlock& block)
{
    const std::vector<unsigned char>& signature = block.vchBlockSignature;
    if (!block.IsStakeBlock())
        return signature.empty();
    CPubKey pubkey;
    return IsStrictDerSignature(signature) && CPubKey::HasLowS(signature) && FindStakeKey(block, pubkey) &&
           pubkey.VerifySig(block.GetHash(), signature);
}

bool SignWithStakeKey(CBlock& block, const CKeyStore& keystore)
{
    CPubKey pubkey;
    if (!FindStakeKey(block, pubkey)) {
        LogFormat("Sign failed\n");
        return false;
    }
    CKey key;
    return keystore.FindKey(pubkey.GetID(), key) && key.SignDer(block.GetHash(), block.vchBlockSignature);
}
