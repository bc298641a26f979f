#include "chainstate/leveldb_store.h"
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
#include "validation/block_files.h"
#include "zmq/notification_interface.h"

#include <boost/filesystem/operations.hpp>

#include <algorithm>
#include <cstdint>
#include <string_view>
#include <utility>
#include <vector>

namespace fs = boost::filesystem;

namespace {

// In the order in which they go: the databases before the blocks, and first what makes a database of their files.
// Whatever ends the process meanwhile, the next start builds a chain from the blocks that are left.
std::vector<fs::path> ListChainFiles(const fs::path& directory)
{
    constexpr std::pair<const char*, bool (*)(std::string_view)> kFolders[] = {{"blocks/index", IsLevelDBFileName},
                                                                               {"chainstate", IsLevelDBFileName},
                                                                               {"sporks", IsLevelDBFileName},
                                                                               {"blocks", CBlockFiles::IsFileName}};
    std::vector<fs::path> files;
    boost::system::error_code ignored;
    for (const auto& [name, isOurs] : kFolders) {
        const fs::path folder = directory / name;
        if (!fs::exists(fs::symlink_status(folder)))
            continue;
        for (const fs::path& path : fs::directory_iterator(folder))
            if (isOurs(path.filename().string()) && !fs::is_directory(path, ignored))
                files.push_back(path);
    }
    std::stable_partition(files.begin(), files.end(),
                          [](const fs::path& path) { return path.filename() == "CURRENT"; });
    return files;
}

// A link to another disk stays, or the new chain would come onto the first one. So does a folder that holds more.
bool DeleteEmptyFolder(const fs::path& folder)
{
    boost::system::error_code ignored;
    return !fs::is_symlink(folder) && fs::remove(folder, ignored);
}

} // namespace

// The folders may be disks of their own, or links to some, where the user keeps other things, too.
bool DeleteChainToResync(CNodeContext&)
{
    if (!GetArgFlag("-resync", false) || GetArgFlag("-disablewallet", false))
        return true;
    ReportInitProgress("Preparing for resync...");
    LogFormat("Deleting blockchain folders blocks, chainstate and sporks\n");
    try {
        const fs::path directory = GetDataDirectory();
        for (const fs::path& file : ListChainFiles(directory))
            fs::remove(file);
        DeleteEmptyFolder(directory / "blocks" / "index");
        for (const char* name : {"blocks", "chainstate", "sporks"})
            if (DeleteEmptyFolder(directory / name))
                LogFormat("-resync: folder deleted: %s\n", (directory / name).string());
        return true;
    } catch (const fs::filesystem_error& error) {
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
    std::vector<fs::path> importFiles;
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
