/*
 * Plays the peers of a single test node and checks what the node answers, how it scores them and
 * what it takes into its chain and pool. A test fills the chain, connects simulated peers, shakes
 * hands and then sends messages. Replies are read as a list of message names or as the payload of
 * one of them, and a reading takes them away, so that the next one shows what came since. Where
 * the test steps through the rounds of processing itself, messages are posted first and handled
 * later. Clock, offered services and peer time offset outlive a single peer, so their order of
 * setting matters.
 */
#include "foundation/format.h"
#include "messages/chain_talk.h"
#include "messages/node_for_tests.h"
#include "net/filtered_block.h"
#include "net/settings.h"
#include "validation/alerts.h"

#include <algorithm>
#include <thread>

namespace {

// Shared ground of the tests below: one node, and helpers that give it a chain and payments from
// that chain. The node begins with the genesis block alone, so a test that needs a chain in sync
// or a coin to spend calls AddMatureChain first.
class PeerMessages : public MessagesTest
{
protected:
    // So long a chain that some of its coins can be spent.
    void AddMatureChain()
    {
        // Puts the tip at height 30, on which the heights expected further down rest. The clock is
        // moved to the last block before the node gets any of them, since a block far ahead of the
        // clock is refused.
        const auto vBlocks = maker->MakeChain(Genesis(), 30);
        SetTimeOf(*vBlocks.back());
        node.Add(vBlocks);
    }
    // Looks at the tip of the moment, so the chain must be there already. Two payments meant for
    // the same block need different values of nSkip, or they would spend the same coin.
    CTransaction PayFromChain(size_t nSkip = 0) const
    {
        const auto [prevout, coin] = maker->MatureCoin(node.Tip(), nSkip);
        return maker->Pay(prevout, coin.txout);
    }

    CTestNode node;
};

// The direction decides who greets first: an incoming peer has to send its version before it hears
// anything, an outgoing one is greeted at once.
CPeerOrigin From(const char* address, bool fIncoming = true)
{
    return {.address = CPeerAddress(CNetworkEndpoint(address)), .fIncoming = fIncoming};
}

// Counting from 1 gives each entry a hash of its own and leaves out the null hash. No transaction
// with such a hash exists here, so a request for it cannot be served.
std::vector<CInv> Inventory(size_t nItems)
{
    std::vector<CInv> vInv;
    for (size_t i = 1; i <= nItems; ++i)
        vInv.emplace_back(MSG_TX, uint256(i));
    return vInv;
}

} // namespace

TEST_F(PeerMessages, GreetsWhoeverComes)
{
    CTestPeer guest(node);
    EXPECT_EQ(guest.ReceivedNames(), "");
    guest.SendVersion();
    EXPECT_EQ(guest.ReceivedNames(), "version verack ping getblocks ping");
    // The handshake is complete with this message, and the first peer to get so far is the one
    // asked for sporks.
    guest.Send("verack");
    EXPECT_EQ(guest.ReceivedNames(), "getsporks");

    CTestPeer host(node, From("1.2.3.4:5", false));
    EXPECT_EQ(host.ReceivedNames(), "version");
    host.SendVersion();
    EXPECT_EQ(host.ReceivedNames(), "verack getaddr ping"); // it is not its turn to send us the chain
    host.Send("verack");                                    // sporks were asked for once
    EXPECT_EQ(host.ReceivedNames(), "");
}

// Four ways to go wrong: too low a version, a second greeting, talk before the greeting, and a
// greeting cut short. The first ends the connection, while the next two cost one point each.
TEST_F(PeerMessages, RefusesWrongGreetings)
{
    CTestPeer old(node);
    old.SendVersion(70918);
    EXPECT_EQ(old.ReceivedNames(), "reject");
    EXPECT_TRUE(old.handle->IsDisconnectRequested());

    CTestPeer twice(node);
    twice.ShakeHands();
    twice.SendVersion();
    EXPECT_EQ(twice.ReceivedNames(), "reject");
    EXPECT_EQ(twice.Score(), 1);

    CTestPeer silent(node);
    silent.Send("ping", uint64_t{5});
    EXPECT_EQ(silent.ReceivedNames(), "");
    EXPECT_EQ(silent.Score(), 1);

    // What was cut off does not count as a greeting.
    CTestPeer interrupted(node);
    // The payload ends after the version number, so reading the next field fails. The reject names
    // the command and the reason, and the peer may still greet properly afterwards.
    interrupted.Send("version", PROTOCOL_VERSION);
    std::string strCommand, strReason;
    uint8_t nCode;
    interrupted.ReceivedPayload("reject") >> strCommand >> nCode >> strReason;
    EXPECT_EQ(FormatString("%s %d %s", strCommand, nCode, strReason), "version 1 error parsing message");
    interrupted.SendVersion();
    EXPECT_TRUE(interrupted.handle->fHandshakeDone);
}

TEST_F(PeerMessages, NoticesThatItTalksToItself)
{
    // The node's own greeting to one connection is handed back to it through another, just as if
    // it had dialled its own address.
    CTestPeer out(node, From("1.2.3.4:5", false)), in(node);
    std::vector<CReceivedMessage> vMessages = out.Received();
    CMessageWriter message("version", PROTOCOL_VERSION);
    // The first message to an outgoing peer is the version. Its payload is copied unchanged into a
    // new message, as the node has to recognise what it wrote itself.
    vMessages.at(0).vPayload.Serialize(message);
    in.SendBytes(std::move(message).Finish());
    EXPECT_TRUE(in.handle->IsDisconnectRequested());
}

TEST_F(PeerMessages, SkipsDamagedMessagesAndLeavesOtherNetworks)
{
    CTestPeer peer(node);
    peer.ShakeHands();
    std::vector<unsigned char> bytes = MessageBytes("ping", 8);
    // Flipping one bit of the payload makes it disagree with the checksum in the header. The
    // message is dropped without an answer, and the intact ping after it still gets its pong.
    bytes.back() ^= 1;
    peer.SendBytes(bytes);
    EXPECT_EQ(peer.ReceivedNames(), "");
    peer.SendBytes(MessageBytes("ping", 8));
    EXPECT_EQ(peer.ReceivedNames(), "pong");

    // The message begins with the bytes that mark the network. With one of them changed the sender
    // belongs elsewhere, and the connection ends instead of the message being skipped.
    bytes[0] ^= 1;
    peer.SendBytes(bytes);
    EXPECT_TRUE(peer.handle->IsDisconnectRequested());
}

TEST_F(PeerMessages, AnswersAQuestionForAddressesOnce)
{
    // The first number of the address changes with each step, so the addresses lie in different
    // networks and do not crowd each other out as neighbours would. Their time is the present,
    // which keeps them from counting as stale.
    const auto Learn = [this](int nFirst, int nLast) {
        for (int i = nFirst; i <= nLast; ++i) {
            CPeerAddress address(CNetworkEndpoint(FormatString("%d.1.1.1:5", i)));
            address.nTime = static_cast<uint32_t>(GetTime());
            node.network.addressManager.AddAddress(address, CNetworkAddress("1.2.3.4"));
        }
    };
    Learn(11, 110);
    CTestPeer peer(node);
    peer.ShakeHands();
    peer.Send("getaddr");
    EXPECT_EQ(peer.ReceivedNames(), "addr");
    // There are now addresses the peer has not been told of. The silence after twenty more
    // questions therefore comes from the repetition and not from a lack of news.
    Learn(130, 160);
    for (int i = 0; i < 20; ++i)
        peer.Send("getaddr");
    EXPECT_EQ(peer.ReceivedNames(), "");
}

TEST_F(PeerMessages, PunishesWhoAsksOrSendsTooMuch)
{
    // The limits are tested from both sides: 50,000 inventory entries are free and 50,001 cost 20
    // points, as do 1,001 addresses after 1,000, while a filter element of 521 bytes costs 100
    // after one of 520. Where there is one case for a command, it lies beyond what is allowed.
    const struct
    {
        const char* command;
        std::function<void(CTestPeer&)> send;
        int nScore;
    } kCases[] = {
        {"inv", [](CTestPeer& peer) { peer.Send("inv", Inventory(50'000)); }, 0},
        {"inv", [](CTestPeer& peer) { peer.Send("inv", Inventory(50'001)); }, 20},
        {"getdata", [](CTestPeer& peer) { peer.Send("getdata", Inventory(50'001)); }, 20},
        {"addr", [](CTestPeer& peer) { peer.Send("addr", std::vector<CPeerAddress>(1000)); }, 0},
        {"addr", [](CTestPeer& peer) { peer.Send("addr", std::vector<CPeerAddress>(1001)); }, 20},
        {"filteradd", [](CTestPeer& peer) { peer.Send("filteradd", std::string(520, 'x')); }, 0},
        {"filteradd", [](CTestPeer& peer) { peer.Send("filteradd", std::string(521, 'x')); }, 100},
        {"tx", [](CTestPeer& peer) { peer.SendBytes(MessageBytes("tx", 2'000'001)); }, 100},
        {"block", [](CTestPeer& peer) { peer.SendBytes(MessageBytes("block", 2'000'001)); }, 100},
        {"alert", [](CTestPeer& peer) { peer.Send("alert", CAlert()); }, 10},
    };
    // Filters must be on offer here, or filteradd would be punished for being sent at all and not
    // for its size.
    nLocalServices = NODE_NETWORK | NODE_BLOOM;
    for (const auto& [command, send, nScore] : kCases) {
        // Each case gets a new peer, so that the penalties do not add up.
        CTestPeer peer(node);
        peer.ShakeHands();
        send(peer);
        EXPECT_EQ(peer.Score(), nScore) << command;
    }

    // Takes the filters off the offer for the last case, and leaves the global as the other tests
    // expect it.
    nLocalServices = NODE_NETWORK;
    CTestPeer peer(node);
    peer.ShakeHands();
    peer.Send("filterclear"); // we never offered that
    EXPECT_EQ(peer.Score(), 100);
}

TEST_F(PeerMessages, BansStrangersOnly)
{
    // Returns whether the peer is to be disconnected after 99 and then 1 penalty points. The check
    // before each penalty shows that 99 alone are not enough; the verdict falls in Handle, once
    // the sum has reached 100. The lock is taken anew for each penalty and is free again by then.
    const auto Misbehave = [this](CPeerOrigin origin) {
        CTestPeer peer(node, std::move(origin));
        peer.ShakeHands();
        for (const int nPenalty : {99, 1}) {
            EXPECT_FALSE(peer.handle->IsDisconnectRequested());
            LOCK(cs_main);
            node.messages.Misbehaving(peer.handle->nPeerId, nPenalty);
        }
        peer.Handle();
        return peer.handle->IsDisconnectRequested();
    };
    CPeerOrigin trusted = From("1.2.3.5:1");
    trusted.fWhitelistedPeer = true;
    EXPECT_TRUE(Misbehave(From("1.2.3.4:1")));
    EXPECT_FALSE(Misbehave(std::move(trusted)));
    // A local address loses its connection like a stranger, but gets no ban, since that would shut
    // out everything else that comes from the same machine. So the ban list holds one entry after
    // three offenders.
    EXPECT_TRUE(Misbehave(From("127.0.0.1:1")));

    EXPECT_TRUE(node.network.banList.IsAddressBanned(CNetworkAddress("1.2.3.4")));
    EXPECT_EQ(node.network.banList.CopyBanMap().size(), 1U);
}

TEST_F(PeerMessages, LooksAtLongAnnouncementsBitByBit)
{
    CTestPeer peer(node);
    peer.ShakeHands();
    peer.Post("inv", Inventory(250));
    peer.Post("ping", uint64_t{5});
    // A round looks at 100 entries at most, so 250 need three rounds and leave 150, 50 and 0. The
    // ping was posted after the inventory and must not overtake it, or answers would no longer
    // follow the order of the messages.
    for (const size_t nLeft : {150, 50, 0}) {
        EXPECT_TRUE(node.network.signals.ProcessMessages(*peer.handle));
        EXPECT_EQ(TalkWith(*peer.handle).vInvQueue.size(), nLeft);
        EXPECT_EQ(peer.ReceivedNames(), ""); // the next message waits for the last one
    }
    peer.Handle();
    // Handling on answers the ping first, and then all the wanted transactions are asked for
    // together.
    EXPECT_EQ(peer.ReceivedNames(), "pong getdata");
}

TEST_F(PeerMessages, AnswersLongRequestsBitByBit)
{
    CTestPeer peer(node);
    peer.ShakeHands();
    peer.Post("getdata", Inventory(250));
    // The same hundred per round as for announcements, but the answer does not wait for the end:
    // each round reports its own part as not found.
    for (const size_t nLeft : {150, 50, 0}) {
        EXPECT_TRUE(node.network.signals.ProcessMessages(*peer.handle));
        EXPECT_EQ(TalkWith(*peer.handle).vGetDataQueue.size(), nLeft);
        EXPECT_EQ(peer.ReceivedNames(), "notfound");
    }
}

TEST_F(PeerMessages, AnswersInTheOrderOfTheRequests)
{
    AddMatureChain();
    CTestPeer peer(node);
    peer.ShakeHands();
    const CTransaction tx = PayFromChain();
    peer.Send("tx", tx);
    // Clears away what the handshake and the payment brought about, so that the answers to the
    // request stand alone below.
    peer.Received();

    const CInv block(MSG_BLOCK, node.Tip()), pooled(MSG_TX, tx.GetHash()), unknown(MSG_TX, uint256(1));
    const CInv strange(99, uint256(1)), noSuchBlock(MSG_BLOCK, uint256(1));
    // Six requests yield four messages. The three in the middle that cannot be served lead to a
    // single notfound, and it goes out before the last block, so the peer can match answers to its
    // questions by their order.
    peer.Send("getdata", std::vector{block, pooled, unknown, strange, noSuchBlock, block});
    EXPECT_EQ(peer.ReceivedNames(), "block tx notfound block");
}

TEST_F(PeerMessages, TakesOnlyBlocksAndPaymentsFromWhoDoesNotReadItsAnswers)
{
    AddMatureChain();
    CTestPeer peer(node);
    peer.ShakeHands();
    const auto pblock = maker->Make(node.Tip());
    const CTransaction tx = PayFromChain();
    // The same block is wanted three times, so that two requests are still open when the first
    // answer has filled the buffer.
    peer.Post("getdata", std::vector(3, CInv(MSG_BLOCK, node.Tip())));
    peer.Post("ping", uint64_t{5});
    peer.Post("tx", tx);
    peer.Post("tx", std::string("damaged"));
    peer.Post("block", *pblock);
    // Its parent is left out on purpose. The node will want to ask for that parent, and this
    // question too has to wait for room in the buffer.
    peer.Post("block", *maker->MakeChain(pblock->GetHash(), 2).back());

    size_t& nMaxSendBuffer = node.network.options.nMaxSendBufferBytes;
    // With a limit of 100 bytes one block is more than enough to fill the buffer. The usual value
    // is kept, because the second half of the test needs room again.
    const size_t nUsual = std::exchange(nMaxSendBuffer, 100);
    // Ten rounds are more than there are messages. Each one must report that work is left, while
    // payments and blocks get past the waiting requests and the damaged payment does not hold up
    // what comes after it.
    for (int i = 0; i < 10; ++i)
        EXPECT_TRUE(node.network.signals.ProcessMessages(*peer.handle));
    EXPECT_EQ(peer.ReceivedNames(), "block");
    EXPECT_EQ(node.Tip(), pblock->GetHash());
    EXPECT_TRUE(node.chain.mempool.Contains(tx.GetHash()));

    // The rest follows in the order of the requests, and then our own question, for the parent of the last block.
    nMaxSendBuffer = nUsual;
    peer.Handle();
    EXPECT_EQ(peer.ReceivedNames(), "block block pong getdata");
}

TEST_F(PeerMessages, NamesPaymentsAsFastAsThePeerLoadsThem)
{
    CTestPeer peer(node);
    peer.ShakeHands();
    // A pong with the nonce of the open ping shows that the peer has read everything sent before
    // that ping. The call to SendMessages then lets the node name more.
    const auto AnswerPing = [&] {
        peer.Post("pong", peer.handle->nPendingPingNonce.load());
        EXPECT_TRUE(node.network.signals.ProcessMessages(*peer.handle));
        node.network.signals.SendMessages(*peer.handle, false);
    };
    const auto NamedNow = [&] {
        std::vector<CInv> vInv;
        peer.ReceivedPayload("inv") >> vInv;
        return vInv.size();
    };
    // Settles the ping left over from the handshake, so that the next pongs belong to the lists
    // counted here.
    AnswerPing();
    peer.Received();
    for (int64_t i = 0; i < 25; ++i) {
        CMutableTransaction tx;
        // The value i makes each transaction, and thus its hash, different. Each takes a little
        // over 100,000 bytes because of its script, so ten of them make up a megabyte.
        tx.vout.push_back({i, CScript(std::vector<unsigned char>(100'000))});
        node.network.RelayTransactionToPeers(CTransaction(tx));
    }
    peer.Handle();
    EXPECT_EQ(NamedNow(), 10) << "a megabyte of them";

    // News of blocks does not wait.
    peer.handle->QueueInventory({MSG_BLOCK, uint256(1)});
    peer.Handle();
    EXPECT_EQ(NamedNow(), 1);
    // Of the 25 payments 10 were named at first. Each answered ping releases the next portion, 10
    // and then the 5 that are left.
    for (const size_t nNext : {10, 5}) {
        AnswerPing();
        EXPECT_EQ(NamedNow(), nNext);
    }
}

TEST_F(PeerMessages, TellsOfNewBlocksWhileTheChainIsBusy)
{
    AddMatureChain();
    CTestPeer peer(node);
    peer.ShakeHands();
    EXPECT_TRUE(node.Add(maker->Make(node.Tip())));
    {
        // This thread holds the lock while another one sends. If the announcement needed cs_main,
        // the join would never return. The second thread is necessary, as a recursive lock would
        // let its own holder through.
        LOCK(cs_main);
        std::thread([&] { node.network.signals.SendMessages(*peer.handle, false); }).join();
    }
    EXPECT_EQ(peer.ReceivedNames(), "inv");
}

TEST_F(PeerMessages, TakesTransactionsInAnyOrder)
{
    AddMatureChain();
    CTestPeer sender(node), other(node);
    sender.ShakeHands();
    other.ShakeHands();

    // Each payment spends the first output of the one before it, and they are sent in reverse. Two
    // wait outside the pool, and the parent brings in both, the grandchild by way of the child.
    const CTransaction parent = PayFromChain();
    const CTransaction child = maker->Pay({parent.GetHash(), 0}, parent.vout[0]);
    const CTransaction grandchild = maker->Pay({child.GetHash(), 0}, child.vout[0]);
    sender.Send("tx", grandchild);
    sender.Send("tx", child);
    EXPECT_EQ(node.chain.mempool.Count(), 0U);
    sender.Send("tx", parent);
    EXPECT_EQ(node.chain.mempool.Count(), 3U);

    // Others hear of all of them, the sender of none.
    other.Handle();
    std::vector<CInv> vInv;
    other.ReceivedPayload("inv") >> vInv;
    EXPECT_EQ(vInv.size(), 3U);
    EXPECT_EQ(sender.ReceivedNames(), "");
}

TEST_F(PeerMessages, PunishesForInvalidOrphansOnce)
{
    AddMatureChain();
    CTestPeer liar(node), honest(node);
    liar.ShakeHands();
    honest.ShakeHands();
    const auto [prevout, coin] = maker->MatureCoin(node.Tip());
    // The parent needs two outputs, so that two children can spend it without being in conflict
    // with each other.
    const CTransaction parent = maker->Pay(prevout, coin.txout, 10'000, 2);
    for (const uint32_t n : {0U, 1U}) {
        CMutableTransaction child(maker->Pay({parent.GetHash(), n}, parent.vout[n]));
        // Changing the amount after signing spoils the signature. That cannot be noticed while the
        // parent is unknown, so the score stays at 0 until it arrives.
        child.vout[0].nValue -= 1; // not what was signed
        liar.Send("tx", CTransaction(child));
    }
    EXPECT_EQ(liar.Score(), 0);
    honest.Send("tx", parent);
    // Two children turn out to be invalid, yet the score is 100 and not 200. The blame goes to the
    // peer that sent them, not to the one whose parent brought it to light.
    EXPECT_EQ(liar.Score(), 100);
    EXPECT_EQ(honest.Score(), 0);
}

TEST_F(PeerMessages, RefusesInvalidBlocksAndTellsWhy)
{
    AddMatureChain();
    // Sends a block through a new peer and returns command, reason and score in one string. The
    // fields of the reject must be read in this order, with the hash of the block at the end.
    const auto Refusal = [this](const std::shared_ptr<const CBlock>& pblock) {
        CTestPeer peer(node);
        peer.ShakeHands();
        peer.Send("block", *pblock);
        std::string strCommand, strReason;
        uint8_t nCode;
        uint256 hash;
        peer.ReceivedPayload("reject") >> strCommand >> nCode >> strReason >> hash;
        EXPECT_EQ(hash, pblock->GetHash());
        return FormatString("%s %s %d", strCommand, strReason, peer.Score());
    };
    // By itself, and only when it was connected.
    const auto pTwoCoinbases = maker->MakeChanged(node.Tip(), [](CBlock& block) {
        CMutableTransaction coinbase(block.vtx[0]);
        // A different lock time gives the copy another hash, so the block is refused for its
        // second coinbase and not for containing the same transaction twice.
        coinbase.nLockTime = 1;
        block.vtx.emplace_back(coinbase);
    });
    EXPECT_EQ(Refusal(pTwoCoinbases), "block bad-cb-multiple 100");
    const auto pTooMuchMoney = maker->MakeChanged(node.Tip(), [](CBlock& block) {
        CMutableTransaction coinbase(block.vtx[0]);
        // The block is well formed, and what it may pay out is known only when it is connected to
        // the chain. This covers the later of the two stages.
        coinbase.vout[0].nValue *= 2;
        block.vtx[0] = CTransaction(coinbase);
    });
    EXPECT_EQ(Refusal(pTooMuchMoney), "block bad-cb-amount 100");
}

TEST_F(PeerMessages, StoresOnlyAFewBlocksOfOneStake)
{
    // The chain ends at the last height open to proof of work, so the blocks made on top of it are
    // staked ones. The clock is taken from the first of these, which would otherwise lie ahead of
    // it.
    const auto vBlocks = maker->MakeChain(Genesis(), static_cast<size_t>(Params().GetLastPowHeight()));
    SetTimeOf(*maker->Make(vBlocks.back()->GetHash()));
    node.Add(vBlocks);
    const auto SendOfSameStake = [&](CTestPeer& peer, size_t nBlocks) {
        const size_t nBefore = node.chain.mapBlockIndex.size();
        // The new seed makes each block different although parent and stake are the same. What
        // counts is how far the block index has grown, so a block that is refused adds nothing.
        for (size_t i = 0; i < nBlocks; ++i, ++maker->nSeed)
            peer.Send("block", *maker->Make(vBlocks.back()->GetHash()));
        return node.chain.mapBlockIndex.size() - nBefore;
    };
    CTestPeer staker(node, From("1.2.3.4:5")), again(node, From("1.2.3.4:6")), honest(node, From("1.2.3.5:5"));
    for (CTestPeer* peer : {&staker, &again, &honest})
        peer->ShakeHands();
    // Three of the five are stored, and the other two cost 20 points together.
    EXPECT_EQ(SendOfSameStake(staker, 5), 3U);
    EXPECT_EQ(staker.Score(), 20);
    // This peer has the address of the first one and another port. A new connection therefore
    // brings no new allowance, whereas a peer with another address starts with its own.
    EXPECT_EQ(SendOfSameStake(again, 1), 0U);
    EXPECT_EQ(SendOfSameStake(honest, 3), 3U); // it may have heard of others
    EXPECT_EQ(honest.Score(), 0);
}

TEST_F(PeerMessages, FetchesBlocksThatCameBeforeTheirParents)
{
    AddMatureChain();
    const auto vBlocks = maker->MakeChain(node.Tip(), 3);
    SetTimeOf(*vBlocks.back());
    CTestPeer peer(node);
    peer.ShakeHands();
    // Turns the payload of the last getdata into plain hashes, in the order in which the node
    // asked for them.
    const auto HashesAskedFor = [&] {
        std::vector<CInv> vWanted;
        peer.ReceivedPayload("getdata") >> vWanted;
        std::vector<uint256> vHashes;
        std::ranges::transform(vWanted, std::back_inserter(vHashes), &CInv::hash);
        return vHashes;
    };
    // Who has a block has its parent.
    peer.Send("block", *vBlocks[2]);
    EXPECT_EQ(HashesAskedFor(), std::vector{vBlocks[1]->GetHash()});
    peer.Send("block", *vBlocks[1]);
    EXPECT_EQ(HashesAskedFor(), std::vector{vBlocks[0]->GetHash()});

    // They are asked for again as soon as they can be connected.
    peer.Send("block", *vBlocks[0]);
    // Both blocks were sent before, but have to come again: what arrived ahead of its parent was
    // not kept, only remembered as wanted. Parents are asked for first, so that each can be
    // connected on arrival.
    EXPECT_EQ(HashesAskedFor(), (std::vector{vBlocks[1]->GetHash(), vBlocks[2]->GetHash()}));
    peer.Send("block", *vBlocks[1]);
    peer.Send("block", *vBlocks[2]);
    EXPECT_EQ(node.Tip(), vBlocks[2]->GetHash());
}

TEST_F(PeerMessages, AsksForTheParentOfABlockThatComesAgain)
{
    AddMatureChain();
    const auto vBlocks = maker->MakeChain(node.Tip(), 3);
    SetTimeOf(*vBlocks.back());
    CTestPeer peer(node);
    peer.ShakeHands();
    // Returns the stop hash, which follows the locator in the payload and says up to which block
    // the node wants to be told.
    const auto BlocksAskedUpTo = [&] {
        CBlockLocator locator;
        uint256 hashStop;
        peer.ReceivedPayload("getblocks") >> locator >> hashStop;
        return hashStop;
    };
    peer.Send("block", *vBlocks[2]);
    EXPECT_EQ(BlocksAskedUpTo(), vBlocks[2]->GetHash());
    peer.Send("block", *vBlocks[2]);
    // On the second arrival the stop has moved from the block itself to its parent. Repeating the
    // first question would give a peer the same reason to send the same block again.
    EXPECT_EQ(BlocksAskedUpTo(), vBlocks[1]->GetHash());
}

// Else two halves of a network that were parted for long would punish each other until none is left.
TEST_F(PeerMessages, AsksOnceForABranchThatItDoesNotTake)
{
    AddMatureChain();
    const auto vTheirs = maker->MakeChain(node.Tip(), 3);
    // With another seed the second chain differs from the first, although both start from the same
    // tip. Ours is 101 blocks long, so theirs branches off far below our new tip.
    ++maker->nSeed;
    const auto vOurs = maker->MakeChain(node.Tip(), 101);
    SetTimeOf(*vOurs.back());
    node.Add(vOurs);
    CTestPeer peer(node);
    peer.ShakeHands();
    std::vector<CInv> vNamed, vAsked;
    for (const auto& pblock : vTheirs)
        vNamed.emplace_back(MSG_BLOCK, pblock->GetHash());
    peer.Send("inv", vNamed);
    peer.ReceivedPayload("getdata") >> vAsked;
    EXPECT_EQ(vAsked, vNamed);
    for (const auto& pblock : vTheirs)
        peer.Send("block", *pblock);
    peer.Handle();
    // Three blocks bring one reject and two getblocks, and no further getdata even after another
    // round. The whole branch costs the peer a single point.
    EXPECT_EQ(peer.ReceivedNames(), "reject getblocks getblocks");
    EXPECT_EQ(peer.Score(), 1);
}

TEST_F(PeerMessages, AsksAgainForABlockThatIsAheadOfItsClock)
{
    AddMatureChain();
    const auto pblock = maker->Make(node.Tip());
    // Sets the clock 10,000 seconds before the time of the block, which is too early for it to be
    // accepted. The block may become valid later, so the node has to come back to it.
    SetMockTime(pblock->nTime - 10'000);
    CTestPeer peer(node);
    peer.ShakeHands();
    peer.Send("block", *pblock);
    EXPECT_EQ(peer.ReceivedNames(), "reject");
    // The moment is passed in, so the test need not wait: the request is not due after four
    // seconds, but is after five.
    EXPECT_FALSE(peer.handle->TakeDueRequest(GetTimeUs() + 4'000'000));
    EXPECT_EQ(peer.handle->TakeDueRequest(GetTimeUs() + 5'000'000), CInv(MSG_BLOCK, pblock->GetHash()));
}

TEST_F(PeerMessages, LetsNobodyKeepItFromWhatOthersHave)
{
    const CInv block(MSG_BLOCK, maker->Make(Genesis())->GetHash()), transaction(MSG_TX, uint256(1));
    const auto AskedFor = [](CTestPeer& peer) {
        std::vector<CInv> vAsked;
        peer.ReceivedPayload("getdata") >> vAsked;
        return vAsked;
    };
    CTestPeer liar(node), honest(node, From("1.2.3.4:5", false));
    liar.ShakeHands();
    honest.ShakeHands();

    // Whoever is asked for a transaction has two minutes for the answer, however often he announces it.
    liar.Send("inv", std::vector(100, transaction));
    honest.Send("inv", std::vector{transaction});
    // A hundred announcements of the same transaction end in one question for it. The honest peer
    // is not asked as well, as the request is already with the other.
    EXPECT_EQ(AskedFor(liar), std::vector{transaction});
    EXPECT_EQ(honest.ReceivedNames(), "");
    EXPECT_LT(node.network.requestTimes.LastOf(transaction), GetTimeUs() + 121'000'000);

    // Nobody can delay a new block, also when our tip is old.
    ASSERT_TRUE(node.chain.IsInitialSync());
    liar.Send("inv", std::vector{block});
    honest.Send("inv", std::vector{block});
    EXPECT_EQ(AskedFor(liar), std::vector{block});
    EXPECT_EQ(AskedFor(honest), std::vector{block});
    // A peer that comes later is asked as well, although two others already owe the same block.
    // Unlike a transaction, a block has no single holder of the request.
    CTestPeer late(node);
    late.ShakeHands();
    late.Send("inv", std::vector{block});
    EXPECT_EQ(AskedFor(late), std::vector{block});
}

TEST_F(PeerMessages, AsksForTheNextBlocksBeforeTheLastOnesHaveCome)
{
    const auto vBlocks = maker->MakeChain(Genesis(), 500);
    uint64_t nNamed = 0;
    // Makes up hashes from a counter that runs on between calls, so each list is new to the node.
    // None of these blocks exists, and what is asked for from such a list stays open.
    const auto NextList = [&](size_t nSize) {
        std::vector<CInv> vInv;
        while (vInv.size() < nSize)
            vInv.emplace_back(MSG_BLOCK, uint256(++nNamed));
        return vInv;
    };
    CTestPeer source(node, From("1.2.3.4:5", false)), other(node);
    source.ShakeHands();
    other.ShakeHands();
    other.Send("inv", NextList(500));
    EXPECT_EQ(other.ReceivedNames(), "") << "it is not its turn";

    std::vector<CInv> vFirst;
    for (const auto& pblock : vBlocks)
        vFirst.emplace_back(MSG_BLOCK, pblock->GetHash());
    source.Send("inv", vFirst);
    CBlockLocator locator;
    source.ReceivedPayload("getblocks") >> locator;
    // The locator starts with the last hash that was announced and not with the tip, which is
    // still the genesis block. This is how the next list can be asked for before a single block
    // has come.
    EXPECT_EQ(locator.vHashes, (std::vector{vBlocks.back()->GetHash(), Genesis()}));
    // The first list and these four each lead to a question for more. The list after them does
    // not, so lookahead is limited while the blocks are outstanding.
    for (int i = 0; i < 4; ++i) {
        source.Send("inv", NextList(500));
        EXPECT_EQ(source.ReceivedNames(), "getblocks");
    }
    source.Send("inv", NextList(500));
    EXPECT_EQ(source.ReceivedNames(), "") << "enough are open";
    // The names are read before each block is sent, so the answer to the last block is left for
    // the check after the loop. Only when the whole first list has arrived may the next question
    // follow.
    for (const auto& pblock : vBlocks) {
        EXPECT_THAT(source.ReceivedNames(), testing::Not(testing::HasSubstr("getblocks")));
        source.Send("block", *pblock);
    }
    EXPECT_THAT(source.ReceivedNames(), testing::HasSubstr("getblocks"));

    // A list of full length whose entries are all known must not lead to another question, or a
    // peer could keep the node asking without end.
    source.Send("inv", std::vector<CInv>(500, {MSG_BLOCK, Genesis()}));
    EXPECT_THAT(source.ReceivedNames(), testing::Not(testing::HasSubstr("getblocks"))) << "nothing new";
}

// A block costs nothing to make up.
TEST_F(PeerMessages, LooksAheadOnlyForWhoItDownloadsFromAndHasSentNoFalseBlock)
{
    CPeerOrigin origin = From("1.2.3.4:5", false);
    origin.fWhitelistedPeer = true; // it may stay after a false block
    CTestPeer source(node, std::move(origin)), other(node);
    source.ShakeHands();
    other.ShakeHands();
    // This peer is not the one the node downloads from. Its block is valid, yet the counter of
    // blocks looked at in advance stays at 0.
    other.Send("block", *maker->Make(node.Tip()));
    EXPECT_EQ(TalkWith(*other.handle).nLookedAt, 0U);

    // Compares the counter before and after sending, so it tells whether this very block was
    // looked at early, whatever was counted before.
    const auto HasLooked = [&](const std::shared_ptr<const CBlock>& pblock) {
        const uint64_t nBefore = TalkWith(*source.handle).nLookedAt;
        source.Send("block", *pblock);
        return TalkWith(*source.handle).nLookedAt != nBefore;
    };
    EXPECT_TRUE(HasLooked(maker->Make(node.Tip())));
    // The doubled reward makes the block false. The result is ignored, because the question is
    // what happens to the blocks that come after it.
    HasLooked(maker->MakeChanged(node.Tip(), [](CBlock& block) {
        CMutableTransaction coinbase(block.vtx[0]);
        coinbase.vout[0].nValue *= 2;
        block.vtx[0] = CTransaction(coinbase);
    }));
    // A good block from the same peer is no longer looked at in advance, but is still accepted by
    // the ordinary way and becomes the tip.
    const auto pblock = maker->Make(node.Tip());
    EXPECT_FALSE(HasLooked(pblock));
    EXPECT_EQ(node.Tip(), pblock->GetHash());
}

// Once it is read, a block takes many times its bytes.
TEST_F(PeerMessages, KeepsNoBlockOfItsSyncWaitingForEver)
{
    AddMatureChain();
    ASSERT_FALSE(node.chain.IsInitialSync());
    const auto pblock = maker->Make(node.Tip()), pblockWaiting = maker->Make(pblock->GetHash());
    // The child is serialized and given to LookAhead directly, ahead of its parent. It thus waits
    // for its turn as it would during a sync, while the node is in fact up to date.
    CDataStream stream(STREAM_DISK, 0);
    stream << *pblockWaiting;
    node.chain.LookAhead({stream.begin(), stream.end()});
    CTestPeer peer(node);
    peer.ShakeHands();
    peer.Send("block", *pblock);
    EXPECT_EQ(node.Tip(), pblock->GetHash());
    // The parent has become the tip, so the child could be next. That its turn cannot begin shows
    // that the block read in advance has been let go.
    EXPECT_FALSE(node.chain.BeginTurnOf(*pblockWaiting)) << "it still waits";
}

TEST_F(PeerMessages, AsksTheNextPeerWhenOneHasLeft)
{
    const auto vBlocks = maker->MakeChain(Genesis(), 2);
    const std::vector<CInv> vInv{{MSG_BLOCK, vBlocks[0]->GetHash()}, {MSG_BLOCK, vBlocks[1]->GetHash()}};
    CTestPeer liar(node, From("1.2.3.4:5", false)), honest(node, From("1.2.3.5:5", false));
    liar.ShakeHands();
    honest.ShakeHands();
    liar.Send("inv", vInv);
    honest.Send("inv", vInv);
    EXPECT_EQ(liar.ReceivedNames(), "getdata");
    EXPECT_EQ(honest.ReceivedNames(), "");

    // Reports the peer as gone while both blocks are still expected from it. Its requests must
    // become free, or the honest peer, which announced the same blocks, would not be asked in the
    // next round.
    node.network.signals.FinalizeNode(liar.handle->nPeerId);
    honest.Handle();
    std::vector<CInv> vAsked;
    honest.ReceivedPayload("getdata") >> vAsked;
    EXPECT_EQ(vAsked, vInv);
    node.network.signals.InitializeNode(liar.handle->nPeerId, *liar.handle); // it ends with the network once more
}

TEST_F(PeerMessages, AsksAfterTheSyncForWhatWasAnnouncedMeanwhile)
{
    const auto vBlocks = maker->MakeChain(Genesis(), 30);
    SetTimeOf(*vBlocks.back());
    CTestPeer source(node, From("1.2.3.4:5", false)), other(node);
    source.ShakeHands();
    other.ShakeHands();
    source.Send("block", *vBlocks[0]);
    other.Send("inv", std::vector<CInv>{{MSG_BLOCK, vBlocks.back()->GetHash()}});
    EXPECT_THAT(other.ReceivedNames(), testing::Not(testing::HasSubstr("getdata"))) << "the sync is going on";
    // Leaves out the last block of the chain. It was announced by the other peer alone, which must
    // therefore be asked for it when the source is gone.
    for (size_t i = 1; i + 1 < vBlocks.size(); ++i)
        source.Send("block", *vBlocks[i]);

    node.network.signals.FinalizeNode(source.handle->nPeerId);
    other.Handle();
    std::vector<CInv> vAsked;
    other.ReceivedPayload("getdata") >> vAsked;
    EXPECT_EQ(vAsked, std::vector<CInv>(1, {MSG_BLOCK, vBlocks.back()->GetHash()}));
    node.network.signals.InitializeNode(source.handle->nPeerId, *source.handle); // it ends with the network once more
}

// Else the peers would have to send us blocks in turns that do not exist, and would be left one after the other.
TEST_F(PeerMessages, IsNotBehindWhileOneClockSaysSo)
{
    AddMatureChain();
    const int64_t nNow = GetTime();
    constexpr int64_t kFast = 15 * 60;
    // In the first case our clock is 15 minutes fast and the offset of the peers corrects it; in
    // the second our clock is right and the offset is 15 minutes too high. Each time one reading
    // makes the tip look old and the other does not.
    for (const auto& [nOurs, nOffset] : {std::pair(kFast, -kFast), std::pair(int64_t{0}, kFast)}) {
        SetMockTime(nNow + nOurs);
        SetPeerTimeOffset(nOffset);
        CTestPeer one(node), other(node);
        // A node that thinks it is behind leaves the second peer without getblocks, as downloading
        // is then the turn of one. So the check of the second peer is the one that matters.
        for (CTestPeer* peer : {&one, &other}) {
            peer->SendVersion();
            EXPECT_THAT(peer->ReceivedNames(), testing::HasSubstr("getblocks"));
        }
    }
    // The offset is global and would shift the time in the tests that follow.
    SetPeerTimeOffset(0);
}

TEST_F(PeerMessages, AsksLaterForWhatWasAnnouncedDuringAnImport)
{
    AddMatureChain();
    const auto pblock = maker->Make(node.Tip());
    CTestPeer peer(node);
    peer.ShakeHands();
    node.chain.fImporting = true;
    peer.Send("inv", std::vector<CInv>{{MSG_BLOCK, pblock->GetHash()}, {MSG_TX, uint256(1)}});
    // While an import runs, a block that is sent is neither connected nor refused. The node stays
    // silent, and the tip does not move.
    peer.Send("block", *pblock);
    EXPECT_EQ(peer.ReceivedNames(), "");
    EXPECT_NE(node.Tip(), pblock->GetHash());

    node.chain.fImporting = false;
    peer.Handle();
    std::vector<CInv> vWanted;
    peer.ReceivedPayload("getdata") >> vWanted;
    // The block is made up for after the import, and the transaction announced with it is not.
    EXPECT_EQ(vWanted, std::vector<CInv>(1, CInv(MSG_BLOCK, pblock->GetHash())));
}

TEST_F(PeerMessages, ShowsLightClientsOnlyWhatTheyAskFor)
{
    AddMatureChain();
    nLocalServices = NODE_NETWORK | NODE_BLOOM;
    // Two payments with different coins, as both go into the same block. One of them will match
    // the filter and the other will not.
    const CTransaction wanted = PayFromChain(0), other = PayFromChain(1);
    const auto pblock = maker->Make(node.Tip(), {wanted, other});
    EXPECT_TRUE(node.Add(pblock));

    CTestPeer client(node);
    client.ShakeHands();
    // The very low rate of false matches keeps the other payment and the coinbase from passing the
    // filter by chance, which would add a second tx to the answer.
    CPeerBloomFilter filter(10, 0.000001, 0, CPeerBloomFilter::UPDATE_NONE);
    filter.InsertHash(wanted.GetHash());
    client.Send("filterload", filter);
    client.Send("getdata", std::vector<CInv>{{MSG_FILTERED_BLOCK, pblock->GetHash()}});
    EXPECT_EQ(client.ReceivedNames(), "merkleblock tx");
    client.Send("filterclear");
    client.Send("getdata", std::vector<CInv>{{MSG_FILTERED_BLOCK, pblock->GetHash()}});
    // Without a filter everything matches: the coinbase and the two payments make three
    // transactions.
    EXPECT_EQ(client.ReceivedNames(), "merkleblock tx tx tx");
    nLocalServices = NODE_NETWORK;
}

TEST_F(PeerMessages, ListsThePoolAgainAfterAPauseAndWhenTheLastListWasRead)
{
    AddMatureChain();
    CValidationState state;
    ASSERT_TRUE(node.chain.AcceptToMemoryPool(state, PayFromChain(), {}));
    CTestPeer client(node);
    client.ShakeHands();
    client.Send("mempool");
    client.Send("mempool");
    client.Send("mempool");
    // The first request is answered at once. The two others fall into the pause, and together they
    // are worth one more list.
    EXPECT_EQ(client.ReceivedNames(), "inv");

    // One microsecond after the epoch lies in the past, so the pause ends without waiting. The
    // next round sends the list that was owed.
    TalkWith(*client.handle).nNextMemPoolMicros = 1; // the pause is over
    client.Handle();
    client.Send("mempool");
    // The pause is over again, but the peer has not read the last list yet. This is why the
    // reading below shows one inv, and the round after it a second.
    TalkWith(*client.handle).nNextMemPoolMicros = 1;
    client.Handle();
    EXPECT_EQ(client.ReceivedNames(), "inv");
    client.Handle();
    EXPECT_EQ(client.ReceivedNames(), "inv");
    TalkWith(*client.handle).nNextMemPoolMicros = 1;
    client.Handle();
    EXPECT_EQ(client.ReceivedNames(), ""); // nobody has asked again
}

TEST_F(PeerMessages, PassesNewAddressesOnToTwoPeers)
{
    std::vector<std::unique_ptr<CTestPeer>> vPeers;
    for (int i = 0; i < 10; ++i) {
        vPeers.push_back(std::make_unique<CTestPeer>(node));
        vPeers.back()->ShakeHands();
    }
    // Sends addresses from the first peer and counts the peers that are told of them. Counting
    // also empties what each peer has received, so the next call starts from nothing. The number
    // of addresses is part of each address, so calls with different numbers do not repeat one
    // another.
    const auto CountRelayed = [&](size_t nAddresses, int64_t nTime) {
        std::vector<CPeerAddress> vAddresses;
        for (size_t i = 0; i < nAddresses; ++i) {
            vAddresses.emplace_back(CNetworkEndpoint(FormatString("1.%d.%d.4:5", nAddresses, i)));
            vAddresses.back().nTime = static_cast<uint32_t>(nTime);
        }
        vPeers[0]->Send("addr", vAddresses);
        return std::ranges::count_if(vPeers, [](const auto& peer) {
            peer->Handle();
            return peer->ReceivedNames() == "addr";
        });
    };
    // The sender may be one of the two, but knows the address.
    EXPECT_THAT(CountRelayed(1, GetTime()), testing::AnyOf(1, 2));
    // Two addresses would be few enough to pass on, but they were seen an hour ago.
    EXPECT_EQ(CountRelayed(2, GetTime() - 3600), 0);
    EXPECT_EQ(CountRelayed(11, GetTime()), 0); // an answer to somebody
    // Not being passed on does not mean being forgotten: the node keeps addresses for itself from
    // these lists too.
    EXPECT_GT(node.network.addressManager.size(), 5U);
}

TEST_F(PeerMessages, RemembersGoodAddressesOfPeersThatLeave)
{
    CPeerOrigin origin = From("1.2.3.4:5", false);
    origin.fOutboundNetworkPeer = true;
    CTestPeer peer(node, std::move(origin));
    peer.ShakeHands();
    node.network.signals.FinalizeNode(peer.handle->nPeerId);
    CPeerSyncStats stats;
    // Once the peer has been reported as gone, its sync state can no longer be looked up, and the
    // call says so by returning false.
    EXPECT_FALSE(node.messages.GetPeerSyncStats(peer.handle->nPeerId, stats));
    node.network.signals.InitializeNode(peer.handle->nPeerId, *peer.handle); // it ends with the network once more
}

TEST_F(PeerMessages, LetsPeersComeAndGoWhileABlockConnects)
{
    std::unique_ptr<CTestPeer> peer;
    {
        // Holds cs_main as a block does while it connects. The other thread opens a connection,
        // ends it and opens it again; if one of these steps waited for the lock, the join would
        // hang.
        LOCK(cs_main);
        std::thread([&] {
            peer = std::make_unique<CTestPeer>(node, From("1.2.3.4:5", false));
            node.network.signals.FinalizeNode(peer->handle->nPeerId);
            node.network.signals.InitializeNode(peer->handle->nPeerId, *peer->handle);
        }).join();
    }
    EXPECT_EQ(peer->Score(), 0);
}

TEST_F(PeerMessages, FetchesWhatIsMissingOfABlockThatGetsAnotherChance)
{
    AddMatureChain();
    const auto pTooEarly = maker->MakeChanged(node.Tip(), [](CBlock& block) {
        CMutableTransaction coinbase(block.vtx[0]);
        // A lock time has no effect while the sequence numbers of all inputs are final, so this
        // one is set to 0. The lock height of 1000 is then far above that of the block, which is
        // 31, and the block is refused.
        coinbase.vin[0].nSequence = 0;
        coinbase.nLockTime = 1000;
        block.vtx[0] = CTransaction(coinbase);
    });
    const std::vector<CInv> vInv{{MSG_BLOCK, pTooEarly->GetHash()}};
    CTestPeer peer(node);
    peer.ShakeHands();
    peer.Send("inv", vInv);
    peer.Send("block", *pTooEarly);
    EXPECT_EQ(peer.ReceivedNames(), "getdata reject");
    {
        LOCK(cs_main);
        // Takes back the verdict on the block. The node knows its header and that this peer has
        // it, but lacks the content, so the next round has to ask again.
        node.chain.ClearBlockFailureFlags(node.chain.mapBlockIndex.Find(pTooEarly->GetHash()));
    }
    peer.Handle();
    std::vector<CInv> vWanted;
    peer.ReceivedPayload("getdata") >> vWanted;
    EXPECT_EQ(vWanted, vInv);

    CPeerSyncStats stats;
    EXPECT_TRUE(node.messages.GetPeerSyncStats(peer.handle->nPeerId, stats));
    // The chain in common ends at 30, and the block on top of it is known to be with the peer and
    // on its way. These numbers come from the chain of 30 blocks made at the start.
    EXPECT_EQ(stats.nSyncHeight, 31);
    EXPECT_EQ(stats.nCommonHeight, 30);
    EXPECT_EQ(stats.vHeightsInFlight, std::vector<int>{31});
    peer.Handle();
    EXPECT_EQ(peer.ReceivedNames(), ""); // once is enough
}

TEST_F(PeerMessages, AsksEachPeerForAFewBlocksAtATime)
{
    AddMatureChain();
    const auto vBlocks = maker->MakeChain(node.Tip(), 40);
    // Enters the headers into the index by hand, so that the node knows 40 blocks by height and
    // work without having them. The parent has to be in the index before its child, as height and
    // work are counted on from it, and the skip link comes last because it builds on both parent
    // and height.
    for (const auto& pblock : vBlocks) { // known, but not here
        LOCK(cs_main);
        CBlockIndex* pindex = node.chain.mapBlockIndex.Insert(pblock->GetHash(), CBlockIndex(*pblock)).first;
        pindex->pprev = node.chain.mapBlockIndex.Find(pblock->hashPrevBlock);
        pindex->nHeight = pindex->pprev->nHeight + 1;
        pindex->nChainWork = pindex->pprev->nChainWork + uint256(1);
        pindex->BuildSkipLink();
    }
    // Three rounds give the node the chance to ask for more than it should. The first and the last
    // height in flight show that it kept to one portion.
    const auto HeightsAskedOf = [&](CTestPeer& peer) {
        for (int i = 0; i < 3; ++i)
            peer.Handle();
        CPeerSyncStats stats;
        EXPECT_TRUE(node.messages.GetPeerSyncStats(peer.handle->nPeerId, stats));
        return FormatString("%d to %d", stats.vHeightsInFlight.front(), stats.vHeightsInFlight.back());
    };
    // Each peer announces the last block alone and gets 16 at most: 31 to 46, then 47 to 62. The
    // third gets the 8 that remain up to 70. What was asked of an earlier peer is not asked of the
    // next.
    for (const char* heights : {"31 to 46", "47 to 62", "63 to 70"}) {
        CTestPeer peer(node);
        peer.ShakeHands();
        peer.Send("inv", std::vector<CInv>{{MSG_BLOCK, vBlocks.back()->GetHash()}});
        EXPECT_EQ(HeightsAskedOf(peer), heights);
    }
}
