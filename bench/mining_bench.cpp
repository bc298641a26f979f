/*
 * Times how a block is put together from a full pool. CFullPool does the costly part beforehand:
 * it makes 5,000 equal coins and has a payment from each accepted into the pool. The templates are
 * not added to the chain, so the iterations find the same pool.
 */
#include "mining/block_template.h"
#include "mining/mining_hooks.h"
#include "support/data_directory.h"
#include "support/wallet_chain.h"

#include <benchmark/benchmark.h>

namespace {

constexpr size_t kTransactions = 5'000;

// A pool of 5,000 transactions, whose signatures are known.
struct CFullPool : CTestDataDirectory, CTestWalletChain
{
    CFullPool() : CTestWalletChain(path())
    {
        signals.Unregister(wallet.get());
        Grow(40);
        CTxDestination payee;
        // The coins go to the maker's own script, so that maker.Pay() can spend them below.
        ExtractScriptDestination(maker.Script(), payee);
        for (size_t n = 0; n < kTransactions; n += 1'000)
            Give(std::vector<CTxDestination>(1'000, payee), UNITS_PER_COIN);
        for (const auto& [out, coin] : maker.CoinsAt(Tip())) {
            CValidationState state;
            // Rewards and other amounts are skipped before anything is signed; a refused payment
            // ends the setup.
            if (!coin.fReward && coin.txout.nValue == UNITS_PER_COIN &&
                !chain->AcceptToMemoryPool(state, maker.Pay(out, coin.txout), {}))
                throw std::runtime_error(state.GetRejectReason());
        }
    }
};

void MakeBlockTemplate(benchmark::State& state)
{
    CFullPool pool;
    CMiningHooks hooks;
    CBlockAssembler assembler(*pool.chain, hooks);
    for (auto _ : state) {
        const auto candidate = assembler.CreateMinedBlock(pool.maker.Script());
        // The first transaction of a block does not come from the pool, so it is not counted.
        state.counters["transactions"] = candidate ? static_cast<double>(candidate->block.vtx.size() - 1) : 0;
    }
}
BENCHMARK(MakeBlockTemplate)->Name("template from 5,000 pooled transactions")->Unit(benchmark::kMillisecond);

} // namespace
