/*
 * Keeps unconfirmed transactions by id, together with an index from each output that they spend to
 * the spender. AddEntryUnchecked and TakeOut change both maps, the total size and the update count
 * together, and the removals for blocks, conflicts and young rewards come down to TakeOut. A new
 * block first teaches the fee estimator and then takes its transactions out, so the entries are
 * still there to learn from. CheckConsistency replays the pool on top of the chain's coins to
 * prove that the books agree, and CCoinsViewMemPool shows pooled outputs as coins.
 */
#include "mempool/mempool.h"

#include "chaindata/chain_params.h"
#include "chainstate/coins_cache.h"
#include "foundation/amount.h"
#include "foundation/assertion.h"
#include "foundation/data_stream.h"
#include "foundation/files.h"
#include "foundation/log.h"
#include "foundation/version.h"

#include <algorithm>
#include <cerrno>
#include <deque>
#include <exception>
#include <span>
#include <string>

// The first version that can read what is written today.
static constexpr int32_t kFeeEstimatesVersion = 120000;

CTxMemPool::CTxMemPool(const CFeePerKilobyte& minRelayFeeRate, bool fCheckConsistencyIn)
    : fCheckConsistency(fCheckConsistencyIn), estimator(minRelayFeeRate)
{}

void CTxMemPool::AddEntryUnchecked(CMemPoolEntry entry)
{
    LOCK(cs);
    // Taken before the entry is moved into the map.
    const uint256 txid = entry.tx.GetHash();
    // An entry with the same id goes first, or its size would be counted twice.
    if (const auto it = mapTx.find(txid); it != mapTx.end())
        TakeOut(it);
    const CMemPoolEntry& added = mapTx.emplace(txid, std::move(entry)).first->second;
    // The pointers lead into the nodes of mapTx, which stay where they are when others come or go.
    // An output that another entry spends already would change hands here, so conflicts have to be
    // gone before.
    for (const CTxIn& input : added.tx.vin)
        mapNextTx[input.prevout] = &added.tx;
    nTotalSize += added.nTxSize;
    ++nUpdateCount;
}

// The links go before the entry, as they are found by its inputs and point into it. What spends
// from the transaction stays.
CTransaction CTxMemPool::TakeOut(Entries::iterator it)
{
    CMemPoolEntry& entry = it->second;
    for (const CTxIn& input : entry.tx.vin)
        mapNextTx.erase(input.prevout);
    nTotalSize -= entry.nTxSize;
    ++nUpdateCount;
    CTransaction tx = std::move(entry.tx);
    mapTx.erase(it);
    return tx;
}

void CTxMemPool::TakeOutSpenders(const uint256& txid, std::vector<CTransaction>& vRemoved)
{
    // Links are sorted by transaction and then by output, so those of one transaction lie together
    // from output 0 on. Taking out a spender erases the link just found and perhaps its
    // neighbours, so the search starts anew each time.
    for (;;) {
        const auto it = mapNextTx.lower_bound(COutPoint(txid, 0));
        if (it == mapNextTx.end() || it->first.hash != txid)
            return;
        vRemoved.push_back(TakeOut(mapTx.find(it->second->GetHash())));
    }
}

std::vector<CTransaction> CTxMemPool::RemoveTx(const uint256& txid)
{
    LOCK(cs);
    std::vector<CTransaction> vRemoved;
    if (const auto it = mapTx.find(txid); it != mapTx.end())
        vRemoved.push_back(TakeOut(it));
    else
        TakeOutSpenders(txid, vRemoved);
    // The result is also the queue: each transaction in it adds its spenders at the end until none
    // are left. If b spends from a, and c from both, a brings in b and c, and b then finds nothing
    // more. The id is copied because the vector may move its elements as it grows.
    for (size_t i = 0; i < vRemoved.size(); ++i)
        TakeOutSpenders(uint256(vRemoved[i].GetHash()), vRemoved);
    return vRemoved;
}

std::vector<CTransaction> CTxMemPool::RemoveConflicting(const CTransaction& tx)
{
    LOCK(cs);
    std::vector<CTransaction> vRemoved;
    for (const CTxIn& input : tx.vin) {
        // Looked up afresh for each input, as a removal for an earlier one may have taken this
        // spender along.
        const CTransaction* pSpender = FindSpender(input.prevout);
        if (pSpender == nullptr || pSpender->GetHash() == tx.GetHash())
            continue;
        // The id is copied, as pSpender points into an entry that RemoveTx destroys.
        for (CTransaction& txRemoved : RemoveTx(uint256(pSpender->GetHash())))
            vRemoved.push_back(std::move(txRemoved));
    }
    return vRemoved;
}

std::vector<CTransaction> CTxMemPool::RemoveForNewBlock(const std::vector<CTransaction>& vtx, int32_t nHeight)
{
    LOCK(cs);
    // Pointers to entries of mapTx, good until the loop below takes the first one out.
    // Transactions that were never in the pool teach nothing.
    std::vector<const CMemPoolEntry*> vConfirmed;
    for (const CTransaction& tx : vtx)
        if (const auto it = mapTx.find(tx.GetHash()); it != mapTx.end())
            vConfirmed.push_back(&it->second);
    estimator.SeenBlock(vConfirmed, nHeight);

    std::vector<CTransaction> vConflicts;
    for (const CTransaction& tx : vtx) {
        if (const auto it = mapTx.find(tx.GetHash()); it != mapTx.end())
            TakeOut(it); // alone: what spends from it may stay
        // Its own links are gone by now, so whoever still spends one of its inputs contradicts the
        // block.
        for (CTransaction& txConflict : RemoveConflicting(tx))
            vConflicts.push_back(std::move(txConflict));
        mapDeltas.erase(tx.GetHash());
    }
    return vConflicts;
}

void CTxMemPool::RemoveImmatureCoinbaseSpends(const CCoinsViewCache& coins, int32_t nHeight)
{
    LOCK(cs);
    const auto mayStay = [&](const CTxIn& input) {
        // A pooled parent is judged by itself. If it has to go, RemoveTx takes this one with it.
        if (Contains(input.prevout.hash))
            return true;
        const CUnspentOutputs* pSpent = coins.LookupCoins(input.prevout.hash);
        ASSERT(!fCheckConsistency || pSpent);
        if (pSpent == nullptr)
            return false;
        // With a maturity of m, a reward from height 91 may be spent at 91 + m, but not at 90 + m.
        return !(pSpent->fFromCoinBase || pSpent->fFromCoinStake) ||
               nHeight - pSpent->nHeight >= Params().GetCoinbaseMaturity();
    };
    // Collected first, since RemoveTx erases entries, also others than the one named, and would
    // upset a loop over mapTx. An id that has already gone with its parent does no harm: it has no
    // spenders left.
    std::vector<uint256> vImmature;
    for (const auto& [txid, entry] : mapTx)
        if (!std::all_of(entry.tx.vin.begin(), entry.tx.vin.end(), mayStay))
            vImmature.push_back(txid);
    for (const uint256& txid : vImmature)
        RemoveTx(txid);
}

void CTxMemPool::Clear()
{
    LOCK(cs);
    mapNextTx.clear();
    mapTx.clear();
    nTotalSize = 0;
    ++nUpdateCount;
}

bool CTxMemPool::Contains(const uint256& txid) const
{
    LOCK(cs);
    return mapTx.count(txid) == 1;
}

bool CTxMemPool::FindTx(const uint256& txid, CTransaction& tx) const
{
    LOCK(cs);
    const auto it = mapTx.find(txid);
    if (it != mapTx.end())
        tx = it->second.tx;
    return it != mapTx.end();
}

const CTransaction* CTxMemPool::FindSpender(const COutPoint& out) const
{
    LOCK(cs);
    const auto it = mapNextTx.find(out);
    return it == mapNextTx.end() ? nullptr : it->second;
}

std::vector<uint256> CTxMemPool::ListTxids() const
{
    LOCK(cs);
    std::vector<uint256> vTxids;
    vTxids.reserve(mapTx.size());
    for (const auto& [txid, entry] : mapTx)
        vTxids.push_back(txid);
    return vTxids;
}

size_t CTxMemPool::Count() const
{
    LOCK(cs);
    return mapTx.size();
}

uint64_t CTxMemPool::TotalSize() const
{
    LOCK(cs);
    return nTotalSize;
}

void CTxMemPool::RemoveSpentByPool(const uint256& txid, CUnspentOutputs& coins) const
{
    LOCK(cs);
    // The same range as in TakeOutSpenders, but nothing is erased, so one pass will do.
    for (auto it = mapNextTx.lower_bound(COutPoint(txid, 0)); it != mapNextTx.end() && it->first.hash == txid; ++it)
        coins.SpendIndex(it->first.n);
}

uint32_t CTxMemPool::GetUpdateCount() const
{
    LOCK(cs);
    return nUpdateCount;
}

void CTxMemPool::AddUpdateCount(uint32_t n)
{
    LOCK(cs);
    // Wraps around after 2^32 changes, so a difference tells of a change and the order of two
    // counts does not.
    nUpdateCount += n;
}

void CTxMemPool::PrioritiseTransaction(const uint256& txid, double dPriorityDelta, CAmount nFeeDelta)
{
    {
        LOCK(cs);
        // An unknown id starts at zero. Deltas add up: twice 2 and 3 gives 4 and 6, and negative
        // ones take away.
        auto& [dPriority, nFee] = mapDeltas[txid];
        dPriority += dPriorityDelta;
        nFee += nFeeDelta;
    }
    LogFormat("PrioritiseTransaction: %s priority += %f, fee += %d\n", txid.ToHex(), dPriorityDelta,
              FormatAmount(nFeeDelta));
}

void CTxMemPool::ApplyFeeDeltas(const uint256& txid, double& dPriority, CAmount& nFee) const
{
    LOCK(cs);
    // Adds to what the caller passes in, so both must have a value before. Without a delta they
    // stay as they are.
    if (const auto it = mapDeltas.find(txid); it != mapDeltas.end()) {
        dPriority += it->second.first;
        nFee += it->second.second;
    }
}

CFeePerKilobyte CTxMemPool::EstimateFeeRate(int nBlocks) const
{
    LOCK(cs);
    return estimator.EstimateFee(nBlocks);
}

double CTxMemPool::EstimatePriorityFor(int nBlocks) const
{
    LOCK(cs);
    return estimator.EstimatePriority(nBlocks);
}

bool CTxMemPool::WriteFeeEstimates(const boost::filesystem::path& path) const
{
    CDataStream stream(STREAM_DISK, ClientVersionNumber);
    stream << kFeeEstimatesVersion << int32_t{ClientVersionNumber};
    {
        // Held only while the content is gathered, so that a slow disk does not hold up the pool.
        LOCK(cs);
        estimator.Write(stream);
    }
    if (WriteWholeFile(path, {stream.data(), stream.size()}))
        return true;
    LogFormat("CTxMemPool::WriteFeeEstimates() : unable to write policy estimator data (non-fatal)\n");
    return false;
}

bool CTxMemPool::ReadFeeEstimates(const boost::filesystem::path& path)
{
    std::string bytes;
    // A missing file is no reason for a log entry. errno has to be read before another call can
    // change it.
    if (!ReadWholeFile(path, bytes) && errno == ENOENT)
        return false;
    try {
        CByteReader stream({reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size()}, STREAM_DISK,
                           ClientVersionNumber);
        int32_t nVersionRequired, nVersionOfWriter;
        stream >> nVersionRequired >> nVersionOfWriter;
        // Checked before the estimator reads on, since the layout of a later version is unknown.
        if (nVersionRequired > ClientVersionNumber)
            return ReportError("CTxMemPool::ReadFeeEstimates() : up-version (%d) fee estimate file", nVersionRequired);
        LOCK(cs);
        estimator.Read(stream);
        return true;
    } catch (const std::exception&) {
        LogFormat("CTxMemPool::ReadFeeEstimates() : unable to read policy estimator data (non-fatal)\n");
        return false;
    }
}

// Who spends what, and that it is there to be spent.
void CTxMemPool::CheckLinks(const CCoinsViewCache& coinsTip) const
{
    size_t nInputs = 0;
    uint64_t nSize = 0;
    for (const auto& [txid, entry] : mapTx) {
        nInputs += entry.tx.vin.size();
        nSize += entry.nTxSize;
        for (const CTxIn& input : entry.tx.vin) {
            // Compares addresses, not contents. It also fails when two entries spend one output,
            // as the link can lead to just one of them.
            ASSERT(FindSpender(input.prevout) == &entry.tx);
            if (const auto parent = mapTx.find(input.prevout.hash); parent != mapTx.end()) {
                const std::vector<CTxOut>& vout = parent->second.tx.vout;
                ASSERT(input.prevout.n < vout.size() && !vout[input.prevout.n].IsNull());
            } else {
                const CUnspentOutputs* pSpent = coinsTip.LookupCoins(input.prevout.hash);
                ASSERT(pSpent && pSpent->IsAvailable(input.prevout.n));
            }
        }
    }
    // Each input has its link, so equal numbers mean that no link is left over from a transaction
    // that has gone.
    ASSERT(nInputs == mapNextTx.size());
    ASSERT(nSize == nTotalSize);
}

void CTxMemPool::CheckConsistency(CCoinsViewCache& coinsTip, const CheckAndApply& checkAndApply) const
{
    if (!fCheckConsistency)
        return;
    LOCK(cs);
    LogFormatCategory("mempool", "Checking mempool with %u transactions and %u inputs\n", mapTx.size(),
                      mapNextTx.size());
    CheckLinks(coinsTip);

    // Each transaction after those that it spends from, in as many rounds as that takes.
    CCoinsViewCache coins(&coinsTip);
    std::deque<const CTransaction*> waiting;
    for (const auto& [txid, entry] : mapTx)
        waiting.push_back(&entry.tx);
    size_t nSkipped = 0;
    while (!waiting.empty()) {
        const CTransaction* pTx = waiting.front();
        waiting.pop_front();
        if (coins.InputsAvailable(*pTx)) {
            // The call also changes coins, which later transactions in the queue depend on, so it
            // has to run whether or not the assertion is of interest.
            ASSERT(checkAndApply(*pTx, coins));
            nSkipped = 0;
        } else {
            waiting.push_back(pTx);
            ++nSkipped;
            // Fails once everything that waits was put back in turn without progress. If two of
            // three wait for the third, the count reaches 2, and then the third resets it; a
            // single one that cannot go fails at once.
            ASSERT(nSkipped < waiting.size());
        }
    }
}

bool CCoinsViewMemPool::ReadCoins(const uint256& txid, CUnspentOutputs& coins) const
{
    // The pool comes first, and gives also those outputs that it spends itself. RemoveSpentByPool
    // takes them off.
    if (CTransaction tx; mempool.FindTx(txid, tx)) {
        coins = CUnspentOutputs(tx, MEMPOOL_HEIGHT);
        return true;
    }
    // Coins with nothing left to spend count as missing.
    return pBackingView->ReadCoins(txid, coins) && !coins.IsPruned();
}

bool CCoinsViewMemPool::ContainsCoins(const uint256& txid) const
{
    return mempool.Contains(txid) || pBackingView->ContainsCoins(txid);
}
