#include "foundation/base_params.h"
#include "foundation/clock.h"
#include "foundation/environment.h"
#include "foundation/locks.h"
#include "foundation/options.h"
#include "foundation/settings.h"
#include "foundation/shutdown.h"
#include "foundation/text.h"
#include "foundation/ui_signals.h"
#include "rpc/command_table.h"
#include "rpc/host.h"
#include "rpc/json_rpc.h"
#include "rpc/places.h"
#include "rpc/rest.h"
#include "rpc/server.h"
#include "rpc/warmup.h"

#include <atomic>
#include <cstdio>
#include <stdexcept>
#include <thread>

// A server with a few commands of its own, for the tests of the server and of its clients. It takes the options of the
// real one. With "-warmup" it starts up until a line comes on standard input.

namespace {

CRecursiveMutex cs_main;

struct CTestHost : CRPCHost
{
    std::string GetRpcWarning() const override { return GetArgString("-warning", ""); }
    UniValue RunLocked(const std::function<UniValue()>& command) const override
    {
        LOCK(cs_main);
        return command();
    }
};

// Whatever the command is called, its help is this line.
void HelpIfAsked(bool fHelp)
{
    if (fHelp)
        throw std::runtime_error("helpful\n\nMore.\n");
}

int IntParam(const UniValue& params, size_t i)
{
    return ToInt(params[i].getValStr());
}

UniValue getblockcount(const UniValue&, bool fHelp)
{
    HelpIfAsked(fHelp);
    return 7;
}

UniValue echo(const UniValue& params, bool fHelp)
{
    HelpIfAsked(fHelp);
    return params;
}

UniValue first(const UniValue& params, bool fHelp)
{
    HelpIfAsked(fHelp);
    return params[0];
}

// A text of so many letters.
UniValue letters(const UniValue& params, bool fHelp)
{
    HelpIfAsked(fHelp);
    return std::string(IntParam(params, 0), 'x');
}

UniValue fail(const UniValue& params, bool fHelp)
{
    HelpIfAsked(fHelp);
    throw BuildRpcErrorObject(static_cast<RPCErrorCode>(IntParam(params, 0)), params[1].get_str());
}

UniValue crash(const UniValue&, bool fHelp)
{
    HelpIfAsked(fHelp);
    throw 5;
}

// Waits for something that does not happen until the server stops.
UniValue longpoll(const UniValue&, bool fHelp)
{
    HelpIfAsked(fHelp);
    const CRPCLongPlace place;
    if (!place)
        return "busy";
    const auto fWoken = std::make_shared<std::atomic<bool>>(false); // the signal may still be on its way when we leave
    const boost::signals2::scoped_connection wake = rpcServerStopping.connect([fWoken] { *fWoken = true; });
    while (!*fWoken && IsRpcServerRunning())
        SleepMillis(5);
    return "woken";
}

// Goes on until it is interrupted.
UniValue work(const UniValue&, bool fHelp)
{
    HelpIfAsked(fHelp);
    for (;;)
        SleepMillis(1000);
}

constexpr unsigned kFree = RPC_OK_SAFE_MODE | RPC_THREAD_SAFE;
constexpr CRPCCommandEntry kCommands[] = {
    {"test", "getblockcount", getblockcount, RPC_OK_SAFE_MODE},
    {"test", "echo", echo, kFree},
    {"test", "getblockhash", first, kFree}, // clients send its parameter as JSON
    {"test", "letters", letters, kFree},
    {"test", "fail", fail, kFree},
    {"test", "crash", crash, kFree},
    {"test", "longpoll", longpoll, kFree},
    {"test", "work", work, kFree},
    {"test", "pay", echo, RPC_PLAIN},
    {"wallet", "getbalance", echo, RPC_REQ_WALLET},
};

CRestReply ShowResource(const std::string& resource)
{
    if (resource == "crash")
        throw 5;
    while (resource == "wait")
        SleepMillis(1000);
    const CRestResource wanted = ParseRestResource(resource);
    return BuildRestReply(wanted.format, wanted.hash, [&] { return UniValue(wanted.strHash); });
}

constexpr CRestEndpoint kEndpoints[] = {{"/rest/test/", ShowResource}};

// Begins before the server answers anybody.
void WarmUp()
{
    if (!GetArgFlag("-warmup", false))
        return EndRpcWarmup();
    SetRpcWarmupText("Loading...");
    std::thread([] {
        std::getchar();
        EndRpcWarmup();
    }).detach();
}

} // namespace

int main(int argc, char* argv[])
{
    PrepareEnvironment();
    HandleControlSignals();
    ParseCommandLine(argc, argv);
    fDebugEnabled = HasArg("-debug");
    SelectBaseParams(NET_REGTEST);
    nodeUISignals.ShowMessageBox.connect([](const std::string& message, const std::string&, uint32_t) {
        std::fprintf(stderr, "%s\n", message.c_str());
        return false;
    });

    const CTestHost host;
    SetRpcHost(&host);
    rpcCommandTable.Add(kCommands);
    AddRestEndpoints(kEndpoints);
    WarmUp();
    StartRpcServerThreads();
    while (!IsShutdownRequested())
        SleepMillis(10);
    StopRPCThreads();
    return 0;
}
