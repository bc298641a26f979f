#include "chaindata/chain_params.h"
#include "staking/stake_kernel.h"
#include "support/stake_chain.h"

#include <benchmark/benchmark.h>

namespace {

constexpr int kChainLength = 100'000;

struct CStakedChain : CTestStakeTree
{
    CBlockIndex* pTip;

    CStakedChain()
    {
        SelectNetworkParams(NET_MAIN);
        pTip = AddChainAfter(nullptr, kChainLength, 60);
    }
};

CStakedChain& StakedChain()
{
    static CStakedChain chain;
    return chain;
}

// What each new block takes, half of them with a new modifier.
void SetStakeFieldsOfBlocks(benchmark::State& state)
{
    CBlockIndex* pindex = StakedChain().pTip;
    for (auto _ : state) {
        SetStakeFields(*pindex);
        pindex = pindex->nHeight > kChainLength / 2 ? pindex->pprev : StakedChain().pTip;
    }
}
BENCHMARK(SetStakeFieldsOfBlocks);

// One attempt of a wallet with one output, which searches 45 seconds in vain.
void SearchStakeTime(benchmark::State& state)
{
    const CBlockIndex* pTip = StakedChain().pTip;
    int nHeight = 0;
    for (auto _ : state) {
        nHeight = (nHeight + 7919) % (kChainLength - 100);
        const CStakedOutput staked{COutPoint(uint256(1), 0), CTxOut(100 * UNITS_PER_COIN, {}),
                                   pTip->AncestorAt(nHeight)};
        benchmark::DoNotOptimize(FindStakeTime(staked, *pTip, 0x1800ffff, pTip->nTime, 45));
    }
}
BENCHMARK(SearchStakeTime);

} // namespace
