#include "script/block_signature.h"

#include "chaindata/block.h"
#include "foundation/log.h"
#include "script/keystore.h"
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
    if (!block.IsStakeBlock())
        return block.vchBlockSignature.empty();
    CPubKey pubkey;
    return FindStakeKey(block, pubkey) && pubkey.VerifySig(block.GetHash(), block.vchBlockSignature);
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
