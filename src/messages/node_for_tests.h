#pragma once

#include "chaindata/chain_params.h"
#include "messages/peer_messages.h"
#include "net/network_for_tests.h"
#include "support/block_maker.h"
#include "support/temporary_directory.h"
#include "validation/chain_state.h"

#include <gtest/gtest.h>

#include <memory>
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

    explicit CTestNode(const CMessageSettings& settings = {})
        : chain({.directory = folder.path(), .fInMemory = true, .fCheckPool = true}, signals, hooks),
          messages(chain, network, settings)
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

    void Connect(const CTestNode& other)
    {
        CPeerOrigin origin{.address = CPeerAddress(other.Endpoint()), .fOutboundNetworkPeer = true};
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
