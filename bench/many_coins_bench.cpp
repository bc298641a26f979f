#include "support/data_directory.h"
#include "support/wallet_chain.h"

#include <benchmark/benchmark.h>

namespace {

// A wallet with 100,000 coins: as many of 0.1 VRX as of 0.2, and so on up to 2 VRX.
struct CManyCoins : CTestDataDirectory, CTestWalletChain
{
    CManyCoins() : CTestWalletChain(path())
    {
        Grow(40);
        for (int nTenths = 1; nTenths <= 20; ++nTenths)
            Give(std::vector<CTxDestination>(5'000, NewAddress()), nTenths * UNITS_PER_COIN / 10);
        Grow(6);
    }
};

// While a payment is made, nothing else moves. It is not sent.
void WalletPaysFrom100000Coins(benchmark::State& state)
{
    static CManyCoins many;
    const CAmount nAmount = state.range(0) * UNITS_PER_COIN;
    size_t nInputs = 0;
    for (auto _ : state) {
        CWalletTx wtx;
        CPoolKeyReservation changeKey(*many.wallet);
        CAmount nFee = 0;
        std::string strReason;
        many.wallet->CreateTransaction({{many.maker.Script(), nAmount}}, wtx, changeKey, nFee, strReason);
        state.SetLabel(strReason);
        nInputs = wtx.vin.size();
    }
    state.counters["inputs"] = static_cast<double>(nInputs);
}
BENCHMARK(WalletPaysFrom100000Coins)
    ->ArgName("VRX")
    ->Arg(1)
    ->Arg(100)
    ->Arg(900)
    ->Arg(1'050)
    ->Arg(50'000)
    ->Unit(benchmark::kMillisecond);

} // namespace
