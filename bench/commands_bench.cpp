#include "chaindata/chain_params.h"
#include "commands/context.h"
#include "commands/groups.h"
#include "messages/peer_messages.h"
#include "mining/miner.h"
#include "mining/mining_hooks.h"
#include "net/peer_network.h"
#include "rpc/json_rpc.h"
#include "support/temporary_directory.h"
#include "validation/chain_state.h"

#include <benchmark/benchmark.h>
#include <univalue.h>

namespace {

// A node that knows the first block only, and its commands.
struct CBenchNode
{
    CBenchNode()
    {
        chain.LoadBlockIndexDB();
        chain.LoadBlockIndex();
        AddNodeCommands(commands);
        SetCommandContext(&context);
    }
    ~CBenchNode() { SetCommandContext(nullptr); }

    // The whole work on a request but for its transport. Returns the size of the reply.
    size_t Run(const std::string& strMethod, const std::string& strParams = "[]") const
    {
        UniValue params;
        params.read(strParams);
        return BuildRpcReplyText(commands.Execute(strMethod, params), {}, 1).size();
    }

    CTemporaryDirectory folder;
    CValidationSignals signals;
    CChainHooks hooks;
    CChainState chain{{.directory = folder.path(), .fInMemory = true}, signals, hooks};
    CPeerNetwork network;
    CPeerMessages messages{chain, network};
    CMiningHooks miningHooks;
    CMiner miner{chain, miningHooks};
    CWalletHost wallet;
    CCommandContext context{chain, network, messages, miner, wallet};
    CRPCCommandTable commands;
};

void SelectNetwork()
{
    SelectNetworkParams(NET_REGTEST);
}

// 20,000 transactions, each of which spends from the one before it.
void ListPoolWithDetails(benchmark::State& state)
{
    SelectNetwork();
    CBenchNode node;
    uint256 txidBefore;
    for (int i = 0; i < 20'000; ++i) {
        CMutableTransaction tx;
        tx.vin.push_back(CTxIn(COutPoint(txidBefore, 0), CScript(std::vector<unsigned char>(107))));
        tx.vout.assign(2, CTxOut(UNITS_PER_COIN, CScript(std::vector<unsigned char>(25))));
        CMemPoolEntry entry(CTransaction(std::move(tx)), 10'000, 1'600'000'000, 1e9, 0);
        txidBefore = entry.tx.GetHash();
        node.chain.mempool.AddEntryUnchecked(std::move(entry));
    }
    for (auto _ : state)
        state.counters["bytes"] = static_cast<double>(node.Run("getrawmempool", "[true]"));
}
BENCHMARK(ListPoolWithDetails)->Unit(benchmark::kMillisecond);

// Among a million blocks of which every thousandth has a rival.
void ListChainTips(benchmark::State& state)
{
    SelectNetwork();
    CBenchNode node;
    CBlockIndex* pindexTip = node.chain.chainActive.Tip();
    const auto append = [&](uint64_t nHash) {
        CBlockIndex index;
        index.pprev = pindexTip;
        index.nHeight = pindexTip->nHeight + 1;
        index.nChainTx = 1;
        CBlockIndex* pindex =
            node.chain.mapBlockIndex.Insert(uint256(nHash) * uint256(0x9e3779b97f4a7c15), index).first;
        pindex->BuildSkipLink();
        return pindex;
    };
    for (uint64_t i = 1; i <= 1'000'000; ++i) {
        if (i % 1000 == 0)
            append(2'000'000 + i);
        pindexTip = append(i);
    }
    node.chain.chainActive.SetTip(pindexTip);
    for (auto _ : state)
        state.counters["bytes"] = static_cast<double>(node.Run("getchaintips"));
}
BENCHMARK(ListChainTips)->Unit(benchmark::kMillisecond);

} // namespace
