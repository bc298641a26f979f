/*
 * Tests kernel hashes on artificial chains: when an output first gets one, what it depends on, and
 * that search and check agree. HashAfter ignores the verdict and looks at the hash alone, which
 * stays null when the check stops before hashing. So the tests can tell a missing modifier or a
 * time that is too early from a mere miss of the target.
 */
#include "chaindata/chain_params.h"
#include "staking/stake_kernel.h"
#include "support/stake_chain.h"

#include <gtest/gtest.h>

namespace {

constexpr uint32_t kBits = 0x1e00ffff;

CStakedOutput OutputOf(const CBlockIndex* pindexFrom, CAmount nValue)
{
    // The same outpoint each time, so hashes differ only by the output's block, the modifier and
    // the time. The value moves the target, not the hash.
    return {COutPoint(uint256(7), 1), CTxOut(nValue, {}), pindexFrom};
}

// Whether the output has a kernel hash at all, and which.
uint256 HashAfter(const CStakedOutput& staked, const CBlockIndex* pindexPrev, uint32_t nTime)
{
    uint256 hash;
    CheckStakeKernelHash(staked, *pindexPrev, kBits, nTime, hash);
    return hash;
}

} // namespace

TEST(StakeKernel, WaitsForAModifierAfterTheOutputsBlock)
{
    SelectNetworkParams(NET_MAIN);
    CTestStakeTree tree;
    CBlockIndex* pFrom = tree.AddChainAfter(nullptr, 300, 60);
    const CStakedOutput staked = OutputOf(pFrom, UNITS_PER_COIN);

    // 2087 seconds are 34 blocks of a minute and something. Every other block has a new modifier.
    CBlockIndex* pTip = tree.AddChainAfter(pFrom, 34, 60);
    // Kept for the longer chains below too, so that only the modifier could change the hash.
    const uint32_t nTime = pTip->nTime + 1000;
    EXPECT_EQ(HashAfter(staked, pTip, nTime), uint256());
    // These two blocks come 2100 and 2160 seconds after the output's block, both late enough, and
    // one of them has a new modifier.
    pTip = tree.AddChainAfter(pTip, 2, 60);
    const uint256 hash = HashAfter(staked, pTip, nTime);
    EXPECT_NE(hash, uint256());

    // It stays the same, however long the chain grows.
    EXPECT_EQ(HashAfter(staked, tree.AddChainAfter(pTip, 500, 60), nTime), hash);
    // A stake cannot be older than its coin.
    EXPECT_NE(HashAfter(staked, pTip, pFrom->nTime), uint256());
    // One second before the output's block is refused, while the same second passed above.
    EXPECT_EQ(HashAfter(staked, pTip, pFrom->nTime - 1), uint256());
}

// Blocks may come so fast that the modifier lies hundreds of them further.
TEST(StakeKernel, FindsTheModifierBehindManyQuickBlocks)
{
    SelectNetworkParams(NET_MAIN);
    CTestStakeTree tree;
    CBlockIndex* pFrom = tree.AddChainAfter(nullptr, 10, 60);
    // 2080 seconds, 7 short of the interval, and more blocks than three of the pieces of 64 in
    // which the modifier is searched.
    CBlockIndex* pTip = tree.AddChainAfter(pFrom, 208, 10);
    const CStakedOutput staked = OutputOf(pFrom, UNITS_PER_COIN);
    EXPECT_EQ(HashAfter(staked, pTip, pTip->nTime), uint256());
    // The next block is late enough at 2090 seconds, but counts only if it generated a modifier
    // instead of inheriting one.
    do
        pTip = tree.AddAfter(pTip, 10);
    while (!(pTip->nStakeFlags & STAKE_FLAG_MODIFIER_GENERATED));
    EXPECT_NE(HashAfter(staked, pTip, pTip->nTime), uint256());
}

TEST(StakeKernel, BranchesJudgeByTheirOwnModifiers)
{
    SelectNetworkParams(NET_MAIN);
    CTestStakeTree tree;
    CBlockIndex* pFork = tree.AddChainAfter(nullptr, 300, 60);
    // Both branches have the same length and spacing, so only their own blocks can make their
    // modifiers differ.
    const CBlockIndex* pOne = tree.AddChainAfter(pFork, 40, 60);
    const CBlockIndex* pOther = tree.AddChainAfter(pFork, 40, 60);
    const uint32_t nTime = pOne->nTime + 60;
    // The branches last 2400 seconds, so the modifier for an output made at the fork lies above
    // it, in each branch another.
    const CStakedOutput late = OutputOf(pFork, UNITS_PER_COIN);
    EXPECT_NE(HashAfter(late, pOne, nTime), HashAfter(late, pOther, nTime));
    // About 100 minutes before the fork, so its modifier lies below the fork and both branches
    // share it.
    const CStakedOutput early = OutputOf(pFork->AncestorAt(200), UNITS_PER_COIN);
    EXPECT_EQ(HashAfter(early, pOne, nTime), HashAfter(early, pOther, nTime));
}

TEST(StakeKernel, SearchFindsTheLatestTimeThatTheCheckAccepts)
{
    SelectNetworkParams(NET_MAIN);
    CTestStakeTree tree;
    const CBlockIndex* pTip = tree.AddChainAfter(nullptr, 400, 60);
    constexpr uint32_t nDrift = 45;
    int nFound = 0;
    for (int i = 0; i < 50; ++i) {
        // Worth about one hit in fifty seconds.
        const CStakedOutput staked = OutputOf(pTip->AncestorAt(100 + i), 33'000'000);
        std::optional<uint32_t> expected;
        // Goes upwards and keeps the last hit, which is the latest. It leaves out the tip's own
        // time, as the search does.
        for (uint32_t nTime = pTip->nTime + 1; nTime <= pTip->nTime + nDrift; ++nTime)
            if (uint256 hash; CheckStakeKernelHash(staked, *pTip, kBits, nTime, hash))
                expected = nTime;
        EXPECT_EQ(FindStakeTime(staked, *pTip, kBits, pTip->nTime, nDrift), expected);
        nFound += expected.has_value();
    }
    // Both outcomes have to occur, or the comparison above would have tested only one of them.
    EXPECT_GT(nFound, 0);
    EXPECT_LT(nFound, 50);

    // 99 / 100 is 0 in whole numbers, so the target is 0 whatever the bits say.
    EXPECT_FALSE(FindStakeTime(OutputOf(pTip->AncestorAt(100), 99), *pTip, 0x207fffff, pTip->nTime, nDrift))
        << "less than a hundred units weigh nothing";
}
