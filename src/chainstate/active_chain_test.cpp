/*
 * Tests the chain of blocks by height: its answers when empty, the heights and bytes of its
 * locators, and its lookups on random trees. The last test compares each answer with a slow model
 * that walks pprev and never uses skip links, so an error in those links cannot hide in both.
 */
#include "chainstate/active_chain.h"
#include "support/block_tree.h"
#include "support/record_hex.h"

#include <gtest/gtest.h>

#include <random>
#include <set>

namespace {

// Each hash must be in the map, because the result of Find() is used without a check for null.
std::vector<int> HeightsOf(const CBlockLocator& locator, const BlockHashMap& map)
{
    std::vector<int> heights;
    for (const uint256& hash : locator.vHashes)
        heights.push_back(map.Find(hash)->nHeight);
    return heights;
}

// The ancestors of a block and the block itself, the first block first.
std::vector<CBlockIndex*> PathTo(CBlockIndex* pindex)
{
    // The first block has height 0, so the index in this list is the height of the block.
    std::vector<CBlockIndex*> path;
    for (; pindex != nullptr; pindex = pindex->pprev)
        path.insert(path.begin(), pindex);
    return path;
}

} // namespace

TEST(ActiveChain, AnswersWhenItIsEmpty)
{
    CTestBlockTree tree;
    const CBlockIndex* pindex = tree.Add(nullptr);
    const CBlockIndexChain chain;
    EXPECT_EQ(chain.Height(), -1);
    EXPECT_EQ(chain.Genesis(), nullptr);
    EXPECT_EQ(chain.Tip(), nullptr);
    EXPECT_FALSE(chain.Holds(pindex));
    // Height() is -1 here, so the search asks for the ancestor at -1, gets null and ends.
    EXPECT_EQ(chain.FindForkPoint(pindex), nullptr);
    EXPECT_TRUE(chain.BuildLocator().vHashes.empty());
}

TEST(ActiveChain, LocatorNamesElevenBlocksAndThenEverFewer)
{
    CTestBlockTree tree;
    CBlockIndexChain chain;
    chain.SetTip(tree.AddChain(nullptr, 21));
    // The gap doubles only after the step from the eleventh hash is taken, so 10 is still followed
    // by 9. Then come 9 - 2 = 7 and 7 - 4 = 3, and 3 - 8 is raised to 0.
    const std::vector<int> expected{20, 19, 18, 17, 16, 15, 14, 13, 12, 11, 10, 9, 7, 3, 0};
    EXPECT_EQ(HeightsOf(chain.BuildLocator(), tree.map), expected);
    // Outside the chain: one branches off at half its height.
    CBlockIndex* pBranch = tree.AddChain(chain[10], 10);
    // The branch also ends at height 20. Its locator follows ancestors down to block 10 and can
    // then look up heights in the chain.
    EXPECT_EQ(HeightsOf(chain.BuildLocator(pBranch), tree.map), expected);
    EXPECT_EQ(chain.BuildLocator(pBranch).vHashes[0], pBranch->GetBlockHash());

    const CBlockLocator locator{{1}};
    EXPECT_EQ(HexOf(locator), "08150100"
                              "01"
                              "01" +
                                  std::string(62, '0'));
    EXPECT_EQ(FromHex<CBlockLocator>(HexOf(locator)), locator);
}

// Against sets and lists of whole paths, while the tip jumps about in a tree with many branches.
TEST(ActiveChain, AgreesWithANaiveModelOnRandomTrees)
{
    // The fixed seed gives the same trees and tips in each run, so a failure can be repeated.
    std::mt19937 random(1);
    CTestBlockTree tree;
    std::vector<CBlockIndex*> blocks{tree.Add(nullptr), tree.Add(nullptr)}; // two trees: not all have a common block
    while (blocks.size() < 600) {
        // Three times in four the parent is one of the two newest blocks, which grows long
        // branches. Otherwise it may be any block.
        const size_t nRecent = random() % 4 == 0 ? blocks.size() : 2;
        blocks.push_back(tree.Add(blocks[blocks.size() - 1 - random() % nRecent]));
    }

    CBlockIndexChain chain;
    for (int nRound = 0; nRound < 100; ++nRound) {
        CBlockIndex* pTip = blocks[random() % blocks.size()];
        // The chain is not emptied between rounds, so entries left from the former tip are tested
        // too.
        chain.SetTip(pTip);
        const std::vector<CBlockIndex*> path = PathTo(pTip);
        const std::set<const CBlockIndex*> held(path.begin(), path.end());
        ASSERT_EQ(chain.Height(), pTip->nHeight);
        ASSERT_EQ(chain.Tip(), pTip);

        for (CBlockIndex* pindex : blocks) {
            ASSERT_EQ(chain.Holds(pindex), held.count(pindex) == 1);
            ASSERT_EQ(chain.Next(pindex), chain.Holds(pindex) && pindex != pTip ? path[pindex->nHeight + 1] : nullptr);
            const CBlockIndex* pFork = pindex;
            while (pFork != nullptr && held.count(pFork) == 0)
                pFork = pFork->pprev;
            ASSERT_EQ(chain.FindForkPoint(pindex), pFork);
        }

        const std::vector<CBlockIndex*> pathFrom = PathTo(blocks[random() % blocks.size()]);
        std::vector<uint256> expected;
        for (int nHeight = static_cast<int>(pathFrom.size()) - 1, nGap = 1; nHeight >= 0; nHeight -= nGap) {
            expected.push_back(pathFrom[nHeight]->GetBlockHash());
            // Capping the gap at the height makes the walk land on 0: from 3 with a gap of 8 it
            // goes down by 3. At 0 the gap is 1, which ends the loop.
            nGap = expected.size() <= 11 ? 1 : std::min(2 * nGap, std::max(nHeight, 1));
        }
        ASSERT_EQ(chain.BuildLocator(pathFrom.back()).vHashes, expected);
    }
}
