/*
 * Accepts a staked block when its second transaction is a coinstake, the first input satisfies the
 * script of the staked output, and that output meets the kernel target at the block's time. The
 * steps run in this order, and the hash comes from the last one, so a refusal before it leaves
 * `hashProofOfStake` as it was.
 */
#include "staking/proof_of_stake.h"

#include "chaindata/block.h"
#include "foundation/log.h"
#include "script/checked_signatures.h"
#include "script/interpreter.h"
#include "script/signature_cache.h"

bool CheckProofOfStake(const CBlock& block, const CStakedOutput& staked, const CBlockIndex& indexPrev,
                       uint256& hashProofOfStake)
{
    // The block must have at least two transactions.
    const CTransaction& tx = block.vtx[1];
    if (!tx.IsStakeTx())
        return ReportError("CheckProofOfStake() : called on non-coinstake %s", tx.GetHash().ToHex());

    // Stored, as the signature is asked for again when the block is connected.
    const CScript& script = staked.txout.scriptPubKey;
    const CachingTransactionSignatureChecker checker(tx, 0, true);
    // A claim found among the checked signatures does not run the script again.
    if (!CCheckedSignatures::Shared().Contains(CInputClaim{tx, 0, script}) &&
        !VerifyInputScript(tx.vin[0].scriptSig, script, STANDARD_SCRIPT_CHECKS, checker))
        return ReportError("CheckProofOfStake() : VerifySignature failed on coinstake %s", tx.GetHash().ToHex());

    if (!CheckStakeKernelHash(staked, indexPrev, block.nBits, block.nTime, hashProofOfStake))
        return ReportError("CheckProofOfStake() : INFO: check kernel failed on coinstake %s, hashProof=%s \n",
                           tx.GetHash().ToHex(), hashProofOfStake.ToHex());
    return true;
}
