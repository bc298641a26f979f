/*
 * Brings up the network in three stages. SetUpNetwork turns the options into limits, proxies,
 * listening sockets and own addresses; StartNetwork builds the message handling and the miner and
 * then starts the threads; EndWarmup opens the node to commands. They must run in this order, as
 * each uses what the one before has left in the node context or in NodeNetwork. A stage that
 * returns false ends the start.
 */
#include "foundation/data_directory.h"
#include "foundation/log.h"
#include "foundation/options.h"
#include "foundation/translate.h"
#include "foundation/ui_signals.h"
#include "messages/peer_messages.h"
#include "net/node_network.h"
#include "net/settings.h"
#include "net/tor_controller.h"
#include "node/node_context.h"
#include "node/node_settings.h"
#include "node/reports.h"
#include "node/stages.h"
#include "rpc/warmup.h"
#include "sockets/host_names.h"
#include "sockets/outbound_socket.h"
#include "validation/halt.h"

#include <algorithm>

namespace {

constexpr uint16_t kDefaultProxyPort = 9050;
constexpr auto kNetworks = {NET_IPV4, NET_IPV6, NET_ONION};

// Names the networks to keep, and the others are limited: "-onlynet=ipv4" limits IPv6 and onion.
// Without the option none is limited here. All names are parsed before the first limit is set.
bool LimitNetworks()
{
    std::vector<NetworkKind> wanted;
    for (const std::string& name : GetArgList("-onlynet")) {
        wanted.push_back(ParseNetworkName(name));
        if (wanted.back() == NET_NONE)
            return ReportInvalidOption("Unknown network specified in -onlynet: '%s'", name);
    }
    if (!wanted.empty())
        for (const NetworkKind network : kNetworks)
            if (std::ranges::find(wanted, network) == wanted.end())
                NodeNetwork().localAddresses.SetNetworkLimited(network);
    return true;
}

bool TrustPeers()
{
    for (const std::string& text : GetArgList("-whitelist")) {
        const CNetworkSubnet subnet(text);
        if (!subnet.IsValid())
            return ReportInvalidOption("Invalid netmask specified in -whitelist: '%s'", text);
        NodeNetwork().AddWhitelistRange(subnet);
    }
    return true;
}

// Onion services are only reachable through a proxy: that of "-onion", or else that of all networks.
bool SetProxies()
{
    // Serves both options: "-onion" replaces the proxy in it but keeps the choice about
    // credentials.
    CProxySetting setting;
    setting.fRandomizeCredentials = GetArgFlag("-proxyrandomize", DEFAULT_PROXY_RANDOMIZE);
    CLocalAddresses& local = NodeNetwork().localAddresses;
    // Limited until one of the options below yields a proxy. This decides anew about onion
    // services, whatever LimitNetworks has set.
    local.SetNetworkLimited(NET_ONION);

    const std::string strProxy = GetArgString("-proxy", "");
    if (!strProxy.empty() && strProxy != "0") {
        // A proxy named without a port gets 9050.
        if (!ResolveEndpoint(strProxy, setting.proxy, kDefaultProxyPort, nameLookupAllowed))
            return ReportInvalidOption("Lookup(): Invalid -proxy address or hostname: '%s'", strProxy);
        if (!setting.IsUsable())
            return ReportInvalidOption("isValid(): Invalid -proxy address or hostname: '%s'", strProxy);
        for (const NetworkKind network : kNetworks)
            SetNetworkProxy(network, setting);
        // Host names go through the proxy as well; otherwise their lookups would still leave the
        // machine directly.
        SetNameResolutionProxy(setting);
        local.SetNetworkLimited(NET_ONION, false);
    }

    const std::string strOnion = GetArgString("-onion", "");
    // Takes back what "-proxy" has just allowed; an empty option leaves it as it is.
    if (strOnion == "0") {
        local.SetNetworkLimited(NET_ONION);
    } else if (!strOnion.empty()) {
        if (!ResolveEndpoint(strOnion, setting.proxy, kDefaultProxyPort, nameLookupAllowed) || !setting.IsUsable())
            return ReportInvalidOption("Invalid -onion address or hostname: '%s'", strOnion);
        SetNetworkProxy(NET_ONION, setting);
        local.SetNetworkLimited(NET_ONION, false);
    }
    return true;
}

// Opens a socket at an address that the user named. A failure is reported, but there may be others.
bool BindGivenAddress(const CNetworkEndpoint& endpoint, bool fWhitelisted)
{
    std::string strError;
    return NodeNetwork().BindListenPort(endpoint, strError, fWhitelisted) || ReportInitError(strError);
}

// An address on a limited network fails without an error text, by which Listen can tell it from a
// bind that went wrong.
bool BindAnyAddress(const char* address, std::string& strError)
{
    const CNetworkEndpoint endpoint(CNetworkAddress(address), GetConfiguredListenPort());
    return NodeNetwork().localAddresses.IsAddressReachable(endpoint) &&
           NodeNetwork().BindListenPort(endpoint, strError, false);
}

bool Listen()
{
    if (!fListen)
        return true;
    bool fBound = false;
    for (const std::string& text : GetArgList("-bind")) {
        CNetworkEndpoint endpoint;
        if (!ResolveEndpointNumeric(text, endpoint, GetConfiguredListenPort()))
            return ReportInvalidOption("Cannot resolve -bind address: '%s'", text);
        // One open socket is enough for the start, so the loop goes on after a failure and only
        // gathers whether any succeeded.
        fBound |= BindGivenAddress(endpoint, false);
    }
    for (const std::string& text : GetArgList("-whitebind")) {
        CNetworkEndpoint endpoint;
        // No default port is passed here, unlike for "-bind": the user must name one, and port 0
        // is refused below.
        if (!ResolveEndpointNumeric(text, endpoint))
            return ReportInvalidOption("Cannot resolve -whitebind address: '%s'", text);
        if (endpoint.GetPort() == 0)
            return ReportInvalidOption("Need to specify a port with -whitebind: '%s'", text);
        fBound |= BindGivenAddress(endpoint, true);
    }
    // Only when the user named no address at all; a named one that fails is not replaced by these.
    if (!HasArg("-bind") && !HasArg("-whitebind")) {
        std::string strError;
        const bool fBoundIPv6 = BindAnyAddress("::", strError); // many machines have none
        // The call stands left of the "||" so that IPv4 is tried even when IPv6 has succeeded.
        fBound = BindAnyAddress("0.0.0.0", strError) || fBoundIPv6;
        if (!fBound && !strError.empty())
            ReportInitError(strError);
    }
    return fBound || ReportInitError(TranslateText("Failed to listen on any port. Use -listen=0 if you want this."));
}

bool AnnounceGivenAddresses()
{
    for (const std::string& text : GetArgList("-externalip")) {
        const CNetworkEndpoint endpoint(text, GetConfiguredListenPort(), nameLookupAllowed);
        if (!endpoint.IsValid())
            return ReportInvalidOption("Cannot resolve -externalip address: '%s'", text);
        NodeNetwork().localAddresses.AddLocal(endpoint, LOCAL_MANUAL);
    }
    return true;
}

} // namespace

// Flags come first because the steps read them. Limits precede listening, which skips unreachable
// networks, and proxies precede "-externalip", whose names may need a lookup.
bool SetUpNetwork(CNodeContext&)
{
    nameLookupAllowed = GetArgFlag("-dns", nameLookupAllowed);
    fListen = GetArgFlag("-listen", fListen);
    fDiscover = GetArgFlag("-discover", fDiscover);
    if (!LimitNetworks() || !TrustPeers() || !SetProxies() || !Listen() || !AnnounceGivenAddresses())
        return false;
    for (const std::string& name : GetArgList("-seednode"))
        NodeNetwork().outbound.QueueOneShotAddress(name);
    return true;
}

bool StartNetwork(CNodeContext& node)
{
    if (!HasEnoughDiskSpace(GetDataDirectory()))
        return false;
    // Errors gathered by earlier stages end the start here, before any peer is met.
    if (!node.startupErrors.empty())
        return ReportInitError(node.startupErrors);

    {
        // The lock covers only the reading of the chain for the log and is released before the
        // network parts are built.
        LOCK(cs_main);
        LogFormat("mapBlockIndex.size() = %u\n", node.chain->mapBlockIndex.size());
        LogFormat("chainActive.Height() = %d\n", node.chain->chainActive.Height());
    }
    CPeerNetwork& network = NodeNetwork();
    // Empties the layers' list into the new object, so all handlers must have been added by now.
    // It has to exist before the network threads start below.
    node.messages =
        std::make_unique<CPeerMessages>(*node.chain, network, MessageSettingsFromArgs(), std::move(node.layerMessages));
    node.miner = std::make_unique<CMiner>(*node.chain, *node.miningHooks);
    if (GetArgFlag("-listenonion", DEFAULT_LISTEN_ONION))
        StartTorController(network.localAddresses);
    StartNetworkThreads(node.scheduler);

    // The configuration file of a first start is like that. Who wonders why nothing comes should read why.
    if (!network.options.vConnect.empty())
        nodeUISignals.ShowInitMessage(FormatString(
            RuntimeFormat(TranslateText(fListen ? "Connecting only to the %u addresses that -connect names."
                                                : "Connecting only to the %u addresses that -connect names, and "
                                                  "listening to nobody.")),
            network.options.vConnect.size()));
    return true;
}

bool EndWarmup(CNodeContext& node)
{
    // Must precede the loop over the layers, whose OnReady writes into this context. The pointer
    // handed out next aims inside the optional and holds only until that is reset or filled again.
    node.commandContext.emplace(
        CCommandContext{*node.chain, NodeNetwork(), *node.messages, *node.miner, *node.walletHost});
    SetCommandContext(&*node.commandContext);
    ReportInitProgress("Done loading");
    for (const auto& layer : node.layers)
        layer->OnReady(node);
    EndRpcWarmup(); // the last step: whoever can ask for a stop stops a node that has started
    return true;
}
