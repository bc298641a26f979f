/*
 * Decides at which seconds an output may stake the next block. The check and the search both look
 * up the modifier for the output's block, then build a CStakeKernel, which works out the target
 * and hashes the fixed fields once, and then add a time to a copy of that hash state. As they
 * share this path, they agree on every time for the same parent and bits.
 */
#include "staking/stake_kernel.h"

#include "chainstate/block_index.h"
#include "foundation/clock.h"
#include "foundation/log.h"
#include "hashing/hashing_stream.h"
#include "staking/stake_modifier.h"

#include <algorithm>
#include <string>

namespace {

// The first block after `indexFrom`, on the way to `indexPrev`, that generated a modifier and is late enough. Null
// while there is none.
const CBlockIndex* GetKernelStakeModifier(const CBlockIndex& indexFrom, const CBlockIndex& indexPrev)
{
    // The interval has 64 bits, so the sum does not wrap as one of 32 bits could.
    const int64_t nTimeWanted = indexFrom.nTime + STAKE_MODIFIER_SELECTION_INTERVAL;
    // Links lead downwards only, so the way up is taken in pieces. The first is nearly always enough.
    constexpr int nPiece = 64;
    // From a block at height 100 to a parent at 300, the pieces are 101 to 164, 165 to 228, 229 to
    // 292 and 293 to 300.
    for (int nBegin = indexFrom.nHeight + 1; nBegin <= indexPrev.nHeight; nBegin += nPiece) {
        const CBlockIndex* pFound = nullptr;
        // Goes down the whole piece and overwrites earlier finds, so the lowest match remains. It
        // ends at the height of `indexFrom` at the latest, before `pprev` could be null.
        for (const CBlockIndex* pindex = indexPrev.AncestorAt(std::min(nBegin + nPiece - 1, indexPrev.nHeight));
             pindex->nHeight >= nBegin; pindex = pindex->pprev)
            if ((pindex->nStakeFlags & STAKE_FLAG_MODIFIER_GENERATED) && pindex->nTime >= nTimeWanted)
                pFound = pindex;
        if (pFound != nullptr)
            return pFound;
    }
    // Also reached when the output's block is the parent itself, as the loop then has no heights
    // to visit.
    return nullptr;
}

// All that does not depend on the time at which the output is to stake.
class CStakeKernel
{
public:
    // The division comes before the multiplication, so value counts in whole hundreds: 250 units
    // weigh 2, and 99 give a target of 0, which no hash is below.
    CStakeKernel(const CStakedOutput& staked, const CBlockIndex& indexModifier, uint32_t nBits)
        : // The product wraps at 256 bits. Every node computes it so.
          target(uint256(static_cast<uint64_t>(staked.txout.nValue)) / uint256(100) * uint256().FromCompact(nBits)),
          stream(STREAM_HASH, 0)
    {
        // Order and width of these fields, and of the time that follows, determine the hash. A
        // change to either would make nodes disagree about which blocks are valid.
        stream << indexModifier.nStakeModifierValue << staked.pindexFrom->nTime << staked.prevout.n
               << staked.prevout.hash;
    }

    // Hashes on in a copy, so that the stored state stays without a time and serves for any number
    // of tries.
    uint256 StakeKernelHash(uint32_t nTime) const { return (CHashingStream(stream) << nTime).GetHash(); }
    bool IsStakeTargetHit(const uint256& hash) const { return hash < target; }

private:
    uint256 target;
    CHashingStream stream;
};

std::string TimeText(int64_t nTime)
{
    return FormatDateTime("%Y-%m-%d %H:%M:%S", nTime);
}

void LogKernelFound(const CStakedOutput& staked, const CBlockIndex& indexModifier, uint32_t nTime, const uint256& hash)
{
    const CBlockIndex& indexFrom = *staked.pindexFrom;
    const std::string strModifier = std::to_string(indexModifier.nStakeModifierValue);
    LogFormat("CheckStakeKernelHash() : using modifier %s at height=%d timestamp=%s for block from height=%d "
              "timestamp=%s\n",
              strModifier, indexModifier.nHeight, TimeText(indexModifier.nTime), indexFrom.nHeight,
              TimeText(indexFrom.nTime));
    LogFormat("CheckStakeKernelHash() : pass protocol=%s modifier=%s nTimeBlockFrom=%u prevoutHash=%s nTimeTxPrev=%u "
              "nPrevout=%u nTimeTx=%u hashProof=%s\n",
              "0.3", strModifier, indexFrom.nTime, staked.prevout.hash.ToHex(), indexFrom.nTime, staked.prevout.n,
              nTime, hash.ToHex());
}

} // namespace

bool CheckStakeKernelHash(const CStakedOutput& staked, const CBlockIndex& indexPrev, uint32_t nBits, uint32_t nTime,
                          uint256& hashProofOfStake)
{
    // The very second of the output's block is allowed. Here and without a modifier, the caller's
    // hash stays untouched.
    if (nTime < staked.pindexFrom->nTime)
        return ReportError("CheckStakeKernelHash() : nTime violation");
    const CBlockIndex* pindexModifier = GetKernelStakeModifier(*staked.pindexFrom, indexPrev);
    if (pindexModifier == nullptr) {
        ReportError("Null pindexNext\n");
        LogFormat("CheckStakeKernelHash(): failed to get kernel stake modifier \n");
        return false;
    }
    const CStakeKernel kernel(staked, *pindexModifier, nBits);
    // Set even when the target is missed, so that the caller can log the hash.
    hashProofOfStake = kernel.StakeKernelHash(nTime);
    return kernel.IsStakeTargetHit(hashProofOfStake);
}

std::optional<uint32_t> FindStakeTime(const CStakedOutput& staked, const CBlockIndex& indexPrev, uint32_t nBits,
                                      uint32_t nTime, uint32_t nHashDrift)
{
    const CBlockIndex* pindexModifier = GetKernelStakeModifier(*staked.pindexFrom, indexPrev);
    if (pindexModifier == nullptr || nTime < staked.pindexFrom->nTime)
        return {};
    const CStakeKernel kernel(staked, *pindexModifier, nBits);
    // Starts at the far end, so the first hit is the latest time. With `nTime` 1000 and a drift of
    // 45 it tries 1045 down to 1001, but not 1000; a drift of 0 tries nothing.
    for (uint32_t nAhead = nHashDrift; nAhead > 0; --nAhead) {
        const uint32_t nTryTime = nTime + nAhead;
        const uint256 hash = kernel.StakeKernelHash(nTryTime);
        if (kernel.IsStakeTargetHit(hash)) {
            LogKernelFound(staked, *pindexModifier, nTryTime, hash);
            return nTryTime;
        }
    }
    return {};
}
