#include "node/start_up.h"

#include "foundation/shutdown.h"
#include "node/node_context.h"
#include "node/stages.h"

#include <algorithm>

namespace {

using Stage = bool (*)(CNodeContext& node);

template<bool (CNodeLayer::*step)(CNodeContext&)>
bool AskLayers(CNodeContext& node)
{
    return std::ranges::all_of(node.layers, [&](const auto& layer) { return (layer.get()->*step)(node); });
}

constexpr Stage kStages[] = {
    ReadLogOptions,
    DeriveOptions,
    CheckOptions,
    AskLayers<&CNodeLayer::CheckOptions>,
    ApplySettings,

    CheckSanity,
    LockDataDirectory,
    BeginLog,
    AskLayers<&CNodeLayer::BeforeThreads>,
    StartScheduler,
    StartRpcServer,

    AskLayers<&CNodeLayer::BeforeChain>,
    SetUpNetwork,
    DeleteChainToResync,
    LoadBlockChain,
    AskLayers<&CNodeLayer::AfterChain>,
    StartNotifications,
    StartChain,

    AskLayers<&CNodeLayer::BeforeNetwork>,
    StartNetwork,
    AskLayers<&CNodeLayer::AfterNetwork>,
    EndWarmup,
};

} // namespace

bool AppInit2(CNodeContext& node)
{
    return std::ranges::all_of(kStages, [&](Stage stage) { return !IsShutdownRequested() && stage(node); });
}
