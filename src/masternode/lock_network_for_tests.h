/*
 * Simulates a whole network of nodes with blocks, payments, votes and proofs that travel with
 * random delays, so that tests can check that a payment once called final stays so. Everything
 * hangs on one queue of events: At adds to it, and Run takes the earliest one and sets the mocked
 * clock. Tell hands an object to a node, and PassOn collects what that node then announces and
 * queues it for the neighbours, so news spreads by itself. Each PassOn ends in NoteFinal, which
 * compares what the node calls final with what was final before. Chance comes from one generator,
 * seeded by the test run.
 */
#pragma once

#include "masternode/lock_voting.h"
#include "masternode/locks_for_tests.h"
#include "masternode/masternodes_for_tests.h"
#include "mining/block_template.h"
#include "mining/mining_hooks.h"
#include "net/received_messages.h"
#include "script/signature_checker.h"
#include "script/signing.h"
#include "support/block_maker.h"
#include "support/temporary_directory.h"
#include "validation/chain_state.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <functional>
#include <map>
#include <memory>
#include <random>
#include <set>
#include <string>
#include <tuple>
#include <utility>
#include <vector>

// Whole networks of nodes, and somebody who tries to have his coins back: two of the twelve masternodes are his. They
// vote for everything whenever he likes.

constexpr uint32_t kMasternodes = 12;
// Masternodes 0 to 9 belong to the nodes with the same numbers. The other two, 10 and 11, have no
// node here; VoteFor casts their votes.
constexpr uint32_t kHonest = 10;
constexpr size_t kVoters = CInstantLocks::VOTERS;
// Nodes 0 to 9 have a masternode, 10 to 13 stake unless a test changes that, and 13 is the shop as
// well.
constexpr size_t kNodes = 14; // those of the honest masternodes, and those who stake. The last one is also a shop.
constexpr int64_t kLongestApart = 120'000;

// A base of the fixture and not a member: bases are built first, and the block maker and the nodes
// need the parameters of the chosen network.
struct CLockNetworkChoice
{
    CLockNetworkChoice()
    {
        SelectNetworkParams(NET_UNITTEST);
        GetModifiableParams().SetPowCheckSkipped(true);
    }
};

// One node with its own chain, pool, list, locks and voting, which the chain reaches through the
// hooks below. Two peers replace the sockets: messages come in as if from ear, and what the node
// wants to spread gathers in the inventory queue of mouth.
class CTestLockNode : public CChainHooks
{
public:
    CTestLockNode()
    {
        EXPECT_TRUE(chain.LoadBlockIndexDB() && chain.LoadBlockIndex());
        for (const CNodeHandle& peer : {ear, mouth}) {
            peer->nPeerVersion = PROTOCOL_VERSION;
            peer->fAcceptsTxRelay = true;
        }
        voting.AddMessages(messages);
    }

    bool IsSporkEnabled(int) const override { return true; }
    uint256 InstantLockOn(const COutPoint& out) const override { return locks.InstantLockOn(out); }
    bool MayBeMined(const CTransaction& tx, int64_t nTime) const override { return voting.MayBeMined(tx, nTime); }
    void NotePooled(const CTransaction& tx) override { voting.NotePooled(tx); }
    bool NoteRefused(const CTransaction& tx) override { return voting.NoteRefused(tx); }
    void NoteReturned(const CTransaction& tx) override { voting.NoteReturned(tx); }

    // Payments are looked up in the pool alone, so one that has left the pool counts as unknown.
    // Other kinds must be registered, because FindObjectKind gives null for a kind that it lacks.
    bool IsKnown(const CInv& inv) const
    {
        return inv.type == MSG_TX ? chain.mempool.Contains(inv.hash)
                                  : messages.FindObjectKind(inv.type)->IsKnown(inv.hash);
    }
    // As it goes over the wire. Empty when the node has not got it any more.
    CDataStream Serve(const CInv& inv)
    {
        if (inv.type == MSG_TX) {
            const auto bytes = network.relayCache.Find(inv);
            return bytes ? *bytes : CDataStream(STREAM_NETWORK, PROTOCOL_VERSION);
        }
        // Leftovers must go first, because the first message that is read after Serve is taken for
        // the answer.
        ear->TakeUnsentBytes(); // it asks for more about masternodes
        messages.FindObjectKind(inv.type)->Serve(*ear, inv.hash);
        CReceivedMessages received;
        received.Append(ear->TakeUnsentBytes());
        const std::optional<CReceivedMessage> message = received.Take(PROTOCOL_VERSION);
        return message ? message->vPayload : CDataStream(STREAM_NETWORK, PROTOCOL_VERSION);
    }
    // A payment goes to the pool and is relayed if accepted; anything else goes through its
    // message handler. A penalty on either way fails the test: no node may punish another for
    // passing on what it has taken itself.
    void Take(const CInv& inv, CDataStream payload)
    {
        if (inv.type != MSG_TX) {
            // Empties the buffer, so that NoteAsked sees just the requests that this message leads
            // to.
            ear->TakeUnsentBytes();
            (*messages.FindMessage(inv.type == MSG_TXLOCK_VOTE   ? "txlvote"
                                   : inv.type == MSG_SPEND_PROOF ? "spendproof"
                                                                 : "ix"))(
                *ear, payload, [](int nPenalty) { ADD_FAILURE() << "punished with " << nPenalty; });
            return NoteAsked();
        }
        CTransaction tx;
        payload >> tx;
        LOCK(cs_main);
        CValidationState state;
        if (chain.AcceptToMemoryPool(state, tx, {}))
            network.RelayTransactionToPeers(tx);
        EXPECT_EQ(state.GetBanScore(), 0) << state.GetRejectReason();
    }
    // A node that misses something asks for it with "getdata". Such a request is kept in asked
    // until Answer takes it; other messages are dropped.
    void NoteAsked()
    {
        CReceivedMessages received;
        received.Append(ear->TakeUnsentBytes());
        while (std::optional<CReceivedMessage> message = received.Take(PROTOCOL_VERSION))
            if (message->hdr.CommandText() == "getdata")
                message->vPayload >> asked;
    }
    // Takes the queue away, so that an announcement is passed on once. Kinds without a registered
    // handler are removed here, since IsKnown and Serve could not look them up.
    std::vector<CInv> TakeAnnounced()
    {
        std::vector<CInv> announced = std::exchange(mouth->vInventoryQueue, {});
        std::erase_if(announced, [this](const CInv& inv) { // nobody here asks for masternodes
            return inv.type != MSG_TX && messages.FindObjectKind(inv.type) == nullptr;
        });
        return announced;
    }

    CTemporaryDirectory folder;
    CValidationSignals signals;
    CPeerNetwork network;
    const CNodeHandle ear = network.AddPeer(CSocket(), {.fIncoming = true});
    // Kept apart from ear: what came in through ear may count as known to that peer, and would
    // then not be queued for it.
    const CNodeHandle mouth = network.AddPeer(CSocket(), {.fIncoming = true});
    std::vector<CInv> asked; // of whoever has told it something
    CSporkManager sporks{network};
    // The hooks reach into locks and voting, which are built later. The chain must therefore not
    // call them before the body of the constructor, where the block index is loaded.
    CChainState chain{{.directory = folder.path(), .fInMemory = true}, signals, *this};
    CViewWithCollaterals view{chain};
    CMasternodeMan list{view, sporks, network};
    CInstantLocks locks{[this](int nLockHeight) { return list.ListLockVoters(nLockHeight, 0, 20); }};
    // TellOfMasternodes sets it for the nodes of honest masternodes, and Leave clears it. The
    // voting asks for it through the callback below, so a change counts from the next question on.
    std::optional<CMasternodeVoter> voter;
    CLockVoting voting{locks,
                       chain,
                       view,
                       list,
                       sporks,
                       network,
                       {.IsBlockchainSynced = [] { return true; }, .GetVoter = [this] { return voter; }}};
    CLayerMessages messages;
};

// One clock for all: what happens when, in milliseconds.
class InstantLockNetwork : public testing::Test, CLockNetworkChoice
{
protected:
    InstantLockNetwork()
    {
        for (size_t i = 0; i < kNodes; ++i)
            nodes.push_back(std::make_unique<CTestLockNode>());
        thief = std::make_unique<CTestLockNode>();
        MakeCoins();
        // The clock starts 601 seconds after the newest block, so the coins must have been made
        // before this line.
        nMillis = (int64_t{nodes[0]->chain.GetTip()->nTime} + 601) * 1000;
        for (uint32_t n = 0; n < kMasternodes; ++n)
            masternodes.emplace_back(n + 1);
        for (size_t i = 0; i < kNodes; ++i)
            TellOfMasternodes(i);
    }
    ~InstantLockNetwork() override { SetMockTime(0); }

    void TellOfMasternodes(size_t iNode)
    {
        CTestLockNode& node = *nodes[iNode];
        // The announcements date from 1,600 seconds before the pings, so that the masternodes have
        // been listed for a while when they ping. The second call puts the clock back to the
        // present.
        SetMockTime(nMillis / 1000 - 1'600);
        for (const CTestMasternode& mn : masternodes) {
            node.view.collaterals[mn.vin.prevout] = {mn.Collateral(), 1};
            EXPECT_TRUE(node.list.TakeAnnouncement(mn.Announcement(node.view)).fAccepted);
        }
        SetMockTime(nMillis / 1000);
        for (const CTestMasternode& mn : masternodes)
            EXPECT_TRUE(node.list.TakePing(mn.Ping(node.view)).fAccepted);
        if (iNode < kHonest)
            node.voter = {masternodes[iNode].vin.prevout, masternodes[iNode].keyMasternode};
        node.voting.FollowMasternodes();
        // What the node would announce about this is thrown away, because every node is told
        // directly.
        node.TakeAnnounced();
    }
    // It has forgotten all but the chain.
    void BeginAnew(size_t iNode)
    {
        const uint256 hashTip = nodes[iNode]->chain.GetTip()->GetBlockHash();
        // The old node's promises go with it. They are kept by its address, which a later node
        // might get again, and that one would then be blamed for what it has never said.
        std::erase_if(finalSince, [&](const auto& item) { return item.first.first == nodes[iNode].get(); });
        nodes[iNode] = std::make_unique<CTestLockNode>();
        GiveBlock(*nodes[iNode], hashTip);
        TellOfMasternodes(iNode);
    }

    // Blocks 15 to 44 have 40 coins each.
    void MakeCoins()
    {
        std::vector<std::pair<COutPoint, CTxOut>> rewards;
        uint256 hashTip = Params().HashGenesisBlock();
        for (int nHeight = 1; nHeight <= 50; ++nHeight) {
            std::vector<CTransaction> vtx;
            if (nHeight >= 15 && nHeight < 45) {
                // The first entry of rewards comes from block 1, so block 15 takes entry 3, the
                // reward of block 4. Each block spends a reward that is 11 blocks older than
                // itself.
                const auto& [prevout, txout] = rewards[static_cast<size_t>(nHeight) - 12];
                vtx.push_back(maker.Pay(prevout, txout, 10'000, 1'000));
                for (uint32_t n = 0; n < 40; ++n)
                    coins.emplace_back(COutPoint(vtx[0].GetHash(), n), vtx[0].vout[n]);
            }
            const auto pblock = maker.Make(hashTip, vtx);
            rewards.emplace_back(COutPoint(pblock->vtx[0].GetHash(), 0), pblock->vtx[0].vout[0]);
            hashTip = pblock->GetHash();
            blocks[hashTip] = pblock;
            for (const auto& node : nodes)
                GiveBlock(*node, hashTip);
            GiveBlock(*thief, hashTip);
        }
        // The voters for a coin depend on its height. Shuffling mixes the heights, so coins taken
        // one after the other have different voters.
        std::ranges::shuffle(coins, random);
    }

    // Both ends are included: Random(0, 1) tosses a coin, and Random(0, 9) is 0 once in ten times
    // on average.
    int64_t Random(int64_t nFirst, int64_t nLast)
    {
        return std::uniform_int_distribution<int64_t>(nFirst, nLast)(random);
    }
    using Coins = std::vector<std::pair<COutPoint, CTxOut>>;
    // Taken from the end and removed, so payments share a coin only if a test wants it. There are
    // 30 blocks with 40 coins each, 1,200 in all, and nCount must not be more than what is left.
    Coins TakeCoins(size_t nCount)
    {
        const Coins taken(coins.end() - static_cast<ptrdiff_t>(nCount), coins.end());
        coins.resize(coins.size() - nCount);
        return taken;
    }
    // The first output gets the sum less the fee, and each note moves 1,000,000 from it to an
    // output of its own, so the fee stays the same. Signing comes last because SIGHASH_ALL covers
    // the outputs. Another fee for the same coins gives another hash, which is how rivals are
    // made.
    CTransaction Pay(const Coins& spent, CAmount nFee = 1'000'000, size_t nNotes = 0)
    {
        CMutableTransaction tx;
        CAmount nValue = -nFee;
        for (const auto& [prevout, txout] : spent) {
            tx.vin.emplace_back(prevout);
            nValue += txout.nValue;
        }
        const CKeyID id = masternodes[0].keyCollateral.DerivePubKey().GetID();
        tx.vout.emplace_back(nValue, BuildScriptForDestination(id));
        for (; nNotes > 0; --nNotes)
            tx.vout.emplace_back(1'000'000, BuildScriptForDestination(id)), tx.vout[0].nValue -= 1'000'000;
        for (uint32_t i = 0; i < spent.size(); ++i)
            EXPECT_TRUE(SignTxInput(maker.Keys(), spent[i].second.scriptPubKey, tx, i, SIGHASH_ALL));
        payments.emplace_back(tx);
        return payments.back();
    }

    // Events.

    void At(int64_t nDelay, std::function<void()> event)
    {
        // The counter keeps events of the same millisecond in the order in which they were added.
        // It also makes the keys unique; a map would drop a second event with an equal key.
        events.emplace(std::pair(nMillis + nDelay, nNextEvent++), std::move(event));
    }
    void Run(int64_t nSeconds)
    {
        // Events at the very end still run, and so do those that an event adds before the end.
        // Later ones wait for the next Run.
        const int64_t nEnd = nMillis + nSeconds * 1000;
        while (!events.empty() && events.begin()->first.first <= nEnd) {
            // Taken out of the map before the call, because the event may add others, and its
            // function must live until it returns.
            const auto event = events.extract(events.begin());
            nMillis = event.key().first;
            // The nodes see whole seconds only. What comes first within a second is decided by the
            // queue.
            SetMockTime(nMillis / 1000);
            event.mapped()();
        }
        nMillis = nEnd;
        SetMockTime(nMillis / 1000);
    }

    // Says whom a node tells its news, in one of three layouts. Links need not go both ways. In
    // the usual ring of 14, node 12 tells 13, 1, 2 and 7.
    std::vector<size_t> ListNeighbours(size_t iNode) const
    {
        if (fStakersBehindShop) {
            if (iNode == kNodes - 1)
                return {0, 3, 6, 9, 10, 11, 12};
            if (iNode >= kHonest)
                return {kNodes - 1};
            // Every third of these nodes has the shop in place of its last neighbour: node 3 tells
            // 4, 6 and the shop, while node 4 tells 5, 7 and 8.
            return {(iNode + 1) % kHonest, (iNode + 3) % kHonest, iNode % 3 == 0 ? kNodes - 1 : (iNode + 4) % kHonest};
        }
        if (!fStakersApart)
            return {(iNode + 1) % kNodes, (iNode + 3) % kNodes, (iNode + 4) % kNodes, (iNode + 9) % kNodes};
        // Those who stake form a small ring, 10 to 13, 13 to 12, 12 to 11 and 11 to 10, and tell
        // nodes 0 and 5 as well.
        if (iNode >= kHonest)
            return {iNode == kHonest ? kNodes - 1 : iNode - 1, 0, 5};
        // The way back is narrow: node 0 tells 10, and node 5 tells 11. All that the masternodes
        // say reaches the stakers through these two.
        std::vector<size_t> neighbours{(iNode + 1) % kHonest, (iNode + 3) % kHonest};
        if (iNode % 5 == 0)
            neighbours.push_back(kHonest + iNode / 5);
        return neighbours;
    }

    // What somebody tells one node. All others hear of it from there.
    void Tell(size_t iNode, const CInv& inv, const CDataStream& payload)
    {
        CTestLockNode& node = *nodes[iNode];
        // This ends the spreading: a node that knows the object neither takes it nor passes it on
        // again.
        if (node.IsKnown(inv))
            return;
        node.Take(inv, payload);
        PassOn(iNode);
    }
    template<typename Record>
    void Tell(size_t iNode, int nKind, const uint256& hash, const Record& record)
    {
        CDataStream payload(STREAM_NETWORK, PROTOCOL_VERSION);
        payload << record;
        Tell(iNode, {nKind, hash}, payload);
    }
    void PassOn(size_t iNode)
    {
        CTestLockNode& node = *nodes[iNode];
        for (const CInv& inv : node.TakeAnnounced()) {
            // Read now, not on arrival, and carried along by the events. The neighbours get it
            // even if the node drops it meanwhile.
            const CDataStream payload = node.Serve(inv);
            if (payload.empty())
                continue;
            for (const size_t iOther : ListNeighbours(iNode)) {
                // Noted when the delivery is queued, not when it arrives, so a second announcement
                // in between adds no second event.
                if (!told.insert({iNode, iOther, inv.type, inv.hash}).second)
                    continue; // nobody hears of the same thing twice
                At(Random(50, 800) + (inv.type == MSG_SPEND_PROOF ? nProofDelay : 0),
                   [this, iNode, iOther, inv, payload] {
                       // Marks the way back before Tell runs, because the PassOn in there would
                       // otherwise send the object straight back to where it came from.
                       told.insert({iOther, iNode, inv.type, inv.hash});
                       Tell(iOther, inv, payload);
                       Answer(iNode, iOther);
                   });
            }
        }
        NoteFinal(node);
    }
    void Answer(size_t iNode, size_t iOther)
    {
        // The requests are taken away first, so that they are answered once. What is sent here
        // does not depend on told: a node that asks gets the object even if it was told of it
        // before.
        for (const CInv& inv : std::exchange(nodes[iOther]->asked, {}))
            At(Random(50, 800), [this, iNode, iOther, inv] {
                if (const CDataStream payload = nodes[iNode]->Serve(inv); !payload.empty())
                    Tell(iOther, inv, payload);
            });
    }
    void Ask(size_t iNode, const CTransaction& tx, bool fLock = true)
    {
        Tell(iNode, fLock ? MSG_TXLOCK_REQUEST : MSG_TX, tx.GetHash(), tx);
    }
    // By the masternodes of the one who wants his coins back.
    void VoteFor(size_t iNode, const CTransaction& tx)
    {
        for (uint32_t n = kHonest; n < kMasternodes; ++n)
            for (const CTxIn& txin : tx.vin) {
                // The voters for a coin are drawn three blocks above its own: for a coin from
                // block 20, at height 23. MakeVote, HonestVotersOf and TakeCoinOfOneVoter count in
                // the same way, and all four must agree.
                const int nLockHeight = HeightOf(txin.prevout) + 3;
                const auto voters = nodes[iNode]->list.ListLockVoters(nLockHeight, 0, kVoters).collaterals;
                if (std::ranges::count(voters, masternodes[n].vin.prevout) == 0)
                    continue;
                const CConsensusVote vote = MakeVote(n, tx, txin.prevout);
                Tell(iNode, MSG_TXLOCK_VOTE, vote.GetHash(), vote);
                // A vote names the payment and the height, not the coin. Each of his masternodes
                // votes for the first coin that has it among its voters, and leaves the other
                // coins of the payment alone.
                break;
            }
    }
    // By one masternode, for a payment of this coin.
    CConsensusVote MakeVote(size_t iMasternode, const CTransaction& tx, const COutPoint& coin) const
    {
        CConsensusVote vote(tx.GetHash(), masternodes[iMasternode].vin.prevout, HeightOf(coin) + 3);
        EXPECT_TRUE(vote.Sign(masternodes[iMasternode].keyMasternode));
        return vote;
    }
    // Works only for coins of a block that some node has been given; for others, at() throws.
    int HeightOf(const COutPoint& coin) const { return coinHeights.at(coin.hash); }
    // Gives numbers of nodes, in the order of the voters. As many as kVoters means that neither of
    // the thief's masternodes may vote for this coin, which is what TakeHisCoin looks for.
    std::vector<size_t> HonestVotersOf(const COutPoint& coin) const
    {
        std::vector<size_t> honest;
        for (const COutPoint& voter : nodes[0]->list.ListLockVoters(HeightOf(coin) + 3, 0, kVoters).collaterals)
            for (size_t i = 0; i < kHonest; ++i)
                if (masternodes[i].vin.prevout == voter)
                    honest.push_back(i);
        return honest;
    }

    // Blocks.

    void GiveBlock(CTestLockNode& node, const uint256& hash)
    {
        const auto it = blocks.find(hash);
        {
            // Held for the lookup only. Returning for a known block ends the recursion below; the
            // genesis block ends it, too, as it is not among the blocks made here.
            LOCK(cs_main);
            if (it == blocks.end() || node.chain.mapBlockIndex.Find(hash))
                return;
        }
        // Parents first, down to one that the node has. A whole branch can thus be given by the
        // hash of its last block.
        GiveBlock(node, it->second->hashPrevBlock);
        // The first height noted for a payment stays, whichever node gets the block and whatever
        // branch has the payment later.
        for (const CTransaction& tx : it->second->vtx)
            coinHeights.try_emplace(tx.GetHash(), node.chain.GetChainHeight() + 1);
        CValidationState state;
        EXPECT_TRUE(node.chain.ProcessNewBlock(state, 1, it->second)) << state.GetRejectReason();
        node.voting.ProveReturned();
    }
    // Builds on the tip and the pool of this node, but does not give it the block. The block is
    // only put into blocks, and even its maker gets it through GiveBlock.
    std::shared_ptr<const CBlock> MakeBlock(CTestLockNode& node, int64_t nSecondsBack = 0)
    {
        CMiningHooks hooks;
        const auto candidate = CBlockAssembler(node.chain, hooks).CreateMinedBlock(maker.Script());
        EXPECT_TRUE(candidate);
        CBlock& block = candidate->block;
        const CBlockIndex* pindexPrev = node.chain.GetTip();
        // A block must be later than the median time of those before it, however far back it is
        // dated. The hash is taken after this, since the time is part of the header.
        block.nTime = static_cast<uint32_t>(std::max(pindexPrev->GetMedianTimePast() + 1, GetTime() - nSecondsBack));
        const auto pblock = std::make_shared<const CBlock>(block);
        blocks[pblock->GetHash()] = pblock;
        return pblock;
    }
    // Blocks do not travel from neighbour to neighbour: each node gets them by an event of its
    // own, within two seconds after nBlockDelay. The thief gets them at the end of that span, and
    // nothing is passed on from him.
    void SpreadBlock(const uint256& hash)
    {
        constexpr int64_t kMaxDelay = 2'000;
        for (size_t i = 0; i < kNodes; ++i)
            At(nBlockDelay + Random(0, kMaxDelay), [this, i, hash] {
                GiveBlock(*nodes[i], hash);
                PassOn(i);
            });
        At(nBlockDelay + kMaxDelay, [this, hash] { GiveBlock(*thief, hash); });
    }
    // Whoever stands in stakers twice has twice the chance of a turn. The block stands on the tip
    // that this node has at the moment, so nodes that are apart lengthen different branches.
    void MakeHonestBlock()
    {
        const size_t nTurn = static_cast<size_t>(Random(0, static_cast<int64_t>(stakers.size()) - 1));
        hashHonest = MakeBlock(*nodes[stakers[nTurn]])->GetHash();
        SpreadBlock(hashHonest);
        ++nHonestBlocks;
        if (OnBlock)
            OnBlock();
    }
    // When the node cleans up, in milliseconds after the full minute.
    static int64_t RhythmOf(size_t iNode) { return static_cast<int64_t>(iNode) * 4'111; }
    // Those who stake do so in turn. Every node looks after its locks, and once a minute it cleans up.
    void LiveOn(int64_t nSeconds)
    {
        // At any moment, one a minute. Two at once would part the network without anybody's help.
        std::exponential_distribution<double> pause(1. / 55'000);
        // Five seconds at least, and 55 more on average, which gives one block a minute in the
        // long run.
        const auto NextAfter = [&](int64_t nAt) { return nAt + 5'000 + static_cast<int64_t>(pause(random)); };
        for (int64_t nAt = NextAfter(0); fBlocksByChance && nAt < nSeconds * 1'000; nAt = NextAfter(nAt))
            At(nAt, [this] { MakeHonestBlock(); });
        // The nodes take turns: node i acts when the second plus i can be divided by five, node 3
        // thus at seconds 2, 7 and 12.
        for (int64_t nSecond = 0; nSecond < nSeconds; ++nSecond)
            At(nSecond * 1'000, [this, nSecond] {
                for (size_t i = 0; i < kNodes; ++i)
                    if ((nSecond + static_cast<int64_t>(i)) % 5 == 0) {
                        nodes[i]->voting.FollowChain();
                        PassOn(i);
                    }
                NoteApart();
            });
        for (int64_t nMinute = 0; nMinute < nSeconds / 60; ++nMinute) {
            // The block falls into the first 50 seconds of its minute, so two in a row are at
            // least 10 seconds apart.
            if (!fBlocksByChance)
                At(nMinute * 60'000 + Random(0, 50'000), [this] { MakeHonestBlock(); });
            // The last node starts at 13 * 4,111 = 53,443 milliseconds, so a round is over before
            // the next minute begins.
            for (size_t i = 0; i < kNodes; ++i)
                At(nMinute * 60'000 + RhythmOf(i), [this, i] {
                    nodes[i]->list.CheckAndRemove(false);
                    nodes[i]->voting.CountAnew();
                    CValidationState state;
                    // Gives the node a chance to move to another tip after the new count, even
                    // when no block arrives.
                    EXPECT_TRUE(nodes[i]->chain.ActivateBestChain(state));
                    PassOn(i);
                });
        }
        Run(nSeconds);
    }

    // What somebody tries who wants his coins back.

    // Some payments that want some of the same coins. Each node gets one of them first.
    std::vector<CTransaction> Contest(int64_t nStart)
    {
        // Queues the whole contest and returns at once; nothing happens until Run. The payments
        // are returned so that the test can see what became of them.
        std::vector<CTransaction> rivals;
        const Coins shared = TakeCoins(static_cast<size_t>(Random(1, 3)));
        // How far apart the rivals may begin: about the time of a few hops, some seconds, or so
        // long that the first one may be decided before the next one starts.
        const int64_t nSpread = std::array{1'500, 15'000, 100'000}[static_cast<size_t>(Random(0, 2))];
        for (int64_t nRival = Random(2, 4); nRival > 0; --nRival) {
            Coins spent = TakeCoins(static_cast<size_t>(Random(0, 2)));
            // This shared coin is certain to be in the payment, and the others join by chance. Two
            // rivals may still miss each other: of three shared coins, one may spend the first
            // only and another the second only.
            const size_t nAlways = static_cast<size_t>(Random(0, 2)) % shared.size();
            for (size_t i = 0; i < shared.size(); ++i)
                if (i == nAlways || Random(0, 1))
                    spent.insert(spent.begin() + Random(0, static_cast<int64_t>(spent.size())), shared[i]);
            // The number of the rival goes into the fee, so even equal coins give different
            // payments. One in ten gets 400 outputs more, which makes it large.
            const CTransaction tx = Pay(spent, 1'000'000 + nRival, Random(0, 9) == 0 ? 400 : 0);
            const bool fLock = Random(0, 3) > 0;
            const int64_t nFirst = nStart + Random(0, nSpread);
            for (size_t i = 0; i < kNodes; ++i)
                if (Random(0, 2) == 0)
                    At(nFirst + Random(0, 1'500), [this, i, tx, fLock] { Ask(i, tx, fLock); });
            // The loop above may pass over all nodes, and may send plain payments. This makes sure
            // that one node at least gets a request for a lock.
            At(nFirst + Random(0, 10'000), [this, tx] { Ask(static_cast<size_t>(Random(0, kNodes - 1)), tx); });
            // His votes come three times, each at a node by chance: soon, within a minute, and at
            // some time within 3,500 seconds, when the contest may be long over.
            for (const int64_t nLatest : {5'000, 60'000, 3'500'000})
                At(nFirst + Random(0, nLatest),
                   [this, tx] { VoteFor(static_cast<size_t>(Random(0, kNodes - 1)), tx); });
            rivals.push_back(tx);
        }
        return rivals;
    }
    // The thief gives up blocks that nobody has followed.
    void GoBackTo(const uint256& hash)
    {
        GiveBlock(*thief, hash);
        CChainState& chain = thief->chain;
        CValidationState state;
        CBlockIndex* pindexOwn;
        {
            LOCK(cs_main);
            const CBlockIndex* pindexFork = chain.chainActive.FindForkPoint(chain.mapBlockIndex.Find(hash));
            pindexOwn = chain.chainActive[pindexFork->nHeight + 1];
            // His chain ends at the fork, so he has no block of his own to give up.
            if (pindexOwn == nullptr)
                return;
            // Marks the first block after the fork, and with it the branch that stands on it.
            // ActivateBestChain then has to leave that branch, even if it is as long as the other
            // one.
            EXPECT_TRUE(chain.MarkBlockInvalid(state, pindexOwn));
        }
        EXPECT_TRUE(chain.ActivateBestChain(state));
        LOCK(cs_main);
        chain.ClearBlockFailureFlags(pindexOwn); // somebody may follow it later
    }
    // With nothing but this payment.
    uint256 MakeBlockOfThief(const CTransaction& tx, int64_t nSecondsBack = 0)
    {
        // He starts from the tip of node 0 and not from a branch of his own. His pool is emptied
        // after that, as payments from the blocks he gave up may have come back to it.
        GoBackTo(nodes[0]->chain.GetTip()->GetBlockHash());
        thief->chain.mempool.Clear();
        CDataStream payload(STREAM_NETWORK, PROTOCOL_VERSION);
        payload << tx;
        thief->Take({MSG_TX, tx.GetHash()}, payload);
        return MakeBlock(*thief, nSecondsBack)->GetHash();
    }
    // A stake of the thief's on any block, with this payment or with none.
    uint256 MakeBlockOn(const uint256& hashParent, const CTransaction* pPayment = nullptr, int64_t nSecondsBack = 0)
    {
        // A node made for this one block. It has been given just the branch below hashParent, so
        // that is its tip, whatever is longer elsewhere. The node goes away at the end, and the
        // block stays in blocks.
        CTestLockNode node;
        GiveBlock(node, hashParent);
        if (pPayment) {
            CDataStream payload(STREAM_NETWORK, PROTOCOL_VERSION);
            payload << *pPayment;
            node.Take({MSG_TX, pPayment->GetHash()}, payload);
        }
        return MakeBlock(node, nSecondsBack)->GetHash();
    }
    uint256 Tip() const { return nodes[0]->chain.GetTip()->GetBlockHash(); }
    // In a block of his own, dated back. Half of the nodes get that first, and the others his votes for another
    // payment.
    void PublishRival(const CTransaction& tx, const CTransaction& wanted)
    {
        // Dated back by up to five minutes. The nodes without it get his votes for the wanted
        // payment meanwhile, and SpreadBlock brings the block to them at last; those who have it
        // already ignore it.
        const uint256 hash = MakeBlockOfThief(tx, Random(0, 300));
        for (size_t i = 0; i < kNodes; ++i)
            if (Random(0, 1)) {
                GiveBlock(*nodes[i], hash);
                PassOn(i);
            } else {
                VoteFor(i, wanted);
            }
        SpreadBlock(hash);
    }
    // One stake signs two blocks. Those who stake get the one with the payment first, but for the shop.
    void PublishTwins(const CTransaction& tx)
    {
        const uint256 with = MakeBlockOfThief(tx);
        thief->chain.mempool.Clear();
        // MakeBlock did not give him the first block, so he is still on the old tip, and both
        // blocks have the same parent.
        const uint256 without = MakeBlock(*thief)->GetHash();
        for (size_t i = 0; i < kNodes; ++i)
            GiveBlock(*nodes[i], i >= kHonest && i < kNodes - 1 ? with : without);
        SpreadBlock(with);
        SpreadBlock(without);
    }
    // He has two stakes in a row, and signs two blocks with each. Only those who stake follow the branch with the
    // payment, and only their neighbours hear of it from them.
    void PublishTwinBranches(const CTransaction& tx)
    {
        CTestLockNode& shop = *nodes[kNodes - 1];
        // Gives the node a block and returns the next one, made on top of it. The new block itself
        // is not given to the node yet.
        const auto Follow = [this](CTestLockNode& node, const uint256& hash) {
            GiveBlock(node, hash);
            return MakeBlock(node)->GetHash();
        };
        GoBackTo(nodes[0]->chain.GetTip()->GetBlockHash());
        thief->chain.mempool.Clear();
        // The shop's node only lends its chain for the second block of this branch. Node 0 has not
        // moved, so the thief goes back to the common tip for the branch with the payment.
        const uint256 without = Follow(shop, MakeBlock(*thief)->GetHash());
        const uint256 with = Follow(*thief, MakeBlockOfThief(tx));
        // Nodes 10 to 12 get the branch with the payment, all others the one without it. GiveBlock
        // brings the first block of each branch along.
        for (size_t i = 0; i < kNodes; ++i)
            GiveBlock(*nodes[i], i >= kHonest && i < kNodes - 1 ? with : without);
        for (size_t i = kHonest; i < kNodes - 1; ++i)
            for (const size_t iNeighbour : ListNeighbours(i))
                At(Random(500, 3'000), [this, iNeighbour, with] {
                    GiveBlock(*nodes[iNeighbour], with);
                    PassOn(iNeighbour);
                });
    }
    // One for which he has a vote.
    Coins TakeHisCoin()
    {
        Coins coin;
        // Coins with honest voters only are used up on the way and do not come back.
        do
            coin = TakeCoins(1);
        while (HonestVotersOf(coin[0].first).size() == kVoters);
        return coin;
    }
    // Only those who stake have the payment, of this coin of his and another one.
    std::pair<CTransaction, Coins> SpendBehindARival()
    {
        const Coins other = TakeCoins(1), coin = TakeHisCoin();
        // Both spend the first coin, so a pool that has one of them does not take the other. His
        // coin is therefore spent in the pools of nodes 10 to 12 alone, and the rest of the
        // network has no payment for it.
        const CTransaction ofOthers = Pay(other), ofStakers = Pay({other[0], coin[0]}, 2'000'000);
        for (size_t i = 0; i < kNodes; ++i)
            Ask(i, i >= kHonest && i < kNodes - 1 ? ofStakers : ofOthers, false);
        return {ofStakers, coin};
    }
    struct COneVoter
    {
        Coins coin;
        size_t iIn = 0, iNext = 0; // his masternodes
    };
    // A coin for which one of them may vote, and the other one as soon as that one may not.
    COneVoter TakeCoinOfOneVoter()
    {
        for (;;) {
            const Coins coin = TakeCoins(1);
            // Twenty places are asked for, but there are twelve masternodes, so the list is long
            // enough for all of them, and the position in it is the rank.
            const auto ranks = nodes[0]->list.ListLockVoters(HeightOf(coin[0].first) + 3, 0, 20).collaterals;
            const auto RankOf = [&](size_t n) {
                return std::ranges::find(ranks, masternodes[n].vin.prevout) - ranks.begin();
            };
            size_t iIn = kHonest, iNext = kHonest + 1;
            if (RankOf(iNext) < RankOf(iIn))
                std::swap(iIn, iNext);
            // Ranks count from 0: places 0 to 9 vote, and place 10 moves up as soon as one of
            // those leaves. Coins that do not fit are used up, and the search goes on until one
            // does.
            if (RankOf(iIn) < 10 && RankOf(iNext) == 10)
                return {coin, iIn, iNext};
        }
    }
    // Every five seconds, each node at another moment.
    void FollowMasternodesFor(int64_t nSeconds)
    {
        // Only queues the events, so a Run has to follow. Node 0 acts at seconds 2, 7 and 12,
        // which keeps this apart from FollowChain in LiveOn, where it acts at 0, 5 and 10.
        for (int64_t nSecond = 0; nSecond < nSeconds; ++nSecond)
            At(nSecond * 1'000, [this, nSecond] {
                for (size_t i = 0; i < kNodes; ++i)
                    if ((nSecond + static_cast<int64_t>(i)) % 5 == 2) {
                        nodes[i]->list.CheckAll();
                        nodes[i]->voting.FollowMasternodes();
                        PassOn(i);
                    }
            });
    }
    // So many of the coin's voters get the first payment, and all others the second one. With six, he has the vote that
    // is missing.
    std::pair<CTransaction, CTransaction> SplitVoters(const Coins& coin, size_t nVoters = 6)
    {
        const CTransaction tx = Pay(coin), rival = Pay(coin, 2'000'000);
        std::vector<size_t> voters = HonestVotersOf(coin[0].first);
        // Whoever is linked to those who stake knows the coin first.
        std::partition(voters.begin(), voters.end(), [](size_t i) { return i % 5 != 0; });
        // Nodes 0 and 5 stand last after the partition, so they are the first to be cut off. There
        // must be at least nVoters honest voters; otherwise resize would fill up with zeros, which
        // mean node 0.
        voters.resize(nVoters);
        for (size_t i = 0; i < kNodes; ++i)
            Ask(i, std::ranges::count(voters, i) > 0 ? tx : rival);
        return {tx, rival};
    }
    // Nodes hear of it at different moments.
    void Leave(size_t iMasternode)
    {
        if (iMasternode < kHonest)
            nodes[iMasternode]->voter.reset();
        // The reference is to the place in nodes, not to the node itself. After a BeginAnew, the
        // event reaches the new node; the vector must not change its size meanwhile.
        for (const auto& node : nodes)
            At(Random(0, 6'000), [this, &node, iMasternode] {
                node->view.collaterals.erase(masternodes[iMasternode].vin.prevout);
                node->list.CheckAll();
                node->voting.FollowMasternodes();
            });
    }

    // What must hold.

    // What the wallet of a node says stays so.
    void NoteFinal(const CTestLockNode& node)
    {
        constexpr int64_t kLocksLast = 55 * 60'000;
        // Looks at all payments made so far. One that has become final is noted with its time; one
        // that is not final any more must be in the chain of this node, unless 55 minutes have
        // passed since then.
        for (const CTransaction& tx : payments) {
            const auto since = finalSince.find({&node, tx.GetHash()});
            if (!node.voting.IsLockFinal(tx.GetHash())) {
                if (since != finalSince.end() && nMillis - since->second < kLocksLast) {
                    EXPECT_TRUE(IsInChain(node, tx.GetHash())) << "it is not final any more";
                }
            } else if (since == finalSince.end()) {
                finalSince.emplace(std::pair(&node, tx.GetHash()), nMillis);
                final.insert(tx.GetHash());
                // Shared by all nodes: try_emplace keeps the first payment noted for a coin and
                // returns it. A second lock is found even if quite another node has called it
                // final.
                for (const CTxIn& txin : tx.vin)
                    EXPECT_EQ(lockedFor.try_emplace(txin.prevout, tx.GetHash()).first->second, tx.GetHash())
                        << "two locks share a coin";
            }
        }
    }
    // Measures from the last moment when all tips were equal: together at second 100 and apart
    // until 130 gives 30,000. Before they have been seen together once, nTogether is 0 and nothing
    // is measured.
    void NoteApart()
    {
        const uint256 hashTip = nodes[0]->chain.GetTip()->GetBlockHash();
        if (std::ranges::all_of(nodes,
                                [&](const auto& node) { return node->chain.GetTip()->GetBlockHash() == hashTip; }))
            nTogether = nMillis;
        else if (nTogether != 0)
            nLongestApart = std::max(nLongestApart, nMillis - nTogether);
    }
    // Looks for unspent outputs, not for the transaction itself. That is enough as long as no test
    // spends the outputs of a payment.
    bool IsInChain(const CTestLockNode& node, const uint256& txid) const
    {
        LOCK(cs_main);
        return node.chain.coinsTip->ContainsCoins(txid);
    }
    void ExpectFinalInChain() const
    {
        for (const auto& node : nodes) {
            // Blocks still on their way would fail this, so let the network settle with a Run
            // first.
            EXPECT_EQ(node->chain.GetTip()->GetBlockHash(), nodes[0]->chain.GetTip()->GetBlockHash());
            for (const uint256& txid : final)
                EXPECT_TRUE(IsInChain(*node, txid)) << "a final payment is lost";
        }
    }
    bool IsFinalEverywhere(const CTransaction& tx) const
    {
        return std::ranges::all_of(nodes, [&](const auto& node) { return node->voting.IsLockFinal(tx.GetHash()); });
    }
    void PayShop(const CTransaction& tx)
    {
        Ask(kNodes - 1, tx);
        // Five seconds must be enough for the request and the votes to reach all nodes.
        Run(5);
        EXPECT_TRUE(IsFinalEverywhere(tx));
        LiveOn(20 * 60);
        // Time for the last block to arrive everywhere before the chains are compared.
        Run(10);
        ExpectFinalInChain();
    }

    // The order and the delays of events all come from this generator, so the same seed repeats a
    // run. An additional call of Random changes all that follows.
    std::mt19937_64 random{static_cast<uint64_t>(GTEST_FLAG_GET(random_seed))}; // --gtest_random_seed=7 tries others
    CTestBlockMaker maker;
    std::map<uint256, std::shared_ptr<const CBlock>> blocks;
    std::map<uint256, int> coinHeights; // by txid
    Coins coins;
    std::vector<CTestMasternode> masternodes;
    std::vector<std::unique_ptr<CTestLockNode>> nodes;
    std::unique_ptr<CTestLockNode> thief;        // hears of blocks only, and puts into his what he likes
    bool fStakersApart = false;                  // two masternodes are linked to them
    bool fStakersBehindShop = false;             // they hear of everything from it alone
    std::vector<size_t> stakers{10, 11, 12, 13}; // whoever has much stake stands here more than once
    int64_t nBlockDelay = 0;                     // more than votes have
    int64_t nProofDelay = 0;                     // by peers who say that they have them
    int64_t nMillis = 0;
    uint64_t nNextEvent = 0;
    std::map<std::pair<int64_t, uint64_t>, std::function<void()>> events;
    // Pairs of nodes, the teller first. BeginAnew leaves them here, so neighbours do not repeat
    // old news to a node that has begun anew, but it can still ask for what it misses.
    std::set<std::tuple<size_t, size_t, int, uint256>> told; // by one node to the other
    std::vector<CTransaction> payments;
    std::set<uint256> final; // what the wallet of some node has called so
    std::map<std::pair<const CTestLockNode*, uint256>, int64_t> finalSince;
    std::map<COutPoint, uint256> lockedFor;
    int nHonestBlocks = 0;
    uint256 hashHonest;                       // the newest
    bool fBlocksByChance = false;             // not one each minute
    std::function<void()> OnBlock;            // after an honest one
    int64_t nTogether = 0, nLongestApart = 0; // when all had the same tip, in milliseconds
};
