/*
 * Finds transactions by their id and answers questions about them from the active chain, the pool
 * and the coins at the tip. A lookup tries the pool first, then either the index or, if there is
 * none, the block that the unspent coins point to. Memory is consulted under cs_main, and the lock
 * taken for that is released before blocks are read from disk. New transactions are passed on to
 * the gate, and the outcome to hooks and listeners.
 */
#include "foundation/auto_file.h"
#include "foundation/clock.h"
#include "foundation/log.h"
#include "validation/chain_state.h"

#include <algorithm>

bool CChainState::GetTransaction(const uint256& txid, CTransaction& tx, uint256& hashBlock, bool fAllowSlow) const
{
    const CBlockIndex* pindexSlow = nullptr;
    {
        LOCK(cs_main);
        // Stays null for a transaction that is found in the pool.
        hashBlock.SetNull();
        if (mempool.FindTx(txid, tx))
            return true;
        if (!txIndexEnabled) {
            // The coins tell the height of the block. Once all outputs are spent there are none,
            // and the transaction is not found this way.
            const CUnspentOutputs* pCoins = fAllowSlow ? coinsTip->LookupCoins(txid) : nullptr;
            pindexSlow = pCoins && pCoins->nHeight > 0 ? chainActive[pCoins->nHeight] : nullptr;
            if (pindexSlow == nullptr)
                return false;
        }
    }
    // Without an index the function has returned by now unless it has a block, so null means that
    // the index is to be asked.
    if (pindexSlow == nullptr)
        return ReadIndexedTransaction(txid, tx, hashBlock);

    const std::shared_ptr<const CBlock> pblock = ReadBlock(*pindexSlow);
    if (!pblock)
        return false;
    const auto found = std::ranges::find(pblock->vtx, txid, &CTransaction::GetHash);
    if (found == pblock->vtx.end())
        return false;
    tx = *found;
    hashBlock = pindexSlow->GetBlockHash();
    return true;
}

bool CChainState::ReadIndexedTransaction(const uint256& txid, CTransaction& tx, uint256& hashBlock) const
{
    CTxFilePos pos;
    // An id that the index does not know is an ordinary answer, so nothing is logged.
    if (!blockTreeDB->LoadTxPosition(txid, pos))
        return false;
    CAutoFile file(blockFiles.OpenBlockFile(pos).release(), STREAM_DISK, ClientVersionNumber);
    if (file.IsNull())
        return ReportError("%s: OpenBlockFile failed", "GetTransaction");
    CBlockHead head;
    try {
        file >> head;
        // The offset counts from the end of the block's head, so the head must be read first. It
        // also yields the block's hash.
        if (std::fseek(file.Get(), pos.nTxOffset, SEEK_CUR) != 0)
            return ReportError("%s : Deserialize or I/O error - %s", "GetTransaction", "seek failed");
        file >> tx;
    } catch (const std::ios_base::failure& error) {
        return ReportError("%s : Deserialize or I/O error - %s", "GetTransaction", error.what());
    }
    // Guards against an index entry that points to some other transaction.
    if (tx.GetHash() != txid)
        return ReportError("%s : txid mismatch", "GetTransaction");
    hashBlock = head.GetHash();
    return true;
}

bool CChainState::IsTxFinalForNextBlock(const CTransaction& tx) const
{
    return IsTxFinalAt(tx, chainActive.Height() + 1, GetNetworkAdjustedTime());
}

int CChainState::GetInputDepth(const CTxIn& txin) const
{
    if (mempool.Contains(txin.prevout.hash))
        return 0;
    const CUnspentOutputs* pCoins = coinsTip->LookupCoins(txin.prevout.hash);
    // Coins of height 90 under a tip of 100 are 11 deep, and those of the tip itself 1. Pooled
    // ones gave 0 above; missing or spent ones give -1.
    return pCoins && pCoins->IsAvailable(txin.prevout.n) ? chainActive.Height() + 1 - pCoins->nHeight : -1;
}

bool CChainState::AcceptToMemoryPool(CValidationState& state, const CTransaction& tx, const CTxAdmission& admission,
                                     bool* pfMissingInputs)
{
    const bool fPooled =
        txGate.AcceptToMemoryPool(state, tx, *coinsTip, chainActive.Height(), admission, pfMissingInputs);
    if (!fPooled) {
        // What only this node's user has, nobody else must hear of when it fails: somebody could have it mined, and he
        // would pay twice.
        const bool fOfPeer = admission.fLimitFree;
        if (fOfPeer && state.GetBanScore() == 0 && !hooks.NoteRefused(tx))
            return state.Invalid(100, REJECT_INVALID, "mandatory-script-verify-flag-failed");
        return false;
    }
    hooks.NotePooled(tx);
    signals.Notify(&CValidationInterface::TransactionSynced, tx, nullptr);
    return true;
}

bool CChainState::AcceptableInputs(CValidationState& state, const CTransaction& tx, const CTxAdmission& admission,
                                   bool* pfMissingInputs)
{
    return txGate.AcceptableInputs(state, tx, *coinsTip, chainActive.Height(), admission, pfMissingInputs);
}
