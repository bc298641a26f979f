/*
 * Blocks made in memory by a block maker go through ProcessNewBlock into a real chain state in a
 * temporary folder, and the tests then compare the tip, the hash of the unspent outputs and the
 * reject reasons with what must come out. Settings, signals and hooks belong to the fixture and
 * outlive a single chain object, so a test can destroy the chain, change them and open the same
 * folder again. Opening only loads what the disk holds; ActivateBestChain must follow before the
 * best known branch is sure to be the active one. The clock, the shutdown flag, the arguments and
 * the network parameters are shared by the whole process, so a test that changes them puts them
 * back at its end.
 */
#include "chaindata/chain_params.h"
#include "chainstate/utxo_stats.h"
#include "foundation/clock.h"
#include "foundation/data_stream.h"
#include "foundation/files.h"
#include "foundation/options.h"
#include "foundation/random.h"
#include "foundation/settings.h"
#include "foundation/shutdown.h"
#include "foundation/version.h"
#include "support/block_maker.h"
#include "support/data_directory.h"
#include "support/failing_disk.h"
#include "support/power_cut.h"
#include "validation/block_import.h"
#include "validation/chain_state.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <csignal>
#include <cstdlib>
#include <functional>
#include <iterator>
#include <memory>
#include <ranges>
#include <string>
#include <thread>
#include <vector>

namespace {

// Keeps one entry for each block check that is reported. A refusal may carry an empty reason, so a
// valid block is written down as "accepted" to tell the two apart.
struct CRefusals : CValidationInterface
{
    void BlockCheckDone(const CBlock& /*block*/, const CValidationState& state) override
    {
        reasons.push_back(state.IsValid() ? "accepted" : state.GetRejectReason());
    }
    std::vector<std::string> reasons;
};

// What masternodes say of blocks can change.
struct CChangingHooks : CChainHooks
{
    // Tests change hashRefused while the chain is open, so a block that was allowed once can be
    // refused when it is connected again. Minting less than expected is allowed, more is not.
    bool IsBlockValueValid(const CBlock& block, const CBlockIndex& /*indexPrev*/, CAmount nExpected,
                           CAmount nMinted) const override
    {
        return nMinted <= nExpected && block.GetHash() != hashRefused;
    }
    uint256 hashRefused;
};

// A chain of the unit-test network, where blocks take no work, in a folder of its own.
class ChainState : public testing::Test
{
protected:
    ChainState()
    {
        // The network must be chosen first, because the parameters changed on the next line are
        // those of the chosen network.
        SelectNetworkParams(NET_UNITTEST);
        GetModifiableParams().SetPowCheckSkipped(true);
        maker = std::make_unique<CTestBlockMaker>();
        settings.directory = folder.path();
        settings.fCheckBlockIndex = true;
        settings.fCheckPool = true;
        settings.nScriptThreads = 2;
        Open();
    }

    // A void method and not part of the constructor, because ASSERT macros return from the
    // function they stand in, which a constructor does not allow. For the same reason a failure
    // here ends only Open(), and the caller goes on.
    void Open()
    {
        // The new chain is built before the assignment destroys the old one. Whoever opens the
        // same folder again must therefore call chain.reset() first, or two chains would use the
        // same databases.
        chain = std::make_unique<CChainState>(settings, signals, hooks);
        ASSERT_TRUE(chain->LoadBlockIndexDB());
        ASSERT_TRUE(chain->LoadBlockIndex());
    }

    bool Add(const std::shared_ptr<const CBlock>& pblock)
    {
        // Nothing of the previous block's verdict may remain, since tests read the reason and the
        // ban score from this member after the call.
        state = CValidationState();
        return chain->ProcessNewBlock(state, CChainState::NO_PEER, pblock);
    }
    // Returns the hash of the last block made, which is not the tip when another branch has as
    // much work or more. With nBlocks of zero it would return hashPrev.
    uint256 AddChain(const uint256& hashPrev, size_t nBlocks)
    {
        uint256 hash = hashPrev;
        for (const auto& pblock : maker->MakeChain(hashPrev, nBlocks)) {
            EXPECT_TRUE(Add(pblock)) << state.GetRejectReason();
            hash = pblock->GetHash();
        }
        return hash;
    }
    // A clean restart: everything is written, the old chain lets go of the folder, and only then
    // is it opened again. Tests that imitate a kill leave out the flush and call reset() and
    // Open() themselves.
    void Reopen()
    {
        ASSERT_TRUE(chain->FlushChainStateToDisk(state, FlushMode::Always));
        chain.reset();
        Open();
        ASSERT_TRUE(chain->ActivateBestChain(state));
    }
    // Marking takes the block and what stands on it off the active chain; the activation
    // afterwards moves to the best branch that is left. The inner braces release cs_main between
    // the two.
    void Invalidate(const uint256& hash)
    {
        {
            LOCK(cs_main);
            ASSERT_TRUE(chain->MarkBlockInvalid(state, chain->mapBlockIndex.Find(hash)));
        }
        ASSERT_TRUE(chain->ActivateBestChain(state));
    }
    void Reconsider(const uint256& hash)
    {
        {
            LOCK(cs_main);
            chain->ClearBlockFailureFlags(chain->mapBlockIndex.Find(hash));
        }
        ASSERT_TRUE(chain->ActivateBestChain(state));
    }
    // Of all unspent outputs.
    uint256 CoinsHash()
    {
        // The statistics are read from the database and not from the cache above it, so changes
        // not yet written would be missing from the hash.
        EXPECT_TRUE(chain->FlushChainStateToDisk(state, FlushMode::Always));
        CUtxoSetStats stats;
        EXPECT_TRUE(chain->coinsDB->GetStats(stats));
        return stats.hashSerializedSet;
    }
    uint256 Genesis() const { return Params().HashGenesisBlock(); }
    uint256 Tip() const { return chain->chainActive.Tip()->GetBlockHash(); }

    // Members are destroyed in reverse order, so the chain goes before the hooks, signals and
    // settings it was given and before the folder its files lie in. Keep chain below them.
    CTestDataDirectory folder;
    CChainSettings settings;
    CValidationSignals signals;
    CChangingHooks hooks;
    std::unique_ptr<CTestBlockMaker> maker;
    std::unique_ptr<CChainState> chain;
    CValidationState state;
};

TEST_F(ChainState, BeginsWithTheFirstBlockOfTheNetwork)
{
    EXPECT_EQ(chain->GetChainHeight(), 0);
    EXPECT_EQ(Tip(), Genesis());
}

TEST_F(ChainState, GrowsFromMinedIntoStakedBlocksAndComesBackFromDisk)
{
    const uint256 hash = AddChain(Genesis(), 260);
    EXPECT_EQ(Tip(), hash);
    EXPECT_TRUE(chain->VerifyDB(4, 0));
    ASSERT_TRUE(chain->FlushChainStateToDisk(state, FlushMode::Always));

    Reopen();
    EXPECT_EQ(Tip(), hash);
    EXPECT_TRUE(chain->VerifyDB(4, 0));
    // The check walks through the chain's blocks, and it must leave the tip where it was.
    EXPECT_EQ(Tip(), hash);
    AddChain(hash, 5);
    EXPECT_EQ(chain->GetChainHeight(), 265);
}

// Two parts of the network lose sight of each other for more than an hour. Both pay, make coins and stake, some of the
// same coins, and both must accept the other's branch afterwards.
TEST_F(ChainState, RejoinsAfterALongSplit)
{
    const uint256 hashFork = AddChain(Genesis(), 260);
    Reopen(); // what the last blocks have spent must be worked out again

    // Builds a whole branch from the fork without adding any of it. The maker is asked for a
    // mature coin at the end of the branch as it stands, so a coin that an earlier block of this
    // branch has spent is not paid again, while the other branch is free to spend it.
    const auto grow = [&](size_t nBlocks, size_t nCoin) {
        std::vector<std::shared_ptr<const CBlock>> vBlocks;
        uint256 hash = hashFork;
        for (size_t i = 0; i < nBlocks; ++i) {
            const auto [prevout, coin] = maker->MatureCoin(hash, nCoin);
            vBlocks.push_back(maker->Make(hash, {maker->Pay(prevout, coin.txout, 10'000, 1 + i % 3)}));
            hash = vBlocks.back()->GetHash();
        }
        return vBlocks;
    };
    // The second branch is five blocks longer. Its blocks wait on the side until they have more
    // work than the 70 in place, and then all 70 must be taken off in one go.
    const auto vShort = grow(70, 20);
    const auto vLong = grow(75, 40);
    for (const auto& pblock : vShort)
        ASSERT_TRUE(Add(pblock)) << state.GetRejectReason();
    EXPECT_EQ(Tip(), vShort.back()->GetHash());
    const uint256 hashShortCoins = CoinsHash();
    Reopen(); // once more, for the other branch stakes what this one has spent
    for (const auto& pblock : vLong)
        ASSERT_TRUE(Add(pblock)) << state.GetRejectReason();
    EXPECT_EQ(Tip(), vLong.back()->GetHash());
    EXPECT_TRUE(chain->VerifyDB(4, 0));
    const uint256 hashLongCoins = CoinsHash();
    EXPECT_NE(hashLongCoins, hashShortCoins);

    // Somebody who has seen only the winning branch has the same coins.
    std::vector<std::shared_ptr<const CBlock>> vWinning;
    // The walk stops before the first block, which every chain of this network has already. The
    // blocks are read here because Open() below replaces the chain they come from, and they are
    // reversed later because a block with an unknown parent is refused.
    for (const CBlockIndex* pindex = chain->chainActive.Tip(); pindex->pprev; pindex = pindex->pprev)
        vWinning.push_back(chain->ReadBlock(*pindex));
    const CTemporaryDirectory otherFolder;
    settings.directory = otherFolder.path();
    Open();
    std::reverse(vWinning.begin(), vWinning.end());
    for (const auto& pblock : vWinning)
        ASSERT_TRUE(Add(pblock)) << state.GetRejectReason();
    // The first node has connected and taken back 70 blocks that this one never saw. Equal hashes
    // show that taking them back left no trace in the coins.
    EXPECT_EQ(CoinsHash(), hashLongCoins);
}

TEST_F(ChainState, LeavesAnInvalidBranchAndForgivesIt)
{
    const uint256 hashFork = AddChain(Genesis(), 220);
    const uint256 hashWeak = AddChain(hashFork, 3);
    // With another seed the maker makes different blocks on the same parent, which gives a second
    // branch.
    maker->nSeed = 1;
    const auto vStrong = maker->MakeChain(hashFork, 6);
    for (const auto& pblock : vStrong)
        ASSERT_TRUE(Add(pblock));
    EXPECT_EQ(Tip(), vStrong.back()->GetHash());

    // The fork is at height 220 and the second strong block at 222. One valid strong block remains
    // against three weak ones, so the tip goes back to the weak branch at 223.
    Invalidate(vStrong[1]->GetHash());
    EXPECT_EQ(Tip(), hashWeak);
    EXPECT_EQ(chain->bestHeaderIndex->GetBlockHash(), hashWeak);
    // The parent was not marked itself but stands on the marked block, and that is enough to
    // refuse its child.
    EXPECT_FALSE(Add(maker->Make(vStrong.back()->GetHash())));
    EXPECT_EQ(state.GetRejectReason(), "bad-prevblk");

    Reopen();
    EXPECT_EQ(Tip(), hashWeak);
    Reconsider(vStrong[1]->GetHash());
    EXPECT_EQ(Tip(), vStrong.back()->GetHash());
    EXPECT_EQ(chain->bestHeaderIndex->GetBlockHash(), Tip());
}

// The expected text grows by one line in each round and is compared with the whole file. A fork
// told twice would show, even if the repetition came only in the next round.
TEST_F(ChainState, TellsOfEachLargeForkOnce)
{
    const std::string strFile = (folder.path() / "told").string();
    SetArg("-alertnotify", "echo %s >>" + strFile);
    uint256 hash = AddChain(Genesis(), 20);
    std::string expected;
    for (uint32_t nFork = 1; nFork <= 2; ++nFork) {
        const uint256 hashFork = hash;
        expected += "Warning: Large-work fork detected, forking after block " + hashFork.ToText() + "\n";
        maker->nSeed = nFork;
        const auto vRefused = maker->MakeChain(hashFork, 11);
        // Refusing the first of the eleven blocks keeps the whole branch out. Otherwise it would
        // win with 11 blocks against 10, and there would be a reorganisation instead of a warning.
        hooks.hashRefused = vRefused[0]->GetHash();
        maker->nSeed = 0;
        hash = AddChain(hashFork, 10);
        // The hooks are asked only about new blocks, so the clock has to stand near the time of
        // these blocks for the refusal to work.
        SetMockTime(chain->chainActive.Tip()->nTime);
        for (const auto& pblock : vRefused)
            Add(pblock);
        EXPECT_EQ(Tip(), hash);
        EXPECT_NE(chain->GetWarnings("rpc"), "");

        std::string told;
        // The command writes to the file in its own time, so the file is read again every 10 ms,
        // up to 6'000 times or about a minute, until it is long enough.
        for (int nTries = 0; nTries < 6'000 && told.size() < expected.size(); ++nTries, SleepMillis(10))
            ReadWholeFile(strFile, told);
        EXPECT_EQ(told, expected);
        // With 75 more blocks on top the fork is old enough for the warning to go away, and the
        // next round starts from this new tip without it.
        hash = AddChain(hash, 75);
        EXPECT_EQ(chain->GetWarnings("rpc"), "");
    }
    SetMockTime(0);
    argMap.erase("-alertnotify");
}

TEST_F(ChainState, ForgivesAllBranchesOfAnAncestor)
{
    const uint256 hashFork = AddChain(Genesis(), 1);
    const uint256 hashFirst = AddChain(hashFork, 1);
    maker->nSeed = 1;
    const uint256 hashSecond = AddChain(hashFork, 1);
    Invalidate(hashFork);
    EXPECT_EQ(Tip(), Genesis());
    // Forgiving one child also forgives its parent, without which it could not be connected, and
    // the parent's other child. That the second child is free again shows only when the first is
    // marked once more.
    Reconsider(hashFirst);
    EXPECT_EQ(Tip(), hashFirst);
    Invalidate(hashFirst);
    EXPECT_EQ(Tip(), hashSecond);
}

// A child says nothing for its parent, also when the user does without checkpoints.
TEST_F(ChainState, LeavesAnInvalidParentInvalidWithoutCheckpoints)
{
    // The folder must be released before Open(), and the new setting is read only by a chain that
    // is opened after the change.
    chain.reset();
    settings.fUseCheckpoints = false;
    Open();
    const uint256 hashGood = AddChain(Genesis(), 3);
    const uint256 hashBad = AddChain(hashGood, 1);
    Invalidate(hashBad);
    EXPECT_FALSE(Add(maker->Make(hashBad)));
    EXPECT_EQ(state.GetRejectReason(), "bad-prevblk");
    EXPECT_EQ(Tip(), hashGood);
}

// The first coinbases may tell any height, and so be the same as a later one.
TEST_F(ChainState, TakesAnIdAgainOnlyWhenNothingIsLeftOfIt)
{
    const int nMajorityBefore = Params().GetUpgradeEnforceMajority();
    GetModifiableParams().SetUpgradeEnforceMajority(10);
    // This block would stand at height 30 of a chain that is never added. Its coinbase is used
    // first at height 5, where it tells the wrong height, and again at height 30, where it tells
    // the right one; both times it has the same id.
    const CTransaction coinbase = maker->MakeChain(Genesis(), 30).back()->vtx[0];
    const auto setCoinbase = [&](CBlock& block) { block.vtx[0] = coinbase; };
    const auto spend = [&](const CTransaction& tx) { return maker->Pay({tx.GetHash(), 0}, tx.vout[0]); };

    maker->nSeed = 1;
    const auto pEarly = maker->MakeChanged(AddChain(Genesis(), 4), setCoinbase);
    EXPECT_TRUE(Add(pEarly)) << state.GetRejectReason();
    const uint256 hashBefore = AddChain(pEarly->GetHash(), 23);
    const uint256 hashUnspent = AddChain(hashBefore, 1);
    // At height 30 the coinbase comes again while its output from height 5 is still unspent.
    // Connecting it would overwrite that output, so the tip must stay at 29.
    Add(maker->MakeChanged(hashUnspent, setCoinbase));
    EXPECT_EQ(Tip(), hashUnspent);

    // On another branch it is spent in time. Later the payment comes again, too.
    const CTransaction payment = spend(coinbase), next = spend(payment);
    // This block at height 29 has the same work as the one already there and so does not win yet.
    // It spends the early coinbase, which makes the id free for the block at height 30, and with
    // that one the branch takes over.
    const auto pSpender = maker->Make(hashBefore, {payment});
    Add(pSpender);
    const auto pAgain = maker->MakeChanged(pSpender->GetHash(), setCoinbase);
    Add(pAgain);
    EXPECT_EQ(Tip(), pAgain->GetHash());
    // At height 41 the output of the payment is spent, so at height 42 the same payment can come
    // again, this time spending the coinbase of height 30.
    const auto pNext = maker->Make(AddChain(pAgain->GetHash(), 10), {next});
    Add(pNext);
    const auto pPaidAgain = maker->Make(pNext->GetHash(), {payment});
    Add(pPaidAgain);
    EXPECT_EQ(Tip(), pPaidAgain->GetHash());
    const uint256 hashCoins = CoinsHash();
    EXPECT_TRUE(chain->VerifyDB(4, 0));

    // Waiting for a block, it would stand in the way of the first one.
    Invalidate(pNext->GetHash());
    // Blocks 42 and 41 are taken off and their payments would go back to the pool. The payment
    // from 42 must not, because the same transaction is still in the chain at height 29 and its
    // output is unspent again.
    EXPECT_TRUE(chain->mempool.Contains(next.GetHash()));
    EXPECT_FALSE(chain->mempool.Contains(payment.GetHash()));

    // Everything from height 5 to 42 is taken off and connected again, through each of the
    // repeated ids. The same coins must come out, so undoing a later copy may not damage what
    // belongs to the earlier one.
    Invalidate(pEarly->GetHash());
    EXPECT_EQ(chain->GetChainHeight(), 4);
    Reconsider(pEarly->GetHash());
    EXPECT_EQ(Tip(), pPaidAgain->GetHash());
    EXPECT_EQ(CoinsHash(), hashCoins);
    GetModifiableParams().SetUpgradeEnforceMajority(nMajorityBefore);
}

TEST_F(ChainState, KnowsOnlyOutputsThatAreUnspent)
{
    const uint256 hashPrev = AddChain(Genesis(), 30);
    const auto [prevout, coin] = maker->MatureCoin(hashPrev);
    const auto pPaying = maker->Make(hashPrev, {maker->Pay(prevout, coin.txout)});
    const CTxIn paid(pPaying->vtx[1].GetHash(), 0);
    // A coin made in the tip has depth 1: with the tip at height 30, a coin from height 30 gives
    // 31 - 30. An output that is spent or not in the chain gives -1.
    EXPECT_EQ(chain->GetInputDepth(CTxIn(prevout)), 31 - coin.pindexFrom->nHeight);
    EXPECT_EQ(chain->GetInputDepth(paid), -1);
    ASSERT_TRUE(Add(pPaying));
    EXPECT_EQ(chain->GetInputDepth(CTxIn(prevout)), -1);
    EXPECT_EQ(chain->GetInputDepth(paid), 1);
    Invalidate(pPaying->GetHash());
    // Taking the block off puts its payment back into the pool. Clearing the pool makes sure that
    // the answer rests on the chain alone.
    chain->mempool.Clear();
    EXPECT_EQ(chain->GetInputDepth(paid), -1);
}

TEST_F(ChainState, NeverGivesUpTheFirstBlock)
{
    LOCK(cs_main);
    EXPECT_FALSE(chain->MarkBlockInvalid(state, chain->chainActive.Genesis()));
    EXPECT_EQ(Tip(), Genesis());
}

// Among branches with the same work the first one wins, also after a restart.
TEST_F(ChainState, StaysOnItsBranchWhenItStartsAgain)
{
    const uint256 hash = AddChain(Genesis(), 1);
    // Nineteen rivals with the same work, so a choice by hash or by the order in the database
    // would hardly pick the first one by luck.
    for (maker->nSeed = 1; maker->nSeed < 20; ++maker->nSeed)
        AddChain(Genesis(), 1);
    EXPECT_EQ(Tip(), hash);
    Reopen();
    EXPECT_EQ(Tip(), hash);
}

// After a kill the index knows more blocks than the coins do.
TEST_F(ChainState, StaysOnItsBranchAfterAKill)
{
    const uint256 hashFork = AddChain(Genesis(), 1);
    SetMockTime(chain->chainActive.Tip()->nTime); // new blocks are stored at once
    // Each round adds two branches of equal length, one block longer than those of the round
    // before. The first of the two must win against the old tip and stay ahead of its twin.
    for (uint32_t nBlocks = 1; nBlocks < 10; ++nBlocks) {
        maker->nSeed = nBlocks;
        const uint256 hash = AddChain(hashFork, nBlocks);
        maker->nSeed = 100 + nBlocks;
        AddChain(hashFork, nBlocks);
        EXPECT_EQ(Tip(), hash);
        // Without a flush the coins in memory are lost, while the blocks are already in the index.
        // So the tip is behind after Open(), and the activation must find the way back to the
        // branch that came first.
        chain.reset();
        Open();
        EXPECT_NE(Tip(), hash);
        ASSERT_TRUE(chain->ActivateBestChain(state));
        EXPECT_EQ(Tip(), hash);
    }
    SetMockTime(0);
}

TEST_F(ChainState, WaitsForANewTipAlsoAfterAStart)
{
    AddChain(Genesis(), 1);
    Reopen();
    const auto start = std::chrono::steady_clock::now();
    // The wait ends early when the tip differs from the given hash. A chain that had not noted its
    // tip when it was loaded would return at once. One millisecond less than asked is accepted for
    // rounding.
    chain->WaitForTipChange(Tip(), 30);
    EXPECT_GE(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(29));
}

// Masternodes may refuse a block that they had allowed. Shorter branches have a chance again then.
TEST_F(ChainState, TriesOtherBranchesWhenItsOwnIsRefusedLater)
{
    const auto vLong = maker->MakeChain(Genesis(), 3);
    SetMockTime(vLong.back()->nTime); // only new blocks are asked about
    for (const auto& pblock : vLong)
        ASSERT_TRUE(Add(pblock));
    maker->nSeed = 1;
    const uint256 hashShort = AddChain(Genesis(), 2);
    EXPECT_EQ(Tip(), vLong.back()->GetHash());

    hooks.hashRefused = vLong[0]->GetHash();
    {
        LOCK(cs_main);
        // All three blocks come off, so the activation has to connect the first one again and asks
        // the hooks anew. Its refusal rules out the whole longer branch, and the two blocks of the
        // other one win.
        ASSERT_TRUE(chain->DisconnectBlocks(state, 3));
    }
    ASSERT_TRUE(chain->ActivateBestChain(state));
    EXPECT_EQ(Tip(), hashShort);
    SetMockTime(0);
}

// The index knows that a block is invalid, but the process ended before the coins were taken back.
TEST_F(ChainState, LeavesInvalidBlocksThatItsCoinsStillContain)
{
    const uint256 hashGood = AddChain(Genesis(), 5);
    const uint256 hashBad = AddChain(hashGood, 1);
    AddChain(hashBad, 2);
    ASSERT_TRUE(chain->FlushChainStateToDisk(state, FlushMode::Always));
    CBlockIndex* pindexBad = chain->mapBlockIndex.Find(hashBad);
    // The mark is set by hand and only the index record is stored, so on disk the index calls
    // block 6 invalid while the coins still stand at block 8. Open() itself must take the three
    // blocks back.
    pindexBad->nStatus |= BLOCK_FAILED_SELF;
    CBlockTreeBatch batch;
    batch.StoreBlockRecord(*pindexBad);
    chain->blockTreeDB->CommitBatch(batch, true);
    chain.reset();
    Open();
    EXPECT_EQ(Tip(), hashGood);
    ASSERT_TRUE(chain->ActivateBestChain(state));
    EXPECT_EQ(Tip(), hashGood);
    EXPECT_TRUE(chain->VerifyDB(4, 0));
}

// Between a failure of the disk and the end of the node, other threads still bring blocks.
TEST_F(ChainState, StopsWhileItTakesOffManyBlocks)
{
    const uint256 hashGood = AddChain(Genesis(), 5);
    const uint256 hashLast = AddChain(hashGood, 10);
    CBlockIndex* pindexBad = chain->chainActive[6];
    // With a shutdown requested, marking breaks off and reports failure, and activation returns
    // without changing the tip. The mark itself must last all the same, since the next start goes
    // back to block 5.
    RequestShutdown();
    {
        LOCK(cs_main);
        EXPECT_FALSE(chain->MarkBlockInvalid(state, pindexBad));
    }
    state = {};
    EXPECT_TRUE(chain->ActivateBestChain(state));
    EXPECT_EQ(Tip(), hashLast);
    // The flag belongs to the whole process. It must be cleared before the chain is opened again,
    // and so that later tests do not stop early.
    fShutdownRequested = false;
    Reopen();
    EXPECT_EQ(Tip(), hashGood);
}

TEST_F(ChainState, KeepsTipAndCoinsTogetherWhenTheDiskFails)
{
    chain.reset();
    settings.nCoinsCacheBytes = 0; // everything is written at once
    Open();
    const auto vBlocks = maker->MakeChain(AddChain(Genesis(), 3), 2);
    {
        const CFailingDisk disk;
        for (const auto& pblock : vBlocks) {
            EXPECT_FALSE(Add(pblock));
            EXPECT_TRUE(state.IsError());
            // A failed write may not leave the coins at another block than the active chain, in
            // whichever of the two the change was made first.
            EXPECT_EQ(chain->coinsTip->GetBestBlock(), Tip());
        }
    }
    EXPECT_TRUE(IsShutdownRequested());
    fShutdownRequested = false;
    SetWarningText("");
}

TEST_F(ChainState, RefusesBlocksThatBreakARuleOfTheChain)
{
    const uint256 hashPrev = AddChain(Genesis(), 230);
    const auto mature = maker->MatureCoin(hashPrev, 30);
    const COutPoint& prevout = mature.first;
    const auto& coin = mature.second;
    // Copies a coin that was made in the tip at height 230 and is thus too young for the next
    // block. CoinsAt() must return a reference for this, as find_if on a temporary gives nothing
    // that can be dereferenced.
    const auto [young, youngCoin] = *std::ranges::find_if(
        maker->CoinsAt(hashPrev), [](const auto& item) { return item.second.pindexFrom->nHeight == 230; });
    const CTransaction payment = maker->Pay(prevout, coin.txout);

    struct Case
    {
        const char* reason;
        std::function<void(CBlock&)> spoil;
    };
    // Changes the value after signing, so the signature no longer fits. With one more than the
    // coin is worth, the comparison of the sums fails first; with a value of 1 the sums are in
    // order and only the signature is wrong, which is refused without a reason text.
    const auto withOutput = [](const CTransaction& tx, CAmount nValue) {
        CMutableTransaction changed(tx);
        changed.vout[0].nValue = nValue;
        return CTransaction(changed);
    };
    // In the first case both payments spend the same coin and differ in the last argument, so each
    // is good alone and the second one fails. Each block is built on the same tip, which must
    // therefore survive every case.
    const std::vector<Case> cases{
        {"bad-txns-inputs-missingorspent",
         [&](CBlock& block) { block.vtx.insert(block.vtx.end(), {payment, maker->Pay(prevout, coin.txout, 5)}); }},
        {"bad-txns-premature-spend-of-coinbase",
         [&, out = young, from = youngCoin](CBlock& block) { block.vtx.push_back(maker->Pay(out, from.txout)); }},
        {"bad-txns-in-belowout",
         [&](CBlock& block) { block.vtx.push_back(withOutput(payment, coin.txout.nValue + 1)); }},
        {"", [&](CBlock& block) { block.vtx.push_back(withOutput(payment, 1)); }}, // the signature is another's
        {"PoW-ended",
         [&](CBlock& block) {
             // The second transaction is the stake. Without it and without the block signature
             // this is a mined block, at height 231 where mining is over.
             block.vtx.erase(block.vtx.begin() + 1);
             block.vchBlockSignature.clear();
         }},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.reason);
        CRefusals refusals;
        // The listener lives on the stack, so the shared pointer gets a deleter that does nothing.
        // It is unregistered before the first ASSERT, which could otherwise leave the function
        // with a dead listener still registered.
        const auto listener = std::shared_ptr<CRefusals>(&refusals, [](CRefusals*) {});
        signals.Register(listener);
        Add(maker->MakeChanged(hashPrev, c.spoil));
        signals.Unregister(&refusals);
        ASSERT_EQ(refusals.reasons.size(), 1U);
        EXPECT_EQ(refusals.reasons[0], c.reason);
        EXPECT_EQ(Tip(), hashPrev);
    }
    AddChain(hashPrev, 3);
    EXPECT_EQ(chain->GetChainHeight(), 233);
}

// What a branch may stake is what it has itself, whatever other branches have.
TEST_F(ChainState, RefusesBlocksBeforeItStoresThem)
{
    const uint256 hashFork = AddChain(Genesis(), 230);
    // The good block stands at height 232 on a parent at 231. A rival at 231 spends the coin it
    // stakes and is added first, so it is the tip while the good block's parent waits on a side
    // branch.
    const auto pParent = maker->Make(hashFork), pGood = maker->Make(pParent->GetHash());
    const COutPoint staked = pGood->vtx[1].vin[0].prevout;
    const CTxOut coin = maker->CoinsAt(pParent->GetHash()).at(staked).txout;
    const auto pSpender = maker->Make(hashFork, {maker->Pay(staked, coin)}); // of the coin that the good block stakes
    const CTransaction& payment = pSpender->vtx.back();
    ASSERT_TRUE(Add(pSpender));
    ASSERT_TRUE(Add(pParent));
    EXPECT_EQ(Tip(), pSpender->GetHash());

    const auto stake = [&](const COutPoint& prevout, const CTxOut& spent) {
        // The returned function runs after stake() has ended, so its two parameters are captured
        // by copy. Apart from the input and its signature the stake stays that of the good block,
        // with the same block time.
        return [&, prevout, spent](CBlock& block) {
            CMutableTransaction tx(pGood->vtx[1]);
            tx.vin = {CTxIn(prevout)};
            block.vtx[1] = maker->Sign(tx, spent);
            block.nTime = pGood->nTime;
        };
    };
    const uint256 hashParent = pParent->GetHash(), hashSpender = pSpender->GetHash();
    const auto pNotFinal = maker->MakeChanged(hashParent, [](CBlock& block) {
        CMutableTransaction tx(block.vtx[0]);
        // The block has height 232, so a lock time of 1'000, read as a height, is still ahead. The
        // sequence number must be changed too, because an input with the highest one switches the
        // lock off.
        tx.nLockTime = 1'000;
        tx.vin[0].nSequence = 0;
        block.vtx[0] = CTransaction(tx);
    });
    // For the unknown parent, the good block itself serves: it has not been added yet. A bad stake
    // costs the full ban score, while another target or a missing parent costs nothing.
    const struct
    {
        const char* what;
        std::shared_ptr<const CBlock> pblock;
        int nBanScore;
        const char* reason;
    } cases[] = {
        {"spent on its branch", maker->MakeChanged(hashSpender, stake(staked, coin)), 100, ""},
        {"made on another branch", maker->MakeChanged(hashParent, stake({payment.GetHash(), 0}, payment.vout[0])), 100,
         ""},
        {"no such output", maker->MakeChanged(hashParent, stake({staked.hash, 99}, coin)), 100, ""},
        {"no such transaction", maker->MakeChanged(hashParent, stake({uint256(1), 0}, coin)), 100, ""},
        {"another target", maker->MakeChanged(hashParent, [](CBlock& block) { --block.nBits; }), 0, ""},
        {"unknown parent", maker->Make(pGood->GetHash()), 0, "bad-prevblk"},
        {"not final", pNotFinal, 10, "bad-txns-nonfinal"},
    };
    for (const auto& c : cases) {
        EXPECT_FALSE(Add(c.pblock)) << c.what;
        EXPECT_EQ(state.GetBanScore(), c.nBanScore) << c.what;
        EXPECT_EQ(state.GetRejectReason(), c.reason) << c.what;
        // These blocks would stand higher than the tip, so one that was taken in as good would
        // show here as the best header.
        EXPECT_EQ(chain->bestHeaderIndex->GetBlockHash(), Tip()) << c.what;
    }
    EXPECT_FALSE(Add(pNotFinal));
    EXPECT_EQ(state.GetRejectReason(), "duplicate") << "once judged, it stays refused";

    // A copy with another signature says nothing against the block itself.
    const auto pUnsigned = std::make_shared<CBlock>(*pGood);
    // The hash covers the header and not the signature, so this copy has the same hash as the good
    // block. If its refusal were remembered under that hash, the good block could not be added
    // afterwards.
    pUnsigned->vchBlockSignature.back() ^= 1;
    EXPECT_FALSE(Add(pUnsigned));
    EXPECT_TRUE(Add(pGood));
    EXPECT_EQ(Tip(), pGood->GetHash());
}

// For the data-race sanitizer, and for locks that are taken in the wrong order.
TEST_F(ChainState, ServesManyThreadsAtOnce)
{
    // All blocks are made before the threads start, so the maker is used by one thread only. The
    // long branch has one block more and must win however the threads take turns.
    const auto vLong = maker->MakeChain(Genesis(), 60);
    maker->nSeed = 1;
    const auto vShort = maker->MakeChain(Genesis(), 59);
    std::atomic<bool> fDone = false;
    std::vector<std::thread> threads;
    for (const auto* vBlocks : {&vLong, &vShort})
        threads.emplace_back([this, vBlocks] {
            // Each thread brings its own state, because Add() writes to the one of the fixture.
            CValidationState ownState;
            for (const auto& pblock : *vBlocks)
                EXPECT_TRUE(chain->ProcessNewBlock(ownState, CChainState::NO_PEER, pblock));
        });
    threads.emplace_back([&] {
        while (!fDone) {
            CTransaction tx;
            uint256 hashBlock;
            CValidationState ownState;
            // The height is at most 60, so the index is at most 30 and within the 60 blocks. The
            // block there may be on the losing branch at that moment, and so the result is not
            // checked.
            chain->GetTransaction(vLong[chain->GetChainHeight() / 2]->vtx[0].GetHash(), tx, hashBlock, true);
            chain->GetWarnings("statusbar");
            chain->IsInitialSync();
            chain->WaitForTipChange(vLong[0]->GetHash(), 1);
            EXPECT_TRUE(chain->FlushChainStateToDisk(ownState, FlushMode::Always));
        }
    });
    // The third thread runs until fDone is set, which may happen only after both senders have
    // ended; joining it first would wait forever.
    threads[0].join();
    threads[1].join();
    fDone = true;
    threads[2].join();
    EXPECT_EQ(Tip(), vLong.back()->GetHash());
}

// Whatever moment the process ends at, or the power, the next start finds a whole state, with all that was said to be
// safe. A re-index is never needed.
TEST_F(ChainState, SurvivesAKillAtAnyMoment)
{
    // Now and then, another branch comes first, and is given up again.
    std::vector<std::shared_ptr<const CBlock>> arrivals;
    // Each turn adds 3 blocks and then 20 others on the same parent, so the short branch is
    // connected first and then replaced. Twenty turns give 460 blocks and a final height of 400.
    for (uint256 hash = Genesis(); arrivals.size() < 460; hash = arrivals.back()->GetHash())
        for (const size_t nBlocks : {3, 20}) {
            ++maker->nSeed;
            std::ranges::copy(maker->MakeChain(hash, nBlocks), std::back_inserter(arrivals));
        }

    const char* pszRounds = std::getenv("VARNEX_KILL_ROUNDS");
    const int nRounds = pszRounds ? std::atoi(pszRounds) : 10;
    // A fork copies only the calling thread, so the chain with its threads and open files must be
    // gone before, and the child opens its own. The folder is kept from round to round, so later
    // rounds also meet blocks that are already known.
    chain.reset();
    for (int nRound = 0; nRound < nRounds; ++nRound) {
        SCOPED_TRACE(nRound);
        const CPowerCut powerCut(folder.path().string());
        int safeHeights[2];
        ASSERT_EQ(pipe(safeHeights), 0);
        const pid_t child = fork();
        // The child may not return into the test framework. It ends by _exit, which skips the
        // destructors of everything copied from the parent, or by the signal.
        if (child == 0) {
            settings.nCoinsCacheBytes = 20'000; // so that it writes all the time
            Open();
            for (const auto& pblock : arrivals) {
                if (!Add(pblock))
                    _exit(1);
                const int nHeight = chain->GetChainHeight();
                // About once in 30 blocks. The height goes into the pipe only after the flush has
                // succeeded, so the parent never expects more than was really promised.
                if (RandomBelow(30) == 0 && (!chain->FlushChainStateToDisk(state, FlushMode::Always) ||
                                             write(safeHeights[1], &nHeight, sizeof nHeight) != sizeof nHeight))
                    _exit(2);
            }
            // A child that is done early waits for the signal, so that any other ending means a
            // failure: code 1 for a refused block, 2 for a failed flush or report.
            pause();
        }
        // The parent must close its copy of the writing end, or the reading below would never see
        // the end of the pipe and would wait forever.
        close(safeHeights[1]);
        std::this_thread::sleep_for(std::chrono::milliseconds(RandomBelow(600)));
        kill(child, SIGKILL);
        int nStatus;
        waitpid(child, &nStatus, 0);
        ASSERT_TRUE(WIFSIGNALED(nStatus) && WTERMSIG(nStatus) == SIGKILL) << "it ended by itself: " << nStatus;
        int nSafeHeight = 0;
        // What was written stays in the pipe after the child is dead. The last height read remains
        // in the variable, as the end of the pipe does not change it, and zero remains if nothing
        // was reported.
        while (read(safeHeights[0], &nSafeHeight, sizeof nSafeHeight) > 0) {
        }
        close(safeHeights[0]);
        // Even rounds add the power cut to the kill, odd rounds test the kill alone. It must
        // strike before Open() reads the files.
        if (nRound % 2 == 0)
            powerCut.Strike();

        Open();
        // The chain may be higher than promised, since the small cache makes it write between the
        // reports as well. There is no activation before this check: what lies on the disk must be
        // enough.
        ASSERT_GE(chain->GetChainHeight(), nSafeHeight);
        ASSERT_TRUE(chain->VerifyDB(4, 0));
        // For every block above the first one, the coinbase is looked up by its id and must lead
        // back to that very block.
        for (const CBlockIndex* pindex = chain->GetTip(); pindex->pprev; pindex = pindex->pprev) {
            CTransaction tx;
            uint256 hashBlock;
            ASSERT_TRUE(chain->GetTransaction(chain->ReadBlock(*pindex)->vtx[0].GetHash(), tx, hashBlock, false));
            EXPECT_EQ(hashBlock, pindex->GetBlockHash());
        }
        chain.reset();
    }
    Open();
    for (const auto& pblock : arrivals)
        ASSERT_TRUE(Add(pblock));
    EXPECT_EQ(Tip(), arrivals.back()->GetHash());
}

// The block files are all that is needed: from them the chain comes back, in whatever order the blocks lie there.
TEST_F(ChainState, ComesBackFromItsBlockFiles)
{
    const uint256 hashFork = AddChain(Genesis(), 210);
    AddChain(hashFork, 4);
    maker->nSeed = 1;
    for (const auto& pblock : maker->MakeChain(hashFork, 9))
        ASSERT_TRUE(Add(pblock));
    const uint256 hashTip = Tip(), hashCoins = CoinsHash();
    chain.reset();

    settings.fReindex = true;
    Open();
    // A re-index starts with an empty chain, without even the first block, which is read from the
    // file like the rest.
    EXPECT_EQ(chain->GetChainHeight(), -1);
    CBlockImport import(*chain);
    EXPECT_TRUE(import.LoadExternalBlockFile(chain->blockFiles.OpenBlockFile({0, 0}), 0));
    chain->reindexing = false;
    EXPECT_EQ(Tip(), hashTip);
    EXPECT_EQ(CoinsHash(), hashCoins);
    chain.reset();

    settings.fReindex = false;
    // CoinsHash() has flushed everything the import built, so opening alone finds the tip, this
    // time without a re-index.
    Open();
    EXPECT_EQ(Tip(), hashTip);
    EXPECT_TRUE(chain->VerifyDB(4, 0));
}

// Whatever ended the process when it had just begun to build the databases anew.
TEST_F(ChainState, BeginsAReindexAgain)
{
    const uint256 hashTip = AddChain(Genesis(), 20);
    const boost::filesystem::path index = folder / "blocks" / "index", coins = folder / "chainstate";
    // LevelDB finds a database by its file CURRENT, so removing only that looks like a deletion
    // cut short. The index is wiped before the coins, and the cases follow that order.
    const struct
    {
        const char* what;
        std::function<void()> cutOff;
    } cases[] = {
        {"while it wiped the index", [&] { remove(index / "CURRENT"); }},
        {"when the index was gone", [&] { remove_all(index); }},
        {"while it wiped the coins",
         [&] {
             remove_all(index);
             remove(coins / "CURRENT");
         }},
        {"when both were gone",
         [&] {
             remove_all(index);
             remove_all(coins);
         }},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        // Each case must begin with two complete databases, rebuilt by the case before, and they
        // must be closed before files are removed from under them.
        ASSERT_TRUE(chain->FlushChainStateToDisk(state, FlushMode::Always));
        chain.reset();
        c.cutOff();
        Open();
        // Nobody asks for a re-index here; the chain has to notice by itself that a database is
        // missing and start one.
        EXPECT_TRUE(chain->reindexing);
        EXPECT_EQ(chain->GetChainHeight(), -1);
        CBlockImport(*chain).LoadExternalBlockFile(chain->blockFiles.OpenBlockFile({0, 0}), 0);
        EXPECT_EQ(Tip(), hashTip);
        EXPECT_TRUE(chain->VerifyDB(4, 0));
    }
}

TEST_F(ChainState, FindsBlocksInFilesThatHoldOtherThingsToo)
{
    const auto vBlocks = maker->MakeChain(Genesis(), 6);
    CDataStream bytes(STREAM_DISK, ClientVersionNumber);
    // Writes a block as it lies in a block file: start marker, size, block. The second argument
    // falsifies the size only, the block itself stays whole.
    const auto write = [&](const CBlock& block, int nSizeError) {
        const size_t nSize = SerialSizeOf(block, STREAM_DISK, ClientVersionNumber);
        bytes << Params().GetMessageStart() << static_cast<uint32_t>(nSize + nSizeError) << block;
    };
    // This marker promises 79 bytes, but the next real marker follows at once. A reader that
    // skipped 79 bytes would miss the first block.
    bytes << std::string("garbage") << Params().GetMessageStart() << uint32_t{79};
    write(*vBlocks[0], 0);
    bytes << std::vector<unsigned char>(5'000'000); // more than the reader holds at once
    write(*vBlocks[1], 10);                         // the next one begins before this one should end
    write(*vBlocks[2], 0);
    // The size is one byte short here, and whatever becomes of this copy, a whole one follows. It
    // must not disturb the search for the next marker.
    write(*vBlocks[3], -1);
    write(*vBlocks[3], 0);
    write(*vBlocks[5], 0); // too early, and so it is lost
    write(*vBlocks[4], 0);
    write(*vBlocks[5], 0); // the end of the file cuts it off

    const boost::filesystem::path path = folder / "blocks.dat";
    // Leaving out the last byte spoils the second copy of the sixth block, and the first came
    // before its parent. So the fifth block is the last that can be connected.
    ASSERT_TRUE(WriteWholeFile(path, {bytes.data(), bytes.size() - 1}));
    EXPECT_TRUE(CBlockImport(*chain).LoadExternalBlockFile(FileHandle(OpenFile(path, "rb"))));
    EXPECT_EQ(Tip(), vBlocks[4]->GetHash());
}

} // namespace
