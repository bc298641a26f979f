#pragma once

#include "chaindata/chain_params.h"
#include "commands/node_for_tests.h"
#include "commands/node_wallet.h"
#include "foundation/assertion.h"
#include "wallet/database_environment.h"
#include "wallet/key_pool.h"
#include "wallet/wallet.h"
#include "wallet/wallet_hooks.h"

#include <memory>

// Runs commands under the locks of the chain and of a wallet, which is opened after the chain.
struct CWalletTestHost : CWalletHost, CRPCHost
{
    CWalletTestHost() { SetRpcHost(this); }
    ~CWalletTestHost() override { SetRpcHost(nullptr); }
    CNodeWallet* GetNodeWallet() override { return opened.get(); }
    bool IsWalletLoaded() const override { return opened != nullptr; }
    UniValue RunLocked(const std::function<UniValue()>& command) const override
    {
        LOCK(cs_main);
        return opened->RunLocked(command);
    }
    std::unique_ptr<CNodeWallet> opened;
};

// A node with its first block and a new wallet, on the network for unit tests.
struct CWalletTestNode
{
    CWalletTestNode()
    {
        node.Load();
        wallet.settings.nKeyPoolSize = 5;
        bool fFirstRun;
        ASSERT(wallet.LoadWallet(fFirstRun) == WalletLoadResult::Ok && wallet.keyPool.TopUpKeyPool());
        host.opened = std::make_unique<CNodeWallet>(wallet);
    }

    const bool fSelected = (SelectNetworkParams(NET_UNITTEST), true);
    CWalletTestHost host;
    CCommandTestNode node{host};
    CWalletHooks hooks;
    CWalletDBEnvironment environment{node.folder.path()};
    CWallet wallet{node.chain, hooks, &environment, "wallet.dat"};
};
