/*
 * Runs wallet commands in conditions where they can't succeed and looks at what the user is told.
 * Each test builds a fresh CWalletTestNode, adds the command groups it needs and searches the text
 * of the reply. The disk and the shutdown flag reach beyond the wallet, so the tests put both back
 * before they expect normal work again.
 */
#include "commands/wallet_for_tests.h"
#include "foundation/shutdown.h"
#include "support/full_disk.h"
#include "wallet/key_pool.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <fstream>
#include <vector>

namespace {

using testing::HasSubstr;

TEST(WalletCommands, TellOfAFullDisk)
{
    CWalletTestNode test;
    test.node.commands.Add(AccountCommands());
    test.node.commands.Add(DumpCommands());
    for (const char* command : {"getnewaddress", "getrawchangeaddress"}) {
        const CFullDisk disk(0);
        EXPECT_THAT(test.node.Run(command), HasSubstr("disk"));
    }
    // The full disk ended with the scope of the loop, and the same command has to work again: a
    // failed write must not leave the wallet unusable.
    EXPECT_THAT(test.node.Run("getnewaddress"), testing::Not(HasSubstr("error")));

    std::vector<int> percents;
    test.wallet.ShowProgress.connect([&](const std::string&, int n) { percents.push_back(n); });
    const std::string strDump = (test.node.folder.path() / "dump").string();
    // The temporary stream closes at the end of this statement, so the file is complete before the
    // disk counts as full.
    std::ofstream(strDump) << "#";
    const CFullDisk disk(0);
    EXPECT_THAT(test.node.Run("importwallet", "[\"" + strDump + "\"]"), HasSubstr("error"));
    EXPECT_THAT(percents, testing::ElementsAre(0, 100)) << "a window would wait for ever";
}

TEST(WalletCommands, SayWhenAFileIsNoDump)
{
    CWalletTestNode test;
    test.node.commands.Add(DumpCommands());
    const std::string strFile = (test.node.folder.path() / "dump").string();
    // An empty file and one of nothing but remarks pass, also with Windows line ends. Lines that
    // hold something else, yet no key, must bring the complaint.
    for (const auto& [text, fGood] : {
             std::pair("", true),
             std::pair("# Wallet dump\r\n\r\n# End of dump", true),
             std::pair("# Wallet dump\nnokey 2024-01-01T00:00:00Z label= # addr=elsewhere\n", false),
             std::pair("\1\2\3\n\4", false),
         }) {
        std::ofstream(strFile) << text;
        const std::string strReply = test.node.Run("importwallet", "[\"" + strFile + "\"]");
        EXPECT_EQ(strReply.find("no keys of this network") == strReply.npos, fGood) << text << strReply;
    }
}

TEST(WalletCommands, LetTheProgramEndWhileTheyMakeKeys)
{
    CWalletTestNode test;
    test.node.commands.Add(WalletCommands());
    // Requested before the command starts, so its loop does one step, up to 1000 keys, and then
    // stops far short of 20000.
    RequestShutdown();
    EXPECT_THAT(test.node.Run("keypoolrefill", "[20000]"), HasSubstr("Error refreshing keypool."));
    // The flag belongs to the whole program: left set, it would cut short later tests in the same
    // process.
    fShutdownRequested = false;
    EXPECT_LT(test.wallet.keyPool.GetKeyPoolSize(), 20'000U);
}

} // namespace
