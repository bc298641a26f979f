#include "chaindata/chain_params.h"
#include "commands/context.h"
#include "commands/groups.h"
#include "commands/help.h"
#include "net/peer_network.h"
#include "rpc/json_rpc.h"
#include "rpc/parameters.h"
#include "rpc/places.h"
#include "sockets/host_names.h"
#include "sockets/outbound_socket.h"

#include <univalue.h>

#include <algorithm>
#include <stdexcept>

// The commands for the two lists of peers that the user keeps: whom the node connects to, and whom it keeps out.

namespace {

UniValue addnode(const UniValue& params, bool fHelp)
{
    const std::string strCommand = params.size() == 2 && !fHelp ? params[1].get_str() : "";
    if (strCommand != "add" && strCommand != "remove" && strCommand != "onetry")
        ThrowHelp("addnode \"node\" \"add|remove|onetry\"\n"
                  "\nAttempts add or remove a node from the addnode list.\n"
                  "Or try a connection to a node once.\n"
                  "\nArguments:\n"
                  "1. \"node\"     (string, required) The node (see getpeerinfo for nodes)\n"
                  "2. \"command\"  (string, required) 'add' to add a node to the list, 'remove' to remove a node from "
                  "the list, 'onetry' to try a connection to the node once\n"
                  "\nExamples:\n",
                  "\"192.168.0.6:5003\" \"onetry\"", "\"192.168.0.6:5003\", \"onetry\"");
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

UniValue getaddednodeinfo(const UniValue& params, bool fHelp)
{
    if (fHelp || params.size() < 1 || params.size() > 2)
        throw std::runtime_error(
            "getaddednodeinfo dns ( \"node\" )\n"
            "\nReturns information about the given added node, or all added nodes\n"
            "(note that onetry addnodes are not listed here)\n"
            "If dns is false, only a list of added nodes will be provided,\n"
            "otherwise connected information will also be available.\n"
            "\nArguments:\n"
            "1. dns        (boolean, required) If false, only a list of added nodes will be provided, otherwise "
            "connected information will also be available.\n"
            "2. \"node\"   (string, optional) If provided, return information about this specific node, otherwise all "
            "nodes are returned.\n"
            "\nResult:\n"
            "[\n"
            "  {\n"
            "    \"addednode\" : \"192.168.0.201\",   (string) The node ip address\n"
            "    \"connected\" : true|false,          (boolean) If connected\n"
            "    \"addresses\" : [\n"
            "       {\n"
            "         \"address\" : \"192.168.0.201:5003\",  (string) The vrx server host and port\n"
            "         \"connected\" : \"outbound\"           (string) connection, inbound or outbound\n"
            "       }\n"
            "       ,...\n"
            "     ]\n"
            "  }\n"
            "  ,...\n"
            "]\n"
            "\nExamples:\n" +
            FormatCliHelpExample("getaddednodeinfo", "true") +
            FormatCliHelpExample("getaddednodeinfo", "true \"192.168.0.201\"") +
            FormatRpcHelpExample("getaddednodeinfo", "true, \"192.168.0.201\""));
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

UniValue setban(const UniValue& params, bool fHelp)
{
    const std::string strCommand = params.size() >= 2 && !fHelp ? params[1].get_str() : "";
    if (strCommand != "add" && strCommand != "remove")
        throw std::runtime_error(
            "setban \"ip(/netmask)\" \"add|remove\" (bantime) (absolute)\n"
            "\nAttempts add or remove a IP/Subnet from the banned list.\n"
            "\nArguments:\n"
            "1. \"ip(/netmask)\" (string, required) The IP/Subnet (see getpeerinfo for nodes ip) with a optional "
            "netmask (default is /32 = single ip)\n"
            "2. \"command\"      (string, required) 'add' to add a IP/Subnet to the list, 'remove' to remove a "
            "IP/Subnet from the list\n"
            "3. \"bantime\"      (numeric, optional) time in seconds how long (or until when if [absolute] is set) the "
            "ip is banned (0 or empty means using the default time of 24h which can also be overwritten by the "
            "-bantime startup argument)\n"
            "4. \"absolute\"     (boolean, optional) If set, the bantime must be a absolute timestamp in seconds since "
            "epoch (Jan 1 1970 GMT)\n"
            "\nExamples:\n" +
            FormatCliHelpExample("setban", "\"192.168.0.6\" \"add\" 86400") +
            FormatCliHelpExample("setban", "\"192.168.0.0/24\" \"add\"") +
            FormatRpcHelpExample("setban", "\"192.168.0.6\", \"add\", 86400"));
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

UniValue listbanned(const UniValue& params, bool fHelp)
{
    if (fHelp || !params.empty())
        ThrowHelp(
            "listbanned\n"
            "\nList all banned IPs/Subnets.\n"
            "\nResult:\n"
            "[\n"
            "  {\n"
            "    \"address\": \"ip/netmask\",   (string) The banned IP/Subnet\n"
            "    \"banned_until\": ttt,       (numeric) The time in seconds since epoch (Jan 1 1970 GMT) at which "
            "the ban ends\n"
            "    \"ban_created\": ttt,        (numeric) The time at which it was made\n"
            "    \"ban_reason\": \"reason\"     (string) Why it was made\n"
            "  }\n"
            "  ,...\n"
            "]\n"
            "\nExamples:\n");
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

UniValue clearbanned(const UniValue& params, bool fHelp)
{
    if (fHelp || !params.empty())
        ThrowHelp("clearbanned\n"
                  "\nClear all banned IPs.\n"
                  "\nExamples:\n");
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
