/*
 * Scores collaterals against one block: each score is the distance between the hash of block and
 * collateral together and the hash of the block's hash alone.
 */
#include "masternode/masternode_scores.h"

#include "chainstate/block_index.h"
#include "hashing/double_sha256.h"

#include <algorithm>

const CBlockIndex* FindScoreBlock(const CBlockIndex* pindexTip, int nHeight)
{
    if (pindexTip == nullptr)
        return nullptr;
    const int nTipHeight = pindexTip->nHeight;
    // With the tip at 100, 0 gives block 99, -1 and 101 give 100, and 102 gives 101, which is
    // beyond the tip and so null.
    const int nScoreHeight = nHeight < 0 ? nTipHeight : (nHeight == 0 ? nTipHeight : nHeight) - 1;
    return nScoreHeight < 1 || nScoreHeight > nTipHeight ? nullptr : pindexTip->AncestorAt(nScoreHeight);
}

std::vector<uint256> CalculateScores(const uint256& hashBlock, std::span<const COutPoint> collaterals)
{
    // The pairs are hashed as one run of bytes, so a pair may hold nothing but its two values.
    struct CPair
    {
        uint256 hashBlock;
        uint256 collateral;
    };
    std::vector<CPair> pairs;
    pairs.reserve(collaterals.size());
    for (const COutPoint& out : collaterals)
        pairs.push_back({hashBlock, out.hash + uint256(out.n)});

    std::vector<uint256> scores(collaterals.size());
    if (!scores.empty())
        DoubleSha256Pairs(scores.front().data(), pairs.front().hashBlock.data(), pairs.size());
    const uint256 hashOfBlock = DoubleSha256(hashBlock);
    // uint256 has no sign, so the smaller is taken from the larger.
    for (uint256& score : scores)
        score = score > hashOfBlock ? score - hashOfBlock : hashOfBlock - score;
    return scores;
}
