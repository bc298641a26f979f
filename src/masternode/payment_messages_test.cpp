/*
 * Sends payment messages from two made-up peers to the handlers and checks the answers, the
 * penalties and the votes kept. Send writes a record as the network would, runs the handler
 * directly and reads back what the peer would get. The clock and the selected network are global,
 * so the fixture sets both first and frees the clock at the end.
 */
#include "masternode/budget_questions.h"
#include "masternode/masternodes_for_tests.h"
#include "masternode/payment_messages.h"
#include "masternode/payments.h"
#include "masternode/synchronisation.h"
#include "messages/layer_messages.h"
#include "net/received_messages.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

// A node with a masternode in its list, and two strangers.
class PaymentMessages : public testing::Test
{
protected:
    PaymentMessages() { AddPaymentMessages(messages, payments, list, sync); }
    ~PaymentMessages() { SetMockTime(0); }

    CNodeHandle AddPeer(const char* pszAddress)
    {
        CNodeHandle added =
            network.AddPeer(CSocket(), {.address = CPeerAddress(CNetworkEndpoint(pszAddress)), .fIncoming = true});
        added->nPeerVersion = PROTOCOL_VERSION;
        added->fHandshakeDone = true;
        return added;
    }
    // The names of the answers, and the penalty unless it is 0.
    template<typename Record>
    std::string Send(const std::string& command, const Record& record, const CNodeHandle& sender)
    {
        CDataStream payload(STREAM_NETWORK, PROTOCOL_VERSION);
        payload << record;
        int nPenalty = 0;
        (*messages.FindMessage(command))(*sender, payload, [&](int n) { nPenalty += n; });
        // Takes the bytes away from the peer, so the next call sees its own answers alone.
        CReceivedMessages received;
        received.Append(sender->TakeUnsentBytes());
        std::string names;
        while (const std::optional<CReceivedMessage> message = received.Take(PROTOCOL_VERSION))
            names += message->hdr.CommandText() + " ";
        // Each name ends with a space: "inv ssc " is two answers without a penalty, "20" a penalty
        // without an answer.
        return nPenalty == 0 ? names : names + std::to_string(nPenalty);
    }

    // Must stay the first member: the chain below stamps its blocks from the clock as it is built.
    struct CMainNetwork
    {
        CMainNetwork()
        {
            SelectNetworkParams(NET_MAIN);
            SetMockTime(1'800'000'000);
        }
    } selected;
    CTestMasternodeChain chain{300};
    CPeerNetwork network;
    CSporkManager sporks{network};
    CMasternodeMan list{chain, sporks, network};
    CMasternodeBudgets budgets;
    CMasternodePayments payments{chain, list, budgets, sporks, network};
    CMasternodeSync sync{chain, list, budgets, sporks, network};
    CLayerMessages messages;
    const CTestMasternode mn{1};
    const CNodeHandle peer = AddPeer("8.8.8.8:1"), other = AddPeer("9.9.9.9:1");
};

} // namespace

TEST_F(PaymentMessages, PassVotesOn)
{
    const CMasternodePaymentWinner vote = mn.VoteFor(mn, 310);
    const CInv inv(MSG_MASTERNODE_WINNER, vote.GetHash());
    EXPECT_EQ(Send("mnw", vote, peer), "dseg ") << "who votes there?";
    list.UpdateMasternodeList(mn.Announcement(chain));
    EXPECT_EQ(Send("mnw", vote, peer), "") << "it is not enabled yet";
    // The ping inside the announcement was not enough; another one ten minutes later enables the
    // masternode.
    SetMockTime(GetTime() + 600);
    ASSERT_TRUE(list.TakePing(mn.Ping(chain)).fAccepted);
    // Drops what is queued so far, so that the vote is the only entry checked below.
    other->vInventoryQueue.clear();

    const CLayerMessages::CObjectKind& kind = *messages.FindObjectKind(MSG_MASTERNODE_WINNER);
    EXPECT_FALSE(kind.IsKnown(inv.hash));
    EXPECT_FALSE(kind.Serve(*other, inv.hash));
    EXPECT_EQ(Send("mnw", vote, peer), "");
    EXPECT_EQ(Send("mnw", vote, peer), "") << "a known one is no fault";
    EXPECT_TRUE(kind.IsKnown(inv.hash));
    EXPECT_TRUE(kind.Serve(*other, inv.hash));
    EXPECT_THAT(other->vInventoryQueue, testing::ElementsAre(inv));
    EXPECT_GT(sync.GetStatus().lastMasternodeWinner, 0);
    // Serve has just queued a vote for this peer, which would show up among the answers below.
    other->TakeUnsentBytes();

    // Also what it has been told before: it may have missed that.
    other->MarkInventoryKnown(inv);
    EXPECT_EQ(Send("mnget", int32_t{1}, other), "inv ssc ");
    EXPECT_EQ(Send("mnget", int32_t{1}, other), "20") << "once for a connection";
}

// Its owner can announce two keys at once, and each node hears of one of them first.
TEST_F(PaymentMessages, BlameNobodyForVotesWithAnotherKey)
{
    SelectNetworkParams(NET_REGTEST); // where that takes seven steps
    list.UpdateMasternodeList(mn.Announcement(chain));
    SetMockTime(GetTime() + 1200);
    // The tip moves from 299 to 319, after the clock, so that the new blocks end at the present.
    chain.AddBlocks(20);
    ASSERT_TRUE(list.TakePing(mn.Ping(chain)).fAccepted);
    for (int i = 0; i < 7; ++i)
        sync.Process();
    ASSERT_TRUE(sync.IsSyncFinished());
    peer->TakeUnsentBytes();

    // The same collateral with another masternode key: the list knows the voter, but the signature
    // does not fit the key it has.
    CTestMasternode otherHalf = mn;
    otherHalf.keyMasternode = CTestMasternode(2).keyMasternode;
    other->vInventoryQueue.clear();
    EXPECT_EQ(Send("mnw", otherHalf.VoteFor(mn, 339), peer), "dseg ") << "we may have missed an announcement";
    // Another height makes this a new vote, yet the same peer is not asked about the same
    // collateral again.
    EXPECT_EQ(Send("mnw", otherHalf.VoteFor(mn, 338), peer), "") << "once is enough";
    EXPECT_EQ(Send("mnw", otherHalf.VoteFor(mn, 339), other), "dseg ") << "the first one may have lied";
    EXPECT_EQ(payments.votes.ToString(), "Votes: 0, Blocks: 0");
    EXPECT_THAT(other->vInventoryQueue, testing::IsEmpty());
}
