#include "foundation/files.h"
#include "foundation/version.h"
#include "messages/node_for_tests.h"
#include "validation/block_import.h"

#include <benchmark/benchmark.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

// A chain comes into a new node from a file, and from another node on the same machine. Both take the same blocks.

using Blocks = std::vector<std::shared_ptr<const CBlock>>;

// The later ones have 20 transactions each.
const Blocks& ChainOfBlocks()
{
    static const Blocks vBlocks = [] {
        SelectNetworkParams(NET_UNITTEST);
        GetModifiableParams().SetPowCheckSkipped(true);
        CTestBlockMaker maker;
        Blocks vChain = maker.MakeChain(Params().HashGenesisBlock(), 190);
        // One coin goes from hand to hand, so that it never stakes.
        const auto [prevout, coin] = maker.MatureCoin(vChain.back()->GetHash());
        CTransaction last = maker.Pay(prevout, coin.txout);
        std::vector<CTransaction> vtx{last};
        while (vChain.size() < 1400) {
            for (; vtx.size() < 20; vtx.push_back(last))
                last = maker.Pay({last.GetHash(), 0}, last.vout[0]);
            vChain.push_back(maker.Make(vChain.back()->GetHash(), std::exchange(vtx, {})));
        }
        return vChain;
    }();
    return vBlocks;
}

void ImportBlocks(benchmark::State& state)
{
    const CTemporaryDirectory folder;
    const boost::filesystem::path path = folder / "bootstrap.dat";
    CDataStream bytes(STREAM_DISK, ClientVersionNumber);
    for (const auto& pblock : ChainOfBlocks())
        bytes << Params().GetMessageStart()
              << static_cast<uint32_t>(SerialSizeOf(*pblock, STREAM_DISK, ClientVersionNumber)) << *pblock;
    {
        const FileHandle file(std::fopen(path.c_str(), "wb"));
        std::fwrite(bytes.data(), 1, bytes.size(), file.get());
    }
    for (auto _ : state) {
        state.PauseTiming();
        auto node = std::make_unique<CTestNode>();
        state.ResumeTiming();
        CBlockImport(node->chain).LoadExternalBlockFile(FileHandle(std::fopen(path.c_str(), "rb")));
        state.PauseTiming();
        if (node->Tip() != ChainOfBlocks().back()->GetHash())
            std::abort();
        node.reset();
        state.ResumeTiming();
    }
}
BENCHMARK(ImportBlocks)->Name("import 1,400 blocks from a file")->Unit(benchmark::kMillisecond)->UseRealTime();

// A node in a process of its own, which has all blocks and serves them until this object goes.
class CServingProcess
{
public:
    CServingProcess()
    {
        ChainOfBlocks();
        int anPort[2], anEnd[2];
        if (pipe(anPort) != 0 || pipe(anEnd) != 0)
            std::abort();
        nProcess = fork();
        if (nProcess == 0) {
            close(anEnd[1]);
            CTestNode node;
            node.Add(ChainOfBlocks());
            node.Start();
            const uint16_t nPort = node.Endpoint().GetPort();
            char ignored;
            if (write(anPort[1], &nPort, sizeof nPort) == sizeof nPort && read(anEnd[0], &ignored, 1) != 0)
                std::abort();
            // The node is not destroyed: its database may wait for a thread that stayed in the first process.
            boost::filesystem::remove_all(node.folder.path());
            _exit(0);
        }
        close(anEnd[0]);
        nEnd = anEnd[1];
        uint16_t nPort = 0;
        if (read(anPort[0], &nPort, sizeof nPort) != sizeof nPort)
            std::abort();
        endpoint = CNetworkEndpoint("127.0.0.1", nPort);
    }
    ~CServingProcess()
    {
        close(nEnd);
        waitpid(nProcess, nullptr, 0);
    }

    CNetworkEndpoint endpoint;

private:
    pid_t nProcess;
    int nEnd;
};

void SyncBlocks(benchmark::State& state)
{
    const CServingProcess server;
    for (auto _ : state) {
        state.PauseTiming();
        auto node = std::make_unique<CTestNode>();
        node->Start();
        state.ResumeTiming();
        node->Connect(server.endpoint);
        const int nHeight = static_cast<int>(ChainOfBlocks().size());
        WaitUntil([&] { return node->chain.GetChainHeight() == nHeight; });
        state.PauseTiming();
        node.reset();
        state.ResumeTiming();
    }
}
BENCHMARK(SyncBlocks)->Name("get 1,400 blocks from a node")->Unit(benchmark::kMillisecond)->UseRealTime();

// What a node does for its peers in a second with 100 new transactions: ten rounds, in each of which one peer hears of
// everything.
void AnnounceTransactions(benchmark::State& state)
{
    constexpr size_t kPeers = 125, kRounds = 10;
    ChainOfBlocks();
    CTestNode node;
    std::vector<std::unique_ptr<CTestPeer>> vPeers;
    for (size_t i = 0; i < kPeers; ++i) {
        vPeers.push_back(std::make_unique<CTestPeer>(node));
        vPeers.back()->ShakeHands();
    }
    CMutableTransaction tx;
    tx.vout.emplace_back(UNITS_PER_COIN, CScript());
    for (size_t nRound = 0; auto _ : state) {
        for (const size_t nEnd = nRound + kRounds; nRound < nEnd; ++nRound) {
            for (int i = 0; i < 10; ++i, ++tx.nLockTime)
                node.network.RelayTransactionToPeers(CTransaction(tx));
            for (size_t i = 0; i < kPeers; ++i)
                node.network.signals.SendMessages(*vPeers[i]->handle, i == nRound % kPeers);
        }
        state.PauseTiming();
        for (const auto& peer : vPeers)
            peer->handle->TakeUnsentBytes();
        state.ResumeTiming();
    }
}
BENCHMARK(AnnounceTransactions)->Name("announce 100 transactions to 125 peers")->Unit(benchmark::kMillisecond);

} // namespace
