/*
 * Carries a block from its first checks to an entry in the block tree and a record on disk.
 * ProcessNewBlock runs the checks and AcceptBlock under cs_main, and releases it before the best
 * chain is activated. AcceptBlock judges parent, target, header and stake before it makes an
 * entry, then the contents, and stores the data last. The stake check needs the coins as they were
 * at the block's parent, which it works out from the side branch, the coins at the tip and the
 * recent spends. TestBlockValidity runs checks on a block that extends the tip, with an entry and
 * a coins view of its own.
 */
#include "chaindata/chain_params.h"
#include "foundation/clock.h"
#include "foundation/log.h"
#include "script/block_signature.h"
#include "staking/proof_of_stake.h"
#include "staking/stake_modifier.h"
#include "validation/block_checks.h"
#include "validation/chain_state.h"
#include "validation/checkpoints.h"
#include "validation/connect_block.h"
#include "validation/halt.h"
#include "validation/proof_of_work.h"
#include "validation/refusal.h"

#include <deque>

// The way of a block into the tree and onto the disk. Whether it joins the chain is decided later, by
// ActivateBestChain.

bool CChainState::ProcessNewBlock(CValidationState& state, int nPeer, const std::shared_ptr<const CBlock>& pblock,
                                  const CBlockFilePos* pKnownPos)
{
    const int64_t nStart = GetTimeMs();
    const uint256 hash = pblock->GetHash();
    bool fParentMissing = false;
    {
        // Held to the end of this scope only. The notice of a missing parent and ActivateBestChain
        // come after it.
        LOCK(cs_main);
        signals.Notify(&CValidationInterface::BlockReceived, hash);

        CBlockCheckContext context;
        if (!pKnownPos) // what lies in our files was in time once, whatever the clock says now
            context.nAdjustedTime = GetNetworkAdjustedTime();
        // The result is kept for later: a peer's block whose parent is missing is reported as
        // such, whether or not it passed this check.
        const bool fChecked = CheckBlock(*pblock, state, context);
        if (!VerifyBlockSignature(*pblock))
            return ReportError("ProcessNewBlock() : bad proof-of-stake block signature");

        // A block that came from no peer skips this question, and AcceptBlock refuses it if the
        // parent is missing.
        fParentMissing = nPeer != NO_PEER && IsParentMissing(*pblock);
        if (!fParentMissing) {
            if (!fChecked)
                return ReportError("%s : CheckBlock FAILED for block %s", "ProcessNewBlock", hash.ToText());
            CBlockIndex* pindex = nullptr;
            const bool fAccepted = AcceptBlock(state, pblock, pKnownPos, pindex);
            // A refused block can have an entry too, and its sender is remembered as well. The
            // pointer stays null when the block was turned away before it had one.
            if (pindex && nPeer != NO_PEER && !chainActive.Holds(pindex))
                RememberSource(hash, nPeer);
            CheckBlockIndexConsistency();
            if (!fAccepted)
                return ReportError("%s : AcceptBlock FAILED", "ProcessNewBlock");
        }
    }
    if (fParentMissing) {
        signals.Notify(&CValidationInterface::BlockParentMissing, nPeer);
        return false;
    }

    if (!ActivateBestChain(state, pblock.get()))
        return ReportError("%s : ActivateBestChain failed", "ProcessNewBlock");
    // Asked of the chain after activation, so for a block on a side branch this is not the block's
    // own height.
    const int nHeight = GetChainHeight();
    signals.Notify(&CValidationInterface::BlockAccepted, nHeight);
    LogFormat("%s : ACCEPTED Block %ld in %ld milliseconds with size=%d\n", "ProcessNewBlock", nHeight,
              GetTimeMs() - nStart, SerialSizeOf(*pblock, STREAM_DISK, ClientVersionNumber));
    return true;
}

// An entry without its data does not help: what follows could not be connected.
bool CChainState::IsParentMissing(const CBlock& block) const
{
    // The genesis block has no parent that could be missing.
    if (block.GetHash() == Params().HashGenesisBlock())
        return false;
    const CBlockIndex* pindexPrev = mapBlockIndex.Find(block.hashPrevBlock);
    return pindexPrev == nullptr || !(pindexPrev->nStatus & BLOCK_HAVE_DATA);
}

void CChainState::RememberSource(const uint256& hash, int nPeer)
{
    constexpr size_t kMaxSources = 1000; // blocks of side branches may never be connected
    // One entry makes room before the new one is written, so there are never more than 1000. It is
    // the first in the map's own order.
    if (mapBlockSourceNode.size() >= kMaxSources)
        mapBlockSourceNode.erase(mapBlockSourceNode.begin());
    mapBlockSourceNode[hash] = nPeer;
}

// Sets pindexOut as soon as the block has an entry, even if it is refused afterwards, and leaves
// it alone otherwise. True also means that the block was stored before, in which case nothing is
// written again.
bool CChainState::AcceptBlock(CValidationState& state, const std::shared_ptr<const CBlock>& pblock,
                              const CBlockFilePos* pKnownPos, CBlockIndex*& pindexOut)
{
    const CBlock& block = *pblock;
    const uint256 hash = block.GetHash();
    CBlockIndex* pindex = mapBlockIndex.Find(hash);
    CBlockIndex* pindexPrev = mapBlockIndex.Find(block.hashPrevBlock);
    uint256 hashProofOfStake;

    if (hash != Params().HashGenesisBlock()) {
        // Comes before all use of pindexPrev, which may be null up to here. Past this line only
        // the genesis block can be without a parent.
        if (IsParentMissing(block))
            return Refuse(state, {0, REJECT_NONE, "bad-prevblk"}, "%s : prev block %s not found", "AcceptBlock",
                          block.hashPrevBlock.ToText());
        // A failed parent normally condemns what follows it. If it is a checkpoint, the checkpoint
        // outweighs the mark, which is cleared, and the block goes on.
        if (pindexPrev->nStatus & BLOCK_FAILED_MASK) {
            if (!IsCheckpoint(pindexPrev->nHeight, pindexPrev->GetBlockHash(), settings.fUseCheckpoints))
                return Refuse(state, {100, REJECT_INVALID, "bad-prevblk"},
                              "%s : prev block %s is invalid, unable to add block %s", "AcceptBlock",
                              pindexPrev->GetBlockHash().ToText(), hash.ToText());
            LogFormat("%s : Reconsidering block %s height %d\n", "AcceptBlock", pindexPrev->GetBlockHash().ToText(),
                      pindexPrev->nHeight);
            ClearBlockFailureFlags(pindexPrev);
        }
        // CheckWork does not take the state, so a wrong target returns false with the state as it
        // was.
        if (!CheckWork(block, *pindexPrev))
            return false;
    }
    // A known block ends here if it has failed or if its data is stored. An entry without data
    // goes on to the contents, and its header and stake are not judged again.
    if (pindex) {
        pindexOut = pindex;
        if (pindex->nStatus & BLOCK_FAILED_MASK)
            return Refuse(state, {0, REJECT_NONE, "duplicate"}, "%s : block is marked invalid", "AcceptBlockHeader");
        if (pindex->nStatus & BLOCK_HAVE_DATA)
            return true;
    } else {
        // The place of the header costs less to judge than the stake, and says more of an old branch.
        if (!ContextualCheckBlockHeader(block, hash, state, pindexPrev, GetHeaderContext()))
            return false;
        // Fills hashProofOfStake, which the new entry keeps. For a mined block it stays at its
        // default.
        if (block.IsStakeBlock() && !CheckStake(state, block, *pindexPrev, hashProofOfStake))
            return false;
        pindex = pindexOut = AddToBlockIndex(block, hashProofOfStake);
    }

    if (!ContextualCheckBlock(block, state, pindexPrev)) {
        // The mark lasts: the same block is refused as a duplicate next time, and a block built on
        // it is refused for its parent.
        pindex->nStatus |= BLOCK_FAILED_SELF;
        changedBlockIndexes.insert(pindex);
        InvalidChainFound(pindex);
        return false;
    }

    const auto nSize = static_cast<uint32_t>(SerialSizeOf(block, STREAM_DISK, ClientVersionNumber));
    CBlockFilePos pos;
    // The block already lies in a file, so its place is only noted and nothing is written.
    if (pKnownPos) {
        pos = *pKnownPos;
        blockFiles.NoteBlockAt(pos, nSize, static_cast<uint32_t>(pindex->nHeight), block.nTime);
    } else {
        if (!blockFiles.FindBlockPos(state, pos, nSize + BLOCK_RECORD_OVERHEAD, static_cast<uint32_t>(pindex->nHeight),
                                     block.nTime))
            return ReportError("AcceptBlock() : FindBlockPos failed");
        // A failed write is the fault of this machine, not of the block, so the node halts instead
        // of refusing the block.
        if (!blockFiles.WriteBlockToDisk(block, pos))
            return HaltForFailedWrite(state, "Failed to write block", settings.directory);
    }
    recentBlocks.Add(pblock, nSize);
    arrivals.Add(pindex, chainActive.Height());
    // Comes after the write because it sets BLOCK_HAVE_DATA, which must not point to a record that
    // is not there.
    ReceivedBlockTransactions(block, pindex, pos);
    return true;
}

bool CChainState::CheckStake(CValidationState& state, const CBlock& block, const CBlockIndex& indexPrev,
                             uint256& hashProofOfStake)
{
    const std::optional<CStakedOutput> staked = FindStakedOutput(state, block.vtx[1], indexPrev);
    // An empty result has two meanings. When the node could not read its own files the block is
    // not to blame, so it is not refused for its stake.
    if (state.IsError())
        return false;
    if (staked && CheckProofOfStake(block, *staked, indexPrev, hashProofOfStake))
        return true;
    return Refuse(state, {100, REJECT_NONE, ""}, "%s: proof of stake check failed", "AcceptBlock");
}

// The first output that the coinstake spends, as the chain has it up to this block, on whatever branch that lies. Empty
// unless all that it spends is there to be spent.
std::optional<CStakedOutput> CChainState::FindStakedOutput(CValidationState& state, const CTransaction& coinstake,
                                                           const CBlockIndex& indexPrev)
{
    // All inputs are followed, though only the first is returned, since one that cannot be spent
    // spoils the whole coinstake. An output moves from wanted to found when the block that made it
    // turns up.
    std::map<COutPoint, CStakedOutput> wanted, found;
    for (const CTxIn& txin : coinstake.vin)
        wanted[txin.prevout].prevout = txin.prevout;

    // On its own branch, the newest block first, an output was spent or made.
    const CBlockIndex* pindex = &indexPrev;
    // Afterwards pindex is the block where the branch leaves the active chain. If the parent is on
    // that chain, the loop does not run and pindex is the parent.
    for (; !chainActive.Holds(pindex); pindex = pindex->pprev) {
        const std::shared_ptr<const CBlock> pblock = ReadBlock(*pindex);
        if (!pblock) {
            HaltNode(state, "Failed to read block");
            return std::nullopt;
        }
        // All spends of the block are searched before any of its outputs are taken. Otherwise an
        // output both made and spent in this block would pass as unspent.
        for (const CTransaction& tx : pblock->vtx)
            for (const CTxIn& txin : tx.vin)
                if (wanted.contains(txin.prevout))
                    return std::nullopt;
        // Outpoints sort by hash and then by index, so the wanted outputs of one transaction lie
        // side by side from index 0 on.
        for (const CTransaction& tx : pblock->vtx)
            for (auto it = wanted.lower_bound({tx.GetHash(), 0});
                 it != wanted.end() && it->first.hash == tx.GetHash();) {
                if (it->first.n >= tx.vout.size())
                    return std::nullopt;
                it->second.txout = tx.vout[it->first.n];
                it->second.pindexFrom = pindex;
                // The iterator steps on before its element leaves the map, as it could not be used
                // to go on afterwards.
                found.insert(wanted.extract(it++));
            }
    }

    // Else it is as the active chain had it where the branch begins: still there, or spent since.
    for (auto& [prevout, output] : wanted) {
        const CUnspentOutputs* pCoins = coinsTip->LookupCoins(prevout.hash);
        // The view describes the tip, so the height matters too. With the fork at 100 and the tip
        // at 105, a coin made at 103 is unspent there but does not exist on this branch.
        if (pCoins && pCoins->IsAvailable(prevout.n) && pCoins->nHeight <= pindex->nHeight) {
            output.txout = pCoins->vout[prevout.n];
            output.pindexFrom = pindex->AncestorAt(pCoins->nHeight);
            continue;
        }
        // Without blocks above the fork, nothing can have spent the coin since, so it was not
        // there. Otherwise the spends of all blocks above must be known: with the fork at 100 and
        // the tip at 105, those of 101 to 105.
        if (pindex == chainActive.Tip() || !CoverSpendsDownTo(state, pindex->nHeight + 1))
            return std::nullopt;
        const CRecentSpends::Spend* pSpend = recentSpends.FindAsOf(prevout, pindex->nHeight);
        if (pSpend == nullptr)
            return std::nullopt;
        output.txout = pSpend->txout;
        output.pindexFrom = pindex->AncestorAt(pSpend->nOriginHeight);
    }
    // Each output left in wanted has been filled in by now, or the function would have returned,
    // so the first input is found in any case.
    found.merge(wanted);
    return found.at(coinstake.vin[0].prevout);
}

// After a start, what the last blocks have spent is known from then on only. The rest is worked out once, when a branch
// asks for it.
bool CChainState::CoverSpendsDownTo(CValidationState& state, int nHeight)
{
    if (recentSpends.FirstHeight() <= nHeight)
        return true;
    // The blocks are undone in this view only. It is never flushed here, so coinsTip stays at the
    // tip.
    CCoinsViewCache view(coinsTip.get());
    // Undoing has to start at the tip even where the spends are known. With the tip at 105, spends
    // known from 104 on and 101 asked for, all five blocks are undone and 103, 102 and 101 are
    // added.
    for (const CBlockIndex* pindex = chainActive.Tip(); pindex->nHeight >= nHeight; pindex = pindex->pprev) {
        const std::shared_ptr<const CBlock> pblock = ReadBlock(*pindex);
        if (!pblock || !DisconnectInto(view, *pblock, *pindex))
            return HaltNode(state, "The newest blocks cannot be undone. Start once with -reindex to rebuild the chain");
        // Once the block is undone, the view shows the coins that it spent, and the spends are
        // read from there.
        if (pindex->nHeight < recentSpends.FirstHeight())
            recentSpends.AddBelow(CRecentSpends::Of(*pblock, view));
    }
    return true;
}

CBlockIndex* CChainState::AddToBlockIndex(const CBlock& block, const uint256& hashProofOfStake)
{
    CBlockIndex* pindex = mapBlockIndex.Insert(block.GetHash(), CBlockIndex(block)).first;
    pindex->pprev = mapBlockIndex.Find(block.hashPrevBlock);
    if (pindex->pprev) {
        // Parent, height and proof hash are in place before the calls that get the entry and may
        // read them.
        pindex->nHeight = pindex->pprev->nHeight + 1;
        pindex->BuildSkipLink();
        pindex->hashProofOfStake = hashProofOfStake;
        SetStakeFields(*pindex);
    }
    // The work of the whole branch: that of the parent plus the block's own, starting from zero at
    // a block without a parent.
    pindex->nChainWork = (pindex->pprev ? pindex->pprev->nChainWork : uint256()) + GetBlockProofFromBits(pindex->nBits);
    RaiseValidity(pindex, BLOCK_VALID_LINKED);
    // A header with equal work does not replace the one that came first.
    if (bestHeaderIndex == nullptr || bestHeaderIndex->nChainWork < pindex->nChainWork)
        bestHeaderIndex = pindex;
    changedBlockIndexes.insert(pindex);
    return pindex;
}

void CChainState::RaiseValidity(CBlockIndex* pindex, BlockStatus level)
{
    // Never lowers a level and leaves failed entries alone. Only the validity bits are exchanged,
    // so flags such as BLOCK_HAVE_DATA survive.
    if (!(pindex->nStatus & BLOCK_FAILED_MASK) && (pindex->nStatus & BLOCK_VALID_MASK) < level)
        pindex->nStatus = (pindex->nStatus & ~BLOCK_VALID_MASK) | level;
}

// The block's data is on the disk now. Blocks that waited for it become candidates with it.
void CChainState::ReceivedBlockTransactions(const CBlock& block, CBlockIndex* pindex, const CBlockFilePos& pos)
{
    pindex->nTx = static_cast<uint32_t>(block.vtx.size());
    // Zero stands for a branch whose data is not complete down to its start. The loop below puts
    // in the real total.
    pindex->nChainTx = 0;
    pindex->nBlockFile = pos.nFile;
    pindex->nBlockDataPos = pos.nPos;
    pindex->nUndoDataPos = 0;
    pindex->nStatus |= BLOCK_HAVE_DATA;
    RaiseValidity(pindex, BLOCK_VALID_TRANSACTIONS);
    changedBlockIndexes.insert(pindex);

    // The parent is waiting itself, so the block is filed under it and picked up by the loop when
    // the parent's turn comes.
    if (pindex->pprev && pindex->pprev->nChainTx == 0) {
        mapBlocksUnlinked.emplace(pindex->pprev, pindex);
        return;
    }
    // Parents leave the queue before their children, so the total that a child builds on is ready.
    // With 50 at the parent, a block of 3 transactions gets 53, and a waiting child of 2 gets 55.
    for (std::deque<CBlockIndex*> queue{pindex}; !queue.empty(); queue.pop_front()) {
        CBlockIndex* pindexNext = queue.front();
        pindexNext->nChainTx = (pindexNext->pprev ? pindexNext->pprev->nChainTx : 0) + pindexNext->nTx;
        pindexNext->nSequenceId = nBlockSequenceId++;
        // A block that ranks behind the tip is no candidate.
        if (chainActive.Tip() == nullptr || !CBlockIndexWorkOrder()(pindexNext, chainActive.Tip()))
            setBlockIndexCandidates.insert(pindexNext);
        if (waitingBlocks.GetWaitOf(pindexNext, chainActive) == CWaitingBlocks::Wait::Lasts)
            RefusedBranchFound(pindexNext);
        const auto [begin, end] = mapBlocksUnlinked.equal_range(pindexNext);
        for (auto it = begin; it != end; ++it)
            queue.push_back(it->second);
        mapBlocksUnlinked.erase(begin, end);
    }
}

bool CChainState::TestBlockValidity(CValidationState& state, const CBlock& block, bool fCheckPow, bool fCheckMerkleRoot)
{
    CBlockIndex* pindexPrev = chainActive.Tip();
    // The caller must have built the block on the current tip, since coinsTip holds the coins of
    // that block and no other.
    ASSERT(pindexPrev && pindexPrev->GetBlockHash() == block.hashPrevBlock);
    // Lives only in this function and is not put into mapBlockIndex.
    CBlockIndex index(block);
    index.pprev = pindexPrev;
    index.nHeight = pindexPrev->nHeight + 1;

    // With fCheckPow false, a block can be tested before its proof of work has been found.
    const CBlockCheckContext context{
        .fCheckPow = fCheckPow, .fCheckMerkleRoot = fCheckMerkleRoot, .nAdjustedTime = GetNetworkAdjustedTime()};
    CCoinsViewCache view(coinsTip.get());
    CConnectedBlock connected;
    // The first failure ends the row and leaves its reason in the state. ConnectBlock has to
    // precede the last call, which reads what it put into connected.
    return ContextualCheckBlockHeader(block, block.GetHash(), state, pindexPrev, GetHeaderContext()) &&
           CheckBlock(block, state, context) && ContextualCheckBlock(block, state, pindexPrev) &&
           ConnectBlock(block, state, index, view, scriptCheckQueue, settings.fUseCheckpoints, connected) &&
           IsBlockAllowedNow(state, block, *pindexPrev, connected, hooks);
}
