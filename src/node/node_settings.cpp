#include "node/node_settings.h"

#include "chaindata/chain_params.h"
#include "foundation/amount.h"
#include "foundation/data_directory.h"
#include "foundation/options.h"

#include <boost/thread/thread.hpp>

#include <algorithm>
#include <limits>

// The number of threads that check scripts beside the one that connects a block.
static size_t ScriptThreadsFromArgs()
{
    const auto nProcessors = static_cast<int64_t>(boost::thread::hardware_concurrency());
    int64_t nThreads =
        std::clamp<int64_t>(GetArgInt64("-par", DEFAULT_SCRIPT_THREADS), -nProcessors, MAX_SCRIPT_THREADS);
    if (nThreads <= 0)
        nThreads += nProcessors;
    return static_cast<size_t>(std::clamp<int64_t>(nThreads, 1, MAX_SCRIPT_THREADS)) - 1;
}

void DivideDatabaseCache(CChainSettings& settings, int64_t nMegabytes)
{
    constexpr size_t kSmallTreeCache = 2 << 20; // without an index of transactions there is little in it
    const size_t nTotal =
        static_cast<size_t>(std::clamp<int64_t>(nMegabytes, MIN_DATABASE_CACHE_MB, MAX_DATABASE_CACHE_MB)) << 20;
    settings.nBlockTreeCacheBytes = nTotal / 8;
    if (!settings.fTxIndex)
        settings.nBlockTreeCacheBytes = std::min(settings.nBlockTreeCacheBytes, kSmallTreeCache);
    settings.nCoinsDatabaseCacheBytes = (nTotal - settings.nBlockTreeCacheBytes) / 2;
    settings.nCoinsCacheBytes = nTotal - settings.nBlockTreeCacheBytes - settings.nCoinsDatabaseCacheBytes;
}

CRelayPolicy RelayPolicyFromArgs()
{
    CRelayPolicy policy;
    CAmount nFee = 0;
    if (HasArg("-minrelaytxfee") && ParseAmount(GetArgString("-minrelaytxfee", ""), nFee))
        policy.minRelayFeeRate = CFeePerKilobyte(nFee);
    policy.fPermitBareMultisig = GetArgFlag("-permitbaremultisig", policy.fPermitBareMultisig);
    policy.fRelayPriority = GetArgFlag("-relaypriority", policy.fRelayPriority);
    policy.nFreeRelayLimit = GetArgInt64("-limitfreerelay", policy.nFreeRelayLimit);
    return policy;
}

CChainSettings ChainSettingsFromArgs()
{
    const bool fCheckByDefault = Params().GetConsistencyChecksDefault();
    CChainSettings settings;
    settings.directory = GetDataDirectory();
    settings.fReindex = GetArgFlag("-reindex", false);
    settings.fTxIndex = GetArgFlag("-txindex", settings.fTxIndex);
    settings.fUseCheckpoints = GetArgFlag("-checkpoints", settings.fUseCheckpoints);
    settings.fCheckBlockIndex = GetArgFlag("-checkblockindex", fCheckByDefault);
    settings.fCheckPool = GetArgFlag("-checkmempool", fCheckByDefault);
    settings.fTestSafeMode = GetArgFlag("-testsafemode", settings.fTestSafeMode);
    settings.nScriptThreads = ScriptThreadsFromArgs();
    settings.nMaxReorgDepth = static_cast<int>(
        std::clamp<int64_t>(GetArgInt64("-maxreorg", Params().GetMaxReorgDepth()), 0, std::numeric_limits<int>::max()));
    settings.relayPolicy = RelayPolicyFromArgs();
    DivideDatabaseCache(settings, GetArgInt64("-dbcache", DEFAULT_DATABASE_CACHE_MB));
    return settings;
}
