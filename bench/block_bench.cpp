/*
 * Measures how fast a serialized block is read back, and how long its merkle tree takes. Both
 * benchmarks start from the same 2,000 generated transactions, serialized in network form, and
 * neither validates them.
 */
#include "chaindata/block.h"
#include "foundation/data_stream.h"
#include "foundation/version.h"

#include <benchmark/benchmark.h>

// A block of usual transactions, as a peer sends it.
static CDataStream BlockBytes(uint32_t nTransactions)
{
    CBlock block;
    for (uint32_t i = 0; i < nTransactions; ++i) {
        CMutableTransaction tx;
        // The index goes into the inputs and outputs so that no two transactions are equal; i + 1
        // keeps the first spent hash from being zero.
        tx.vin.assign(2, CTxIn(uint256(i + 1), i, CScript(std::vector<unsigned char>(107))));
        tx.vout.assign(2, CTxOut(i, CScript(std::vector<unsigned char>(25))));
        block.vtx.emplace_back(std::move(tx));
    }
    CDataStream stream(STREAM_NETWORK, PROTOCOL_VERSION);
    stream << block;
    return stream;
}

static void ReadBlock(benchmark::State& state)
{
    const CDataStream bytes = BlockBytes(2000);
    for (auto _ : state) {
        // Reading uses up a stream, so each round starts from a fresh copy. The copying is part of
        // the time.
        CDataStream stream = bytes;
        CBlock block;
        stream >> block;
        benchmark::DoNotOptimize(block);
    }
    state.SetBytesProcessed(state.iterations() * bytes.size());
}
BENCHMARK(ReadBlock)->Name("read a block")->Unit(benchmark::kMicrosecond);

static void FillMerkleCache(benchmark::State& state)
{
    CBlock block;
    BlockBytes(2000) >> block;
    for (auto _ : state)
        benchmark::DoNotOptimize(block.FillMerkleCache());
}
BENCHMARK(FillMerkleCache)->Name("merkle tree of a block")->Unit(benchmark::kMicrosecond);
