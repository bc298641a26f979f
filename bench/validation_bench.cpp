/*
 * Measures how long it takes to connect a full block and to admit single transactions to the pool,
 * on the regression-test network. CFullBlock prepares what both need: a parent entry, a cache with
 * unspent coins, and signed transactions that spend them. SpendTwoCoins puts the coins into the
 * cache and returns the transaction that spends them, so its callers need not fund anything
 * themselves.
 */
#include "chaindata/chain_params.h"
#include "chainstate/block_index.h"
#include "chainstate/coins_cache.h"
#include "chainstate/validation_state.h"
#include "mempool/mempool.h"
#include "script/interpreter.h"
#include "script/key.h"
#include "script/signature_checker.h"
#include "script/standard.h"
#include "validation/connect_block.h"
#include "validation/hooks.h"
#include "validation/input_checks.h"
#include "validation/script_check_queue.h"
#include "validation/tx_admission.h"

#include <benchmark/benchmark.h>

#include <thread>

namespace {

// A block that spends 2,000 coins of as many transactions.
struct CFullBlock
{
    static constexpr uint32_t kTransactions = 1'000;

    CFullBlock()
    {
        SelectNetworkParams(NET_REGTEST);
        // Points at a member of this same object, so a copy of the struct would still point at the
        // hash in the first one.
        parent.pBlockHash = &hashParent;
        parent.nHeight = 99;
        // The coins, the parent entry and hashPrevBlock below must all name the same block, as the
        // new block builds on the state after its parent.
        coins.SetBestBlockHash(hashParent);
        key.GenerateRandom(true);
        script = BuildScriptForDestination(key.DerivePubKey().GetID());

        CMutableTransaction coinbase;
        coinbase.vin.emplace_back();
        coinbase.vout.emplace_back(0, script);
        block.vtx.emplace_back(coinbase);
        for (uint32_t i = 0; i < kTransactions; ++i)
            block.vtx.push_back(SpendTwoCoins(i));
        block.hashPrevBlock = hashParent;
    }

    CTransaction SpendTwoCoins(uint32_t i)
    {
        CMutableTransaction tx;
        // Transaction 3 spends coins 6 and 7, so no two values of i share a coin.
        for (const uint32_t n : {2 * i, 2 * i + 1}) {
            CMutableTransaction source;
            source.vout.emplace_back(UNITS_PER_COIN, script);
            // The only difference between the sources. Without it they would all have the same
            // hash and be one coin.
            source.nLockTime = n;
            *coins.EditCoins(source.GetHash()) = CUnspentOutputs(CTransaction(source), 1);
            tx.vin.emplace_back(source.GetHash(), 0);
        }
        // Two coins come in and each output is 100,000 units short of one, which leaves a fee of
        // 200,000.
        tx.vout.assign(2, CTxOut(UNITS_PER_COIN - 100'000, script));
        const CTransaction unsignedTx(tx);
        for (uint32_t n = 0; n < 2; ++n) {
            std::vector<unsigned char> signature;
            key.SignDer(ComputeSigningDigest(script, unsignedTx, n, SIGHASH_ALL), signature);
            signature.push_back(SIGHASH_ALL);
            tx.vin[n].scriptSig << signature << key.DerivePubKey();
        }
        return CTransaction(tx);
    }

    const uint256 hashParent{5};
    CBlockIndex parent;
    CCoinsView empty;
    CCoinsViewCache coins{&empty};
    CKey key;
    CScript script;
    CBlock block;
};

void ConnectFullBlock(benchmark::State& state, bool fSignaturesKnown)
{
    CFullBlock full;
    CValidationState result;
    // Goes through the scripts once before the clock starts, so that the signatures are already
    // known when the block is connected.
    if (fSignaturesKnown)
        for (const CTransaction& tx : full.block.vtx)
            CheckInputScripts(tx, result, full.coins, CHECK_P2SH, true);

    CBlockIndex entry(full.block);
    entry.pprev = &full.parent;
    entry.nHeight = full.parent.nHeight + 1;
    CScriptCheckQueue queue(std::thread::hardware_concurrency() - 1);
    for (auto _ : state) {
        // A new layer in each round takes the spending and is then dropped. In full.coins the
        // coins stay unspent, so the same block connects again.
        CCoinsViewCache view(&full.coins);
        CConnectedBlock connected;
        if (!ConnectBlock(full.block, result, entry, view, queue, true, connected))
            state.SkipWithError("does not connect");
    }
}
// Real time, because script checks are handed to other threads, whose work the processor time of
// this one would not show.
BENCHMARK_CAPTURE(ConnectFullBlock, cold, false)
    ->Name("connect a block of 2,000 inputs")
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();
BENCHMARK_CAPTURE(ConnectFullBlock, warm, true)
    ->Name("connect a block of 2,000 inputs with known signatures")
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();

void AdmitTransactions(benchmark::State& state)
{
    CFullBlock full;
    const CRelayPolicy policy;
    const CChainHooks hooks;
    CTxMemPool mempool(policy.minRelayFeeRate);
    CTxGate gate(mempool, hooks, policy);
    CValidationState result;
    // The block has used up numbers 0 to 999. Going on from there gives coins that no transaction
    // in the pool spends yet: the first one takes 2000 and 2001.
    uint32_t nNext = CFullBlock::kTransactions;
    for (auto _ : state) {
        // Making and signing the transaction is not part of the figure. The admitted ones stay, so
        // the pool grows with each round.
        state.PauseTiming();
        const CTransaction tx = full.SpendTwoCoins(nNext++);
        state.ResumeTiming();
        if (!gate.AcceptToMemoryPool(result, tx, full.coins, 100, {}))
            state.SkipWithError(result.GetRejectReason().c_str());
    }
}
BENCHMARK(AdmitTransactions)->Name("admit a transaction of 2 inputs to the pool")->Unit(benchmark::kMicrosecond);

} // namespace
