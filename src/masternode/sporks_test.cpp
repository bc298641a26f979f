/*
 * Drives the switches of a node by handing messages of its one peer straight to the registered
 * handlers. What the node answers, announces and punishes is then read from that peer's buffers
 * and from counters. The clock stands still at a chosen second, so that the age of updates and the
 * moment when a switch turns on are exact. The last test uses a chain of real blocks instead, and
 * counts how many are connected again.
 */
#include "chaindata/chain_params.h"
#include "foundation/clock.h"
#include "foundation/files.h"
#include "foundation/settings.h"
#include "masternode/message_signer.h"
#include "masternode/reprocess_blocks.h"
#include "masternode/spork_key_for_tests.h"
#include "masternode/sporks.h"
#include "messages/node_for_tests.h"
#include "support/temporary_directory.h"

#include <boost/filesystem/operations.hpp>
#include <gtest/gtest.h>

#include <limits>

namespace {

constexpr int64_t kNow = 1'800'000'000;
// The same second as the built-in value for off. Its digits matter in DoNotMoveForOthers, too.
constexpr int64_t kFarFuture = 4'070'908'800;

CSporkUpdate Signed(int nSporkId, int64_t nValue, int64_t nSignedAt, const CKey& key = TestSporkKey())
{
    CSporkUpdate update{.nSporkId = nSporkId, .nValue = nValue, .nSignedAt = nSignedAt};
    EXPECT_TRUE(SignMessage(update.SignedText(), key, update.vchSignature));
    return update;
}

// The switches of one node. It has one peer, which sends it what the test wants.
struct CSwitches
{
    // The order of the members counts: the manager refers to the network, and the handlers in
    // messages refer to the manager, so messages must go first at the end.
    CPeerNetwork network;
    CNodeHandle peer = network.AddPeer(CSocket(), {.fIncoming = true});
    CSporkManager sporks{network};
    CLayerMessages messages;
    int nPenalty = 0;
    std::vector<int> vReprocessed;

    CSwitches()
    {
        peer->nPeerVersion = PROTOCOL_VERSION;
        sporks.AddMessages(messages, [this](int nCount) { vReprocessed.push_back(nCount); });
    }

    // The values are written one after another as the payload, and "getsporks" has none. The
    // command must be a registered one, as the result of the search is used unchecked. Penalties
    // add up in nPenalty until a test resets them.
    template<typename... Values>
    void Receive(const std::string& strCommand, const Values&... values)
    {
        CDataStream payload(STREAM_NETWORK, PROTOCOL_VERSION);
        SerializeMany(payload, values...);
        (*messages.FindMessage(strCommand))(*peer, payload, [this](int n) { nPenalty += n; });
    }
    // What it has sent since the last call.
    std::vector<CSporkUpdate> SentUpdates()
    {
        CReceivedMessages sent;
        sent.Append(peer->TakeUnsentBytes());
        std::vector<CSporkUpdate> updates;
        // Each message is read as an update, whatever its command, so this fits only tests in
        // which the node sends nothing but "spork".
        while (std::optional<CReceivedMessage> message = sent.Take(PROTOCOL_VERSION))
            message->vPayload >> updates.emplace_back();
        return updates;
    }
    bool Announced(const CSporkUpdate& update) const
    {
        LOCK(peer->cs_inventory);
        return std::ranges::count(peer->vInventoryQueue, CInv(MSG_SPORK, update.GetHash())) > 0;
    }
};

class Sporks : public testing::Test
{
protected:
    Sporks()
    {
        // TestSporkKey belongs to the test networks, so updates signed with it would fail on the
        // main one.
        SelectNetworkParams(NET_REGTEST);
        SetMockTime(kNow);
    }
    // Zero gives the real clock back to the tests that follow.
    ~Sporks() { SetMockTime(0); }
};

} // namespace

TEST_F(Sporks, StandAsBuiltUntilTheNetworkSetsThem)
{
    CSwitches node;
    EXPECT_TRUE(node.sporks.IsSporkEnabled(SPORK_2_QUICKTX));
    EXPECT_FALSE(node.sporks.IsSporkEnabled(SPORK_8_MASTERNODE_PAYMENT_ENFORCEMENT));
    EXPECT_EQ(node.sporks.GetSporkValue(SPORK_5_MAX_VALUE), 1000);
    // No switch has this id. Its value of -1 is less than the time now, and still it must not
    // count as on.
    EXPECT_EQ(node.sporks.GetSporkValue(10003), -1);
    EXPECT_FALSE(node.sporks.IsSporkEnabled(10003));
    // Nothing was set yet, and built-in values are not sent.
    node.Receive("getsporks");
    EXPECT_TRUE(node.SentUpdates().empty());

    // On from the second after its value.
    node.Receive("spork", Signed(SPORK_14_NEW_PROTOCOL_ENFORCEMENT, kNow, kNow));
    EXPECT_EQ(node.sporks.GetMinPeerProtocolVersion(), 70919);
    SetMockTime(kNow + 1);
    EXPECT_EQ(node.sporks.GetMinPeerProtocolVersion(), 70920);
    // Peers must speak the new version by now, but payments follow only when their own switch is
    // on, too.
    EXPECT_EQ(node.sporks.GetMinMasternodePaymentsProto(), 70919);
    node.Receive("spork", Signed(SPORK_10_MASTERNODE_PAY_UPDATED_NODES, 0, kNow));
    EXPECT_EQ(node.sporks.GetMinMasternodePaymentsProto(), 70920);
}

TEST_F(Sporks, HaveNamesForPeople)
{
    const std::vector<int> ids = ListSporkIds();
    EXPECT_EQ(ids.size(), 11U);
    for (const int nSporkId : ids)
        EXPECT_EQ(SporkIdFromName(SporkNameFromId(nSporkId)), nSporkId);
    // The number in a name is not the end of its id, and the ids have gaps.
    EXPECT_EQ(SporkNameFromId(10013), "SPORK_14_NEW_PROTOCOL_ENFORCEMENT");
    EXPECT_EQ(SporkNameFromId(10005), "Unknown");
    EXPECT_EQ(SporkIdFromName("spork_2_quicktx"), -1);
}

TEST_F(Sporks, AreSetByTheHolderOfTheKeyForAllNodes)
{
    CSwitches holder, other;
    // Without a key there is nothing to sign with.
    EXPECT_FALSE(holder.sporks.SignAndRelaySpork(SPORK_5_MAX_VALUE, 5));
    CKey stranger;
    stranger.GenerateRandom(false);
    for (const std::string& strWrong : {std::string("key"), std::string(), SecretText(stranger)})
        EXPECT_FALSE(holder.sporks.SetPrivKey(strWrong)) << strWrong;
    CKey compressed;
    // The network's key is in the uncompressed form. SetPrivKey must turn this text into that
    // form, or the other node below would refuse the signatures.
    compressed.AssignSecret(TestSporkKey(), true);
    ASSERT_TRUE(holder.sporks.SetPrivKey(SecretText(compressed))) << "it is the same secret";
    // This setting is global, so it is put back before the next step.
    fLiteMode = true;
    EXPECT_FALSE(holder.sporks.SignAndRelaySpork(SPORK_5_MAX_VALUE, 5)) << "no peer would hear of it";
    fLiteMode = false;
    EXPECT_EQ(holder.sporks.GetSporkValue(SPORK_5_MAX_VALUE), 1000);

    // Twice in one second: the other node shall see the second one too.
    for (const int64_t nValue : {500, 700}) {
        // The clock does not move between the rounds, so the second update is signed at kNow + 1.
        // With kNow again, both nodes would refuse it as not younger.
        ASSERT_TRUE(holder.sporks.SignAndRelaySpork(SPORK_5_MAX_VALUE, nValue));
        EXPECT_EQ(holder.sporks.GetSporkValue(SPORK_5_MAX_VALUE), nValue);
        holder.Receive("getsporks");
        const std::vector<CSporkUpdate> updates = holder.SentUpdates();
        // The second round, too, gives one update, since only the newest of a switch is sent.
        ASSERT_EQ(updates.size(), 1U);
        EXPECT_TRUE(holder.Announced(updates[0]));
        other.Receive("spork", updates[0]);
        EXPECT_EQ(other.sporks.GetSporkValue(SPORK_5_MAX_VALUE), nValue);
        EXPECT_TRUE(other.Announced(updates[0])) << "it passes them on";
    }
    EXPECT_EQ(other.nPenalty, 0);
}

TEST_F(Sporks, AreServedByTheirHash)
{
    CSwitches node;
    const CSporkUpdate update = Signed(SPORK_5_MAX_VALUE, 5, kNow);
    const CLayerMessages::CObjectKind& kind = *node.messages.FindObjectKind(MSG_SPORK);
    EXPECT_FALSE(kind.IsKnown(update.GetHash()));
    EXPECT_FALSE(kind.Serve(*node.peer, update.GetHash()));
    node.Receive("spork", update);
    EXPECT_TRUE(kind.IsKnown(update.GetHash()));
    EXPECT_TRUE(kind.Serve(*node.peer, update.GetHash()));
    // The hash does not cover the signature, so it is compared by itself.
    EXPECT_EQ(node.SentUpdates().at(0).vchSignature, update.vchSignature);
}

TEST_F(Sporks, DoNotMoveForOthers)
{
    CSwitches node;
    const CSporkUpdate off = Signed(SPORK_8_MASTERNODE_PAYMENT_ENFORCEMENT, kFarFuture, kNow);
    node.Receive("spork", off);

    CKey stranger;
    stranger.GenerateRandom(false);
    // The same digits in the signed text, so the same signature: 40 is a time long ago, and no update is younger.
    CSporkUpdate split = off;
    // Behind the id, the text of `off` is 4070908800 and 1800000000. Parted as 40 and
    // 709088001800000000, it has the same digits in the same order. Were it taken, the switch
    // would be on, and no later update could be younger. The limit of ten digits for the time
    // stops it.
    split.nValue = 40;
    split.nSignedAt = 709'088'001'800'000'000;
    ASSERT_EQ(split.SignedText(), off.SignedText());

    // The stranger's update is one second younger than the last, so it gets as far as the
    // signature check, the only one that punishes. The others are dropped earlier, at no cost to
    // the sender.
    const struct
    {
        const char* what;
        CSporkUpdate update;
        int nPenalty;
    } cases[] = {
        {"signed by a stranger", Signed(off.nSporkId, 0, kNow + 1, stranger), 100},
        {"digits that were parted anew", split, 0},
        {"as old as the last one", Signed(off.nSporkId, 0, kNow), 0},
        {"older", Signed(off.nSporkId, 0, kNow - 1), 0},
        {"no such switch", Signed(10003, 0, kNow), 0},
    };
    for (const auto& test : cases) {
        node.nPenalty = 0;
        node.Receive("spork", test.update);
        EXPECT_EQ(node.nPenalty, test.nPenalty) << test.what;
        EXPECT_EQ(node.sporks.GetSporkValue(off.nSporkId), kFarFuture) << test.what;
    }
    // One update is left for the switch: the refused ones have not become entries of their own.
    node.Receive("getsporks");
    EXPECT_EQ(node.SentUpdates().size(), 1U);
}

TEST_F(Sporks, OutliveARestart)
{
    const CTemporaryDirectory folder;
    {
        CSwitches node;
        node.sporks.LoadSporksFromDB(folder.path() / "sporks");
        ASSERT_TRUE(node.sporks.SetPrivKey(SecretText(TestSporkKey())));
        node.Receive("spork", Signed(SPORK_5_MAX_VALUE, 5, kNow));
        node.Receive("spork", Signed(SPORK_5_MAX_VALUE, 6, kNow + 1));
        // Signed by the node itself, while the two before came from the peer: both ways must reach
        // the disk.
        ASSERT_TRUE(node.sporks.SignAndRelaySpork(SPORK_11_RESET_BUDGET, 7));
    }
    CSwitches node;
    node.sporks.LoadSporksFromDB(folder.path() / "sporks");
    // The younger update has replaced the one with 5 on the disk.
    EXPECT_EQ(node.sporks.GetSporkValue(SPORK_5_MAX_VALUE), 6);
    EXPECT_EQ(node.sporks.GetSporkValue(SPORK_11_RESET_BUDGET), 7);
    node.Receive("getsporks");
    // They come back with their signatures, so the node can pass them on at once.
    EXPECT_EQ(node.SentUpdates().size(), 2U);
}

TEST_F(Sporks, AreAskedForAnewWhenTheirDatabaseIsDamaged)
{
    const CTemporaryDirectory folder;
    // The first round fills a new database and spoils it. The second must open it all the same,
    // and take and store an update again.
    for (const int64_t nValue : {5, 6}) {
        CSwitches node;
        node.sporks.LoadSporksFromDB(folder.path());
        // In the second round this shows that the 5 is gone, and that the built-in value holds
        // until peers send the update again.
        EXPECT_EQ(node.sporks.GetSporkValue(SPORK_5_MAX_VALUE), 1000);
        node.Receive("spork", Signed(SPORK_5_MAX_VALUE, nValue, kNow));
        for (const auto& file : boost::filesystem::directory_iterator(folder.path())) {
            // LOCK is the file by which LevelDB keeps a second user out. It holds no data, so it
            // is left alone.
            const bool fDamaged = file.path().filename() == "LOCK" || WriteWholeFile(file.path(), "garbage");
            EXPECT_TRUE(fDamaged);
        }
    }
}

TEST_F(Sporks, HaveTheNewestBlocksJudgedAnew)
{
    CSwitches node;
    int64_t nSignedAt = kNow;
    // Each is signed a second after the one before, so all are accepted, but only two ask for
    // blocks: 5 as it is, and 2^32 + 7, whose low 32 bits are 7. The far future turns negative in
    // 32 bits.
    for (const int64_t nValue : {int64_t{0}, int64_t{-1}, int64_t{5}, (int64_t{1} << 32) + 7, kFarFuture})
        node.Receive("spork", Signed(SPORK_12_RECONSIDER_BLOCKS, nValue, ++nSignedAt));
    // A positive value of another switch must not touch the blocks.
    node.Receive("spork", Signed(SPORK_11_RESET_BUDGET, 9, kNow));
    EXPECT_EQ(node.vReprocessed, (std::vector<int>{5, 7}));
}

TEST_F(MessagesTest, ReprocessedBlocksComeBackAndNeverAllOfThem)
{
    struct CCounter : CValidationInterface
    {
        int nConnected = 0;
        void BlockConnected(const CBlock&) override { ++nConnected; }
    };
    CTestNode node;
    node.Add(maker->MakeChain(Genesis(), 5));
    const uint256 hashTip = node.Tip();
    const auto counter = std::make_shared<CCounter>();
    // Registered after the chain was built, so its first five blocks are not counted.
    node.signals.Register(counter);
    // The count runs on through the rounds. Three blocks come back first. Then 6 and the largest
    // int are more than the five blocks above the first one, so nothing moves and it stays at 3.
    // Five are allowed, and make it 8.
    for (const auto& [nCount, nConnected] : {std::pair(3, 3), {6, 3}, {std::numeric_limits<int>::max(), 3}, {5, 8}}) {
        ReprocessBlocks(node.chain, nCount);
        EXPECT_EQ(counter->nConnected, nConnected) << nCount;
        // The chain must end at the same block after each round, whether blocks were taken off or
        // not.
        EXPECT_EQ(node.Tip(), hashTip);
    }
}
