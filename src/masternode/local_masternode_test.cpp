/*
 * Tests how masternodes are started from a wallet and pinged for by the node that runs them, on a
 * chain of test blocks whose rewards belong to the wallet. A test makes a collateral of a chosen
 * depth, starts it through CMasternodeStarter, and then looks at the list, the coins of the wallet
 * or the state of a CActiveMasternode. Start sets the mocked clock to the time of the tip, and the
 * tests move it from there, since the rules for pings compare signature times with the clock and
 * the chain.
 */
#include "foundation/settings.h"
#include "masternode/announcement_builder.h"
#include "masternode/budget_questions.h"
#include "masternode/local_masternode.h"
#include "masternode/masternode_config.h"
#include "masternode/masternodes_for_tests.h"
#include "masternode/node_chain_view.h"
#include "masternode/spork_key_for_tests.h"
#include "masternode/synchronisation.h"
#include "support/data_directory.h"
#include "support/wallet_chain.h"
#include "wallet/wallet_ledger.h"

#include <utility>

namespace {

// A node whose wallet owns the coins of all blocks.
class Masternodes : public testing::Test, CTestDataDirectory, protected CTestWalletChain
{
protected:
    // Bases are built in the order in which they are declared, so the data directory exists before
    // its path goes to the wallet chain.
    Masternodes() : CTestWalletChain(path())
    {
        // The key that the block rewards pay to is copied from the block maker into the wallet,
        // which makes the wallet the owner of those coins without any payment.
        CKey keyMaker;
        CTxDestination owner;
        EXPECT_TRUE(ExtractScriptDestination(maker.Script(), owner));
        EXPECT_TRUE(maker.Keys().FindKey(std::get<CKeyID>(owner), keyMaker));
        EXPECT_TRUE(wallet->AddKeyWithPubKey(keyMaker, keyMaker.DerivePubKey()));
        Grow(40);
        key.GenerateRandom(false);
        peer->nAnnouncedHeight = 1000; // it does not say that the chain is up to date
        peer->fHandshakeDone = true;
    }

    // Pays an output of 25,000 coins to the wallet, with so many blocks on it.
    COutPoint MakeCollateral(const CTxDestination& owner, size_t nDepth)
    {
        CAmount nFee;
        std::string strReason;
        const CScript script = BuildScriptForDestination(owner);
        EXPECT_TRUE(CTestWalletChain::Pay(*wallet, script, MASTERNODE_COLLATERAL, nFee, strReason)) << strReason;
        // Takes the first payment in the pool, so the pool must be empty before the call.
        const CTransaction tx = Pooled().front();
        Confirm();
        // The block made by Confirm is the first confirmation, so a depth of 15 needs 14 more
        // blocks. A depth of 0 is not allowed: the unsigned subtraction would wrap around.
        Grow(nDepth - 1);
        // Change may stand before or after the collateral, so the output is found by its script. A
        // null outpoint comes back when none matches.
        for (uint32_t n = 0; n < tx.vout.size(); ++n)
            if (tx.vout[n].scriptPubKey == script)
                return {tx.GetHash(), n};
        return {};
    }
    std::string Start(const COutPoint& out, const std::string& strService = "8.8.8.8:15003")
    {
        // The clock stays there after the call. Tests that need another time set it afterwards.
        SetMockTime(chain->GetTip()->nTime);
        std::string strError;
        // The fields are text, as in the configuration of masternodes, so reading the address, the
        // key and the number of the output is tested along with the start.
        const CMasternodeConfEntry entry{"mn1", strService, SecretText(key), out.hash.ToText(), std::to_string(out.n)};
        return starter.Start(entry, strError) ? "started" : strError;
    }
    std::vector<COutPoint> Listed() const
    {
        std::vector<COutPoint> outputs;
        for (const CCollateral& collateral : starter.ListCollaterals())
            outputs.push_back(collateral.out);
        return outputs;
    }

    // The order counts: the members below take references to those above them, and the starter
    // needs the wallet, the view, the list, the sync and the peers.
    CNodeMasternodeChain view{*chain};
    CPeerNetwork peers;
    const CNodeHandle peer = peers.AddPeer(CSocket(), {.fIncoming = true});
    CSporkManager sporks{peers};
    CMasternodeMan list{view, sporks, peers};
    CMasternodeBudgets budgets;
    CMasternodeSync sync{view, list, budgets, sporks, peers};
    CMasternodeStarter starter{wallet.get(), view, list, sync, peers};
    CKey key;
};

using Outputs = std::vector<COutPoint>;

TEST_F(Masternodes, TakeNoCoinThatServesSomethingElse)
{
    const COutPoint out = MakeCollateral(NewAddress(), 1);
    EXPECT_EQ(Listed(), Outputs{out}) << "rewards of blocks pay to a key, and peers refuse them";
    {
        LOCK(wallet->cs_wallet);
        wallet->LockCoin(out);
    }
    EXPECT_EQ(Listed(), Outputs());
    // A coin that the wallet has locked for some other purpose is refused even when the caller
    // names it.
    EXPECT_FALSE(starter.ReserveCollateral(out));
    // Reserve marks the coin as one for a masternode. It is offered again after that, although the
    // wallet still has it locked.
    starter.Reserve(out);
    EXPECT_EQ(Listed(), Outputs{out});

    const COutPoint other = MakeCollateral(NewAddress(), 1);
    EXPECT_EQ(starter.ReserveCollateral({})->out, other) << "somebody waits for the first one";
    EXPECT_EQ(starter.ReserveCollateral(out)->out, out);
    LOCK(wallet->cs_wallet);
    // Reserving a coin also locks it in the wallet, so that an ordinary payment does not spend it.
    EXPECT_TRUE(wallet->ledger.IsLockedCoin(other));
}

TEST_F(Masternodes, AreStartedWhenPeersWillListThem)
{
    const CTxDestination owner = NewAddress();
    const COutPoint out = MakeCollateral(owner, 14);
    peer->fHandshakeDone = false;
    EXPECT_EQ(Start(out), "No peer is connected that could hear of it. Try again in a minute or so.");
    peer->fHandshakeDone = true;
    EXPECT_EQ(Start(out), "Masternode input must have at least 15 confirmations - 14 confirmations");
    Grow(1);
    EXPECT_EQ(Start(out, "8.8.8.8:5003"), "Invalid port 5003: only masternodes of the main network listen there");
    EXPECT_EQ(Start(out, "10.0.0.1:15003"), "Invalid IP address 10.0.0.1:15003, masternode=" + out.hash.ToText());
    EXPECT_EQ(Start(out, "mn.example:5003"), "Invalid IP address mn.example:5003, masternode=" + out.hash.ToText());
    EXPECT_EQ(Start({out.hash, out.n + 7}).substr(0, 23), "Could not allocate vin ");
    fLiteMode = true; // peers ask it for nothing
    EXPECT_EQ(Start(out), "Peers do not hear of masternodes from a node with -litemode.");
    fLiteMode = false;
    // None of the refused starts may leave something behind, neither an entry in the list nor a
    // reserved coin. Otherwise the next try would begin from another state.
    EXPECT_EQ(list.size(), 0U);
    EXPECT_FALSE(starter.IsInUse(out));

    // A coin that is reserved already, as after an earlier try, can still be started.
    starter.Reserve(out);
    EXPECT_EQ(Start(out), "started");
    EXPECT_TRUE(starter.IsInUse(out));
    const std::optional<CMasternode> entry = list.FindByVin(out);
    int nMisbehaviour = 0;
    EXPECT_TRUE(entry && entry->CheckAlone(nMisbehaviour));

    // Two of one owner at once, and the first one again.
    const COutPoint other = MakeCollateral(owner, 15);
    // The second masternode needs a key of its own. The first key is kept for starting the first
    // one again.
    const CKey keyOfFirst = std::exchange(key, TestSporkKey());
    EXPECT_EQ(Start(other), "started");
    key = keyOfFirst;
    EXPECT_EQ(Start(out), "started");
    EXPECT_NE(list.FindByVin(out)->GetHash(), list.FindByVin(other)->GetHash());
    // The entry was copied before the second start, so this shows that the list now holds a later
    // announcement and not the old one.
    EXPECT_GT(list.FindByVin(out)->sigTime, entry->sigTime);
}

// Peers refuse an announcement that is older than the block.
TEST_F(Masternodes, AreStartedByAClockThatIsBehindTheLastBlock)
{
    const COutPoint out = MakeCollateral(NewAddress(), 15);
    SetMockTime(chain->GetTip()->nTime - 180);
    std::string strError;
    ASSERT_TRUE(starter.Start(CNetworkEndpoint("8.8.8.8:15003"), *starter.ReserveCollateral(out), key, strError));
    // An empty list over the same chain plays a peer: it judges the announcement by itself and
    // knows nothing of what our own list has taken.
    CMasternodeMan peersList(view, sporks, peers);
    EXPECT_TRUE(peersList.TakeAnnouncement(*list.FindByVin(out)).fAccepted);
}

TEST_F(Masternodes, PingFromTheNodeThatTheirOwnerNames)
{
    CActiveMasternode local(key, {}, starter, view, list, sync, peers);
    CActiveMasternode other(TestSporkKey(), {}, starter, view, list, sync, peers);
    const COutPoint out = MakeCollateral(NewAddress(), 15);
    ASSERT_EQ(Start(out), "started");
    for (CActiveMasternode* pNode : {&local, &other}) {
        // Both nodes hear the same announcement, but just the one whose key it names may start.
        pNode->EnableHotColdMasterNode(*list.FindByVin(out));
        EXPECT_EQ(pNode->GetState().status, pNode == &local ? ACTIVE_STARTED : ACTIVE_INITIAL);
    }
    EXPECT_EQ(local.GetState().collateral, out);
    ASSERT_TRUE(local.GetVoter());
    EXPECT_EQ(local.GetVoter()->collateral, out);
    EXPECT_TRUE(local.GetVoter()->key.VerifyPubKey(list.FindByVin(out)->pubKeyMasternode));
    EXPECT_FALSE(other.GetVoter());
    {
        LOCK(wallet->cs_wallet);
        EXPECT_TRUE(wallet->ledger.IsLockedCoin(out));
    }

    const auto LastPing = [&] { return list.FindByVin(out)->latestPing.sigTime; };
    const int64_t nStart = LastPing();
    // One second short of five minutes, the last ping stays as it was. At exactly 300 seconds a
    // new one takes its place.
    for (const int64_t nSeconds : {299, 300}) {
        SetMockTime(nStart + nSeconds);
        local.ManageStatus();
        EXPECT_EQ(LastPing(), nSeconds < 300 ? nStart : nStart + 300);
    }

    // The clock is hours slow for a while. A ping of that time would be too old for another one to follow it.
    SetMockTime(nStart - 4 * 3'600);
    // Four hours back is more than the one hour that a ping may lie behind the tip, so
    // SendMasternodePing gives up before the list hears of it.
    local.ManageStatus();
    EXPECT_EQ(LastPing(), nStart + 300);

    // The clock was hours fast, and is corrected. If it were silent for so long, the others would forget it.
    for (const int64_t nSeconds : {3'000, 6'000, 300}) {
        // The last step goes back by 5,700 seconds, from 6,000 to 300. A new ping is taken all the
        // same, because the one in the list now lies in the future and does not count for the
        // distance.
        SetMockTime(nStart + nSeconds);
        local.ManageStatus();
        EXPECT_EQ(LastPing(), nStart + nSeconds);
    }

    // A new run of the program knows it from the list. After two hours of sleep, it has to be announced again.
    CActiveMasternode restarted(key, {}, starter, view, list, sync, peers);
    restarted.FindInList();
    EXPECT_EQ(restarted.GetState().status, ACTIVE_STARTED);
    // After this jump the tip is too old for the chain to count as synced, so even the started
    // node goes back to waiting.
    SetMockTime(nStart + 300 + 7200);
    restarted.ManageStatus();
    EXPECT_EQ(restarted.GetState().status, ACTIVE_SYNC_IN_PROCESS);
    // The new block makes the chain current again. The next pass gets beyond the sync check and
    // finds that the masternode cannot simply go on.
    Add(maker.Make(Tip(), {}, 7500));
    restarted.ManageStatus();
    EXPECT_EQ(restarted.GetState().status, ACTIVE_NOT_CAPABLE);
}

} // namespace
