/*
 * Fills a block from the memory pool by taking the best transaction again and again from a heap,
 * ordered at first by priority and later by fee rate. Those that spend outputs of other pooled
 * transactions stay outside the heap until all of these are in the block. Each one taken is
 * applied to a private view of the coins, against which the next ones are checked, so that parents
 * come before children and no coin is spent twice. Size and signature operations start at reserved
 * amounts, to leave room for what the caller adds.
 */
#include "mining/choose_transactions.h"

#include "chainstate/coins_cache.h"
#include "foundation/log.h"
#include "foundation/options.h"
#include "mempool/mempool.h"
#include "mining/block_template.h"
#include "script/interpreter.h"
#include "validation/chain_state.h"
#include "validation/input_checks.h"
#include "validation/transaction_checks.h"

#include <algorithm>
#include <map>
#include <set>
#include <tuple>
#include <vector>

namespace {

constexpr uint64_t kReservedSize = 1'000; // for the header, the coinbase and the coinstake
constexpr uint64_t kReservedSigOps = 100;

// A pooled transaction that could come next.
struct CPoolCandidate
{
    double dPriority;
    CFeePerKilobyte feeRate;
    const CMemPoolEntry* pEntry;
};

// Says which of two is worse, as the standard heap functions keep the greatest in front. The other
// value decides between equals. A heap built with one setting of the flag is no heap under the
// other.
struct CByFee
{
    bool fByFee;
    bool operator()(const CPoolCandidate& a, const CPoolCandidate& b) const
    {
        return fByFee ? std::tie(a.feeRate, a.dPriority) < std::tie(b.feeRate, b.dPriority)
                      : std::tie(a.dPriority, a.feeRate) < std::tie(b.dPriority, b.feeRate);
    }
};

// A transaction that waits for others of the pool, which it spends from.
struct CWaiting
{
    CPoolCandidate candidate;
    std::set<uint256> setWaitsFor;
};

struct CSizeLimits
{
    uint64_t nMax, nPriority, nMin;
};

CSizeLimits GetSizeLimits()
{
    // A negative option wraps around and is then cut to the maximum: -1 becomes 4294967295, and so
    // nMax.
    const auto limited = [](const char* option, int64_t nDefault, uint64_t nMax) {
        return std::min(static_cast<uint64_t>(static_cast<uint32_t>(GetArgInt64(option, nDefault))), nMax);
    };
    // An option of 0 gives 1000, which the reserved size uses up already: the block then gets no
    // transactions from the pool.
    const uint64_t nMax =
        std::max(kReservedSize, limited("-blockmaxsize", DEFAULT_BLOCK_MAX_SIZE, MAX_BLOCK_SIZE - kReservedSize));
    return {nMax, limited("-blockprioritysize", DEFAULT_BLOCK_PRIORITY_SIZE, nMax),
            limited("-blockminsize", DEFAULT_BLOCK_MIN_SIZE, nMax)};
}

class CChooser
{
public:
    CChooser(CChainState& chainIn, CBlockCandidate& candidateIn, int nHeightIn)
        : chain(chainIn), candidate(candidateIn), nHeight(nHeightIn), view(chainIn.coinsTip.get())
    {}

    CAmount Run()
    {
        // Held until the end, since the heap and both maps point to entries of the pool.
        LOCK(chain.mempool.cs);
        for (const auto& [txid, entry] : chain.mempool.GetEntries())
            if (!entry.tx.IsCoinbaseTx() && !entry.tx.IsStakeTx() &&
                IsTxFinalAt(entry.tx, nHeight, candidate.block.nTime) && chain.hooks.MayBeMined(entry.tx, entry.nTime))
                AddCandidate(entry);
        std::make_heap(vHeap.begin(), vHeap.end(), order);
        while (!vHeap.empty()) {
            std::pop_heap(vHeap.begin(), vHeap.end(), order);
            const CPoolCandidate next = vHeap.back();
            vHeap.pop_back();
            // What is refused does not come back, and those that wait for it are never released. A
            // child that pays much does not lift its parent either: each is ranked by its own
            // values.
            if (TryNext(next))
                ReleaseWaiting(next.pEntry->tx.GetHash());
        }
        return nFees;
    }

private:
    // Ranks a transaction by its inputs and puts it into the heap, or among the waiting if an
    // input comes from the pool. One whose input is found in neither place is left out. This runs
    // for all entries before any is taken, so the view still shows just the coins of the chain.
    void AddCandidate(const CMemPoolEntry& entry) REQUIRES(chain.mempool.cs)
    {
        const CTransaction& tx = entry.tx;
        double dPriority = 0;
        CAmount nValueIn = 0;
        std::set<uint256> setWaitsFor;
        for (const CTxIn& txin : tx.vin) {
            if (const CUnspentOutputs* pCoins = view.LookupCoins(txin.prevout.hash);
                pCoins && pCoins->IsAvailable(txin.prevout.n)) {
                const CAmount nValue = pCoins->vout[txin.prevout.n].nValue;
                nValueIn += nValue;
                // A coin of 200000 from height 90 adds 2000000 to a block at height 100. Outputs
                // of pooled transactions have no age and add nothing.
                dPriority += static_cast<double>(nValue) * (nHeight - pCoins->nHeight);
                continue;
            }
            const auto parent = chain.mempool.GetEntries().find(txin.prevout.hash);
            if (parent == chain.mempool.GetEntries().end() || txin.prevout.n >= parent->second.tx.vout.size()) {
                LogFormat("ERROR: mempool transaction missing input\n");
                return;
            }
            nValueIn += parent->second.tx.vout[txin.prevout.n].nValue;
            // A set, so a parent that is spent from twice is waited for once.
            setWaitsFor.insert(txin.prevout.hash);
        }
        dPriority = tx.PriorityPerSize(dPriority, entry.nTxSize);
        // Added to the inputs, a fee delta raises the fee by as much: inputs of 100, outputs of 90
        // and a delta of 5 rank as a fee of 15. It serves the ranking only; TryNext books what is
        // really paid.
        chain.mempool.ApplyFeeDeltas(tx.GetHash(), dPriority, nValueIn);
        const CPoolCandidate found{dPriority, CFeePerKilobyte(nValueIn - tx.GetValueOut(), entry.nTxSize), &entry};
        if (setWaitsFor.empty()) {
            vHeap.push_back(found);
            return;
        }
        // Before the set is moved away below.
        for (const uint256& txid : setWaitsFor)
            mapChildren[txid].push_back(&entry);
        mapWaiting.emplace(&entry, CWaiting{found, std::move(setWaitsFor)});
    }

    // Takes a transaction into the block if it fits and is valid. Cheap tests come first and the
    // scripts last. The view, the block and the sums change only after all of them have passed, so
    // a refusal leaves nothing to undo.
    bool TryNext(const CPoolCandidate& next)
    {
        const CTransaction& tx = next.pEntry->tx;
        const uint64_t nTxSize = next.pEntry->nTxSize;
        uint64_t nTxSigOps = CountLegacySigOps(tx);
        // The limit itself is not reached: with 749000 of 750000 bytes used, 999 more fit, but
        // 1000 do not. Smaller ones that come later may still fit.
        if (nSize + nTxSize >= limits.nMax || nSigOps + nTxSigOps >= MAX_BLOCK_SIGOPS)
            return false;

        double dPriorityDelta = 0;
        CAmount nFeeDelta = 0;
        // Called with zeros, it gives the bare deltas. Whatever was raised by hand does not count
        // as free.
        chain.mempool.ApplyFeeDeltas(tx.GetHash(), dPriorityDelta, nFeeDelta);
        if (order.fByFee && dPriorityDelta <= 0 && nFeeDelta <= 0 &&
            next.feeRate < chain.settings.relayPolicy.minRelayFeeRate && nSize + nTxSize >= limits.nMin)
            return false; // free transactions only fill up small blocks
        // The change to fees happens once and is not taken back. The transaction at hand goes on
        // to the checks although it was picked by priority; the rest must be heaped anew, as their
        // order is another one now.
        if (!order.fByFee && (nSize + nTxSize >= limits.nPriority || next.dPriority <= FREE_PRIORITY)) {
            order.fByFee = true;
            std::make_heap(vHeap.begin(), vHeap.end(), order);
        }

        CValidationState ignored;
        if (!view.InputsAvailable(tx) || !CheckInputs(tx, ignored, view, nHeight))
            return false;
        // Needs the scripts of the spent outputs, so it has to wait until the inputs are known to
        // be there. The limit is then tested again with the full count.
        nTxSigOps += CountP2SHSigOps(tx, view);
        if (nSigOps + nTxSigOps >= MAX_BLOCK_SIGOPS || !CheckInputScripts(tx, ignored, view, CHECK_P2SH, true))
            return false;

        // Must be summed before the next line spends these inputs in the view.
        const CAmount nTxFee = view.SumInputValues(tx) - tx.GetValueOut();
        ApplyTxToCoins(tx, view, nHeight);
        candidate.block.vtx.push_back(tx);
        candidate.vTxFees.push_back(nTxFee);
        candidate.vTxSigOps.push_back(static_cast<int64_t>(nTxSigOps));
        nSize += nTxSize;
        nSigOps += nTxSigOps;
        nFees += nTxFee;
        if (fPrintPriority)
            LogFormat("priority %.1f fee %s txid %s\n", next.dPriority, next.feeRate.ToText(), tx.GetHash().ToText());
        return true;
    }

    void ReleaseWaiting(const uint256& txid)
    {
        const auto children = mapChildren.find(txid);
        if (children == mapChildren.end())
            return;
        // A child that waits for A and B is still left with B when A is taken, and enters the heap
        // when B is taken as well.
        for (const CMemPoolEntry* pEntry : children->second) {
            CWaiting& waiting = mapWaiting.at(pEntry);
            waiting.setWaitsFor.erase(txid);
            if (waiting.setWaitsFor.empty()) {
                vHeap.push_back(waiting.candidate);
                std::push_heap(vHeap.begin(), vHeap.end(), order);
            }
        }
    }

    CChainState& chain;
    CBlockCandidate& candidate;
    const int nHeight;
    CCoinsViewCache view; // with what the block has spent and made so far
    const CSizeLimits limits = GetSizeLimits();
    const bool fPrintPriority = GetArgFlag("-printpriority", false);
    // Reads limits, which must therefore be declared above it. Without room for priority, fees
    // decide from the start.
    CByFee order{limits.nPriority == 0};
    std::vector<CPoolCandidate> vHeap;
    std::map<const CMemPoolEntry*, CWaiting> mapWaiting;
    std::map<uint256, std::vector<const CMemPoolEntry*>> mapChildren; // those that wait for a transaction
    uint64_t nSize = kReservedSize;
    uint64_t nSigOps = kReservedSigOps;
    CAmount nFees = 0;
};

} // namespace

CAmount ChooseTransactions(CChainState& chain, CBlockCandidate& candidate, int nHeight)
{
    return CChooser(chain, candidate, nHeight).Run();
}
