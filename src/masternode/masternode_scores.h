#pragma once

#include "chaindata/transaction.h"
#include "foundation/uint256.h"

#include <span>
#include <vector>

class CBlockIndex;

// Each block gives every masternode a score of its own, by which all nodes rank them: the best ones vote, and one of
// them is paid.

// The block whose hash decides for a height: the one before it. 0 stands for the tip's height, a number below for the
// one after it. Null when the chain does not reach there, and for the first block.
const CBlockIndex* FindScoreBlock(const CBlockIndex* pindexTip, int nHeight);

// For these collaterals, in their order.
std::vector<uint256> CalculateScores(const uint256& hashBlock, std::span<const COutPoint> collaterals);
