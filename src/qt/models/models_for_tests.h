/*
 * Sets up a chain, its wallet and the models on top for a test, with settings that are emptied
 * first. Start builds from the worker up to the WalletModel and lets the models catch up. Stop
 * takes them down, and Restart also reopens the chain in between. CHeldLocks plays a busy thread
 * that has the chain and the wallet locked.
 */
#pragma once

#include "commands/context.h"
#include "commands/node_wallet.h"
#include "messages/peer_messages.h"
#include "mining/miner.h"
#include "mining/mining_hooks.h"
#include "net/peer_network.h"
#include "qt/models/options_model.h"
#include "qt/models/wallet_model.h"
#include "qt/models/worker.h"
#include "support/data_directory.h"
#include "support/wallet_chain.h"

#include <QCoreApplication>
#include <QSettings>

#include <future>
#include <memory>
#include <optional>
#include <thread>

struct CTestFolderChain : CTestDataDirectory, CTestWalletChain
{
    CTestFolderChain() : CTestWalletChain(path()) { Grow(40); }
};

// The models on a chain and its wallet, as in a running program.
template<typename Chain>
struct CModelsOn : Chain
{
    CModelsOn()
    {
        QCoreApplication::setOrganizationName("Varnex");
        QCoreApplication::setApplicationName("Varnex-Qt-test");
        QSettings().clear();
        Start();
    }
    ~CModelsOn() { Stop(); }

    void Start()
    {
        worker.emplace();
        nodeWallet.emplace(*this->wallet);
        node.emplace(CCommandContext{*this->chain, network, messages, miner, *nodeWallet});
        options = std::make_unique<OptionsModel>(false);
        model = std::make_unique<WalletModel>(*node, options.get());
        Settle();
    }
    void Stop()
    {
        // The worker stops while the model and the node are still there, so that no job of it
        // meets a destroyed one.
        worker->Stop();
        model.reset();
        options.reset();
        worker.reset();
        // The options model has set these for the node. Left behind, they would look like the
        // user's own at the next Start and win over the settings.
        for (const char* option : {"-dbcache", "-par", "-spendzeroconfchange", "-upnp", "-listen", "-lang", "-proxy"})
            argMap.erase(option);
    }
    // As after the next start of the program.
    void Restart()
    {
        Stop();
        nodeWallet.reset();
        this->Reopen();
        Start();
    }

    // Until the models show what the wallet has told.
    void Settle()
    {
        for (int i = 0; i < 3; ++i) {
            model->Poll();
            AskAndWait([] {});
        }
    }

    // As a rescan does.
    class CHeldLocks
    {
    public:
        explicit CHeldLocks(CWallet& wallet)
            : thread([this, &wallet] {
                  LOCK(cs_main);
                  LOCK(wallet.cs_wallet);
                  held.set_value();
                  release.get_future().wait();
              })
        {
            // Returns only once the other thread has both locks, so a test can rely on them being
            // held.
            held.get_future().wait();
        }
        ~CHeldLocks()
        {
            // The thread waits for this; joining first would hang.
            release.set_value();
            thread.join();
        }

    private:
        // Declared before the thread, which uses them from its first moment: members are built in
        // this order.
        std::promise<void> held, release;
        std::thread thread;
    };

    CPeerNetwork network;
    CPeerMessages messages{*this->chain, network};
    CMiningHooks miningHooks;
    CMiner miner{*this->chain, miningHooks};
    std::optional<CNodeWallet> nodeWallet;
    std::optional<CCommandContext> node;
    std::optional<CWorker> worker;
    std::unique_ptr<OptionsModel> options;
    std::unique_ptr<WalletModel> model;
};

using CTestModels = CModelsOn<CTestFolderChain>;
