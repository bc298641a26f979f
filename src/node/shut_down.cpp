/*
 * Takes a node apart in the reverse sense of its start: threads first, then what has to be saved,
 * then the chain and the layers, and the directory lock at the very end. PrepareShutdown does the
 * greater part once, under a guard; Shutdown adds what a program that goes on still needs. Parts
 * that the start never reached are null or unset, and are passed over.
 */
#include "node/shut_down.h"

#include "foundation/log.h"
#include "foundation/shutdown.h"
#include "foundation/threads.h"
#include "net/node_network.h"
#include "net/tor_controller.h"
#include "node/node_context.h"
#include "rpc/host.h"
#include "rpc/server.h"

#include <boost/thread/thread.hpp>

namespace {

// Backwards, so that a layer is stopped, saved and closed before those that came up ahead of it.
void AskLayers(CNodeContext& node, void (CNodeLayer::*step)(CNodeContext&))
{
    for (auto layer = node.layers.rbegin(); layer != node.layers.rend(); ++layer)
        (layer->get()->*step)(node);
}

// First all are asked, then each is waited for, so that they end beside each other.
void StopThreads(CNodeContext& node)
{
    node.threads.interrupt_all();
    NodeNetwork().Interrupt();
    InterruptTorController();
    if (node.chain) {
        node.chain->mempool.AddUpdateCount(1); // wakes those who wait for new transactions
        node.chain->WakeTipWaiters();
    }
    // The command context may go only when no RPC thread can use it any more.
    StopRPCThreads();
    SetCommandContext(nullptr);
    node.commandContext.reset();
    AskLayers(node, &CNodeLayer::StopThreads);
    node.threads.join_all();
    StopNode();
    StopTorController();
}

void SaveFeeEstimates(CNodeContext& node)
{
    // Writes only estimates that were loaded, so a start that broke off early does not replace the
    // file. The exchange also clears the flag.
    if (!std::exchange(node.fFeeEstimatesLoaded, false))
        return;
    const boost::filesystem::path path = node.chain->settings.directory / "fee_estimates.dat";
    if (!node.chain->mempool.WriteFeeEstimates(path))
        LogFormat("%s: Failed to write fee estimates to %s\n", "PrepareShutdown", path);
}

void CloseChain(CNodeContext& node)
{
    if (!node.chain)
        return;
    try {
        CValidationState state;
        // The flag is stored only after a successful flush, so it vouches for a complete chain on
        // disk.
        if (node.chain->FlushChainStateToDisk(state, FlushMode::Always))
            node.chain->blockTreeDB->StoreFlag("shutdown", true);
        else
            LogFormat("%s: The chain was not stored: %s\n", "PrepareShutdown", state.GetRejectReason());
    } catch (const leveldb_error&) {
        fNodeFailed = true; // the reason stands in the log, and the next start finds out what is missing
    }
    node.chain.reset();
}

} // namespace

void PrepareShutdown(CNodeContext& node)
{
    // Held to the end, which is what makes a second caller wait until everything is saved.
    const std::lock_guard lock(node.shutdownGuard);
    RequestShutdown();
    if (fShutdownPrepared.exchange(true))
        return;
    LogFormat("%s: In progress...\n", "PrepareShutdown");
    NameCurrentThread("varnex-shutoff");

    StopThreads(node);
    node.miner.reset();
    AskLayers(node, &CNodeLayer::Save);
    node.messages.reset();
    SaveFeeEstimates(node);
    // The layers' Close runs after this and must not use the chain any more.
    CloseChain(node);
    AskLayers(node, &CNodeLayer::Close);
    node.validationSignals.UnregisterAll();
}

void Shutdown(CNodeContext& node)
{
    PrepareShutdown(node);
    node.layers.clear();
    SetRpcHost(nullptr);
    node.verifyContextHandle.reset();
    ReleaseSigningContext();
    LogFormat("%s: done\n", "Shutdown");
    // Released last: a new instance may be waiting for it in WaitForLock, and would open the same
    // files at once.
    node.dataDirLock.reset();
}
