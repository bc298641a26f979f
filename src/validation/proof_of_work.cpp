#include "validation/proof_of_work.h"

#include "chaindata/chain_params.h"
#include "chainstate/block_index.h"
#include "foundation/log.h"

#include <algorithm>
#include <cmath>

namespace {

// The blocks that the target of a mined block averages over. As long as there are no more, it is the limit.
constexpr int kAveragedBlocks = 24;

// Every node computes these sums and products at 256 bits, where some of them wrap: a wider type would fork the chain.

uint32_t NextMinedTarget(const CBlockIndex& last)
{
    uint256 average;
    int64_t nTimespan = 0;
    int nBlocks = 0;
    const CBlockIndex* pLater = nullptr;
    for (const CBlockIndex* pindex = &last; pindex != nullptr && pindex->nHeight > 0 && nBlocks < kAveragedBlocks;
         pindex = pindex->pprev) {
        ++nBlocks;
        const uint256 target = uint256().FromCompact(pindex->nBits);
        // No plain mean: the newest block counts twice.
        average = nBlocks == 1 ? target : (average * static_cast<uint32_t>(nBlocks) + target) / uint256(nBlocks + 1);
        if (pLater != nullptr)
            nTimespan += int64_t{pLater->nTime} - pindex->nTime;
        pLater = pindex;
    }

    const int64_t nWanted = nBlocks * Params().GetBlockSpacing();
    nTimespan = std::clamp(nTimespan, nWanted / 3, nWanted * 3);
    const uint256 target = average * static_cast<uint32_t>(nTimespan) / uint256(nWanted);
    return std::min(target, Params().GetPowLimit()).ToCompact();
}

// Moves by a fortieth or so with every block. The spacing that it aims at, 60 seconds, is not that of the parameters.
uint32_t NextStakedTarget(const CBlockIndex& last)
{
    static const uint256 limit = ~uint256() >> 24;
    int64_t nSpacing = int64_t{last.nTime} - last.pprev->nTime;
    if (nSpacing < 0)
        nSpacing = 1;
    const auto nFactor = static_cast<uint32_t>(39 * 60 + 2 * nSpacing);
    const uint256 target = uint256().FromCompact(last.nBits) * nFactor / uint256(41 * 60);
    return (target.IsNull() || target > limit ? limit : target).ToCompact();
}

} // namespace

uint32_t GetNextTargetBits(const CBlockIndex* pindexLast)
{
    if (pindexLast == nullptr || pindexLast->nHeight < kAveragedBlocks)
        return Params().GetPowLimit().ToCompact();
    return pindexLast->nHeight > Params().GetLastPowHeight() ? NextStakedTarget(*pindexLast)
                                                             : NextMinedTarget(*pindexLast);
}

bool CheckProofOfWork(const uint256& hash, uint32_t nBits)
{
    if (Params().IsPowCheckSkipped())
        return true;
    bool fNegative, fOverflow;
    const uint256 target = uint256().FromCompact(nBits, &fNegative, &fOverflow);
    if (fNegative || fOverflow || target.IsNull() || target > Params().GetPowLimit())
        return ReportError("CheckProofOfWork() : nBits below minimum work");
    return hash <= target || ReportError("CheckProofOfWork() : hash doesn't match nBits");
}

uint256 GetBlockProofFromBits(uint32_t nBits)
{
    bool fNegative, fOverflow;
    const uint256 target = uint256().FromCompact(nBits, &fNegative, &fOverflow);
    if (fNegative || fOverflow || target.IsNull())
        return {};
    // 2^256 / (target + 1), without a number that needs 257 bits.
    return ~target / (target + uint256(1)) + uint256(1);
}

long double GetDifficultyFromBits(uint32_t nBits)
{
    const int nExponent = static_cast<int>(nBits >> 24);
    return std::ldexp(65535.0L / (nBits & 0xffffff), 8 * (29 - nExponent));
}
