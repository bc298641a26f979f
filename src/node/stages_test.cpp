/*
 * Tests how options follow from each other, how they are limited and how they take effect. Each
 * test feeds a made-up command line through the real parser, runs one stage or helper, and
 * compares the global state with a table or a file. As that state outlives a test, the fixture and
 * the tests put back what they changed.
 */
#include "chaindata/chain_params.h"
#include "foundation/clock.h"
#include "foundation/options.h"
#include "foundation/ui_signals.h"
#include "net/node_network.h"
#include "node/node_context.h"
#include "node/node_settings.h"
#include "node/notifications.h"
#include "node/stages.h"
#include "sockets/outbound_socket.h"
#include "support/temporary_directory.h"

#include <gtest/gtest.h>

namespace {

class Options : public testing::Test
{
protected:
    Options() { SelectNetworkParams(NET_REGTEST); }
    // Parses an empty command line, lest the next test see these arguments.
    ~Options() override { Give({}); }

    static void Give(std::vector<const char*> arguments)
    {
        // The parser expects the program's name in the first place, as in main.
        arguments.insert(arguments.begin(), "varnexd");
        ParseCommandLine(static_cast<int>(arguments.size()), arguments.data());
    }
};

TEST_F(Options, FollowFromOthersUnlessTheyAreGiven)
{
    using Derived = std::map<std::string, std::string>;
    // Lists only what is added to the given options. With "-proxy=x" alone, listening is turned
    // off and "-listenonion" with it; with "-listen" beside it, neither is touched. "-rescan=0"
    // stays although "-zapwallettxes" is given.
    const struct
    {
        std::vector<const char*> arguments;
        Derived derived;
    } cases[] = {
        {{}, {}},
        {{"-bind=x", "-connect=y"}, {{"-listen", "1"}, {"-dnsseed", "0"}}},
        {{"-connect=y"},
         {{"-dnsseed", "0"}, {"-listen", "0"}, {"-upnp", "0"}, {"-discover", "0"}, {"-listenonion", "0"}}},
        {{"-proxy=x"}, {{"-listen", "0"}, {"-upnp", "0"}, {"-discover", "0"}, {"-listenonion", "0"}}},
        {{"-proxy=x", "-listen"}, {{"-upnp", "0"}, {"-discover", "0"}}},
        {{"-nolisten", "-upnp"}, {{"-discover", "0"}, {"-listenonion", "0"}}},
        {{"-externalip=x"}, {{"-discover", "0"}}},
        {{"-salvagewallet"}, {{"-rescan", "1"}}},
        {{"-zapwallettxes=2", "-rescan=0"}, {}},
        {{"-enablequicktx=0"}, {{"-quicktxdepth", "0"}}},
        {{"-disablewallet"}, {{"-staking", "0"}}},
    };
    CNodeContext node;
    for (const auto& [arguments, derived] : cases) {
        Give(arguments);
        // Starts from what was given. As insert leaves present keys alone and the maps are
        // compared whole, an overwritten option fails the test just as a surplus one does.
        Derived expected = argMap;
        expected.insert(derived.begin(), derived.end());
        EXPECT_TRUE(DeriveOptions(node));
        EXPECT_EQ(argMap, expected) << testing::PrintToString(arguments);
    }
}

TEST_F(Options, KeepSettingsWithinTheirLimits)
{
    // Too many connections are cut down, 5000 to 1022 with three bound addresses, and -3 becomes
    // 0. A timeout of 0 or -1 leaves the default of 5000 ms, while 1 is taken as it is.
    const struct
    {
        std::vector<const char*> arguments;
        int nMaxPeers, nTimeoutMs;
    } cases[] = {
        {{}, 125, 5000},
        {{"-maxconnections=5000", "-bind=x", "-bind=y", "-whitebind=z", "-timeout=0"}, 1022, 5000},
        {{"-maxconnections=-3", "-timeout=-1"}, 0, 5000},
        {{"-maxconnections=7", "-timeout=1"}, 7, 1},
    };
    CNodeContext node;
    for (const auto& [arguments, nMaxPeers, nTimeoutMs] : cases) {
        Give(arguments);
        // Set anew for each case, so that none inherits the timeout of the one before.
        connectTimeoutMs = DEFAULT_CONNECT_TIMEOUT_MS;
        EXPECT_TRUE(ApplySettings(node));
        EXPECT_EQ(NodeNetwork().options.maxConnections, nMaxPeers) << testing::PrintToString(arguments);
        EXPECT_EQ(connectTimeoutMs, nTimeoutMs) << testing::PrintToString(arguments);
    }
    connectTimeoutMs = DEFAULT_CONNECT_TIMEOUT_MS;
}

TEST_F(Options, NameCommandsThatHearOfLargeBlocks)
{
    const CTemporaryDirectory directory;
    const std::string path = (directory.path() / "told").string();
    // The size takes the place of %d and the hash that of each %s. The output goes to another name
    // and is then moved, so the loop below cannot read a half-written file.
    const std::string option = "-blocksizenotify=echo %d %s %s > " + path + ".new; mv " + path + ".new " + path;
    Give({option.c_str()});
    ConnectNotificationCommands();
    const uint256 hash = Params().HashGenesisBlock();
    nodeUISignals.BlockSizeReported(2'000'001, hash);
    std::string told;
    while (!ReadWholeFile(path, told))
        SleepMillis(1);
    EXPECT_EQ(told, "2000001 " + hash.ToText() + " " + hash.ToText() + "\n");
    // The signal is global: a slot left behind would run the command in later tests, too.
    nodeUISignals.BlockSizeReported.disconnect_all_slots();
}

TEST_F(Options, DivideTheMemory)
{
    // The total is held between 4 MiB and 1 GiB, and the block tree gets an eighth of it, but at
    // most 2 MiB without the transaction index. For 100 MiB with the index that is 104,857,600 / 8
    // = 13,107,200 bytes; the other 91,750,400 are halved between the coins database and the coins
    // cache.
    const struct
    {
        int64_t nMegabytes;
        bool fTxIndex;
        size_t nTotal, nTree;
    } cases[] = {
        {100, true, 100 << 20, 13'107'200}, {1, true, 4 << 20, 524'288},     {-5, true, 4 << 20, 524'288},
        {5000, true, 1 << 30, 128 << 20},   {5000, false, 1 << 30, 2 << 20}, {4, false, 4 << 20, 524'288},
    };
    for (const auto& [nMegabytes, fTxIndex, nTotal, nTree] : cases) {
        CChainSettings settings;
        settings.fTxIndex = fTxIndex;
        DivideDatabaseCache(settings, nMegabytes);
        EXPECT_EQ(settings.nBlockTreeCacheBytes, nTree) << nMegabytes;
        EXPECT_EQ(settings.nCoinsDatabaseCacheBytes, (nTotal - nTree) / 2) << nMegabytes;
        // Rounding must not lose a byte: the three parts add up to the total.
        EXPECT_EQ(settings.nBlockTreeCacheBytes + settings.nCoinsDatabaseCacheBytes + settings.nCoinsCacheBytes,
                  nTotal);
    }
}

} // namespace
