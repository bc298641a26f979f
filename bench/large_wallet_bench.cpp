/*
 * Measures a wallet with a long history: rescans, loading, balance, coin selection, listings and
 * new keys. The benchmarks share one wallet and depend on their order. At first it knows none of
 * its payments; the rescan of its own blocks adds them, and those that follow work on the full
 * history. One that is run alone through a filter therefore measures a different wallet.
 */
#include "commands/wallet_for_tests.h"
#include "large_wallet.h"
#include "lock_watch.h"
#include "wallet/address_book.h"
#include "wallet/key_pool.h"
#include "wallet/wallet_history.h"
#include "wallet/wallet_ledger.h"

#include <benchmark/benchmark.h>

#include <chrono>

namespace {

// The first call builds the whole chain with its 100,000 signed payments and takes long. It should
// stay outside timed code, as in the first benchmark.
CLargeWallet& Large()
{
    static CLargeWallet large;
    return large;
}

double SecondsSince(std::chrono::steady_clock::time_point start)
{
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

// A wallet that has nothing in these blocks. The reading of the blocks alone is the measure.
void WalletRescanOfOthersBlocks(benchmark::State& state)
{
    CLargeWallet& large = Large();
    const std::shared_ptr<CWallet> stranger = large.Open("stranger.dat");
    // Taken off the signals, so that the wallet learns of blocks through the rescan alone.
    large.signals.Unregister(stranger.get());
    large.NewAddress(*stranger);
    stranger->AddWatchScript(CScript() << OP_1); // so that no block is too old
    double dReading = 0, dScanning = 0;
    for (auto _ : state) {
        auto start = std::chrono::steady_clock::now();
        // Reads the same blocks as the rescan below, up to the tip, after which Next gives null.
        for (const CBlockIndex* p = large.pindexStart; p; p = large.chain->chainActive.Next(p))
            benchmark::DoNotOptimize(large.chain->ReadBlock(*p));
        dReading += SecondsSince(start);
        start = std::chrono::steady_clock::now();
        stranger->RescanFromBlock(large.pindexStart, true);
        dScanning += SecondsSince(start);
    }
    // 100 would mean that the rescan costs no more than the reading. If reading takes 2 seconds
    // and the rescan 4, it shows 50.
    state.counters["% of the reading speed"] = 100 * dReading / dScanning;
}
BENCHMARK(WalletRescanOfOthersBlocks)->Unit(benchmark::kMillisecond);

// 1,000 transactions with 2,000 outputs of others.
void WalletSeesOthersBlock(benchmark::State& state)
{
    CLargeWallet& large = Large();
    const auto coin = large.maker.MatureCoin(large.Tip());
    CBlock block;
    for (uint32_t i = 0; i < 1'000; ++i) {
        CMutableTransaction tx;
        // The spent outputs are made up. The block goes straight to the wallet, and the chain
        // never sees it.
        tx.vin.emplace_back(COutPoint(uint256(uint64_t{i}), 0));
        tx.vout.assign(2, CTxOut(i, BuildScriptForDestination(CKeyID(num160(uint64_t{i} + 1)))));
        block.vtx.emplace_back(tx);
    }
    for (auto _ : state)
        large.wallet->BlockConnected(block);
}
BENCHMARK(WalletSeesOthersBlock)->Unit(benchmark::kMillisecond);

void WalletRescanOfItsOwnBlocks(benchmark::State& state)
{
    CLargeWallet& large = Large();
    for (auto _ : state)
        large.wallet->RescanFromBlock(large.pindexStart, true);
    state.counters["transactions"] = static_cast<double>(large.wallet->ledger.GetTransactions().size());
}
// One round only: the first rescan adds the transactions, and another would find them already
// there.
BENCHMARK(WalletRescanOfItsOwnBlocks)->Unit(benchmark::kMillisecond)->Iterations(1);

// From here on with 100,000 transactions.

void WalletLoad(benchmark::State& state)
{
    double dFirstBalance = 0;
    for (auto _ : state) {
        Large().Reopen();
        state.PauseTiming();
        // The first balance after loading has its own clock, since the benchmark's is stopped
        // meanwhile. The counter shows the value of the last round.
        const auto start = std::chrono::steady_clock::now();
        Large().wallet->GetBalance();
        dFirstBalance = SecondsSince(start);
        state.ResumeTiming();
    }
    state.counters["first balance, ms"] = 1'000 * dFirstBalance;
}
BENCHMARK(WalletLoad)->Unit(benchmark::kMillisecond)->Iterations(3);

void WalletGetBalance(benchmark::State& state)
{
    for (auto _ : state)
        benchmark::DoNotOptimize(Large().wallet->GetBalance());
}
BENCHMARK(WalletGetBalance)->Unit(benchmark::kMillisecond);

void WalletListsCoinsForAPayment(benchmark::State& state)
{
    CWallet& wallet = *Large().wallet;
    // Both locks are taken before the loop, cs_main first, so that waiting for them is not
    // measured.
    LOCK(cs_main);
    LOCK(wallet.cs_wallet);
    // Each payment spends the one before it, so of 100 payments of a coin only the last is still
    // unspent: one output for each coin.
    for (auto _ : state)
        if (wallet.ledger.ListAvailableOutputs().size() != CLargeWallet::kCoins)
            state.SkipWithError("coins are missing");
}
BENCHMARK(WalletListsCoinsForAPayment)->Unit(benchmark::kMillisecond);

void WalletLastTenTransactions(benchmark::State& state)
{
    CWallet& wallet = *Large().wallet;
    LOCK(cs_main);
    LOCK(wallet.cs_wallet);
    for (auto _ : state) {
        // Goes backwards from the end of the ordered history. It does not look for the beginning,
        // so there must be at least ten entries, as there are after the rescan.
        auto item = wallet.history.GetItems().rbegin();
        for (int i = 0; i < 10; ++i, ++item) {
            std::vector<COutputEntry> received, sent;
            CAmount nFee;
            std::string strAccount;
            // Without this, only the first round would work out the amounts, and the others would
            // read them from the cache.
            item->second.first->ClearCaches();
            item->second.first->GetAmounts(received, sent, nFee, strAccount, OWN_SPENDABLE);
            benchmark::DoNotOptimize(item->second.first->GetChainDepth());
        }
    }
}
BENCHMARK(WalletLastTenTransactions)->Unit(benchmark::kMillisecond);

// The whole history as a client reads it: 100,000 entries and more.
void WalletListsWholeHistory(benchmark::State& state)
{
    CLargeWallet& large = Large();
    CPeerNetwork network;
    CPeerMessages messages(*large.chain, network);
    CMiningHooks miningHooks;
    CMiner miner(*large.chain, miningHooks);
    CWalletTestHost host;
    host.opened = std::make_unique<CNodeWallet>(*large.wallet);
    CCommandContext context{*large.chain, network, messages, miner, host};
    // The commands find the node through this global pointer, which refers to locals of this
    // function. It is reset at the end, before they are destroyed.
    SetCommandContext(&context);
    {
        // Held in a block of its own, so that it is released before the command runs and the
        // waiting of others is measured.
        LOCK(large.wallet->cs_wallet);
        for (const auto& [txid, wtx] :
             large.wallet->ledger.GetTransactions()) { // with a label, what it pays to itself is listed
            CTxDestination destination;
            // The payments go round 50 addresses, so the look-up keeps the label from being
            // written again for each transaction.
            if (ExtractScriptDestination(wtx.vout[0].scriptPubKey, destination) &&
                !large.wallet->addressBook.GetEntries().contains(destination))
                large.wallet->SetAddressBookEntry(destination, "savings", "receive");
        }
    }
    const CRPCCommandTable commands(HistoryCommands());
    CLockWatch watch;
    for (auto _ : state) {
        const UniValue result = commands.Execute("listsinceblock", UniValue(UniValue::VARR));
        // Turning the result into text belongs to the time, because a client waits for that too.
        state.counters["bytes"] = static_cast<double>(BuildRpcReplyText(result, {}, {}).size());
    }
    state.counters["others wait (ms)"] = watch.Stop();
    SetCommandContext(nullptr);
}
BENCHMARK(WalletListsWholeHistory)->Unit(benchmark::kMillisecond);

void WalletFirstKeyPool(benchmark::State& state)
{
    int n = 0;
    for (auto _ : state) {
        // Opening the new wallet is timed together with making its 1,000 keys.
        const std::shared_ptr<CWallet> fresh = Large().Open("new" + std::to_string(n++) + ".dat");
        Large().signals.Unregister(fresh.get());
        fresh->keyPool.TopUpKeyPool(1'000);
    }
}
BENCHMARK(WalletFirstKeyPool)->Unit(benchmark::kMillisecond);

} // namespace
