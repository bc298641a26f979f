/*
 * Runs the network layer over real sockets, either as two test networks that talk to each other or
 * as one that faces raw connections with bytes of the test's own making. Handlers and options are
 * set before the networks start, and what the handlers count is read from the test's thread, so it
 * sits in atomics or is read after one. Since nothing happens at once, a test waits for a
 * condition first and then checks the figures that must hold by then. The tests cover framing,
 * limits on memory, the end of connections, admission, timeouts and the order of requests.
 */
#include "foundation/files.h"
#include "foundation/log.h"
#include "net/network_for_tests.h"
#include "support/data_directory.h"

#include <sys/resource.h>

#include <atomic>
#include <deque>
#include <thread>

namespace {

class PeerNetwork : public testing::Test
{
protected:
    // The constructor runs before the test's body, so the parameters are chosen before a network
    // is built with them.
    PeerNetwork() { SelectNetworkParams(NET_REGTEST); }
};

// Until the node has read nothing for half a second.
void AskUntilNothingIsTaken(const CRawConnection& peer)
{
    const std::vector<unsigned char> message = MessageBytes("ask", 10'000);
    std::span<const unsigned char> rest;
    // A full send buffer that stays full for 500 ms means that the other side has stopped reading.
    while (WaitForSocket(peer.socket, POLLOUT, 500) == 1) {
        // A send may take just a part of a message. The tail goes out next, since starting again
        // in the middle would break the framing: after 6000 bytes the next send begins at byte
        // 6000.
        rest = rest.empty() ? message : rest;
        // A failed send gives a negative number. It counts as 0 here, because as a size_t it would
        // be huge and lie outside the span.
        rest = rest.subspan(static_cast<size_t>(std::max<ssize_t>(0, SendToSocket(peer.socket, rest))));
    }
}

} // namespace

TEST_F(PeerNetwork, NodesMeetAndTalk)
{
    constexpr int kPings = 1000;
    CTestNetwork a, b;
    std::atomic<int> nPings{0}, nPongs{0};
    b.OnMessage = [&](CNode& peer, CReceivedMessage& message) {
        if (message.hdr.CommandText() == "version") {
            // This answer is what makes the other side send its pings, so they come after both
            // versions.
            peer.SendVersionMessage();
        } else {
            uint64_t nNonce;
            message.vPayload >> nNonce;
            // The old value of the counter is compared, so the nonces must come as 0, 1, 2 up to
            // 999, without a gap or a swap.
            EXPECT_EQ(nNonce, static_cast<uint64_t>(nPings++));
            peer.PushMessage("pong", nNonce);
        }
    };
    a.OnMessage = [&](CNode& peer, CReceivedMessage& message) {
        if (message.hdr.CommandText() == "version") {
            for (uint64_t nNonce = 0; nNonce < kPings; ++nNonce)
                peer.PushMessage("ping", nNonce);
        } else {
            ++nPongs;
        }
    };
    a.Start();
    b.StartListening();
    a.Connect(b);

    WaitUntil([&] { return nPongs == kPings; });
    EXPECT_TRUE(b.OnlyPeer()->fIncoming);
    EXPECT_FALSE(a.OnlyPeer()->fIncoming);
    // The last pong proves that the last ping was read, so both totals stand still and can be
    // compared without waiting.
    EXPECT_EQ(a.ReadTotalBytesSent(), b.ReadTotalBytesReceived());

    // Each side notices when the other stops.
    b.Stop();
    WaitUntil([&] { return a.Peers().empty(); });
}

TEST_F(PeerNetwork, TakesMessagesHoweverTheyAreCut)
{
    CTestNetwork network;
    std::vector<std::string> received;
    std::atomic<int> nReceived{0};
    network.OnMessage = [&](CNode&, CReceivedMessage& message) {
        EXPECT_EQ(message.hdr.nChecksum, MessageChecksum({message.vPayload.begin(), message.vPayload.end()}));
        received.push_back(FormatString("%s %u", message.hdr.CommandText(), message.vPayload.size()));
        // Raised after the entry is in the vector, which has no lock. The test reads the vector
        // once it has seen the count of 8.
        ++nReceived;
    };
    network.StartListening();
    CRawConnection peer(network.Endpoint());

    std::vector<unsigned char> bytes;
    // Two of the four have no payload. They must be complete with the last byte of their header,
    // without waiting for another.
    for (const auto& [command, nPayload] : {std::pair{"one", 0}, {"two", 100}, {"three", 0}, {"four", 1}}) {
        const auto message = MessageBytes(command, static_cast<size_t>(nPayload));
        bytes.insert(bytes.end(), message.begin(), message.end());
    }
    // Sent byte by byte, the stream can be cut at each place within header and payload. Sent in
    // one piece afterwards, one read can hold several messages.
    for (const unsigned char& byte : bytes)
        peer.Send({&byte, 1});
    peer.Send(bytes);

    WaitUntil([&] { return nReceived == 8; });
    const std::vector<std::string> once{"one 0", "two 100", "three 0", "four 1"};
    EXPECT_TRUE(std::equal(once.begin(), once.end(), received.begin()));
    EXPECT_TRUE(std::equal(once.begin(), once.end(), received.begin() + 4));
}

TEST_F(PeerNetwork, EndsAConnectionThatAnnouncesTooMuch)
{
    CTestNetwork network;
    network.StartListening();
    CRawConnection honest(network.Endpoint()), greedy(network.Endpoint());

    // The limit itself is still allowed. The header alone decides, as no byte of either payload is
    // sent.
    const uint32_t nLimit = CReceivedMessages::MAX_PAYLOAD;
    honest.SendHeader("block", nLimit);
    greedy.SendHeader("block", nLimit + 1);
    EXPECT_EQ(greedy.ReadToEnd(), 0U);
    WaitUntil([&] { return network.Peers().size() == 1; });
    EXPECT_FALSE(honest.HasEnded());
}

TEST_F(PeerNetwork, HoldsLittleForAPeerThatDoesNotReadItsAnswers)
{
    // More than the system buffers on its way, so that the rest would wait in the node.
    constexpr size_t kPayload = 10'000, kPings = 4000;
    CTestNetwork network;
    network.options.nMaxReceiveBufferBytes = 1'000'000;
    network.options.nMaxSendBufferBytes = 100'000;
    std::atomic<size_t> nHandled{0}, nMostReceived{0}, nMostToSend{0};
    network.OnMessage = [&](CNode& peer, CReceivedMessage& message) {
        // All that was read, less the payloads already handled, is what waits in the node. Headers
        // are not taken off, so the figure runs a little high.
        nMostReceived = std::max<size_t>(nMostReceived, network.ReadTotalBytesReceived() - nHandled * kPayload);
        peer.PushMessage("pong", message.vPayload);
        // Measured right after the answer is queued, so it may pass the limit of 100'000 by that
        // last answer. The bound of 120'000 leaves room for it.
        nMostToSend = std::max<size_t>(nMostToSend, peer.GetSendSize());
        ++nHandled;
    };
    network.StartListening();
    CRawConnection peer(network.Endpoint());

    // Sending needs a thread of its own, since it comes to a halt when the node stops reading, and
    // the test has to go on to start the reader.
    std::thread sender([&] {
        const std::vector<unsigned char> ping = MessageBytes("ping", kPayload);
        for (size_t i = 0; i < kPings; ++i)
            peer.Send(ping);
    });
    WaitUntil([&] { return network.OnlyPeer()->IsSendQueueFull(); });

    // Once it reads, everything goes on.
    std::thread reader([&] { peer.ReadToEnd(); });
    WaitUntil([&] { return nHandled == kPings; });
    EXPECT_LT(nMostReceived, 1'200'000U);
    EXPECT_LT(nMostToSend, 120'000U);
    // The reader goes on until the connection ends, so the network has to stop before the threads
    // can be joined.
    network.Stop();
    sender.join();
    reader.join();
}

TEST_F(PeerNetwork, TakesLittleFromAPeerThatLeavesItsAnswersUnread)
{
    CTestNetwork network;
    network.OnMessage = [](CNode& peer, CReceivedMessage&) {
        peer.PushMessage("answer", std::vector<unsigned char>(20'000'000)); // more than the system buffers on its way
    };
    network.StartListening();
    const CRawConnection peer(network.Endpoint());
    SendToSocket(peer.socket, MessageBytes("ask", 10'000));
    // The one large answer has to fill the queue first. Otherwise the node could still be handling
    // messages while the flood begins.
    WaitUntil([&] { return network.OnlyPeer()->IsSendQueueFull(); });
    AskUntilNothingIsTaken(peer);
    // CReceivedMessages::IsFull draws the line at 1'000'000 bytes for messages other than blocks.
    // The rest is a margin.
    EXPECT_LT(network.ReadTotalBytesReceived(), 1'200'000U);
}

TEST_F(PeerNetwork, TakesLittleBeforeItHandlesIt)
{
    CTestNetwork network;
    std::atomic<bool> fBusy{true};
    // The first message keeps its handler here until the test clears the flag, so those behind it
    // pile up.
    network.OnMessage = [&](CNode&, CReceivedMessage&) { WaitUntil([&] { return !fBusy; }); };
    network.StartListening();
    const CRawConnection peer(network.Endpoint());
    AskUntilNothingIsTaken(peer);
    EXPECT_LT(network.ReadTotalBytesReceived(), 1'200'000U);
    fBusy = false;
    // Nothing new is sent. The bytes that were stuck on the way are enough to pass the mark once
    // the node reads again.
    WaitUntil([&] { return network.ReadTotalBytesReceived() > 1'200'000U; });
}

TEST_F(PeerNetwork, TakesLittleWhileItGoesThroughALongList)
{
    struct CLongList : CPeerTalk
    {
        explicit CLongList(const size_t& nIn) : n(nIn) {}
        size_t ListsLeft() const override { return n; }
        // A reference, so that the answer changes when the handler below sets the test's variable.
        const size_t& n;
    };
    // More than the 1'000'000 bytes that IsFull allows, even with no message waiting. It stands
    // before the network, so it is destroyed after it and the reference in the peer's talk stays
    // valid.
    size_t nLeft = 1'500'000;
    std::atomic<bool> fSlow{true};
    CTestNetwork network;
    network.signals.InitializeNode.connect(
        [&nLeft](int, CNode& peer) { peer.talk = std::make_unique<CLongList>(nLeft); });
    network.signals.ProcessMessages.connect([&](CNode&) {
        // Set to 0 by the thread that raises the signal, while the test's thread just clears the
        // flag. Returning true keeps the connection.
        nLeft = fSlow ? nLeft : 0;
        return true;
    });
    network.StartListening();
    const CRawConnection peer(network.Endpoint());
    AskUntilNothingIsTaken(peer);
    EXPECT_LT(network.ReadTotalBytesReceived(), 1'200'000U);
    fSlow = false;
    WaitUntil([&] { return network.ReadTotalBytesReceived() > 1'200'000U; });
}

TEST_F(PeerNetwork, NoticesThatAPeerHasLeftWhileItHasNoRoomForMore)
{
    CTestNetwork network;
    network.options.nMaxReceiveBufferBytes = 10'000;
    std::atomic<bool> fBusy{true};
    network.OnMessage = [&](CNode&, CReceivedMessage&) { WaitUntil([&] { return !fBusy; }); };
    network.StartListening();
    {
        CRawConnection peer(network.Endpoint());
        // About 100'000 bytes, ten times the limit, while the handler is held up by the first
        // message.
        for (int i = 0; i < 100; ++i)
            peer.Send(MessageBytes("ask", 1000));
        // The peer leaves when this scope ends, which must not be before the node has read up to
        // its limit.
        WaitUntil([&] { return network.ReadTotalBytesReceived() > 10'000; });
    }
    WaitUntil([&] { return network.Peers().empty(); });
    // Cleared after the peer is gone. Earlier, the node could have made room, read on and found
    // the end that way.
    fBusy = false;
}

TEST_F(PeerNetwork, ReadsWhileItHasMuchToSend)
{
    // More than the system buffers on its way. If each side waited for the other to read first, nothing would ever move
    // again.
    constexpr int kBlocks = 30;
    CTestNetwork a, b;
    // Each side queues 30 blocks of 1'000'000 bytes, so the limit of 100'000'000 is never what
    // holds them up.
    a.options.nMaxSendBufferBytes = b.options.nMaxSendBufferBytes = 100'000'000;
    std::atomic<int> nBlocks{0};
    // The comparison adds 1 for a block and 0 for other messages, such as the versions. Both
    // handlers raise the same counter.
    a.OnMessage =
        b.OnMessage = [&](CNode&, CReceivedMessage& message) { nBlocks += message.hdr.CommandText() == "block"; };
    a.Start();
    b.StartListening();
    const CNodeHandle ends[] = {a.Connect(b), b.OnlyPeer()};
    const std::vector<unsigned char> block(1'000'000);
    for (int i = 0; i < kBlocks; ++i)
        for (const CNodeHandle& end : ends)
            end->PushMessage("block", block);
    WaitUntil([&] { return nBlocks == 2 * kBlocks; });
}

TEST_F(PeerNetwork, EndsConnectionsFromManyThreadsAtOnce)
{
    CTestNetwork a, b;
    a.Start();
    b.StartListening();
    std::atomic<int> nBegun{0}, nEnded{0};
    a.signals.InitializeNode.connect([&](int, const CNode&) { ++nBegun; });
    a.signals.FinalizeNode.connect([&](int) { ++nEnded; });

    // New connections get the descriptors of those that end at the same time.
    std::vector<std::thread> threads;
    for (int nThread = 0; nThread < 4; ++nThread) {
        threads.emplace_back([&] {
            for (int i = 0; i < 50; ++i) {
                a.Connect(b);
                // The list also holds peers of the other three threads, so one peer may be closed
                // by several threads at once. Its end must still be told once.
                for (const CNodeHandle& peer : a.Peers()) {
                    peer->PushMessage("ping", uint64_t{1});
                    peer->CloseSocketAndDisconnect();
                }
            }
        });
    }
    for (std::thread& thread : threads)
        thread.join();
    // 4 threads with 50 connections each make 200.
    WaitUntil([&] { return nEnded == 200 && b.Peers().empty(); });
    EXPECT_EQ(nBegun, 200);
}

TEST_F(PeerNetwork, KeepsAPeerAliveForItsLastUser)
{
    CTestNetwork a, b;
    std::atomic<int> nEnded{0};
    a.signals.FinalizeNode.connect([&](int) { ++nEnded; });
    a.Start();
    b.StartListening();
    CNodeHandle peer = a.Connect(b);
    peer->CloseSocketAndDisconnect();
    // The peer is off the list now, and the handle is what still keeps it.
    WaitUntil([&] { return a.Peers().empty(); });
    // Using a peer whose socket is closed must be possible for as long as somebody holds it.
    peer->PushMessage("ping", uint64_t{1});
    // FinalizeNode waits for the last handle, so the number stays 0 until the reset below.
    EXPECT_EQ(nEnded, 0);
    peer.reset();
    WaitUntil([&] { return nEnded == 1; });
}

TEST_F(PeerNetwork, LeavesAPeerThatNobodyUses)
{
    CTestNetwork a, b;
    std::atomic<int> nMessages{0};
    b.OnMessage = [&](CNode&, CReceivedMessage&) { ++nMessages; };
    a.Start();
    b.StartListening();
    // Without fOutboundNetworkPeer, the connection is to last just as long as this handle.
    CNodeHandle user = a.Connect(b, {.fOutboundNetworkPeer = false});
    const CNodeHandle wanted = a.Connect(b);
    WaitUntil([&] { return nMessages == 2; });
    EXPECT_EQ(a.Peers().size(), 2U);
    user.reset();
    // Makes the socket thread look at its peers now instead of at the end of its wait.
    a.WakeSocketThread();
    WaitUntil([&] { return a.Peers().size() == 1; });
    EXPECT_EQ(a.Peers()[0], wanted);
}

TEST_F(PeerNetwork, StopsUnderLoad)
{
    for (int i = 0; i < 5; ++i) {
        CTestNetwork a, b;
        // Each message brings forth another, so the traffic does not die down by itself and the
        // stop falls into the midst of it.
        const auto Answer = [](CNode& peer, CReceivedMessage&) { peer.PushMessage("ping", std::string(1000, 'x')); };
        a.OnMessage = b.OnMessage = Answer;
        a.Start();
        b.StartListening();
        for (int nPeer = 0; nPeer < 20; ++nPeer)
            a.Connect(b);
        WaitUntil([&] { return b.ReadTotalBytesReceived() > 1'000'000; });
        a.Stop();
        // Checked without waiting, so the peers must be gone by the time that Stop returns.
        EXPECT_TRUE(a.Peers().empty());
    }
}

TEST_F(PeerNetwork, ChoosesWhoMayConnect)
{
    CTestNetwork network;
    network.options.maxConnections = 18; // two besides those that we make
    network.StartListening();
    const CNetworkAddress home("127.0.0.1");
    network.banList.BanAddress(home, BanReason::ManuallyAdded);
    EXPECT_EQ(CRawConnection(network.Endpoint()).ReadToEnd(), 0U) << "banned";
    // The ban stays in place. That the next two get in shows that the whitelist outweighs it.
    network.AddWhitelistRange(CNetworkSubnet(home));
    const CRawConnection one(network.Endpoint()), two(network.Endpoint());
    WaitUntil([&] { return network.Peers().size() == 2; });
    EXPECT_TRUE(network.Peers()[0]->fWhitelistedPeer);
    // This one comes from the whitelisted address too, which does not help when both places are
    // taken.
    EXPECT_EQ(CRawConnection(network.Endpoint()).ReadToEnd(), 0U) << "full";
    EXPECT_EQ(network.Peers().size(), 2U);
}

TEST_F(PeerNetwork, LeavesSilentPeers)
{
    CTestNetwork network;
    // The start is read once, when the lambda is made. Later calls count from it and not from the
    // time that an earlier call has set.
    const auto SetClock = [&, nStart = GetTime()](int64_t nSeconds) {
        SetMockTime(nStart + nSeconds);
        network.WakeSocketThread();
    };
    SetClock(0);
    std::atomic<int> nPings{0};
    network.OnMessage = [&](CNode& peer, CReceivedMessage&) {
        // No versions are exchanged here, so the handler enters one itself.
        peer.nPeerVersion = PROTOCOL_VERSION;
        peer.PushMessage("pong");
        ++nPings;
    };
    network.StartListening();
    const CRawConnection silent(network.Endpoint());
    CRawConnection talking(network.Endpoint());
    WaitUntil([&] { return network.Peers().size() == 2; });

    // After the second answer, at least one whole round has seen the new time.
    SetClock(60);
    for (int nPing = 1; nPing <= 2; ++nPing) {
        talking.Send(MessageBytes("ping"));
        WaitUntil([&] { return nPings == nPing; });
    }
    EXPECT_EQ(network.Peers().size(), 2U);
    // A peer that has sent nothing is kept at 60 seconds and must be gone at 61.
    SetClock(61);
    WaitUntil([&] { return network.Peers().size() == 1; });
    EXPECT_TRUE(silent.HasEnded());
    // The other peer was last heard at second 60, so this makes 1201 seconds of silence.
    SetClock(60 + 1201);
    WaitUntil([&] { return network.Peers().empty(); });
    // The mock time would otherwise stay for the tests that follow.
    SetMockTime(0);
}

// Strangers cannot delay what it hears, and it cannot hurry that itself.
TEST_F(PeerNetwork, GivesThePeerThatItHasCalledItsTurnByTheClock)
{
    constexpr size_t kStrangers = 10;
    std::atomic<int> nRounds{0}, nTurns{0};
    CTestNetwork network, called;
    network.signals.SendMessages.connect([&](CNode& peer, bool fTrickle) {
        nTurns += fTrickle && !peer.fIncoming ? 1 : 0;
        // There is one peer that the network has called, so its calls count the rounds.
        nRounds += peer.fIncoming ? 0 : 1;
    });
    called.StartListening();
    network.StartListening();
    // A deque leaves its elements where they are when it grows at the end, so the connections need
    // not be movable.
    std::deque<CRawConnection> strangers;
    while (strangers.size() < kStrangers)
        strangers.emplace_back(network.Endpoint());
    WaitUntil([&] { return network.Peers().size() == kStrangers; });
    network.Connect(called);
    WaitUntil([&] { return nRounds >= 20; });
    // By lot among eleven peers it would get about 2 of 20 rounds. More than 10 means that its
    // turns come from the clock.
    EXPECT_GT(nTurns, 10);

    const CNodeHandle peer = called.OnlyPeer();
    nTurns = nRounds = 0;
    while (nRounds < 500) {
        peer->PushMessage("hurry");
        SleepMillis(1);
    }
    // A turn in each hurried round would make about 500. The lot gives about 500 / 11 = 45, and
    // the clock adds at most ten a second.
    EXPECT_LT(nTurns, 250);
}

TEST_F(PeerNetwork, WaitsForFreeDescriptorsWithoutHaste)
{
    const CTestDataDirectory directory;
    CTestNetwork network;
    network.StartListening();
    // Written now, so that the log file is open before descriptors run out.
    LogFormat("The log has its descriptor.\n");

    // The connection takes the last descriptor, so the node gets none for its side.
    CSocket socket = OpenSocket(network.Endpoint());
    rlimit limitBefore;
    getrlimit(RLIMIT_NOFILE, &limitBefore);
    // The limit is one more than the highest number that may be given out. If the socket has 20,
    // the limit is 21, and as the system gives the lowest free number, those below 20 are taken.
    const rlimit limit{static_cast<rlim_t>(socket.Descriptor()) + 1, limitBefore.rlim_max};
    setrlimit(RLIMIT_NOFILE, &limit);
    BeginConnecting(socket, network.Endpoint());
    // Time for many failed attempts, if the node tried again without a pause.
    SleepMillis(50);
    // Lifted before the log is read, since that takes a descriptor too.
    setrlimit(RLIMIT_NOFILE, &limitBefore);

    WaitUntil([&] { return network.Peers().size() == 1; });
    std::string strLog;
    ASSERT_TRUE(ReadWholeFile(GetDataDirectory() / "debug.log", strLog));
    size_t nFailures = 0;
    for (size_t n = 0; (n = strLog.find("accept failed", n)) != strLog.npos; ++n)
        ++nFailures;
    EXPECT_LE(nFailures, 3U);
}

TEST_F(PeerNetwork, KeepsFewNamesForEachOfManyPeersThatNameMuch)
{
    CTestNetwork network;
    std::vector<std::unique_ptr<CNode>> peers;
    const auto HaveAnotherNameMuch = [&] {
        CNode& peer = *peers.emplace_back(std::make_unique<CNode>(network, CSocket(), CPeerOrigin{}));
        const size_t nBefore = network.nScheduledRequests;
        for (uint64_t n = 0; n < 50'000; ++n)
            peer.ScheduleRepeatedRequest({MSG_BLOCK, uint256(n)}, 1);
        // What was added, not what was named: names beyond the peer's share do not raise the
        // total.
        return network.nScheduledRequests - nBefore;
    };
    // The first two get all they name. With 100'000 names held, the third has to make do with few.
    while (peers.size() < 2)
        EXPECT_EQ(HaveAnotherNameMuch(), 50'000u);
    EXPECT_LT(HaveAnotherNameMuch(), 2000u);

    // It is still asked for what is new, and for payments that others have named and not sent.
    const auto IsAskedFor = [&](const CInv& inv) {
        const size_t nBefore = network.nScheduledRequests;
        peers.back()->ScheduleInventoryRequest(inv);
        return network.nScheduledRequests > nBefore;
    };
    const CInv ping(MSG_MASTERNODE_PING, uint256(1));
    EXPECT_TRUE(IsAskedFor(ping));
    CInv tx(MSG_TX, {});
    for (uint64_t n = 0; n < 3000; ++n) {
        tx.hash = uint256(n);
        peers.front()->ScheduleInventoryRequest(tx);
        EXPECT_TRUE(IsAskedFor(tx));
    }
    // The hash is still that of the last round, 2999, which this peer has named already.
    EXPECT_FALSE(IsAskedFor(tx)) << "once is enough";
    size_t nDue = 0;
    while (peers.back()->TakeDueRequest(GetTimeUs()))
        ++nDue;
    // They are due at the present time, although the first peer named the same payments before.
    EXPECT_GT(nDue, 1000u) << "there is no room to wait for all";
    network.requestTimes.Schedule({MSG_MASTERNODE_PING, uint256(2)});
    // The request was scheduled without this peer, so its naming the same ping adds nothing.
    EXPECT_FALSE(IsAskedFor({MSG_MASTERNODE_PING, uint256(2)}));

    // At the latest possible time everything is due, so this empties the first peer's list and
    // makes room for the next one.
    while (peers.front()->TakeDueRequest(INT64_MAX)) {
    }
    EXPECT_GT(HaveAnotherNameMuch(), 40'000u);
    peers.clear();
    // Peers give back what they still hold when they are destroyed, or the total would fill up for
    // good.
    EXPECT_EQ(network.nScheduledRequests, 0u);
}
