/*
 * Runs the masternode list against a made-up chain and a clock that the tests set, and checks whom
 * it takes, ranks, lets vote and forgets. Each test starts with an empty list and blocks 0 to 199.
 * Owned puts a collateral into the chain; Enabled also sends the announcement and, 600 seconds
 * later, a ping. Many limits are met from both sides, by moving the clock or the chain from the
 * last value that fails to the first that passes. A change to the chain does not reach the entries
 * by itself: CheckAll has to ask for it, and CheckAndRemove then drops those whose coins are
 * spent.
 */
#include "masternode/cache_file_for_tests.h"
#include "masternode/masternode_scores.h"
#include "masternode/masternodes_for_tests.h"
#include "masternode/spork_key_for_tests.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <string>
#include <vector>

namespace {

constexpr int64_t kNow = 1'800'000'000;

// A node of the test network with a chain of 200 blocks.
class MasternodeList : public testing::Test
{
protected:
    MasternodeList()
    {
        // CheckServicePort goes by the chosen network: on this one the main network's port 5003 is
        // refused and 15003 passes.
        SelectNetworkParams(NET_TESTNET);
        SetMockTime(kNow);
        // Heights 0 to 199: a collateral at height 100 has 100 blocks at the tip, its own
        // included, and block 114 is its fifteenth.
        chain.AddBlocks(200);
    }
    // The mocked clock is global. It is given back here, or tests that run later in the same
    // program would start with it.
    ~MasternodeList() { SetMockTime(0); }

    // Counts from the mocked time, so that calls add up: Pass(599), Pass(539) and Pass(1) end at
    // kNow + 1139.
    void Pass(int64_t nSeconds) { SetMockTime(GetTime() + nSeconds); }
    // A masternode whose owner has locked his coins long ago.
    CTestMasternode Owned(uint32_t nNumber)
    {
        CTestMasternode mn(nNumber);
        chain.outputs[mn.vin.prevout] = {mn.Collateral(), 100};
        return mn;
    }
    // The same, in the list and enabled.
    CTestMasternode Enabled(uint32_t nNumber)
    {
        const CTestMasternode mn = Owned(nNumber);
        EXPECT_TRUE(list.TakeAnnouncement(mn.Announcement(chain)).fAccepted);
        // A ping 599 seconds after the announcement would leave the state at PRE_ENABLED; 600 is
        // the first that enables. The clock stays moved for the caller, so a second masternode
        // made this way is announced 600 seconds after the first.
        Pass(600);
        EXPECT_TRUE(list.TakePing(mn.Ping(chain)).fAccepted);
        EXPECT_EQ(StateOf(mn), "ENABLED");
        return mn;
    }
    std::string StateOf(const CTestMasternode& mn) const
    {
        const std::optional<CMasternode> entry = list.FindByVin(mn.vin.prevout);
        return entry ? entry->GetStatusText() : "missing";
    }

    // The order counts: the list keeps references to the chain, the sporks and the network, and
    // the sporks are built with the network. Members are built from top to bottom and destroyed
    // the other way round, so what is referred to lives longer.
    CTestMasternodeChain chain{0};
    CPeerNetwork network;
    CSporkManager sporks{network};
    CMasternodeMan list{chain, sporks, network};
};

} // namespace

// The values come from tests/support/masternodes.py.
TEST_F(MasternodeList, ScoresAndRanksThemAsAllNodesDo)
{
    // The second sum wraps around: the highest hash plus 2 is 1, the same as hash 1 plus index 0.
    // That is why the first two scores have to be equal.
    const std::vector<COutPoint> collaterals{{uint256(1), 0}, {~uint256(), 2}, {uint256(7), 3}};
    const std::vector<uint256> scores = CalculateScores(uint256(99), collaterals);
    EXPECT_EQ(scores[0].ToHex(), "c327f633a107afc8d17871450d339e250291e99f2213b60eea8823cd5e8f360c");
    EXPECT_EQ(scores[1], scores[0]) << "the sum of the transaction's hash and the index has 256 bits";
    EXPECT_EQ(scores[2].ToHex(), "a3345e9615d938bf786bc83c54ad43e28332c8f93d9638540690e3a3415c93b3");

    // Added from 12 down to 1, so that an order left over from adding them could not pass for a
    // ranking.
    for (uint32_t nNumber = 12; nNumber >= 1; --nNumber)
        list.UpdateMasternodeList(Owned(nNumber).Announcement(chain));
    Pass(600);
    const auto ranksFor = [&](int nHeight) {
        std::vector<uint64_t> numbers;
        for (const auto& [nRank, entry] : list.GetMasternodeRanks(nHeight, 0))
            numbers.push_back(entry.vin.prevout.hash.Low64());
        return numbers;
    };
    for (uint32_t nNumber = 12; nNumber >= 1; --nNumber)
        EXPECT_TRUE(list.TakePing(CTestMasternode(nNumber).Ping(chain)).fAccepted);
    // Block 99 decides for height 100 and block 100 for 101, so two neighbouring heights give
    // quite different orders. The numbers are the low bits of the collaterals' hashes, by which
    // CTestMasternode tells its masternodes apart.
    EXPECT_THAT(ranksFor(100), testing::ElementsAre(4, 3, 6, 10, 9, 12, 2, 1, 8, 11, 5, 7));
    EXPECT_THAT(ranksFor(101), testing::ElementsAre(8, 5, 1, 7, 11, 4, 12, 10, 9, 6, 2, 3));
    EXPECT_EQ(list.GetMasternodeRank(CTestMasternode(6).vin.prevout, 100, 0), 3);
    EXPECT_EQ(list.GetCurrentMasternode(101, 0)->vin, CTestMasternode(8).vin);

    // CheckAll notices the spent coins, but without CheckAndRemove the entry stays in the list. It
    // loses its rank (-1), those behind it move up, as number 6 does from 3 to 2, and the full
    // ranking still shows it at the end.
    chain.outputs.erase(CTestMasternode(3).vin.prevout);
    list.CheckAll();
    EXPECT_EQ(list.GetMasternodeRank(CTestMasternode(3).vin.prevout, 100, 0), -1);
    EXPECT_EQ(list.GetMasternodeRank(CTestMasternode(6).vin.prevout, 100, 0), 2);
    EXPECT_THAT(ranksFor(100), testing::ElementsAre(4, 6, 10, 9, 12, 2, 1, 8, 11, 5, 7, 3)) << "who is out comes last";

    const std::vector<uint64_t> before = ranksFor(100);
    // Of heights 0 to 199 the last 101 are 99 to 199, so block 99, which decides for height 100,
    // is just among them. Rankings are kept by the deciding block's hash, and one made for the old
    // block must not be used for the new.
    chain.Replace(101);
    EXPECT_NE(ranksFor(100), before) << "another block decides now";
}

TEST_F(MasternodeList, RanksByTheBlockBelowTheHeight)
{
    const auto heightOf = [&](int nHeight) {
        const CBlockIndex* pindex = FindScoreBlock(chain.GetTip(), nHeight);
        return pindex ? pindex->nHeight : -1;
    };
    EXPECT_EQ(chain.GetTip()->nHeight, 199);
    // A height takes the block below it: 200 takes the tip 199, while 201 would need block 200,
    // which is not there yet. Zero gives 198, as the tip's own height would, and a negative height
    // gives the tip. Height 1 would need block 0 and gets none.
    const std::vector<std::pair<int, int>> cases{{201, -1}, {200, 199}, {0, 198}, {-5, 199}, {2, 1}, {1, -1}};
    for (const auto& [nHeight, nExpected] : cases)
        EXPECT_EQ(heightOf(nHeight), nExpected) << nHeight;
}

TEST_F(MasternodeList, StatesFollowFromTheClock)
{
    const CTestMasternode mn = Owned(1);
    ASSERT_TRUE(list.TakeAnnouncement(mn.Announcement(chain)).fAccepted);
    EXPECT_EQ(StateOf(mn), "PRE_ENABLED");
    Pass(599);
    EXPECT_TRUE(list.TakePing(mn.Ping(chain)).fAccepted);
    EXPECT_EQ(StateOf(mn), "PRE_ENABLED") << "pinged too soon after the announcement";
    // Pings need 540 seconds between them: 539 after the last one is refused, 540 is taken. That
    // ping comes 599 + 540 = 1139 seconds after the announcement, beyond the 600 that are needed,
    // and so enables.
    Pass(539);
    EXPECT_FALSE(list.TakePing(mn.Ping(chain)).fAccepted) << "too early after the last one";
    Pass(1);
    EXPECT_TRUE(list.TakePing(mn.Ping(chain)).fAccepted);
    EXPECT_EQ(StateOf(mn), "ENABLED");

    // The age runs from the last accepted ping: 7199 seconds are still good, 7200 are not. From
    // then on a ping does not help any more, and a new announcement is needed.
    Pass(7199);
    EXPECT_EQ(StateOf(mn), "ENABLED");
    Pass(1);
    EXPECT_EQ(StateOf(mn), "EXPIRED");
    EXPECT_FALSE(list.TakePing(mn.Ping(chain)).fAccepted);
    // Without force this keeps an expired entry, or the state read next would be "missing". At
    // 7200 + 600 seconds after the last ping the state is REMOVE, and the same call drops it.
    list.CheckAndRemove(false);
    Pass(600);
    EXPECT_EQ(StateOf(mn), "REMOVE");
    list.CheckAndRemove(false);
    EXPECT_EQ(StateOf(mn), "missing");
    EXPECT_TRUE(list.TakeAnnouncement(mn.Announcement(chain)).fAccepted) << "it may come again";
}

// Whoever changes an announcement, or makes one of what he has seen, gets nothing but a penalty.
TEST_F(MasternodeList, RefusesForgedAndUntimelyAnnouncements)
{
    const CTestMasternode mn = Owned(1);
    const CTestMasternode other = Owned(2);
    const CTestMasternode poor(3);
    // One unit below the required amount, and paid to the right key, so that nothing but the
    // amount is wrong.
    chain.outputs[poor.vin.prevout] = {CTxOut(MASTERNODE_COLLATERAL - 1, poor.Collateral().scriptPubKey), 100};
    const CMasternodeBroadcast good = mn.Announcement(chain);

    struct Case
    {
        const char* name;
        int nPenalty;
        std::function<void(CMasternodeBroadcast&)> Change;
    };
    // The penalty shows which check stopped a case. The owner's signature covers address, time,
    // both keys and protocol, and breaking it costs 100, as does an invalid key. A ping or coins
    // that do not fit cost 33. What is untimely, of the wrong form or unknown to this node's chain
    // costs nothing.
    const std::vector<Case> cases{
        {"another address", 100, [](auto& mnb) { mnb.addr = CNetworkEndpoint("6.6.6.6:6"); }},
        {"another masternode's key", 100,
         [&](auto& mnb) { mnb.pubKeyMasternode = other.keyMasternode.DerivePubKey(); }},
        {"no key", 100, [](auto& mnb) { mnb.pubKeyMasternode = CPubKey(); }},
        {"another time", 100, [](auto& mnb) { ++mnb.sigTime; }},
        {"signed in the future", 0, [&](auto& mnb) { mnb.Sign(mn.keyCollateral, GetTime() + 3601); }},
        {"signed before the collateral was deep enough", 0,
         [&](auto& mnb) { mnb.Sign(mn.keyCollateral, chain.GetTip()->AncestorAt(114)->nTime - 1); }},
        {"another collateral", 33, [&](auto& mnb) { mnb.vin = other.vin; }},
        {"a script", 0, [](auto& mnb) { mnb.vin.scriptSig = CScript() << OP_1; }},
        {"no ping", 0, [](auto& mnb) { mnb.latestPing = {}; }},
        {"a ping of an hour ago", 0, [](auto& mnb) { mnb.latestPing.sigTime -= 3600; }},
        {"a changed ping", 33, [](auto& mnb) { --mnb.latestPing.sigTime; }},
        {"the main network's port", 0,
         [&](auto& mnb) {
             // Signed anew, so that the port is the one thing wrong.
             mnb.addr = CNetworkEndpoint("1.2.3.4:5003");
             mnb.Sign(mn.keyCollateral);
         }},
        {"an old protocol", 0,
         [&](auto& mnb) {
             // The signed text holds the protocol number. Without a new signature the case would
             // end at the signature check with 100 and not reach the check of the protocol.
             mnb.nProtocolVersion = 70918;
             mnb.Sign(mn.keyCollateral);
         }},
        {"the collateral and key of its thief, with the ping of a running masternode", 33,
         [&](auto& mnb) {
             // Here the owner's signature and the ping's are both good. It fails because the
             // borrowed ping names the collateral of mn, while the announcement names that of
             // other.
             mnb = other.Announcement(chain);
             mnb.pubKeyMasternode = mn.keyMasternode.DerivePubKey();
             mnb.latestPing = good.latestPing;
             mnb.Sign(other.keyCollateral);
         }},
        {"somebody else's coins", 33,
         [&](auto& mnb) {
             // The thief uses his own keys throughout, so the signatures do not give him away. The
             // output in the chain does: it pays to the key of mn.
             CTestMasternode thief = other;
             thief.vin = mn.vin;
             mnb = thief.Announcement(chain);
         }},
        {"too few coins", 33, [&](auto& mnb) { mnb = poor.Announcement(chain); }},
        {"coins that nobody knows", 0, [&](auto& mnb) { mnb = CTestMasternode(4).Announcement(chain); }},
    };
    for (const Case& c : cases) {
        CMasternodeBroadcast mnb = good;
        c.Change(mnb);
        const CMasternodeVerdict verdict = list.TakeAnnouncement(mnb);
        EXPECT_FALSE(verdict.fAccepted) << c.name;
        EXPECT_EQ(verdict.nPenalty, c.nPenalty) << c.name;
        EXPECT_EQ(list.size(), 0U) << c.name;
        // The hash covers just the time and the collateral's key. A copy with another address
        // therefore has the same hash as the true announcement, and remembering it would make this
        // node think that it has the true one.
        EXPECT_FALSE(list.FindSeenAnnouncement(mnb.GetHash())) << c.name << " would keep the true one out";
    }
    EXPECT_TRUE(list.TakeAnnouncement(good).fAccepted);
    EXPECT_TRUE(list.FindSeenAnnouncement(good.GetHash()));
}

TEST_F(MasternodeList, WaitsForFifteenConfirmations)
{
    CTestMasternode mn(1);
    // From 186 to the tip 199 there are 14 blocks, its own included. One more block makes 15.
    chain.outputs[mn.vin.prevout] = {mn.Collateral(), 186};
    EXPECT_FALSE(list.TakeAnnouncement(mn.Announcement(chain)).fAccepted);
    chain.AddBlocks(1);
    EXPECT_TRUE(list.TakeAnnouncement(mn.Announcement(chain)).fAccepted);
    EXPECT_EQ(list.FindByVin(mn.vin.prevout)->GetCollateralAge(chain.GetTip()->nHeight), 15);
}

TEST_F(MasternodeList, TakesNewerAnnouncementsOfTheOwner)
{
    CTestMasternode mn = Enabled(1);
    const CMasternode replaced = *list.FindByVin(mn.vin.prevout);
    // Signed at kNow + 600 with the first key: newer than the listed one of kNow, but a second
    // older than the one that is about to replace it.
    const CMasternodeBroadcast old = mn.Announcement(chain);
    mn.keyMasternode = CTestMasternode(2).keyMasternode;
    mn.addr = CNetworkEndpoint("5.6.7.8:15003");
    Pass(1);
    ASSERT_TRUE(list.TakeAnnouncement(mn.Announcement(chain)).fAccepted);
    EXPECT_FALSE(list.TakeAnnouncement(old).fAccepted) << "an old one does not come back";
    EXPECT_FALSE(list.FindSeenAnnouncement(replaced.GetHash())) << "many would fill the memory of all nodes";
    EXPECT_FALSE(list.FindSeenPing(replaced.latestPing.GetHash())) << "the same";
    const CMasternode entry = *list.FindByVin(mn.vin.prevout);
    EXPECT_EQ(entry.addr, mn.addr);
    EXPECT_EQ(list.FindByPubKey(mn.keyMasternode.DerivePubKey())->vin, mn.vin);
    EXPECT_EQ(StateOf(mn), "PRE_ENABLED");

    Pass(600);
    // CTestMasternode(1) still makes the replaced key. The wait of 600 seconds before it rules out
    // that either ping is refused as too early.
    EXPECT_TRUE(list.TakePing(CTestMasternode(1).Ping(chain)).fAskSender) << "the old key has no say any more";
    ASSERT_TRUE(list.TakePing(mn.Ping(chain)).fAccepted);
    // The hash leaves out the ping, so the copy taken before the ping still finds the record,
    // which now holds the newer one.
    EXPECT_EQ(list.FindSeenAnnouncement(entry.GetHash())->latestPing.sigTime, GetTime())
        << "others get it with the newest ping, or they would refuse it";
}

// An owner can sign one for each second of the past, and the whole network would pass them on.
TEST_F(MasternodeList, TakesLateAnnouncementsOnceInFiveMinutes)
{
    const CTestMasternode mn = Enabled(1);
    const int64_t nFirst = GetTime();
    const auto Take = [&](int64_t nSigTime) {
        CMasternodeBroadcast mnb = mn.Announcement(chain);
        // Gives the announcement alone another time. Its ping stays as it was made, or an old time
        // there would be the reason for a refusal.
        EXPECT_TRUE(mnb.Sign(mn.keyCollateral, nSigTime));
        return list.TakeAnnouncement(mnb).fAccepted;
    };
    Pass(7'000);
    // At nFirst + 7000 this one is 6999 seconds old and uses up the one late announcement that is
    // allowed. The next is newer than the listed one, but late again and at once, so it is
    // refused. One signed now is not late and does not have to wait.
    EXPECT_TRUE(Take(nFirst + 1)) << "this node may have been off";
    EXPECT_FALSE(Take(nFirst + 2));
    EXPECT_TRUE(Take(GetTime())) << "its owner has just started it anew";
    Pass(299);
    // 299 seconds ago is the very time of the listed announcement, so this one is not newer.
    EXPECT_FALSE(Take(GetTime() - 299));
    Pass(400);
    // It is 310 seconds old and so late, but 699 seconds have passed since the last late one, and
    // it is 389 seconds newer than the listed one.
    EXPECT_TRUE(Take(GetTime() - 310));
}

TEST_F(MasternodeList, RefusesForgedAndUntimelyPings)
{
    const CTestMasternode mn = Enabled(1);
    const int64_t nLastPing = GetTime();
    Pass(600);
    const CMasternodePing good = mn.Ping(chain);

    struct Case
    {
        const char* name;
        bool fAskSender; // he may know another key than we do
        std::function<void(CMasternodePing&)> Change;
    };
    // Sign also sets the time to now. A case that uses it has a good signature, so its refusal
    // comes from the changed field; with a bad one the verdict would be to ask the sender.
    const auto sign = [&](CMasternodePing& ping) { ping.Sign(mn.keyMasternode, mn.keyMasternode.DerivePubKey()); };
    const std::vector<Case> cases{
        {"another time", true, [](auto& ping) { ++ping.sigTime; }},
        {"another block", true, [&](auto& ping) { ping.blockHash = chain.HashAt(198); }},
        {"from the future", false, [](auto& ping) { ping.sigTime += 3601; }},
        {"from the past", false, [](auto& ping) { ping.sigTime -= 3600; }},
        {"of an unknown masternode", true, [](auto& ping) { ping.vin.prevout.n = 0; }},
        {"another sequence", false, [&](auto& ping) { ping.vin.nSequence = 0, sign(ping); }},
        {"an unknown block", false, [&](auto& ping) { ping.blockHash = uint256(77'777), sign(ping); }},
        {"an old block", false, [&](auto& ping) { ping.blockHash = chain.HashAt(199 - 25), sign(ping); }},
    };
    for (const Case& c : cases) {
        CMasternodePing ping = good;
        c.Change(ping);
        const CMasternodeVerdict verdict = list.TakePing(ping);
        EXPECT_FALSE(verdict.fAccepted) << c.name;
        EXPECT_EQ(verdict.nPenalty, 0) << c.name;
        EXPECT_EQ(verdict.fAskSender, c.fAskSender) << c.name;
        EXPECT_EQ(list.FindByVin(mn.vin.prevout)->latestPing.sigTime, nLastPing) << c.name;
        // A ping's hash covers the input and the time, not the block. The case with another block
        // therefore has the hash of the good ping.
        EXPECT_FALSE(list.FindSeenPing(ping.GetHash())) << c.name << " would keep the true one out";
    }
    EXPECT_TRUE(list.TakePing(good).fAccepted);
    EXPECT_FALSE(list.TakePing(good).fAccepted);
}

TEST_F(MasternodeList, ForgetsWhoseCollateralWasSpent)
{
    const CTestMasternode mn = Enabled(1);
    chain.outputs.erase(mn.vin.prevout);
    list.CheckAll();
    EXPECT_EQ(list.CountEnabledMasternodes(), 0U);
    // By now a ping is due again, so it is not the time between pings that has this one refused.
    Pass(600);
    EXPECT_FALSE(list.TakePing(mn.Ping(chain)).fAccepted);
    list.CheckAndRemove(false);
    EXPECT_EQ(StateOf(mn), "missing");

    // The same for one that was not enabled yet: PRE_ENABLED must not shelter an entry whose coins
    // are gone.
    const CTestMasternode hasty = Owned(2);
    ASSERT_TRUE(list.TakeAnnouncement(hasty.Announcement(chain)).fAccepted);
    chain.outputs.erase(hasty.vin.prevout);
    list.CheckAll();
    list.CheckAndRemove(false);
    EXPECT_EQ(StateOf(hasty), "missing") << "he could vote with the same coins again";
}

// After a parting of the network it stands in a later block perhaps. Who did not know the masternode refuses it then.
TEST_F(MasternodeList, ForgetsWhoWasAnnouncedTooEarlyForHisCollateral)
{
    const CTestMasternode early = Enabled(1), late = Enabled(2);
    const int nTip = chain.GetTip()->nHeight;
    // With the tip at 199 the collaterals now stand at 187 and 186, and their fifteenth blocks are
    // 201 and 200. Each added block brings one of them, and it is later than the announcement,
    // which nobody would take any more.
    chain.outputs[early.vin.prevout].nHeight = nTip - 12;
    chain.outputs[late.vin.prevout].nHeight = nTip - 13;
    chain.AddBlocks(1);
    list.CheckAll();
    EXPECT_EQ(StateOf(early), "ENABLED") << "the block that decides is still to come";
    EXPECT_EQ(StateOf(late), "missing");
    chain.AddBlocks(1);
    list.CheckAll();
    EXPECT_EQ(StateOf(early), "missing");
}

TEST_F(MasternodeList, NewMasternodesVoteLaterOnceTheirPaymentsAreEnforced)
{
    sporks.SetPrivKey(SecretText(TestSporkKey()));
    const CTestMasternode mn = Enabled(1);
    const int64_t nAnnounced = list.FindByVin(mn.vin.prevout)->sigTime;
    EXPECT_EQ(list.GetMasternodeRank(mn.vin.prevout, 100, 0), 1);
    EXPECT_EQ(list.CountStableMasternodes(), 1U);
    ASSERT_TRUE(sporks.SignAndRelaySpork(SPORK_8_MASTERNODE_PAYMENT_ENFORCEMENT, 1));
    EXPECT_EQ(list.GetMasternodeRank(mn.vin.prevout, 100, 0), -1);
    // This ping only keeps the masternode alive: the last one, at 600, would expire at 7800,
    // before the 8000 seconds that a new masternode has to wait are over.
    SetMockTime(nAnnounced + 7000);
    ASSERT_TRUE(list.TakePing(mn.Ping(chain)).fAccepted);
    SetMockTime(nAnnounced + 7999);
    EXPECT_EQ(list.CountStableMasternodes(), 0U);
    SetMockTime(nAnnounced + 8000);
    EXPECT_EQ(list.GetMasternodeRank(mn.vin.prevout, 100, 0), 1);
    EXPECT_EQ(list.CountStableMasternodes(), 1U);
}

// For other nodes, he may get it some seconds earlier or later.
TEST_F(MasternodeList, TellsWhoGetsAVoteAboutCoins)
{
    ASSERT_TRUE(sporks.SetPrivKey(SecretText(TestSporkKey())));
    const CTestMasternode mn = Owned(1);
    const int64_t nAnnounced = GetTime();
    const auto ComesAfter = [&](int64_t nSeconds) {
        SetMockTime(nAnnounced + nSeconds);
        return list.ListLockVoters(150, 0, 10).nComing == 1;
    };
    ASSERT_TRUE(list.TakeAnnouncement(mn.Announcement(chain)).fAccepted);
    // Whoever is within 15 seconds of getting a vote, or got it less than that ago, counts as
    // coming. The first ping that enables is possible at 600, hence 585. Until it arrives the wait
    // goes on, and after the ping at 700 it ends with 715.
    EXPECT_FALSE(ComesAfter(584));
    EXPECT_TRUE(ComesAfter(585));
    EXPECT_TRUE(ComesAfter(700)) << "with the next ping";
    ASSERT_TRUE(list.TakePing(mn.Ping(chain)).fAccepted);
    EXPECT_TRUE(ComesAfter(715));
    EXPECT_FALSE(ComesAfter(716));

    ASSERT_TRUE(sporks.SignAndRelaySpork(SPORK_8_MASTERNODE_PAYMENT_ENFORCEMENT, 1));
    // Under enforcement the vote comes at 8000, so the window is 7985 to 8015. The ping is needed
    // because the one at 700 expires at 7900.
    SetMockTime(nAnnounced + 7000);
    ASSERT_TRUE(list.TakePing(mn.Ping(chain)).fAccepted);
    EXPECT_FALSE(ComesAfter(7984));
    EXPECT_TRUE(ComesAfter(7985));
    EXPECT_TRUE(ComesAfter(8015));
    EXPECT_FALSE(ComesAfter(8016));
}

// The checksum comes from tests/support/masternodes.py: other programs read and write this file, too.
TEST_F(MasternodeList, KeepsItsFileAsAllNodesDo)
{
    CMasternodeBroadcast mnb(CNetworkEndpoint("1.2.3.4:15003"), CTxIn(uint256(5), 1),
                             CPubKey(std::vector<unsigned char>(33, 2)), CPubKey(std::vector<unsigned char>(65, 4)));
    const std::string strAnnounced = "announced", strPinged = "pinged";
    // Neither keys nor signatures are real. That works because UpdateMasternodeList does not check
    // them, and fixed bytes give the same file in each run.
    mnb.vchSig.assign(strAnnounced.begin(), strAnnounced.end());
    mnb.sigTime = kNow - 1000;
    mnb.latestPing = CMasternodePing(mnb.vin, chain.HashAt(9));
    mnb.latestPing.sigTime = kNow - 100;
    mnb.latestPing.vchSig.assign(strPinged.begin(), strPinged.end());
    chain.outputs[mnb.vin.prevout].nHeight = 7;
    list.UpdateMasternodeList(mnb);

    CMasternodeMan read(chain, sporks, network);
    ExpectFileOfModel("mncache.dat", "MasternodeCache", list, read, 786,
                      "2d855294d725cabc773882b6e4a56a80b76b0af53c669bcb4f6c430a8b11e999");
}

// Whoever could make one for a block that he knows would choose its rank.
TEST_F(MasternodeList, LetsOnlyThoseVoteAboutACoinWhoWereThereBefore)
{
    const CTestMasternode old = Enabled(1);
    CTestMasternode young = Owned(2);
    chain.outputs[young.vin.prevout].nHeight = 150;
    ASSERT_TRUE(list.TakeAnnouncement(young.Announcement(chain)).fAccepted);
    Pass(600);
    ASSERT_TRUE(list.TakePing(young.Ping(chain)).fAccepted);
    // For 151 block 150 decides, and the young collateral stands in that very block, so it is not
    // older and is left out. For 152 block 151 decides, and both may vote. The count of all
    // includes it either way.
    for (const int nLockHeight : {151, 152}) {
        const CLockVoters voters = list.ListLockVoters(nLockHeight, 0, 10);
        EXPECT_EQ(voters.nInAll, 2U);
        EXPECT_EQ(voters.collaterals.size(), nLockHeight == 151 ? 1U : 2U) << "the block before it decides";
        EXPECT_EQ(std::ranges::count(voters.collaterals, old.vin.prevout), 1);
        EXPECT_EQ(list.ListLockVoters(nLockHeight, 0, 1).collaterals.size(), 1U);
    }
}
