/*
 * Runs small made-up layers inside a real node whose network does not run, so each Send is handled
 * before it returns and the answers can be read at once. The tests fill a CLayerMessages, move it
 * into the node and then talk to that node as one or two peers. They cover the routing of
 * commands, penalties, serving and asking for objects, and the refusal of double entries.
 */
#include "messages/node_for_tests.h"

namespace {

constexpr int kRingKind = MSG_SPORK;

// A layer that passes on a letter: whoever sends another one than it expects is punished.
class CLetterLayer
{
public:
    CLetterLayer(std::string strCommandIn, std::string strExpectedIn)
        : strCommand(std::move(strCommandIn)), strExpected(std::move(strExpectedIn))
    {}

    void AddTo(CLayerMessages& messages)
    {
        // The handler keeps a pointer to this layer, so the layer has to outlive the node that
        // calls it. The test declares its layers before the node, which is therefore destroyed
        // first.
        messages.AddMessage(strCommand, [this](CNode& sender, CDataStream& payload, const auto& Punish) {
            std::string strLetter;
            payload >> strLetter;
            if (strLetter != strExpected)
                return Punish(7);
            // Reached only for the expected letter: the penalty above returns early, so a wrong
            // letter is neither counted nor thanked for.
            ++nReceived;
            sender.PushMessage("thanks", strLetter);
        });
    }

    const std::string strCommand;
    const std::string strExpected;
    int nReceived = 0;
};

} // namespace

TEST_F(MessagesTest, LayersTakeMessagesOfTheirOwnAndPunishTheSender)
{
    CLetterLayer first("first", "a");
    CLetterLayer second("second", "b");
    CLayerMessages layerMessages;
    first.AddTo(layerMessages);
    second.AddTo(layerMessages);
    CTestNode node({}, std::move(layerMessages));
    CTestPeer friendly(node);
    CTestPeer rude(node);
    friendly.ShakeHands();
    rude.ShakeHands();

    friendly.Send("first", std::string("a"));
    friendly.Send("second", std::string("b"));
    EXPECT_EQ(friendly.ReceivedNames(), "thanks thanks");
    // The wrong letter costs 7. No layer has the command "nobody", and it costs nothing, so the
    // score below is 7 in all.
    rude.Send("second", std::string("a"));
    rude.Send("nobody", std::string("a"));
    EXPECT_EQ(first.nReceived, 1);
    EXPECT_EQ(second.nReceived, 1);
    EXPECT_EQ(friendly.Score(), 0);
    EXPECT_EQ(rude.Score(), 7);
}

TEST_F(MessagesTest, LayersServeWhatTheyHaveAndAskForTheRest)
{
    const uint256 hashKnown(1), hashNew(2);
    CLayerMessages layerMessages;
    layerMessages.AddObjectKind(kRingKind, {.IsKnown = [&](const uint256& hash) { return hash == hashKnown; },
                                            .Serve =
                                                [&](CNode& peer, const uint256& hash) {
                                                    if (hash == hashKnown)
                                                        peer.PushMessage("ring", hash);
                                                    return hash == hashKnown;
                                                }});
    CTestNode node({}, std::move(layerMessages));
    CTestPeer peer(node);
    peer.ShakeHands();

    // Serve sends "ring" for the first hash and returns false for the second, which the node
    // answers with "notfound".
    peer.Send("getdata", std::vector<CInv>{{kRingKind, hashKnown}, {kRingKind, hashNew}});
    EXPECT_EQ(peer.ReceivedNames(), "ring notfound");
    // Of these three only one is asked for: the first is known, and no layer has added the kind of
    // the third.
    peer.Send("inv", std::vector<CInv>{{kRingKind, hashKnown}, {kRingKind, hashNew}, {MSG_BUDGET_VOTE, hashNew}});
    std::vector<CInv> vAsked;
    peer.ReceivedPayload("getdata") >> vAsked;
    ASSERT_EQ(vAsked.size(), 1U);
    EXPECT_EQ(vAsked[0], CInv(kRingKind, hashNew));
}

TEST_F(MessagesTest, LayersNeedNotWaitForWhoAnnouncesAndSendsNothing)
{
    CLayerMessages layerMessages;
    const auto KnowNothing = [](const uint256&) { return false; };
    layerMessages.AddObjectKind(kRingKind, {.IsKnown = KnowNothing, .Serve = {}});
    layerMessages.AddObjectKind(MSG_TXLOCK_VOTE, {.IsKnown = KnowNothing, .Serve = {}, .fAskAll = true});
    CTestNode node({}, std::move(layerMessages));
    CTestPeer mute(node), honest(node);
    // The mute peer announces first and is asked for both objects. When the honest one names the
    // same two, the ring is already being waited for, and only the kind with fAskAll is asked for
    // again.
    for (CTestPeer* peer : {&mute, &honest}) {
        peer->ShakeHands();
        peer->Send("inv", std::vector<CInv>{{kRingKind, uint256(1)}, {MSG_TXLOCK_VOTE, uint256(1)}});
    }
    std::vector<CInv> vAsked;
    honest.ReceivedPayload("getdata") >> vAsked;
    EXPECT_THAT(vAsked, testing::ElementsAre(CInv(MSG_TXLOCK_VOTE, uint256(1))));
}

TEST_F(MessagesTest, NoTwoLayersTakeTheSame)
{
    const auto Ignore = [](CNode&, CDataStream&, const auto&) {};
    CLayerMessages layerMessages;
    layerMessages.AddMessage("letter", Ignore);
    layerMessages.AddObjectKind(kRingKind, {});
    // A death test runs its statement in a child process, so the table here still has its one
    // entry for each.
    EXPECT_DEATH(layerMessages.AddMessage("letter", Ignore), "fNew");
    EXPECT_DEATH(layerMessages.AddObjectKind(kRingKind, {}), "fNew");
    // The table takes a command of the chain's own without complaint. It is the construction of
    // the node that fails on it.
    layerMessages.AddMessage("block", Ignore);
    EXPECT_DEATH(CTestNode({}, std::move(layerMessages)), "FindMessage");
}
