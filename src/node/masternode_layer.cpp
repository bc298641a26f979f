/*
 * Fits masternodes into the stages of the node's life: settings first, then hooks for the chain,
 * the miner and the wallet, then the parts that need a loaded chain, and last a thread that keeps
 * those going. The hooks are made while the parts are still missing, so they hold a reference to
 * the owning pointer and look through it at each call. Pool thread, block listener and message
 * handlers instead refer to the parts themselves. They must all be done before Close destroys the
 * parts, and Save has to come before that too.
 */
#include "node/masternode_layer.h"

#include "chaindata/chain_params.h"
#include "commands/node_wallet.h"
#include "foundation/clock.h"
#include "foundation/data_directory.h"
#include "foundation/log.h"
#include "foundation/options.h"
#include "foundation/settings.h"
#include "foundation/threads.h"
#include "foundation/translate.h"
#include "masternode/announcement_builder.h"
#include "masternode/block_payments.h"
#include "masternode/cache_file.h"
#include "masternode/list_messages.h"
#include "masternode/local_masternode.h"
#include "masternode/lock_voting.h"
#include "masternode/masternode_list.h"
#include "masternode/node_chain_view.h"
#include "masternode/payment_messages.h"
#include "masternode/payments.h"
#include "masternode/reprocess_blocks.h"
#include "masternode/synchronisation.h"
#include "net/node_network.h"
#include "node/node_context.h"
#include "node/reports.h"

// All that needs the chain.
struct CMasternodeParts
{
    // Members come to life in the order in which they stand here, whatever the initialiser list
    // says, and die in reverse. Later ones are given earlier ones, so moving a line up can hand
    // out something that is not built yet.
    const CNodeMasternodeChain chain;
    CMasternodeMan list;
    CMasternodePayments payments;
    CBlockPayments blockPayments;
    CMasternodeSync sync;
    CMasternodeStarter starter;
    CActiveMasternode local;
    CInstantLocks locks;
    CLockVoting lockVoting;
    CCacheFile cacheFile{"mncache.dat", "MasternodeCache", "masternode"};
    CCacheFile paymentsFile{"mnpayments.dat", "MasternodePayments", "masternode"};
    CMasternodeContext commandContext;

    // Several lambdas capture "this", so the object must stay where it was built; the layer keeps
    // it behind a unique_ptr for that. The node's chain, budgets and wallet host must exist by
    // now, as they are used without a test.
    CMasternodeParts(CNodeContext& node, CSporkManager& sporks, const CMasternodeSettings& settings)
        : chain(*node.chain),
          list(chain, sporks, NodeNetwork()),
          payments(chain, list, *node.masternodeBudgets, sporks, NodeNetwork()),
          blockPayments(payments, list, sporks),
          sync(chain, list, *node.masternodeBudgets, sporks, NodeNetwork()),
          starter(WalletOf(node), chain, list, sync, NodeNetwork()),
          local(settings.key, settings.addr, starter, chain, list, sync, NodeNetwork()),
          locks([this](int nLockHeight) {
              constexpr int kMinProtocol = 70103;
              return list.ListLockVoters(nLockHeight, kMinProtocol, CInstantLocks::MAX_VOTERS);
          }),
          lockVoting(locks, *node.chain, chain, list, sporks, NodeNetwork(),
                     {.IsBlockchainSynced = [this] { return sync.IsBlockchainSynced(); },
                      .GetVoter = [this] { return local.GetVoter(); }}),
          commandContext{sporks, list, payments, sync, node.masternodeConfig, starter, local}
    {}

private:
    // Null when the node runs without a wallet. The test has to come before the member's address
    // is taken; the null goes on to the starter, where LockCollaterals looks for it.
    static CWallet* WalletOf(CNodeContext& node)
    {
        CNodeWallet* pWallet = node.walletHost->GetNodeWallet();
        return pWallet ? &pWallet->wallet : nullptr;
    }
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
        // With nLast 1000 and 5 seconds, 1004 says no and 1005 says yes. A clock set back to 990
        // also says yes and counts on from there; without the first half of the test it would say
        // no until 1005 came round again.
        if (nLast <= nNow && nNow < nLast + nSeconds)
            return false;
        nLast = nNow;
        return true;
    }
    void BeginAnew() { nLast = 0; } // the next call says yes

private:
    const int64_t nSeconds;
    // For a real clock zero is so long ago that the first call says yes.
    int64_t nLast = 0;
};

// Keeps all parts going, in the thread "mnpool".
void RunPoolThread(CMasternodeParts& parts)
{
    // The loop has no exit of its own: the thread leaves it only when a call inside throws.
    CMasternodeMan& list = parts.list;
    CMasternodeSync& sync = parts.sync;
    constexpr int kStepMillis = 200; // tests that move the clock do not want to wait
    CRhythm syncing(5), checking(5), cleaning(60), managing(300), saving(30 * 60);
    // The answer is thrown away; the call only sets the start of the 300 seconds. The other
    // rhythms are left at zero and so are due on their first call.
    managing.IsDue(); // its first turn comes later, when the list is there
    bool fWasFinished = false;
    for (;;) {
        SleepMillis(kStepMillis);
        if (syncing.IsDue())
            sync.Process();
        // Until then only the sync gets its turns. The other rhythms are not even asked, so
        // checking and cleaning come at once in the first round after it.
        if (!sync.IsBlockchainSynced())
            continue;
        // Bound to no rhythm: it runs in each round once the chain is synced, about every 200
        // milliseconds.
        parts.lockVoting.ProveReturned();
        if (checking.IsDue()) {
            list.CheckAll();
            parts.lockVoting.FollowMasternodes();
            parts.lockVoting.FollowChain();
        }
        if (cleaning.IsDue()) {
            list.CheckAndRemove(false);
            list.OfferPreEnabled();
            parts.lockVoting.CountAnew();
            parts.payments.CleanPaymentList();
        }
        // Also when coins begin to stake: the collateral must not.
        const bool fFinished = sync.HasFinishedOnce();
        // The second half catches the round in which the sync has first finished, so that the
        // masternode need not wait for its regular turn. That turn is not put off: if the thread
        // starts at second 0 and the sync finishes at 100, the status is managed at 100 and again
        // at 300.
        if (managing.IsDue() || (fFinished && !fWasFinished))
            parts.local.ManageStatus();
        // Must follow the test above, which compares this round with the one before. Without a
        // voter, the saving rhythm is reset in each round, so the first round that has one writes
        // the list at once, and later ones every 1800 seconds.
        fWasFinished = fFinished;
        // When all servers of an owner lose their power together, with his wallet, nobody else tells them what they
        // are.
        if (!parts.local.GetVoter())
            saving.BeginAnew();
        else if (saving.IsDue())
            parts.cacheFile.Write(list);
    }
}

// Has this node's masternode vote whenever there is a new tip.
class CPaymentVoter : public CValidationInterface
{
public:
    explicit CPaymentVoter(CMasternodeParts& partsIn) : parts(partsIn) {}

    // Votes for a block well ahead, so that the votes can spread before it is made: when block 500
    // is accepted, the vote is for 510.
    void BlockAccepted(int nHeight) override
    {
        constexpr int kVotesAhead = 10;
        // While the sync has not got past the list of masternodes, a vote would rest on an
        // incomplete list.
        if (parts.sync.GetStatus().RequestedMasternodeAssets <= MASTERNODE_SYNC_LIST)
            return;
        // Empty unless this node's own masternode can vote; other nodes do nothing here.
        if (const std::optional<CMasternodeVoter> voter = parts.local.GetVoter())
            parts.payments.ProcessBlock(nHeight + kVotesAhead, *voter);
    }

private:
    // The validation signals share ownership of this listener but not of the parts, so no block
    // may be reported to it after Close.
    CMasternodeParts& parts;
};

// Lets the chain ask about sporks, locks and payments. Most answers have a fallback for the time
// without parts, when the chain is checked as if there were no masternodes: no output is locked,
// no transaction is held back, and blocks pass the payment checks.
class CMasternodeChainHooks : public CChainHooks
{
public:
    CMasternodeChainHooks(const CSporkManager& sporksIn, const std::unique_ptr<CMasternodeParts>& partsIn,
                          const CQuickTXSettings& quickTXSettingsIn)
        : sporks(sporksIn), parts(partsIn), quickTXSettings(quickTXSettingsIn)
    {}

    // Needs no parts: the sporks belong to the layer itself and can answer while the chain is
    // still loading.
    bool IsSporkEnabled(int nSpork) const override { return sporks.IsSporkEnabled(nSpork); }

    // The null hash stands for an output that no lock holds.
    uint256 InstantLockOn(const COutPoint& out) const override
    {
        return parts ? parts->locks.InstantLockOn(out) : uint256();
    }
    // All or nothing: with the default depth a final lock yields 5, and one that still gathers
    // votes yields 0.
    int GetQuickTXConfirmations(const uint256& txid) const override
    {
        return parts && parts->lockVoting.IsLockFinal(txid) ? quickTXSettings.nDepth : 0;
    }
    bool MayBeMined(const CTransaction& tx, int64_t nTime) const override
    {
        return !parts || parts->lockVoting.MayBeMined(tx, nTime);
    }
    void NotePooled(const CTransaction& tx) override
    {
        if (parts)
            parts->lockVoting.NotePooled(tx);
    }
    bool NoteRefused(const CTransaction& tx) override { return !parts || parts->lockVoting.NoteRefused(tx); }
    void NoteReturned(const CTransaction& tx) override
    {
        if (parts)
            parts->lockVoting.NoteReturned(tx);
    }
    // Unlike its neighbours it does not test for null, so it may be called only between AfterChain
    // and Close.
    void RequestInstantLock(const CTransaction& tx) override { parts->lockVoting.RequestLock(tx); }

    // Before the sync has finished once, the node cannot know the votes, and refusing a block for
    // want of them could cut it off from the chain. KnowsVotes also covers the null pointer, so it
    // must stay on the left.
    bool IsBlockValueValid(const CBlock& block, const CBlockIndex& indexPrev, CAmount nExpected,
                           CAmount nMinted) const override
    {
        return !KnowsVotes() || parts->blockPayments.IsBlockValueValid(block, indexPrev, nExpected, nMinted);
    }
    bool IsBlockPayeeValid(const CBlock& block, const CBlockIndex& indexPrev) const override
    {
        return !KnowsVotes() || parts->blockPayments.IsBlockPayeeValid(block, indexPrev);
    }

private:
    // Also while it starts over, as it always does without masternodes: else each cycle's first blocks could take all
    // that the community may spend.
    bool KnowsVotes() const { return parts && parts->sync.HasFinishedOnce(); }

    const CSporkManager& sporks;
    // A reference to the layer's pointer, not to what it points at: a copy of the raw pointer
    // taken in BeforeChain would stay null for good.
    const std::unique_ptr<CMasternodeParts>& parts; // null while the chain is loaded
    const CQuickTXSettings& quickTXSettings;
};

// Replaces the node's plain mining hooks, adding masternode payments to new blocks and holding the
// miner back until the sync has finished once.
class CMasternodeMiningHooks : public CNodeMiningHooks
{
public:
    explicit CMasternodeMiningHooks(const std::unique_ptr<CMasternodeParts>& partsIn) : parts(partsIn) {}

    void AddBlockPayeeOutputs(CMutableTransaction& tx, const CBlockIndex& indexPrev) override
    {
        parts->blockPayments.AddBlockPayeeOutputs(tx, indexPrev);
    }
    bool IsSyncFinished() const override { return parts->sync.HasFinishedOnce(); }

private:
    const std::unique_ptr<CMasternodeParts>& parts; // there before the miner is
};

class CMasternodeWalletHooks : public CNodeWalletHooks
{
public:
    CMasternodeWalletHooks(const std::unique_ptr<CMasternodeParts>& partsIn, const CQuickTXSettings& quickTXSettingsIn)
        : parts(partsIn), quickTXSettings(quickTXSettingsIn)
    {}

    // Asks for the lock before the transaction goes out to peers. It needs the parts, so the
    // wallet may send this way only after AfterChain.
    void RelayAndRequestLock(const CTransaction& tx) override
    {
        parts->lockVoting.RequestLock(tx);
        RelayTransaction(tx);
    }
    bool IsLockFinal(const CTransaction& tx) const override
    {
        return parts && quickTXSettings.fEnabled && parts->lockVoting.IsLockFinal(tx.GetHash());
    }
    // -1 means that locks are switched off or the parts are not there; 0 is a true count, of a
    // lock without signatures so far.
    int GetLockSignatureCount(const CTransaction& tx) const override
    {
        return parts && quickTXSettings.fEnabled ? parts->lockVoting.GetLockSignatureCount(tx.GetHash()) : -1;
    }
    bool IsLockTimedOut(const CTransaction& tx) const override
    {
        return parts && quickTXSettings.fEnabled && parts->locks.IsTimedOut(tx.GetHash());
    }
    // Has no fallback for null, so the wallet must not ask while it is still being loaded.
    bool BacksMasternode(const COutPoint& out) const override { return parts->starter.IsInUse(out); }

private:
    const std::unique_ptr<CMasternodeParts>& parts; // null while the wallet is loaded
    const CQuickTXSettings& quickTXSettings;
};

} // namespace

CMasternodeLayer::CMasternodeLayer() : sporks(NodeNetwork()) {}

// Defined here because the unique_ptr must see the whole of CMasternodeParts to delete it, and the
// header only declares that type.
CMasternodeLayer::~CMasternodeLayer() = default;

std::vector<CNodeOption> CMasternodeLayer::Options() const
{
    constexpr bool kDebug = true;
    std::vector<CNodeOption> options = MasternodeOptions();
    options.push_back({OptionGroup::Debugging,
                       "-sporkkey=<privkey>",
                       "Enable spork administration functionality with the appropriate private key.",
                       {},
                       kDebug});
    return options;
}

bool CMasternodeLayer::BeforeThreads(CNodeContext& node)
{
    // Comes first, so that the files are closed to others even when the settings below turn out
    // wrong and the start ends.
    HideMasternodeKeys(node.masternodeConfig);
    if (!ReadMasternodeSettings(node.masternodeConfig, settings))
        return false;
    quickTXSettings = ReadQuickTXSettings();
    // Without the option no key is set and the stage succeeds; a key that the sporks refuse ends
    // the start.
    return !HasArg("-sporkkey") || sporks.SetPrivKey(GetArgString("-sporkkey", "")) ||
           ReportInitError(TranslateText("Unable to sign spork message, wrong key?"));
}

bool CMasternodeLayer::BeforeChain(CNodeContext& node)
{
    // "parts" is still null here; the hooks see it filled later. They refer to members of this
    // layer, which outlives them: the node context declares its layers before the hooks and so
    // destroys them after.
    node.chainHooks = std::make_unique<CMasternodeChainHooks>(sporks, parts, quickTXSettings);
    node.walletHooks = std::make_unique<CMasternodeWalletHooks>(parts, quickTXSettings);
    // With -litemode a node hears of no masternodes. Others refuse blocks that pay none, so its coins must not stake:
    // its sync never ends. Only tests have a network without masternodes.
    if (!fLiteMode || Params().GetNetworkId() != NET_REGTEST)
        node.miningHooks = std::make_unique<CMasternodeMiningHooks>(parts);
    return true;
}

// Turns only database errors into a message; any other exception goes on to the caller.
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
    parts = std::make_unique<CMasternodeParts>(node, sporks, settings);
    // Points into the parts, so it holds only until Close.
    node.masternodes = &parts->commandContext;
    // Before the next block comes: it may have the wallet send coins by itself.
    if (!LockCollaterals(node.masternodeConfig))
        return false;
    // With "-litemode" the parts exist and the collaterals are reserved, but no cache is read, no
    // message handler added and no voter registered.
    if (fLiteMode)
        return true;
    ReportInitProgress("Loading masternode cache...");
    parts->cacheFile.Read(parts->list);
    parts->list.CheckAndRemove(true);
    ReportInitProgress("Loading masternode payment cache...");
    parts->paymentsFile.Read(parts->payments.votes);
    parts->payments.CleanPaymentList();
    // Has to wait until the cache has filled the list; before that there is nothing to find.
    parts->local.FindInList();

    // Handlers are only gathered here. StartNetwork moves them into the peer messages, so one that
    // is added after that stage would never be called.
    sporks.AddMessages(node.layerMessages, [&node](int nCount) { ReprocessBlocks(*node.chain, nCount); });
    // The lambdas below capture these references, not the layer, and stay valid only as long as
    // the parts do.
    CMasternodeSync& sync = parts->sync;
    CActiveMasternode& local = parts->local;
    sync.AddMessages(node.layerMessages);
    parts->lockVoting.AddMessages(node.layerMessages);
    AddMasternodeListMessages(
        node.layerMessages, parts->list, NodeNetwork(),
        {.IsBlockchainSynced = [&sync] { return sync.IsBlockchainSynced(); },
         .OnAnnouncementSeen = [&sync](const uint256& hash) { sync.NoteMasternodeListItemSeen(hash); },
         .OnMasternodeListed = [&local](const CMasternodeBroadcast& mnb) { local.EnableHotColdMasterNode(mnb); }});
    AddPaymentMessages(node.layerMessages, parts->payments, parts->list, sync);
    node.validationSignals.Register(std::make_shared<CPaymentVoter>(*parts));
    return true;
}

// Nothing to do without a wallet or with "-mnconflock=0". One entry with a bad output index ends
// the start, since going on could let the wallet spend the coins behind that masternode.
bool CMasternodeLayer::LockCollaterals(const CMasternodeConfigList& config)
{
    if (parts->starter.pWallet == nullptr || !GetArgFlag("-mnconflock", true))
        return true;
    LogFormat("Locking Masternodes:\n");
    for (const CMasternodeConfEntry& entry : config.GetEntries()) {
        LogFormat("  %s %s\n", entry.txHash, entry.outputIndex);
        const std::optional<COutPoint> collateral = entry.GetCollateral();
        if (!collateral)
            return ReportInitError("masternode.conf: the output index of " + entry.alias + " is no number.");
        parts->starter.Reserve(*collateral);
    }
    return true;
}

bool CMasternodeLayer::BeforeNetwork(CNodeContext& node)
{
    if (fLiteMode)
        return true;
    // The parts are looked up in the new thread and then used for as long as it runs, so it must
    // be stopped and joined before Close.
    node.threads.create_thread([this] { RunNamedThread("mnpool", [this] { RunPoolThread(*parts); }); });
    return true;
}

// EndWarmup has just filled the command context, which is why this cannot be done in AfterChain.
void CMasternodeLayer::OnReady(CNodeContext& node)
{
    node.commandContext->masternodes = &parts->commandContext;
}

void CMasternodeLayer::Save(CNodeContext&)
{
    // Null when the start ended before AfterChain; then the files on disk stay as they are.
    if (parts) {
        parts->cacheFile.Write(parts->list);
        parts->paymentsFile.Write(parts->payments.votes);
    }
}

void CMasternodeLayer::Close(CNodeContext&)
{
    // From here on the hooks that test for null answer again as they did while the chain was
    // loading.
    parts.reset();
}
