/*
 * Ties the wallet to the life of the node. BeforeChain prepares the file and its environment;
 * AfterChain loads the wallet, upgrades it, lets it catch up with the chain and offers it to the
 * node through walletHost; the later steps connect it to peers, staking and a flushing thread.
 * With "-disablewallet" the environment and the wallet stay null, and the steps that need them
 * check for that. Save and Close undo it all once the threads have ended.
 */
#include "node/wallet_layer.h"

#include "chaindata/block.h"
#include "commands/node_wallet.h"
#include "foundation/clock.h"
#include "foundation/data_directory.h"
#include "foundation/log.h"
#include "foundation/options.h"
#include "foundation/shutdown.h"
#include "foundation/threads.h"
#include "foundation/translate.h"
#include "net/node_network.h"
#include "node/node_context.h"
#include "node/reports.h"
#include "node/wallet_options.h"
#include "validation/halt.h"
#include "wallet/address_book.h"
#include "wallet/key_pool.h"
#include "wallet/wallet.h"
#include "wallet/wallet_database.h"
#include "wallet/wallet_file.h"
#include "wallet/wallet_ledger.h"

#include <algorithm>
#include <map>
#include <utility>
#include <vector>

namespace {

// What the user wrote to transactions that the chain brings back after the start, when it reads its blocks anew or gets
// them from peers. Each has its notes with its block: the wallet, which is told before, knows it by then.
class CNotesOfComing : public CValidationInterface
{
public:
    // Holds the wallet weakly, because the validation signals keep this object until
    // UnregisterAll, which comes after Close. A strong pointer would keep the wallet alive beyond
    // its database environment.
    CNotesOfComing(std::weak_ptr<CWallet> walletIn, const std::vector<CWalletTx>& vZapped) : wallet(std::move(walletIn))
    {
        for (const CWalletTx& wtx : vZapped)
            mapComing.emplace(wtx.GetHash(), wtx);
    }

    // Takes each awaited transaction out of the map when its block arrives, so its notes are
    // restored once. If that fails it is logged and not tried again.
    void BlockConnected(const CBlock& block) override
    {
        std::vector<CWalletTx> vCome;
        for (const CTransaction& tx : block.vtx)
            if (const auto entry = mapComing.extract(tx.GetHash()))
                vCome.push_back(std::move(entry.mapped()));
        const auto pWallet = vCome.empty() ? nullptr : wallet.lock();
        // The second argument is true only while others are awaited and the chain is in its
        // initial sync. With two awaited in different blocks, the first block may pass true; the
        // second empties the map and passes false.
        if (pWallet && !pWallet->RestoreNotes(vCome, !mapComing.empty() && pWallet->chain.IsInitialSync()))
            LogFormat("The notes on %u transactions could not be kept\n", vCome.size());
    }

private:
    const std::weak_ptr<CWallet> wallet;
    std::map<uint256, CWalletTx> mapComing;
};

} // namespace

CWalletLayer::~CWalletLayer() = default;

std::vector<CNodeOption> CWalletLayer::Options() const
{
    return WalletOptions();
}

bool CWalletLayer::BeforeChain(CNodeContext&)
{
    // Leaves the environment null, by which AfterChain knows that there is no wallet to load.
    if (GetArgFlag("-disablewallet", false)) {
        LogFormat("Wallet disabled!\n");
        return true;
    }
    // The start would end later for that. But without room the wallet's log cannot be used, nor be told from a damaged
    // one, and its newest keys may stand nowhere else.
    if (!HasEnoughDiskSpace(GetDataDirectory()))
        return false;
    strFile = GetArgString("-wallet", DEFAULT_WALLET_FILE);
    environment = std::make_unique<CWalletDBEnvironment>(GetDataDirectory());
    std::string strWarning, strError;
    if (!PrepareWalletFile(*environment, strFile, strWarning, strError))
        return ReportInitError(strError);
    // A warning does not stop the start, since ReportInitWarning returns true.
    return strWarning.empty() || ReportInitWarning(strWarning);
}

bool CWalletLayer::AfterChain(CNodeContext& node)
{
    if (!environment)
        return true;

    std::vector<CWalletTx> vZapped; // whose notes are still wanted
    if (GetArgFlag("-zapwallettxes", false)) {
        ReportInitProgress("Zapping all transactions from wallet...");
        // This wallet is a temporary that is gone before Load opens the same file again. It hands
        // over the transactions it removed in vZapped.
        if (CWallet(*node.chain, *node.walletHooks, environment.get(), strFile).ZapTransactions(vZapped) !=
            WalletLoadResult::Ok)
            return ReportInitError(TranslateText("Error loading wallet.dat: Wallet corrupted"));
        // With the value 2 the notes are given up along with the transactions.
        if (GetArgString("-zapwallettxes", "1") == "2")
            vZapped.clear();
    }

    bool fFirstRun = false;
    // The order counts: Load creates the wallet and finds out whether this is its first run, on
    // which the other two depend.
    if (!Load(node, fFirstRun) || !Upgrade(fFirstRun) || (fFirstRun && !GiveFirstAddress()))
        return false;
    // Before CatchUp, so that no block can slip in between the reading of old blocks and the news
    // of new ones.
    node.validationSignals.Register(wallet);
    CatchUp();
    // Only after CatchUp, which may have brought the zapped transactions back. Lost notes are no
    // reason to stop.
    if (!wallet->RestoreNotes(vZapped))
        ReportInitWarning(TranslateText("Warning: the notes on your transactions could not be kept."));
    {
        LOCK(wallet->cs_wallet);
        const auto& mapWallet = wallet->ledger.GetTransactions();
        // Keeps those that are still absent. If five were zapped and the rescan found three, the
        // other two are left to CNotesOfComing.
        std::erase_if(vZapped, [&](const CWalletTx& wtx) { return mapWallet.contains(wtx.GetHash()); });
    }
    if (!vZapped.empty())
        node.validationSignals.Register(std::make_shared<CNotesOfComing>(wallet, vZapped));
    // Refers to the wallet without owning it, so Close has to replace it before the wallet goes.
    node.walletHost = std::make_unique<CNodeWallet>(*wallet);

    LOCK(wallet->cs_wallet);
    LogFormat("setKeyPool.size() = %u\n", wallet->keyPool.GetKeyPoolSize());
    LogFormat("mapWallet.size() = %u\n", wallet->ledger.GetTransactions().size());
    LogFormat("mapAddressBook.size() = %u\n", wallet->addressBook.GetEntries().size());
    return true;
}

bool CWalletLayer::Load(CNodeContext& node, bool& fFirstRun)
{
    ReportInitProgress("Loading wallet...");
    const int64_t nStart = GetTimeMs();
    wallet = std::make_shared<CWallet>(*node.chain, *node.walletHooks, environment.get(), strFile);
    {
        // The settings must be in place before the file is read.
        LOCK(wallet->cs_wallet);
        wallet->settings = WalletSettingsFromArgs();
    }
    const WalletLoadResult result = wallet->LoadWallet(fFirstRun);
    LogFormat(" wallet      %15dms\n", GetTimeMs() - nStart);

    const bool fUsable = result == WalletLoadResult::Ok || result == WalletLoadResult::NoncriticalError;
    const size_t nMissingKeys = wallet->GetMissingKeyCount();
    // Asked before KeepBackup adds a new one, so that the messages name a backup older than this
    // start.
    const std::string strNewestBackup = TellNewestBackup(*environment, strFile);
    if (fUsable && nMissingKeys > 0)
        ReportInitWarning(
            FormatString(RuntimeFormat(TranslateText(
                             "Warning: %u keys are missing in wallet.dat, and the coins that were paid to "
                             "them. Transactions or address book entries might be missing, too.")),
                         nMissingKeys) +
            strNewestBackup);
    // Only a file that could be read is copied; a damaged one must not take the place of a good
    // backup.
    if (fUsable)
        KeepBackup(*environment, strFile);

    // Whatever else is wrong with it, the start ends here: nothing may be written into such a file.
    switch (result) {
    case WalletLoadResult::Ok:
        return true;
    case WalletLoadResult::NoncriticalError:
        // Missing keys were reported above, in a warning that covers this case, so a second one is
        // spared.
        return nMissingKeys > 0 ||
               ReportInitWarning(TranslateText("Warning: error reading wallet.dat! All keys read correctly, but "
                                               "transaction data or address book entries might be missing or "
                                               "incorrect.") +
                                 strNewestBackup);
    case WalletLoadResult::Corrupt:
        return ReportInitError(TranslateText("Error loading wallet.dat: Wallet corrupted.") + strNewestBackup);
    case WalletLoadResult::TooNew:
        return ReportInitError(TranslateText("Error loading wallet.dat: Wallet requires newer version of Varnex Core"));
    case WalletLoadResult::NeedRewrite:
        return ReportInitError(TranslateText("Wallet needed to be rewritten: restart Varnex Core to complete"));
    case WalletLoadResult::Fail:
        break;
    }
    return ReportInitError(TranslateText("Error loading wallet.dat"));
}

bool CWalletLayer::Upgrade(bool fFirstRun)
{
    constexpr int kLatestFeatures = 61'000;
    // A new wallet is upgraded without being asked; an existing one only by the option.
    if (!GetArgFlag("-upgradewallet", fFirstRun))
        return true;
    // Zero, which is also the result on a first run without the option, means the latest features
    // at once. Any other number, say 60000, merely sets how far the wallet may go.
    int nMaxVersion = static_cast<int>(GetArgInt64("-upgradewallet", 0));
    if (nMaxVersion == 0) {
        LogFormat("Performing wallet upgrade to %i\n", kLatestFeatures);
        nMaxVersion = ClientVersionNumber;
        if (!wallet->SetMinVersion(kLatestFeatures))
            return ReportInitError(TranslateText("Error loading wallet.dat"));
    } else {
        LogFormat("Allowing wallet upgrade up to %i\n", nMaxVersion);
    }
    // Refused when the wallet is already beyond that version.
    return wallet->SetMaxVersion(nMaxVersion) || ReportInitError(TranslateText("Cannot downgrade wallet"));
}

bool CWalletLayer::GiveFirstAddress()
{
    std::set<CKeyID> oldKeys; // of a damaged file that was recovered
    // Listed before a key is drawn, so that keys added by the draw are not taken for old ones.
    wallet->ListKeyIds(oldKeys);
    CPubKey pubkey;
    bool fDrawn;
    {
        LOCK(wallet->cs_wallet);
        // If no key can be drawn, the wallet goes without a default address and the start goes on.
        fDrawn = wallet->keyPool.DrawKeyFromPool(pubkey);
    }
    if (fDrawn && !(wallet->SetDefaultKey(pubkey) && wallet->SetAddressBookEntry(pubkey.GetID(), "", "receive")))
        return ReportInitError(TranslateText("Cannot write default address"));
    // Nobody can have paid a new wallet before.
    LOCK(cs_main);
    // A wallet without old keys is marked as up to date with the present chain, so CatchUp finds
    // nothing to read. For recovered keys the mark is left out, as they may have been paid in any
    // earlier block.
    if (oldKeys.empty())
        wallet->BestChainSet(wallet->chain.chainActive.BuildLocator());
    return true;
}

// Reads the blocks that came while the wallet was closed.
void CWalletLayer::CatchUp()
{
    // Held to the end, so that the chain cannot change between the comparison with its tip and the
    // rescan.
    LOCK(cs_main);
    const CBlockIndexChain& chainActive = wallet->chain.chainActive;
    // Stays the starting point with "-rescan", or when the file holds no best block.
    const CBlockIndex* pindexStart = chainActive.Genesis();
    if (!GetArgFlag("-rescan", false)) {
        LOCK(wallet->cs_wallet);
        CBlockLocator locator;
        // The wallet may have stopped on a branch that was since abandoned; the search goes back
        // to where that branch left the active chain.
        if (CWalletDB(*environment, strFile).ReadBestBlock(locator))
            pindexStart = wallet->chain.FindLocatorFork(locator);
    }
    if (pindexStart == chainActive.Tip())
        return;
    ReportInitProgress("Rescanning...");
    // At height 1000 with the fork at 990, this says "last 10 blocks (from block 990)".
    LogFormat("Rescanning last %i blocks (from block %i)...\n", chainActive.Height() - pindexStart->nHeight,
              pindexStart->nHeight);
    const int64_t nStart = GetTimeMs();
    // A rescan cut short by a shutdown is no fault of the wallet, and gets no warning.
    if (!wallet->RescanFromBlock(pindexStart, true) && !IsShutdownRequested())
        ReportInitWarning(
            TranslateText("Warning: the wallet could not read all blocks. Transactions might be missing."));
    LogFormat(" rescan      %15dms\n", GetTimeMs() - nStart);
}

bool CWalletLayer::BeforeNetwork(CNodeContext&)
{
    if (!wallet)
        return true;
    // A version of 0 marks a peer that has not introduced itself yet. When a peer leaves and none
    // of those listed has done so, or the list is empty, the wallet is told to expect new ones.
    peerHasLeft = NodeNetwork().signals.FinalizeNode.connect([this](int) {
        const auto fHasGreeted = [](const CNodeHandle& peer) { return peer->nPeerVersion != 0; };
        if (std::ranges::none_of(NodeNetwork().Peers(), fHasGreeted))
            wallet->ExpectNewPeers();
    });
    return true;
}

bool CWalletLayer::AfterNetwork(CNodeContext& node)
{
    if (!wallet)
        return true;
    CStakingWallet& staker = *node.walletHost->GetStakingWallet();
    if (GetArgFlag("-staking", DEFAULT_STAKING))
        node.miner->StartStaking(staker);
    // Called even without "-gen": the first argument then says that no coins are to be generated.
    node.miner->ControlMinerThreads(GetArgFlag("-gen", false), &staker,
                                    static_cast<int>(GetArgInt64("-genproclimit", DEFAULT_MINER_THREADS)));
    return true;
}

void CWalletLayer::OnReady(CNodeContext& node)
{
    if (!wallet)
        return;
    // The thread uses the environment through this. It belongs to node.threads, which StopThreads
    // joins before Close destroys the environment.
    node.threads.create_thread(
        [this] { RunNamedThread("wallet", [this] { WalletFlushThread(*environment, strFile); }); });
}

void CWalletLayer::Save(CNodeContext&)
{
    // The wallet is still open here; the final flush, with true, is left to Close.
    if (environment)
        environment->Flush(false);
}

void CWalletLayer::Close(CNodeContext& node)
{
    // An empty host rather than null, because CNodeRpcHost uses the pointer without a check.
    node.walletHost = std::make_unique<CWalletHost>();
    // The signals share the ownership of the wallet, so it has to be unregistered for the reset
    // below to destroy it.
    node.validationSignals.Unregister(wallet.get());
    wallet.reset();
    if (environment)
        environment->Flush(true);
    // Last, as the wallet was given a bare pointer to it.
    environment.reset();
}
