#include "masternode/lock_network_for_tests.h"

TEST_F(InstantLockNetwork, LocksHonestPaymentsInSeconds)
{
    const CTransaction one = Pay(TakeCoins(1)), many = Pay(TakeCoins(25));
    Ask(kNodes - 1, one);
    Ask(3, many);
    Run(4);
    EXPECT_TRUE(IsFinalEverywhere(one));
    EXPECT_TRUE(IsFinalEverywhere(many));
    LiveOn(120);
    EXPECT_EQ(final.size(), 2U);
    ExpectFinalInChain();
}

TEST_F(InstantLockNetwork, KeepsAPaymentFinalWhenSixOfItsVotersBeginAnew)
{
    const Coins coin = TakeCoins(1);
    const CTransaction tx = Pay(coin), rival = Pay(coin, 2'000'000);
    Ask(kNodes - 1, tx);
    Run(4);
    EXPECT_TRUE(IsFinalEverywhere(tx));
    std::vector<size_t> forgetful = HonestVotersOf(coin[0].first);
    forgetful.resize(6);
    for (const size_t i : forgetful)
        BeginAnew(i);
    for (const size_t i : forgetful)
        Ask(i, rival);
    LiveOn(180);
    Run(10);
    ExpectFinalInChain();
}

// The masternodes have a plain payment that contradicts another one, which those who stake got first. A third one
// contradicts only that.
TEST_F(InstantLockNetwork, LocksNothingThatOthersWouldIgnore)
{
    const Coins one = TakeCoins(1), two = TakeCoins(1);
    const CTransaction ofMasternodes = Pay(one), ofStakers = Pay({one[0], two[0]}), late = Pay(two);
    for (size_t i = 0; i < kNodes; ++i)
        Ask(i, i < kHonest ? ofMasternodes : ofStakers, false);
    Run(11);
    for (size_t i = 0; i < kHonest; ++i)
        Ask(i, late);
    LiveOn(180);
    Run(10);
    ExpectFinalInChain();
}

// The masternodes have a payment that keeps another one from them, or its parent, so that they cannot judge it. That
// one spends the coin which is to be locked.
TEST_F(InstantLockNetwork, LocksNoCoinThatIsSpentBehindARival)
{
    fStakersApart = true;
    std::vector<CTransaction> late;
    for (const int nParents : {0, 1, 3})
        for (const size_t nNotes : {0, 400}) {
            const Coins contested = TakeCoins(1), coin = TakeCoins(1);
            const CTransaction ofMasternodes = Pay(contested, 1'000'000, nNotes);
            std::vector<CTransaction> ofStakers;
            auto [prevout, txout] = contested[0];
            for (int n = 0; n < nParents; ++n) {
                ofStakers.push_back(maker.Pay(prevout, txout, 1'000'000));
                prevout = COutPoint(ofStakers.back().GetHash(), 0);
                txout = ofStakers.back().vout[0];
            }
            ofStakers.push_back(Pay({{prevout, txout}, coin[0]}, 1'000'000, nNotes));
            for (size_t i = 0; i < kHonest; ++i)
                Ask(i, ofMasternodes, false);
            for (const CTransaction& tx : ofStakers)
                for (size_t i = kHonest; i < kNodes; ++i)
                    Ask(i, tx, false);
            late.push_back(Pay(coin));
        }
    Run(15);
    for (const CTransaction& tx : late)
        for (size_t i = 0; i < kHonest; ++i)
            Ask(i, tx);
    LiveOn(180);
    Run(10);
    EXPECT_TRUE(final.empty());
    ExpectFinalInChain();
}

// As before, but that coin comes into a block only when the masternodes have refused the payment.
TEST_F(InstantLockNetwork, LocksNoYoungCoinThatIsSpentBehindARival)
{
    fStakersApart = true;
    const Coins contested = TakeCoins(1), old = TakeCoins(1);
    const CTransaction parent = maker.Pay(old[0].first, old[0].second, 1'000'000);
    const Coins young{{COutPoint(parent.GetHash(), 0), parent.vout[0]}};
    const CTransaction ofMasternodes = Pay(contested), ofStakers = Pay({contested[0], young[0]});
    for (size_t i = 0; i < kNodes; ++i) {
        Ask(i, parent, false);
        Ask(i, i < kHonest ? ofMasternodes : ofStakers, false);
    }
    CDataStream payload(STREAM_NETWORK, PROTOCOL_VERSION);
    payload << parent;
    thief->Take({MSG_TX, parent.GetHash()}, payload);
    for (int nBlock = 0; nBlock < 6; ++nBlock) {
        SpreadBlock(MakeBlock(*thief)->GetHash());
        Run(5);
        for (size_t i = 0; i < kNodes; ++i) {
            nodes[i]->voting.FollowChain();
            PassOn(i);
        }
        Run(15);
    }
    const CTransaction late = Pay(young);
    for (size_t i = 0; i < kHonest; ++i)
        Ask(i, late);
    LiveOn(180);
    Run(10);
    EXPECT_TRUE(final.empty());
    ExpectFinalInChain();
}

TEST_F(InstantLockNetwork, WaitsForTheLastVote)
{
    const CTransaction tx = SplitVoters(TakeHisCoin()).first;
    LiveOn(600);
    EXPECT_TRUE(final.empty());
    VoteFor(0, tx);
    LiveOn(120);
    Run(10);
    for (const auto& node : nodes)
        EXPECT_TRUE(IsInChain(*node, tx.GetHash()));
    EXPECT_TRUE(final.empty()) << "too late for that";
}

TEST_F(InstantLockNetwork, NeverTakesAFinalPaymentBack)
{
    const int nFirstHeight = nodes[0]->chain.GetChainHeight();
    for (int nTrial = 0; nTrial < 40; ++nTrial)
        Contest(Random(0, 900'000));
    LiveOn(85 * 60);
    Run(10);
    EXPECT_GT(final.size(), 5U);
    ExpectFinalInChain();
    EXPECT_EQ(nodes[0]->chain.GetChainHeight() - nFirstHeight, nHonestBlocks) << "nobody takes blocks off";
    for (const auto& node : nodes)
        EXPECT_EQ(node->chain.mempool.Count(), 0U) << "a payment still waits";
}

TEST_F(InstantLockNetwork, WithstandsWhoAlsoStakes)
{
    for (int nTrial = 0; nTrial < 40; ++nTrial) {
        const int64_t nStart = Random(0, 900'000);
        const std::vector<CTransaction> rivals = Contest(nStart);
        if (nTrial % 8 == 0)
            At(nStart + Random(0, 40'000), [this, rivals] { PublishRival(rivals[0], rivals[1]); });
        if (nTrial % 8 == 4)
            At(nStart + Random(0, 80'000), [this, rivals] { PublishTwins(rivals[0]); });
        if (nTrial % 8 == 6)
            At(nStart + Random(0, 80'000), [this, rivals] { PublishTwinBranches(rivals[0]); });
    }
    for (const int64_t nDelay : {200'000, 500'000})
        At(nDelay, [this] { Leave(static_cast<size_t>(Random(0, kMasternodes - 1))); });
    LiveOn(85 * 60);
    Run(10);
    EXPECT_GT(final.size(), 5U);
    ExpectFinalInChain();
}

// He pays when the newest block is older than any lock takes off, so that who stakes would keep it.
TEST_F(InstantLockNetwork, KeepsAPaymentFinalThatABlockBesideContradicts)
{
    for (const int64_t nSeconds : {35, 90}) {
        stakers.insert(stakers.begin(), {10, 11, 12}); // with that block, at first
        const Coins coin = TakeCoins(1);
        const CTransaction rival = Pay(coin, 2'000'000), tx = Pay(coin);
        PublishTwins(rival);
        Run(nSeconds);
        PayShop(tx);
    }
}

// As before, but two blocks deep.
TEST_F(InstantLockNetwork, KeepsAPaymentFinalThatABranchBesideContradicts)
{
    for (const bool fApart : {false, true}) {
        fStakersApart = fApart;
        stakers = {10, 11, 12};
        const Coins coin = TakeCoins(1);
        const CTransaction rival = Pay(coin, 2'000'000), tx = Pay(coin);
        PublishTwinBranches(rival);
        Run(35);
        PayShop(tx);
    }
}

// Those who had followed it have its payments, which nobody else has heard of.
TEST_F(InstantLockNetwork, LocksNoCoinThatABlockHadSpentWhichLost)
{
    const Coins coin = TakeCoins(1);
    const CTransaction rival = Pay(coin, 2'000'000), late = Pay(coin);
    PublishTwins(rival);
    Run(20);
    SpreadBlock(MakeBlock(*nodes[kNodes - 1])->GetHash());
    Run(15);
    for (size_t i = 0; i < kHonest; ++i)
        Ask(i, late);
    Run(10);
    stakers = {10, 11, 12};
    LiveOn(20 * 60);
    Run(10);
    EXPECT_TRUE(final.empty());
    ExpectFinalInChain();
}

// Those who stake know a coin of the payment some seconds before all others, so that its lock takes longer for them.
// Then no block comes for five minutes.
TEST_F(InstantLockNetwork, CallsNothingFinalThatOthersHoldForMinutesOnly)
{
    fStakersApart = true;
    nProofDelay = 3'000;
    stakers = {10, 11, 12};
    const auto [ofStakers, coin] = SpendBehindARival();
    At(5'900, [this, payment = coin] { SplitVoters(payment); });
    At(25'000, [this] { VoteFor(0, payments[payments.size() - 2]); });
    Run(30);
    for (int n = 0; n < 60; ++n) {
        Run(5);
        for (const auto& node : nodes)
            node->voting.FollowChain();
    }
    SpreadBlock(MakeBlockOfThief(ofStakers));
    LiveOn(20 * 60);
    Run(10);
    ExpectFinalInChain();
}

// Those who stake know the coin seven seconds before the shop does, and the last vote counts when one of his
// masternodes has left, which nodes see at different moments. So the payment is final for the shop, and late for those
// who stake.
TEST_F(InstantLockNetwork, KeepsAPaymentFinalThatIsLateForStakers)
{
    fStakersApart = true;
    stakers = {10, 11, 12};
    nProofDelay = 4'000; // all hear within ten seconds
    const Coins other = TakeCoins(1);
    const COneVoter his = TakeCoinOfOneVoter();
    const CTransaction ofOthers = Pay(other), ofStakers = Pay({other[0], his.coin[0]}, 2'000'000);
    for (size_t i = 0; i < kNodes; ++i)
        Ask(i, i >= kHonest && i < kNodes - 1 ? ofStakers : ofOthers, false);
    CTransaction tx, rival;
    At(6'900, [&] { std::tie(tx, rival) = SplitVoters(his.coin); });
    At(8'000, [&] { SpreadBlock(MakeBlockOfThief(rival)); });
    At(11'000, [&] { MakeHonestBlock(); });
    At(12'000, [&] {
        const CConsensusVote vote = MakeVote(his.iNext, tx, his.coin[0].first);
        Tell(0, MSG_TXLOCK_VOTE, vote.GetHash(), vote);
    });
    uint256 hashBranch;
    At(14'900, [&] { hashBranch = Tip(); });
    At(16'500, [&] { Leave(his.iIn); });
    At(23'400, [&] { SpreadBlock(MakeBlockOn(hashBranch)); });
    for (int n = 0; n < 25; ++n) {
        Run(1);
        for (size_t i = 0; i < kNodes; ++i)
            PassOn(i);
    }
    LiveOn(80 * 60);
    Run(10);
    ExpectFinalInChain();
}

// A payment of his waits for one vote. His block has a rival that spends another coin of his, too, which nobody has
// heard of. When that block has had two above it for thirty seconds, he votes: some nodes take it off, and some keep
// it. The former do not know that the other coin was spent, and lock it for the shop.
class ThiefWithASecretCoin : public InstantLockNetwork
{
protected:
    void Publish()
    {
        const Coins coin = TakeHisCoin(), other = TakeHisCoin();
        tx = SplitVoters(coin).first;
        both = Pay({coin[0], other[0]});
        toShop = Pay(other);
        nBegun = nMillis;
        At(1'500, [this] { SpreadBlock(MakeBlockOfThief(both)); });
    }
    // When the second honest block has been made. Those who stake get that first.
    void VoteAtTheBorder()
    {
        for (const size_t i : stakers)
            At(50, [this, i, hash = hashHonest] { GiveBlock(*nodes[i], hash); });
        At(30'060, [this] { TellAll(tx, false); });
        At(31'000, [this] { TellAll(toShop, true); });
    }
    void TellAll(const CTransaction& payment, bool fAsk)
    {
        for (size_t i = 0; fAsk && i < kNodes; ++i)
            Ask(i, payment);
        for (size_t i = 0; i < kNodes; ++i)
            VoteFor(i, payment);
    }
    void ProveReturned(int64_t nSeconds) // as nodes do
    {
        for (int64_t n = 0; n < nSeconds * 5; ++n)
            At(n * 200, [this] {
                for (size_t i = 0; i < kNodes; ++i) {
                    nodes[i]->voting.ProveReturned();
                    PassOn(i);
                }
            });
    }

    CTransaction tx, both, toShop;
    int64_t nBegun = 0;
};

TEST_F(ThiefWithASecretCoin, GetsItBackFromNoShop)
{
    stakers = {10, 11, 12};
    Publish();
    At(8'000, [this] { MakeHonestBlock(); });
    At(14'000 + Random(0, 999), [this] {
        MakeHonestBlock();
        VoteAtTheBorder();
    });
    ProveReturned(50);
    Run(50);
    LiveOn(30 * 60);
    Run(10);
    ExpectFinalInChain();
}

// As before, but he votes when those who stake have waited for thirty seconds, and all others for a second less.
TEST_F(ThiefWithASecretCoin, GetsItBackFromNoShopAfterAVoteThatIsLateForSome)
{
    fBlocksByChance = true;
    stakers = {10, 11, 12};
    int nTries = 0;
    for (bool fLucky = false; !fLucky && nTries < 60; ++nTries) {
        Publish();
        At(29'950, [this] {
            for (size_t i = 0; i < kNodes; ++i)
                if (std::ranges::count(stakers, i) == 0)
                    VoteFor(i, tx);
        });
        OnBlock = [&, nLeft = 2]() mutable {
            if (--nLeft == 0 && nMillis - nBegun < 52'000) {
                fLucky = true;
                At(85'000 - (nMillis - nBegun), [this] { TellAll(toShop, true); });
            }
        };
        ProveReturned(95);
        LiveOn(95);
    }
    OnBlock = {};
    RecordProperty("tries", nTries);
    LiveOn(30 * 60);
    Run(10);
    ExpectFinalInChain();
}

// A merchant hands out goods when a block has the payment. It is one of the payer's own, who has a vote in reserve.
TEST_F(InstantLockNetwork, KeepsAPaymentOfABlockWhenAnOldRequestGetsItsLastVote)
{
    const auto [tx, rival] = SplitVoters(TakeHisCoin());
    LiveOn(30 * 60);
    SpreadBlock(MakeBlockOfThief(rival));
    Run(5);
    for (const auto& node : nodes)
        EXPECT_TRUE(IsInChain(*node, rival.GetHash()));
    VoteFor(0, tx);
    LiveOn(10 * 60);
    Run(10);
    for (const auto& node : nodes)
        EXPECT_TRUE(IsInChain(*node, rival.GetHash())) << "taken back";
}
