/*
 * Measures how long a block index of 500,000 records takes to load from its database, and how long
 * the search for an ancestor by height takes. Both share one chain, which is built in memory at
 * its first use and stays unchanged. The load also checks its result, since a load that stops
 * early would look fast.
 */
#include "chainstate/block_tree_database.h"
#include "support/block_tree.h"

#include <benchmark/benchmark.h>

namespace {

constexpr int kChainLength = 500'000;

// A chain of staked blocks.
struct CLongChain : CTestBlockTree
{
    CBlockIndex* pTip = nullptr;

    CLongChain()
    {
        CBlockIndex entry;
        entry.nStatus = BLOCK_VALID_SIGNATURES | BLOCK_HAVE_DATA | BLOCK_HAVE_UNDO_DATA;
        entry.nStakeFlags = STAKE_FLAG_PROOF_OF_STAKE;
        while (map.size() < kChainLength)
            pTip = Add(pTip, entry);
    }
};

const CLongChain& LongChain()
{
    static const CLongChain chain;
    return chain;
}

void LoadBlockIndex(benchmark::State& state)
{
    // In memory as a system keeps files that were read before. Small batches end up in tables, as on disk.
    CBlockIndexDB database("nowhere", 4 << 20, true);
    // The inner loop does not test for the end, so kChainLength must stay a multiple of 1,000:
    // here it makes 500 full batches.
    for (auto it = LongChain().map.begin(); it != LongChain().map.end();) {
        CBlockTreeBatch batch;
        for (int i = 0; i < 1000; ++i, ++it)
            batch.StoreBlockRecord(**it);
        database.CommitBatch(batch, false);
    }

    for (auto _ : state) {
        BlockHashMap map;
        // Each round fills an empty map. The proof-of-work callback accepts everything, so its
        // hashing is not in the time.
        const bool fLoaded = database.LoadBlockIndexGuts({
            .entryFor = [&map](const uint256& hash) { return map.Insert(hash); },
            .checkProofOfWork = [](const uint256&, uint32_t) { return true; },
        });
        if (!fLoaded || map.size() != kChainLength)
            state.SkipWithError("The index was not loaded");
    }
}
BENCHMARK(LoadBlockIndex)->Name("block index: load 500,000 records")->Unit(benchmark::kMillisecond)->UseRealTime();

void WalkToAncestor(benchmark::State& state)
{
    const CBlockIndex* pTip = LongChain().pTip;
    int nHeight = 0;
    for (auto _ : state) {
        // The step shares no factor with 500,000, so every height comes up once before one
        // repeats: 314,159, then 128,318, then 442,477.
        nHeight = (nHeight + 314'159) % kChainLength;
        benchmark::DoNotOptimize(pTip->AncestorAt(nHeight));
    }
}
BENCHMARK(WalkToAncestor)->Name("block index: walk to an ancestor");

} // namespace
