#include "chaindata/chain_params.h"
#include "foundation/clock.h"
#include "foundation/log.h"
#include "foundation/options.h"
#include "validation/chain_state.h"
#include "validation/checkpoints.h"
#include "validation/proof_of_work.h"

#include <boost/thread/thread.hpp>

#include <algorithm>

// How the chain comes back from the disk, and how a new one begins.

bool CChainState::LoadBlockIndexDB()
{
    LOCK(cs_main);
    const auto entryFor = [this](const uint256& hash) {
        cs_main.AssertHeld();
        return mapBlockIndex.Insert(hash);
    };
    const CBlockIndexLoadSteps steps{.entryFor = entryFor, .checkProofOfWork = CheckProofOfWork};
    if (!blockTreeDB->LoadBlockIndexGuts(steps))
        return false;
    boost::this_thread::interruption_point();

    const uint256 hashCoins = coinsTip->GetBestBlock();
    CBlockIndex* pindexTip = mapBlockIndex.Find(hashCoins);
    if (pindexTip)
        SetTip(pindexTip);
    DeriveFromParents();
    blockFiles.Load(*blockTreeDB);
    if (!AreBlockFilesPresent())
        return false;

    bool fCleanShutdown = true;
    blockTreeDB->LoadFlag("shutdown", fCleanShutdown);
    LogFormat("%s: Last shutdown was prepared: %s\n", "LoadBlockIndexDB", fCleanShutdown);
    blockTreeDB->StoreFlag("shutdown", false);
    blockTreeDB->LoadFlag("txindex", txIndexEnabled);
    LogFormat("LoadBlockIndexDB(): transaction index %s\n", txIndexEnabled ? "enabled" : "disabled");

    if (hashCoins.IsNull())
        return true; // no chain yet
    if (pindexTip == nullptr)
        return ReportError("LoadBlockIndexDB(): the coins belong to block %s, which the index lacks",
                           hashCoins.ToText());
    return ActivateLoadedTip();
}

// Works out what is not stored, from the first block upwards.
void CChainState::DeriveFromParents()
{
    for (CBlockIndex* pindex : EntriesByHeight()) {
        const CBlockIndex* pprev = pindex->pprev;
        const bool fFailed = pindex->nStatus & BLOCK_FAILED_MASK;
        const uint32_t nLevel = pindex->nStatus & BLOCK_VALID_MASK;
        pindex->BuildSkipLink();
        pindex->nChainWork = (pprev ? pprev->nChainWork : uint256()) + GetBlockProofFromBits(pindex->nBits);
        if (pindex->nStatus & BLOCK_HAVE_DATA) {
            if (pprev == nullptr || pprev->nChainTx != 0)
                pindex->nChainTx = (pprev ? pprev->nChainTx : 0) + pindex->nTx;
            else
                mapBlocksUnlinked.emplace(pindex->pprev, pindex);
        }
        // The chain that was the best one stays it: a branch with as much work came later. After a kill the coins may
        // be behind, but of those two only the chain's blocks were ever connected.
        if (pindex->nChainTx != 0 && !chainActive.Holds(pindex))
            pindex->nSequenceId = pindex->nStatus & BLOCK_HAVE_UNDO_DATA ? kConnectedSequenceId : kLoadedSequenceId;
        if (!fFailed && nLevel >= BLOCK_VALID_TRANSACTIONS && pindex->nChainTx != 0)
            setBlockIndexCandidates.insert(pindex);
        if (fFailed)
            NoteRefused(pindex);
        if (!fFailed && nLevel >= BLOCK_VALID_LINKED &&
            (bestHeaderIndex == nullptr || CBlockIndexWorkOrder()(bestHeaderIndex, pindex)))
            bestHeaderIndex = pindex;
    }
}

bool CChainState::AreBlockFilesPresent() const
{
    LogFormat("Checking all blk files are present...\n");
    std::set<int> files;
    for (const CBlockIndex* pindex : mapBlockIndex)
        if (pindex->nStatus & BLOCK_HAVE_DATA)
            files.insert(pindex->nBlockFile);
    return std::ranges::all_of(files, [this](int nFile) { return blockFiles.OpenBlockFile({nFile, 0}) != nullptr; });
}

bool CChainState::ActivateLoadedTip()
{
    recentSpends.BeginAfter(chainActive.Height());

    // The index goes to the disk before the coins. If the process ended between the two while blocks were being marked
    // as invalid, the coins still contain some of them, of which the lowest is marked for certain.
    const CBlockIndex* pindexFailed = nullptr;
    for (const CBlockIndex* pindex = chainActive.Tip(); pindex; pindex = pindex->pprev)
        if (pindex->nStatus & BLOCK_FAILED_MASK)
            pindexFailed = pindex;
    while (pindexFailed && chainActive.Holds(pindexFailed)) {
        boost::this_thread::interruption_point();
        CValidationState state;
        if (!DisconnectTip(state))
            return false;
    }
    PruneTipCandidates();

    const CBlockIndex* pindexTip = chainActive.Tip();
    LogFormat("LoadBlockIndexDB(): hashBestChain=%s height=%d date=%s progress=%f\n",
              pindexTip->GetBlockHash().ToText(), pindexTip->nHeight,
              FormatDateTime("%Y-%m-%d %H:%M:%S", pindexTip->nTime),
              EstimateVerificationProgress(pindexTip, true, GetTime()));
    return true;
}

bool CChainState::LoadBlockIndex()
{
    {
        LOCK(cs_main);
        if (chainActive.Genesis())
            return true;
        txIndexEnabled = settings.fTxIndex;
        blockTreeDB->StoreFlag("txindex", txIndexEnabled);
        LogFormat("Initializing databases...\n");
        if (reindexing)
            return true; // the first block comes from the files, as all others
    }

    CValidationState state;
    const auto pblock = std::make_shared<CBlock>(Params().GenesisBlock());
    {
        LOCK(cs_main);
        const auto nSize = static_cast<uint32_t>(SerialSizeOf(*pblock, STREAM_DISK, ClientVersionNumber));
        CBlockFilePos pos;
        if (!blockFiles.FindBlockPos(state, pos, nSize + BLOCK_RECORD_OVERHEAD, 0, pblock->nTime))
            return ReportError("LoadBlockIndex() : FindBlockPos failed");
        if (!blockFiles.WriteBlockToDisk(*pblock, pos))
            return ReportError("LoadBlockIndex() : writing genesis block to disk failed");
        ReceivedBlockTransactions(*pblock, AddToBlockIndex(*pblock, uint256()), pos);
    }
    if (!ActivateBestChain(state, pblock.get()))
        return ReportError("LoadBlockIndex() : genesis block cannot be activated");
    return FlushChainStateToDisk(state, FlushMode::Always);
}
