#pragma once

#include "chaindata/fee_rate.h"
#include "chaindata/transaction.h"
#include "chainstate/coins_view.h"
#include "foundation/locks.h"
#include "mempool/fee_estimator.h"
#include "mempool/mempool_entry.h"

#include <boost/filesystem/path.hpp>

#include <cstddef>
#include <cstdint>
#include <functional>
#include <map>
#include <utility>
#include <vector>

class CCoinsViewCache;
class CUnspentOutputs;

// The height that outputs of pooled transactions seem to have.
inline constexpr int32_t MEMPOOL_HEIGHT = 0x7fffffff;

// The unconfirmed transactions that the node holds, and what it has learned from them about fees.
//
// It checks nothing itself: whoever adds a transaction has judged it. Transactions may spend each other's outputs, but
// no two of them the same one. None leaves by age, and there is no limit to their number.
//
// Every function locks for itself. Whoever asks several questions of the same state, or follows a pointer that one of
// them has returned, holds `cs` meanwhile. It comes after cs_main.
class CTxMemPool
{
public:
    // Fee rates up to that of relaying teach nothing. `fCheckConsistencyIn` turns CheckConsistency on.
    explicit CTxMemPool(const CFeePerKilobyte& minRelayFeeRate, bool fCheckConsistencyIn = false);
    CTxMemPool(const CTxMemPool&) = delete;
    CTxMemPool& operator=(const CTxMemPool&) = delete;

    mutable CRecursiveMutex cs;

    void AddEntryUnchecked(CMemPoolEntry entry);

    // Removals return the transactions that have left the pool.

    // Removes the transaction with all that depend on it. They go also when it is not in the pool itself, as after its
    // block was disconnected.
    std::vector<CTransaction> RemoveTx(const uint256& txid);
    // Removes what spends the same outputs as this transaction, with all that depends on that.
    std::vector<CTransaction> RemoveConflicting(const CTransaction& tx);
    // Learns from a new block at the tip and removes its transactions. Returns only those that it contradicts.
    std::vector<CTransaction> RemoveForNewBlock(const std::vector<CTransaction>& vtx, int32_t nHeight);
    // Removes what cannot stand in a block of this height, as the reward that it spends is too young again. `coins` are
    // those of the active chain, guarded by the caller.
    void RemoveImmatureCoinbaseSpends(const CCoinsViewCache& coins, int32_t nHeight);
    // Leaves the fee deltas, and what was learned.
    void Clear();

    bool Contains(const uint256& txid) const;
    // False when it is not in the pool.
    bool FindTx(const uint256& txid, CTransaction& tx) const;
    // The pooled transaction that spends the output. Null when none does.
    const CTransaction* FindSpender(const COutPoint& out) const;
    // By id.
    const std::map<uint256, CMemPoolEntry>& GetEntries() const REQUIRES(cs) { return mapTx; }
    std::vector<uint256> ListTxids() const;
    size_t Count() const;
    uint64_t TotalSize() const; // in bytes, serialised
    // Marks the outputs of a transaction as spent that the pool spends.
    void RemoveSpentByPool(const uint256& txid, CUnspentOutputs& coins) const;

    // Grows whenever the pool changes.
    uint32_t GetUpdateCount() const;
    void AddUpdateCount(uint32_t n);

    // What the user adds to the priority and the fee of a transaction for its way into a block of this node. It may
    // arrive later.
    void PrioritiseTransaction(const uint256& txid, double dPriorityDelta, CAmount nFeeDelta);
    void ApplyFeeDeltas(const uint256& txid, double& dPriority, CAmount& nFee) const;

    // What a transaction needs in order to be confirmed within so many blocks. 0 and -1 when that is not known.
    CFeePerKilobyte EstimateFeeRate(int nBlocks) const;
    double EstimatePriorityFor(int nBlocks) const;
    // Keep what was learned from one run to the next. False when that fails: the file, or what the pool knows, is then
    // as it was.
    bool WriteFeeEstimates(const boost::filesystem::path& path) const;
    bool ReadFeeEstimates(const boost::filesystem::path& path);

    // Checks a transaction against the coins, scripts aside, and applies it to them. False when it does not fit.
    using CheckAndApply = std::function<bool(const CTransaction& tx, CCoinsViewCache& coins)>;
    // Stops the program when the pool contradicts itself or the coins of the active chain, which the caller guards.
    // Slow, and off unless the constructor was told otherwise.
    void CheckConsistency(CCoinsViewCache& coinsTip, const CheckAndApply& checkAndApply) const;

private:
    using Entries = std::map<uint256, CMemPoolEntry>;

    CTransaction TakeOut(Entries::iterator it) REQUIRES(cs);
    // With all that spend from the transaction, but not with those that spend from them.
    void TakeOutSpenders(const uint256& txid, std::vector<CTransaction>& vRemoved) REQUIRES(cs);
    void CheckLinks(const CCoinsViewCache& coinsTip) const REQUIRES(cs);

    const bool fCheckConsistency;

    Entries mapTx GUARDED_BY(cs);
    // Who spends an output. The transactions are those of mapTx.
    std::map<COutPoint, const CTransaction*> mapNextTx GUARDED_BY(cs);
    std::map<uint256, std::pair<double, CAmount>> mapDeltas GUARDED_BY(cs);
    uint64_t nTotalSize GUARDED_BY(cs) = 0;
    uint32_t nUpdateCount GUARDED_BY(cs) = 0;
    CFeeEstimator estimator GUARDED_BY(cs);
};

// The coins of another view together with the outputs of pooled transactions, which are spent only in the pool's own
// books: see CTxMemPool::FindSpender.
class CCoinsViewMemPool : public CCoinsViewBacked
{
public:
    CCoinsViewMemPool(CCoinsView* pBackingViewIn, const CTxMemPool& mempoolIn)
        : CCoinsViewBacked(pBackingViewIn), mempool(mempoolIn)
    {}

    bool ReadCoins(const uint256& txid, CUnspentOutputs& coins) const override;
    bool ContainsCoins(const uint256& txid) const override;

private:
    const CTxMemPool& mempool;
};
