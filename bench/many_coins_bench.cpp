/*
 * Measures how long a wallet with very many coins takes to build a payment and to look through its
 * unconfirmed payments. Both benchmarks share one CManyCoins, which Many() builds on first use, so
 * its blocks are made once. The second benchmark reopens that shared object before it measures.
 */
#include "support/data_directory.h"
#include "support/wallet_chain.h"
#include "wallet/key_pool.h"
#include "wallet/wallet_ledger.h"

#include <benchmark/benchmark.h>

#include <chrono>

namespace {

// A wallet with 100,000 coins, each from a payment of its own: as many of 0.1 VRX as of 0.2, and so on up to 2 VRX.
struct CManyCoins : CTestDataDirectory, CTestWalletChain
{
    CManyCoins() : CTestWalletChain(path())
    {
        Grow(40);
        // Twenty blocks with 5,000 coins each come to 5,000 * (0.1 + 0.2 + ... + 2) = 105,000 VRX,
        // so even a payment of 50,000 is covered.
        for (int nTenths = 1; nTenths <= 20; ++nTenths)
            GiveOneByOne(5'000, nTenths * UNITS_PER_COIN / 10);
        Grow(6);
    }

    void GiveOneByOne(uint32_t nCoins, CAmount nValue)
    {
        // One address serves for the whole block. The first transaction splits a mature coin into
        // nCoins outputs, and each of the others passes one output on in full, without a fee. The
        // split has to come first in vtx, since the others spend it within the same block.
        const CScript script = BuildScriptForDestination(NewAddress());
        const auto [prevout, coin] = maker.MatureCoin(Tip());
        CMutableTransaction change;
        change.vin.emplace_back(prevout);
        change.vout.assign(nCoins, CTxOut(nValue, CScript() << OP_1)); // needs no signature
        std::vector<CTransaction> vtx = {maker.Sign(change, coin.txout)};
        for (uint32_t i = 0; i < nCoins; ++i) {
            CMutableTransaction tx;
            tx.vin.emplace_back(COutPoint(vtx[0].GetHash(), i));
            tx.vout.emplace_back(nValue, script);
            vtx.emplace_back(tx);
        }
        Add(maker.Make(Tip(), vtx));
    }
};

CManyCoins& Many()
{
    static CManyCoins many;
    return many;
}

// While a payment is made, nothing else moves. It is not sent.
void WalletPaysFrom100000Coins(benchmark::State& state)
{
    CManyCoins& many = Many();
    const CAmount nAmount = state.range(0) * UNITS_PER_COIN;
    size_t nInputs = 0;
    for (auto _ : state) {
        CWalletTx wtx;
        CPoolKeyReservation changeKey(*many.wallet);
        CAmount nFee = 0;
        std::string strReason;
        // The result is not looked at: a reason for failure shows up as the label.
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

// What comes with each block and each payment, while none is open.
void WalletLooksForOpenPayments(benchmark::State& state)
{
    Many().Reopen();
    CWallet& wallet = *Many().wallet;
    // The first call is timed by hand, apart from the loop and before the two locks are taken that
    // the loop then holds throughout.
    const auto start = std::chrono::steady_clock::now();
    wallet.ResubmitUnconfirmedToMempool();
    const std::chrono::duration<double, std::milli> first = std::chrono::steady_clock::now() - start;
    LOCK(cs_main);
    LOCK(wallet.cs_wallet);
    for (auto _ : state) {
        wallet.ResubmitUnconfirmedToMempool();
        benchmark::DoNotOptimize(wallet.ledger.ListHeldCoins());
    }
    state.counters["first time, ms"] = first.count();
    state.counters["transactions"] = static_cast<double>(wallet.ledger.GetTransactions().size());
}
BENCHMARK(WalletLooksForOpenPayments)->Unit(benchmark::kMicrosecond);

} // namespace
