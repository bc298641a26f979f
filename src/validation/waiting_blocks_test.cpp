/*
 * Runs whole chain states against hooks whose opinion the tests change at will, and looks at which
 * tip wins. Blocks come in through `Add` as from a peer, under a mocked clock that moves on with
 * them. `LookAgain` lets the node choose anew without a new block; `Retry` first has the waiting
 * blocks asked about once more. Most tests build rival branches on a common stem of three blocks,
 * and at the end nobody may have been punished for a block that had to wait.
 */
#include "chaindata/chain_params.h"
#include "foundation/clock.h"
#include "foundation/settings.h"
#include "support/block_maker.h"
#include "support/temporary_directory.h"
#include "validation/chain_state.h"
#include "validation/reward.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <memory>
#include <random>
#include <set>
#include <string>
#include <vector>

namespace {

using Block = std::shared_ptr<const CBlock>;

// What the layers of a node have heard of.
struct CHearsay : CChainHooks
{
    bool IsSporkEnabled(int nSpork) const override { return nSpork == 10002; }
    uint256 InstantLockOn(const COutPoint& out) const override { return out == locked ? uint256(1) : uint256(); }
    // `nBudget` moves the limit either way: a negative one refuses blocks that take no more than
    // their due.
    bool IsBlockValueValid(const CBlock&, const CBlockIndex&, CAmount nExpected, CAmount nMinted) const override
    {
        return nMinted <= nExpected + nBudget;
    }
    bool IsBlockPayeeValid(const CBlock& block, const CBlockIndex& indexPrev) const override
    {
        EXPECT_EQ(indexPrev.GetBlockHash(), block.hashPrevBlock);
        // Counts the last of the questions, so a block already refused for a lock or its value is
        // not in it.
        ++nAsked;
        return !refused.contains(block.GetHash());
    }

    std::set<uint256> refused;
    // An output that no block here spends, so there is no conflict until a test names a real one.
    COutPoint locked{uint256(9), 9};
    CAmount nBudget = 0;
    mutable int nAsked = 0;
};

// Waiting is no offence: the fixture's destructor wants this count to be zero.
struct CPunishments : CValidationInterface
{
    void BlockRefused(int, const uint256&, const CValidationState&) override { ++nPunished; }
    int nPunished = 0;
};

// One node with its own directory, listeners and hooks. `chain` is the last member and so the
// first to be destroyed, while all that it uses is still there.
struct CTestChain
{
    CTestChain()
    {
        signals.Register(punishments);
        Open();
    }

    void Open()
    {
        chain = std::make_unique<CChainState>(
            CChainSettings{.directory = folder.path(), .fCheckBlockIndex = true, .fCheckPool = true}, signals, hooks);
        EXPECT_TRUE(chain->LoadBlockIndexDB());
        EXPECT_TRUE(chain->LoadBlockIndex());
    }
    // What waits is kept in memory alone, so after this the hooks are asked anew about it.
    void Restart()
    {
        CValidationState state;
        EXPECT_TRUE(chain->FlushChainStateToDisk(state, FlushMode::Always));
        // The old state must let go of the directory before `Open` makes a new one on it.
        chain.reset();
        Open();
        LookAgain();
    }
    // As from a peer, at the time at which the block was made.
    void Add(const Block& pblock)
    {
        // The clock does not go back for a block of another branch that was made earlier.
        SetMockTime(std::max<int64_t>(GetTime(), pblock->nTime));
        CValidationState state;
        // Also a block that has to wait is processed with success and leaves the state valid; the
        // tests tell the difference by the tip.
        EXPECT_TRUE(chain->ProcessNewBlock(state, 7, pblock)) << state.GetRejectReason();
        EXPECT_TRUE(state.IsValid());
    }
    void Add(const std::vector<Block>& vBlocks)
    {
        for (const Block& pblock : vBlocks)
            Add(pblock);
    }
    void LookAgain()
    {
        CValidationState state;
        EXPECT_TRUE(chain->ActivateBestChain(state));
    }
    void Retry()
    {
        {
            // Held for the marking only, and free again when the chain is activated.
            LOCK(cs_main);
            chain->RetryWaitingBlocks();
        }
        LookAgain();
    }
    uint256 Tip() const { return chain->GetTip()->GetBlockHash(); }

    CTemporaryDirectory folder;
    CValidationSignals signals;
    const std::shared_ptr<CPunishments> punishments = std::make_shared<CPunishments>();
    CHearsay hooks;
    std::unique_ptr<CChainState> chain;
};

class WaitingBlocks : public testing::Test
{
protected:
    WaitingBlocks()
    {
        SelectNetworkParams(NET_UNITTEST);
        // Lets the maker's blocks pass without any mining.
        GetModifiableParams().SetPowCheckSkipped(true);
        maker = std::make_unique<CTestBlockMaker>();
        // Comes before the node is opened, so that the first blocks are young for it and the hooks
        // have a say.
        SetMockTime(Params().GenesisBlock().nTime);
        node = std::make_unique<CTestChain>();
        // Heights 1 to 3; the branches of the tests start at height 4.
        const std::vector<Block> common = maker->MakeChain(Params().HashGenesisBlock(), 3);
        node->Add(common);
        hashFork = common.back()->GetHash();
    }
    ~WaitingBlocks()
    {
        EXPECT_EQ(node->punishments->nPunished, 0);
        SetMockTime(0);
    }

    // Blocks after this one that differ from those of other branches. The first 24 of a chain take the same work.
    std::vector<Block> Branch(const uint256& hashPrev, size_t nBlocks)
    {
        ++maker->nSeed;
        // Ten seconds apart, so even the longest branch here spans only minutes, and age comes in
        // just where a test moves the clock.
        return maker->MakeChain(hashPrev, nBlocks, 10);
    }

    std::unique_ptr<CTestBlockMaker> maker;
    std::unique_ptr<CTestChain> node;
    uint256 hashFork;
};

TEST_F(WaitingBlocks, AreFollowedWhenTheyAreTwelveAhead)
{
    // The chain is 2 blocks above the fork, so the branch needs 14 to be twelve ahead: with
    // `theirs[12]` it has 13, with `theirs[13]` it gets there.
    const std::vector<Block> ours = Branch(hashFork, 2), theirs = Branch(hashFork, 15);
    node->Add(ours);
    node->hooks.refused = {theirs[0]->GetHash(), theirs[5]->GetHash(), theirs[13]->GetHash(), theirs[14]->GetHash()};
    for (size_t i = 0; i < 13; ++i) {
        node->Add(theirs[i]);
        EXPECT_EQ(node->Tip(), ours[1]->GetHash()) << i;
    }
    const int nAsked = node->hooks.nAsked;
    node->Add(theirs[13]);
    EXPECT_EQ(node->Tip(), theirs[13]->GetHash()) << "taken whole";
    // Once the wait is over the hooks are not asked, not even about `theirs[13]`, which they would
    // refuse.
    EXPECT_EQ(node->hooks.nAsked, nAsked);
    node->Add(theirs[14]);
    EXPECT_EQ(node->Tip(), theirs[13]->GetHash()) << "what follows later waits for itself";
    // `theirs[13]` is in the chain now, so the way to the new block holds no refused one, and it
    // is judged like any other.
    EXPECT_EQ(node->hooks.nAsked, nAsked + 1);
}

TEST_F(WaitingBlocks, AreFollowedAfterAnHourWhenTheyHaveMoreWork)
{
    const std::vector<Block> ours = Branch(hashFork, 2), theirs = Branch(hashFork, 4);
    node->Add(ours);
    node->hooks.refused = {theirs[0]->GetHash(), theirs[2]->GetHash()};
    // Three blocks against two: more work, but far from twelve ahead, so age alone can decide.
    node->Add({theirs.begin(), theirs.begin() + 3});
    const int64_t nAnHourOld = theirs[0]->nTime + 3'600;
    // The limit to the second: at 3'599 the block still belongs to the last hour, at 3'600 no
    // more.
    SetMockTime(nAnHourOld - 1);
    node->LookAgain();
    EXPECT_EQ(node->Tip(), ours[1]->GetHash());
    SetMockTime(nAnHourOld);
    node->LookAgain();
    EXPECT_EQ(node->Tip(), theirs[2]->GetHash()) << "without a new block, and whatever is said of the third";
}

// Else each half of a network that disagrees waits anew for a younger block, whenever the other one gets ahead.
TEST_F(WaitingBlocks, HaveWaitedAlsoWhenTheirBranchComesBack)
{
    constexpr int kHour = 3'600;
    // Like `Branch`, but with a spacing of choice, so that a block can be an hour younger than its
    // parent.
    const auto Next = [&](const Block& pblock, size_t nBlocks, int nSeconds) {
        ++maker->nSeed;
        return maker->MakeChain(pblock->GetHash(), nBlocks, nSeconds);
    };
    const std::vector<Block> ours = Branch(hashFork, 1);
    const std::vector<Block> theirs = Branch(hashFork, 2);
    node->hooks.refused = {theirs[0]->GetHash()};
    node->Add(ours);
    node->Add(theirs);
    EXPECT_EQ(node->Tip(), ours[0]->GetHash());
    // `theirs[0]` is now over an hour old and the branch has two blocks against one, so it is
    // taken though it was refused.
    SetMockTime(GetTime() + kHour);
    node->LookAgain();
    EXPECT_EQ(node->Tip(), theirs[1]->GetHash());

    const std::vector<Block> young = Next(theirs[1], 1, kHour);
    node->hooks.refused.insert(young[0]->GetHash());
    node->Add(young);
    EXPECT_EQ(node->Tip(), theirs[1]->GetHash());
    // With this block the other branch draws level at two, and with the next one it is ahead, so
    // the node leaves `theirs`.
    const std::vector<Block> ahead = Next(ours[0], 1, kHour);
    node->Add(ahead);
    node->Add(Next(ahead[0], 1, 10));
    EXPECT_NE(node->Tip(), theirs[1]->GetHash());
    // Four blocks against three. The first refused one on this way is `theirs[0]` again, long an
    // hour old. Had it been forgotten when the chain took it, `young[0]` would be the first, and
    // the branch would wait anew.
    const std::vector<Block> back = Next(young[0], 1, 10);
    node->Add(back);
    EXPECT_EQ(node->Tip(), back[0]->GetHash());
}

TEST_F(WaitingBlocks, NeedMoreWorkAlsoWhenTheyCameFirst)
{
    const std::vector<Block> ours = Branch(hashFork, 2), theirs = Branch(hashFork, 3);
    node->hooks.refused = {theirs[0]->GetHash()};
    node->Add({theirs.begin(), theirs.begin() + 2});
    EXPECT_EQ(node->Tip(), hashFork);
    node->Add(ours);
    // Old enough by now, but two blocks against two is not more work, so the wait lasts until the
    // third arrives.
    SetMockTime(theirs[0]->nTime + 4'000);
    node->LookAgain();
    EXPECT_EQ(node->Tip(), ours[1]->GetHash());
    node->Add(theirs[2]);
    EXPECT_EQ(node->Tip(), theirs[2]->GetHash());
}

TEST_F(WaitingBlocks, TakeNoPlaceOfOthersWhenTheyAreTriedAgain)
{
    const std::vector<Block> ours = Branch(hashFork, 2), theirs = Branch(hashFork, 3);
    node->hooks.refused = {theirs[0]->GetHash()};
    node->Add({theirs.begin(), theirs.begin() + 2});
    node->Add(ours);
    node->hooks.refused.clear();
    // The hooks would now allow it, but with equal work they are not even asked.
    node->Retry();
    EXPECT_EQ(node->Tip(), ours[1]->GetHash()) << "payments may be final that it has";
    // One block ahead, and not an hour old: it gets in because the retry has marked it and the
    // hooks agree this time.
    node->Add(theirs[2]);
    EXPECT_EQ(node->Tip(), theirs[2]->GetHash());
}

// A branch of which only the third block has to wait says nothing against the old chain, though that would not be
// allowed any more either.
TEST_F(WaitingBlocks, LeaveTheChainAsItWas)
{
    const std::vector<Block> ours = Branch(hashFork, 3), theirs = Branch(hashFork, 5);
    node->Add(ours);
    // Done after `ours` was connected: the hooks would now refuse two blocks that are already in
    // the chain.
    for (const std::vector<Block>* branch : {&ours, &theirs})
        node->hooks.refused.insert({(*branch)[0]->GetHash(), (*branch)[2]->GetHash()});
    node->hooks.refused.erase(theirs[0]->GetHash());
    // With its fourth block the branch has more work than the chain. Its first two blocks are
    // allowed, the third is not, so the node must end where it was.
    node->Add(theirs);
    EXPECT_EQ(node->Tip(), ours[2]->GetHash());
    node->Add(Branch(ours[2]->GetHash(), 1));
    // The common 3, the 3 of `ours` and the new one: the old chain still grows.
    EXPECT_EQ(node->chain->GetChainHeight(), 7);
}

TEST_F(WaitingBlocks, LetTheNextBestBranchWin)
{
    const std::vector<Block> longest = Branch(hashFork, 4), second = Branch(hashFork, 3), third = Branch(hashFork, 2);
    node->hooks.refused = {longest[1]->GetHash(), second[0]->GetHash()};
    for (const std::vector<Block>* branch : {&third, &longest, &second})
        node->Add(*branch);
    // Both branches with more work have a block that waits, in different places, and neither may
    // keep the node from the shorter one that is allowed.
    EXPECT_EQ(node->Tip(), third[1]->GetHash());
}

TEST_F(WaitingBlocks, AreTriedAgainWhenSomebodyAsks)
{
    const std::vector<Block> theirs = Branch(hashFork, 2);
    node->hooks.refused = {theirs[0]->GetHash(), theirs[1]->GetHash()};
    node->Add(theirs);
    node->hooks.refused.erase(theirs[0]->GetHash());
    node->LookAgain();
    EXPECT_EQ(node->Tip(), hashFork) << "until then it stays with its answer";
    // Both blocks are asked about again; the first is allowed now, the second is still refused.
    node->Retry();
    EXPECT_EQ(node->Tip(), theirs[0]->GetHash());

    node->hooks.refused.clear();
    {
        LOCK(cs_main);
        // Clearing the flags of a block also has it asked about again, without `Retry`.
        node->chain->ClearBlockFailureFlags(node->chain->mapBlockIndex.Find(theirs[1]->GetHash()));
    }
    node->LookAgain();
    EXPECT_EQ(node->Tip(), theirs[1]->GetHash());
}

// Else a branch would wait for one block after the other.
TEST_F(WaitingBlocks, KeepTheirAgeWhenTheyAreTriedAgain)
{
    const std::vector<Block> ours = Branch(hashFork, 2), theirs = Branch(hashFork, 4);
    node->Add(ours);
    node->hooks.refused = {theirs[0]->GetHash(), theirs[3]->GetHash()};
    node->Add(theirs);
    SetMockTime(theirs[0]->nTime + 3'600);
    // The retry marks `theirs[0]`, but its age is looked at first, so the branch comes in whole.
    // Were the wait to start over, `theirs[3]`, half a minute younger, would hold it up.
    node->Retry();
    EXPECT_EQ(node->Tip(), theirs[3]->GetHash());
}

TEST_F(WaitingBlocks, LeaveNothingOnTheDisk)
{
    const std::vector<Block> ours = Branch(hashFork, 1), theirs = Branch(hashFork, 3);
    node->Add(ours);
    node->hooks.refused = {theirs[1]->GetHash()};
    node->Add(theirs);
    // The hooks still refuse `theirs[1]`, so the new start has to come to the same answer by
    // itself.
    node->Restart();
    EXPECT_EQ(node->Tip(), ours[0]->GetHash());
    // A flag in the index would outlast the restart and make a block that waits an invalid one.
    for (const CBlockIndex* pindex : node->chain->mapBlockIndex)
        EXPECT_FALSE(pindex->nStatus & BLOCK_FAILED_MASK);
    node->hooks.refused.clear();
    node->Restart();
    EXPECT_EQ(node->Tip(), theirs[2]->GetHash());
}

// What nodes have heard of an hour ago is forgotten by some, and others have never heard of it.
TEST_F(WaitingBlocks, AreNoneOfTheOldOnes)
{
    const std::vector<Block> blocks = Branch(hashFork, 2);
    // The first block is exactly an hour old, so nobody is asked about it. The second is ten
    // seconds younger and is still refused.
    SetMockTime(blocks[0]->nTime + 3'600);
    node->hooks.refused = {blocks[0]->GetHash(), blocks[1]->GetHash()};
    node->Add(blocks);
    EXPECT_EQ(node->Tip(), blocks[0]->GetHash());
    // A global, so it is reset right after use; otherwise the later tests would not ask their
    // hooks at all.
    fLiteMode = true; // nobody tells this node anything
    // Needed because the refused block keeps its answer until somebody asks.
    node->Retry();
    fLiteMode = false;
    EXPECT_EQ(node->Tip(), blocks[1]->GetHash());
}

// Nor is a block that would have to wait offered to others.
TEST_F(WaitingBlocks, AreNamedWithTheReason)
{
    // Enough blocks for the maker to find a mature coin, so that the new block has a transaction
    // whose input can be locked.
    const std::vector<Block> more = Branch(hashFork, 15);
    node->Add(more);
    const auto [prevout, coin] = maker->MatureCoin(more.back()->GetHash());
    const Block pblock = maker->Make(more.back()->GetHash(), {maker->Pay(prevout, coin.txout)});
    const auto reason = [&] {
        LOCK(cs_main);
        CValidationState state;
        const bool fValid = node->chain->TestBlockValidity(state, *pblock, false, true);
        EXPECT_EQ(fValid, state.IsValid());
        EXPECT_EQ(state.GetBanScore(), 0);
        return state.GetRejectReason();
    };
    EXPECT_EQ(reason(), "");
    node->hooks.refused = {pblock->GetHash()};
    EXPECT_EQ(reason(), "bad-cb-payee");
    // The objections are added in the reverse of the order in which they are checked, so each new
    // one hides the one before.
    node->hooks.nBudget = -20'000; // the fee is nobody's
    EXPECT_EQ(reason(), "bad-cb-amount");
    node->hooks.locked = prevout;
    EXPECT_EQ(reason(), "conflicting-tx-ix");
    // The same block coming from a peer is stored without complaint, but does not become the tip.
    node->Add(pblock);
    EXPECT_EQ(node->Tip(), more.back()->GetHash());
}

TEST_F(WaitingBlocks, CountForTheWarnings)
{
    const std::vector<Block> ours = Branch(hashFork, 2), theirs = Branch(hashFork, 14);
    node->Add(ours);
    node->hooks.refused = {theirs[0]->GetHash()};
    // Seven blocks against two are 5 ahead and bring no warning yet; the eighth makes it 6.
    node->Add({theirs.begin(), theirs.begin() + 7});
    EXPECT_FALSE(node->chain->IsForkWarned());
    node->Add(theirs[7]);
    EXPECT_TRUE(node->chain->IsForkWarned());
    // Sends the first eight once more, which does no harm. With the 14th the branch is twelve
    // ahead and becomes the chain, so there is nothing left to warn of.
    node->Add(theirs);
    EXPECT_EQ(node->Tip(), theirs[13]->GetHash());
    EXPECT_FALSE(node->chain->IsForkWarned());
}

// Whoever stakes a little could keep everybody from his wallet.
TEST_F(WaitingBlocks, CountNotOnceTheyHaveFallenBehind)
{
    const std::vector<Block> theirs = Branch(hashFork, 10), ours = Branch(hashFork, 30);
    node->hooks.refused = {theirs[0]->GetHash()};
    // Nine ahead of the fork, where the tip still is: enough for a warning, too few to be
    // followed.
    node->Add({theirs.begin(), theirs.begin() + 9});
    EXPECT_TRUE(node->chain->IsForkWarned());
    node->Retry();
    node->Add(ours);
    EXPECT_FALSE(node->chain->IsForkWarned());
    // The branch still grows, but with 10 blocks against 30 it no longer matters.
    node->Add(theirs[9]);
    EXPECT_FALSE(node->chain->IsForkWarned());
}

// For forty minutes, each half of the network refuses what the other half makes.
TEST_F(WaitingBlocks, DoNotSplitTheNetworkForGood)
{
    // Twenty blocks in a run, the first eight of them in the quarrel. Between its end and that of
    // the run lies an hour, so the last block refused is just old enough when it counts.
    constexpr uint32_t kSpacing = 300, kQuarrel = 40 * 60, kEnd = 100 * 60;
    // The fixed seed makes a failure repeatable.
    std::mt19937 random(1);
    for (int nRun = 0; nRun < 3; ++nRun) {
        SCOPED_TRACE(nRun);
        // The run before has moved the clock on by 100 minutes.
        SetMockTime(maker->Find(hashFork)->nTime);
        CTestChain halves[2];
        const uint32_t nStart = maker->Find(hashFork)->nTime;
        for (uint32_t nTime = kSpacing; nTime <= kEnd; nTime += kSpacing) {
            const size_t nMaker = random() % 2;
            SetMockTime(nStart + nTime);
            ++maker->nSeed;
            const uint256 hashPrev = halves[nMaker].Tip();
            // The maker takes the seconds since the parent, so this gives the block the present
            // time, however old the tip of that half is.
            const Block pblock = maker->Make(hashPrev, {}, nStart + nTime - maker->Find(hashPrev)->nTime);
            if (nTime <= kQuarrel)
                halves[1 - nMaker].hooks.refused.insert(pblock->GetHash());
            // Both halves get the block at once: they differ in what they allow, not in what they
            // have.
            for (CTestChain& half : halves)
                half.Add(pblock);
        }
        EXPECT_EQ(halves[0].Tip(), halves[1].Tip());
    }
}

// Whatever comes in between, an hour later the valid branch with the most work has won.
TEST_F(WaitingBlocks, WinInTheEndWhenTheyHaveTheMostWork)
{
    // What the test itself knows of a block, to work out the result without the node.
    struct CArrival
    {
        uint256 hash;
        int nHeight;
        bool fValid; // with all below it
    };
    std::mt19937 random(1);
    const auto below = [&](uint32_t nLimit) { return static_cast<int>(random() % nLimit); };
    for (int nRun = 0; nRun < 4; ++nRun) {
        SCOPED_TRACE(nRun);
        SetMockTime(Params().GenesisBlock().nTime);
        CTestChain other;
        std::vector<CArrival> arrivals{{Params().HashGenesisBlock(), 0, true}};
        int nBest = 0;
        const auto addBlock = [&] {
            // One of the last six arrivals, or the first block while there are fewer. With 10
            // entries these are 4 to 9, so branches fork often but stay close to each other.
            const CArrival& parent = arrivals[arrivals.size() - std::min<size_t>(arrivals.size(), 1 + below(6))];
            const bool fTooMuch = below(12) == 0;
            ++maker->nSeed;
            const Block pblock = maker->MakeChanged(parent.hash, [&](CBlock& block) {
                CMutableTransaction coinbase(block.vtx[0]);
                // Adds 1 or 0. One unit too much makes the block invalid for good, with all that
                // follows it.
                coinbase.vout[0].nValue += fTooMuch;
                block.vtx[0] = CTransaction(coinbase);
            });
            // Does not go into `fValid`: such a block waits, and may win all the same.
            if (below(3) == 0)
                other.hooks.refused.insert(pblock->GetHash());
            SetMockTime(std::max<int64_t>(GetTime(), pblock->nTime));
            CValidationState state;
            // The result is not looked at, since an invalid block may fail here.
            other.chain->ProcessNewBlock(state, CChainState::NO_PEER, pblock);
            // `parent` points into this vector. The new entry is complete before the vector grows,
            // but afterwards the reference must not be used.
            arrivals.push_back({pblock->GetHash(), parent.nHeight + 1, parent.fValid && !fTooMuch});
            if (arrivals.back().fValid)
                nBest = std::max(nBest, arrivals.back().nHeight);
        };
        // 0 restarts, 1 moves the clock by less than an hour, 2 retries, and 3 to 5 are handed to
        // `DisconnectBlocks`.
        const auto disturb = [&](int nWhat) {
            if (nWhat == 0)
                return other.Restart();
            if (nWhat == 1)
                return SetMockTime(GetTime() + below(3'600));
            if (nWhat == 2)
                return other.Retry();
            LOCK(cs_main);
            CValidationState state;
            EXPECT_TRUE(other.chain->DisconnectBlocks(state, nWhat));
        };
        // Below the 24 blocks that take the same work, so the greatest height is also the most
        // work.
        while (arrivals.back().nHeight < 20 && arrivals.size() < 50) {
            addBlock();
            if (below(4) == 0)
                disturb(below(6));
        }
        // Now even the youngest block is an hour old, so no refusal counts any more.
        SetMockTime(GetTime() + 3'600);
        other.LookAgain();
        // Compares heights, not hashes, since several valid branches may be equally long.
        EXPECT_EQ(other.chain->GetChainHeight(), nBest);
    }
}

// Its first blocks pay the budget, and no more than that together.
TEST_F(WaitingBlocks, NeverCreateMoreThanTheBudgetOfACycle)
{
    constexpr CAmount kBudget = 4'536 * UNITS_PER_COIN;
    SetMockTime(maker->Find(hashFork)->nTime);
    uint256 hash = hashFork;
    // From height 3 to 287, so that `pFirst` is block 288. The chain is made once, before the loop
    // changes `hash`.
    for (const Block& pblock : maker->MakeChain(hash, 287 - 3)) {
        node->Add(pblock);
        hash = pblock->GetHash();
    }
    // Leaves 5 units of the budget, for the two blocks below to try.
    const Block pFirst = maker->MakeWithBudget(hash, kBudget - 5);
    node->Add(pFirst);
    EXPECT_EQ(node->Tip(), hash) << "no payment is due, so it waits";
    node->hooks.nBudget = kBudget;
    node->Retry();
    EXPECT_EQ(node->Tip(), pFirst->GetHash());

    // The layers would allow it once more.
    const Block pTooMuch = maker->MakeWithBudget(pFirst->GetHash(), 6);
    CValidationState state;
    // Not through `Add`, which wants a valid state. Without a peer there is nobody to punish, as
    // the destructor demands.
    node->chain->ProcessNewBlock(state, CChainState::NO_PEER, pTooMuch);
    // 6 where 5 are left is one unit too many in all. That breaks a rule of the chain itself, so
    // the block has failed and does not just wait, whatever the hooks allow.
    EXPECT_TRUE(node->chain->mapBlockIndex.Find(pTooMuch->GetHash())->nStatus & BLOCK_FAILED_SELF);
    const Block pRest = maker->MakeWithBudget(pFirst->GetHash(), 5);
    node->Add(pRest);
    EXPECT_EQ(node->Tip(), pRest->GetHash());
    // With this the hooks would refuse both budget blocks, if they were asked.
    node->hooks.nBudget = 0;
    EXPECT_TRUE(node->chain->VerifyDB(4, 3)) << "what was allowed then stays allowed";
}

} // namespace
