#include "foundation/base_params.h"
#include "foundation/options.h"

#include <gtest/gtest.h>

namespace {

TEST(BaseParams, OptionsNameTheNetwork)
{
    const struct
    {
        std::map<std::string, std::string> options;
        NetworkId network;
        int nRpcPort;
        const char* directory;
    } cases[] = {
        {{}, NET_MAIN, 5332, ""},
        {{{"-testnet", ""}}, NET_TESTNET, 15332, "testnet4"},
        {{{"-regtest", "1"}}, NET_REGTEST, 15332, "regtest"},
        {{{"-regtest", "1"}, {"-testnet", "0"}}, NET_REGTEST, 15332, "regtest"},
    };
    for (const auto& [options, network, nRpcPort, directory] : cases) {
        argMap = options;
        ASSERT_TRUE(SelectBaseNetworkFromArgs());
        ASSERT_TRUE(BaseParamsSelected());
        EXPECT_EQ(CurrentBaseParams().nNetworkId, network);
        EXPECT_EQ(CurrentBaseParams().nRpcPort, nRpcPort);
        EXPECT_EQ(CurrentBaseParams().strDataDirSuffix, directory);
    }
    argMap.clear();
}

TEST(BaseParams, TwoNetworksAtOnceSelectNone)
{
    SelectBaseParams(NET_UNITTEST);
    argMap = {{"-regtest", ""}, {"-testnet", "1"}};
    EXPECT_EQ(NetworkIdFromArgs(), NET_ID_COUNT);
    EXPECT_FALSE(SelectBaseNetworkFromArgs());
    EXPECT_EQ(CurrentBaseParams().nNetworkId, NET_UNITTEST);
    argMap.clear();
}

} // namespace
