/*
 * Drives the handlers and object kinds as looked up in CLayerMessages, and reads back what the
 * node has queued for two peers. Send and Ask turn the outcome into a short text of command names,
 * with any penalty in brackets, so one comparison covers both answer and punishment. Unsent bytes
 * pile up for each peer, so tests drain them with Received before they compare. Time is mocked and
 * moves only when a test calls Pass.
 */
#include "masternode/list_messages.h"
#include "masternode/masternodes_for_tests.h"
#include "messages/layer_messages.h"
#include "net/received_messages.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <memory>
#include <optional>
#include <string>

namespace {

// A node of the main network and two strangers.
class ListMessages : public testing::Test
{
protected:
    ListMessages()
    {
        AddMasternodeListMessages(messages, list, network,
                                  {.IsBlockchainSynced = [this] { return fSynced; },
                                   .OnAnnouncementSeen = [this](const uint256&) { ++nSeen; },
                                   .OnMasternodeListed = [this](const CMasternodeBroadcast&) { ++nListed; }});
        other->nPeerVersion = PROTOCOL_VERSION;
    }
    // Zero ends the mocked time. It is global and would otherwise leak into the next test.
    ~ListMessages() { SetMockTime(0); }

    // GetTime returns the mocked time, so the steps add up: Pass(10,799) and then Pass(1) make
    // exactly three hours.
    static void Pass(int64_t nSeconds) { SetMockTime(GetTime() + nSeconds); }

    // What the sender gets: the names of the answers, and his penalty unless it is 0.
    template<typename Record>
    std::string Send(const std::string& command, const Record& record, const CNodeHandle& sender)
    {
        CDataStream payload(STREAM_NETWORK, PROTOCOL_VERSION);
        payload << record;
        int nPenalty = 0;
        (*messages.FindMessage(command))(*sender, payload, [&](int n) { nPenalty += n; });
        std::string answer = Received(sender);
        if (nPenalty != 0)
            answer += "(" + std::to_string(nPenalty) + ")";
        return answer;
    }
    // Takes the bytes away, so a second call gives only what came since. Each name is followed by
    // a space, as in "inv ssc "; the payloads are dropped.
    static std::string Received(const CNodeHandle& whom)
    {
        CReceivedMessages received;
        received.Append(whom->TakeUnsentBytes());
        std::string names;
        while (const std::optional<CReceivedMessage> message = received.Take(PROTOCOL_VERSION))
            names += message->hdr.CommandText() + " ";
        return names;
    }
    // Calls Serve directly. "nothing" means that it returned false, while an empty text would mean
    // that it claimed success without sending a message.
    std::string Ask(int nKind, const uint256& hash, const CNodeHandle& whom) const
    {
        const bool fServed = messages.FindObjectKind(nKind)->Serve(*whom, hash);
        return fServed ? Received(whom) : "nothing";
    }

    // The first member, because members are built in order of declaration: the network parameters
    // and the clock must be set before the chain, the list and the peers are built.
    struct CMainNetwork
    {
        CMainNetwork()
        {
            SelectNetworkParams(NET_MAIN);
            SetMockTime(1'800'000'000);
        }
    } selected;
    CTestMasternodeChain chain{200};
    CPeerNetwork network;
    CSporkManager sporks{network};
    CMasternodeMan list{chain, sporks, network};
    CLayerMessages messages;
    const CNodeHandle peer = network.AddPeer(CSocket(), {.address = CPeerAddress(CNetworkEndpoint("8.8.8.8:1"))});
    const CNodeHandle other = network.AddPeer(CSocket(), {.address = CPeerAddress(CNetworkEndpoint("9.9.9.9:1"))});
    bool fSynced = true;
    int nSeen = 0;
    int nListed = 0;
};

} // namespace

TEST_F(ListMessages, PassMasternodesOn)
{
    CTestMasternode mn(1);
    mn.addr = CNetworkEndpoint("1.2.3.4:5003");
    chain.outputs[mn.vin.prevout] = {mn.Collateral(), 100};
    Received(peer);
    Received(other);
    const CMasternodeBroadcast mnb = mn.Announcement(chain);
    const uint256 hash = mnb.GetHash();

    // A message that comes before the sync must leave no trace. If it were remembered as seen, the
    // same announcement would be dropped below as a known one.
    fSynced = false;
    EXPECT_EQ(Send("mnb", mnb, peer), "");
    EXPECT_EQ(list.size(), 0U) << "what the chain says is old";
    fSynced = true;
    EXPECT_FALSE(messages.FindObjectKind(MSG_MASTERNODE_ANNOUNCE)->IsKnown(hash));
    EXPECT_EQ(Send("mnb", mnb, peer), "");
    EXPECT_EQ(Send("mnb", mnb, other), "") << "a known one is no fault";
    // One entry, although two peers have sent the announcement.
    EXPECT_THAT(other->vInventoryQueue, testing::ElementsAre(CInv(MSG_MASTERNODE_ANNOUNCE, hash)));
    EXPECT_EQ(nListed, 1);
    // The accepted message counts once, and so does the repeat from the other peer, found by
    // IsAnnouncementKnown. The query before them missed and counted nothing.
    EXPECT_EQ(nSeen, 2);
    EXPECT_TRUE(messages.FindObjectKind(MSG_MASTERNODE_ANNOUNCE)->IsKnown(hash));
    EXPECT_EQ(Ask(MSG_MASTERNODE_ANNOUNCE, hash, other), "mnb ");
    EXPECT_EQ(Ask(MSG_MASTERNODE_ANNOUNCE, uint256(1), other), "nothing");
    EXPECT_EQ(network.addressManager.size(), 1U);

    EXPECT_EQ(Send("dseg", mn.vin, other), "inv ") << "the masternode itself may ask";
    Pass(600);
    const CMasternodePing ping = mn.Ping(chain);
    EXPECT_EQ(Send("mnp", ping, peer), "");
    EXPECT_EQ(Ask(MSG_MASTERNODE_PING, ping.GetHash(), other), "mnp ");
    EXPECT_THAT(other->vInventoryQueue, testing::Contains(CInv(MSG_MASTERNODE_PING, ping.GetHash())));
    // A request for the whole list ends with the count. One for a single vin brings the inventory
    // alone, or nothing when the vin is not listed.
    EXPECT_EQ(Send("dseg", CTxIn(), other), "inv ssc ");
    EXPECT_EQ(Send("dseg", mn.vin, other), "inv ");
    EXPECT_EQ(Send("dseg", CTestMasternode(2).vin, other), "");
}

// The limit ends exactly after 10,800 seconds: a request at 10,799 costs 34, one at 10,800 is
// answered. The refused request in between does not start the three hours again.
TEST_F(ListMessages, AnswerRequestsForTheWholeListOnceInThreeHours)
{
    Received(peer);
    EXPECT_EQ(Send("dseg", CTxIn(), peer), "ssc ");
    Pass(3 * 60 * 60 - 1);
    EXPECT_EQ(Send("dseg", CTxIn(), peer), "(34)");
    Pass(1);
    EXPECT_EQ(Send("dseg", CTxIn(), peer), "ssc ");

    // Now the other direction: here the node asks the peer for its list, and remembers that it has
    // done so.
    list.DsegUpdate(*peer);
    EXPECT_EQ(Received(peer), "dseg ");
    list.DsegUpdate(*peer);
    EXPECT_EQ(Received(peer), "") << "it would cost us penalties";
}

TEST_F(ListMessages, OfferPreEnabledMasternodesToWhomeverConnectsLater)
{
    CTestMasternode mn(1);
    mn.addr = CNetworkEndpoint("1.2.3.4:5003");
    list.UpdateMasternodeList(mn.Announcement(chain));
    const CInv inv(MSG_MASTERNODE_ANNOUNCE, mn.Announcement(chain).GetHash());
    peer->nPeerVersion = PROTOCOL_VERSION;
    peer->MarkInventoryKnown(inv);
    list.OfferPreEnabled();
    EXPECT_THAT(peer->vInventoryQueue, testing::IsEmpty());
    EXPECT_THAT(other->vInventoryQueue, testing::ElementsAre(inv));

    // Once a later ping is accepted, the entry is not offered any more. The queue is emptied
    // first, so that the old offer cannot hide a new one.
    Pass(600);
    ASSERT_TRUE(list.TakePing(mn.Ping(chain)).fAccepted);
    other->vInventoryQueue.clear();
    list.OfferPreEnabled();
    EXPECT_THAT(other->vInventoryQueue, testing::IsEmpty());
}

TEST_F(ListMessages, AskEachPeerForUnknownMasternodesOnceInTenMinutes)
{
    Received(peer);
    Received(other);
    const CMasternodePing unknown = CTestMasternode(1).Ping(chain);
    // The wait is counted for each peer apart: the second message from the same peer brings no
    // question, while the other peer is asked at once.
    EXPECT_EQ(Send("mnp", unknown, peer), "dseg ");
    EXPECT_EQ(Send("mnp", unknown, peer), "");
    EXPECT_EQ(Send("mnp", unknown, other), "dseg ") << "the first one may have lied";
    Pass(600);
    EXPECT_EQ(Send("mnp", unknown, peer), "dseg ");

    CMasternodePing nobody = unknown;
    nobody.vin = CTxIn();
    EXPECT_EQ(Send("mnp", nobody, peer), "") << "this would ask for the whole list";

    // A flood of inventions neither fills the memory nor keeps us from asking.
    CMasternodePing invented = unknown;
    // These are 10,001 different outputs, numbered 1,000 to 11,000, one more than the 10,000
    // entries that the list reports at the end. The full memory must not stop the last question.
    for (uint32_t i = 0; i < 10'001; ++i) {
        invented.vin.prevout.n = 1000 + i;
        EXPECT_EQ(Send("mnp", invented, peer), "dseg ");
    }
    EXPECT_THAT(list.ToString(), testing::HasSubstr("entries in Masternode list we asked for: 10000"));
}
