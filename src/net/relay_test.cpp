/*
 * Checks what is remembered about objects, when they are requested again, and which peers hear of
 * them. The first tests drive the containers alone, with a mock clock where minutes have to pass.
 * The later ones build a peer network without real connections, set the fields of its peers by
 * hand and look at what is queued or left unsent for each.
 */
#include "chaindata/chain_params.h"
#include "foundation/clock.h"
#include "foundation/version.h"
#include "net/peer_network.h"
#include "net/relay.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

CInv Tx(uint64_t n)
{
    return {MSG_TX, uint256(n)};
}
CInv Vote(uint64_t n)
{
    return {MSG_TXLOCK_VOTE, uint256(n)};
}

// A peer's properties, followed by what it should be told: the spork, the transaction, or both.
struct RelayedTo
{
    const char* peer;
    uint64_t nServices;
    int nVersion;
    bool fAcceptsTxRelay;
    bool fSpork, fTx;
};

} // namespace

TEST(Relay, ForgetsTheOldestKnownObjects)
{
    CBoundedSet<CInv> known(2);
    EXPECT_TRUE(known.Insert(Tx(3)));
    EXPECT_TRUE(known.Insert(Tx(1)));
    // Inserting a known object does not make it young again: 3 remains the oldest, and is the one
    // that gives way to 2.
    EXPECT_FALSE(known.Insert(Tx(3)));
    EXPECT_TRUE(known.Insert(Tx(2)));
    EXPECT_FALSE(known.Contains(Tx(3)));
    EXPECT_TRUE(known.Contains(Tx(1)) && known.Contains(Tx(2)));
    EXPECT_EQ(known.size(), 2U);
}

TEST(Relay, KeepsObjectsForAQuarterOfAnHour)
{
    const int64_t nStart = GetTime();
    const auto AddAt = [nStart](CRelayCache& cache, int64_t nSeconds, uint64_t n) {
        SetMockTime(nStart + nSeconds);
        cache.Add(Tx(n), CDataStream(STREAM_NETWORK, 0));
    };
    CRelayCache cache;
    AddAt(cache, 0, 1);
    // The second Add at 600 must not prolong the first, or object 1 would still be there at 901.
    AddAt(cache, 600, 1);
    AddAt(cache, 900, 2);
    EXPECT_TRUE(cache.Find(Tx(1)));
    // Find does not look at the clock. It takes another Add to clear out what has expired.
    AddAt(cache, 901, 3);
    EXPECT_FALSE(cache.Find(Tx(1)));
    EXPECT_TRUE(cache.Find(Tx(2)));
    SetMockTime(0);
}

TEST(Relay, AsksAgainForAnObjectAfterTwoMinutes)
{
    constexpr int64_t nMinute = 60'000'000;
    CRequestTimes times;
    const int64_t nFirst = times.Schedule(Vote(1));
    EXPECT_LE(nFirst, GetTimeUs() - 1'000'000);
    EXPECT_GT(times.Schedule(Vote(2)), nFirst);
    // Counted from the time chosen before, not from now, so repeated calls queue up two minutes
    // apart.
    EXPECT_EQ(times.Schedule(Vote(1)), nFirst + 2 * nMinute);
    EXPECT_EQ(times.Schedule(Vote(1)), nFirst + 4 * nMinute);
    // Without the cap these calls would push the time more than three hours ahead.
    for (int nLiars = 0; nLiars < 100; ++nLiars)
        times.Schedule(Vote(1));
    EXPECT_LT(times.Schedule(Vote(1)), GetTimeUs() + 10 * nMinute);
    times.Erase(Vote(1));
    EXPECT_LT(times.Schedule(Vote(1)), nFirst + nMinute);

    // The number of objects is bounded, and the oldest request makes room.
    for (uint64_t n = 3; n <= CRequestTimes::MAX_SIZE; ++n)
        times.Schedule(Vote(n));
    // Votes 1 to 50,000 were scheduled, and the last of them reached the limit. Vote 1 had been
    // erased and scheduled anew, which left vote 2 with the earliest time.
    EXPECT_EQ(times.size(), CRequestTimes::MAX_SIZE - 1);
    EXPECT_EQ(times.LastOf(Vote(2)), 0);
    EXPECT_NE(times.LastOf(Vote(3)), 0);
}

TEST(Relay, HasNobodyChooseWhenOthersAreAskedForAPayment)
{
    constexpr int64_t nSecond = 1'000'000;
    constexpr int nPeers = 5000;
    for (const CInv& inv : {Tx(1), CInv(MSG_SPEND_PROOF, uint256(1))}) {
        CRequestTimes times;
        // Schedule answers with a time one second ago for a new object. Adding the second gives
        // the moment when the first peer is asked.
        const int64_t nFirst = times.Schedule(inv) + nSecond;
        int nSoon = 0;
        for (int nPeer = 0; nPeer < nPeers; ++nPeer) {
            const int64_t nTime = times.Schedule(inv);
            EXPECT_GE(nTime, nFirst + nSecond) << "the answer is on its way";
            EXPECT_LE(nTime, std::max(nFirst + nSecond, GetTimeUs()) + 2 * nSecond) << "however many have named it";
            // The times spread evenly over two seconds, from one to three after the first request.
            // The first half second of these gets a quarter: about 1,250 of 5,000, give or take
            // 250.
            nSoon += nTime < nFirst + nSecond * 3 / 2;
        }
        EXPECT_NEAR(nSoon, nPeers / 4, nPeers / 20) << "few send it twice when all are slow";
        times.Erase(inv);
        // Once erased, the object counts as new and is due at once.
        EXPECT_LT(times.Schedule(inv), GetTimeUs());
    }
}

TEST(Relay, TellsPeersWhatConcernsThem)
{
    SelectNetworkParams(NET_REGTEST);
    CPeerNetwork network;
    network.signals.GetMinPeerVersion.connect([] { return 70920; });
    // The spork needs NODE_NETWORK and the minimum version, but not transaction relay. The last
    // row shows that NODE_BLOOM_WITHOUT_MN beside NODE_NETWORK does not prevent it. The
    // transaction depends on fAcceptsTxRelay alone.
    const RelayedTo cases[] = {
        {"full node", NODE_NETWORK, 70920, true, true, true},
        {"of an old version", NODE_NETWORK, 70919, true, false, true},
        {"light client", NODE_BLOOM_WITHOUT_MN, 70920, true, false, true},
        {"without transactions", NODE_NETWORK | NODE_BLOOM_WITHOUT_MN, 70920, false, true, false},
    };
    for (const RelayedTo& expected : cases) {
        const CNodeHandle peer = network.AddPeer(CSocket(), {.strConnectName = expected.peer});
        peer->nServices = expected.nServices;
        peer->nPeerVersion = expected.nVersion;
        peer->fAcceptsTxRelay = expected.fAcceptsTxRelay;
    }

    const CTransaction tx(CMutableTransaction{});
    const CInv spork(MSG_SPORK, uint256(1)), announced(MSG_TX, tx.GetHash());
    network.RelayInventoryToPeers(spork);
    network.RelayTransactionToPeers(tx);
    for (const RelayedTo& expected : cases) {
        std::vector<CInv> queue;
        if (expected.fSpork)
            queue.push_back(spork);
        if (expected.fTx)
            queue.push_back(announced);
        // Comparing whole queues also checks the order, spork first, and that nothing else was
        // queued.
        EXPECT_EQ(network.FindPeerByName(expected.peer)->vInventoryQueue, queue) << expected.peer;
    }
    EXPECT_EQ(network.relayCache.Find(announced)->size(), SerialSizeOf(tx, STREAM_NETWORK, PROTOCOL_VERSION));
}

TEST(Relay, AsksNobodyForALockBeforeTheHandshake)
{
    SelectNetworkParams(NET_REGTEST);
    CPeerNetwork network;
    const CNodeHandle peer = network.AddPeer(CSocket(), {.fIncoming = true});
    const CTransaction tx(CMutableTransaction{});
    network.RelayLockRequestToPeers(tx, true);
    // The same call has to send something once the flag is set, so the handshake alone makes the
    // difference.
    EXPECT_TRUE(peer->TakeUnsentBytes().empty());
    peer->fHandshakeDone = true;
    network.RelayLockRequestToPeers(tx, true);
    EXPECT_FALSE(peer->TakeUnsentBytes().empty());
}
