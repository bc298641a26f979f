#include "node/block_import_thread.h"

#include "foundation/assertion.h"
#include "foundation/clock.h"
#include "foundation/log.h"
#include "foundation/options.h"
#include "foundation/shutdown.h"
#include "rpc/warmup.h"
#include "validation/block_import.h"
#include "validation/chain_state.h"

#include <boost/filesystem/operations.hpp>

namespace fs = boost::filesystem;

namespace {

// While it lives, the chain knows that blocks come from the disk.
class CImportGuard
{
public:
    explicit CImportGuard(CChainState& chainIn) : chain(chainIn) { ASSERT(!chain.fImporting.exchange(true)); }
    ~CImportGuard() { ASSERT(chain.fImporting.exchange(false)); }
    CImportGuard(const CImportGuard&) = delete;

private:
    CChainState& chain;
};

// A failure of the disk requests the shut-down too. What an import has not finished, the next start begins again.
bool IsCutShort()
{
    return IsShutdownRequested();
}

// Whether all has come in and outlives whatever happens: before, nothing may say that the import is done.
bool IsSafelyDone(CChainState& chain)
{
    CValidationState ignored;
    return !IsCutShort() && chain.FlushChainStateToDisk(ignored, FlushMode::Always);
}

void Reindex(CChainState& chain)
{
    {
        const CImportGuard guard(chain);
        CBlockImport import(chain);
        for (int nFile = 0;; ++nFile) {
            FileHandle file = chain.blockFiles.OpenBlockFile({nFile, 0});
            if (!file)
                break;
            LogFormat("Reindexing block file blk%05u.dat...\n", nFile);
            import.LoadExternalBlockFile(std::move(file), nFile);
            if (IsCutShort())
                return;
        }
        if (!IsSafelyDone(chain))
            return;
        chain.blockTreeDB->StoreReindexState(false);
        chain.reindexing = false;
        LogFormat("Reindexing finished\n");
    }
    chain.LoadBlockIndex(); // for the case that there were no blocks
}

void ImportBootstrapFile(CChainState& chain)
{
    const fs::path path = chain.settings.directory / "bootstrap.dat";
    if (!fs::exists(path))
        return;
    FileHandle file(OpenFile(path, "rb"));
    if (!file) {
        LogFormat("Warning: Could not open bootstrap file %s\n", path);
        return;
    }
    const CImportGuard guard(chain);
    LogFormat("Importing bootstrap.dat...\n");
    CBlockImport(chain).LoadExternalBlockFile(std::move(file));
    if (IsSafelyDone(chain))
        ReplaceFileByRename(path, chain.settings.directory / "bootstrap.dat.old");
}

void ImportFile(CChainState& chain, const fs::path& path)
{
    FileHandle file(OpenFile(path, "rb"));
    if (!file) {
        LogFormat("Warning: Could not open blocks file %s\n", path);
        return;
    }
    const CImportGuard guard(chain);
    LogFormat("Importing blocks file %s...\n", path);
    CBlockImport(chain).LoadExternalBlockFile(std::move(file));
}

} // namespace

void RunBlockImportThread(CChainState& chain, const std::vector<fs::path>& importFiles)
{
    if (chain.reindexing)
        Reindex(chain);
    if (!IsCutShort())
        ImportBootstrapFile(chain);
    for (const fs::path& path : importFiles)
        if (!IsCutShort())
            ImportFile(chain, path);
    if (!IsCutShort())
        chain.signals.Notify(&CValidationInterface::BlocksImported);
    if (GetArgFlag("-stopafterblockimport", false)) {
        LogFormat("Stopping after block import\n");
        // A stop during the start would count as a failure, and only short imports would have one.
        while (GetRpcWarmupState() && !IsCutShort())
            SleepMillis(50);
        RequestShutdown();
    }
}
