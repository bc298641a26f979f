/*
 * Tests who is paid next, which votes for payees count and what the required payments read like.
 * The fixture joins a test chain, a masternode list, sporks and a fixed budget to one
 * CMasternodePayments, under a mocked clock. Most tests announce masternodes and move the clock
 * until these are enabled, then ask for the next payee or bring in votes, either through TakeVote
 * and ProcessBlock or straight into payments.votes.
 */
#include "masternode/budget_questions.h"
#include "masternode/masternode_scores.h"
#include "masternode/masternodes_for_tests.h"
#include "masternode/message_signer.h"
#include "masternode/payments.h"
#include "masternode/spork_key_for_tests.h"
#include "script/address.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>
#include <limits>
#include <set>

namespace {

constexpr int64_t kNow = 1'800'000'000;

// A fixed budget: its two payments are wanted at 288 and merely allowed at 289, and the tests that
// use these heights rely on that.
struct CTestBudgets : CMasternodeBudgets
{
    std::optional<CBlockBudget> ListBlockPayments(int nHeight, const CBlockIndex&) const override
    {
        const std::vector<CBudgetPayment> payments{{uint256(1), {}}, {uint256(2), {}}};
        switch (nHeight) {
        case 288:
            return CBlockBudget{payments, CBlockBudget::WANTED};
        case 289:
            return CBlockBudget{payments, CBlockBudget::ALLOWED};
        default:
            return CBlockBudget();
        }
    }
};

class MasternodePayments : public testing::Test
{
protected:
    // The members are built before this body runs, so their constructors cannot count on testnet,
    // the mocked time or the 300 blocks.
    MasternodePayments()
    {
        SelectNetworkParams(NET_TESTNET);
        SetMockTime(kNow);
        chain.AddBlocks(300);
    }
    ~MasternodePayments() { SetMockTime(0); }

    void Announce(uint32_t nNumber, int nCollateralHeight)
    {
        const CTestMasternode mn(nNumber);
        chain.outputs[mn.vin.prevout] = {mn.Collateral(), nCollateralHeight};
        list.UpdateMasternodeList(mn.Announcement(chain));
    }
    // All masternodes up to this number, after so much time.
    void PingLater(uint32_t nLast, int64_t nSeconds)
    {
        SetMockTime(GetTime() + nSeconds);
        for (uint32_t nNumber = 1; nNumber <= nLast; ++nNumber)
            EXPECT_TRUE(list.TakePing(CTestMasternode(nNumber).Ping(chain)).fAccepted);
    }
    // So many that are enabled, and have waited for a round.
    void AnnounceMany(uint32_t nMasternodes)
    {
        for (uint32_t nNumber = 1; nNumber <= nMasternodes; ++nNumber)
            Announce(nNumber, 100);
        // 25 masternodes get 25 * 156 = 3,900 seconds, enough for a round of that many. The floor
        // of 600 matters for three or fewer, as 4 * 156 is 624 already.
        PingLater(nMasternodes, std::max(600U, nMasternodes * 156));
    }
    // By its rank among those who vote for the height.
    CTestMasternode Voter(int nHeight, size_t nRank) const
    {
        // Ranks count from 1, and at() throws when there are fewer entries. They are taken 100
        // blocks below the height, and the low bits of the collateral's hash give back the number
        // that the masternode was made with.
        return CTestMasternode(static_cast<uint32_t>(
            list.GetMasternodeRanks(nHeight - 100, 0).at(nRank - 1).second.vin.prevout.hash.Low64()));
    }

    CTestMasternodeChain chain{0};
    CPeerNetwork network;
    CSporkManager sporks{network};
    CMasternodeMan list{chain, sporks, network};
    CTestBudgets budgets;
    CMasternodePayments payments{chain, list, budgets, sporks, network};
};

} // namespace

TEST_F(MasternodePayments, LetNewMasternodesWaitForARound)
{
    EXPECT_EQ(payments.GetNextMasternodeInQueueForPayment(300).nWaiting, 0U);
    for (uint32_t nNumber = 1; nNumber <= 19; ++nNumber)
        Announce(nNumber, 100);
    Announce(20, 290); // its coins are younger than a round has blocks
    // The wait that is needed grows by 156 seconds with each enabled masternode: 3,120 seconds are
    // just enough for 20. Number 20 is left out for its young coins.
    PingLater(20, 20 * 156);
    EXPECT_EQ(payments.GetNextMasternodeInQueueForPayment(300).nWaiting, 19U);

    for (uint32_t nNumber = 21; nNumber <= 30; ++nNumber)
        Announce(nNumber, 100);
    // Ten newcomers raise the wait to 30 * 156 = 4,680 seconds, while the first twenty have 3,120
    // + 600 = 3,720. As nobody has waited long enough, the limit is dropped, and all count but the
    // one with young coins.
    PingLater(30, 600);
    ASSERT_EQ(list.CountEnabledMasternodes(), 30U);
    EXPECT_EQ(payments.GetNextMasternodeInQueueForPayment(300).nWaiting, 29U) << "nobody has waited for 30 payments";
    // Adds 960 seconds. The first twenty reach 4,680 and the newcomers only 1,560, so the limit
    // holds again.
    PingLater(30, 30 * 156 - 20 * 156 - 600);
    EXPECT_EQ(payments.GetNextMasternodeInQueueForPayment(300).nWaiting, 19U);
}

TEST_F(MasternodePayments, ChooseByTheBlockAmongThoseThatHaveWaitedLongest)
{
    for (uint32_t nNumber = 1; nNumber <= 30; ++nNumber)
        Announce(nNumber, 100);
    PingLater(30, 30 * 156);

    std::vector<CMasternode> entries = list.ListMasternodes();
    std::ranges::sort(entries, std::greater(),
                      [&](const auto& mn) { return payments.GetSchedule().GetSecondsSincePayment(mn); });
    std::set<COutPoint> chosen;
    for (int nHeight = 200; nHeight < 300; ++nHeight) {
        const std::optional<CMasternode> next = payments.GetNextMasternodeInQueueForPayment(nHeight).next;
        ASSERT_TRUE(next);
        const std::vector<COutPoint> tenth{entries[0].vin.prevout, entries[1].vin.prevout, entries[2].vin.prevout};
        // Works out the winner independently: the hash 101 blocks below the height scores the
        // three that have waited longest, a tenth of 30, and the highest score wins. Height 200 is
        // decided by the hash at 99.
        const std::vector<uint256> scores = CalculateScores(chain.HashAt(nHeight - 101), tenth);
        EXPECT_EQ(next->vin.prevout, tenth[static_cast<size_t>(std::ranges::max_element(scores) - scores.begin())]);
        chosen.insert(next->vin.prevout);
    }
    EXPECT_EQ(chosen.size(), 3U);
    EXPECT_FALSE(payments.GetNextMasternodeInQueueForPayment(101).next) << "no block decides";
}

TEST_F(MasternodePayments, NameWhatABlockMayPayForTheCommunity)
{
    // The budget wants its payments from the start, but they are named only after the spork is
    // signed, and signing needs the key to be set first.
    EXPECT_EQ(payments.GetRequiredPaymentsString(288), "Unknown");
    ASSERT_TRUE(sporks.SetPrivKey(SecretText(TestSporkKey())));
    ASSERT_TRUE(sporks.SignAndRelaySpork(SPORK_13_ENABLE_SUPERBLOCKS, 0));
    EXPECT_EQ(payments.GetRequiredPaymentsString(288), uint256(1).ToText() + "," + uint256(2).ToText());
    EXPECT_EQ(payments.GetRequiredPaymentsString(289), "Unknown");
}

TEST_F(MasternodePayments, CountOnlyVotesOfTheTenBest)
{
    AnnounceMany(25);
    // Announced after the others were pinged, so it has no later ping and is not enabled. The case
    // with rank 26 relies on its being listed last.
    Announce(26, 100);
    const int nTip = chain.GetTip()->nHeight;
    const CTestMasternode payee(1);

    struct Case
    {
        const char* name;
        int nHeight; // above the tip
        size_t nRank;
        PaymentVoteResult result;
        std::function<void(CMasternodePaymentWinner&)> Change;
    };
    constexpr auto kAccepted = PaymentVoteResult::Accepted, kRefused = PaymentVoteResult::Refused;
    const auto Nothing = [](CMasternodePaymentWinner&) {};
    // The cases share one CMasternodePayments, so their order matters. The second is refused
    // because the first was taken, and the last passes only if the altered votes before it at
    // height 11 have left nothing behind. Heights from 32 below the tip to 20 above it are
    // accepted.
    const std::vector<Case> cases{
        {"a good one", 10, 1, kAccepted, Nothing},
        {"the same again", 10, 1, kRefused, Nothing},
        {"of the tenth", 10, 10, kAccepted, Nothing},
        {"of the eleventh", 10, 11, kRefused, Nothing},
        {"of one that is not enabled yet", 10, 26, kRefused, Nothing},
        {"for the last height", 20, 1, kAccepted, Nothing},
        {"for a later one", 21, 1, kRefused, Nothing},
        {"for the first height", -32, 1, kAccepted, Nothing},
        {"for an earlier one", -33, 1, kRefused, Nothing},
        {"for a height that nobody can subtract from", 10, 1, kRefused,
         [](auto& vote) { vote.nBlockHeight = std::numeric_limits<int32_t>::min(); }},
        {"with a script", 11, 1, kRefused, [](auto& vote) { vote.vin.scriptSig = CScript() << OP_1; }},
        {"with a sequence", 11, 1, kRefused, [](auto& vote) { vote.vin.nSequence = 0; }},
        {"for a long script", 11, 1, kRefused, [](auto& vote) { vote.payee << std::vector<unsigned char>(9999); }},
        {"of a stranger", 11, 1, PaymentVoteResult::UnknownVoter, [](auto& vote) { vote.vin.prevout.n = 9; }},
        {"for somebody else than was signed", 11, 1, PaymentVoteResult::UnknownVoter,
         [](auto& vote) { vote.payee = CTestMasternode(2).Collateral().scriptPubKey; }},
        {"after all the forged ones", 11, 1, kAccepted, Nothing},
    };
    for (const auto& [name, nHeight, nRank, result, Change] : cases) {
        CMasternodePaymentWinner vote = Voter(nTip + nHeight, nRank).VoteFor(payee, nTip + nHeight);
        Change(vote);
        EXPECT_EQ(payments.TakeVote(vote), result) << name;
    }

    // Who votes for all fills nobody's memory.
    const CTestMasternode voter = Voter(nTip + 12, 1);
    // One voter may name several payees for the same height, but no more than ten.
    for (uint32_t nPayee = 1; nPayee <= 11; ++nPayee)
        EXPECT_EQ(payments.TakeVote(voter.VoteFor(CTestMasternode(nPayee), nTip + 12)),
                  nPayee <= 10 ? kAccepted : kRefused);
}

TEST_F(MasternodePayments, VoteOnceForEachHeightUnlessTheCommunityHasItsTurn)
{
    AnnounceMany(25);
    ASSERT_TRUE(sporks.SetPrivKey(SecretText(TestSporkKey())));
    ASSERT_TRUE(sporks.SignAndRelaySpork(SPORK_13_ENABLE_SUPERBLOCKS, 0));
    const auto ProcessBlock = [&](int nHeight, size_t nRank) {
        const CTestMasternode mn = Voter(nHeight, nRank);
        return payments.ProcessBlock(nHeight, {mn.vin.prevout, mn.keyMasternode});
    };
    EXPECT_FALSE(ProcessBlock(288, 1)) << "the budget's";
    EXPECT_EQ(payments.votes.ToString(), "Votes: 0, Blocks: 0");
    EXPECT_TRUE(ProcessBlock(289, 1)) << "the budget has too few votes to be sure of it";
    EXPECT_FALSE(ProcessBlock(310, 11)) << "others are better";
    const std::optional<CMasternode> next = payments.GetNextMasternodeInQueueForPayment(310).next;
    // Rank 10 may vote where rank 11 could not. The next call fails although rank 1 is better,
    // since this node has voted for 310 by then: the height counts, not the masternode.
    EXPECT_TRUE(ProcessBlock(310, 10));
    EXPECT_FALSE(ProcessBlock(310, 1));
    ASSERT_NE(payments.votes.GetTally(310).GetPayee(), nullptr);
    EXPECT_EQ(payments.votes.GetTally(310).GetPayee()->payeeScript, next->GetPayee());

    const CTestMasternode mn = Voter(311, 1);
    EXPECT_FALSE(payments.ProcessBlock(311, {mn.vin.prevout, CTestMasternode(99).keyMasternode}))
        << "peers would punish us";
}

TEST_F(MasternodePayments, LetWaitWhoWasPaidOrSoonWillBe)
{
    AnnounceMany(25);
    const int nTip = chain.GetTip()->nHeight;
    const auto VoteFor = [&](uint32_t nPayee, int nHeight, uint32_t nVotes) {
        for (uint32_t n = 1; n <= nVotes; ++n)
            EXPECT_TRUE(payments.votes.Add(CTestMasternode(n).VoteFor(CTestMasternode(nPayee), nTip + nHeight)));
    };
    const auto SecondsSince = [&](uint32_t nNumber) {
        const CMasternode mn = *list.FindByVin(CTestMasternode(nNumber).vin.prevout);
        const int64_t nTime = payments.GetSchedule().GetLastPaymentTime(mn);
        // The schedule gives 0 when it finds no payment. Ages are taken from the tip's time, as
        // AnnounceMany has moved the clock 3,900 seconds on without adding blocks.
        return nTime == 0 ? -1 : chain.GetTip()->nTime - nTime;
    };
    VoteFor(1, -5, 2);
    VoteFor(1, -20, 2);
    VoteFor(2, -6, 1);
    VoteFor(3, -30, 2);
    VoteFor(4, -31, 2);
    // Of the two payments the newer counts, five blocks of 60 seconds back, so at most 300
    // seconds. The result may be less than that by under 150 seconds, hence the second check.
    EXPECT_LE(SecondsSince(1), 5 * 60);
    EXPECT_GT(SecondsSince(1), 5 * 60 - 150);
    EXPECT_EQ(SecondsSince(2), -1) << "one vote is none";
    EXPECT_GT(SecondsSince(3), 30 * 60 - 150);
    EXPECT_EQ(SecondsSince(4), -1) << "longer ago than a round";

    const auto CountWaiting = [&](int nHeight) {
        return payments.GetNextMasternodeInQueueForPayment(nTip + nHeight).nWaiting;
    };
    EXPECT_EQ(CountWaiting(10), 25U);
    VoteFor(5, 8, 1);
    VoteFor(6, 9, 1);
    // The votes for 8 and 9 above the tip take one payee out of the queue for 10. Asked about 8
    // itself, the payee voted for there still counts.
    EXPECT_EQ(CountWaiting(10), 24U);
    EXPECT_EQ(CountWaiting(8), 25U) << "it may be paid there";
}

TEST_F(MasternodePayments, TellPeersAsMuchAsTheyNeed)
{
    AnnounceMany(20);
    const int nTip = chain.GetTip()->nHeight;
    // One vote for each of 61 heights, so the sizes below count heights. Going 5 back gives 5 + 1
    // + 20 = 26; larger numbers are cut to 25 and give 46; a negative one leaves the tip and the
    // 20 above it.
    for (int nHeight = -40; nHeight <= 20; ++nHeight)
        EXPECT_TRUE(payments.votes.Add(CTestMasternode(1).VoteFor(CTestMasternode(1), nTip + nHeight)));
    EXPECT_EQ(payments.ListVotesForPeer(5).size(), 26U);
    EXPECT_EQ(payments.ListVotesForPeer(1000).size(), 46U);
    EXPECT_EQ(payments.ListVotesForPeer(std::numeric_limits<int>::max()).size(), 46U);
    EXPECT_EQ(payments.ListVotesForPeer(std::numeric_limits<int>::min()).size(), 21U);
}

TEST_F(MasternodePayments, NameWhomMasternodesHaveVotedFor)
{
    const auto AddressOf = [](const CTestMasternode& mn) {
        return CEncodedAddress(mn.keyCollateral.DerivePubKey().GetID()).ToBase58();
    };
    const CTestMasternode one(1), two(2);
    EXPECT_EQ(payments.GetRequiredPaymentsString(300), "Unknown");
    EXPECT_TRUE(payments.votes.Add(one.VoteFor(one, 300)));
    EXPECT_EQ(payments.GetRequiredPaymentsString(300), AddressOf(one) + ":1");
    EXPECT_TRUE(payments.votes.Add(one.VoteFor(two, 300)));
    EXPECT_TRUE(payments.votes.Add(two.VoteFor(two, 300)));
    EXPECT_EQ(payments.GetRequiredPaymentsString(300), AddressOf(one) + ":1, " + AddressOf(two) + ":2");
}
