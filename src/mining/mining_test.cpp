/*
 * Checks block making against a whole chain kept in a folder of its own: the assembler directly,
 * and the miner with its threads running. The fixture Mining joins chain, wallet and miner;
 * connected blocks reach the wallet through the signals, and it stakes the coins that they paid.
 * The clock is mocked and mostly set relative to the tip, while HappensSoon waits in real time for
 * what the threads do. Hooks and wallets made for single tests count the calls of the mining
 * threads.
 */
#include "chaindata/chain_params.h"
#include "foundation/clock.h"
#include "foundation/files.h"
#include "mining/miner.h"
#include "mining/mining_hooks.h"
#include "script/block_signature.h"
#include "script/signature_checker.h"
#include "script/signing.h"
#include "support/block_maker.h"
#include "support/data_directory.h"
#include "validation/chain_state.h"

#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <functional>
#include <future>
#include <list>

namespace {

// Owns all the money of a chain, and pays itself.
class CTestWallet : public CStakingWallet, public CValidationInterface
{
public:
    explicit CTestWallet(const CTestBlockMaker& makerIn) : maker(makerIn)
    {
        std::set<CKeyID> ids;
        maker.Keys().ListKeyIds(ids);
        maker.Keys().FindPubKey(*ids.begin(), pubkey);
    }

    struct Key : CMinerKey
    {
        explicit Key(const CPubKey& pubkeyIn) : pubkey(pubkeyIn) {}
        bool Reserve(CPubKey& pubkeyOut) override
        {
            pubkeyOut = pubkey;
            return true;
        }
        bool Keep() override { return true; }
        void Return() override {}
        CPubKey pubkey;
    };
    std::unique_ptr<CMinerKey> NewMinerKey() override { return std::make_unique<Key>(pubkey); }
    bool IsLocked() const override { return false; }
    CAmount GetBalance() const override { return 1; }
    CAmount GetReserveBalance() const override { return 0; }
    bool MintableCoins() const override { return true; }
    uint32_t GetStakeHashInterval() const override
    {
        onIntervalAsked();
        return 1;
    }
    std::optional<CStake> FindStake(const CBlockIndex& indexPrev, uint32_t nBits, uint32_t nTime) override
    {
        for (const auto& [prevout, coin] : coins) {
            const CStakedOutput kernel{prevout, coin.first, indexPrev.AncestorAt(coin.second)};
            // Counts the depth that the coin will have in the new block, not at the tip: with a
            // maturity of 10, a coin of height 5 can stake first when indexPrev has height 14.
            if (indexPrev.nHeight + 1 - coin.second >= Params().GetCoinbaseMaturity())
                if (const auto nFound = FindStakeTime(kernel, indexPrev, nBits, nTime, 45))
                    return CStake{kernel, *nFound};
        }
        return std::nullopt;
    }
    std::shared_ptr<const COutPoint> MakeCoinStake(const CStake& stake, CAmount nReward,
                                                   const std::function<void(CMutableTransaction&)>& addPayees,
                                                   CMutableTransaction& tx) override
    {
        tx.vin.emplace_back(stake.kernel.prevout);
        tx.vout = {CTxOut(0, {}), CTxOut(stake.kernel.txout.nValue + nReward, maker.Script())};
        // Before the signature, since SIGHASH_ALL covers all outputs: payees added afterwards
        // would make it invalid.
        addPayees(tx);
        return SignTxInput(maker.Keys(), stake.kernel.txout.scriptPubKey, tx, 0, SIGHASH_ALL)
                   ? std::make_shared<const COutPoint>(stake.kernel.prevout)
                   : nullptr;
    }
    bool SignBlock(CBlock& block) override { return SignWithStakeKey(block, maker.Keys()); }
    void NoteOwnBlock(const CBlock& /*block*/) override {}

    // Transactions without a block are passed over, so only confirmed coins are staked. Their
    // height is taken from nHeight, which Add() sets beforehand.
    void TransactionSynced(const CTransaction& tx, const CBlock* pblock) override
    {
        if (!pblock)
            return;
        for (const CTxIn& txin : tx.vin)
            coins.erase(txin.prevout);
        for (uint32_t n = 0; n < tx.vout.size(); ++n)
            if (tx.vout[n].scriptPubKey == maker.Script())
                coins[{tx.GetHash(), n}] = {tx.vout[n], nHeight};
    }

    int nHeight = 0; // of the block that is being connected
    std::map<COutPoint, std::pair<CTxOut, int>> coins;
    std::function<void()> onIntervalAsked = [] {};

private:
    const CTestBlockMaker& maker;
    CPubKey pubkey;
};

// A chain with one wallet and one miner. Members are destroyed from the last to the first, so the
// miner ends its threads before the wallet, the hooks and the chain go.
class Mining : public testing::Test
{
protected:
    Mining()
    {
        settings.directory = folder.path();
        settings.fCheckBlockIndex = true;
        chain = std::make_unique<CChainState>(settings, signals, hooks);
        EXPECT_TRUE(chain->LoadBlockIndexDB() && chain->LoadBlockIndex());
        wallet = std::make_shared<CTestWallet>(maker);
        signals.Register(wallet);
        miner = std::make_unique<CMiner>(*chain, miningHooks);
    }
    ~Mining() override
    {
        SetMockTime(0);
        signals.UnregisterAll();
    }

    bool Add(std::shared_ptr<const CBlock> pblock)
    {
        // Has to come first, because the wallet reads it while the block is being processed. The
        // fresh state makes sure that a reject reason belongs to this block.
        wallet->nHeight = chain->GetChainHeight() + 1;
        state = {};
        return chain->ProcessNewBlock(state, CChainState::NO_PEER, pblock);
    }
    // All that the network has. Then its coins stake.
    void AddMinedBlocks()
    {
        for (const auto& pblock :
             maker.MakeChain(Params().HashGenesisBlock(), static_cast<size_t>(Params().GetLastPowHeight())))
            ASSERT_TRUE(Add(pblock)) << state.GetRejectReason();
    }
    void SetTimeAfterTip(int64_t nSeconds) { SetMockTime(chain->chainActive.Tip()->nTime + nSeconds); }
    // The next block.
    bool Stake()
    {
        SetTimeAfterTip(60);
        std::unique_ptr<CBlockCandidate> candidate;
        // The first try is 60 seconds after the tip, the last at 60 + 99 * 45 = 4515. The step is
        // also taken after the try that succeeds, so the block is added with the clock 45 seconds
        // further on.
        for (int nTries = 0; !candidate && nTries < 100; ++nTries, SetMockTime(GetTime() + 45))
            candidate = miner->Assembler().CreateStakedBlock(*wallet);
        return candidate && wallet->SignBlock(candidate->block) && Add(std::make_shared<CBlock>(candidate->block));
    }

    // Polls up to 3,000 times, 10 milliseconds apart, for about half a minute. The condition is
    // asked once more after it has held, so it has to stay true.
    static bool HappensSoon(const std::function<bool()>& condition)
    {
        for (int nTries = 0; nTries < 3'000 && !condition(); ++nTries)
            SleepMillis(10);
        return condition();
    }

    // The first member, so that the network is chosen before the chain and the maker are
    // constructed. With the check of work skipped, tests can add a candidate for which no nonce
    // was searched.
    struct CNetwork
    {
        CNetwork()
        {
            SelectNetworkParams(NET_UNITTEST);
            GetModifiableParams().SetPowCheckSkipped(true);
        }
    } network;
    CTestDataDirectory folder;
    CChainSettings settings;
    CValidationSignals signals;
    CChainHooks hooks;
    CMiningHooks miningHooks;
    CTestBlockMaker maker;
    std::unique_ptr<CChainState> chain;
    std::shared_ptr<CTestWallet> wallet;
    std::unique_ptr<CMiner> miner;
    CValidationState state;
};

// Mines up to the last height that takes work, where the assembler must refuse another mined
// block. Then each stake may add just one coin to the money: the staked coin itself only comes
// back.
TEST_F(Mining, GoesOverFromWorkToStakes)
{
    const int nLastPow = Params().GetLastPowHeight();
    SetMockTime(Params().GenesisBlock().nTime);
    for (int i = 0; i < nLastPow; ++i) {
        SetTimeAfterTip(125);
        const auto candidate = miner->Assembler().CreateMinedBlock(maker.Script());
        ASSERT_TRUE(candidate);
        ASSERT_TRUE(Add(std::make_shared<CBlock>(candidate->block))) << state.GetRejectReason();
    }
    EXPECT_EQ(chain->GetChainHeight(), nLastPow);
    EXPECT_FALSE(miner->Assembler().CreateMinedBlock(maker.Script()));

    const CAmount nBefore = chain->chainActive.Tip()->nMoneyTotal;
    for (int i = 0; i < 20; ++i)
        ASSERT_TRUE(Stake()) << state.GetRejectReason();
    EXPECT_EQ(chain->GetChainHeight(), nLastPow + 20);
    EXPECT_EQ(chain->chainActive.Tip()->nMoneyTotal - nBefore, 20 * UNITS_PER_COIN);
}

// The coinbase of a staked block tells no more than its height. Somebody may have put it into an earlier block.
TEST_F(Mining, StakesAlsoWhenItsCoinbaseHasBeenSeenBefore)
{
    AddMinedBlocks();
    // If the chain stands at height 200, the changed block becomes 201 but carries the coinbase
    // that 202 would have. Stake() then makes block 202 with that coinbase.
    const int nHeight = chain->GetChainHeight() + 2;
    const auto foresee = [nHeight](CBlock& block) { BumpExtraNonce(block, nHeight, 0); };
    ASSERT_TRUE(Add(maker.MakeChanged(chain->GetTip()->GetBlockHash(), foresee))) << state.GetRejectReason();
    EXPECT_TRUE(Stake());
    EXPECT_EQ(chain->GetChainHeight(), nHeight);
}

// Two blocks of the same height, one of which takes the other's place when it is found to be invalid.
class MiningAfterATwin : public Mining
{
protected:
    // For a height of 100 it adds 99 blocks, then two on top of the last. The changed seed gives
    // these different hashes.
    void MakeTwins(size_t nHeight, uint32_t nSpacing = 60)
    {
        uint256 hash = Params().HashGenesisBlock();
        for (const auto& pblock : maker.MakeChain(hash, nHeight - 1, nSpacing)) {
            ASSERT_TRUE(Add(pblock));
            hash = pblock->GetHash();
        }
        for (uint256& hashTwin : twins) {
            ++maker.nSeed;
            const auto pblock = maker.Make(hash);
            ASSERT_TRUE(Add(pblock));
            hashTwin = pblock->GetHash();
        }
        SetTimeAfterTip(60);
    }
    // The new tip has the same height as the old one, so a miner that compared only heights would
    // not notice the change.
    void ReplaceTip()
    {
        {
            LOCK(cs_main);
            ASSERT_TRUE(chain->MarkBlockInvalid(state, chain->mapBlockIndex.Find(twins[0])));
        }
        ASSERT_TRUE(chain->ActivateBestChain(state));
        ASSERT_EQ(chain->GetTip()->GetBlockHash(), twins[1]);
    }

    uint256 twins[2];
};

// The tip is changed from inside the miner's first look, on the mining thread itself, so that this
// surely falls into its work on a template. When the second template is made, the looks until then
// are recorded.
TEST_F(MiningAfterATwin, WorksOnTheNewTip)
{
    MakeTwins(100, 1); // so fast that the next block takes much work
    struct CHooks : CMiningHooks
    {
        void AddBlockPayeeOutputs(CMutableTransaction&, const CBlockIndex&) override
        {
            if (++nTemplates == 2)
                nLooksAtFirst = nLooks;
        }
        int GetPeerCount() const override // is asked whenever the miner looks whether to go on with its template
        {
            if (++nLooks == 1)
                WhileItWorks();
            return 1;
        }
        std::function<void()> WhileItWorks;
        mutable int nLooks = 0;
        int nTemplates = 0;
        std::atomic<int> nLooksAtFirst = 0;
    } busyHooks;
    busyHooks.WhileItWorks = [this] { ReplaceTip(); };
    CMiner busyMiner(*chain, busyHooks);
    busyMiner.ControlMinerThreads(true, wallet.get(), 1);
    EXPECT_TRUE(HappensSoon([&] { return busyHooks.nLooksAtFirst != 0; }));
    // The one look is that which changed the tip. A miner that went on with the old template would
    // have looked at least twice.
    EXPECT_EQ(busyHooks.nLooksAtFirst, 1);
}

TEST_F(MiningAfterATwin, TellsHowFastItIs)
{
    MakeTwins(150, 1); // so fast that the next block takes minutes
    miner->ControlMinerThreads(true, wallet.get(), 1);
    EXPECT_TRUE(HappensSoon([&] { return miner->GetHashesPerSecond() > 0; }));
    miner->StopAll();
    std::string strLog;
    ASSERT_TRUE(ReadWholeFile(GetDataDirectory() / "debug.log", strLog));
    EXPECT_NE(strLog.find("hashmeter "), std::string::npos);
}

// Never finds a coin, and tells after which block it was last asked for one.
struct CPoorWallet : CTestWallet
{
    using CTestWallet::CTestWallet;
    bool MintableCoins() const override { return fMintable; }
    // More than eleven days, so that no second search after the same block comes from the interval
    // running out.
    uint32_t GetStakeHashInterval() const override { return 1'000'000; }
    std::optional<CStake> FindStake(const CBlockIndex& indexPrev, uint32_t, uint32_t) override
    {
        // Counted before the block is published: whoever has seen pindexSearched change finds this
        // search in nSearches already. The other way round, a late count could pass for a new
        // search.
        ++nSearches;
        pindexSearched = &indexPrev;
        return std::nullopt;
    }
    std::atomic<bool> fMintable = true;
    std::atomic<const CBlockIndex*> pindexSearched = nullptr;
    std::atomic<int> nSearches = 0;
};

struct COnePeer : CMiningHooks
{
    int GetPeerCount() const override { return 1; }
};

TEST_F(MiningAfterATwin, SearchesForAStakeAgain)
{
    MakeTwins(static_cast<size_t>(Params().GetLastPowHeight()) + 10);
    COnePeer onePeer;
    CPoorWallet poorWallet(maker);
    CMiner staker(*chain, onePeer);
    staker.StartStaking(poorWallet);
    EXPECT_TRUE(HappensSoon([&] { return poorWallet.pindexSearched == chain->GetTip(); }));
    ReplaceTip();
    EXPECT_TRUE(HappensSoon([&] { return poorWallet.pindexSearched == chain->GetTip(); }));

    const int nSearches = poorWallet.nSearches;
    // Goes back from 60 seconds after the tip to 30. The last search now lies in the future, and
    // waiting for the interval from there would outlast the test.
    SetTimeAfterTip(30); // the clock was ahead
    EXPECT_TRUE(HappensSoon([&] { return poorWallet.nSearches > nSearches; }));
}

// All wallets of a network wait for the same second. Those that find a block at the same time lose all but one.
TEST_F(Mining, SearchesAtAnotherTimeThanOthers)
{
    AddMinedBlocks();
    SetTimeAfterTip(1);
    COnePeer onePeer;
    // Lists leave their elements in place, which the running threads need. The miners are declared
    // last and so end their threads before the wallets go.
    std::list<CPoorWallet> wallets;
    std::list<CMiner> stakers;
    for (int i = 0; i < 12; ++i)
        stakers.emplace_back(*chain, onePeer).StartStaking(wallets.emplace_back(maker));
    const auto haveAllSearched = [&wallets] {
        return std::ranges::all_of(wallets, [](const CPoorWallet& each) { return each.nSearches > 0; });
    };
    // Real time passes while the mocked clock stands at one second after the tip. If all twelve
    // searched at once, they would have done so by now; at six seconds every one must have.
    SleepMillis(1'000);
    EXPECT_FALSE(haveAllSearched());
    SetTimeAfterTip(6);
    EXPECT_TRUE(HappensSoon(haveAllSearched));
}

TEST_F(Mining, TellsWhetherCoinsStake)
{
    AddMinedBlocks();
    SetTimeAfterTip(60);
    COnePeer onePeer;
    CPoorWallet poorWallet(maker);
    CMiner staker(*chain, onePeer);
    EXPECT_FALSE(staker.IsStakingActive());
    staker.StartStaking(poorWallet);
    EXPECT_TRUE(HappensSoon([&] { return staker.IsStakingActive(); }));
    for (const auto& pblock : maker.MakeChain(chain->GetTip()->GetBlockHash(), 2, 1))
        ASSERT_TRUE(Add(pblock));
    EXPECT_TRUE(staker.IsStakingActive()) << "though the time of these blocks has still to come";

    // Changed before the clock moves, so that whatever the later time makes the staker ask again
    // finds no mintable coin.
    poorWallet.fMintable = false;
    SetTimeAfterTip(600);
    EXPECT_TRUE(HappensSoon([&] { return !staker.IsStakingActive(); }));
}

// Else it would give up one template after the other, and tell the log of each.
TEST_F(Mining, MakesNoTemplatesWhileItLacksPeers)
{
    SelectNetworkParams(NET_MAIN); // has the same first block
    struct CNobody : CMiningHooks
    {
        void AddBlockPayeeOutputs(CMutableTransaction&, const CBlockIndex&) override { ++nTemplates; }
        int GetPeerCount() const override
        {
            ++nLooks;
            return 0;
        }
        std::atomic<int> nTemplates = 0;
        mutable std::atomic<int> nLooks = 0;
    } nobody;
    CMiner lonelyMiner(*chain, nobody);
    lonelyMiner.ControlMinerThreads(true, wallet.get(), 1);
    EXPECT_TRUE(HappensSoon([&] { return nobody.nLooks > 0; }));
    // Templates are counted in the payee hook, so one made ahead of the first look would show
    // here.
    EXPECT_EQ(nobody.nTemplates, 0);
}

TEST_F(Mining, TakesTransactionsWithTheirParentsAndTheirFees)
{
    uint256 hash = Params().HashGenesisBlock();
    for (const auto& pblock : maker.MakeChain(hash, 60)) {
        ASSERT_TRUE(Add(pblock));
        hash = pblock->GetHash();
    }
    SetTimeAfterTip(100);
    const auto [prevout, coin] = maker.MatureCoin(hash);
    const CTransaction parent = maker.Pay(prevout, coin.txout, 20'000);
    // Pays more than its parent, so that an order by fees alone would put it ahead of what it
    // spends.
    const CTransaction child = maker.Pay({parent.GetHash(), 0}, parent.vout[0], 90'000);
    const auto [other, otherCoin] = maker.MatureCoin(hash, 1);
    const CTransaction cheap = maker.Pay(other, otherCoin.txout, 10'000);
    for (const CTransaction& tx : {parent, child, cheap}) {
        LOCK(cs_main);
        ASSERT_TRUE(chain->AcceptToMemoryPool(state, tx, {})) << state.GetRejectReason();
    }

    const auto candidate = miner->Assembler().CreateMinedBlock(maker.Script());
    ASSERT_TRUE(candidate);
    const auto& vtx = candidate->block.vtx;
    ASSERT_EQ(vtx.size(), 4U);
    const auto place = [&vtx](const CTransaction& tx) {
        return std::ranges::find(vtx, tx.GetHash(), &CTransaction::GetHash) - vtx.begin();
    };
    EXPECT_LT(place(parent), place(child));
    // The first entry holds the fees of the others, negated: 20,000 + 90,000 + 10,000.
    EXPECT_EQ(candidate->vTxFees[0], -120'000);
    ASSERT_TRUE(Add(std::make_shared<CBlock>(candidate->block))) << state.GetRejectReason();
    EXPECT_EQ(chain->mempool.Count(), 0U);
}

// Whoever asks the miner may hold the wallet's lock: the two must never wait for each other.
TEST_F(Mining, TellsItsStateWhileItWaitsForTheWallet)
{
    COnePeer onePeer;
    signals.UnregisterAll(); // the wallet has no coins
    AddMinedBlocks();
    SetTimeAfterTip(100);

    CMiner staking(*chain, onePeer);
    std::promise<bool> told;
    // Lives outside the hook, because a future of std::async waits for its task when destroyed: a
    // local one could block the staking thread beyond the time limit.
    std::future<bool> answer;
    // Holds the staking thread inside the wallet until another thread has got its answer, or for
    // 20 seconds. If the miner kept a lock meanwhile that IsStakingActive needs, the wait would
    // run out. Only the first call does this, as a promise takes one value.
    wallet->onIntervalAsked = [&] {
        if (answer.valid())
            return;
        answer = std::async(std::launch::async, [&] { return staking.IsStakingActive(); });
        told.set_value(answer.wait_for(std::chrono::seconds(20)) == std::future_status::ready);
    };
    staking.StartStaking(*wallet);
    EXPECT_TRUE(told.get_future().get());
    // The promise and the future are declared after the miner and destroyed before it, so its
    // thread has to end here, while the hook can still use them.
    staking.StopAll();
}

} // namespace
