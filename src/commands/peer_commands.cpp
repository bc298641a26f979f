#include "commands/context.h"
#include "commands/groups.h"
#include "commands/help.h"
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

std::string ServicesToText(uint64_t nServices)
{
    return FormatString("%016x", nServices);
}

UniValue getconnectioncount(const UniValue& params, bool fHelp)
{
    if (fHelp || !params.empty())
        ThrowHelp("getconnectioncount\n"
                  "\nReturns the number of connections to other nodes.\n"
                  "\nResult:\n"
                  "n          (numeric) The connection count\n"
                  "\nExamples:\n");
    return uint64_t{Node().network.Peers().size()};
}

UniValue ping(const UniValue& params, bool fHelp)
{
    if (fHelp || !params.empty())
        ThrowHelp("ping\n"
                  "\nRequests that a ping be sent to all other nodes, to measure ping time.\n"
                  "Results provided in getpeerinfo, pingtime and pingwait fields are decimal seconds.\n"
                  "Ping command is handled in queue with all other commands, so it measures processing backlog, not "
                  "just network ping.\n"
                  "\nExamples:\n");
    for (const CNodeHandle& peer : Node().network.Peers())
        peer->fPingRequested = true;
    return {};
}

UniValue PeerToJson(const CPeerStats& stats)
{
    UniValue object(UniValue::VOBJ);
    object.pushKV("id", stats.nPeerId);
    object.pushKV("addr", stats.strConnectName);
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
    if (stats.dPingWaitSeconds > 0)
        object.pushKV("pingwait", stats.dPingWaitSeconds);
    object.pushKV("version", stats.nPeerVersion);
    object.pushKV("subver", stats.strSubVersion);
    object.pushKV("inbound", stats.fIncoming);
    object.pushKV("startingheight", stats.nAnnouncedHeight);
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

UniValue getpeerinfo(const UniValue& params, bool fHelp)
{
    if (fHelp || !params.empty())
        ThrowHelp(
            "getpeerinfo\n"
            "\nReturns data about each connected network node as a json array of objects.\n"
            "\nResult:\n"
            "[\n"
            "  {\n"
            "    \"id\": n,                   (numeric) Peer index\n"
            "    \"addr\":\"host:port\",      (string) The ip address and port of the peer\n"
            "    \"addrlocal\":\"ip:port\",   (string) local address\n"
            "    \"services\":\"xxxxxxxxxxxxxxxx\",   (string) The services offered\n"
            "    \"lastsend\": ttt,           (numeric) The time in seconds since epoch (Jan 1 1970 GMT) of the last "
            "send\n"
            "    \"lastrecv\": ttt,           (numeric) The time in seconds since epoch (Jan 1 1970 GMT) of the last "
            "receive\n"
            "    \"bytessent\": n,            (numeric) The total bytes sent\n"
            "    \"bytesrecv\": n,            (numeric) The total bytes received\n"
            "    \"conntime\": ttt,           (numeric) The connection time in seconds since epoch (Jan 1 1970 GMT)\n"
            "    \"timeoffset\": ttt,         (numeric) The time offset in seconds\n"
            "    \"pingtime\": n,             (numeric) ping time\n"
            "    \"pingwait\": n,             (numeric) ping wait\n"
            "    \"version\": v,              (numeric) The peer version, such as 70920\n"
            "    \"subver\": \"/Varnex Core:x.x.x.x/\",  (string) The string version\n"
            "    \"inbound\": true|false,     (boolean) Inbound (true) or Outbound (false)\n"
            "    \"startingheight\": n,       (numeric) The starting height (block) of the peer\n"
            "    \"banscore\": n,             (numeric) The ban score\n"
            "    \"synced_headers\": n,       (numeric) The last header we have in common with this peer\n"
            "    \"synced_blocks\": n,        (numeric) The last block we have in common with this peer\n"
            "    \"inflight\": [\n"
            "       n,                        (numeric) The heights of blocks we're currently asking from this peer\n"
            "       ...\n"
            "    ]\n"
            "  }\n"
            "  ,...\n"
            "]\n"
            "\nExamples:\n");
    UniValue result(UniValue::VARR);
    for (const CNodeHandle& peer : Node().network.Peers()) {
        CPeerStats stats;
        peer->CopyStatsTo(stats);
        result.push_back(PeerToJson(stats));
    }
    return result;
}

UniValue disconnectnode(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() != 1)
        ThrowHelp("disconnectnode \"node\" \n"
                  "\nImmediately disconnects from the specified node.\n"
                  "\nArguments:\n"
                  "1. \"node\"     (string, required) The node (see getpeerinfo for nodes)\n"
                  "\nExamples:\n",
                  "\"192.168.0.6:8333\"");
    const CNodeHandle peer = Node().network.FindPeerByName(params[0].get_str());
    if (!peer)
        throw BuildRpcErrorObject(RPCErrorCode::NodeNotConnected, "Node not found in connected nodes");
    peer->CloseSocketAndDisconnect();
    return {};
}

UniValue getnettotals(const UniValue& params, bool fHelp)
{
    if (fHelp || !params.empty())
        ThrowHelp("getnettotals\n"
                  "\nReturns information about network traffic, including bytes in, bytes out,\n"
                  "and current time.\n"
                  "\nResult:\n"
                  "{\n"
                  "  \"totalbytesrecv\": n,   (numeric) Total bytes received\n"
                  "  \"totalbytessent\": n,   (numeric) Total bytes sent\n"
                  "  \"timemillis\": t        (numeric) Total cpu time\n"
                  "}\n"
                  "\nExamples:\n");
    UniValue object(UniValue::VOBJ);
    object.pushKV("totalbytesrecv", Node().network.ReadTotalBytesReceived());
    object.pushKV("totalbytessent", Node().network.ReadTotalBytesSent());
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    object.pushKV("timemillis", int64_t{std::chrono::duration_cast<std::chrono::milliseconds>(now).count()});
    return object;
}

UniValue ListNetworks(const CLocalAddresses& localAddresses)
{
    UniValue networks(UniValue::VARR);
    for (const NetworkKind kind : {NET_IPV4, NET_IPV6, NET_ONION}) {
        CProxySetting setting;
        GetNetworkProxy(kind, setting);
        const bool fReachable = localAddresses.IsNetworkReachable(kind);
        UniValue network(UniValue::VOBJ);
        network.pushKV("name", NetworkTypeName(kind));
        network.pushKV("limited", !fReachable);
        network.pushKV("reachable", fReachable);
        network.pushKV("proxy", setting.IsUsable() ? setting.proxy.ToStringAddressPort() : "");
        network.pushKV("proxy_randomize_credentials", setting.fRandomizeCredentials);
        networks.push_back(network);
    }
    return networks;
}

UniValue ListLocalAddresses(const CLocalAddresses& localAddresses)
{
    UniValue addresses(UniValue::VARR);
    for (const auto& [address, service] : localAddresses.List()) {
        UniValue object(UniValue::VOBJ);
        object.pushKV("address", address.ToString());
        object.pushKV("port", int{service.nPort});
        object.pushKV("score", service.nScore);
        addresses.push_back(object);
    }
    return addresses;
}

UniValue getnetworkinfo(const UniValue& params, bool fHelp)
{
    if (fHelp || !params.empty())
        ThrowHelp("getnetworkinfo\n"
                  "\nReturns an object containing various state info regarding P2P networking.\n"
                  "\nResult:\n"
                  "{\n"
                  "  \"version\": xxxxx,                      (numeric) the server version\n"
                  "  \"subversion\": \"/Varnex Core:x.x.x.x/\",     (string) the server subversion string\n"
                  "  \"protocolversion\": xxxxx,              (numeric) the protocol version\n"
                  "  \"localservices\": \"xxxxxxxxxxxxxxxx\", (string) the services we offer to the network\n"
                  "  \"timeoffset\": xxxxx,                   (numeric) the time offset\n"
                  "  \"connections\": xxxxx,                  (numeric) the number of connections\n"
                  "  \"networks\": [                          (array) information per network\n"
                  "  {\n"
                  "    \"name\": \"xxx\",                     (string) network (ipv4, ipv6 or onion)\n"
                  "    \"limited\": true|false,               (boolean) is the network limited using -onlynet?\n"
                  "    \"reachable\": true|false,             (boolean) is the network reachable?\n"
                  "    \"proxy\": \"host:port\"               (string) the proxy that is used for this network, or "
                  "empty if none\n"
                  "  }\n"
                  "  ,...\n"
                  "  ],\n"
                  "  \"relayfee\": x.xxxxxxxx,                (numeric) minimum relay fee for non-free transactions in "
                  "vrx/kb\n"
                  "  \"localaddresses\": [                    (array) list of local addresses\n"
                  "  {\n"
                  "    \"address\": \"xxxx\",                 (string) network address\n"
                  "    \"port\": xxx,                         (numeric) network port\n"
                  "    \"score\": xxx                         (numeric) relative score\n"
                  "  }\n"
                  "  ,...\n"
                  "  ]\n"
                  "}\n"
                  "\nExamples:\n");
    const CPeerNetwork& network = Node().network;
    UniValue object(UniValue::VOBJ);
    object.pushKV("version", ClientVersionNumber);
    object.pushKV("subversion", FormatUserAgent(ClientName, ClientVersionNumber, {}));
    object.pushKV("protocolversion", PROTOCOL_VERSION);
    object.pushKV("localservices", ServicesToText(nLocalServices));
    object.pushKV("timeoffset", GetPeerTimeOffset());
    object.pushKV("connections", uint64_t{network.Peers().size()});
    object.pushKV("networks", ListNetworks(network.localAddresses));
    object.pushKV("relayfee", AmountToJsonValue(Node().chain.settings.relayPolicy.minRelayFeeRate.FeeFor(1000)));
    object.pushKV("localaddresses", ListLocalAddresses(network.localAddresses));
    return object;
}

constexpr CRPCCommandEntry kPeerCommands[] = {
    {"network", "getconnectioncount", getconnectioncount, RPC_OK_SAFE_MODE},
    {"network", "ping", ping, RPC_OK_SAFE_MODE},
    {"network", "getpeerinfo", getpeerinfo, RPC_OK_SAFE_MODE},
    {"network", "disconnectnode", disconnectnode, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"network", "getnettotals", getnettotals, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"network", "getnetworkinfo", getnetworkinfo, RPC_OK_SAFE_MODE},
};

} // namespace

std::span<const CRPCCommandEntry> PeerCommands()
{
    return kPeerCommands;
}
