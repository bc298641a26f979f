/*
 * Measures the work of a chain state on real files: taking in a row of blocks, changing to a
 * longer branch, and telling whether a coin can be spent. The blocks are made before the timed
 * loops, on top of the unit-test network's genesis block. Where blocks are taken in, each round
 * gets a new node in its own temporary directory, because a node that already has the blocks would
 * have little left to do.
 */
#include "chaindata/chain_params.h"
#include "masternode/node_chain_view.h"
#include "support/block_maker.h"
#include "support/temporary_directory.h"
#include "validation/chain_state.h"

#include <benchmark/benchmark.h>

#include <memory>
#include <vector>

namespace {

using Blocks = std::vector<std::shared_ptr<const CBlock>>;

struct CBenchChain
{
    CBenchChain()
    {
        settings.directory = folder.path();
        settings.nScriptThreads = 7;
        chain = std::make_unique<CChainState>(settings, signals, hooks);
        chain->LoadBlockIndexDB();
        chain->LoadBlockIndex();
    }
    // Hands over the blocks one by one, so parents must come before their children. A refused
    // block ends the program, since the time would then mean nothing.
    void Add(const Blocks& vBlocks)
    {
        CValidationState state;
        for (const auto& pblock : vBlocks)
            if (!chain->ProcessNewBlock(state, CChainState::NO_PEER, pblock))
                std::abort();
    }

    // Members are destroyed in reverse order: the chain goes first, while its directory, settings,
    // signals and hooks still exist.
    CTemporaryDirectory folder;
    CChainSettings settings;
    CValidationSignals signals;
    CChainHooks hooks;
    std::unique_ptr<CChainState> chain;
};

CTestBlockMaker MakeMaker()
{
    // The parameters are global, so they are chosen before the maker is built by the return
    // statement.
    SelectNetworkParams(NET_UNITTEST);
    GetModifiableParams().SetPowCheckSkipped(true);
    return {};
}

void ImportSmallBlocks(benchmark::State& state)
{
    CTestBlockMaker maker = MakeMaker();
    const Blocks vBlocks = maker.MakeChain(Params().HashGenesisBlock(), static_cast<size_t>(state.range(0)));
    for (auto _ : state) {
        state.PauseTiming();
        CBenchChain node;
        state.ResumeTiming();
        node.Add(vBlocks);
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(ImportSmallBlocks)->Arg(10'000)->Unit(benchmark::kMillisecond)->UseRealTime();

// The branch with one block more arrives when the other has 50.
void Reorganise50Blocks(benchmark::State& state)
{
    CTestBlockMaker maker = MakeMaker();
    const Blocks vTrunk = maker.MakeChain(Params().HashGenesisBlock(), 300);
    const uint256 hashFork = vTrunk.back()->GetHash();
    const Blocks vOld = maker.MakeChain(hashFork, 50);
    // Another seed, so that the second branch gets blocks of its own although it starts at the
    // same fork.
    maker.nSeed = 1;
    // The first 50 only draw level with the old branch. Block 51 makes this one longer and causes
    // the change; the last nine extend it.
    const Blocks vNew = maker.MakeChain(hashFork, 60);
    for (auto _ : state) {
        state.PauseTiming();
        CBenchChain node;
        node.Add(vTrunk);
        node.Add(vOld);
        state.ResumeTiming();
        node.Add(vNew);
    }
}
BENCHMARK(Reorganise50Blocks)->Unit(benchmark::kMillisecond)->UseRealTime();

// What the chain is locked for, as often as there are masternodes, every five seconds.
void TryCollateral(benchmark::State& state)
{
    CTestBlockMaker maker = MakeMaker();
    const Blocks vBlocks = maker.MakeChain(Params().HashGenesisBlock(), 30);
    CBenchChain node;
    node.Add(vBlocks);
    const CNodeMasternodeChain chain(*node.chain);
    const COutPoint collateral = maker.MatureCoin(vBlocks.back()->GetHash()).first;
    // A coin that is refused ends the run with an error, so the time is that of the full check
    // with a positive answer.
    for (auto _ : state)
        if (!chain.IsSpendable(collateral))
            return state.SkipWithError("it is spendable");
}
BENCHMARK(TryCollateral);

} // namespace
