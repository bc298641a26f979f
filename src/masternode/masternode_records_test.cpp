/*
 * Checks which service addresses a masternode may announce on each network, and which voter inputs
 * count as bare. The selected network is global state, so the address tests select it before they
 * ask.
 */
#include "chaindata/chain_params.h"
#include "masternode/masternode_records.h"
#include "net/local_addresses.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

// Peers drop the others without a word, so the owner has to hear of it.
TEST(MasternodeAddress, HasThePortOfItsNetwork)
{
    struct Case
    {
        NetworkId network;
        const char* endpoint;
        std::string reason;
    };
    const std::vector<Case> cases{
        {NET_MAIN, "1.2.3.4:5003", ""},
        {NET_MAIN, "1.2.3.4:5004", "Invalid port 5004: masternodes must listen on port 5003"},
        {NET_TESTNET, "1.2.3.4:15003", ""},
        {NET_TESTNET, "1.2.3.4:5003", "Invalid port 5003: only masternodes of the main network listen there"},
        {NET_REGTEST, "127.0.0.1:1", ""},
    };
    for (const auto& [network, endpoint, reason] : cases) {
        SelectNetworkParams(network);
        std::string strError;
        EXPECT_EQ(CheckServicePort(CNetworkEndpoint(endpoint), strError), reason.empty()) << endpoint;
        EXPECT_EQ(strError, reason);
    }
}

TEST(MasternodeAddress, CanBeReached)
{
    const CLocalAddresses localAddresses;
    CMasternodeBroadcast mnb;
    SelectNetworkParams(NET_MAIN);
    mnb.addr = CNetworkEndpoint("1.2.3.4:5003");
    EXPECT_TRUE(mnb.HasValidServiceAddress(localAddresses));
    mnb.addr = CNetworkEndpoint("192.168.1.1:5003");
    EXPECT_FALSE(mnb.HasValidServiceAddress(localAddresses));
    // The private address stays the same; only the selected network turns the refusal into
    // acceptance.
    SelectNetworkParams(NET_REGTEST);
    EXPECT_TRUE(mnb.HasValidServiceAddress(localAddresses));
}

TEST(VotersInput, CarriesNothingThatNobodySigned)
{
    const COutPoint out(uint256(1), 2);
    EXPECT_TRUE(IsBareInput(CTxIn(out)));
    // A script, here of one opcode, and a sequence number other than the default each spoil an
    // input by themselves.
    EXPECT_FALSE(IsBareInput(CTxIn(out, CScript() << OP_0)));
    EXPECT_FALSE(IsBareInput(CTxIn(out, {}, 0)));
}
