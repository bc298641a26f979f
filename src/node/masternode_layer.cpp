#include "node/masternode_layer.h"

#include "foundation/clock.h"
#include "foundation/data_directory.h"
#include "foundation/options.h"
#include "foundation/settings.h"
#include "foundation/threads.h"
#include "foundation/translate.h"
#include "masternode/cache_file.h"
#include "masternode/list_messages.h"
#include "masternode/masternode_list.h"
#include "masternode/node_chain_view.h"
#include "masternode/payments.h"
#include "masternode/reprocess_blocks.h"
#include "masternode/synchronisation.h"
#include "net/node_network.h"
#include "node/node_context.h"
#include "node/reports.h"

// All that needs the chain.
struct CMasternodeParts
{
    const CNodeMasternodeChain chain;
    CMasternodeMan list;
    CMasternodePayments payments;
    CMasternodeSync sync;
    CCacheFile cacheFile{"mncache.dat", "MasternodeCache", "masternode"};
    CMasternodeContext commandContext;

    CMasternodeParts(CNodeContext& node, CSporkManager& sporks)
        : chain(*node.chain),
          list(chain, sporks, NodeNetwork()),
          payments(chain, list, *node.masternodeBudgets, sporks),
          sync(chain, list, *node.masternodeBudgets, sporks, NodeNetwork()),
          commandContext{sporks, list, payments, sync}
    {}
};

namespace {

// Says yes once in so many seconds of the node's clock, wherever that jumps.
class CRhythm
{
public:
    explicit CRhythm(int64_t nSecondsIn) : nSeconds(nSecondsIn) {}

    bool IsDue()
    {
        const int64_t nNow = GetTime();
        if (nLast <= nNow && nNow < nLast + nSeconds)
            return false;
        nLast = nNow;
        return true;
    }

private:
    const int64_t nSeconds;
    int64_t nLast = 0;
};

// Keeps the list and the synchronisation going, in the thread "mnpool".
void RunPoolThread(CMasternodeMan& list, CMasternodeSync& sync)
{
    constexpr int kStepMillis = 200; // tests that move the clock do not want to wait
    CRhythm syncing(5), checking(5), cleaning(60);
    for (;;) {
        SleepMillis(kStepMillis);
        if (syncing.IsDue())
            sync.Process();
        if (!sync.IsBlockchainSynced())
            continue;
        if (checking.IsDue())
            list.CheckAll();
        if (cleaning.IsDue())
            list.CheckAndRemove(false);
    }
}

class CMasternodeChainHooks : public CChainHooks
{
public:
    explicit CMasternodeChainHooks(const CSporkManager& sporksIn) : sporks(sporksIn) {}

    bool IsSporkEnabled(int nSpork) const override { return sporks.IsSporkEnabled(nSpork); }

private:
    const CSporkManager& sporks;
};

class CMasternodeMiningHooks : public CNodeMiningHooks
{
public:
    explicit CMasternodeMiningHooks(const std::unique_ptr<CMasternodeParts>& partsIn) : parts(partsIn) {}

    bool IsSyncFinished() const override { return parts->sync.HasFinishedOnce(); }

private:
    const std::unique_ptr<CMasternodeParts>& parts; // there before the miner is
};

} // namespace

CMasternodeLayer::CMasternodeLayer() : sporks(NodeNetwork()) {}

CMasternodeLayer::~CMasternodeLayer() = default;

std::vector<CNodeOption> CMasternodeLayer::Options() const
{
    constexpr bool kDebug = true;
    return {{OptionGroup::Debugging,
             "-sporkkey=<privkey>",
             "Enable spork administration functionality with the appropriate private key.",
             {},
             kDebug}};
}

bool CMasternodeLayer::BeforeThreads(CNodeContext&)
{
    return !HasArg("-sporkkey") || sporks.SetPrivKey(GetArgString("-sporkkey", "")) ||
           ReportInitError(TranslateText("Unable to sign spork message, wrong key?"));
}

bool CMasternodeLayer::BeforeChain(CNodeContext& node)
{
    node.chainHooks = std::make_unique<CMasternodeChainHooks>(sporks);
    if (!fLiteMode)
        node.miningHooks = std::make_unique<CMasternodeMiningHooks>(parts);
    return true;
}

bool CMasternodeLayer::OnChainOpened(CNodeContext&)
{
    const boost::filesystem::path folder = GetDataDirectory() / "sporks";
    ReportInitProgress("Loading sporks...");
    try {
        sporks.LoadSporksFromDB(folder);
        return true;
    } catch (const leveldb_error& error) {
        // To build the chain anew, which the user would be asked for, does not help.
        return ReportInitError(FormatString("Error opening %s: %s", folder.string(), error.what()));
    }
}

bool CMasternodeLayer::AfterChain(CNodeContext& node)
{
    parts = std::make_unique<CMasternodeParts>(node, sporks);
    if (fLiteMode)
        return true;
    sporks.AddMessages(node.layerMessages, [&node](int nCount) { ReprocessBlocks(*node.chain, nCount); });
    CMasternodeSync& sync = parts->sync;
    sync.AddMessages(node.layerMessages);
    AddMasternodeListMessages(
        node.layerMessages, parts->list, NodeNetwork(),
        {.IsBlockchainSynced = [&sync] { return sync.IsBlockchainSynced(); },
         .OnAnnouncementSeen = [&sync](const uint256& hash) { sync.NoteMasternodeListItemSeen(hash); },
         .OnMasternodeListed = [](const CMasternodeBroadcast&) {}});
    return true;
}

bool CMasternodeLayer::BeforeNetwork(CNodeContext& node)
{
    if (fLiteMode)
        return true;
    ReportInitProgress("Loading masternode cache...");
    parts->cacheFile.Read(parts->list);
    parts->list.CheckAndRemove(true);
    node.threads.create_thread(
        [this] { RunNamedThread("mnpool", [this] { RunPoolThread(parts->list, parts->sync); }); });
    return true;
}

void CMasternodeLayer::OnReady(CNodeContext& node)
{
    node.commandContext->masternodes = &parts->commandContext;
}

void CMasternodeLayer::Save(CNodeContext&)
{
    if (parts)
        parts->cacheFile.Write(parts->list);
}

void CMasternodeLayer::Close(CNodeContext&)
{
    parts.reset();
}
