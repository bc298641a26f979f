#pragma once

#include "chaindata/chain_params.h"
#include "messages/peer_messages.h"
#include "net/network_for_tests.h"
#include "support/block_maker.h"
#include "support/temporary_directory.h"
#include "validation/chain_state.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <memory>
#include <optional>
#include <string>
#include <vector>

// A node in this process: its chain in a folder of its own, its network on a port of the loopback. Several run beside
// each other.
struct CTestNode
{
    CTemporaryDirectory folder;
    CValidationSignals signals;
    CChainHooks hooks;
    CChainState chain;
    CPeerNetwork network;
    CPeerMessages messages;

    explicit CTestNode(const CMessageSettings& settings = {}, CLayerMessages layerMessages = {})
        : chain({.directory = folder.path(), .fInMemory = true, .fCheckPool = true}, signals, hooks),
          messages(chain, network, settings, std::move(layerMessages))
    {
        EXPECT_TRUE(chain.LoadBlockIndexDB());
        EXPECT_TRUE(chain.LoadBlockIndex());
        network.options.fDnsSeed = false;
    }
    ~CTestNode() { network.Stop(); }

    void Start()
    {
        std::string strError;
        EXPECT_TRUE(network.BindListenPort(CNetworkEndpoint("127.0.0.1"), strError, false)) << strError;
        network.Start();
    }
    CNetworkEndpoint Endpoint() const { return network.ListenEndpoints().at(0); }

    void Connect(const CTestNode& other) { Connect(other.Endpoint()); }
    void Connect(const CNetworkEndpoint& endpoint)
    {
        CPeerOrigin origin{.address = CPeerAddress(endpoint), .fOutboundNetworkPeer = true};
        CSocket socket;
        EXPECT_TRUE(ConnectSocketDirectly(origin.address, socket, 60'000));
        network.AddPeer(std::move(socket), std::move(origin));
    }
    void DisconnectAll()
    {
        for (const CNodeHandle& peer : network.Peers())
            peer->CloseSocketAndDisconnect();
        WaitUntil([&] { return network.Peers().empty(); });
    }

    // A block of its own, as from a miner.
    bool Add(const std::shared_ptr<const CBlock>& pblock)
    {
        CValidationState state;
        return chain.ProcessNewBlock(state, CChainState::NO_PEER, pblock);
    }
    void Add(const std::vector<std::shared_ptr<const CBlock>>& vBlocks)
    {
        for (const auto& pblock : vBlocks)
            EXPECT_TRUE(Add(pblock));
    }
    uint256 Tip() const
    {
        LOCK(cs_main);
        return chain.chainActive.Tip()->GetBlockHash();
    }
};

// The unit-test network, where blocks take no work, at a time shortly after `nBlocks` of them.
class MessagesTest : public testing::Test
{
protected:
    MessagesTest()
    {
        SelectNetworkParams(NET_UNITTEST);
        GetModifiableParams().SetPowCheckSkipped(true);
        maker = std::make_unique<CTestBlockMaker>();
    }
    ~MessagesTest() { SetMockTime(0); }

    static uint256 Genesis() { return Params().HashGenesisBlock(); }
    // As if the block had just been made.
    static void SetTimeOf(const CBlock& block) { SetMockTime(block.nTime + 1); }

    std::unique_ptr<CTestBlockMaker> maker;
};

// A peer of a node whose network does not run. What it sends is handled at once, and what it gets is kept for the test.
class CTestPeer
{
public:
    explicit CTestPeer(CTestNode& nodeIn, CPeerOrigin origin = {.fIncoming = true})
        : node(nodeIn), handle(node.network.AddPeer(CSocket(), std::move(origin)))
    {}

    // A message with these values.
    template<typename... Values>
    void Send(const std::string& command, const Values&... values)
    {
        Post(command, values...);
        Handle();
    }
    // The same, but the node has no time for it yet.
    template<typename... Values>
    void Post(const std::string& command, const Values&... values)
    {
        CMessageWriter message(command, PROTOCOL_VERSION);
        (::Serialize(message, values), ...);
        EXPECT_TRUE(handle->ReceiveBytes(std::move(message).Finish()));
    }
    void SendBytes(const std::vector<unsigned char>& bytes)
    {
        EXPECT_TRUE(handle->ReceiveBytes(bytes));
        Handle();
    }
    void SendVersion(int nVersion = PROTOCOL_VERSION)
    {
        // The first message has the form of the oldest version.
        CMessageWriter message("version", CNode::INITIAL_STREAM_VERSION);
        SerializeMany(message, nVersion, uint64_t{NODE_NETWORK}, GetTime(), CPeerAddress(), CPeerAddress(), uint64_t{1},
                      std::string("/test/"), 0, true);
        SendBytes(std::move(message).Finish());
    }
    void ShakeHands()
    {
        SendVersion();
        Send("verack");
        Received();
    }

    // As the network does it, for this peer alone.
    void Handle()
    {
        while (!handle->IsDisconnectRequested() && handle->HasWork())
            if (!node.network.signals.ProcessMessages(*handle))
                handle->CloseSocketAndDisconnect();
        if (!handle->IsDisconnectRequested())
            node.network.signals.SendMessages(*handle, true);
    }

    // The messages that the node has sent it since the last call.
    std::vector<CReceivedMessage> Received()
    {
        CReceivedMessages messages;
        messages.Append(handle->TakeUnsentBytes());
        std::vector<CReceivedMessage> vMessages;
        while (std::optional<CReceivedMessage> message = messages.Take(PROTOCOL_VERSION))
            vMessages.push_back(std::move(*message));
        return vMessages;
    }
    // Only their names, with blanks between them.
    std::string ReceivedNames()
    {
        std::string names;
        for (const CReceivedMessage& message : Received())
            names += (names.empty() ? "" : " ") + message.hdr.CommandText();
        return names;
    }
    // The payload of the last message with this name, which must be there.
    CDataStream ReceivedPayload(const std::string& command)
    {
        std::optional<CDataStream> payload;
        for (CReceivedMessage& message : Received())
            if (message.hdr.CommandText() == command)
                payload = std::move(message.vPayload);
        EXPECT_TRUE(payload) << command;
        return payload.value_or(CDataStream(STREAM_NETWORK, PROTOCOL_VERSION));
    }

    int Score() const
    {
        CPeerSyncStats stats;
        EXPECT_TRUE(node.messages.GetPeerSyncStats(handle->nPeerId, stats));
        return stats.nMisbehavior;
    }

    CTestNode& node;
    const CNodeHandle handle;
};
