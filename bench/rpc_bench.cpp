/*
 * Measures the RPC server over real local connections: with an idle lock, with a lock that is
 * mostly taken, and, for comparison, a bare echo without the server. Setup and teardown create and
 * destroy the global CBenchServer around a run, and the client threads find it through
 * GetRpcPort(). Each thread keeps one CClient and sends the text from KeptRequest() again and
 * again. The lock csChain links the parts: the host takes it for a command, and AskDuringSync()
 * holds it to get in the way.
 */
#include "foundation/base_params.h"
#include "foundation/encodings.h"
#include "foundation/locks.h"
#include "foundation/options.h"
#include "foundation/settings.h"
#include "rpc/command_table.h"
#include "rpc/host.h"
#include "rpc/http.h"
#include "rpc/json_rpc.h"
#include "rpc/port.h"
#include "rpc/server.h"
#include "rpc/stream.h"
#include "rpc/warmup.h"
#include "sockets/outbound_socket.h"
#include "support/data_directory.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <atomic>
#include <optional>
#include <thread>

// Four clients, each with a connection that it keeps, against a server with one cheap command under the chain's lock.

namespace {

constexpr int kClients = 4;

CRecursiveMutex csChain;

struct CBenchHost : CRPCHost
{
    UniValue RunLocked(const std::function<UniValue()>& command) const override
    {
        LOCK(csChain);
        return command();
    }
};

UniValue getblockcount(const UniValue&, bool)
{
    return 1234567;
}

constexpr CRPCCommandEntry kCommands[] = {{"test", "getblockcount", getblockcount, RPC_OK_SAFE_MODE}};

CSocket ListenLocally(uint16_t& nPort)
{
    // With port 0 the system chooses a free port, which can be read back once the socket is bound.
    const CNetworkEndpoint any("127.0.0.1", 0);
    CSocket listener = OpenSocket(any);
    BindSocket(listener, any);
    ListenOnSocket(listener);
    nPort = LocalEndpoint(listener).GetPort();
    return listener;
}

// The server, for as long as it lives.
struct CBenchServer
{
    CBenchServer()
    {
        SelectBaseParams(NET_REGTEST);
        uint16_t nPort;
        // Just the number is wanted here: the returned listener is dropped, and the server opens
        // the port itself.
        ListenLocally(nPort);
        SetArg("-rpcport", std::to_string(nPort));
        SetArg("-rpcpassword", "x");
        // Settings, host and command have to be in place before the threads start, as requests may
        // come from then on.
        SetRpcHost(&host);
        rpcCommandTable.Add(kCommands);
        StartRpcServerThreads();
        // The library calls the setup before each run, so a later server may find the warm-up
        // already over.
        if (GetRpcWarmupState())
            EndRpcWarmup();
    }
    ~CBenchServer()
    {
        // The threads run commands through the host, so they have to end before it is taken away.
        StopRPCThreads();
        SetRpcHost(nullptr);
    }

    CTestDataDirectory directory;
    CBenchHost host;
};
std::optional<CBenchServer> server;

void StartServer(const benchmark::State&)
{
    server.emplace();
}

void StopServer(const benchmark::State&)
{
    server.reset();
}

std::string KeptRequest()
{
    const std::string body = BuildJsonRpcRequestText("getblockcount", UniValue::VARR, 1);
    // HTTP/1.1 keeps a connection open unless told otherwise. The password is the one set in
    // CBenchServer, and the length has to be exact, or the next request would be read from the
    // wrong place.
    return "POST / HTTP/1.1\r\nAuthorization: Basic " + EncodeBase64Text(":x") +
           "\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
}

struct CClient
{
    explicit CClient(uint16_t nPort) { ConnectSocketDirectly(CNetworkEndpoint("127.0.0.1", nPort), socket, 5000); }

    void Ask(const std::string& request)
    {
        stream.Write(request);
        HttpHeaderMap headers;
        std::string body;
        // The reply is read to its end, so that the next call starts at a status line. Anything
        // but a complete reply with status 200 ends the program.
        if (ReadHttpStatusLine(stream) != 200 || !ReadHttpHeaders(stream, headers) ||
            !ReadHttpBody(stream, headers, 1000, body))
            std::abort();
    }

    CSocket socket;
    // The stream works on the socket, which therefore has to be declared first.
    CRpcStream stream{socket, CRpcStream::FOREVER_MS};
};

void AskForBlockCount(benchmark::State& state)
{
    const std::string request = KeptRequest();
    CClient client(GetRpcPort());
    for (auto _ : state)
        client.Ask(request);
    // The library adds up the items of the threads, so the rate is that of all four clients
    // together.
    state.SetItemsProcessed(state.iterations());
}
BENCHMARK(AskForBlockCount)
    ->Name("getblockcount, four clients")
    ->Setup(StartServer)
    ->Teardown(StopServer)
    ->Threads(kClients)
    ->UseRealTime();

// The lock is held for 2 ms at a time, with short breaks, as when blocks are connected one after the other.
void AskDuringSync(benchmark::State& state)
{
    std::atomic<bool> fSyncing = true;
    std::thread sync;
    // One thread plays the sync for all four; in the others the thread object stays empty, hence
    // the check before join().
    if (state.thread_index() == 0)
        sync = std::thread([&] {
            while (fSyncing) {
                {
                    // The inner block gives the lock back before the break, which is when the
                    // waiting commands get their turn.
                    LOCK(csChain);
                    std::this_thread::sleep_for(std::chrono::milliseconds(2));
                }
                std::this_thread::sleep_for(std::chrono::microseconds(100));
            }
        });

    using Clock = std::chrono::steady_clock;
    const std::string request = KeptRequest();
    CClient client(GetRpcPort());
    std::vector<double> times;
    for (auto _ : state) {
        const auto start = Clock::now();
        client.Ask(request);
        times.push_back(std::chrono::duration<double, std::milli>(Clock::now() - start).count());
    }
    std::ranges::sort(times);
    // Of 200 sorted times this takes index 198. Each thread finds its own value, and the counter
    // shows their average.
    state.counters["ms for 99 of 100"] =
        benchmark::Counter(times[times.size() * 99 / 100], benchmark::Counter::kAvgThreads);
    fSyncing = false;
    if (sync.joinable())
        sync.join();
}
BENCHMARK(AskDuringSync)
    ->Name("getblockcount during a sync, four clients")
    ->Setup(StartServer)
    ->Teardown(StopServer)
    ->Threads(kClients)
    ->UseRealTime();

// What the stream alone costs: the same bytes, answered without a look at them.
void Echo(benchmark::State& state)
{
    uint16_t nPort;
    const CSocket listener = ListenLocally(nPort);
    // This connects before anybody accepts: the socket is listening already, so the system
    // completes the connection and queues it.
    CClient client(nPort);
    const std::string request = KeptRequest();
    const std::string reply = BuildHttpFullReply(200, std::string(40, 'x'), true, "application/json");
    std::thread echo([&] {
        CNetworkEndpoint peer;
        WaitForSocket(listener, POLLIN, 5000);
        const CSocket socket = AcceptConnection(listener, peer);
        CRpcStream stream(socket, CRpcStream::FOREVER_MS);
        // Requests all have the same length, so counting bytes is enough to tell them apart.
        for (std::string bytes; stream.ReadBytes(bytes, request.size()); bytes.clear())
            stream.Write(reply);
    });
    for (auto _ : state)
        client.Ask(request);
    state.SetItemsProcessed(state.iterations());
    // The echo thread waits for bytes without a time limit. Shutting down the connection ends its
    // read, and without that join() would not return.
    ShutDownSocket(client.socket);
    echo.join();
}
BENCHMARK(Echo)->Name("bare echo, four clients")->Threads(kClients)->UseRealTime();

} // namespace
