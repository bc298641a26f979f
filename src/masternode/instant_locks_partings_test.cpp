#include "masternode/lock_network_for_tests.h"

// He parts the network with a last vote at a chosen moment, or takes honest blocks off.

// Those who stake have a payment of two coins, and all others one that contradicts it: they hear of the second coin a
// moment later, and can vote for some seconds more. So the same lock takes up to five seconds longer for some.
TEST_F(InstantLockNetwork, IsNotPartedForLongWhenSomeKnowTheCoinBefore)
{
    fStakersApart = true;
    for (const auto& [nDelay, nRequestMillis] : {std::pair<int64_t, int64_t>{1'500, 3'900}, {3'000, 5'900}})
        for (const int64_t nVoteSecond : {24, 26, 28, 30}) {
            nProofDelay = nDelay;
            const auto [ofStakers, coin] = SpendBehindARival();
            At(nRequestMillis, [this, payment = coin] { SplitVoters(payment); });
            At(25'000 - 3'000, [this, payment = ofStakers] { SpreadBlock(MakeBlockOfThief(payment)); });
            At(nVoteSecond * 1'000 + 500, [this] { VoteFor(0, payments[payments.size() - 2]); });
            Run(34);
            LiveOn(10 * 60);
            Run(10);
            ExpectFinalInChain();
        }
    EXPECT_LE(nLongestApart, kLongestApart);
}

// He waits for the blocks that make his own one too deep to go, and votes when only some nodes have them.
TEST_F(InstantLockNetwork, IsNotPartedForLongByAVoteAtAChosenMoment)
{
    for (int nTrial = 0; nTrial < 8; ++nTrial) {
        const auto [tx, rival] = SplitVoters(TakeHisCoin());
        const auto Vote = [this, payment = tx] { VoteFor(static_cast<size_t>(Random(0, kNodes - 1)), payment); };
        At(Random(5'000, 25'000), [this, payment = rival] { SpreadBlock(MakeBlockOfThief(payment)); });
        if (nTrial % 4 == 3)
            At(Random(10'000, 60'000), Vote);
        else
            OnBlock = [this, Vote, nPause = nTrial % 4 == 2 ? 30'000 : 0, nLeft = Random(0, 3)]() mutable {
                if (nLeft-- == 0)
                    At(nPause + Random(0, 2'500), Vote);
            };
        LiveOn(12 * 60);
        OnBlock = {};
        Run(10);
    }
    ExpectFinalInChain();
    EXPECT_LE(nLongestApart, kLongestApart);
}

// For some, the lock has taken 29 seconds, for others 30.
TEST_F(InstantLockNetwork, IsNotPartedForLongByALateVote)
{
    for (const int64_t nVoteMillis : {28'500, 29'200, 29'900}) {
        const auto [tx, rival] = SplitVoters(TakeHisCoin());
        At(25'000, [this, payment = rival] { SpreadBlock(MakeBlockOfThief(payment)); });
        At(nVoteMillis, [this, payment = tx] { VoteFor(0, payment); });
        Run(30);
        LiveOn(20 * 60);
        Run(10);
        ExpectFinalInChain();
    }
    EXPECT_LE(nLongestApart, kLongestApart);
}

// Half of the nodes have waited for the last vote for 20 seconds, and half for 21. His block with the rival has an
// honest one above it, and another one of his, which comes before the vote or after it.
TEST_F(InstantLockNetwork, IsNotPartedForLongByTwoStakesAndAVoteBetween)
{
    fBlocksByChance = true;
    for (const int64_t nSecondStakeMillis : {17'000, 23'000}) {
        const auto [tx, rival] = SplitVoters(TakeHisCoin());
        uint256 hashBranch;
        At(1'000, [this, payment = rival] { SpreadBlock(MakeBlockOfThief(payment)); });
        At(12'000, [this] { MakeHonestBlock(); });
        At(16'000, [&] { hashBranch = Tip(); });
        At(nSecondStakeMillis, [&] { SpreadBlock(MakeBlockOn(hashBranch)); });
        At(20'950, [this, payment = tx] {
            for (const size_t i : {0, 3, 4, 10, 12})
                VoteFor(i, payment);
        });
        Run(25);
        LiveOn(40 * 60);
        Run(10);
        ExpectFinalInChain();
    }
    EXPECT_LE(nLongestApart, kLongestApart);
}

// With one stake he signs many blocks in the same place, each with a rival of another payment that waits for his vote.
// Whenever somebody has followed the one that the chain has, he votes.
TEST_F(InstantLockNetwork, LosesFewHonestBlocksToOneStake)
{
    fBlocksByChance = true;
    std::vector<std::pair<CTransaction, CTransaction>> pairs;
    for (int nTwin = 0; nTwin < 3; ++nTwin) // nodes take no more from one address
        pairs.push_back(SplitVoters(TakeHisCoin()));
    Run(40);
    const uint256 hashParent = Tip();
    const int nHeight = nodes[0]->chain.GetChainHeight();
    for (const auto& [tx, rival] : pairs) {
        SpreadBlock(MakeBlockOn(hashParent, &rival));
        Run(3);
    }
    OnBlock = [&] {
        At(2'100, [&] {
            const auto it = std::ranges::find_if(
                pairs, [this](const auto& pair) { return IsInChain(*nodes[0], pair.second.GetHash()); });
            if (it != pairs.end())
                VoteFor(0, it->first);
        });
    };
    LiveOn(20 * 60);
    Run(10);
    EXPECT_GE(nodes[0]->chain.GetChainHeight() - nHeight, nHonestBlocks - 1);
    ExpectFinalInChain();
}

// All locks are late. He signs two blocks with his stake, the first with the rival. When the first or second block
// above that one has reached some nodes only, he votes: the others take his first block off and have the second one in
// its place, so that the branch is two ahead of them and not three.
TEST_F(InstantLockNetwork, IsNotPartedForLongByTwinsBelowALateLock)
{
    NoteApart();
    for (int nTrial = 0; nTrial < 3; ++nTrial) {
        const auto [tx, rival] = SplitVoters(TakeHisCoin());
        LiveOn(60);
        const uint256 hashParent = Tip();
        SpreadBlock(MakeBlockOfThief(rival));
        Run(3);
        SpreadBlock(MakeBlockOn(hashParent, nullptr, 1));
        Run(3);
        OnBlock = [this, payment = tx, nLeft = nTrial % 2]() mutable {
            if (nLeft-- == 0)
                At(1'000, [this, payment] {
                    for (size_t i = 0; i < kNodes; ++i)
                        VoteFor(i, payment);
                });
        };
        nLongestApart = 0;
        LiveOn(30 * 60);
        OnBlock = {};
        Run(10);
        EXPECT_LE(nLongestApart, kLongestApart);
    }
    ExpectFinalInChain();
}

// He signs two blocks with one stake, one of them with a payment of many coins. Those who stake follow that. Until
// somebody builds on it, the others hear of a new payment of one of these coins every three seconds, and six of its
// voters vote for it. So when another block of his follows the honest one, the last lock has waited for few seconds. He
// votes at the moment when his first block gets too old to go.
TEST_F(InstantLockNetwork, IsNotPartedForLongByManyLocksAndTwoStakes)
{
    Coins all;
    while (all.size() < 24)
        all.push_back(TakeHisCoin()[0]);
    const CTransaction ofAll = Pay(all, 5'000'000);
    const uint256 hashParent = Tip();
    const uint256 with = MakeBlockOn(hashParent, &ofAll), without = MakeBlockOn(hashParent);
    for (size_t i = 0; i < kNodes; ++i)
        GiveBlock(*nodes[i], i >= kHonest && i < kNodes - 1 ? with : without);
    SpreadBlock(with);
    SpreadBlock(without);

    CTransaction waiting;
    bool fFollowed = false;
    for (size_t n = 0; n < all.size(); ++n)
        At(2'500 + static_cast<int64_t>(n) * 3'000, [&, n] {
            if (!fFollowed)
                waiting = SplitVoters({all[n]}).first;
        });
    OnBlock = [&] {
        if (std::exchange(fFollowed, true))
            return;
        At(2'100, [this] { SpreadBlock(MakeBlockOn(Tip())); });
        At(33'100, [&] {
            for (size_t i = 0; i < kNodes; ++i)
                VoteFor(i, waiting);
        });
    };
    LiveOn(30 * 60);
    Run(10);
    ExpectFinalInChain();
    EXPECT_LE(nLongestApart, kLongestApart);
}

// Half of the stake knows the coin some seconds before the other half, and he votes when the lock is late for all. One
// half would take off what the other half keeps.
TEST_F(InstantLockNetwork, IsNotPartedForLongByAVoteThatIsLateForAll)
{
    fStakersApart = true;
    stakers = {10, 11, 12, 13, 13, 13};
    NoteApart();
    const int64_t nEarlier = Random(4, 7);
    nProofDelay = nEarlier >= 6 ? 4'000 : nEarlier == 5 ? 3'000 : 1'500;
    const auto [ofStakers, coin] = SpendBehindARival();
    const int64_t nVoteMillis = Random(28'000, 58'000);
    CTransaction tx, rival;
    At(nEarlier * 1'000 - 100, [&, payment = coin] { std::tie(tx, rival) = SplitVoters(payment); });
    At(nVoteMillis - Random(1'500, 20'000), [&] { SpreadBlock(MakeBlockOfThief(rival)); });
    At(nVoteMillis, [&] {
        for (size_t i = 0; i < kNodes; ++i)
            VoteFor(i, tx);
    });
    Run(nVoteMillis / 1'000 + 2);
    LiveOn(20 * 60);
    Run(10);
    ExpectFinalInChain();
    EXPECT_LE(nLongestApart, kLongestApart);
}
