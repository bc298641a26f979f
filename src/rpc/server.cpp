/*
 * Decides who may connect and where to listen, opens the sockets and hands accepted clients to the
 * connections, which serve them with the settings in `serving`. StartRpcServerThreads builds the
 * one server and turns a failure of its constructor into a message and a shutdown request;
 * StopRPCThreads ends everything in a fixed order. StartRpcTimerThread sets the same running flag
 * without listening, so a stop may find no server. The flag is atomic, but the pointer to the
 * server has no guard.
 */
#include "rpc/server.h"

#include "foundation/assertion.h"
#include "foundation/clock.h"
#include "foundation/log.h"
#include "foundation/options.h"
#include "foundation/shutdown.h"
#include "foundation/threads.h"
#include "foundation/translate.h"
#include "foundation/ui_signals.h"
#include "rpc/auth_cookie.h"
#include "rpc/connections.h"
#include "rpc/http.h"
#include "rpc/own_commands.h"
#include "rpc/places.h"
#include "rpc/port.h"
#include "rpc/serving.h"
#include "rpc/stream.h"
#include "rpc/timers.h"
#include "rpc/tls.h"
#include "sockets/host_names.h"
#include "sockets/network_subnet.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <stdexcept>
#include <vector>

// Sent by StopRPCThreads while timers and connections still exist.
boost::signals2::signal<void()> rpcServerStopping;

namespace {

std::atomic<bool> fRpcServerActive = false;

using Subnets = std::vector<CNetworkSubnet>;

// The clients that may connect: this computer, and whoever "-rpcallowip" names.
Subnets ReadAllowedSubnets()
{
    // These two must stay first: ChooseEndpoints takes allowed[0] and allowed[1] for this
    // computer.
    Subnets subnets{CNetworkSubnet("127.0.0.0/8"), CNetworkSubnet("::1")};
    for (const std::string& text : GetArgList("-rpcallowip")) {
        subnets.emplace_back(text);
        if (!subnets.back().IsValid())
            throw std::runtime_error(
                FormatString("Invalid -rpcallowip subnet specification: %s. Valid are a single IP (e.g. 1.2.3.4), a "
                             "network/netmask (e.g. 1.2.3.4/255.255.255.0) or a network/CIDR (e.g. 1.2.3.4/24).",
                             text));
    }
    std::string list;
    for (const CNetworkSubnet& subnet : subnets)
        list += subnet.ToString() + " ";
    LogFormatCategory("rpc", "Allowing RPC connections from: %s\n", list);
    return subnets;
}

std::string ReadCredentials()
{
    if (const std::string configured = ConfiguredCredentials(); !configured.empty())
        return configured;
    LogFormat("No rpcpassword set - using random cookie authentication\n");
    std::string cookie;
    // Clients learn the cookie from where it is written, so without that nobody could log in.
    if (!WriteAuthCookie(cookie))
        throw std::runtime_error(TranslateText("Error: A fatal internal error occured, see debug.log for details"));
    return cookie;
}

std::vector<CNetworkEndpoint> BoundEndpoints(uint16_t nPort)
{
    std::vector<CNetworkEndpoint> endpoints;
    for (const std::string& text : GetArgList("-rpcbind")) {
        CNetworkEndpoint endpoint;
        // An onion address is refused even if it parses, because no local socket can be bound to
        // it.
        if (!ResolveEndpointNumeric(text, endpoint, nPort) || endpoint.IsOnion())
            throw std::runtime_error(FormatString(
                RuntimeFormat(TranslateText("Could not parse -rpcbind value %s as network address")), text));
        endpoints.push_back(endpoint);
    }
    return endpoints;
}

// Where to listen. Nobody but this computer can connect unless the user allows it.
std::vector<CNetworkEndpoint> ChooseEndpoints(const Subnets& allowed, uint16_t nPort)
{
    if (HasArg("-rpcallowip") && HasArg("-rpcbind"))
        return BoundEndpoints(nPort);
    if (HasArg("-rpcbind"))
        LogFormat("WARNING: option -rpcbind was ignored because -rpcallowip was not specified, refusing to allow "
                  "everyone to connect\n");
    const bool fLocalOnly = std::ranges::all_of(allowed, [&](const CNetworkSubnet& subnet) {
        return subnet.IsWithin(allowed[0]) || subnet.IsWithin(allowed[1]);
    });
    std::vector<CNetworkEndpoint> endpoints;
    for (const char* address : fLocalOnly ? std::array{"::1", "127.0.0.1"} : std::array{"::", "0.0.0.0"})
        endpoints.emplace_back(address, nPort);
    return endpoints;
}

// No socket when that fails.
CSocket Listen(const CNetworkEndpoint& endpoint)
{
    const bool fBindAny = !endpoint.IsValid() && !HasArg("-rpcbind");
    LogFormat("Binding RPC on address %s port %i (IPv4+IPv6 bind any: %i)\n", endpoint.FormatIP(), endpoint.GetPort(),
              fBindAny);
    CSocket socket = OpenSocket(endpoint);
    // The first step that fails ends the chain. ListenOnAny reads errno for the reason, so nothing
    // that may change it should be put behind these calls.
    return socket.IsOpen() && BindSocket(socket, endpoint) && ListenOnSocket(socket) ? std::move(socket) : CSocket();
}

// Whether one of them takes what comes to the endpoint, or a part of it: "-rpcbind" may name an address twice, or one
// beside all.
bool IsOurs(const CNetworkEndpoint& endpoint, const std::vector<CSocket>& listeners)
{
    return std::ranges::any_of(listeners, [&endpoint](const CSocket& listener) {
        const CNetworkEndpoint ours = LocalEndpoint(listener);
        const bool fOneIsForAll = !ours.IsValid() || !endpoint.IsValid();
        return ours == endpoint ||
               (fOneIsForAll && ours.IsIPv4Mapped() == endpoint.IsIPv4Mapped() && ours.GetPort() == endpoint.GetPort());
    });
}

// An address that cannot be had, such as IPv6 where there is none, does no harm while there is another. But one that
// somebody else has ends the start: our clients would tell him the password.
std::vector<CSocket> ListenOnAny(const std::vector<CNetworkEndpoint>& endpoints)
{
    std::vector<CSocket> listeners;
    // Holds the last failure, which the user sees when no address could be had.
    std::string strFailure;
    for (const CNetworkEndpoint& endpoint : endpoints) {
        CSocket listener = Listen(endpoint);
        if (listener.IsOpen()) {
            listeners.push_back(std::move(listener));
            continue;
        }
        // Saved at once, since the calls that follow, such as the logging, may change errno.
        const int nError = errno;
        const std::string reason = NetworkErrorText(nError);
        LogFormat("ERROR: Binding RPC on address %s port %i failed: %s\n", endpoint.FormatIP(), endpoint.GetPort(),
                  reason);
        strFailure =
            FormatString(RuntimeFormat(TranslateText(
                             "An error occurred while setting up the RPC address %s port %u for listening: %s")),
                         endpoint.FormatIP(), endpoint.GetPort(), reason) +
            "\n" + TranslateText("Choose another port with -rpcport.");
        // The sockets opened so far are closed when the exception destroys `listeners`.
        if (nError == EADDRINUSE && !IsOurs(endpoint, listeners))
            throw std::runtime_error(strFailure);
    }
    if (listeners.empty())
        throw std::runtime_error(strFailure);
    return listeners;
}

class CRPCServer
{
public:
    // Throws std::runtime_error with a message for the user.
    CRPCServer();
    ~CRPCServer();

private:
    void AcceptClients();
    void AcceptClient(const CSocket& listener);

    // Read before the constructor's body runs, so a bad subnet throws before any socket is opened.
    const Subnets allowed = ReadAllowedSubnets();
    CRPCServing serving;
    // Refers to `serving`, which is declared before and so is destroyed after the connections.
    CRPCConnections connections{[this](CRPCConnection& connection) { ServeRpcConnection(connection, serving); }};
    std::vector<CSocket> listeners;
    boost::thread acceptThread;
};

// The thread is started last. If an earlier step throws, the destructor does not run, and there is
// no thread yet that it would have to join. The settings are also complete by then, as connections
// read them without a lock.
CRPCServer::CRPCServer()
{
    const uint16_t nPort = GetRpcPort();
    if (GetArgFlag("-rpcssl", false))
        serving.pTls = BuildRpcServerTls();
    serving.fKeepAlive = GetArgFlag("-rpckeepalive", DEFAULT_RPC_KEEPALIVE);
    serving.fRest = GetArgFlag("-rest", DEFAULT_REST);
    listeners = ListenOnAny(ChooseEndpoints(allowed, nPort));
    // Only now: whoever listened here before us would be told the new cookie, too. Clients wait until we accept them.
    serving.strUserColonPass = ReadCredentials();
    acceptThread = boost::thread([this] { RunNamedThread("rpclisten", [this] { AcceptClients(); }); });
}

CRPCServer::~CRPCServer()
{
    // Comes before the sockets are shut down, so that the thread finds the request when it wakes.
    acceptThread.interrupt();
    for (const CSocket& listener : listeners)
        ShutDownSocket(listener); // wakes the thread
    acceptThread.join();
    // After the join, when no new connection can be added any more.
    connections.Stop();
}

void CRPCServer::AcceptClients()
{
    // entries[i] belongs to listeners[i]; the loop below counts on the same order.
    std::vector<pollfd> entries;
    for (const CSocket& listener : listeners)
        entries.push_back({listener.Descriptor(), POLLIN, 0});

    constexpr int64_t nShortPauseMs = 100;
    constexpr int64_t nLongPauseMs = 1000;
    int64_t nPauseMs = nShortPauseMs;
    for (;;) {
        PollSockets(entries, -1);
        // The way out of the loop: boost::thread_interrupted is no std::exception, so the handler
        // below could not swallow it either.
        boost::this_thread::interruption_point();
        try {
            // An exception skips the listeners that remain in this round. Their clients are still
            // queued, and the next poll reports them again.
            for (size_t i = 0; i < listeners.size(); ++i)
                if (entries[i].revents != 0)
                    AcceptClient(listeners[i]);
            nPauseMs = nShortPauseMs;
        } catch (const std::exception& e) {
            // Mostly a lack of descriptors or threads, which lasts.
            LogFormat("%s: Error: %s\n", "RPCAcceptHandler", e.what());
            // A client that could not be accepted for lack of descriptors stays in the queue, so
            // the poll would return at once and the log would fill up. The pauses are 100, 200,
            // 400, 800 and then 1000 ms, until a round succeeds.
            SleepMillis(nPauseMs);
            nPauseMs = std::min(2 * nPauseMs, nLongPauseMs);
        }
    }
}

void CRPCServer::AcceptClient(const CSocket& listener)
{
    CNetworkEndpoint peer;
    CSocket socket = AcceptConnection(listener, peer);
    if (!socket.IsOpen()) {
        if (IsTemporaryError(errno) || errno == ECONNABORTED)
            return; // the client has gone again
        throw std::runtime_error(NetworkErrorText(errno));
    }
    // A stranger is told 403 when the server speaks plain HTTP. With TLS he expects a handshake,
    // so the socket is closed without a word.
    if (std::ranges::any_of(allowed, [&](const CNetworkSubnet& subnet) { return subnet.Contains(peer); }))
        connections.Add(std::move(socket), peer);
    else if (!serving.pTls)
        CRpcStream(socket, 0).Write(BuildHttpErrorReply(403));
}

// Of start-up and shut-down alone.
std::unique_ptr<CRPCServer> rpcServer;

} // namespace

void StartRpcServerThreads()
{
    ASSERT(!IsRpcServerRunning());
    // With 0 places every command that needs one would wait for good, so at least one is set.
    // Clamping in 64 bits first keeps the cast to int from cutting off a huge number.
    SetRpcPlaces(static_cast<int>(std::clamp<int64_t>(GetArgInt64("-rpcthreads", DEFAULT_RPC_THREADS), 1, 1000)));
    fRpcServerActive = true; // before the first client comes
    try {
        rpcServer = std::make_unique<CRPCServer>();
    } catch (const std::exception& e) {
        // Taken back, so that StopRPCThreads finds nothing to stop.
        fRpcServerActive = false;
        // The constructor may have written the cookie before its thread failed to start.
        DeleteAuthCookie();
        nodeUISignals.ShowMessageBox(e.what(), "", MSG_ERROR);
        RequestShutdown();
        return;
    }
    StartRpcTimers();
}

void StartRpcTimerThread()
{
    StartRpcTimers();
    fRpcServerActive = true;
}

void StopRPCThreads()
{
    // The exchange lets one caller do the work; a second call, or one without a start, returns
    // here.
    if (!fRpcServerActive.exchange(false))
        return;
    // Joining a boost thread is an interruption point, and an exception there would leave the
    // server half stopped.
    const boost::this_thread::disable_interruption untilAllHaveEnded;
    rpcServerStopping();
    StopRpcTimers();
    StopOwnRpcCommands();
    // Null when StartRpcTimerThread was used instead.
    if (!rpcServer)
        return;
    DeleteAuthCookie(); // first: answers may still be on their way when somebody else takes the port
    // Ends the accepting thread first and then the connections.
    rpcServer.reset();
}

// Already true while the server is still opening its sockets.
bool IsRpcServerRunning()
{
    return fRpcServerActive;
}
