#include "foundation/clock.h"
#include "foundation/log.h"
#include "foundation/options.h"
#include "foundation/shutdown.h"
#include "foundation/threads.h"
#include "node/block_import_thread.h"
#include "node/node_context.h"
#include "node/notifications.h"
#include "node/stages.h"

bool StartChain(CNodeContext& node)
{
    ConnectNotificationCommands();

    CValidationState state;
    if (!node.chain->ActivateBestChain(state))
        node.startupErrors += "Failed to connect best block\n";

    CChainState& chain = *node.chain;
    std::vector<boost::filesystem::path> importFiles;
    for (const std::string& path : GetArgList("-loadblock"))
        importFiles.emplace_back(path);
    node.threads.create_thread(
        [&chain, importFiles] { RunNamedThread("loadblk", [&] { RunBlockImportThread(chain, importFiles); }); });

    if (chain.GetChainHeight() < 0)
        LogFormat("Waiting for genesis block to be imported...\n");
    while (chain.GetChainHeight() < 0 && !IsShutdownRequested())
        SleepMillis(10);
    return true;
}
