/*
 * Times how transactions enter a well filled pool and leave it when a block confirms them, and
 * reports the memory that each one takes. The pool is filled once. An iteration then adds the same
 * 2,000 transactions and removes them again, so the next one starts from 50,000 as well.
 */
#include "mempool/mempool.h"

#include <benchmark/benchmark.h>
#include <malloc.h>

namespace {

constexpr size_t kPooled = 50'000;
constexpr size_t kInBlock = 2'000;

// The usual kind: one key signs, two are paid.
CTransaction UsualTransaction(uint64_t n)
{
    CMutableTransaction tx;
    // The factor is odd and the product stays below 2^256, so different n spend different outputs
    // and no two transactions conflict.
    tx.vin.push_back(CTxIn(COutPoint(uint256(n) * uint256(0x9e3779b97f4a7c15) * uint256(0x9e3779b97f4a7c15), 0),
                           CScript(std::vector<unsigned char>(107))));
    tx.vout.assign(2, CTxOut(UNITS_PER_COIN, CScript(std::vector<unsigned char>(25))));
    return CTransaction(tx);
}

std::vector<CTransaction> UsualTransactions(size_t nFrom, size_t nCount)
{
    std::vector<CTransaction> vtx;
    for (size_t n = nFrom; n < nFrom + nCount; ++n)
        vtx.push_back(UsualTransaction(n));
    return vtx;
}

void Fill(CTxMemPool& pool, const std::vector<CTransaction>& vtx, uint32_t nHeight)
{
    for (const CTransaction& tx : vtx)
        pool.AddEntryUnchecked(CMemPoolEntry(tx, 10'000, 0, 0, nHeight));
}

// 2,000 transactions come into a pool of 50,000 and leave it with a block.
void PoolAddAndConfirm(benchmark::State& state)
{
    const std::vector<CTransaction> vtxPooled = UsualTransactions(1, kPooled);
    // These are numbers 50,001 to 52,000, while the pool holds 1 to 50,000.
    const std::vector<CTransaction> vtxBlock = UsualTransactions(kPooled + 1, kInBlock);
    CTxMemPool pool(CFeePerKilobyte(10'000));
    // Both vectors exist by now, so their own memory is not counted.
    const size_t nBytesBefore = mallinfo2().uordblks;
    Fill(pool, vtxPooled, 1);
    state.counters["bytes per transaction"] = static_cast<double>(mallinfo2().uordblks - nBytesBefore) / kPooled;

    int32_t nHeight = 1;
    for (auto _ : state) {
        Fill(pool, vtxBlock, nHeight);
        // The block is one higher than its entries: added at 1, confirmed at 2, then added at 2.
        pool.RemoveForNewBlock(vtxBlock, ++nHeight);
    }
    state.SetItemsProcessed(state.iterations() * kInBlock);
}
BENCHMARK(PoolAddAndConfirm)->Unit(benchmark::kMillisecond);

} // namespace
