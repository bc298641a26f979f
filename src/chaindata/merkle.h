#pragma once

#include "foundation/uint256.h"

#include <vector>

// A merkle tree is one row of hashes: the leaves, then each next level up to the root. An odd last hash of a level
// is paired with itself.

// Grows the leaves to the whole tree. Returns whether the last two hashes of some level are equal: repeating the
// end of a list of transactions gives another list with the same root.
bool GrowMerkleTree(std::vector<uint256>& tree);

// The hashes that lead from the leaf `index` of `nLeaves` to the root, from the bottom up.
std::vector<uint256> MerkleBranch(const std::vector<uint256>& tree, size_t nLeaves, size_t index);

// The root that a leaf at `index` and its branch lead to; zero for the index -1, a transaction of no block.
uint256 ApplyMerkleBranch(uint256 hash, const std::vector<uint256>& branch, int index);
