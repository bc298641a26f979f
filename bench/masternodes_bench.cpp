/*
 * Measures ranking and memory use of a list of 5,000 masternodes. The benchmarks each make a
 * CLargeNetwork and call Announce() themselves, since the constructor leaves the list empty. This
 * lets the memory benchmark take its starting value in between. Ping() works on the entries that
 * Announce() has put in.
 */
#include "hashing/double_sha256.h"
#include "masternode/masternodes_for_tests.h"

#include <benchmark/benchmark.h>
#include <malloc.h>

#include <memory>

namespace {

constexpr uint32_t kMasternodes = 5000;

// A node that can know 5,000 masternodes, all enabled.
struct CLargeNetwork
{
    CLargeNetwork()
    {
        SelectNetworkParams(NET_TESTNET);
        SetMockTime(1'800'000'000);
        chain.AddBlocks(1000);
    }
    void Announce()
    {
        // One announcement is made and reused with a new collateral hash each time, so the entries
        // share a key. Their times rise by one, from 9,999 before the original time to 5,000
        // before it.
        CMasternodeBroadcast mnb = CTestMasternode(1).Announcement(chain);
        mnb.sigTime -= 2 * kMasternodes;
        for (uint32_t i = 0; i < kMasternodes; ++i) {
            mnb.vin.prevout.hash = mnb.latestPing.vin.prevout.hash = DoubleSha256(uint256(i));
            ++mnb.sigTime;
            list.UpdateMasternodeList(mnb);
        }
    }
    // All of them ping again.
    void Ping()
    {
        for (const CMasternode& entry : list.ListMasternodes()) {
            CMasternodePing ping = entry.latestPing;
            ping.sigTime += 600;
            list.UpdateMasternodePing(ping, entry.pubKeyMasternode);
        }
    }

    CTestMasternodeChain chain{0};
    CPeerNetwork network;
    CSporkManager sporks{network};
    CMasternodeMan list{chain, sporks, network};
};

// For a height that nobody has asked for yet.
void RankMasternodes(benchmark::State& state)
{
    CLargeNetwork large;
    large.Announce();
    int nHeight = 2;
    for (auto _ : state) {
        // The heights go 5, 8, 11 and so on up to 899, then on to 2, so 300 different ones take
        // turns.
        nHeight = 2 + (nHeight + 1) % 900;
        benchmark::DoNotOptimize(large.list.GetCurrentMasternode(nHeight, 0));
    }
}
BENCHMARK(RankMasternodes)->Unit(benchmark::kMillisecond);

// As the payments ask for each vote; the ranking is known.
void FindRankOfVoter(benchmark::State& state)
{
    CLargeNetwork large;
    large.Announce();
    const std::vector<std::pair<int, CMasternode>> ranks = large.list.GetMasternodeRanks(100, 0);
    // The entry at index 9 is the tenth; at() throws if there are fewer.
    const COutPoint tenth = ranks.at(9).second.vin.prevout;
    for (auto _ : state)
        benchmark::DoNotOptimize(large.list.GetMasternodeRank(tenth, 100, 0));
}
BENCHMARK(FindRankOfVoter);

// What an entry takes in memory, and with all pings that are remembered.
void MemoryOfMasternodes(benchmark::State& state)
{
    // Large blocks that malloc maps separately are counted in hblkhd and not in uordblks, so the
    // sum is needed.
    const auto used = [] { return static_cast<double>(mallinfo2().uordblks + mallinfo2().hblkhd); };
    for (auto _ : state) {
        CLargeNetwork large;
        const double dBefore = used();
        large.Announce();
        state.counters["bytes"] = (used() - dBefore) / kMasternodes;
        for (int i = 0; i < 26; ++i)
            large.Ping();
        // dBefore is still the value from before the announcements, so this includes the entries
        // themselves.
        state.counters["bytes with pings"] = (used() - dBefore) / kMasternodes;
    }
}
BENCHMARK(MemoryOfMasternodes)->Iterations(1);

} // namespace
