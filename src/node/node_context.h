#pragma once

#include "commands/context.h"
#include "foundation/files.h"
#include "foundation/scheduler.h"
#include "masternode/budget_questions.h"
#include "masternode/masternode_config.h"
#include "messages/peer_messages.h"
#include "mining/miner.h"
#include "node/layer.h"
#include "node/mining_hooks.h"
#include "node/wallet_hooks.h"
#include "rpc/host.h"
#include "script/curve.h"
#include "validation/chain_state.h"

#include <boost/thread/thread.hpp>

#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

// The layers that this program is built with, from the lowest to the highest.
std::vector<std::unique_ptr<CNodeLayer>> MakeNodeLayers();

// All that one run of the node owns, but for its network (NodeNetwork), in the order in which it comes to life.
// Start-up (AppInit2) fills it and shut-down (Shutdown) empties it; what a start did not reach is null.
struct CNodeContext
{
    std::vector<std::unique_ptr<CNodeLayer>> layers = MakeNodeLayers();
    CMasternodeConfigList masternodeConfig; // the program reads it before the start

    FileHandle dataDirLock; // as long as we have it, no other program touches the data directory
    std::unique_ptr<CSecpVerifyHandle> verifyContextHandle;

    // For the long-running threads of all layers. Only start-up adds to them.
    boost::thread_group threads;
    CScheduler scheduler;

    std::unique_ptr<CRPCHost> rpcHost;
    CValidationSignals validationSignals;

    // Layers that know better put their own here in BeforeChain: others keep references to what they find there later.
    std::unique_ptr<CChainHooks> chainHooks = std::make_unique<CChainHooks>();
    std::unique_ptr<CMiningHooks> miningHooks = std::make_unique<CNodeMiningHooks>();
    std::unique_ptr<CWalletHooks> walletHooks = std::make_unique<CNodeWalletHooks>();
    CMasternodeContext* masternodes = nullptr; // for the layers above them, from AfterChain on
    std::unique_ptr<CMasternodeBudgets> masternodeBudgets = std::make_unique<CMasternodeBudgets>();
    CLayerMessages layerMessages; // they add theirs

    std::unique_ptr<CChainState> chain;
    bool fFeeEstimatesLoaded = false;
    std::unique_ptr<CPeerMessages> messages;

    std::unique_ptr<CWalletHost> walletHost = std::make_unique<CWalletHost>();
    std::unique_ptr<CMiner> miner;
    std::optional<CCommandContext> commandContext;

    std::mutex shutdownGuard; // PrepareShutdown runs once

    // Errors of the start that leave the rest worth trying, each with its line end. The user gets them together, and
    // the start ends before there are peers.
    std::string startupErrors;
};
