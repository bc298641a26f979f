#pragma once

#include "chaindata/block.h"
#include "chainstate/active_chain.h"
#include "chainstate/block_index.h"
#include "chainstate/block_tree_database.h"
#include "chainstate/coins_cache.h"
#include "chainstate/coins_database.h"
#include "chainstate/validation_state.h"
#include "mempool/mempool.h"
#include "staking/stake_kernel.h"
#include "validation/arrivals.h"
#include "validation/block_checks.h"
#include "validation/block_files.h"
#include "validation/coins_error_catcher.h"
#include "validation/connect_block.h"
#include "validation/hooks.h"
#include "validation/main_lock.h"
#include "validation/recent_blocks.h"
#include "validation/recent_spends.h"
#include "validation/script_check_queue.h"
#include "validation/transaction_checks.h"
#include "validation/tx_admission.h"
#include "validation/validation_interface.h"
#include "validation/waiting_blocks.h"

#include <boost/filesystem/path.hpp>
#include <boost/thread/condition_variable.hpp>
#include <boost/thread/mutex.hpp>

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <vector>

// What a chain state is made with. Start-up fills it from the options.
struct CChainSettings
{
    boost::filesystem::path directory;         // of the network: "blocks" and "chainstate" lie in it
    size_t nBlockTreeCacheBytes = 8 << 20;     // for the database of the block tree
    size_t nCoinsDatabaseCacheBytes = 8 << 20; // for the database of the coins
    size_t nCoinsCacheBytes = 64 << 20;        // for changed coins; more are written out
    bool fInMemory = false;                    // the databases, not the block files: for tests
    bool fReindex = false;                     // forget both databases, to build them anew from the block files
    bool fTxIndex = true;                      // "-txindex", for a new data directory
    bool fUseCheckpoints = true;               // "-checkpoints"
    bool fCheckBlockIndex = false;             // "-checkblockindex": walk the whole tree after every change
    bool fCheckPool = false;                   // "-checkmempool": the same for the memory pool
    bool fTestSafeMode = false;                // "-testsafemode"
    size_t nScriptThreads = 0;                 // that check scripts beside the thread that connects a block
    int nMaxReorgDepth = 100;                  // "-maxreorg"
    CRelayPolicy relayPolicy = {};
};

enum class FlushMode
{
    IfNeeded, // when the cache is full
    Periodic, // and once an hour; new blocks sooner
    Always,
};

// A transaction that spends an input of a locked one, and its block.
struct CRivalInBlock
{
    const CTransaction& tx;
    int nDepth;        // 1 in the newest block
    int64_t nReceived; // by the clock of this node, whatever the block's own time says. 0 in an earlier run
    std::optional<int64_t> nFollowed; // when the second block after it came
};

// The best candidate for the tip comes last: the one with the most work, then the one that arrived first.
struct CBlockIndexWorkOrder
{
    bool operator()(const CBlockIndex* a, const CBlockIndex* b) const
    {
        if (a->nChainWork != b->nChainWork)
            return a->nChainWork < b->nChainWork;
        if (a->nSequenceId != b->nSequenceId)
            return a->nSequenceId > b->nSequenceId;
        return a > b;
    }
};

// What the chain is: the tree of all known blocks, the active chain in it, and who owns what at its tip. It takes
// blocks and transactions from whoever has them, judges them by the rules of the selected network, follows the branch
// with the most work and keeps everything on disk.
//
// Start-up makes it and shut-down destroys it; to load everything anew, destroy it and make another. A failure of the
// disk halts the node.
class CChainState
{
public:
    // Opens the databases. Throws leveldb_error when that fails. Signals and hooks outlive the chain state.
    CChainState(const CChainSettings& settings, CValidationSignals& signals, CChainHooks& hooks);
    ~CChainState();
    CChainState(const CChainState&) = delete;
    CChainState& operator=(const CChainState&) = delete;

    const CChainSettings settings;
    CValidationSignals& signals;
    CChainHooks& hooks;

    // For everybody to read; only validation changes them.
    BlockHashMap mapBlockIndex GUARDED_BY(cs_main);
    CBlockIndexChain chainActive GUARDED_BY(cs_main);
    // The one with the most work that nothing is known against.
    CBlockIndex* bestHeaderIndex GUARDED_BY(cs_main) = nullptr;
    const std::unique_ptr<CBlockIndexDB> blockTreeDB; // has its own lock
    const std::unique_ptr<CCoinsViewDB> coinsDB;
    CCoinsViewErrorCatcher coinsCatcher;                                 // over coinsDB
    const std::unique_ptr<CCoinsViewCache> coinsTip GUARDED_BY(cs_main); // the coins at the tip, over these
    CBlockFiles blockFiles;                                              // has its own lock
    CTxMemPool mempool;                                                  // has its own lock
    bool txIndexEnabled = true;                                          // changes only while the chain is loaded

    // The import of block files sets them: the node is then not up to date, whatever its tip says.
    std::atomic<bool> fImporting = false;
    std::atomic<bool> reindexing = false;

    // Loading. On the start-up thread, before others use the chain.

    // Reads the stored tree and finds the tip. False when something is damaged or missing; the log says what.
    bool LoadBlockIndexDB();
    // On a first start, stores the network's first block and makes it the tip.
    bool LoadBlockIndex();
    // Checks the newest blocks of the chain against the files and the coins. Depth 0 is all of them; the level, 0 to 4,
    // says how thoroughly. True also when the shut-down was requested meanwhile. Takes cs_main.
    bool VerifyDB(int nLevel, int nDepth);
    // Until then, coins that cannot be read throw leveldb_error, and all can be built anew. Later that ends the
    // process.
    void EndLoading()
    {
        LOCK(cs_main);
        coinsTip->SetBase(&coinsCatcher);
    }

    // Blocks.

    // The peer that a block comes from, when it comes from this node itself.
    static constexpr int NO_PEER = -1;

    // Takes in a block from a peer, from this node, or from a place in the block files. True when it was accepted, on
    // whatever branch; else `state` tells why, unless its ancestors have to come first. Takes cs_main; the caller must
    // not hold it.
    bool ProcessNewBlock(CValidationState& state, int nPeer, const std::shared_ptr<const CBlock>& pblock,
                         const CBlockFilePos* pKnownPos = nullptr);
    // Blocks that have come and wait for their turn: while there is room for one, it may be read and its signatures be
    // looked at ahead, as CScriptCheckQueue tells. Nothing is judged. Take no lock of the chain.
    bool HasRoomToLookAhead() const;
    void LookAhead(std::vector<unsigned char> blockBytes) { scriptCheckQueue.LookAhead(std::move(blockBytes)); }
    std::shared_ptr<const CBlock> FindBlockReadAhead(std::span<const unsigned char> blockBytes) const
    {
        return scriptCheckQueue.FindBlockReadAhead(blockBytes);
    }
    bool BeginTurnOf(const CBlock& block) { return scriptCheckQueue.BeginTurnOf(block); }
    // Whether the block could follow the tip at once. Nothing is stored.
    bool TestBlockValidity(CValidationState& state, const CBlock& block, bool fCheckPow, bool fCheckMerkleRoot)
        REQUIRES(cs_main);

    // Moves the chain to the valid branch with the most work, unless that has to wait. Somebody calls it now and then:
    // a wait may end without a new block. False only when the node fails, never because of an invalid block. Takes
    // cs_main for one block or one reorganisation at a time; the caller must not hold it.
    // What `pblockChecked` has just passed is not checked again.
    bool ActivateBestChain(CValidationState& state, const CBlock* pblockChecked = nullptr);

    // Call ActivateBestChain after each of these, without cs_main.
    bool MarkBlockInvalid(CValidationState& state, CBlockIndex* pindex) REQUIRES(cs_main);
    void ClearBlockFailureFlags(CBlockIndex* pindex) REQUIRES(cs_main);
    // Blocks that wait are judged anew: what the layers above the chain know has changed.
    void RetryWaitingBlocks() REQUIRES(cs_main) { waitingBlocks.AskAgain(); }
    // Takes the newest blocks off the chain, to judge them anew. Never the first block.
    bool DisconnectBlocks(CValidationState& state, int nCount) REQUIRES(cs_main);
    // For the best branch that waits, if it is ahead: its blocks, and how many more it has than the chain, together.
    int MeasureWaitingBranch() const REQUIRES(cs_main);
    using MayBlockGo = std::function<bool(const CRivalInBlock& rival)>;
    // Among so many of the newest blocks, rivals of a locked payment are looked for.
    static constexpr int MAX_RIVAL_DEPTH = 5;
    // Takes off the newest blocks, at most so many, down to the last one with a rival of `lockedTx`. None when one that
    // has one must stay.
    bool DisconnectBlockAndInputs(CValidationState& state, const CTransaction& lockedTx, const MayBlockGo& mayBlockGo)
        REQUIRES(cs_main);

    // Transactions.

    // Lets a transaction into the memory pool. `pfMissingInputs` tells whether it spends outputs that nobody knows yet.
    bool AcceptToMemoryPool(CValidationState& state, const CTransaction& tx, const CTxAdmission& admission,
                            bool* pfMissingInputs = nullptr) REQUIRES(cs_main);
    // Whether it would be let in, signatures not asked for. Nothing changes.
    bool AcceptableInputs(CValidationState& state, const CTransaction& tx, const CTxAdmission& admission,
                          bool* pfMissingInputs = nullptr) REQUIRES(cs_main);
    // Finds a transaction in the pool, or in the chain by the index or else, with `fAllowSlow`, by its unspent outputs.
    // The block's hash is zero in the pool. Takes cs_main, but not while it reads from disk.
    bool GetTransaction(const uint256& txid, CTransaction& tx, uint256& hashBlock, bool fAllowSlow) const;
    // Whether the transaction could stand in the next block.
    bool IsTxFinalForNextBlock(const CTransaction& tx) const REQUIRES(cs_main);
    // An output that one of the last blocks has spent, and the height of the block that made it. Null when none has.
    const CRecentSpends::Spend* FindRecentSpend(const COutPoint& out) const REQUIRES(cs_main)
    {
        return recentSpends.Find(out);
    }
    // Blocks on the output that the input spends, with its own; 0 in the pool, -1 when nobody has it to spend.
    int GetInputDepth(const CTxIn& txin) const REQUIRES(cs_main);

    // Disk.

    // Takes cs_main.
    bool FlushChainStateToDisk(CValidationState& state, FlushMode mode);
    // Null when it cannot be read; the log says why. Takes no lock but that of the newest blocks.
    std::shared_ptr<const CBlock> ReadBlock(const CBlockIndex& entry) const;

    // Questions that take no lock, or take cs_main themselves.

    // Whether the node is still catching up with the network.
    bool IsInitialSync() const;
    // The tip; null without one. Whoever does not hold cs_main reads its hash, height, time and target, which never
    // change.
    const CBlockIndex* GetTip() const { return pindexPublishedTip; }
    // Of the tip; -1 without one.
    int GetChainHeight() const
    {
        const CBlockIndex* pindex = pindexPublishedTip;
        return pindex ? pindex->nHeight : -1;
    }
    // When the tip changed last, in seconds since 1970.
    int64_t GetBestReceivedTime() const { return bestReceivedTime; }
    // What the user should know: "statusbar", or "rpc" for what makes commands unsafe.
    std::string GetWarnings(const std::string& strPurpose) const;
    // Whether the network seems to disagree about the chain. What is final in seconds is not, as long as it does.
    bool IsForkWarned() const { return largeForkFound || largeInvalidChainFound; }
    // Waits until the tip is another block, at most so long. An interruption point.
    void WaitForTipChange(const uint256& hashTip, int64_t nMilliseconds);
    // Ends all those waits early.
    void WakeTipWaiters();

    // The last block of the active chain that a locator knows; the first block when it knows none.
    CBlockIndex* FindLocatorFork(const CBlockLocator& locator) const REQUIRES(cs_main);

private:
    // Block acceptance.
    bool AcceptBlock(CValidationState& state, const std::shared_ptr<const CBlock>& pblock,
                     const CBlockFilePos* pKnownPos, CBlockIndex*& pindexOut) REQUIRES(cs_main);
    bool IsParentMissing(const CBlock& block) const REQUIRES(cs_main);
    void RememberSource(const uint256& hash, int nPeer) REQUIRES(cs_main);
    CHeaderContext GetHeaderContext() const REQUIRES(cs_main);
    bool CheckStake(CValidationState& state, const CBlock& block, const CBlockIndex& indexPrev,
                    uint256& hashProofOfStake) REQUIRES(cs_main);
    std::optional<CStakedOutput> FindStakedOutput(CValidationState& state, const CTransaction& coinstake,
                                                  const CBlockIndex& indexPrev) REQUIRES(cs_main);
    bool CoverSpendsDownTo(CValidationState& state, int nHeight) REQUIRES(cs_main);
    CBlockIndex* AddToBlockIndex(const CBlock& block, const uint256& hashProofOfStake) REQUIRES(cs_main);
    void ReceivedBlockTransactions(const CBlock& block, CBlockIndex* pindex, const CBlockFilePos& pos)
        REQUIRES(cs_main);
    void RaiseValidity(CBlockIndex* pindex, BlockStatus level) REQUIRES(cs_main);

    // Chain activation.
    CBlockIndex* FindMostWorkChain() REQUIRES(cs_main);
    bool ActivateStep(CValidationState& state, CBlockIndex* pindexMostWork, const CBlock* pblockChecked)
        REQUIRES(cs_main);
    bool ReturnTo(CValidationState& state, CBlockIndex* pindexOldTip) REQUIRES(cs_main);
    bool ConnectTip(CValidationState& state, CBlockIndex* pindexNew, bool fBlockChecked, bool fBlockAllowed)
        REQUIRES(cs_main);
    bool DisconnectTip(CValidationState& state) REQUIRES(cs_main);
    bool DisconnectDownTo(CValidationState& state, const CBlockIndex* pindexFork) REQUIRES(cs_main);
    bool StoreConnected(CValidationState& state, const CBlock& block, CBlockIndex* pindex,
                        const CConnectedBlock& connected) REQUIRES(cs_main);
    bool DisconnectInto(CCoinsViewCache& view, const CBlock& block, const CBlockIndex& index,
                        bool* pfClean = nullptr) const;
    void ReturnToPool(const CBlock& block) REQUIRES(cs_main);
    void SetTip(CBlockIndex* pindexNew) REQUIRES(cs_main);
    void UpdateTip(CBlockIndex* pindexNew) REQUIRES(cs_main);
    void AddCandidates() REQUIRES(cs_main);
    void PruneTipCandidates() REQUIRES(cs_main);
    void AnnounceTip(const CBlockIndex* pindexTip, const CBlock* pblock);
    void BlockRefused(CBlockIndex* pindex, const CValidationState& state) REQUIRES(cs_main);
    void WarnOfNewVersions() REQUIRES(cs_main);
    void CheckPoolConsistency() REQUIRES(cs_main);
    void CheckBlockIndexConsistency() const;

    // Forks that should not be there.
    void NoteRefused(CBlockIndex* pindex) REQUIRES(cs_main);
    void InvalidChainFound(CBlockIndex* pindex) REQUIRES(cs_main);
    void RefusedBranchFound(CBlockIndex* pindexBranchTip) REQUIRES(cs_main);
    bool IsHopeless(const CBlockIndex* pindexForkTip) const REQUIRES(cs_main);
    void CheckNewForkWarning(CBlockIndex* pindexForkTip) REQUIRES(cs_main);
    void CheckForkWarningConditions() REQUIRES(cs_main);

    // Loading and storing.
    std::vector<CBlockIndex*> EntriesByHeight() const REQUIRES(cs_main); // parents before their children
    void DeriveFromParents() REQUIRES(cs_main);
    bool AreBlockFilesPresent() const REQUIRES(cs_main);
    bool ActivateLoadedTip() REQUIRES(cs_main);
    bool StoreNewBlocks(CValidationState& state) REQUIRES(cs_main);
    bool WriteBlocks(CValidationState& state) REQUIRES(cs_main);
    bool ReadUndo(CBlockUndo& undo, const CBlockIndex& index) const;
    bool ReadIndexedTransaction(const uint256& txid, CTransaction& tx, uint256& hashBlock) const;

    std::set<CBlockIndex*, CBlockIndexWorkOrder> setBlockIndexCandidates GUARDED_BY(cs_main); // that may become the tip
    // By parent: blocks some of whose ancestors lack data.
    std::multimap<CBlockIndex*, CBlockIndex*> mapBlocksUnlinked GUARDED_BY(cs_main);
    std::set<CBlockIndex*> changedBlockIndexes GUARDED_BY(cs_main); // to be stored
    CWaitingBlocks waitingBlocks GUARDED_BY(cs_main);
    CBlockIndex* bestRefusedIndex GUARDED_BY(cs_main) = nullptr; // invalid or waiting, the one with the most work
    CBlockIndex* largeForkTip GUARDED_BY(cs_main) = nullptr;
    CBlockIndex* largeForkBase GUARDED_BY(cs_main) = nullptr;
    static constexpr uint32_t kConnectedSequenceId = 1; // of blocks that were loaded and had been connected before
    static constexpr uint32_t kLoadedSequenceId = 2;    // of the other loaded ones
    uint32_t nBlockSequenceId GUARDED_BY(cs_main) = kLoadedSequenceId + 1; // of the next block that arrives
    std::map<uint256, int> mapBlockSourceNode GUARDED_BY(cs_main); // the peers whose blocks were not connected yet
    CRecentBlocks recentBlocks GUARDED_BY(cs_main);
    CArrivals arrivals GUARDED_BY(cs_main);
    CRecentSpends recentSpends GUARDED_BY(cs_main);
    CScriptCheckQueue scriptCheckQueue; // has its own lock
    CTxGate txGate GUARDED_BY(cs_main);
    uint256 lastTipCoinbaseHash GUARDED_BY(cs_main);
    int64_t lastChainStateWrite GUARDED_BY(cs_main) = 0; // in microseconds
    int64_t lastBlocksWrite GUARDED_BY(cs_main) = 0;
    bool fObsoleteVersionWarned GUARDED_BY(cs_main) = false;
    bool fWriteFailed GUARDED_BY(cs_main) = false; // the databases stay as they are until the next start

    std::atomic<const CBlockIndex*> pindexPublishedTip = nullptr; // for those without cs_main
    std::atomic<int64_t> bestReceivedTime = 0;
    mutable std::atomic<bool> initialSyncDone = false;
    std::atomic<bool> largeForkFound = false;
    std::atomic<bool> largeInvalidChainFound = false;

    // For those who wait for a new tip.
    boost::mutex bestBlockMutex;
    boost::condition_variable bestBlockChanged;
    uint256 hashBestBlock;
    uint32_t nWakes = 0;
};
