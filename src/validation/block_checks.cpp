/*
 * Judges whether a block follows the rules, in two stages, and leaves the reason for most refusals
 * in the validation state. CheckBlock looks at the block by itself, and at the clock only if the
 * caller gives a time. The contextual checks and CheckWork need the parent's entry, from which
 * they get the height, the median time, the required target and the versions of the blocks before.
 * None of them is given the coins, so whether the inputs can be spent is not settled here.
 */
#include "validation/block_checks.h"

#include "chaindata/block.h"
#include "chaindata/chain_params.h"
#include "chaindata/script_number.h"
#include "chainstate/block_index.h"
#include "chainstate/validation_state.h"
#include "foundation/assertion.h"
#include "foundation/log.h"
#include "foundation/version.h"
#include "validation/checkpoints.h"
#include "validation/proof_of_work.h"
#include "validation/refusal.h"
#include "validation/transaction_checks.h"

#include <algorithm>
#include <cmath>

namespace {

// How far a block may be ahead of the network's time, in seconds.
constexpr int64_t kMaxDriftOfStaker = 180;
constexpr int64_t kMaxDriftOfMiner = 7'200;

// Where a level of the tree has an odd number of hashes, the last is paired with itself. So the
// lists 1, 2, 3 and 1, 2, 3, 3 have the same root, and the comparison alone cannot tell them
// apart.
bool CheckMerkleRoot(const CBlock& block, CValidationState& state)
{
    bool fMutated;
    if (block.FillMerkleCache(&fMutated) != block.hashMerkleRoot)
        return Refuse(state, {100, REJECT_INVALID, "bad-txnmrklroot", true}, "CheckBlock() : hashMerkleRoot mismatch");
    // Repeated transactions at the end do not change the root: the true block may still come.
    if (fMutated)
        return Refuse(state, {100, REJECT_INVALID, "bad-txns-duplicate", true}, "CheckBlock() : duplicate transaction");
    return true;
}

// The coinbase comes first, in a staked block an empty one, and there the coinstake second. No other is of these kinds.
bool CheckFirstTransactions(const CBlock& block, CValidationState& state)
{
    // The block must hold a transaction, which CheckBlock has made sure of before it calls this.
    const auto& vtx = block.vtx;
    if (!vtx[0].IsCoinbaseTx())
        return Refuse(state, {100, REJECT_INVALID, "bad-cb-missing"}, "CheckBlock() : first tx is not coinbase");
    if (std::any_of(vtx.begin() + 1, vtx.end(), [](const CTransaction& tx) { return tx.IsCoinbaseTx(); }))
        return Refuse(state, {100, REJECT_INVALID, "bad-cb-multiple"}, "CheckBlock() : more than one coinbase");
    if (!block.IsStakeBlock())
        return true;
    // The staker is paid by the coinstake, so the coinbase keeps its place but must have a single,
    // empty output.
    if (vtx[0].vout.size() != 1 || !vtx[0].vout[0].IsEmpty())
        return Refuse(state, {100, REJECT_NONE, ""},
                      "CheckBlock() : coinbase output not empty for proof-of-stake block");
    if (std::any_of(vtx.begin() + 2, vtx.end(), [](const CTransaction& tx) { return tx.IsStakeTx(); }))
        return Refuse(state, {100, REJECT_NONE, ""}, "CheckBlock() : more than one coinstake");
    return true;
}

} // namespace

bool CheckBlock(const CBlock& block, CValidationState& state, const CBlockCheckContext& context)
{
    const bool fStaked = block.IsStakeBlock();
    // A staked block is not held to proof of work, whatever the context asks for.
    if (context.fCheckPow && !fStaked && !CheckProofOfWork(block.GetHash(), block.nBits)) {
        Refuse(state, {50, REJECT_INVALID, "high-hash"}, "CheckBlockHeader() : proof of work failed");
        return Refuse(state, {100, REJECT_INVALID, "bad-header", true}, "CheckBlock() : CheckBlockHeader failed");
    }
    LogFormatCategory("debug", "%s: block=%s  is proof of stake=%d\n", "CheckBlock", block.GetHash().ToText(), fStaked);
    // Without a time in the context this is skipped. At a network time of 1,000,000 a staked block
    // may say up to 1,000,180 and a mined one up to 1,007,200.
    if (context.nAdjustedTime &&
        block.nTime > *context.nAdjustedTime + (fStaked ? kMaxDriftOfStaker : kMaxDriftOfMiner))
        return Refuse(state, {0, REJECT_INVALID, "time-too-new"},
                      "CheckBlock() : block timestamp too far in the future");
    if (context.fCheckMerkleRoot && !CheckMerkleRoot(block, state))
        return false;

    // An empty block has to be turned away before the next check, which reads the first
    // transaction without asking.
    if (block.vtx.empty() || SerialSizeOf(block, STREAM_NETWORK, PROTOCOL_VERSION) > MAX_BLOCK_SIZE)
        return Refuse(state, {100, REJECT_INVALID, "bad-blk-length"}, "CheckBlock() : size limits failed");
    if (!CheckFirstTransactions(block, state))
        return false;

    // The limit is for the block as a whole, so the counts of all its transactions are added up.
    // Reaching the limit exactly is allowed.
    uint32_t nSigOps = 0;
    for (const CTransaction& tx : block.vtx) {
        if (!CheckTransaction(tx, state))
            return ReportError("CheckBlock() : CheckTransaction failed");
        nSigOps += CountLegacySigOps(tx);
    }
    if (nSigOps > MAX_BLOCK_SIGOPS)
        return Refuse(state, {100, REJECT_INVALID, "bad-blk-sigops", true}, "CheckBlock() : out-of-bounds SigOpCount");
    return true;
}

bool CheckWork(const CBlock& block, const CBlockIndex& indexPrev)
{
    const uint32_t nRequired = GetNextTargetBits(&indexPrev);
    // From the block after the last proof-of-work height on, and for staked blocks at any height,
    // the target must agree to the bit.
    if (block.IsStakeBlock() || indexPrev.nHeight >= Params().GetLastPowHeight())
        return block.nBits == nRequired ||
               ReportError("%s : incorrect proof of work at %d", "CheckWork", indexPrev.nHeight + 1);

    // Miners of the first blocks need not agree on the target to the bit.
    const long double dBlock = GetDifficultyFromBits(block.nBits);
    const long double dRequired = GetDifficultyFromBits(nRequired);
    const long double dDifference = std::abs(dBlock - dRequired);
    // The tolerance is half of the block's own difficulty, not of the required one, so it reaches
    // further up than down. If 12 is required, 8 passes with a difference of 4 and 24 with one of
    // 12, while 7 and 25 fail.
    return dDifference <= dBlock * 0.5L ||
           ReportError("%s : incorrect proof of work (averaging retarget) - %f %f %f at %d", "CheckWork", dDifference,
                       dBlock, dRequired, indexPrev.nHeight + 1);
}

bool ContextualCheckBlockHeader(const CBlockHead& head, const uint256& hash, CValidationState& state,
                                const CBlockIndex* pindexPrev, const CHeaderContext& context)
{
    constexpr const char* kName = "ContextualCheckBlockHeader";
    // The genesis block has no parent, and everything below needs one.
    if (hash == Params().HashGenesisBlock())
        return true;
    ASSERT(pindexPrev);
    const int nHeight = pindexPrev->nHeight + 1;
    // With the active chain at 1000 and a depth of 100, a block at 901 may still come, and one at
    // 900 is too deep.
    if (context.nActiveHeight - nHeight >= context.nMaxReorgDepth)
        return Refuse(state, {1, REJECT_NONE, ""}, "%s: forked chain older than max reorganization depth (height %d)",
                      kName, nHeight);

    // The time must be later than the median, as an equal one is refused. It may still be earlier
    // than the parent's own time.
    if (const int64_t nMedianTime = pindexPrev->GetMedianTimePast(); head.nTime <= nMedianTime) {
        LogLimited("Block time = %d , GetMedianTimePast = %d \n", head.nTime, nMedianTime);
        return Refuse(state, {0, REJECT_INVALID, "time-too-old"}, "%s : block's timestamp is too early", kName);
    }
    if (!IsCheckpointMatch(nHeight, hash, context.fUseCheckpoints))
        return Refuse(state, {100, REJECT_CHECKPOINT, "checkpoint mismatch"},
                      "%s : rejected by checkpoint lock-in at %d", kName, nHeight);
    // A new block below the last known checkpoint would start or extend a branch that misses it.
    // One at the checkpoint's own height is not caught here.
    if (nHeight < context.nLastKnownCheckpoint)
        return Refuse(state, {0, REJECT_NONE, ""}, "%s : forked chain older than last checkpoint (height %d)", kName,
                      nHeight);

    // A version is refused once enough of the latest blocks carry a higher one. A block of version
    // 1 is measured against both steps, one of version 2 only against the majority for version 3.
    for (const int nVersion : {1, 2})
        if (head.nVersion <= nVersion &&
            HasVersionMajority(nVersion + 1, pindexPrev, Params().GetOutdatedRejectMajority()))
            return Refuse(state, {0, REJECT_OBSOLETE, "bad-version"}, "%s : rejected nVersion=%d block", kName,
                          nVersion);
    return true;
}

bool ContextualCheckBlock(const CBlock& block, CValidationState& state, const CBlockIndex* pindexPrev)
{
    constexpr const char* kName = "ContextualCheckBlock";
    // Without a parent it is the genesis block, at height 0.
    const int nHeight = pindexPrev ? pindexPrev->nHeight + 1 : 0;
    // Finality is measured by the block's own height and time, not by the clock, so the verdict is
    // the same whenever the block is checked.
    if (!std::ranges::all_of(block.vtx, [&](const CTransaction& tx) { return IsTxFinalAt(tx, nHeight, block.nTime); }))
        return Refuse(state, {10, REJECT_INVALID, "bad-txns-nonfinal"}, "%s : contains a non-final transaction", kName);

    if (MustCarryHeight(block, pindexPrev)) {
        const CScript wanted = ScriptOfHeight(nHeight);
        const CScript& script = block.vtx[0].vin[0].scriptSig;
        // The script only has to begin with the height; what follows is up to the miner. The size
        // is compared first so that std::equal does not read past the end.
        if (script.size() < wanted.size() || !std::equal(wanted.begin(), wanted.end(), script.begin()))
            return Refuse(state, {100, REJECT_INVALID, "bad-cb-height"}, "%s : block height mismatch in coinbase",
                          kName);
    }
    return true;
}

bool HasVersionMajority(int nMinVersion, const CBlockIndex* pindexStart, int nRequired)
{
    int nFound = 0;
    const CBlockIndex* pindex = pindexStart;
    // Walks back from pindexStart, which is counted too, and stops at the window's end, at the
    // start of the chain or once enough are found. If 7 of 10 are needed and the newest 7 qualify,
    // the other 3 are not visited.
    for (int nLeft = Params().GetUpgradeCheckWindow(); nLeft > 0 && pindex && nFound < nRequired; --nLeft) {
        nFound += pindex->nVersion >= nMinVersion;
        pindex = pindex->pprev;
    }
    return nFound >= nRequired;
}

bool MustCarryHeight(const CBlock& block, const CBlockIndex* pindexPrev)
{
    // A null parent is allowed: no block is counted then.
    return block.nVersion >= 2 && HasVersionMajority(2, pindexPrev, Params().GetUpgradeEnforceMajority());
}

CScript ScriptOfHeight(int nHeight)
{
    // Heights up to 16 have an opcode of their own, and larger ones are pushed as a number, low
    // byte first: 300 becomes the bytes 02 2c 01. As the caller compares bytes, another way to
    // write the same number does not match.
    return nHeight <= 16 ? CScript() << OpcodeOfNumber(nHeight) : CScript() << CScriptNumber(nHeight);
}
