#include "foundation/clock.h"
#include "foundation/data_directory.h"
#include "foundation/log.h"
#include "foundation/options.h"
#include "foundation/shutdown.h"
#include "foundation/threads.h"
#include "foundation/translate.h"
#include "node/block_import_thread.h"
#include "node/node_context.h"
#include "node/notifications.h"
#include "node/reports.h"
#include "node/stages.h"
#include "zmq/notification_interface.h"

#include <boost/filesystem/operations.hpp>

#include <cstdint>
#include <vector>

// Of a folder on another disk, the link to it stays: else the new chain would come onto the first disk, and the old one
// would fill the other.
static uintmax_t DeleteFolder(const boost::filesystem::path& folder)
{
    if (!boost::filesystem::is_symlink(folder))
        return boost::filesystem::remove_all(folder);
    uintmax_t nDeleted = 0;
    for (const auto& entry : std::vector<boost::filesystem::path>(boost::filesystem::directory_iterator(folder), {}))
        nDeleted += boost::filesystem::remove_all(entry);
    return nDeleted;
}

bool DeleteChainToResync(CNodeContext&)
{
    if (!GetArgFlag("-resync", false) || GetArgFlag("-disablewallet", false))
        return true;
    ReportInitProgress("Preparing for resync...");
    LogFormat("Deleting blockchain folders blocks, chainstate and sporks\n");
    try {
        for (const char* name : {"blocks", "chainstate", "sporks"}) {
            const boost::filesystem::path folder = GetDataDirectory() / name;
            if (DeleteFolder(folder) != 0)
                LogFormat("-resync: folder deleted: %s\n", folder.string());
        }
        return true;
    } catch (const boost::filesystem::filesystem_error& error) {
        // Half a chain cannot be started.
        return ReportInitError(FormatString("Failed to delete blockchain folders %s", error.what()));
    }
}

bool StartNotifications(CNodeContext& node)
{
    ConnectNotificationCommands();

    const CChainState& chain = *node.chain;
    const auto ReadBlock = [&chain](const CBlockIndex& index) { return chain.ReadBlock(index); };
    if (auto zmqNotifier = CZMQNotificationInterface::CreateFromOptions(argMap, ReadBlock))
        node.validationSignals.Register(std::move(zmqNotifier));
    else if (CZMQNotificationInterface::IsWanted(argMap))
        ReportInitWarning(TranslateText("ZeroMQ notifications are not sent. The reason stands in debug.log."));
    return true;
}

bool StartChain(CNodeContext& node)
{
    CValidationState state;
    if (!node.chain->ActivateBestChain(state))
        node.startupErrors += "Failed to connect best block\n";

    CChainState& chain = *node.chain;
    std::vector<boost::filesystem::path> importFiles;
    for (const std::string& path : GetArgList("-loadblock"))
        importFiles.emplace_back(path);
    node.threads.create_thread(
        [&chain, importFiles] { RunNamedThread("loadblk", [&] { RunBlockImportThread(chain, importFiles); }); });

    // A block may wait for an hour to pass, and nobody else would notice when none follows.
    constexpr int64_t kSecondsBetweenLooks = 60;
    const auto lookAgain = [&chain] {
        CValidationState ignored;
        if (!chain.IsInitialSync())
            chain.ActivateBestChain(ignored);
    };
    node.scheduler.EnqueueEvery(lookAgain, kSecondsBetweenLooks);

    if (chain.GetChainHeight() < 0)
        LogFormat("Waiting for genesis block to be imported...\n");
    while (chain.GetChainHeight() < 0 && !IsShutdownRequested())
        SleepMillis(10);
    return true;
}
