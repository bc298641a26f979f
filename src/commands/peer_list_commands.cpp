#include "chaindata/chain_params.h"
#include "commands/context.h"
#include "commands/groups.h"
#include "commands/help.h"
#include "net/peer_network.h"
#include "rpc/json_rpc.h"
#include "rpc/places.h"
#include "sockets/host_names.h"
#include "sockets/outbound_socket.h"

#include <univalue.h>

#include <algorithm>

// The commands for the two lists of peers that the user keeps: whom the node connects to, and whom it keeps out.

namespace {

const CCommandHelp kAddNodeHelp{
    .usage = "addnode \"node\" \"add|remove|onetry\"",
    .purpose =
        "Connects this node to another one, once or for as long as it runs. The option -addnode does so at every "
        "start.",
    .arguments = {{"node", "string, required", "name or address, with its port unless that is the usual one"},
                  {"add|remove|onetry", "string, required",
                   "what to do\nadd: connects again whenever the connection is lost"
                   "\nremove: no longer does so; disconnectnode ends the connection"
                   "\nonetry: tries once; getpeerinfo tells whether it worked"}},
    .examples = {{R"("192.168.0.6:5003", "onetry")"}},
};

UniValue addnode(const UniValue& params, bool fHelp)
{
    const std::string strCommand = params.size() == 2 && !fHelp ? params[1].get_str() : "";
    if (strCommand != "add" && strCommand != "remove" && strCommand != "onetry")
        kAddNodeHelp.Throw();
    const std::string& strNode = params[0].get_str();
    COutboundConnections& outbound = Node().network.outbound;
    if (strCommand == "onetry") {
        LeaveRpcPlace(); // nobody may answer for a while
        outbound.OpenOutboundConnection(strNode);
    } else if (strCommand == "add" && !outbound.AddNode(strNode))
        throw BuildRpcErrorObject(RPCErrorCode::NodeAlreadyPresent, "Error: Node already added");
    else if (strCommand == "remove" && !outbound.RemoveNode(strNode))
        throw BuildRpcErrorObject(RPCErrorCode::NodeNotAdded, "Error: Node has not been added.");
    return {};
}

UniValue AddedNodeToJson(const std::string& strNode, const std::vector<CNetworkEndpoint>& endpoints)
{
    UniValue addresses(UniValue::VARR);
    bool fConnected = false;
    for (const CNetworkEndpoint& endpoint : endpoints) {
        const CNodeHandle peer = Node().network.FindPeerByEndpoint(endpoint);
        fConnected |= peer != nullptr;
        UniValue address(UniValue::VOBJ);
        address.pushKV("address", endpoint.ToString());
        address.pushKV("connected", !peer ? "false" : peer->fIncoming ? "inbound" : "outbound");
        addresses.push_back(address);
    }
    UniValue object(UniValue::VOBJ);
    object.pushKV("addednode", strNode);
    object.pushKV("connected", fConnected);
    object.pushKV("addresses", addresses);
    return object;
}

const CCommandHelp kAddedNodesHelp{
    .usage = "getaddednodeinfo dns ( \"node\" )",
    .purpose =
        "Lists the nodes that this one was told to stay connected to, with addnode or the option -addnode. Those "
        "that it was to try once are not among them.",
    .arguments = {{"dns", "boolean, required",
                   "true to look up their names, which may take a while, and see who is connected; false for the list "
                   "alone"},
                  {"node", "string, optional", "only this one, as it was added"}},
    .result =
        {{.kind = "array",
          .members =
              {{.kind = "object",
                .members =
                    {{"addednode", "string", "as it was added"},
                     {"connected", "boolean, optional", "with dns true"},
                     {"addresses",
                      "array, optional",
                      "with dns true: where its name leads",
                      {{.kind = "object",
                        .members = {{"address", "string", "with the port"},
                                    {"connected", "string",
                                     R"("outbound", "inbound" if it has connected to this node, or "false")"}}}}}}}}}},
    .examples = {{"true"}, {R"(true, "192.168.0.201")"}},
};

UniValue getaddednodeinfo(const UniValue& params, bool fHelp)
{
    kAddedNodesHelp.Check(params, fHelp);
    const bool fDns = params[0].get_bool();
    std::vector<std::string> nodes = Node().network.outbound.AddedNodes();
    if (params.size() > 1) {
        const std::string& strWanted = params[1].get_str();
        if (std::ranges::find(nodes, strWanted) == nodes.end())
            throw BuildRpcErrorObject(RPCErrorCode::NodeNotAdded, "Error: Node has not been added.");
        nodes = {strWanted};
    }

    UniValue result(UniValue::VARR);
    if (!fDns) {
        for (const std::string& strNode : nodes) {
            UniValue object(UniValue::VOBJ);
            object.pushKV("addednode", strNode);
            result.push_back(object);
        }
        return result;
    }
    // Those that nobody can find come first.
    std::vector<std::pair<std::string, std::vector<CNetworkEndpoint>>> resolved;
    for (const std::string& strNode : nodes) {
        std::vector<CNetworkEndpoint> endpoints;
        const auto nPort = static_cast<uint16_t>(Params().GetDefaultListenPort());
        if (ResolveEndpoints(strNode, endpoints, nPort, nameLookupAllowed, 0))
            resolved.emplace_back(strNode, std::move(endpoints));
        else
            result.push_back(AddedNodeToJson(strNode, {}));
    }
    for (const auto& [strNode, endpoints] : resolved)
        result.push_back(AddedNodeToJson(strNode, endpoints));
    return result;
}

void AddBan(const CNetworkSubnet& subnet, bool fBannedAlready, const UniValue& params)
{
    if (fBannedAlready)
        throw BuildRpcErrorObject(RPCErrorCode::NodeAlreadyPresent, "Error: IP/Subnet already banned");
    const int64_t nBanTime = params[2].isNull() ? 0 : params[2].get_int64();
    const bool fAbsolute = params.size() == 4 && params[3].get_bool();
    Node().network.banList.BanSubnet(subnet, BanReason::ManuallyAdded, nBanTime, fAbsolute);
    for (const CNodeHandle& peer : Node().network.Peers())
        if (subnet.Contains(peer->peerAddress))
            peer->CloseSocketAndDisconnect();
}

const CCommandHelp kSetBanHelp{
    .usage = "setban \"ip(/netmask)\" \"add|remove\" (bantime) (absolute)",
    .purpose = "Bans an address or a subnet, or lets it in again. Peers there lose their connection at once. Bans last "
               "over a restart.",
    .arguments = {{"ip(/netmask)", "string, required", "one address, or with a netmask a subnet, like 192.168.0.0/24"},
                  {"add|remove", "string, required", "remove takes what add was given, not a part of it"},
                  {"bantime", "numeric, optional, default=0",
                   "how many seconds; 0 for 24 hours, or what the option -bantime says"},
                  {"absolute", "boolean, optional, default=false", "true if bantime is the Unix time of the end"}},
    .examples = {{R"("192.168.0.6", "add", 86400)"}, {R"("192.168.0.0/24", "add")"}},
    .requestArgs = R"("192.168.0.6", "add", 86400)",
};

UniValue setban(const UniValue& params, bool fHelp)
{
    const std::string strCommand = params.size() >= 2 && !fHelp ? params[1].get_str() : "";
    if (strCommand != "add" && strCommand != "remove")
        kSetBanHelp.Throw();
    const std::string& text = params[0].get_str();
    const bool fSubnet = text.find('/') != std::string::npos;
    const CNetworkAddress address(fSubnet ? "" : text);
    const CNetworkSubnet subnet = fSubnet ? CNetworkSubnet(text) : CNetworkSubnet(address);
    if (fSubnet ? !subnet.IsValid() : !address.IsValid())
        throw BuildRpcErrorObject(RPCErrorCode::NodeAlreadyPresent, "Error: Invalid IP/Subnet");

    CBanList& banList = Node().network.banList;
    if (strCommand == "add")
        AddBan(subnet, fSubnet ? banList.IsSubnetBanned(subnet) : banList.IsAddressBanned(address), params);
    else if (!banList.UnbanSubnet(subnet))
        throw BuildRpcErrorObject(RPCErrorCode::GeneralFailure, "Error: Unban failed");
    banList.SaveBanList();
    return {};
}

const CCommandHelp kBansHelp{
    .usage = "listbanned",
    .purpose = "Lists the addresses and subnets that are banned.",
    .result = {{.kind = "array",
                .members = {{.kind = "object",
                             .members = {{"address", "string", "with the netmask"},
                                         {"banned_until", "numeric", "Unix time"},
                                         {"ban_created", "numeric", "Unix time"},
                                         {"ban_reason", "string",
                                          R"("manually added" with setban, "node misbehaving" or "unknown")"}}}}}},
};

UniValue listbanned(const UniValue& params, bool fHelp)
{
    kBansHelp.Check(params, fHelp);
    UniValue result(UniValue::VARR);
    for (const auto& [subnet, record] : Node().network.banList.CopyBanMap()) {
        UniValue object(UniValue::VOBJ);
        object.pushKV("address", subnet.ToString());
        object.pushKV("banned_until", record.nBanUntil);
        object.pushKV("ban_created", record.nCreateTime);
        object.pushKV("ban_reason", BanReasonText(record.banReason));
        result.push_back(object);
    }
    return result;
}

const CCommandHelp kClearBansHelp{
    .usage = "clearbanned",
    .purpose = "Ends all bans, also of peers that this node has banned for misbehaviour.",
};

UniValue clearbanned(const UniValue& params, bool fHelp)
{
    kClearBansHelp.Check(params, fHelp);
    Node().network.banList.ClearBanList();
    Node().network.banList.SaveBanList();
    return {};
}

constexpr CRPCCommandEntry kPeerListCommands[] = {
    {"network", "addnode", addnode, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"network", "getaddednodeinfo", getaddednodeinfo, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"network", "setban", setban, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
    {"network", "listbanned", listbanned, RPC_OK_SAFE_MODE},
    {"network", "clearbanned", clearbanned, RPC_OK_SAFE_MODE | RPC_THREAD_SAFE},
};

} // namespace

std::span<const CRPCCommandEntry> PeerListCommands()
{
    return kPeerListCommands;
}
