/*
 * Checks what the block index keeps in memory. One test fills BlockHashMap and looks for every
 * entry again by hash, by order of insertion and by a second Insert. The others ask CBlockIndex
 * for its ancestors, its median time and the header and stake of the block it was made from, and
 * compare the answers with a plain walk along pprev or with numbers worked out by hand.
 */
#include "chainstate/block_index.h"
#include "support/block_tree.h"

#include <gtest/gtest.h>

TEST(BlockHashMap, TellsHashesWithEqualFirstBitsApart)
{
    // Every third shares its first 32 bits with all others of its kind.
    const auto HashOf = [](uint64_t n) { return (uint256(n) << 32) + uint256(n % 3 == 0 ? 7 : 7919 * n); };
    // Enough to make the table grow: it begins with 64 slots and stays at most half taken, so 3000
    // entries need 8192, the next power of two above 6000. 1000 of the hashes have 7 in their
    // first 32 bits.
    constexpr int kEntries = 3000;

    BlockHashMap map;
    std::vector<CBlockIndex*> inserted;
    for (int i = 0; i < kEntries; ++i) {
        EXPECT_EQ(map.Find(HashOf(i)), nullptr);
        CBlockIndex entry;
        entry.nHeight = i;
        const auto [pindex, fNew] = map.Insert(HashOf(i), entry);
        EXPECT_TRUE(fNew);
        inserted.push_back(pindex);
    }
    EXPECT_EQ(map.size(), inserted.size()) << "a look-up must not insert";

    int i = 0;
    for (CBlockIndex* pindex : map) {
        EXPECT_EQ(pindex, inserted[i]);
        EXPECT_EQ(pindex->nHeight, i);
        EXPECT_EQ(pindex->GetBlockHash(), HashOf(i));
        EXPECT_EQ(map.Find(HashOf(i)), pindex);
        EXPECT_EQ(map.Insert(HashOf(i)), std::pair(pindex, false));
        ++i;
    }
    EXPECT_EQ(i, kEntries);

    map.clear();
    EXPECT_EQ(map.begin(), map.end());
    EXPECT_EQ(map.Find(HashOf(0)), nullptr);
}

TEST(BlockIndex, FindsTheAncestorAtEveryHeight)
{
    CTestBlockTree tree;
    CBlockIndex* pTip = tree.AddChain(nullptr, 1500);
    // It has no skip link, so AncestorAt must reach the chain from it through pprev.
    CBlockIndex unlinked; // as a block that is only being tried
    unlinked.pprev = pTip;
    unlinked.nHeight = pTip->nHeight + 1;

    for (CBlockIndex* pFrom : {&unlinked, pTip, pTip->AncestorAt(1024), pTip->AncestorAt(1023), pTip->AncestorAt(1)}) {
        EXPECT_EQ(pFrom->AncestorAt(pFrom->nHeight + 1), nullptr);
        EXPECT_EQ(pFrom->AncestorAt(-1), nullptr);
        for (CBlockIndex* pindex = pFrom; pindex != nullptr; pindex = pindex->pprev)
            EXPECT_EQ(pFrom->AncestorAt(pindex->nHeight), pindex);
    }
}

TEST(BlockIndex, TakesTheMedianOfAtMostElevenTimes)
{
    CTestBlockTree tree;
    CBlockIndex* pTip = nullptr;
    // Of an even number of times the upper middle one counts: 10 and 50 give 50. From the twelfth
    // block on the oldest time drops out. Read as signed, 4294967295 would sort first, and the
    // fifteenth median would be 9, not 30.
    const struct
    {
        uint32_t nTime;
        int64_t nMedian;
    } blocks[] = {{50, 50}, {10, 50}, {40, 40}, {20, 40}, {30, 30}, {60, 40}, {70, 40},         {80, 50},
                  {90, 50}, {5, 50},  {6, 40},  {7, 30},  {8, 30},  {9, 20},  {4294967295, 30}, {4294967295, 60}};
    for (const auto& [nTime, nMedian] : blocks) {
        CBlockIndex entry;
        entry.nTime = nTime;
        pTip = tree.Add(pTip, entry);
        EXPECT_EQ(pTip->GetMedianTimePast(), nMedian) << pTip->nHeight;
    }
}

TEST(BlockIndex, TakesHeaderAndStakeFromItsBlock)
{
    CMutableTransaction coinstake;
    coinstake.vin.emplace_back(uint256(5), 1);
    coinstake.vout = {CTxOut(0, {}), CTxOut(7, {})};
    CBlock block;
    block.hashMerkleRoot = 2;
    block.nTime = 3;
    block.nBits = 4;
    block.nNonce = 5;
    EXPECT_FALSE(CBlockIndex(block).IsStakeBlock());
    EXPECT_TRUE(CBlockIndex(block).stakePrevout.IsNull());

    block.vtx = {CTransaction(), CTransaction(coinstake)};
    const CBlockIndex entry(block);
    EXPECT_EQ(entry.GetBlockHead(), block);
    EXPECT_TRUE(entry.IsStakeBlock());
    EXPECT_EQ(entry.stakePrevout, COutPoint(5, 1));
    EXPECT_EQ(entry.nStakeTxTime, 3U);
    EXPECT_TRUE(entry.GetBlockPos().IsNull());
}
