#include "masternode/lock_network_for_tests.h"
#include "masternode/spork_key_for_tests.h"

#include <numeric>

// Not all nodes agree whether one of his masternodes may vote. It has the last vote, and he publishes a block with a
// rival.

class VoterOfSomeNodes : public InstantLockNetwork
{
protected:
    VoterOfSomeNodes() { stakers = {10, 11, 12}; }

    // He signs two announcements in the same second. Whoever has one of them never asks for the other one.
    void TellOtherKey(const std::vector<size_t>& listeners)
    {
        const CKey key = masternodes[his.iIn].keyMasternode;
        masternodes[his.iIn].keyMasternode.AssignSecret(uint256(1'000'003), false);
        for (const size_t i : listeners)
            BeginAnew(i);
        masternodes[his.iIn].keyMasternode = key;
    }
    void SpendCollateral(size_t iNode)
    {
        nodes[iNode]->view.collaterals.erase(masternodes[his.iIn].vin.prevout);
        nodes[iNode]->list.CheckAll();
        nodes[iNode]->voting.FollowMasternodes();
    }
    void Vote(const std::vector<size_t>& listeners)
    {
        const CConsensusVote vote = MakeVote(his.iIn, tx, his.coin[0].first);
        for (const size_t i : listeners)
            Tell(i, MSG_TXLOCK_VOTE, vote.GetHash(), vote);
    }
    void PublishRivalAndLiveOn()
    {
        At(8'000, [this] { SpreadBlock(MakeBlockOfThief(rival)); });
        FollowMasternodesFor(180);
        LiveOn(40 * 60);
        Run(10);
        ExpectFinalInChain();
        // Six blocks later, one side has given in, whatever half of them comes where.
        EXPECT_LE(nLongestApart, 7 * 60'000);
    }

    static constexpr size_t kShop = kNodes - 1;
    const COneVoter his = TakeCoinOfOneVoter();
    CTransaction tx, rival;
};

TEST_F(VoterOfSomeNodes, DeceivesNoShopThatAloneHasItsKey)
{
    std::vector<size_t> others(kShop);
    std::iota(others.begin(), others.end(), 0U);
    TellOtherKey(others);
    std::tie(tx, rival) = SplitVoters(his.coin);
    At(6'000, [this] { Vote({kShop}); });
    PublishRivalAndLiveOn();
    EXPECT_TRUE(final.empty());
}

TEST_F(VoterOfSomeNodes, PartsNobodyForLongWithAKeyForEachHalf)
{
    std::vector<size_t> all(kNodes);
    std::iota(all.begin(), all.end(), 0U);
    TellOtherKey({0, 2, 4, 6, 8, 10, 12});
    std::tie(tx, rival) = SplitVoters(his.coin);
    At(6'000, [&] { Vote(all); });
    PublishRivalAndLiveOn();
}

// The shop hears of it two seconds after the others.
TEST_F(VoterOfSomeNodes, DeceivesNoShopWhenItLeaves)
{
    std::tie(tx, rival) = SplitVoters(his.coin);
    for (size_t i = 0; i < kNodes; ++i)
        At(i == kShop ? 7'000 : 5'000 + Random(0, 800), [this, i] { SpendCollateral(i); });
    At(6'000, [this] { Vote({kShop}); });
    PublishRivalAndLiveOn();
    EXPECT_TRUE(final.empty());
}

// With one vote more, the payment is final for the shop, and the others do not need his.
TEST_F(VoterOfSomeNodes, TakesNoFinalPaymentBackWhenItLeaves)
{
    std::tie(tx, rival) = SplitVoters(his.coin, 7);
    At(1'000, [this] { Vote({kShop}); });
    for (size_t i = 0; i < kNodes; ++i)
        At(5'000 + Random(0, 2'000), [this, i] { SpendCollateral(i); });
    PublishRivalAndLiveOn();
    EXPECT_EQ(final.size(), 1U);
}

// Only masternodes that were announced more than two hours ago may vote.
class YoungMasternodes : public InstantLockNetwork
{
protected:
    static constexpr int64_t kVotesAfter = 8'000;

    YoungMasternodes()
    {
        stakers = {10, 11, 12};
        for (const auto& node : nodes) {
            EXPECT_TRUE(node->sporks.SetPrivKey(SecretText(TestSporkKey())));
            EXPECT_TRUE(node->sporks.SignAndRelaySpork(SPORK_8_MASTERNODE_PAYMENT_ENFORCEMENT, 1));
        }
        for (int n = 0; n < 3; ++n) {
            if (n < 2)
                Run(2'900);
            else
                LiveOn(40 * 60); // the chain gets used to the pace again
            for (const auto& node : nodes)
                for (const CTestMasternode& mn : masternodes)
                    EXPECT_TRUE(node->list.TakePing(mn.Ping(node->view)).fAccepted);
        }
        for (const auto& node : nodes) {
            node->voting.FollowMasternodes();
            node->TakeAnnounced();
        }
    }
    void AnnounceAnew(CTestLockNode& node, size_t iMasternode, int64_t nTime)
    {
        CMasternodeBroadcast mnb = masternodes[iMasternode].Announcement(node.view);
        EXPECT_TRUE(mnb.Sign(masternodes[iMasternode].keyCollateral, nTime));
        EXPECT_TRUE(node.list.TakeAnnouncement(mnb).fAccepted);
    }
    // By rank, whether they may vote or not.
    std::vector<size_t> ListRanked(const COutPoint& coin) const
    {
        std::vector<size_t> ranked;
        for (const auto& [nRank, entry] : nodes[0]->list.GetMasternodeRanks(HeightOf(coin) + 3, 0))
            for (size_t n = 0; n < kMasternodes; ++n)
                if (masternodes[n].vin.prevout == entry.vin.prevout)
                    ranked.push_back(n);
        return ranked;
    }
    void LiveOnWithRival(int64_t nDelay)
    {
        At(nDelay, [this] { SpreadBlock(MakeBlockOfThief(rival)); });
        FollowMasternodesFor(180);
        LiveOn(40 * 60);
        Run(10);
        ExpectFinalInChain();
    }

    CTransaction tx, rival;
};

// The thief announces one of his anew, so that the other one takes its place. Its vote was there before: it counts when
// a node looks again, and nodes do not do so at the same moment. Those who stake look shortly before the shop does,
// nine seconds after he has begun.
TEST_F(YoungMasternodes, DeceiveNoShopWhenTheyAreAnnouncedAnew)
{
    const COneVoter his = TakeCoinOfOneVoter();
    Run((RhythmOf(kNodes - 1) + 60'000 - 9'400) % 60'000 / 1'000);
    std::tie(tx, rival) = SplitVoters(his.coin);
    At(1'500, [&] {
        const CConsensusVote vote = MakeVote(his.iNext, tx, his.coin[0].first);
        Tell(0, MSG_TXLOCK_VOTE, vote.GetHash(), vote);
    });
    for (const auto& node : nodes)
        At(Random(6'000, 8'000), [&] { AnnounceAnew(*node, his.iIn, GetTime() - 700); }); // the ping is younger
    LiveOnWithRival(10'000);
    EXPECT_TRUE(final.empty());
}

// Somebody has started two of his anew, and everybody knows the second in which they get their votes back. A moment
// before, the thief pays with a coin of the same block. So the shop and those whose places they take look who may vote,
// and do not look again for some seconds. He needs no masternode.
TEST_F(YoungMasternodes, DeceiveNoShopWhenTheyMayVoteAgain)
{
    constexpr size_t kFirst = 9, kSecond = 11;
    Coins coin, before;
    std::vector<size_t> ranked;
    do {
        coin = TakeCoins(1);
        ranked = ListRanked(coin[0].first);
    } while (
        std::ranges::any_of(ranked.begin() + 10, ranked.end(), [](size_t n) { return n == kFirst || n == kSecond; }));
    do
        before = TakeCoins(1);
    while (HeightOf(before[0].first) != HeightOf(coin[0].first));
    const int64_t nComes = 606;
    for (const auto& node : nodes)
        for (const size_t n : {kFirst, kSecond})
            AnnounceAnew(*node, n, GetTime() + nComes - kVotesAfter);
    FollowMasternodesFor(nComes + 10);
    Run(nComes - 1);

    At(800, [&] {
        const CTransaction first = Pay(before);
        for (const size_t i : {ranked[10], ranked[11], kNodes - 1})
            Ask(i, first);
    });
    At(1'010, [&] {
        tx = Pay(coin);
        rival = Pay(coin, 2'000'000);
        const size_t iOther = *std::ranges::find_if(ranked, [](size_t n) { return n < kFirst; });
        for (size_t i = 0; i < kNodes - 1; ++i)
            Ask(i, i == kFirst || i == iOther ? rival : tx);
    });
    Run(3);
    LiveOnWithRival(5'000);
}

// One of his masternodes becomes enabled when the shop's node is about to ask who may vote. All others have asked a
// moment ago, and drop its vote. The shop alone has the lock.
TEST_F(InstantLockNetwork, DeceivesNoShopWhenAVoterHasJustCome)
{
    stakers = {10, 11, 12};
    const COneVoter his = TakeCoinOfOneVoter();
    for (const auto& node : nodes) {
        EXPECT_TRUE(node->list.TakeAnnouncement(masternodes[his.iIn].Announcement(node->view)).fAccepted);
        node->voting.FollowMasternodes();
        node->TakeAnnounced();
    }
    LiveOn(11 * 60);

    const auto Ping = [&](CTestLockNode& node) {
        EXPECT_TRUE(node.list.TakePing(masternodes[his.iIn].Ping(node.view)).fAccepted);
    };
    const auto [tx, rival] = SplitVoters(his.coin);
    At(6'000, [&, rival = rival] {
        const CConsensusVote vote = MakeVote(his.iNext, rival, his.coin[0].first);
        for (size_t i = 0; i < kNodes - 1; ++i)
            Tell(i, MSG_TXLOCK_VOTE, vote.GetHash(), vote);
    });
    At(6'010, [&, tx = tx] {
        Ping(*nodes[kNodes - 1]);
        const CConsensusVote vote = MakeVote(his.iIn, tx, his.coin[0].first);
        Tell(kNodes - 1, MSG_TXLOCK_VOTE, vote.GetHash(), vote);
    });
    for (size_t i = 0; i < kNodes - 1; ++i)
        At(6'010 + Random(20, 1'000), [&, i] { Ping(*nodes[i]); });
    At(9'000, [&, rival = rival] { SpreadBlock(MakeBlockOfThief(rival)); });
    FollowMasternodesFor(180);
    LiveOn(40 * 60);
    Run(10);
    EXPECT_TRUE(final.empty());
    ExpectFinalInChain();
    EXPECT_LE(nLongestApart, kLongestApart);
}

// He gives the shop a vote before anybody knows the payment, and announces another key then. The others could not check
// the old vote any more.
TEST_F(InstantLockNetwork, CallsNothingFinalWithAVoteOfAFormerKey)
{
    stakers = {10, 11, 12};
    LiveOn(15 * 60);
    const Coins coin = TakeHisCoin();
    const CTransaction tx = Pay(coin), rival = Pay(coin, 2'000'000);
    VoteFor(kNodes - 1, tx);
    Run(60);
    for (const auto& node : nodes)
        for (size_t n = kHonest; n < kMasternodes; ++n) {
            CTestMasternode mn = masternodes[n];
            mn.keyMasternode.AssignSecret(uint256(1'000'003), false);
            EXPECT_TRUE(node->list.TakePing(masternodes[n].Ping(node->view)).fAccepted);
            CMasternodeBroadcast mnb = mn.Announcement(node->view);
            EXPECT_TRUE(mnb.Sign(mn.keyCollateral, GetTime() - 700)); // the ping is younger
            EXPECT_TRUE(node->list.TakeAnnouncement(mnb).fAccepted);
        }
    Run(60);
    std::vector<size_t> voters = HonestVotersOf(coin[0].first);
    voters.resize(6);
    for (size_t i = 0; i < kNodes; ++i)
        Ask(i, i == kNodes - 1 || std::ranges::count(voters, i) > 0 ? tx : rival);
    Run(5);
    EXPECT_TRUE(final.empty());
}
