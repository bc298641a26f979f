/*
 * Answers from the checkpoint table of the selected network, a map sorted by height, whether a
 * block fits it and how far the chain has come. The lookups read the table afresh through Params()
 * and keep no state.
 */
#include "validation/checkpoints.h"

#include "chaindata/chain_params.h"
#include "chainstate/block_index.h"

#include <algorithm>

bool IsCheckpointMatch(int nHeight, const uint256& hash, bool fUseCheckpoints)
{
    return !fUseCheckpoints || !Params().GetCheckpointSet().mapHashes.contains(nHeight) ||
           IsCheckpoint(nHeight, hash, fUseCheckpoints);
}

bool IsCheckpoint(int nHeight, const uint256& hash, bool fUseCheckpoints)
{
    const auto& mapHashes = Params().GetCheckpointSet().mapHashes;
    const auto checkpoint = mapHashes.find(nHeight);
    return fUseCheckpoints && checkpoint != mapHashes.end() && checkpoint->second == hash;
}

int GetCheckpointHeightEstimate(bool fUseCheckpoints)
{
    // Needs a table that is not empty. ConnectBlock skips script checks below this height.
    return fUseCheckpoints ? Params().GetCheckpointSet().mapHashes.rbegin()->first : 0;
}

const CBlockIndex* FindLastKnownCheckpoint(const BlockHashMap& mapBlockIndex, bool fUseCheckpoints)
{
    const std::map<int, uint256>& mapHashes = Params().GetCheckpointSet().mapHashes;
    // Goes from the highest down, so the first block found is the last checkpoint known.
    if (fUseCheckpoints)
        for (auto it = mapHashes.rbegin(); it != mapHashes.rend(); ++it)
            if (const CBlockIndex* pindex = mapBlockIndex.Find(it->second))
                return pindex;
    return nullptr;
}

double EstimateVerificationProgress(const CBlockIndex* pindex, bool fSigChecks, int64_t nNow)
{
    if (!pindex)
        return 0;
    const CCheckpointSet& checkpoints = Params().GetCheckpointSet();
    // Weighs only transactions past the last checkpoint. With 1000 before it, 200 after it, 100
    // expected per day and a block one day old, 2000 are done and 500 left: 0.8.
    const double dFactor = fSigChecks ? 5 : 1;
    const auto dLater = [&](int64_t nSince) {
        // A clock behind the block would make the rest negative and the result exceed 1.
        return dFactor * static_cast<double>(std::max<int64_t>(nNow - nSince, 0)) / 86400 * checkpoints.dTxPerDayAfter;
    };

    const auto dHave = static_cast<double>(pindex->nChainTx);
    const auto dBefore = static_cast<double>(checkpoints.nTxBeforeLastCheckpoint);
    double dDone, dLeft;
    if (dHave <= dBefore) {
        dDone = dHave;
        dLeft = dBefore - dHave + dLater(checkpoints.nLastCheckpointTime);
    } else {
        dDone = dBefore + dFactor * (dHave - dBefore);
        dLeft = dLater(pindex->nTime);
    }
    return dDone / (dDone + dLeft);
}
