#pragma once

#include "foundation/uint256.h"

#include <cstdint>

class BlockHashMap;
class CBlockIndex;

// The blocks that the chain of the selected network must have. Users may do without them: `fUseCheckpoints` is false
// then, and all functions answer as if there were none.

// Whether a block agrees with the checkpoints: it is one, or there is none at its height.
bool IsCheckpointMatch(int nHeight, const uint256& hash, bool fUseCheckpoints);

// Whether it is one.
bool IsCheckpoint(int nHeight, const uint256& hash, bool fUseCheckpoints);

// The height of the last one; 0 without any.
int GetCheckpointHeightEstimate(bool fUseCheckpoints);

// The last one that the node has. Null when it has none.
const CBlockIndex* FindLastKnownCheckpoint(const BlockHashMap& mapBlockIndex, bool fUseCheckpoints);

// How much of the work is done, from 0 to 1, when the chain has come to this block, which may be null. `nNow` is the
// time in seconds since 1970. Transactions with signatures to check count five times.
double EstimateVerificationProgress(const CBlockIndex* pindex, bool fSigChecks, int64_t nNow);
