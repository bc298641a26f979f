#include "foundation/data_directory.h"
#include "foundation/log.h"
#include "foundation/options.h"
#include "net/node_network.h"
#include "net/tor_controller.h"
#include "node/node_context.h"
#include "node/reports.h"
#include "node/stages.h"
#include "rpc/warmup.h"
#include "validation/halt.h"

bool StartNetwork(CNodeContext& node)
{
    if (!HasEnoughDiskSpace(GetDataDirectory()))
        return false;
    if (!node.startupErrors.empty())
        return ReportInitError(node.startupErrors);

    {
        LOCK(cs_main);
        LogFormat("mapBlockIndex.size() = %u\n", node.chain->mapBlockIndex.size());
        LogFormat("chainActive.Height() = %d\n", node.chain->chainActive.Height());
    }
    if (GetArgFlag("-listenonion", true))
        StartTorController(NodeNetwork().localAddresses);
    StartNetworkThreads(node.scheduler);
    return true;
}

bool EndWarmup(CNodeContext& node)
{
    EndRpcWarmup();
    ReportInitProgress("Done loading");
    for (const auto& layer : node.layers)
        layer->OnReady(node);
    return true;
}
