/*
 * Tests how nodes bring each other up to date on masternodes, all in one process. Each CTestParty
 * is a node of its own, Connect gives two of them a peer handle each, and PassTime moves the mock
 * clock in steps, calls Process for each party and has Deliver carry the bytes until nobody has
 * more to say. Other tests add peers without a link, which stay silent, or call Process and the
 * handlers directly. The clock is shared by all, so the fixture sets it at the start and gives it
 * back at the end.
 */
#include "chaindata/chain_params.h"
#include "chaindata/transaction.h"
#include "chainstate/block_index.h"
#include "foundation/clock.h"
#include "masternode/budget_questions.h"
#include "masternode/chain_view.h"
#include "masternode/list_messages.h"
#include "masternode/masternode_list.h"
#include "masternode/spork_key_for_tests.h"
#include "masternode/sporks.h"
#include "masternode/synchronisation.h"
#include "net/peer_network.h"

#include <gtest/gtest.h>

#include <limits>
#include <list>

namespace {

constexpr int64_t kStart = 1'800'000'000;
constexpr int kStep = 5; // seconds

struct CTestChain : CMasternodeChain
{
    CBlockIndex tip;
    bool fImporting = false;

    const CBlockIndex* GetTip() const override { return &tip; }
    bool IsImporting() const override { return fImporting; }
    std::optional<int> FindBlockHeight(const uint256&) const override { return std::nullopt; }
    std::optional<CChainOutput> FindUnspentOutput(const COutPoint&) const override { return std::nullopt; }
    bool IsSpendable(const COutPoint&) const override { return false; }
};

struct CTestBudgets : CMasternodeBudgets
{
    void AskForBudgets(CNode& peer) override { peer.PushMessage("mnvs"); }
    void AskForCommunityProposals(CNode& peer) override { peer.PushMessage("mncvs"); }
};

// What one node knows of masternodes. No socket and no thread belongs to it.
struct CTestParty
{
    // The order matters: sporks, list and sync take references to members above them, which have
    // to be built earlier and destroyed later.
    CPeerNetwork network;
    CTestChain chain;
    CSporkManager sporks{network};
    CMasternodeMan list{chain, sporks, network};
    CTestBudgets budgets;
    CMasternodeSync sync{chain, list, budgets, sporks, network};
    CLayerMessages messages;
    std::map<std::string, int> mapReceived; // messages by their names

    CTestParty()
    {
        chain.tip.nHeight = 1000;
        chain.tip.nTime = kStart;
    }

    // As nodes do that know all the rest of the layer, too.
    void AnswerEverything()
    {
        sporks.AddMessages(messages, [](int) {});
        sync.AddMessages(messages);
        AddMasternodeListMessages(messages, list, network,
                                  {.IsBlockchainSynced = [this] { return sync.IsBlockchainSynced(); },
                                   .OnAnnouncementSeen = [](const uint256&) {},
                                   .OnMasternodeListed = [](const CMasternodeBroadcast&) {}});
        // These are the numbers that kCountedItems ties to the asset asked for. With others,
        // HandleCount would drop the answer.
        AnswerOnce("mnget", {3});
        AnswerOnce("mnvs", {10, 11});
        AnswerOnce("mncvs", {20});
    }
    // That there is nothing. Who asks again on the same connection is punished.
    void AnswerOnce(const std::string& strCommand, const std::vector<int32_t>& vItems)
    {
        // The handler outlives this call and so keeps copies. Its mark has the name of the
        // command, which keeps it apart from the marks that CMasternodeSync sets on the same peer
        // for its own questions.
        messages.AddMessage(strCommand, [=](CNode& sender, CDataStream&, const CLayerMessages::PunishSender& Punish) {
            if (sender.HasFulfilledRequest(strCommand))
                Punish(20);
            sender.FulfilledRequest(strCommand);
            for (const int32_t nItem : vItems)
                sender.PushMessage("ssc", nItem, int32_t{0});
        });
    }

    CNodeHandle AddPeer(const std::string& strAddress)
    {
        const CNodeHandle peer =
            network.AddPeer(CSocket(), {.address = CPeerAddress(CNetworkEndpoint(strAddress)), .fIncoming = true});
        // No version messages are exchanged here, so the result of a handshake is written by hand.
        // Without it ListPeersToAsk would leave the peer out.
        peer->nPeerVersion = PROTOCOL_VERSION;
        peer->nAnnouncedHeight = 1000;
        peer->fHandshakeDone = true;
        return peer;
    }
};

class MasternodeSync : public testing::Test
{
protected:
    MasternodeSync() { Select(NET_MAIN); }
    ~MasternodeSync() { SetMockTime(0); }

    void Select(NetworkId network)
    {
        SelectNetworkParams(network);
        SetMockTime(kStart);
    }

    CTestParty& AddParty()
    {
        parties.emplace_back().AnswerEverything();
        return parties.back();
    }
    // Makes one link for each direction; the handle that sends in one takes the replies in the
    // other. As vLinks grows by two, the suffixes are 1, 3, 5 and so on, and no address comes
    // twice.
    void Connect(CTestParty& a, CTestParty& b)
    {
        const std::string strSuffix = std::to_string(vLinks.size() + 1);
        const CNodeHandle peerOfA = a.AddPeer("8.8.1." + strSuffix), peerOfB = b.AddPeer("8.8.2." + strSuffix);
        vLinks.push_back({peerOfA, &b, peerOfB});
        vLinks.push_back({peerOfB, &a, peerOfA});
    }

    // What all have to say to each other.
    void Deliver()
    {
        // A handler may queue a reply on a link that has already had its turn, so this goes on
        // until a whole round brings no message.
        for (bool fMore = true; fMore;) {
            fMore = false;
            for (const CLink& link : vLinks) {
                CReceivedMessages sent;
                sent.Append(link.sender->TakeUnsentBytes());
                while (std::optional<CReceivedMessage> message = sent.Take(PROTOCOL_VERSION)) {
                    fMore = true;
                    const std::string strCommand = message->hdr.CommandText();
                    ++link.receiver->mapReceived[strCommand];
                    if (const auto* Handle = link.receiver->messages.FindMessage(strCommand))
                        (*Handle)(*link.replies, message->vPayload, [this](int n) { nPenalties += n; });
                }
            }
        }
    }
    // Goes in whole steps, so 7 seconds would become 10. The tips stay young, which leaves only
    // peers and clock to decide the course, and an answer arrives at the same mock time as its
    // question.
    void PassTime(int64_t nSeconds = kStep)
    {
        for (; nSeconds > 0; nSeconds -= kStep) {
            SetMockTime(GetTime() + kStep);
            for (CTestParty& party : parties) {
                party.chain.tip.nTime = static_cast<uint32_t>(GetTime());
                party.sync.Process();
            }
            Deliver();
        }
    }

    struct CLink
    {
        CNodeHandle sender; // what its network sends
        CTestParty* receiver;
        CNodeHandle replies;
    };
    // A list, because links and tests keep pointers and references to parties, which must stay
    // valid when another one is added.
    std::list<CTestParty> parties;
    std::vector<CLink> vLinks;
    int nPenalties = 0;
};

int AssetOf(const CTestParty& party)
{
    return party.sync.GetStatus().RequestedMasternodeAssets;
}

} // namespace

TEST_F(MasternodeSync, FinishesWithASinglePeer)
{
    CTestParty &first = AddParty(), &second = AddParty();
    PassTime(60);
    EXPECT_EQ(AssetOf(first), MASTERNODE_SYNC_SPORKS) << "there is nobody to ask";
    Connect(first, second);
    // With one peer each asset takes 15 seconds, one step until it is asked for and then ten quiet
    // seconds, so all five are done after 75.
    PassTime(120);
    EXPECT_TRUE(first.sync.HasFinishedOnce());
    EXPECT_TRUE(second.sync.HasFinishedOnce());
    for (const char* strCommand : {"getsporks", "dseg", "mnget", "mnvs", "mncvs"})
        EXPECT_GT(second.mapReceived[strCommand], 0) << strCommand;
}

// One masternode that sends a new vote every few seconds must not keep a node from staking.
TEST_F(MasternodeSync, EndsThoughNewsComeAllTheTime)
{
    CTestParty &node = AddParty(), &other = AddParty();
    Connect(node, other);
    uint64_t nNews = 0;
    const int64_t nStart = GetTime();
    while (!node.sync.HasFinishedOnce() && GetTime() < nStart + 3600) {
        PassTime();
        // Each hash is new, since NoteItemSeen counts the same one only twice.
        for (const MasternodeAsset asset :
             {MASTERNODE_SYNC_LIST, MASTERNODE_SYNC_WINNERS, MASTERNODE_SYNC_BUDGET, MASTERNODE_SYNC_COMMUNITY})
            node.sync.NoteItemSeen(asset, uint256(++nNews));
    }
    // The sporks take 15 seconds, and each of the other four its full 300, as the news never
    // leaves ten quiet seconds. It ends after 1215, between both bounds.
    EXPECT_GT(GetTime(), nStart + 4 * 300) << "what comes is taken";
    EXPECT_LT(GetTime(), nStart + 4 * 300 + 60);
}

// The clock is often wrong when the computer starts, and right a minute later. Else coins would not stake for hours.
TEST_F(MasternodeSync, EndsThoughSomebodySetsTheClockBack)
{
    CTestParty &node = AddParty(), &other = AddParty();
    Connect(node, other);
    PassTime(20);
    EXPECT_FALSE(node.sync.HasFinishedOnce());
    // The list has just been asked for. The next Process finds the time before its last event and
    // restarts the wait, so the rest takes a minute and not more than five hours.
    SetMockTime(GetTime() - 5 * 3600);
    PassTime(120);
    EXPECT_TRUE(node.sync.HasFinishedOnce());
}

TEST_F(MasternodeSync, LetsANetworkWithoutMasternodesStakeAndBansNobody)
{
    for (int i = 0; i < 5; ++i)
        AddParty();
    for (auto a = parties.begin(); a != parties.end(); ++a)
        for (auto b = std::next(a); b != parties.end(); ++b)
            Connect(*a, *b);
    PassTime(180);
    int nFinished = 0;
    for (int nSeconds = 0; nSeconds < 3600; nSeconds += kStep) {
        PassTime();
        for (const CTestParty& party : parties) {
            ASSERT_TRUE(party.sync.HasFinishedOnce());
            // Without an enabled masternode the next step starts over, so the finished state lasts
            // for one step and the sum counts rounds.
            nFinished += party.sync.IsSyncFinished();
        }
    }
    EXPECT_GT(nFinished, 50) << "it looks for masternodes again and again";
    // The marks for winners, budget and community outlast a round. The first round asks two of the
    // four peers, the second the other two, and later ones pass these assets without a question.
    EXPECT_EQ(nPenalties, 0);
}

TEST_F(MasternodeSync, FailsOnlyWhenBlocksHaveToPayMasternodesAndNobodyTellsOfAny)
{
    Select(NET_TESTNET);
    CTestParty &careless = parties.emplace_back(), &careful = parties.emplace_back();
    ASSERT_TRUE(careful.sporks.SetPrivKey(SecretText(TestSporkKey())));
    ASSERT_TRUE(careful.sporks.SignAndRelaySpork(SPORK_8_MASTERNODE_PAYMENT_ENFORCEMENT, 0));
    // Twenty, so that a peer without a mark is always left. If they ran out, ChooseRequest would
    // move on after ten quiet seconds and not fail.
    for (CTestParty& party : parties)
        for (int i = 1; i <= 20; ++i)
            party.AddPeer("8.8.8." + std::to_string(i)); // they are silent

    // Sporks are asked for at 5, 10 and 15 seconds and left at 25, after ten quiet ones. The list
    // is asked for from 30 to 50 and given up at 55, when more than 25 seconds have gone by.
    PassTime(60);
    EXPECT_EQ(AssetOf(careless), MASTERNODE_SYNC_WINNERS);
    EXPECT_EQ(AssetOf(careful), MASTERNODE_SYNC_FAILED);
    EXPECT_EQ(careful.sync.GetStatus().nCountFailures, 1);
    // The failure at 55 holds it back up to 115, so the step at 120 is the first to start over.
    PassTime(60);
    EXPECT_EQ(AssetOf(careful), MASTERNODE_SYNC_SPORKS) << "it tries again";
    PassTime(60);
    EXPECT_TRUE(careless.sync.HasFinishedOnce());
    EXPECT_FALSE(careful.sync.HasFinishedOnce());
}

TEST_F(MasternodeSync, TakesSevenStepsOnTheRegressionTestNetwork)
{
    Select(NET_REGTEST);
    CTestParty &first = AddParty(), &second = AddParty();
    first.chain.tip.nTime = second.chain.tip.nTime = 1; // old chains do as well
    Connect(first, second);
    // The clock stands still, as the steps on this network do not depend on it. Six calls ask, and
    // the seventh only finishes.
    for (int i = 0; i < 6; ++i)
        first.sync.Process();
    EXPECT_FALSE(first.sync.IsSyncFinished());
    first.sync.Process();
    EXPECT_TRUE(first.sync.IsSyncFinished());
    Deliver();
    EXPECT_EQ(second.mapReceived,
              (std::map<std::string, int>{{"dseg", 1}, {"getsporks", 3}, {"mncvs", 2}, {"mnget", 2}, {"mnvs", 2}}));
    first.sync.Reset();
    EXPECT_FALSE(first.sync.HasFinishedOnce());
}

TEST_F(MasternodeSync, KnowsWhetherTheChainIsUpToDate)
{
    CTestParty party;
    const CNodeHandle peer = party.AddPeer("8.8.8.8");
    peer->nAnnouncedHeight = 1001; // it has another block

    // The tip is one second too old, and the only peer is ahead, so neither way leads to a yes.
    SetMockTime(kStart + 3601);
    EXPECT_FALSE(party.sync.IsBlockchainSynced());
    SetMockTime(kStart + 3600);
    party.chain.fImporting = true;
    EXPECT_FALSE(party.sync.IsBlockchainSynced());
    party.chain.fImporting = false;
    EXPECT_TRUE(party.sync.IsBlockchainSynced());
    SetMockTime(kStart + 7200);
    EXPECT_TRUE(party.sync.IsBlockchainSynced()) << "once is enough";
    // The question before came after exactly 3600 seconds, which still kept the old answer. Now it
    // is 3601, so Reset is called and the age of the tip counts again.
    SetMockTime(kStart + 10'801);
    EXPECT_FALSE(party.sync.IsBlockchainSynced()) << "the computer was asleep";

    // The whole network was.
    party.AddPeer("8.8.8.9");
    // One of two peers is not more than half; the third makes it two of three. Further down it is
    // three of six, which again is only half.
    EXPECT_FALSE(party.sync.IsBlockchainSynced());
    party.AddPeer("8.8.8.10");
    EXPECT_TRUE(party.sync.IsBlockchainSynced());
    peer->nAnnouncedHeight = 1000;
    party.AddPeer("8.8.8.11")->nAnnouncedHeight = 1001;
    party.AddPeer("8.8.8.12")->nAnnouncedHeight = 1001;
    party.AddPeer("8.8.8.13")->nAnnouncedHeight = 1001;
    EXPECT_FALSE(party.sync.IsBlockchainSynced());
}

TEST_F(MasternodeSync, CountsWhatPeersSayWithoutBelievingIt)
{
    CTestParty& party = AddParty();
    CNode& peer = *party.AddPeer("8.8.8.8");
    // Calls the handler as if the peer had sent the message. A punishment fails the test, so even
    // senseless counts have to pass without one.
    const auto Say = [&](int32_t nItem, int32_t nCount) {
        CDataStream payload(STREAM_NETWORK, PROTOCOL_VERSION);
        payload << nItem << nCount;
        (*party.messages.FindMessage("ssc"))(peer, payload, [](int) { FAIL(); });
    };
    PassTime(20);
    ASSERT_EQ(AssetOf(party), MASTERNODE_SYNC_LIST);

    constexpr int32_t kMost = std::numeric_limits<int32_t>::max();
    // The sum goes 5, 5, kMost, kMost, while each message adds one to the count, the negative one
    // as well.
    for (const int32_t nCount : {5, -7, kMost, kMost})
        Say(2, nCount);
    Say(3, 5); // not asked for yet
    Say(99, 5);
    const CMasternodeSyncStatus status = party.sync.GetStatus();
    EXPECT_EQ(status.sumMasternodeList, kMost);
    EXPECT_EQ(status.countMasternodeList, 4);
    EXPECT_EQ(status.countMasternodeWinner, 0);

    // The same masternode again and again does not hold it up.
    const int64_t nFirst = GetTime();
    // The first two sights count, at nFirst and one second later. The other three are ignored, so
    // the last time stays at nFirst + 1.
    for (int i = 0; i < 5; ++i) {
        SetMockTime(nFirst + i);
        party.sync.NoteMasternodeListItemSeen(uint256(1));
    }
    EXPECT_EQ(party.sync.GetStatus().lastMasternodeList, nFirst + 1);
}
