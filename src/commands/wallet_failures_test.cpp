#include "chaindata/chain_params.h"
#include "commands/node_for_tests.h"
#include "commands/node_wallet.h"
#include "rpc/host.h"
#include "support/full_disk.h"
#include "wallet/database_environment.h"
#include "wallet/wallet.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <fstream>
#include <vector>

namespace {

using testing::HasSubstr;

// A node's wallet, which is opened after the chain.
struct CLateWallet : CWalletHost, CRPCHost
{
    CLateWallet() { SetRpcHost(this); }
    ~CLateWallet() override { SetRpcHost(nullptr); }
    CNodeWallet* GetNodeWallet() override { return opened.get(); }
    bool IsWalletLoaded() const override { return opened != nullptr; }
    UniValue RunLocked(const std::function<UniValue()>& command) const override
    {
        LOCK(cs_main);
        return opened->RunLocked(command);
    }
    std::unique_ptr<CNodeWallet> opened;
};

TEST(WalletCommands, TellOfAFullDisk)
{
    SelectNetworkParams(NET_UNITTEST);
    CLateWallet host;
    CCommandTestNode node(host);
    node.Load();
    node.commands.Add(AccountCommands());
    node.commands.Add(DumpCommands());
    CWalletHooks hooks;
    CWalletDBEnvironment environment(node.folder.path());
    CWallet wallet(node.chain, hooks, &environment, "wallet.dat");
    wallet.settings.nKeyPoolSize = 5;
    bool fFirstRun;
    ASSERT_EQ(wallet.LoadWallet(fFirstRun), WalletLoadResult::Ok);
    ASSERT_TRUE(wallet.TopUpKeyPool());
    host.opened = std::make_unique<CNodeWallet>(wallet);
    for (const char* command : {"getnewaddress", "getrawchangeaddress"}) {
        const CFullDisk disk(0);
        EXPECT_THAT(node.Run(command), HasSubstr("disk"));
    }
    EXPECT_THAT(node.Run("getnewaddress"), testing::Not(HasSubstr("error")));

    std::vector<int> percents;
    wallet.ShowProgress.connect([&](const std::string&, int n) { percents.push_back(n); });
    const std::string strDump = (node.folder.path() / "dump").string();
    std::ofstream(strDump) << "#";
    const CFullDisk disk(0);
    EXPECT_THAT(node.Run("importwallet", "[\"" + strDump + "\"]"), HasSubstr("error"));
    EXPECT_THAT(percents, testing::ElementsAre(0, 100)) << "a window would wait for ever";
}

} // namespace
