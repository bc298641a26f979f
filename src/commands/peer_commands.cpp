/*
 * Answers questions about peers, traffic and reachability, and lets the user ping a peer or drop
 * it. Each command first runs the Check of its help object, then works on what Node() gives it and
 * returns JSON or null. For getpeerinfo two sources are joined: a copy of the figures of the
 * connection and, where the message layer knows the peer, its sync state. A ping only leaves a
 * request with the peers, and its outcome shows up in a later getpeerinfo.
 */
#include "commands/context.h"
#include "commands/groups.h"
#include "commands/help.h"
#include "commands/help_members.h"
#include "foundation/clock.h"
#include "foundation/format.h"
#include "foundation/version.h"
#include "messages/peer_messages.h"
#include "net/peer_network.h"
#include "net/settings.h"
#include "rpc/json_rpc.h"
#include "rpc/parameters.h"
#include "sockets/proxies.h"
#include "validation/chain_state.h"

#include <univalue.h>

#include <chrono>

// The commands that tell of peers and traffic.

namespace {

// Pads to 16 digits, the full width of 64 bits, so that all such texts have one length: 5, with
// bits 0 and 2 set, becomes 0000000000000005.
std::string ServicesToText(uint64_t nServices)
{
    return FormatString("%016x", nServices);
}

// Shared by the help of getpeerinfo and getnetworkinfo, which both print the value with
// ServicesToText.
constexpr char kServicesText[] = "what it offers, as bits in hex: the lowest one stands for blocks";

const CCommandHelp kConnectionCountHelp{
    .usage = "getconnectioncount",
    .purpose = "Tells how many peers this node is connected to.",
    .result = {{"n", "numeric"}},
};

UniValue getconnectioncount(const UniValue& params, bool fHelp)
{
    kConnectionCountHelp.Check(params, fHelp);
    // The fixed type settles which integer constructor of UniValue is used, whatever size_t is on
    // the platform.
    return uint64_t{Node().network.Peers().size()};
}

const CCommandHelp kPingHelp{
    .usage = "ping",
    .purpose =
        "Asks all peers for a sign of life. How many seconds it took stands in getpeerinfo: in \"pingtime\" once a "
        "peer has answered, and in \"pingwait\" until then. A peer answers when it has done all that came before, "
        "so this tells how busy it is, too.",
};

UniValue ping(const UniValue& params, bool fHelp)
{
    kPingHelp.Check(params, fHelp);
    // Sends nothing itself: it sets a flag on each connected peer, and the command returns null
    // without waiting for answers.
    for (const CNodeHandle& peer : Node().network.Peers())
        peer->fPingRequested = true;
    return {};
}

// Builds one entry of getpeerinfo. The figures of the connection come from the copy in stats,
// while the sync state is asked for here by peer id, so the two may stem from slightly different
// moments. Members are pushed in the order of kPeerInfoHelp; a new one belongs in both places.
UniValue PeerToJson(const CPeerStats& stats)
{
    UniValue object(UniValue::VOBJ);
    object.pushKV("id", stats.nPeerId);
    object.pushKV("addr", stats.strConnectName);
    // Left out instead of sent empty, so a client sees by the missing member that the address is
    // not known.
    if (!stats.strLocalAddress.empty())
        object.pushKV("addrlocal", stats.strLocalAddress);
    object.pushKV("services", ServicesToText(stats.nServices));
    object.pushKV("lastsend", stats.nLastSendTime);
    object.pushKV("lastrecv", stats.nLastRecvTime);
    object.pushKV("bytessent", stats.nBytesSent);
    object.pushKV("bytesrecv", stats.nBytesReceived);
    object.pushKV("conntime", stats.nConnectedTime);
    object.pushKV("timeoffset", stats.nClockOffset);
    object.pushKV("pingtime", stats.dPingSeconds);
    // The member appears only while a ping waits for its answer. A pingtime of 0.2 beside a
    // pingwait of 3.5 means that the last answer took 0.2 seconds and the next one has been
    // awaited for 3.5.
    if (stats.dPingWaitSeconds > 0)
        object.pushKV("pingwait", stats.dPingWaitSeconds);
    object.pushKV("version", stats.nPeerVersion);
    object.pushKV("subver", stats.strSubVersion);
    object.pushKV("inbound", stats.fIncoming);
    object.pushKV("startingheight", stats.nAnnouncedHeight);
    // When the message layer has no state for this id, the four members below are missing
    // together, which is why the help calls them optional. A known peer that was asked for no
    // blocks still gets an empty inflight array; with blocks 101 and 102 under way, it holds those
    // two heights.
    if (CPeerSyncStats sync; Node().messages.GetPeerSyncStats(stats.nPeerId, sync)) {
        UniValue heights(UniValue::VARR);
        for (const int nHeight : sync.vHeightsInFlight)
            heights.push_back(nHeight);
        object.pushKV("banscore", sync.nMisbehavior);
        object.pushKV("synced_headers", sync.nSyncHeight);
        object.pushKV("synced_blocks", sync.nCommonHeight);
        object.pushKV("inflight", heights);
    }
    object.pushKV("whitelisted", stats.fWhitelistedPeer);
    return object;
}

const CCommandHelp kPeerInfoHelp{
    .usage = "getpeerinfo",
    .purpose = "Lists the peers that this node is connected to.",
    .result =
        {{.kind = "array",
          .members =
              {{.kind = "object",
                .members = {{"id", "numeric", "counts up from the start of the node"},
                            {"addr", "string", "name or address, with the port"},
                            {"addrlocal", "string, optional",
                             "address of this node, if the peer has told how it sees it"},
                            {"services", "string", kServicesText},
                            {"lastsend", "numeric", "Unix time, 0 for never"},
                            {"lastrecv", "numeric", "Unix time, 0 for never"},
                            {"bytessent", "numeric"},
                            {"bytesrecv", "numeric"},
                            {"conntime", "numeric", "Unix time at which the connection began"},
                            {"timeoffset", "numeric", "seconds that its clock is ahead"},
                            {"pingtime", "numeric", "seconds that its last answer to a ping took, 0 before the first"},
                            {"pingwait", "numeric, optional", "seconds since a ping that it has not answered yet"},
                            {"version", "numeric", "of the protocol that it speaks, 0 until it has told"},
                            {"subver", "string", "name and version of its program"},
                            {"inbound", "boolean", "true if the peer has connected to this node"},
                            {"startingheight", "numeric", "height of its newest block when it connected"},
                            {"banscore", "numeric, optional",
                             "points for misbehaviour: with 100, or what -banscore says, it is banned"},
                            {"synced_headers", "numeric, optional", "height of the newest header that it has, or -1"},
                            {"synced_blocks", "numeric, optional", "height of the newest block that both have, or -1"},
                            {"inflight", "array, optional", "blocks that it was asked for", {{"height", "numeric"}}},
                            {"whitelisted", "boolean", "true if the option -whitelist saves it from bans"}}}}}},
};

UniValue getpeerinfo(const UniValue& params, bool fHelp)
{
    kPeerInfoHelp.Check(params, fHelp);
    UniValue result(UniValue::VARR);
    for (const CNodeHandle& peer : Node().network.Peers()) {
        // A new object for each peer, so that no value of one carries over to the next. Without
        // peers the loop does not run, and the result is an empty array, not null.
        CPeerStats stats;
        peer->CopyStatsTo(stats);
        result.push_back(PeerToJson(stats));
    }
    return result;
}

const CCommandHelp kDisconnectHelp{
    .usage = "disconnectnode \"node\" ",
    .purpose = "Ends the connection to a peer. It may come back: setban keeps it away.",
    .arguments = {{"node", "string, required", "its \"addr\" in getpeerinfo"}},
    .examples = {{R"("192.168.0.6:8333")"}},
};

UniValue disconnectnode(const UniValue& params, bool fHelp)
{
    kDisconnectHelp.Check(params, fHelp);
    // The name is the one that getpeerinfo shows as "addr". An empty handle means that no
    // connected peer goes by it, and it has to be caught before the handle is used below.
    const CNodeHandle peer = Node().network.FindPeerByName(params[0].get_str());
    if (!peer)
        throw BuildRpcErrorObject(RPCErrorCode::NodeNotConnected, "Node not found in connected nodes");
    peer->CloseSocketAndDisconnect();
    return {};
}

const CCommandHelp kTrafficHelp{
    .usage = "getnettotals",
    .purpose = "Tells how many bytes this node has sent and received since it started.",
    .result = {{.kind = "object",
                .members = {{"totalbytesrecv", "numeric"},
                            {"totalbytessent", "numeric"},
                            {"timemillis", "numeric", "Unix time in milliseconds"}}}},
};

UniValue getnettotals(const UniValue& params, bool fHelp)
{
    kTrafficHelp.Check(params, fHelp);
    UniValue object(UniValue::VOBJ);
    // The two totals and the time are read one after another, not as one snapshot: bytes that
    // arrive after the first reading are missing from it, though the time below is already later.
    object.pushKV("totalbytesrecv", Node().network.ReadTotalBytesReceived());
    object.pushKV("totalbytessent", Node().network.ReadTotalBytesSent());
    // Lets a client work out a rate from two calls: 50,000 more bytes after 10,000 milliseconds
    // make 5,000 bytes per second. This is the wall clock, so setting the system time shifts it;
    // the cast drops fractions of a millisecond.
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    object.pushKV("timemillis", int64_t{std::chrono::duration_cast<std::chrono::milliseconds>(now).count()});
    return object;
}

UniValue ListNetworks(const CLocalAddresses& localAddresses)
{
    UniValue networks(UniValue::VARR);
    for (const NetworkKind kind : {NET_IPV4, NET_IPV6, NET_ONION}) {
        // Made anew for each kind, so that the proxy of one network cannot show up under the next.
        CProxySetting setting;
        GetNetworkProxy(kind, setting);
        // Read once for both members below, so that "limited" and "reachable" are opposites in
        // every reply, even if the setting changes meanwhile.
        const bool fReachable = localAddresses.IsNetworkReachable(kind);
        UniValue network(UniValue::VOBJ);
        network.pushKV("name", NetworkTypeName(kind));
        network.pushKV("limited", !fReachable);
        network.pushKV("reachable", fReachable);
        // Without a usable proxy the member stays, as empty text, and the one about credentials is
        // sent either way.
        network.pushKV("proxy", setting.IsUsable() ? setting.proxy.ToStringAddressPort() : "");
        network.pushKV("proxy_randomize_credentials", setting.fRandomizeCredentials);
        networks.push_back(network);
    }
    return networks;
}

// One entry for each address that the node holds for itself, in the order of the list and not
// sorted by score. Without such an address the array is empty.
UniValue ListLocalAddresses(const CLocalAddresses& localAddresses)
{
    UniValue addresses(UniValue::VARR);
    for (const auto& [address, service] : localAddresses.List()) {
        UniValue object(UniValue::VOBJ);
        object.pushKV("address", address.ToString());
        // The braces compile only for a type whose values all fit an int, so a port cannot be cut
        // off on the way.
        object.pushKV("port", int{service.nPort});
        object.pushKV("score", service.nScore);
        addresses.push_back(object);
    }
    return addresses;
}

// The members stand in the order in which getnetworkinfo pushes them, and those of the two inner
// arrays in the order of ListNetworks and ListLocalAddresses. A member added there needs its line
// here.
const CCommandHelp kNetworkInfoHelp{
    .usage = "getnetworkinfo",
    .purpose = "Tells how this node reaches others, and how they reach it.",
    .result =
        {{.kind = "object",
          .members = {kVersionHelp,
                      {"subversion", "string", "name and version that it tells its peers"},
                      kProtocolVersionHelp,
                      {"localservices", "string", kServicesText},
                      kTimeOffsetHelp,
                      kConnectionsHelp,
                      {"networks",
                       "array",
                       "ways to reach others",
                       {{.kind = "object",
                         .members = {{"name", "string", "ipv4, ipv6 or onion"},
                                     {"limited", "boolean", "true if the option -onlynet leaves it out"},
                                     {"reachable", "boolean", "the opposite"},
                                     {"proxy", "string", "its address and port, empty without one"},
                                     {"proxy_randomize_credentials", "boolean",
                                      "true if each connection logs in to the proxy under another name, so that Tor "
                                      "keeps them apart"}}}}},
                      kRelayFeeHelp,
                      {"localaddresses",
                       "array",
                       "where others may reach this node",
                       {{.kind = "object",
                         .members = {{"address", "string"},
                                     {"port", "numeric"},
                                     {"score", "numeric", "how sure it is: peers are told the highest"}}}}}}}},
};

UniValue getnetworkinfo(const UniValue& params, bool fHelp)
{
    kNetworkInfoHelp.Check(params, fHelp);
    const CPeerNetwork& network = Node().network;
    UniValue object(UniValue::VOBJ);
    object.pushKV("version", ClientVersionNumber);
    object.pushKV("subversion", FormatUserAgent(ClientName, ClientVersionNumber, {}));
    object.pushKV("protocolversion", PROTOCOL_VERSION);
    // Written like "services" in getpeerinfo, so that the bits of this node and of a peer can be
    // compared digit by digit.
    object.pushKV("localservices", ServicesToText(nLocalServices));
    object.pushKV("timeoffset", GetPeerTimeOffset());
    object.pushKV("connections", uint64_t{network.Peers().size()});
    object.pushKV("networks", ListNetworks(network.localAddresses));
    // The rate is told as the fee for 1000 bytes, the same measure that GetPayFeePerKB uses for
    // the wallet.
    object.pushKV("relayfee", AmountToJsonValue(Node().chain.settings.relayPolicy.minRelayFeeRate.FeeFor(1000)));
    object.pushKV("localaddresses", ListLocalAddresses(network.localAddresses));
    return object;
}

// A command with RPC_THREAD_SAFE runs without the locks of the node, so what it touches has to
// guard itself. The two that have it here work on the network object alone, whereas getpeerinfo
// also asks the message layer and getnetworkinfo reads settings of the chain. Look at what a
// command reaches before giving it the flag.
constexpr CRPCCommandEntry kPeerCommands[] = {
    {"network", "getconnectioncount", getconnectioncount, RPC_OK_SAFE_MODE},
    {"network", "ping", ping, RPC_OK_SAFE_MODE},
    {"network", "getpeerinfo", getpeerinfo, RPC_OK_SAFE_MODE},
    {"network", "disconnectnode", disconnectnode, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"network", "getnettotals", getnettotals, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"network", "getnetworkinfo", getnetworkinfo, RPC_OK_SAFE_MODE},
};

} // namespace

// The array is static, so the span stays valid after the call, for as long as the program runs.
std::span<const CRPCCommandEntry> PeerCommands()
{
    return kPeerCommands;
}
