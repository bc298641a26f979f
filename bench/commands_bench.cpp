/*
 * Measures node commands whose answers cover much data, run by name on a test node that is filled
 * directly rather than through blocks and messages. Each benchmark reports the size of the answer,
 * so that a change in the output is not mistaken for a change in speed. The one for the coins also
 * reports how long others had to wait for a lock.
 */
#include "chaindata/chain_params.h"
#include "commands/node_for_tests.h"
#include "lock_watch.h"

#include <benchmark/benchmark.h>

// Commands that list much, with the text of their results.

namespace {

// 20,000 transactions, each of which spends from the one before it.
void ListPoolWithDetails(benchmark::State& state)
{
    SelectNetworkParams(NET_REGTEST);
    CCommandTestNode node;
    node.Load();
    uint256 txidBefore;
    for (int i = 0; i < 20'000; ++i) {
        CMutableTransaction tx;
        tx.vin.push_back(CTxIn(COutPoint(txidBefore, 0), CScript(std::vector<unsigned char>(107))));
        tx.vout.assign(2, CTxOut(UNITS_PER_COIN, CScript(std::vector<unsigned char>(25))));
        CMemPoolEntry entry(CTransaction(std::move(tx)), 10'000, 1'600'000'000, 1e9, 0);
        // Must be read before the next statement moves the entry into the pool. It links the
        // following transaction to this one.
        txidBefore = entry.tx.GetHash();
        node.chain.mempool.AddEntryUnchecked(std::move(entry));
    }
    for (auto _ : state)
        state.counters["bytes"] = static_cast<double>(node.Run("getrawmempool", "[true]").size());
}
BENCHMARK(ListPoolWithDetails)->Unit(benchmark::kMillisecond);

// Among a million blocks of which every thousandth has a rival.
void ListChainTips(benchmark::State& state)
{
    const CLockingTestHost host;
    SelectNetworkParams(NET_REGTEST);
    CCommandTestNode node;
    node.Load();
    CBlockIndex* pindexTip = node.chain.chainActive.Tip();
    // Adds a block on top of the current tip but leaves the tip where it is, so two calls in a row
    // make two blocks of the same height.
    const auto append = [&](uint64_t nHash) {
        CBlockIndex index;
        index.pprev = pindexTip;
        index.nHeight = pindexTip->nHeight + 1;
        index.nChainTx = 1;
        // Multiplying by a large number spreads the hashes, and different numbers still give
        // different hashes.
        CBlockIndex* pindex =
            node.chain.mapBlockIndex.Insert(uint256(nHash) * uint256(0x9e3779b97f4a7c15), index).first;
        pindex->BuildSkipLink();
        return pindex;
    };
    for (uint64_t i = 1; i <= 1'000'000; ++i) {
        // At i = 1000 the rival gets number 2,001,000 and the same parent as block 1000. Rivals
        // have numbers above 2,000,000, so they never meet those of the chain. There are 1,000 of
        // them.
        if (i % 1000 == 0)
            append(2'000'000 + i);
        pindexTip = append(i);
    }
    node.chain.chainActive.SetTip(pindexTip);
    for (auto _ : state)
        state.counters["bytes"] = static_cast<double>(node.Run("getchaintips").size());
}
BENCHMARK(ListChainTips)->Unit(benchmark::kMillisecond);

// Of a million transactions, all of them on the disk already.
void SumUpCoins(benchmark::State& state)
{
    SelectNetworkParams(NET_REGTEST);
    CCommandTestNode node;
    node.Load();
    for (uint64_t i = 1; i <= 1'000'000; ++i) {
        CCoinsCacheEditor coins = node.chain.coinsTip->ReplaceCoins(uint256(i) * uint256(0x9e3779b97f4a7c15));
        coins->vout.assign(2, CTxOut(UNITS_PER_COIN, CScript(std::vector<unsigned char>(25))));
        coins->nHeight = 1;
    }
    // This first run is not timed. After it the coins are on the disk, and the rounds below all
    // start from the same state.
    node.Run("gettxoutsetinfo");
    // Started after the preparations, so that their locking does not count.
    CLockWatch watch;
    for (auto _ : state)
        state.counters["bytes"] = static_cast<double>(node.Run("gettxoutsetinfo").size());
    state.counters["others wait (ms)"] = watch.Stop();
}
BENCHMARK(SumUpCoins)->Unit(benchmark::kMillisecond);

} // namespace
