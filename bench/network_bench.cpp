/*
 * Times the address manager, both when it picks an address and when it learns one, and the test of
 * a transaction against a bloom filter. The addresses come from NthAddress(), which computes them
 * from a number.
 */
#include "net/address_manager.h"
#include "net/bloom_filter.h"

#include <benchmark/benchmark.h>

static CPeerAddress NthAddress(int64_t n)
{
    const CNetworkEndpoint endpoint(CNetworkAddress(in_addr{static_cast<uint32_t>(0x07000005 + n * 0x10100)}), 9999);
    CPeerAddress address(endpoint);
    address.nTime = static_cast<uint32_t>(GetTime());
    return address;
}

static void ChooseAddress(benchmark::State& state)
{
    CAddressManager manager;
    for (int64_t n = 0; n < state.range(0); ++n)
        manager.AddAddress(NthAddress(n), NthAddress(n));
    for (auto _ : state)
        benchmark::DoNotOptimize(manager.SelectForConnection());
}
BENCHMARK(ChooseAddress)->Name("ChooseAddress/of")->Arg(3)->Arg(30'000);

static void HearOfAddress(benchmark::State& state)
{
    CAddressManager manager;
    int64_t n = 0;
    for (auto _ : state) {
        // A source tells 1,000 addresses in a row before the next one takes over.
        manager.AddAddress(NthAddress(n), NthAddress(n / 1000));
        ++n;
    }
}
BENCHMARK(HearOfAddress);

static void MatchWithLightClient(benchmark::State& state)
{
    CMutableTransaction mutableTx;
    mutableTx.vin.assign(2, CTxIn(uint256(1), 0, CScript() << std::vector<unsigned char>(72)));
    mutableTx.vout.assign(2, CTxOut(1, CScript() << OP_HASH160 << std::vector<unsigned char>(20) << OP_EQUAL));
    const CTransaction tx(mutableTx);
    CPeerBloomFilter filter(1000, 0.0001, 0, 0);
    for (uint32_t i = 0; i < 1000; ++i)
        filter.InsertOutPoint(COutPoint(uint256(2), i));
    for (auto _ : state)
        benchmark::DoNotOptimize(filter.MatchesTransaction(tx));
}
BENCHMARK(MatchWithLightClient);
