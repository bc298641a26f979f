#include "validation/chain_state.h"

#include "chaindata/chain_params.h"
#include "foundation/assertion.h"
#include "foundation/clock.h"
#include "validation/checkpoints.h"

#include <algorithm>
#include <vector>

namespace {

// Without a block in the index, the block files are not empty all the same: new blocks would be written over the old
// ones. So the index is built from them. The record of that stands before the coins are wiped: whatever ends the
// process in between, the next start begins again.
std::unique_ptr<CBlockIndexDB> OpenBlockTree(const CChainSettings& settings)
{
    auto db = std::make_unique<CBlockIndexDB>(settings.directory, settings.nBlockTreeCacheBytes, settings.fInMemory,
                                              settings.fReindex);
    if (settings.fReindex || (!db->HoldsBlocks() && CBlockFiles(settings.directory).OpenBlockFile({0, 0})))
        db->StoreReindexState(true);
    return db;
}

// Nothing of what follows from the blocks is of use then.
bool IsReindexAtItsBeginning(const CBlockIndexDB& db)
{
    return db.LoadReindexState() && !db.HoldsBlocks();
}

} // namespace

CChainState::CChainState(const CChainSettings& settingsIn, CValidationSignals& signalsIn, CChainHooks& hooksIn)
    : settings(settingsIn),
      signals(signalsIn),
      hooks(hooksIn),
      blockTreeDB(OpenBlockTree(settings)),
      coinsDB(std::make_unique<CCoinsViewDB>(settings.directory, settings.nCoinsDatabaseCacheBytes, settings.fInMemory,
                                             IsReindexAtItsBeginning(*blockTreeDB))),
      coinsCatcher(coinsDB.get()),
      coinsTip(std::make_unique<CCoinsViewCache>(coinsDB.get())),
      blockFiles(settings.directory),
      mempool(settings.relayPolicy.minRelayFeeRate, settings.fCheckPool),
      scriptCheckQueue(settings.nScriptThreads),
      txGate(mempool, hooks, settings.relayPolicy)
{
    reindexing = blockTreeDB->LoadReindexState();
    if (IsReindexAtItsBeginning(*blockTreeDB))
        blockFiles.RemoveUndoFiles(); // the blocks will be connected anew
}

CChainState::~CChainState() = default;

bool CChainState::IsInitialSync() const
{
    constexpr int kBlocksBehind = 144;
    constexpr int64_t kSecondsBehind = 6 * 60 * 60;

    if (fImporting || reindexing || GetChainHeight() < GetCheckpointHeightEstimate(settings.fUseCheckpoints))
        return true;
    if (initialSyncDone) // once is enough: a pause of the network is no sync
        return false;
    LOCK(cs_main);
    if (chainActive.Height() < bestHeaderIndex->nHeight - kBlocksBehind ||
        bestHeaderIndex->nTime < GetTime() - kSecondsBehind)
        return true;
    initialSyncDone = true;
    return false;
}

bool CChainState::HasRoomToLookAhead() const
{
    // Up to the last checkpoint nobody asks for signatures.
    return GetChainHeight() >= GetCheckpointHeightEstimate(settings.fUseCheckpoints) &&
           scriptCheckQueue.HasRoomToLookAhead();
}

CHeaderContext CChainState::GetHeaderContext() const
{
    const CBlockIndex* pindexCheckpoint = FindLastKnownCheckpoint(mapBlockIndex, settings.fUseCheckpoints);
    return {.nActiveHeight = chainActive.Height(),
            .nMaxReorgDepth = settings.nMaxReorgDepth,
            .nLastKnownCheckpoint = pindexCheckpoint ? pindexCheckpoint->nHeight : -1,
            .fUseCheckpoints = settings.fUseCheckpoints};
}

CBlockIndex* CChainState::FindLocatorFork(const CBlockLocator& locator) const
{
    for (const uint256& hash : locator.vHashes)
        if (CBlockIndex* pindex = mapBlockIndex.Find(hash); pindex && chainActive.Holds(pindex))
            return pindex;
    return chainActive.Genesis();
}

std::shared_ptr<const CBlock> CChainState::ReadBlock(const CBlockIndex& entry) const
{
    {
        LOCK(cs_main);
        if (std::shared_ptr<const CBlock> pblock = recentBlocks.Find(entry.GetBlockHash()))
            return pblock;
    }
    const auto pblock = std::make_shared<CBlock>();
    return blockFiles.ReadBlockFromDisk(*pblock, entry) ? pblock : nullptr;
}

void CChainState::WaitForTipChange(const uint256& hashTip, int64_t nMilliseconds)
{
    boost::unique_lock<boost::mutex> lock(bestBlockMutex);
    const uint32_t nWakesBefore = nWakes;
    bestBlockChanged.wait_for(lock, boost::chrono::milliseconds(nMilliseconds),
                              [&] { return hashBestBlock != hashTip || nWakes != nWakesBefore; });
}

void CChainState::WakeTipWaiters()
{
    {
        const boost::lock_guard<boost::mutex> lock(bestBlockMutex);
        ++nWakes;
    }
    bestBlockChanged.notify_all();
}

std::vector<CBlockIndex*> CChainState::EntriesByHeight() const
{
    std::vector<CBlockIndex*> vEntries;
    vEntries.reserve(mapBlockIndex.size());
    for (CBlockIndex* pindex : mapBlockIndex)
        vEntries.push_back(pindex);
    std::ranges::sort(vEntries, {}, &CBlockIndex::nHeight);
    return vEntries;
}

// Walks the whole tree and stops the program when it contradicts itself. For tests: it takes longer with every block.
void CChainState::CheckBlockIndexConsistency() const
{
    if (!settings.fCheckBlockIndex)
        return;
    LOCK(cs_main);
    if (chainActive.Height() < 0) {
        ASSERT(mapBlockIndex.size() <= 1);
        return;
    }

    // What the nearest ancestors lack, for each entry. Parents come before their children.
    struct Ancestry
    {
        bool fFailed, fMissingData, fNotConnectable, fNotScriptsValid;
    };
    std::map<const CBlockIndex*, Ancestry> mapAncestry;

    for (CBlockIndex* pindex : EntriesByHeight()) {
        const uint32_t nLevel = pindex->nStatus & BLOCK_VALID_MASK;
        const bool fHaveData = pindex->nStatus & BLOCK_HAVE_DATA;
        Ancestry above = pindex->pprev ? mapAncestry.at(pindex->pprev) : Ancestry{};
        above.fFailed |= (pindex->nStatus & BLOCK_FAILED_SELF) != 0;
        above.fMissingData |= !fHaveData;
        if (pindex->pprev) { // the first block is never connected
            above.fNotConnectable |= nLevel < BLOCK_VALID_CONNECTABLE;
            above.fNotScriptsValid |= nLevel < BLOCK_VALID_SIGNATURES;
        }
        mapAncestry[pindex] = above;

        if (pindex->pprev == nullptr) {
            ASSERT(pindex->GetBlockHash() == Params().HashGenesisBlock());
            ASSERT(pindex == chainActive.Genesis());
        } else {
            ASSERT(pindex->nHeight == pindex->pprev->nHeight + 1);
            ASSERT(pindex->nChainWork >= pindex->pprev->nChainWork);
            ASSERT(pindex->nHeight < 2 || (pindex->pskip && pindex->pskip->nHeight < pindex->nHeight));
        }
        ASSERT(nLevel >= BLOCK_VALID_LINKED);
        ASSERT(fHaveData == (pindex->nTx > 0));
        ASSERT((nLevel >= BLOCK_VALID_TRANSACTIONS) == (pindex->nTx > 0) || above.fFailed);
        ASSERT(above.fMissingData == (pindex->nChainTx == 0));
        ASSERT(pindex->nChainTx != 0 || pindex->nSequenceId == 0);
        ASSERT(nLevel < BLOCK_VALID_CONNECTABLE || !above.fNotConnectable);
        ASSERT(nLevel < BLOCK_VALID_SIGNATURES || !above.fNotScriptsValid);
        ASSERT(above.fFailed || !(pindex->nStatus & BLOCK_FAILED_MASK));

        // Blocks with a failed ancestor leave the candidates when somebody tries them.
        const bool fCandidate = setBlockIndexCandidates.contains(pindex);
        if (above.fMissingData || CBlockIndexWorkOrder()(pindex, chainActive.Tip()))
            ASSERT(!fCandidate);
        else
            ASSERT(fCandidate || above.fFailed);

        const auto [begin, end] = mapBlocksUnlinked.equal_range(pindex->pprev);
        const bool fUnlinked = std::any_of(begin, end, [&](const auto& item) { return item.second == pindex; });
        if (pindex->pprev && fHaveData && above.fMissingData && !above.fFailed)
            ASSERT(fUnlinked);
        if (!fHaveData || !above.fMissingData)
            ASSERT(!fUnlinked);
    }
}
