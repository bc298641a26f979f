/*
 * Builds a merkle tree in place, takes the branch of a leaf out of it and folds a branch back to
 * the root. The levels lie one behind the other, so GrowMerkleTree and MerkleBranch walk them with
 * the same halving of sizes, rounded up: 5 leaves take rows of 5, 3, 2 and 1.
 */
#include "chaindata/merkle.h"

#include "hashing/double_sha256.h"

#include <algorithm>

static uint256 HashPair(const uint256& left, const uint256& right)
{
    const uint256 pair[] = {left, right};
    uint256 hash;
    DoubleSha256Pairs(hash.data(), pair[0].data(), 1);
    return hash;
}

bool GrowMerkleTree(std::vector<uint256>& tree)
{
    bool fRepeatedEnd = false;
    size_t nLevel = 0; // where it begins
    for (size_t nSize = tree.size(); nSize > 1; nSize = (nSize + 1) / 2) {
        const size_t nNext = nLevel + nSize;
        const size_t nPairs = nSize / 2;
        // Only an even level can hold a repeated end; in an odd one the last hash is paired with
        // itself anyway.
        fRepeatedEnd |= nSize % 2 == 0 && tree[nNext - 2] == tree[nNext - 1];
        // Resizing may move the hashes, so the pointers are taken afterwards.
        tree.resize(nNext + nPairs);
        DoubleSha256Pairs(tree[nNext].data(), tree[nLevel].data(), nPairs);
        if (nSize % 2 != 0)
            tree.push_back(HashPair(tree[nNext - 1], tree[nNext - 1]));
        nLevel = nNext;
    }
    return fRepeatedEnd;
}

std::vector<uint256> MerkleBranch(const std::vector<uint256>& tree, size_t nLeaves, size_t index)
{
    std::vector<uint256> branch;
    size_t nLevel = 0;
    for (size_t nSize = nLeaves; nSize > 1; nSize = (nSize + 1) / 2) {
        // The sibling differs in the lowest bit. For index 4 of 5 that would be 5, past the level,
        // so it is cut to 4, the hash itself.
        branch.push_back(tree[nLevel + std::min(index ^ 1, nSize - 1)]);
        index >>= 1;
        nLevel += nSize;
    }
    return branch;
}

uint256 ApplyMerkleBranch(uint256 hash, const std::vector<uint256>& branch, int index)
{
    if (index == -1)
        return {};
    for (const uint256& sibling : branch) {
        hash = index & 1 ? HashPair(sibling, hash) : HashPair(hash, sibling);
        index >>= 1;
    }
    return hash;
}
