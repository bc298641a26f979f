#include "chaindata/chain_params.h"
#include "chainstate/leveldb_store.h"
#include "foundation/clock.h"
#include "foundation/data_directory.h"
#include "foundation/files.h"
#include "foundation/log.h"
#include "foundation/options.h"
#include "foundation/settings.h"
#include "foundation/shutdown.h"
#include "foundation/translate.h"
#include "foundation/ui_signals.h"
#include "node/node_context.h"
#include "node/node_settings.h"
#include "node/reports.h"
#include "node/stages.h"
#include "validation/block_files.h"

#include <boost/filesystem/operations.hpp>

#include <cerrno>
#include <cstring>
#include <memory>

namespace fs = boost::filesystem;

namespace {

// Old versions kept their block files in the data directory itself. True when there were any: they must be indexed.
bool LinkOldBlockFiles(const fs::path& directory)
{
    if (!CreateDirectoryIfMissing(directory / "blocks"))
        return false;
    bool fLinked = false;
    for (int i = 1; i < 10000; ++i) {
        const fs::path source = directory / FormatString("blk%04u.dat", i);
        if (!fs::exists(source))
            break;
        const fs::path link = directory / "blocks" / FormatString("blk%05u.dat", i - 1);
        boost::system::error_code error;
        fs::create_hard_link(source, link, error);
        if (error) {
            LogFormat("Error hardlinking blk%04u.dat : %s\n", i, error.message());
            break; // peers have the other blocks
        }
        LogFormat("Hardlinked %s -> %s\n", source, link);
        fLinked = true;
    }
    return fLinked;
}

// A missing right, or a disk that is not mounted, is no damage: to build everything anew would not help.
bool CanOpenFiles(const fs::path& directory)
{
    const auto Report = [](const fs::path& path, const std::string& strReason) {
        return ReportInitError(
            FormatString(RuntimeFormat(TranslateText("%s, a part of the block chain, cannot be opened: %s")),
                         path.string(), strReason));
    };
    for (const char* name : {"blocks", "blocks/index", "chainstate", "sporks"}) {
        const fs::path folder = directory / name;
        boost::system::error_code error;
        const fs::directory_iterator files(folder, error);
        if (error && (error != boost::system::errc::no_such_file_or_directory || fs::is_symlink(folder)))
            return Report(folder, error.message());
        for (const auto& entry : files) { // with "lost+found" and all that others keep on such a disk
            const std::string strName = entry.path().filename().string();
            const bool fOurs = CBlockFiles::IsFileName(strName) || IsLevelDBFileName(strName);
            if (fOurs && !FileHandle(OpenFile(entry.path(), "rb")))
                return Report(entry.path(), std::strerror(errno));
        }
    }
    return true;
}

// One attempt. Null when it failed: `strError` tells why, and is empty when the user knows or asked for the stop.
std::unique_ptr<CChainState> LoadChain(CNodeContext& node, const CChainSettings& settings, std::string& strError)
{
    const auto Fail = [&](const std::string& text) {
        strError = text;
        return nullptr;
    };

    ReportInitProgress("Loading block index...");
    auto chain = std::make_unique<CChainState>(settings, node.validationSignals, *node.chainHooks);
    for (const auto& layer : node.layers)
        if (!layer->OnChainOpened(node))
            return nullptr;

    ReportInitProgress("Loading block index...");
    if (!settings.fReindex && !chain->LoadBlockIndexDB())
        return Fail(TranslateText("Error loading block database"));
    {
        LOCK(cs_main);
        if (chain->mapBlockIndex.size() != 0 && !chain->mapBlockIndex.Find(Params().HashGenesisBlock())) {
            ReportInitError(TranslateText("Incorrect or no genesis block found. Wrong datadir for network?"));
            return nullptr;
        }
    }
    if (!chain->LoadBlockIndex())
        return Fail(TranslateText("Error initializing block database"));
    if (chain->txIndexEnabled != settings.fTxIndex)
        return Fail(TranslateText("You need to rebuild the database using -reindex to change -txindex"));

    constexpr int kCheckLevel = 4;
    ReportInitProgress("Verifying blocks...");
    if (!chain->VerifyDB(kCheckLevel, static_cast<int>(GetArgInt64("-checkblocks", DEFAULT_CHECK_BLOCKS))))
        return Fail(TranslateText("Corrupted block database detected"));
    chain->EndLoading();
    return chain;
}

std::unique_ptr<CChainState> TryToLoadChain(CNodeContext& node, const CChainSettings& settings, std::string& strError)
{
    try {
        return LoadChain(node, settings, strError);
    } catch (const std::exception& e) {
        if (fDebugEnabled)
            LogFormat("%s\n", e.what());
        strError = TranslateText("Error opening block database");
        return nullptr;
    }
}

// Whether to try again with the databases built anew.
bool AskToRebuild(const std::string& strError)
{
    const std::string strQuestion =
        strError + ".\n\n" + TranslateText("Do you want to rebuild the block database now?");
    if (nodeUISignals.ShowMessageBox(strQuestion, "", MSG_ERROR | MSG_BUTTON_ABORT))
        return true;
    LogFormat("Aborted block database rebuild. Exiting.\n");
    ReportInitProgress("Start once with -reindex to rebuild it.");
    return false;
}

} // namespace

bool LoadBlockChain(CNodeContext& node)
{
    CChainSettings settings = ChainSettingsFromArgs();
    LogFormat("Using %u threads for script verification\n", settings.nScriptThreads + 1);
    if (!CanOpenFiles(settings.directory))
        return false;
    settings.fReindex |= LinkOldBlockFiles(settings.directory);

    // The node gets the chain when it is whole: what is half loaded must not be stored.
    std::unique_ptr<CChainState> chain;
    while (!chain) {
        const int64_t nStart = GetTimeMs();
        std::string strError;
        chain = TryToLoadChain(node, settings, strError);
        if (IsShutdownRequested()) {
            LogFormat("Shutdown requested. Exiting.\n");
            return false;
        }
        if (chain) {
            LogFormat(" block index %15dms\n", GetTimeMs() - nStart);
        } else {
            if (strError.empty())
                return false;
            if (settings.fReindex)
                return ReportInitError(strError);
            if (!AskToRebuild(strError))
                return false;
            settings.fReindex = true;
            fShutdownRequested = false; // asked for while the question was open
        }
    }

    node.chain = std::move(chain);
    node.chain->mempool.ReadFeeEstimates(settings.directory / "fee_estimates.dat");
    node.fFeeEstimatesLoaded = true;
    return true;
}
