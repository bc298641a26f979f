/*
 * Holds the merkle code against a plain recursive definition of the root. Trees of 1 to 40 leaves
 * cover odd and even levels in many combinations, and each leaf must lead back to the root through
 * its branch. A second test repeats the end of the leaves and expects both the same root and the
 * warning.
 */
#include "chaindata/merkle.h"
#include "hashing/hashing_stream.h"

#include <gtest/gtest.h>

namespace {

std::vector<uint256> Leaves(size_t nCount)
{
    std::vector<uint256> leaves;
    // The leaves are 1, 2, 3 and so on: all different, so a repeated end appears only where a test
    // makes one.
    while (leaves.size() < nCount)
        leaves.emplace_back(leaves.size() + 1);
    return leaves;
}

// The root as one would write its definition down.
uint256 NaiveRoot(std::vector<uint256> level)
{
    // The recursion ends at a single hash, so there must be at least one leaf.
    if (level.size() == 1)
        return level[0];
    if (level.size() % 2 != 0)
        level.push_back(level.back());
    std::vector<uint256> next;
    for (size_t i = 0; i < level.size(); i += 2)
        next.push_back(SerializedHash(std::pair(level[i], level[i + 1]), STREAM_HASH, 0));
    return NaiveRoot(next);
}

} // namespace

TEST(Merkle, EveryLeafLeadsToTheRoot)
{
    for (size_t nLeaves = 1; nLeaves <= 40; ++nLeaves) {
        std::vector<uint256> tree = Leaves(nLeaves);
        EXPECT_FALSE(GrowMerkleTree(tree)) << nLeaves;
        EXPECT_EQ(tree.back(), NaiveRoot(Leaves(nLeaves))) << nLeaves;
        for (size_t i = 0; i < nLeaves; ++i)
            EXPECT_EQ(ApplyMerkleBranch(tree[i], MerkleBranch(tree, nLeaves, i), static_cast<int>(i)), tree.back())
                << i << " of " << nLeaves;
    }
    // Computed outside this program.
    EXPECT_EQ(NaiveRoot(Leaves(11)).ToText(), "b4f908d88cc22c4b05328840f73075ebeeb386d0dc11780259725fd323a8daef");
    EXPECT_TRUE(ApplyMerkleBranch(uint256(1), {uint256(2)}, -1).IsNull()) << "of a transaction in no block";
}

TEST(Merkle, NoticesThatTheEndWasRepeated)
{
    // Leaves 0 to n-1, then the last `nRepeated` of them again: the same root with and without.
    for (const auto& [nLeaves, nRepeated] : {std::pair{3, 1}, {5, 1}, {6, 2}, {7, 1}, {12, 4}}) {
        std::vector<uint256> tree = Leaves(nLeaves);
        const uint256 root = NaiveRoot(tree);
        // Repeating 2 of 6 leaves gives 8 whose last two still differ; the equal pair shows one
        // level up, where the hash of leaves 5 and 6 stands twice.
        for (int i = 0; i < nRepeated; ++i)
            tree.push_back(tree[nLeaves - nRepeated + i]);
        EXPECT_TRUE(GrowMerkleTree(tree)) << nLeaves;
        EXPECT_EQ(tree.back(), root) << nLeaves;
    }
}
