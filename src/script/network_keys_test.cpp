/*
 * Checks the keys and addresses built into the network parameters: that each can be used on its
 * own network, and that the secrets kept for tests match the public keys of the two test networks.
 */
#include "chaindata/chain_params.h"
#include "foundation/encodings.h"
#include "script/address.h"
#include "script/key.h"
#include "support/test_keys.h"

#include <gtest/gtest.h>

// People type these keys in when they launch a network, and notice a slip only when they first need them.
TEST(NetworkKeys, CanBeUsedOnTheirNetwork)
{
    for (const NetworkId network : {NET_MAIN, NET_TESTNET, NET_REGTEST}) {
        const CChainParams& params = ParamsFor(network);
        SCOPED_TRACE(params.GetNetworkName());
        // The alert key comes as bytes, the spork key as hex text that has to be parsed first.
        EXPECT_TRUE(CPubKey(params.GetAlertPublicKey()).IsValidPoint());
        EXPECT_TRUE(CPubKey(ParseHexBytes(params.GetSporkPublicKey())).IsValidPoint());
        EXPECT_TRUE(CEncodedAddress(params.GetCollateralCheckAddress()).IsValid(params));
    }
}

TEST(NetworkKeys, TestsCanSignForTheTestNetworks)
{
    // Derives the public key in its 65-byte form, for comparison with the key in the parameters.
    const auto PublicHalf = [](const char* secret) {
        CKey key;
        key.AssignSecret(ParseHexBytes(secret), false);
        return key.DerivePubKey();
    };
    for (const NetworkId network : {NET_TESTNET, NET_REGTEST}) {
        EXPECT_EQ(PublicHalf(kTestAlertSecret), CPubKey(ParamsFor(network).GetAlertPublicKey()));
        EXPECT_EQ(PublicHalf(kTestSporkSecret), CPubKey(ParseHexBytes(ParamsFor(network).GetSporkPublicKey())));
    }
}
