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

const CCommandHelp kConnectionCountHelp{
    .usage = "getconnectioncount",
    .purpose = "",
    .result = {{"n", "numeric", ""}},
};

UniValue getconnectioncount(const UniValue& params, bool fHelp)
{
    kConnectionCountHelp.Check(params, fHelp);
    return uint64_t{Node().network.Peers().size()};
}

const CCommandHelp kPingHelp{
    .usage = "ping",
    .purpose = "",
};

UniValue ping(const UniValue& params, bool fHelp)
{
    kPingHelp.Check(params, fHelp);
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

const CCommandHelp kPeerInfoHelp{
    .usage = "getpeerinfo",
    .purpose = "",
    .result = {{.kind = "array",
                .members = {{.kind = "object",
                             .members = {{"id", "numeric", ""},
                                         {"addr", "string", ""},
                                         {"addrlocal", "string, optional", ""},
                                         {"services", "string", ""},
                                         {"lastsend", "numeric", ""},
                                         {"lastrecv", "numeric", ""},
                                         {"bytessent", "numeric", ""},
                                         {"bytesrecv", "numeric", ""},
                                         {"conntime", "numeric", ""},
                                         {"timeoffset", "numeric", ""},
                                         {"pingtime", "numeric", ""},
                                         {"pingwait", "numeric, optional", ""},
                                         {"version", "numeric", ""},
                                         {"subver", "string", ""},
                                         {"inbound", "boolean", ""},
                                         {"startingheight", "numeric", ""},
                                         {"banscore", "numeric, optional", ""},
                                         {"synced_headers", "numeric, optional", ""},
                                         {"synced_blocks", "numeric, optional", ""},
                                         {"inflight", "array, optional", "", {{"height", "numeric", ""}}},
                                         {"whitelisted", "boolean", ""}}}}}},
};

UniValue getpeerinfo(const UniValue& params, bool fHelp)
{
    kPeerInfoHelp.Check(params, fHelp);
    UniValue result(UniValue::VARR);
    for (const CNodeHandle& peer : Node().network.Peers()) {
        CPeerStats stats;
        peer->CopyStatsTo(stats);
        result.push_back(PeerToJson(stats));
    }
    return result;
}

const CCommandHelp kDisconnectHelp{
    .usage = "disconnectnode \"node\" ",
    .purpose = "",
    .arguments = {{"node", "string, required", ""}},
    .examples = {{R"("192.168.0.6:8333")"}},
};

UniValue disconnectnode(const UniValue& params, bool fHelp)
{
    kDisconnectHelp.Check(params, fHelp);
    const CNodeHandle peer = Node().network.FindPeerByName(params[0].get_str());
    if (!peer)
        throw BuildRpcErrorObject(RPCErrorCode::NodeNotConnected, "Node not found in connected nodes");
    peer->CloseSocketAndDisconnect();
    return {};
}

const CCommandHelp kTrafficHelp{
    .usage = "getnettotals",
    .purpose = "",
    .result = {{.kind = "object",
                .members = {{"totalbytesrecv", "numeric", ""},
                            {"totalbytessent", "numeric", ""},
                            {"timemillis", "numeric", ""}}}},
};

UniValue getnettotals(const UniValue& params, bool fHelp)
{
    kTrafficHelp.Check(params, fHelp);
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

const CCommandHelp kNetworkInfoHelp{
    .usage = "getnetworkinfo",
    .purpose = "",
    .result = {{.kind = "object",
                .members =
                    {{"version", "numeric", ""},
                     {"subversion", "string", ""},
                     {"protocolversion", "numeric", ""},
                     {"localservices", "string", ""},
                     {"timeoffset", "numeric", ""},
                     {"connections", "numeric", ""},
                     {"networks",
                      "array",
                      "",
                      {{.kind = "object",
                        .members = {{"name", "string", ""},
                                    {"limited", "boolean", ""},
                                    {"reachable", "boolean", ""},
                                    {"proxy", "string", ""},
                                    {"proxy_randomize_credentials", "boolean", ""}}}}},
                     {"relayfee", "numeric", ""},
                     {"localaddresses",
                      "array",
                      "",
                      {{.kind = "object",
                        .members = {{"address", "string", ""}, {"port", "numeric", ""}, {"score", "numeric", ""}}}}}}}},
};

UniValue getnetworkinfo(const UniValue& params, bool fHelp)
{
    kNetworkInfoHelp.Check(params, fHelp);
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
