/*
 * Measures wallet commands as the node runs them, against a wallet with a long history.
 * CBenchWallet fills a test node and its wallet, and AskWallet makes them the current host and
 * command context, takes the locks and repeats one command. Filling the wallet happens before the
 * loop and is not timed.
 */
#include "chaindata/chain_params.h"
#include "commands/node_for_tests.h"
#include "commands/node_wallet.h"
#include "rpc/host.h"
#include "script/standard.h"
#include "wallet/wallet.h"
#include "wallet/wallet_history.h"
#include "wallet/wallet_hooks.h"
#include "wallet/wallet_ledger.h"

#include <benchmark/benchmark.h>

namespace {

// The commands of a wallet with 100,000 payments, one to each of 1,000 addresses in turn.
struct CBenchWallet
{
    CBenchWallet()
    {
        node.Load();
        std::vector<CScript> scripts;
        for (int i = 0; i < 1'000; ++i) {
            const CKeyID id = wallet.GenerateNewKey().GetID();
            // Every second address is labelled "shop", so 50,000 of the payments belong to that
            // account.
            wallet.SetAddressBookEntry(id, i % 2 ? "shop" : "", "receive");
            scripts.push_back(BuildScriptForDestination(id));
        }
        for (uint32_t i = 0; i < 100'000; ++i) {
            CMutableTransaction tx;
            // A different output is spent each time. Otherwise payments to the same address would
            // be one and the same transaction.
            tx.vin.emplace_back(COutPoint(uint256(1), i));
            tx.vout.emplace_back(UNITS_PER_COIN, scripts[i % scripts.size()]);
            const CWalletTx wtx(CTransaction{tx});
            node.chain.mempool.AddEntryUnchecked(CMemPoolEntry(wtx, 10'000, 1'600'000'000, 1e9, 0));
            wallet.AddToWallet(wtx);
        }
    }

    // The order matters: members are built from top to bottom, and each one below takes references
    // to those above.
    CCommandTestNode node;
    CWalletHooks walletHooks;
    CWallet wallet{node.chain, walletHooks};
    CNodeWallet nodeWallet{wallet};
    CCommandContext context{node.chain, node.network, node.messages, node.miner, nodeWallet};
};

struct CHostWithWallet : CRPCHost
{
    bool IsWalletLoaded() const override { return true; }
};

void AskWallet(benchmark::State& state, const char* method, const char* params)
{
    SelectNetworkParams(NET_REGTEST);
    const CHostWithWallet host;
    SetRpcHost(&host);
    CBenchWallet bench;
    SetCommandContext(&bench.context);
    // Taken once for the whole run, cs_main before cs_wallet.
    LOCK(cs_main);
    LOCK(bench.wallet.cs_wallet);
    for (auto _ : state)
        if (bench.node.Run(method, params).starts_with("error"))
            state.SkipWithError(method);
    // The host is a local variable, so the global pointer must not outlive this call.
    SetRpcHost(nullptr);
}
BENCHMARK_CAPTURE(AskWallet, LastTransactions, "listtransactions", "[]")->Unit(benchmark::kMillisecond);
// Skips 99,990 of the 100,000 payments, which leaves the ten oldest.
BENCHMARK_CAPTURE(AskWallet, OldestTransactions, "listtransactions", "[\"*\", 10, 99990]")
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(AskWallet, Balance, "getbalance", "[]")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(AskWallet, BalanceOfAccount, "getbalance", "[\"shop\"]")->Unit(benchmark::kMillisecond);

} // namespace
