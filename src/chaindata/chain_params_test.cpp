/*
 * Checks the networks' parameters against values written out independently of their constructors.
 * The first blocks are compared byte by byte, and a table lists what each network should inherit
 * or override. The remaining tests cover selection: which parameters may change, and what stays
 * selected when the options contradict each other. Selection and options are shared by the whole
 * process, so these tests choose their network first and undo the settings they change.
 */
#include "chaindata/chain_params.h"
#include "foundation/options.h"
#include "support/record_hex.h"

#include <gtest/gtest.h>

TEST(ChainParams, TheFirstBlockIsTheOneThatEveryNodeKnows)
{
    // Written by hand: the message behind the script numbers 0x1d00ffff and 4, and an output for the test alert key.
    const std::string message = "Varnex Moeda destinada para pagamentos digitais";
    // In order: version, one input without a previous output, its script of 37 hex or 55 bytes (5
    // + 2 + 1 + 47), the sequence, one output of value zero with a script of 43 hex or 67 bytes (1
    // + 65 + 1), and the lock time.
    const std::string coinbase =
        "01000000"
        "01" +
        std::string(64, '0') +
        "ffffffff"
        "37"
        "04ffff001d"
        "0104"
        "2f" +
        HexEncode(std::span(reinterpret_cast<const unsigned char*>(message.data()), message.size())) +
        "ffffffff"
        "01"
        "0000000000000000"
        "43"
        "41" +
        HexEncode(ParamsFor(NET_TESTNET).GetAlertPublicKey()) +
        "ac"
        "00000000";
    const CTransaction tx = FromHex<CTransaction>(coinbase);
    // Each text is time and bits in little-endian order: 25d5bb5b is 0x5bbbd525, or 1,539,036,453.
    // The unit-test row equals main's because that network copies main's block.
    for (const auto& [network, headEnd] : {std::pair{NET_MAIN, "25d5bb5bf0ff0f1e"},
                                           {NET_TESTNET, "89d5bb5bf0ff0f1e"},
                                           {NET_REGTEST, "edd5bb5bffff7f20"},
                                           {NET_UNITTEST, "25d5bb5bf0ff0f1e"}}) {
        const CBlock& genesis = ParamsFor(network).GenesisBlock();
        // The transaction's id stands in for the merkle root, as it is the only one.
        const std::string head = "01000000" + std::string(64, '0') + tx.GetHash().ToHexInMemoryOrder() + headEnd;
        // The nonce comes from the block itself, so this line does not test it. A wrong one would
        // fail the hash check made when the parameters are built.
        EXPECT_EQ(HexOf(genesis), head + HexOf(genesis.nNonce) + "01" + coinbase);
        EXPECT_EQ(genesis.GetHash(), ParamsFor(network).HashGenesisBlock());
        EXPECT_EQ(ParamsFor(network).GetCheckpointSet().mapHashes, (std::map<int, uint256>{{0, genesis.GetHash()}}));
    }
}

// A network takes over what its constructor does not set, which is easy to get wrong in either direction.
TEST(ChainParams, NetworksInheritAndOverride)
{
    // One row for each network. The payment start of regression test equals the test network's,
    // 1,539,036,553 + 86,400, because it is inherited as a finished number and not computed again.
    const struct
    {
        NetworkId network;
        const char* name;
        int nPort;
        unsigned char nAddressPrefix;
        int nMaturity, nHalvingInterval, nEnforceMajority, nRetargetTimespan, nPoolMax;
        uint32_t nPaymentsStart;
        size_t nDnsSeeds;
        bool fStandard, fOnDemand, fMinDifficulty, fTestnetField;
    } cases[] = {
        {NET_MAIN, "main", 5003, 33, 10, 1'050'000, 750, 60, 3, 1'539'122'853, 4, true, false, false, false},
        {NET_TESTNET, "test", 15003, 193, 15, 1'050'000, 51, 60, 2, 1'539'122'953, 0, false, false, false, true},
        {NET_REGTEST, "regtest", 25003, 193, 15, 150, 750, 86400, 2, 1'539'122'953, 0, false, true, true, false},
        {NET_UNITTEST, "unittest", 55478, 33, 10, 1'050'000, 750, 60, 3, 1'539'122'853, 0, true, true, false, false},
    };
    for (const auto& expected : cases) {
        const CChainParams& params = ParamsFor(expected.network);
        // Names the network in a failure's message, which would otherwise show just the line in
        // the loop.
        SCOPED_TRACE(expected.name);
        EXPECT_EQ(params.GetNetworkId(), expected.network);
        EXPECT_EQ(params.GetNetworkName(), expected.name);
        EXPECT_EQ(params.GetDefaultListenPort(), expected.nPort);
        EXPECT_EQ(params.GetBase58Prefix(PREFIX_PUBKEY_ADDRESS), std::vector<unsigned char>{expected.nAddressPrefix});
        EXPECT_EQ(params.GetCoinbaseMaturity(), expected.nMaturity);
        EXPECT_EQ(params.GetHalvingInterval(), expected.nHalvingInterval);
        EXPECT_EQ(params.GetUpgradeEnforceMajority(), expected.nEnforceMajority);
        EXPECT_EQ(params.GetRetargetTimespan(), expected.nRetargetTimespan);
        EXPECT_EQ(params.GetPoolMaxTransactions(), expected.nPoolMax);
        EXPECT_EQ(params.GetMasternodePaymentsStartTime(), expected.nPaymentsStart);
        EXPECT_EQ(params.GetDnsSeeds().size(), expected.nDnsSeeds);
        EXPECT_EQ(params.IsStandardRequired(), expected.fStandard);
        EXPECT_EQ(params.MinesBlocksOnDemand(), expected.fOnDemand);
        EXPECT_EQ(params.IsMinDifficultyAllowed(), expected.fMinDifficulty);
        EXPECT_EQ(params.ReportsTestnetField(), expected.fTestnetField);
        // 19,402,526 coins of 100,000,000 units, the same on each network.
        EXPECT_EQ(params.GetMaxMoney(), 1'940'252'600'000'000);
        EXPECT_EQ(params.GetPowLimit().ToText(), "7" + std::string(63, 'f'));
    }
}

TEST(ChainParams, OnlyTheUnitTestNetworkChanges)
{
    SelectNetworkParams(NET_UNITTEST);
    GetModifiableParams().SetPowCheckSkipped(true);
    EXPECT_TRUE(Params().IsPowCheckSkipped());
    // The unit-test values began as a copy of main's, and a copy must not write through to main.
    EXPECT_FALSE(ParamsFor(NET_MAIN).IsPowCheckSkipped());
    // The object outlives this test, so the change would reach later ones.
    GetModifiableParams().SetPowCheckSkipped(false);

    SelectNetworkParams(NET_MAIN);
    // The death happens in a child process, and the text is matched against what that process
    // prints.
    EXPECT_DEATH(GetModifiableParams(), "pCurrentParams == &UnitTestParams");
    EXPECT_DEATH(ParamsFor(NET_ID_COUNT), "Unimplemented network");
}

TEST(ChainParams, ContradictingOptionsSelectNothing)
{
    // Gives the refused selection below something that it must leave in place.
    SelectNetworkParams(NET_MAIN);
    const char* const arguments[] = {"varnex", "-testnet", "-regtest"};
    ParseCommandLine(3, arguments);
    EXPECT_FALSE(SelectNetworkFromArgs());
    EXPECT_EQ(Params().GetNetworkId(), NET_MAIN);
    // The same array cut to two entries, program name included, leaves -testnet alone.
    ParseCommandLine(2, arguments);
    EXPECT_TRUE(SelectNetworkFromArgs());
    EXPECT_EQ(Params().GetNetworkId(), NET_TESTNET);
    // The base parameters must have followed.
    EXPECT_EQ(CurrentBaseParams().nNetworkId, NET_TESTNET);
    // Just the program's name, so that no option stays set for later tests. The test network
    // remains selected.
    ParseCommandLine(1, arguments);
}
