/*
 * Drives a node by hand through conversations that the input decides. A store of blocks and
 * transactions is made once, and its first blocks become the chain of the node under test; it must
 * exist before the node, as it selects the network. Each conversation connects two peers and takes
 * steps until the decisions run out. Whatever a step sends goes through one method that parses it,
 * lets the node handle it and has messages made for the connected peers.
 */
#include "chaindata/chain_params.h"
#include "decisions.h"
#include "foundation/clock.h"
#include "foundation/random.h"
#include "foundation/settings.h"
#include "foundation/version.h"
#include "messages/peer_messages.h"
#include "net/peer_network.h"
#include "net/settings.h"
#include "support/block_maker.h"
#include "support/temporary_directory.h"
#include "validation/chain_state.h"

#include <array>
#include <span>

// Two strangers talk to a node with a real chain. Each input is a conversation of steps; what it cannot invent (valid
// blocks and transactions, hashes that the node knows) it takes from a store, whole or with a byte changed.

namespace {

constexpr size_t kKnownBlocks = 25;

struct CStore
{
    CStore()
    {
        SelectNetworkParams(NET_UNITTEST);
        GetModifiableParams().SetPowCheckSkipped(true);
        fLogToDebugFile = false;
        nLocalServices = NODE_NETWORK | NODE_BLOOM;

        CTestBlockMaker maker;
        vBlocks = maker.MakeChain(Params().HashGenesisBlock(), kKnownBlocks);
        const uint256 hashTip = vBlocks.back()->GetHash();
        // Each round adds a payment and a second one that spends its first output, so entries 0
        // and 1 are one pair and 2 and 3 another. The first pair goes into block 25; the other is
        // put in no block here.
        for (const size_t nSkip : {0, 1}) {
            const auto [prevout, coin] = maker.MatureCoin(hashTip, nSkip);
            vTransactions.push_back(maker.Pay(prevout, coin.txout));
            const CTransaction& tx = vTransactions.back();
            vTransactions.push_back(maker.Pay({tx.GetHash(), 0}, tx.vout[0]));
        }
        vBlocks.push_back(maker.Make(hashTip, {vTransactions[0], vTransactions[1]}));
        for (const auto& pblock : maker.MakeChain(vBlocks.back()->GetHash(), 2))
            vBlocks.push_back(pblock);
        // Entries 25 to 27 bring the first branch to height 28. This one starts from entry 20, at
        // height 21, and its eight blocks reach height 29, so a node that gets them all has a
        // reason to reorganize.
        for (const auto& pblock : maker.MakeChain(vBlocks[20]->GetHash(), 8, 70)) // with more work, in the end
            vBlocks.push_back(pblock);
        SetMockTime(vBlocks.back()->nTime + 1);
    }

    std::vector<std::shared_ptr<const CBlock>> vBlocks; // the first ones are in the chain
    std::vector<CTransaction> vTransactions;
};

const CStore& Store()
{
    static const CStore store;
    return store;
}

struct CNodeUnderTest
{
    // The order counts: the chain is built from the folder, the signals and the hooks, and the
    // messages from the chain and the network, so each must come after what it uses and is
    // destroyed before it.
    CTemporaryDirectory folder;
    CValidationSignals signals;
    CChainHooks hooks;
    CChainState chain{
        {.directory = folder.path(), .fInMemory = true, .fCheckBlockIndex = true, .fCheckPool = true}, signals, hooks};
    CPeerNetwork network;
    CPeerMessages messages{chain, network};

    CNodeUnderTest()
    {
        ASSERT(chain.LoadBlockIndexDB() && chain.LoadBlockIndex());
        for (size_t i = 0; i < kKnownBlocks; ++i) {
            CValidationState state;
            ASSERT(chain.ProcessNewBlock(state, CChainState::NO_PEER, Store().vBlocks[i]));
        }
    }
    ~CNodeUnderTest() { network.Stop(); }

    // The index holds the genesis block besides the 25 known ones, 26 in all. One more entry or a
    // single pooled transaction makes the node unfit for the next input.
    bool HasChanged() const { return chain.mapBlockIndex.size() != kKnownBlocks + 1 || chain.mempool.Count() != 0; }
};

class CConversation : CFuzzDecisions
{
public:
    CConversation(CNodeUnderTest& nodeIn, std::span<const unsigned char> bytesIn)
        : CFuzzDecisions(bytesIn), node(nodeIn)
    {}
    ~CConversation()
    {
        // The handles go before the network stops. The node can outlive this conversation, so its
        // network has to accept peers again after Stop.
        peers = {};
        node.network.Stop();
    }

    void Hold()
    {
        for (size_t i = 0; i < peers.size(); ++i)
            Connect(i);
        while (!IsOver())
            Step();
    }

private:
    void Connect(size_t nPeer)
    {
        if (peers[nPeer])
            peers[nPeer]->CloseSocketAndDisconnect();
        const CPeerAddress address(CNetworkEndpoint(nPeer == 0 ? "1.2.3.4:5" : "5.6.7.8:9"));
        peers[nPeer] = node.network.AddPeer(CSocket(), {.address = address, .fIncoming = nPeer == 0});
        CMessageWriter version("version", CNode::INITIAL_STREAM_VERSION);
        SerializeMany(version, PROTOCOL_VERSION, uint64_t{NODE_NETWORK}, GetTime(), address, address, uint64_t{1},
                      std::string("/fuzz/"), 30, true);
        // With a zero the peer stays without a handshake, so later steps also reach a node that
        // has not had its version.
        if (Number(8) != 0) {
            Receive(nPeer, std::move(version).Finish());
            Receive(nPeer, CMessageWriter("verack", PROTOCOL_VERSION).Finish());
        }
    }

    void Step()
    {
        static constexpr std::array kCommands{"version",    "verack",    "addr",        "getaddr", "ping",
                                              "pong",       "reject",    "inv",         "getdata", "getblocks",
                                              "getheaders", "mempool",   "tx",          "block",   "alert",
                                              "filterload", "filteradd", "filterclear", "unknown"};
        const CStore& store = Store();
        const size_t nPeer = Number(peers.size());
        switch (Number(6)) {
        case 0:
            return Connect(nPeer);
        case 1: {
            CMessageWriter message(kCommands[Number(kCommands.size())], PROTOCOL_VERSION);
            const auto piece = Piece();
            message.write(piece.data(), piece.size());
            return Receive(nPeer, std::move(message).Finish());
        }
        case 2:
            return SendRecord(nPeer, "block", *OneOf(store.vBlocks));
        case 3:
            return SendRecord(nPeer, "tx", OneOf(store.vTransactions));
        case 4: {
            const bool fTransaction = Number(2) != 0;
            const uint256 hash = fTransaction ? OneOf(store.vTransactions).GetHash() : OneOf(store.vBlocks)->GetHash();
            const std::vector<CInv> vInv(1 + Number(3), CInv(static_cast<int32_t>(Number(20)), hash));
            return SendRecord(nPeer, Number(2) != 0 ? "inv" : "getdata", vInv);
        }
        default: {
            const auto piece = Piece();
            return Receive(nPeer, {piece.begin(), piece.end()}); // not even a message
        }
        }
    }

    template<typename Record>
    void SendRecord(size_t nPeer, const char* command, const Record& record)
    {
        CMessageWriter message(command, PROTOCOL_VERSION);
        ::Serialize(message, record);
        // One choice in four damages a payload byte; the header is skipped. The place goes up to
        // 65535 and wraps at the payload's size: 1 * 256 + 44 is 300, which in 200 bytes is place
        // 100. The mask runs from 1 to 255 and is never zero, so the byte does change. An empty
        // payload would divide by zero.
        if (Number(4) == 0) {
            auto& whole = message.Bytes();
            const size_t nPlace = Number(256) * 256 + Number(256);
            whole[CMessageHeader::SIZE + nPlace % (whole.size() - CMessageHeader::SIZE)] ^= 1 + Number(255);
        }
        Receive(nPeer, std::move(message).Finish());
    }

    // As the network's threads do it.
    void Receive(size_t nPeer, const std::vector<unsigned char>& message)
    {
        CNode& peer = *peers[nPeer];
        if (peer.IsDisconnectRequested())
            return;
        if (!peer.ReceiveBytes(message))
            peer.CloseSocketAndDisconnect();
        while (!peer.IsDisconnectRequested() && peer.HasWork())
            if (!node.network.signals.ProcessMessages(peer))
                peer.CloseSocketAndDisconnect();
        // The other slot can still be empty here, as Hold connects the first peer before the
        // second.
        for (const CNodeHandle& other : peers)
            if (other && !other->IsDisconnectRequested())
                node.network.signals.SendMessages(*other, true);
        peer.TakeUnsentBytes();
    }

    CNodeUnderTest& node;
    std::array<CNodeHandle, 2> peers;
};

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const unsigned char* data, size_t nSize)
{
    Store();
    SeedFastRandom(true);
    static std::unique_ptr<CNodeUnderTest> node; // a new one takes long
    if (!node || node->HasChanged()) {
        // The old node is destroyed before the new one is made; an assignment alone would build
        // the new one beside it.
        node.reset();
        node = std::make_unique<CNodeUnderTest>();
    }
    CConversation(*node, {data, nSize}).Hold();
    return 0;
}
