#pragma once

#include "node/node_options.h"
#include "rpc/command_table.h"

#include <span>
#include <vector>

struct CNodeContext;

// What a layer above the chain (the wallet, masternodes) brings into the life of the node. It overrides what it needs,
// and its place in MakeNodeLayers is all that the node knows of it.
//
// The steps of the start come in the order below, each for all layers before the next one. They return true to go on.
// False stops the start; the step has told the user why (ReportInitError). They run on the start-up thread, which is
// interrupted when a stop is asked for: a long one has interruption points, or asks IsShutdownRequested.
class CNodeLayer
{
public:
    virtual ~CNodeLayer() = default;

    // Options, with their checks and their help.
    virtual std::vector<CNodeOption> Options() const { return {}; }
    // The rows stay where they are.
    virtual std::span<const CRPCCommandEntry> Commands() const { return {}; }

    // Options that hang together. Nothing is open yet.
    virtual bool CheckOptions(CNodeContext&) { return true; }
    // The data directory is ours, and this is the last moment without other threads.
    virtual bool BeforeThreads(CNodeContext&) { return true; }
    // The RPC server answers that the node is starting; no database is open. The hooks that a layer has for the chain,
    // the wallet, the miner and the layers below it stand in the context from here on.
    virtual bool BeforeChain(CNodeContext&) { return true; }
    // In each attempt to load the chain, before its index is read. CNodeContext::chain is still null.
    virtual bool OnChainOpened(CNodeContext&) { return true; }
    // The chain is loaded, and stands still.
    virtual bool AfterChain(CNodeContext&) { return true; }
    // The chain moves, as far as there are blocks on the disk. After this step the context has all messages for peers.
    virtual bool BeforeNetwork(CNodeContext&) { return true; }
    // Peers come and go.
    virtual bool AfterNetwork(CNodeContext&) { return true; }
    // All is there, and commands will run at once.
    virtual void OnReady(CNodeContext&) {}

    // The steps of the shut-down, for the last layer first. They come after every start, also one that failed at any
    // point: a layer writes nothing that it has not loaded before.

    // End the threads that are not in CNodeContext::threads. Those are interrupted already, and joined next.
    virtual void StopThreads(CNodeContext&) {}
    // The network has stopped and nobody else is at work; the chain is still there.
    virtual void Save(CNodeContext&) {}
    // The chain is closed.
    virtual void Close(CNodeContext&) {}
};
