/*
 * Tests the block rules that need no coins, on small made-up blocks under the regtest parameters.
 * The first fixture feeds whole blocks to CheckBlock, mostly from a table in which each case
 * spoils one thing in a good block and names the refusal expected. The second grows a chain of
 * index entries in memory and asks what its tip demands of the next header, transactions and
 * target. Limits are tested from both sides, with the last value that passes and the first that
 * does not.
 */
#include "chaindata/block.h"
#include "chaindata/chain_params.h"
#include "chaindata/transaction.h"
#include "chainstate/validation_state.h"
#include "support/block_tree.h"
#include "validation/block_checks.h"
#include "validation/proof_of_work.h"

#include <gtest/gtest.h>

#include <functional>

namespace {

const CScript kAnybody{OP_1};
constexpr uint32_t kNow = 1'600'000'000;

CTransaction Tx(std::vector<CTxIn> vin, std::vector<CTxOut> vout, uint32_t nLockTime = 0)
{
    CMutableTransaction tx;
    tx.vin = std::move(vin);
    tx.vout = std::move(vout);
    tx.nLockTime = nLockTime;
    return CTransaction(tx);
}

// The null outpoint is what makes a transaction with this single input a coinbase.
const CTxIn kCoinbaseIn(COutPoint(), {OP_1, OP_1, OP_1});
const CTxOut kCoin(1, kAnybody), kEmpty(0, {});

CTransaction Payment(unsigned char n)
{
    return Tx({CTxIn(uint256(n), 0)}, {kCoin});
}

// The merkle root is left unset, so a test that has it checked must fill it in after its last
// change. Three transactions make an odd number, which the "repeated end" case relies on.
CBlock Mined()
{
    CBlock block;
    block.nTime = kNow;
    block.vtx = {Tx({kCoinbaseIn}, {kCoin}), Payment(1), Payment(2)};
    return block;
}

// An empty first output in the second transaction marks it as the coinstake. The coinbase is
// emptied as well, because a staked block with a full one is refused.
CBlock Staked()
{
    CBlock block = Mined();
    block.vtx[0] = Tx({kCoinbaseIn}, {kEmpty});
    block.vtx[1] = Tx({CTxIn(uint256(1), 0)}, {kEmpty, kCoin});
    return block;
}

class BlockChecks : public testing::Test
{
protected:
    static void SetUpTestSuite() { SelectNetworkParams(NET_REGTEST); }

    // The same moment as the blocks' own time, so what a case adds to nTime is its distance from
    // the network's time.
    CBlockCheckContext context{.nAdjustedTime = kNow};
};

using Change = std::function<void(CBlock&)>;

TEST_F(BlockChecks, NameTheRuleThatIsBroken)
{
    // Pads the block to exactly nSize bytes. The old output script took 2 bytes, one of length and
    // one of content; the new one takes 5 bytes of length and its content, hence the 3 to
    // subtract.
    const auto fill = [](size_t nSize) {
        return [nSize](CBlock& block) {
            const size_t nOther = SerialSizeOf(block, STREAM_NETWORK, 0);
            block.vtx[2] =
                Tx({CTxIn(uint256(3), 0)}, {CTxOut(1, CScript(std::vector<unsigned char>(nSize - nOther - 3)))});
        };
    };
    // Each OP_CHECKSIG byte counts as one signature operation, and the other scripts in the block
    // have none, so n is the total for the block.
    const auto sigOps = [](size_t n) {
        return [n](CBlock& block) {
            block.vtx[2] = Tx({CTxIn(uint256(3), 0)}, {CTxOut(1, CScript(std::vector<unsigned char>(n, OP_CHECKSIG)))});
        };
    };
    // An empty reason with REJECT_NONE stands for a block that is refused without a word to the
    // peer. For "repeated end", a merkle tree over three hashes pairs the last with itself, so a
    // fourth transaction equal to the third gives the same root. The header cannot tell the two
    // blocks apart, which is why corruption counts as possible there.
    const struct
    {
        const char* what;
        CBlock block;
        Change change;      // before the merkle root is set
        const char* reason; // null when it passes
        int nBanScore = 100;
        RejectCode code = REJECT_INVALID;
        bool fCorruptionPossible = false;
    } cases[] = {
        {"mined", Mined(), [](CBlock&) {}, nullptr},
        {"staked", Staked(), [](CBlock&) {}, nullptr},
        {"mined in the future", Mined(), [](CBlock& b) { b.nTime += 7'200; }, nullptr},
        {"too far", Mined(), [](CBlock& b) { b.nTime += 7'201; }, "time-too-new", 0},
        {"staked in the future", Staked(), [](CBlock& b) { b.nTime += 180; }, nullptr},
        {"staked too far", Staked(), [](CBlock& b) { b.nTime += 181; }, "time-too-new", 0},
        {"repeated end", Mined(), [](CBlock& b) { b.vtx.push_back(b.vtx[2]); }, "bad-txns-duplicate", 100,
         REJECT_INVALID, true},
        {"nothing in it", Mined(), [](CBlock& b) { b.vtx.clear(); }, "bad-blk-length"},
        {"largest", Mined(), fill(2'000'000), nullptr},
        {"too large", Mined(), fill(2'000'001), "bad-blk-length"},
        {"no coinbase", Mined(), [](CBlock& b) { b.vtx[0] = Payment(3); }, "bad-cb-missing"},
        {"two coinbases", Mined(), [](CBlock& b) { b.vtx[2] = Tx({kCoinbaseIn}, {kCoin}); }, "bad-cb-multiple"},
        {"staked with a full coinbase", Staked(), [](CBlock& b) { b.vtx[0] = Tx({kCoinbaseIn}, {kCoin}); }, "", 100,
         REJECT_NONE},
        {"staked with a longer coinbase", Staked(), [](CBlock& b) { b.vtx[0] = Tx({kCoinbaseIn}, {kEmpty, kEmpty}); },
         "", 100, REJECT_NONE},
        {"two coinstakes", Staked(), [](CBlock& b) { b.vtx[2] = Tx({CTxIn(uint256(9), 0)}, {kEmpty, kCoin}); }, "", 100,
         REJECT_NONE},
        {"bad transaction", Mined(), [](CBlock& b) { b.vtx[2] = Tx({CTxIn(uint256(3), 0)}, {}); },
         "bad-txns-vout-empty", 10},
        {"most signatures", Mined(), sigOps(40'000), nullptr},
        {"too many signatures", Mined(), sigOps(40'001), "bad-blk-sigops", 100, REJECT_INVALID, true},
    };
    // None of these blocks has been mined, so with the check on they would fail for their work and
    // not for the rule under test.
    context.fCheckPow = false;
    for (const auto& c : cases) {
        CBlock block = c.block;
        c.change(block);
        // Set after the change, or the altered blocks would be refused for their merkle root
        // instead.
        block.hashMerkleRoot = block.FillMerkleCache();
        CValidationState state;
        EXPECT_EQ(CheckBlock(block, state, context), c.reason == nullptr) << c.what << ": " << state.GetRejectReason();
        EXPECT_EQ(state.IsValid(), c.reason == nullptr) << c.what;
        EXPECT_EQ(state.GetRejectReason(), c.reason ? c.reason : "") << c.what;
        EXPECT_EQ(state.GetRejectCode(), c.reason ? c.code : REJECT_NONE) << c.what;
        EXPECT_EQ(state.GetBanScore(), c.reason ? c.nBanScore : 0) << c.what;
        EXPECT_EQ(state.IsCorruptionPossible(), c.fCorruptionPossible) << c.what;
    }
}

TEST_F(BlockChecks, AskOnlyWhatTheContextSays)
{
    CBlock block = Mined();
    block.hashMerkleRoot = block.FillMerkleCache();
    // Zero bits give a target of zero, which no hash is expected to meet.
    block.nBits = 0;
    const auto refusal = [&] {
        CValidationState state;
        CheckBlock(block, state, context);
        return std::pair(state.GetRejectReason(), state.GetBanScore());
    };
    EXPECT_EQ(refusal(), std::pair(std::string("bad-header"), 150));
    context.fCheckPow = false;
    EXPECT_EQ(refusal().first, "");

    // The switches turned off so far stay off: each step below breaks one more thing and then
    // lifts the check for it.
    block.hashMerkleRoot = uint256(1);
    EXPECT_EQ(refusal().first, "bad-txnmrklroot");
    context.fCheckMerkleRoot = false;
    EXPECT_EQ(refusal().first, "");

    block.nTime = 0xffffffff;
    context.nAdjustedTime.reset();
    EXPECT_EQ(refusal().first, "") << "a block of our own files";
}

class PlaceInTheChain : public BlockChecks
{
protected:
    // Versions from the first block on. The blocks are a minute apart.
    CBlockIndex* AddBlocks(int nBlocks, int nVersion)
    {
        // A fresh entry for each call, so the times start over and do not go on from the tip's.
        CBlockIndex entry;
        entry.nVersion = nVersion;
        for (; nBlocks > 0; --nBlocks) {
            entry.nTime += 60;
            pTip = tree.Add(pTip, entry);
        }
        return pTip;
    }
    // Returns "valid" for a good header, since an empty string already means a refusal without a
    // reason. The fixed hash is no checkpoint's.
    std::string RefusalOf(const CBlockHead& head, const CHeaderContext& headerContext, int nBanScore = 0)
    {
        CValidationState state;
        const bool fGood = ContextualCheckBlockHeader(head, uint256(1), state, pTip, headerContext);
        EXPECT_EQ(fGood, state.IsValid());
        EXPECT_EQ(state.GetBanScore(), nBanScore);
        return state.IsValid() ? "valid" : state.GetRejectReason();
    }

    CTestBlockTree tree;
    CBlockIndex* pTip = nullptr;
};

TEST_F(PlaceInTheChain, AsksSomethingOfTheHeader)
{
    // The tip gets height 99, so the header under test would stand at height 100. Its time must be
    // later than the median, not equal to it.
    AddBlocks(100, 4);
    CBlockHead head;
    head.nTime = static_cast<uint32_t>(pTip->GetMedianTimePast());
    EXPECT_EQ(RefusalOf(head, {99, 100, -1, true}), "time-too-old");
    ++head.nTime;
    EXPECT_EQ(RefusalOf(head, {99, 100, -1, true}), "valid");
    // With the active chain at 199 the new block lies 99 below it and passes; at 200 it lies 100
    // below, which is the full depth allowed, and is refused.
    EXPECT_EQ(RefusalOf(head, {199, 100, -1, true}), "valid");
    EXPECT_EQ(RefusalOf(head, {200, 100, -1, true}, 1), "") << "too deep a reorganisation";
    EXPECT_EQ(RefusalOf(head, {200, 100, 100, true}, 1), "");
    EXPECT_EQ(RefusalOf(head, {99, 100, 100, true}), "valid");
    EXPECT_EQ(RefusalOf(head, {99, 100, 101, true}), "") << "below a checkpoint";

    // Makes the next height 0, where the hash has to be that of the network's first block.
    pTip->nHeight = -1; // the first block is a checkpoint of every network
    EXPECT_EQ(RefusalOf(head, {99, 100, -1, true}, 100), "checkpoint mismatch");
    EXPECT_EQ(RefusalOf(head, {99, 100, -1, false}), "valid");
}

TEST_F(PlaceInTheChain, RefusesOldVersionsOnceMostBlocksAreNew)
{
    const auto refusal = [&](int nVersion) {
        CBlockHead head;
        // Later than any median, so that the time never decides here. The active height of 0
        // likewise keeps the depth rule out.
        head.nTime = 0xffffffff;
        head.nVersion = nVersion;
        return RefusalOf(head, {0, 100, -1, true});
    };
    // 949 blocks of version 2 are one too few to shut out version 1; the next one makes it 950.
    AddBlocks(50, 1);
    AddBlocks(949, 2);
    EXPECT_EQ(refusal(1), "valid");
    AddBlocks(1, 2);
    EXPECT_EQ(refusal(1), "bad-version");
    EXPECT_EQ(refusal(2), "valid");
    AddBlocks(950, 3);
    EXPECT_EQ(refusal(2), "bad-version");
    EXPECT_EQ(refusal(3), "valid");
}

TEST_F(PlaceInTheChain, AsksSomethingOfTheTransactions)
{
    const auto refusal = [&](const CScript& coinbaseScript, uint32_t nLockTime = 0) {
        CBlock block = Mined();
        // The input's sequence number is 0 because the highest value would switch the lock time
        // off.
        block.vtx = {Tx({CTxIn(COutPoint(), coinbaseScript, 0)}, {kCoin}, nLockTime)};
        CValidationState state;
        const bool fGood = ContextualCheckBlock(block, state, pTip);
        EXPECT_EQ(fGood, state.IsValid());
        return state.GetRejectReason();
    };
    // Heights 0 to 748, so the next block is number 749. A lock time must be below that height:
    // 748 is final, 749 is not yet.
    AddBlocks(749, 2);
    EXPECT_EQ(refusal({}), "") << "no need for the height yet";
    EXPECT_EQ(refusal({}, 748), "");
    EXPECT_EQ(refusal({}, 749), "bad-txns-nonfinal");
    AddBlocks(1, 2);
    EXPECT_EQ(refusal({}), "bad-cb-height");
    // 750 is 0x02ee: a push of 2 bytes, the low one first. More may follow it, as the next line
    // shows, since only the beginning is compared.
    EXPECT_EQ(refusal({2, 0xee, 2}), "") << "750";
    EXPECT_EQ(refusal({2, 0xee, 2, 9}), "");
    EXPECT_EQ(refusal({2, 0xef, 2}), "bad-cb-height");

    // Numbers up to 16 have opcodes of their own. From 17 on they are pushed as bytes, and 128
    // needs a zero byte behind 0x80, whose top bit would otherwise be the sign.
    EXPECT_EQ(ScriptOfHeight(0), CScript{0});
    EXPECT_EQ(ScriptOfHeight(16), CScript{0x60});
    EXPECT_EQ(ScriptOfHeight(17), (CScript{1, 0x11}));
    EXPECT_EQ(ScriptOfHeight(128), (CScript{2, 0x80, 0}));
}

TEST_F(PlaceInTheChain, BindsTheTarget)
{
    const auto passes = [&](CBlock block, uint32_t nBits) {
        block.nBits = nBits;
        return CheckWork(block, *pTip);
    };
    AddBlocks(10, 4);
    const uint32_t nLimit = Params().GetPowLimit().ToCompact(); // 207fffff
    EXPECT_TRUE(passes(Mined(), nLimit));
    // A mantissa of 0x400000 is just over half of the limit's 0x7fffff, and 0x3fffff just under
    // it. A staked block gets no such leeway.
    EXPECT_TRUE(passes(Mined(), 0x20400000)) << "up to twice as hard will do";
    EXPECT_FALSE(passes(Mined(), 0x203fffff));
    EXPECT_FALSE(passes(Staked(), 0x20400000));
    // From here the mined block has to match the required bits: one less is a slightly harder
    // target, and still refused.
    pTip->nHeight = 200;
    pTip->nBits = 0x1e00ffff;
    const uint32_t nRequired = GetNextTargetBits(pTip);
    EXPECT_TRUE(passes(Mined(), nRequired));
    EXPECT_FALSE(passes(Mined(), nRequired - 1));
}

} // namespace
