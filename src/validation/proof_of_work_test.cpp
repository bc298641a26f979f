/*
 * Pins the target rules to fixed numbers: the next target on a mined and on a staked chain,
 * whether a hash meets a target, and the work and difficulty of one. The chains are bare index
 * entries linked by parent. Where the network's limit matters, a test selects the network first,
 * as that choice is global.
 */
#include "chaindata/chain_params.h"
#include "chainstate/block_index.h"
#include "support/block_tree.h"
#include "validation/proof_of_work.h"

#include <gtest/gtest.h>

#include <map>

namespace {

// The new block carries the target that the rule asks for, so each result feeds the later ones.
CBlockIndex* AddAfter(CTestBlockTree& tree, CBlockIndex* pprev, int nSeconds)
{
    CBlockIndex entry;
    entry.nTime = pprev->nTime + nSeconds;
    entry.nBits = GetNextTargetBits(pprev);
    return tree.Add(pprev, entry);
}

} // namespace

// The sums of the early targets wrap at 256 bits: a wider number type would give others.
TEST(ProofOfWork, FirstTargetsOfAFreshChain)
{
    SelectNetworkParams(NET_MAIN);
    EXPECT_EQ(GetNextTargetBits(nullptr), 0x207fffff);
    const std::map<int, uint32_t> expected{{1, 0x207fffff},  {24, 0x207fffff}, {25, 0x1f048c20},  {26, 0x1f04e573},
                                           {27, 0x1f008be1}, {50, 0x1f0409fa}, {200, 0x1f02b90f}, {202, 0x1e00ffff}};
    CTestBlockTree tree;
    CBlockIndex* pTip = tree.Add(nullptr, CBlockIndex(Params().GenesisBlock()));
    while (pTip->nHeight < 202) {
        pTip = AddAfter(tree, pTip, 120);
        if (const auto it = expected.find(pTip->nHeight); it != expected.end()) {
            EXPECT_EQ(pTip->nBits, it->second) << "at height " << pTip->nHeight;
        }
    }
}

TEST(ProofOfWork, StakedTargetFollowsTheLastSpacing)
{
    SelectNetworkParams(NET_MAIN);
    constexpr uint32_t nBits = 0x1d00ffff;
    const uint256 target = uint256().FromCompact(nBits);
    CTestBlockTree tree;
    CBlockIndex entry;
    entry.nTime = 1'600'000'000;
    CBlockIndex* pprev = tree.AddChain(nullptr, 300);
    pprev = tree.Add(pprev, entry);

    // The factor is 2340 + 2 * spacing: 60 seconds leave the target as it is, 600 give 2340 + 1200
    // = 3540. A block older than its parent counts as one second later, however far back it lies.
    struct
    {
        int nSpacing;
        uint32_t nFactor;
    } cases[] = {{0, 2340}, {60, 2460}, {600, 3540}, {-1, 2342}, {-600, 2342}};
    for (const auto& [nSpacing, nFactor] : cases) {
        entry.nTime = pprev->nTime + nSpacing;
        entry.nBits = nBits;
        EXPECT_EQ(GetNextTargetBits(tree.Add(pprev, entry)), (target * nFactor / uint256(2460)).ToCompact())
            << nSpacing;
    }
    // Neither nothing nor more than the limit.
    for (const uint32_t nExtreme : {0x01000000, 0x1e00ffff}) {
        // Zero stays zero when multiplied, and the limit times 3540 / 2460 would pass the limit.
        entry.nTime = pprev->nTime + 600;
        entry.nBits = nExtreme;
        EXPECT_EQ(GetNextTargetBits(tree.Add(pprev, entry)), 0x1e00ffff);
    }
}

TEST(ProofOfWork, HashMustMeetATargetThatMakesSense)
{
    SelectNetworkParams(NET_MAIN);
    const uint256 target = uint256().FromCompact(0x1d00ffff);
    EXPECT_TRUE(CheckProofOfWork(target, 0x1d00ffff));
    EXPECT_FALSE(CheckProofOfWork(target + uint256(1), 0x1d00ffff));

    EXPECT_TRUE(CheckProofOfWork(0, 0x207fffff));
    // Hash 0 is above no target, so only the target can be at fault. The last is 0x8000 << 240 =
    // 2^255: it fits in 256 bits, but lies just above 0x207fffff.
    struct
    {
        const char* pszFault;
        uint32_t nBits;
    } cases[] = {{"negative", 0x1d80ffff}, {"zero", 0x1d000000}, {"overflow", 0x2300ffff}, {"too easy", 0x21008000}};
    for (const auto& [pszFault, nBits] : cases)
        EXPECT_FALSE(CheckProofOfWork(0, nBits)) << pszFault;
}

TEST(ProofOfWork, WorkAndDifficultyOfTargets)
{
    // 2^256 / (target + 1), rounded down; here about 2^48 / 0xffff.
    EXPECT_EQ(GetBlockProofFromBits(0x1d00ffff), uint256(0x100010001));
    EXPECT_EQ(GetBlockProofFromBits(0x207fffff), uint256(2));
    for (const uint32_t nBits : {0x1d80ffff, 0x1d000000, 0x2300ffff})
        EXPECT_EQ(GetBlockProofFromBits(nBits), uint256(0));

    EXPECT_EQ(GetDifficultyFromBits(0x1d00ffff), 1);
    EXPECT_EQ(GetDifficultyFromBits(0x1b00ffff), 65536);
    // Twice the mantissa and one byte more: 2 * 256 times the target.
    EXPECT_EQ(GetDifficultyFromBits(0x1e01fffe), 1.0L / 512);
}
